// The TCP connection to the server, and the listening end for a local runtime that connects back. Every wait runs in
// steps of 100 ms, and after each one without an event the listener is asked whether to go on, so that the caller can
// keep the user interface alive or give up.
#pragma once

#include "base/text/strings.h"

#include "platform/net/socket_events.h"

#include <memory>
#include <span>
#include <vector>

namespace client {

class I_EventSocketListener
{
public:
    virtual ~I_EventSocketListener() = default;

    // The kind of event that is awaited: FD_READ, FD_WRITE, FD_ACCEPT or FD_CONNECT.
    virtual bool ContinueWaiting(long /*eventKind*/, uint32_t /*elapsedMilliseconds*/) { return true; }
    virtual void OnListenPort(uint16_t /*port*/) {}
    virtual void OnAccept(class C_EventSocket& /*listening*/) {}
    virtual void OnClose(uint32_t /*error*/) {} // 0 for an orderly end
};

class C_EventSocket
{
public:
    explicit C_EventSocket(I_EventSocketListener& listener)
        : mListener(listener)
    {
    }
    ~C_EventSocket();
    C_EventSocket(const C_EventSocket&) = delete;
    C_EventSocket& operator=(const C_EventSocket&) = delete;

    bool Connect(const C_StringU& host, int32_t port);
    // Waits for one connection from a process of the same user on this machine. OnListenPort is told the port, OnAccept
    // takes the connection.
    bool ListenLocal();
    // Replaces the listening socket by the connection that waits there.
    bool Accept();
    // Takes over the connection of `other`, which is closed afterwards.
    void TakeConnection(C_EventSocket& other);

    bool IsConnected() const { return mbConnected; }
    // Looks for the end of the connection without reading; data that came before can still be received.
    bool HasPeerClosed();
    bool Send(std::span<const uint8_t> bytes);
    // Fills all of `bytes`. Returns false when the connection ends or the listener gives up before.
    bool Receive(std::span<uint8_t> bytes);
    void Close();

private:
    std::vector<std::string> FindHost(const std::string& name);
    enum class Attempt : uint8_t { Connected, Failed, GivenUp };
    Attempt WaitForConnection(uint32_t start, uint32_t patience);
    size_t ReadArrived(std::span<uint8_t> bytes);
    void ReportClose(uint32_t error);

    I_EventSocketListener& mListener;
    SOCKET mSocket = INVALID_SOCKET;
    bool mbConnected = false;
    bool mbPeerClosed = false; // reported only when the data that came with it is used up
    uint32_t mCloseError = 0;

    // What came together with the bytes that were asked for.
    std::vector<uint8_t> mArrived;
    std::span<const uint8_t> mUnread;
};

} // namespace client
