#include "control/client_start.h"

#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "diagnostics/process_end.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <fstream>

namespace client {

namespace {

constexpr char16_t kRuntime[] = u"QuarnMendroPE.exe";
constexpr char16_t kRuntimeX64[] = u"QuarnMendroPE.x64.exe";
constexpr char16_t kDebugger[] = u"QuarnDebugger.exe";
constexpr char16_t kDebuggerX64[] = u"QuarnDebugger.x64.exe";
constexpr int64_t kLongestChildStart = 2000000; // in ms

bool Exists(const C_StringU& path)
{
    return GetFileAttributes(path.GetText()) != INVALID_FILE_ATTRIBUTES;
}

C_StringU WithBackslash(const C_StringU& folder)
{
    return folder.IsEmpty() || folder.GetText()[folder.GetLength() - 1] == u'\\' ? folder : folder.Concat(u"\\");
}

// Returns the preferred file, or the other one when only that exists, or `standard` when neither does.
C_StringU Choose(const C_StringU& folder, const char16_t* preferred, const char16_t* other, const char16_t* standard)
{
    const C_StringU base = WithBackslash(folder);
    for (const char16_t* name : {preferred, other}) {
        const C_StringU path = base.Concat(name);
        if (Exists(path))
            return path;
    }
    return base.Concat(standard);
}

bool IsFullPath(const C_StringU& path)
{
    const char16_t* text = path.GetText();
    const bool isShare = path.GetLength() > 1 && text[0] == u'\\' && text[1] == u'\\';
    return isShare || (path.GetLength() > 2 && text[1] == u':' && text[2] == u'\\');
}

} // namespace

C_StringU FindRuntimeOnDrives(const C_StringU& folder)
{
    if (folder.IsEmpty())
        return {};
    std::u16string text(folder.GetView());
    std::replace(text.begin(), text.end(), u'/', u'\\');
    const C_StringU path = WithBackslash(C_StringU(text));
    if (IsFullPath(path) && Exists(path.Concat(kRuntime)))
        return path;
    text.erase(0, text.find_first_not_of(u'\\'));
    constexpr UINT kKinds[] = {DRIVE_RAMDISK, DRIVE_FIXED, DRIVE_CDROM, DRIVE_REMOTE};
    const DWORD drives = GetLogicalDrives();
    for (const UINT kind : kKinds)
        for (int letter = 0; letter < 26; ++letter) {
            const char16_t root[] = {static_cast<char16_t>(u'A' + letter), u':', u'\\', 0};
            if (!(drives >> letter & 1) || GetDriveType(root) != kind)
                continue;
            const C_StringU candidate = WithBackslash(C_StringU(root).Concat(text.c_str()));
            if (Exists(candidate.Concat(kRuntime)))
                return candidate;
        }
    return {};
}

C_StringU I_DeskFrontApp::ChooseRuntimeExecutable(const C_StringU& folder)
{
    const bool prefersX64 =
        mStart.preferX64 || RegReadStringValue(kMachineSettings, u"PreferredArchitecture").CompareNoCase(u"X64") == 0;
    const C_StringU runtime =
        prefersX64 ? Choose(folder, kRuntimeX64, kRuntime, kRuntime) : Choose(folder, kRuntime, kRuntimeX64, kRuntime);
    // So that a debugger of the same architecture is chosen.
    mStart.preferX64 = runtime.GetView().ends_with(kRuntimeX64);
    return runtime;
}

C_StringU I_DeskFrontApp::ChooseDebuggerExecutable(const C_StringU& folder)
{
    return mStart.preferX64 ? Choose(folder, kDebuggerX64, kDebugger, kDebugger)
                            : Choose(folder, kDebugger, kDebuggerX64, kDebugger);
}

// The first line of a file that the start parameters name may be the program to start. Files with fewer than four lines
// have another format.
static C_StringU ReadGivenExecutable(const C_StringU& list)
{
    constexpr int32_t kFewestLines = 4;
    std::ifstream file(list.IsEmpty() ? std::string() : MapPath(list.GetView()));
    C_StringU first;
    int32_t count = 0;
    for (std::string line; std::getline(file, line); ++count) {
        if (line.ends_with('\r'))
            line.pop_back();
        if (count == 0)
            first = C_StringU(WideFromUtf8(line));
    }
    return count >= kFewestLines ? first : C_StringU();
}

bool I_DeskFrontApp::StartClient(bool forceRuntime)
{
    if (mStart.commandLine.IsEmpty())
        return false;
    if (!mStart.host.IsEmpty())
        return Connect(nullptr);
    mStart.noRestart = true; // a runtime that the client has started is not started again
    const C_StringU folder = FindRuntimeOnDrives(GetInstallationDirectory());
    if (!folder.IsEmpty())
        return StartInstalled(folder);

    const C_StringU registered = WithBackslash(RegReadStringValue(kMachineSettings, u"Dir"));
    const C_StringU given = ReadGivenExecutable(mStart.arguments.GetValue(u"crgb"));
    const C_StringU executable = !given.IsEmpty()                ? given
                                 : mStart.debug && !forceRuntime ? ChooseDebuggerExecutable(registered)
                                                                 : ChooseRuntimeExecutable(registered);
    if (mStart.noSharedMem || mStart.forceHttp || Exists(executable))
        return ListenAndStartChild({executable});
    C_StringU text;
    text.Format(texts::kProgramNotStarted.ForThread(), mStart.debug ? u"Quarn.Debugger.exe" : u"Quarn.MendroPE.exe");
    ShowMessage(0, text, u"", MB_ICONERROR);
    TerminateProcessNow(kExitChildStart);
}

bool I_DeskFrontApp::StartInstalled(const C_StringU& folder)
{
    SetInstallationDirectory(folder);
    const C_StringU text =
        mStart.commandLine.Concat(u" -Quarndir=\"").Concat(folder).Concat(u"\\\"").Concat(u" -nostartuppanel");
    mStart = ParseStartParameters(text, TextSource::Host);
    mStart.noRestart = true;
    ListenAndStartChild({ChooseRuntimeExecutable(folder)});
    return true; // true even after a failure, since the client of an installation waits for its runtime
}

bool I_DeskFrontApp::ListenAndStartChild(std::vector<C_StringU> candidates)
{
    mCandidates = std::move(candidates);
    mChildStart = -1;
    mbConnected = false;
    C_EventSocket listening(*this);
    return listening.ListenLocal() && mbConnected;
}

void I_DeskFrontApp::OnListenPort(uint16_t port)
{
    mChildArguments.Format(u"-hbdelay=50 -port=%d %s", static_cast<int>(port), mStart.commandLine.GetText());
}

bool I_DeskFrontApp::HasChildEnded() const
{
    constexpr DWORD kStillActive = 259;
    DWORD exitCode = 0;
    return mChild && (!GetExitCodeProcess(mChild, &exitCode) || exitCode != kStillActive);
}

bool I_DeskFrontApp::ContinueWaiting(long, uint32_t elapsedMilliseconds)
{
    if (HasChildEnded()) {
        ForgetChild();
        mChildStart = -1;
    }
    if (mChildStart != -1 && elapsedMilliseconds - mChildStart <= kLongestChildStart)
        return true;
    if (mCandidates.empty())
        return false;
    const C_StringU next = mCandidates.front();
    mCandidates.erase(mCandidates.begin());
    mChildStart = StartChildProcess(next, mChildArguments) ? static_cast<int64_t>(elapsedMilliseconds) : -1;
    return true;
}

void I_DeskFrontApp::OnAccept(C_EventSocket& listening)
{
    if (listening.Accept())
        mbConnected = Connect(&listening);
}

bool I_DeskFrontApp::StartChildProcess(const C_StringU& executable, const C_StringU& arguments)
{
    ForgetChild();
    const C_StringU commandLine = C_StringU(QuoteArgument(executable.GetView())).Concat(u" ").Concat(arguments);
    PROCESS_INFORMATION information;
    const STARTUPINFO startup;
    if (!CreateProcess(executable.GetText(), commandLine.GetText(), nullptr, nullptr, TRUE, 0, nullptr, nullptr,
                       &startup, &information))
        return false;
    mChild = information.hProcess;
    return true;
}

void I_DeskFrontApp::ForgetChild()
{
    if (mChild)
        CloseHandle(std::exchange(mChild, HANDLE{0}));
}

} // namespace client
