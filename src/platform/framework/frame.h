// Frame windows: bars along the edges, a pane in the middle, and commands for the active view.
#pragma once

#include "platform/framework/toolbar.h"
#include "platform/framework/view.h"
#include "platform/framework/wnd.h"

namespace platform {

class CFrameWnd : public CWnd
{
public:
    // Creates a top-level window, which belongs to `owner`.
    BOOL Create(const WCHAR* className, const WCHAR* title, DWORD style = WS_OVERLAPPEDWINDOW,
                const RECT& rect = {CW_USEDEFAULT, CW_USEDEFAULT, 0, 0}, CWnd* owner = nullptr, DWORD exStyle = 0);

    CView* GetActiveView() const;
    virtual void SetActiveView(CView* view, BOOL notify = TRUE);

    // Places the visible bars along their edges and the pane 0xE900 into the rest.
    virtual void RecalcLayout(BOOL notify = TRUE);

    // Offers the message to the active view, the frame and the thread, in this order.
    BOOL OnCmdMsg(UINT id, int code, void* extra) override;

protected:
    using CWnd::Create;
    void PostNcDestroy() override; // deletes the frame
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnSetFocus(CWnd* former) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    // Asks about the commands of all items and shows their state. Other windows leave their menus as they are.
    void OnInitMenuPopup(HMENU menu, UINT index, BOOL systemMenu) override;

private:
    HWND mActiveView = 0;
    bool mInLayout = false;
};

// The small frame around something that floats over its owner.
class CMiniFrameWnd : public CFrameWnd
{
protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
};

} // namespace platform
