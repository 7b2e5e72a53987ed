#include "platform/net/secure_socket.h"

#include <arpa/inet.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <poll.h>

namespace platform {

SecureSocket::~SecureSocket()
{
    if (mEncryption)
        SSL_shutdown(mEncryption.get());
    mEncryption.reset();
    if (mSocket != INVALID_SOCKET)
        CloseSocket(mSocket);
}

bool SecureSocket::Wait(short events, DWORD milliseconds) const
{
    pollfd entry{mSocket, events, 0};
    const int ready = poll(&entry, 1, static_cast<int>(milliseconds));
    if (ready == 0)
        SetLastError(WSAETIMEDOUT);
    return ready > 0;
}

bool SecureSocket::Connect(const std::string& host, uint16_t port, DWORD milliseconds)
{
    mSocket = ConnectSocket(host, port);
    if (mSocket == INVALID_SOCKET || !Wait(POLLOUT, milliseconds))
        return false;
    const SocketEvents result = WaitSocket(mSocket, FD_CONNECT, 0);
    if (result.connectError)
        SetLastError(result.connectError);
    return !result.connectError;
}

template <class Action> int SecureSocket::RunEncrypted(DWORD milliseconds, Action action)
{
    while (true) {
        ERR_clear_error();
        const int result = action(mEncryption.get());
        if (result > 0)
            return result;
        const int reason = SSL_get_error(mEncryption.get(), result);
        if (reason == SSL_ERROR_ZERO_RETURN)
            return 0;
        if (reason != SSL_ERROR_WANT_READ && reason != SSL_ERROR_WANT_WRITE) {
            SetLastError(WSAECONNRESET);
            return -1;
        }
        if (!Wait(reason == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT, milliseconds))
            return -1;
    }
}

bool SecureSocket::Encrypt(const std::string& host, DWORD milliseconds, std::string& reason)
{
    const std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> context(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
    SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
    SSL_CTX_set_default_verify_paths(context.get());
    SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
    mEncryption = {SSL_new(context.get()), SSL_free};
    SSL* const encryption = mEncryption.get();
    in_addr address;
    if (inet_pton(AF_INET, host.c_str(), &address) == 1) {
        X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(encryption), host.c_str());
    } else {
        SSL_set1_host(encryption, host.c_str());
        SSL_set_tlsext_host_name(encryption, host.c_str());
    }
    SSL_set_fd(encryption, mSocket);
    if (RunEncrypted(milliseconds, SSL_connect) > 0)
        return true;
    if (const long verdict = SSL_get_verify_result(encryption); verdict != X509_V_OK) {
        SetLastError(ERROR_INTERNET_INVALID_CA);
        reason = X509_verify_cert_error_string(verdict);
    }
    return false;
}

bool SecureSocket::Send(std::span<const uint8_t> bytes, DWORD milliseconds)
{
    while (!bytes.empty()) {
        int sent = 0;
        if (mEncryption) {
            sent = RunEncrypted(milliseconds, [bytes](SSL* encryption) {
                return SSL_write(encryption, bytes.data(), static_cast<int>(std::min<size_t>(bytes.size(), 1 << 20)));
            });
            if (sent <= 0)
                return false;
        } else {
            sent = SendSocket(mSocket, bytes);
            if (sent < 0 && (GetLastError() != WSAEWOULDBLOCK || !Wait(POLLOUT, milliseconds)))
                return false;
        }
        bytes = bytes.subspan(static_cast<size_t>(std::max(sent, 0)));
    }
    return true;
}

int SecureSocket::Receive(std::span<uint8_t> bytes, DWORD milliseconds)
{
    if (mEncryption)
        return RunEncrypted(milliseconds, [bytes](SSL* encryption) {
            return SSL_read(encryption, bytes.data(), static_cast<int>(bytes.size()));
        });
    return Wait(POLLIN, milliseconds) ? ReceiveSocket(mSocket, bytes) : -1;
}

} // namespace platform
