// Plays a mail server: it has a prepared reply for each command of the client, and records all that it receives.
#pragma once

#include "tests/services/test_identity.h"

#include "platform/net/socket_events.h"

#include <chrono>
#include <memory>
#include <openssl/ssl.h>
#include <poll.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <vector>

namespace client {

// The first reply is the greeting. "|" splits a reply into parts that arrive one after the other. After the reply "220
// TLS" everything is encrypted, with a certificate for "localhost" that is only valid for clients that know its file.
class MailServer
{
public:
    explicit MailServer(std::vector<std::string> replies)
        : mListener(platform::ListenSocket(0))
        , mThread([this, replies = std::move(replies)] { Run(replies); })
    {
    }
    ~MailServer() { Finish(); }

    uint16_t GetPort() const { return platform::SocketPort(mListener); }

    // All that the client sent. Waits until the client has disconnected.
    const std::string& GetHeard()
    {
        Finish();
        return mHeard;
    }

private:
    void Finish()
    {
        if (!mThread.joinable())
            return;
        mThread.join();
        platform::CloseSocket(mListener);
    }

    void Run(const std::vector<std::string>& replies)
    {
        constexpr int kPatience = 10000;
        pollfd entry{mListener, POLLIN, 0};
        if (poll(&entry, 1, kPatience) <= 0)
            return;
        mSocket = platform::AcceptSocket(mListener);
        for (const std::string& reply : replies) {
            if (&reply != &replies.front() && !Hear())
                break;
            Say(reply + "\r\n");
            mbMailFollows = reply.starts_with("354");
            if (reply == "220 TLS" && !Encrypt())
                break;
        }
        if (mEncryption)
            SSL_free(mEncryption);
        platform::CloseSocket(mSocket);
    }

    bool Encrypt()
    {
        const std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
        SSL_CTX_use_certificate(context.get(), S_TestIdentity::OfServers().certificate.get());
        SSL_CTX_use_PrivateKey(context.get(), S_TestIdentity::OfServers().key.get());
        mEncryption = SSL_new(context.get());
        SSL_set_fd(mEncryption, mSocket);
        while (SSL_accept(mEncryption) != 1) {
            if (SSL_get_error(mEncryption, -1) != SSL_ERROR_WANT_READ || !WaitForData())
                return false;
        }
        mHeard += "(encrypted)\r\n";
        return true;
    }

    bool WaitForData()
    {
        pollfd entry{mSocket, POLLIN, 0};
        return poll(&entry, 1, 10000) > 0;
    }

    // Reads one line, or a whole mail.
    bool Hear()
    {
        const std::string end = mbMailFollows ? "\r\n.\r\n" : "\r\n";
        const size_t start = mHeard.size();
        while (mHeard.find(end, start) == mHeard.npos) {
            char bytes[4096];
            const int count = mEncryption ? SSL_read(mEncryption, bytes, sizeof bytes)
                                          : static_cast<int>(recv(mSocket, bytes, sizeof bytes, 0));
            if (count > 0)
                mHeard.append(bytes, static_cast<size_t>(count));
            else if (count == 0 || !WaitForData())
                return false;
        }
        return true;
    }

    void Say(std::string_view text)
    {
        while (!text.empty()) {
            const std::string_view part = text.substr(0, text.find('|'));
            if (mEncryption)
                SSL_write(mEncryption, part.data(), static_cast<int>(part.size()));
            else
                send(mSocket, part.data(), part.size(), 0);
            text.remove_prefix(std::min(text.size(), part.size() + 1));
            if (!text.empty())
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
    }

    const platform::SOCKET mListener;
    platform::SOCKET mSocket = platform::INVALID_SOCKET;
    SSL* mEncryption = nullptr;
    bool mbMailFollows = false;
    std::string mHeard;
    std::thread mThread;
};

} // namespace client
