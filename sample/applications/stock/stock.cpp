/*
 * Shows the result of a database query in a table whose columns are built anew for each result.
 * Start sends the form and then three queries, which create the stock table, fill it and read it.
 * Their results come back to Answer as events that carry the id of the request, and ShowFound
 * replaces the old columns by those just found. Between events the query text and the number of
 * columns on show are remembered; the latter tells ShowFound what to remove.
 */
#include "sample/applications/stock/stock.h"

#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/elements/table.h"

namespace sample {

namespace {

// The query decides how many columns there are, so they are numbered from 1000 upwards and no
// other element may have a number there.
enum : int32_t { kForm = 100, kQuery = 201, kShow = 202, kRows = 203, kHint = 204, kAll = 205, kFirstColumn = 1000 };
enum : int32_t { kMade = 1, kFilled, kFound }; // ids of requests

constexpr char kFirstQuery[] = "select article, place, pieces from stock order by pieces";

// Numbers are sorted by their values.
Element MakeColumn(int32_t id, const std::string& name, const std::vector<std::string>& cells)
{
    std::vector<double> numbers;
    for (const std::string& cell : cells) {
        char* end = nullptr;
        const double number = std::strtod(cell.c_str(), &end);
        // A single cell that is empty or not a number to its very end makes the whole column text.
        // For 12 strtod stops at the end of the string, for 12a it stops at the a.
        if (cell.empty() || *end)
            return TextColumn(id, name, 130, cells).In(kRows).With(TextColumn::kSortable);
        numbers.push_back(number);
    }
    // A result without rows gets here as well, since there is no cell that speaks against numbers.
    return NumberColumn(id, name, 130, numbers).In(kRows).With(NumberColumn::kSortable).ReadOnly();
}

} // namespace

Stock::Stock(std::string connection)
    : mConnection(std::move(connection))
    , mQuery(kFirstQuery)
{
}

Commands Stock::Start() const
{
    // The queries build on each other and must keep this order. The first two do no harm to a
    // stock table that already exists: it is not created twice, and articles that are there are
    // skipped.
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9"})
        .Show(Form(kForm, "Stock")
                  .Size(460, 294)
                  .Scrolls(kAll, 360, 240)
                  .Shortcut(Key::Enter)
                  .Add(MaskEdit(kQuery, kFirstQuery)
                           .At(10, 12, 350, 21)
                           .Anchored({.right = Anchor::MovesAlong})
                           .Reports(MaskEdit::kLeaving)
                           .With(MaskEdit::kVerticallyCentred)
                           .Framed())
                  .Add(PushButton(kShow, "&Show").At(370, 9, 80, 26).MovesRight())
                  .Add(Table(kRows, 0).At(10, 44, 440, 176).Grows().Framed())
                  .Add(Label(kHint, "The database is on this machine.") // or the reason why the database does not open
                           .At(10, 228, 440, 60)
                           .Anchored(
                               {.top = Anchor::MovesAlong, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})
                           .With(Label::kWraps)))
        .Query(kMade, mConnection,
               "create table if not exists stock (article varchar(40) primary key, place varchar(40), pieces integer)")
        .Query(kFilled, mConnection,
               "insert or ignore into stock values ('Tea', 'Shelf 1', 12), ('Coffee', 'Shelf 1', 30),"
               " ('Teapot', 'Cellar', 4), ('Cup', 'Cellar', 48), ('Sugar', 'Shelf 2', 9)")
        .Query(kFound, mConnection, mQuery);
}

// The table gets the columns that the query has found.
void Stock::ShowFound(const S_Found& found, Update& update)
{
    // Removes from the last column to the first and leaves mColumns at 0, so the new columns are
    // numbered from 1000 again.
    while (mColumns > 0)
        update.Remove(kFirstColumn + --mColumns);
    update.Set(kRows, Table::Rows(static_cast<int32_t>(found.rows.size())));
    for (const std::string& name : found.columns) {
        std::vector<std::string> cells;
        // mColumns is still the index of the column being built; it goes up only when the column
        // is added. Each row must have a cell for every column found.
        for (const std::vector<std::string>& row : found.rows)
            cells.push_back(row[static_cast<size_t>(mColumns)]);
        update.Add(MakeColumn(kFirstColumn + mColumns++, name, cells));
    }
    const size_t count = found.rows.size();
    update.Caption(kHint, std::to_string(count) + (count == 1 ? " row found" : " rows found"));
}

void Stock::Answer(const S_Event& event, Commands& commands)
{
    Update update(kForm);
    if (event.IsCloseRequest())
        commands.CloseClient();
    else if (event.IsValueOf(kQuery))
        mQuery = event.GetText();
    else if (event.IsClick(kShow) || event.IsShortcut(Key::Enter))
        commands.Query(kFound, mConnection, mQuery);
    else if (event.IsDone(kFound))
        ShowFound(GetFound(event), update);
    else if (event.HasFailed(kMade) || event.HasFailed(kFilled) || event.HasFailed(kFound))
        update.Caption(kHint, event.GetText());
    // Only a result or a failed request puts something into the update. Nothing is sent for the
    // other events from here.
    if (!update.IsEmpty())
        commands.Change(update);
}

} // namespace sample
