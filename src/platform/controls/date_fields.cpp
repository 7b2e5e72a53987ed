// The parts of a date: their positions and their appearance.
#include "platform/controls/date_picker_control.h"

#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"

#include <algorithm>
#include <climits>

namespace platform {

namespace {

constexpr ScreenLength kLeft{1};
constexpr ScreenLength kTop{1};

} // namespace

// Typed digits belong to a part of the former format, so they are dropped. The current part is
// chosen last, because PartAt needs the positions from LayOut; it is -1 if no part can be changed.
void DatePickerControl::SetFormat(std::u16string_view format)
{
    mFormat = format;
    mParts = SplitDateFormat(format);
    mTyped.reset();
    EndEntry();
    LayOut();
    mCurrent = PartAt(0);
}

// Gives each part a fixed width that does not depend on the date shown, so the parts stay in place
// while the user changes values. It has to run again when the font or the format changes.
void DatePickerControl::LayOut()
{
    const FontMeasure font(CurrentFont());
    int x = kLeft;
    for (DatePart& part : mParts) {
        int width = 0;
        if (part.kind == DatePart::Kind::Text) {
            width = font.Width(part.text);
        } else if (part.IsName()) {
            // The widest of the twelve results counts, so the longest name fits too.
            for (WORD month = 1; month <= 12; ++month)
                width = std::max(width, font.Width(NameOf(part, month)));
        } else {
            width = static_cast<int>(part.CountDigits()) * font.Width(u'0');
        }
        part.left = x;
        // Parts adjoin: the right edge is exclusive and is the left edge of the next part.
        part.right = x += width;
    }
    Invalidate();
}

// Finds the changeable part nearest to x; of two equally near ones the left one wins. For a part
// from 10 to 30, x = 29 has distance 0, x = 30 has 1 and x = 5 has 5. Fixed text counts as
// infinitely far, and the second check gives -1 if there is nothing else.
int DatePickerControl::PartAt(int x) const
{
    const auto distance = [x](const DatePart& part) {
        return part.CanChange() ? std::max({part.left - x, x - part.right + 1, 0}) : INT_MAX;
    };
    const auto nearest = std::ranges::min_element(mParts, {}, distance);
    return nearest != mParts.end() && nearest->CanChange() ? static_cast<int>(nearest - mParts.begin()) : -1;
}

std::u16string DatePickerControl::TextOf(const DatePart& part, const SYSTEMTIME& date) const
{
    if (part.kind == DatePart::Kind::Text)
        return part.text;
    if (part.IsName()) {
        NMDATETIMEFORMAT question;
        question.pszFormat = part.text.c_str();
        question.st = date;
        // The recipient of the notification can fill in the text for this date, and whatever the
        // structure holds afterwards is shown.
        Notify(question.nmhdr, DTN_FORMAT);
        return question.text;
    }
    const int value = ValueOf(part.kind, date);
    // The length of the run selects the form: for 2005, "yyyy" gives 2005 and "yy" gives 05.
    // Below, "MM" gives 03 for March and "M" gives 3.
    if (part.kind == DatePart::Kind::Year)
        return part.text.size() > 2 ? Format(u"%04d", value) : Format(u"%02d", value % 100);
    return part.text.size() > 1 ? Format(u"%02d", value) : Format(u"%d", value);
}

std::u16string DatePickerControl::TextOf(const std::optional<SYSTEMTIME>& date) const
{
    std::u16string text;
    for (const DatePart& part : mParts)
        text += date ? TextOf(part, *date) : u"";
    return text;
}

void DatePickerControl::Draw(HDC dc, const RECT& client)
{
    FillRect(dc, &client, AskColours(dc, IsEnabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC));
    const bool isPicture = !WindowFromDC(dc); // a picture shows no selection
    // The arrows are a window of their own. While they have the focus, the current part stays
    // marked.
    const bool focus = !isPicture && (HasFocus() || (mArrows && GetFocus() == mArrows));
    const FontMeasure font(CurrentFont());
    UseStateColour(dc);
    SetBkMode(dc, TRANSPARENT);
    const Selected selectedFont(dc, CurrentFont());
    const bool arrows = mArrows && GetWindowLong(mArrows, GWL_STYLE) & WS_VISIBLE;
    // Keeps long text from running under the visible arrows. The background is filled before this,
    // so it covers the full width.
    IntersectClipRect(dc, 0, 0, client.right - (arrows ? GetSystemMetrics(SM_CXVSCROLL) : 0), client.bottom);
    // Keys that were refused are shown as typed, in place of the date.
    if (IsRefused() && !isPicture) {
        RECT rect = {kLeft, kTop, client.right, client.bottom};
        DrawText(dc, mKeys.c_str(), static_cast<int>(mKeys.size()), &rect, DT_SINGLELINE | DT_NOPREFIX);
        return;
    }
    // A picture shows the final date, even if the typed one is not complete.
    const std::optional<SYSTEMTIME> date = isPicture ? GetValue() : GetShown();
    if (!date) {
        const DatePart* first = focus && mCurrent >= 0 ? &mParts[static_cast<size_t>(mCurrent)] : nullptr;
        // Without a current part the rectangle is empty and nothing is filled.
        const RECT rect = first ? RECT{first->left, kTop, first->right, kTop + font.Height()} : RECT{};
        FillRect(dc, &rect, GetSysColorBrush(COLOR_HIGHLIGHT)); // marks where typed digits will appear
        return;
    }
    for (size_t i = 0; i < mParts.size(); ++i) {
        const DatePart& part = mParts[i];
        RECT rect = {part.left, kTop, part.right, kTop + font.Height()};
        const bool current = focus && static_cast<int>(i) == mCurrent;
        // Digits being typed replace the value of the current part only; the other parts show the
        // date.
        const std::u16string text = current && mTyped && !mTyped->digits.empty() ? mTyped->digits : TextOf(part, *date);
        // Either way this yields the colour from before, which is restored after the part.
        const COLORREF colour = current ? SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT)) : GetTextColor(dc);
        if (current)
            FillRect(dc, &rect, GetSysColorBrush(COLOR_HIGHLIGHT));
        DrawText(dc, text.c_str(), static_cast<int>(text.size()), &rect,
                 DT_SINGLELINE | DT_NOPREFIX | (part.CanChange() && !part.IsName() ? DT_RIGHT : DT_LEFT));
        SetTextColor(dc, colour);
    }
}

} // namespace platform
