// Tables over which the user holds something that he drags.

#include "tests/client_run.h"

#include "sample/elements/table.h"
#include "table_elements/table.h"
#include "table_elements/table_drag.h"

#include <gtest/gtest.h>

using namespace client;

namespace held_drags {

// Drags over a table without a real drag and drop, by calling its drop part directly. The first
// test checks how far a table scrolls when the mouse rests near an edge, the second which row
// numbers a drag hands over after the user has sorted. Both fill the table from a sample server
// and look at the client's table afterwards.
TEST(TableDrags, ScrollNearAnEdgeAndFasterWithShift)
{
    // Row 30 of 100 leaves room for the largest jump both ways, to 19 and to 41.
    constexpr int32_t kList = 200, kArticle = 201, kTop = 30;
    enum class Place { Captions, Top, Middle, Bottom };
    const struct
    {
        Place place;
        bool isShift;
        int32_t scrolled;
    } cases[] = {{Place::Captions, false, 0}, {Place::Top, false, -1},   {Place::Top, true, -11},
                 {Place::Middle, false, 0},   {Place::Bottom, false, 1}, {Place::Bottom, true, 11}};
    const TestStage stage;
    const sample::Server server(
        sample::Commands().Show(sample::Form(100, "Shop")
                                    .Size(300, 200)
                                    .Add(sample::Table(kList, 100).At(0, 0, 300, 200))
                                    .Add(sample::TextColumn(kArticle, "Article", 100, {}).In(kList))));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    auto& drag = dynamic_cast<C_TableDragDrop&>(*table.GetDropPart());
    for (const auto& [place, isShift, scrolled] : cases) {
        table.GetScroll().SetTopRow(kTop, true, 0);
        Screen().Run();
        const CRect rows = table.GetDataRect();
        // Three pixels inside the rows count as near an edge; three above them are on the
        // captions, where nothing scrolls.
        const LONG y = place == Place::Captions ? rows.top - 3
                       : place == Place::Top    ? rows.top + 3
                       : place == Place::Bottom ? rows.bottom - 3
                                                : rows.CenterPoint().y;
        if (isShift)
            Screen().HoldKey(VK_SHIFT);
        // The first call just starts the waiting time. The second, a second later, scrolls by one
        // row, or by 11 with Shift.
        drag.ScrollUnderDrag({50, y}, true);
        EXPECT_EQ(table.GetScroll().GetTopRow(), kTop) << "only after a while";
        Screen().Wait(1000);
        drag.ScrollUnderDrag({50, y}, false);
        EXPECT_EQ(table.GetScroll().GetTopRow(), kTop + scrolled) << static_cast<int>(place) << isShift;
        // Otherwise the next case would run with Shift still held.
        if (isShift)
            Screen().LetKeyGo(VK_SHIFT);
    }
}

TEST(TableDrags, NameTheirRowsAsTheServerCountsThem)
{
    constexpr int32_t kList = 200, kArticle = 201;
    const TestStage stage;
    const sample::Server server(
        sample::Commands().Show(sample::Form(100, "Shop")
                                    .Size(300, 200)
                                    .Add(sample::Table(kList, 3).At(0, 0, 300, 200))
                                    .Add(sample::TextColumn(kArticle, "Article", 100, {"Tea", "Coffee", "Milk"})
                                             .In(kList)
                                             .With(sample::TextColumn::kSortable))));
    ClientRun run(server);
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    // Sorts on the client alone: Coffee, Milk, Tea. The server still has Tea first.
    static_cast<C_Gui_Table&>(table).OnHeaderClick(1, 0, {}, 0);
    table.GetSelection().Select(0);
    ASSERT_EQ(table.GetCellText(1, 0), u"Coffee");
    C_Buffer source;
    static_cast<C_TableDragDrop&>(*table.GetDropPart()).WriteLocalDragSource(source);
    C_Buffer reader = source;
    // Coffee is shown in row 0 but is row 1 for the server, counted from 0. The fallback of -1
    // matches no expected value, so a source that is too short fails.
    for (const int32_t told : {kList, 1, 1})
        EXPECT_EQ(reader.ReadInt32Or(-1), told);
}

} // namespace held_drags
