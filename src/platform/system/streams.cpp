/*
 * Opens C runtime streams on files and, unless the mode contains "b", puts a TextFile between the
 * stream and the descriptor. OpenStream turns the mode into open flags, opens the file and hands
 * the descriptor to fdopen or to OpenAsText, where fopencookie ties the stream's reads, writes and
 * seeks to the TextFile. The stream then owns the TextFile, which owns the descriptor, so fclose
 * releases both.
 */
#include "platform/system/streams.h"

#include "platform/system/errors.h"
#include "platform/system/file_object.h"
#include "platform/system/formatting.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"

#include <cerrno>
#include <fcntl.h>
#include <memory>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {

namespace {

// Lies below a stream in text mode and converts line ends between the stream's buffer and the file.
class TextFile
{
public:
    explicit TextFile(int file)
        : mFile(file)
    {
    }
    ~TextFile() { close(mFile); }

    ssize_t Read(char* buffer, size_t size)
    {
        size_t count = 0;
        // The byte that the last call read too early comes first.
        if (mHeld >= 0) {
            buffer[count++] = static_cast<char>(mHeld);
            mHeld = -1;
        }
        if (count < size) {
            const ssize_t got = read(mFile, buffer + count, size - count);
            if (got < 0)
                return -1;
            count += static_cast<size_t>(got);
        }
        // A CR at the end may belong to an LF that was not read yet.
        char next;
        if (count > 0 && buffer[count - 1] == '\r' && read(mFile, &next, 1) == 1) {
            if (next == '\n')
                buffer[count - 1] = '\n';
            else
                mHeld = static_cast<unsigned char>(next);
        }
        size_t kept = 0;
        // A CR is dropped only when its LF stays, so bytes that were read never shrink to a count
        // of 0, which would mean the end of the file. For example, the 4 bytes a, CR, LF, b become
        // the 3 bytes a, LF, b.
        for (size_t i = 0; i < count; ++i)
            if (!(buffer[i] == '\r' && i + 1 < count && buffer[i + 1] == '\n'))
                buffer[kept++] = buffer[i];
        return static_cast<ssize_t>(kept);
    }

    ssize_t Write(const char* text, size_t size)
    {
        std::string out;
        out.reserve(size + size / 16);
        for (size_t i = 0; i < size; ++i) {
            if (text[i] == '\n')
                out += '\r';
            out += text[i];
        }
        // A short write goes on where it stopped, and one that a signal interrupted is tried again
        // from the same place.
        for (size_t done = 0; done < out.size();) {
            const ssize_t written = write(mFile, out.data() + done, out.size() - done);
            if (written < 0 && errno != EINTR)
                return 0; // the stream takes 0 as its error
            done += static_cast<size_t>(std::max<ssize_t>(written, 0));
        }
        // The stream counts its own bytes, not those in the file: a, LF, b puts 4 bytes into the
        // file, but the answer is 3.
        return static_cast<ssize_t>(size);
    }

    // Positions are those of the file's bytes, so only the start and the end of the file are exact for the text.
    int Seek(off64_t* offset, int whence)
    {
        // The held byte belongs to the place that is being left.
        mHeld = -1;
        const off64_t place = lseek64(mFile, *offset, whence);
        *offset = place;
        return place < 0 ? -1 : 0;
    }

private:
    int mFile;
    int mHeld = -1; // a byte that was read too early; -1 for none
};

std::FILE* OpenAsText(int file, const char* mode)
{
    cookie_io_functions_t functions{};
    functions.read = [](void* self, char* buffer, size_t size) {
        return static_cast<TextFile*>(self)->Read(buffer, size);
    };
    functions.write = [](void* self, const char* text, size_t size) {
        return static_cast<TextFile*>(self)->Write(text, size);
    };
    functions.seek = [](void* self, off64_t* offset, int whence) {
        return static_cast<TextFile*>(self)->Seek(offset, whence);
    };
    functions.close = [](void* self) {
        delete static_cast<TextFile*>(self);
        return 0;
    };
    return fopencookie(new TextFile(file), mode, functions);
}

} // namespace

std::FILE* OpenStream(const WCHAR* path, const char* modeText)
{
    const std::string_view mode = modeText ? modeText : "";
    const char kind = mode.empty() ? 0 : mode[0];
    const bool both = mode.find('+') != mode.npos;
    // The modes "w" and "a" add to these flags, while "r" sets its own and never creates a file.
    int flags = both ? O_RDWR : O_WRONLY;
    switch (kind) {
    case 'r': flags = both ? O_RDWR : O_RDONLY; break;
    case 'w': flags |= O_CREAT | O_TRUNC; break;
    case 'a': flags |= O_CREAT | O_APPEND; break;
    default:
        errno = EINVAL;
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    const int file = OpenDiskFile(MapPath(path), flags, 0666);
    if (file < 0) {
        FailFromErrno();
        return nullptr;
    }
    // Only the kind and the plus go on to the stream, wherever the plus stood: "rb+" and "r+b"
    // both give "r+".
    const std::string plain = std::string(1, kind) + (both ? "+" : "");
    return mode.find('b') != mode.npos ? fdopen(file, plain.c_str()) : OpenAsText(file, plain.c_str());
}

} // namespace platform
