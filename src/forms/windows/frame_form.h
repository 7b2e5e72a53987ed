// A form in a window of its own.
#pragma once

#include "forms/windows/form_window.h"
#include "forms/windows/frame_window.h"
#include "forms/windows/placement.h"

#include "gui/shadow.h"

#include <functional>

namespace client {

class C_CaptionStrip;
class C_FormOverlay;

class C_Fe_Maske : public T_FormWindow<C_DeskfrontFrameWnd>
{
public:
    explicit C_Fe_Maske(C_Client__Controller& controller);
    ~C_Fe_Maske() override;

    void CreateFromDialogRecord(C_Buffer& reader);

    void OnCreated(bool uiChanged) override;
    void FlushPendingUpdates() override;
    void ShowFormWindow(int command) override;
    void FitFormToContent(int32_t width, int32_t height) override;
    void RequestClose(int32_t argument) override;
    void DestroyFormWindow() override;
    void ExecuteWindowOperation(int32_t operation);
    C_Gui__MenuBar* GetMenuBar() const override { return GetMenu(m_hWnd) ? nullptr : C_Fe_FormBase::GetMenuBar(); }
    void ShowToolbarMenu(int32_t item, const RECT& button) override;

    // Colours over the whole form. The period says how fast the first one blinks, in milliseconds; 0: not at all.
    void SetBreakpointOverlay(bool on, int32_t blinkPeriod);
    void SetModalFadeOverlay(bool on);
    // While the client waits, elements get no mouse messages. This strip lets the user move a form without a frame all
    // the same.
    void ShowCaptionStrip(bool shown);

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void FollowPlacement() override;
    void FollowCaption() override;
    void FollowFlags() override;
    void LayoutBars() override { CFrameWnd::RecalcLayout(); }
    void OnMenuChanged() override;
    void OnMenuFlagChanged() override { OpenPendingMenu(); }
    void OnMenuUnchanged() override { OpenPendingMenu(); }

    void OnSysCommand(UINT id, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override;
    void OnDestroy() override;
    void OnClose() override { RequestClose(0); }
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
    void OnSetFocus(CWnd* former) override;
    LRESULT OnNcHitTest(CPoint point) override;
    void OnNcPaint() override;
    void OnNcLButtonDown(UINT hit, CPoint point) override;
    void OnParentNotify(UINT message, LPARAM lParam) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnSizing(UINT side, RECT* rect) override;
    void OnExitSizeMove() override;
    void OnWindowPosChanged(WINDOWPOS* position) override;

    void RecalcLayout(BOOL notify = TRUE) override;
    int32_t GetTrayIconId() const override { return GetId(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool MayDragBorder(LRESULT hit) const;
    bool IsInputUnderMouse();
    static constexpr UINT kClickedMessage = WM_USER + 203; // posted after a click that brought the window to the front
    const S_WindowFrame& MeasureFrame();
    void OnTrayNotification(UINT mouseMessage);
    void CreateFrameWindow();
    void UpdateFrame();
    void MinimiseTogether();
    void ReportPlace();
    void PlaceWindow();
    S_Placement ComputePlacement();
    void QueueFirstShow(bool maximise);
    void ApplyCaption();
    void FlushWindowUpdates();
    void MoveTo(const S_Rect4& rect);

    // --- Without the system's frame ---

    static constexpr UINT kOwnDragMessage = WM_USER + 201, kOwnMenuMessage = WM_USER + 202;
    bool IsFrameless() const { return mFormFlags & kFrameless; }
    friend class C_CaptionStrip;
    int HitOwnEdges(CPoint point) const;
    bool IsAtOwnIcon(CPoint point) const;
    bool TakesPressUnderMouse();
    void BeginOwnDrag();
    void RestoreUnderMouse(CSize size);
    bool HandleOwnFrameMessage(const MSG& message);
    void SnapToHalf(bool toLeft);
    bool ShowOwnCursor();
    void ShowOwnSystemMenu();
    void MoveOverlays();
    void RemoveOverlays();
    bool FocusNextTool(bool backwards); // or to the form itself; false: there are no tools
    void ShowOwnBorder(bool shown);

    // --- The system menu's tools for finding faults ---

    void BuildDebugSystemMenu();
    void UpdateSystemMenu(); // before it opens
    void RunDebugCommand(UINT command);
    void SwitchProfiling(bool onClient);

    // --- Menus: below the caption, of the toolbar and of the tray icon ---

    static constexpr UINT kOpenMenuMessage = WM_USER + 200;
    // Opens a menu at once, or when the server has completed it.
    void OpenWhenComplete(std::function<void()> open);
    void OpenPendingMenu();
    void ShowTrayMenu();

    std::function<void()> mPendingMenu;
    S_WindowFrame mFrame;                   // as it was measured last
    std::unique_ptr<C_Gui__Shadow> mShadow; // of a window without a frame
    std::unique_ptr<C_FormOverlay> mBreakpointOverlay;
    std::unique_ptr<C_FormOverlay> mModalFade;
    std::unique_ptr<C_CaptionStrip> mCaptionStrip;
    CPoint mGrabbed;   // where the mouse was pressed on the maximised window
    CRect mBeforeSnap; // former place, counted from the corner of the work area
    CRect mBeforeDrag;
    bool mbSnapped = false;
    bool mbMinimisedAlone = false; // by the server; the user would take all other forms along
    bool mbCaptionPending = false;
};

} // namespace client
