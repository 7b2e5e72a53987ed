// Documents that have a little of everything are read, written, laid out and painted as they were before.
#include "tests/outcomes.h"
#include "tests/random_rtf.h"
#include "tests/rich_text/describe.h"

#include "rich_text/hyphenation.h"
#include "rich_text/rtf_reader.h"

#include <gtest/gtest.h>

#include <sstream>

namespace client {
namespace {

// Both tests pass this same file to ExpectOutcome, so their names must stay apart, as "letters 7"
// and "shown letters 7" do.
constexpr char kFile[] = "rich_text/outcomes.txt";

class RandomLetters : public testing::TestWithParam<int> // a quarter of them, as tests run beside each other
{
};
INSTANTIATE_TEST_SUITE_P(All, RandomLetters, testing::Range(0, 4));

TEST_P(RandomLetters, AreReadAndWritten)
{
    for (int part = 0; part < 25; ++part) {
        std::string outcome;
        // Parameters 0 to 3 times 25 plus the part give each name from 0 to 99 once, so the four
        // instances don't overlap.
        const int name = GetParam() * 25 + part;
        // Twenty seeds are gathered under one name: name 3 covers seeds 60 to 79.
        for (int seed = name * 20; seed < name * 20 + 20; ++seed) {
            C_TextDocument document;
            std::string message;
            ReadRtf(RandomRtf(static_cast<uint32_t>(seed), true).Document(), document, &message);
            outcome += message + DescribeContent(document);
        }
        ExpectOutcome(kFile, "letters " + std::to_string(name), outcome);
    }
}

TEST_P(RandomLetters, AreShown)
{
    std::istringstream patterns("UTF-8\n1ral\nn1ger\n1ra\n1ti\nr1al\nf1ol\nv1er\ne1ral\nn1der\ne1text\n");
    // The engines below get a pointer to this object, so it must outlive them; it is declared
    // outside both loops for that.
    const C_Hyphenator hyphenator(patterns);
    for (int part = 0; part < 25; ++part) {
        std::string outcome;
        const int name = GetParam() * 25 + part;
        for (int index = 0; index < 8; ++index) {
            // These seeds run from 10'000 to 10'799 and so don't repeat those of the test above,
            // which end at 1'999.
            const auto seed = static_cast<uint32_t>(10'000 + name * 8 + index);
            C_RichTextEngine engine;
            engine.LoadBytes(RandomRtf(seed).Document());
            // Documents with an odd index are laid out with hyphenation, the others without, so
            // each outcome holds four of both.
            engine.GetLayout().SetHyphenator(index % 2 ? &hyphenator : nullptr);
            outcome += DescribePlaces(engine) + DescribePicture(engine, seed) + DescribePicture(engine, seed + 10'000);
        }
        ExpectOutcome(kFile, "shown letters " + std::to_string(name), outcome);
    }
}

} // namespace
} // namespace client
