/*
 * Loads short texts into C_RichTextEngine and checks which places InsertPlaceholder and
 * GetWordAtCaret act on. Both read the engine's own caret or selection, so that is set first.
 */
#include "editors/engine/placeholders.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Placeholders, AreReplacedAsAWholeAndNeverDivided)
{
    // In "Sum {Total}!" the placeholder takes places 4 to 10. 6 to 8 lies inside it, so all of it
    // goes; a caret at 7 inserts behind it.
    const struct
    {
        S_TextRange selection;
        const char16_t* text;
    } cases[] = {{{6, 8}, u"Sum {Net}!"}, {{7, 7}, u"Sum {Total}{Net}!"}, {{0, 4}, u"{Net}{Total}!"}};
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1 Sum {\\protect \\{Total\\}}!}"));
        engine.Select(c.selection.begin, c.selection.end);
        InsertPlaceholder(engine, u"Net");
        EXPECT_EQ(engine.GetText({0, engine.GetLastPlace()}), c.text);
    }
}

TEST(WordAtCaret, MayEndOneBlankBeforeIt)
{
    const struct
    {
        const char16_t* text;
        TextPlace caret;
        // Place 4 in "one " still finds "one", but 5 in "one   two" is two blanks away.
        const char16_t* word;
    } cases[] = {{u"one two", 1, u"one"}, {u"one two", 3, u"one"}, {u"one two", 4, u"two"}, {u"one two", 7, u"two"},
                 {u"one ", 4, u"one"},    {u"one   two", 5, u""},  {u" one", 0, u""},       {u"", 0, u""}};
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        engine.LoadText(c.text);
        engine.SetCaret(c.caret);
        EXPECT_EQ(engine.GetText(GetWordAtCaret(engine)), c.word) << c.caret;
    }
}

} // namespace
} // namespace client
