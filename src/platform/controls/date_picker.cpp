/*
 * Handles the messages and the input of a date field whose parts are typed, stepped or pasted.
 * mDate is the date that counts. Typed characters collect in mKeys and are read anew each time
 * into mTyped; EndEntry hands that result to Take, which moves it into mDate or keeps it in
 * mWrong, where it is shown but does not count. Choosing a part, stepping, pasting and losing the
 * focus therefore all end the entry. The parent may ask for the date while it handles a
 * notification, so NotifyChange comes after the state is settled.
 */
#include "platform/controls/date_picker.h"

#include "platform/controls/date_picker_control.h"
#include "platform/controls/up_down.h"
#include "platform/system/clock.h"
#include "platform/system/formatting.h"
#include "platform/system/letters.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"
#include "platform/window/scrolling.h"

#include <algorithm>

namespace platform {

DatePickerControl::DatePickerControl(HWND window)
    : Control(window)
{
    // A new field is not empty: it begins with the present time, without milliseconds.
    GetLocalTime(&mDate);
    mDate.wMilliseconds = 0;
    SetFormat(u"dd.MM.yyyy");
}

LRESULT DatePickerControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE:
        if (Style() & DTS_UPDOWN) {
            mArrows = CreateWindow(UPDOWN_CLASS, u"", WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, mWindow, 1, 0, nullptr);
            // The position rests at 0, so the range from -1 to 1 leaves just the direction of a
            // step to read. WM_SIZE gives the arrows their place.
            SendMessage(mArrows, UDM_SETRANGE32, static_cast<WPARAM>(-1), 1);
        }
        return 0;
    case WM_SIZE: {
        const RECT client = ClientRect();
        const int width = GetSystemMetrics(SM_CXVSCROLL);
        if (mArrows)
            MoveWindow(mArrows, client.right - width, 0, width, client.bottom, TRUE);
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
        // WM_SETFOCUS selects the first part, so the step must come after it. Handlers of the
        // focus change may also destroy this window, hence the question below.
        if (!HasFocus())
            SetFocus(mWindow);
        if (!IsGone())
            Step(direction > 0 ? VK_UP : VK_DOWN);
        return 0;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        // This sends WM_SETFOCUS, which selects the first part. The part under the mouse has to be
        // chosen afterwards, or it would be lost again.
        SetFocus(mWindow);
        Choose(PartAt(mbNone ? 0 : GET_X_LPARAM(lParam))); // in an empty date the first part is selected
        return 0;
    case WM_KEYDOWN: OnKey(static_cast<int>(wParam)); return 0;
    case WM_CHAR:
        if (wParam >= u' ')
            SetKeys(mKeys + static_cast<char16_t>(wParam));
        else if (wParam == 'A' - '@')
            Choose(PartAt(0)); // the next date replaces this one
        return 0;
    case WM_SETFOCUS: Choose(PartAt(0)); return 0; // a user who comes with the keyboard begins with the first part
    case WM_KILLFOCUS:
        // EndEntry may itself leave an impossible date in mWrong. Clearing that afterwards makes
        // the field show mDate again.
        EndEntry();
        mWrong.reset();
        return 0;
    case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS;

    case WM_GETTEXT: return CopyText(GetText(), lParam, wParam);
    case WM_GETTEXTLENGTH: return static_cast<LRESULT>(GetText().size());

    case DTM_GETSYSTEMTIME: {
        const std::optional<SYSTEMTIME> value = wParam ? GetFormer() : GetValue();
        if (lParam && value)
            *reinterpret_cast<SYSTEMTIME*>(lParam) = *value;
        return value ? GDT_VALID : GDT_NONE;
    }
    case DTM_SETSYSTEMTIME: return SetDate(static_cast<DWORD>(wParam), reinterpret_cast<const SYSTEMTIME*>(lParam));
    case DTM_ENTERTEXT: Paste(TextAt(lParam)); return 0;
    case DTM_TAKEKEYBACK: {
        const size_t count = mKeys.size();
        if (wParam)
            mWrong.reset();
        SetKeys(mKeys.substr(0, wParam || count == 0 ? 0 : count - 1));
        return count > 0;
    }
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
    std::optional<SYSTEMTIME> value;
    if (flag == GDT_VALID) {
        if (!date || !IsDateAndTime(*date))
            return FALSE;
        value = *date;
        FitDay(*value);
        if (value == GetValue())
            return TRUE; // the user's typing must not be interrupted
    }
    // Both go before EndEntry, which would otherwise hand the typed date to Take and so into
    // mDate.
    mTyped.reset();
    mWrong.reset();
    EndEntry();
    if (value)
        mDate = *value;
    else if (date)
        GetLocalTime(&mDate); // the former date may have been that of another person
    mWantedDay = 0;
    // An empty field still has a date in mDate. GetBefore takes from it the parts that the format
    // does not show.
    mbNone = !value;
    if (mbNone)
        mCurrent = PartAt(0);
    return TRUE;
}

std::function<void()> DatePickerControl::FindWayBack()
{
    // The function holds a copy of the entry, but also a pointer to this control, so it must not
    // be called once the control is gone. mDate is not in the copy.
    return [this, entry = DateEntry(*this), format = mFormat] {
        if (mFormat != format)
            return; // another format has other parts
        static_cast<DateEntry&>(*this) = entry;
        Invalidate();
    };
}

std::optional<SYSTEMTIME> DatePickerControl::GetValue() const
{
    // A typed date that cannot be meant is shown but not reported; until it is corrected, the
    // parent gets the former one.
    if (mTyped && CanBeMeant(mTyped->date, mDate))
        return mTyped->date;
    return GetFormer();
}

// --- Input ----------------------------------------------------------------------------------------------------------

void DatePickerControl::OnKey(int key)
{
    // After "12" in the day, the month may be current already, and ChooseNext would go on to the
    // year. The space is read like a typed one instead.
    if (key == VK_RIGHT && !mKeys.empty() && IsDigit(mKeys.back()))
        return SetKeys(mKeys + u' '); // the part may have been full, so that the next one is selected already
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        // An empty field first gets a date, so that there are parts to move between.
        if (!GetShown())
            Take(GetStart());
        return ChooseNext(key == VK_LEFT ? -1 : 1);
    case VK_RETURN: return Choose(mKeys.empty() ? mCurrent : mBegin); // the next date replaces this one
    case VK_UP:
    case VK_DOWN: UseKey(); [[fallthrough]];
    case VK_HOME:
    case VK_END: return Step(key);
    default: Default(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
    }
}

// Reads all keys again from the part and the date that were current at the first one. Taking a key
// back is therefore the same as never having typed it.
void DatePickerControl::SetKeys(const std::u16string& keys)
{
    if (mCurrent < 0)
        return;
    if (mKeys.empty()) {
        mBegin = mCurrent;
        mBefore = GetBefore();
    }
    // Must be asked before mKeys and mTyped change, because the parent is told only if the value
    // it would get is another one.
    const std::optional<SYSTEMTIME> former = GetValue();
    mKeys = keys;
    mTyped = ReadTypedDate(mParts, WithoutNames(mKeys), mBegin, mBefore);
    if (mbNone && std::ranges::none_of(mKeys, IsDigit))
        mTyped.reset(); // brings no date back
    mCurrent = mTyped ? mTyped->current : mBegin;
    Invalidate();
    if (GetValue() != former)
        NotifyChange();
}

void DatePickerControl::Paste(std::u16string_view pasted)
{
    EndEntry();
    if (mCurrent < 0)
        return;
    std::u16string text = WithoutNames(pasted);
    // In "2025-12-24" the mark stands 4 places behind the first digit, so this order passes in
    // every format. Another mark must occur in the field's own format: "12/10/2025" is refused
    // where that is "dd.MM.yyyy".
    const size_t number = text.find_first_of(u"0123456789"), mark = text.find_first_of(u"./-", number);
    if (mark != text.npos && mark != number + 4 && mFormat.find(text[mark]) == mFormat.npos)
        return; // where the field has "/", "12.10.2025" may be another day
    // Of "2025-12-24T14:30:00.000+01:00", the fraction and the zone are left out.
    if (const size_t time = text.find(u't'); text.find_first_not_of(u"0123456789:.+-z\r\n", time + 1) == text.npos)
        text.resize(std::min(text.find_first_of(u".+-z", time), text.size()));
    // A time may stand behind a date, and seconds behind a time, that are not shown. Without "pm", it has 24 hours.
    const bool hasTime = HasTime(mFormat);
    // "dd.MM.yyyy" is tried as "dd.MM.yyyy H:mm" and, if that does not fit, with ":ss" behind it.
    std::u16string format = mFormat + (hasTime ? u"" : u" H:mm");
    std::ranges::replace(format, u'h', u'H');
    const SYSTEMTIME before = GetBefore();
    std::optional<SYSTEMTIME> date = ReadWholeDate(SplitDateFormat(format), text, before);
    if (!date)
        date = ReadWholeDate(SplitDateFormat(format + u":ss"), text, before);
    if (!date)
        return;
    // Where no time is shown, the pasted one is dropped and the hidden one stays as it was.
    for (auto member : {&SYSTEMTIME::wHour, &SYSTEMTIME::wMinute, &SYSTEMTIME::wSecond, &SYSTEMTIME::wMilliseconds})
        *date.*member = hasTime ? *date.*member : before.*member;
    Take(*date);
    NotifyChange();
}

// Writes the months as numbers where the field has names. Leaves out a weekday in front, and the words of the format.
std::u16string DatePickerControl::WithoutNames(std::u16string_view given) const
{
    std::u16string text = ToLower(WithoutWideForms(std::u16string(given)));
    // The long names come before the short ones: with "Montag" and "Mo", the reverse order would
    // leave "ntag" behind. In an empty text, text[0] is the terminating null.
    std::vector<DatePart> parts = SplitDateFormat(IsDigit(text[0]) ? u"'uhr'" : u"dddd ddd'uhr'");
    parts.insert(parts.end(), mParts.begin(), mParts.end());
    for (const DatePart& part : parts) {
        const bool isMonth = part.kind == DatePart::Kind::Month;
        const bool isName = isMonth ? part.IsName() : part.kind <= DatePart::Kind::Weekday;
        // Twelve rounds reach each month. Parts without a letter, such as ".", stay in the text
        // because they separate the numbers.
        for (WORD i = 1; i <= 12 && isName && std::ranges::any_of(part.text, IsLetter); ++i) {
            const std::u16string name = ToLower(NameOf(part, i));
            if (const size_t found = name.empty() ? text.npos : text.find(name); found != text.npos)
                text.replace(found, name.size(), isMonth ? Format(u"%d", i) : u" ");
        }
    }
    return text;
}

SYSTEMTIME DatePickerControl::GetBefore() const
{
    SYSTEMTIME before = mWrong.value_or(mDate);
    if (mWrong || !mbNone)
        return before;
    SYSTEMTIME today;
    GetLocalTime(&today);
    for (const DatePart& part : mParts) {
        if (part.CanChange()) // the day of a time, which the user does not see, stays
            SetValue(part.kind, ValueOf(part.kind, today), before);
    }
    // Today's day may be missing in a month that was kept, for example the 31st where the format
    // shows no month.
    FitDay(before);
    before.wHour = before.wMinute = before.wSecond = before.wMilliseconds = 0;
    return before;
}

// In an empty field, a typed time begins with midnight, but the arrows lead away from the present time.
SYSTEMTIME DatePickerControl::GetStart() const
{
    SYSTEMTIME start = GetBefore();
    if (!GetShown() && HasTime(mFormat)) {
        SYSTEMTIME now;
        GetLocalTime(&now);
        start.wHour = now.wHour;
        start.wMinute = now.wMinute;
    }
    return start;
}

void DatePickerControl::Take(const SYSTEMTIME& date)
{
    // The date is taken as wrong until CanBeMeant accepts it against the former mDate; only then
    // does it count and end the empty state.
    mWrong = date;
    if (CanBeMeant(date, mDate)) {
        mDate = date;
        mbNone = false;
        mWrong.reset();
    }
    mWantedDay = 0;
    Invalidate();
}

void DatePickerControl::EndEntry()
{
    // Has to come before the entry is cleared. Keys that make no date have no mTyped and vanish
    // without changing mDate.
    if (mTyped)
        Take(mTyped->date);
    mKeys.clear();
    mTyped.reset();
    Invalidate();
}

void DatePickerControl::Choose(int part)
{
    EndEntry();
    mCurrent = part;
    mWantedDay = 0;
}

void DatePickerControl::ChooseNext(int direction)
{
    const int count = static_cast<int>(mParts.size());
    for (int step = 1; step <= count; ++step) {
        // Adding count twice keeps the sum from being negative, even if mCurrent is -1. With 5
        // parts, going left from part 0 gives (0 - 1 + 10) % 5 = 4. The last step comes back to
        // the current part.
        const int part = (mCurrent + direction * step + count * 2) % count;
        if (mParts[static_cast<size_t>(part)].CanChange())
            return Choose(part);
    }
}

void DatePickerControl::Step(int key)
{
    // The step begins with what was just typed, which this puts into mDate or mWrong.
    EndEntry();
    if (mCurrent < 0)
        return;
    const DatePart::Kind kind = mParts[static_cast<size_t>(mCurrent)].kind;
    SYSTEMTIME date = GetStart();
    const auto [lowest, highest] = LimitsOf(kind, date);
    const int former = std::clamp(ValueOf(kind, date), lowest, highest);
    int wanted;
    switch (key) {
    case VK_HOME: wanted = lowest; break;
    case VK_END: wanted = highest; break;
    // Up from the highest value leads to the lowest, and Down the other way round; the other parts
    // do not carry over.
    case VK_UP: wanted = former == highest ? lowest : former + 1; break;
    default: wanted = former == lowest ? highest : former - 1; break;
    }
    // From 31 January, Up in the month gives 28 or 29 February, and mWantedDay stays 31. The next
    // Up uses the larger of both days and reaches 31 March.
    const WORD day = date.wDay = std::max(mWantedDay, date.wDay);
    SetValue(kind, wanted, date);
    FitDay(date);
    Take(date);
    // Only now, because Take sets it to 0.
    mWantedDay = day;
    NotifyChange();
}

void DatePickerControl::NotifyChange()
{
    NMHDR notice;
    Notify(notice, DTN_DATETIMECHANGE);
}

} // namespace platform
