// Pages behind each other, and a tab for each. The server numbers the pages and may ask for one; the user chooses with
// mouse or keyboard.
//
// Tabs come in two kinds: those of the system's tab control, which the element paints itself, and a strip made of the
// server's pictures.
#pragma once

#include "forms/containers/tab_page.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"

#include "gui/scroll_bar.h"
#include "gui/tooltip.h"
#include "platform/framework/controls.h"

namespace client {

enum TabAttribute : uint32_t {
    kTabsAtBottom = 0x1000,
    kSeveralRows = 0x2000,
    kEqualWidths = 0x4000,
    kReportsNoNewPages = 0x10000,
    kMadeOfPictures = 0x40000,
    kHasMenu = 0x80000,
    kTabsHideFocus = 0x1000000,
};

// The system's control, with the client's own scroll bar in place of its arrows.
class C_Fe_TabCtrl : public CTabCtrl
{
protected:
    void PlaceScrollBar(bool usesOwn);
    void StepScrollBar(UINT code);
    void ScrollArrowsTo(int position);
    int GetArrowPosition() const; // the number of tabs that are scrolled away at the left
    int GetTabsEnd() const;       // the right limit for tabs
    HWND GetScrollBar() const { return mScrollBar ? mScrollBar->m_hWnd : 0; }

private:
    HWND FindArrows() const;

    std::unique_ptr<C_Gui__SnapshotScrollbar> mScrollBar;
    RECT mArrowPlace{0, 0, 0, 0};
};

class C_Feme_Register : public T_WindowContainer<C_Fe_TabCtrl>, public C_Gui_TabControlListener, public I_Gui_TipParts
{
public:
    C_Feme_Register(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_Register() override;

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    int32_t RemoveChild(C_Client__Element* child) override;
    void OnCreated(bool uiChanged) override;
    bool UpdateFont() override;
    void UpdateChildren(bool all) override;
    bool MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    C_StringU GetTooltipText() const override; // that of the tab under the mouse
    bool CompleteTip(S_ToolTipInfo&) override { return false; }
    C_Client__Element* ElementFromPoint(const POINT& point) override;
    void WriteXmlContent(C_XmlString& xml) const override;

    // --- Pages ---

    C_Feme_Registerseite* GetCurrentPage() const { return mCurrentPage; }
    C_Feme_Registerseite* FindPageByCaption(const C_StringU& caption) const;
    RECT GetPageArea(const RECT& client) const;
    RECT GetTabRect(const C_Feme_Registerseite& page) const; // in the window; empty when it is scrolled away
    void OnPageCreated(const C_Feme_Registerseite& page);
    void OnTabsChanged() { mbTabsChanged = true; } // the tabs are made anew at the end of the exchange
    void SelectPage(C_Feme_Registerseite* page);
    void ChoosePage(C_Feme_Registerseite& page); // as the user does; the server hears of it
    void TurnTo(C_Feme_Registerseite& page);     // the same with keys: the focus follows
    void TakeKeyboardFor(const C_Feme_Registerseite& page);
    int32_t GetFirstTab() const;   // that is not scrolled away
    void ScrollToTab(int32_t tab); // this tab becomes the first one that is seen
    void SendPageClose(const C_Feme_Registerseite& page) const;

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnReflectedDrawItem(DRAWITEMSTRUCT* item) override;
    LRESULT OnNcHitTest(CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnKillFocus(CWnd* next) override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    using Pages = std::vector<C_Feme_Registerseite*>;

    bool HasSystemLook() const;
    Pages GetPages() const; // in the order of their creation
    int32_t TabOf(const C_Feme_Registerseite* page) const;
    C_Feme_Registerseite* PageAtPoint(const POINT& point) const;
    bool IsOverCloseBox(const C_Feme_Registerseite& page, const POINT& point) const;
    void SetHotPage(C_Feme_Registerseite* page);
    void FindPlaces(); // gives pages that are shown again their place among the tabs
    void MakeTabs();
    void ShowTabs();
    void LayoutPages();
    void SelectTabOf(const C_Feme_Registerseite* page);
    void ShowPage(C_Feme_Registerseite* page);
    void SelectNextPage(int32_t step, bool wraps);
    enum class Cause { User, Server };
    void SendTabSelect(const C_Feme_Registerseite& page, Cause cause);

    void GetStripColours(COLORREF& background, COLORREF& frame) const override;
    uint32_t GetFrameSides() const override { return GetExStyleWord(); }
    void OnTabClicked(int32_t tab, bool byRightButton) override;
    void OnTabCloseClicked(int32_t tab) override;

    // --- Painting of the system's tabs ---

    void PaintTabs(HDC dc);
    void DrawPageFrame(HDC dc, const RECT& area) const;
    void DrawTab(HDC dc, int32_t tab);
    void DrawTabShadow(HDC dc, const RECT& rect) const;
    void DrawTabCaption(HDC dc, const C_Feme_Registerseite& page, RECT place, bool current) const;
    void DrawTabLabel(HDC dc, C_Feme_Registerseite& page, RECT rect);
    RECT GetCloseBox(const RECT& tab) const;
    std::pair<COLORREF, COLORREF> GetEdgeColours() const; // light and dark

    std::unique_ptr<C_Gui_TabControl> mStrip; // null: the system's tabs
    C_FLib__StyleSheet mStyleSheet;
    Pages mTabs; // in their order
    C_Feme_Registerseite* mCurrentPage = nullptr;
    C_Feme_Registerseite* mHotPage = nullptr; // its tab shows a close box, as the mouse is over it
    const C_Feme_Registerseite* mPressedPage = nullptr;
    int32_t mRequestedPage = -1; // the page that the server wants
    int32_t mLastReported = -1;  // the page that was reported in this exchange
    C_UnsentChoice mUnsentPage{*this};
    std::vector<int32_t> mUnreported; // pages whose selection the server does not want reported
    int16_t mMinimumTabWidth = -1;
    int16_t mMaximumTabWidth = -1;
    bool mbTabsChanged = true;
    bool mbChoiceIsGone = false; // the page that the user chose was removed before the server heard of the choice
};

} // namespace client
