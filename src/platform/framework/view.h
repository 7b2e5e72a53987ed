// The window in the middle of a frame, which shows the contents.
#pragma once

#include "platform/framework/wnd.h"

namespace platform {

inline constexpr int kFirstPane = 0xE900;

class CView : public CWnd
{
public:
    // Sets origin and scale before anything is drawn.
    virtual void OnPrepareDC(CDC* /*dc*/) {}
    virtual void OnDraw(CDC* dc) = 0;
    virtual void OnActivateView(BOOL activate, CView* activated, CView* former);

protected:
    void PostNcDestroy() override; // deletes the view
    void OnPaint() override;
    void OnDestroy() override;
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override; // makes it the frame's active view
};

} // namespace platform
