/*
 * Opens a TCP connection, can turn it into a TLS one, and offers calls with a timeout over a
 * non-blocking socket. Connect comes first; Encrypt may follow later, and from then on mEncryption
 * makes Send and Receive go through TLS. What cannot go on at once waits in Wait and is then tried
 * again. The timeout starts anew with each such wait, so it limits silence and not the whole call.
 */
#include "platform/net/secure_socket.h"

#include "platform/net/tls_library.h"

#include <arpa/inet.h>
#include <poll.h>

namespace platform {

SecureSocket::~SecureSocket()
{
    // The farewell of TLS still needs the socket, so the descriptor is closed last.
    if (mEncryption)
        TlsLibrary::Get().shutdown(mEncryption.get());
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
    const std::vector<std::string> addresses = FindHostAddresses(host);
    for (const std::string& address : addresses) {
        if (mSocket != INVALID_SOCKET)
            CloseSocket(mSocket);
        mSocket = ConnectSocket(address, port);
        // The addresses share the time: 10000 ms for four of them give each 2500 ms.
        if (mSocket == INVALID_SOCKET || !Wait(POLLOUT, milliseconds / static_cast<DWORD>(addresses.size())))
            continue;
        // Being writable only means that the attempt is over; whether it worked is asked here,
        // without waiting.
        const SocketEvents result = WaitSocket(mSocket, FD_CONNECT, 0);
        if (!result.connectError)
            return true;
        SetLastError(result.connectError);
    }
    return false;
}

template <class Action> int SecureSocket::RunEncrypted(DWORD milliseconds, Action action)
{
    const TlsLibrary& tls = TlsLibrary::Get();
    while (true) {
        // get_error also looks at this thread's error queue, where an older entry would make a
        // mere wait look like a failure.
        tls.ERR_clear_error();
        const int result = action(mEncryption.get());
        if (result > 0)
            return result;
        const int reason = tls.get_error(mEncryption.get(), result);
        if (reason == SSL_ERROR_ZERO_RETURN)
            return 0;
        if (reason != SSL_ERROR_WANT_READ && reason != SSL_ERROR_WANT_WRITE) {
            SetLastError(WSAECONNRESET);
            return -1;
        }
        // The direction comes from TLS, not from the action: a read may have to send first, and a
        // write to receive.
        if (!Wait(reason == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT, milliseconds))
            return -1;
    }
}

bool SecureSocket::Encrypt(const std::string& host, DWORD milliseconds, std::string& reason)
{
    const TlsLibrary& tls = TlsLibrary::Get();
    if (!tls.IsThere()) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return false;
    }
    const std::unique_ptr<SSL_CTX, decltype(tls.CTX_free)> context(tls.CTX_new(tls.TLS_client_method()), tls.CTX_free);
    tls.CTX_ctrl(context.get(), SSL_CTRL_SET_MIN_PROTO_VERSION, TLS1_2_VERSION, nullptr);
    tls.CTX_set_default_verify_paths(context.get());
    tls.CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
    mEncryption = {tls.new_(context.get()), tls.free};
    SSL* const encryption = mEncryption.get();
    in_addr address;
    // A certificate lists IP addresses apart from names, and the name sent ahead in the handshake
    // must not be an address.
    if (inet_pton(AF_INET, host.c_str(), &address) == 1) {
        tls.X509_VERIFY_PARAM_set1_ip_asc(tls.get0_param(encryption), host.c_str());
    } else {
        tls.set1_host(encryption, host.c_str());
        tls.ctrl(encryption, SSL_CTRL_SET_TLSEXT_HOSTNAME, TLSEXT_NAMETYPE_host_name, const_cast<char*>(host.c_str()));
    }
    tls.set_fd(encryption, mSocket);
    if (RunEncrypted(milliseconds, tls.connect) > 0)
        return true;
    if (const long verdict = tls.get_verify_result(encryption); verdict != X509_V_OK) {
        SetLastError(ERROR_INTERNET_INVALID_CA);
        reason = tls.X509_verify_cert_error_string(verdict);
    }
    return false;
}

bool SecureSocket::Send(std::span<const uint8_t> bytes, DWORD milliseconds)
{
    while (!bytes.empty()) {
        int sent = 0;
        if (mEncryption) {
            sent = RunEncrypted(milliseconds, [bytes](SSL* encryption) {
                return TlsLibrary::Get().write(encryption, bytes.data(),
                                               static_cast<int>(std::min<size_t>(bytes.size(), 1 << 20)));
            });
            if (sent <= 0)
                return false;
        } else {
            sent = SendSocket(mSocket, bytes);
            // A full send buffer is no failure: after the wait, sent is still negative, counts as
            // 0 below, and the same bytes are tried again.
            if (sent < 0 && (GetLastError() != WSAEWOULDBLOCK || !Wait(POLLOUT, milliseconds)))
                return false;
        }
        bytes = bytes.subspan(static_cast<size_t>(std::max(sent, 0)));
    }
    return true;
}

int SecureSocket::Receive(std::span<uint8_t> bytes, DWORD milliseconds)
{
    // Reads before waiting, since TLS may already hold decrypted bytes, for which poll would not
    // report the socket.
    if (mEncryption)
        return RunEncrypted(milliseconds, [bytes](SSL* encryption) {
            return TlsLibrary::Get().read(encryption, bytes.data(), static_cast<int>(bytes.size()));
        });
    return Wait(POLLIN, milliseconds) ? ReceiveSocket(mSocket, bytes) : -1;
}

} // namespace platform
