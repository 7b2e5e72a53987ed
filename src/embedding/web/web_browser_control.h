// A window with a web page in it, or with a text that is shown as one. The page runs in a helper program; what is asked
// of it before it stands there waits for it, and what it says comes with the window's messages.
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
    ~C_WebBrowserCtrl() override; // deletes its temporary files

    void Navigate(const C_StringU& address);
    // An empty page, and the text that is written into it piece by piece.
    void OpenBlankDocument();
    void WriteDocument(const C_StringU& text);
    void NavigateToTempFile(const C_StringU& text);

    // The three wait for the page. A script that ran to its end gives true, and one that waits for a person.
    bool ExecScript(const C_StringU& script);
    C_StringU GetPageVariable(const C_StringU& name); // empty when it is missing
    C_StringU GetPageSelection();

protected:
    // --- What the page does ---

    // Before the window's own page changes. True keeps it. Forms post their fields as "name=value&..."; the headers are
    // not known here.
    virtual bool OnBeforeNavigate(const C_StringU& /*address*/, const C_StringU& /*frame*/,
                                  std::span<const uint8_t> /*posted*/, const C_StringU& /*headers*/)
    {
        return false;
    }
    virtual void OnDownloadComplete() {}
    virtual void OnDocumentComplete(const C_StringU& /*address*/) {}
    // By callHTMLClient(text) in the page.
    virtual void OnExternalDataReceived(const C_StringU& /*text*/) {}

    // --- The window ---

    virtual bool TakesMouse() const { return true; } // also when it is enabled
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
    void TakeDeath(const pages::Message& message);

    C_PageLink& Page(); // starts it
    void Show(pages::Say how, const C_StringU& text);
    std::optional<pages::Message> Ask(pages::Say what, const C_StringU& text = {});
    void KeepPicture(const pages::Message& picture);
    void PaintProblem(CDC& dc, const RECT& area) const;
    void SendMouse(pages::MouseStep step, CPoint point);

    bool IsAsking() const { return mBox && mBox->IsOpen(); }

    std::unique_ptr<C_PageLink> mPage;
    std::unique_ptr<C_PageBox> mBox; // the last one that the page has opened
    bool mbAnswersLate = false;
    C_StringU mWritten;
    std::vector<C_StringU> mTemporaryFiles;

    // What it shows, for another try.
    pages::Say mShownHow = pages::Say::Close;
    C_StringU mShown;
    int32_t mWish = 0; // its number

    C_StringU mProblem; // in place of the page
    C_StringU mProblemReason;

    int32_t mPictureTicket = 0;
    std::string mPixels;
    GpBitmapOwner mPicture;
};

} // namespace client
