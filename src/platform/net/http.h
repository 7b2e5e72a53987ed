// HTTP and HTTPS, one request after the other over connections that are kept. Cookies are kept until the process ends.
// Nothing is cached and no redirect is followed: the caller sees what the server answered. Certificates and host names
// are always checked.
#pragma once

#include "platform/system/errors.h"
#include "platform/system/types.h"

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

inline constexpr int kHttpOk = 200, kHttpLoginWanted = 401, kHttpProxyLoginWanted = 407;

struct HttpAddress
{
    bool secure = false;
    std::string host;
    uint16_t port = 80;
    std::string path = "/"; // includes the query
};

// Reasons not to trust a certificate, besides an unknown authority (12045)
inline constexpr DWORD ERROR_INTERNET_SEC_CERT_DATE_INVALID = 12037;
inline constexpr DWORD ERROR_INTERNET_SEC_CERT_CN_INVALID = 12038;

// Returns nothing, with error 12005 for a broken address and 12006 for another service.
std::optional<HttpAddress> CrackHttpUrl(std::string_view url);
// The name under which name servers know a host: "xn--mller-kva.example" for "müller.example". Both are UTF-8.
std::string AsciiHostName(const std::string& name);

// Lines "Name: value"; names ignore case.
class HttpHeaders
{
public:
    void Add(std::string line);
    void AddIfNew(std::string line);
    bool Has(std::string_view name) const;
    void Replace(std::string line); // leaves exactly one of that name
    const std::vector<std::string>& GetLines() const { return mLines; }

private:
    std::vector<std::string> mLines;
};

// Progress of the running request, in bytes; -1 while a size is unknown.
struct HttpProgress
{
    int64_t sent = 0;
    int64_t toSend = 0;
    int64_t received = 0;
    int64_t toReceive = -1;
};

// A body that is made while it is sent.
class HttpBodySource
{
public:
    virtual ~HttpBodySource() = default;
    virtual size_t GetSize() const = 0;
    // Called when the body is sent again, after a request for a login.
    virtual void Rewind() = 0;
    virtual size_t Read(std::span<uint8_t> target) = 0; // 0 at its end
};

struct HttpRequest
{
    std::string method = "GET";
    std::string url;
    HttpHeaders headers;
    std::span<const uint8_t> body;
    HttpBodySource* bodySource = nullptr; // used instead of `body`

    size_t GetBodySize() const { return bodySource ? bodySource->GetSize() : body.size(); }

    // Called at least once in each waitStep, and when the thread is woken, with the time since the request began. False
    // cancels the request.
    std::function<bool(DWORD milliseconds)> keepWaiting;
    DWORD waitStep = 100;
    // Takes the body as it arrives, instead of HttpAnswer::body. False ends the transfer, because the caller has
    // enough.
    std::function<bool(std::span<const uint8_t>)> takeBody;
    // Kept up to date for keepWaiting
    HttpProgress* progress = nullptr;
    // Unpacks a body that the server compressed without being asked. A caller that asks for an encoding gets the body
    // as it comes.
    bool unpacks = false;
    // A kept connection may have ended unnoticed, and then nobody knows whether the body arrived. A request that must
    // not arrive twice, and must not fail for that reason either, takes a connection of its own.
    bool takesNewConnection = false;
};

// The ways to log in; the safest one comes last.
enum class HttpLogin : uint8_t { Basic, Ntlm, Digest };

struct HttpAnswer
{
    int status = 0;
    std::string headers; // as the server sent them; lines end with CR LF
    std::vector<uint8_t> body;
    // The login that the server and the proxy ask for, if they do
    std::optional<HttpLogin> wantedLogin;
    std::optional<HttpLogin> wantedProxyLogin;

    std::string GetHeader(std::string_view name) const; // empty when missing
};

struct HttpSettings
{
    std::string userAgent;

    enum class Proxy { System, None, Given } proxyUse = Proxy::System; // the system's is that of the environment
    std::string proxy;                                                 // "host:port"
    std::string proxyUser;
    std::string proxyPassword;

    std::string user;
    std::string password;

    // Basic is sent with every request. The others ask the server first, with an empty body.
    HttpLogin login = HttpLogin::Basic;
    HttpLogin proxyLogin = HttpLogin::Basic;

    // PEM files. Without an authority file, that of the variable SSL_CERT_FILE is used, or the system's authorities.
    std::string certificateFile;
    std::string keyFile;
    std::string authorityFile;

    DWORD connectTimeout = 60000; // ms
    DWORD receiveTimeout = 30000; // without a byte in either direction; 0 for never
    size_t largestBody = 512u << 20;
};

// Used by one thread at a time.
class HttpSession
{
public:
    explicit HttpSession(HttpSettings settings = {});
    ~HttpSession();
    HttpSession(const HttpSession&) = delete;
    HttpSession& operator=(const HttpSession&) = delete;

    // Changes count from the next request on.
    HttpSettings& GetSettings() { return mSettings; }

    // True as soon as the server has answered, whatever the status. False with the last error set: 12002 too late,
    // 12005, 12007 unknown host, 12017 cancelled, 12029 no connection, 12030 connection broken, 12032 a kept connection
    // had ended, so that the body may not have arrived, 12044 a client certificate is needed, 12037, 12038 and 12045 a
    // certificate that cannot be trusted.
    bool Send(const HttpRequest& request, HttpAnswer& answer);
    // For requests that may arrive twice: sends them again at once when a kept connection had ended.
    bool SendOrRepeat(const HttpRequest& request, HttpAnswer& answer);

private:
    class Engine;
    HttpSettings mSettings;
    std::unique_ptr<Engine> mEngine;
};

} // namespace platform
