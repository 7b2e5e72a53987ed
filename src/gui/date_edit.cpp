#include "gui/date_edit.h"

#include "base/process/input_state.h"
#include "base/values/country_entry.h"
#include "graphics/drawing/fonts.h"
#include "gui/number_text.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// Parts of a date that the platform's control asks its owner for. In the control's format, n letters X stand for part
// n.
constexpr const char* kOwnParts[] = {"", "ddd", "dddd", "MMM", "MMMM", "a", "aa", "f", "ff", "fff"};

struct S_Letters
{
    std::u16string_view letters;
    char16_t field;      // letter in the control's format
    size_t firstOwn = 0; // index in kOwnParts of the part with `ownLength` letters; those with more letters follow
    size_t ownLength = 9;
    size_t longest = 9;
    bool isDate = true;
};
constexpr S_Letters kLetters[] = {
    {u"dDtT", u'd', 1, 3, 4},     {u"M", u'M', 3, 3, 4},         {u"yYjJ", u'y'},
    {u"h", u'h', 0, 9, 9, false}, {u"H", u'H', 0, 9, 9, false},  {u"m", u'm', 0, 9, 9, false},
    {u"s", u's', 0, 9, 9, false}, {u"aA", u'X', 5, 1, 2, false}, {u"fF", u'X', 7, 1, 3, false},
};

C_DateTime FromSystemTime(const SYSTEMTIME& time)
{
    const C_Date date = C_Date::FromYmd(time.wYear, time.wMonth, time.wDay);
    return C_DateTime(date, time.wHour, time.wMinute, time.wSecond * 1000 + time.wMilliseconds);
}

} // namespace

S_DateLineFormat::S_DateLineFormat(std::u16string_view pattern)
{
    bool isQuoted = false;
    while (!pattern.empty()) {
        const char16_t letter = pattern.front();
        const auto* row = std::ranges::find_if(
            kLetters, [=](const S_Letters& entry) { return entry.letters.find(letter) != entry.letters.npos; });
        if (isQuoted || letter == u'\'' || row == std::end(kLetters)) {
            isQuoted ^= letter == u'\'';
            text += letter;
            pattern.remove_prefix(1);
            continue;
        }
        size_t run = std::min(pattern.find_first_not_of(letter), pattern.size());
        if (run > row->longest) { // too long for one part: the first letter stands alone
            run = 1;
            text += row->field == u'X' ? letter : row->field;
        } else if (run >= row->ownLength) {
            text.append(row->firstOwn + run - row->ownLength, u'X');
        } else {
            text.append(run, row->field);
        }
        (row->isDate ? hasDate : hasTime) = true;
        pattern.remove_prefix(run);
    }
}

const WCHAR* C_Gui__DateTimePickerEditline::GetWindowClass()
{
    RegisterControls();
    return DATETIMEPICK_CLASS;
}

bool C_Gui__DateTimePickerEditline::CreateLine(CWnd& parent, int id, bool withArrows)
{
    constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS;
    return CreateEx(0, GetWindowClass(), nullptr, kStyle | (withArrows ? DTS_UPDOWN : 0), 0, 0, 0, 0, parent.m_hWnd,
                    id);
}

void C_Gui__DateTimePickerEditline::ShowUpDown(bool show)
{
    const HWND arrows = platform::GetWindow(m_hWnd, GW_CHILD);
    if (arrows && (GetArrowWidth() > 0) != show) {
        platform::ShowWindow(arrows, show ? SW_SHOWNA : SW_HIDE);
        Invalidate(FALSE);
    }
}

int32_t C_Gui__DateTimePickerEditline::GetArrowWidth() const
{
    const HWND arrows = platform::GetWindow(m_hWnd, GW_CHILD);
    return arrows && GetWindowLong(arrows, GWL_STYLE) & WS_VISIBLE ? GetSystemMetrics(SM_CXVSCROLL) : 0;
}

void C_Gui__DateTimePickerEditline::SetFormat(const C_StringU& pattern)
{
    mPattern = pattern;
    const S_DateLineFormat format(pattern.GetView());
    mbHasDate = format.hasDate;
    mbHasTime = format.hasTime;
    SendMessage(DTM_SETFORMAT, 0, reinterpret_cast<LPARAM>(format.text.c_str()));
}

// --- Value ----------------------------------------------------------------------------------------------------------

void C_Gui__DateTimePickerEditline::SetValue(const C_DateTime& value)
{
    const S_DateParts parts = value.GetParts();
    SYSTEMTIME time;
    time.wYear = static_cast<WORD>(parts.year);
    time.wMonth = static_cast<WORD>(parts.month);
    time.wDay = static_cast<WORD>(parts.day);
    time.wHour = static_cast<WORD>(value.GetHour());
    time.wMinute = static_cast<WORD>(value.GetMinute());
    time.wSecond = static_cast<WORD>(value.GetMilliseconds() / 1000);
    time.wMilliseconds = static_cast<WORD>(value.GetMilliseconds() % 1000);
    const bool isValid = value.IsValid() && value.GetYear() > 0; // the zero value stands for no date
    SendMessage(DTM_SETSYSTEMTIME, isValid ? GDT_VALID : GDT_NONE, reinterpret_cast<LPARAM>(isValid ? &time : nullptr));
    Invalidate(FALSE);
}

C_DateTime C_Gui__DateTimePickerEditline::GetValue() const
{
    SYSTEMTIME time;
    if (SendMessage(DTM_GETSYSTEMTIME, 0, reinterpret_cast<LPARAM>(&time)) != GDT_VALID)
        return C_DateTime::FromDouble(kNoNumber);
    return FromSystemTime(time);
}

C_StringU C_Gui__DateTimePickerEditline::GetShownText() const
{
    return C_StringU(std::u16string_view(GetWindowText()));
}

// --- Parts with names -----------------------------------------------------------------------------------------------

C_StringU C_Gui__DateTimePickerEditline::FormatPart(size_t number, const C_Date& date) const
{
    return number < std::size(kOwnParts) ? date.Format(&GetDateCountry(), kOwnParts[number]).GetU() : C_StringU();
}

LONG C_Gui__DateTimePickerEditline::MeasurePart(size_t number) const
{
    constexpr int32_t kAnyYear = 2024;
    int32_t width = 0;
    for (int32_t i = 1; i <= 12; ++i) { // all months, and all days of the week
        const C_DateTime date(C_Date::FromYmd(kAnyYear, i, 1 + i * 3 % 7), i * 2 - 1, 0, 0);
        width = std::max(width, MeasureTextWidth(FormatPart(number, date), GetFont()));
    }
    return width;
}

BOOL C_Gui__DateTimePickerEditline::OnReflectedNotify(NMHDR* header, LRESULT*)
{
    if (header->code == DTN_FORMAT)
        OnFormat(*reinterpret_cast<NMDATETIMEFORMAT*>(header));
    else if (header->code == DTN_FORMATQUERY)
        OnFormatQuery(*reinterpret_cast<NMDATETIMEFORMATQUERY*>(header));
    else if (header->code == DTN_FINDMONTH)
        reinterpret_cast<NMDATETIMEWORD*>(header)->month =
            FindMonth(reinterpret_cast<NMDATETIMEWORD*>(header)->word, GetDateCountry());
    else
        return FALSE;
    return TRUE;
}

void C_Gui__DateTimePickerEditline::OnFormat(NMDATETIMEFORMAT& question)
{
    mPartText = FormatPart(std::u16string_view(question.pszFormat).size(), FromSystemTime(question.st));
    question.pszDisplay = mPartText.GetText();
}

void C_Gui__DateTimePickerEditline::OnFormatQuery(NMDATETIMEFORMATQUERY& question) const
{
    question.szMax.cx = MeasurePart(std::u16string_view(question.pszFormat).size());
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_Gui__DateTimePickerEditline::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    UseEditingKey(WM_KEYDOWN, key, !IsEditable());
    const bool isArrow = key == VK_LEFT || key == VK_RIGHT; // the arrows would bring a date into an empty line
    if (!IsEditable() && (!isArrow || !GetValue().IsValid()))
        return;
    if (key == VK_INSERT && IsCtrlDown() != IsShiftDown())
        return IsCtrlDown() ? Copy() : Paste();
    if (key == VK_DELETE && IsShiftDown())
        return Cut();
    if (key == VK_BACK && SendMessage(DTM_TAKEKEYBACK))
        return;
    if (key == VK_DELETE || key == VK_BACK)
        return Empty();
    CWnd::OnKeyDown(key, repeat, flags);
}

void C_Gui__DateTimePickerEditline::OnChar(UINT character, UINT repeat, UINT flags)
{
    const bool isText = character >= u' '; // Ctrl+Z is none
    UseEditingKey(WM_CHAR, character, !IsEditable());
    mbTyped |= isText && IsEditable();
    if (!HandleClipboardCharacter(character) && isText && IsEditable())
        CWnd::OnChar(character, repeat, flags);
}

C_Gui_WayBack::Way C_Gui__DateTimePickerEditline::FindWayBack() const
{
    C_Gui_WayBack::Way way;
    SendMessage(DTM_FINDWAYBACK, 0, reinterpret_cast<LPARAM>(&way));
    return way;
}

void C_Gui__DateTimePickerEditline::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    mWayBack.Return(*this, former);
}

void C_Gui__DateTimePickerEditline::OnKillFocus(CWnd* next)
{
    mWayBack.Leave(*this, next, FindWayBack());
    mbTyped = false;
    CWnd::OnKillFocus(next);
}

// --- Clipboard ------------------------------------------------------------------------------------------------------

void C_Gui__DateTimePickerEditline::Copy() const
{
    if (const C_StringU shown = GetShownText(); !shown.IsEmpty())
        SetClipboardText(shown.GetView());
}

void C_Gui__DateTimePickerEditline::Cut()
{
    Copy();
    if (IsEditable())
        Empty();
}

void C_Gui__DateTimePickerEditline::Empty()
{
    SetValue(C_DateTime::FromDouble(kNoNumber));
    OnEmptied();
}

void C_Gui__DateTimePickerEditline::Paste()
{
    std::u16string text;
    if (!IsEditable() || !GetClipboardText(text))
        return;
    SendMessage(DTM_ENTERTEXT, 0, reinterpret_cast<LPARAM>(text.c_str()));
}

bool C_Gui__DateTimePickerEditline::HandleClipboardCharacter(UINT character)
{
    constexpr UINT kCtrlC = 'C' - '@', kCtrlV = 'V' - '@', kCtrlX = 'X' - '@';
    if (character == kCtrlC)
        Copy();
    else if (character == kCtrlX)
        Cut();
    else if (character == kCtrlV)
        Paste();
    else
        return false;
    return true;
}

BOOL C_Gui__DateTimePickerEditline::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // Some windows send these messages when the clipboard's keys are pressed.
    if (message == WM_COPY || message == WM_CUT || message == WM_PASTE)
        UseEditingKey(message, 0, !IsEditable());
    if (message == WM_COPY)
        Copy();
    else if (message == WM_CUT)
        Cut();
    else if (message == WM_PASTE)
        Paste();
    else
        return CWnd::OnWndMsg(message, wParam, lParam, result);
    return TRUE;
}

} // namespace client
