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
#include <chrono>

namespace platform {

namespace {

// Accepts any year, because programs use very early dates for missing ones.
bool IsDateAndTime(const SYSTEMTIME& time)
{
    using namespace std::chrono;
    const year_month_day date{year{time.wYear}, month{time.wMonth}, day{time.wDay}};
    return date.ok() && time.wHour < 24 && time.wMinute < 60 && time.wSecond < 60 && time.wMilliseconds < 1000;
}

} // namespace

DatePickerControl::DatePickerControl(HWND window)
    : Control(window)
{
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
            Step(direction > 0 ? VK_UP : VK_DOWN);
        return 0;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(mWindow);
        Choose(PartAt(mbNone ? 0 : GET_X_LPARAM(lParam))); // in an empty date the first part is selected
        return 0;
    case WM_KEYDOWN: OnKey(static_cast<int>(wParam)); return 0;
    case WM_CHAR:
        if (wParam >= u' ')
            Type(static_cast<char16_t>(wParam));
        return 0;
    case WM_SETFOCUS: Choose(PartAt(0)); return 0; // a user who comes with the keyboard begins with the first part
    case WM_KILLFOCUS: EndEntry(); return 0;
    case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS;

    case WM_GETTEXT: return CopyText(TextOf(GetShown()), lParam, wParam);
    case WM_GETTEXTLENGTH: return static_cast<LRESULT>(TextOf(GetShown()).size());

    case DTM_GETSYSTEMTIME: {
        const std::optional<SYSTEMTIME> value = GetValue();
        if (lParam && value)
            *reinterpret_cast<SYSTEMTIME*>(lParam) = *value;
        return value ? GDT_VALID : GDT_NONE;
    }
    case DTM_SETSYSTEMTIME: return SetDate(static_cast<DWORD>(wParam), reinterpret_cast<const SYSTEMTIME*>(lParam));
    case DTM_ENTERTEXT: Paste(TextAt(lParam)); return 0;
    case DTM_TAKEKEYBACK: return TakeKeyBack();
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
    mTyped.reset();
    EndEntry();
    mDate = value.value_or(mDate);
    mWantedDay = 0;
    mbNone = !value;
    if (mbNone)
        mCurrent = PartAt(0);
    LayOut();
    return TRUE;
}

std::function<void()> DatePickerControl::FindWayBack()
{
    return [=, this, entry = DateEntry(*this), text = TextOf(GetValue())] {
        if (TextOf(GetValue()) != text)
            return;
        static_cast<DateEntry&>(*this) = entry;
        Invalidate();
    };
}

std::optional<SYSTEMTIME> DatePickerControl::GetValue() const
{
    if (mTyped && mTyped->isComplete)
        return mTyped->date;
    return mbNone ? std::nullopt : std::optional(mDate);
}

std::optional<SYSTEMTIME> DatePickerControl::GetShown() const
{
    return mTyped ? std::optional(mTyped->date) : GetValue();
}

// --- Input ----------------------------------------------------------------------------------------------------------

void DatePickerControl::OnKey(int key)
{
    if (key == VK_RIGHT && !mKeys.empty() && IsDigit(mKeys.back()))
        return Type(u'/'); // the part may have been full, so that the next one is selected already
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        mbNone = false; // shows the stored date again
        return ChooseNext(key == VK_LEFT ? -1 : 1);
    case VK_RETURN: return Choose(mKeys.empty() ? mCurrent : mBegin); // the next date replaces this one
    case VK_UP:
    case VK_DOWN: UseKey(); [[fallthrough]];
    case VK_HOME:
    case VK_END: return Step(key);
    default: Default(WM_KEYDOWN, static_cast<WPARAM>(key), 0);
    }
}

void DatePickerControl::Type(char16_t key)
{
    if (mCurrent < 0 || (mTyped && !mTyped->fits && !mTyped->digits.empty()))
        return; // the user sees a number that its part can't have, and takes it back
    if (mKeys.empty())
        mBegin = mCurrent;
    const std::u16string typed = WithoutWideForms({key});
    if (const auto next = Read(mKeys + typed); next && !next->fits && next->isComplete) {
        const auto former = std::make_shared<const DateEntry>(static_cast<DateEntry&>(*this));
        EndEntry(); // behind the last part a digit begins a new entry
        mFormer = former;
        mBegin = mCurrent;
    }
    mKeys += typed;
    ReadKeys();
}

bool DatePickerControl::TakeKeyBack()
{
    if (mKeys.empty())
        return false;
    if (mKeys.size() == 1 && mFormer)
        static_cast<DateEntry&>(*this) = DateEntry(*mFormer);
    else
        mKeys.pop_back();
    ReadKeys();
    return true;
}

void DatePickerControl::ReadKeys()
{
    const std::optional<SYSTEMTIME> former = GetValue();
    mTyped = Read(mKeys);
    mCurrent = mTyped ? mTyped->current : mBegin;
    Invalidate();
    if (GetValue() != former)
        NotifyChange();
}

std::optional<TypedDate> DatePickerControl::Read(const std::u16string& keys) const
{
    const std::u16string text = WithoutNames(keys);
    return std::ranges::any_of(text, IsDigit) ? std::optional(ReadTypedDate(mParts, text, mBegin, GetBefore()))
                                              : std::nullopt;
}

void DatePickerControl::Paste(std::u16string_view text)
{
    EndEntry();
    const std::u16string plain = WithoutNames(WithoutWideForms(std::u16string(text)));
    if (const std::optional<SYSTEMTIME> date = ReadWholeDate(mParts, plain, GetBefore())) {
        mDate = *date;
        mWantedDay = 0;
        mbNone = false;
        Invalidate();
        NotifyChange();
    }
}

// Writes the months as numbers where the field has names.
std::u16string DatePickerControl::WithoutNames(const std::u16string& given) const
{
    std::u16string text = ToLower(given);
    for (const DatePart& part : mParts) {
        const bool isMonth = part.kind == DatePart::Kind::Month;
        for (WORD i = 1; i <= 12 && part.IsName() && (isMonth || part.kind == DatePart::Kind::Weekday); ++i) {
            const std::u16string name = ToLower(TextOf(part, {2024, i, 0, i, 0, 0, 0, 0}));
            if (const size_t found = name.empty() ? text.npos : text.find(name); found != text.npos)
                text.replace(found, name.size(), isMonth ? Format(u"%d", i) : u"");
        }
    }
    return text;
}

SYSTEMTIME DatePickerControl::GetBefore() const
{
    SYSTEMTIME before = mDate;
    if (mbNone)
        before.wHour = before.wMinute = before.wSecond = before.wMilliseconds = 0;
    return before;
}

void DatePickerControl::EndEntry()
{
    if (mTyped && mTyped->isComplete) {
        mDate = mTyped->date;
        mWantedDay = 0;
        mbNone = false;
    }
    mKeys.clear();
    mTyped.reset();
    mFormer = nullptr;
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
        const int part = (mCurrent + direction * step + count * 2) % count;
        if (mParts[static_cast<size_t>(part)].CanChange())
            return Choose(part);
    }
}

void DatePickerControl::Step(int key)
{
    EndEntry();
    if (mCurrent < 0)
        return;
    const DatePart::Kind kind = mParts[static_cast<size_t>(mCurrent)].kind;
    const auto [lowest, highest] = LimitsOf(kind, mDate);
    const int former = std::clamp(ValueOf(kind, mDate), lowest, highest);
    const int wanted = key == VK_HOME ? lowest : key == VK_END ? highest : former + (key == VK_UP ? 1 : -1);
    mWantedDay = std::max(mWantedDay, mDate.wDay);
    mDate.wDay = mWantedDay;
    SetValue(kind, wanted > highest ? lowest : wanted < lowest ? highest : wanted, mDate);
    FitDay(mDate);
    mbNone = false;
    Invalidate();
    NotifyChange();
}

void DatePickerControl::NotifyChange()
{
    NMHDR notice;
    Notify(notice, DTN_DATETIMECHANGE);
}

} // namespace platform
