#include "gui/mask_text.h"

#include "base/values/display_format.h"

#include "platform/draw/characters.h"
#include "platform/system/letters.h"

#include <algorithm>

namespace client {

namespace {

bool Fits(char16_t character, char16_t code)
{
    switch (code) {
    case C_Format::kDigit: return IsDigit(character);
    case C_Format::kLetter: return IsLetter(character);
    case C_Format::kAny: return character >= u' ';
    case C_Format::kDigitZ: return character == u' ' || IsDigit(character);
    default: return C_Gui_MaskText::IsInputCode(code) && character == code;
    }
}

} // namespace

// --- Positions ------------------------------------------------------------------------------------------------------

void C_Gui_MaskText::SetMask(std::u16string_view mask)
{
    mMask = mask;
    ResetWorkingText();
}

int C_Gui_MaskText::NextInputPosition(int position) const
{
    if (position >= GetLength())
        return position;
    for (int next = std::max(position + 1, 0); next < GetLength(); ++next) {
        if (IsInputPosition(next))
            return next;
    }
    return -1;
}

int C_Gui_MaskText::PrevInputPosition(int position) const
{
    if (!HasMask())
        return position;
    int previous = std::min(position, GetLength()) - 1;
    while (previous >= 0 && !IsInputPosition(previous))
        --previous;
    return std::max(previous, -1);
}

int C_Gui_MaskText::FindValueEnd(int position) const
{
    if (!HasMask())
        return 0;
    const auto isFilled = [this](int place) { return At(place) != u' ' && At(place) != kEmpty; };
    if (position >= GetLength()) {
        if (IsInputPosition(position - 1) && isFilled(position - 1))
            return position;
        --position;
    }
    const int next = IsInputPosition(position) ? position : NextInputPosition(position);
    if (next >= 0 && isFilled(next))
        return position;
    if (!IsInputPosition(position))
        position = PrevInputPosition(position);
    for (; position > 0; position = PrevInputPosition(position)) {
        if (isFilled(position))
            return position + 1;
    }
    return position == 0 && isFilled(0) ? 1 : std::max(NextInputPosition(-1), 0);
}

bool C_Gui_MaskText::IsInsideCharacter(int position) const
{
    return position > 0 && position < static_cast<int>(mText.size()) &&
           static_cast<int>(platform::PreviousCharacter(mText, static_cast<size_t>(position) + 1)) < position;
}

// --- Text -----------------------------------------------------------------------------------------------------------

void C_Gui_MaskText::ResetWorkingText()
{
    mText = mMask;
    std::replace_if(mText.begin(), mText.end(), IsInputCode, kEmpty);
}

void C_Gui_MaskText::SyncWorkingText(std::u16string_view text)
{
    ResetWorkingText();
    text = text.substr(0, mText.size());
    mText.replace(0, text.size(), text);
}

std::u16string C_Gui_MaskText::GetShownText() const
{
    std::u16string shown = mText.substr(0, mText.find_last_not_of(kEmpty) + 1);
    std::replace(shown.begin(), shown.end(), kEmpty, u' ');
    return shown;
}

bool C_Gui_MaskText::IsUntouched() const
{
    for (int position = 0; position < static_cast<int>(mText.size()); ++position) {
        const bool isBlank = At(position) == u' ' || At(position) == kEmpty;
        if (!isBlank && (IsInputPosition(position) || position >= GetLength()))
            return false;
    }
    return true;
}

int C_Gui_MaskText::Enter(std::u16string_view value)
{
    ResetWorkingText();
    int taken = 0;
    const int count = std::min(GetLength(), static_cast<int>(value.size()));
    for (int position = 0; position < count; ++position) {
        const char16_t character = value[static_cast<size_t>(position)];
        if (!Fits(character, GetCode(position)))
            continue;
        Overwrite(position, character);
        ++taken;
    }
    return taken;
}

// --- Typing ---------------------------------------------------------------------------------------------------------

// Values and windows show gaps as blanks. A blank counts as a gap where the mask takes no blanks, and at the end of
// each part of the mask.
bool C_Gui_MaskText::IsEmptyAt(int position) const
{
    if (At(position) != u' ')
        return At(position) == kEmpty;
    return !Fits(u' ', GetCode(position)) || !IsInputPosition(position + 1) || IsEmptyAt(position + 1);
}

bool C_Gui_MaskText::IsCharAcceptedAt(int position, char16_t character, bool insert) const
{
    for (; IsInputPosition(position) && Fits(character, GetCode(position)); ++position) {
        if (!insert || IsEmptyAt(position))
            return true;
        character = At(position);
    }
    return false;
}

void C_Gui_MaskText::InsertShifting(int position, char16_t character)
{
    int gap = position;
    while (gap + 1 < GetLength() && !IsEmptyAt(gap))
        ++gap;
    mText.erase(static_cast<size_t>(gap), 1);
    mText.insert(static_cast<size_t>(position), 1, character);
}

void C_Gui_MaskText::Overwrite(int position, char16_t character)
{
    mText[static_cast<size_t>(position)] = character;
}

void C_Gui_MaskText::DeleteRange(int start, int end)
{
    const auto onInput = [this](int position) {
        if (position >= GetLength())
            return -1;
        return IsInputPosition(position) ? position : NextInputPosition(position);
    };
    int target = onInput(start);
    if (end < 0 || end > GetLength() || target < 0 || target > end)
        return;
    int source = onInput(end);
    while (source >= 0 && (IsEmptyAt(source) || Fits(At(source), GetCode(target)))) {
        Overwrite(target, IsEmptyAt(source) ? kEmpty : At(source));
        target = NextInputPosition(target);
        source = NextInputPosition(source);
    }
    // Characters that could not move stay where they are.
    if (target >= 0)
        ClearRange(target, source < 0 ? GetLength() : source);
}

void C_Gui_MaskText::ClearRange(int start, int end)
{
    for (int position = start; position < end; ++position) {
        if (IsInputPosition(position))
            Overwrite(position, kEmpty);
    }
}

} // namespace client
