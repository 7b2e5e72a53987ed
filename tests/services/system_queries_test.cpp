// The information about this machine that servers can ask for.

#include "services/system_information.h"
#include "services/system_metrics.h"
#include "services/system_queries.h"

#include "base/process/clock.h"
#include "base/process/registry_access.h"
#include "platform/testing/stage.h"
#include "tests/services/own_folder.h"

#include <gmock/gmock.h>

using namespace client;
using ::testing::ContainsRegex;
using ::testing::HasSubstr;

namespace {

// Checks the texts and numbers that describe this machine to a server: XML for queries by class
// name, screen metrics, times and the installed browsers. Query() turns the answer into a plain
// string for the matchers. Tests with fixed expected values rely on TestStage for the screen, the
// clock and the settings. Those that change TZ or PATH set them back at the end, because the
// environment is shared by the whole process.
std::string Query(const char16_t* request, const char16_t* properties = u"")
{
    return QuerySystemInfoXml(request, properties).ToStringA().GetText();
}

TEST(SystemQueries, ThingsOfAClassWithTheirProperties)
{
    // Semicolons and commas both separate classes. The third name repeats the first in lower case
    // and must not appear again, which the pattern proves by covering the answer from ^ to $.
    const std::string answer = Query(u"wmi:Win32_OperatingSystem;Win32_Nothing,win32_operatingsystem", u"Caption");
    EXPECT_THAT(answer,
                ContainsRegex("^<\\?xml version=\"1.0\" encoding=\"utf-8\"\\?>\r<QuarnAnalyzer HostName=\"[^\"]+\">\r"
                              "<Win32_OperatingSystem>\r<Entry>\r<Caption>.+</Caption>\r</Entry>\r"
                              "</Win32_OperatingSystem><Win32_Nothing>\r"
                              "Win32_Nothing : query not supported</Win32_Nothing>\r</QuarnAnalyzer>$"));
    // Works without the prefix too, and without a list of properties the answer holds more than
    // one for a class.
    EXPECT_THAT(Query(u"Win32_Processor,Win32_LogicalDisk"),
                ContainsRegex("<NumberOfCores>[0-9]+<.*<DeviceID>C:<.*<Size>[0-9]+<"));
    // In the name of the element the space and '<' become underscores; in its text '<' is escaped
    // instead.
    EXPECT_THAT(Query(u"a b<c"), HasSubstr("<a_b_c>\ra b&#60;c : query"));
    EXPECT_THAT(GetOperatingSystemXml().ToStringA().GetText(),
                HasSubstr("WMICaption=\"" + std::string(GetOSCaption().ToStringA().GetText())));
}

TEST(SystemQueries, TheMakersSettingsAreDumpedOnRequest)
{
    const TestStage stage;
    // The part before the backslash becomes a folder in the dump, the rest the name of the value.
    // The value without a name, written below, appears as "Standard".
    RegWriteStringValue(u"2\\Server", kUserSettings, u"a&b");
    RegWriteStringValue(u"2\\Server of the group", kUserSettings, u"c");
    RegWriteDwordValue(u"", kUserSettings, 7);
    EXPECT_THAT(Query(u"WMI:Quarn_Registry"),
                HasSubstr("<Root Name=\"HKEY_CURRENT_USER\\Software\\Quarn.\\\"><Folder Name=\"Quarn.Mendro\">"
                          "<Folder Name=\"2\"><Key Name=\"Server\">a&#38;b</Key>"
                          "<Key Name=\"Server of the group\">c</Key></Folder>"
                          "<Key Name=\"Standard\">7</Key></Folder></Root></Registry_Software_Quarn.>"));
}

TEST(SystemInformation, MetricsHaveNames)
{
    const TestStage stage;
    EXPECT_EQ(GetSystemMetricByName("sm_cyscreen"), 1080);
    // A number in the text is taken as the index itself; 1 is SM_CYSCREEN.
    EXPECT_EQ(GetSystemMetricByName("1"), 1080);
    EXPECT_EQ(GetSystemMetricByName("SM_NOTHING"), -1);
}

TEST(SystemInformation, TimesOfLogsAndReports)
{
    const TestStage stage;
    EXPECT_EQ(FormatUtcTimeText().ToStringA(), "Fri Mar 15 10:00:00 2024");
    EXPECT_EQ(FormatCurrentTime(u"%Y"), u"2024");
    // 128 bits as hexadecimal digits, without dashes or braces.
    EXPECT_EQ(MakeGuidText().GetLength(), 32);
    // On 15 March summer time has begun in New York but not in central Europe, hence -240 and +60.
    // TZ counts westward, so IST-5:30 is ahead of UTC: the time is right, although the offset has
    // no known name.
    const struct
    {
        const char* zone;
        const char* text;
        const char16_t* time;
    } zones[] = {{"CET-1CEST,M3.5.0,M10.5.0/3", "    (UTC +60 minutes)", u"11:00"},
                 {"EST5EDT,M3.2.0,M11.1.0", "    (UTC -240 minutes)", u"06:00"},
                 {"IST-5:30", "unknown timezone", u"15:30"}};
    for (const auto& [zone, text, time] : zones) {
        setenv("TZ", zone, 1);
        tzset();
        EXPECT_EQ(FormatCurrentTime(u"%H:%M"), time) << "names of files have the time of the user";
        EXPECT_THAT(GetTimeZoneText().ToStringA().GetText(), HasSubstr(text)) << zone;
    }
    unsetenv("TZ");
    tzset();
}

// Each is named with its program, as the shell would find it.
TEST(SystemInformation, InstalledBrowsersAreThoseOfThePath)
{
    const OwnFolder first, second;
    // Firefox is in both folders, and the first in the path wins. lynx can be run as well but is
    // not among the browsers looked for.
    for (const std::string& file : {first.Write("firefox", ""), second.Write("firefox", ""),
                                    second.Write("chromium", ""), second.Write("lynx", "")})
        std::filesystem::permissions(file, std::filesystem::perms(0755));
    // Copied, because setenv() may invalidate the pointer that getenv() returned.
    const std::string former = getenv("PATH");
    setenv("PATH", (first.GetPath() + ":" + second.GetPath()).c_str(), 1);
    const std::string found = FindInstalledBrowsers().JoinU(u" ").ToStringA().GetText();
    setenv("PATH", former.c_str(), 1);
    EXPECT_EQ(found, "Mozilla Firefox " + first.GetPath() + "/firefox Chromium " + second.GetPath() + "/chromium");
}

} // namespace
