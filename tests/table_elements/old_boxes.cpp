// Configuration boxes as old servers describe them.

#include "tests/client_run.h"
#include "tests/control/old_records.h"

#include <gtest/gtest.h>

using namespace client;

namespace old_boxes_test {

// Servers up to 699 send boxes without a height. Such a box must be seen below what its panel has already.
TEST(OldBoxes, WithoutAHeightStandAtTheBottomOfTheirPanel)
{
    constexpr int32_t kForm = 100, kPanel = 201, kBox = 202, kPanelHeight = 24, kOverlap = 4;
    for (const int32_t protocol : {699, 700}) {
        Writer form(protocol);
        form.Form(kForm, 2);
        form.Element(kPanel, COM_CreatePanel, 10).Int32({-1, -1, -1, 0});
        form.Element(kBox, COM_KonfigBox_CreateTable, 0, kPanel, 0).Int32({-1, -1, -1, -1, -1, -1});
        form.Int32({0, 0, -1}).Int16({0}).Int32({-1, -1, 0}).Text("").Int32({5}).Int16({0});
        const TestStage stage;
        const sample::Server server(sample::Commands().Raw(COM_CreateDialog, form.Nested()), {},
                                    {.protocol = protocol});
        ClientRun run(server);
        const S_ServerRect box = run.Find(kBox).GetServerRect(), panel = run.Find(kPanel).GetServerRect();
        if (protocol < 700) {
            EXPECT_GE(box[kBottom], 16) << "one row";
            EXPECT_EQ(box[kTop], kPanelHeight - kOverlap);
        } else {
            EXPECT_EQ(box[kBottom], 0) << "the server decides";
        }
        EXPECT_EQ(panel[kBottom], kPanelHeight + box[kBottom]);
    }
}

} // namespace old_boxes_test
