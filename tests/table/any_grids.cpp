// Tables with any columns, captions and options, without a server, in which a user works at random.
#include "tests/chance.h"
#include "tests/outcomes.h"
#include "tests/table/table_user.h"

#include "table/button_stamps.h"
#include "table/column_kinds.h"
#include "table/inspection.h"
#include "table/tree_stamp.h"

#include "base/values/date.h"

#include "platform/controls/controls.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/answers.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

using namespace client;

namespace any_grids {

// AddColumn passes these to FindColumnKind. A seed picks from this list, so adding, removing or
// reordering entries gives the same seed another table and changes the recorded outcomes.
constexpr int32_t kColumnKinds[] = {1,   2,      4,      16,     32,     257,     258,    260,
                                    264, 0x1001, 0x1002, 0x1004, 0x1008, 0x10001, 0x10002};

// A table made entirely from a seed. The constructor and ChangeSomething draw from mChance, and
// the overridden events write to mLog what an element would be told. The outcome of a seed depends
// on the order of the draws, so one draw more or less shifts whatever comes after it.
class AnyGrid : public C_Gui_Table
{
public:
    explicit AnyGrid(uint32_t seed)
        : mChance(seed)
    {
        RegisterControls();
        ChooseOptions();
        SetRowNumbersShown(mChance.OneIn(2));
        GetHeader().SetLineCount(1 + mChance.UpTo(3));
        if (mChance.OneIn(3))
            AddTree();
        for (int left = 2 + mChance.UpTo(6); left > 0; --left)
            AddColumn(mChance.One(kColumnKinds));
        // The nodes of a tree supply the rows, so a count is set only for a table without one. The
        // tree goes in before the other columns and is therefore column 0, which ChooseLooks then
        // leaves out, as it does any first column.
        if (!GetTreeStamp())
            SetRowCount(mChance.One({0, 3, 12, 60}));
        for (const auto& column : GetColumns())
            if (column->GetIndex() > 0)
                ChooseLooks(*column);
        // The window comes last, so columns, rows and looks are all set on a table that has no
        // window yet.
        CreateEx(0, nullptr, u"Grid", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 500, 300, 0, 0);
    }

    // What the element of a server could do between two steps of the user.
    void ChangeSomething()
    {
        const int32_t column = 1 + mChance.UpTo(GetColumnCount() - 1);
        switch (mChance.UpTo(9)) {
        case 0: GetHeader().SetColumnHidden(column, mChance.OneIn(2)); break;
        case 1: GetColumn(column)->SetRequestedWidth(Pixels(mChance.One({-1, 0, 20, 90, 300}))); break;
        case 2: GetHeader().SetLayoutString(mChance.One({u"V1:16x16;120x120;100x133;", u"V1:20x20;0x0;", u""})); break;
        // The row may lie beyond the last one, since a table can have 0, 3 or 12 rows.
        case 3: EnsureCellVisible(column, mChance.UpTo(60)); break;
        case 4: SortByColumn(column, mChance.UpTo(4)); break;
        case 5: RestoreOrder(); break;
        case 6:
            SetWindowPos(0, 0, 0, Pixels(150 + mChance.UpTo(500)), Pixels(80 + mChance.UpTo(280)),
                         SWP_NOMOVE | SWP_NOZORDER);
            break;
        case 7: ChooseLooks(*GetColumn(column)); break;
        default: ChooseOptions();
        }
        // Puts the change into effect before the user acts on the table.
        UpdateLayout();
    }

    // Empties the log too, so what a step logs appears in the story once.
    std::string TakeLog() { return std::exchange(mLog, {}); }

private:
    // --- How it is made ---

    void ChooseOptions()
    {
        for (bool* const option :
             {&options.allowsMultiSelection, &options.remembersColumn, &options.hidesSelection, &options.hasRowLines,
              &options.hasColumnLines, &options.fillsColumns, &options.hasMultiLineCaptions,
              &options.scrollsByPixels[0], &options.scrollsByPixels[1]})
            *option = mChance.OneIn(2);
        options.allowsEditing = !mChance.OneIn(4);
        options.tabKey = static_cast<S_GridOptions::TabKey>(mChance.UpTo(3));
        options.textMode = mChance.UpTo(3);
        options.margins = {mChance.UpTo(4), mChance.UpTo(4), mChance.UpTo(4), mChance.UpTo(4)};
        options.headerTracking = mChance.One({0, 0, 1, 2});
        options.subtreeGap = mChance.One({0, 0, 6});
        GetHeader().SetShown(!mChance.OneIn(6));
        GetHeader().hasSecondFrameStyle = mChance.OneIn(3);
        GetHeader().hasFrameLines = !mChance.OneIn(3);
        S_GridColours words;
        for (COLORREF* const colour : {&words.selectionBack, &words.hotBack, &words.alternateBack, &words.background})
            *colour = mChance.One<COLORREF>({kDefaultColour, kUnsetColour, 0xC0FFC0, 0xFD00000D});
        SetColors(mChance.OneIn(2), words);
    }

    void AddColumn(int32_t kind)
    {
        // The entries have to be set before the stamp is moved into the column. AsButtonStamp
        // gives null for a stamp that has no list, and the step is then left out.
        auto stamp = FindColumnKind(kind).makeStamp(*this, mChance.OneIn(3) ? ~0U : 0);
        if (auto* const list = stamp->AsButtonStamp())
            list->SetEntries(u"Tea\nCoffee\n12\n7,50");
        const C_StringU caption(mChance.One({u"Article", u"A long caption in lines", u"", u"No."}));
        InsertColumn(caption, std::move(stamp), Pixels(mChance.One({30, 60, 90, 140})), mChance.OneIn(5));
    }

    void AddTree()
    {
        auto stamp = std::make_unique<C_Gui_TabStampTree>(*this);
        // The reference remains usable after the move below, because moving the pointer hands over
        // the object without relocating it.
        C_Gui_TabStampTree& tree = *stamp;
        tree.indentsTopLevel = !mChance.OneIn(4);
        tree.hasButtons = !mChance.OneIn(4);
        tree.hasLines = !mChance.OneIn(4);
        tree.hasFixedImageSlots = mChance.OneIn(2);
        InsertColumn(u"Tree", std::move(stamp), 160);
        AddNodes(tree, tree.GetRoot(), 0);
        // The nodes are added without updating the rows, so one rebuild follows when the tree is
        // complete.
        tree.RebuildTree();
    }

    void AddNodes(C_Gui_TabStampTree& tree, C_Gui_TabFieldTableTreeNode& parent, int depth)
    {
        // The deeper the level, the smaller the number drawn for its nodes. Recursion stops at
        // depth 3, where the bound is 5 - 3 = 2.
        for (int left = 1 + mChance.UpTo(5 - depth); left > 0; --left) {
            auto made = std::make_unique<C_Gui_TabFieldTableTreeNode>(tree);
            // Numbers are given depth first: the children of a node get theirs before its next
            // sibling does. Key and row are the same number, which the log shows for a node.
            made->key = made->dataRow = mLastNode++;
            made->SetText(mChance.One({u"Tea", u"Coffee", u"A node with a long text", u"12"}));
            made->isExpanded = mChance.OneIn(2);
            made->isExpandable = mChance.OneIn(6);
            made->isHidden = mChance.OneIn(9);
            made->isTextEditable = mChance.OneIn(2);
            made->sortsChildren = mChance.OneIn(4);
            for (int slot = mChance.UpTo(4); slot > 0; --slot)
                made->SetImage(slot - 1, mChance.One({3, 7, 15, 16, 17, 18, -1}));
            if (mChance.OneIn(5))
                made->SetObjectBox(0x205080, 1 + mChance.UpTo(3), 0xFFF0E0, mChance.UpTo(5));
            auto& node = parent.AddChild(std::move(made));
            if (depth < 3 && mChance.OneIn(2))
                AddNodes(tree, node, depth + 1);
        }
    }

    void ChooseLooks(C_Gui_TabColumn& column)
    {
        C_Gui_TabHeaderInfo& entry = column.GetEntry();
        entry.cellAlignment = mChance.One<int32_t>({DT_LEFT, DT_CENTER, DT_RIGHT});
        entry.proportional = mChance.OneIn(4);
        entry.autoSize = mChance.OneIn(5);
        entry.resizable = !mChance.OneIn(5);
        entry.movable = !mChance.OneIn(5);
        entry.minimumWidth = mChance.One({-1, -1, 40});
        entry.maximumWidth = mChance.One({-1, -1, 100});
        entry.joinMode = static_cast<C_Gui_TabHeaderInfo::Join>(mChance.OneIn(5) ? 1 + mChance.UpTo(2) : 0);
        column.SetGroupEqualValues(mChance.OneIn(6));
        // These two are switched on but not off again here, so a column that is joined once stays
        // so when ChangeSomething calls this later.
        if (mChance.OneIn(7))
            column.SetJoinedToPrevious(true);
        if (mChance.OneIn(9))
            column.SetJoinedSized();
        const int32_t line = mChance.UpTo(GetHeader().GetLineCount());
        const C_StringU caption(mChance.One({u"", u"Second", u"Two\nlines"}));
        column.SetCaption(line, caption, u"Type here", mChance.OneIn(2), mChance.OneIn(2),
                          mChance.One<int32_t>({-1, DT_CENTER, DT_RIGHT}));
        if (mChance.OneIn(4))
            column.SetCaptionImages(mChance.One({-1, 3}), mChance.One({-1, -1, 7}), mChance.One({-1, 14}));
    }

    void FillCell(C_Gui_TabField& cell) override
    {
        // Depends on the place alone and draws nothing, so a cell can be filled again at any time
        // with the same value. Halving the row gives pairs of rows equal values, which the
        // grouping needs. Row 4, column 3 gives 2 * 7 + 3 = 17, and so does row 5: the 18th of
        // March, the number 9.5 or "Tea".
        const int32_t number = (cell.GetRow() / 2 * 7 + cell.GetColumn()) % 19;
        if (auto* const value = AsValueCell(&cell))
            value->SetValue(cell.GetKind() == C_Gui_TabField::Kind::Date
                                ? C_Date::FromYmd(2024, 3, 1 + number).ToPacked()
                                : number - (number > 9 ? 7.5 : 0));
        else
            cell.SetText(number % 3 ? u"Tea" : u"A text that may need more than one line", false, true);
    }

    // --- What the element would hear ---

    template <class... Values> void Log(const char* what, Values... values)
    {
        mLog += what;
        ((mLog += ' ' + std::to_string(values)), ...);
        mLog += "; ";
    }
    void OnCurrentCellChanged(int32_t, int32_t, int32_t column, int32_t row, bool byUser) override
    {
        Log("cell", column, row, byUser);
    }
    void OnRowSelectionChanged(int32_t row, bool selected, bool, int32_t) override { Log("row", row, selected); }
    void OnDoubleClick(int32_t column, int32_t row, const CPoint&) override { Log("twice", column, row); }
    void OnContextMenu(int32_t column, int32_t row, const CPoint&) override { Log("menu", column, row); }
    void OnCellValueChanged(int32_t column, int32_t row) override
    {
        Log("value", column, row);
        mLog += Utf8FromWide(GetCellText(column, row).GetView()) + "; ";
    }
    void OnHeaderClick(int32_t column, int32_t line, const CPoint&, int32_t part) override
    {
        Log("caption", column, line, part);
        // This draw happens inside an event, so a table that reports one click more or less also
        // changes the later choices of the same seed.
        if (mChance.OneIn(2))
            SortByColumn(column, kToggle);
    }
    void OnColumnMoved(int32_t column) override { Log("moved", column); }
    void OnEditorCommand2(int32_t column, int32_t line, const C_StringU& text) override
    {
        Log("typed", column, line, text.GetLength());
        GetColumn(column)->SetCaption(line, text, u"", true);
    }
    void OnNodeExpandChanged(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive) override
    {
        Log("node", node.key, expand, recursive);
    }
    void OnMergedGroupToggled(int32_t column, int32_t row, bool wasClosed) override
    {
        Log("group", column, row, wasClosed);
    }
    void OnTopRowChanged(int32_t row) override { Log("top", row); }
    void OnLeftColumnChanged(int32_t column) override { Log("left", column); }

    Chance mChance;
    std::string mLog;
    int32_t mLastNode = 0;
};

// Returns the story of one table: for every step what the user did, a digest of the pixels, the
// logged events and the layout of the header, and at the end the texts of the columns. The grid
// and its user are declared after the stage and are therefore destroyed before it.
std::string Work(uint32_t seed)
{
    constexpr RECT kScreen{0, 0, 660, 380};
    const TestStage stage(true); // with letters that are the same on all systems
    // ChangeSomething draws sizes up to 650 by 360 before scaling, so the screen is a little
    // larger than that.
    SetMonitors({{kScreen, kScreen}});
    platform::Answers().LetBoxesAppear();
    const TinySizes tiny(seed);
    AnyGrid grid(seed);
    TableUser user(grid, seed);
    Screen().Run();
    std::string story;
    for (int step = 0; step < 30; ++step) {
        // Steps 3, 7 and so on up to 27 begin with a change, whose events go into the same line of
        // the story as those of the user.
        if (step % 4 == 3)
            grid.ChangeSomething();
        story += user.Act();
        Screen().Wait(1000);
        const std::vector<uint32_t> pixels = Screen().Pixels();
        // With PICTURES set to a folder, each step is also saved there as a picture such as
        // "12-3.png". The story is the same either way, so this helps to see why a digest differs.
        if (const char* const folder = std::getenv("PICTURES"))
            Screen().Picture(folder + ("/" + std::to_string(seed) + "-" + std::to_string(step)) + ".png");
        story += ": " + DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) + ' ' + grid.TakeLog() +
                 Utf8FromWide(grid.GetHeader().GetLayoutString().GetView()) + '\n';
    }
    // Far more than the 60 rows or the few hundred nodes that a table can have here, so no row is
    // left out.
    constexpr int32_t kAllRows = 100'000;
    for (int32_t column = 0; column < grid.GetColumnCount(); ++column)
        story += Utf8FromWide(GetCellTexts(grid, column, kAllRows).GetView()) + '\n';
    return story;
}

class AnyGrids : public testing::TestWithParam<uint32_t>
{
};

// Each test takes several tables, since starting a test takes time, too.
TEST_P(AnyGrids, WorkAsBefore)
{
    // Parameter 3 takes the seeds 30 to 39. The seed is part of the name under which an outcome is
    // looked up.
    for (uint32_t seed = GetParam() * 10; seed < GetParam() * 10 + 10; ++seed)
        ExpectOutcome("table/outcomes.txt", "any grid " + std::to_string(seed), Work(seed));
}

// The end of the range is not included: the parameters 0 to 5 make 60 tables, with the seeds 0 to
// 59.
INSTANTIATE_TEST_SUITE_P(, AnyGrids, testing::Range(0U, 6U));

} // namespace any_grids
