// A window with a web page, or with a text shown as one. The page runs in a helper program. Requests wait until the
// page is loaded, and its messages arrive with those of the window.
#pragma once

#include "embedding/web/page_box.h"
#include "embedding/web/page_link.h"

#include "base/text/string_u.h"
#include "graphics/gdi/owned.h"

#include "platform/framework/wnd.h"

namespace client {

class C_WebBrowserCtrl : public CWnd
{
public:
    C_WebBrowserCtrl() = default;
    ~C_WebBrowserCtrl() override; // deletes the temporary files

    void Navigate(const C_StringU& address);
    // Shows an empty page, into which WriteDocument writes a text piece by piece.
    void OpenBlankDocument();
    void WriteDocument(const C_StringU& text);
    void NavigateToTempFile(const C_StringU& text);

    // These three wait for the page. ExecScript returns true when the script ran to its end, or when it waits for the
    // user.
    bool ExecScript(const C_StringU& script);
    C_StringU GetPageVariable(const C_StringU& name); // empty when there is no such variable
    C_StringU GetPageSelection();

protected:
    // --- Events of the page ---

    // Called before the window's page changes; true cancels the change. Forms post their fields as "name=value&...".
    // `headers` is always empty.
    virtual bool OnBeforeNavigate(const C_StringU& /*address*/, const C_StringU& /*frame*/,
                                  std::span<const uint8_t> /*posted*/, const C_StringU& /*headers*/)
    {
        return false;
    }
    virtual void OnDownloadComplete() {}
    virtual void OnDocumentComplete(const C_StringU& /*address*/) {}
    // A script of the page called callHTMLClient(text).
    virtual void OnExternalDataReceived(const C_StringU& /*text*/) {}

    // --- The window ---

    virtual bool TakesMouse() const { return true; } // false: no mouse input, even for an enabled window
    void OnDestroy() override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnSize(UINT type, int cx, int cy) override;
    void OnSetFocus(CWnd* former) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    using NewsHandler = void (C_WebBrowserCtrl::*)(const pages::Message&);
    void TakeNews();
    void Take(const pages::Message& message);
    void TakeAnswer(const pages::Message& message);
    void TakeQuestion(const pages::Message& message);
    void TakeDialog(const pages::Message& message);
    void TakePress(const pages::Message& message);
    void TakeChange(const pages::Message& message);
    void TakeOutsideAddress(const pages::Message& message);
    void TakeCrash(const pages::Message& message);

    C_PageLink& Page(); // starts the page when there is none
    void Show(pages::Say how, const C_StringU& text);
    std::optional<pages::Message> Ask(pages::Say what, const C_StringU& text = {});
    void KeepPicture(const pages::Message& picture);
    void PaintProblem(CDC& dc, const RECT& area) const;
    void SendMouse(pages::MouseStep step, CPoint point);

    bool IsAsking() const;

    std::unique_ptr<C_PageLink> mPage;
    std::vector<std::unique_ptr<C_PageBox>> mBoxes; // a server may ask for a login while a script asks the user
    bool mbAnswersLate = false;
    C_StringU mWritten;
    std::vector<C_StringU> mTemporaryFiles;

    // The address or text that is shown, for another try.
    pages::Say mShownHow = pages::Say::Close;
    C_StringU mShown;
    int32_t mWish = 0; // the ticket with which it was requested

    C_StringU mProblem; // shown in place of the page
    C_StringU mProblemReason;

    int32_t mPictureTicket = 0;
    std::string mPixels;
    GpBitmapOwner mPicture;
};

} // namespace client
