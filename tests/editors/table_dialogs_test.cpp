// The dialogs of tables, and of the lines around their cells and around paragraphs.

#include "tests/editors/editor_dialogs.h"

#include "base/process/client_settings.h"

namespace client::editor_dialogs {

// Numbers of the fields in the borders dialog. kNone to kCustom must follow each other, as a loop
// below runs from one to the other. The buttons for single lines start at kTopLine, and kTopLine +
// 5 is the line between columns.
enum BorderFields {
    kTarget = 101,
    kNone = 1000,
    kBox,
    kGrid, // "Double" around a paragraph
    kCustom,
    kTopLine = 1010,
    kPreview = 1020,
    kStyle,
    kLineWidth,
    kLineColour = 1024,
    kFillColour = 2001,
};

// Writes borders as a short text that a test can compare at once: "-" for none, "=" before a
// double line, the width in twips, "r" for red, and a blank after each. A double red line of 15
// and then no line give "=15r - ".
std::string Describe(std::initializer_list<S_Border> borders)
{
    std::string text;
    for (const S_Border& border : borders) {
        text += !border ? "-" : (border.style == BorderStyle::Double ? "=" : "") + std::to_string(border.width);
        text += border && border.colour == RGB(255, 0, 0) ? "r " : " ";
    }
    return text;
}

// Each step begins with what the last one left: the dialog shows it, and its picture has as many lines.
TEST_F(EditorDialogs, LinesAroundAParagraphLookAsChosen)
{
    mEngine.LoadText(u"one\ntwo");
    // Clicks a third of the way across the preview, at a height given as a ratio. With 1 and 1 it
    // hits the middle, the line between paragraphs; 30 and 1 is close to the lower edge, and 1 and
    // 30 close to the upper one.
    const auto clickPreview = [](HWND dialog, int above, int below) { // between these parts of its height
        RECT area;
        GetWindowRect(GetDlgItem(dialog, kPreview), &area);
        const LONG height = area.bottom - area.top;
        Screen().Click(POINT{area.left + (area.right - area.left) / 3, area.top + height * above / (above + below)});
    };
    const struct
    {
        const char* about;
        int setting, lines; // that the dialog shows before the step
        std::function<void(HWND)> change;
        const char* look; // above, below, left, right, and between paragraphs
    } steps[] = {
        {"a red box", kNone, 0,
         [](HWND dialog) {
             // The answer for the colour dialog has to be ready before the click that opens it.
             // The box comes first, so that there are lines to colour.
             Click(dialog, kBox);
             Answers().Color(RGB(255, 0, 0));
             Click(dialog, kLineColour);
         },
         "15r 15r 15r 15r - "},
        {"doubled", kBox, 2, [](HWND dialog) { Click(dialog, kGrid); }, "=15r =15r =15r =15r - "},
        {"thicker", kGrid, 4, [](HWND dialog) { Choose(dialog, kLineWidth, 1); }, "=30r =30r =30r =30r - "},
        {"single", kGrid, 4, [](HWND dialog) { Choose(dialog, kStyle, 0); }, "30r 30r 30r 30r - "},
        {"open above", kBox, 2, [](HWND dialog) { Click(dialog, kTopLine); }, "- 30r 30r 30r - "},
        {"a line between", kCustom, 1, [&](HWND dialog) { clickPreview(dialog, 1, 1); }, "- 30r 30r 30r 30r "},
        {"none below", kCustom, 2, [&](HWND dialog) { clickPreview(dialog, 30, 1); }, "- - 30r 30r 30r "},
        {"a thinner one above, which is then black", kCustom, 1,
         [&](HWND dialog) {
             // The line clicked above is still red, as no colour was chosen; the black that
             // follows then takes in the lines that were there. They also become thinner, so 30r
             // at the left ends as 15.
             Answers().Color(std::nullopt); // keeps the colour
             Click(dialog, kLineColour);
             Choose(dialog, kLineWidth, 0);
             clickPreview(dialog, 1, 30);
             Answers().Color(RGB(0, 0, 0));
             Click(dialog, kLineColour);
         },
         "15 - 15 15 15 "},
        {"only the one between", kCustom, 2,
         [&](HWND dialog) {
             // None clears the whole picture first, so the click in the middle leaves that line
             // alone.
             Click(dialog, kNone);
             clickPreview(dialog, 1, 1);
         },
         "- - - - 15 "},
        {"nothing", kCustom, 1, [](HWND dialog) { Click(dialog, kNone); }, "- - - - - "},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.about);
        // Prepared before ShowBordersDialog, which returns only once this answer has closed the
        // dialog. The checks at its start see what the step before has stored.
        Answers().Dialog([&](HWND dialog) {
            TurnTo(dialog, 0);
            // Exactly one of the four settings may be checked. BST_CHECKED is 1, so it compares
            // equal to true, while an indeterminate button would fail.
            for (int setting = kNone; setting <= kCustom; ++setting)
                EXPECT_EQ(IsDlgButtonChecked(dialog, setting), setting == step.setting) << setting;
            EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, kTopLine + 5))) << "a paragraph has no columns";
            RECT area;
            GetWindowRect(GetDlgItem(dialog, kPreview), &area);
            int lines = 0;
            bool wasLine = false;
            // Walks down the middle of the preview and counts where a line begins, not its pixels,
            // so thickness does not matter. A double line counts as two because of its gap: a
            // double box gives 4, above and below. Lines at the sides are not crossed.
            for (POINT place = {(area.left + area.right) / 2, area.top}; place.y < area.bottom; ++place.y) {
                // The steps use red and black only, so other colours in the picture are not taken
                // for lines.
                const COLORREF colour = Screen().Pixel(place);
                const bool isLine = colour == RGB(255, 0, 0) || colour == RGB(0, 0, 0);
                lines += isLine && !wasLine;
                wasLine = isLine;
            }
            EXPECT_EQ(lines, step.lines);
            step.change(dialog);
            Click(dialog, IDOK);
        });
        ShowBordersDialog(mEditor, mEngine, &mGermany);
        const S_ParagraphFormat& format = mEngine.GetParagraphFormat();
        const S_Borders& lines = format.borders;
        EXPECT_EQ(Describe({lines.top, lines.bottom, lines.left, lines.right, format.between}), step.look);
        EXPECT_TRUE(!lines.left || lines.left.distance == 80) << "no line touches the text";
    }
    // Above and below now differ in style. Only the width is chosen in the dialog, so both go from
    // 15 to 30 and nothing else may change.
    mEngine.ChangeParagraphFormat([](S_ParagraphFormat& format) {
        format.borders.top = {.style = BorderStyle::Double, .width = 15};
        format.borders.bottom = {.style = BorderStyle::Single, .width = 15};
    });
    Answers().Dialog([](HWND dialog) {
        Choose(dialog, kLineWidth, 1);
        Click(dialog, IDOK);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    const S_Borders& lines = mEngine.GetParagraphFormat().borders;
    EXPECT_EQ(Describe({lines.top, lines.bottom}), "=30 30 ") << "each stays double or single";
    // No answer is prepared for this call, because a text that is read-only must not bring up the
    // dialog.
    mEngine.SetReadOnly(true);
    ShowBordersDialog(mEditor, mEngine, &mGermany); // does not open
}

TEST_F(EditorDialogs, LinesOfCellsTablesAndParagraphsAreChosenApart)
{
    mEngine.InsertTable(2, 2, 5000);
    // Returns a function for the step to call later. The scope is copied into it, since the
    // parameter is gone by then; a reference to it would dangle.
    const auto select = [&](CellScope scope) { return [&, scope] { mEngine.SelectCells(scope); }; };
    const struct
    {
        const char* about;
        std::function<void()> before;
        const char16_t* target;
        int setting;
        std::function<void(HWND)> change;
        const char *first, *last; // the first and the last cell: above, below, left, right
    } steps[] = {
        {"a frame of 3 points with thin lines in it", [] {}, u"Table", kCustom,
         [](HWND dialog) {
             // With the grid chosen, the width goes to the frame only: the first cell gets 60
             // above and at the left, but keeps 15 towards its neighbours. Entry 6 is 60 twips
             // here and entry 3 is 20, while for a paragraph entries 0 and 1 are 15 and 30.
             Click(dialog, kGrid);
             Choose(dialog, kLineWidth, 6);
         },
         "60 15 60 15 ", "15 60 15 60 "},
        {"one row without lines", select(CellScope::Row), u"Cell", kCustom, [](HWND dialog) { Click(dialog, kNone); },
         "- - - - ", "15 60 15 60 "},
        {"a box around a column", select(CellScope::Column), u"Cell", kCustom,
         [](HWND dialog) {
             // The box goes around the two selected cells as one, so the first has no line below.
             // The last cell is not selected and keeps its own 15 at the left, although its
             // neighbour now has 20 there.
             Choose(dialog, kLineWidth, 3);
             Click(dialog, kBox);
             Answers().Color(RGB(255, 0, 0));
             Click(dialog, kLineColour);
         },
         "20r - 20r 20r ", "15 60 15 60 "},
        {"around all instead", select(CellScope::Column), u"Cell", kBox,
         [](HWND dialog) {
             // Entry 2 turns from the selected cells to the whole table. The button then adds the
             // line between columns, which shows at the right of the first cell and at the left of
             // the last; between the rows there is still none.
             Choose(dialog, kTarget, 2);
             Click(dialog, kTopLine + 5);
         },
         "20r - 20r 20r ", "- 20r 20r 20r "},
        {"around the paragraph", [&] { mEngine.SetCaret(mEngine.GetSelection().begin); }, u"Table", kCustom,
         [](HWND dialog) {
             // For a paragraph the third setting means a double box instead of a grid, so its
             // label changes with the target. The cells must come out as the step before left
             // them.
             Choose(dialog, kTarget, 0);
             EXPECT_EQ(DlgItemText(dialog, kGrid), u"&Double");
             EXPECT_EQ(SendDlgItemMessage(dialog, kStyle, CB_GETCOUNT, 0, 0), 2);
             Click(dialog, kBox);
         },
         "20r - 20r 20r ", "- 20r 20r 20r "},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.about);
        // Back to the first cell before the step selects, as the row or column that it selects is
        // the one with the caret.
        mEngine.GoToCell(0, 0);
        step.before();
        Answers().Dialog([&](HWND dialog) {
            TurnTo(dialog, 0);
            EXPECT_EQ(DlgItemText(dialog, kTarget), step.target);
            EXPECT_TRUE(IsDlgButtonChecked(dialog, step.setting));
            EXPECT_TRUE(IsWindowVisible(GetDlgItem(dialog, kTopLine + 5)));
            step.change(dialog);
            Click(dialog, IDOK);
        });
        ShowBordersDialog(mEditor, mEngine, &mGermany);
        const auto rows = mEngine.GetRowFormats(*mEngine.GetCell());
        const auto describe = [](const S_Borders& lines) {
            return Describe({lines.top, lines.bottom, lines.left, lines.right});
        };
        EXPECT_EQ(describe(rows[0]->cells[0].borders), step.first);
        EXPECT_EQ(describe(rows[1]->cells[1].borders), step.last);
        // Only the last step is about the paragraph, so its address tells whether a line above the
        // text is expected. In the other steps lines of cells must not end up at the paragraph.
        EXPECT_EQ(bool{mEngine.GetParagraphFormat().borders.top}, &step == std::end(steps) - 1);
    }
}

TEST_F(EditorDialogs, AGridHasThinLinesInBothDirections)
{
    mEngine.InsertTable(2, 2, 5000);
    for (const int16_t across : {15, 60}) {
        // Sets every line to 15 first, so that both rounds start alike, and then the line between
        // the rows. That line belongs to the lower edge of one row and the upper edge of the
        // other, so both get the width. With 60 it is no plain grid any more.
        mEngine.ChangeCells(CellScope::Table, [across](S_CellFormat& cell, int32_t row, int32_t) {
            for (S_Border* line : {&cell.borders.top, &cell.borders.bottom, &cell.borders.left, &cell.borders.right})
                line->width = 15;
            (row == 0 ? cell.borders.bottom : cell.borders.top).width = across;
        });
        mEngine.SelectCells(CellScope::Table);
        Answers().Dialog([across](HWND dialog) {
            TurnTo(dialog, 0);
            EXPECT_TRUE(IsDlgButtonChecked(dialog, across == 15 ? kGrid : kCustom));
            // Cancelled, so that the second round finds the table as it was set up here.
            Click(dialog, IDCANCEL);
        });
        ShowBordersDialog(mEditor, mEngine, &mGermany);
    }
}

TEST_F(EditorDialogs, NoneAlsoTakesLinesThatOnlySomeCellsHave)
{
    mEngine.InsertTable(2, 2, 5000);
    mEngine.GoToCell(0, 0);
    // With false only the row of the caret changes. Its first cell loses the line above and the
    // second keeps it, so the cells differ when the dialog opens.
    mEngine.ChangeRows(false, [](S_RowFormat& format) { format.cells[0].borders.top = {}; });
    mEngine.GoToCell(0, 0);
    // Makes sure that there is a line to take away, or the check at the end would prove nothing.
    EXPECT_TRUE(mEngine.GetRowFormats(*mEngine.GetCell())[0]->cells[1].borders.top);
    Answers().Dialog([](HWND dialog) {
        TurnTo(dialog, 0);
        Click(dialog, kNone);
        Click(dialog, IDOK);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    EXPECT_FALSE(mEngine.GetRowFormats(*mEngine.GetCell())[0]->cells[1].borders.top);
}

TEST_F(EditorDialogs, SomeShadingStaysWhereTheUserChoosesAnother)
{
    // \\shading counts hundredths of a percent, so the first paragraph has 10 % on red and the
    // second none.
    mEngine.LoadBytes(
        "{\\rtf1{\\colortbl;\\red255\\green0\\blue0;}\\pard\\shading1000\\cbpat1 one\\par\\pard two\\par}");
    // "one" and its end take places 0 to 3, so 6 lies in "two" and both paragraphs are selected.
    mEngine.Select(0, 6);
    Answers().Dialog([](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 2002), u"") << "they differ";
        Answers().Color(RGB(0, 255, 0));
        Click(dialog, kFillColour);
        Click(dialog, IDOK);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    const auto formats = mEngine.GetParagraphFormats();
    // The field for the percentage was left empty, which keeps the value of each paragraph, 1000
    // and 0. The colour was chosen and goes to both.
    EXPECT_EQ(formats[0]->shading.percent, 1000);
    EXPECT_EQ(formats[1]->shading.percent, 0);
    for (const ParagraphFormatPtr& format : formats)
        EXPECT_EQ(format->shading.fill, RGB(0, 255, 0));
}

TEST_F(EditorDialogs, CellsKeepTheirOwnShadingWhenOnlyTheirLinesChange)
{
    mEngine.InsertTable(1, 2, 5000);
    mEngine.GoToCell(0, 0);
    mEngine.ChangeRows(
        false, [](S_RowFormat& format) { format.cells[0].shading = {.fill = RGB(255, 0, 0), .percent = 1000}; });
    mEngine.GoToCell(0, 0);
    // Returns a copy of the cells at the time of the call, so what is kept in before does not
    // follow the changes of the dialog.
    const auto cells = [this] { return mEngine.GetRowFormats(*mEngine.GetCell())[0]->cells; };
    const auto before = cells();
    Answers().Dialog([](HWND dialog) {
        Click(dialog, kNone);
        Click(dialog, IDOK);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    for (const size_t cell : {0, 1}) {
        EXPECT_FALSE(cells()[cell].borders.top);
        EXPECT_EQ(cells()[cell].shading, before[cell].shading) << cell;
    }
}

TEST_F(EditorDialogs, RowsAndCellsTakeWhatWasChosen)
{
    // Fields of the table properties dialog. Some numbers also occur in BorderFields, where they
    // stand for other fields: 1001 is kBox there and kCentred here.
    enum {
        kCentred = 1001,
        kAtTheRight,
        kIndent,
        kHasHeight = 2000,
        kHeight,
        kHeightRule,
        kMayBreak,
        kIsHeader,
        kWidth = 3000,
        kHasWidth,
        kAtTheBottom = 4002,
        kOptions,
    };
    mEngine.InsertTable(2, 2, 5000);
    mEngine.GoToCell(0, 1);
    Answers().Dialog([](HWND dialog) {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kHeight)));
        // Two columns share 5000 twips. 2500 twips are 4.41 cm, at 567 twips to the centimetre,
        // written with the comma of German settings.
        EXPECT_EQ(DlgItemText(dialog, kWidth), u"4,41");
        Click(dialog, kCentred);
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kIndent)));
        // Each click turns a box over. kMayBreak and kHasWidth were checked, so they go off here,
        // which gives keepTogether and fitsText below; the others go on.
        for (const int id : {kHasHeight, kMayBreak, kIsHeader, kHasWidth, kAtTheBottom})
            Click(dialog, id);
        SetDlgItemText(dialog, kHeight, u"1");
        Choose(dialog, kHeightRule, 1);
        // The inner dialog opens from the click on kOptions, while this one is still open, so its
        // answer must be prepared before that click.
        Answers().Dialog([](HWND options) {
            EXPECT_EQ(DlgItemText(options, 102), u"0,19");
            SetDlgItemText(options, 101, u"0,1");
            SetDlgItemText(options, 104, u"0,5");
            Click(options, IDOK);
        });
        Click(dialog, kOptions);
        Click(dialog, IDOK);
    });
    ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
    const auto rows = mEngine.GetRowFormats(*mEngine.GetCell());
    // 1 cm is 567 twips, and the minus sign marks an exact height, the rule chosen in the dialog.
    // Only the row with the caret gets it, while the alignment goes to both rows.
    EXPECT_EQ(rows[0]->height, -567);
    EXPECT_TRUE(rows[0]->keepTogether && rows[0]->isHeader);
    EXPECT_TRUE(rows[1]->height == 0 && !rows[1]->keepTogether && !rows[1]->isHeader);
    EXPECT_EQ(rows[1]->alignment, TextAlignment::Centre) << "that of the whole table";
    const S_CellFormat& cell = rows[0]->cells[1];
    EXPECT_TRUE(cell.fitsText && !rows[0]->cells[0].fitsText);
    EXPECT_EQ(cell.vertical, S_CellFormat::Bottom);
    // 0.1 cm are 56.7 twips, rounded to 57, and 0.5 cm are 283. The cell that was not changed has
    // -1, no padding of its own.
    EXPECT_EQ(cell.paddingTop, 57);
    EXPECT_EQ(cell.paddingRight, 283);
    EXPECT_EQ(rows[0]->cells[0].paddingTop, -1);

    mEngine.GoToCell(1, 0);
    Answers().Dialog([](HWND dialog) {
        TurnTo(dialog, 0);
        EXPECT_TRUE(IsDlgButtonChecked(dialog, kCentred));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, kIsHeader))) << "only the first rows are repeated";
        Click(dialog, kAtTheRight);
        Click(dialog, IDOK);
    });
    ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
    EXPECT_EQ(mEngine.GetRowFormats(*mEngine.GetCell())[0]->alignment, TextAlignment::Right);
    // The dialog was opened in the second row, which has no height. Confirming it must not take
    // the height from the first.
    EXPECT_EQ(mEngine.GetRowFormats(*mEngine.GetCell())[0]->height, -567);
}

TEST_F(EditorDialogs, TablesAreMadeAndChanged)
{
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, 101, u"2");
        RECT arrows;
        GetWindowRect(GetDlgItem(dialog, 601), &arrows);
        // The upper half of the arrows counts up, so the point is close to the corner: 2 columns
        // become 3.
        Screen().Click(POINT{arrows.left + 4, arrows.top + 4});
        EXPECT_EQ(DlgItemText(dialog, 101), u"3");
        EXPECT_EQ(DlgItemText(dialog, 103), u"Auto");
        // Keys go to the field with the focus. The first step up from Auto gives the least width,
        // 0.40 cm.
        SetFocus(GetDlgItem(dialog, 103));
        Screen().Key(VK_UP);
        EXPECT_EQ(DlgItemText(dialog, 103), u"0,40");
        SetDlgItemText(dialog, 103, u"2,5");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowInsertTableDialog(mEditor, mEngine, &mGermany);
    ASSERT_TRUE(mEngine.GetCell());
    // Finds another row of the same table: the place of the caret's cell is copied and only its
    // row is replaced.
    const auto row = [&](int32_t index) {
        S_CellPlace place = *mEngine.GetCell();
        place.row = index;
        return mEngine.GetRowFormat(place);
    };
    EXPECT_EQ(row(0)->cells.size(), 3u);
    // 2.5 cm are 1417 twips. The first column starts at 0, so its width is also its right edge.
    EXPECT_EQ(row(0)->cells[0].right, 1417);

    // Gives only the first row a height. The column selected next covers both rows, so the box for
    // the height can show neither yes nor no.
    mEngine.ChangeRows(false, [](S_RowFormat& format) { format.height = 500; });
    mEngine.SelectCells(CellScope::Column);
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(IsDlgButtonChecked(dialog, 2000), BST_INDETERMINATE) << "the rows differ";
        SetDlgItemText(dialog, 1003, u"-1");
        SetDlgItemText(dialog, 3000, u"4");
        SendMessage(GetDlgItem(dialog, 4001), BM_CLICK, 0, 0);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
    // The box for the height was not touched, so each row keeps its own value.
    EXPECT_EQ(row(0)->height, 500);
    EXPECT_EQ(row(1)->height, 0);
    EXPECT_EQ(row(1)->left, -567);
    // Edges are counted from the same origin as the indent, not from the start of the row. The row
    // begins at -567, a column of 4 cm takes 2268 and ends at 1701, and the next one keeps its
    // 1417 and ends at 3118.
    EXPECT_EQ(row(1)->cells[0].right, 2268 - 567);
    EXPECT_EQ(row(1)->cells[1].right, 2268 - 567 + 1417);
    EXPECT_EQ(row(1)->cells[0].vertical, S_CellFormat::Middle);
    EXPECT_EQ(row(1)->cells[1].vertical, S_CellFormat::Top);

    // A frame of 1 pt around the whole table, without lines inside.
    mEngine.SetCaret(mEngine.GetSelection().begin);
    mEngine.ChangeRows(false, [](S_RowFormat& format) { format.cells[0].borders.bottom = {}; }); // the cells differ
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(DlgItemText(dialog, 101), u"Table");
        Choose(dialog, 1022, 3);
        SendMessage(GetDlgItem(dialog, 1001), BM_CLICK, 0, 0);
        SetDlgItemText(dialog, 2002, u"20");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    // The corner has lines on its two outer sides and none towards its neighbours. 20 % is stored
    // as 2000.
    const S_CellFormat& corner = row(0)->cells[0];
    EXPECT_EQ(corner.borders.top.width, 20);
    EXPECT_EQ(corner.borders.left.width, 20);
    EXPECT_FALSE(corner.borders.right);
    EXPECT_FALSE(row(0)->cells[1].borders.bottom);
    EXPECT_EQ(corner.shading.percent, 2000);
    EXPECT_EQ(row(1)->cells[2].borders.right.width, 20);
}

TEST_F(EditorDialogs, TablesThatFitTheirTextsNeedNoWidth)
{
    enum { kWidth = 103, kIsFixed, kFitsTexts };
    // A setting of the whole process, so it is put back after the dialog and before the ASSERT,
    // which could leave the test early.
    g_ClientSettings.rtfTableAutoWidth = 1;
    Answers().Dialog([](HWND dialog) {
        // Goes to the fixed width and back, so the field for the width is seen both enabled and
        // disabled.
        for (const int choice : {kFitsTexts, kIsFixed, kFitsTexts}) {
            Click(dialog, choice);
            EXPECT_EQ(IsWindowEnabled(GetDlgItem(dialog, kWidth)) != 0, choice == kIsFixed);
        }
        // The field is disabled at this point, so its number must not be used.
        SetDlgItemText(dialog, kWidth, u"99");
        Click(dialog, IDOK);
    });
    ShowInsertTableDialog(mEditor, mEngine, &mGermany);
    g_ClientSettings.rtfTableAutoWidth = 0;
    ASSERT_TRUE(mEngine.GetCell());
    EXPECT_TRUE(mEngine.GetRowFormat(*mEngine.GetCell())->cells[0].fitsText);
}

// The table has a title over all three columns. Either a column or the title itself gets a width of 2 cm.
TEST_F(EditorDialogs, TitlesGrowWithTheColumnsBelowThem)
{
    // T and the ends of its cell and row take places 0 to 2, so 3 is in column a and 5 in b. 2 cm
    // are 1134 twips. With 3 the first edge moves from 1000 to 1134 and the others move along by
    // 134; with 0 each column gets 1134, and the title ends at 3402.
    const struct
    {
        TextPlace caret;
        std::vector<int32_t> edges;
    } cases[] = {{3, {1134, 2134, 3134}}, {5, {1000, 2134, 3134}}, {0, {1134, 2268, 3402}}};
    for (const auto& [caret, edges] : cases) {
        mEngine.LoadBytes("{\\rtf1\\trowd\\cellx3000\\intbl T\\cell\\row"
                          "\\trowd\\cellx1000\\cellx2000\\cellx3000 a\\cell b\\cell c\\cell\\row\\pard end}");
        mEngine.SetCaret(caret);
        // The caret is copied under its own name because lambdas before C++20 cannot capture a
        // structured binding.
        Answers().Dialog([&, caret = caret](HWND dialog) {
            constexpr int kWidth = 3000, kHasWidth = 3001;
            EXPECT_EQ(IsDlgButtonChecked(dialog, kHasWidth), caret ? BST_CHECKED : BST_INDETERMINATE);
            // In the title the box starts undecided, so it has to be checked before the width
            // counts.
            if (!caret)
                SendMessage(GetDlgItem(dialog, kHasWidth), BM_CLICK, 0, 0);
            SetDlgItemText(dialog, kWidth, u"2");
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        ShowTablePropertiesDialog(mEditor, mEngine, &mGermany);
        const auto rows = mEngine.GetRowFormats(*mEngine.GetCell());
        EXPECT_EQ(rows[0]->cells[0].right, edges[2]) << caret;
        for (size_t column = 0; column < edges.size(); ++column)
            EXPECT_EQ(rows[1]->cells[column].right, edges[column]) << caret;
    }
}

// Where the cells differ, the user must say how thick the border is.
TEST_F(EditorDialogs, CellsGetBordersOfAtMostThreePoints)
{
    enum { kTop = 105, kLeft = 107 };
    mEngine.InsertTable(1, 2, 5000);
    // The left lines are 10 and 11 wide, so their field stays empty. The lower ones are above the
    // limit from the start.
    mEngine.ChangeCells(CellScope::Table, [](S_CellFormat& cell, int32_t, int32_t column) {
        cell.borders.left.width = static_cast<int16_t>(10 + column);
        cell.borders.bottom.width = 90; // by another program
    });
    mEngine.SelectCells(CellScope::Table);
    Answers().Box(IDOK).Dialog([](HWND dialog) {
        SetFocus(GetDlgItem(dialog, kTop));
        SetDlgItemText(dialog, kTop, u"2");
        // The limit is applied when the focus leaves the field: 2 mm become 1.06 mm, which is 60
        // twips or 3 points.
        SetFocus(GetDlgItem(dialog, kLeft));
        EXPECT_EQ(DlgItemText(dialog, kTop), u"1,06");
        EXPECT_EQ(DlgItemText(dialog, kLeft), u"");
        // Return is refused while the left width is missing: the message box gets its IDOK and the
        // dialog stays open. The second Return, with a width, closes it.
        Screen().Key(VK_RETURN);
        SetDlgItemText(dialog, kLeft, u"0,5");
        Screen().Key(VK_RETURN);
    });
    ShowTableBorderDialog(mEditor, mEngine, &mGermany);
    const S_Borders& borders = mEngine.GetRowFormat(*mEngine.GetCell())->cells[1].borders;
    EXPECT_EQ(borders.top.width, 60);
    EXPECT_EQ(borders.left.width, 28);
    // The lower field was not touched, so its 90 stays, although it could not be entered here.
    EXPECT_EQ(borders.bottom.width, 90);
}

// Other programs write the line between two cells only for one of them.
TEST_F(EditorDialogs, LinesBetweenCellsStay)
{
    mEngine.InsertTable(2, 2, 5000);
    // Afterwards the line between the rows is held only by the lower row, and the one between the
    // columns only by the right one.
    mEngine.ChangeCells(CellScope::Table, [](S_CellFormat& cell, int32_t row, int32_t column) {
        if (row == 0)
            cell.borders.bottom = {};
        if (column == 0)
            cell.borders.right = {};
    });
    // Confirms without a change. The missing sides must not be taken as a wish to remove the lines
    // that the neighbours hold.
    Answers().Dialog([](HWND dialog) { SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0); });
    ShowBordersDialog(mEditor, mEngine, &mGermany);
    const std::vector<RowFormatPtr> rows = mEngine.GetRowFormats(*mEngine.GetCell());
    EXPECT_TRUE(rows[0]->cells[1].borders.left);
    EXPECT_TRUE(rows[1]->cells[0].borders.top);
}

} // namespace client::editor_dialogs
