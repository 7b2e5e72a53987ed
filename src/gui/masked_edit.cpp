#include "gui/masked_edit.h"

#include "base/process/input_state.h"
#include "base/text/character_maps.h"
#include "base/values/display_format.h"

#include "platform/system/letters.h"

namespace client {

namespace {

// Ctrl with a letter comes as one of these characters.
constexpr char16_t Control(char16_t letter)
{
    return letter - 64;
}

} // namespace

// --- Format and value -----------------------------------------------------------------------------------------------

bool C_MaskEdit::SetFormat(const C_StringU& formatText)
{
    if (formatText == mFormatText)
        return true;
    mFormatText = formatText;
    C_Format format;
    format.Set(formatText, C_MultiString(), nullptr);
    if (const bool isSecret = format.GetKind() == C_Format::kFreeText; isSecret != IsPassword())
        SetPasswordChar(isSecret ? u'*' : u'\0');
    mText.SetMask(format.GetMask().GetU().GetView());
    UpdateWindowText();
    if (mText.HasMask())
        PlaceCaret(std::max(mText.NextInputPosition(-1), 0));
    return true;
}

bool C_MaskEdit::SetValueText(const C_StringU& value, int caret)
{
    mbTypedOver = false; // a letter that comes now belongs to another key
    if (value == BuildDisplayText(true))
        return false;
    C_StringU trimmed = value;
    if (!KeepsTrailingBlanks())
        trimmed.TrimRight();
    ApplyValueText(trimmed, caret);
    return true;
}

void C_MaskEdit::ApplyValueText(const C_StringU& value, int caret)
{
    int end = value.GetLength();
    if (mText.HasMask()) {
        std::u16string cased(value.GetView());
        for (char16_t& character : cased)
            character = Cased(character);
        end = mText.Enter(cased);
        if (GetWindowText() != mText.GetShownText())
            UpdateWindowText();
    } else if (GetWindowText() != value.GetView()) {
        SetWindowText(value.GetText());
    }
    PlaceCaret(caret == kBehindValue ? end : caret);
    ShowBeginning();
}

C_StringU C_MaskEdit::BuildDisplayText(bool keepTrailingBlanks)
{
    const std::u16string shown = GetWindowText();
    if (mText.HasMask()) {
        mText.SyncWorkingText(shown);
        if (mText.IsUntouched())
            return {};
    }
    C_StringU value{std::u16string_view(shown)};
    if (keepTrailingBlanks || KeepsTrailingBlanks())
        return value;
    value.TrimRightSpaces();
    if (value.GetView() != shown)
        ApplyValueText(value, kBehindValue);
    return value;
}

C_Gui_WayBack::Way C_MaskEdit::FindWayBack()
{
    const auto trim = [](std::u16string text) {
        text.erase(text.find_last_not_of(u' ') + 1);
        return text;
    };
    return [=, this, shown = GetWindowText(), text = mText, selection = GetSelection()] {
        if (trim(GetWindowText()) != trim(shown) || mText.GetMask() != text.GetMask())
            return;
        mText = text;
        if (GetWindowText() != shown)
            SetWindowText(shown);
        SetSel(selection.start, selection.end);
    };
}

void C_MaskEdit::UpdateWindowText()
{
    if (mText.HasMask() || !GetWindowText().empty())
        SetWindowText(mText.GetShownText());
}

char16_t C_MaskEdit::Cased(char16_t character) const
{
    const DWORD style = GetStyle();
    if (style & ES_UPPERCASE)
        return ToUpperW(character);
    return style & ES_LOWERCASE ? ToLowerW(character) : character;
}

// --- Caret ----------------------------------------------------------------------------------------------------------

int C_MaskEdit::MoveCaret(int position, Direction direction)
{
    const bool isForward = direction == Direction::Forward;
    int next = position;
    if (mText.HasMask() && direction != Direction::Stay)
        next = isForward ? mText.NextInputPosition(position) : mText.PrevInputPosition(position);
    if (next < 0 && isForward)
        PlaceCaret(mText.IsInputPosition(position) ? position + 1 : std::max(position, 0));
    if (next < 0)
        return -1;
    while (mText.IsInsideCharacter(next))
        next += isForward ? 1 : -1;
    PlaceCaret(next);
    return !mText.HasMask() || next < mText.GetLength() ? next : -1;
}

void C_MaskEdit::MoveCaretToEnd()
{
    PlaceCaret(BuildDisplayText(false).GetLength());
    SnapCaret(); // literals may follow the value
}

void C_MaskEdit::PlaceCaretBehindText()
{
    PlaceCaret(BuildDisplayText(true).GetLength());
}

void C_MaskEdit::SnapCaret()
{
    const S_Selection selection = GetSelection();
    if (!mText.HasMask() || !selection.IsEmpty())
        return;
    const int end = mText.FindValueEnd(selection.start);
    if (end != mText.GetLength() && !mText.IsInputPosition(end))
        MoveCaret(end, Direction::Forward);
    else if (end != selection.start)
        PlaceCaret(end);
}

// --- Characters -----------------------------------------------------------------------------------------------------

void C_MaskEdit::OnChar(UINT character, UINT repeat, UINT flags)
{
    const bool isTypedOver = std::exchange(mbTypedOver, false);
    if (platform::GetFocus() != m_hWnd)
        SetFocus();
    // With a mask, Backspace has deleted already when its key went down.
    if (character == VK_TAB || (character == VK_BACK && mText.HasMask()))
        return;
    if (IsLocked()) {
        if (character == Control('A'))
            SelectAll();
        else if (character == Control('C') || character == Control('X'))
            Copy();
        return;
    }
    if (!mText.HasMask() || (IsCtrlDown() && !IsAltDown() && character < u' ')) {
        if (character != u'\n' && character != u'\r')
            DefWindowProc(WM_CHAR, character, static_cast<LPARAM>(repeat | flags << 16));
        return;
    }
    if (!isTypedOver)
        TypeCharacter(static_cast<char16_t>(character));
}

void C_MaskEdit::TypeCharacter(char16_t character)
{
    if ((character & 0xFC00) == 0xD800) {
        mHalf = character;
        return;
    }
    const char16_t half = std::exchange(mHalf, u'\0');
    if ((character & 0xFC00) != 0xDC00) {
        TypeUnit(character);
        return;
    }
    const C_Gui_MaskText before = mText;
    const S_Selection selection = GetSelection();
    if (const int first = TypeUnit(half); first >= 0 && TypeUnit(character) != first + 1) {
        mText = before;
        UpdateWindowText();
        SetSel(selection.start, selection.end);
    }
}

int C_MaskEdit::TypeUnit(char16_t typed)
{
    char16_t character = Cased(typed);
    const S_Selection selection = GetSelection();
    const int position =
        mText.IsInputPosition(selection.start) ? selection.start : mText.NextInputPosition(selection.start);
    if (position < 0)
        return -1;
    if (mText.GetCode(position) == C_Format::kDigit)
        character = platform::WithoutWideForms({character}).front(); // Japanese input methods also type wide digits
    const C_Gui_MaskText before = mText;
    const auto fits = [&] { return mText.IsCharAcceptedAt(position, character, mbInserts); };
    // Overwriting keeps the first selected position to type over.
    const int deleteFrom = mbInserts ? position : position + 1;
    if (deleteFrom < selection.end) {
        mText.DeleteRange(deleteFrom, selection.end);
        if (!fits()) {
            // The characters behind the selection fit nowhere else, so they stay where they are.
            mText = before;
            mText.ClearRange(deleteFrom, selection.end);
        }
    }
    if (!fits()) {
        mText = before;
        return -1;
    }
    if (mbInserts)
        mText.InsertShifting(position, character);
    else
        mText.Overwrite(position, character);
    UpdateWindowText();
    MoveCaret(position, Direction::Forward);
    return position;
}

void C_MaskEdit::InsertText(std::u16string_view text)
{
    if (!IsLocked())
        TypeText(text);
}

void C_MaskEdit::TypeText(std::u16string_view given)
{
    mbTypedOver = false;
    given = given.substr(0, given.find_last_not_of(u"\r\n") + 1); // spreadsheets add a line end to copied cells
    if (given.empty())
        return;
    if (!mText.HasMask()) {
        ReplaceSel(std::u16string(given).c_str(), TRUE);
        return;
    }
    const std::u16string line = platform::InOneLine(given);
    const std::u16string_view text = line;
    // A character that does not fit takes no room, so that a leading blank does not cost the last digit.
    const int count = std::min(static_cast<int>(text.size()), C_Format::kLongestMask);
    for (int i = 0; i < count; ++i) {
        int end = i;
        while (end < mText.GetLength() && !mText.IsInputPosition(end))
            ++end;
        // Literals that come along with the value are not typed.
        const auto from = static_cast<size_t>(i);
        if (end > i && text.substr(from, static_cast<size_t>(end - i)) ==
                           mText.GetMask().substr(from, static_cast<size_t>(end - i)))
            i = end - 1;
        else
            TypeCharacter(text[from]);
    }
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_MaskEdit::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    const bool isDeleting = key == VK_BACK || key == VK_DELETE;
    if ((IsLocked() && isDeleting) || (key == VK_TAB && IsCtrlDown() && !IsAltDown()))
        return;
    mbTypedOver = mText.HasMask() && HandleMaskKey(key);
    if (mbTypedOver)
        return;
    const bool isMoving = key == VK_HOME || key == VK_END || key == VK_LEFT || key == VK_RIGHT;
    if (!IsLocked() || isMoving)
        DefWindowProc(WM_KEYDOWN, key, static_cast<LPARAM>(repeat | flags << 16));
}

// Deletes the character before or behind the caret, with all its parts.
void C_MaskEdit::DeleteCharacterAt(int caret, Direction direction)
{
    int begin = caret, end = caret;
    if (direction == Direction::Back) {
        begin = mText.PrevInputPosition(caret);
        while (begin >= 0 && mText.IsInsideCharacter(begin))
            --begin;
    } else if (caret < mText.GetLength()) {
        end = mText.NextInputPosition(caret);
        while (mText.IsInsideCharacter(end))
            end = mText.NextInputPosition(end);
        if (end < 0)
            end = caret + 1;
    }
    if (begin < 0 || begin == end)
        return;
    mText.DeleteRange(begin, end);
    UpdateWindowText();
    PlaceCaret(begin);
}

bool C_MaskEdit::HandleMaskKey(UINT key)
{
    const auto [start, end] = GetSelection();
    const int length = mText.GetLength();
    const bool isShift = IsShiftDown();
    const bool isPlain = !isShift && !IsCtrlDown();
    if (isShift && (key == VK_HOME || key == VK_END))
        return false; // the window's own procedure extends the selection
    switch (key) {
    case VK_BACK:
    case VK_DELETE:
        if (key == VK_DELETE && isShift) {
            Cut();
        } else if (start != end) {
            DeleteSelected();
        } else {
            DeleteCharacterAt(start, key == VK_BACK ? Direction::Back : Direction::Forward);
        }
        return true;
    case VK_HOME: PlaceCaret(std::max(mText.NextInputPosition(-1), 0)); return true;
    case VK_END: {
        const int valueEnd = mText.FindValueEnd(length);
        if (valueEnd < length && !mText.IsInputPosition(valueEnd))
            MoveCaret(valueEnd, Direction::Forward);
        else
            PlaceCaret(valueEnd);
        return true;
    }
    case VK_LEFT:
        if (start == end ? !isPlain : isShift)
            return false;
        if (start == end)
            MoveCaret(start, Direction::Back);
        else if (const int valueEnd = mText.FindValueEnd(length); end < valueEnd)
            MoveCaret(end, Direction::Back);
        else
            MoveCaret(valueEnd, Direction::Forward);
        return true;
    case VK_RIGHT:
        if (start == end ? !isPlain : isShift)
            return false;
        if (start != end || start < mText.FindValueEnd(length))
            MoveCaret(end, Direction::Forward);
        return true;
    case VK_UP:
    case VK_DOWN: return true;
    case VK_INSERT: mbInserts = !mbInserts; return true;
    default: return false;
    }
}

// --- Clipboard ------------------------------------------------------------------------------------------------------

void C_MaskEdit::DeleteSelected()
{
    const S_Selection selection = GetSelection();
    if (selection.IsEmpty())
        return;
    if (!mText.HasMask()) {
        ReplaceSel(u"", TRUE);
        return;
    }
    mText.DeleteRange(selection.start, selection.end);
    UpdateWindowText();
    MoveCaret(selection.start - 1, Direction::Forward);
}

void C_MaskEdit::ReplaceSelection(const C_StringU& text)
{
    if (text.IsEmpty())
        DeleteSelected();
    else
        TypeText(text.GetView());
}

void C_MaskEdit::Cut()
{
    C_Gui_EditLineBase::Copy(); // derived classes may do something else when the user copies
    if (!IsLocked())
        DeleteSelected();
}

void C_MaskEdit::Clear()
{
    if (IsLocked())
        return;
    if (GetSelection().IsEmpty())
        SetSel(0, -1);
    DeleteSelected();
}

void C_MaskEdit::DropText(const C_StringU& text, const POINT& point)
{
    if (mText.HasMask() && !IsCtrlDown()) {
        SetSel(0, -1);
        TypeText(text.GetView()); // it may come without the mask's literals
        return;
    }
    C_StringU value = text;
    if (IsCtrlDown()) {
        value = C_StringU(std::u16string_view(GetWindowText()));
        value.InsertView(CharFromPos(point), text.GetView()); // outside: at the end
    }
    SetValueText(value);
}

bool C_MaskEdit::OnDropData(const COleDataObject& data)
{
    SetSel(0, -1);
    TypeText(TextOf(data).GetView());
    SetFocus();
    return true;
}

} // namespace client
