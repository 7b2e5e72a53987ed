// A form's element that shows a web page, or a text of the server as a page.
#pragma once

#include "embedding/web/web_browser_control.h"

#include "forms/unsent_choice.h"
#include "forms/web_page.h"
#include "forms/window_element.h"

namespace client {

class C_Feme_WebBrowser : public T_WindowElement<C_WebBrowserCtrl>, public I_FLibBS_WebBrowser
{
public:
    C_Feme_WebBrowser(C_Buffer& reader, C_Client__Form* form);
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override { CreateWindowOfClass(nullptr, 0, GetId()); }
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool RunScript(const C_StringU& script) override { return ExecScript(script); }
    bool IsViewer() const override;
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }
    void QuerySelectedText(C_Buffer& answer);

protected:
    bool TakesMouse() const override { return GetForm() && GetForm()->TakesInput(); }
    void OnNcPaint() override;
    void OnParentNotify(UINT message, LPARAM lParam) override;

    void OnDocumentComplete(const C_StringU& address) override;
    void OnExternalDataReceived(const C_StringU& text) override;

private:
    void ShowContent();

    C_StringU mContent; // an address, or the text of the page
    bool mbUseCredentials = false;
    C_StringU mUserName;
    C_StringU mPassword;

    bool mbToldOther = false; // the server was last told of another page than mContent
    C_UnsentChoice mTold{*this};
};

} // namespace client
