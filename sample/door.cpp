/*
 * Accepts connections in a thread of its own and hands each to one of the guests that share the
 * port. The thread only peeks at the first bytes, so whoever gets the socket can still read the
 * whole request. A guest queues itself in WaitForClient and sleeps until Guide gives it a socket.
 * One mutex, mLock, guards the lists of guests and their sockets, and the bell gets the thread out
 * of poll when something other than a connection has changed.
 */
#include "sample/door.h"

#include <algorithm>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace sample {

namespace {

using Clock = std::chrono::steady_clock;

// The length is given because the text begins with a zero, at which a count of characters would
// stop.
constexpr std::string_view kFull{"\0FULL", 5};

// A client that starts right after another one has ended must not find the server still busy with that one.
constexpr std::chrono::seconds kPatience{2};

void Hang(int& socket)
{
    // The member becomes -1 at once, so a second call cannot close a number that the system has
    // given to another file since.
    if (socket >= 0)
        close(std::exchange(socket, -1));
}

void Answer(int socket, std::string_view bytes)
{
    // The other side may lose the answer when a connection is closed before all was read.
    char said[1024];
    while (recv(socket, said, sizeof said, MSG_DONTWAIT) > 0) {
    }
    // Without MSG_NOSIGNAL, a client that has already gone would end the whole program with
    // SIGPIPE.
    send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
    close(socket);
}

} // namespace

// --- The door -------------------------------------------------------------------------------------------------------

Door::Door(S_Listener listener)
    : mListener(listener)
    , mSocket(OpenListener(mListener))
    , mBell(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
    , mThread([this] { Run(); })
{
}

Door::~Door()
{
    {
        // The lock must be free again before join, because Run needs it to see mbEnds. The sockets
        // are closed after join, as the thread polls them until then.
        const std::scoped_lock guard(mLock);
        mbEnds = true;
    }
    Wake();
    mThread.join();
    close(mSocket);
    close(mBell);
}

void Door::Wake()
{
    eventfd_write(mBell, 1);
}

void Door::Run()
{
    std::vector<S_Visitor> visitors; // connections that no server has yet
    while (true) {
        std::vector<pollfd> waited{{mSocket, POLLIN, 0}, {mBell, POLLIN, 0}};
        // The bytes of a visitor that has spoken stay unread, so poll would return at once, again
        // and again. Such visitors are tried every 50 ms instead.
        for (const S_Visitor& visitor : visitors)
            if (!visitor.hasSpoken)
                waited.push_back({visitor.socket, POLLIN, 0});
        constexpr int kStep = 50;
        poll(waited.data(), waited.size(), std::ranges::any_of(visitors, &S_Visitor::hasSpoken) ? kStep : -1);
        eventfd_t rings;
        // Reading sets the counter back to 0; otherwise the bell would keep poll awake. It does
        // not block when nobody has rung.
        eventfd_read(mBell, &rings);
        // Taken only after poll, so that guests can use the door while the thread sleeps.
        const std::scoped_lock guard(mLock);
        if (waited[0].revents)
            if (const int socket = accept4(mSocket, nullptr, nullptr, SOCK_CLOEXEC); socket >= 0)
                visitors.push_back({socket, Clock::now()});
        std::erase_if(visitors, [this](S_Visitor& visitor) { return Guide(visitor); });
        if (mbEnds) {
            for (const S_Visitor& visitor : visitors)
                close(visitor.socket);
            return;
        }
    }
}

// Returns false while the visitor must wait.
bool Door::Guide(S_Visitor& visitor)
{
    char bytes[1024];
    const ssize_t size = recv(visitor.socket, bytes, sizeof bytes, MSG_PEEK | MSG_DONTWAIT);
    if (size < 0 && (errno == EAGAIN || errno == EINTR))
        return false;
    if (size <= 0) {
        close(visitor.socket);
        return true;
    }
    visitor.hasSpoken = true;
    const std::string_view said(bytes, static_cast<size_t>(size));
    const bool comesBack = said.starts_with("RCNT"), isLine = said.starts_with("POST");
    // "POS" could still become "POST", so it waits. The other two kinds wait for two line ends,
    // since the guest's name is looked for in what has arrived.
    if (size < 4 || ((comesBack || isLine) && std::ranges::count(said, '\n') < 2))
        return false; // the rest is still on its way
    const auto own =
        std::ranges::find_if(mGuests, [said](const Guest* guest) { return said.find(guest->mName) != said.npos; });
    if (isLine && own != mGuests.end())
        (*own)->TakeLine(visitor.socket);
    else if (isLine)
        Answer(visitor.socket, "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n");
    else if (comesBack && own == mGuests.end())
        Answer(visitor.socket, kSessionEnded);
    else if (const auto free = comesBack ? std::ranges::find(mFree, *own) : mFree.begin(); free != mFree.end()) {
        // A new name keeps the guest's former client from finding its way back to a server that
        // now has another one.
        if (!comesBack)
            (*free)->mName = MakeName();
        (*free)->mClient = visitor.socket;
        (*free)->mArrived.notify_all();
        mFree.erase(free);
    } else if (comesBack) {
        // This ends a read in which the server may be blocked. The visitor stays in the list and
        // is tried again until its guest is back in mFree.
        shutdown((*own)->mServed, SHUT_RDWR); // the server has not noticed yet that the old connection is dead
        return false;
    } else if (Clock::now() - visitor.since < kPatience)
        return false;
    else
        Answer(visitor.socket, kFull);
    return true;
}

// --- The servers ----------------------------------------------------------------------------------------------------

Door::Guest::Guest(S_Listener listener)
    : mDoor(OpenDoor<Door>(listener))
    , mName(MakeName())
{
    const std::scoped_lock guard(mDoor->mLock);
    mDoor->mGuests.push_back(this);
}

Door::Guest::~Guest()
{
    Leave();
    // Not before Leave, which locks the same mutex; that mutex cannot be locked twice by one
    // thread.
    const std::scoped_lock guard(mDoor->mLock);
    std::erase(mDoor->mGuests, this);
    for (int* const socket : {&mLine, &mClient, &mServed})
        Hang(*socket);
}

int Door::Guest::WaitForClient()
{
    std::unique_lock guard(mDoor->mLock);
    if (mbHasLeft)
        return -1;
    // Added at the end while Guide takes from the front, so the longest wait ends first. The bell
    // lets visitors that are already here try at once.
    mDoor->mFree.push_back(this);
    mDoor->Wake();
    mArrived.wait(guard, [this] { return mClient >= 0 || mbHasLeft; });
    return mbHasLeft ? -1 : mServed = std::exchange(mClient, -1);
}

std::string Door::Guest::GetName() const
{
    const std::scoped_lock guard(mDoor->mLock);
    return mName;
}

void Door::Guest::HangUp()
{
    const std::scoped_lock guard(mDoor->mLock);
    Hang(mServed);
}

void Door::Guest::Leave()
{
    const std::scoped_lock guard(mDoor->mLock);
    mbHasLeft = true;
    std::erase(mDoor->mFree, this);
    mArrived.notify_all();
    // Only a shutdown, since the server's thread may still be using the socket; HangUp or the
    // destructor closes it.
    if (mServed >= 0)
        shutdown(mServed, SHUT_RDWR);
}

void Door::Guest::CallClient()
{
    const std::scoped_lock guard(mDoor->mLock);
    mbCalls = true;
    // Call and line can come in either order: without a line, mbCalls stays set and TakeLine
    // answers the next one immediately.
    if (mLine >= 0)
        TakeLine(std::exchange(mLine, -1));
}

void Door::Guest::TakeLine(int socket)
{
    Hang(mLine);
    if (std::exchange(mbCalls, false))
        Answer(socket, "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 0\r\n\r\n");
    else
        mLine = socket;
}

} // namespace sample
