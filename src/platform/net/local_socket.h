// A connection between two programs of the same user on this machine, through a name in the file system.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>

namespace platform {

class LocalSocket
{
public:
    LocalSocket() = default;
    explicit LocalSocket(int file)
        : mFile(file)
    {
    }
    LocalSocket(LocalSocket&& other) noexcept
        : mFile(std::exchange(other.mFile, -1))
    {
    }
    LocalSocket& operator=(LocalSocket&& other) noexcept
    {
        std::swap(mFile, other.mFile);
        return *this;
    }
    ~LocalSocket();

    bool Connect(const std::string& path); // false when no program of this user listens there
    bool IsOpen() const { return mFile != -1; }
    bool Send(std::span<const uint8_t> bytes);
    bool Receive(std::span<uint8_t> bytes);   // waits until all of them have come; false at the end of the connection
    void SetReceiveTimeout(int milliseconds); // 0: Receive waits for ever
    void Shutdown();                          // a waiting Receive returns false

private:
    int mFile = -1;
};

class LocalListener
{
public:
    explicit LocalListener(const std::string& path); // the path must not exist yet
    LocalListener(const LocalListener&) = delete;
    LocalListener& operator=(const LocalListener&) = delete;
    ~LocalListener();

    // Returns the next connection of a program of this user, or a closed socket after so many milliseconds.
    LocalSocket Accept(int milliseconds);

private:
    const std::string mPath;
    int mFile = -1;
};

} // namespace platform
