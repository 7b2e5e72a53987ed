/*
 * Finds the session through a redirector and then exchanges packages with it, one POST for each.
 * Open and Reopen go through OpenEither to AskRedirector, which tries the main host and then the
 * backup host, and TakeRedirection turns the one-line answer into the port and path that Send
 * uses. Send leaves the raw reply in mReply, and Receive takes it from there, so each Send has to
 * be followed by its Receive before the next one. Proxy and login settings live in mSession and
 * are shared by the redirector's requests and the packages. ReportHttpError decides when failures
 * while sending mark the connection as broken.
 */
#include "comm/http_transport.h"

#include "comm/communicator.h"
#include "comm/package_decoder.h"
#include "comm/package_marks.h"
#include "comm/start_parameters.h"
#include "comm/timed_log.h"
#include "comm/wire_bytes.h"

#include "base/process/message_box.h"
#include "base/process/post_message.h"
#include "base/text/number_texts.h"
#include "diagnostics/process_end.h"
#include "diagnostics/secrets.h"
#include "gui/dialogs/login_dialog.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/system/text.h"

#include <cstdlib>
#include <cstring>

namespace client {

namespace {

constexpr DWORD kPatience = 300000; // in ms, for a connection and for an answer
constexpr int kTooLarge = 413;

std::string Utf8(const C_StringU& text)
{
    C_StringA narrow;
    C_StringU::ToUtf8(text, narrow);
    return std::string(narrow.GetView());
}

C_StringU Wide(std::string_view utf8)
{
    C_StringU text;
    C_StringU::FromUtf8(utf8.data(), static_cast<int32_t>(utf8.size()), text);
    return text;
}

C_StringU ErrorSentence(uint32_t error)
{
    return C_StringU(std::u16string_view(SystemErrorText(error)));
}

// Such a body ends where the connection ends, so an incomplete one can't be told from a complete one.
bool EndsWithConnection(const HttpAnswer& answer)
{
    return answer.GetHeader("Content-Length").empty() && answer.GetHeader("Transfer-Encoding").empty();
}

// Servers adapt to the kind of client that this name tells.
const char* UserAgent(const S_StartParameters& start)
{
    if (start.identifyAsJava)
        return "Java/1.6.0_16";
    if (start.identifyAsHtml || start.identifyAsHtml5)
        return "Mozilla/4.0 (compatible; MSIE 8.0; Windows NT 6.1; WOW64; Trident/4.0; SLCC2; .NET CLR 2.0.50727; "
               ".NET CLR 3.5.30729; .NET CLR 3.0.30729; Media Center PC 6.0; InfoPath.2; .NET4.0C; .NET4.0E)";
    if (start.identifyAsIos)
        return "Quarn iClient/1.1 CFNetwork/548.1.4 Darwin/11.0.0";
    return "Quarn.DeskFront";
}

} // namespace

C_HttpTransport::C_HttpTransport(C_Client__Communicator& communicator)
    : mCommunicator(communicator)
{
    HttpSettings& settings = mSession.GetSettings();
    settings.userAgent = UserAgent(communicator.GetStartParameters());
    settings.connectTimeout = settings.receiveTimeout = kPatience;
    ChooseProxy();
}

// A demand for no proxy wins over a given one. A given proxy that can't be parsed is logged and
// then ignored. In that case, and without any proxy given, the settings keep their default, and
// the environment variable is read only for the log.
void C_HttpTransport::ChooseProxy()
{
    const S_StartParameters& start = mCommunicator.GetStartParameters();
    HttpSettings& settings = mSession.GetSettings();
    if (start.noProxy) {
        settings.proxyUse = HttpSettings::Proxy::None;
        g_HttpLog.WriteLine("Verwendeter Proxy = kein Proxy");
        return;
    }
    std::string proxy = Utf8(start.proxy);
    if (!proxy.empty() && CrackHttpUrl("http://" + proxy)) {
        settings.proxyUse = HttpSettings::Proxy::Given;
        settings.proxy = std::move(proxy);
        g_HttpLog.WriteLine("Proxy = " + WithoutLogins(settings.proxy));
        return;
    }
    if (!proxy.empty()) {
        C_StringU text;
        text.Format(texts::kBadProxy.ForThread(), start.proxy.GetText());
        g_HttpLog.WriteLine(WithoutLogins(Utf8(text)));
    }
    const char* const known = std::getenv(start.secure ? "https_proxy" : "http_proxy");
    const std::string name = known ? known : "DIRECT";
    g_HttpLog.WriteLine("Proxy = " + WithoutLogins(name));
}

std::string C_HttpTransport::Url(const C_StringU& host, int32_t port, const std::string& path) const
{
    const char* const scheme = mCommunicator.GetStartParameters().secure ? "https://" : "http://";
    return scheme + Utf8(mCommunicator.GetStartParameters().login) + Utf8(host) + ":" + std::to_string(port) + path;
}

// While start failures are being recorded, the text joins them and they are reported together;
// otherwise it gets a message box of its own. Callers rely on this not returning: AskRedirector
// uses its parsed address right after the check that leads here.
void C_HttpTransport::ReportAndEnd(const C_StringU& text, const C_StringU& caption)
{
    if (mCommunicator.RecordStartFailure(text))
        mCommunicator.ReportStartFailures();
    else
        ShowMessage(0, text, caption, MB_ICONSTOP);
    TerminateProcessNow(kExitConnection);
}

// --- The redirector -------------------------------------------------------------------------------------------------

bool C_HttpTransport::Open()
{
    const S_StartParameters& start = mCommunicator.GetStartParameters();
    g_HttpLog.WriteLine(WithoutLogins(Utf8(start.commandLine)));
    if (!OpenEither(Report::Failures)) {
        PostMessageIfWindow(mCommunicator.GetMainFrame()->GetWindow(), kConnectionFailedMessage);
        return false;
    }
    // OpenEither also returns true for an error status, because a server did answer. Only here
    // does such a status end the start.
    if (mStatus != kHttpOk) {
        C_StringU sentence;
        sentence.Format(texts::kHttpFailed.ForThread(), Wide(mStatusLine).GetText());
        ReportAndEnd(start.host.Concat(start.path).Concat(u":\n\n").Concat(sentence));
    }
    return true;
}

bool C_HttpTransport::Reopen()
{
    constexpr int kNoAnswer = 500;
    mbConnected = false;
    mPackagePort = 0;
    // Set beforehand because AskRedirector changes mStatus only when an answer arrives. Without
    // this, a silent server would leave the kHttpOk of the earlier connection to be reported as
    // the last error.
    mStatus = kNoAnswer;
    if (OpenEither(Report::Nothing) && mStatus == kHttpOk)
        return true;
    mCommunicator.OnWaitTick(false);
    mCommunicator.miLastError = mStatus;
    g_HttpLog.WriteLine("Reconnect failed: " + std::to_string(mStatus) + " - " +
                        std::to_string(mCommunicator.miLastHttpError));
    return false;
}

// With a backup host, the first attempt is made with Report::Nothing, so that an unreachable main
// host is not reported while there is still a second one to ask. An error status from the main
// host counts as an answer, and the backup host is then not asked.
bool C_HttpTransport::OpenEither(Report report)
{
    const S_StartParameters& start = mCommunicator.GetStartParameters();
    const bool hasBackup = !start.backupHost.IsEmpty();
    mbUsingBackupHost = false;
    if (AskRedirector({start.host, start.port, start.path}, hasBackup ? Report::Nothing : report))
        return true;
    if (!hasBackup)
        return false;
    mCommunicator.SetFeState(C_Client__ComController::kConnected);
    mbUsingBackupHost = AskRedirector({start.backupHost, start.backupPort, start.backupPath}, report);
    if (mbUsingBackupHost)
        g_HttpLog.WriteLine("Warning: Connection established via backup host.");
    return mbUsingBackupHost;
}

// True means that a server answered, not that a session was found: the caller has to look at
// mStatus as well. mbConnected is set only after a usable redirection.
bool C_HttpTransport::AskRedirector(const S_Host& host, Report report)
{
    if (host.name.IsEmpty())
        return false;
    HttpRequest request{.method = "POST", .url = Url(host.name, host.port, Utf8(host.path))};
    const std::optional<HttpAddress> address = CrackHttpUrl(request.url);
    if (!address) {
        C_StringU text;
        text.Format(texts::kBadAddress.ForThread(), Wide(WithoutLogins(request.url)).GetText());
        ReportAndEnd(text);
    }

    // The answer is one line; what follows it is not read.
    constexpr size_t kLongestLine = 99;
    std::string line;
    // At least one character has to precede the line end, so "\r\n" alone is not complete but
    // "4711\r\n" is. TakeRedirection depends on this when it looks at the first character.
    const auto isComplete = [&line] { return line.size() >= 3 && line.ends_with("\r\n"); };
    request.takeBody = [&](std::span<const uint8_t> bytes) {
        for (size_t i = 0; i < bytes.size() && line.size() < kLongestLine && !isComplete(); ++i)
            line += static_cast<char>(bytes[i]);
        // False ends the reading. A line that reaches 99 characters stops here and is refused
        // below, even if it happens to end with "\r\n".
        return line.size() < kLongestLine && !isComplete();
    };
    HttpAnswer answer;
    if (!PostToRedirector(request, answer, line, report)) {
        if (report == Report::Failures)
            ReportConnectError(*address, GetLastError());
        return false;
    }
    mStatus = answer.status;
    mStatusLine = answer.headers.substr(0, answer.headers.find("\r\n"));
    // Read before the status is checked, so error answers can set the version too. An answer
    // without this header leaves the version of an earlier one in force.
    const std::string version = answer.GetHeader("X-Sock-Ver");
    if (!version.empty())
        mSocketVersion = ParseInt(version);
    // Port, path and mbConnected stay as they were; the callers deal with the status.
    if (mStatus != kHttpOk)
        return true;
    if (!isComplete() || line.size() >= kLongestLine) {
        // Guest networks answer every request with a page of their own until the user has logged in there.
        if (report == Report::Nothing)
            return false;
        C_StringU text;
        text.Format(texts::kBadRedirectorAnswer.ForThread(), Wide(line).GetText());
        ReportAndEnd(text, texts::kHttpErrorTitle.ForThread());
    }
    TakeRedirection(*address, line);
    mbConnected = true;
    return true;
}

// Repeats the request with a new login until the answer is no longer a demand for one. `line` is
// the string that the request's takeBody fills. With Report::Failures, a false result means that
// the sending itself failed, since a cancelled login ends the process; so the caller can read the
// reason from GetLastError.
bool C_HttpTransport::PostToRedirector(HttpRequest& request, HttpAnswer& answer, std::string& line, Report report)
{
    request.headers.Add("Pragma: no-cache");
    request.keepWaiting = [this](DWORD elapsed) { return mCommunicator.ContinueWaiting(FD_CONNECT, elapsed); };
    while (mSession.SendOrRepeat(request, answer)) {
        g_HttpLog.WriteLine(answer.headers);
        if (answer.status != kHttpLoginWanted && answer.status != kHttpProxyLoginWanted)
            return true;
        line.clear(); // drop the page that asks for the login
        if (AskForLogin(answer))
            continue;
        if (report == Report::Nothing)
            return false;
        ReportAndEnd(texts::kProxyLoginFailed.ForThread());
    }
    return false;
}

// The login goes into the session's settings, so the packages sent later use it as well. False
// means that the user cancelled the dialog, and the old settings then stay.
bool C_HttpTransport::AskForLogin(const HttpAnswer& answer)
{
    HttpSettings& settings = mSession.GetSettings();
    // Example: the proxy asks with status 407 and `Basic realm="gate"`, which is remembered. If a
    // 401 with the very same text follows, it is taken as the proxy's, and the dialog asks for the
    // proxy login again.
    bool isProxy = answer.status == kHttpProxyLoginWanted;
    const std::string question = answer.GetHeader(isProxy ? "Proxy-Authenticate" : "WWW-Authenticate");
    if (isProxy)
        mProxyQuestion = question;
    else // some proxies answer a wrong password with the server's status 401
        isProxy = !question.empty() && question == mProxyQuestion;
    C_LoginDlg dialog(isProxy ? u"Proxy" : u"HTTP");
    if (dialog.DoModal() != IDOK)
        return false;
    (isProxy ? settings.proxyUser : settings.user) = Utf8FromWide(dialog.user);
    (isProxy ? settings.proxyPassword : settings.password) = Utf8FromWide(dialog.password);
    // The scheme comes from the header that belongs to the status, not from isProxy: for a 401
    // that was recognised as the proxy's, it is in wantedLogin. Without a scheme, Basic is used.
    const std::optional<HttpLogin> wanted =
        answer.status == kHttpProxyLoginWanted ? answer.wantedProxyLogin : answer.wantedLogin;
    (isProxy ? settings.proxyLogin : settings.login) = wanted.value_or(HttpLogin::Basic);
    return true;
}

// The redirector answers with a port, "4711", or with a path that contains the session, "/srv/42".
void C_HttpTransport::TakeRedirection(const HttpAddress& redirector, const std::string& where)
{
    std::string path;
    if (where[0] == '/') {
        mPackagePort = redirector.port;
        path = where.substr(0, where.find_first_of("\r\n"));
    } else {
        mPackagePort = static_cast<uint16_t>(ParseInt(where));
    }
    // Example with the redirector at "/gate" and the answer "/srv/42": version 0 gives
    // "/gate/srv/42", kSessionInQuery gives "/gate?CSID=srv/42", and other versions give
    // "/srv/42". A lone "/" counts as empty, or version 0 would produce "//srv/42". After an
    // answer with just a port, `path` is empty, and version 0 goes back to "/gate" on the new
    // port.
    const std::string start = redirector.path == "/" ? "" : redirector.path;
    if (mSocketVersion == 0)
        mPackagePath = start + path;
    else if (mSocketVersion == kSessionInQuery)
        mPackagePath = start + "?CSID=" + path.substr(path.empty() ? 0 : 1);
    else
        mPackagePath = path;
}

void C_HttpTransport::ReportConnectError(const HttpAddress& redirector, uint32_t error)
{
    if (!mCommunicator.mbCOMCloseReceived)
        mCommunicator.SetFeState(C_Client__ComController::kHttpError);
    mCommunicator.miLastHttpError = static_cast<int32_t>(error);
    const bool notReached = error == ERROR_INTERNET_NAME_NOT_RESOLVED || error == ERROR_INTERNET_CANNOT_CONNECT;
    C_StringU text;
    if (notReached)
        text.Format(texts::kCannotConnect.ForThread(), Wide(redirector.host).GetText(),
                    static_cast<int>(redirector.port), ErrorSentence(error).GetText(), static_cast<int>(error));
    else
        text.Format(u"%s (%i)", ErrorSentence(error).GetText(), static_cast<int>(error));
    // Without a demand for HTTP, a plain connection was tried first, and the user knows already that nobody answers.
    const bool isKnown = notReached && !mCommunicator.GetStartParameters().forceHttp;
    // RecordStartFailure has to come first in the condition: a failure that the user knows already
    // gets no message box but is still recorded.
    if (!mCommunicator.RecordStartFailure(text) && !isKnown)
        ShowMessage(0, text, u"HTTP", MB_ICONSTOP);
}

// --- Packages -------------------------------------------------------------------------------------------------------

I_Transport::Sent C_HttpTransport::Send(const S_OutgoingPackage& package)
{
    g_HttpLog.WriteLine({});
    g_HttpLog.WriteLine("Starting new HTTPRequest:");
    const S_StartParameters& parameters = mCommunicator.GetStartParameters();
    // The port and path came from the redirector that answered, so they are valid only together
    // with that host.
    const C_StringU& host = mbUsingBackupHost ? parameters.backupHost : parameters.host;
    // The request keeps only a pointer to these bytes, so they have to live until SendOrRepeat is
    // done.
    C_WireBytes bytes(package, mCommunicator);
    HttpRequest request{.method = "POST", .url = Url(host, mPackagePort, mPackagePath), .bodySource = &bytes};
    request.headers.Add("Pragma: no-cache");
    request.keepWaiting = [this](DWORD elapsed) { return mCommunicator.ContinueWaiting(FD_READ, elapsed); };
    // takeBody appends, so remains of an earlier reply would end up in front of this one.
    mReply.clear();
    // Reading stops at the end of the package, even when the connection stays open.
    request.takeBody = [this](std::span<const uint8_t> part) {
        mReply.insert(mReply.end(), part.begin(), part.end());
        const int64_t whole = HttpReplySize(mReply);
        // Reading goes on while the size is known and bytes are missing: with a size of 5000 and
        // 1200 bytes read, more is taken. A negative size stops it at once.
        return whole >= 0 && mReply.size() < static_cast<size_t>(whole);
    };
    HttpAnswer answer;
    // The server recognises a package that arrives twice by its counter. Older servers would hear the user twice.
    request.takesNewConnection = !package.counter;
    const bool isAnswered = mSession.SendOrRepeat(request, answer);
    // Read before anything is logged, since later calls can overwrite the thread's last error.
    const DWORD error = isAnswered ? 0 : GetLastError();
    if (!isAnswered) {
        g_HttpLog.WriteLine("SendRequestEx done", static_cast<int32_t>(error));
        mReply.clear();
        ReportHttpError(error, package.isHeartbeat);
        return Sent::No;
    }
    g_HttpLog.WriteLine(answer.headers);
    g_HttpLog.WriteLine("QueryInfoStatusCode done", answer.status);
    if (answer.status != kHttpOk) {
        mReply.clear();
        // Handed back as a result of its own, without marking the connection as broken.
        if (answer.status == kTooLarge)
            return Sent::TooLarge;
        // The status is no WinINet error and would fall outside the range that ReportHttpError
        // counts, so a fixed error from that range stands for it. Passing false for `retry` makes
        // the connection count as broken at once, for heartbeats too.
        ReportHttpError(ERROR_INTERNET_INVALID_URL, false);
        mCommunicator.miLastError = answer.status;
        return Sent::No;
    }
    // An impossible length (-1) passes here: Receive drops such a package as broken.
    if (const int64_t whole = HttpReplySize(mReply); whole > static_cast<int64_t>(mReply.size())) {
        // Since these versions a session can be taken up again after a break, so the user's work is not lost.
        if (EndsWithConnection(answer) || mCommunicator.GetProtocolVersion() >= kFirstCountedVersion) {
            // The missing rest is handled as an aborted connection instead of ending the process.
            // For a heartbeat this is one more error in the streak; for other packages the
            // connection is broken now.
            g_HttpLog.WriteLine("Read done", static_cast<int32_t>(mReply.size()));
            mReply.clear();
            ReportHttpError(ERROR_INTERNET_CONNECTION_ABORTED, package.isHeartbeat);
            return Sent::No;
        }
        // Reached only with older protocol versions, when the headers announced how the body ends
        // and it still came up short. The session can't be resumed there, so the process ends.
        C_StringU text = texts::kBrokenReply.ForThread();
        if (mReply.empty())
            text += texts::kEmptyReply.ForThread();
        else
            text.AppendFormat(texts::kPartOfReply.ForThread(), static_cast<int>(mReply.size()),
                              static_cast<int>(whole));
        text += texts::kWhereReplyBroke.ForThread();
        ReportAndEnd(text, texts::kBrokenReplyTitle.ForThread());
    }
    // An answered request ends the streak of errors that heartbeats may have begun.
    mRetries = 0;
    g_HttpLog.WriteLine("Read done", static_cast<int32_t>(mReply.size()));
    g_HttpLog.WriteLine("Ending HTTPRequest");
    mCommunicator.OnWaitTick(false);
    mCommunicator.DeliverLetThroughClicks();
    return Sent::Yes;
}

// The reply is decoded only here, not in Send: its key may have come with the package before and takes effect only
// after that one was answered.
I_Transport::S_Received C_HttpTransport::Receive(bool withCounter)
{
    // Leaves mReply empty, so a reply can't be decoded twice.
    std::vector<uint8_t> reply = std::exchange(mReply, {});
    return DecodeHttpReply(reply, withCounter, mCommunicator);
}

// Returns whether the connection now counts as broken. With `retry`, as for heartbeats, a few errors in a row are
// ignored.
bool C_HttpTransport::ReportHttpError(uint32_t error, bool retry)
{
    constexpr int32_t kLongestStreak = 10;
    constexpr uint32_t kFirstHttpError = 12000;
    constexpr uint32_t kLastHttpError = 12156;
    // Other errors are not held against the connection, and they also end a streak.
    if (error < kFirstHttpError || error > kLastHttpError) {
        mRetries = 0;
        return false;
    }
    g_HttpLog.WriteLine("While transfering HTTP data, the following error occured:", static_cast<int32_t>(error),
                        Utf8(ErrorSentence(error)));
    // Nine failed heartbeats in a row return false here; the tenth makes mRetries 10 and breaks
    // the connection. Without `retry` nothing is counted and the first error is enough.
    if (retry && ++mRetries < kLongestStreak)
        return false;
    mRetries = 0;
    // kHttpError is left in place, so that ReportConnectError's state is not replaced by the more
    // general one.
    if (mCommunicator.GetFeState() != C_Client__ComController::kHttpError)
        mCommunicator.SetFeState(C_Client__ComController::kBroken);
    mCommunicator.miLastHttpError = static_cast<int32_t>(error);
    return true;
}

} // namespace client
