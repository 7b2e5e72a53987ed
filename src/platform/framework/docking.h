// Bars that the user docks to the edges of a frame, where several share the space, or lets float over the frame.
#pragma once

#include "platform/framework/frame.h"

#include <memory>
#include <vector>

namespace platform {

class CMiniDockFrameWnd;

// All sizes are those of the bar's content, without borders and captions.
class CSizingControlBar : public CControlBar
{
public:
    CSizingControlBar();
    ~CSizingControlBar() override;

    // Creates the bar floating and hidden. The frame must outlive it.
    BOOL Create(const WCHAR* title, CFrameWnd& frame, CSize size, int id);
    BOOL DestroyWindow() override;
    void ShowBar(int command);
    void SetTitle(const WCHAR* title);

    void EnableDocking(DWORD sides) { mSides = sides & CBRS_ALIGN_ANY; }
    DWORD GetDockingSides() const { return mSides; }
    DWORD GetDockedSide() const; // 0: it floats
    // Docks the bar beside those that are already there: as the last one, or before the one with this index.
    void Dock(DWORD side, int index = -1);
    void Float(CPoint corner); // the top left corner of the small frame
    void Float() { Float(mLastCorner); }
    CMiniDockFrameWnd* GetMiniFrame() const { return mMiniFrame; } // while it floats

    void SetFloatingSize(CSize size);
    void SetMinimumSize(CSize size) { mMinimum = size; }
    void FixFloatingSize(bool fixed) { mbFixedSize = fixed; }
    void SetDockedSizes(CSize horizontal, CSize vertical); // at top and bottom; at the sides

    void OnUpdateCmdUI(CCmdTarget*, BOOL) override {} // it has no commands of its own

protected:
    virtual void OnCloseButton() {}                 // the bar itself does nothing
    virtual void OnUserPlaced() {}                  // the user has moved, sized or docked it
    virtual void OnFrameActivated(bool active) = 0; // of the small frame
    virtual void FocusContent();
    // The colours of the lines in the small frame's border; false: it has none.
    virtual bool GetFrameColours(COLORREF& /*light*/, COLORREF& /*dark*/) const { return false; }
    void MarkActive(bool active); // the caption shows whether the bar has the keyboard

    void PostNcDestroy() override { delete this; }
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes) override;
    void OnNcPaint() override;
    LRESULT OnNcHitTest(CPoint point) override;
    void OnNcLButtonDown(UINT hit, CPoint point) override;
    void OnNcLButtonDblClk(UINT hit, CPoint point) override { OnNcLButtonDown(hit, point); }
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnCaptureChanged(CWnd* next) override;

private:
    friend class CDockBar;
    friend class CMiniDockFrameWnd;
    struct Drag;

    // Sizes along and across the edge at which the bar is docked.
    struct Room
    {
        int length = 200;
        int thickness = 200;
    };
    Room& RoomAt(bool horizontal) { return mRooms[horizontal]; }

    CFrameWnd& GetFrame() const;
    CRect CaptionRect() const; // of a docked bar; relative to the window, as CloseRect
    CRect CloseRect() const;
    void BeginDrag(CPoint point);
    void MoveInto(CWnd& parent);

    HWND mFrame = 0;
    CMiniDockFrameWnd* mMiniFrame = nullptr;
    std::unique_ptr<Drag> mDrag;
    DWORD mSides = 0;
    CSize mFloating{200, 200};
    CSize mMinimum{23, 22};
    CPoint mLastCorner;
    Room mRooms[2]; // at the sides; at top and bottom
    bool mbFixedSize = false;
    bool mbShown = false;
    bool mbActive = false;
    bool mbClosePressed = false;
};

// The area at one edge of a frame in which bars are docked. The user can drag its inner border and those between the
// bars.
class CDockBar : public CControlBar
{
public:
    static constexpr int kFirstId = 59419;                     // top; then left, right, bottom
    static CDockBar* Find(const CFrameWnd& frame, DWORD side); // null if no bar has been there yet
    static CDockBar& Get(CFrameWnd& frame, DWORD side);

    static CRect GetInsets(const CFrameWnd& frame); // the widths that docked bars take from the client area

    // Where a dragged bar docks when the user releases it.
    struct Place
    {
        DWORD side = 0; // 0: nowhere
        int index = 0;
        CRect outline; // on the screen
    };
    static Place FindPlace(const CFrameWnd& frame, CSizingControlBar& bar, CPoint point);

    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    void OnUpdateCmdUI(CCmdTarget*, BOOL) override {} // it has no commands of its own

protected:
    void PostNcDestroy() override { delete this; }
    void OnSize(UINT type, int cx, int cy) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnCaptureChanged(CWnd* next) override;

private:
    friend class CSizingControlBar;
    explicit CDockBar(DWORD side)
        : mSide(side)
    {
    }
    bool IsHorizontal() const { return mSide & (CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM); }
    void Insert(CSizingControlBar& bar, int index);
    void Remove(CSizingControlBar& bar);
    void Refresh(); // after a bar was added, removed or hidden
    std::vector<CSizingControlBar*> GetShownBars() const;
    int GetIndexAt(CPoint onScreen) const;
    int GetWantedThickness() const; // with the inner border
    CRect GetInnerRoom() const;     // without it
    void PlaceBars();
    void MoveBorder(CSize moved); // since the drag has begun
    // Returns the number of the bar before the border at this point, the last bar for the inner border, or -1 for no
    // border.
    int FindBorder(CPoint point) const;

    const DWORD mSide;
    std::vector<CSizingControlBar*> mBars;
    int mDragged = -1; // the number of a border, as in FindBorder
    CPoint mGrabbed;   // on the screen
    int mStart = 0;    // the size that the drag changes, as it was at the beginning
};

// The small frame around a bar that floats.
class CMiniDockFrameWnd : public CMiniFrameWnd
{
public:
    static CRect AroundContent(const CRect& content);

    void RecalcLayout(BOOL notify = TRUE) override;

protected:
    BOOL PreTranslateMessage(MSG* message) override;
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
    void OnSetFocus(CWnd* former) override;
    void OnClose() override;
    void OnGetMinMaxInfo(MINMAXINFO* info) override;
    void OnExitSizeMove() override;
    void OnNcPaint() override;
    LRESULT OnNcHitTest(CPoint point) override;
    void OnNcLButtonDown(UINT hit, CPoint point) override;
    void OnNcLButtonDblClk(UINT, CPoint) override {} // a double click does not dock the bar

private:
    friend class CSizingControlBar;
    explicit CMiniDockFrameWnd(CSizingControlBar& bar)
        : mBar(&bar)
    {
    }

    CSizingControlBar* mBar; // null once the bar has left
};

} // namespace platform
