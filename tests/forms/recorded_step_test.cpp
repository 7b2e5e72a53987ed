// The events of a recorded step: which are kept, which replace others, and how their values are written.
#include "forms/recorded_step.h"

#include "base/values/date.h"

#include <gtest/gtest.h>

#include <cmath>

namespace client {

// Fields that are not named here keep their defaults. The first test sets the value pointer
// itself, to strings that live as long as the step.
static S_RecordedEvent Event(int32_t element, ShortcutAction action, const char* parameters)
{
    return {.elementId = element, .elementKey = 12, .action = action, .parameters = parameters};
}

// The lists stay parallel: four events are kept, so each getter writes four parts ending in a
// semicolon, empty where an event has nothing to add. The repeated Press is refused although its
// path and flags differ. The Focus on element 6 takes the place of the one on element 5, path
// included, so 5 appears nowhere.
TEST(RecordedStep, KeepsEachEventOnceAndDropsStagesOfTyping)
{
    constexpr auto kTyped = ShortcutAction::Focus;
    C_RecordedStep step;
    const C_StringU value = u"\u00d6l";
    S_RecordedEvent first = Event(17, ShortcutAction::Press, "3~1024;");
    first.value = &value;
    EXPECT_TRUE(step.Add(first, {.processSuffix = ".2", .path = "17:/1,17,0", .isReplayed = true}));
    EXPECT_FALSE(step.Add(first, {.processSuffix = ".2", .isInternal = true}));
    EXPECT_TRUE(step.Add(Event(7, ShortcutAction::Press, "3~1024;"), {})); // element 7 must not be taken for element 17
    EXPECT_TRUE(step.Add(Event(5, kTyped, "1~2~3;"), {.path = "5:"}));
    EXPECT_TRUE(step.Add(Event(6, kTyped, "1~4~3;"), {.path = "6:"}));
    EXPECT_TRUE(step.Add(Event(8, ShortcutAction::Press, "100%d;"), {.isInternal = true}));
    EXPECT_EQ(step.GetEvents(), "e17.2^12~27~3~1024;e7^12~27~3~1024;e6^12~1010~1~4~3;i8^12~27~100%d;");
    EXPECT_EQ(step.GetPaths(), "17:/1,17,0;;6:;;");
    // The UTF-16 text is written as little-endian bytes in Base64: D6 00 6C 00 becomes 1gBsAA==.
    EXPECT_EQ(step.GetValues(), "1gBsAA==;;;;");
    EXPECT_EQ(step.GetNarrowValues(), ";;;;");
    EXPECT_EQ(step.GetFlags(), "1;;;;");
    const C_StringU later = u"Oslo"; // another value of the same element is an event of its own
    first.value = &later;
    for (const bool isNew : {true, false})
        EXPECT_EQ(step.Add(first, {.processSuffix = ".2"}), isNew);
}

TEST(RecordedStep, WritesValuesThatCanBeReadAgain)
{
    // Whole numbers keep one decimal place, and NaN is written as a word.
    struct
    {
        double value;
        const char* text;
    } numbers[] = {{2.5, "2.5"}, {3, "3.0"}, {100, "100.0"}, {-0.25, "-0.25"}, {NAN, "NOVALUE"}};
    for (const auto& number : numbers)
        EXPECT_EQ(FormatDoubleForRecording(number.value), number.text);

    // The last argument counts milliseconds within the minute, so 6007 is written as 06.007.
    const C_DateTime moment(C_Date::FromYmd(1899, 2, 3), 4, 5, 6007);
    EXPECT_EQ(FormatDateTimeForRecording(moment), "03.02.1899 04:05:06.007");
    EXPECT_TRUE(ParseRecordedDateTime(FormatDateTimeForRecording(moment).ToStringU()) == moment);
    // At midnight the time is left out.
    EXPECT_EQ(FormatDateTimeForRecording(C_DateTime(C_Date::FromYmd(2026, 12, 24))), "24.12.2026");

    EXPECT_EQ(FormatHexIdForRecording(-1), "");
    EXPECT_EQ(FormatHexIdForRecording(0), "0");
    EXPECT_EQ(FormatHexIdForRecording(0xBEEF), "0000BEEF");
    for (const char16_t* text : {u"", u"\u00d6l & Gas", u"\u20ac"})
        EXPECT_EQ(DecodeBase64TextU(EncodeBase64U(text)), text);
    // Text that is not Base64 comes back unchanged.
    EXPECT_EQ(DecodeBase64TextU("no Base64!"), u"no Base64!");
}

} // namespace client
