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

TEST(Breaks, PagesEndWhereParagraphsAllowIt)
{
    C_RichTextEngine engine;
    const auto CountLinesOnFirstPage = [&engine](const std::string& text) {
        EXPECT_TRUE(engine.LoadBytes("{\\rtf1\\paperh6000\\margt500\\margb500 " + text + "}"));
        C_DocumentLayout& layout = engine.GetLayout();
        layout.SetView(C_DocumentLayout::View::Pages, 0);
        const S_PagePart& part = layout.GetPages()[0].parts[0];
        return (part.to - part.from) / layout.GetFlow().GetBlocks()[0].text->lines[0].height;
    };
    const auto Lines = [](int32_t count) {
        std::string text;
        while (count-- > 0)
            text += "line\\par ";
        return text;
    };
    const int32_t most = CountLinesOnFirstPage(Lines(100));
    const struct
    {
        const char* paragraph;
        int32_t room, used; // in lines, at the foot of the page
    } cases[] = {
        {"\\pard a\\line b\\line c\\line d\\par", 3, 3},
        {"\\pard\\widctlpar a\\line b\\line c\\line d\\par", 3, 2},
        {"\\pard\\widctlpar a\\line b\\line c\\line d\\par", 1, 0},
        {"\\pard\\keep a\\line b\\line c\\line d\\par", 3, 0},
        {"\\pard\\keepn heading\\par\\pard text\\par", 1, 0},
    };
    for (const auto& [paragraph, room, used] : cases)
        EXPECT_EQ(CountLinesOnFirstPage(Lines(most - room) + paragraph), most - room + used) << paragraph << room;
}

} // namespace
} // namespace client
