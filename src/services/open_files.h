// Files of this machine that the server keeps open between its commands.
#pragma once

#include "base/text/string_u.h"

#include "platform/system/files.h"

#include <map>
#include <memory>
#include <span>

namespace client {

// The result of reading or writing, in the server's numbers.
enum E_FileStatus : int32_t {
    kFileOk = 0,
    kFileClosingFailed = 1,
    kFileNotOpen = 5,
    kFileAtEnd = 6,
    kFileFailed = 7,
};

class C_Fe_FileOrDir
{
public:
    C_Fe_FileOrDir() = default;
    ~C_Fe_FileOrDir() { Close(); }
    C_Fe_FileOrDir(const C_Fe_FileOrDir&) = delete;
    C_Fe_FileOrDir& operator=(const C_Fe_FileOrDir&) = delete;

    // Both functions return 0 or an error code. The letters may come in any order and case.
    // Open takes the letters of the C runtime: R, W or A, with B for bytes or T for text.
    DWORD Open(const C_StringU& path, const C_StringA& letters);
    // In `access`, A keeps the file's contents, W empties it, and everything else only reads; F in `options` writes
    // through to the disk. `newSize` cuts or extends the file and is the position for the next access; -1 leaves the
    // size as it is.
    DWORD Open64(const C_StringU& path, const C_StringA& access, const C_StringA& options, int64_t newSize);

    // Skips `skip` bytes first.
    E_FileStatus Read(int32_t count, int32_t skip, C_StringA& bytes);
    E_FileStatus Write(std::span<const uint8_t> bytes, int32_t& written);
    E_FileStatus Close();

    int64_t GetSize() const { return mSize; } // at the time of opening
    int32_t GetRemaining() const;             // -1: unknown, or too many for the type

private:
    bool Skip(int32_t distance);
    int64_t GetPosition() const;

    std::FILE* mStream = nullptr; // only one of the two is open
    HANDLE mHandle = INVALID_HANDLE_VALUE;
    int64_t mSize = -1;
    bool mbFlushes = false;
};

class C_OpenFiles
{
public:
    // Numbers begin with 1 and are never used again.
    int32_t Add(std::unique_ptr<C_Fe_FileOrDir> file)
    {
        mFiles.emplace(++mLastNumber, std::move(file));
        return mLastNumber;
    }
    C_Fe_FileOrDir* Find(int32_t number) const
    {
        const auto found = mFiles.find(number);
        return found == mFiles.end() ? nullptr : found->second.get();
    }
    void Remove(int32_t number) { mFiles.erase(number); }

private:
    std::map<int32_t, std::unique_ptr<C_Fe_FileOrDir>> mFiles;
    int32_t mLastNumber = 0;
};

} // namespace client
