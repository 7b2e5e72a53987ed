// The port of a server program. Servers of one program can share it; then each has a client of its own. The door hands
// each connection to whom it belongs: a new client to the server that is free for the longest time, a client that comes
// back to its own server, and the line on which a client waits for calls to the server that calls it.
#pragma once

#include "sample/listener.h"

#include <chrono>
#include <condition_variable>
#include <thread>
#include <vector>

namespace sample {

class Door
{
public:
    // A server at this door.
    class Guest
    {
    public:
        explicit Guest(S_Listener listener);
        ~Guest();
        Guest(const Guest&) = delete;
        Guest& operator=(const Guest&) = delete;

        int WaitForClient(); // returns its socket, or -1 after Leave
        void HangUp();       // closes that socket
        void Leave();        // can be called from any thread; ends the connection, too
        void CallClient();   // the client sends its next package at once
        std::string GetName() const;
        uint16_t GetPort() const { return mDoor->GetPort(); }

    private:
        friend Door;
        void TakeLine(int socket);

        const std::shared_ptr<Door> mDoor;
        std::string mName; // by which a client finds its server again; each client gets a new one
        std::condition_variable mArrived;
        int mClient = -1;     // has arrived, but was not taken yet
        int mServed = -1;     // the client of this server
        int mLine = -1;       // waits for a call
        bool mbCalls = false; // the client is called as soon as its line stands
        bool mbHasLeft = false;
    };

    explicit Door(S_Listener listener);
    ~Door();
    Door(const Door&) = delete;
    Door& operator=(const Door&) = delete;
    uint16_t GetPort() const { return mListener.port; }

private:
    struct S_Visitor
    {
        int socket;
        std::chrono::steady_clock::time_point since;
        bool hasSpoken = false;
    };

    void Run();
    bool Guide(S_Visitor& visitor);
    void Wake();

    S_Listener mListener;
    const int mSocket;
    const int mBell; // wakes the thread
    std::mutex mLock;
    std::vector<Guest*> mGuests;
    std::vector<Guest*> mFree; // those that wait for a client
    bool mbEnds = false;
    std::thread mThread;
};

} // namespace sample
