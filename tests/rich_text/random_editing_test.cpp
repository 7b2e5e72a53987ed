// Authors work at random on letters and pages, and all comes out as it did before.
#include "tests/outcomes.h"
#include "tests/random_rtf.h"
#include "tests/rich_text/describe.h"
#include "tests/rich_text/random_author.h"
#include "tests/rich_text/random_html.h"

#include "rich_text/rtf_writer.h"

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
    int heard = 0;
    engine.SetListener([&] { ++heard; });
    engine.SaveBitmapsAsPng(seed % 2);
    engine.GetLayout().SetDecimalSeparator(seed % 3 ? u'.' : u',');
    for (int step = 0; step < steps; ++step) {
        story += author.Act() + std::to_string(heard) + ' ' + std::to_string(engine.CountChanges()) + '\n';
        // Pages take longer to write, since all pictures are encoded anew.
        const std::string written = step % 10 == 9 ? DescribeContent(engine.GetDocument())
                                                   : WithoutMadePictures(WriteRtf(engine.GetDocument()));
        story += DigestOf(written.data(), written.size()) + '\n';
    }
    engine.SetListener(nullptr);
    return story + DescribeContent(engine.GetDocument()) + WithoutMadePictures(engine.GetRtfText());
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

void ExpectWork(int quarter, const std::string& name, const std::function<void(C_RichTextEngine&, uint32_t)>& load)
{
    for (int part = quarter * 25; part < quarter * 25 + 25; ++part) {
        std::string outcome;
        for (const uint32_t seed : {2u * part, 2u * part + 1}) {
            C_RichTextEngine engine;
            load(engine, 20'000 + seed);
            if (engine.GetLastPlace() == 0) // an empty document takes looks that can't be undone
                engine.LoadText(u"some words");
            const TextStory atFirst = engine.GetDocument().GetParagraphs();
            engine.GetLayout().SetView(static_cast<C_DocumentLayout::View>(seed % 3), 3000);
            outcome += Work(engine, seed, 50) + DescribePlaces(engine) + DescribePicture(engine, seed);
            ExpectNothingLeftBehind(engine, atFirst, name + std::to_string(seed));
        }
        ExpectOutcome("rich_text/outcomes.txt", name + std::to_string(part), outcome);
    }
}

TEST_P(RandomEditing, OfLetters)
{
    ExpectWork(GetParam(), "edited letters ",
               [](C_RichTextEngine& engine, uint32_t seed) { engine.LoadBytes(RandomRtf(seed).Document()); });
}

TEST_P(RandomEditing, OfPages)
{
    ExpectWork(GetParam(), "edited pages ",
               [](C_RichTextEngine& engine, uint32_t seed) { engine.SetHtmlText(RandomHtml(seed).Page()); });
}

} // namespace
} // namespace client
