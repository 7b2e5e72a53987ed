#include "embedding/documents/document_file.h"

#include "base/process/temporary_files.h"
#include "diagnostics/private_files.h"

#include "platform/display/other_windows.h"
#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"
#include "platform/system/whole_file.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace client {

namespace {

using std::filesystem::path;

bool WasStartedWith(const std::string& folder, const path& process)
{
    return RealFileContent(process / "cmdline").find(folder) != std::string::npos;
}

// Whether the process was started with a name in the folder, or has the folder or a file there open.
bool IsAtWorkIn(const std::string& folder, const path& process)
{
    if (WasStartedWith(folder, process))
        return true;
    std::error_code error; // the process may end meanwhile
    for (std::filesystem::directory_iterator open(process / "fd", error), end; !error && open != end;
         open.increment(error)) {
        std::error_code unreadable;
        if ((std::filesystem::read_symlink(*open, unreadable).string() + '/').starts_with(folder + '/'))
            return true;
    }
    return false;
}

// The /proc folder of another process that has the document in `folder` open; empty when there is none.
path FindProgram(const std::string& folder)
{
    std::error_code error;
    for (std::filesystem::directory_iterator process("/proc", error), end; !error && process != end;
         process.increment(error)) {
        const std::string name = process->path().filename();
        const bool isProcess = std::ranges::all_of(name, [](char digit) { return digit >= '0' && digit <= '9'; });
        if (isProcess && name != std::to_string(getpid()) && IsAtWorkIn(folder, process->path()))
            return process->path();
    }
    return {};
}

// The file name is unique, so that the windows of its programs can be found by it.
std::string NameOfDocumentIn(const std::string& folder)
{
    return "Document" + folder.substr(folder.rfind('-'));
}

// A program that already ran when it got the document may have read the file and closed it, but shows its name.
bool IsInUse(const std::string& folder)
{
    return !FindProgram(folder).empty() || !FindOtherWindows(NameOfDocumentIn(folder)).empty();
}

// Whether a program that was started for the document shows it. Programs that only hand it over have no window.
bool IsShownByItsProgram(const std::string& folder)
{
    return std::ranges::any_of(FindOtherWindows(NameOfDocumentIn(folder)), [&](int process) {
        return process && WasStartedWith(folder, "/proc/" + std::to_string(process));
    });
}

} // namespace

C_DocumentFile::~C_DocumentFile()
{
    std::error_code error;
    if (!mFolder.empty() && (mbIsClosed || !IsInUse(mFolder)))
        std::filesystem::remove_all(mFolder, error);
    if (mOpener)
        CloseHandle(mOpener);
}

DWORD C_DocumentFile::Write(const C_StringA& bytes, const C_StringU& extension)
{
    // The folder has a random name, and other users can't read it. The path has no links, so that it can be compared
    // with the files that processes have open.
    std::error_code unknown;
    std::string folder = std::filesystem::canonical(MapPath(GetTempDirectory().GetView()), unknown) / "qdo-XXXXXX";
    if (!mkdtemp(folder.data()))
        return ErrorFromErrno(errno);
    mFolder = folder;
    C_StringA ending;
    C_StringU::ToUtf8(extension, ending);
    const std::string path = folder + '/' + NameOfDocumentIn(folder) + ending.GetText();
    const int file = OpenPrivateFile(path.c_str(), O_WRONLY | O_CREAT | O_EXCL);
    if (file < 0)
        return ErrorFromErrno(errno);
    const bool isWritten = WriteWhole(file, bytes.GetDataBytes(), static_cast<size_t>(bytes.GetByteLength()));
    const DWORD error = isWritten ? ERROR_SUCCESS : ErrorFromErrno(errno);
    close(file);
    if (isWritten) {
        mPath = path;
        mKnown = mTold = mSeen = GetState();
    }
    return error;
}

bool C_DocumentFile::OpenInItsProgram()
{
    const std::u16string command = u"xdg-open " + QuoteArgument(WideFromUtf8(mPath));
    PROCESS_INFORMATION opener;
    if (!CreateProcess(nullptr, command.c_str(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, nullptr, &opener))
        return false;
    mOpener = opener.hProcess;
    // xdg-open may run as long as the program does, but fails at once when there is no program.
    constexpr DWORD kPatience = 1'000; // in ms
    DWORD exitCode = 0;
    if (mOpener && WaitForSingleObject(mOpener, kPatience) == 0 && GetExitCodeProcess(mOpener, &exitCode) &&
        exitCode != 0) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return false;
    }
    return true;
}

void C_DocumentFile::Close() const
{
    if (!mPath.empty() && !mbIsClosed)
        CloseOtherWindows(NameOfDocumentIn(mFolder));
}

C_DocumentFile::S_State C_DocumentFile::GetState() const
{
    struct stat data;
    if (stat(mPath.c_str(), &data) != 0)
        return {};
    return {data.st_mtim.tv_sec * 1'000'000'000LL + data.st_mtim.tv_nsec, data.st_size, data.st_ino};
}

bool C_DocumentFile::IsOpenInProgram()
{
    // Office programs make a lock file beside the document.
    const std::string name = std::filesystem::path(mPath).filename();
    const bool hasLock = access((mFolder + "/.~lock." + name + '#').c_str(), F_OK) == 0;
    mbHadLock |= hasLock;
    return hasLock == mbHadLock && IsProgramAlive();
}

// A program that was killed leaves its lock file behind, and some programs make none, so the process itself is checked.
bool C_DocumentFile::IsProgramAlive()
{
    // In ms. Programs that only start another one, or hand the file to one that already runs, end sooner than this.
    constexpr int64_t kLauncher = 5'000;
    constexpr int64_t kPause = 2'000; // in ms, between two searches through all processes
    const auto now = static_cast<int64_t>(GetTickCount64());
    if (!mProgram.empty() && IsAtWorkIn(mFolder, mProgram)) {
        mbHadProgram = mbHadProgram || now - mFound >= kLauncher || IsShownByItsProgram(mFolder);
        return true;
    }
    if (now - mLastSearch < kPause)
        return true;
    mLastSearch = mFound = now;
    mProgram = FindProgram(mFolder);
    DWORD exitCode = 0;
    const bool hasFailed = GetExitCodeProcess(mOpener, &exitCode) && exitCode != STILL_ACTIVE && exitCode != 0;
    return !mProgram.empty() || !(mbHadProgram || hasFailed);
}

C_DocumentFile::S_News C_DocumentFile::Look()
{
    S_News news;
    if (mbIsClosed || mPath.empty())
        return news;
    mbIsClosed = news.isClosed = !IsOpenInProgram();
    // The same state at two checks means that nobody is writing. A missing file is about to be replaced.
    const S_State state = GetState();
    const bool isAtRest = state == std::exchange(mSeen, state) || mbIsClosed;
    if (isAtRest && state != mTold && state != S_State()) {
        mTold = state;
        news.isSaved = true;
    }
    return news;
}

bool C_DocumentFile::IsChanged() const
{
    return GetState() != mKnown;
}

DWORD C_DocumentFile::Read(C_StringA& bytes)
{
    const S_State state = GetState();
    std::string content;
    if (!ReadRealFile(mPath, content))
        return ErrorFromErrno(errno);
    if (content.size() > INT32_MAX)
        return ERROR_GEN_FAILURE;
    bytes = C_StringA::FromBytes(content.data(), static_cast<int32_t>(content.size()));
    mKnown = state;
    return ERROR_SUCCESS;
}

} // namespace client
