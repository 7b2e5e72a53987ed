// How the start text sets the parameters of the connection.
#include "comm/start_parameters.h"

#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "diagnostics/html_trace.h"
#include "diagnostics/log_file.h"
#include "diagnostics/secrets.h"

#include "platform/system/paths.h"
#include "platform/system/resources.h"
#include "platform/system/text.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <filesystem>

using namespace client;

namespace {

S_StartParameters Parse(const char16_t* text)
{
    return ParseStartParameters(text);
}

} // namespace

TEST(StartParameters, SayWhereTheServerIs)
{
    const struct
    {
        const char16_t* text;
        const char16_t* host;
        const char16_t* path;
        int32_t port;
        int32_t rpcPort;
        bool http;
        bool secure;
    } cases[] = {
        {u"-host=h", u"h", u"", 3541, -1, false, false},
        {u"-host=https://h/app/x", u"h", u"/app/x", 443, -1, true, true},
        {u"-host=HTTP://h:81", u"h", u"", 81, -1, true, false},
        {u"-host=http://user:pw@h:81/app", u"h", u"/app", 81, -1, true, false},
        {u"-host=[::1]:4000", u"[::1]", u"", 4000, -1, false, false},
        {u"-host=::1 -port=7", u"[::1]", u"", 7, -1, false, false},
        {u"-host=h:4000 -rpcport", u"h", u"", 4000, 5000, false, false},
        {u"-host=h -port=7 -rpcport=0", u"h", u"", 7, -1, false, false},
        {u"-host=h -forcehttp", u"h", u"", 80, -1, true, false},
        // -sort is an argument of the application.
        {u"-host=h -port=47113; -sort=name", u"h", u"", 47113, -1, false, false},
        {u"-port=7 -rpcport=5", u"", u"", 0, -1, false, false},
        {u"-host=a -HOST=b", u"b", u"", 3541, -1, false, false},
    };
    for (const auto& c : cases) {
        const S_StartParameters record = Parse(c.text);
        SCOPED_TRACE(std::string(C_StringU(c.text).ToStringA().GetText()));
        EXPECT_EQ(record.host, c.host);
        EXPECT_EQ(record.path, c.path);
        EXPECT_EQ(record.port, c.port);
        EXPECT_EQ(record.rpcPort, c.rpcPort);
        EXPECT_EQ(record.forceHttp, c.http);
        EXPECT_EQ(record.secure, c.secure);
    }
    const S_StartParameters backup = Parse(u"-host=h -backuphost=http://b:81/p");
    EXPECT_EQ(backup.backupPath, u"/p");
    EXPECT_EQ(backup.backupPort, 81);
    EXPECT_FALSE(backup.forceHttp);
    EXPECT_EQ(Parse(u"-host=h -secure -backuphost=b").backupPort, 443);
}

TEST(StartParameters, ReadValuesAsServersExpectThem)
{
    const struct
    {
        const char16_t* text;
        int32_t heartbeat;
        uint32_t version;
        bool profile;
        bool profileClient;
    } cases[] = {
        {u"-host=h", 1037, 0, false, false},
        {u"-HBDelay=5 -rseversion=16.3.0", 10, 0x10030000, false, false},
        {u"-HBDelay=900000 -rseversion=16.3.0\u00DF19", 600000, 0x10030000, false, false},
        {u"-HBDelay=50 -Heartbeat=70 -rseversion=16.3.0\u00DF255 -Profile", 70, 0x100300FF, true, false},
        {u"-HBDelay -rseversion=16.3.0w -Profile=client", 10, 0x100300FF, true, true},
        {u"-rseversion=300.1.1 -Profile=other", 1037, 0, false, false},
        {u"-rseversion=16 -Profile=SERVER", 1037, 0x10FEFEFF, true, false},
    };
    for (const auto& c : cases) {
        const S_StartParameters record = Parse(c.text);
        SCOPED_TRACE(std::string(C_StringU(c.text).ToStringA().GetText()));
        EXPECT_EQ(record.heartbeatDelay, c.heartbeat);
        EXPECT_EQ(record.rseVersion, c.version);
        EXPECT_EQ(record.profile, c.profile);
        EXPECT_EQ(record.profileClient, c.profileClient);
    }
    S_StartParameters record = Parse(u"-host=h -rseversion=16.3.0w");
    EXPECT_EQ(FormatRSEVersionParameter(record), u" -RSEVersion=16.3.0\u00DF255");
    EXPECT_EQ(record.tokenText, u"host\nh\nrseversion\n16.3.0w");
}

TEST(StartParameters, ChooseTheLanguageByTelephoneCodes)
{
    TestStage stage;
    const LANGID former = GetThreadUILanguage();
    const struct
    {
        int16_t code;
        LANGID language;
    } cases[] = {{41, LANG_GERMAN},  {352, LANG_GERMAN},  {33, LANG_FRENCH}, {39, LANG_ITALIAN},
                 {54, LANG_SPANISH}, {500, LANG_ENGLISH}, {7, LANG_ENGLISH}};
    S_StartParameters record;
    for (const auto& c : cases) {
        EXPECT_TRUE(SetThreadUILanguage(record, c.code));
        EXPECT_EQ(GetThreadUILanguage(), c.language) << c.code;
    }
    EXPECT_FALSE(SetThreadUILanguage(record, 7));
    S_StartParameters fresh;
    EXPECT_FALSE(SetThreadUILanguage(fresh, fresh.language));
    EXPECT_EQ(GetThreadUILanguage(), LANG_GERMAN) << "also when it is what the record begins with";
    platform::SetThreadUILanguage(former);
}

TEST(StartParameters, AWebPageCannotNameAFileForLogs)
{
    TestStage stage;
    char folder[] = "/tmp/unnamed-logs-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    const std::u16string path = UnmapPath(folder);
    int32_t messages = 0;
    const MessageHandler former =
        SetMessageHandler([&](HWND, const C_StringU&, const C_StringU&, UINT) { return ++messages, 1; });
    for (const char16_t* key : {u"httpdebug", u"axdebug", u"mpf_debug"})
        ParseStartParameters(C_StringU(u"-host=h -" + std::u16string(key) + u"=" + path + u"\\log"),
                             TextSource::Outside);
    SetMessageHandler(former);
    EXPECT_EQ(messages, 0);
    EXPECT_EQ(rmdir(folder), 0) << "there is a file in it";
}

TEST(StartParameters, OpenTheLogsThatTheyName)
{
    TestStage stage;
    char folder[] = "/tmp/named-logs-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    SetInstallationDirectory(C_StringU(UnmapPath(folder)));
    std::vector<C_StringU> captions;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU&, const C_StringU& caption, UINT) {
        captions.push_back(caption);
        return 1;
    });
    const C_StringU text(u"-host=h -smtpdebug -trafficdebug -axdebug=" + UnmapPath(folder) + u"\\own.log");
    const auto count = [](const std::string& path) {
        std::error_code ignored;
        return std::distance(std::filesystem::directory_iterator(path, ignored), std::filesystem::directory_iterator());
    };
    ParseStartParameters(u"-host=h");
    EXPECT_TRUE(captions.empty());
    for (int i = 0; i < 2; ++i) { // the second time they are open already
        ParseStartParameters(text, TextSource::Host);
        EXPECT_EQ(captions, (std::vector<C_StringU>{u"Logging SMTP information to:", u"Logging traffic information to:",
                                                    u"Logging AX information to:"}));
    }
    EXPECT_EQ(count(folder + std::string("/_Logs/Debug")), 2);
    EXPECT_EQ(access((folder + std::string("/own.log")).c_str(), F_OK), 0);
    ParseStartParameters(C_StringU(u"-host=h -mpf_debug=" + UnmapPath(folder) + u"\\processes"), TextSource::Host);
    EXPECT_TRUE(g_IsHtmlTraceOn.exchange(false));
    SetMessageHandler(former);
    SetInstallationDirectory(C_StringU());
    g_SendMailLog.Set(nullptr);
    g_MessageFlowLog.Set(nullptr);
    std::filesystem::remove_all(folder);
}

TEST(StartParameters, LogsContainNoLogins)
{
    Parse(u"-host=https://anna:Summer1@h/a -backuphost=anna:Summer2@b -proxy=anna:Summer3@p:81");
    std::string text = "host https://anna:Summer1@h/a anna:Summer2@b anna:Summer3@p:81";
    HideSecrets({reinterpret_cast<uint8_t*>(text.data()), text.size()});
    EXPECT_EQ(text, "host https://************@h/a ************@b ************@p:81");
}
