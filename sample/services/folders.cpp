#include "sample/commands.h"
#include "sample/services/answers.h"

#include <sstream>

namespace sample {

using namespace client;

namespace {

Commands& ChangeFolder(Commands& commands, int32_t code, int32_t requestId, std::string_view path)
{
    const Fields fields = [path = std::string(path)](C_Buffer& buffer) { WriteText(buffer, path); };
    return commands.Ask(code, requestId, fields, [](S_Event& answer, Commands&) {
        const int32_t error = answer.GetAnswerRecord().ReadInt32Or(-1);
        error == 0 ? Succeed(answer) : FailWith(answer, error);
    });
}

} // namespace

Commands& FolderService::ListFolder(int32_t requestId, std::string_view path, std::string_view extension, Listed what)
{
    const Fields fields = [path = std::string(path), extension = std::string(extension), what](C_Buffer& buffer) {
        constexpr const char* kLetters[] = {"F", "D", "X"};
        WriteText(buffer, path);
        buffer.WriteStringA(kLetters[static_cast<int>(what)]);
        buffer.WriteBoolByte(!extension.empty());
        WriteText(buffer, extension);
    };
    const Fields which = [folder = std::string(path)](C_Buffer& buffer) { WriteText(buffer, folder); };
    const auto listen = [=](S_Event& answer, Commands& next) {
        C_Buffer reader = answer.GetAnswerRecord();
        const int32_t error = reader.ReadInt32Or(-1);
        std::vector<std::string> names;
        std::istringstream lines(ReadText(reader));
        for (std::string name; std::getline(lines, name);)
            names.push_back(name);
        if (error != 0)
            Fail(answer, texts::kFolderNotListed);
        // The client also answers with an empty list when the folder does not exist.
        else if (names.empty() && what != Listed::Drives)
            next.Ask(COM_OOB_File_GetDate, requestId, which, [](S_Event& found, Commands&) {
                constexpr int32_t kNoFolder = 3;
                found.GetAnswerRecord().ReadInt32Or(-1) == 0 ? Succeed(found) : FailWith(found, kNoFolder);
            });
        else
            Succeed(answer, std::move(names));
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_File_DirRead, requestId, fields, listen);
}

Commands& FolderService::MakeFolder(int32_t requestId, std::string_view path)
{
    return ChangeFolder(static_cast<Commands&>(*this), COM_OOB_File_DirCreate, requestId, path);
}

Commands& FolderService::DeleteFolder(int32_t requestId, std::string_view path)
{
    return ChangeFolder(static_cast<Commands&>(*this), COM_OOB_File_DirDelete, requestId, path);
}

} // namespace sample
