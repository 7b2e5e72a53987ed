#include "embedding/documents/document_file.h"

#include "base/process/temporary_files.h"
#include "diagnostics/private_files.h"

#include "platform/display/other_windows.h"
#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace client {

namespace {

// Whether a program runs that was started with a name in this folder.
bool IsNamedByProgram(const std::string& folder)
{
    std::error_code error;
    for (const auto& process : std::filesystem::directory_iterator("/proc", error)) {
        const std::string name = process.path().filename();
        if (!std::ranges::all_of(name, [](char digit) { return digit >= '0' && digit <= '9'; }))
            continue;
        std::ifstream file(process.path() / "cmdline");
        const std::string words(std::istreambuf_iterator<char>(file), {});
        if (words.find(folder) != words.npos)
            return true;
    }
    return false;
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
    // Nobody can guess the name, and nobody else can look in.
    std::string folder = MapPath(GetTempDirectory().GetView()) + "/qdo-XXXXXX";
    if (!mkdtemp(folder.data()))
        return ErrorFromErrno(errno);
    mFolder = folder;
    C_StringA ending;
    C_StringU::ToUtf8(extension, ending);
    // The name is found again in the title of the program's window.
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
    // It may run as long as the document's program does. Where there is none, it says so at once.
    constexpr DWORD kPatience = 1'000; // ms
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
    constexpr int64_t kStart = 10'000; // ms until a program shows what it was given
    const std::string name = std::filesystem::path(mPath).filename();
    const bool hasLock = access((mFolder + "/.~lock." + name + '#').c_str(), F_OK) == 0;
    mbHadLock |= hasLock;
    if (mbHadLock)
        return hasLock;
    DWORD exitCode = 0;
    if (GetExitCodeProcess(mOpener, &exitCode) && exitCode != STILL_ACTIVE && exitCode != 0)
        return false; // there is no program for it
    constexpr int64_t kPause = 2'000; // ms between two looks at all programs
    const auto now = static_cast<int64_t>(GetTickCount64());
    if (now - mLastSearch < kPause)
        return true;
    mLastSearch = now;
    const bool isNamed = IsNamedByProgram(mFolder);
    mbHadProgram |= isNamed && now - mOpened >= kStart;
    return isNamed || !mbHadProgram;
}

C_DocumentFile::S_News C_DocumentFile::Look()
{
    S_News news;
    if (mbIsClosed || mPath.empty())
        return news;
    mbIsClosed = news.isClosed = !IsOpenInProgram();
    // Two looks at the same state: nobody is writing. A missing file is about to be replaced.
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
    std::ifstream file(mPath, std::ios::binary);
    if (!file)
        return ErrorFromErrno(errno);
    const std::string content(std::istreambuf_iterator<char>(file), {});
    if (file.bad() || content.size() > INT32_MAX)
        return ERROR_GEN_FAILURE;
    bytes = C_StringA::FromBytes(content.data(), static_cast<int32_t>(content.size()));
    mKnown = state;
    return ERROR_SUCCESS;
}

} // namespace client
