// Where lines and pages break.
#include "rich_text/engine.h"
#include "rich_text/hyphenation.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace client {
namespace {

TEST(Breaks, LongWordsAreDividedAtTheEndOfLines)
{
    const C_Hyphenator* german = C_Hyphenator::Find("de_DE");
    if (!german)
        GTEST_SKIP() << "no dictionary";
    EXPECT_EQ(german->Divide(u"Briefträger"), (std::vector<int32_t>{5, 8}));
    EXPECT_EQ(C_Hyphenator::FindForCountry(49), nullptr); // there is no hyphenation until the server switches it on

    C_RichTextEngine engine;
    engine.LoadText(u"Die Donaudampfschifffahrtsgesellschaft");
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Window, 2500);
    EXPECT_EQ(layout.GetLine(0).second, 3); // the word has a line of its own, and is cut where the line ends
    layout.SetHyphenator(german);
    const TextPlace divided = layout.GetLine(0).second + 1;
    const std::vector<int32_t> places = german->Divide(u"Donaudampfschifffahrtsgesellschaft");
    EXPECT_TRUE(std::ranges::count(places, divided - 4)) << divided;
    const S_TextLine& line = layout.GetFlow().GetBlocks()[0].text->lines[0];
    EXPECT_GT(line.hyphenWidth, 0);
    EXPECT_LE(line.left + line.width, 2500);
}

TEST(Breaks, PageBreaksAreRemovedWhereTheCaretStands)
{
    C_RichTextEngine engine;
    engine.LoadText(u"one");
    engine.SetCaret(3);
    engine.InsertPageBreak();
    engine.InsertText(u"two");
    EXPECT_FALSE(engine.RemovePageBreak());
    engine.SetCaret(4);
    EXPECT_TRUE(engine.RemovePageBreak());
    EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), u"onetwo");
    engine.Undo();
    EXPECT_TRUE(engine.FindPageBreak());
}

} // namespace
} // namespace client
