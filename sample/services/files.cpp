#include "sample/commands.h"
#include "sample/services/answers.h"

#include "platform/system/errors.h"

#include <algorithm>
#include <ctime>
#include <memory>
#include <random>

namespace sample {

using namespace client;

namespace {

constexpr int32_t kAtEnd = 6; // the status at the end of a file; 0: no error, and there may be more

Fields Path(std::string_view path)
{
    return [path = std::string(path)](C_Buffer& buffer) { WriteText(buffer, path); };
}

Fields Paths(std::string_view from, std::string_view to)
{
    return [from = std::string(from), to = std::string(to)](C_Buffer& buffer) {
        WriteText(buffer, from);
        WriteText(buffer, to);
    };
}

// For answers that are only an error number; 0: none.
void HearResult(S_Event& answer, Commands&)
{
    const int32_t error = answer.GetAnswerRecord().ReadInt32Or(-1);
    error == 0 ? Succeed(answer) : FailWith(answer, error);
}

using OnOpen = std::function<void(int32_t file, int32_t requestId, Commands& next)>;

void Open(Commands& commands, int32_t requestId, std::string_view path, const char* access, OnOpen onOpen)
{
    const Fields fields = [path = std::string(path), access](C_Buffer& buffer) {
        WriteText(buffer, path);
        buffer.WriteStringA(access);
    };
    commands.Ask(COM_OOB_File_Open, requestId, fields, [requestId, onOpen](S_Event& answer, Commands& next) {
        C_Buffer reader = answer.GetAnswerRecord();
        if (const int32_t error = reader.ReadInt32Or(-1))
            FailWith(answer, error);
        else
            onOpen(reader.ReadInt32Or(0), requestId, next);
    });
}

void Close(Commands& commands, int32_t requestId, int32_t file, Commands::Listen listen)
{
    commands.Ask(
        COM_OOB_File_Close, requestId, [file](C_Buffer& buffer) { buffer.WriteInt32(file); }, std::move(listen));
}

using OnWritten = std::function<void(bool isWritten, Commands& next)>;

// Writes a file in blocks, since the size of packages is limited.
void WriteOn(Commands& commands, int32_t requestId, int32_t file, const std::shared_ptr<const std::string>& content,
             size_t done, const OnWritten& onWritten)
{
    constexpr size_t kPiece = 64 << 20;
    const auto size = static_cast<int32_t>(std::min(content->size() - done, kPiece));
    const Fields fields = [=](C_Buffer& buffer) {
        WriteInt32s(buffer, {file, size});
        buffer.WriteBytes(content->data() + done, size);
    };
    commands.Ask(COM_OOB_File_Write, requestId, fields, [=](S_Event& answer, Commands& next) {
        C_Buffer reader = answer.GetAnswerRecord();
        const bool isWritten = reader.ReadInt32Or(-1) == 0 && reader.ReadInt32Or(0) == size;
        const size_t written = done + static_cast<size_t>(size);
        if (isWritten && written < content->size())
            return WriteOn(next, requestId, file, content, written, onWritten);
        Close(next, requestId, file, [isWritten, onWritten](S_Event& closed, Commands& after) {
            onWritten(isWritten && closed.GetAnswerRecord().ReadInt32Or(-1) == 0, after);
        });
    });
}

// Reads a file in blocks. The client chooses their size.
void ReadOn(Commands& commands, int32_t requestId, int32_t file, const std::shared_ptr<std::string>& content)
{
    const Fields fields = [file](C_Buffer& buffer) { WriteInt32s(buffer, {file, INT32_MAX, 0}); };
    commands.Ask(COM_OOB_File_Read, requestId, fields, [=](S_Event& answer, Commands& next) {
        C_Buffer reader = answer.GetAnswerRecord();
        const int32_t status = reader.ReadInt32Or(-1);
        const bool isRead = status == 0 || status == kAtEnd;
        const std::string piece = isRead ? ReadBytes(reader) : std::string();
        *content += piece;
        if (!piece.empty() && reader.ReadInt32Or(0) != 0)
            return ReadOn(next, requestId, file, content);
        Close(next, requestId, file, [content, isRead](S_Event& closed, Commands&) {
            isRead ? Succeed(closed, {std::move(*content)}) : Fail(closed, texts::kFileUnreadable);
        });
    });
}

} // namespace

Commands& FileService::ReadFile(int32_t requestId, std::string_view path)
{
    auto& commands = static_cast<Commands&>(*this);
    Open(commands, requestId, path, "RB", [](int32_t file, int32_t request, Commands& next) {
        ReadOn(next, request, file, std::make_shared<std::string>());
    });
    return commands;
}

// The content is complete in a folder of the user's own before the client copies it in one step. So a full disk keeps
// the old file, and nobody reads what a private one will get.
Commands& FileService::SaveFile(int32_t requestId, std::string_view path, std::string content)
{
    auto& commands = static_cast<Commands&>(*this);
    const auto bytes = std::make_shared<const std::string>(std::move(content));
    const std::string whole(path), part = "%TEMP%/" + std::to_string(std::random_device()()) + ".part";
    const auto finish = [part, requestId](Commands& next, int32_t error) {
        next.Ask(COM_OOB_File_Delete, requestId, Path(part),
                 [error](S_Event& answer, Commands&) { error == 0 ? Succeed(answer) : FailWith(answer, error); });
    };
    const auto copy = [=](bool isWritten, Commands& next) {
        if (!isWritten)
            return finish(next, ERROR_DISK_FULL);
        next.Ask(COM_OOB_File_CopyTo, requestId, Paths(part, whole), [finish](S_Event& answer, Commands& after) {
            finish(after, answer.GetAnswerRecord().ReadInt32Or(-1));
        });
    };
    Open(commands, requestId, part, "WB", [bytes, copy](int32_t file, int32_t request, Commands& next) {
        WriteOn(next, request, file, bytes, 0, copy);
    });
    return commands;
}

Commands& FileService::FindFile(int32_t requestId, std::string_view path)
{
    constexpr int32_t kNotFound = 2;
    return static_cast<Commands&>(*this).Ask(
        COM_OOB_File_GetDate, requestId, Path(path), [](S_Event& answer, Commands&) {
            C_Buffer reader = answer.GetAnswerRecord();
            if (reader.ReadInt32Or(-1) != 0)
                return FailWith(answer, kNotFound);
            const std::time_t changed = static_cast<uint32_t>(reader.ReadInt32Or(0)); // seconds since 1970
            char text[32];
            std::strftime(text, sizeof text, "%F %T", std::gmtime(&changed));
            Succeed(answer, {text});
        });
}

Commands& FileService::CopyFile(int32_t requestId, std::string_view from, std::string_view to)
{
    return static_cast<Commands&>(*this).Ask(COM_OOB_File_CopyTo, requestId, Paths(from, to), HearResult);
}

Commands& FileService::RenameFile(int32_t requestId, std::string_view from, std::string_view to)
{
    return static_cast<Commands&>(*this).Ask(COM_OOB_File_DirRename, requestId, Paths(from, to), HearResult);
}

Commands& FileService::DeleteFile(int32_t requestId, std::string_view path)
{
    return static_cast<Commands&>(*this).Ask(COM_OOB_File_Delete, requestId, Path(path),
                                             [](S_Event& answer, Commands&) {
                                                 const bool isGone = answer.GetAnswerRecord().ReadInt32Or(-1) == 0;
                                                 isGone ? Succeed(answer) : Fail(answer, texts::kFileNotDeleted);
                                             });
}

} // namespace sample
