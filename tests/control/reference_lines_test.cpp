// Descriptions of reference lines in words, which explain their positions.

#include "tests/client_run.h"

#include "forms/element_description.h"
#include "sample/elements/reference_line.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Label;
using sample::ReferenceLine;
using sample::Server;

// Checks the text that describes reference lines, which lie at a distance from an edge of the
// elements they follow. A form shows two labels with an upright and a level line, and the text
// from DumpElement is compared with positions worked out from the labels.
TEST(ReferenceLines, DescribeTheElementsThatTheyFollow)
{
    const TestStage stage;
    Server server(Commands().Show(
        Form(100, "Lines")
            .Add(Label(200, "Near").At(10, 10, 50, 20))
            .Add(Label(201, "Far").At(10, 40, 90, 20))
            .Add(ReferenceLine(202, {200, 201, 999})
                     .At(5, 0, 0, 0)
                     .With(ReferenceLine::kUpright | ReferenceLine::kAtFarBorders | ReferenceLine::kAtTheLast))
            .Add(ReferenceLine(203, {200, 201}).At(3, 7, 0, 0))));
    ClientRun run(server);
    int32_t counter = 0;
    const C_StringA text = DumpElement(run.Find(202), {.isIndented = false}, counter);
    // The labels end at 10 + 50 = 60 and 10 + 90 = 100. The last edge counts, and the distance of
    // 5 makes 105. No element has the number 999, so it is in the count of 3 but not in the list.
    EXPECT_STREQ(text.GetText(), "Element  202: ''     [COM_CreateReferenceLine]\n"
                                 "              [Parent  101: '']\n"
                                 "      referenceline [Vertical, Max, BottomRight] at:\n"
                                 "         Left (valid)       :    105         \n"
                                 "     Abstand (valid)        :      5         \n"
                                 "\n"
                                 "Connected Elements: (3)\n"
                                 "    0.)  Element  200: ''     [COM_CreateLabel]\n"
                                 "    1.)  Element  201: ''     [COM_CreateLabel]\n"
                                 "\n");
    const std::string level(DumpElement(run.Find(203), {.isIndented = false}, counter).GetView());
    // Without flags the line is level and takes the first top edge: of 10 and 40 this is 10, and
    // 10 + 7 = 17.
    EXPECT_NE(level.find("      referenceline [Horizontal, Min, TopLeft] at:\n"
                         "         Top (valid)        :     17         \n"
                         "     Abstand (valid)        :      7         \n"),
              level.npos)
        << level;
}
