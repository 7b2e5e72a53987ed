#include "services/profiler_data.h"

#include "services/file_helpers.h"

#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "base/text/base64.h"
#include "resources/texts/tools.h"

#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/system/threads.h"

#include <cstdlib>

namespace client {

namespace {

constexpr char16_t kSetting[] = u"FeProfilePath";

C_StringU GetStartFolder()
{
    const C_StringU former = RegReadStringValue(kUserSettings, kSetting), installation = GetInstallationDirectory();
    if (!former.IsEmpty() && CreateDirectoryPath(former))
        return former;
    if (!installation.IsEmpty())
        return installation.Concat(u"\\_Profiler\\");
    const char* const home = getenv("HOME");
    const C_StringU own = home ? C_StringU(std::u16string_view(UnmapPath(home))).Concat(u"\\") : GetTempDirectory();
    return own.Concat(u"Quarn\\_Profiler\\");
}

C_StringU AskForFolder()
{
    FolderQuestion question;
    question.title = texts::kSaveProfile.ForThread();
    question.prompt = texts::kAskForProfileFolder.ForThread();
    question.path = GetStartFolder().GetView();
    if (!ChooseFolder(question) || question.path.empty())
        return {};
    C_StringU folder{std::u16string_view(question.path)};
    folder.EnsureTrailingBackslash();
    if (!CreateDirectoryPath(folder))
        return {}; // the next call asks again
    RegWriteStringValue(kSetting, kUserSettings, folder.GetText());
    return folder;
}

} // namespace

bool SaveProfilerData(const C_StringU& name, const C_StringU& data)
{
    static C_StringU folder;
    const C_StringU file = GetPathFileNamePart(name); // without a path, so that it stays in the folder
    if (file.IsEmpty() || file == u"..")
        return false;
    if (folder.IsEmpty())
        folder = AskForFolder();
    if (folder.IsEmpty())
        return false;
    C_StringA bytes;
    if (data.StartsWith(u"<?xml"))
        bytes = C_StringA::FromBytes(data.GetText(), data.GetLength() * 2);
    else
        Base64DecodeLine(data.ToStringA().GetView(), bytes);
    const HANDLE handle =
        CreateFile(folder.Concat(file).GetText(), GENERIC_WRITE, FILE_SHARE_READ, nullptr, CREATE_ALWAYS);
    if (handle == INVALID_HANDLE_VALUE)
        return false;
    DWORD written = 0;
    const DWORD size = static_cast<DWORD>(bytes.GetByteLength());
    const bool isWritten = WriteFile(handle, bytes.GetDataBytes(), size, &written) && written == size;
    return CloseHandle(handle) && isWritten;
}

} // namespace client
