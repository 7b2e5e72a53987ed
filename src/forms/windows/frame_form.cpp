/*
 * Runs the life of a form in its own top-level window: creation from a server record, placing,
 * caption, sizing by the user, tray messages and the end. Places from the server pass through
 * ComputePlacement, which combines mPlacement with the measured frame, and are applied by MoveTo.
 * Places that the user chooses go the other way, through ReportPlace. Captions and window
 * operations can wait in mbCaptionPending and mPendingOperation until FlushWindowUpdates applies
 * them.
 */
#include "forms/windows/frame_form.h"

#include "forms/panel.h"
#include "forms/windows/placement.h"

#include "base/process/registry_access.h"
#include "base/records/buffer.h"
#include "comm/start_parameters.h"
#include "gui/monitors.h"

#include "platform/framework/docking.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kHasOwnerWindow = kWorkForm | kPopupToolWindow;
constexpr int32_t kOutOfSight = 10; // pixels beyond the screen

// Which part of the frame the user drags.
enum SizingSide : UINT { kFromLeft = 1, kFromTop = 3, kFromTopLeft = 4, kFromTopRight = 5, kFromBottomLeft = 7 };

// Whether forms open on the monitor with the mouse, and not exactly where the server says.
bool UsesCursorMonitor(const S_StartParameters& start)
{
    // A start parameter that was given, on or off, wins. The user's setting is read only without
    // one, and there any value but 0 means on.
    if (start.optimizeFormPosition != S_StartParameters::kNotGiven)
        return start.optimizeFormPosition == S_StartParameters::kOn;
    return RegReadDwordValue(kUserSettings, u"OptFrmPos", 1) != 0;
}

} // namespace

// --- Creation -------------------------------------------------------------------------------------------------------

void C_Fe_Maske::CreateFromDialogRecord(C_Buffer& reader)
{
    // The reads consume the record in sequence: head, placement, menu and toolbar, modal flag,
    // tail. The window calls between them may move only if that sequence stays.
    ReadHead(reader);
    ReadPlacement(reader);
    CreateFrameWindow();
    GetPanel()->CreateRootWindow(*this);
    SetActiveView(GetPanel(), FALSE);
    ReadMenuAndToolbar(reader);
    UpdateToolbar();
    SetModalRegistration(reader.ReadBoolOr(false), false);
    mBehaviour = ReadTail(reader);
    // Needs mBehaviour from the tail, as the maximise box depends on it.
    FollowFlags();
    SetFormIcon(mIconId);
    // Comes after the toolbar, whose room MeasureFrame counts as part of the frame.
    PlaceWindow();
    GetOwnerController().RegisterGeometryReport(this);
    GetOwnerController().RegisterNewElement(this);
    // Cleared only after the first placing. While the flag is set, ComputePlacement treats even a
    // visible form as one that still needs a place.
    mFormFlags &= ~kCentred;
}

void C_Fe_Maske::CreateFrameWindow()
{
    DWORD style = mFormFlags & kStandardFrame ? WS_OVERLAPPEDWINDOW : WS_POPUP | WS_THICKFRAME;
    DWORD exStyle = mFormFlags & kToolWindow ? WS_EX_TOOLWINDOW : 0;
    HWND owner = 0;
    // An owned window stays above the main frame and is hidden when that is minimised. A frameless
    // form gets no owner, even if it has one of these flags.
    if (!(mFormFlags & kFrameless) && mFormFlags & kHasOwnerWindow) {
        style = WS_POPUP;
        exStyle |= WS_EX_TOOLWINDOW;
        owner = GetOwnerController().GetMainFrame()->GetWindow();
    }
    // The size is provisional. The window is created without WS_VISIBLE, and PlaceWindow moves it
    // once the real frame can be measured.
    CheckCreated(CreateEx(exStyle, nullptr, mCaption.GetText(), style | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, 0, 0,
                          mContentRect.right + 4, mContentRect.bottom, owner, 0));
    BuildDebugSystemMenu();
    if (mFormFlags & kToolWindow)
        DeleteMenu(GetSystemMenu(m_hWnd, FALSE), SC_MINIMIZE, MF_BYCOMMAND);
    if (mFormFlags & kFrameless) {
        // Overwrites the whole style, so the clipping bits have to be named again. WS_VISIBLE is
        // absent because the form has not been shown yet.
        SetWindowLong(m_hWnd, GWL_STYLE, WS_BORDER | WS_SYSMENU | WS_MINIMIZEBOX | WS_CLIPSIBLINGS | WS_CLIPCHILDREN);
        UpdateFrame();
        mShadow = std::make_unique<C_Gui__Shadow>(m_hWnd, false);
    }
}

// A maximised window fills the screen only with WS_THICKFRAME, which then replaces the thin border.
void C_Fe_Maske::ShowOwnBorder(bool shown)
{
    if (IsFrameless())
        ModifyStyle(shown ? WS_THICKFRAME : WS_BORDER, shown ? WS_BORDER : WS_THICKFRAME, SWP_FRAMECHANGED);
}

// To be called after the style has changed.
void C_Fe_Maske::UpdateFrame()
{
    // Windows keeps using the old frame after a style change until SWP_FRAMECHANGED makes it
    // calculate the client area again. The other flags leave place, size, order and activation
    // alone.
    SetWindowPos(0, 0, 0, 0, 0, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// The toolbar and docked forms stand around the content, too, and count as frame.
const S_WindowFrame& C_Fe_Maske::MeasureFrame()
{
    if (IsIconic())
        return mFrame; // a minimised window has no frame to measure
    const CRect whole = WindowRect();
    CRect client = ClientRect();
    ClientToScreen(&client);
    client.top += mToolbar.GetRoom();
    const CRect docked = CDockBar::GetInsets(*this);
    client.DeflateRect(docked.left, docked.top, docked.right, docked.bottom);
    // The offset leads from the window's corner to the content's, and extra is what the frame adds
    // to the size. A window from (100, 100) to (500, 400) with content from (108, 160) to (492,
    // 392) gives offset {8, 60} and extra {16, 68}.
    mFrame = {{client.left - whole.left, client.top - whole.top},
              {whole.Width() - client.Width(), whole.Height() - client.Height()}};
    return mFrame;
}

void C_Fe_Maske::FollowFlags()
{
    // These forms keep the style that CreateFrameWindow gave them.
    if (mFormFlags & (kFrameless | kHasOwnerWindow))
        return;
    DWORD frame = mFormFlags & kStandardFrame ? WS_OVERLAPPEDWINDOW : WS_POPUP | WS_THICKFRAME;
    if (!(mBehaviour & (kAtLeastContentSize | kFreeSize)))
        frame &= ~static_cast<DWORD>(WS_MAXIMIZEBOX);
    const DWORD former = CWnd::GetStyle();
    // Clears every bit that may come from frame before setting the wanted ones, so that a former
    // frame leaves nothing behind. Others, such as WS_VISIBLE, survive.
    const DWORD style = (former & ~static_cast<DWORD>(WS_OVERLAPPEDWINDOW | WS_POPUP)) | frame;
    if (style == former)
        return;
    SetWindowLong(m_hWnd, GWL_STYLE, static_cast<LONG>(style));
    UpdateFrame();
}

// Collects the surroundings for the free function of the same name. Callers take the rectangle
// from mPlacement afterwards, and the result tells them whether a size was given and whether to
// maximise.
S_Placement C_Fe_Maske::ComputePlacement()
{
    S_PlacementWish wish = GetPlacementWish();
    // A form that is on the screen stays on its monitor, as the server knows where it is.
    const bool isPlaced = IsWindowVisible() && !(mFormFlags & kCentred);
    // A replay must find the forms at the same places.
    wish.usesCursorMonitor = !isPlaced && !GetOwnerController().GetAttachedRecorder() &&
                             UsesCursorMonitor(GetOwnerController().GetConnection().GetStartParameters());
    // The main frame may itself lie inside another window, so the outermost one is measured.
    platform::GetWindowRect(GetAncestor(GetOwnerController().GetMainFrame()->GetWindow(), GA_ROOT), &wish.mainWindow);
    // A copy, as the correction for maximised windows below must not get into mFrame.
    S_WindowFrame frame = MeasureFrame();
    if (isPlaced && HasNoPlace(mPlacement)) { // it stays where it is
        const CRect current = WindowRect();
        mPlacement.windowRect.value.left = current.left;
        mPlacement.windowRect.value.top = current.top;
        // The corner just stored is that of the whole window, not of the content.
        mPlacement.positionIsContent = false;
    }
    if (IsZoomed() && CWnd::GetStyle() & WS_THICKFRAME) { // the border that a maximised window hides comes back
        // The border lies once before the content and twice in the total: with 4 pixels, each
        // offset grows by 4 and each extra by 8.
        const int32_t border = GetSystemMetrics(SM_CXFRAME);
        for (int i = 0; i < 2; ++i) {
            frame.offset[i] += border;
            frame.extra[i] += 2 * border;
        }
    }
    return client::ComputePlacement(mPlacement, frame, wish);
}

void C_Fe_Maske::MoveTo(const S_Rect4& rect)
{
    // In this rectangle, right and bottom hold width and height, not edges: {50, 60, 400, 300} is
    // a window 400 wide that ends at x = 450.
    MoveWindow(rect.left, rect.top, rect.right, rect.bottom);
    SetServerRect({{rect.left, rect.top, rect.right, rect.bottom}}, ReportPlace::IfChanged);
}

void C_Fe_Maske::PlaceWindow()
{
    const bool atCursor = OpensAtCursor();
    const S_Placement placement = ComputePlacement();
    S_Rect4 rect = mPlacement.windowRect.value;
    if (mFormFlags & kWorkForm) {
        // A work form is shown, but beyond the right edge of all monitors: with a virtual screen
        // 1920 wide, left becomes 1930.
        rect.left = GetSystemMetrics(SM_CXVIRTUALSCREEN) + kOutOfSight;
        rect.top = 0;
    } else if (atCursor) {
        rect = PlaceAtCursor(rect, mFormFlags & kStandardFrame);
    }
    // Moved before the show is queued, so that the form appears at its final place.
    MoveTo(rect);
    QueueFirstShow(placement.maximise);
}

void C_Fe_Maske::QueueFirstShow(bool maximise)
{
    // The first match decides: work form, maximised placement, pending operation. Only the last
    // branch takes mPendingOperation; in the other two it stays for FlushWindowUpdates.
    int command = SW_SHOWNORMAL;
    if (mFormFlags & kWorkForm) {
        command = SW_SHOWNOACTIVATE;
    } else if (maximise) {
        command = SW_SHOWMAXIMIZED;
    } else {
        // The other operations do not apply to a new window.
        const int32_t operation = std::exchange(mPendingOperation, -1);
        // Operations in this range go to the queue as ShowWindow commands unchanged, so their
        // values have to equal the SW_ constants.
        if (operation >= kShowNormal && operation <= kShowMaximised)
            command = operation == kShowMinimised ? SW_SHOWMINNOACTIVE : operation; // the user stays where he is
        else if (operation == kShowTrayIcon || operation == kIntoVisibleArea)
            ExecuteWindowOperation(operation);
    }
    GetOwnerController().QueueShow(GetId(), command);
}

void C_Fe_Maske::OnCreated(bool)
{
    FlushWindowUpdates();
    FocusWantedElement();
    // Ends the registration made at creation. OnDestroy does the same for a form that goes before
    // this call.
    GetOwnerController().UnregisterNewElement(this);
}

void C_Fe_Maske::FlushPendingUpdates()
{
    FlushWindowUpdates();
    if (IsLayoutPending())
        SetPendingGeometry(true);
}

void C_Fe_Maske::FlushWindowUpdates()
{
    ApplyCaption();
    // -1 means that nothing waits. The member is reset before the operation runs, so that a nested
    // call can't run it twice.
    if (mPendingOperation != -1)
        ExecuteWindowOperation(std::exchange(mPendingOperation, -1));
}

void C_Fe_Maske::ApplyCaption()
{
    if (std::exchange(mbCaptionPending, false))
        SetWindowText(mCaption.GetText());
}

// --- Updates --------------------------------------------------------------------------------------------------------

void C_Fe_Maske::FollowPlacement()
{
    const S_Placement placement = ComputePlacement();
    if (placement.hasSize) { // else a form that the server made smaller would jump when the user takes its border
        const S_Rect4& content = mPlacement.contentRect.value;
        // The content size only shrinks here: 500 becomes 400 if the server gives 400, but stays
        // 500 if it gives 600. OnSizing uses it as the least size.
        mContentRect.right = std::min(mContentRect.right, content.right);
        mContentRect.bottom = std::min(mContentRect.bottom, content.bottom);
    }
    if (mFormFlags & kWorkForm) {
        const S_Rect4& size = mPlacement.windowRect.value;
        MoveTo({0, GetSystemMetrics(SM_CYVIRTUALSCREEN) + kOutOfSight, size.right, size.bottom});
    } else if (placement.maximise) {
        ShowWindow(SW_SHOWMAXIMIZED);
    } else if (placement.hasSize || !IsZoomed()) {
        // A maximised form gets here only if a size was given; a new position alone leaves it
        // maximised. It is restored first, because WindowRect would otherwise return the maximised
        // or minimised rectangle.
        if (IsZoomed() || IsIconic())
            ShowWindow(SW_SHOWNORMAL);
        const CRect current = WindowRect();
        S_Rect4 rect = mPlacement.windowRect.value;
        // Without a size from the server, the form keeps its present one.
        if (!placement.hasSize) {
            rect.right = current.Width();
            rect.bottom = current.Height();
        }
        MoveTo(rect);
    }
}

// An empty caption shows at once, others at the end of the exchange.
void C_Fe_Maske::FollowCaption()
{
    // Set for an empty caption too, as ApplyCaption does nothing without it.
    mbCaptionPending = true;
    if (mCaption.IsEmpty())
        ApplyCaption();
}

// --- Window operations ----------------------------------------------------------------------------------------------

void C_Fe_Maske::ShowFormWindow(int command)
{
    ShowWindow(command);
}

void C_Fe_Maske::FitFormToContent(int32_t width, int32_t height)
{
    const S_WindowFrame frame = MeasureFrame();
    const CRect current = WindowRect();
    // kNoValue leaves a direction as it is. Otherwise the frame is added: content 300 wide with an
    // extra of 16 needs a window of 316.
    const int32_t wanted[] = {width == kNoValue ? current.Width() : width + frame.extra[0],
                              height == kNoValue ? current.Height() : height + frame.extra[1]};
    if (wanted[0] != current.Width() || wanted[1] != current.Height())
        MoveTo({current.left, current.top, wanted[0], wanted[1]});
}

void C_Fe_Maske::ExecuteWindowOperation(int32_t operation)
{
    constexpr UINT kOnlyOrder = SWP_NOMOVE | SWP_NOSIZE;
    switch (operation) {
    case kShowNormal:
        // Back to normal also ends kAlwaysOnTop.
        SetWindowPos(HWND_NOTOPMOST, 0, 0, 0, 0, kOnlyOrder);
        ShowWindow(SW_SHOWNORMAL);
        ShowOwnBorder(true);
        break;
    case kShowMinimised:
        ShowWindow(SW_SHOWMINIMIZED);
        // Set after ShowWindow, since OnWindowPosChanged clears it whenever it finds the window
        // not minimised.
        mbMinimisedAlone = true;
        break;
    case kShowMaximised:
        ShowOwnBorder(false);
        ShowWindow(SW_SHOWMAXIMIZED);
        break;
    case kToFrontOnce:
        // Going topmost and back lifts the window above the other normal ones without leaving it
        // topmost. A form that was topmost before loses that state, so callers who want to keep it
        // must set it again.
        for (const HWND after : {HWND_TOPMOST, HWND_NOTOPMOST, HWND_TOP})
            SetWindowPos(after, 0, 0, 0, 0, kOnlyOrder);
        break;
    case kAlwaysOnTop: SetWindowPos(HWND_TOPMOST, 0, 0, 0, 0, kOnlyOrder); break;
    case kToBottom: SetWindowPos(HWND_BOTTOM, 0, 0, 0, 0, kOnlyOrder | SWP_NOACTIVATE); break;
    case kShowTrayIcon: {
        const C_StringU tip = GetPanel() ? GetPanel()->GetTooltipText() : C_StringU();
        ShowTrayIcon(tip.IsEmpty() ? mCaption : tip);
        break;
    }
    case kRemoveTrayIcon: RemoveTrayIcon(); break;
    default: MoveByOperation(*this, operation);
    }
    GetOwnerController().RegisterGeometryReport(this);
}

bool C_Fe_Maske::RunShortcutAction(const S_ShortcutEntry& entry)
{
    switch (entry.action) {
    case ShortcutAction::Close: RequestClose(0); return true;
    case ShortcutAction::ToTop: RepeatActivation(entry.GetNumber(0) == 1); return true;
    case ShortcutAction::MoveAndSize: {
        // The entry's numbers describe the content, so the frame is added around it. With offset 8
        // and extra 16, content at x = 200 and 400 wide gives a window at 192, 416 wide.
        const S_WindowFrame frame = MeasureFrame();
        // Works like the mouse: the place that the server gave stays as it is.
        MoveWindow(entry.GetNumber(0) - frame.offset[0], entry.GetNumber(1) - frame.offset[1],
                   entry.GetNumber(2) + frame.extra[0], entry.GetNumber(3) + frame.extra[1]);
        ReportPlace();
        return true;
    }
    default: return false;
    }
}

// --- The tray -------------------------------------------------------------------------------------------------------

void C_Fe_Maske::OnTrayNotification(UINT mouseMessage)
{
    if (mouseMessage == WM_LBUTTONDOWN) {
        // Read first, because kToFrontOnce takes the topmost state away.
        const bool isAlwaysOnTop = GetExStyle() & WS_EX_TOPMOST;
        if (IsIconic())
            ShowWindow(SW_RESTORE);
        ExecuteWindowOperation(kToFrontOnce);
        platform::SetForegroundWindow(m_hWnd);
        if (isAlwaysOnTop)
            ExecuteWindowOperation(kAlwaysOnTop);
    } else if (mouseMessage >= NIN_BALLOONHIDE && mouseMessage <= NIN_BALLOONUSERCLICK) {
        OnTrayBalloonGone();
    } else if (mouseMessage == WM_RBUTTONDOWN && GetMenu(m_hWnd)) {
        // A popup menu of a tray icon closes on a click elsewhere only if its window is in the
        // foreground.
        platform::SetForegroundWindow(m_hWnd);
        OpenWhenComplete([this] { ShowTrayMenu(); });
    }
}

LRESULT C_Fe_Maske::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // Only noted, not consumed: OnExitSizeMove compares this rectangle with the final one.
    if (message == WM_ENTERSIZEMOVE)
        mBeforeDrag = WindowRect();
    // wParam carries the id given to the icon in MakeTrayIcon, and lParam the mouse message.
    if (message == kTrayMessage && static_cast<int32_t>(wParam) == GetId()) {
        OnTrayNotification(static_cast<UINT>(lParam));
        return 0;
    }
    if (message == kOpenMenuMessage) {
        // Taken out before it runs, so a second message finds nothing to open, and the call may
        // leave a new pending menu.
        if (const auto open = std::exchange(mPendingMenu, nullptr))
            open();
        return 0;
    }
    if (message == kClickedMessage) {
        // Some elements do not take the focus when they are clicked. Then it goes back to where it was.
        if (const HWND focus = platform::GetFocus(); focus == m_hWnd || focus == GetPanel()->m_hWnd)
            RestoreFocus();
        return 0;
    }
    if (message == kOwnDragMessage || message == kOwnMenuMessage) {
        if (message == kOwnDragMessage)
            BeginOwnDrag();
        else
            ShowOwnSystemMenu();
        return 0;
    }
    if (message == WM_SETCURSOR && GetOwnerController().GetConnection().IsCursorFree() && ShowOwnCursor())
        return TRUE;
    return T_FormWindow::WindowProc(message, wParam, lParam);
}

// --- The end --------------------------------------------------------------------------------------------------------

void C_Fe_Maske::RequestClose(int32_t argument)
{
    // Closes nothing itself: the request is sent, and the window stays until DestroyFormWindow.
    // OnClose leads here too, so the close button doesn't destroy the form.
    constexpr int32_t kNobodyToAsk = 1001;
    const I_MainFrame* frame = GetOwnerController().GetMainFrame();
    if (!frame || !frame->HasWindow() || frame->IsClosing())
        EndWithFatalError(kNobodyToAsk);
    SendCloseRequest(argument);
}

void C_Fe_Maske::DestroyFormWindow()
{
    OnFormWindowGone();
    // The frame must let go of the panel as its active view before the windows are destroyed.
    SetActiveView(nullptr, FALSE);
    DestroyWindow();
}

void C_Fe_Maske::OnDestroy()
{
    RemoveOverlays();
    ClearFormIcon();
    // Windows destroys a menu that is still attached together with its window. It is detached
    // first, so that ReleaseMenus is the one to deal with it.
    SetMenu(m_hWnd, 0);
    ReleaseMenus();
    GetOwnerController().UnregisterNewElement(this);
    C_DeskfrontFrameWnd::OnDestroy();
}

// --- Size -----------------------------------------------------------------------------------------------------------

void C_Fe_Maske::RecalcLayout(BOOL notify)
{
    C_DeskfrontFrameWnd::RecalcLayout(notify);
    // The framework may ask for a layout during creation, before the panel has a window.
    if (!IsIconic() && GetPanel() && GetPanel()->m_hWnd)
        SetPendingGeometry();
}

// Edges can't be dragged where the size comes from the content, and far ones only if the form has more than one size.
bool C_Fe_Maske::MayDragBorder(LRESULT hit) const
{
    // Only the eight edges and corners between these two codes are restricted.
    if (hit < HTLEFT || hit > HTBOTTOMRIGHT)
        return true;
    // A side changes only the width, and top or bottom only the height. A corner is neither, so it
    // is refused if either direction follows the content.
    const bool isSide = hit == HTLEFT || hit == HTRIGHT;
    const bool isTopOrBottom = hit == HTTOP || hit == HTBOTTOM;
    const bool followsContent =
        (!isTopOrBottom && RootHasContentEdge(kHorizontal)) || (!isSide && RootHasContentEdge(kVertical));
    const bool isFar = hit == HTRIGHT || hit == HTBOTTOM || hit == HTBOTTOMRIGHT;
    const bool hasSizes = mBehaviour & (kAtLeastContentSize | kFreeSize);
    return mFormFlags & (kStandardFrame | kFrameless) && !followsContent && (!isFar || hasSizes);
}

LRESULT C_Fe_Maske::OnNcHitTest(CPoint point)
{
    const LRESULT hit = C_DeskfrontFrameWnd::OnNcHitTest(point);
    // HTBORDER stands for a border that can't be sized, so the system begins no drag there.
    return MayDragBorder(hit) ? hit : LRESULT{HTBORDER};
}

void C_Fe_Maske::OnSizing(UINT side, RECT* rect)
{
    C_DeskfrontFrameWnd::OnSizing(side, rect);
    // Three cases: kAtLeastContentSize sets a lower limit, kFreeSize alone leaves the rectangle as
    // dragged, and with neither the size is fixed.
    const bool mayGrow = mBehaviour & kAtLeastContentSize;
    if (!mayGrow && mBehaviour & kFreeSize)
        return;
    // The least size is the one that the server gave. Without kAtLeastContentSize, the form keeps its present size.
    const CRect current = WindowRect();
    const S_WindowFrame& frame = MeasureFrame();
    const LONG width =
        mayGrow ? std::max<LONG>(rect->right - rect->left, mContentRect.right + frame.extra[0]) : current.Width();
    const LONG height =
        mayGrow ? std::max<LONG>(rect->bottom - rect->top, mContentRect.bottom + frame.extra[1]) : current.Height();
    const bool fromLeft = side == kFromLeft || side == kFromTopLeft || side == kFromBottomLeft;
    const bool fromTop = side == kFromTop || side == kFromTopLeft || side == kFromTopRight;
    // The edge opposite the mouse stays put, or the window would wander at the limit. Dragged from
    // the left to a width of 250 with a least width of 316 and right at 900, left becomes 584.
    if (fromLeft)
        rect->left = rect->right - width;
    else
        rect->right = rect->left + width;
    if (fromTop)
        rect->top = rect->bottom - height;
    else
        rect->bottom = rect->top + height;
}

void C_Fe_Maske::OnExitSizeMove()
{
    C_DeskfrontFrameWnd::OnExitSizeMove();
    // Without the system's frame, each click on the upper part or an edge begins a drag.
    if (!IsFrameless() || WindowRect() != mBeforeDrag)
        ReportPlace();
}

// System keys move and size windows without a drag, so that is reported here.
void C_Fe_Maske::OnWindowPosChanged(WINDOWPOS* position)
{
    constexpr UINT kStays = SWP_NOMOVE | SWP_NOSIZE;
    C_DeskfrontFrameWnd::OnWindowPosChanged(position);
    if (!IsIconic())
        mbMinimisedAlone = false;
    MoveOverlays();
    // A negative key state means pressed: the Windows key is down and the left button is not. Both
    // flags together mean that neither place nor size changed.
    if ((position->flags & kStays) != kStays && GetKeyState(VK_LWIN) < 0 && GetKeyState(VK_LBUTTON) >= 0)
        ReportPlace();
}

void C_Fe_Maske::ReportPlace()
{
    // A recorder gets the place even if the server did not ask for moves.
    SendPlace(Reports(kReportsMove) || GetOwnerController().GetRecorder(), false);
}

} // namespace client
