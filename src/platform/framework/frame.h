// Frame windows: bars along the edges, a pane in the middle, commands for whoever is active.
#pragma once

#include "platform/framework/toolbar.h"
#include "platform/framework/view.h"
#include "platform/framework/wnd.h"

namespace platform {

class CFrameWnd : public CWnd
{
public:
    // A top-level window; the parent is its owner.
    virtual BOOL Create(const WCHAR* className, const WCHAR* title, DWORD style = WS_OVERLAPPEDWINDOW,
                        const RECT& rect = {CW_USEDEFAULT, CW_USEDEFAULT, 0, 0}, CWnd* owner = nullptr,
                        DWORD exStyle = 0);

    CView* GetActiveView() const;
    virtual void SetActiveView(CView* view, BOOL notify = TRUE);

    // Places the visible bars along their edges and the pane 0xE900 into the rest.
    virtual void RecalcLayout(BOOL notify = TRUE);

    // The active view, the frame, the thread.
    BOOL OnCmdMsg(UINT id, int code, void* extra) override;

protected:
    using CWnd::Create;
    void PostNcDestroy() override; // deletes the frame
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnSetFocus(CWnd* former) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    // Asks how the items' commands stand. Menus of other windows show what they were given.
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
