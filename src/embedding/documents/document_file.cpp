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

// Whether the process was started with a name in the folder, or has a file there open.
bool IsAtWorkIn(const std::string& folder, const path& process)
{
    if (RealFileContent(process / "cmdline").find(folder) != std::string::npos)
        return true;
    std::error_code error; // the process may end meanwhile
    for (std::filesystem::directory_iterator open(process / "fd", error), end; !error && open != end;
         open.increment(error)) {
        std::error_code unreadable;
        if (std::filesystem::read_symlink(*open, unreadable).string().starts_with(folder + '/'))
            return true;
    }
    return false;
}

// The /proc folder of the process that has the document in `folder` open; empty when there is none.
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

} // namespace

C_DocumentFile::~C_DocumentFile()
{
    if (mOpener)
        CloseHandle(mOpener);
    std::error_code error;
    if (!mFolder.empty())
        std::filesystem::remove_all(mFolder, error);
}

DWORD C_DocumentFile::Write(const C_StringA& bytes, const C_StringU& extension)
{
    // The folder has a random name, and other users can't read it.
    std::string folder = MapPath(GetTempDirectory().GetView()) + "/qdo-XXXXXX";
    if (!mkdtemp(folder.data()))
        return ErrorFromErrno(errno);
    mFolder = folder;
    C_StringA ending;
    C_StringU::ToUtf8(extension, ending);
    // The file name is unique, since Close finds the program's window by it.
    std::string path = folder + "/Document" + folder.substr(folder.rfind('-')) + ending.GetText();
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
    mOpened = static_cast<int64_t>(GetTickCount64());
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
        CloseOtherWindows(std::filesystem::path(mPath).stem().string());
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
    const std::string name = std::filesystem::path(mPath).filename();
    const bool hasLock = access((mFolder + "/.~lock." + name + '#').c_str(), F_OK) == 0;
    mbHadLock |= hasLock;
    return hasLock == mbHadLock && IsProgramAlive();
}

// A program that was killed leaves its lock file behind, so the process itself is checked.
bool C_DocumentFile::IsProgramAlive()
{
    constexpr int64_t kStart = 10'000; // in ms, until a started program has the file open
    constexpr int64_t kPause = 2'000;  // in ms, between two searches through all processes
    if (!mProgram.empty() && IsAtWorkIn(mFolder, mProgram))
        return true;
    const auto now = static_cast<int64_t>(GetTickCount64());
    if (now - mLastSearch < kPause)
        return true;
    mLastSearch = now;
    mProgram = FindProgram(mFolder);
    mbHadProgram |= !mProgram.empty() && now - mOpened >= kStart;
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
