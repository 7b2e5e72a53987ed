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
    std::optional<int32_t> counter; // goes before them
    C_StringA prefix;               // goes before all, plain
    bool isHeartbeat = false;

    size_t GetSize() const { return records.size() + (counter ? sizeof *counter : 0); }
};

class I_Transport
{
public:
    virtual ~I_Transport() = default;

    virtual bool IsConnected() const = 0;
    // Carries package counters from protocol version 190 on.
    virtual bool HasCounters() const { return true; }
    virtual bool IsHttp() const { return false; }
    // A redirector knows the session, so a request that got lost does not end it.
    virtual bool HoldsSession() const { return false; }

    // For good: nobody will look for it again. Seen without reading what it sent.
    virtual bool HasPeerLeft() { return false; }

    // A local runtime that is gone does not come back.
    virtual bool CanReopen() const { return true; }
    // The same way again, after a break. Failures are told by the answer only.
    virtual bool Reopen() = 0;

    // Too large: somebody on the way takes no package of this size. The connection stands.
    enum class Sent { Yes, No, TooLarge };
    virtual Sent Send(const S_OutgoingPackage& package) = 0;

    // The next package of the server with its counter (-1: none). Empty when nothing usable came.
    struct S_Received
    {
        C_Buffer package;
        int32_t size = 0;
        int32_t counter = -1;
        int32_t bytesOnWire = 0;
        bool serverEnded = false; // a package of length 0
    };
    virtual S_Received Receive(bool withCounter) = 0;
};

} // namespace client
