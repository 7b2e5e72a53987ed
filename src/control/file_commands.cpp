// Commands by which the server reads and writes files and folders of this machine. Paths may contain environment
// references.

#include "control/command_tables.h"
#include "control/controller.h"

#include "comm/commands.h"
#include "diagnostics/command_trace.h"
#include "services/directory_listing.h"
#include "services/file_helpers.h"
#include "services/file_information.h"

#include "platform/system/clock.h"

namespace client {

namespace {

C_StringU ReadPath(C_Buffer& reader)
{
    C_StringU path;
    reader.ReadMultiStringU(path);
    path.ExpandEnvironmentStrings();
    return path;
}

// Reads and logs a path, for commands without other arguments.
C_StringU ReadOnlyPath(C_Buffer& reader)
{
    const C_StringU path = ReadPath(reader);
    TraceCommand("   '%s'", path);
    return path;
}

struct S_TwoPaths
{
    C_StringU source;
    C_StringU target;
};

S_TwoPaths ReadTwoPaths(C_Buffer& reader)
{
    const C_StringU source = ReadPath(reader), target = ReadPath(reader);
    TraceCommand("   '%s', '%s'", source, target);
    return {source, target};
}

C_StringA ReadLetters(C_Buffer& reader)
{
    C_StringA letters;
    reader.ReadStringA(letters);
    return letters;
}

int64_t ReadSize(C_Buffer& reader)
{
    const int32_t low = reader.ReadInt32Or(-1), high = reader.ReadInt32Or(-1);
    return static_cast<int64_t>(uint64_t{static_cast<uint32_t>(high)} << 32 | static_cast<uint32_t>(low));
}

void AnswerNumber(C_ServerCommand& command, int32_t value)
{
    C_Buffer answer;
    answer.WriteInt32(value);
    command.Answer(answer);
}

// --- Whole files and folders ----------------------------------------------------------------------------------------

// Turns a drive into its root folder, and removes a separator at the end of a folder.
C_StringU GetPlainPath(const C_StringU& path)
{
    const std::u16string_view text = path.GetView();
    const auto isSeparator = [text](size_t at) { return text[at] == u'\\' || text[at] == u'/'; };
    const size_t length = text.size();
    const bool endsWithOne = length > 2 && isSeparator(length - 1) && !isSeparator(length - 2);
    const C_StringU plain(text.substr(0, length - endsWithOne));
    return plain.GetLength() == 2 && plain[1] == u':' ? plain.ConcatChar(u'\\') : plain;
}

void OnGetDate(C_ServerCommand& command)
{
    FILE_ATTRIBUTE_DATA data;
    C_Buffer answer;
    if (GetFileAttributesEx(GetPlainPath(ReadOnlyPath(command.reader)).GetText(), 0, &data)) {
        constexpr int64_t kPerSecond = 10'000'000;
        const int64_t since1970 = FileTimeValue(data.ftLastWriteTime) - FileTimeValue(FileTimeFromUnix(0));
        answer.WriteInt32(0);
        answer.WriteInt32(static_cast<int32_t>(since1970 / kPerSecond));
    } else {
        answer.WriteInt32(-1);
    }
    command.Answer(answer);
}

void OnDelete(C_ServerCommand& command)
{
    AnswerNumber(command, DeleteFile(ReadOnlyPath(command.reader).GetText()) ? 0 : -1);
}

// Answers 0 or an error code.
void AnswerResult(C_ServerCommand& command, BOOL isDone)
{
    AnswerNumber(command, isDone ? 0 : static_cast<int32_t>(GetLastError()));
}

void OnCopy(C_ServerCommand& command)
{
    const auto [source, target] = ReadTwoPaths(command.reader);
    AnswerResult(command, CopyFile(source.GetText(), target.GetText(), FALSE));
}

void OnRename(C_ServerCommand& command)
{
    const auto [source, target] = ReadTwoPaths(command.reader);
    AnswerResult(command, MoveFile(source.GetText(), target.GetText()));
}

void OnCreateFolder(C_ServerCommand& command)
{
    AnswerResult(command, CreateDirectory(ReadOnlyPath(command.reader).GetText()));
}

void OnDeleteFolder(C_ServerCommand& command)
{
    AnswerResult(command, RemoveDirectory(ReadOnlyPath(command.reader).GetText()));
}

// --- Listings and properties ----------------------------------------------------------------------------------------

void OnListFolder(C_ServerCommand& command)
{
    const C_StringU folder = ReadPath(command.reader);
    const C_StringU letters = ReadLetters(command.reader).ToStringU();
    const bool hasExtension = command.reader.ReadBoolOr(false);
    C_StringU extension, networkError;
    command.reader.ReadMultiStringU(extension);
    TraceCommand("   '%s', '%s', '%s'", folder, extension, letters);
    C_MultiStringList listing;
    const bool isKnown =
        ReadDirectoryListing(folder, letters, hasExtension ? extension : C_StringU(), listing, networkError);
    C_Buffer answer;
    answer.WriteInt32(isKnown ? 0 : 1);
    answer.WriteMultiString(listing.JoinLines());
    answer.WriteStringU(networkError);
    command.Answer(answer);
}

void OnGetInformation(C_ServerCommand& command)
{
    C_StringList paths, keywords;
    command.reader.ReadStringArrayU(paths);
    command.reader.ReadStringArrayU(keywords);
    for (int32_t i = 0; i < paths.GetCount(); ++i)
        paths[i].ExpandEnvironmentStrings();
    const C_StringA flags = command.GetProtocol() >= since::kFileFlags ? ReadLetters(command.reader) : C_StringA();
    C_Buffer answer;
    answer.WriteStringArrayU(GetFileInfoList(paths, keywords, flags));
    command.Answer(answer);
}

// --- Open files -----------------------------------------------------------------------------------------------------

void OnFileOpen(C_ServerCommand& command)
{
    const C_StringU path = ReadPath(command.reader);
    const C_StringA mode = ReadLetters(command.reader);
    TraceCommand("   '%s', '%s'", path, mode);
    auto file = std::make_unique<C_Fe_FileOrDir>();
    const DWORD failure = file->Open(path, mode);
    C_Buffer answer;
    answer.WriteInt32(static_cast<int32_t>(failure));
    if (!failure)
        answer.WriteInt32(ControllerOf(command).GetOpenFiles().Add(std::move(file)));
    command.Answer(answer);
}

void OnOpen64(C_ServerCommand& command)
{
    const C_StringU path = ReadPath(command.reader);
    const C_StringA access = ReadLetters(command.reader), options = ReadLetters(command.reader);
    TraceCommand("   '%s', '%s'", path, access.Concat(options));
    auto file = std::make_unique<C_Fe_FileOrDir>();
    const DWORD failure = file->Open64(path, access, options, ReadSize(command.reader));
    C_Buffer answer;
    answer.WriteInt32(static_cast<int32_t>(failure));
    if (!failure) {
        const int64_t size = file->GetSize();
        answer.WriteInt32(ControllerOf(command).GetOpenFiles().Add(std::move(file)));
        answer.WriteInt64(size);
    }
    command.Answer(answer);
}

C_Fe_FileOrDir* FindOpenFile(C_ServerCommand& command)
{
    return ControllerOf(command).GetOpenFiles().Find(command.reader.ReadInt32Or(0));
}

void OnFileRead(C_ServerCommand& command)
{
    C_Fe_FileOrDir* const file = FindOpenFile(command);
    const int32_t count = command.reader.ReadInt32Or(0), skip = command.reader.ReadInt32Or(0);
    C_StringA bytes;
    const E_FileStatus status = file ? file->Read(count, skip, bytes) : kFileNotOpen;
    C_Buffer answer = C_Buffer::WithCapacity(bytes.GetByteLength() + 64);
    answer.WriteInt32(status);
    if (status == kFileOk || status == kFileAtEnd) {
        answer.WriteInt32(bytes.GetByteLength());
        answer.WriteBytes(bytes.GetDataBytes(), bytes.GetByteLength());
        answer.WriteInt32(file->GetRemaining());
    }
    bytes = {}; // frees up to hundreds of megabytes before the answer is copied
    command.Answer(answer);
}

// Writes in pieces, so that a large package is not copied as a whole.
E_FileStatus WriteFromPackage(C_Fe_FileOrDir& file, C_Buffer& reader, int32_t count, int32_t& written)
{
    constexpr int32_t kPiece = 16 << 20;
    if (count < 0 || count > reader.GetBytesLeft())
        return kFileFailed;
    std::vector<uint8_t> bytes(static_cast<size_t>(std::min(count, kPiece)));
    do {
        bytes.resize(static_cast<size_t>(std::min(count - written, kPiece)));
        int32_t done = 0;
        if (!bytes.empty() && !reader.ReadBytes(bytes.data(), static_cast<int32_t>(bytes.size())))
            return kFileFailed;
        if (const E_FileStatus status = file.Write(bytes, done); status != kFileOk)
            return written > 0 ? kFileOk : status;
        written += done;
        if (done < std::ssize(bytes))
            return kFileOk; // fewer bytes than wanted were written: the disk is full
    } while (written < count);
    return kFileOk;
}

void OnWrite(C_ServerCommand& command)
{
    C_Fe_FileOrDir* const file = FindOpenFile(command);
    const int32_t count = command.reader.ReadInt32Or(0);
    int32_t written = 0;
    const E_FileStatus status = file ? WriteFromPackage(*file, command.reader, count, written) : kFileNotOpen;
    C_Buffer answer;
    answer.WriteInt32(status);
    if (status == kFileOk)
        answer.WriteInt32(written);
    command.Answer(answer);
}

void OnClose(C_ServerCommand& command)
{
    const int32_t number = command.reader.ReadInt32Or(0);
    C_OpenFiles& files = ControllerOf(command).GetOpenFiles();
    C_Fe_FileOrDir* const file = files.Find(number);
    const E_FileStatus status = file ? file->Close() : kFileNotOpen;
    files.Remove(number);
    AnswerNumber(command, status);
}

// --- Transfers that continue after a break --------------------------------------------------------------------------

// Sends the hashes of the file's blocks, so that the server knows how much of it has arrived. A missing file has no
// blocks.
void OnCheckBlocks(C_ServerCommand& command)
{
    constexpr int64_t kMostBlocks = 1 << 22; // limits the size of the answer
    const C_StringU path = ReadOnlyPath(command.reader);
    const int32_t blockSize = command.reader.ReadInt32Or(0);
    const int64_t expected = ReadSize(command.reader);
    C_Buffer answer;
    const auto fail = [&](DWORD error) {
        answer.WriteInt32(static_cast<int32_t>(error ? error : ERROR_FILE_NOT_FOUND));
        command.Answer(answer);
    };
    if (blockSize <= 0 || expected < 0 || expected / blockSize >= kMostBlocks)
        return fail(ERROR_INVALID_PARAMETER);
    const HANDLE file = OpenFileWithRetry(path, GENERIC_READ, OPEN_EXISTING);
    if (file == INVALID_HANDLE_VALUE && GetLastError() != ERROR_FILE_NOT_FOUND)
        return fail(GetLastError());
    std::optional<C_StringListA> hashes = C_StringListA();
    if (file != INVALID_HANDLE_VALUE) {
        hashes = HashFileBlocks(blockSize, file, expected / blockSize + 1);
        const DWORD error = GetLastError();
        if (!CloseHandle(file) || !hashes)
            return fail(error);
    }
    answer.WriteInt32(0);
    answer.WriteStringArrayA(*hashes);
    command.Answer(answer);
}

// Does nothing but answer: the file is cut when it is opened with a new size.
void OnTruncate(C_ServerCommand& command)
{
    ReadOnlyPath(command.reader);
    AnswerNumber(command, 0);
}

using E = S_CommandEntry;
constexpr E kFileCommands[] = {
    {COM_OOB_File_GetDate, E::kRequest, OnGetDate},
    {COM_OOB_File_Delete, E::kRequest, OnDelete},
    {COM_OOB_File_CopyTo, E::kRequest, OnCopy},
    {COM_OOB_File_DirRead, E::kRequest, OnListFolder},
    {COM_OOB_File_Open, E::kRequest, OnFileOpen},
    {COM_OOB_File_Read, E::kRequest, OnFileRead},
    {COM_OOB_File_Write, E::kRequest, OnWrite},
    {COM_OOB_File_Close, E::kRequest, OnClose},
    {COM_OOB_File_DirCreate, E::kRequest, OnCreateFolder},
    {COM_OOB_File_DirRename, E::kRequest, OnRename},
    {COM_OOB_File_DirDelete, E::kRequest, OnDeleteFolder},
    {COM_OOB_File_GetInfo, E::kRequest, OnGetInformation},
    {COM_OOB_File_64_ReattachingCheck, E::kRequest, OnCheckBlocks},
    {COM_OOB_File_64_Truncate, E::kRequest, OnTruncate},
    {COM_OOB_File_64_Open, E::kRequest, OnOpen64},
};

} // namespace

std::span<const S_CommandEntry> GetFileCommands()
{
    return kFileCommands;
}

} // namespace client
