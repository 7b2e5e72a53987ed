// Frames and views.
#include "platform/framework/frame.h"

#include "platform/framework/thread.h"
#include "platform/menu/menu.h"

namespace platform {

// Keeps a frame's content in order: it places the bars along the edges and the pane in the rest,
// and sends commands and focus to the active view. The frame stores that view as a window handle
// and looks up the object at each use. A view makes itself active on a mouse click and withdraws
// in its own OnDestroy, so the two refer to each other only through the window tree. Frames and
// views delete themselves once their window is gone and must therefore be created with new.
CFrameWnd* CWnd::GetParentFrame() const
{
    // The search starts at the parent, so a frame that asks gets the frame around it, never
    // itself. For a popup window GetParent returns the owner, which is how the search gets out of
    // a floating window.
    for (HWND window = platform::GetParent(m_hWnd); window; window = platform::GetParent(window))
        if (auto* frame = dynamic_cast<CFrameWnd*>(FromHandlePermanent(window)))
            return frame;
    return nullptr;
}

// --- CFrameWnd ------------------------------------------------------------------------------------------------------

BOOL CFrameWnd::Create(const WCHAR* className, const WCHAR* title, DWORD style, const RECT& rect, CWnd* owner,
                       DWORD exStyle)
{
    // With CW_USEDEFAULT, the rectangle contains no size.
    const bool placed = rect.left != CW_USEDEFAULT;
    // {100, 50, 500, 350} gives a width of 400 and a height of 300. With the default rectangle the
    // subtraction would overflow, so CW_USEDEFAULT is passed on as the size.
    return CreateEx(exStyle, className, title, style, rect.left, rect.top,
                    placed ? rect.right - rect.left : CW_USEDEFAULT, placed ? rect.bottom - rect.top : CW_USEDEFAULT,
                    owner ? owner->m_hWnd : 0, 0);
}

void CFrameWnd::PostNcDestroy()
{
    delete this;
}

CView* CFrameWnd::GetActiveView() const
{
    return mActiveView ? dynamic_cast<CView*>(FromHandlePermanent(mActiveView)) : nullptr;
}

void CFrameWnd::SetActiveView(CView* view, BOOL notify)
{
    CView* former = GetActiveView();
    if (former == view)
        return;
    const HWND next = view ? view->m_hWnd : 0;
    // The member changes before the former view is told. Its handler then already finds the new
    // view, and a choice that it makes itself is not overwritten afterwards.
    mActiveView = next;
    if (former)
        former->OnActivateView(FALSE, view, former);
    // The former view may have chosen another one, or destroyed this one.
    if (view && notify && mActiveView == next && FromHandlePermanent(next) == view)
        view->OnActivateView(TRUE, view, former && IsWindow(*former) ? former : nullptr);
}

BOOL CFrameWnd::OnCmdMsg(UINT id, int code, void* extra)
{
    if (CView* view = GetActiveView(); view && view->OnCmdMsg(id, code, extra))
        return TRUE;
    if (CWnd::OnCmdMsg(id, code, extra))
        return TRUE;
    // Without a thread object the answer is FALSE, as when nobody has handled the command.
    CWinThread* thread = CWinThread::Current();
    return thread && thread->OnCmdMsg(id, code, extra);
}

void CFrameWnd::RecalcLayout(BOOL)
{
    // Moving windows sends messages whose handlers may ask for a layout again; such nested
    // requests are dropped.
    if (mInLayout)
        return;
    mInLayout = true;
    // What is still free. Each bar takes its strip from it, so bars higher in the z-order lie
    // further out. In 800 x 600, a top bar 30 high gets (0, 0, 800, 30), a left bar 100 wide after
    // it (0, 30, 100, 600), and the pane (100, 30, 800, 600).
    CRect rest = ClientRect();
    const HDWP moves = BeginDeferWindowPos(4);
    const auto place = [moves](HWND window, const CRect& rect) {
        DeferWindowPos(moves, window, 0, rect.left, rect.top, rect.Width(), rect.Height(),
                       SWP_NOZORDER | SWP_NOACTIVATE);
    };
    for (HWND window = GetTopWindow(m_hWnd); window; window = platform::GetWindow(window, GW_HWNDNEXT)) {
        auto* bar = dynamic_cast<CControlBar*>(FromHandlePermanent(window));
        if (!bar || !bar->IsVisible())
            continue;
        const DWORD side = bar->GetBarStyle() & CBRS_ALIGN_ANY;
        const bool horizontal = side & (CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM);
        // Only the thickness counts: cy for a bar at the top or bottom, cx for one at a side. The
        // length comes from the free rectangle.
        const CSize size = bar->CalcFixedLayout(TRUE, horizontal);
        CRect rect = rest;
        switch (side) {
        case CBRS_ALIGN_TOP: rest.top = rect.bottom = rect.top + size.cy; break;
        case CBRS_ALIGN_BOTTOM: rest.bottom = rect.top = rect.bottom - size.cy; break;
        case CBRS_ALIGN_LEFT: rest.left = rect.right = rect.left + size.cx; break;
        case CBRS_ALIGN_RIGHT: rest.right = rect.left = rect.right - size.cx; break;
        default: continue; // the bar stays where it was put
        }
        place(window, rect);
    }
    // The pane must come last, when all bars have taken their share.
    if (const HWND pane = platform::GetDlgItem(m_hWnd, kFirstPane))
        place(pane, rest);
    EndDeferWindowPos(moves);
    mInLayout = false;
}

void CFrameWnd::OnDestroy()
{
    // A parent gets WM_DESTROY before its children, so the view still has its window when it is
    // told.
    SetActiveView(nullptr, FALSE);
    CWnd::OnDestroy();
}

void CFrameWnd::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    // A minimized frame has no useful client area; the old layout is kept until it is restored.
    if (type != SIZE_MINIMIZED)
        RecalcLayout();
}

void CFrameWnd::OnSetFocus(CWnd* former)
{
    if (CView* view = GetActiveView())
        view->SetFocus();
    else
        CWnd::OnSetFocus(former);
}

BOOL CFrameWnd::OnEraseBkgnd(CDC* dc)
{
    // The view covers what the bars leave.
    return GetActiveView() || CWnd::OnEraseBkgnd(dc);
}

void CFrameWnd::OnInitMenuPopup(HMENU menu, UINT index, BOOL systemMenu)
{
    CWnd::OnInitMenuPopup(menu, index, systemMenu);
    if (systemMenu)
        return;
    // The count is read anew in each pass, since an update handler may change the menu.
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        CCmdUI item(GetMenuItemID(menu, i));
        if (item.m_nID == 0 || item.m_nID == static_cast<UINT>(-1))
            continue; // separators and submenus
        item.m_hMenu = menu;
        item.m_nIndex = static_cast<UINT>(i);
        item.DoUpdate(this, FALSE);
    }
}

BOOL CMiniFrameWnd::PreCreateWindow(CREATESTRUCT& create)
{
    create.dwExStyle |= WS_EX_TOOLWINDOW;
    // WS_POPUP is the top bit and the style is signed, hence the cast.
    create.style |= static_cast<LONG>(WS_POPUP | WS_CAPTION);
    return CFrameWnd::PreCreateWindow(create);
}

// --- CView ----------------------------------------------------------------------------------------------------------

void CView::OnActivateView(BOOL activate, CView* activated, CView*)
{
    // While another window is active, the view gets the focus only when the frame is activated again.
    if (activate && activated == this && GetAncestor(m_hWnd, GA_ROOT) == platform::GetActiveWindow())
        SetFocus();
}

void CView::PostNcDestroy()
{
    delete this;
}

void CView::OnPaint()
{
    CPaintDC dc(this);
    OnPrepareDC(&dc);
    OnDraw(&dc);
}

void CView::OnDestroy()
{
    CFrameWnd* frame = GetParentFrame();
    // This must come while the window still exists, because the search for the frame starts from
    // its handle.
    if (frame && frame->GetActiveView() == this)
        frame->SetActiveView(nullptr);
    CWnd::OnDestroy();
}

int CView::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    const int answer = CWnd::OnMouseActivate(topLevel, hitTest, message);
    CFrameWnd* frame = GetParentFrame();
    if (answer == MA_NOACTIVATE || answer == MA_NOACTIVATEANDEAT || !frame)
        return answer;
    const HWND focus = platform::GetFocus();
    // SetActiveView does nothing for a view that is already active, so the focus is then fetched
    // directly. If a child of the view has it, it stays there.
    if (frame->GetActiveView() != this)
        frame->SetActiveView(this);
    else if (focus != m_hWnd && !platform::IsChild(m_hWnd, focus))
        OnActivateView(TRUE, this, this);
    return answer;
}

} // namespace platform
