// The server's end of each way by which packages travel.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

namespace sample {

enum class Road { Socket, Http, Memory };

// One package of the client: what stood plain before it, and its bytes, encrypted or not.
struct S_Incoming
{
    std::string prefix;
    std::vector<uint8_t> bytes;
};

// One package for the client.
struct S_Outgoing
{
    uint8_t flag = 0;
    std::vector<uint8_t> bytes;
    int32_t unpackedSize = 0; // of packed ones
};

class Wire
{
public:
    virtual ~Wire() = default;

    // Waits for a client. False when the wire was closed.
    virtual bool Accept() = 0;
    // False when the client is gone.
    virtual bool Read(S_Incoming& package) = 0;
    // A limit sends only so many bytes of it.
    virtual bool Write(const S_Outgoing& package, size_t limit = SIZE_MAX) = 0;
    virtual void HangUp() = 0;
    virtual void Close() = 0; // from any thread: ends every wait

    virtual std::string GetStartText() const = 0; // with which a client finds it
};

struct S_Door
{
    uint16_t port = 0;
    bool isPublic = false; // or for this machine only
};

// What stands before a server over HTTP.
struct S_Gate
{
    std::string login{};           // as browsers send it; wanted from everybody when it is given
    size_t largestBody = SIZE_MAX; // larger requests are refused
};

// Port 0 is any that is free; one that another program has is an error.
std::unique_ptr<Wire> MakeWire(Road road, S_Door door = {}, S_Gate gate = {});

} // namespace sample
