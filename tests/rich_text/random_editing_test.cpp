// Authors work at random on letters and pages, and all comes out as it did before.
#include "tests/outcomes.h"
#include "tests/random_rtf.h"
#include "tests/rich_text/describe.h"
#include "tests/rich_text/random_author.h"
#include "tests/rich_text/random_html.h"

#include "rich_text/html_writer.h"

#include <gtest/gtest.h>

namespace client {
namespace {

class RandomEditing : public testing::TestWithParam<int> // a quarter of the authors
{
};
INSTANTIATE_TEST_SUITE_P(All, RandomEditing, testing::Range(0, 4));

// What the author does, and how the document is written after each of his steps.
std::string Work(C_RichTextEngine& engine, uint32_t seed, int steps)
{
    RandomAuthor author(engine, seed);
    std::string story;
    for (int step = 0; step < steps; ++step) {
        story += author.Act();
        const std::string written = DescribeContent(engine.GetDocument());
        story += DigestOf(written.data(), written.size()) + '\n';
    }
    return story + DescribeContent(engine.GetDocument());
}

bool AreEqual(const TextStory& first, const TextStory& second)
{
    return std::ranges::equal(first, second, [](const ParagraphPtr& one, const ParagraphPtr& other) {
        return one == other || (one->text == other->text && *one->format == *other->format && one->end == other->end &&
                                one->depth == other->depth &&
                                std::ranges::equal(one->runs, other->runs, [](const S_TextRun& a, const S_TextRun& b) {
                                    return a.end == b.end && *a.format == *b.format;
                                }));
    });
}

// The layout changes only where the text does, and undoing restores everything.
void ExpectNothingLeftBehind(C_RichTextEngine& engine, const TextStory& atFirst, const std::string& name)
{
    const std::string places = DescribePlaces(engine);
    engine.GetLayout().ChangedAll();
    EXPECT_TRUE(places == DescribePlaces(engine)) << name;
    engine.SetReadOnly(false);
    while (engine.CanRedo()) // the author may have undone his last steps
        engine.Redo();
    const TextStory atLast = engine.GetDocument().GetParagraphs();
    while (engine.CanUndo())
        engine.Undo();
    EXPECT_TRUE(AreEqual(engine.GetDocument().GetParagraphs(), atFirst)) << name;
    while (engine.CanRedo())
        engine.Redo();
    EXPECT_TRUE(AreEqual(engine.GetDocument().GetParagraphs(), atLast)) << name;
}

TEST_P(RandomEditing, OfLetters)
{
    for (int part = 0; part < 25; ++part) {
        const auto seed = static_cast<uint32_t>(GetParam() * 25 + part);
        C_RichTextEngine engine;
        engine.LoadBytes(RandomRtf(seed + 20'000).Document());
        if (engine.GetLastPlace() == 0) // an empty document takes looks that can't be undone
            engine.LoadText(u"some words");
        const TextStory atFirst = engine.GetDocument().GetParagraphs();
        const std::string name = "edited letter " + std::to_string(seed);
        ExpectOutcome("rich_text/outcomes.txt", name, Work(engine, seed, 40) + DescribePlaces(engine));
        ExpectNothingLeftBehind(engine, atFirst, name);
    }
}

TEST_P(RandomEditing, OfPages)
{
    for (int part = 0; part < 25; ++part) {
        const auto seed = static_cast<uint32_t>(GetParam() * 25 + part);
        C_RichTextEngine engine;
        engine.SetHtmlText(RandomHtml(seed + 20'000).Page());
        if (engine.GetLastPlace() == 0) // an empty document takes looks that can't be undone
            engine.LoadText(u"some words");
        const TextStory atFirst = engine.GetDocument().GetParagraphs();
        const std::string name = "edited page " + std::to_string(seed);
        ExpectOutcome("rich_text/outcomes.txt", name, Work(engine, seed, 40) + DescribePlaces(engine));
        ExpectNothingLeftBehind(engine, atFirst, name);
    }
}

} // namespace
} // namespace client
