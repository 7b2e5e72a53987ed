// Plays a web server, with HTTP or HTTPS: a function returns the answer to each request.
#pragma once

#include "tests/services/test_identity.h"

#include "platform/net/socket_events.h"

#include <atomic>
#include <functional>
#include <mutex>
#include <openssl/ssl.h>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <vector>

namespace client {

class WebServer
{
public:
    // Gets a request with its body, and returns the answer. The connection ends after an answer with "Connection:
    // close". After an empty answer, the client keeps waiting.
    using Serve = std::function<std::string(const std::string& request)>;
    enum class Kind { Plain, Secure };

    explicit WebServer(Serve serve, Kind kind = Kind::Plain)
        : mServe(std::move(serve))
        , mKind(kind)
        , mListener(platform::ListenSocket(0))
        , mThread([this] { Accept(); })
    {
    }
    ~WebServer()
    {
        mbStops = true;
        mThread.join();
        platform::CloseSocket(mListener);
    }
    // The address of a path on this server, with the given name for this machine.
    std::string Url(const std::string& path, const std::string& host = "localhost") const
    {
        return (mKind == Kind::Plain ? "http://" : "https://") + Place(host) + path;
    }
    std::string Place(const std::string& host = "localhost") const
    {
        return host + ":" + std::to_string(platform::SocketPort(mListener));
    }

    // All requests so far, one after the other.
    std::string GetHeard()
    {
        const std::scoped_lock guard(mLock);
        return mHeard;
    }
    int CountConnections() const { return mConnections; }

    static std::string Answer(const std::string& status, const std::string& body, const std::string& headers = {})
    {
        return "HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
               body;
    }

private:
    static constexpr int kStep = 20; // milliseconds

    struct S_Connection
    {
        platform::SOCKET socket;
        SSL* encryption;

        int Read(char* bytes, int size) const
        {
            return encryption ? SSL_read(encryption, bytes, size)
                              : static_cast<int>(recv(socket, bytes, static_cast<size_t>(size), 0));
        }
        int Write(const char* bytes, int size) const
        {
            return encryption ? SSL_write(encryption, bytes, size)
                              : static_cast<int>(send(socket, bytes, static_cast<size_t>(size), MSG_NOSIGNAL));
        }
    };

    void Accept()
    {
        std::vector<std::thread> threads;
        while (!mbStops) {
            pollfd entry{mListener, POLLIN, 0};
            if (poll(&entry, 1, kStep) > 0)
                threads.emplace_back([this, socket = platform::AcceptSocket(mListener)] { Talk(socket); });
        }
        for (std::thread& thread : threads)
            thread.join();
    }

    bool WaitFor(platform::SOCKET socket, short event)
    {
        pollfd entry{socket, event, 0};
        while (!mbStops)
            if (poll(&entry, 1, kStep) > 0)
                return true;
        return false;
    }

    void Talk(platform::SOCKET socket)
    {
        ++mConnections;
        S_Connection connection{socket, nullptr};
        SSL_CTX* context = nullptr;
        bool isOpen = true;
        if (mKind == Kind::Secure) {
            context = SSL_CTX_new(TLS_server_method());
            SSL_CTX_use_certificate(context, S_TestIdentity::OfServers().certificate.get());
            SSL_CTX_use_PrivateKey(context, S_TestIdentity::OfServers().key.get());
            // Clients may send a certificate. The request then contains the name in it.
            SSL_CTX_set_verify(context, SSL_VERIFY_PEER, [](int, X509_STORE_CTX*) { return 1; });
            connection.encryption = SSL_new(context);
            SSL_set_fd(connection.encryption, socket);
            int result;
            while ((result = SSL_accept(connection.encryption)) != 1 && isOpen)
                isOpen = SSL_get_error(connection.encryption, result) == SSL_ERROR_WANT_READ && WaitFor(socket, POLLIN);
        }
        std::string unread;
        while (isOpen && ServeOne(connection, unread)) {
        }
        SSL_free(connection.encryption);
        SSL_CTX_free(context);
        platform::CloseSocket(socket);
    }

    bool ServeOne(const S_Connection& connection, std::string& unread)
    {
        size_t wanted = std::string::npos;
        while (unread.size() < wanted) {
            char bytes[16384];
            const int count = connection.Read(bytes, sizeof bytes);
            if (count == 0 || (count < 0 && !WaitFor(connection.socket, POLLIN)))
                return false;
            unread.append(bytes, static_cast<size_t>(std::max(count, 0)));
            const size_t head = unread.find("\r\n\r\n");
            if (head == std::string::npos)
                continue;
            const size_t length = unread.find("Content-Length: ");
            wanted = head + 4 + (length < head ? std::stoul(unread.substr(length + 16)) : 0);
        }
        std::string request = unread.substr(0, wanted);
        unread.erase(0, wanted);
        if (connection.encryption)
            if (X509* const certificate = SSL_get1_peer_certificate(connection.encryption)) {
                char name[100];
                X509_NAME_get_text_by_NID(X509_get_subject_name(certificate), NID_commonName, name, sizeof name);
                request = std::string("(from ") + name + ") " + request;
                X509_free(certificate);
            }
        {
            const std::scoped_lock guard(mLock);
            mHeard += request;
        }
        const std::string answer = mServe(request);
        for (size_t at = 0; at < answer.size();) {
            const int count = connection.Write(answer.data() + at, static_cast<int>(answer.size() - at));
            if (count > 0)
                at += static_cast<size_t>(count);
            else if (!WaitFor(connection.socket, POLLOUT))
                return false;
        }
        return answer.find("Connection: close") == answer.npos;
    }

    const Serve mServe;
    const Kind mKind;
    const platform::SOCKET mListener;
    std::atomic<bool> mbStops{false};
    std::atomic<int> mConnections{0};
    std::mutex mLock;
    std::string mHeard;
    std::thread mThread;
};

} // namespace client
