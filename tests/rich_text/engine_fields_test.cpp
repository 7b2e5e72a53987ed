// The user works with fields, dates and links.
#include "rich_text/engine.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Plays short edits on fields, dates and links and compares what is left in the document. A test
// loads or types a small text, edits it as a user would, and then reads the whole text, the next
// field or the RTF that the engine writes. Places count letters from 0, and a range excludes its
// end. Where a table of cases edits a document, a case has its own engine, so no undo step or
// typing format reaches the next one.
TEST(RichTextEngine, APartOfADateIsOnlyText)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 On {\\field{\\*\\fldinst DATE}{\\fldrslt 12.03.2026}}\\par}"));
    // "On " takes places 0 to 2 and the date 3 to 12. So {3, 8} is only "12.03", written without
    // the instruction, while {0, 13} holds the whole date and keeps it.
    EXPECT_EQ(engine.GetRtfText({3, 8}).find("DATE"), std::string::npos);
    EXPECT_NE(engine.GetRtfText({0, 13}).find("DATE"), std::string::npos);
}

TEST(RichTextEngine, ADateThatTheUserChangesStaysAsItIs)
{
    using Engine = C_RichTextEngine;
    // The date covers {3, 13}. A change strictly inside it, or of its own letters, turns it into
    // plain text; typing exactly at place 3 or 13 touches only its neighbours, so it stays a date.
    const struct
    {
        const char* about;
        S_TextRange selected;
        void (*change)(Engine&);
        const char16_t* text;
        bool isDate;
    } cases[] = {
        {"a part deleted", {9, 13}, [](Engine& e) { e.DeleteSelection(); }, u"On 12.03.!", false},
        {"the day corrected", {3, 5}, [](Engine& e) { e.Type(u"13"); }, u"On 13.03.2026!", false},
        {"a letter deleted", {13, 13}, [](Engine& e) { e.DeleteBackwards(); }, u"On 12.03.202!", false},
        {"text dropped in it", {9, 9}, [](Engine& e) { e.PasteRtf("{\\rtf1 x}"); }, u"On 12.03.x2026!", false},
        {"text behind it", {13, 13}, [](Engine& e) { e.Type(u"?"); }, u"On 12.03.2026?!", true},
        {"text before it", {3, 3}, [](Engine& e) { e.TypeParagraph(); }, u"On \n12.03.2026!", true},
    };
    for (const auto& c : cases) {
        Engine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1 On {\\field{\\*\\fldinst DATE}{\\fldrslt 12.03.2026}}!\\par}"));
        engine.Select(c.selected.begin, c.selected.end);
        c.change(engine);
        EXPECT_EQ(All(engine), c.text) << c.about;
        EXPECT_EQ(engine.FindNextField(0).has_value(), c.isDate) << c.about;
        // One step must bring back both the letters and the field; the text alone would look right
        // even if the date had become plain.
        engine.Undo();
        EXPECT_EQ(All(engine), u"On 12.03.2026!") << c.about;
        EXPECT_TRUE(engine.FindNextField(0)) << c.about;
    }
}

TEST(RichTextEngine, FieldsHaveAnyNumberOfLines)
{
    C_RichTextEngine engine;
    engine.InsertField(u"address", u"Anna\nStreet 5");
    engine.Type(u"!");
    // The text set in one round is written and read at the start of the next, so the round with
    // "Carl" proves that a field with no letters survives the file.
    for (const char16_t* address : {u"Berta\nLane 7\nYork", u"", u"Carl", u"Dora\nSquare 9"}) {
        ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
        const auto field = engine.FindNextField(0);
        ASSERT_TRUE(field) << "an empty one stays as well";
        engine.SetFieldText(*field, address);
        EXPECT_EQ(engine.GetFieldText(*engine.FindNextField(0)), address);
        EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), std::u16string(address) + u"!");
        EXPECT_EQ(engine.GetDocument().GetParagraphs().size(), 1u) << "word processors join paragraphs of a field";
    }
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.alignment = TextAlignment::Justified; });
    // In a justified paragraph a tab is written before the line break. The second round would fail
    // if reading kept that tab as text, since writing would then add another one.
    for (int round = 0; round < 2; ++round) {
        EXPECT_NE(engine.GetRtfText().find("Dora\\tab \\line Square"), std::string::npos) << "they stretch other lines";
        ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
        EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), u"Dora\nSquare 9!");
    }
}

TEST(RichTextEngine, WhatTheUserPutsIntoAFieldBelongsToIt)
{
    using Engine = C_RichTextEngine;
    // "Anna Maier" covers {0, 10}. A change at 4 is inside and is replaced with the name; text
    // typed at 10 is behind it and stays. After a letter at the end was deleted, the next one
    // typed is its correction and belongs to the field, so "x" vanishes there but not in the case
    // before.
    const struct
    {
        const char* about;
        TextPlace caret;
        void (*change)(Engine&);
        const char16_t* filled; // when the server fills in the field again
    } cases[] = {
        {"a line in it", 4, [](Engine& e) { e.TypeParagraph(); }, u"Berta!"},
        {"a line behind it", 10, [](Engine& e) { e.TypeParagraph(), e.Type(u"x"); }, u"Berta\nx!"},
        {"more text, and a line", 10, [](Engine& e) { e.Type(u"x"), e.TypeParagraph(), e.Type(u"y"); }, u"Bertax\ny!"},
        {"a corrected letter, and a line", 10,
         [](Engine& e) { e.DeleteBackwards(), e.Type(u"x"), e.TypeParagraph(), e.Type(u"y"); }, u"Berta\ny!"},
        {"pasted paragraphs", 4, [](Engine& e) { e.PasteRtf("{\\rtf1 a\\par b\\par c}"); }, u"Berta!"},
        {"a pasted table", 4,
         [](Engine& e) { e.PasteRtf("{\\rtf1\\trowd\\cellx900\\cellx1800\\intbl a\\cell b\\cell\\row}"); }, u"Berta!"},
    };
    for (const auto& c : cases) {
        Engine engine;
        engine.LoadText(u"!");
        engine.InsertField(u"name", u"Anna Maier");
        engine.SetCaret(c.caret);
        c.change(engine);
        // The search goes on from the place that SetFieldText returns. If an edit had torn the
        // field in two, both parts would be filled and "Berta" would appear twice.
        for (auto field = engine.FindNextField(0); field;)
            field = engine.FindNextField(engine.SetFieldText(*field, u"Berta"));
        EXPECT_EQ(All(engine), c.filled) << c.about;
    }
}

TEST(RichTextEngine, ALinkStaysOneWhileItsTextIsCorrected)
{
    constexpr char kLetter[] = "{\\rtf1 see {\\field{\\*\\fldinst HYPERLINK x}{\\fldrslt our page}} now}";
    constexpr char kPage[] = "see <a href=x>our page</a> now";
    // "our page" covers {4, 12}. A selection within it keeps the link for the new word, but {8,
    // 14} also takes " n" behind it, so "shop" is plain there and only "our " remains linked.
    // Erasing two letters from 12 leaves "our pa", which "shop" continues as part of the link.
    const struct
    {
        const char* about;
        S_TextRange selected;
        int32_t erased; // letters between the start and the caret
        const char16_t* link;
    } cases[] = {
        {"its last word", {8, 12}, 0, u"our shop"},
        {"its last letter", {11, 12}, 0, u"our pagshop"},
        {"all of it", {4, 12}, 0, u"shop"},
        {"from its middle on", {8, 14}, 0, u"our "},
        {"letters at its end are erased", {12, 12}, 2, u"our pashop"},
        {"behind it", {12, 12}, 0, u"our page"},
        {"before it", {4, 4}, 0, u"our page"},
    };
    for (const auto& c : cases) {
        for (const bool isPage : {false, true}) {
            C_RichTextEngine engine;
            isPage ? engine.SetHtmlText(kPage) : static_cast<void>(engine.LoadBytes(kLetter));
            engine.Select(c.selected.begin, c.selected.end);
            for (int32_t letter = 0; letter < c.erased; ++letter)
                engine.DeleteBackwards();
            // Typed letter by letter, because only the first one replaces the selection; the
            // others must follow its decision about the link.
            for (const char16_t letter : std::u16string(u"shop"))
                engine.Type({&letter, 1});
            const auto link = engine.FindNextField(0);
            ASSERT_TRUE(link) << c.about;
            EXPECT_EQ(engine.GetText(link->range), c.link) << c.about;
            // The range was read before erasing. Once the text in front is gone the link begins at
            // 0, and its old length still tells how much to erase next.
            engine.Erase({0, link->range.begin});
            // After this, the text that followed the link begins the line.
            engine.Erase({0, link->range.end - link->range.begin});
            engine.Type(u"x");
            EXPECT_FALSE(engine.FindNextField(0)) << c.about;
        }
    }
}

TEST(RichTextEngine, NewTextIsNoFieldAndNoLinkThatItReplaces)
{
    // Here the selection is a whole field, reaches beyond a link, or was deleted before typing. In
    // these cases the new text is plain, unlike a link whose selected words are typed over
    // directly.
    const struct
    {
        const char* about;
        const char* text;
        int32_t end; // of the selection, which begins with the text
        bool isDeleted = false;
    } cases[] = {
        {"a field of a page", "<a href=\"$MIRAV~EFG$\" data-f=x>{salutation}</a>", 12},
        {"that and more", "<a href=\"$MIRAV~EFG$\" data-f=x>{salutation}</a> and more", 21},
        {"a link and more", "<a href=x>our page</a> and more", 17},
        {"a link that was deleted", "<a href=x>our page</a>", 8, true},
        {"a field of a letter", "{\\rtf1 {\\field{\\*\\fldinst customer}{\\fldrslt Smith}}, thanks}", 13},
        {"a link that was deleted", "{\\rtf1 {\\field{\\*\\fldinst HYPERLINK x}{\\fldrslt\\ul here}}}", 4, true},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        c.text[0] == '<' ? engine.SetHtmlText(c.text) : static_cast<void>(engine.LoadBytes(c.text));
        engine.Select(0, c.end);
        if (c.isDeleted)
            engine.DeleteSelection();
        engine.Type(u"All new");
        EXPECT_FALSE(engine.FindNextField(0)) << c.about;
        // Without a link its colour and underline must go as well, even where the file itself
        // underlines the words.
        const S_CharacterFormat& look = *engine.GetDocument().GetFormat(0);
        EXPECT_TRUE(look.colour == kAutomaticColour && !(look.style & kUnderlined)) << c.about;
    }
}

TEST(RichTextEngine, KeepsFieldsBookmarksAndLists)
{
    C_RichTextEngine engine;
    engine.LoadText(u"To , thanks");
    engine.SetCaret(3);
    engine.InsertField(u"customer", u"Smith");
    engine.InsertText(u"!");
    engine.Select(8, 9);
    engine.MakeLink(u"\\\\server\\the \"x\"");
    auto field = engine.FindNextField(0);
    ASSERT_TRUE(field);
    EXPECT_EQ(field->field->instruction, u"customer");
    EXPECT_EQ(engine.GetText(field->range), u"Smith");
    // Now the first letter differs in format from the rest of the field. SetFieldText must still
    // replace all of "Smith", not just the letters that look alike.
    engine.ChangeCharacterFormat({3, 4}, [](S_CharacterFormat& format) {
        format.object = std::make_shared<const S_TextObject>(); // an object such as a signature
    });
    engine.SetFieldText(*field, u"Brown & Co");
    engine.SetCaret(0);
    engine.SetBookmark(u"begin");

    C_RichTextEngine other;
    ASSERT_TRUE(other.LoadBytes(engine.GetRtfText()));
    EXPECT_EQ(All(other), u"To Brown & Co!, thanks");
    field = other.FindNextField(0);
    ASSERT_TRUE(field);
    EXPECT_TRUE(field->field->isNamed);
    EXPECT_EQ(field->field->instruction, u"customer");
    EXPECT_EQ(field->range, (S_TextRange{3, 13}));
    const auto link = other.FindNextField(13);
    ASSERT_TRUE(link);
    EXPECT_EQ(link->field->GetLinkTarget(), u"\\\\server\\the \"x\"");
    EXPECT_EQ(other.FindBookmark(u"begin"), 0);
    other.ConvertFieldToText(*field);
    EXPECT_EQ(other.FindNextField(0)->range.begin, 13);

    // The length 2 is given because the text begins with a zero character, at which a plain
    // literal would end. The number takes its place, so the second item shows "2.".
    other.SetList(S_ListLevel{0, 1, std::u16string(u"\0.", 2), {}, 0, 0, S_ListLevel::Tab});
    other.Move(CaretMove::End, false);
    other.TypeParagraph();
    EXPECT_TRUE(other.GetList());
    other.GetLayout().GetFlow();
    EXPECT_EQ(other.GetLayout().GetFlow().GetBlocks()[1].text->number, u"2.");
    other.TypeParagraph(); // an empty item ends the list
    EXPECT_FALSE(other.GetList());

    other.SetBookmark(u"end");
    other.TypeParagraph();
    const std::string written = other.GetRtfText();
    // The first and the last occurrence are at the same position only if splitting the paragraph
    // did not double the bookmark.
    EXPECT_EQ(written.find("{\\*\\bkmkstart end}"), written.rfind("{\\*\\bkmkstart end}")) << "there is one";
}

TEST(RichTextEngine, LinksLeadToPlacesInOtherDocuments)
{
    // The place after \l is joined with "#", the arguments of \o and \t are skipped, and the first
    // remaining one is the target. The keyword may be in small letters; another keyword gives an
    // empty target.
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"HYPERLINK \"my offer.htm\" \\l \"prices\"", u"my offer.htm#prices"},
        {u"hyperlink \\o \"See \\\"there\\\"\" offer.htm", u"offer.htm"},
        {u"HYPERLINK \\t \"_blank\" \"offer.htm\" \"other.htm\"", u"offer.htm"},
        {u"PAGE \"offer.htm\"", u""},
    };
    for (const auto& [instruction, target] : cases) {
        S_TextField field;
        field.instruction = instruction;
        EXPECT_EQ(field.GetLinkTarget(), target);
    }
}

} // namespace
} // namespace client
