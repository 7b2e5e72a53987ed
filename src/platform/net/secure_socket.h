// A connection for protocols in which one side speaks and waits for the other. It begins in plain text and can go on
// encrypted.
#pragma once

#include "platform/net/socket_events.h"

#include <memory>
#include <string>

struct ssl_st;

namespace platform {

class SecureSocket
{
public:
    SecureSocket() = default;
    ~SecureSocket();
    SecureSocket(const SecureSocket&) = delete;
    SecureSocket& operator=(const SecureSocket&) = delete;

    // These fail with the last error set: 10060 when the other side has been silent for that long.
    bool Connect(const std::string& host, uint16_t port, DWORD milliseconds);
    // Goes on only with a server that proves to be this host: 12045 for a certificate that this machine does not trust
    // or that names another one. The reason is in words.
    bool Encrypt(const std::string& host, DWORD milliseconds, std::string& reason);
    bool Send(std::span<const uint8_t> bytes, DWORD milliseconds);
    int Receive(std::span<uint8_t> bytes, DWORD milliseconds); // 0: the other side has closed; -1: failed

private:
    bool Wait(short events, DWORD milliseconds) const;
    // Repeats what encryption cannot do at once. Answers what it did, or -1.
    template <class Action> int RunEncrypted(DWORD milliseconds, Action action);

    SOCKET mSocket = INVALID_SOCKET;
    std::unique_ptr<ssl_st, void (*)(ssl_st*)> mEncryption{nullptr, nullptr};
};

} // namespace platform
