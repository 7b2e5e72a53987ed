// Shows the elements of a form as boxes in space on a page that can be turned. Elements nested more deeply lie nearer
// to the viewer.
#pragma once

#include "base/text/strings.h"
#include "embedding/web/web_browser_control.h"
#include "testlink/spied_elements.h"

#include "platform/framework/controls.h"
#include "platform/framework/frame.h"

namespace client {

// The browser control that shows the page.
class C_X3DWebBrowserCtrl : public C_WebBrowserCtrl
{
protected:
    void OnDownloadComplete() override;
};

// A single window shows whichever element was chosen last.
class C_UIX3DWnd : public CFrameWnd
{
public:
    // The element belongs to the calling thread, but the window may belong to another one.
    static void ShowElement(const C_Client__Element& element, const C_StringU& title, DWORD windowThread);
    void EndWaiting(); // called when the page is loaded; shows it a moment later

protected:
    int OnCreate(CREATESTRUCT* create) override;
    void OnDestroy() override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnTimer(UINT_PTR timer) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    static C_UIX3DWnd* EnsureWindow();
    void StartWaiting();
    void ShowPage(const S_ElementAddress& element, const C_StringA& page, const C_StringU& title);
    void LayOut();
    void Refresh();
    void StartCountdown();
    void CountDown();
    void OpenInBrowser() const;

    C_StringA mPage;
    S_ElementAddress mElement;
    bool mbWaiting = false;
    int32_t mCountdown = 0; // s
    C_X3DWebBrowserCtrl mBrowser;
    CButton mRefresh, mDelayed, mOpen;
};

} // namespace client
