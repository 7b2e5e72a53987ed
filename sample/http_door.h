// The port of a server program that speaks HTTP. The web server in front of it keeps its connections open, and sends
// the requests of any client over any of them. So the door reads all connections, and hands each request to the server
// that has this client.
#pragma once

#include "sample/wire.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <list>
#include <map>
#include <optional>
#include <string_view>
#include <thread>

namespace sample {

class HttpDoor
{
    using Clock = std::chrono::steady_clock;
    struct S_Connection;

public:
    // A server at this door.
    class Guest
    {
    public:
        Guest(S_Listener listener, const S_RequestLimits& limits);
        ~Guest();
        Guest(const Guest&) = delete;
        Guest& operator=(const Guest&) = delete;

        bool WaitForClient(); // returns false after Leave
        // Returns the body of the client's next request, or nothing when the client has gone.
        std::optional<std::string> Read();
        bool Answer(std::string_view package, size_t limit); // with a limit, only that many bytes are sent
        void HangUp();                                       // the client must ask the door again
        void Leave();                                        // can be called from any thread
        std::string GetName() const;
        uint16_t GetPort() const { return mDoor->GetPort(); }

    private:
        friend HttpDoor;
        struct S_Request
        {
            S_Connection* connection;
            std::string body;
        };

        bool IsFree() const { return mSession.empty() && !mbHasLeft; }
        // The server that is free for the longest time comes first.
        std::pair<bool, Clock::time_point> GetOrder() const { return {!IsFree(), mHeard}; }

        const std::shared_ptr<HttpDoor> mDoor;
        std::string mName;          // by which a client finds its server again; each client gets a new one
        std::string mSession;       // in the address of the client's requests; empty: the server is free
        Clock::time_point mHeard{}; // when a client has last asked, or has left
        std::condition_variable mArrived;
        std::deque<S_Request> mRequests;
        S_Connection* mAsked = nullptr; // waits for an answer
        bool mbHasLeft = false;
    };

    HttpDoor(S_Listener listener, S_RequestLimits limits);
    ~HttpDoor();
    HttpDoor(const HttpDoor&) = delete;
    HttpDoor& operator=(const HttpDoor&) = delete;
    uint16_t GetPort() const { return mListener.port; }

private:
    void Run();
    bool Receive(S_Connection& connection);
    void Guide(S_Connection& connection, std::string_view head, std::string body);
    void HandOver(S_Connection& connection, const std::string& session, std::string body);
    Guest* ChooseServer(const std::string& session, std::string_view body);
    std::string Invite();
    void Release(S_Connection& connection);
    void Wake();

    S_Listener mListener;
    const S_RequestLimits mLimits;
    const int mSocket;
    const int mBell; // wakes the thread
    std::mutex mLock;
    std::list<S_Connection> mConnections;
    std::vector<Guest*> mGuests;
    std::map<std::string, Clock::time_point> mInvited; // the sessions of clients that have said nothing yet
    bool mbEnds = false;
    std::thread mThread;
};

} // namespace sample
