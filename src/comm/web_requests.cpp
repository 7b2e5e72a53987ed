#include "comm/web_requests.h"

#include "comm/client_certificate.h"
#include "comm/package_marks.h"

#include "platform/net/http.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <optional>

namespace client {

namespace {

constexpr int kPartOfDocument = 206;

std::string Text(const C_StringA& text)
{
    return std::string(text.GetView());
}

std::string Narrow(const C_StringU& text)
{
    return Text(text.ToStringA());
}

C_StringA SystemText(uint32_t error)
{
    return C_StringA(AnsiFromWide(SystemErrorText(error)));
}

bool IsMethod(std::string_view text)
{
    return std::ranges::all_of(text,
                               [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '-'; });
}

// The client sets these header lines itself, as it knows how the body is sent.
bool IsAboutLength(const C_StringA& line)
{
    return line.StartsWith("Content-Length:") || line.StartsWith("Transfer-Encoding:");
}

void AddMissing(HttpHeaders& headers, const C_StringListA& lines)
{
    for (const C_StringA& line : lines)
        if (!IsAboutLength(line))
            headers.AddIfNew(Text(line));
}

// The sessions keep their connections for the next request.
thread_local std::unique_ptr<HttpSession> g_RequestSession, g_UrlSession;

// One web request with all its steps: the login if one is asked for, further tries, and the rest of a download that
// broke off.
class C_WebOperation
{
public:
    C_WebOperation(std::unique_ptr<HttpSession>& session, const C_StringU& url)
        : settings(GetWebSettings())
        , mPlace(session)
        , mSession(session ? std::move(session) : std::make_unique<HttpSession>())
        , mKeepWaiting(GetHttpState().keepWaiting)
    {
        request.url = Utf8FromWide(url.GetView());
        request.progress = &mProgress;
        request.keepWaiting = [this](DWORD) { return !mKeepWaiting || mKeepWaiting(DescribeProgress()); };
        ApplySettings();
    }
    // While this request waited, painting may have started another one with a session of its own. The session that was
    // returned first is kept.
    ~C_WebOperation()
    {
        GetHttpState().result = std::move(result);
        if (!mPlace)
            mPlace = std::move(mSession);
    }
    C_WebOperation(const C_WebOperation&) = delete;
    C_WebOperation& operator=(const C_WebOperation&) = delete;

    const S_WebSettings settings;
    HttpRequest request;
    HttpAnswer answer;
    S_WebResult result;

    // False, with the last error set, when no answer or only a part of it came.
    bool Send()
    {
        constexpr int kMostLogins = 2;
        mSession->GetSettings().certificateFile = FindClientCertificate(result);
        for (int i = 0;; ++i) {
            if (!mSession->SendOrRepeat(request, answer))
                return false;
            if (i == kMostLogins || !PrepareLogin())
                return true;
        }
    }

    // Continues a download that broke off, provided that the server's ETag shows that the document is still the same.
    bool Download()
    {
        if (Send())
            return true;
        const std::string version = answer.GetHeader("ETag");
        if (version.empty() || version.starts_with("W/") || !answer.headers.starts_with("HTTP/1.1 200") ||
            !answer.GetHeader("Content-Encoding").empty())
            return false;
        HttpAnswer whole = std::move(answer);
        mWholeBytes = atoll(whole.GetHeader("Content-Length").c_str());
        size_t had = 0;
        while (whole.body.size() > had && IsBroken(GetLastError())) {
            had = whole.body.size();
            mFormerBytes = static_cast<int64_t>(had);
            const std::string start = std::to_string(had) + "-";
            request.headers.Replace("Range: bytes=" + start);
            request.headers.Replace("If-Range: " + version);
            const bool isComplete = mSession->SendOrRepeat(request, answer);
            if (isComplete && answer.status != kPartOfDocument)
                return true; // the document has changed; this answer holds the new one
            if (!answer.GetHeader("Content-Range").starts_with("bytes " + start))
                return false;
            whole.body.insert(whole.body.end(), answer.body.begin(), answer.body.end());
            if (isComplete) {
                answer = std::move(whole);
                answer.status = kHttpOk;
                return true;
            }
        }
        return false;
    }

    void Keep(bool withBody)
    {
        result.status = answer.status;
        result.headers = std::move(answer.headers);
        if (withBody)
            result.body = std::move(answer.body);
    }

private:
    std::unique_ptr<HttpSession>& mPlace;
    std::unique_ptr<HttpSession> mSession;
    const std::function<bool(const C_StringU&)> mKeepWaiting;
    HttpProgress mProgress;
    int64_t mFormerBytes = 0; // size of the part that came before the download broke off
    int64_t mWholeBytes = 0;  // size of the whole document

    // "45 %", or "12 MB" when the whole size is unknown
    C_StringU DescribeProgress() const
    {
        constexpr int64_t kMegabyte = 1 << 20;
        const bool isSending = mProgress.sent < mProgress.toSend;
        const int64_t done = isSending ? mProgress.sent : mFormerBytes + mProgress.received;
        const int64_t all = isSending ? mProgress.toSend : std::max(mWholeBytes, mProgress.toReceive);
        const bool isKnown = all > 0;
        C_StringU text;
        text.Format(isKnown ? u"%d %%" : u"%d MB", static_cast<int>(isKnown ? done * 100 / all : done / kMegabyte));
        return text;
    }

    static bool IsBroken(DWORD error)
    {
        return error == ERROR_INTERNET_CONNECTION_ABORTED || error == ERROR_INTERNET_TIMEOUT;
    }

    void ApplySettings()
    {
        HttpSettings& target = mSession->GetSettings() = {};
        target.userAgent = "Quarn.DeskFront";
        target.largestBody = kLargestContent;
        if (settings.timeout >= 0)
            target.connectTimeout = target.receiveTimeout = static_cast<DWORD>(settings.timeout);
        if (IsNoProxy(settings.proxy)) {
            target.proxyUse = HttpSettings::Proxy::None;
        } else if (!IsSystemProxy(settings.proxy)) {
            target.proxyUse = HttpSettings::Proxy::Given;
            target.proxy = Utf8FromWide(settings.proxy.GetView());
            if (const auto address = CrackHttpUrl("http://" + target.proxy))
                target.proxy = target.proxy.substr(0, target.proxy.rfind('@') + 1) + address->host + ":" +
                               std::to_string(address->port);
        }
        // For documents a name or a password alone is enough; other requests need both.
        const bool needsBoth = &mPlace == &g_RequestSession;
        if (settings.sendsLogin && !(needsBoth && (settings.user.IsEmpty() || settings.password.IsEmpty()))) {
            target.user = target.proxyUser = Narrow(settings.user);
            target.password = target.proxyPassword = Narrow(settings.password);
        }
    }

    // True when the server or the proxy asks for a login by a method that was not tried yet.
    bool PrepareLogin()
    {
        const bool isProxy = answer.status == kHttpProxyLoginWanted;
        if ((!isProxy && answer.status != kHttpLoginWanted) || settings.user.IsEmpty() || settings.password.IsEmpty())
            return false;
        HttpSettings& target = mSession->GetSettings();
        std::string& user = isProxy ? target.proxyUser : target.user;
        HttpLogin& login = isProxy ? target.proxyLogin : target.login;
        const std::optional<HttpLogin> wanted = isProxy ? answer.wantedProxyLogin : answer.wantedLogin;
        if (!wanted || (!user.empty() && login == *wanted))
            return false;
        login = *wanted;
        user = Narrow(settings.user);
        (isProxy ? target.proxyPassword : target.password) = Narrow(settings.password);
        return true;
    }
};

// --- Documents ------------------------------------------------------------------------------------------------------

bool IsWebAddress(C_WebOperation& operation)
{
    if (CrackHttpUrl(operation.request.url))
        return true;
    operation.result.errorText = "Unsupported service type.\nNo http/https protocol.";
    return false;
}

// Some servers want to know which document led to the request; the client names the requested document itself.
void AddReferrer(HttpRequest& request)
{
    std::string address = request.url.substr(0, request.url.find('#'));
    const size_t host = address.find("://") + 3; // a login in the address must not be sent along
    const size_t login = address.substr(0, address.find_first_of("/?", host)).rfind('@');
    if (login != address.npos && login >= host)
        address.erase(host, login + 1 - host);
    std::ranges::replace(address, ' ', '+');
    request.headers.AddIfNew("Referer: " + address);
}

bool Upload(const C_StringU& url, const C_StringA& data, bool isPost, const char* usualType, bool wantsText)
{
    C_WebOperation operation(g_UrlSession, url);
    GetHttpState().hasUrlSession = true;
    S_WebResult& result = operation.result;
    if (!IsWebAddress(operation))
        return false;
    if (data.GetByteLength() == 0) {
        result.errorText = "Content-length 0 is not supported.\r\n";
        return false;
    }
    const C_HTTP_Header& header = operation.settings.header;
    HttpRequest& request = operation.request;
    request.method = isPost ? "POST" : "PUT";
    request.body = data.GetBytes();
    request.unpacks = wantsText;
    request.headers.Add("Content-Type: " + (header.contentType.IsEmpty() ? usualType : Text(header.contentType)));
    AddReferrer(request);
    AddMissing(request.headers, header.lines);
    if (!operation.Send()) {
        result.AppendHttpError("", GetLastError());
        return false;
    }
    operation.Keep(true);
    if (result.status == kHttpOk)
        return !result.body.empty();
    result.errorText = C_StringA(result.headers);
    if (!result.body.empty()) {
        const std::string_view page(reinterpret_cast<const char*>(result.body.data()), result.body.size());
        result.errorText += "\r\n";
        result.errorText += C_StringA(page.substr(0, page.find('\0')));
    }
    return false;
}

} // namespace

namespace {

std::mutex g_SettingsLock; // the settings are shared by the threads of all parallel processes

S_WebSettings& SharedSettings()
{
    static S_WebSettings settings;
    return settings;
}

} // namespace

S_WebSettings GetWebSettings()
{
    const std::scoped_lock guard(g_SettingsLock);
    return SharedSettings();
}

void SetWebSettings(S_WebSettings settings)
{
    const std::scoped_lock guard(g_SettingsLock);
    SharedSettings() = std::move(settings);
}

S_HttpState& GetHttpState()
{
    thread_local S_HttpState state;
    return state;
}

void S_WebResult::AppendHttpError(const char* message, uint32_t error)
{
    C_StringA entry(message);
    const C_StringA reason = error ? SystemText(error) : C_StringA();
    if (!entry.IsEmpty() && !reason.IsEmpty())
        entry += ":\n";
    entry += reason;
    if (!errorText.IsEmpty() && !entry.IsEmpty())
        errorText += "\n\n";
    errorText += entry;
}

C_MultiString S_WebResult::GetText() const
{
    const auto size = static_cast<int32_t>(body.size());
    for (INT test : {IS_TEXT_UNICODE_STATISTICS, IS_TEXT_UNICODE_ASCII16}) {
        if (size == 0 || !IsTextUnicode(body.data(), size, &test))
            continue;
        std::u16string text(body.size() / 2, u'\0');
        std::memcpy(text.data(), body.data(), text.size() * 2);
        C_MultiString result;
        result.SetU(C_StringU(std::u16string_view(text).substr(0, text.find(u'\0'))));
        return result;
    }
    const std::string_view text(reinterpret_cast<const char*>(body.data()), body.size());
    return C_StringA(text.substr(0, text.find('\0')));
}

// The content type and the lines of this request come before the usual ones.
static void AddHeaders(HttpRequest& request, const C_HTTP_Header& own, const C_HTTP_Header& usual)
{
    const C_StringA& type = own.contentType.IsEmpty() ? usual.contentType : own.contentType;
    if (!type.IsEmpty())
        request.headers.Add("Content-Type: " + Text(type));
    for (const C_StringA& line : own.lines)
        if (!IsAboutLength(line))
            request.headers.Replace(Text(line));
    AddMissing(request.headers, usual.lines);
}

// The server gets this text, with the reason behind it.
static const char* NameFailedStep(const std::string& answer, DWORD error)
{
    const bool wasAnswered = answer.ends_with("\r\n\r\n");
    if (wasAnswered)
        return " InternetReadFile failed";
    const bool wasSent = error == ERROR_INTERNET_CONNECTION_ABORTED || error == ERROR_INTERNET_FORCE_RETRY ||
                         error == ERROR_INTERNET_TIMEOUT;
    return wasSent ? "HttpEndRequest failed" : "HttpSendRequest failed";
}

bool ExecuteHttpRequest(const C_StringU& url, const C_StringA& method, const C_StringA& body,
                        const C_HTTP_Header& header)
{
    C_WebOperation operation(g_RequestSession, url);
    S_WebResult& result = operation.result;
    HttpRequest& request = operation.request;
    if (!CrackHttpUrl(request.url)) {
        const DWORD error = GetLastError();
        if (error == ERROR_INTERNET_UNRECOGNIZED_SCHEME)
            result.AppendHttpError("Unsupported service type\nNo http/https protocol", 0);
        else
            result.AppendHttpError("Failed to parse url", error);
        return false;
    }
    GetHttpState().hasRequestSession = true;
    if (!IsMethod(method.GetView())) {
        result.AppendHttpError("HttpSendRequest failed", ERROR_INVALID_PARAMETER);
        return false;
    }
    if (!method.IsEmpty())
        request.method = Text(method);
    request.body = body.GetBytes();
    AddHeaders(request, header, operation.settings.header);
    if (operation.Send()) {
        operation.Keep(true);
        return true;
    }
    const DWORD error = GetLastError();
    result.AppendHttpError(NameFailedStep(operation.answer.headers, error), error);
    return false;
}

bool ReadUrl(const C_StringU& url, DocumentPart wanted)
{
    C_WebOperation operation(g_UrlSession, url);
    GetHttpState().hasUrlSession = true;
    if (!IsWebAddress(operation))
        return false;
    HttpRequest& request = operation.request;
    request.method = wanted == DocumentPart::Headers ? "HEAD" : "GET";
    request.unpacks = wanted == DocumentPart::Text;
    AddReferrer(request);
    AddMissing(request.headers, operation.settings.header.lines);
    if (!operation.Download()) {
        operation.result.AppendHttpError("", GetLastError());
        return false;
    }
    const bool isOk = operation.answer.status == kHttpOk;
    operation.Keep(isOk);
    if (!isOk)
        operation.result.errorText = C_StringA(operation.result.headers);
    return isOk;
}

bool UploadUrlText(const C_StringU& url, const C_StringA& data, bool isPost)
{
    return Upload(url, data, isPost, "text", true);
}

bool UploadUrlBlob(const C_StringU& url, const C_StringA& data, bool isPost)
{
    return Upload(url, data, isPost, "application/octet-stream", false);
}

} // namespace client
