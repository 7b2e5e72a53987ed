// Bars along the edges of a frame, and the bar of buttons among them.
#pragma once

#include "platform/framework/wnd.h"

#include <span>

namespace platform {

// Style bits of bars. They are passed in the window style when a bar is created.
enum : DWORD {
    CBRS_BORDER_TOP = 0x200,
    CBRS_BORDER_LEFT = 0x100,
    CBRS_BORDER_RIGHT = 0x400,
    CBRS_BORDER_BOTTOM = 0x800,
    CBRS_BORDER_ANY = 0xF00,
    CBRS_BORDER_3D = 0x80,
    CBRS_ALIGN_LEFT = 0x1000,
    CBRS_ALIGN_TOP = 0x2000,
    CBRS_ALIGN_RIGHT = 0x4000,
    CBRS_ALIGN_BOTTOM = 0x8000,
    CBRS_ALIGN_ANY = 0xF000,
    CBRS_GRIPPER = 0x400000,
    CBRS_ALL = 0x40FFFF,
};

inline constexpr int kToolBarId = 0xE800;
inline constexpr UINT ID_SEPARATOR = 0;

class CControlBar : public CWnd
{
public:
    // The room that the bar takes along its edge.
    virtual CSize CalcFixedLayout(BOOL stretch, BOOL horizontal);
    // Asks about the bar's commands and shows their state.
    virtual void OnUpdateCmdUI(CCmdTarget* target, BOOL disableIfNobodyAnswers) = 0;

    DWORD GetBarStyle() const { return m_dwStyle; }
    void SetBarStyle(DWORD style) { m_dwStyle = style; }
    void SetBorders(int left = 0, int top = 0, int right = 0, int bottom = 0) { mBorders = {left, top, right, bottom}; }
    const CRect& GetBorders() const { return mBorders; }
    BOOL IsVisible() const { return (GetStyle() & WS_VISIBLE) != 0; }

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes) override;
    void OnNcPaint() override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

    void CalcInsideRect(CRect& rect) const;       // less borders and gripper
    void DrawBorders(CDC* dc, const CRect& rect); // of the whole window, its corner at 0, 0
    void DrawGripper(CDC* dc, const CRect& rect);

    DWORD m_dwStyle = 0;

private:
    CRect mBorders; // room at each side
};

class CToolBar : public CControlBar
{
public:
    ~CToolBar() override;
    BOOL Create(CWnd* parent, DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP, int id = kToolBarId);
    // The same, with the style of the toolbar control and the bar's borders.
    BOOL CreateEx(CWnd* parent, DWORD controlStyle, DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP,
                  const CRect& borders = {}, int id = kToolBarId);

    // One command a button, 0 for a gap. Replaces all buttons.
    BOOL SetButtons(std::span<const UINT> commands);
    BOOL SetBitmap(HBITMAP strip); // the pictures of all buttons beside each other; the bar owns it once accepted
    void SetSizes(CSize button, CSize image);
    int GetButtonCount() const;
    UINT GetItemID(int index) const;
    void GetItemRect(int index, RECT* rect) const;
    void SetButtonStyle(int index, UINT style);

    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    void OnUpdateCmdUI(CCmdTarget* target, BOOL disableIfNobodyAnswers) override;

private:
    CSize mImage{16, 15};
    HIMAGELIST mImages = 0;
};

} // namespace platform
