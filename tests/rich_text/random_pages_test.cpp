// Pages of the web that have a little of everything are read, written and shown as they were before.
#include "tests/outcomes.h"
#include "tests/rich_text/describe.h"
#include "tests/rich_text/random_html.h"

#include <gtest/gtest.h>

namespace client {
namespace {

class RandomPages : public testing::TestWithParam<int> // a quarter of them
{
};
INSTANTIATE_TEST_SUITE_P(All, RandomPages, testing::Range(0, 4));

TEST_P(RandomPages, AreReadWrittenAndShown)
{
    for (int part = 0; part < 25; ++part) {
        std::string outcome;
        const int name = GetParam() * 25 + part;
        for (int index = 0; index < 5; ++index) {
            const auto seed = static_cast<uint32_t>(name * 5 + index);
            const std::string page = RandomHtml(seed).Page();
            C_RichTextEngine engine;
            engine.SetHtmlText(page, {.files = [](const std::u16string& file) {
                                   return file == u"dots.png" ? std::string("no picture") : std::string();
                               }});
            outcome += DescribeContent(engine.GetDocument());
            if (index < 2)
                outcome += DescribePlaces(engine) + DescribePicture(engine, seed + 50'000);
        }
        ExpectOutcome("rich_text/outcomes.txt", "pages " + std::to_string(name), outcome);
    }
}

} // namespace
} // namespace client
