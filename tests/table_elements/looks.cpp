// How tables look beside and below what their cells show.

#include "tests/client_run.h"

#include "sample/elements/table.h"
#include "table_elements/table.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

enum : int32_t { kForm = 100, kList = 200, kArticle, kNote, kPanel };

TEST(TableLooks, RoomWithoutCellsAndRowNumbersFollowTheTable)
{
    constexpr int32_t kBack = 0xC0E0FF;
    const TestStage stage;
    sample::Server server(
        sample::Commands()
            .Fonts({"Arial 8"})
            .Show(
                sample::Form(kForm, "Shop")
                    .Size(300, 200)
                    .Add(sample::Table(kList, 1).At(0, 0, 300, 200).Colours(0, kBack).With(sample::Table::kRowNumbers))
                    .Add(sample::TextColumn(kArticle, "Article", 60, {""}).In(kList).KeepsWidth())
                    .Add(sample::Panel(kPanel).In(kList).At(0, 0, 60, 60))));
    ClientRun run(server);
    EXPECT_EQ(Screen().Pixel({250, 100}), COLORREF{kBack});

    const sample::Update taller = sample::Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kPanel}));
    run.Take(taller);
    Screen().Run();
    const CRect cell = dynamic_cast<C_Feme_Tabelle&>(*run.Controller().FindElement(kList)).GetCellRect(0, 0);
    ASSERT_GT(cell.Height(), 50);
    constexpr COLORREF kDark = 0x80;
    int32_t top = INT32_MAX, bottom = 0; // of the number
    for (int32_t y = cell.top; y < cell.bottom; ++y) {
        for (int32_t x = cell.left; x < cell.right; ++x) {
            if ((Screen().Pixel({x, y}) & 0xFF) < kDark) {
                top = std::min(top, y);
                bottom = y;
            }
        }
    }
    EXPECT_NEAR((top + bottom) / 2, cell.CenterPoint().y, 2);
}

} // namespace
