#include "platform/controls/date_picker.h"

#include "platform/controls/date_picker_control.h"
#include "platform/controls/up_down.h"
#include "platform/system/clock.h"
#include "platform/system/letters.h"
#include "platform/system/system_values.h"
#include "platform/window/scrolling.h"

#include <algorithm>
#include <chrono>
#include <tuple>

namespace platform {

namespace {

// Accepts any year, because programs use very early dates for missing ones.
bool IsDateAndTime(const SYSTEMTIME& time)
{
    using namespace std::chrono;
    const year_month_day date{year{time.wYear}, month{time.wMonth}, day{time.wDay}};
    return date.ok() && time.wHour < 24 && time.wMinute < 60 && time.wSecond < 60 && time.wMilliseconds < 1000;
}

bool IsSameMoment(const SYSTEMTIME& a, const SYSTEMTIME& b)
{
    const auto parts = [](const SYSTEMTIME& time) { // the day of the week follows from these parts
        return std::tie(time.wYear, time.wMonth, time.wDay, time.wHour, time.wMinute, time.wSecond, time.wMilliseconds);
    };
    return parts(a) == parts(b);
}

} // namespace

DatePickerControl::DatePickerControl(HWND window)
    : Control(window)
{
    GetLocalTime(&mDate);
    mDate.wMilliseconds = 0;
    mWantedDay = mDate.wDay;
    SetFormat(u"dd.MM.yyyy");
}

LRESULT DatePickerControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE:
        if (Style() & DTS_UPDOWN) {
            mArrows = CreateWindow(UPDOWN_CLASS, u"", WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, mWindow, 1, 0, nullptr);
            SendMessage(mArrows, UDM_SETRANGE32, static_cast<WPARAM>(-1), 1);
        }
        return 0;
    case WM_SIZE: {
        const RECT client = ClientRect();
        const int width = GetSystemMetrics(SM_CXVSCROLL);
        if (mArrows)
            MoveWindow(mArrows, client.right - width, 0, width, client.bottom, TRUE);
        Invalidate();
        return 0;
    }
    case WM_SETFONT:
        Control::OnMessage(message, wParam, lParam);
        LayOut();
        return 0;

    case WM_VSCROLL: { // from the arrows, whose position returns to 0 after each step
        const int direction = static_cast<int>(SendMessage(mArrows, UDM_GETPOS32, 0, 0));
        if (LOWORD(wParam) != SB_THUMBPOSITION || direction == 0)
            return 0;
        SendMessage(mArrows, UDM_SETPOS32, 0, 0);
        if (!HasFocus())
            SetFocus(mWindow);
        if (!IsGone())
            Step(direction);
        return 0;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(mWindow);
        if (!IsGone())
            EndDate();
        if (!IsGone())
            Choose(FieldAt(mbNone ? 0 : GET_X_LPARAM(lParam))); // in an empty date the first part is selected
        return 0;
    case WM_KEYDOWN: OnKey(static_cast<int>(wParam)); return 0;
    case WM_CHAR: OnCharacter(static_cast<char16_t>(wParam)); return 0;
    case WM_SETFOCUS:
        if (Style() & DTS_ADVANCES)
            mCurrent = FieldAt(0); // a user who comes with the keyboard types the date from its first part on
        Invalidate();
        return 0;
    case WM_KILLFOCUS:
        EndDate();
        mWantedDay = mDate.wDay; // the user has seen that the month has no 31st
        mbSeparates = mbMovedOn = false;
        mEnd = End::Open;
        Invalidate();
        return 0;
    case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS;

    case WM_GETTEXT: return CopyText(ShownText(), lParam, wParam);
    case WM_GETTEXTLENGTH: return static_cast<LRESULT>(ShownText().size());

    case DTM_GETSYSTEMTIME: {
        const std::optional<SYSTEMTIME> value = GetValue();
        if (lParam && value)
            *reinterpret_cast<SYSTEMTIME*>(lParam) = *value;
        return value ? GDT_VALID : GDT_NONE;
    }
    case DTM_SETSYSTEMTIME: return SetDate(static_cast<DWORD>(wParam), reinterpret_cast<const SYSTEMTIME*>(lParam));
    case DTM_FINDWAYBACK:
        if (lParam)
            *reinterpret_cast<std::function<void()>*>(lParam) = FindWayBack();
        return 0;
    case DTM_SETFORMAT:
        if (const std::u16string format(lParam ? TextAt(lParam) : u"dd.MM.yyyy"); format != mFormat)
            SetFormat(format);
        else
            LayOut(); // the texts of the parent may have changed; the user's typing must not be interrupted
        return TRUE;
    default: break;
    }
    return Control::OnMessage(message, wParam, lParam);
}

BOOL DatePickerControl::SetDate(DWORD flag, const SYSTEMTIME* date)
{
    const bool isValid = date && IsDateAndTime(*date);
    const std::optional<SYSTEMTIME> value = GetValue();
    if (flag == GDT_VALID && isValid && value && IsSameMoment(*date, *value))
        return TRUE; // the user's typing must not be interrupted
    mTypedDigits = mNumberDigits = 0;
    mFirst = -1;
    mEnd = End::Open;
    if (flag == GDT_VALID) {
        if (!isValid)
            return FALSE;
        mDate = *date;
        mWantedDay = date->wDay;
        SetValue({Kind::Day}, date->wDay); // also calculates the day of the week
    }
    mbNone = flag != GDT_VALID;
    if (mbNone)
        mCurrent = FieldAt(0);
    LayOut();
    return TRUE;
}

std::function<void()> DatePickerControl::FindWayBack()
{
    const auto getValueText = [this] {
        const std::optional<SYSTEMTIME> value = GetValue();
        return value ? TextOf(*value) : u"";
    };
    return [=, this, typed = DateEntry(*this), text = getValueText()] {
        if (getValueText() != text)
            return;
        static_cast<DateEntry&>(*this) = typed;
        Invalidate();
    };
}

// --- Input ----------------------------------------------------------------------------------------------------------

void DatePickerControl::OnKey(int key)
{
    const bool ends = key == VK_RETURN || (key >= VK_END && key <= VK_DOWN);
    const int first = ends ? EndDate() : -1;
    if (IsGone())
        return;
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        mbNone = false; // shows the stored date again
        return ChooseNext(key == VK_LEFT ? -1 : 1);
    case VK_RETURN:
        mWantedDay = mDate.wDay;
        if (first >= 0)
            Choose(first); // the next date replaces this one
        return;
    case VK_UP: return Step(1);
    case VK_DOWN: return Step(-1);
    case VK_HOME:
    case VK_END:
        if (mCurrent >= 0) {
            const auto [lowest, highest] = LimitsOf(mFields[static_cast<size_t>(mCurrent)]);
            mTypedDigits = 0;
            Change(key == VK_HOME ? lowest : highest);
        }
        return;
    default: Default(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
    }
}

int DatePickerControl::NextChangeable(int field) const
{
    const auto next =
        std::find_if(mFields.begin() + field + 1, mFields.end(), [](const Field& other) { return other.CanChange(); });
    return next == mFields.end() ? -1 : static_cast<int>(next - mFields.begin());
}

int DatePickerControl::FirstOfWhole(int field) const
{
    const auto isDate = [this](int part) { return mFields[static_cast<size_t>(part)].kind < Kind::Hour12; };
    int first = FieldAt(0);
    while (first < field && isDate(first) != isDate(field))
        first = NextChangeable(first);
    return first;
}

// A click leads to the part under the mouse, but the user may type a whole date there. The separator shows it: "31." is
// no month, and nothing follows a year or a minute. Returns the part where that date begins, or -1.
int DatePickerControl::FindOtherBegin(char16_t separator) const
{
    if (mFirst < 0 || mNumberDigits < 1 || mNumberDigits > 2 || separator == u' ')
        return -1;
    const int next = NextChangeable(mCurrent);
    const bool isTyped = mTypedDigits > 0 || mEnd == End::LastPartComplete;
    const bool isBehindWhole = isTyped && (next < 0 || FirstOfWhole(next) == next);
    if (!isBehindWhole && IsNumberPossible())
        return -1;
    const int whole = FirstOfWhole(mFirst);
    const int begin = whole < mFirst || separator == u':' ? whole : FieldAt(0);
    const bool isYear = mFields[static_cast<size_t>(begin)].kind == Kind::Year; // "25." is none
    return begin < mFirst && !isYear ? begin : -1;
}

// The same without separators: "241225" is neither a month with its year, nor a year. But "102026" is a day with its
// year where the day comes behind the month.
bool DatePickerControl::IsWholeDate(std::u16string_view digits) const
{
    const int typed = mTyped * 10 + (digits.back() - u'0');
    if (mFields[static_cast<size_t>(mCurrent)].kind == Kind::Year && mTypedDigits == 3 && mCurrent > mFirst &&
        typed == FullYear(typed % 100))
        return false;
    for (int part = FirstOfWhole(mFirst), next;; part = next) {
        next = NextChangeable(part);
        const bool isLast = next < 0 || FirstOfWhole(next) == next;
        const size_t length =
            isLast && digits.size() < 4 ? 2 : static_cast<size_t>(Digits(mFields[static_cast<size_t>(part)]));
        int number = 0;
        for (const char16_t digit : digits.substr(0, length))
            number = number * 10 + (digit - u'0');
        if (digits.size() < length || !ToValue(part, number, static_cast<int>(length)))
            return false;
        digits.remove_prefix(length);
        if (isLast)
            return digits.empty();
    }
}

void DatePickerControl::TypeAnew(int begin)
{
    const std::u16string keys = mKeys;
    GoBack(begin);
    for (size_t i = 0; i < keys.size() && !IsGone(); ++i)
        OnCharacter(keys[i]);
}

// Every separator moves on to the next part, because number pads have a comma and other countries use a dash. A part
// that was complete has already moved on by itself, and a blank may follow another separator.
void DatePickerControl::OnSeparator(char16_t character)
{
    mbSeparates = true;
    mKeys += character;
    if (const int begin = FindOtherBegin(character); begin >= 0)
        return TypeAnew(begin);
    if (!EndNumber())
        return;
    const bool hasMovedOn = std::exchange(mbMovedOn, false) || character == u' ' || mbNone;
    const int next = NextChangeable(mCurrent);
    if (next < 0 && (mTypedDigits > 0 || mEnd == End::LastPartComplete))
        mEnd = End::Behind;
    if (next >= 0 && (mTypedDigits > 0 || !hasMovedOn))
        Choose(next);
}

void DatePickerControl::OnCharacter(char16_t character)
{
    if (mCurrent < 0 || mEnd == End::NoDate)
        return;
    if (!IsLetterOrDigit(character))
        return OnSeparator(character);
    if (character < u'0' || character > u'9' || mEnd == End::Behind)
        return;
    if (mFirst < 0) {
        mFirst = mCurrent;
        mBefore = mbNone ? std::nullopt : std::optional(mDate);
        mKeys.clear();
    }
    mKeys += character;
    if (const int begin = FirstOfWhole(mFirst);
        begin < mFirst && std::ranges::all_of(mKeys, IsDigit) && IsWholeDate(mKeys))
        return TypeAnew(begin);
    if (mNumberDigits++ == 0)
        std::tie(mNumber, mNumberField) = std::pair(0, mCurrent);
    mNumber = mNumber % 10 * 10 + (character - u'0'); // only those of two digits are looked at
    const Field& field = mFields[static_cast<size_t>(mCurrent)];
    mTyped = (mTypedDigits ? mTyped * 10 : 0) + (character - u'0');
    ++mTypedDigits;
    mbNone = false;
    // A part is complete with its last digit, or when no further digit is possible.
    const int highest = field.kind == Kind::Day ? 31 : LimitsOf(field).second;
    if (mTypedDigits != Digits(field) && mTyped * 10 <= highest && mTypedDigits < 4)
        return Invalidate();
    if (field.kind == Kind::Year && mTypedDigits == 2 && (mbSeparates || NextChangeable(mCurrent) < 0))
        return Invalidate(); // the user may go on to type "2030"
    if (!FinishTyping() || IsGone() || !(Style() & DTS_ADVANCES))
        return;
    if (const int next = NextChangeable(mCurrent); next >= 0) {
        Choose(next);
        mbMovedOn = true;
    } else {
        mEnd = End::LastPartComplete;
    }
}

std::optional<int> DatePickerControl::ToValue(int fieldIndex, int number, int digits) const
{
    const Field& field = mFields[static_cast<size_t>(fieldIndex)];
    const int value = field.kind == Kind::Year && digits <= 2 ? FullYear(number) : number;
    const auto [lowest, highest] = LimitsOf(field);
    const bool exists = value >= lowest && value <= (field.kind == Kind::Day ? 31 : highest);
    return exists ? std::optional(value) : std::nullopt;
}

// In "12/31/2025" the 31 is no month, though its 3 is one. Without separators, "31" can be March 1. The year "202"
// lacks a digit.
bool DatePickerControl::IsNumberPossible() const
{
    if (mTypedDigits == 3 && !ToValue(mCurrent, mTyped, mTypedDigits))
        return false;
    const bool isOnePart = mbSeparates && (mNumberDigits == 1 || mNumberDigits == 2);
    return !isOnePart || ToValue(mNumberField, mNumber, mNumberDigits);
}

bool DatePickerControl::EndNumber()
{
    const bool isPossible = IsNumberPossible();
    mNumberDigits = 0;
    if (isPossible)
        return true;
    GoBack(mFirst);
    mEnd = End::NoDate;
    NotifyChange();
    return false;
}

void DatePickerControl::GoBack(int field)
{
    mbNone = !mBefore;
    mDate = mBefore.value_or(mDate);
    mWantedDay = mDate.wDay;
    mTypedDigits = mNumberDigits = 0;
    mCurrent = field;
    mFirst = -1;
    mbMovedOn = false;
    mEnd = End::Open;
    LayOut();
}

int DatePickerControl::EndDate()
{
    if (EndNumber())
        FinishTyping();
    else if (!IsGone())
        mEnd = End::Open;
    return IsGone() ? -1 : std::exchange(mFirst, -1);
}

bool DatePickerControl::FinishTyping()
{
    if (mTypedDigits == 0 || mCurrent < 0)
        return true;
    Invalidate();
    const std::optional<int> value = ToValue(mCurrent, mTyped, mTypedDigits);
    mTypedDigits = 0;
    if (value)
        Change(*value);
    return value.has_value();
}

SYSTEMTIME DatePickerControl::GetDateAsTyped()
{
    const std::optional<int> value =
        mTypedDigits && mCurrent >= 0 ? ToValue(mCurrent, mTyped, mTypedDigits) : std::nullopt;
    if (!value)
        return mDate;
    const auto former = std::pair(mDate, mWantedDay);
    SetValue(mFields[static_cast<size_t>(mCurrent)], *value);
    const SYSTEMTIME typed = mDate;
    std::tie(mDate, mWantedDay) = former;
    return typed;
}

std::optional<SYSTEMTIME> DatePickerControl::GetValue()
{
    if (!IsNumberPossible())
        return mBefore;
    if (mbNone)
        return std::nullopt;
    return Style() & DTS_ADVANCES ? GetDateAsTyped() : mDate;
}

void DatePickerControl::Choose(int field)
{
    FinishTyping();
    if (IsGone())
        return;
    mCurrent = field;
    mbMovedOn = false;
    mEnd = End::Open;
    Invalidate();
}

void DatePickerControl::ChooseNext(int direction)
{
    const int count = static_cast<int>(mFields.size());
    for (int step = 1; step <= count; ++step) {
        const int field = (mCurrent + direction * step + count * 2) % count;
        if (mFields[static_cast<size_t>(field)].CanChange())
            return Choose(field);
    }
}

void DatePickerControl::Step(int direction)
{
    FinishTyping();
    if (IsGone() || mCurrent < 0)
        return;
    const Field& field = mFields[static_cast<size_t>(mCurrent)];
    const auto [lowest, highest] = LimitsOf(field);
    const int next = std::clamp(ValueOf(field), lowest, highest) + direction;
    Change(next < lowest ? highest : next > highest ? lowest : next);
}

void DatePickerControl::Change(int value)
{
    const Field& field = mFields[static_cast<size_t>(mCurrent)];
    SetValue(field, value);
    mbNone = mbMovedOn = false;
    mEnd = End::Open;
    LayOut();
    NotifyChange();
}

void DatePickerControl::NotifyChange()
{
    NMDATETIMECHANGE notice;
    notice.dwFlags = mbNone ? GDT_NONE : GDT_VALID;
    notice.st = mDate;
    Notify(notice.nmhdr, DTN_DATETIMECHANGE);
}

} // namespace platform
