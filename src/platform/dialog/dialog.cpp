#include "platform/dialog/dialog.h"

#include "platform/controls/controls.h"
#include "platform/dialog/dialog_window.h"
#include "platform/dialog/message_box.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/keep_with.h"
#include "platform/window/tree.h"

#include <algorithm>
#include <atomic>
#include <vector>

namespace platform {

namespace {

constexpr const WCHAR* kClassName = u"#32770";

DialogHook& CurrentDialogHook()
{
    static DialogHook hook;
    return hook;
}

std::atomic<LoopFilter> gLoopFilter{nullptr};

struct RunningDialog
{
    HWND window = 0;
    HWND asker = 0; // the window that wants the answer
};
thread_local std::vector<RunningDialog> runningDialogs;

// Nobody needs a dialog's answer when the window that asked has gone. If that window belongs to another dialog, this
// one ends with it.
bool IsStillAsked(HWND dialog)
{
    const auto running = std::ranges::find(runningDialogs, dialog, &RunningDialog::window);
    return running == runningDialogs.end() || !running->asker ||
           (IsWindow(running->asker) && IsStillAsked(GetAncestor(running->asker, GA_ROOT)));
}

// Returns the position of a dialog of this size, so that it is completely visible on the owner's monitor.
POINT DialogPlace(const DialogTemplate& dialog, HWND owner, SIZE size, const RECT& offset)
{
    RECT around;
    if (!GetWindowRect(owner, &around))
        SystemParametersInfo(SPI_GETWORKAREA, 0, &around, 0);
    POINT place = {(around.left + around.right - size.cx) / 2, (around.top + around.bottom - size.cy) / 2};
    if ((dialog.x || dialog.y) && !(dialog.style & DS_CENTER)) {
        POINT corner;
        ClientToScreen(owner, &corner);
        place = {corner.x + offset.left, corner.y + offset.top};
    }
    return KeepOnScreen(place, size, around);
}

// The right edge is converted to pixels instead of the width, and the height without the top. So rounding does not give
// controls that are below each other different right edges or heights.
bool AddItem(HWND dialog, const DialogWindow& window, const DialogItem& item)
{
    const RECT place = window.ToPixels({item.x, item.y, item.x + item.width, item.height});
    const DWORD visible = item.style & kDialogItemHidden ? 0 : WS_VISIBLE;
    const HWND control = CreateWindowEx(
        item.exStyle, item.className, item.text.ForThread(), (item.style & ~kDialogItemHidden) | WS_CHILD | visible,
        place.left, place.top, place.right - place.left, place.bottom, dialog, static_cast<HMENU>(item.id), 0, nullptr);
    SendMessage(control, WM_SETFONT, static_cast<WPARAM>(SendMessage(dialog, WM_GETFONT, 0, 0)), FALSE);
    return control != 0;
}

} // namespace

POINT KeepOnScreen(POINT wanted, SIZE size, const RECT& around)
{
    MONITORINFO monitor;
    GetMonitorInfo(MonitorFromRect(&around, MONITOR_DEFAULTTONEAREST), &monitor);
    const RECT& work = monitor.rcWork;
    return {std::max(work.left, std::min(wanted.x, work.right - size.cx)),
            std::max(work.top, std::min(wanted.y, work.bottom - size.cy))};
}

// --- Creation and destruction ----------------------------------------------------------------------------------------

static void PlaceDialog(HWND handle, const DialogWindow& window, const DialogTemplate& dialog, HWND owner, DWORD style,
                        DWORD exStyle)
{
    const RECT units = window.ToPixels({dialog.x, dialog.y, dialog.width, dialog.height});
    RECT frame = {0, 0, units.right, units.bottom};
    AdjustWindowRectEx(&frame, style, FALSE, exStyle);
    const SIZE size = {frame.right - frame.left, frame.bottom - frame.top};
    const POINT place = style & WS_CHILD ? POINT{units.left, units.top} : DialogPlace(dialog, owner, size, units);
    SetWindowPos(handle, 0, place.x, place.y, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
}

HWND CreateDialogWindow(const DialogTemplate& dialog, const DialogStart& start)
{
    RegisterControls();
    const DWORD style = dialog.style ? dialog.style : WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
    DWORD exStyle = dialog.exStyle | (style & DS_CONTROL ? WS_EX_CONTROLPARENT : 0);
    if (start.creation)
        CallAtNextCreation(start.creation, start.object);
    const HWND handle = CreateWindowEx(exStyle, kClassName, dialog.title.ForThread(), style & ~WS_VISIBLE, 0, 0, 0, 0,
                                       start.owner, 0, 0, nullptr);
    DialogWindow* window = DialogWindow::Of(handle);
    if (!window)
        return 0;
    window->procedure = start.procedure;
    window->SetUnits(CreateFont(-MulDiv(dialog.points, ScreenDpi(), 72), 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET,
                                0, 0, 0, 0, dialog.face));
    PlaceDialog(handle, *window, dialog, start.owner, style, exStyle);
    for (const DialogItem& item : dialog.items) {
        if (!AddItem(handle, *window, item)) {
            DestroyWindow(handle);
            return 0;
        }
        if (item.className == std::u16string_view(WC_BUTTON) && (item.style & BS_TYPEMASK) == BS_DEFPUSHBUTTON)
            window->defaultId = item.id;
    }
    // The handler of this message may end the dialog.
    const HWND first = window->FirstControl();
    if (SendMessage(handle, WM_INITDIALOG, first, start.parameter) && IsWindow(handle) && !(style & DS_CONTROL))
        DialogWindow::GiveFocus(window->FirstControl());
    if (IsWindow(handle) && style & WS_VISIBLE)
        ShowWindow(handle, SW_SHOW);
    return IsWindow(handle) ? handle : 0;
}

namespace {

// Disables the owner while its dialog runs, unless it is already disabled.
class DisabledOwner
{
public:
    explicit DisabledOwner(HWND owner)
        : mOwner(owner ? GetAncestor(owner, GA_ROOT) : 0)
    {
        if (!mOwner || !IsWindowEnabled(mOwner))
            mOwner = 0;
        else
            EnableWindow(mOwner, FALSE);
    }
    ~DisabledOwner() { EndNow(); }
    void EndNow()
    {
        if (mOwner)
            EnableWindow(std::exchange(mOwner, 0), TRUE);
    }

private:
    HWND mOwner;
};

void Handle(HWND dialog, MSG& message)
{
    if (AskLoopFilter(&message) || IsDialogMessage(dialog, &message))
        return;
    TranslateMessage(&message);
    DispatchMessage(&message);
}

LONG_PTR RunLoop(HWND dialog, HWND asker, DisabledOwner& owner)
{
    DialogWindow* window = DialogWindow::Of(dialog);
    if (!window)
        return -1;
    // The object may be deleted with its window at any time, so it is looked up each time.
    const auto isRunning = [&] {
        window = DialogWindow::Of(dialog);
        return window && !window->ended && IsStillAsked(dialog);
    };
    window->modal = true;
    runningDialogs.push_back({dialog, asker});
    KeepWith(dialog, asker ? GetAncestor(asker, GA_ROOT) : 0);
    if (isRunning())
        ShowWindow(dialog, SW_SHOWNORMAL);
    const bool answered = isRunning() && CurrentDialogHook() && CurrentDialogHook()(dialog);
    MSG message;
    while (!answered && isRunning()) {
        // Waiting may handle sent messages that end the dialog, so the condition is checked again after each wait.
        if (!PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
            WaitMessage();
            continue;
        }
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        Handle(dialog, message);
    }
    window = DialogWindow::Of(dialog);
    const LONG_PTR result = window && window->ended && IsStillAsked(dialog) ? window->result : IDCANCEL;
    std::erase_if(runningDialogs, [dialog](const RunningDialog& running) { return running.window == dialog; });
    owner.EndNow();
    DestroyWindow(dialog);
    CompleteActivation(GetActiveWindow()); // that window may have become active while the dialog had the focus
    return result;
}

} // namespace

LONG_PTR RunDialog(const DialogTemplate& dialog, const DialogStart& start)
{
    DisabledOwner owner(start.owner);
    const HWND handle = CreateDialogWindow(dialog, start);
    return handle ? RunLoop(handle, start.owner, owner) : -1;
}

LONG_PTR RunDialogWindow(HWND dialog, HWND ownerWindow)
{
    DisabledOwner owner(ownerWindow);
    return RunLoop(dialog, ownerWindow ? GetAncestor(ownerWindow, GA_ROOT) : 0, owner);
}

BOOL EndDialog(HWND dialog, LONG_PTR result)
{
    DialogWindow* window = DialogWindow::Of(dialog);
    if (!window)
        return FALSE;
    window->ended = true;
    window->result = result;
    if (window->modal)
        PostMessage(dialog, WM_NULL, 0, 0); // ends the loop's waiting
    else
        ShowWindow(dialog, SW_HIDE);
    return TRUE;
}

HWND ModalDialog()
{
    return runningDialogs.empty() ? 0 : runningDialogs.back().window;
}

bool PumpDialogMessage()
{
    MSG message;
    // The message loop itself must handle WM_QUIT.
    if (!PeekMessage(&message, 0, 0, 0, PM_NOREMOVE) || message.message == WM_QUIT ||
        !PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        return false;
    Handle(ModalDialog(), message);
    return true;
}

// --- Hooks ----------------------------------------------------------------------------------------------------------

LoopFilter SetLoopFilter(LoopFilter filter)
{
    return gLoopFilter.exchange(filter);
}

bool AskLoopFilter(MSG* message)
{
    const LoopFilter filter = gLoopFilter;
    return filter && filter(message);
}

DialogHook SetDialogHook(DialogHook hook)
{
    return std::exchange(CurrentDialogHook(), std::move(hook));
}

} // namespace platform
