// The user works with the office: letters are moved between folders, and none gets lost.

#include "tests/client_run.h"

#include "sample/applications/office/office.h"

#include "platform/controls/list_box.h"

#include <gtest/gtest.h>

using namespace client;

namespace office_test {

TEST(OfficeDesk, KeepsWhatTheUserWrites)
{
    constexpr int32_t kList = 300;
    constexpr POINT kNewLetter{30, 30}, kDelete{110, 62};
    const TestStage stage;
    sample::Office office;
    const sample::Server server(office.Start(),
                                [&](const auto& event, auto& commands) { office.Answer(event, commands); });
    ClientRun run(server, 700, 480);
    const auto count = [&run](const char* folder) {
        Screen().Click(folder).Wait(1000);
        return SendMessage(run.WindowOf(kList), LB_GETCOUNT, 0, 0);
    };
    EXPECT_EQ(count("Inbox"), 3);
    Screen().Click(kNewLetter).Wait(1000).Type(u"Emil").Click("We send new cups today.").Type(u" Bye!");
    Screen().Click(kNewLetter).Key('Y').Wait(1000); // answers "Yes" to the question whether to keep the letter
    EXPECT_EQ(count("Drafts"), 1);
    EXPECT_TRUE(Screen().Find(u"We send new cups today. Bye!"));
    EXPECT_EQ(count("Inbox"), 3);
    Screen().Click(kDelete).Wait(1000).Click(kDelete).Wait(1000);
    EXPECT_EQ(count("Inbox"), 2) << "only the letter that was chosen";
}

} // namespace office_test
