// The desktop program: a window with the client's control in it. The command line is passed on as the start parameters.
//
//     deskfront -host=server.example -port=4711

#include "base/process/voice.h"
#include "comm/commands.h"
#include "comm/protocol_version.h"
#include "control/control_module.h"
#include "control/crash_mail.h"
#include "diagnostics/crash_report.h"
#include "diagnostics/drawing_objects.h"
#include "diagnostics/log_file.h"
#include "diagnostics/log_tail.h"
#include "diagnostics/modules.h"
#include "forms/windows/inner_form.h"
#include "forms/windows/placement.h"
#include "graphics/drawing/object_analysis.h"
#include "gui/monitors.h"
#include "resources/pictures.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/display/x11.h"
#include "platform/draw/surface.h"
#include "platform/framework/control_host.h"
#include "platform/framework/frame.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/resources.h"
#include "platform/system/shared_memory.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

using namespace client;

namespace {

// Counts the clients of this person that are open, so that none covers another one exactly.
int TakePlace()
{
    constexpr int kPlaces = 8;
    for (int place = 0; place < kPlaces; ++place) {
        const std::u16string name = u"DeskFront place " + std::u16string(1, static_cast<char16_t>(u'0' + place));
        if (const HANDLE taken = OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str())) {
            CloseHandle(taken);
            continue;
        }
        CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, 16, name.c_str()); // free again at the end
        return place;
    }
    return 0;
}

class HostWindow : public CFrameWnd
{
public:
    bool Open(const std::u16string& startParameters)
    {
        const int corner = 60 + 30 * TakePlace();
        const RECT desk = GetMonitorWorkAreaAt({corner, corner});
        const int width = std::min<int>(900 * ScreenDpi() / 96, desk.right - desk.left);
        const int height = std::min<int>(640 * ScreenDpi() / 96, desk.bottom - desk.top);
        RECT place{corner, corner, corner + width, corner + height};
        ClampRectToWorkArea(place, {corner, corner});
        if (!Create(nullptr, u"Quarn.DeskFront", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, place))
            return false;
        RegisterPictures();
        ShowWindowIcon(m_hWnd, kProgramIcon);
        ShowWindow(SW_SHOW);
        RECT area;
        GetClientRect(&area);
        mControl.SetProperty(u"CMDLN", startParameters);
        mControl.OnSizeWish([this](SIZE size) { MakeRoomFor(size); });
        return SUCCEEDED(mControl.Show(kControlProgId, m_hWnd, area));
    }

protected:
    void OnSize(UINT type, int width, int height) override
    {
        CFrameWnd::OnSize(type, width, height);
        if (mControl.Window())
            mControl.Move({0, 0, width, height});
    }
    // After another window, a message say, whoever was typing goes on where he was.
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override
    {
        if (state == WA_INACTIVE)
            mFocus = platform::GetFocus();
        CFrameWnd::OnActivate(state, other, minimized);
    }
    void OnSetFocus(CWnd* former) override
    {
        if (platform::IsChild(m_hWnd, mFocus) && platform::IsWindowVisible(mFocus))
            platform::SetFocus(mFocus);
        else
            CFrameWnd::OnSetFocus(former);
    }
    void OnSysCommand(UINT id, LPARAM lParam) override
    {
        constexpr UINT kCommandBits = 0xFFF0;
        if ((id & kCommandBits) != SC_CLOSE || !AskServerToClose())
            CFrameWnd::OnSysCommand(id, lParam);
    }
    void OnClose() override
    {
        mControl.Close();
        CFrameWnd::OnClose();
    }
    void OnDestroy() override
    {
        CFrameWnd::OnDestroy();
        PostQuitMessage(0);
    }

private:
    // It knows whether something would be lost, and may ask the person first. False: there is nobody to ask.
    static bool AskServerToClose()
    {
        const C_OCXMainFrame* frame = CQuarnDeskFrontApp::Current()->GetFrame();
        C_DeskFrontController* controller = frame ? frame->GetController() : nullptr;
        if (!controller || !controller->IsConnected() || frame->IsOffline())
            return false;
        for (const C_Client__Form* form : controller->GetForms()) {
            if (auto* inner = dynamic_cast<C_Fe_OCXForm*>(controller->FindForm(form->GetId()))) {
                inner->SendCloseRequest(0);
                return true;
            }
        }
        return false;
    }

    // The first form has come. It is seen whole, as far as the screen has room.
    void MakeRoomFor(const SIZE& form)
    {
        if (platform::IsZoomed(m_hWnd) || platform::IsIconic(m_hWnd))
            return;
        const CRect client = ClientRect();
        CRect place = WindowRect();
        place.right += form.cx - client.Width();
        place.bottom += form.cy - client.Height();
        MoveIntoWorkArea(place, place.TopLeft());
        MoveWindow(place);
    }

    ControlHost mControl;
    HWND mFocus = 0; // when another window became active
};

// All arguments but the program's name, as one text.
std::u16string StartParameters()
{
    std::u16string text;
    const auto arguments = CommandLineArguments(GetCommandLine());
    for (size_t i = 1; i < arguments.size(); ++i)
        text += (i > 1 ? u" " : u"") + QuoteArgument(arguments[i]);
    return text;
}

// The program starts itself with this argument to talk about a crash.
constexpr char kCrashReportArgument[] = "--crash-report";

constexpr char kHelp[] =
    "deskfront shows the forms of a server:\n"
    "\n"
    "    deskfront -host=server.example -port=4711\n"
    "\n"
    "    -host=https://server.example/path   goes through HTTPS\n"
    "    -proxy=proxy.example:3128           by this way; else the environment says which\n"
    "    -backuphost=other.example           is tried when the host does not answer\n"
    "    -language=44                        own texts: 44 English, 49 German, 33 French, 34 Spanish, 39 Italian\n";

bool AsksForHelp(std::string_view argument)
{
    return argument == "--help" || argument == "-help" || argument == "-h" || argument == "-?";
}

void PrepareDiagnostics()
{
    InstallCrashReport(Utf8FromWide(kClientVersionText));
    SetCommandNames(FindComCommandName);
    SetCrashReportViewer(GetProgramPath(), kCrashReportArgument);
    OpenLogsOfRegistry();
    if (g_APIHookLog.IsOn())
        StartAPIHookingGDI();
}

} // namespace

int main(int count, char** arguments)
{
    SetCommandLine(count, arguments);
    SetProcessUILanguage(GetLocaleLanguage());
    if (count > 1 && std::string_view(arguments[1]) == kCrashReportArgument) {
        if (UseX11Display())
            SetVoice(ShowMessageBox);
        C_CrashMail mail(count > 2 ? UnmapPath(arguments[2]).c_str() : u"");
        ShowCrashReport({arguments + 2, static_cast<size_t>(count - 2)}, &mail);
        return 0;
    }
    if (count > 1 && AsksForHelp(arguments[1])) {
        std::fputs(kHelp, stdout);
        return 0;
    }
    PrepareDiagnostics();
    if (!UseX11Display()) {
        const char* const display = std::getenv("DISPLAY");
        if (display && *display)
            std::fprintf(stderr, "deskfront: cannot open the display %s; is it there, and may you use it?\n", display);
        else
            std::fputs("deskfront: no display; set DISPLAY, or see run.sh for a visit without one\n", stderr);
        return 1;
    }
    if (count < 2 || arguments[1][0] != '-') {
        ShowMessageBox(0, client::texts::kWhichServer.ForThread(), client::texts::kProgramName.ForThread(),
                       MB_ICONINFORMATION);
        return 1;
    }
    CQuarnDeskFrontApp application;
    if (!application.InitInstance())
        return 1;
    auto* window = new HostWindow; // deletes itself with its window
    int result = 1;
    if (window->Open(StartParameters()))
        result = ControlHost::Run();
    application.ExitInstance();
    if (IsAPIHookingGDI()) { // what is left now was forgotten
        AnalyseGDIObjects();
        StopAPIHookingGDI();
    }
    return result;
}
