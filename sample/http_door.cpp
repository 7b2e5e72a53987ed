/*
 * Lets several servers in one process share a listening port. One thread polls the sockets and
 * takes each request through Receive, Guide and HandOver into the queue of a Guest, whose own
 * thread fetches it with Read and replies with Answer. A connection belongs to either the door or
 * a guest, as isWithServer tells, and goes back to the door through Release. One mutex, mLock,
 * guards the guests, connections and invitations; the door's private methods expect it to be held
 * already, apart from Run and Wake.
 */
#include "sample/http_door.h"

#include <algorithm>
#include <cstring>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace sample {

namespace {

constexpr std::string_view kHeadEnd = "\r\n\r\n";

// A client asks for news every second, but not while it prints or waits for a slow database.
constexpr std::chrono::minutes kLongestSilence{2};

// The names of headers are the same in capitals. Returns nothing when there is no such header.
std::optional<std::string_view> FindHeader(std::string_view head, std::string_view name)
{
    while (true) {
        // Each pass goes behind the next line break, so the first one skips the request line.
        // Without a break the rest becomes empty, which ends the search; the head must have at
        // least two characters for the subtraction.
        head.remove_prefix(std::min(head.find("\r\n"), head.size() - 2) + 2);
        if (head.size() <= name.size())
            return {};
        if (strncasecmp(head.data(), name.data(), name.size()) != 0 || head[name.size()] != ':')
            continue;
        head.remove_prefix(name.size() + 1);
        head = head.substr(0, head.find("\r\n"));
        // A value of nothing but spaces gives an empty view, which differs from a missing header.
        return head.substr(std::min(head.find_first_not_of(' '), head.size()));
    }
}

// Extra headers must each end with a line break, because Content-Length is put right behind them.
// The length is sent even for an empty body, since the connection stays open and its end cannot
// mark the end of the answer.
std::string Page(std::string_view status, std::string_view body, std::string_view headers = {})
{
    std::string page = "HTTP/1.1 ";
    page.append(status).append("\r\n").append(headers);
    return page.append("Content-Length: " + std::to_string(body.size())).append(kHeadEnd).append(body);
}

} // namespace

// Guests keep pointers to connections, so these live in a std::list, where they do not move, and
// are not erased while isWithServer is set.
struct HttpDoor::S_Connection
{
    int socket;
    std::string bytes{};       // what has arrived of the next request
    size_t headSize = 0;       // 0: the head is still on its way
    size_t size = 0;           // of the whole request
    bool isWithServer = false; // a server answers the last request
};

// The thread is the last member, so Run starts when the lock, the sockets and the lists are ready.
// It has to stay last in the class.
HttpDoor::HttpDoor(S_Listener listener, S_RequestLimits limits)
    : mListener(listener)
    , mLimits(std::move(limits))
    , mSocket(OpenListener(mListener))
    , mBell(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
    , mThread([this] { Run(); })
{
}

HttpDoor::~HttpDoor()
{
    {
        const std::scoped_lock guard(mLock);
        mbEnds = true;
    }
    Wake();
    // The sockets are closed only after the thread has ended, as it may still be polling them.
    mThread.join();
    for (const S_Connection& connection : mConnections)
        close(connection.socket);
    close(mSocket);
    close(mBell);
}

void HttpDoor::Wake()
{
    // The counter stays readable until Run reads it, so a ring just before poll is not lost.
    // Several rings may be read as one.
    eventfd_write(mBell, 1);
}

void HttpDoor::Run()
{
    while (true) {
        std::vector<pollfd> waited{{mSocket, POLLIN, 0}, {mBell, POLLIN, 0}};
        {
            const std::scoped_lock guard(mLock);
            if (mbEnds)
                return;
            for (const S_Connection& connection : mConnections)
                if (!connection.isWithServer)
                    waited.push_back({connection.socket, POLLIN, 0});
        }
        // The lock is not held here, or guests could neither read nor release anything while the
        // door waits.
        poll(waited.data(), waited.size(), -1);
        eventfd_t rings;
        // The bell does not block, so this returns at once even when a socket has ended the wait.
        eventfd_read(mBell, &rings);
        const std::scoped_lock guard(mLock);
        if (waited[0].revents)
            if (const int socket = accept4(mSocket, nullptr, nullptr, SOCK_CLOEXEC); socket >= 0) {
                WatchConnection(socket);
                mConnections.push_back({socket});
            }
        // Connections are tried whether poll has named them or not; one without data merely
        // reports EAGAIN and is kept.
        std::erase_if(mConnections, [this](S_Connection& connection) {
            if (connection.isWithServer || Receive(connection))
                return false;
            close(connection.socket);
            return true;
        });
    }
}

// Returns false when the connection has ended.
bool HttpDoor::Receive(S_Connection& connection)
{
    char piece[256 * 1024];
    const ssize_t arrived = recv(connection.socket, piece, sizeof piece, MSG_DONTWAIT);
    // Zero means that the other side has closed. Only "nothing there yet" and an interrupted call
    // keep the connection.
    if (arrived <= 0)
        return arrived < 0 && (errno == EAGAIN || errno == EINTR);
    std::string& bytes = connection.bytes;
    bytes.append(piece, static_cast<size_t>(arrived));
    if (connection.headSize == 0) {
        const size_t end = bytes.find(kHeadEnd);
        if (end == bytes.npos)
            return true;
        connection.headSize = end + kHeadEnd.size();
        const std::string_view head(bytes.data(), connection.headSize);
        const std::string length(FindHeader(head, "Content-Length").value_or("0"));
        // A head of 200 bytes with "Content-Length: 50" makes 250. Without that header the request
        // ends with its head.
        connection.size = connection.headSize + std::strtoul(length.c_str(), nullptr, 10);
        // Such a client may hold back the body until it is told to go on.
        if (FindHeader(head, "Expect"))
            SendAll(connection.socket, "HTTP/1.1 100 Continue\r\n\r\n");
    }
    if (bytes.size() < connection.size)
        return true;
    std::string body = bytes.substr(connection.headSize, connection.size - connection.headSize);
    const std::string head = bytes.substr(0, connection.headSize);
    // Bytes behind this request belong to the next one and stay. Head and body are copied before,
    // since erasing moves the rest to the front.
    bytes.erase(0, connection.size);
    connection.headSize = 0;
    Guide(connection, head, std::move(body));
    return true;
}

// The address of a client's first request names no session. The answer gives it one, which it names from then on.
void HttpDoor::Guide(S_Connection& connection, std::string_view head, std::string body)
{
    constexpr std::string_view kSession = "?CSID=";
    // This still contains the method: from "POST /x?CSID=srv/ab HTTP/1.1" it takes "POST
    // /x?CSID=srv/ab", and the session is then "srv/ab".
    const std::string_view address = head.substr(0, head.find(" HTTP/"));
    const size_t session = address.find(kSession);
    const std::string login = "Basic " + mLimits.login;
    // The login is compared as it stands, so it must already be in the encoded form that the
    // header uses. An empty one turns the check off.
    if (!mLimits.login.empty() && FindHeader(head, "Authorization") != login)
        SendAll(connection.socket,
                Page("401 Unauthorized", "<b>Who?</b>\r\n", "WWW-Authenticate: Basic realm=\"app\"\r\n"));
    else if (body.size() > mLimits.largestBody)
        SendAll(connection.socket, Page("413 Request Entity Too Large", "<b>Too large</b>\n"));
    else if (!address.starts_with("POST"))
        SendAll(connection.socket, Page("404 Not Found", "Only the client speaks with this server.\n"));
    else if (session == address.npos)
        SendAll(connection.socket, Invite());
    else
        HandOver(connection, std::string(address.substr(session + kSession.size())), std::move(body));
}

void HttpDoor::HandOver(S_Connection& connection, const std::string& session, std::string body)
{
    // Free servers have an empty session, so an empty one in the address must not count as a
    // match.
    const auto known = std::ranges::find(mGuests, session, &Guest::mSession);
    Guest* server = known == mGuests.end() || session.empty() ? nullptr : *known;
    // An invitation is used up by its first request, whether or not a server is found for it.
    const bool isFirst = !server && mInvited.erase(session) > 0;
    if (isFirst)
        server = ChooseServer(session, body);
    if (server) {
        connection.isWithServer = true;
        server->mHeard = Clock::now();
        server->mRequests.push_back({&connection, std::move(body)});
        server->mArrived.notify_all();
    } else if (isFirst && body.starts_with("RCNT"))
        SendAll(connection.socket, Page("200 OK", kSessionEnded));
    else
        SendAll(connection.socket, Page("404 Not Found", {})); // the client must ask for a session again
}

std::string HttpDoor::Invite()
{
    // Who comes may also be a client that was silent for a moment, since its connection broke.
    static constexpr std::chrono::seconds kUsualSilence{3};
    // A server whose client has been silent for 4 seconds does not count as busy, so the newcomer
    // is invited and may turn out to be that client. Without any servers all_of is true, and the
    // answer is 503.
    const auto isBusy = [](const Guest* server) {
        return !server->IsFree() && Clock::now() - server->mHeard < kUsualSilence;
    };
    if (std::ranges::all_of(mGuests, isBusy))
        return Page("503 All servers are busy with other users. Try again later.", {});
    static constexpr std::chrono::minutes kLongestWay{1};
    std::erase_if(mInvited, [](const auto& one) { return one.second < Clock::now() - kLongestWay; });
    const std::string session = "srv/" + MakeName();
    mInvited[session] = Clock::now();
    return Page("200 OK", "/" + session + "\r\n", "X-Sock-Ver: 8\r\n");
}

// A body that starts with RCNT gets the server whose name it contains, even if that one is not
// free. Any other gets the free server with the oldest mHeard; one that was never used comes
// first.
HttpDoor::Guest* HttpDoor::ChooseServer(const std::string& session, std::string_view body)
{
    Guest* server = nullptr;
    if (body.starts_with("RCNT")) {
        const auto own =
            std::ranges::find_if(mGuests, [body](const Guest* one) { return body.find(one->mName) != body.npos; });
        server = own == mGuests.end() ? nullptr : *own;
    } else if (const auto longest = std::ranges::min_element(mGuests, {}, &Guest::GetOrder);
               longest != mGuests.end() && (*longest)->IsFree()) {
        server = *longest;
        // The new name keeps the previous client from finding this server again.
        server->mName = MakeName();
    }
    if (server)
        server->mSession = session;
    return server;
}

void HttpDoor::Release(S_Connection& connection)
{
    connection.isWithServer = false;
    // The running poll was started without this connection, so it must be woken to watch it again.
    Wake();
}

// --- The servers ----------------------------------------------------------------------------------------------------

HttpDoor::Guest::Guest(S_Listener listener, const S_RequestLimits& limits)
    : mDoor(OpenDoor<HttpDoor>(listener, limits))
    , mName(MakeName())
{
    // The guest is entered last, as the door's thread may choose it as soon as the lock is free.
    const std::scoped_lock guard(mDoor->mLock);
    mDoor->mGuests.push_back(this);
}

HttpDoor::Guest::~Guest()
{
    // Leave comes first: HangUp clears the session, and without mbHasLeft the door could then take
    // this server for a free one.
    Leave();
    HangUp();
    const std::scoped_lock guard(mDoor->mLock);
    std::erase(mDoor->mGuests, this);
}

bool HttpDoor::Guest::WaitForClient()
{
    std::unique_lock guard(mDoor->mLock);
    mArrived.wait(guard, [this] { return !mRequests.empty() || mbHasLeft; });
    return !mbHasLeft;
}

std::optional<std::string> HttpDoor::Guest::Read()
{
    std::unique_lock guard(mDoor->mLock);
    // Asking for the next request ends the last one. Its connection must go back before the wait,
    // as the client may send its next request over it.
    if (mAsked)
        mDoor->Release(*std::exchange(mAsked, nullptr));
    mArrived.wait_for(guard, kLongestSilence, [this] { return !mRequests.empty() || mbHasLeft; });
    if (mRequests.empty() || mbHasLeft)
        return {};
    S_Request request = std::move(mRequests.front());
    mRequests.pop_front();
    mAsked = request.connection;
    return std::move(request.body);
}

// The door leaves the connection alone until the next call of Read.
bool HttpDoor::Guest::Answer(std::string_view package, size_t limit)
{
    // The limit counts the head too: with 10 only "HTTP/1.1 2" goes out. No lock is taken, so a
    // slow client does not hold up the door. The result is false when no request waits for an
    // answer.
    return mAsked && SendAll(mAsked->socket, std::string_view(Page("200 OK", package)).substr(0, limit));
}

void HttpDoor::Guest::HangUp()
{
    const std::scoped_lock guard(mDoor->mLock);
    mSession.clear();
    mHeard = Clock::now();
    // The request being answered joins the queue, so that one loop ends all connections.
    if (mAsked)
        mRequests.push_back({std::exchange(mAsked, nullptr), {}});
    for (const S_Request& request : mRequests) {
        // Closing the socket here would leave its number in the door's list, where it could soon
        // mean another connection. After the shutdown, Receive sees the end and the door closes
        // it.
        shutdown(request.connection->socket, SHUT_RDWR); // the door closes it
        mDoor->Release(*request.connection);
    }
    mRequests.clear();
}

void HttpDoor::Guest::Leave()
{
    const std::scoped_lock guard(mDoor->mLock);
    mbHasLeft = true;
    mArrived.notify_all();
}

std::string HttpDoor::Guest::GetName() const
{
    // ChooseServer changes the name on the door's thread, so a copy is made under the lock.
    const std::scoped_lock guard(mDoor->mLock);
    return mName;
}

} // namespace sample
