// A view that scrolls its pixels and child windows, and keeps its scroll bars up to date.
#pragma once

#include "gui/auto_scroll.h"
#include "gui/sibling_bars.h"

#include "platform/framework/view.h"

namespace client {

class C_Gui_ScrollView : public CView
{
public:
    // Own: in the frame. Sibling: over the view while the mouse is there. Unseen: it scrolls, but shows no bars.
    enum class ScrollBarKind { Own = 1, Sibling = 2, Unseen = 4 };
    void SetScrollBarKind(ScrollBarKind kind);
    C_Gui_SiblingBars* GetSiblingBars() const { return mSiblingBars.get(); } // null with bars in the frame

    // A page of 0 is a tenth of the total, a line of 0 a tenth of the page.
    void SetScrollSizes(const SIZE& total, const SIZE& page = {0, 0}, const SIZE& line = {0, 0});
    SIZE GetTotalSize() const { return mTotal; }
    int GetScrollPos(int bar) const { return GetBarInfo(bar).nPos; } // SB_HORZ, SB_VERT
    POINT GetScrollPosition() const;
    void ScrollToPosition(const POINT& position); // as far as the content goes
    void OnScrollBy(int dx, int dy);
    bool CanScroll(int bar) const;

    // Moves towards a position in ever smaller steps, until another target or the user's own scrolling ends that.
    void EaseTo(int bar, int position);

protected:
    // The content has moved by this distance.
    virtual void OnScrolled(int /*dx*/, int /*dy*/) {}

    void OnPrepareDC(CDC* dc) override; // views draw as if nothing were scrolled
    void OnDraw(CDC*) override {}
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnMove(int x, int y) override;
    void OnDestroy() override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    void OnMButtonDown(UINT flags, CPoint point) override;

private:
    void UpdateBars();
    SCROLLINFO GetBarInfo(int bar) const;
    void SetBarInfo(int bar, const SCROLLINFO& info);
    void SetBarPosition(int bar, int position);
    void SetBarExtent(int bar, int total, int page);
    void EnableBar(int bar, bool on);
    int GetLimit(int bar) const;
    bool IsOwnBar(const CWnd* bar) const { return !bar || (mSiblingBars && mSiblingBars->Owns(bar)); }
    void ScrollBar(int bar, UINT code);
    void EaseStep(int bar, int target);

    SIZE mTotal{0, 0};
    SIZE mPage{0, 0};
    SIZE mLine{0, 0};
    int mEaseTarget[2] = {-1, -1}; // by SB_HORZ and SB_VERT; -1: none
    std::unique_ptr<C_Gui_SiblingBars> mSiblingBars;
    std::unique_ptr<C_Gui_MouseAnchor> mAnchor;
    bool mbUpdating = false;
};

} // namespace client
