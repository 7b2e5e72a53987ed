// A strip of tabs made of the server's pictures, one tab for each page. Tabs that do not fit are reached with two
// buttons and a menu of all pages.
#pragma once

#include "gui/thread_resources.h"

#include "base/records/rect4.h"
#include "platform/framework/wnd.h"

namespace client {

// A page as its tab shows it.
class C_Gui_TabPage
{
public:
    virtual ~C_Gui_TabPage() = default;

    const C_StringU& GetTabCaption() const { return mCaption; }
    bool IsClosable() const { return mbClosable; }
    bool HasTabIcon() const { return mGraphicId > 0; }
    int32_t GetTabGraphicId() const { return mGraphicId; }

    virtual HWND GetPageWindow() const = 0;
    virtual HFONT GetTabFont(bool selected) const = 0;
    virtual S_Rect4 GetTabMargins(bool selected) const = 0;
    enum class Part { Left, Middle, Right };
    virtual C_GDIImage* GetTabImage(bool selected, Part part) const = 0; // null: a plain tab in the page's colour
    virtual void DrawTabIcon(HDC dc, int32_t x, int32_t y, bool selected) = 0;
    virtual COLORREF GetTextColour(bool selected) const = 0;
    virtual COLORREF GetTabColour(bool selected) const = 0;

protected:
    C_StringU mCaption;
    int32_t mGraphicId = -1;
    bool mbClosable = false;
};

// The element that the strip belongs to.
class C_Gui_TabControlListener
{
public:
    virtual ~C_Gui_TabControlListener() = default;

    virtual void GetStripColours(COLORREF& background, COLORREF& frame) const = 0;
    virtual uint32_t GetFrameSides() const = 0; // of SideFlag
    virtual void OnTabClicked(int32_t tab, bool byRightButton) = 0;
    virtual void OnTabCloseClicked(int32_t tab) = 0;
};

class C_Gui_TabControl
{
public:
    struct S_Look
    {
        bool atBottom = false;
        bool framed = false;      // the page area has a frame, too
        bool equalWidths = false; // the tabs share the width of the strip
        bool hasMenu = false;     // the menu of all pages is there even if all tabs fit
        bool hidesFocus = false;
    };
    static constexpr UINT kFirstMenuCommand = 0x3F00; // of the menu of all pages
    static constexpr UINT kLastMenuCommand = 0x3FFF;

    C_Gui_TabControl(CWnd& window, C_Gui_TabControlListener& listener)
        : mWindow(window)
        , mListener(listener)
    {
    }

    void SetLook(const S_Look& look);
    void SetTabWidths(int32_t minimum, int32_t maximum); // -1: none
    void SetPages(std::vector<C_Gui_TabPage*> pages);
    void SetCurrentTab(int32_t tab);
    void SetFirstVisible(int32_t tab);
    int32_t GetFirstVisible() const { return mFirst; }
    void Refresh(); // after captions, fonts, pictures or the size changed

    RECT GetPageArea(const RECT& client) const;
    int32_t HitTest(const POINT& point) const; // -1: no tab
    RECT GetTabRect(int32_t tab) const;        // empty when it is not shown
    void Paint(HDC dc);

    // The window passes its messages on to these.
    void OnButtonDown(const POINT& point);
    void OnRightButtonDown(const POINT& point);
    void OnMouseMove(const POINT& point);
    void OnMouseLeave();
    void OnMenuCommand(UINT command);

private:
    enum Button { kMenuButton, kBackButton, kMoreButton, kButtons };

    int32_t Count() const { return static_cast<int32_t>(mTabs.size()); }
    int32_t MeasureTab(int32_t tab) const;
    int32_t GetButtonWidth() const;
    void LayOut();
    void EnsureVisible(int32_t width);
    void ChooseTab(int32_t tab);
    void ShowMenu();
    bool IsOverClose(const POINT& point) const;
    void InvalidateCloseBox(int32_t tab) const; // the box shows only under the mouse, and shortens the caption
    void DrawShape(HDC dc, C_Gui_TabPage& page, const RECT& rect, bool selected) const;
    void DrawTab(HDC dc, int32_t tab);
    void DrawFocusMark(HDC dc, const RECT& tab, const RECT& text, const C_StringU& caption) const;
    void DrawCloseBox(HDC dc, const RECT& tab);
    WidgetPicture GetPictureOf(Button button) const;
    void DrawButton(HDC dc, Button button) const;

    struct S_Tab
    {
        C_Gui_TabPage* page;
        RECT rect{0, 0, 0, 0};
    };
    CWnd& mWindow;
    C_Gui_TabControlListener& mListener;
    S_Look mLook;
    std::vector<S_Tab> mTabs;
    RECT mButtons[kButtons] = {};
    RECT mClose{0, 0, 0, 0}; // close box of the tab under the mouse
    int32_t mHeight = 0;
    int32_t mCurrent = -1;
    int32_t mFirst = 0;   // the first tab that is not scrolled away
    int32_t mCutTab = -1; // the tab that has less room than it wants; -1: none
    int32_t mHot = -1;
    int32_t mMinimumWidth = -1;
    int32_t mMaximumWidth = -1;
    bool mbHasMore = false; // tabs are hidden beyond the right end
    bool mbCloseHot = false;
};

} // namespace client
