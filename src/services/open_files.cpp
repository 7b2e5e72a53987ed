/*
 * Opens, reads, writes and closes one file, either as a stream of the C runtime (Open) or through
 * a system handle (Open64). The other methods choose by whether mStream is set. Neither way of
 * opening closes an earlier file, so an object must be new or closed before. Opening returns an
 * error code, while reading, writing and closing return an E_FileStatus.
 */
#include "services/open_files.h"

#include "comm/package_marks.h"
#include "services/file_helpers.h"

#include "platform/system/threads.h"

#include <algorithm>
#include <utility>

namespace client {

namespace {

// Never 0, since that stands for success.
DWORD GetFailure()
{
    const DWORD error = GetLastError();
    return error ? error : ERROR_FILE_NOT_FOUND;
}

bool Has(const C_StringA& letters, char letter)
{
    C_StringA upper = letters;
    upper.MakeUpper();
    return upper.FindChar(letter) >= 0;
}

} // namespace

DWORD C_Fe_FileOrDir::Open(const C_StringU& path, const C_StringA& letters)
{
    constexpr DWORD kNoType = 2, kNoAccess = 4;
    // B wins if both letters are given, and having neither is an error. Below, R goes before W and
    // W before A, so "WRB" opens with "rb".
    const char type = Has(letters, 'B') ? 'b' : 't';
    if (type == 't' && !Has(letters, 'T'))
        return kNoType;
    std::string mode;
    if (Has(letters, 'R'))
        mode = "r";
    else if (Has(letters, 'W'))
        mode = "w";
    else if (Has(letters, 'A'))
        mode = "a";
    else
        return kNoAccess;
    mode += type;
    mStream = OpenStream(path.GetText(), mode.c_str());
    if (!mStream)
        return GetFailure();
    fseeko(mStream, 0, SEEK_END);
    mSize = ftello(mStream);
    fseeko(mStream, 0, SEEK_SET);
    return 0;
}

DWORD C_Fe_FileOrDir::Open64(const C_StringU& path, const C_StringA& access, const C_StringA& options, int64_t newSize)
{
    const bool appends = Has(access, 'A'), writes = appends || Has(access, 'W');
    mbFlushes = Has(options, 'F');
    if (appends)
        mHandle = OpenFileWithRetry(path, GENERIC_READ | GENERIC_WRITE, OPEN_ALWAYS);
    else if (writes)
        mHandle = OpenFileWithRetry(path, GENERIC_READ | GENERIC_WRITE, CREATE_ALWAYS);
    else
        mHandle = OpenFileWithRetry(path, GENERIC_READ, OPEN_EXISTING);
    if (mHandle == INVALID_HANDLE_VALUE || !GetFileSizeEx(mHandle, &mSize))
        return GetFailure();
    // With a new size of 100, a file of 250 bytes is cut to 100, and the next access starts at
    // byte 100.
    if (newSize != -1 && SetFilePointerEx(mHandle, newSize, nullptr, FILE_BEGIN))
        SetEndOfFile(mHandle);
    return 0;
}

E_FileStatus C_Fe_FileOrDir::Read(int32_t count, int32_t skip, C_StringA& bytes)
{
    if (skip > 0 && !Skip(skip))
        return kFileFailed;
    // A read that runs into the end still returns kFileOk with fewer bytes; only the next one gets
    // kFileAtEnd. This must be asked before clearerr, which also clears the end mark. A handle
    // does not report the end this way: it returns kFileOk without data.
    if (mStream && feof(mStream))
        return kFileAtEnd;
    if (mStream)
        clearerr(mStream); // a failed write must not prevent reading
    // The server may ask for more bytes than the file has, so memory grows with the data that are read.
    constexpr int32_t kPiece = 4 << 20;
    // Pieces are 4 MiB or as large as what is already there. Starting empty, 20 MiB are read as 4,
    // 4, 8 and the remaining 4. A negative count reads nothing.
    for (int32_t left = std::clamp(count, 0, kLargestContent); left > 0;) {
        const int32_t before = bytes.GetByteLength(), wanted = std::min(left, std::max(kPiece, before));
        char* const place = bytes.GrowBytes(wanted);
        DWORD done = 0;
        bool isRead = true;
        if (mStream) {
            done = static_cast<DWORD>(fread(place, 1, static_cast<size_t>(wanted), mStream));
            isRead = !ferror(mStream);
        } else {
            isRead = ReadFile(mHandle, place, static_cast<DWORD>(wanted), &done);
        }
        const int32_t got = static_cast<int32_t>(done);
        if (got < wanted)
            bytes.SetLength(before + got, 0);
        // A handle that fails after some data still delivers them as a success. A stream that
        // fails reports the failure at once.
        if (!isRead)
            return mHandle != INVALID_HANDLE_VALUE && bytes.GetByteLength() > 0 ? kFileOk : kFileFailed;
        if (got < wanted)
            break;
        left -= got;
    }
    return kFileOk;
}

E_FileStatus C_Fe_FileOrDir::Write(std::span<const uint8_t> bytes, int32_t& written)
{
    // Must return here, since writing 0 bytes counts as a failure below. `written` stays
    // untouched, as it does when flushing fails, so the caller has to set it beforehand. A partial
    // write is a success with a smaller `written`.
    if (bytes.empty())
        return kFileOk;
    DWORD done = 0;
    if (mStream)
        done = static_cast<DWORD>(fwrite(bytes.data(), 1, bytes.size(), mStream));
    else
        WriteFile(mHandle, bytes.data(), static_cast<DWORD>(bytes.size()), &done);
    if (mbFlushes && !FlushFileBuffers(mHandle))
        return kFileFailed;
    written = static_cast<int32_t>(done);
    return done > 0 ? kFileOk : kFileFailed;
}

// Some errors, such as a full disk, may show only when the file is closed.
E_FileStatus C_Fe_FileOrDir::Close()
{
    bool isClosed = true;
    // Both members are reset before closing, so a second call, such as the one from the
    // destructor, finds nothing open and returns kFileOk.
    if (std::FILE* const stream = std::exchange(mStream, nullptr))
        isClosed = fclose(stream) == 0;
    const HANDLE handle = std::exchange(mHandle, INVALID_HANDLE_VALUE);
    if (handle != INVALID_HANDLE_VALUE)
        isClosed = CloseHandle(handle) && isClosed;
    return isClosed ? kFileOk : kFileClosingFailed;
}

bool C_Fe_FileOrDir::Skip(int32_t distance)
{
    return mStream ? fseeko(mStream, distance, SEEK_CUR) == 0
                   : SetFilePointerEx(mHandle, distance, nullptr, FILE_CURRENT) != 0;
}

int64_t C_Fe_FileOrDir::GetPosition() const
{
    LONGLONG position = -1;
    if (mStream)
        return ftello(mStream);
    return SetFilePointerEx(mHandle, 0, &position, FILE_CURRENT) ? position : -1;
}

int32_t C_Fe_FileOrDir::GetRemaining() const
{
    const int64_t position = GetPosition();
    // In text mode the file has more bytes than the text, so at the end the position alone would promise more data.
    const int64_t remaining = mStream && feof(mStream) ? std::min<int64_t>(mSize - position, 0) : mSize - position;
    // With 3 GiB left the number does not fit, and the result is -1, as for a position that cannot
    // be found out.
    return position < 0 || remaining >= INT32_MAX ? -1 : static_cast<int32_t>(remaining);
}

} // namespace client
