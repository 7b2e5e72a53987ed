// Requests to a real web server.

#include "comm/web_requests.h"
#include "tests/comm/apache.h"

#include "base/process/client_settings.h"

#include "platform/net/certificate_store.h"
#include "platform/system/paths.h"

#include <gmock/gmock.h>
#include <poll.h>
#include <sys/socket.h>

using namespace client;
using ::testing::EndsWith;
using ::testing::HasSubstr;
using ::testing::Not;
using ::testing::StartsWith;

namespace {

class WebServers : public ::testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        s_Former = SettingsFolder();
        s_Apache = std::make_unique<Apache>();
        SetSettingsFolder(s_Apache->Path("home"));
        std::filesystem::create_directories(s_Apache->Path("home/certificates"));
        const S_TestIdentity anna = S_TestIdentity::Make("Anna");
        anna.WriteCertificate(s_Apache->Path("home/certificates/Card.pem"), true);
        anna.WriteCertificate(s_Apache->Path("friends.pem"));
        constexpr long kEnded = 1800; // seconds, from an hour ago on
        S_TestIdentity::Make("Anna", kEnded).WriteCertificate(s_Apache->Path("home/certificates/Old.pem"), true);
        for (int i = 0; i < 400000; ++i)
            s_Long += static_cast<char>('a' + i * 7 % 26);
        s_Apache->Write("www/page", "Hello");
        s_Apache->Write("www/long.txt", s_Long);
        // Apache doesn't vouch for the version of a file that has changed within the last second.
        std::filesystem::last_write_time(s_Apache->Path("www/long.txt"),
                                         std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
        ASSERT_TRUE(s_Apache->Start()) << s_Apache->Read("errors");
        setenv("SSL_CERT_FILE", s_Apache->Path("authority.pem").c_str(), 1);
    }
    static void TearDownTestSuite()
    {
        unsetenv("SSL_CERT_FILE");
        SetSettingsFolder(s_Former);
        s_Apache.reset();
    }
    WebServers()
    {
        NeedPackage("apache2-bin");
        SetWebSettings({.proxy = u"DIRECT"});
    }
    ~WebServers() override { SetWebSettings({}); }

    static C_StringU Url(int port, const std::string& path, const char* host = "localhost")
    {
        const bool isSecure = port == s_Apache->secure || port == s_Apache->friendly;
        const std::string text =
            std::string(isSecure ? "https://" : "http://") + host + ":" + std::to_string(port) + path;
        return C_StringA(text.c_str()).ToStringU();
    }
    template <class Value> static void Set(Value S_WebSettings::*member, const std::type_identity_t<Value>& value)
    {
        S_WebSettings settings = GetWebSettings();
        settings.*member = value;
        SetWebSettings(std::move(settings));
    }
    static void LogIn(const char16_t* user, const char16_t* password)
    {
        Set(&S_WebSettings::user, user);
        Set(&S_WebSettings::password, password);
    }
    // The content, or the reason why there is none.
    static std::string Read(const C_StringU& url, DocumentPart part = DocumentPart::Bytes)
    {
        const bool isDone = ReadUrl(url, part);
        return isDone ? Body() : "failed: " + std::string(GetHttpState().result.errorText.GetView());
    }
    static std::string Execute(const C_StringU& url, const char* method = "GET", const char* body = "")
    {
        const bool isDone = ExecuteHttpRequest(url, method, body, {});
        return isDone ? std::to_string(GetHttpState().result.status) + " " + Body()
                      : "failed: " + std::string(GetHttpState().result.errorText.GetView());
    }
    static std::string Body()
    {
        const S_WebResult& result = GetHttpState().result;
        return {result.body.begin(), result.body.end()};
    }

    static inline std::unique_ptr<Apache> s_Apache;
    static inline std::string s_Former, s_Long;
};

TEST_F(WebServers, ReceivesWholeDocuments)
{
    const Apache& apache = *s_Apache;
    EXPECT_EQ(Read(Url(apache.plain, "/page")), "Hello");
    EXPECT_EQ(Read(Url(apache.plain, "/long.txt")), s_Long);
    EXPECT_THAT(Read(Url(apache.plain, "/none")), StartsWith("failed: HTTP/1.1 404 Not Found\r\n"));
    EXPECT_EQ(Read(Url(apache.plain, "/page"), DocumentPart::Headers), "");
    EXPECT_THAT(GetHttpState().result.headers, HasSubstr("\r\nContent-Length: 5\r\n"));

    EXPECT_EQ(Read(Url(apache.plain, "/cgi/pieces")), s_Long);
    EXPECT_THAT(GetHttpState().result.headers, HasSubstr("\r\nTransfer-Encoding: chunked\r\n"));
    EXPECT_EQ(Read(Url(apache.plain, "/packed/long.txt"), DocumentPart::Text), s_Long);
    EXPECT_THAT(GetHttpState().result.headers, HasSubstr("\r\nContent-Encoding: gzip\r\n"));
    EXPECT_THAT(Read(Url(apache.plain, "/packed/long.txt")), StartsWith("\x1F\x8B")) << "as it came";
    C_HTTP_Header header;
    header.lines.Add("Accept-Encoding: gzip");
    Set(&S_WebSettings::header, header);
    EXPECT_THAT(Read(Url(apache.plain, "/packed/long.txt"), DocumentPart::Text), StartsWith("\x1F\x8B")) << "as wished";
}

TEST_F(WebServers, AcceptUploads)
{
    const Apache& apache = *s_Apache;
    for (const bool isPost : {false, true}) {
        EXPECT_TRUE(UploadUrlText(Url(apache.plain, "/cgi/echo"), "note", isPost));
        EXPECT_EQ(Body(), isPost ? "POST text\nnote" : "PUT text\nnote");
    }
    const C_StringA bytes{std::string_view(s_Long)};
    EXPECT_TRUE(UploadUrlBlob(Url(apache.secure, "/cgi/echo"), bytes, true));
    EXPECT_EQ(Body(), "POST application/octet-stream\n" + s_Long);
    EXPECT_EQ(Execute(Url(apache.plain, "/cgi/echo"), "PATCH", "part"), "200 PATCH \npart");
    EXPECT_EQ(Execute(Url(apache.plain, "/cgi/echo"), "DELETE"), "200 DELETE \n");
}

TEST_F(WebServers, RedirectionsAreReportedNotFollowed)
{
    const C_StringU moved = Url(s_Apache->plain, "/moved");
    EXPECT_THAT(Execute(moved), StartsWith("302 "));
    const std::string where = "\r\nLocation: http://localhost:" + std::to_string(s_Apache->plain) + "/page\r\n";
    EXPECT_THAT(GetHttpState().result.headers, HasSubstr(where));
    EXPECT_THAT(Read(moved), HasSubstr(where));
}

TEST_F(WebServers, UsersLogIn)
{
    for (const char* path : {"/basic/page", "/digest/page"})
        for (const bool isAtOnce : {false, true}) {
            const C_StringU url = Url(s_Apache->plain, path);
            Set(&S_WebSettings::sendsLogin, isAtOnce);
            LogIn(u"anna", u"secret");
            EXPECT_EQ(Read(url), "Hello") << path;
            EXPECT_EQ(Execute(url), "200 Hello") << path;
            LogIn(u"anna", u"wrong");
            EXPECT_THAT(Read(url), StartsWith("failed: HTTP/1.1 401 Unauthorized\r\n")) << path;
            EXPECT_THAT(Execute(url), StartsWith("401 ")) << path;
        }
    LogIn(u"", u"");
    EXPECT_EQ(Read(Url(s_Apache->plain, "/basic/page", "anna:secret@localhost")), "Hello") << "as the address says";
}

TEST_F(WebServers, CertificatesAreChecked)
{
    const Apache& apache = *s_Apache;
    EXPECT_EQ(Read(Url(apache.secure, "/page")), "Hello");
    EXPECT_EQ(Read(Url(apache.secure, "/page", "127.0.0.1")),
              "failed: The certificate of the server was made for another name.");
    unsetenv("SSL_CERT_FILE");
    EXPECT_EQ(Read(Url(apache.secure, "/page")), "failed: The certificate of the server cannot be trusted.");
    setenv("SSL_CERT_FILE", apache.Path("authority.pem").c_str(), 1);
}

TEST_F(WebServers, ClientCertificatesAreSentOnRequest)
{
    const C_StringU url = Url(s_Apache->friendly, "/page");
    EXPECT_EQ(Read(url), "failed: The server asks for a client certificate.");
    EXPECT_THAT(Execute(url), EndsWith(":\nThe server asks for a client certificate."));
    g_ClientSettings.certificateName.Set(u"old");
    EXPECT_THAT(Read(url), HasSubstr("Failed to find matching certificate")) << "it has expired";
    g_ClientSettings.certificateName.Set(u"card");
    EXPECT_EQ(Read(url), "Hello");
    EXPECT_THAT(GetHttpState().result.headers, HasSubstr("\r\nX-Friend: Anna\r\n"));
    EXPECT_EQ(Execute(url), "200 Hello");
    // A certificate can also be named by its thumbprint, as tools print it.
    const auto certificates = ReadCertificates(CertificateFolder(false));
    for (const StoredCertificate& certificate : *certificates) {
        std::string digits = certificate.thumbprint;
        for (size_t place = 2; place < digits.size(); place += 3)
            digits.insert(place, ":");
        g_ClientSettings.certificateName.Set(C_StringA(digits.c_str()).ToStringU());
        EXPECT_EQ(Read(url) == "Hello", certificate.friendlyName == "Card") << digits;
    }
    g_ClientSettings.certificateName.Set(u"");
}

TEST_F(WebServers, RequestsGoThroughTheProxy)
{
    const std::string place = "localhost:" + std::to_string(s_Apache->proxy);
    Set(&S_WebSettings::proxy, C_StringA(place.c_str()).ToStringU());
    for (const int port : {s_Apache->plain, s_Apache->secure}) {
        LogIn(u"", u"");
        EXPECT_THAT(Read(Url(port, "/page")), StartsWith("failed: HTTP/1.1 407 Proxy Authentication Required\r\n"));
        LogIn(u"anna", u"secret");
        EXPECT_EQ(Read(Url(port, "/page")), "Hello") << port;
        EXPECT_EQ(Execute(Url(port, "/cgi/echo"), "POST", "note"), "200 POST \nnote") << port;
    }
    EXPECT_EQ(Read(Url(s_Apache->plain, "/basic/page")), "Hello") << "both ask";
}

// A slow proxy for the web server, which breaks the connection after the given number of bytes.
class Breaker
{
public:
    Breaker(int port, int64_t bytes)
        : mListener(platform::ListenSocket(0))
        , mThread([this, port, bytes] {
            for (pollfd entry{mListener, POLLIN, 0}; !mbStops;)
                if (poll(&entry, 1, 20) > 0)
                    Lead(platform::AcceptSocket(mListener), port, bytes);
        })
    {
    }
    ~Breaker()
    {
        mbStops = true;
        mThread.join();
        platform::CloseSocket(mListener);
    }
    int GetPort() const { return platform::SocketPort(mListener); }
    int CountConnections() const { return mConnections; }

private:
    void Lead(platform::SOCKET client, int port, int64_t left)
    {
        ++mConnections;
        const platform::SOCKET server = platform::ConnectSocket("127.0.0.1", static_cast<uint16_t>(port));
        std::vector<uint8_t> bytes(16384);
        while (left > 0 && !mbStops) {
            pollfd entries[] = {{client, POLLIN, 0}, {server, POLLIN, 0}};
            poll(entries, 2, 20);
            for (int i = 0; i < 2; ++i) {
                if (!entries[i].revents)
                    continue;
                const int count = platform::ReceiveSocket(entries[i].fd, bytes);
                if (count == 0)
                    left = 0;
                for (int sent = 0; sent < count;)
                    sent +=
                        std::max(0, platform::SendSocket(entries[1 - i].fd,
                                                         std::span(bytes).subspan(static_cast<size_t>(sent),
                                                                                  static_cast<size_t>(count - sent))));
                left -= i ? std::max(count, 0) : 0;
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
            }
        }
        platform::CloseSocket(server);
        platform::CloseSocket(client);
    }

    const platform::SOCKET mListener;
    std::atomic<bool> mbStops{false};
    std::atomic<int> mConnections{0};
    std::thread mThread;
};

TEST_F(WebServers, BrokenDownloadsAreResumed)
{
    const Breaker breaker(s_Apache->plain, 150000);
    std::vector<int> progress; // in percent
    GetHttpState().keepWaiting = [&](const C_StringU& text) {
        EXPECT_TRUE(text.EndsWith(u" %") || text == u"0 MB") << text.ToStringA().GetText();
        progress.push_back(atoi(text.ToStringA().GetText()));
        return true;
    };
    EXPECT_EQ(Read(Url(breaker.GetPort(), "/long.txt")), s_Long);
    GetHttpState().keepWaiting = nullptr;
    EXPECT_EQ(breaker.CountConnections(), 3);
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    ASSERT_FALSE(progress.empty());
    EXPECT_GT(progress.back(), 30) << "what came before the break counts";
}

} // namespace
