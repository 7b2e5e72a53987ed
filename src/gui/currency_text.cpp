/*
 * Keeps an amount, its formatted text and the selection in step while keys change them. Digits and
 * deletions edit a copy of the text, ApplyAmountText parses that copy, and RenderAmount stores the
 * value and formats the text anew. Group separators may move in this, so the caret is placed again
 * by counting digits or from the decimal separator. RenderAmount also notes the state before it as
 * the undo step; methods that render several times therefore save the state first and set mUndo
 * themselves at the end.
 */
#include "gui/currency_text.h"

#include "base/text/rounding.h"
#include "base/text/written_numbers.h"

#include "platform/dialog/message_box.h"

#include <algorithm>

namespace client {

// --- Value and text -------------------------------------------------------------------------------------------------

void C_Gui_CurrencyText::SetFormat(const C_CurrencyFormat& format)
{
    mFormat = format;
    // Formats without RenderAmount, so the undo step survives a change of format. The value itself
    // is not rounded to the new decimals.
    mText = mFormat.Format(mValue);
    Select(mSelection);
}

void C_Gui_CurrencyText::SetValue(double value)
{
    RenderAmount(std::isnan(value) ? kNoNumber : value);
    // RenderAmount has just noted the former amount. Without this line Undo could go back behind a
    // value set by the program.
    mUndo.reset();
}

void C_Gui_CurrencyText::Finish()
{
    // -0 == 0 is true, so only the sign bit tells a lone minus from a real zero.
    if (mValue == 0 && std::signbit(mValue))
        SetValue(0);
}

double C_Gui_CurrencyText::Round(double value) const
{
    return RoundForDecimals(mFormat.decimals, value);
}

void C_Gui_CurrencyText::RenderAmount(double value)
{
    mUndo = S_State{mValue, mSelection};
    mValue = value;
    mText = mFormat.Format(value);
    // The new text may be shorter than the old one; selecting again clamps the old places to it.
    Select(mSelection);
}

void C_Gui_CurrencyText::ApplyAmountText(std::u16string_view text)
{
    // Without digits there is nothing to parse: an empty text gives 0, a lone "-" gives -0, which
    // keeps the minus for the digits to come.
    if (CountDigits(text) == 0)
        RenderAmount(text.find(u'-') == text.npos ? 0. : -0.);
    else if (const std::optional<double> value = mFormat.Parse(text))
        RenderAmount(mFormat.Parse(mFormat.Format(*value).GetView()).value_or(*value)); // no more digits than are shown
}

void C_Gui_CurrencyText::Undo()
{
    if (!mUndo)
        return;
    // A copy is needed, since RenderAmount overwrites mUndo with the present state. That is also
    // what lets a second call go forward again.
    const S_State former = *mUndo;
    RenderAmount(former.value);
    Select(former.selection);
}

// --- Places ---------------------------------------------------------------------------------------------------------

void C_Gui_CurrencyText::Select(S_Selection selection)
{
    // Both ends are clamped but not put in order: callers pass the smaller one first, as
    // ReplaceSelected subtracts start from end.
    mSelection = {std::clamp(selection.start, 0, GetLength()), std::clamp(selection.end, 0, GetLength())};
}

size_t C_Gui_CurrencyText::PointOf() const
{
    return std::min(mFormat.FindSeparator(mText.GetView()), GetSpan().end);
}

void C_Gui_CurrencyText::PlaceBehindDigits(int digits)
{
    // Only digits are counted, separators are passed over: in "1.234,50" two digits lead to place
    // 3, behind "1.2". With 0 the caret goes to the start of the number.
    const auto [start, end] = GetSpan();
    size_t position = start;
    for (; digits > 0 && position < end; ++position)
        digits -= CountDigits(mText.GetView().substr(position, 1));
    PlaceCaret(position);
}

bool C_Gui_CurrencyText::IsNumberSelected() const
{
    // A selection that reaches beyond the number, for example over the symbol, counts too. So does
    // a bare caret if the number's span is empty.
    const auto [start, end] = GetSpan();
    return mSelection.start <= static_cast<int>(start) && mSelection.end >= static_cast<int>(end);
}

// --- Digits ---------------------------------------------------------------------------------------------------------

void C_Gui_CurrencyText::ReplaceSelected(std::u16string_view replacement)
{
    const bool isWhole = IsNumberSelected();
    const auto start = static_cast<size_t>(mSelection.start);
    std::u16string text(mText.GetView());
    const auto length = static_cast<size_t>(mSelection.end - mSelection.start);
    C_StringU selected(std::u16string_view(text).substr(start, length));
    selected.Trim();
    // If only the currency symbol is selected, there is no part of the amount to replace.
    if (!selected.IsEmpty() && selected.CompareNoCase(mFormat.symbol) == 0)
        return;
    const int before = CountDigits(text.substr(0, start)) + CountDigits(replacement);
    // Decimals behind the selection stay decimals.
    const size_t point = PointOf();
    // In "123,45" with "3,4" selected, typing 9 first gives "1295". The separator is put back
    // behind the 9, which makes "129,5", and the caret lands behind three digits.
    const bool keepsPoint = point >= start && point < start + length && start + length < GetSpan().end;
    text.replace(start, length, replacement);
    if (keepsPoint)
        text.insert(start + replacement.size(), 1, mText[static_cast<int32_t>(point)]);
    ApplyAmountText(text);
    // In front of the separator the next digits continue the whole part: 5 and then 2 typed over a
    // selected amount give "52,00".
    if (isWhole || mValue == 0)
        PlaceCaret(PointOf());
    else
        PlaceBehindDigits(before);
}

void C_Gui_CurrencyText::Type(char16_t key)
{
    // Users also type "12.50" where amounts are written as "12,50". A typed group separator does nothing, but there are
    // no groups in ".50".
    const bool isNone = mValue == 0 || std::isnan(mValue);
    const bool isPoint = (key == u'.' || key == u',') && (key != mFormat.groupSeparator || isNone);
    if (isPoint || key == mFormat.decimalSeparator)
        TypeDecimalSeparator();
    else if (key == u'-')
        TypeMinus();
    else if (key == u'+')
        TypePlus();
    else if (IsLatinDigit(key))
        TypeDigit(key);
}

void C_Gui_CurrencyText::TypeDigit(char16_t digit)
{
    constexpr int kMostDigits = 15; // a double has no more
    if (mText.IsEmpty() || !mSelection.IsEmpty())
        return ReplaceSelected({&digit, 1});
    std::u16string text(mText.GetView());
    const auto [start, end] = GetSpan();
    const size_t point = PointOf();
    auto at = static_cast<size_t>(mSelection.end);
    // A caret outside the number, such as in the symbol, types at the end of the whole part.
    if (at < start || at > end)
        at = point;
    // When overwriting in front of a group separator, the digit behind it is meant: in "1.234,00"
    // a caret at 1 overwrites the 2.
    if (mbOverwrites && at < point && CountDigits(text.substr(at, 1)) == 0)
        ++at;
    // Decimals are overwritten, so their count stays fixed: 7 typed at place 3 of "12,50" gives
    // "12,70". Behind the last decimal a digit is dropped.
    if (at > point || (mbOverwrites && at < point)) {
        if (at >= end)
            return;
        text[at] = digit;
        ApplyAmountText(text);
        PlaceCaret(at + 1);
        return;
    }
    const bool isZero = text.substr(start, point - start) == u"0"; // a single 0 only stands for a missing digit
    // Decimals count as well: with two of them, a digit is inserted only while the whole part has
    // fewer than 13.
    if (!isZero && CountDigits(text.substr(start, end - start)) >= kMostDigits)
        return;
    const int before = isZero ? 0 : CountDigits(text.substr(start, at - start));
    // isZero is also the number of characters replaced: 1 puts the digit in place of the single 0,
    // 0 inserts it at the caret.
    text.replace(isZero ? start : at, isZero, 1, digit);
    ApplyAmountText(text);
    PlaceBehindDigits(before + 1);
}

void C_Gui_CurrencyText::TypeDecimalSeparator()
{
    if (mFormat.decimals == 0) {
        MessageBeep(static_cast<UINT>(-1));
        return;
    }
    // If the whole number is selected, the separator begins an amount below 1. A minus typed just before stays.
    const bool isMinusOnly = mValue == 0 && std::signbit(mValue);
    if (mText.IsEmpty() || (!mSelection.IsEmpty() && IsNumberSelected() && !isMinusOnly))
        RenderAmount(0);
    // With an amount already there, the key only moves the caret to the first decimal and leaves
    // the value alone.
    PlaceCaret(PointOf() + 1);
}

std::optional<std::u16string> C_Gui_CurrencyText::Read(std::u16string_view text) const
{
    return ReadNumber(text, GetPoint(), mFormat.decimals > 0 ? mFormat.groupSeparator : u'\0');
}

void C_Gui_CurrencyText::Enter(std::u16string_view number)
{
    // Typing goes through RenderAmount and overwrites mUndo, so both the state and the earlier
    // undo step are saved here.
    const S_State former{mValue, mSelection};
    const std::optional<S_State> undo = mUndo;
    RenderAmount(0);
    if (!number.empty())
        SelectAll();
    else
        PlaceCaret(PointOf());
    for (const char16_t key : number) {
        Type(key);
        // Without decimals the digits behind the point must not be typed, or "12,50" would become
        // 1250.
        if (key == GetPoint() && mFormat.decimals == 0)
            break;
    }
    mUndo = EqualDoubleOrBothNaN(mValue, former.value) ? undo : former; // a point changes no amount
}

void C_Gui_CurrencyText::Insert(std::u16string_view text)
{
    const S_State former{mValue, mSelection};
    // A zero stands for an amount that is still missing: the text replaces it, so a cut amount comes back unchanged.
    if (mValue == 0 && mSelection.IsEmpty() && mSelection.end <= static_cast<int>(PointOf()))
        SelectAll();
    if (IsNumberSelected()) {
        const auto amount = FindNumber(text, [this](auto part) { return Read(part); });
        // Takes back the SelectAll above; value and undo step have not been touched yet.
        if (!amount)
            return Select(former.selection);
        ReplaceSelected(*amount);
    } else {
        for (const char16_t character : text) {
            if (kDigits.find(character) != kDigits.npos)
                TypeDigit(character);
        }
    }
    // The digits were typed one by one, but a single Undo takes the whole insertion back.
    mUndo = former;
}

// --- Sign -----------------------------------------------------------------------------------------------------------

void C_Gui_CurrencyText::ChangeSign(double value)
{
    const bool isWhole = IsNumberSelected();
    // With only part of the number selected, it is unclear which amount the sign belongs to, so
    // nothing changes.
    if (!isWhole && !mSelection.IsEmpty())
        return;
    const size_t start = GetSpan().start;
    RenderAmount(value);
    // The sign can shift the number within the text. If it moves one place to the right, a caret
    // at 1 goes to 2.
    const auto [from, to] = GetSpan();
    if (isWhole)
        Select({static_cast<int>(from), static_cast<int>(to)});
    else
        PlaceCaret(static_cast<size_t>(mSelection.end) + from - start);
}

void C_Gui_CurrencyText::TypeMinus()
{
    const bool isMinusOnly = mValue == 0 && std::signbit(mValue);
    // With 12,50 selected, the first minus begins a new amount at -0. The number stays selected,
    // and a second minus turns -0 into 0 again.
    ChangeSign(IsNumberSelected() && !isMinusOnly ? -0. : -mValue);
}

void C_Gui_CurrencyText::TypePlus()
{
    // The sign bit also finds -0, which is not below 0. NaN can carry a sign bit too and is left
    // out.
    if (std::signbit(mValue) && !std::isnan(mValue))
        ChangeSign(-mValue);
}

// --- Deleting -------------------------------------------------------------------------------------------------------

void C_Gui_CurrencyText::EraseDigit(size_t position, bool backwards)
{
    std::u16string text(mText.GetView());
    const size_t start = GetSpan().start;
    // A decimal becomes 0 instead of vanishing, so the others keep their places. Backspace behind
    // "12,34" gives "12,30" with the caret at 4, and the next one erases the 3.
    if (position > PointOf()) {
        text[position] = u'0';
        ApplyAmountText(text);
        PlaceCaret(backwards ? position : position + 1);
        return;
    }
    const int before = CountDigits(text.substr(start, position - start));
    ApplyAmountText(text.erase(position, 1));
    if (mValue == 0)
        PlaceCaret(PointOf());
    else
        PlaceBehindDigits(before);
}

void C_Gui_CurrencyText::Backspace()
{
    if (!mSelection.IsEmpty())
        return ReplaceSelected({});
    const auto [start, end] = GetSpan();
    const size_t caret = std::min(static_cast<size_t>(mSelection.end), end);
    // The search skips separators, so Backspace behind one takes the digit before it. At the start
    // of the number nothing is searched, as caret - 1 could wrap around.
    const size_t digit = caret > start ? mText.GetView().find_last_of(kDigits, caret - 1) : mText.GetView().npos;
    if (digit != mText.GetView().npos && digit >= start)
        EraseDigit(digit, true);
}

void C_Gui_CurrencyText::Delete()
{
    if (!mSelection.IsEmpty())
        return ReplaceSelected({});
    const auto [start, end] = GetSpan();
    const size_t digit = mText.GetView().find_first_of(kDigits, std::max(static_cast<size_t>(mSelection.end), start));
    // If no digit is found, npos is larger than any end, so this one comparison also covers that
    // case.
    if (digit < end)
        EraseDigit(digit, false);
}

void C_Gui_CurrencyText::Clear()
{
    // Selecting everything leaves no amount at all, whereas Backspace on the same selection leaves
    // 0. Tested first, because in an empty text a bare caret also meets it and must not turn into
    // 0.
    if (mSelection.start == 0 && mSelection.end == GetLength())
        RenderAmount(kNoNumber);
    else if (mSelection.IsEmpty())
        RenderAmount(0);
    else
        ReplaceSelected({});
}

} // namespace client
