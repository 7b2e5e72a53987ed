// The server's side of the connections over which packages travel.
#pragma once

#include "sample/listener.h"

#include <atomic>
#include <span>
#include <vector>

namespace sample {

enum class Transport { Socket, Http, Memory };

// A package from the client: the plain text lines before it, and its bytes, which may be encrypted.
struct S_Incoming
{
    std::string prefix;
    std::vector<uint8_t> bytes;
};

// A package to the client.
struct S_Outgoing
{
    uint8_t flag = 0;
    std::vector<uint8_t> bytes;
    int32_t unpackedSize = 0; // only for packed ones
};

class Wire
{
public:
    virtual ~Wire() = default;

    // Waits for a client. Returns false when the wire was closed.
    virtual bool Accept() = 0;
    // Returns false when the connection has ended.
    virtual bool Read(S_Incoming& package) = 0;
    // With a limit, only that many bytes are sent.
    virtual bool Write(const S_Outgoing& package, size_t limit = SIZE_MAX) = 0;
    virtual void HangUp() = 0;
    virtual void Close() = 0; // can be called from any thread; ends all waiting calls
    // False: a client that closes does not end the connection.
    virtual bool HearsTheEnd() const { return true; }

    virtual std::string GetStartText() const = 0;             // the arguments with which a client finds the server
    virtual std::string GetName() const { return "session"; } // by which the client finds its server again

    // The address at which the client waits for calls; empty if this transport has none. A called client sends its next
    // package at once.
    virtual std::string GetCallAddress() const { return {}; }
    virtual void CallClient() {}
};

// Checks that an HTTP server makes before it accepts a request.
struct S_RequestLimits
{
    std::string login{};           // if set, every request must have it: Base64 of "user:password"
    size_t largestBody = SIZE_MAX; // larger requests are refused
};

// Port 0 means any free port. Throws when another program uses the port.
std::unique_ptr<Wire> MakeWire(Transport transport, S_Listener listener = {}, const S_RequestLimits& limits = {});

} // namespace sample
