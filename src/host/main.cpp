// The desktop program: a window that contains the client's control. The command line becomes the start parameters:
//
//     deskfront -host=server.example -port=4711

#include "base/process/arguments.h"
#include "base/process/message_box.h"
#include "comm/commands.h"
#include "comm/protocol_version.h"
#include "control/control_module.h"
#include "control/crash_mail.h"
#include "control/processes/registry.h"
#include "control/program_window.h"
#include "diagnostics/crash_report.h"
#include "diagnostics/drawing_objects.h"
#include "diagnostics/log_file.h"
#include "diagnostics/log_tail.h"
#include "diagnostics/modules.h"
#include "diagnostics/process_end.h"
#include "graphics/drawing/object_analysis.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/display/x11.h"
#include "platform/framework/control_host.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/resources.h"
#include "platform/system/text.h"

#include <cstdio>
#include <cstdlib>

using namespace client;

namespace {

// Returns all arguments except the program's name as one text. The shell has taken away the quotes around values with
// blanks, and the text needs them.
std::u16string StartParameters()
{
    std::u16string text;
    const auto arguments = CommandLineArguments(GetCommandLine());
    for (size_t i = 1; i < arguments.size(); ++i) {
        const std::u16string& argument = arguments[i];
        const size_t value = argument.find(u'=') + 1;
        const bool needsQuotes = value > 0 && argument.find(u' ') != argument.npos;
        const char16_t* const usable = argument.find(u'"') == argument.npos ? u"\"" : u"'";
        const char16_t* const quote = needsQuotes ? usable : u"";
        text += (i > 1 ? u" " : u"") + argument.substr(0, value) + quote + argument.substr(value) + quote;
    }
    return text;
}

// After a crash the program starts itself with this argument to show the report.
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
            SetMessageHandler(ShowMessageBox);
        C_CrashMail mail(count > 2 ? UnmapPath(arguments[2]).c_str() : u"");
        ShowCrashReport({arguments + 2, static_cast<size_t>(count - 2)}, &mail);
        LeaveX11Clipboard();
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
    C_StringPairList parameters;
    ParseCommandLineArgs(StartParameters().c_str(), parameters);
    if (parameters.FirstValueOf({u"host", u"backuphost"}).IsEmpty()) {
        const C_StringU question = client::texts::kWhichServer.ForThread();
        if (parameters.IndexOfKey(u"TrialDepot", false) >= 0) // a test tool has no user who closes a message
            std::fprintf(stderr, "%s\n", Utf8FromWide(question.GetView()).c_str());
        else
            ShowMessageBox(0, question, client::texts::kProgramName.ForThread(), MB_ICONINFORMATION);
        LeaveX11Clipboard();
        return 1;
    }
    CQuarnDeskFrontApp application;
    if (!application.InitInstance())
        return 1;
    auto* window = new C_ProgramWindow; // deletes itself when its window is destroyed
    int result = 1;
    if (window->Open(StartParameters())) {
        const HWND handle = window->m_hWnd;
        result = ControlHost::Run();
        // The server has ended the session; closing the window lets the control inform a test recorder.
        if (platform::IsWindow(handle))
            platform::DestroyWindow(handle);
    }
    LeaveX11Clipboard();
    application.ExitInstance();
    if (IsAPIHookingGDI()) { // the objects that are left were never released
        AnalyseGDIObjects();
        StopAPIHookingGDI();
    }
    // A parallel process that did not end in time still uses what would be destroyed now.
    if (CountLiveMPFThreads() > 0)
        TerminateProcessNow(result);
    return result;
}
