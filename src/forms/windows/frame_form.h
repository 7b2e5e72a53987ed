// A form in a window of its own.
#pragma once

#include "forms/windows/form_base.h"
#include "forms/windows/frame_window.h"
#include "forms/windows/placement.h"

#include "gui/shadow.h"

#include <functional>

namespace client {

// What the server can order for the window of a form.
enum WindowOperation : int32_t {
    kShowNormal = 1,
    kShowMinimised = 2,
    kShowMaximised = 3,
    kCentreWindow = 65537,
    kMoveToCursor = 65538,
    kShowTrayIcon = 65539,
    kRemoveTrayIcon = 65540,
    kToFrontOnce = 65541,
    kAlwaysOnTop = 65542,
    kToBottom = 65543,
    kIntoVisibleArea = 65544,
};

class C_Fe_Maske : public C_DeskfrontFrameWnd, public C_Fe_FormBase
{
public:
    explicit C_Fe_Maske(C_Client__Controller& controller)
        : C_Fe_FormBase(controller)
    {
    }

    void CreateFromDialogRecord(C_Buffer& reader);

    CWnd* GetWindow() const override { return const_cast<C_Fe_Maske*>(this); }
    CWnd* GetFormWindow() const override { return const_cast<C_Fe_Maske*>(this); }
    HWND SetFocus(bool quiet) override;
    void OnCreated(bool uiChanged) override;
    void FlushPendingUpdates() override;
    void ApplyDialogUpdate(C_Buffer& reader) override;
    void ShowFormWindow(int command) override;
    void FitFormToContent(int32_t width, int32_t height) override;
    void RequestClose(int32_t argument) override;
    void DestroyFormWindow() override;
    void ExecuteWindowOperation(int32_t operation);
    C_Gui__MenuBar* GetMenuBar() const override { return GetMenu(m_hWnd) ? nullptr : C_Fe_FormBase::GetMenuBar(); }
    void ShowToolbarMenu(int32_t item, const RECT& button) override;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void OnMenuChanged() override;
    void OnMenuFlagChanged() override { OpenPendingMenu(); }
    void OnMenuUnchanged() override { OpenPendingMenu(); }

    void OnSysCommand(UINT id, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnClose() override { RequestClose(0); }
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
    void OnSetFocus(CWnd* former) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    LRESULT OnNcHitTest(CPoint point) override;
    void OnSizing(UINT side, RECT* rect) override;
    void OnExitSizeMove() override;
    void OnWindowPosChanged(WINDOWPOS* position) override;

    int32_t GetTrayIconId() const override { return GetId(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool MayDragBorder(LRESULT hit) const;
    bool IsInputUnderMouse();
    const S_WindowFrame& MeasureFrame();
    void OnTrayNotification(UINT mouseMessage);
    void CreateFrameWindow();
    void UpdateFrame();
    void ApplyFrameStyle(); // after flags or behaviour changed
    void MinimiseTogether();
    void ReportPlace();
    void PlaceWindow();
    S_Placement ComputePlacement();
    void QueueFirstShow(bool maximise);
    void ApplyCaption();
    void FlushWindowUpdates();
    void MoveTo(const S_Rect4& rect);
    bool OpensAtCursor() const;

    // --- Menus: below the caption, of the toolbar and of the tray icon ---

    static constexpr UINT kOpenMenuMessage = WM_USER + 200;
    // At once, or when the server has completed the menu.
    void OpenWhenComplete(std::function<void()> open);
    void OpenPendingMenu();
    void ShowTrayMenu();

    std::function<void()> mPendingMenu;
    S_WindowFrame mFrame;                   // as it was measured last
    std::unique_ptr<C_Gui__Shadow> mShadow; // of a window without a frame
    uint8_t mBehaviour = 0;
    bool mbCaptionPending = false;
};

} // namespace client
