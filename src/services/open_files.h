// Files that the server holds open on this machine between its commands.
#pragma once

#include "base/text/string_u.h"

#include "platform/system/files.h"

#include <map>
#include <memory>
#include <span>

namespace client {

// How reading or writing went, as the server knows it.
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

    // Both answer 0 or why not. The letters may come in any order and case.
    // As the C runtime opens files: R, W or A, with B for bytes or T for text.
    DWORD Open(const C_StringU& path, const C_StringA& letters);
    // A keeps what the file holds, W empties it, everything else only reads; F in the options writes through to the
    // disk. The new size cuts or extends the file, and reading goes on there; -1 leaves all as it is.
    DWORD Open64(const C_StringU& path, const C_StringA& access, const C_StringA& options, int64_t newSize);

    // After going so many bytes ahead.
    E_FileStatus Read(int32_t count, int32_t skip, C_StringA& bytes);
    E_FileStatus Write(std::span<const uint8_t> bytes, int32_t& written);
    E_FileStatus Close();

    int64_t GetSize() const { return mSize; } // when it was opened
    int32_t GetRemaining() const;             // -1: more than can be told

private:
    bool Skip(int32_t distance);
    int64_t GetPosition() const;

    std::FILE* mStream = nullptr; // one of the two is open
    HANDLE mHandle = INVALID_HANDLE_VALUE;
    int64_t mSize = -1;
    bool mbFlushes = false;
};

class C_OpenFiles
{
public:
    // Numbers count from 1 and never come back.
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
