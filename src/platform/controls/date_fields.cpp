// The parts of a date: their values, their positions and their appearance.
#include "platform/controls/date_picker_control.h"

#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

constexpr ScreenLength kLeft{1};
constexpr ScreenLength kTop{1};

int DayOfWeek(int year, int month, int day)
{
    static constexpr int kShift[] = {0, 3, 2, 5, 0, 3, 5, 1, 4, 6, 2, 4};
    year -= month < 3;
    return (year + year / 4 - year / 100 + year / 400 + kShift[month - 1] + day) % 7;
}

} // namespace

void DatePickerControl::SetFormat(std::u16string_view format)
{
    static constexpr struct
    {
        char16_t letter;
        Kind kind;
    } kLetters[] = {{u'd', Kind::Day},    {u'M', Kind::Month},  {u'y', Kind::Year},   {u'h', Kind::Hour12},
                    {u'H', Kind::Hour24}, {u'm', Kind::Minute}, {u's', Kind::Second}, {u'X', Kind::OfParent}};
    mFormat = format;
    mFields.clear();
    const auto addText = [&](std::u16string_view text) {
        if (mFields.empty() || mFields.back().kind != Kind::Text)
            mFields.push_back({});
        mFields.back().text += text;
    };
    for (size_t i = 0; i < format.size();) {
        const char16_t letter = format[i];
        if (letter == u'\'') {
            const size_t end = std::min(format.find(u'\'', i + 1), format.size());
            const std::u16string_view quoted = format.substr(i + 1, end - i - 1);
            addText(quoted.empty() && end < format.size() ? u"'" : quoted); // two quotes stand for one
            i = end + 1;
            continue;
        }
        const auto known = std::find_if(std::begin(kLetters), std::end(kLetters),
                                        [&](const auto& entry) { return entry.letter == letter; });
        if (known == std::end(kLetters)) {
            addText({&letter, 1});
            ++i;
            continue;
        }
        const size_t end = std::min(format.find_first_not_of(letter, i), format.size());
        mFields.push_back({known->kind, static_cast<int>(end - i), std::u16string(format.substr(i, end - i))});
        i = end;
    }
    std::erase_if(mFields, [](const Field& field) { return field.kind == Kind::Text && field.text.empty(); });
    mCurrent = mFirst = -1;
    mTypedDigits = mNumberDigits = 0;
    LayOut();
    mCurrent = FieldAt(0);
}

void DatePickerControl::LayOut()
{
    const FontMeasure font(CurrentFont());
    int x = kLeft;
    for (Field& field : mFields) {
        int width = 0;
        if (field.kind == Kind::Text) {
            width = font.Width(field.text);
        } else if (field.kind == Kind::OfParent) {
            NMDATETIMEFORMATQUERY query;
            query.pszFormat = field.text.c_str();
            Notify(query.nmhdr, DTN_FORMATQUERY);
            width = query.szMax.cx;
        } else {
            width = Digits(field) * font.Width(u'0');
        }
        field.left = x;
        field.right = x += width;
    }
    Invalidate();
}

int DatePickerControl::FieldAt(int x) const
{
    int nearest = -1;
    int shortest = 0;
    for (size_t i = 0; i < mFields.size(); ++i) {
        const Field& field = mFields[i];
        const int distance = std::max({field.left - x, x - field.right + 1, 0});
        if (field.CanChange() && (nearest < 0 || distance < shortest)) {
            nearest = static_cast<int>(i);
            shortest = distance;
        }
    }
    return nearest;
}

int DatePickerControl::DaysInMonth() const
{
    static constexpr int kDays[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    const int year = mDate.wYear;
    const bool leap = (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
    return kDays[mDate.wMonth - 1] + (mDate.wMonth == 2 && leap);
}

std::pair<int, int> DatePickerControl::LimitsOf(const Field& field) const
{
    switch (field.kind) {
    case Kind::Day: return {1, DaysInMonth()};
    case Kind::Month: return {1, 12};
    case Kind::Year: return {1601, 9999};
    case Kind::Hour12: return {1, 12};
    case Kind::Hour24: return {0, 23};
    default: return {0, 59};
    }
}

int DatePickerControl::ValueOf(const Field& field) const
{
    switch (field.kind) {
    case Kind::Day: return mDate.wDay;
    case Kind::Month: return mDate.wMonth;
    case Kind::Year: return mDate.wYear;
    case Kind::Hour12: return (mDate.wHour + 11) % 12 + 1;
    case Kind::Hour24: return mDate.wHour;
    case Kind::Minute: return mDate.wMinute;
    case Kind::Second: return mDate.wSecond;
    default: return 0;
    }
}

void DatePickerControl::SetValue(const Field& field, int value)
{
    const auto word = static_cast<WORD>(value);
    switch (field.kind) {
    case Kind::Day: mWantedDay = value; break;
    case Kind::Month: mDate.wMonth = word; break;
    case Kind::Year: mDate.wYear = word; break;
    case Kind::Hour12: mDate.wHour = static_cast<WORD>(value % 12 + (mDate.wHour >= 12 ? 12 : 0)); break;
    case Kind::Hour24: mDate.wHour = word; break;
    case Kind::Minute: mDate.wMinute = word; break;
    case Kind::Second: mDate.wSecond = word; break;
    default: return;
    }
    if (field.kind != Kind::Day && field.kind != Kind::Month && field.kind != Kind::Year)
        mDate.wMilliseconds = 0; // the user cannot type milliseconds
    mDate.wDay = static_cast<WORD>(std::min(mWantedDay, DaysInMonth()));
    mDate.wDayOfWeek = static_cast<WORD>(DayOfWeek(mDate.wYear, mDate.wMonth, mDate.wDay));
}

std::u16string DatePickerControl::TextOf(const Field& field, bool current) const
{
    if (field.kind == Kind::Text)
        return field.text;
    if (field.kind == Kind::OfParent) {
        NMDATETIMEFORMAT question;
        question.pszFormat = field.text.c_str();
        question.st = mDate;
        question.pszDisplay = question.szDisplay;
        Notify(question.nmhdr, DTN_FORMAT);
        return question.pszDisplay ? question.pszDisplay : u"";
    }
    if (current && mTypedDigits)
        return Format(u"%d", field.repeats > 2 ? mTyped : mTyped % 100);
    const int value = ValueOf(field);
    if (field.kind == Kind::Year)
        return field.repeats > 2 ? Format(u"%04d", value) : Format(u"%02d", value % 100);
    return field.repeats > 1 ? Format(u"%02d", value) : Format(u"%d", value);
}

std::u16string DatePickerControl::ShownText()
{
    return mbNone ? u"" : TextOf(GetDateAsTyped());
}

std::u16string DatePickerControl::TextOf(const SYSTEMTIME& date)
{
    const SYSTEMTIME former = std::exchange(mDate, date);
    std::u16string text;
    for (const Field& field : mFields)
        text += TextOf(field, false);
    mDate = former;
    return text;
}

void DatePickerControl::Draw(HDC dc, const RECT& client)
{
    FillRect(dc, &client, AskColours(dc, IsEnabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC));
    const bool isPicture = !WindowFromDC(dc); // a picture shows no selection
    const bool focus = !isPicture && (HasFocus() || (mArrows && GetFocus() == mArrows));
    const FontMeasure font(CurrentFont());
    if (mbNone) {
        const Field* first = focus && mCurrent >= 0 ? &mFields[static_cast<size_t>(mCurrent)] : nullptr;
        const RECT rect = first ? RECT{first->left, kTop, first->right, kTop + font.Height()} : RECT{};
        FillRect(dc, &rect, GetSysColorBrush(COLOR_HIGHLIGHT)); // marks where typed digits will appear
        return;
    }
    UseStateColour(dc);
    SetBkMode(dc, TRANSPARENT);
    const Selected selectedFont(dc, CurrentFont());
    const bool arrows = mArrows && GetWindowLong(mArrows, GWL_STYLE) & WS_VISIBLE;
    IntersectClipRect(dc, 0, 0, client.right - (arrows ? GetSystemMetrics(SM_CXVSCROLL) : 0), client.bottom);
    // A picture shows the final date, even if the typed part was not complete.
    const SYSTEMTIME former = std::exchange(mDate, isPicture ? GetValue().value_or(mDate) : mDate);
    for (size_t i = 0; i < mFields.size(); ++i) {
        const Field& field = mFields[i];
        RECT rect = {field.left, kTop, field.right, kTop + font.Height()};
        const bool current = focus && static_cast<int>(i) == mCurrent;
        const std::u16string text = TextOf(field, current);
        const COLORREF colour = current ? SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT)) : GetTextColor(dc);
        if (current)
            FillRect(dc, &rect, GetSysColorBrush(COLOR_HIGHLIGHT));
        DrawText(dc, text.c_str(), static_cast<int>(text.size()), &rect,
                 DT_SINGLELINE | DT_NOPREFIX | (field.CanChange() ? DT_RIGHT : DT_LEFT));
        SetTextColor(dc, colour);
    }
    mDate = former;
}

} // namespace platform
