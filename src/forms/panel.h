// The panel: a window that scrolls and holds elements. Every form has one as its root.
#pragma once

#include "forms/panel_base.h"

#include "gui/scroll_view.h"

namespace client {

// Lets layout code reach the window.
class C_Fe_ScrollView : public C_Gui_ScrollView, public I_Client__PanelWndAccessor
{
public:
    HWND GetPanelWindow() const override { return m_hWnd; }
    SIZE GetPanelClientSize() const override;
    POINT GetPanelScrollPosition() const override { return GetScrollPosition(); }
    SIZE GetPanelTotalSize() const override { return GetTotalSize(); }
    void SetPanelTotalSize(const SIZE& size) override;
    SIZE GetPanelContentSize() const override { return mContentSize; }
    void SetPanelContentSize(const SIZE& size) override { mContentSize = size; }

protected:
    void OnTimer(UINT_PTR timer) override;

private:
    SIZE mContentSize{0, 0};
    int32_t mRepaints = 0; // still to come
};

class C_Feme_Panel : public C_Fe_ScrollView, public C_Client__PanelBase
{
public:
    C_Feme_Panel(C_Buffer& reader, C_Client__Form* form);
    // The root panel of a form; its id is the next after the form's.
    C_Feme_Panel(C_Client__Form* form, int32_t width, int32_t height);
    ~C_Feme_Panel() override;
    static const S_WidgetCommands kCommands;

    void Complete(C_Buffer& reader) override;
    bool CreateRootWindow(CWnd& parent);

    CWnd* GetWindow() const override { return const_cast<C_Feme_Panel*>(this); }

    void ScrollTo(int32_t x, int32_t y) override { ScrollToPosition({x, y}); }
    virtual void SetScrollPosition(int32_t x, int32_t y); // negative: unchanged
    void QueryScrollPosition(C_Buffer& answer) const;
    void OnUserGeometryChanged(const S_Rect4& rect);
    bool QueryReadOnly() const override; // read-only like the table cell in which it stands
    bool MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

protected:
    C_Feme_Panel(); // for panels that other elements make
    void CreateBareWindow();

    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    COLORREF GetFillColour() const;

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void PostNcDestroy() override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnScrolled(int dx, int dy) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnPaint() override;
    void OnNcPaint() override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    virtual void AfterScroll(Axis axis, int32_t before, UINT code); // by the scroll bar, from `before`
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnParentNotify(UINT message, LPARAM lParam) override;
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;

private:
    void ReportClick();
    HWND GetHostedWindow() const { return platform::GetWindow(m_hWnd, GW_CHILD); }
    void OnHostedSize(const SIZE& size);

    SIZE mHostedSize{-1, -1}; // wanted by the window that it hosts; -1: not told yet
};

using C_Feme_PanelMaskenP = C_Feme_Panel;

} // namespace client
