// The server reads web pages through the client.

#include "tests/control/asking.h"
#include "tests/control/web_server.h"

#include "base/process/registry_access.h"
#include "comm/timed_log.h"
#include "comm/web_requests.h"
#include "diagnostics/log_file.h"
#include "forms/windows/form_tooltip.h"

#include "platform/net/certificate_store.h"
#include "platform/system/clock.h"
#include "platform/system/code_pages.h"
#include "platform/system/paths.h"

#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>

using namespace client;
using ::testing::HasSubstr;
using ::testing::Not;
using ::testing::StartsWith;

namespace web_commands_test {

std::u16string Wide(const std::string& text)
{
    return {text.begin(), text.end()};
}

struct S_Options
{
    std::string proxy = "DIRECT";
    const char16_t* user = u"";
    const char16_t* password = u"";
    bool sendsLogin = false;
    const char* headers = "";
    int32_t timeout = -1;
};

class WebCommands : public Asking
{
protected:
    ~WebCommands() override { SetWebSettings({}); }

    C_Buffer Head(const S_Options& options, const char16_t* type)
    {
        return Record(Wide(options.proxy).c_str(), options.user, options.password, type);
    }
    std::string Read(int32_t code, const std::string& url, const S_Options& options = {})
    {
        C_Buffer fields = Head(options, u"");
        sample::Append(fields, Record(Wide(url).c_str(), options.sendsLogin, options.timeout, options.headers));
        return Shown(Ask(code, fields));
    }
    std::string Send(int32_t code, const std::string& url, const std::string& body, const char16_t* type = u"")
    {
        C_Buffer fields = Head({}, type);
        sample::Append(fields, Record(Wide(url).c_str(), static_cast<int32_t>(body.size()), body));
        return Shown(Ask(code, fields));
    }
    std::string Execute(const char16_t* method, const std::string& url, const std::string& body = {},
                        const S_Options& options = {})
    {
        C_Buffer fields = Head(options, u"text/plain ForceAscii");
        sample::Append(fields, Record(options.sendsLogin, options.timeout, options.headers, method, Wide(url).c_str(),
                                      static_cast<int32_t>(body.size()), body));
        return Shown(Ask(COM_OOB_HTTP_ExecuteRequest, fields));
    }
};

// The path of the request chooses the answer.
std::string Play(const std::string& request)
{
    const size_t start = request.find('/');
    const std::string path = request.substr(start, request.find(' ', start) - start);
    const auto answer = [](const auto&... parts) { return WebServer::Answer(parts...); };
    if (path == "/hello")
        return answer("200 OK", "Hello");
    if (path == "/wide")
        return answer("200 OK", std::string("W\0i\0d\0e\0", 8));
    if (path == "/chunks")
        return "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n3\r\nabc\r\n2\r\nde\r\n0\r\n\r\n";
    if (path == "/moved")
        return answer("302 Found", "", "Location: http://elsewhere.example/\r\n");
    if (path == "/echo")
        return answer("200 OK", request.substr(request.find("\r\n\r\n") + 4));
    if (path == "/ticket")
        return answer("200 OK", "", "Set-Cookie: ticket=7\r\n");
    if (path == "/head")
        return "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\n";
    if (path == "/silent")
        return {};
    return answer("404 Not Found", "gone");
}

TEST_F(WebCommands, DocumentsAreReadAndSent)
{
    WebServer server(Play);
    const std::string gone = "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\n";
    const auto text = [](const char* expected) {
        C_Buffer record = Record(true);
        record.WriteStringKindA(expected);
        return Shown(record);
    };
    const auto failure = [](const std::string& expected) {
        C_Buffer record = Record(false);
        record.WriteStringKindA(expected.c_str());
        return Shown(record);
    };
    EXPECT_EQ(Read(COM_OOB_ReadURL_Text, server.Url("/hello")), text("Hello"));
    EXPECT_EQ(Read(COM_OOB_ReadURL_Text, server.Url("/wide")), Shown(Record(true, u"Wide")));
    EXPECT_EQ(Read(COM_OOB_ReadURL_Blob, server.Url("/chunks")), Shown(Record(true, 5, std::string("abcde"))));
    EXPECT_EQ(Read(COM_OOB_ReadURL_Head, server.Url("/head")), text("HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\n"));
    EXPECT_EQ(Read(COM_OOB_ReadURL_Text, server.Url("/none")), failure(gone));
    EXPECT_EQ(Read(COM_OOB_ReadURL_Text, "ftp://example.org/x"),
              failure("Unsupported service type.\nNo http/https protocol."));

    EXPECT_EQ(Send(COM_OOB_PostURL_Text, server.Url("/echo"), "note"), text("note"));
    EXPECT_THAT(server.GetHeard(), HasSubstr("POST /echo HTTP/1.1\r\n"));
    EXPECT_THAT(server.GetHeard(), HasSubstr("\r\nContent-Type: text\r\n"));
    EXPECT_EQ(Send(COM_OOB_PutURL_Blob, server.Url("/echo"), "bytes", u"image/png forceunicode"),
              Shown(Record(true, 5, std::string("bytes"))));
    EXPECT_THAT(server.GetHeard(), HasSubstr("\r\nContent-Type: image/png\r\n"));
    EXPECT_EQ(Send(COM_OOB_PutURL_Text, server.Url("/none"), "x"), failure(gone + "\r\ngone"));
    EXPECT_EQ(Send(COM_OOB_PutURL_Text, server.Url("/echo"), ""), failure("Content-length 0 is not supported.\r\n"));
    EXPECT_EQ(server.CountConnections(), 1);
    EXPECT_EQ(Send(COM_OOB_PostURL_Text, "http://127.0.0.1:1/", "note"),
              failure("The attempt to connect to the server failed."));
}

TEST_F(WebCommands, RequestsReturnStatusHeadersAndBody)
{
    WebServer server(Play);
    const auto done = [](int32_t status, const char* headers, const std::string& body) {
        return Shown(Record(true, status, headers, static_cast<int32_t>(body.size()), body));
    };
    EXPECT_EQ(Execute(u"PATCH", server.Url("/echo?a=b c"), "part"),
              done(404, "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\n", "gone"));
    EXPECT_THAT(server.GetHeard(), HasSubstr("PATCH /echo?a=b%20c HTTP/1.1\r\n"));
    EXPECT_EQ(Execute(u"GET", server.Url("/moved")),
              done(302, "HTTP/1.1 302 Found\r\nLocation: http://elsewhere.example/\r\nContent-Length: 0\r\n\r\n", ""));
    EXPECT_EQ(Shown(Ask(COM_OOB_SystemGetString, Record("HTTP_RESPONSEHEADERS"))),
              Shown(Record("HTTP/1.1 302 Found\r\nLocation: http://elsewhere.example/\r\nContent-Length: 0\r\n\r\n")));
    S_Options options;
    options.headers = "X-Order: 7\r\nContent-type: text/xml\nContent-Length: 99\nAuthorization: Own";
    options.sendsLogin = true;
    EXPECT_EQ(Execute(u"POST", server.Url("/echo"), "<a/>", options),
              done(200, "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\n", "<a/>"));
    EXPECT_THAT(server.GetHeard(), HasSubstr("\r\nX-Order: 7\r\nContent-type: text/xml\r\nAuthorization: Own\r\n"));
    Execute(u"PUT", server.Url("/none"));
    EXPECT_THAT(server.GetHeard().substr(server.GetHeard().find("PUT /none")), HasSubstr("\r\nContent-Length: 0\r\n"));
    EXPECT_THAT(Execute(u"GET /x HTTP/1.1\r\nHost: a\r\n\r\nGET", server.Url("/hello")),
                HasSubstr("HttpSendRequest failed:"));
    EXPECT_THAT(Execute(u"GET", "ftp://example.org"), HasSubstr("Unsupported service type<0A>No http/https protocol"));
    options.timeout = 200;
    EXPECT_THAT(Execute(u"GET", server.Url("/silent"), "", options), HasSubstr("HttpEndRequest failed:"));
}

TEST_F(WebCommands, CookiesAreSentBack)
{
    WebServer server(Play);
    Execute(u"POST", server.Url("/ticket"), "anna");
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/hello")), HasSubstr("Hello"));
    EXPECT_THAT(server.GetHeard().substr(server.GetHeard().find("GET /hello")), HasSubstr("\r\nCookie: ticket=7\r\n"));
}

TEST_F(WebCommands, OnlyKnownServersAreTrusted)
{
    WebServer server(Play, WebServer::Kind::Secure);
    const char* const distrust = "The certificate of the server cannot be trusted.";
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/hello")), HasSubstr(distrust));
    char path[] = "/tmp/authority-XXXXXX";
    close(mkstemp(path));
    S_TestIdentity::OfServers().WriteCertificate(path);
    setenv("SSL_CERT_FILE", path, 1);
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/hello")), HasSubstr("Hello"));
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/hello", "127.0.0.1")), HasSubstr("made for another name"));
    unsetenv("SSL_CERT_FILE");
    unlink(path);
}

TEST_F(WebCommands, ClientCertificatesAreChosenByName)
{
    char root[] = "/tmp/certificates-XXXXXX";
    const std::string former = SettingsFolder(), folder = std::string(mkdtemp(root)) + "/certificates/";
    SetSettingsFolder(root);
    std::filesystem::create_directory(folder);
    S_TestIdentity::Make("Anna").WriteCertificate(folder + "Card.pem", true);
    S_TestIdentity::Make("Old Anna", 60).WriteCertificate(folder + "Old.pem", true);
    S_TestIdentity::OfServers().WriteCertificate(std::string(root) + "/authority");
    setenv("SSL_CERT_FILE", (std::string(root) + "/authority").c_str(), 1);
    const std::string thumbprint = platform::ReadCertificates(folder)->back().thumbprint;
    S_TestIdentity::Make("Zofia").WriteCertificate(folder + "Łódź Ω.pem", true);

    WebServer server([](const std::string& request) { return WebServer::Answer("200 OK", request.substr(0, 12)); },
                     WebServer::Kind::Secure);
    const auto set = [this](const char* key, const std::string& value) {
        EXPECT_EQ(AskFor(COM_OOB_SystemSetString, key, platform::WideFromUtf8(value).c_str()), Shown(Record(1)));
    };
    const struct
    {
        std::string name;
        const char* shown;
    } cases[] = {
        {"[cert_system_store_current_user]card", "(from Anna)"},
        {"Old", "GET "}, // this certificate has expired
        {"Łódź Ω", "(from Zofia)"},
        {thumbprint.substr(0, 2) + ":" + thumbprint.substr(2, 4) + " " + thumbprint.substr(6), "(from Old A"},
        {"", "GET "},
    };
    for (const auto& c : cases) {
        set("HTTP_CERTFINDCERTIFICATEINSTORE", c.name);
        EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/")), HasSubstr(c.shown)) << c.name;
    }
    const auto describe = [this] {
        C_Buffer answer = Ask(COM_OOB_SystemGetStringU, Record(u"HTTP_CERTCONTEXT"));
        C_StringU text;
        answer.ReadStringU(text);
        return platform::Utf8FromWide(text.GetView());
    };
    EXPECT_THAT(describe(), HasSubstr("<CertToSearchInStore></CertToSearchInStore>"));

    set("HTTP_CRYPTUIDLGSELECTCERTIFICATEFROMSTORE", "1");
    Screen().Later([] { Screen().Click("OK"); });
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/")), HasSubstr("(from Anna)"));
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/")), HasSubstr("(from Anna)")) << "asked once";
    EXPECT_THAT(describe(), HasSubstr("<OID_COMMON_NAME>Anna</OID_COMMON_NAME>"));
    EXPECT_THAT(describe(), HasSubstr("<Friendly-Name>Card</Friendly-Name><Issuer Friendly-Name>Anna</Issuer "));
    set("HTTP_CRYPTUIDLGSELECTCERTIFICATEFROMSTORE", "0");
    unsetenv("SSL_CERT_FILE");
    SetSettingsFolder(former);
    std::filesystem::remove_all(root);
}

TEST_F(WebCommands, LoginsAreSentOnlyOnRequest)
{
    const auto guard = [](const char* wanted, const char* offer, const char* status) {
        return [=](const std::string& request) {
            return request.find(wanted) != request.npos ? WebServer::Answer("200 OK", "in")
                                                        : WebServer::Answer(status, "", std::string(offer) + "\r\n");
        };
    };
    const struct
    {
        const char* wanted;
        const char* offer;
        const char* status;
        bool isProxy;
    } cases[] = {
        {"\r\nAuthorization: Basic YW5uYTpzZWNyZXQ=\r\n", "WWW-Authenticate: Basic realm=\"a\"", "401 Login", false},
        {"\r\nAuthorization: Digest username=\"anna\"",
         "WWW-Authenticate: Digest realm=\"a\", nonce=\"b\", qop=\"auth\"", "401 Login", false},
        {"\r\nProxy-Authorization: Basic YW5uYTpzZWNyZXQ=\r\n", "Proxy-Authenticate: Basic realm=\"a\"", "407 Login",
         true},
    };
    for (const auto& c : cases) {
        WebServer server(guard(c.wanted, c.offer, c.status));
        S_Options options{.user = u"anna", .password = u"secret"};
        if (c.isProxy)
            options.proxy = server.Place();
        const std::string url = c.isProxy ? "http://far.example/" : server.Url("/");
        EXPECT_THAT(Read(COM_OOB_ReadURL_Text, url, options), HasSubstr("in")) << c.wanted;
        EXPECT_THAT(Execute(u"POST", url, "body", options), HasSubstr("in")) << c.wanted;
        options.password = u"";
        EXPECT_THAT(Read(COM_OOB_ReadURL_Text, url, options), HasSubstr(c.status)) << c.wanted;
    }
    // When the target is a secure server, the login for the proxy is only sent to the proxy.
    WebServer proxy(guard("never", "Proxy-Authenticate: Basic realm=\"a\"", "407 Login"));
    S_Options options{.proxy = proxy.Place()};
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, "https://far.example/", options), HasSubstr("407 Login"));
    options.user = u"anna";
    options.password = u"secret";
    Read(COM_OOB_ReadURL_Text, "https://far.example/", options);
    EXPECT_THAT(proxy.GetHeard(), HasSubstr("CONNECT far.example:443 HTTP/1.1\r\nHost: far.example:443\r\n"
                                            "Proxy-Authorization: Basic YW5uYTpzZWNyZXQ=\r\n"));
    EXPECT_THAT(proxy.GetHeard(), Not(HasSubstr("\r\nAuthorization")));

    // With sendsLogin, the login is sent without a request for it. The login of the proxy is never sent to the server.
    WebServer server(Play);
    Read(COM_OOB_ReadURL_Text, server.Url("/hello"), {.user = u"anna", .password = u"secret", .sendsLogin = true});
    EXPECT_THAT(server.GetHeard(), HasSubstr("\r\nAuthorization: Basic YW5uYTpzZWNyZXQ=\r\n"));
    // A user name or a password alone is also sent, but only for documents.
    const std::pair<S_Options, const char*> halves[] = {
        {{.user = u"berta", .sendsLogin = true}, "\r\nAuthorization: Basic YmVydGE6\r\n"},
        {{.password = u"secret", .sendsLogin = true}, "\r\nAuthorization: Basic OnNlY3JldA==\r\n"},
    };
    for (const auto& [options, header] : halves) {
        Execute(u"GET", server.Url("/hello"), "", options);
        EXPECT_THAT(server.GetHeard(), Not(HasSubstr(header)));
        Read(COM_OOB_ReadURL_Text, server.Url("/hello"), options);
        EXPECT_THAT(server.GetHeard(), HasSubstr(header));
    }
    EXPECT_THAT(server.GetHeard(), Not(HasSubstr("Proxy-Authorization")));
}

TEST_F(WebCommands, ABrokenDownloadGoesOn)
{
    std::string document(300000, 'x');
    for (size_t i = 0; i < document.size(); ++i)
        document[i] = static_cast<char>('a' + i * 7 % 26);
    WebServer server([&](const std::string& request) {
        const size_t range = request.find("Range: bytes=");
        const size_t start = range == request.npos ? 0 : std::stoul(request.substr(range + 13));
        const std::string status =
            start ? "206 Partial Content\r\nContent-Range: bytes " + std::to_string(start) + "-299999/300000"
                  : "200 OK";
        const std::string whole =
            WebServer::Answer(status, document.substr(start), "ETag: \"v1\"\r\nConnection: close\r\n");
        return whole.substr(0, whole.find("\r\n\r\n") + 4 + 130000);
    });
    EXPECT_EQ(Read(COM_OOB_ReadURL_Blob, server.Url("/")), Shown(Record(true, 300000, document)));
    EXPECT_EQ(server.CountConnections(), 3);
    EXPECT_THAT(server.GetHeard(), HasSubstr("If-Range: \"v1\"\r\n"));
}

TEST_F(WebCommands, ATransferEndsWithTheClient)
{
    WebServer server([this](const std::string&) {
        mRun.Frame().SetClosing(true);
        return std::string();
    });
    C_Buffer fields = Head({}, u"");
    sample::Append(fields, Record(Wide(server.Url("/")).c_str()));
    sample::Commands commands;
    commands.Ask(COM_OOB_ReadURL_Text, 1, [&](C_Buffer& buffer) { sample::Append(buffer, fields); });
    mServer.Send(std::move(commands));
    mRun.Controller().SendHeartbeat(true);
    EXPECT_EQ(GetHttpState().result.errorText, "The request was given up.");
    mRun.Frame().SetClosing(false);
}

// A folder for the log files, and all that was written there.
class LogFolder
{
public:
    LogFolder()
    {
        char root[] = "/tmp/logs-XXXXXX";
        mFolder = mkdtemp(root);
        SetInstallationDirectory(C_StringU(platform::UnmapPath(mFolder)));
        g_MessageFlowLog.Set(std::make_shared<C_QuarnDebugfile>(kMessageFlowLog, kLogDebug));
    }
    ~LogFolder()
    {
        g_MessageFlowLog.Set(nullptr);
        SetInstallationDirectory({});
        std::filesystem::remove_all(mFolder);
    }
    const std::string& GetPath() const { return mFolder; }
    std::string Read() const
    {
        g_MessageFlowLog.Set(nullptr); // closing the log writes its last lines
        std::string logged;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(mFolder))
            if (entry.is_regular_file())
                logged += std::string(std::istreambuf_iterator<char>(std::ifstream(entry.path()).rdbuf()), {});
        return logged;
    }

private:
    std::string mFolder;
};

TEST(Logs, KnowNoPasswordsThatAreTyped)
{
    const TestStage stage;
    const LogFolder logs;
    g_HttpLog.Open(fopen((logs.GetPath() + "/http.log").c_str(), "wb"));
    constexpr int32_t kField = 105, kPassword = 1;
    sample::Server server(sample::Commands()
                              .Formats({{kPassword, "1*"}})
                              .Show(sample::Form(100, "Login")
                                        .Add(sample::MaskEdit(kField, "", kPassword).At(10, 10, 100, 20))
                                        .Add(sample::PushButton(106, "OK").At(10, 40, 80, 24))),
                          {}, {.transport = sample::Transport::Http});
    ClientRun run(C_StringA(server.GetStartText().c_str()).ToStringU().Concat(u" -noproxy -proxy=anna:Gehe=im@host:1"));
    Screen().Click(run.WindowOf(kField)).Type(u"Schatz").Key(VK_TAB).Run();
    const std::string logged = logs.Read();
    EXPECT_THAT(logged, HasSubstr("-noproxy"));
    EXPECT_THAT(logged, HasSubstr("******"));
    for (const char* secret : {"Gehe=im", "Schatz", "S.c.h.a.t.z"})
        EXPECT_THAT(logged, Not(HasSubstr(secret)));
}

TEST_F(WebCommands, LogsContainNoPasswords)
{
    const LogFolder logs;
    WebServer server(Play);
    const S_Options options{.user = u"anna", .password = u"Geheim", .sendsLogin = true};
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/hello"), options), HasSubstr("Hello"));
    EXPECT_THAT(Execute(u"GET", server.Url("/silent"), "", {.user = u"anna", .password = u"Geheim", .timeout = 100}),
                HasSubstr("failed"));
    for (const char16_t* place : {u"Driver=SQLite3;Database=/none/x;Pwd=Geheim", u"Driver=none;Pwd=Geheim"})
        EXPECT_THAT(AskFor(COM_OOB_SQL_Connect, place, false, false, true, false), HasSubstr("ODBC Status"));
    const std::string logged = logs.Read();
    EXPECT_THAT(logged, HasSubstr("COM_OOB_SQL_Connect"));
    for (const char* secret : {"Geheim", "G.e.h.e.i.m", "YW5uYTpHZWhlaW0="})
        EXPECT_THAT(logged, Not(HasSubstr(secret)));
}

TEST_F(WebCommands, ALongTransferShowsItsProgress)
{
    mServer.Send(sample::Commands().Show(sample::Form(100, "Order")));
    mRun.Controller().SendHeartbeat(true);
    const C_Gui_ToolTip& tip = mRun.Controller().FindForm(100)->GetToolTip()->GetWindow();
    bool isShown = false;
    WebServer server([&](const std::string&) {
        for (int i = 0; i < 100 && !isShown; ++i) {
            mStage.Clock().Advance(200);
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            isShown = tip.IsShown();
        }
        return WebServer::Answer("200 OK", "Hello");
    });
    EXPECT_THAT(Read(COM_OOB_ReadURL_Text, server.Url("/")), HasSubstr("Hello"));
    EXPECT_TRUE(isShown);
    Screen().Wait(200);
    EXPECT_FALSE(tip.IsShown());
}

TEST_F(WebCommands, ChatMessagesReachTheServerInOrder)
{
    std::atomic<int> asked = 0;
    int64_t times[5] = {};
    WebServer chat([&](const std::string&) {
        const int number = ++asked;
        times[std::min(number, 4)] = platform::Clock::Now();
        return number > 3    ? std::string()
               : number == 3 ? WebServer::Answer("500 Later", "")
                             : WebServer::Answer("200 OK", "note " + std::to_string(number));
    });
    EXPECT_EQ(AskFor(COM_OOB_SystemSetString, "APP_USERNAME", u"anna"), Shown(Record(1)));
    EXPECT_EQ(AskFor(COM_OOB_SystemSetString, "WCS_REGISTER", u"http://localhost"), Shown(Record(0)));
    const std::u16string registration = Wide(chat.Url("") + "\n17\nab+c=");
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(AskFor(COM_OOB_SystemSetString, "WCS_REGISTER", registration.c_str()), Shown(Record(1)));
    while (asked < 3)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    platform::Sleep(61000); // the thread of the client sleeps as well
    Screen().Run();
    for (const char* text : {"note 1", "note 2"}) {
        const sample::S_Event event = mServer.NextEvent(5000);
        EXPECT_EQ(event.code, COM_WebChatMessageReceived);
        EXPECT_EQ(event.texts, std::vector<std::string>{text});
    }
    EXPECT_THAT(chat.GetHeard(),
                StartsWith("POST /qWCS/LongPoll?WCSID=17&wcpp=ab%2Bc%3D&app_username=YW5uYQ%3D%3D HTTP"));
    EXPECT_EQ(asked, 4);
    EXPECT_GE(times[4] - times[3], 59'000'000);
}

TEST_F(WebCommands, AddressesOpenInTheUsersPrograms)
{
    const struct
    {
        const char16_t* address;
        const char16_t* opened;
    } cases[] = {
        {u"https://example.org/a?b=\"c\" d", u"https://example.org/a?b=\"c\" d"},
        {u"-profile", u"http://-profile"},
        {u"localhost:8080/orders", u"http://localhost:8080/orders"},
        {u"example.org:81", u"http://example.org:81"},
        {u"C:\\tmp\\order 5.html", u"file:///tmp/order%205.html"},
        {u"tel:4711", u"tel:4711"},
        {u"tel:+49 30 1234", u"tel:+49 30 1234"},
        {u"sip:1001@example.org", u"sip:1001@example.org"},
        {u"ftp://example.org/a", u"ftp://example.org/a"},
        {u"%ORDERS%/5.html", u"file:///tmp/my%20orders/5.html"},
        {u"https://example.org/%ORDERS%", u"https://example.org/%ORDERS%"},
    };
    setenv("ORDERS", "/tmp/my orders", 1);
    for (const auto& [address, opened] : cases) {
        EXPECT_EQ(AskFor(COM_OOB_OpenURL, address, u""), Shown(Record(0)));
        EXPECT_EQ(mStage.Programs().back().program, opened);
    }
    unsetenv("ORDERS");
}

TEST_F(WebCommands, AReportListsTheProxies)
{
    const auto report = [this](const char* value) {
        return AskFor(COM_OOB_SystemGetString, (std::string("HTTP_PROXY:") + value).c_str());
    };
    setenv("http_proxy", "http://anna:secret@proxy%20s:8080", 1);
    EXPECT_THAT(report("[preconfig]"), StartsWith("Systems preconfigurated proxy settings:<0A><0A>"));
    EXPECT_THAT(report(""), HasSubstr("INTERNET_PER_CONN_PROXY_SERVER: http=proxy%20s:8080<0A>"));
    EXPECT_THAT(report(""), Not(HasSubstr("secret")));
    unsetenv("http_proxy");
    WebServer server(Play);
    Execute(u"GET", server.Url("/hello"), "", {.proxy = "proxy:3128", .timeout = 100});
    EXPECT_THAT(report(""), HasSubstr("http=http://proxy:3128; https=https://proxy:3128<0A>"));
}

} // namespace web_commands_test
