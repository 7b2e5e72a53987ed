/*
 * Builds a message box from a style word, runs it as a dialog and returns the id of the chosen
 * button. MessageBox first offers the question to the hook; if that gives no answer, Show measures
 * the contents with LayOut, creates the window, adds the icon, text and buttons and runs it.
 * BoxProcedure handles its messages and finds the style in GWL_USERDATA, so Show stores that
 * before the box runs. The table of button sets drives measuring, placing and closing alike.
 */
#include "platform/dialog/message_box.h"

#include "platform/controls/controls.h"
#include "platform/controls/static.h"
#include "platform/dialog/dialog_texts.h"
#include "platform/dialog/dialog_window.h"
#include "platform/display/display.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/scaled.h"
#include "platform/draw/surface.h"
#include "platform/system/system_values.h"
#include "platform/window/look.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

constexpr ScreenLength kBoxMargin{12};
constexpr ScreenLength kAboveBoxText{4};
constexpr ScreenLength kBoxButton{80};
constexpr ScreenLength kButtonGap{8};
constexpr ScreenLength kAboveButtons{11};

int ButtonBand() // the area with the buttons below the text
{
    return Scaled(24) + 2 * kAboveButtons;
}

struct ButtonText
{
    int id;
    UiText text;
};
const ButtonText kButtonTexts[] = {
    {IDOK, texts::kOk},         {IDCANCEL, texts::kCancel}, {IDABORT, texts::kAbort}, {IDRETRY, texts::kRetry},
    {IDIGNORE, texts::kIgnore}, {IDYES, texts::kYes},       {IDNO, texts::kNo},
};

struct ButtonSet
{
    // Unused places are 0, which LayOut relies on to count the buttons.
    int ids[3];
    int escape; // the result of closing the box; 0: it cannot be closed
};
// The order follows the values of MB_OK to MB_RETRYCANCEL, because SetOf uses them as the index.
constexpr ButtonSet kSets[] = {
    {{IDOK}, IDOK},
    {{IDOK, IDCANCEL}, IDCANCEL},
    {{IDABORT, IDRETRY, IDIGNORE}, 0},
    {{IDYES, IDNO, IDCANCEL}, IDCANCEL},
    {{IDYES, IDNO}, 0},
    {{IDRETRY, IDCANCEL}, IDCANCEL},
};

const ButtonSet& SetOf(UINT style)
{
    const UINT kind = style & MB_TYPEMASK;
    // The mask lets through 0 to 15, but there are six sets; a value such as 7 becomes a plain OK
    // box.
    return kSets[kind < std::size(kSets) ? kind : 0];
}

MessageBoxHook& CurrentBoxHook()
{
    static MessageBoxHook hook;
    return hook;
}

UINT IconOf(UINT style)
{
    switch (style & MB_ICONMASK) {
    case MB_ICONSTOP: return IDI_ERROR;
    case MB_ICONQUESTION: return IDI_QUESTION;
    case MB_ICONEXCLAMATION: return IDI_WARNING;
    case MB_ICONINFORMATION: return IDI_INFORMATION;
    default: return 0;
    }
}

LRESULT BoxProcedure(HWND box, UINT message, WPARAM wParam, LPARAM)
{
    const auto dc = static_cast<HDC>(wParam);
    switch (message) {
    case WM_COMMAND: {
        const auto boxStyle = static_cast<UINT>(GetWindowLong(box, GWL_USERDATA));
        int id = LOWORD(wParam);
        // For a box with just OK, this turns into IDOK. With Yes and No it becomes IDNO if
        // MB_CLOSEMEANSNO is set, or else 0, and the box stays open.
        if (id == IDCANCEL) // also sent by Escape and the close button
            id = boxStyle & MB_CLOSEMEANSNO ? IDNO : SetOf(boxStyle).escape;
        if (id)
            EndDialog(box, id);
        return TRUE;
    }
    // Returning TRUE keeps DialogWindow from painting its own background over the two areas.
    case WM_ERASEBKGND: {
        RECT client;
        GetClientRect(box, &client);
        const int line = client.bottom - ButtonBand();
        look::FillColour(dc, {0, 0, client.right, line}, GetSysColor(COLOR_WINDOW));
        look::FillColour(dc, {0, line, client.right, client.bottom}, GetSysColor(COLOR_BTNFACE));
        return TRUE;
    }
    case WM_CTLCOLORSTATIC:
        SetTextColor(dc, GetSysColor(COLOR_WINDOWTEXT));
        SetBkColor(dc, GetSysColor(COLOR_WINDOW));
        return GetSysColorBrush(COLOR_WINDOW);
    default: return 0;
    }
}

SIZE MeasureText(const std::u16string& text, HFONT font)
{
    const HDC screen = GetDC(0);
    RECT rect = {0, 0, Scaled(480), 0};
    {
        const Selected selected(screen, font);
        DrawText(screen, text.c_str(), static_cast<int>(text.size()), &rect,
                 DT_CALCRECT | DT_WORDBREAK | DT_EXPANDTABS | DT_NOPREFIX);
    }
    ReleaseDC(0, screen);
    return {rect.right, rect.bottom};
}

// Carries the sizes from LayOut to the functions that place the parts, so both use the same
// numbers. Show gives the font to the dialog window, which deletes it.
struct BoxLayout
{
    HFONT font;
    UINT icon; // 0 for none
    int iconSize = 0;
    SIZE text{};
    int buttons = 0;
    SIZE client{};

    int TextLeft() const { return icon ? kBoxMargin + iconSize + kBoxMargin : kBoxMargin; }
    int ContentHeight() const { return std::max<int>(text.cy, iconSize); }
};

BoxLayout LayOut(const MessageBoxQuestion& question)
{
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, 0, &metrics, 0);
    BoxLayout box{CreateFontIndirect(&metrics.lfMessageFont), IconOf(question.style)};
    box.iconSize = box.icon ? GetSystemMetrics(SM_CXICON) : 0;
    box.text = MeasureText(question.text, box.font);
    box.buttons = static_cast<int>(std::ranges::count_if(SetOf(question.style).ids, [](int id) { return id != 0; }));
    const int textWidth = box.TextLeft() + static_cast<int>(box.text.cx) + 2 * kBoxMargin;
    // Three buttons need 12 + 3 * 88 + 4 = 280 unscaled pixels, which leaves 12 on each side of
    // the row.
    const int buttonsWidth = kBoxMargin + box.buttons * (kBoxButton + kButtonGap) + kButtonGap / 2;
    const int captionWidth = TextWidth(box.font, question.caption) + Scaled(80);
    box.client = {std::max({textWidth, buttonsWidth, captionWidth}),
                  2 * (kBoxMargin + kAboveBoxText) + box.ContentHeight() + ButtonBand()};
    return box;
}

// The box opens in the middle of its owner, or else of the screen.
HWND CreateBox(const MessageBoxQuestion& question, const SIZE& client)
{
    RECT frame = {0, 0, client.cx, client.cy};
    const DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | (question.style & MB_UNASKED ? DS_UNASKED : 0);
    const DWORD exStyle = question.style & (MB_TOPMOST | MB_SYSTEMMODAL) ? WS_EX_TOPMOST : 0;
    AdjustWindowRectEx(&frame, style, FALSE, exStyle);
    RECT around;
    if (!question.owner || !GetWindowRect(GetAncestor(question.owner, GA_ROOT), &around))
        SystemParametersInfo(SPI_GETWORKAREA, 0, &around, 0);
    const SIZE size = {frame.right - frame.left, frame.bottom - frame.top};
    const POINT place = KeepOnScreen(
        {(around.left + around.right - size.cx) / 2, (around.top + around.bottom - size.cy) / 2}, size, around);
    return CreateWindowEx(exStyle, u"#32770", question.caption.c_str(), style, place.x, place.y, size.cx, size.cy,
                          question.owner, 0, 0, nullptr);
}

HWND AddPart(HWND box, HFONT font, const WCHAR* className, const WCHAR* label, DWORD style, const RECT& place, int id)
{
    const HWND part =
        CreateWindow(className, label, WS_CHILD | WS_VISIBLE | style, place.left, place.top, place.right - place.left,
                     place.bottom - place.top, box, static_cast<HMENU>(id), 0, nullptr);
    SendMessage(part, WM_SETFONT, font, FALSE);
    return part;
}

void AddIconAndText(HWND box, const BoxLayout& layout, const std::u16string& text)
{
    const int top = kBoxMargin + kAboveBoxText;
    if (layout.icon) {
        const RECT place = {kBoxMargin, top, kBoxMargin + layout.iconSize, top + layout.iconSize};
        SendMessage(AddPart(box, layout.font, WC_STATIC, u"", SS_ICON, place, -1), STM_SETICON,
                    LoadIcon(0, layout.icon), 0);
    }
    const int left = layout.TextLeft();
    // Centres the text beside a taller icon: a text of 16 beside an icon of 32 moves down by 8. A
    // text taller than the icon stays at the top.
    const int textTop = top + (layout.ContentHeight() - layout.text.cy) / 2;
    // SS_NOPREFIX matches the DT_NOPREFIX of MeasureText; otherwise an ampersand would vanish and
    // the measured width be wrong.
    AddPart(box, layout.font, WC_STATIC, text.c_str(), SS_NOPREFIX,
            {left, textTop, left + layout.text.cx + 1, textTop + layout.text.cy}, 0xFFFF);
}

// Returns the button that Enter presses.
HWND AddButtons(HWND box, const BoxLayout& layout, UINT style)
{
    // MB_DEFBUTTON2 gives 0x100 >> 8 = 1. A number beyond the last button is lowered to it.
    const int wanted = std::min<int>(static_cast<int>((style & MB_DEFMASK) >> 8), layout.buttons - 1);
    HWND chosen = 0;
    for (int i = 0; i < layout.buttons; ++i) {
        // Places the row from the right edge: in a box 280 wide, three buttons start at 280 - 4 -
        // 3 * 88 = 12, then at 100 and 188.
        const int x = layout.client.cx - kButtonGap / 2 - (layout.buttons - i) * (kBoxButton + kButtonGap);
        const int id = SetOf(style).ids[i];
        // Each id in kSets needs an entry in kButtonTexts, because the result of the search is
        // used directly.
        const auto& label = *std::ranges::find(kButtonTexts, id, &ButtonText::id);
        const HWND button = AddPart(
            box, layout.font, WC_BUTTON, label.text.ForThread(),
            WS_TABSTOP | (i == wanted ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
            {x, layout.client.cy - ButtonBand() + kAboveButtons, x + kBoxButton, layout.client.cy - kAboveButtons}, id);
        if (i == wanted)
            chosen = button;
    }
    return chosen;
}

int Show(const MessageBoxQuestion& question)
{
    RegisterControls();
    const BoxLayout layout = LayOut(question);
    const HWND box = CreateBox(question, layout.client);
    DialogWindow* window = DialogWindow::Of(box);
    if (!window)
        return 0;
    SetWindowLong(box, GWL_USERDATA, question.style);
    // Set after creation, so BoxProcedure sees none of the creation messages and finds the style
    // in place.
    window->procedure = BoxProcedure;
    window->SetUnits(layout.font);
    AddIconAndText(box, layout, question.text);
    const HWND chosen = AddButtons(box, layout, question.style);
    window->defaultId = GetDlgCtrlID(chosen);
    ShowWindow(box, SW_SHOWNORMAL);
    NoteQuestion(box);
    SetFocus(chosen);
    return static_cast<int>(RunDialogWindow(box, question.owner));
}

// Disables all visible windows of the thread that were enabled, and returns them.
std::vector<HWND> DisableThread()
{
    // The windows are collected before one is disabled, and those that were disabled already are
    // left out, so MessageBox does not enable them by mistake afterwards.
    std::vector<HWND> windows;
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM list) -> BOOL {
            if (IsWindowVisible(window) && IsWindowEnabled(window))
                reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
            return TRUE;
        },
        reinterpret_cast<LPARAM>(&windows));
    for (const HWND window : windows)
        EnableWindow(window, FALSE);
    return windows;
}

} // namespace

int MessageBox(HWND owner, const WCHAR* text, const WCHAR* caption, UINT style)
{
    const MessageBoxQuestion question{owner, text ? text : u"", caption ? caption : u"Error", style};
    // The hook is copied, so it may call SetMessageBoxHook while it runs. A nonzero answer also
    // skips the sound.
    if (const MessageBoxHook hook = CurrentBoxHook())
        if (const int answer = hook(question))
            return answer;
    if (style & MB_ICONMASK)
        MessageBeep(style & MB_ICONMASK);
    std::vector<HWND> disabled;
    // This comes before Show, or the new box would be disabled too.
    if (style & MB_TASKMODAL)
        disabled = DisableThread();
    const int answer = Show(question);
    for (const HWND window : disabled)
        EnableWindow(window, TRUE);
    // While all windows were disabled, none could become active after the box.
    const auto next = std::ranges::find_if(disabled, [](HWND window) { return IsWindow(window); });
    // Some of these windows may have been destroyed while the box was open, so the first that
    // still exists is chosen, and only if no other window is active.
    if (next != disabled.end() && !GetActiveWindow())
        SetActiveWindow(*next);
    return answer;
}

MessageBoxHook SetMessageBoxHook(MessageBoxHook hook)
{
    return std::exchange(CurrentBoxHook(), std::move(hook));
}

void MessageBeep(UINT)
{
    GetDisplay().Beep(-1, -1);
}

void Beep(DWORD pitch, DWORD milliseconds)
{
    // The limit keeps large values from turning negative as int; 0xFFFFFFFF would become -1, the
    // value MessageBeep passes.
    constexpr DWORD kLargest = 1 << 20;
    GetDisplay().Beep(static_cast<int>(std::min(pitch, kLargest)), static_cast<int>(std::min(milliseconds, kLargest)));
}

} // namespace platform
