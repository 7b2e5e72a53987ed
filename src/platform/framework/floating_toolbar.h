// A bar of buttons at the upper edge of a frame. The user can tear it off by its handle; it then floats in a small
// frame of its own until it is dropped at the edge again. Where there is little room, it has several rows.
#pragma once

#include "platform/framework/frame.h"

namespace platform {

class CFloatingToolBar : public CToolBar
{
public:
    // The bar can be torn off only if the parent is a frame.
    BOOL CreateBar(CWnd& parent, const WCHAR* title);
    bool IsFloating() const { return mMiniFrame; }
    void Dock(); // also shows it
    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;

protected:
    void FitMiniFrame(); // after the buttons have changed

    void OnDestroy() override;
    LRESULT OnNcHitTest(CPoint point) override;
    void OnNcLButtonDown(UINT hit, CPoint point) override;

private:
    class MiniFrame;

    void Float(CPoint corner);
    void Drag(CPoint grabbed);
    CSize MeasureRows(int width);
    CRect GetDockedRect() const;

    CFrameWnd* mFrame = nullptr;
    MiniFrame* mMiniFrame = nullptr;
};

} // namespace platform
