// One way to the server: a socket, HTTP through a redirector, or memory shared with a runtime on this machine.
#pragma once

#include "base/records/buffer.h"

#include <memory>
#include <optional>
#include <span>

namespace client {

struct S_OutgoingPackage
{
    std::span<const uint8_t> records;
    std::optional<int32_t> counter; // sent before the records
    C_StringA prefix;               // sent first, not encrypted
    bool isHeartbeat = false;

    size_t GetSize() const { return records.size() + (counter ? sizeof *counter : 0); }
};

class I_Transport
{
public:
    virtual ~I_Transport() = default;

    virtual bool IsConnected() const = 0;
    // Packages carry counters from protocol version 190 on.
    virtual bool HasCounters() const { return true; }
    virtual bool IsHttp() const { return false; }
    // True when a redirector knows the session, so that a lost request does not end it.
    virtual bool HoldsSession() const { return false; }

    // True when the peer closed the connection and no reconnect will follow. Found out without reading
    // what it sent before.
    virtual bool HasPeerLeft() { return false; }

    // False for a local runtime, which can't be started again.
    virtual bool CanReopen() const { return true; }
    // Opens the same connection again after a break. Shows no errors to the user.
    virtual bool Reopen() = 0;

    // TooLarge: the server or a proxy takes no package of this size. The connection still stands.
    enum class Sent { Yes, No, TooLarge };
    virtual Sent Send(const S_OutgoingPackage& package) = 0;

    // The server's next package with its counter (-1: none). Empty when no usable package came.
    struct S_Received
    {
        C_Buffer package;
        int32_t size = 0;
        int32_t counter = -1;
        int32_t bytesOnWire = 0;  // more than 0 also when something came that is no package
        bool serverEnded = false; // the server sent a package of length 0
    };
    virtual S_Received Receive(bool withCounter) = 0;
};

} // namespace client
