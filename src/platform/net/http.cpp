#include "platform/net/http.h"

#include "platform/net/curl_library.h"
#include "platform/net/socket_events.h"
#include "platform/system/clock.h"
#include "platform/system/letters.h"
#include "platform/system/sleeper.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <glib.h>
#include <mutex>
#include <openssl/x509_vfy.h>
#include <poll.h>
#include <sys/mman.h>
#include <utility>

namespace platform {

namespace {

constexpr long kReadSize = 102400; // in bytes; makes large downloads faster
constexpr long kLongestIdle = 3;   // in s; web servers usually close connections that are idle for 5 s

struct UrlFree
{
    void operator()(CURLU* url) const { Curl().url_cleanup(url); }
};
using Url = std::unique_ptr<CURLU, UrlFree>;

Url ParseUrl(std::string_view text)
{
    if (!Curl().IsThere()) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return nullptr;
    }
    std::string escaped; // blanks by hand: libcurl would write "+" in a query
    for (const char c : text)
        escaped += c == ' ' ? std::string("%20") : std::string(1, c);
    Url url(Curl().url());
    const CURLUcode result =
        Curl().url_set(url.get(), CURLUPART_URL, escaped.c_str(), CURLU_URLENCODE | CURLU_PATH_AS_IS);
    if (result == CURLUE_OK)
        return url;
    SetLastError(result == CURLUE_UNSUPPORTED_SCHEME ? ERROR_INTERNET_UNRECOGNIZED_SCHEME : ERROR_INTERNET_INVALID_URL);
    return nullptr;
}

std::string PartOf(const Url& url, CURLUPart part, unsigned flags = 0)
{
    char* text = nullptr;
    if (Curl().url_get(url.get(), part, &text, flags) != CURLUE_OK)
        return {};
    std::string result = text;
    Curl().free(text);
    return result;
}

bool HasName(std::string_view line, std::string_view name)
{
    return line.size() > name.size() && line[name.size()] == ':' && EqualNoCase(line.substr(0, name.size()), name);
}

std::string_view NameOf(std::string_view line)
{
    return line.substr(0, line.find(':'));
}

DWORD ErrorOf(CURLcode code)
{
    switch (code) {
    case CURLE_URL_MALFORMAT: return ERROR_INTERNET_INVALID_URL;
    case CURLE_UNSUPPORTED_PROTOCOL: return ERROR_INTERNET_UNRECOGNIZED_SCHEME;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY: return ERROR_INTERNET_NAME_NOT_RESOLVED;
    case CURLE_OPERATION_TIMEDOUT: return ERROR_INTERNET_TIMEOUT;
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR: return ERROR_INTERNET_CANNOT_CONNECT;
    case CURLE_SSL_CERTPROBLEM: return ERROR_INTERNET_CLIENT_AUTH_CERT_NEEDED;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_ISSUER_ERROR: return ERROR_INTERNET_INVALID_CA;
    case CURLE_WRITE_ERROR: return ERROR_MORE_DATA; // the answer is larger than allowed
    default: return ERROR_INTERNET_CONNECTION_ABORTED;
    }
}

// Servers that recognise a client by a cookie expect it in every later request, whichever session makes it.
CURLSH* SharedCookies()
{
    static std::mutex lock;
    static CURLSH* const cookies = [] {
        CURLSH* const share = Curl().share_init();
        const auto enter = [](CURL*, curl_lock_data, curl_lock_access, void*) { lock.lock(); };
        const auto leave = [](CURL*, curl_lock_data, void*) { lock.unlock(); };
        Curl().share_setopt(share, CURLSHOPT_LOCKFUNC, +enter);
        Curl().share_setopt(share, CURLSHOPT_UNLOCKFUNC, +leave);
        Curl().share_setopt(share, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
        return share;
    }();
    return cookies;
}

// The safest of the offered logins that are supported here.
std::optional<HttpLogin> BestLogin(long offered)
{
    return offered & CURLAUTH_DIGEST  ? std::optional(HttpLogin::Digest)
           : offered & CURLAUTH_NTLM  ? std::optional(HttpLogin::Ntlm)
           : offered & CURLAUTH_BASIC ? std::optional(HttpLogin::Basic)
                                      : std::nullopt;
}

} // namespace

// --- Addresses and headers ------------------------------------------------------------------------------------------

std::string AsciiHostName(const std::string& name)
{
    const std::unique_ptr<char, decltype(&g_free)> ascii(g_hostname_to_ascii(name.c_str()), g_free);
    return ascii ? ascii.get() : name;
}

std::optional<HttpAddress> CrackHttpUrl(std::string_view text)
{
    const Url url = ParseUrl(text);
    if (!url)
        return std::nullopt;
    const std::string scheme = PartOf(url, CURLUPART_SCHEME);
    if (scheme != "http" && scheme != "https") {
        SetLastError(ERROR_INTERNET_UNRECOGNIZED_SCHEME);
        return std::nullopt;
    }
    HttpAddress address;
    address.secure = scheme == "https";
    address.host = PartOf(url, CURLUPART_HOST);
    address.port = static_cast<uint16_t>(std::stoi(PartOf(url, CURLUPART_PORT, CURLU_DEFAULT_PORT)));
    address.path = PartOf(url, CURLUPART_PATH);
    const std::string query = PartOf(url, CURLUPART_QUERY);
    if (!query.empty())
        address.path += '?' + query;
    return address;
}

void HttpHeaders::Add(std::string line)
{
    // A line break inside would begin a header of its own.
    std::erase_if(line, [](char c) { return c == '\r' || c == '\n' || c == '\0'; });
    if (line.find(':') != std::string::npos)
        mLines.push_back(std::move(line));
}

bool HttpHeaders::Has(std::string_view name) const
{
    return std::ranges::any_of(mLines, [&](const std::string& known) { return HasName(known, name); });
}

void HttpHeaders::AddIfNew(std::string line)
{
    if (!Has(NameOf(line)))
        Add(std::move(line));
}

void HttpHeaders::Replace(std::string line)
{
    const std::string name(NameOf(line));
    std::erase_if(mLines, [&](const std::string& known) { return HasName(known, name); });
    Add(std::move(line));
}

std::string HttpAnswer::GetHeader(std::string_view name) const
{
    std::string_view rest = headers;
    while (!rest.empty()) {
        const size_t end = std::min(rest.find("\r\n"), rest.size());
        const std::string_view line = rest.substr(0, end);
        if (HasName(line, name)) {
            const size_t first = line.find_first_not_of(" \t", name.size() + 1);
            return first == std::string_view::npos ? std::string() : std::string(line.substr(first));
        }
        rest.remove_prefix(std::min(end + 2, rest.size()));
    }
    return {};
}

// --- Requests -------------------------------------------------------------------------------------------------------

// libcurl says which descriptors it waits for and until when. The thread waits for them through its Sleeper, so that it
// can be woken as in all other waits.
class HttpSession::Engine
{
public:
    Engine()
    {
        if (!Curl().IsThere())
            return;
        mMulti = Curl().multi_init();
        mEasy = Curl().easy_init();
        Curl().multi_setopt(mMulti, CURLMOPT_SOCKETFUNCTION, OnSocket);
        Curl().multi_setopt(mMulti, CURLMOPT_SOCKETDATA, this);
        Curl().multi_setopt(mMulti, CURLMOPT_TIMERFUNCTION, OnTimer);
        Curl().multi_setopt(mMulti, CURLMOPT_TIMERDATA, this);
    }
    ~Engine()
    {
        if (!mMulti)
            return;
        Curl().easy_cleanup(mEasy);
        Curl().multi_cleanup(mMulti);
    }

    bool Send(const HttpSettings& settings, const HttpRequest& request, HttpAnswer& answer)
    {
        const Url url = ParseUrl(request.url);
        if (!url)
            return false;
        mRequest = &request;
        mAnswer = &answer;
        mLargestBody = settings.largestBody;
        mbHasEnough = false;
        mbHeadComplete = false;
        mTakenBytes = 0;
        mReason[0] = 0;
        answer = {};
        Curl().easy_reset(mEasy);
        Curl().easy_setopt(mEasy, CURLOPT_CURLU, url.get());
        ApplySettings(settings);
        curl_slist* const lines = ApplyRequest(request);
        Curl().multi_add_handle(mMulti, mEasy);
        const DWORD error = Run(settings.receiveTimeout);
        Curl().multi_remove_handle(mMulti, mEasy);
        // Frees libcurl's list of cookie files, which a reset would leak.
        Curl().easy_setopt(mEasy, CURLOPT_COOKIEFILE, nullptr);
        Curl().slist_free_all(lines);
        if (error == ERROR_INTERNET_FORCE_RETRY) {
            // Newer releases of libcurl would begin the next request by going back to the start of this body, which is
            // refused.
            Curl().easy_cleanup(mEasy);
            mEasy = Curl().easy_init();
            mbMayCloseSilently = true; // other kept connections may have ended, too
        }
        if (error)
            return Fail(error);
        long status = 0;
        Curl().easy_getinfo(mEasy, CURLINFO_RESPONSE_CODE, &status);
        answer.status = static_cast<int>(status ? status : GetTunnelStatus());
        long logins = 0;
        Curl().easy_getinfo(mEasy, CURLINFO_HTTPAUTH_AVAIL, &logins);
        answer.wantedLogin = BestLogin(logins);
        Curl().easy_getinfo(mEasy, CURLINFO_PROXYAUTH_AVAIL, &logins);
        answer.wantedProxyLogin = BestLogin(logins);
        mbMayCloseSilently = MayCloseSilently(settings, request, answer);
        return true;
    }

private:
    using RealClock = std::chrono::steady_clock;

    static long MethodOf(HttpLogin login)
    {
        return static_cast<long>(login == HttpLogin::Digest ? CURLAUTH_DIGEST
                                 : login == HttpLogin::Ntlm ? CURLAUTH_NTLM
                                                            : CURLAUTH_BASIC);
    }

    // The status with which a proxy answered the request for a tunnel to a secure server.
    long GetTunnelStatus() const
    {
        long status = 0;
        Curl().easy_getinfo(mEasy, CURLINFO_HTTP_CONNECTCODE, &status);
        return status;
    }

    void SetText(CURLoption option, const std::string& text)
    {
        if (!text.empty())
            Curl().easy_setopt(mEasy, option, text.c_str());
    }

    // Some servers want a password without a user name.
    void SetLogin(CURLoption userOption, const std::string& user, CURLoption passwordOption,
                  const std::string& password)
    {
        if (user.empty() && password.empty())
            return;
        Curl().easy_setopt(mEasy, userOption, user.c_str());
        Curl().easy_setopt(mEasy, passwordOption, password.c_str());
    }

    void ApplySettings(const HttpSettings& settings)
    {
        Curl().easy_setopt(mEasy, CURLOPT_NOSIGNAL, 1L);
        Curl().easy_setopt(mEasy, CURLOPT_ERRORBUFFER, mReason);
        // A cancelled request does not wait for the resolution of a name either.
        Curl().easy_setopt(mEasy, CURLOPT_QUICK_EXIT, 1L);
        Curl().easy_setopt(mEasy, CURLOPT_PROTOCOLS_STR, "http,https");
        Curl().easy_setopt(mEasy, CURLOPT_SHARE, SharedCookies());
        Curl().easy_setopt(mEasy, CURLOPT_COOKIEFILE, ""); // no file, but cookies are kept
        Curl().easy_setopt(mEasy, CURLOPT_BUFFERSIZE, kReadSize);
        Curl().easy_setopt(mEasy, CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_1));
        Curl().easy_setopt(mEasy, CURLOPT_MAXAGE_CONN, kLongestIdle);
        Curl().easy_setopt(mEasy, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(settings.connectTimeout));
        Curl().easy_setopt(mEasy, CURLOPT_SOCKOPTFUNCTION, OnNewSocket);
        SetText(CURLOPT_USERAGENT, settings.userAgent);
        if (settings.proxyUse == HttpSettings::Proxy::None)
            Curl().easy_setopt(mEasy, CURLOPT_NOPROXY, "*");
        else if (settings.proxyUse == HttpSettings::Proxy::Given)
            SetText(CURLOPT_PROXY, settings.proxy);
        SetLogin(CURLOPT_PROXYUSERNAME, settings.proxyUser, CURLOPT_PROXYPASSWORD, settings.proxyPassword);
        Curl().easy_setopt(mEasy, CURLOPT_HTTPAUTH, MethodOf(settings.login));
        Curl().easy_setopt(mEasy, CURLOPT_PROXYAUTH, MethodOf(settings.proxyLogin));
        SetLogin(CURLOPT_USERNAME, settings.user, CURLOPT_PASSWORD, settings.password);
        SetText(CURLOPT_SSLCERT, settings.certificateFile);
        // Without a password, libcurl would ask on the terminal for that of an encrypted key.
        Curl().easy_setopt(mEasy, CURLOPT_KEYPASSWD, "");
        SetText(CURLOPT_SSLKEY, settings.keyFile);
        const char* const authorities = std::getenv("SSL_CERT_FILE"); // other programs read this variable, too
        SetText(CURLOPT_CAINFO, settings.authorityFile.empty() && authorities ? authorities : settings.authorityFile);
    }

    // Some proxies close each connection after its answer without announcing it. A request with a body would be lost on
    // such a connection, because it is not sent twice.
    static bool MayCloseSilently(const HttpSettings& settings, const HttpRequest& request, const HttpAnswer& answer)
    {
        const bool isByProxy = settings.proxyUse == HttpSettings::Proxy::Given || !answer.GetHeader("Via").empty();
        if (!isByProxy || !request.url.starts_with("http://"))
            return false;
        const std::string headers = ToLower(answer.GetHeader("Connection") + answer.GetHeader("Proxy-Connection"));
        return headers.find("keep-alive") == std::string::npos;
    }

    // Servers want to know the length of the body for these methods, also when there is none.
    static bool HasBody(const HttpRequest& request)
    {
        return request.GetBodySize() > 0 || request.method == "POST" || request.method == "PUT" ||
               request.method == "PATCH";
    }

    // The caller has to keep the list for as long as the request runs.
    curl_slist* ApplyRequest(const HttpRequest& request)
    {
        if (request.method == "HEAD") {
            Curl().easy_setopt(mEasy, CURLOPT_NOBODY, 1L);
        } else if (HasBody(request)) {
            // When a kept connection breaks, libcurl would send the body again over a new one, although the server may
            // have taken it already. It cannot do so when it reads the body through these functions, because OnSeekBody
            // refuses to go back.
            RewindBody();
            Curl().easy_setopt(mEasy, CURLOPT_FRESH_CONNECT,
                               static_cast<long>(mbMayCloseSilently || request.takesNewConnection));
            Curl().easy_setopt(mEasy, CURLOPT_FORBID_REUSE, static_cast<long>(request.takesNewConnection));
            Curl().easy_setopt(mEasy, CURLOPT_POST, 1L);
            Curl().easy_setopt(mEasy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.GetBodySize()));
            Curl().easy_setopt(mEasy, CURLOPT_READFUNCTION, OnReadBody);
            Curl().easy_setopt(mEasy, CURLOPT_READDATA, this);
            Curl().easy_setopt(mEasy, CURLOPT_SEEKFUNCTION, OnSeekBody);
            Curl().easy_setopt(mEasy, CURLOPT_SEEKDATA, this);
        }
        if (request.method != "HEAD")
            Curl().easy_setopt(mEasy, CURLOPT_CUSTOMREQUEST, request.method.c_str());

        HttpHeaders headers = request.headers;
        // libcurl unpacks a body only when an accepted encoding is set. The header that it would send for it is removed
        // again.
        if (request.unpacks && !headers.Has("Accept-Encoding")) {
            Curl().easy_setopt(mEasy, CURLOPT_ACCEPT_ENCODING, "identity");
            headers.Add("Accept-Encoding:");
        }
        // libcurl adds these by itself; an empty one keeps it from doing so. Servers that do not know "Expect" would
        // let a large request wait for a second.
        for (const char* unwanted : {"Expect:", "Accept:", "Content-Type:"})
            headers.AddIfNew(unwanted);
        curl_slist* lines = nullptr;
        for (const std::string& line : headers.GetLines())
            lines = Curl().slist_append(lines, line.c_str());
        Curl().easy_setopt(mEasy, CURLOPT_HTTPHEADER, lines);
        Curl().easy_setopt(mEasy, CURLOPT_HEADERFUNCTION, OnHeader);
        Curl().easy_setopt(mEasy, CURLOPT_HEADERDATA, this);
        Curl().easy_setopt(mEasy, CURLOPT_WRITEFUNCTION, OnBody);
        Curl().easy_setopt(mEasy, CURLOPT_WRITEDATA, this);
        return lines;
    }

    // Runs until the answer is complete. Returns the error, 0 for none.
    DWORD Run(DWORD receiveTimeout)
    {
        using namespace std::chrono;
        const auto start = RealClock::now();
        auto lastEvent = start;
        auto lastQuestion = start;
        const milliseconds step(mRequest->waitStep);
        int running = 1;
        Curl().multi_socket_action(mMulti, CURL_SOCKET_TIMEOUT, 0, &running);
        while (running) {
            auto until = RealClock::now() + step;
            if (mTimer)
                until = std::min(until, *mTimer);
            const bool hadEvents = WaitUntil(until, running);
            const auto now = RealClock::now();
            if (mTimer && now >= *mTimer) {
                mTimer.reset();
                Curl().multi_socket_action(mMulti, CURL_SOCKET_TIMEOUT, 0, &running);
            }
            // When the first of a server's addresses did not answer, libcurl has to be called to try the next. It names
            // no descriptor or time to wait for.
            if (mSockets.empty() && running)
                Curl().multi_perform(mMulti, &running);
            if (hadEvents || std::exchange(mbHasNewSockets, false))
                lastEvent = now;
            else if (receiveTimeout && now - lastEvent > milliseconds(receiveTimeout))
                return ERROR_INTERNET_TIMEOUT;
            if (hadEvents && now - lastQuestion < step)
                continue;
            lastQuestion = now;
            if (mRequest->progress)
                *mRequest->progress = GetProgress();
            const auto passed = duration_cast<milliseconds>(now - start).count();
            if (running && mRequest->keepWaiting && !mRequest->keepWaiting(static_cast<DWORD>(passed)))
                return ERROR_INTERNET_OPERATION_CANCELLED;
        }
        int left;
        const CURLMsg* message = Curl().multi_info_read(mMulti, &left);
        const CURLcode result = message ? message->data.result : CURLE_RECV_ERROR;
        if (result != CURLE_OK && !mbHasEnough && GetTunnelStatus() != kHttpProxyLoginWanted)
            return GetErrorOf(result);
        // libcurl takes an answer whose head was cut off for one without a body.
        return mbHeadComplete ? 0 : ERROR_INTERNET_CONNECTION_ABORTED;
    }

    DWORD GetErrorOf(CURLcode result) const
    {
        if (result == CURLE_PEER_FAILED_VERIFICATION)
            return GetCertificateError();
        if (HadKeptConnectionEnded(result))
            return ERROR_INTERNET_FORCE_RETRY;
        // Servers miss a client certificate only after the connection has been made, and libcurl has no error code for
        // that.
        const bool isCertificateMissing =
            std::string_view(mReason).find("certificate required") != std::string_view::npos;
        return isCertificateMissing ? ERROR_INTERNET_CLIENT_AUTH_CERT_NEEDED : ErrorOf(result);
    }

    // A server may close a kept connection while the next request is on its way.
    bool HadKeptConnectionEnded(CURLcode result) const
    {
        long newConnections = 0;
        Curl().easy_getinfo(mEasy, CURLINFO_NUM_CONNECTS, &newConnections);
        return result == CURLE_SEND_FAIL_REWIND ||
               (newConnections == 0 && mAnswer->headers.empty() &&
                (result == CURLE_SEND_ERROR || result == CURLE_RECV_ERROR || result == CURLE_GOT_NOTHING));
    }

    DWORD GetCertificateError() const
    {
        long reason = 0;
        Curl().easy_getinfo(mEasy, CURLINFO_SSL_VERIFYRESULT, &reason);
        switch (reason) {
        case X509_V_OK:
        // libcurl itself found a wrong host name.
        case X509_V_ERR_UNSPECIFIED: return ERROR_INTERNET_SEC_CERT_CN_INVALID;
        case X509_V_ERR_CERT_NOT_YET_VALID:
        case X509_V_ERR_CERT_HAS_EXPIRED: return ERROR_INTERNET_SEC_CERT_DATE_INVALID;
        default: return ERROR_INTERNET_INVALID_CA;
        }
    }

    HttpProgress GetProgress() const
    {
        HttpProgress progress{.toSend = static_cast<int64_t>(mRequest->GetBodySize()),
                              .toReceive = GetAnnouncedLength()};
        curl_off_t bytes = 0;
        Curl().easy_getinfo(mEasy, CURLINFO_SIZE_UPLOAD_T, &bytes);
        progress.sent = bytes;
        Curl().easy_getinfo(mEasy, CURLINFO_SIZE_DOWNLOAD_T, &bytes);
        progress.received = bytes;
        return progress;
    }

    bool WaitUntil(RealClock::time_point until, int& running)
    {
        using namespace std::chrono;
        const auto rest = duration_cast<microseconds>(until - RealClock::now()).count();
        std::vector<pollfd> waiting = mSockets; // libcurl changes the list when it is called
        if (Sleeper::Current().PollUntil(waiting, Clock::Now() + std::max<int64_t>(rest, 0)) == 0)
            return false;
        for (const pollfd& socket : waiting) {
            const int events = (socket.revents & (POLLIN | POLLHUP) ? CURL_CSELECT_IN : 0) |
                               (socket.revents & POLLOUT ? CURL_CSELECT_OUT : 0) |
                               (socket.revents & (POLLERR | POLLNVAL) ? CURL_CSELECT_ERR : 0);
            if (events)
                Curl().multi_socket_action(mMulti, socket.fd, events, &running);
        }
        return true;
    }

    static int OnSocket(CURL*, curl_socket_t socket, int what, void* self, void*)
    {
        auto& sockets = static_cast<Engine*>(self)->mSockets;
        static_cast<Engine*>(self)->mbHasNewSockets = true;
        std::erase_if(sockets, [&](const pollfd& known) { return known.fd == socket; });
        if (what != CURL_POLL_REMOVE)
            sockets.push_back(
                {socket, static_cast<short>((what & CURL_POLL_IN ? POLLIN : 0) | (what & CURL_POLL_OUT ? POLLOUT : 0)),
                 0});
        return 0;
    }

    static int OnNewSocket(void*, curl_socket_t socket, curlsocktype)
    {
        NoticeSilence(socket);
        return CURL_SOCKOPT_OK;
    }

    static int OnTimer(CURLM*, long milliseconds, void* self)
    {
        auto& timer = static_cast<Engine*>(self)->mTimer;
        timer.reset();
        if (milliseconds >= 0)
            timer = RealClock::now() + std::chrono::milliseconds(milliseconds);
        return 0;
    }

    static size_t OnHeader(char* data, size_t, size_t size, void* self)
    {
        std::string& headers = static_cast<Engine*>(self)->mAnswer->headers;
        const std::string_view line(data, size);
        if (line.starts_with("HTTP/")) {
            headers.clear(); // what came before was an interim answer
            static_cast<Engine*>(self)->mbHeadComplete = false;
        }
        constexpr size_t kLargestHead = 1 << 20;
        if (headers.size() + size > kLargestHead)
            return 0;
        headers += line;
        static_cast<Engine*>(self)->mbHeadComplete |= line == "\r\n" || line == "\n";
        return size;
    }

    void RewindBody()
    {
        mUnsentBody = mRequest->body;
        if (mRequest->bodySource)
            mRequest->bodySource->Rewind();
    }

    static size_t OnReadBody(char* target, size_t, size_t size, void* self)
    {
        Engine& engine = *static_cast<Engine*>(self);
        if (HttpBodySource* const source = engine.mRequest->bodySource)
            return source->Read({reinterpret_cast<uint8_t*>(target), size});
        std::span<const uint8_t>& unsent = engine.mUnsentBody;
        const size_t count = std::min(size, unsent.size());
        std::copy_n(unsent.begin(), count, target);
        unsent = unsent.subspan(count);
        return count;
    }

    // A server or proxy that asks for a login has not taken the body, so it may be sent again. It may also ask when a
    // login has expired.
    static int OnSeekBody(void* self, curl_off_t, int)
    {
        Engine& engine = *static_cast<Engine*>(self);
        std::string& headers = engine.mAnswer->headers;
        const std::string_view status = std::string_view(headers).substr(std::min(headers.find(' '), headers.size()));
        if (!status.starts_with(" 401") && !status.starts_with(" 407"))
            return CURL_SEEKFUNC_FAIL;
        headers.clear();
        engine.RewindBody();
        return CURL_SEEKFUNC_OK;
    }

    static size_t OnBody(char* data, size_t, size_t size, void* self)
    {
        Engine& engine = *static_cast<Engine*>(self);
        const std::span<const uint8_t> bytes(reinterpret_cast<const uint8_t*>(data), size);
        if (engine.mRequest->takeBody) {
            engine.mTakenBytes += static_cast<curl_off_t>(size);
            engine.mbHasEnough = !engine.mRequest->takeBody(bytes);
            return engine.mbHasEnough && !engine.IsBodyComplete() ? 0 : size;
        }
        std::vector<uint8_t>& body = engine.mAnswer->body;
        if (body.size() + size > engine.mLargestBody)
            return 0;
        if (body.empty())
            engine.MakeRoom(body);
        body.insert(body.end(), bytes.begin(), bytes.end());
        return size;
    }

    // The kernel hands out memory for large bodies much faster in large pages.
    void MakeRoom(std::vector<uint8_t>& body) const
    {
        constexpr uintptr_t kLargePage = 2 << 20;
        const auto limit = static_cast<curl_off_t>(mLargestBody);
        body.reserve(static_cast<size_t>(std::clamp<curl_off_t>(GetAnnouncedLength(), 0, limit)));
        const uintptr_t start = (reinterpret_cast<uintptr_t>(body.data()) + kLargePage - 1) & ~(kLargePage - 1);
        const uintptr_t end = reinterpret_cast<uintptr_t>(body.data()) + body.capacity();
        if (end > start + kLargePage)
            madvise(reinterpret_cast<void*>(start), end - start, MADV_HUGEPAGE);
    }

    // Once the whole body has been read, the connection can be kept.
    bool IsBodyComplete() const { return mTakenBytes == GetAnnouncedLength(); }

    curl_off_t GetAnnouncedLength() const // -1 when the server did not say
    {
        curl_off_t announced = -1;
        Curl().easy_getinfo(mEasy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &announced);
        return announced;
    }

    CURLM* mMulti = nullptr;
    CURL* mEasy = nullptr;
    std::vector<pollfd> mSockets;
    bool mbHasNewSockets = false; // since Run last looked
    std::optional<RealClock::time_point> mTimer;
    const HttpRequest* mRequest = nullptr;
    HttpAnswer* mAnswer = nullptr;
    size_t mLargestBody = 0;
    curl_off_t mTakenBytes = 0;
    bool mbHasEnough = false;
    bool mbHeadComplete = false;
    bool mbMayCloseSilently = false;    // kept connections may have been closed without an announcement
    char mReason[CURL_ERROR_SIZE] = {}; // why the request failed, in libcurl's words
    std::span<const uint8_t> mUnsentBody;
};

HttpSession::HttpSession(HttpSettings settings)
    : mSettings(std::move(settings))
    , mEngine(std::make_unique<Engine>())
{
}

HttpSession::~HttpSession() = default;

bool HttpSession::Send(const HttpRequest& request, HttpAnswer& answer)
{
    return mEngine->Send(mSettings, request, answer);
}

bool HttpSession::SendOrRepeat(const HttpRequest& request, HttpAnswer& answer)
{
    constexpr int kMostTries = 4;
    for (int i = 1; !Send(request, answer); ++i)
        if (i == kMostTries || GetLastError() != ERROR_INTERNET_FORCE_RETRY)
            return false;
    return true;
}

} // namespace platform
