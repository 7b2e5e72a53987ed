// The parts of a table's look that are not in its cells.

#include "tests/client_run.h"

#include "forms/element_commands.h"
#include "sample/box_picture.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/tree.h"
#include "table_elements/table.h"

#include "platform/system/system_values.h"

#include <gtest/gtest.h>

#include <functional>

using namespace client;

namespace looks_test {

// Runs a client against a scripted sample server and checks what a table paints and where its
// cells lie. A test describes a form with Commands, starts Server and ClientRun, sends later
// changes through Take, and lets Screen().Run() process them before it reads pixels. Two tests
// compare whole pictures, one reached by changes and one made that way from the start; the others
// read single pixels, count dark dots or ask C_Feme_Tabelle for heights and places. The TestStage
// must stand before the server and the client in each run. Column 0 of a table is the row numbers,
// so the first column of the form is column 1.
enum : int32_t { kForm = 100, kList = 200, kArticle, kNote, kPanel };

TEST(TableLooks, TheEmptyAreaAndRowNumbersHaveTheTablesLook)
{
    // A COLORREF keeps red in the low byte, so this is a light orange with red 0xFF. Its bright
    // red lets the search below tell dark digits from the background by the low byte alone.
    constexpr int32_t kBack = 0xC0E0FF;
    const TestStage stage;
    sample::Server server(
        sample::Commands()
            .Fonts({"Arial 8", "Arial 8"})
            .Show(sample::Form(kForm, "Shop")
                      .Size(300, 200)
                      .Add(sample::Table(kList, 1)
                               .At(0, 0, 300, 200)
                               .Colours(0, kBack)
                               .Font(2)
                               .With(sample::Table::kRowNumbers))
                      .Add(sample::TextColumn(kArticle, "Article", 60, {""}).In(kList).KeepsWidth().Font(0xFFFF))
                      .Add(sample::Panel(kPanel).In(kList).At(0, 0, 60, 60))));
    ClientRun run(server);
    // The only column is 60 wide, so x = 250 lies to the right of the cells, where just the
    // table's own background can show.
    EXPECT_EQ(Screen().Pixel({250, 100}), COLORREF{kBack});

    // The panel of 60 dots makes the only row much higher than its text. In a row of the usual
    // height, a number at the top could not be told from a centred one.
    const sample::Update taller = sample::Update(kForm).Set(kList, sample::Table::CellElements(kArticle, {kPanel}));
    run.Take(taller);
    Screen().Run();
    const CRect cell = run.Find<C_Feme_Tabelle>(kList).GetCellRect(0, 0);
    ASSERT_GT(cell.Height(), 50);
    constexpr COLORREF kDark = 0x80;
    // If no dark pixel is found, these start values give a middle of 1073741823, so a missing
    // number fails the comparison too.
    int32_t top = INT32_MAX, bottom = 0; // the first and the last row of pixels with the number
    for (int32_t y = cell.top; y < cell.bottom; ++y) {
        for (int32_t x = cell.left + 2; x < cell.right; ++x) { // beside the frame of the table
            if ((Screen().Pixel({x, y}) & 0xFF) < kDark) {
                top = std::min(top, y);
                bottom = y;
            }
        }
    }
    // The digits need not fill their line evenly, hence the tolerance of two dots.
    EXPECT_NEAR((top + bottom) / 2, cell.CenterPoint().y, 2);
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    // Both fonts are "Arial 8", so a picture could not show which one is used; the id can. The
    // column was sent with 0xFFFF, and its cell must fall back to font 2 of the table.
    EXPECT_EQ(table.GetCellFontId(*table.GetField(1, 0), false, false), 2) << "the column has no font";
    const CRect article = table.GetCellRect(1, 0);
    EXPECT_EQ(Screen().Pixel({article.right, 5}), COLORREF{sample::kQuietLine}) << "the line behind a caption";
}

// A table that was changed must look like one that was created that way.
TEST(TableLooks, AChangedTableLooksLikeANewOne)
{
    using namespace sample;
    using Make = std::function<Form()>;
    constexpr Look<DatabaseTable> kFilters{0x80000};
    constexpr Look<Table> kCaptionsWrap{0x40000}, kNumbers = Table::kRowNumbers;
    constexpr int32_t kBlue = 0xFF0000, kGreen = 0x8000, kWhite = 0xFFFFFF;
    // The second note is too long for its column of 100 dots, and the first caption below has a
    // line break, so wrapping has something to change.
    const std::vector<std::string> notes{"one", "a note that needs more than the one line that it has", "three"};
    const auto form = [] { return Form(kForm, "Shop").Size(300, 200); };
    // The given function alters the table and both columns before they are copied into the form.
    // The same builder thus makes the starting form and the finished one, and they differ in
    // nothing but that alteration.
    const auto table = [&](auto change) {
        Table list = Table(kList, 3).At(0, 0, 300, 200);
        TextColumn article = TextColumn(kArticle, "Article\nof the shop", 100, {"Tea", "Coffee", "Milk"}).In(kList);
        TextColumn note = TextColumn(kNote, "Note", 100, notes).In(kList);
        change(list, article, note);
        return form().Add(list).Add(article).Add(note);
    };
    const auto records = [&](auto change) {
        DatabaseTable list = DatabaseTable(kList, 0).At(0, 0, 300, 200);
        change(list);
        return form().Add(list).Add(DatabaseColumn(kNote, "Note", 100).In(kList));
    };
    const auto change = [](int32_t id, S_Change what) { return Update(kForm).Set(id, std::move(what)); };
    const auto font = [](int16_t id) { return S_Change{0x2000, [id](C_Buffer& buffer) { buffer.WriteInt16(id); }}; };
    // Takes any number of arguments, because table() passes three objects and records() only one.
    const auto asTheyAre = [](auto&...) {};
    const auto tree = [&] {
        return form()
            .Add(TableTree(kList, 2).At(0, 0, 300, 200))
            .Add(LevelColumn(kArticle, "Name", 200, {{1, "Letters"}, {2, "March"}}).In(kList));
    };
    const std::vector<std::string> wide(30,
                                        "word word word word word word word word word word"); // too wide beside a bar
    // Takes the first rows of the same texts, so three rows left over from thirty hold what a new
    // table of three rows holds. The number of rows must not exceed the 30 texts in wide.
    const auto wraps = [&](int32_t rows) {
        const std::vector<std::string> texts(wide.begin(), wide.begin() + rows);
        return form()
            .Add(Table(kList, rows).At(0, 0, 300, 116).With(Look<Table>{0x20000}))
            .Add(TextColumn(kNote, "Note", 100, texts).In(kList));
    };
    // Sets the style of the first node, and takes away all styles before.
    const auto nodeStyle = [](uint32_t flags, std::vector<int32_t> values) {
        // The change holds a head, the style flags, the values that belong to them and a closing
        // false byte. For kBox with {kBlue, 2, kGreen, 3} it writes -2, 0, kNone, -1, 0x40, -2,
        // then the four values, then -2 and the byte. The leading -2 drops the earlier styles,
        // while the later ones end a list.
        return S_Change{
            0x8000000, [=](C_Buffer& buffer) {
                constexpr int32_t kNoOthers = -2, kNode = 0, kWholeRow = -1, kEnd = -2;
                WriteInt32s(buffer, {kNoOthers, kNode, kNone, kWholeRow, static_cast<int32_t>(flags), kEnd});
                for (const int32_t value : values)
                    buffer.WriteInt32(value);
                buffer.WriteInt32(kEnd);
                buffer.WriteBoolByte(false);
            }};
    };
    constexpr uint32_t kBox = 0x40, kTextColour = 0x400000;
    // Each case gives a form as it should end up, a form to start from, and the updates that lead
    // from one to the other. Attributes replaces the whole set of flags, so those cases repeat the
    // flags that the table has already and add the new one.
    const struct
    {
        const char* what;
        // The makers are called by look() for each run, so no run sees a form that another has
        // used.
        Make made;
        Make before;
        // One update must change the picture. Two updates go to another state and back, as with
        // sorting by a column and then by none, so their result may equal the start.
        std::vector<Update> changes;
    } cases[] = {
        {"the frame's colour beside the row numbers",
         [&] { return table([&](Table& list, auto&, auto&) { list.With(kNumbers).Colours(0, kWhite, kGreen); }); },
         [&] { return table([&](Table& list, auto&, auto&) { list.With(kNumbers).Colours(0, kWhite, kBlue); }); },
         {Update(kForm).Colours(kList, 0, kWhite, kGreen)}},
        {"a larger font of a column",
         [&] { return table([](Table&, TextColumn& article, auto&) { article.Font(2); }); },
         [&] { return table(asTheyAre); },
         {change(kArticle, font(2))}},
        {"the colours of a column",
         [&] { return table([&](Table&, TextColumn& article, auto&) { article.Colours(kBlue, kGreen); }); },
         [&] { return table(asTheyAre); },
         {Update(kForm).Colours(kArticle, kBlue, kGreen)}},
        {"captions that wrap",
         [&] { return table([&](Table& list, auto&, auto&) { list.With(kCaptionsWrap); }); },
         [&] { return table(asTheyAre); },
         {Update(kForm).Attributes(kList, Element::kVisible | Element::kEnabled | Element::kColouredFrame |
                                              Table::kRowLines | kCaptionsWrap)}},
        {"the filter line",
         [&] { return records([&](DatabaseTable& list) { list.With(kFilters); }); },
         [&] { return records(asTheyAre); },
         {Update(kForm).Attributes(kList, Element::kVisible | Element::kEnabled | Element::kColouredFrame |
                                              DatabaseTable::kRowLines | kFilters)}},
        {"few rows after many",
         [&] { return wraps(3); },
         [&] { return wraps(30); },
         {Update(kForm).Set(kList, Table::Rows(3))}},
        {"no order any more",
         [&] { return records(asTheyAre); },
         [&] { return records(asTheyAre); },
         {change(kList, DatabaseTable::Sorted(0, 1)), change(kList, DatabaseTable::Sorted(-1, 0))}},
        {"a node without its box, which still has a style",
         tree,
         tree,
         {change(kList, nodeStyle(kBox, {kBlue, 2, kGreen, 3})), change(kList, nodeStyle(kTextColour, {kNone}))}},
    };
    // Builds a new stage, server and client for every picture, so nothing painted or remembered in
    // one run can reach the next. The second font is larger than the first, which makes font 2
    // visible in the result.
    const auto look = [](const Make& make, const std::vector<Update>& changes) {
        const TestStage stage;
        Server server(Commands().Fonts({"Arial 8", "Arial 14"}).Show(make()));
        ClientRun run(server, 300, 200);
        // The table must be painted before the first update; otherwise the update would meet a
        // table that has nothing old to clear away.
        Screen().Run();
        for (const Update& update : changes) {
            run.Take(update);
            // Painting after each update brings the state in between to the screen, without which
            // the cases with two updates would not test the way back.
            Screen().Run();
        }
        // With PICTURES set, the picture is also written to that folder. The name holds only the
        // number of updates, so a later run with the same number replaces it.
        if (const char* folder = std::getenv("PICTURES"))
            Screen().Picture(std::string(folder) + "/look" + std::to_string(changes.size()) + ".png");
        // Only the window of the table is compared, not the form around it.
        return Screen().Pixels(run.WindowOf(kList));
    };
    for (const auto& c : cases) {
        const auto before = look(c.before, {}), made = look(c.made, {}), changed = look(c.before, c.changes);
        EXPECT_TRUE(made == changed) << c.what;
        // Guards against a case that passes because its update does nothing that can be seen.
        EXPECT_TRUE(before != changed || c.changes.size() > 1) << c.what << ": nothing to be seen";
    }
}

// A table must look the same whether the server's changes came before or after the first painting.
TEST(TableLooks, LateChangesLookLikeEarlyOnes)
{
    using namespace sample;
    // The configuration box uses the same ids as the columns of the plain table, so both kinds of
    // form can stand in one list of cases.
    constexpr int32_t kOption = kArticle, kPrice = kNote, kPicture = 300;
    constexpr Look<Element> kShown = Element::kVisible | Element::kEnabled, kToTheRight{0x80};
    constexpr Look<Element> kShares{0x1000};
    const std::vector<std::string> texts{"Tea", "Coffee", "Milk"};
    // The column of width 0 between the two others takes part in the layout without being seen.
    const auto table = [&](int32_t rows) {
        return Form(kForm, "Shop")
            .Size(300, 200)
            .Add(Table(kList, rows).At(0, 0, 300, 200).With(Table::kLines))
            .Add(TextColumn(kArticle, "Article", 100, texts).In(kList).HasOwnWidth())
            .Add(TextColumn(kPanel, "Key", 0, texts).In(kList).HasOwnWidth())
            .Add(TextColumn(kNote, "Note", 100, texts).In(kList).HasOwnWidth());
    };
    const Form box = Form(kForm, "Shop")
                         .Size(300, 200)
                         .Add(ConfigurationBox(kList, 4, 2).Folds().At(10, 10, 250, 24))
                         .Add(SymbolColumn(kPanel, 18, {4, 4}).In(kList))
                         .Add(ChoiceColumn(kPanel + 1, 20, {true, false}).In(kList))
                         .Add(OptionColumn(kOption, "Seat", 100, {"Cloth", "Leather"}).In(kList))
                         .Add(OptionColumn(kPrice, "Price", 60, {"10", "20"}).In(kList));
    const S_Change image{0x20000, [](C_Buffer& buffer) { WriteInt32s(buffer, {kPicture, kNone, kNone}); }};
    // The two numbers are the fonts of selected rows with and without the focus. Both are font 2
    // here, so the picture does not depend on where the focus is.
    const S_Change selectionFonts{0x10000000, [](C_Buffer& buffer) {
                                      buffer.WriteInt16(2);
                                      buffer.WriteInt16(2);
                                  }};
    const auto set = [](int32_t id, const S_Change& change) { return Update(kForm).Set(id, change); };
    // The cases with selected rows come in both orders: the font before the selection, and the
    // selection before the font. In the case of hidden rows the third flag is sent while the table
    // has two rows, and must still hold when Rows(4) brings the third.
    const struct
    {
        const char* what;
        Form form;
        std::vector<Update> changes;
    } cases[] = {
        {"a picture in a caption", table(3), {set(kArticle, image)}},
        {"the font of selected rows", table(3), {set(kList, selectionFonts), set(kList, Table::Selected({1}))}},
        {"another font of selected rows", table(3), {set(kList, Table::Selected({1})), set(kList, selectionFonts)}},
        {"rows that were hidden before they came",
         table(2),
         {set(kList, Table::Hidden({false, false, true})), set(kList, Table::Rows(4))}},
        {"a column that shares the room", table(3), {Update(kForm).Attributes(kArticle, kShown | kShares)}},
        {"a column of a folded box goes", box, {Update(kForm).Attributes(kPrice, Element::kEnabled)}},
        {"the column that fills a folded box goes", box, {Update(kForm).Attributes(kOption, Element::kEnabled)}},
        {"values of a box at the right", box, {Update(kForm).Attributes(kOption, kShown | kToTheRight)}},
    };
    for (const auto& c : cases) {
        // With atOnce the changes join the commands that the server sends at the start; otherwise
        // the client takes them one by one after it has painted. A count of 0 shows the form
        // without changes.
        const auto look = [&c](bool atOnce, size_t count) {
            const TestStage stage;
            Commands commands =
                Commands().Fonts({"Arial 8", "Arial 16"}).Image(kPicture, "box", DrawBox(0xBFD9F2)).Show(c.form);
            // The flag stands in the loop's condition, so exactly one of the two loops runs.
            for (size_t i = 0; atOnce && i < count; ++i)
                commands.Change(c.changes[i]);
            Server server(commands);
            ClientRun run(server, 300, 200);
            Screen().Run();
            for (size_t i = 0; !atOnce && i < count; ++i) {
                run.Take(c.changes[i]);
                Screen().Run();
            }
            if (const char* folder = std::getenv("PICTURES"))
                Screen().Picture(std::string(folder) + (atOnce ? "/fresh.png" : "/changed.png"));
            // Takes the whole host window, since a folded box that changes may also leave traces
            // outside its own rectangle.
            return Screen().Pixels(run.Host());
        };
        const auto late = look(false, c.changes.size());
        EXPECT_TRUE(late == look(true, c.changes.size())) << c.what;
        EXPECT_TRUE(late != look(false, 0)) << c.what << ": nothing to be seen";
        // The picture is 300 pixels wide, so index 300 * 150 = 45000 is the left end of the line y
        // = 150. The count below covers this one line.
        const auto below = late.begin() + 300 * 150; // the part with the rows
        // The highest byte of a pixel is no part of its colour and is masked away; a pixel that is
        // then 0 is black, the sign of an area that was left out.
        EXPECT_EQ(std::count_if(below, below + 300, [](uint32_t pixel) { return (pixel & 0xFFFFFF) == 0; }), 0)
            << c.what << ": something is not painted";
    }
}

TEST(TableLooks, TheSelectedRowHasItsLargeFontOnlyWithTheFocus)
{
    using namespace sample;
    const TestStage stage;
    Server server(Commands()
                      .Fonts({"Arial 8", "Arial 16"})
                      .Show(Form(kForm, "Shop")
                                .Size(300, 200)
                                .Add(Table(kList, 2).At(0, 0, 300, 150))
                                .Add(EditColumn(kArticle, "Article", 100, {"Tea", "Coffee"}).In(kList))
                                .Add(MaskEdit(kNote).At(0, 160, 100, 24))));
    ClientRun run(server, 300, 200);
    // Font 2, the large one, is for selected rows while the table has the focus, and font 1 for
    // the time without it.
    run.Take(Update(kForm).Set(kList, {0x10000000, [](C_Buffer& buffer) {
                                           buffer.WriteInt16(2);
                                           buffer.WriteInt16(1);
                                       }}));
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    // Measured before the first click, as the height to which the row must return.
    const int32_t usual = table.GetCellRect(1, 1).Height();
    // After Escape the table itself has the focus, while Shift leaves the editing of the cell
    // open. The row must keep its large font in both states.
    for (const int key : {VK_ESCAPE, VK_SHIFT}) { // the user leaves the table, or the cell that he edits
        Screen().Wait(1000).Click(OnScreen(table.m_hWnd, table.GetCellRect(1, 1).CenterPoint())).Key(key);
        EXPECT_GT(table.GetCellRect(1, 1).Height(), usual);
        // The point is the middle of the mask edit of 100 by 24 dots, which takes the focus away
        // from the table.
        Screen().Click(OnScreen(run.WindowOf(kNote), {50, 12}));
        EXPECT_EQ(table.GetCellRect(1, 1).Height(), usual) << key;
    }
}

// Rows that were never visible must already count with their real height.
TEST(TableLooks, JumpsFindTheirRowAmongRowsOfOtherHeights)
{
    using namespace sample;
    constexpr int32_t kRows = 100, kHigh = 60;
    const TestStage stage;
    Form form = Form(kForm, "Shop").Size(300, 200);
    std::vector<std::string> texts(kRows, "Tea");
    // A value of -1 means that the cell of this row holds no panel.
    std::vector<int32_t> panels(kRows, -1);
    form.Add(Table(kList, kRows).At(0, 0, 300, 200)).Add(TextColumn(kArticle, "Article", 100, texts).In(kList));
    // Rows 2, 12, 22 and so on up to 92 get a panel, ten in all. Row 52, which is measured below,
    // is one of them.
    for (int32_t i = 2; i < kRows; i += 10) {
        panels[static_cast<size_t>(i)] = kPanel + i;
        form.Add(Panel(kPanel + i).In(kList).At(0, 0, 100, kHigh));
    }
    Server server(Commands().Show(form));
    ClientRun run(server, 300, 200);
    run.Take(Update(kForm).Set(kList, Table::CellElements(kArticle, panels)));
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    table.CWnd::SetFocus();
    // Puts the selection at the start, so that the End key has to jump across rows that have not
    // been on the screen.
    Screen().Key(VK_HOME);
    for (const auto& [key, lowest] : {std::pair{VK_END, kRows - 1}, std::pair{VK_HOME, 0}}) {
        Screen().Key(key);
        const auto [column, row] = table.GetSelection().GetPlace();
        EXPECT_EQ(row, lowest);
        const CRect cell = table.GetCellRect(column, row);
        // The row must be inside the data area down to its lower edge. If the high rows between
        // counted with the usual height, the table would scroll too little and the last row would
        // lie below that edge.
        EXPECT_TRUE(!cell.IsRectEmpty() && cell.bottom <= table.GetDataRect().bottom) << row;
    }
    EXPECT_EQ(table.GetRow(52)->GetHeight(), kHigh);

    // The server makes one of the rows higher.
    run.Take(Update(kForm).Place(kPanel + 52, 0, 0, 100, 2 * kHigh));
    Screen().Run();
    // The panel grew from 60 to 120 dots, and the row must follow although it is the panel that
    // was changed, not the table.
    EXPECT_EQ(table.GetRow(52)->GetHeight(), 2 * kHigh);

    // The server scrolls to a place in dots.
    constexpr int32_t kScrollTo = 113, kRow = 40;
    C_Buffer place;
    // The position counts the dots of the rows above row 40, among them the high rows 2, 12, 22
    // and 32. Scrolling there gives row 40 at the top only if the way back from dots to a row uses
    // the same heights.
    WriteInt32s(place, {-1, table.GetPositions().GetPosition(kRow)});
    C_Buffer reader = place;
    Dispatch(table, kScrollTo, reader);
    EXPECT_EQ(table.GetScroll().GetTopRow(), kRow);
}

// Texts with several lines must be complete in captions beside the sorting mark, in cells, and in tree nodes beside
// their buttons.
TEST(TableLooks, TextsWithSeveralLinesAreComplete)
{
    using namespace sample;
    constexpr int32_t kTowns = 300, kTown = 301, kSaying = 302;
    // Joins two flags, 0x20000 for cells that wrap and 0x40000 for captions that wrap.
    constexpr Look<Table> kWraps{0x60000};
    constexpr Look<LevelColumn> kButtonsAtTheTop{0x4000000};
    // The third text consists of the first one twice and the second one once, so its dots can be
    // counted from the other two.
    const std::vector<std::string> sayings{"one", "two", "one\ntwo\none"};
    const TestStage stage;
    Server server(Commands().Show(
        Form(kForm, "Towns")
            .Size(400, 200)
            .Add(Table(kList, 3).At(0, 0, 200, 200).With(kWraps))
            .Add(TextColumn(kNote, "What people say", 80, sayings).In(kList).HasOwnWidth().With(TextColumn::kSortable))
            .Add(TableTree(kTowns, 4).At(200, 0, 200, 200).With(Look<TableTree>{kWraps.attributes}))
            .Add(LevelColumn(kTown, "Town", 90, {{1, "Rio"}, {1, "Ulm"}, {1, "Bonn"}, {2, "Elm"}})
                     .In(kTowns)
                     .HasOwnWidth()
                     .With(kButtonsAtTheTop))
            .Add(TextColumn(kSaying, "Saying", 80, {"", "", sayings.back(), ""}).In(kTowns).HasOwnWidth())));
    ClientRun run(server, 400, 200);
    // Without any ink, top stays greater than bottom.
    struct S_Ink
    {
        int dots = 0, top = INT32_MAX, bottom = 0;
    };
    // Counts the dark dots of a rectangle in client coordinates. The pixels include the frame of
    // the window, so with a width of 200 and a client width of 196 the frame is 2, and the client
    // point (10, 5) has the index (5 + 2) * 200 + 2 + 10 = 1412. This needs a frame of equal width
    // on all sides and no vertical scroll bar.
    const auto findInk = [](const C_Gui_Table& table, const CRect& rect) {
        const std::vector<uint32_t> pixels = Screen().Pixels(table.m_hWnd);
        const int width = table.WindowRect().Width(), frame = (width - table.ClientRect().Width()) / 2;
        S_Ink ink;
        for (int y = rect.top; y < rect.bottom; ++y) {
            const auto line = pixels.begin() + (y + frame) * width + frame;
            // Red and blue must both be dark, which leaves out coloured marks and the pale edges
            // of smoothed letters.
            const auto dots = static_cast<int>(std::count_if(line + rect.left, line + rect.right, [](uint32_t pixel) {
                return (pixel & 0xFF) < 0x40 && (pixel & 0xFF0000) < 0x400000;
            }));
            if (dots > 0)
                ink = {ink.dots + dots, std::min(ink.top, y), y};
        }
        return ink;
    };
    auto& table = run.Find<C_Feme_Tabelle>(kList);
    const auto cell = [&](int32_t row) { return findInk(table, table.GetCellRect(1, row)).dots; };
    // A line that is cut off or missing would make the sum too small.
    EXPECT_EQ(cell(2), 2 * cell(0) + cell(1));

    // Worked out anew at each call, because the header may have another height after the click.
    // The last column and row of dots are left out, where the lines are.
    const auto caption = [&] {
        const CRect first = table.GetCellRect(1, 0);
        return CRect(first.left, 0, first.right - 1, table.GetDataRect().top - 1);
    };
    const int dots = findInk(table, caption()).dots;
    Screen().Click(OnScreen(table.m_hWnd, caption().CenterPoint()));
    // Without this the comparison below would also pass if the click had not sorted anything.
    ASSERT_EQ(table.GetHeader().sortEntry, 1);
    EXPECT_EQ(findInk(table, caption()).dots, dots);

    auto& tree = run.Find<C_Feme_Tabelle>(kTowns);
    // Row 2 is the one whose saying has three lines, so it is higher than its one-line name needs.
    CRect name = tree.GetCellRect(1, 2); // the button is vertically centred
    // Skips the button, whose dots would otherwise count as part of the name.
    name.left += 26;
    const S_Ink ofName = findInk(tree, name);
    EXPECT_NEAR((ofName.top + ofName.bottom) / 2, name.CenterPoint().y, 1);
}

// The returned function keeps its own copy of the values, because it may run after the caller's
// list is gone.
static auto Words(std::vector<int32_t> values)
{
    return [values](C_Buffer& buffer) { buffer.WriteInt32Array(values.data(), static_cast<int32_t>(values.size())); };
}

// The server may send the colours of a table without any news in them.
TEST(TableLooks, ColoursFromCommandsStay)
{
    using namespace sample;
    constexpr int32_t kStripes = 0x20000040, kNoNews = static_cast<int32_t>(0xFC000000), kEnd = -1;
    // The top byte 0xFD marks a colour of the system, and the low bits hold its index, so the
    // expected pixel comes from GetSysColor.
    constexpr int32_t kOfTheSystem = static_cast<int32_t>(0xFD000000 | COLOR_HIGHLIGHT);
    const TestStage stage;
    Server server(Commands().Show(Form(kForm, "Shop")
                                      .Size(300, 200)
                                      .Add(Table(kList, 4).At(0, 0, 300, 200))
                                      .Add(TextColumn(kArticle, "Article", 100, {"", "", "", ""}).In(kList))));
    ClientRun run(server, 300, 200);
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    const std::pair<int32_t, COLORREF> stripes[] = {{0xC0E0FF, 0xC0E0FF}, {kOfTheSystem, GetSysColor(COLOR_HIGHLIGHT)}};
    // The second turn sends a new stripe colour over the first one, after a message without news,
    // so it also shows that the command can still replace the colour.
    for (const auto& [word, colour] : stripes) {
        run.Take(Update(kForm).Set(kList, {kWidgetCommandGroup, Words({kStripes, 12, 12, 0, word, kEnd})}));
        Screen().Run();
        const CPoint striped = table.GetCellRect(1, 1).CenterPoint();
        EXPECT_EQ(Screen().Pixel(striped), colour);
        // A single word that says "no news" must leave the colour of the command alone instead of
        // putting back a default.
        run.Take(Update(kForm).Set(kList, {0x40000000, Words({kNoNews})}));
        Screen().Run();
        EXPECT_EQ(Screen().Pixel(striped), colour);
    }
}

TEST(TableLooks, LinesHaveTheColourOfTheCommandInEveryColumn)
{
    using namespace sample;
    constexpr int32_t kRed = 0xFF, kBlue = 0xFF0000;
    constexpr int32_t kRowLines = 0x2000000D, kColumnLines = 0x2000000E, kEnd = -1;
    const TestStage stage;
    Server server(Commands().Show(Form(kForm, "Shop")
                                      .Size(300, 200)
                                      .Add(Table(kList, 2).At(0, 0, 300, 200).With(Table::kRowNumbers))
                                      .Add(TextColumn(kArticle, "Article", 100, {"Tea", "Milk"}).In(kList))));
    ClientRun run(server, 300, 200);
    // Both commands travel in one group, and a single kEnd closes it after the second.
    run.Take(Update(kForm).Set(
        kList, {kWidgetCommandGroup, Words({kRowLines, 12, 12, 0, kRed, kColumnLines, 12, 12, 0, kBlue, kEnd})}));
    Screen().Run();
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    // Column 0, the row numbers, is painted as a column of its own and must take the same line
    // colours as the text column.
    for (const int32_t column : {0, 1}) {
        const CRect cell = table.GetCellRect(column, 0);
        // The right and bottom edges of a CRect are just outside it, so these points hit the lines
        // and not the cell.
        EXPECT_EQ(Screen().Pixel(OnScreen(table.m_hWnd, {cell.CenterPoint().x, cell.bottom})), COLORREF{kRed})
            << column;
        EXPECT_EQ(Screen().Pixel(OnScreen(table.m_hWnd, {cell.right, cell.CenterPoint().y})), COLORREF{kBlue})
            << column;
    }
}

TEST(TableLooks, RowsAreAsHighAsThePanelsInTheirCells)
{
    using namespace sample;
    constexpr Look<TextColumn> kFitsElements{0x800000};
    constexpr int32_t kUpper = kPanel + 1, kLower = kPanel + 2;
    const TestStage stage;
    Server server(
        Commands().Show(Form(kForm, "Shop")
                            .Size(300, 200)
                            .Add(Table(kList, 2).At(0, 0, 300, 200).Holds(kArticle, {-1, kPanel}))
                            .Add(TextColumn(kArticle, "Article", 100, {"Tea", ""}).In(kList).With(kFitsElements))
                            .Add(Panel(kPanel).In(kList).At(0, 0, 100, 90))
                            .Add(MaskEdit(kUpper, "one").In(kPanel).At(0, 0, 100, 20))
                            .Add(MaskEdit(kLower, "two").In(kPanel).At(0, 25, 100, 30))));
    ClientRun run(server, 300, 200);
    const auto& table = run.Find<C_Feme_Tabelle>(kList);
    // The lower field ends at 25 + 30 = 55, and that decides the height, not the 90 dots with
    // which the panel was sent.
    EXPECT_EQ(table.GetRow(1)->GetHeight(), 55);
    run.Take(Update(kForm).Place(kLower, 0, 25, 100, 80));
    Screen().Run();
    // Now the lower field ends at 25 + 80 = 105.
    EXPECT_EQ(table.GetRow(1)->GetHeight(), 105);
    // The flags are sent without kVisible, which hides the field. What remains is the upper field
    // with its 20 dots.
    run.Take(Update(kForm).Attributes(kLower, Element::kEnabled));
    Screen().Run();
    EXPECT_EQ(table.GetRow(1)->GetHeight(), 20) << "the lower field is hidden";
}

} // namespace looks_test
