/*
 * Keeps the text, value and selection of a number in step while keys, deletions and pasted text
 * change it. An edit mostly works on a copy of mNumber, which ApplyText parses, renders again
 * through the format and then patches with the zeros and decimals the user typed. Since rendering
 * may move group separators, the caret is remembered as a count of digits by CountPlacesBefore and
 * set again by PlaceCaret. Pasted text runs through Type key by key, so it meets the same limits
 * as typing. Finish drops the typed extras by rendering mValue alone.
 */
#include "gui/number_text.h"

#include "base/text/number_texts.h"
#include "base/text/rounding.h"
#include "base/text/written_numbers.h"

#include <algorithm>
#include <functional>
#include <string>

namespace client {

namespace {

constexpr char16_t kPlusMinus = u'\u00B1';

constexpr bool IsSign(char16_t character)
{
    return character == u'+' || character == u'-' || character == kPlusMinus;
}

// The result doubles as the index of the first character behind the sign, so callers use it
// directly as a position.
size_t SignLength(std::u16string_view number)
{
    return !number.empty() && IsSign(number.front()) ? 1 : 0;
}

} // namespace

int CountDigits(std::u16string_view text)
{
    return static_cast<int>(std::ranges::count_if(text, IsLatinDigit));
}

// A negative digit count in the format, or a format of another kind, leads to the default, so
// TypeDigit always has a limit to compare with.
int C_Gui_NumberText::GetMaxIntegerDigits() const
{
    constexpr int kDefault = 16;
    return mFormat.GetKind() == C_Format::kNumber && mFormat.GetIntegerDigits() >= 0 ? mFormat.GetIntegerDigits()
                                                                                     : kDefault;
}

int C_Gui_NumberText::GetMaxDecimals() const
{
    constexpr int kDefault = 8;
    return mFormat.GetKind() == C_Format::kNumber && mFormat.GetDecimals() >= 0 ? mFormat.GetDecimals() : kDefault;
}

// --- Text and value -------------------------------------------------------------------------------------------------

void C_Gui_NumberText::SetFormat(const C_Format& format)
{
    mFormat = format;
    Finish();
}

// Rendering from mValue without a zero count removes typed leading zeros and surplus decimals.
// Under a format of another kind the text stays as it is.
void C_Gui_NumberText::Finish()
{
    if (mFormat.GetKind() == C_Format::kNumber)
        Render(mValue);
}

double C_Gui_NumberText::Round(double value) const
{
    return RoundForDecimals(mFormat.GetKind() == C_Format::kNumber ? mFormat.GetDecimals() : -1, value);
}

C_StringU C_Gui_NumberText::GetText() const
{
    if (mNumber.empty())
        return mEmptyText;
    // The suffix is kept out of mNumber and added here behind a space, so positions in the number
    // are equally valid in the shown text.
    C_StringU text{std::u16string_view(mNumber)};
    if (!mFormat.GetSuffix().IsEmpty()) {
        text.AppendChar(u' ');
        text.Append(mFormat.GetSuffix().GetU());
    }
    return text;
}

void C_Gui_NumberText::Select(S_Selection selection)
{
    mSelection = {std::clamp(selection.start, 0, GetNumberLength()), std::clamp(selection.end, 0, GetNumberLength())};
}

// Without a decimal character find gives npos, which becomes the length. Callers can thus take
// substr(0, point) as the integer part in both cases.
size_t C_Gui_NumberText::PointOf(std::u16string_view number) const
{
    return std::min(number.find(mFormat.GetDecimalCharacter()), number.size());
}

int C_Gui_NumberText::CountIntegerDigits(std::u16string_view number) const
{
    return CountDigits(number.substr(0, PointOf(number)));
}

void C_Gui_NumberText::Render(double value, int zeros)
{
    // Any NaN is replaced by the one bit pattern of kNoNumber, because an empty value is sent with
    // exactly those bits.
    mValue = std::isnan(value) ? kNoNumber : value;
    C_MultiString text;
    mFormat.FormatValue(mValue, text);
    mNumber = text.GetU().GetView();
    const size_t suffix = static_cast<size_t>(mFormat.GetSuffix().GetU().GetLength());
    // FormatValue writes the suffix too; it is cut off together with the one character in front of
    // it, hence the extra 1.
    if (suffix > 0 && mNumber.size() > suffix)
        mNumber.resize(mNumber.size() - suffix - 1);
    const size_t sign = SignLength(mNumber);
    // Counts the zeros the format itself shows behind the sign, so only the missing ones are
    // added. Typed "005" asks for 2 zeros; if the format gives "5", shown is 0 and the text
    // becomes "005" again.
    const size_t shown = std::min(mNumber.find_first_not_of(u'0', sign), mNumber.size()) - sign;
    if (!mNumber.empty() && zeros > static_cast<int>(shown))
        mNumber.insert(sign, static_cast<size_t>(zeros) - shown, u'0');
}

// Reads the text back into a value. Group separators are skipped in the integer part: with "." for
// groups and "," for decimals, "-1.234,5" is collected as "1234.5" and returned as -1234.5. An
// empty text or a lone sign gives kNoNumber. `zeros` receives the leading zeros of the integer
// part, 2 for "007" and 1 for "0".
double C_Gui_NumberText::ParseText(std::u16string_view number, int& zeros) const
{
    const bool isNegative = number.starts_with(u'-');
    number.remove_prefix(SignLength(number));
    zeros = 0;
    if (number.empty())
        return kNoNumber;
    const size_t point = PointOf(number);
    std::string digits;
    for (const char16_t character : number.substr(0, point)) {
        if (IsLatinDigit(character))
            digits.push_back(static_cast<char>(character));
    }
    zeros = static_cast<int>(std::min(digits.find_first_not_of('0'), digits.size()));
    digits.push_back('.');
    // Decimals beyond the maximum are cut off, not rounded. They are copied unfiltered, so the
    // caller must not leave group separators among them.
    for (const char16_t character :
         number.substr(std::min(point + 1, number.size())).substr(0, static_cast<size_t>(GetMaxDecimals())))
        digits.push_back(static_cast<char>(character));
    const double value = ParseDoubleA(digits.c_str());
    // A zero never becomes -0; ApplyText puts the minus back into the text alone.
    return isNegative && value != 0 ? -value : value;
}

void C_Gui_NumberText::ApplyText(const std::u16string& typed)
{
    int zeros;
    const double value = ParseText(typed, zeros);
    Render(value, zeros);
    // Also covers an empty `typed`, for which the front() below would be invalid.
    if (std::isnan(value))
        return;
    // Decimals stay as they were typed, unless the format shows more.
    const std::u16string decimals = typed.substr(PointOf(typed), static_cast<size_t>(GetMaxDecimals()) + 1);
    const size_t point = PointOf(mNumber);
    // Both lengths include the decimal character. Typed "1,50" against a rendered "1,5" compares 3
    // with 2 and restores "1,50"; against "1,500" it is 3 with 4 and the format's text stays.
    if (decimals.size() >= mNumber.size() - point)
        mNumber.replace(point, std::u16string::npos, decimals);
    if (typed.front() == u'-' && !mNumber.starts_with(u'-'))
        mNumber.replace(0, SignLength(mNumber), 1, u'-'); // keeps the minus of a zero that other digits will follow
}

// --- Caret ----------------------------------------------------------------------------------------------------------

C_Gui_NumberText::S_Place C_Gui_NumberText::CountPlacesBefore(int position) const
{
    // Digits are counted instead of characters because separators may come and go. In "1.234,5"
    // position 5 gives 4 integer digits, while position 6, behind the comma, gives 0 decimals.
    const std::u16string_view before = std::u16string_view(mNumber).substr(0, static_cast<size_t>(position));
    const size_t point = PointOf(before);
    return point < before.size() ? S_Place{CountDigits(before.substr(point)), true}
                                 : S_Place{CountDigits(before), false};
}

// The reverse of CountPlacesBefore on the newly rendered text. The integer caret stops right
// behind the last counted digit, in front of a separator that follows: one digit in "1.234" leads
// to position 1. Too large a count ends at the decimal character or at the end of the text.
void C_Gui_NumberText::PlaceCaret(S_Place place)
{
    size_t position = SignLength(mNumber);
    const size_t point = PointOf(mNumber);
    if (place.isDecimal) {
        position = std::min(point + 1 + static_cast<size_t>(place.digits), mNumber.size());
    } else {
        for (; place.digits > 0 && position < point; ++position)
            place.digits -= IsLatinDigit(mNumber[position]);
    }
    Select({static_cast<int>(position), static_cast<int>(position)});
}

void C_Gui_NumberText::PlaceCaretBehindInteger()
{
    // The length is at least the number of digits, so the walk is sure to reach the decimal
    // character or the end.
    PlaceCaret({GetNumberLength(), false});
}

bool C_Gui_NumberText::IsNumberSelected() const
{
    // Also true for an empty number with the caret at 0 and for a lone "-" with the caret behind
    // it, so a first digit takes the same path as one that replaces everything.
    return mSelection.end == GetNumberLength() &&
           (mSelection.start == 0 || (mSelection.start == 1 && mNumber.front() == u'-'));
}

// --- Digits and the decimal character -------------------------------------------------------------------------------

// Takes the selected digits out. Separators stay, and so does the decimal character in front of other decimals.
void C_Gui_NumberText::EraseSelected(std::u16string& number, bool keepsPlaces) const
{
    const bool reachesEnd = mSelection.end == GetNumberLength();
    const size_t point = PointOf(number);
    // Runs from the back so that an erased character shifts neither the positions still to visit
    // nor `point`. `number` has to be an unchanged copy of mNumber, as the selection's positions
    // refer to that.
    for (auto i = static_cast<size_t>(mSelection.end); i-- > static_cast<size_t>(mSelection.start);) {
        if (keepsPlaces && i < point && IsLatinDigit(number[i]))
            number[i] = u'0';
        else if (IsLatinDigit(number[i]) || (i == 0 && IsSign(number[i])) || (i == point && reachesEnd))
            number.erase(i, 1);
    }
}

void C_Gui_NumberText::Type(char16_t key)
{
    switch (key) {
    case u'.':
    case u',': return TypeDecimalSeparator();
    case u'-': return TypeMinus();
    case u'+': return TypePlus();
    default:
        if (IsLatinDigit(key))
            TypeDigit(key);
    }
}

// Replaces the number if it is selected; otherwise inserts the digit, or overwrites one when the
// integer part is full. A rejected digit leaves text and selection as they were, because only a
// copy has been edited.
void C_Gui_NumberText::TypeDigit(char16_t digit)
{
    std::u16string number = mNumber;
    if (IsNumberSelected()) {
        number.resize(static_cast<size_t>(mSelection.start)); // a minus may stay
        ApplyText(number + digit);
        PlaceCaretBehindInteger();
        return;
    }
    EraseSelected(number, mFormat.HasLeadingZeros());
    const size_t sign = SignLength(number);
    // A caret in front of the sign would put the digit before it, so the position moves behind the
    // sign.
    const size_t at = std::max(static_cast<size_t>(mSelection.start), sign);
    const size_t point = PointOf(number);
    S_Place place = CountPlacesBefore(mSelection.start);
    if (at > point) {
        if (place.digits >= GetMaxDecimals())
            return;
        // Later decimals move right and the last may drop out: with two decimals, a 9 typed behind
        // the comma of "1,25" gives "1,92".
        number.insert(at, 1, digit);
    } else if (at == point && point == sign + 1 && number[sign] == u'0') {
        number[sign] = digit; // the zero only stood for an empty number
        // The caret may have stood behind the replaced zero and counted it; with the increment
        // below it ends behind one digit.
        place.digits = 0;
    } else if (CountIntegerDigits(number) < GetMaxIntegerDigits()) {
        number.insert(at, 1, digit);
    } else if (const size_t next = number.find_first_of(u"0123456789", at); next < point) {
        // With a limit of 4, a 9 typed behind the 1 of "1234" gives "1934".
        number[next] = digit;
    } else if (number[sign] == u'0') {
        // With a limit of 4, a 5 typed at the end of "0012" makes "00125", then "0125".
        number.insert(at, 1, digit); // the digits before it move left, over the leading zero
        number.erase(sign, 1);
    } else {
        return;
    }
    ++place.digits;
    ApplyText(number);
    PlaceCaret(place);
}

void C_Gui_NumberText::TypeDecimalSeparator()
{
    // The key does nothing if the format can't show decimals.
    if (GetMaxDecimals() < 1 || mFormat.GetDecimalCharacter() == 0)
        return;
    std::u16string number = mNumber;
    const size_t former = PointOf(number);
    const bool isPointSelected =
        static_cast<int>(former) >= mSelection.start && static_cast<int>(former) < mSelection.end;
    if (IsNumberSelected())
        number.resize(static_cast<size_t>(mSelection.start));
    else
        EraseSelected(number, false);
    auto at = std::max(static_cast<size_t>(mSelection.start), SignLength(number));
    if (PointOf(number) == number.size()) {
        if (number.size() == SignLength(number)) {
            number.push_back(u'0');
            ++at;
        }
        at = std::min(at, number.size());
        // The digits behind the caret become decimals, and their separators must go because
        // ParseText would copy them. In "1.234" with the caret behind the 1, the comma gives
        // "1,234".
        std::u16string decimals = number.substr(at);
        std::erase(decimals, char16_t{mFormat.GetGroupCharacter()});
        number.replace(at, std::u16string::npos, char16_t{mFormat.GetDecimalCharacter()} + decimals);
    }
    if (number != mNumber || isPointSelected)
        ApplyText(number);
    // If there was a decimal character already, the key may do no more than move the caret behind
    // it.
    PlaceCaret({0, true});
}

// --- Signs ----------------------------------------------------------------------------------------------------------

void C_Gui_NumberText::SetSign(std::u16string_view sign)
{
    // The sign is exchanged in the text itself, without Render, so typed zeros and decimals
    // survive. The selection shifts by the change in length and stays on the same digits: caret 1
    // in "12" becomes caret 2 in "-12".
    const int before = GetNumberLength();
    mNumber.replace(0, SignLength(mNumber), sign);
    int zeros;
    mValue = ParseText(mNumber, zeros);
    const int shift = GetNumberLength() - before;
    Select({mSelection.start + shift, mSelection.end + shift});
}

// With `toggle` a second minus takes the first away; without it a minus is only ever set. A number
// that begins with the plus-minus sign is left alone unless it is selected.
void C_Gui_NumberText::TypeMinus(bool toggle)
{
    if (mNumber == u"-") {
        if (toggle)
            Render(kNoNumber);
    } else if (IsNumberSelected()) {
        // A lone minus has no value yet. With the caret behind it the number counts as selected,
        // and the next digit is appended to the minus.
        mNumber = u"-";
        mValue = kNoNumber;
        Select({1, 1});
    } else if (mNumber.front() == u'-') {
        if (toggle)
            TypePlus();
    } else if (mNumber.front() != kPlusMinus) {
        SetSign(u"-");
    }
}

// Only takes a minus away; a number without one does not change.
void C_Gui_NumberText::TypePlus()
{
    if (mNumber == u"-")
        Render(kNoNumber);
    else if (mNumber.starts_with(u'-'))
        SetSign(mFormat.HasPlusSign() ? u"+" : u"");
}

// --- Deleting -------------------------------------------------------------------------------------------------------

void C_Gui_NumberText::Backspace()
{
    auto [start, end] = mSelection;
    if (end == 0)
        return;
    if (start == end) {
        --start;
        // A separator is deleted together with the digit in front of it.
        if (start > 0 && mNumber[static_cast<size_t>(start)] == mFormat.GetGroupCharacter())
            --start;
    }
    DeleteRange(start, end, true);
}

void C_Gui_NumberText::Delete()
{
    auto [start, end] = mSelection;
    if (start == end) {
        if (start == GetNumberLength())
            return;
        // In front of a separator the digit behind it is deleted: "1.234" with the caret at 1
        // gives the range 1 to 3, which removes the 2.
        end += mNumber[static_cast<size_t>(start)] == mFormat.GetGroupCharacter() ? 2 : 1;
    }
    DeleteRange(start, std::min(end, GetNumberLength()), false);
}

void C_Gui_NumberText::DeleteRange(int start, int end, bool backspace)
{
    if (start == 0 && end == GetNumberLength()) {
        Render(mFormat.HasLeadingZeros() ? 0 : kNoNumber);
        PlaceCaretBehindInteger();
        return;
    }
    S_Place place = CountPlacesBefore(start);
    const auto point = static_cast<int>(PointOf(mNumber));
    std::u16string number = mNumber;
    // A decimal character with digits behind it can't be deleted alone, as the decimals would join
    // the integer part. Backspace steps over it, Delete stays in front.
    if (start == point && end == point + 1 && end < GetNumberLength()) {
        if (backspace)
            Select({start, start});
        return;
    }
    // EraseSelected works on mSelection, so the range has to be selected first.
    Select({start, end});
    EraseSelected(number, false);
    // With a format of four places, Backspace at the end of "0123" leaves "012", rendered as
    // "0012". The caret's 3 digits grow by 4 - 3 and it stays at the end.
    const int typedDigits = CountIntegerDigits(number);
    ApplyText(number);
    // The format may put leading zeros back, which moves the caret's place.
    if (!place.isDecimal)
        place.digits += std::max(CountIntegerDigits(mNumber) - typedDigits, 0);
    PlaceCaret(place);
}

// --- Pasting --------------------------------------------------------------------------------------------------------

std::optional<std::u16string> C_Gui_NumberText::Read(std::u16string_view text) const
{
    return ReadNumber(text, GetPoint(), TakesDecimals() ? mFormat.GetGroupCharacter() : u'\0');
}

void C_Gui_NumberText::Enter(std::u16string_view number)
{
    Select({0, GetNumberLength()});
    Delete();
    if (!number.empty())
        Select({0, GetNumberLength()}); // zeros that the format shows
    // Without decimals the text is cut at the point. Type would ignore the point but take the
    // digits behind it, turning "12.7" into 127.
    for (const char16_t key : number.substr(0, TakesDecimals() ? number.npos : number.find(GetPoint())))
        Type(key);
}

void C_Gui_NumberText::Insert(std::u16string_view inserted)
{
    inserted = inserted.substr(0, static_cast<size_t>(C_Format::kLongestMask));
    std::optional<std::u16string> number = FindNumber(inserted, [this](auto text) { return Read(text); });
    if (CountDigits(number ? std::u16string_view(*number) : inserted) == 0)
        return;
    if (!number && inserted.find(u"E+") != inserted.npos)
        return; // a spreadsheet shows a long number as "4,00638E+12", without its last digits
    if (!number) {
        number = inserted; // the digits of "4711-0815" belong together
        std::erase_if(*number, std::not_fn(IsLatinDigit));
    }
    // Only here can the pasted number bring its minus along as an ordinary key.
    if (IsNumberSelected())
        return Enter(*number);
    const bool mayBeNegative = !mNumber.starts_with(u'-') && mSelection.start == 0; // asked before zeros come back
    if (!mSelection.IsEmpty())
        Delete();
    for (const char16_t key : number->substr(0, TakesDecimals() ? number->npos : number->find(GetPoint()))) {
        // A minus typed at this point could toggle the sign of the existing number, so it is left
        // out and set after the digits.
        if (key != u'-')
            Type(key);
    }
    if (mayBeNegative && number->starts_with(u'-'))
        TypeMinus(false);
}

} // namespace client
