/*
 * Opens, hashes, reads and writes local files, creates folders, and takes paths apart or turns
 * them into file addresses. The functions keep no state between calls. Failures are reported
 * through return values, in some cases with the reason left in GetLastError. GetFileAddress and
 * ResolveDrive call each other: an address with a drive is split, and its drive goes back through
 * GetFileAddress as a plain path.
 */
#include "services/file_helpers.h"

#include "platform/system/clock.h"
#include "platform/system/threads.h"
#include "platform/system/whole_file.h"

#include <cryptopp/sha.h>
#include <sys/stat.h>
#include <vector>

namespace client {

namespace {

constexpr char16_t kSeparators[] = u"\\/";

// A colon also ends the folder part, so "C:a.txt" splits into "C:" and "a.txt". Without any
// separator the whole path is the name; after a trailing one the name is empty.
size_t GetNameStart(std::u16string_view path)
{
    const size_t last = path.find_last_of(u"\\/:");
    return last == path.npos ? 0 : last + 1;
}

C_StringA ToHex(const uint8_t* bytes, size_t count)
{
    C_StringA text;
    for (size_t i = 0; i < count; ++i)
        text.AppendFormat("%02X", bytes[i]);
    return text;
}

bool IsFolderPath(const C_StringU& path)
{
    const DWORD attributes = GetFileAttributes(path.GetText());
    return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY);
}

// Tested by creating a file with a new name, so that no file of the user is touched.
bool IsWritable(const C_StringU& folder)
{
    WCHAR name[MAX_PATH];
    // Given 0 as the number, GetTempFileName creates the file itself, so it must be deleted again.
    // A folder where that fails does not count as writable.
    return GetTempFileName(folder.GetText(), u"tst", 0, name) && DeleteFile(name);
}

} // namespace

HANDLE OpenFileWithRetry(const C_StringU& path, DWORD access, DWORD disposition)
{
    constexpr int kAttempts = 20;
    constexpr DWORD kPause = 25; // in ms
    for (int attempt = 1;; ++attempt) {
        const HANDLE file = CreateFile(path.GetText(), access, FILE_SHARE_READ, nullptr, disposition);
        // Only a sharing violation is worth waiting for; any other error is returned at once.
        // Twenty attempts have 19 pauses between them, 475 ms in all.
        if (file != INVALID_HANDLE_VALUE || GetLastError() != ERROR_SHARING_VIOLATION || attempt == kAttempts)
            return file;
        Sleep(kPause);
    }
}

// Starts at the beginning wherever the file pointer stands, and leaves the handle open for the
// caller. `blockSize` must be above 0.
std::optional<C_StringListA> HashFileBlocks(int32_t blockSize, HANDLE file, int64_t blocks)
{
    constexpr int32_t kPiece = 1 << 20; // in bytes; a whole block may be too large for the memory
    CryptoPP::SHA256 digest;
    std::vector<uint8_t> piece(static_cast<size_t>(std::min(blockSize, kPiece)));
    C_StringListA hashes;
    if (!SetFilePointerEx(file, 0, nullptr, FILE_BEGIN))
        return std::nullopt;
    for (bool isAtEnd = false; !isAtEnd && hashes.GetCount() < blocks;) {
        for (int32_t left = blockSize; left > 0 && !isAtEnd;) {
            DWORD done = 0;
            if (!ReadFile(file, piece.data(), static_cast<DWORD>(std::min(left, kPiece)), &done))
                return std::nullopt;
            digest.Update(piece.data(), done);
            left -= static_cast<int32_t>(done);
            // Only a read of 0 bytes marks the end, so a short read just continues the block. With
            // blocks of 4 bytes, a file of 10 gives hashes of 4, 4 and 2 bytes; a file of 8 gives
            // 4, 4 and an empty one, unless `blocks` stops it earlier.
            isAtEnd = done == 0;
        }
        uint8_t bytes[CryptoPP::SHA256::DIGESTSIZE];
        // Final also resets the digest, so the next block starts afresh.
        digest.Final(bytes);
        hashes.Add(ToHex(bytes, sizeof bytes));
    }
    return hashes;
}

bool CreateDirectoryPath(const C_StringU& path)
{
    // The server in "\\server\share" is no folder that could be created.
    const std::u16string_view text = path.GetView();
    size_t start = text.starts_with(u"\\\\") ? text.find_first_of(kSeparators, 2) : 0;
    // Each round takes the path up to the next separator: "C:\a\b" gives "C:", "C:\a" and
    // "C:\a\b". For "\\server\share\x" the first level is "\\server\share".
    while (start != text.npos) {
        const size_t end = text.find_first_of(kSeparators, start + 1);
        const C_StringU level(text.substr(0, end));
        const bool isDrive = level.GetView().ends_with(u':');
        // The second folder test covers a level that another process has created in the meantime.
        if (!isDrive && !IsFolderPath(level) && !CreateDirectory(level.GetText()) && !IsFolderPath(level))
            return false;
        start = end;
    }
    return IsWritable(path);
}

C_StringU GetPathDirectoryPart(const C_StringU& path)
{
    return C_StringU(path.GetView().substr(0, GetNameStart(path.GetView())));
}

C_StringU GetPathFileNamePart(const C_StringU& path)
{
    return C_StringU(path.GetView().substr(GetNameStart(path.GetView())));
}

static C_StringU ResolveDrive(const C_StringU& address)
{
    constexpr size_t kService = 5; // length of "file:"
    std::u16string rest(address.GetView().substr(kService));
    std::ranges::replace(rest, u'\\', u'/');
    rest.erase(0, rest.find_first_not_of(u'/'));
    // An address without a drive is returned as it came, with its backslashes.
    if (rest.size() < 2 || rest[1] != u':')
        return address;
    // The drive is passed as "C:\", which does not start with "file:", so the recursion ends after
    // one step.
    const C_StringU drive = GetFileAddress(C_StringU(std::u16string_view(rest).substr(0, 2)).Concat(u"\\"));
    // Removes "C:" and the slashes after it. The remainder is already escaped and is not escaped
    // again, or "%20" would become "%2520".
    rest.erase(0, rest.find_first_not_of(u'/', 2));
    return drive.Concat(drive.GetView().ends_with(u'/') ? u"" : u"/").Concat(C_StringU(std::u16string_view(rest)));
}

C_StringA EscapeForAddress(std::string_view utf8, std::string_view plain)
{
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (const char byte : utf8) {
        // Works byte by byte, so a character beyond ASCII becomes several groups: "é" gives
        // "%C3%A9".
        if ((byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') ||
            plain.find(byte) != std::string_view::npos)
            text += byte;
        else
            text += {'%', kDigits[static_cast<uint8_t>(byte) >> 4], kDigits[byte & 0xF]};
    }
    return C_StringA(text);
}

C_StringU GetFileAddress(const C_StringU& path)
{
    if (path.StartsWith(u"file:"))
        return ResolveDrive(path);
    return C_StringU(u"file://").Concat(EscapeForAddress(MapPath(path.GetText()), "/-_.~").ToStringU());
}

bool IsExistingFile(const C_StringU& path)
{
    C_StringU expanded = path;
    expanded.ExpandEnvironmentStrings();
    const DWORD attributes = GetFileAttributes(expanded.GetText());
    return attributes != INVALID_FILE_ATTRIBUTES && !(attributes & FILE_ATTRIBUTE_DIRECTORY);
}

C_StringA ReadWholeFile(const C_StringU& path, bool* isWhole)
{
    constexpr int32_t kPiece = 1 << 16;
    constexpr int64_t kLargest = 512 << 20; // in bytes; a document needs twice as much, and texts end at 2 GB
    C_StringA bytes;
    std::FILE* const file = OpenStream(path.GetText(), "rb");
    struct stat data
    {
    };
    bool isTooLarge = file && fstat(fileno(file), &data) == 0 && data.st_size > kLargest;
    while (file && !isTooLarge && !feof(file) && !ferror(file)) {
        // Each piece is at least as large as what has been read, so the buffer doubles and long
        // files need few copies. As the limit is checked after each piece, the length stays within
        // 1 GB and fits int32_t.
        const int32_t before = bytes.GetByteLength(), piece = std::max(kPiece, before);
        char* const place = bytes.GrowBytes(piece);
        bytes.SetLength(before + static_cast<int32_t>(fread(place, 1, static_cast<size_t>(piece), file)), 0);
        isTooLarge = bytes.GetByteLength() > kLargest; // devices report no size beforehand
    }
    if (isTooLarge) {
        bytes.Clear();
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
    }
    // ferror needs the open stream, so this comes before fclose. After a read error the caller
    // gets the bytes read so far and false here; an empty file counts as whole.
    if (isWhole)
        *isWhole = file && !isTooLarge && !ferror(file);
    if (file)
        fclose(file);
    return bytes;
}

bool WriteWholeFile(const C_StringU& path, std::span<const uint8_t> bytes)
{
    return WriteRealFile(MapPath(path.GetText()), {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

// Looks at the whole path, so a wildcard in a folder name counts too.
bool HasWildcard(const C_StringU& path)
{
    return path.GetView().find_first_of(u"*?") != std::u16string_view::npos;
}

} // namespace client
