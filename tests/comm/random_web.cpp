// Random web requests, and packages that travel over HTTP. What comes of them must be the same as in an earlier run.

#include "tests/comm/random_exchange.h"
#include "tests/control/web_server.h"

#include "base/process/message_box.h"
#include "comm/http_transport.h"
#include "comm/start_parameters.h"
#include "comm/timed_log.h"
#include "comm/web_requests.h"
#include "sample/record.h"

#include "platform/dialog/message_box.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <regex>

using namespace client;

namespace random_connections {

// --- Web requests ---------------------------------------------------------------------------------------------------

// The variables of the system's proxy, which may be set where the tests run.
class ProxyVariables
{
public:
    // Remembers whether a variable was unset or merely empty, since the two can mean different
    // things to a program that reads them.
    ProxyVariables()
    {
        for (const char* name : kNames) {
            const char* const value = std::getenv(name);
            mFormer.push_back(value ? std::optional<std::string>(value) : std::nullopt);
        }
    }
    ~ProxyVariables()
    {
        // Relies on mFormer having the order of kNames; a variable that was unset before is unset
        // again.
        for (size_t i = 0; i < mFormer.size(); ++i)
            Set(kNames[i], mFormer[i]);
    }
    void Clear() const
    {
        // Removes the variables instead of emptying them. The destructor brings the former values
        // back.
        for (const char* name : kNames)
            Set(name, std::nullopt);
    }
    // An empty word, four of the six, unsets the variable; the others give it a proxy with or
    // without a scheme and login.
    void Choose(Chance& chance) const
    {
        for (const char* name : kNames) {
            const std::string value = chance.Word("||||proxy:80|http://anna:pw@proxy:81");
            Set(name, value.empty() ? std::nullopt : std::optional(value));
        }
    }

private:
    static constexpr const char* kNames[] = {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy",
                                             "ALL_PROXY",  "no_proxy",    "NO_PROXY"};
    static void Set(const char* name, const std::optional<std::string>& value)
    {
        // The 1 makes setenv replace a value that is already there.
        value ? setenv(name, value->c_str(), 1) : unsetenv(name);
    }
    std::vector<std::optional<std::string>> mFormer;
};

// Reads, sends or asks for something with random settings, and returns what came of it.
std::string AskOnce(Chance& chance, const std::string& place)
{
    S_WebSettings settings{.proxy = chance.OneIn(4) ? sample::Text(place) : u"DIRECT"}; // the server is a proxy, too
    settings.sendsLogin = chance.OneIn(3);
    settings.user = chance.OneIn(2) ? u"anna" : u"";
    settings.password = chance.OneIn(2) ? u"pw" : u"";
    settings.timeout = chance.One({-1, 5000});
    settings.header.SetContentType(
        chance.Word("||text/plain|text/html FORCEASCII|a/b FORCEUNICODE|a/b FORCEUNICODE FORCEASCII").c_str());
    // Adds up to two lines, some of which clash with the request itself: a Content-Length of 9
    // fits none of the bodies below, which have 0, 4 or 7 bytes.
    for (int lines = chance.UpTo(3); lines > 0; --lines)
        settings.header.lines.Add(
            chance.Word("X-One: 1|Referer: me|Content-Length: 9|Transfer-Encoding: x|Accept: text/*").c_str());
    // The settings are global and hold until the next call, so each request replaces them as a
    // whole.
    SetWebSettings(settings);

    const std::string login = chance.OneIn(5) ? "user:pw@" : "", path = chance.Word("/|/a b|/a?b=1#c|/long/path.txt");
    // One address in ten is not a usable web address, so the request has to fail before it reaches
    // the server.
    const std::string address =
        chance.OneIn(10) ? chance.Word("ftp://a/b|nothing||http:") : "http://" + login + place + path;
    const C_StringU url = C_StringA(address.c_str()).ToStringU();
    const C_StringA body = chance.Word("|note|a=1&b=2").c_str();
    // Used twice: it adds a line to the request's own header and is also passed to the uploads.
    // The line has the same name as one that the settings may bring, so the two can meet in one
    // request.
    const bool flag = chance.OneIn(2);
    C_HTTP_Header own;
    if (flag)
        own.lines.Add("X-One: own");
    if (chance.OneIn(3))
        own.contentType = "own/type";
    // 0 to 2 read a part of the document, 3 and 4 upload, and both 5 and 6 run a free request, the
    // only kind that uses the header built above.
    const int kind = chance.UpTo(7);
    const bool isDone = kind == 0   ? ReadUrl(url, DocumentPart::Text)
                        : kind == 1 ? ReadUrl(url, DocumentPart::Bytes)
                        : kind == 2 ? ReadUrl(url, DocumentPart::Headers)
                        : kind == 3 ? UploadUrlText(url, body, flag)
                        : kind == 4 ? UploadUrlBlob(url, body, flag)
                                    : ExecuteHttpRequest(url, chance.Word("|GET|POST|PUT|G T").c_str(), body, own);
    // The result lies in global state that the next request changes, so it is turned into text
    // right away.
    const S_WebResult& result = GetHttpState().result;
    return std::to_string(kind) + (isDone ? " done " : " failed ") + std::to_string(result.status) + '\n' +
           result.headers + std::string(result.body.begin(), result.body.end()) + '\n' + result.errorText.GetText() +
           '\n';
}

TEST(RandomConnections, AskWebServers)
{
    const TestStage stage;
    const ProxyVariables variables;
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        Chance chance(seed);
        // Declared before the server, whose handler refers to it. It changes only between
        // requests, and each request gets the same answer whatever its path: a client that follows
        // a redirect to /b meets the redirect again.
        std::string answer;
        WebServer server([&](const std::string&) { return answer; });
        const std::string place = server.Place();
        std::string story;
        // Eight requests share one server and one Chance, so each depends on the draws of those
        // before it.
        for (int i = 0; i < 8; ++i) {
            // Repeating a word raises its share: 200 comes in three of seven cases.
            const std::string status = chance.Word("200 OK|200 OK|200 OK|404 Not here|302 Found|500 Broken|401 Who?");
            const std::string page = chance.Word("||Hello|<html>A page</html>|Zero");
            answer = WebServer::Answer(
                status, page, chance.Word("||X-Two: 2\r\n|WWW-Authenticate: Basic realm=\"a\"\r\n|Location: /b\r\n"));
            story += AskOnce(chance, place);
        }
        // Chosen after the requests, for the description of the proxy below. The values stay for
        // the next seed, whose requests name DIRECT or the server itself as their proxy.
        variables.Choose(chance);
        SetWebSettings({.proxy = sample::Text(chance.Word("|preconfig|DIRECT|[direct]|other:82"))});
        story += server.GetHeard() + Narrow(DescribeProxySettings(chance.OneIn(3) ? u"PRECONFIG" : u""));
        // The port differs from run to run.
        ExpectOutcome(kOutcomes, "requests " + std::to_string(seed),
                      std::regex_replace(story, std::regex(place), "HERE"));
    }
    // Puts the global settings back to their defaults, so that later tests do not inherit the last
    // proxy.
    SetWebSettings({});
}

// --- Packages over HTTP ---------------------------------------------------------------------------------------------

// Collects the log of all HTTP connections, which stays open until the program ends.
std::string TakeHttpLog()
{
    // Static because the open stream keeps the addresses of text and size and goes on writing to
    // them after the function has returned.
    static char* text = nullptr;
    static size_t size = 0, taken = 0;
    // The initializer runs on the first call only; the comma turns the opening into a value for
    // the flag.
    [[maybe_unused]] static const bool isOpen = (g_HttpLog.Open(open_memstream(&text, &size)), true);
    // Returns just what was added since the last call: with 300 characters taken and a size of
    // 450, the last 150. The start is computed anew each time, as the buffer may move when it
    // grows.
    const std::string lines(text ? text + taken : "", size - taken);
    taken = size;
    return std::regex_replace(lines, std::regex("0x[0-9A-F]{8}"), "thread"); // its number differs
}

// Opens a connection, sends packages and opens it again, while the server answers anything.
class HttpVisit
{
public:
    // The exchange hands out the login question once and clears the flag in the same step; the
    // requests after it get mAnswer. The start parameters follow in the body because they need the
    // port and the client.
    explicit HttpVisit(uint32_t seed)
        : mChance(seed)
        , mServer([this](const std::string&) { return mbWantsLogin.exchange(false) ? mLoginQuestion : mAnswer; })
        , mPort(mServer.Place("").substr(1))
        , mPlaces("/srv/42\r\n|/7\r\n|" + mPort + "\r\n")
        , mFrame(mStory)
        , mClient(mFrame, mChance, mStory)
    {
        SetStartParameters();
    }
    // Runs before the members are destroyed, so the frame has forgotten the client by the time the
    // client goes.
    ~HttpVisit() { mFrame.SetCommunicator(nullptr); }

    std::string Play()
    {
        // The text returned below is built while the transport still exists, so anything the
        // server hears during its destruction is not part of it.
        C_HttpTransport transport(mClient);
        try {
            if (mChance.OneIn(6))
                ChooseAnswer(mPlaces);
            else // in most cases there is a connection for the packages
                mAnswer = WebServer::Answer("200 OK", mChance.Word(mPlaces), mChance.Word("|X-Sock-Ver: 8\r\n"));
            // Has to precede Open, whose first request is the one to be met with the question.
            WantLogin();
            // The operands of << are evaluated from left to right, so the connection is opened
            // before its state is asked.
            mStory << "opens " << transport.Open() << transport.IsConnected() << transport.HoldsSession() << '\n';
            // Takes up to eight steps, each either a reopening or an exchange, and stops as soon
            // as the connection is lost.
            for (int i = 0; i < 8 && transport.IsConnected(); ++i) {
                if (mChance.OneIn(5)) {
                    ChooseAnswer(mPlaces);
                    mStory << "reopens " << transport.Reopen();
                } else {
                    Exchange(transport, i);
                }
                mStory << ' ' << mClient.GetFeState() << ' ' << mClient.miLastError << ' ' << mClient.miLastHttpError
                       << '\n';
            }
        } catch (const platform::ProcessEnded& end) {
            // What was told before the end is kept, and the server's side is still added below.
            mStory << "ends with " << end.exitCode << '\n';
        }
        return mStory.str() + mServer.GetHeard();
    }
    // Lets the test replace the port, which differs from run to run, in the finished text.
    const std::string& GetPort() const { return mPort; }

private:
    void SetStartParameters()
    {
        mClient.SetProtocolVersion(mChance.One({100, 1021}));
        S_StartParameters& start = mClient.GetStartParameters();
        start.host = u"localhost";
        start.backupHost = mChance.OneIn(2) ? u"localhost" : u"";
        start.port = mChance.OneIn(4) ? 1 : std::stoi(mPort); // nobody listens at port 1
        // Unlike the main port, this one is never spoiled, so a backup host is enough to reach the
        // server. WantLogin relies on that.
        start.backupPort = std::stoi(mPort);
        start.path = sample::Text(mChance.Word("|/|/app"));
        start.login = sample::Text(mChance.Word("||anna:pw@"));
        start.proxy = sample::Text(mChance.Word("|localhost:" + mPort + "|not a proxy")); // the server is one, too
        start.noProxy = mChance.OneIn(2);
        start.forceHttp = mChance.OneIn(2);
        mClient.mbRecordsFailures = mChance.OneIn(4);
        start.identifyAsJava = mChance.OneIn(6);
        start.identifyAsHtml = mChance.OneIn(6);
    }
    // The first request is answered with the question who the user is.
    void WantLogin()
    {
        const S_StartParameters& start = mClient.GetStartParameters();
        // Follows the choices in SetStartParameters and must change with them. If no request can
        // arrive, neither a question nor an answer for the dialog is prepared; both would be left
        // over.
        const bool isReached = start.port != 1 || !start.backupHost.IsEmpty();
        if (!isReached || !mChance.OneIn(4))
            return;
        // The question comes either from the web server itself, with 401, or from a proxy, with
        // 407.
        mLoginQuestion = mChance.OneIn(2)
                             ? WebServer::Answer("401 Who?", "page", "WWW-Authenticate: Basic realm=\"a\"\r\n")
                             : WebServer::Answer("407 Who?", "page", "Proxy-Authenticate: Basic realm=\"a\"\r\n");
        // Set after the text, because the server may take the question as soon as it sees the
        // flag.
        mbWantsLogin = true;
        // Two of three logins are confirmed, the others cancelled.
        const int last = mChance.One({VK_RETURN, VK_RETURN, VK_ESCAPE});
        // The key is captured by value, since the dialog appears only after this method has
        // returned.
        Answers().Dialog([last](HWND) { Screen().Type(u"anna").Key(VK_TAB).Type(u"pw").Key(last); });
    }
    // The pages are alternatives separated by bars. One time in five they are ignored for pages
    // that name no usable place, among them one with 150 equal characters.
    void ChooseAnswer(const std::string& pages)
    {
        const std::string status = mChance.Word("200 OK|200 OK|200 OK|200 OK|404 Not here|413 Too large|500 Broken");
        const std::string page =
            mChance.Word(mChance.OneIn(5) ? "|<html>Welcome</html>|4711\n|" + std::string(150, 'x') : pages);
        mAnswer = WebServer::Answer(status, page, mChance.Word("||X-Sock-Ver: 8\r\n|X-Sock-Ver: 1\r\n"));
    }
    void Exchange(C_HttpTransport& transport, int32_t counter)
    {
        // Drawn even if a proper reply replaces it below, so a quarter of the exchanges end with a
        // status or page that is no package at all.
        ChooseAnswer("");
        if (!mChance.OneIn(4)) {
            // The reply has a counter in any case, because Receive is asked for one below, even if
            // the package sent had none.
            const std::vector<uint8_t> reply = MakeReply(mChance, AnyBytes(mChance, 50), true);
            // Built from a range, so that zero bytes within the reply do not cut it short.
            mAnswer = WebServer::Answer("200 OK", {reply.begin(), reply.end()});
        }
        const std::vector<uint8_t> records = AnyBytes(mChance, 40);
        S_OutgoingPackage package{.records = records};
        // The counter is the number of the step, so reopenings leave gaps: if step 1 reopens, 0
        // may be followed by 2.
        if (mChance.OneIn(2))
            package.counter = counter;
        package.isHeartbeat = mChance.OneIn(2);
        mStory << "sends " << static_cast<int>(transport.Send(package));
        // Asked whatever Send has returned, so the story also shows what is received after a
        // failed sending.
        const I_Transport::S_Received received = transport.Receive(true);
        mStory << " gets " << received.size << ' ' << received.counter << ' ' << received.serverEnded;
    }

    // The order of the members matters: the answers and the flag exist before the server that
    // reads them and outlive it, mPort precedes mPlaces, which contains it, and the story precedes
    // the frame and the client, which refer to it.
    Chance mChance;
    std::string mAnswer, mLoginQuestion;
    std::atomic<bool> mbWantsLogin{false};
    WebServer mServer;
    const std::string mPort, mPlaces;
    std::ostringstream mStory;
    AnyFrame mFrame;
    AnyClient mClient;
};

TEST(RandomConnections, TravelOverHttp)
{
    setenv("DESKFRONT_CHANNEL_KEY", "shared", 1); // other tests set it, too
    std::string told;
    // Collects messages in a string outside the visit, so they stand together after the visit's
    // story, not between its steps.
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU& caption, UINT) {
        told += "  told " + Narrow(caption) + ": " + Narrow(text) + '\n';
        return IDOK;
    });
    const ProxyVariables variables;
    // A proxy set on the machine could otherwise divert the requests and change the outcomes.
    variables.Clear();
    for (uint32_t seed = 1; seed <= 80; ++seed) {
        const TestStage stage;
        // Discards what was logged before, including by the end of the previous visit, so that it
        // does not count for this seed.
        TakeHttpLog();
        told.clear();
        HttpVisit visit(seed);
        const std::string whole = visit.Play() + told + TakeHttpLog();
        ExpectOutcome(kOutcomes, "http " + std::to_string(seed),
                      std::regex_replace(whole, std::regex(visit.GetPort()), "PORT"));
    }
    // The handler refers to the local string and must not outlive it.
    SetMessageHandler(former);
}

} // namespace random_connections
