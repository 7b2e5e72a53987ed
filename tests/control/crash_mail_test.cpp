// Crash reports are sent by mail.

#include "control/crash_mail.h"

#include "platform/testing/stage.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace client;

namespace crash_mail_test {

// The body is longer than a mail link may be, so the link gets a shortened text and the file has
// the rest.
TEST(CrashMail, TakesTheWholeReportAlongAsAFile)
{
    TestStage stage;
    const C_StringU path(u"C:\\report.txt");
    const std::u16string body(100000, u'x'); // longer than a command line can be
    C_CrashMail(path).SendMailViaMapi(u"help@example.org", u"DF 0x1", C_StringU(body));
    ASSERT_EQ(stage.Programs().size(), 1u);
    const std::vector<std::u16string>& arguments = stage.Programs()[0].arguments;
    EXPECT_TRUE(arguments.back().starts_with(u"mailto:help@example.org?subject=DF%200x1&body=xxx"));
    // If the option is missing, find() returns end(), and option + 1 is not less than that. The
    // assertion thus also guards the access that follows.
    const auto option = std::ranges::find(arguments, u"--attach");
    ASSERT_LT(option + 1, arguments.end());
    EXPECT_TRUE((option + 1)->ends_with(u"report.txt"));
    EXPECT_TRUE(std::ranges::all_of(arguments, [](const auto& text) { return text.size() < 4000; }));
}

} // namespace crash_mail_test
