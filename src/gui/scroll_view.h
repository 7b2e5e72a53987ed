// A view that scrolls what is in it: pixels, child windows, and the bars that say where it stands.
#pragma once

#include "base/client.h"

#include "platform/framework/view.h"

namespace client {

class C_Gui_ScrollView : public CView
{
public:
    // A page of 0 is a tenth of the total, a line of 0 a tenth of the page.
    void SetScrollSizes(const SIZE& total, const SIZE& page = {0, 0}, const SIZE& line = {0, 0});
    SIZE GetTotalSize() const { return mTotal; }
    POINT GetScrollPosition() const;
    void ScrollToPosition(const POINT& position); // as far as the content goes
    bool CanScroll(int bar) const; // SB_HORZ, SB_VERT

    // Moves towards a position in ever smaller steps.
    void EaseTo(int bar, int position);

protected:
    // The content has moved by so much.
    virtual void OnScrolled(int /*dx*/, int /*dy*/) {}

    void OnDraw(CDC*) override {}
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;

private:
    void UpdateBars();
    void SetBar(int bar, int total, int page);
    int GetLimit(int bar) const;
    void Scroll(int bar, UINT code, int position);
    void EaseStep(int bar, int target);

    SIZE mTotal{0, 0};
    SIZE mPage{0, 0};
    SIZE mLine{0, 0};
    bool mbUpdating = false;
};

} // namespace client
