// Pages of the web that have a little of everything are read, written and shown as they were before.
#include "tests/outcomes.h"
#include "tests/rich_text/describe.h"
#include "tests/rich_text/picture_files.h"
#include "tests/rich_text/random_html.h"

#include "rich_text/html_pictures.h"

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
        for (int index = 0; index < 12; ++index) {
            // Names run from 0 to 99 over the four instances, and each takes twelve seeds: name 2
            // has 24 to 35.
            const auto seed = static_cast<uint32_t>(name * 12 + index);
            const std::string page = RandomHtml(seed).Page();
            const auto readFile = [](const std::u16string& file) {
                // The length of the name chooses one of five pictures, so a file looks the same
                // each time it is asked for: "logo.png" has 8 letters and gets picture 3. Other
                // files come back empty.
                return file.ends_with(u".png") ? MakePictureFile(file.size() % 5) : std::string();
            };
            C_RichTextEngine engine;
            engine.SetHtmlText(page, {.files = readFile});
            outcome += WithoutMadePictures(EmbedPictures(page, readFile));
            outcome += DescribeContent(engine.GetDocument());
            // Content is described for all twelve pages, but places and pictures only for the
            // first five, which makes 500 of the 1200 pages.
            if (index < 5)
                outcome += DescribePlaces(engine) + DescribePicture(engine, seed + 50'000);
        }
        ExpectOutcome("rich_text/outcomes.txt", "pages " + std::to_string(name), outcome);
    }
}

} // namespace
} // namespace client
