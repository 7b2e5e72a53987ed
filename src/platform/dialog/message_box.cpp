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
    int ids[3];
    int escape; // the result of closing the box; 0: it cannot be closed
};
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
        if (id == IDCANCEL) // also sent by Escape and the close button
            id = boxStyle & MB_CLOSEMEANSNO ? IDNO : SetOf(boxStyle).escape;
        if (id)
            EndDialog(box, id);
        return TRUE;
    }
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

int Show(const MessageBoxQuestion& question)
{
    RegisterControls();
    const ButtonSet& buttons = SetOf(question.style);
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, 0, &metrics, 0);
    const HFONT font = CreateFontIndirect(&metrics.lfMessageFont);
    const SIZE text = MeasureText(question.text, font);
    const UINT icon = IconOf(question.style);
    const int iconSize = icon ? GetSystemMetrics(SM_CXICON) : 0;
    const int textLeft = icon ? kBoxMargin + iconSize + kBoxMargin : kBoxMargin;
    const auto count =
        static_cast<int>(std::count_if(std::begin(buttons.ids), std::end(buttons.ids), [](int id) { return id != 0; }));
    const int width = std::max({textLeft + static_cast<int>(text.cx) + 2 * kBoxMargin,
                                kBoxMargin + count * (kBoxButton + kButtonGap) + kButtonGap / 2,
                                TextWidth(font, question.caption) + Scaled(80)});
    const int textHeight = std::max<int>(text.cy, iconSize);
    const int height = 2 * (kBoxMargin + kAboveBoxText) + textHeight + ButtonBand();

    RECT frame = {0, 0, width, height};
    const DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU;
    const DWORD exStyle = question.style & (MB_TOPMOST | MB_SYSTEMMODAL) ? WS_EX_TOPMOST : 0;
    AdjustWindowRectEx(&frame, style, FALSE, exStyle);
    RECT around;
    if (!question.owner || !GetWindowRect(GetAncestor(question.owner, GA_ROOT), &around))
        SystemParametersInfo(SPI_GETWORKAREA, 0, &around, 0);
    const int outerWidth = frame.right - frame.left;
    const int outerHeight = frame.bottom - frame.top;
    const POINT place =
        KeepOnScreen({(around.left + around.right - outerWidth) / 2, (around.top + around.bottom - outerHeight) / 2},
                     {outerWidth, outerHeight}, around);
    const HWND box = CreateWindowEx(exStyle, u"#32770", question.caption.c_str(), style, place.x, place.y, outerWidth,
                                    outerHeight, question.owner, 0, 0, nullptr);
    DialogWindow* window = DialogWindow::Of(box);
    if (!window)
        return 0;
    SetWindowLong(box, GWL_USERDATA, question.style);
    window->procedure = BoxProcedure;
    window->SetUnits(font);

    const auto add = [&](const WCHAR* className, const WCHAR* label, DWORD itemStyle, const RECT& place, int id) {
        const HWND item =
            CreateWindow(className, label, WS_CHILD | WS_VISIBLE | itemStyle, place.left, place.top,
                         place.right - place.left, place.bottom - place.top, box, static_cast<HMENU>(id), 0, nullptr);
        SendMessage(item, WM_SETFONT, font, FALSE);
        return item;
    };
    const int top = kBoxMargin + kAboveBoxText;
    if (icon)
        SendMessage(add(WC_STATIC, u"", SS_ICON, {kBoxMargin, top, kBoxMargin + iconSize, top + iconSize}, -1),
                    STM_SETICON, LoadIcon(0, icon), 0);
    const int textTop = top + std::max<int>(0, textHeight - text.cy) / 2;
    add(WC_STATIC, question.text.c_str(), SS_NOPREFIX, {textLeft, textTop, textLeft + text.cx + 1, textTop + text.cy},
        0xFFFF);
    const int wanted = std::min<int>(static_cast<int>((question.style & MB_DEFMASK) >> 8), count - 1);
    HWND chosen = 0;
    for (int i = 0; i < count; ++i) {
        const int x = width - kButtonGap / 2 - (count - i) * (kBoxButton + kButtonGap);
        const int id = buttons.ids[i];
        const auto& label = *std::find_if(std::begin(kButtonTexts), std::end(kButtonTexts),
                                          [&](const ButtonText& button) { return button.id == id; });
        const HWND button =
            add(WC_BUTTON, label.text.ForThread(), WS_TABSTOP | (i == wanted ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
                {x, height - ButtonBand() + kAboveButtons, x + kBoxButton, height - kAboveButtons}, id);
        if (i == wanted) {
            chosen = button;
            window->defaultId = id;
        }
    }
    ShowWindow(box, SW_SHOWNORMAL);
    NoteQuestion(box);
    SetFocus(chosen);
    return static_cast<int>(RunDialogWindow(box, question.owner));
}

// Disables all visible windows of the thread that were enabled, and returns them.
std::vector<HWND> DisableThread()
{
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
    if (const MessageBoxHook hook = CurrentBoxHook())
        if (const int answer = hook(question))
            return answer;
    if (style & MB_ICONMASK)
        MessageBeep(style & MB_ICONMASK);
    std::vector<HWND> disabled;
    if (style & MB_TASKMODAL)
        disabled = DisableThread();
    const int answer = Show(question);
    for (const HWND window : disabled)
        EnableWindow(window, TRUE);
    // While all windows were disabled, none could become active after the box.
    const auto next = std::ranges::find_if(disabled, [](HWND window) { return IsWindow(window); });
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
    constexpr DWORD kLargest = 1 << 20;
    GetDisplay().Beep(static_cast<int>(std::min(pitch, kLargest)), static_cast<int>(std::min(milliseconds, kLargest)));
}

} // namespace platform
