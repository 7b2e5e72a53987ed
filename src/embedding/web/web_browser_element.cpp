#include "embedding/web/web_browser_element.h"

#include "base/text/base64.h"
#include "comm/commands.h"
#include "diagnostics/trace.h"
#include "embedding/web/addresses.h"
#include "forms/element_commands.h"
#include "forms/event_recorder.h"
#include "forms/form.h"
#include "graphics/drawing/focus_line.h"
#include "services/file_helpers.h"

#include "platform/system/system_values.h"

namespace client {

static constexpr S_WidgetCommand kWebBrowserCommands[] = {
    Query<&C_Feme_WebBrowser::QuerySelectedText>(35),
};

constinit const S_WidgetCommands C_Feme_WebBrowser::kCommands{kWebBrowserCommands};

C_Feme_WebBrowser::C_Feme_WebBrowser(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

// --- Updates of the server ------------------------------------------------------------------------------------------

void C_Feme_WebBrowser::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kContentGroup = 0x10000;
    constexpr uint32_t kUseCredentialsGroup = 0x20000;
    constexpr uint32_t kCredentialsGroup = 0x40000;
    constexpr uint32_t kUnusedGroup = 0x80000;
    const int32_t protocol = GetProtocol();
    if (groups & kContentGroup) {
        reader.ReadMultiStringU(mContent);
        mbToldOther = mTold.IsThere(); // an unsent event names the former page
        if (mContent.StartsWith(u"file:"))
            mContent = GetFileAddress(mContent);
    }
    if (protocol >= since::kWebCredentials && groups & kUseCredentialsGroup)
        reader.ReadBool(mbUseCredentials);
    if (protocol >= since::kWebCredentials && groups & kCredentialsGroup) {
        for (C_StringU* text : {&mUserName, &mPassword}) {
            C_StringA narrow;
            reader.ReadStringA(narrow);
            *text = narrow.ToStringU();
        }
    }
    if (protocol >= since::kWebFlags && groups & kUnusedGroup)
        reader.ReadInt32Or(0);
    if (groups & (kContentGroup | kUseCredentialsGroup | kCredentialsGroup))
        ShowContent();
}

void C_Feme_WebBrowser::ShowContent()
{
    if (IsWebAddress(mContent)) {
        Navigate(mbUseCredentials ? AddUser(mContent, mUserName, mPassword) : mContent);
    } else if (mContent.StartsWith(u"<?xml")) {
        NavigateToTempFile(mContent);
    } else {
        OpenBlankDocument();
        WriteDocument(mContent);
    }
}

void C_Feme_WebBrowser::QuerySelectedText(C_Buffer& answer)
{
    answer.WriteStringAutoU(GetPageSelection(), true);
}

bool C_Feme_WebBrowser::IsViewer() const
{
    return mContent.FindNoCase(u"/NKR/Viewer") >= 0 || mContent.FindNoCase(u"/NKR/Debugger") >= 0;
}

// --- Events of the page ---------------------------------------------------------------------------------------------

void C_Feme_WebBrowser::OnDocumentComplete(const C_StringU& address)
{
    constexpr uint32_t kReportsPages = 0x40000;
    if (!(mEventMask & kReportsPages) || address.IsEmpty() || address.CompareNoCase(u"about:blank") == 0 ||
        (IsSamePage(address, mContent) && !mbToldOther))
        return;
    C_Buffer* const event = BeginEvent(COM_HyperlinkClicked);
    if (!event)
        return;
    mbToldOther = !IsSamePage(address, mContent);
    mTold.Note();
    event->WriteStringAutoU(address, false);
    if (C_EventRecorder* const recorder = GetController()->GetRecorder()) {
        C_StringA encoded;
        Base64Encode(address.GetLength() * 2, address.GetText(), encoded);
        recorder->RecordTestValueText(*event, *this, encoded);
    }
}

void C_Feme_WebBrowser::OnExternalDataReceived(const C_StringU& text)
{
    const S_TraceScope trace("C_Feme_WebBrowser::OnExternalDataReceived");
    if (trace.log)
        trace.log->DumpStringU("rstrData_", text);
    C_Buffer* const event = BeginEvent(COM_ExternalDataReceived);
    if (!event)
        return;
    C_StringA name;
    name.Format("HTMLPanel:%d", GetId());
    event->WriteStringA(name);
    event->WriteStringAutoU(text, true);
    if (trace.log)
        DebugDumpInt("ComBuffer::Size", static_cast<uint32_t>(event->GetDataLength()));
}

// --- The window -----------------------------------------------------------------------------------------------------

void C_Feme_WebBrowser::OnNcPaint()
{
    CWindowDC dc(this);
    if (!HasFrameStyle())
        return;
    DrawBorder(kGenericColours, dc.m_hDC);
    DrawFocusLine(dc.m_hDC, m_hWnd);
}

void C_Feme_WebBrowser::OnParentNotify(UINT message, LPARAM lParam)
{
    C_WebBrowserCtrl::OnParentNotify(message, lParam);
    if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN || message == WM_MBUTTONDOWN)
        platform::SetFocus(m_hWnd);
}

} // namespace client
