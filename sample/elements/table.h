// A table, and its columns as elements inside it. Each column brings the values of its cells.
//
//     Table(kList, 2).At(10, 10, 300, 200)
//     TextColumn(kArticle, "Article", 180, {"Tea", "Coffee"}).In(kList)
//     NumberColumn(kPieces, "Pieces", 60, {3, 5}).In(kList)
#pragma once

#include "sample/elements/field.h"
#include "sample/lists.h"
#include "sample/scale.h"

#include "base/values/date.h"

namespace sample {

struct S_RowColours // 0xBBGGRR; kNone: the table's own colour
{
    int32_t text = kNone;
    int32_t back = kNone;
};

// The base of all tables and trees.
template <class Kind> class GridOf : public ElementOf<Kind>
{
public:
    // With kSharesShortcuts, keys such as Ctrl+S also work while a cell is edited. With kTabLeaves, the tab key goes to
    // the next element, and without it to the next editable cell. Both are on by default.
    static constexpr Look<Kind> kSharesShortcuts{.exStyle = 0x2000}, kTabLeaves{0x40000000};

    // Draws a thin frame that also shows whether the table has the focus.
    Kind& Framed() { return this->With(ElementHead::kColouredFrame); }

protected:
    GridOf(int32_t id, uint16_t type)
        : ElementOf<Kind>(id, type)
    {
        constexpr Look<Kind> kHasHeaderLines{.exStyle = 0xC000}; // the header's lines have a colour of their own
        this->With(kSharesShortcuts | kTabLeaves | kHasHeaderLines);
    }
};

class Table : public GridOf<Table>
{
public:
    static constexpr Look<Table> kRowLines{0x1000}; // lines between rows; on by default
    static constexpr Look<Table> kLines{0x3000};    // lines between rows and columns
    static constexpr Look<Table> kRowNumbers{0x4000};
    static constexpr Look<Table> kMovesColumns{.exStyle = 0x1000}; // the user can drag columns by their captions
    static constexpr Report<Table> kColumnWidths{0x100};

    static constexpr S_EventFields kEvents[] = {
        {client::COM_TAB_SelectionChanged, "il row:i cause:c i column:i", Happening::Selection},
        {client::COM_SelectTrigger, "i column:i row:i", Happening::Click},
        {client::COM_TooltipTrigger, "iiiii"},
        {client::COM_TAB_DblClick, "column:i row:i", Happening::DoubleClick},
        {client::COM_TAB_RequestContextMenu, "column:k row:i"},
        {client::COM_TAB_HeaderClicked, "column:i ii", Happening::Click},
        {client::COM_OutTrigger, "column:i row:i next:i bb", Happening::Leaving},
        {client::COM_TAB_UpdateCurrentCellRect, "iiiibii"},
        {client::COM_Msk_UpdatePosSize, "v", Happening::Widths},
        {client::COM_TableColumnMoved, "column:i B", Happening::Order},
        {client::COM_TREE_NodeExpand, "b row:i", Happening::Opening},
        {client::COM_TREE_NodeCollapse, "row:i", Happening::Closing},
        {323, "v row:i", Happening::Drop}};

    Table(int32_t id, int32_t rows)
        : GridOf(id, client::COM_CreateTabelle)
        , mRows(rows)
    {
        Framed().With(kRowLines);
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {0, kChosenRow, kNone, kNone, kNone, kNone}); // colours
        WriteInt32s(buffer, {0, kCurrentCell, kColourNotGiven, kNone, kQuietLine});
        WriteInt32s(buffer, {kNone, 0, mNodePictures[0], mNodePictures[1], kNone});
        for (const int32_t margin : {8, 4, 8, 4}) // left, top, right, bottom of the cells
            buffer.WriteInt8(static_cast<int8_t>(Scaled(margin)));
        WriteInt32s(buffer, {kNone, 0, mRows});
        buffer.WriteBoolByte(mAllowsSeveral);
        if (mSelected.empty())
            buffer.WriteBoolByte(false);
        else
            WriteNumbers(buffer, mSelected);
        WriteInt32s(buffer, {kNone, 0, kNone, 0}); // not sorted
        const auto writeStyles = [this](C_Buffer& rows) {
            for (const Fields& style : mStyles)
                style(rows);
        };
        Styles(writeStyles).fields(buffer);
        WriteInt32s(buffer, {kNone, kColourNotGiven});
        WriteList(buffer, mOrder);
    }
    S_Shared GetShared() const
    {
        S_Shared shared{.selection = mSelected, .named = mHolding};
        if (!mOrder.empty())
            shared.order = mOrder;
        return shared;
    }
    Table& NodePictures(int32_t closed, int32_t open) // for trees
    {
        mNodePictures[0] = closed;
        mNodePictures[1] = open;
        return *this;
    }

    // Selects rows from the beginning; the change Selected does it later.
    Table& Selects(std::vector<int32_t> rows, bool allowsSeveral = false)
    {
        mSelected = std::move(rows);
        mAllowsSeveral = allowsSeveral;
        return *this;
    }
    Table& Ordered(std::vector<int32_t> columns)
    {
        mOrder = std::move(columns);
        return *this;
    }
    Table& Holds(int32_t column, std::vector<int32_t> elements)
    {
        mStyles.push_back(ElementsOfRows(column, std::move(elements), false));
        mHolding.push_back(column);
        return *this;
    }
    Table& Coloured(std::vector<S_RowColours> rows)
    {
        mStyles.push_back(ColoursOfRows(std::move(rows)));
        return *this;
    }

    // The number of rows. It must come before the new values of the columns.
    static S_Change Rows(int32_t count)
    {
        return {0x40000, [count](C_Buffer& buffer) { buffer.WriteInt32(count); }};
    }
    // Shows elements in the cells of a column. They must be children of the table.
    static S_Change CellElements(int32_t column, std::vector<int32_t> elements, bool readOnly = false)
    {
        return Styles(ElementsOfRows(column, std::move(elements), readOnly), {column});
    }
    // The tips for the cells of a column.
    static S_Change CellTips(int32_t column, std::vector<std::string> tips)
    {
        const auto write = [column, tips](C_Buffer& buffer) {
            constexpr int32_t kText = 0x4000000;
            for (size_t row = 0; row < tips.size(); ++row) {
                WriteInt32s(buffer, {static_cast<int32_t>(row), kNone, column, kText, kEnd});
                WriteText(buffer, tips[row]);
            }
        };
        return Styles(write, {column});
    }
    // One entry for each row.
    static S_Change RowColours(std::vector<S_RowColours> rows) { return Styles(ColoursOfRows(std::move(rows))); }
    using ElementOf::Hidden; // hides the table itself; the next one hides rows
    static S_Change Hidden(const std::vector<bool>& rows)
    {
        return {0x8000000, [rows](C_Buffer& buffer) {
                    WriteInt32s(buffer, {0, -2});
                    WriteNumbers(buffer, {rows.begin(), rows.end()});
                }};
    }
    static S_Change SeveralRows() // the user can select several rows
    {
        return {0x10000, [](C_Buffer& buffer) { buffer.WriteBoolByte(true); }};
    }
    static S_Change Selected(std::vector<int32_t> rows)
    {
        return {0x20000, [rows](C_Buffer& buffer) { WriteNumbers(buffer, rows); }, {.selection = rows}};
    }
    static S_Change Order(std::vector<int32_t> columns) // from left to right
    {
        return {0x80000000,
                [columns](C_Buffer& buffer) { WriteList(buffer, columns); },
                {.order = columns, .named = columns}};
    }
    // Sorts by a column, which must be sortable and is counted from 0. Direction: 1 ascending, 2 descending, 0
    // unsorted.
    static S_Change Sorted(int32_t column, int32_t direction)
    {
        return {0x200000, [=](C_Buffer& buffer) { WriteInt32s(buffer, {column + 1, direction, kNone, 0}); }};
    }

private:
    static constexpr int32_t kEnd = -2;
    static Fields ElementsOfRows(int32_t column, std::vector<int32_t> elements, bool readOnly)
    {
        return [column, elements = std::move(elements), readOnly](C_Buffer& buffer) {
            constexpr int32_t kElements = 0x10000000, kSaysWhetherReadOnly = 0x800;
            const int32_t flags = kElements | kSaysWhetherReadOnly | readOnly;
            for (size_t row = 0; row < elements.size(); ++row)
                WriteInt32s(buffer,
                            {static_cast<int32_t>(row), kNone, column, flags, kEnd, elements[row], elements[row]});
        };
    }
    static Fields ColoursOfRows(std::vector<S_RowColours> rows)
    {
        return [rows = std::move(rows)](C_Buffer& buffer) {
            constexpr int32_t kAllColumns = -1, kTextAndBack = 0xC00000;
            for (size_t row = 0; row < rows.size(); ++row)
                WriteInt32s(buffer, {static_cast<int32_t>(row), kNone, kAllColumns, kTextAndBack, kEnd, rows[row].text,
                                     rows[row].back});
        };
    }
    static S_Change Styles(Fields rows, std::vector<int32_t> columns = {})
    {
        return {0x8000000,
                [rows = std::move(rows)](C_Buffer& buffer) {
                    buffer.WriteInt32(0); // no row loses its colours
                    rows(buffer);
                    buffer.WriteInt32(kEnd);
                    buffer.WriteBoolByte(false); // no row is hidden or shown
                },
                {.named = std::move(columns)}};
    }
    static void WriteList(C_Buffer& buffer, const std::vector<int32_t>& numbers)
    {
        buffer.WriteInt32(static_cast<int32_t>(numbers.size()));
        for (const int32_t number : numbers)
            buffer.WriteInt32(number);
    }

    int32_t mRows;
    std::vector<int32_t> mSelected, mOrder, mHolding;
    int32_t mNodePictures[2] = {kNone, kNone};
    bool mAllowsSeveral = false;
    std::vector<Fields> mStyles;
};

// The base of all columns. The first values of the cells are written like later changes of them.
template <class Kind> class ColumnOf : public ElementOf<Kind>
{
public:
    static constexpr bool kIsColumn = true;
    static constexpr Look<Kind> kSortable{0x10000};
    static constexpr Look<Kind> kSharesWidth{0x1000};  // the columns share the width of the table; on by default
    static constexpr Look<Kind> kFixedWidth{0x200000}; // the user can't change the width
    // An event for each click, also when the selection does not change.
    static constexpr Look<Kind> kEveryClick{0x100000};
    // An event when the user leaves an edited cell, with the cell and the next element.
    static constexpr Report<Kind> kLeaving{0x1};
    static constexpr Report<Kind> kSelecting{0x4}; // an event when the user selects a cell

    static S_Change Caption(std::string_view caption)
    {
        return {0x10000, [text = std::string(caption)](C_Buffer& buffer) { WriteText(buffer, text); }};
    }

    Kind& HasOwnWidth() // the width does not depend on the table's, but the user can change it
    {
        this->mLook.attributes &= ~kSharesWidth.attributes;
        return static_cast<Kind&>(*this);
    }
    Kind& KeepsWidth() { return HasOwnWidth().With(kFixedWidth); }
    Kind& ReadOnly() { return this->Disabled(); } // for all rows, also new ones
    Kind& Right()                                 // aligns the cells at the right
    {
        return Aligned(2);
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {0, 0, 0, 0}); // no elements above the header
        WriteInt32s(buffer, {0});
        constexpr int32_t kLast = -1, kAllKeys = 7;
        WriteInt32s(buffer, {kLast, mColumnType, mAlignment, kQuietLine, kQuietLine, kNone, kAllKeys, 0, 0, 0, 0});
        buffer.WriteInt32(static_cast<int32_t>(0x10000 | mCells.groups));
        WriteText(buffer, mCaption);
        mCells.fields(buffer);
    }

protected:
    ColumnOf(int32_t id, int32_t columnType, std::string_view caption, int32_t width, S_Change cells, int32_t alignment,
             uint16_t type = client::COM_CreateSpalte)
        : ElementOf<Kind>(id, type)
        , mColumnType(columnType)
        , mAlignment(alignment)
        , mCaption(caption)
        , mCells(std::move(cells))
    {
        this->At(0, 0, width, 0).With(kSharesWidth);
        Aligned(alignment);
    }

    static S_Change TextCells(const std::vector<std::string>& texts)
    {
        return {0x800000, [texts](C_Buffer& buffer) { WriteTexts(buffer, texts); }};
    }
    static S_Change NumberCells(const std::vector<double>& numbers)
    {
        return {0x400000, [numbers](C_Buffer& buffer) { WriteDoubles(buffer, numbers); }};
    }
    static S_Change FormattedCells(const std::vector<double>& numbers, int32_t formatId)
    {
        return WithFormat(NumberCells(numbers), numbers.size(), formatId);
    }
    static S_Change WithFormat(const S_Change& cells, size_t count, int32_t formatId)
    {
        return {0x100000 | cells.groups, [cells, formats = std::vector(count, formatId)](C_Buffer& buffer) {
                    WriteNumbers(buffer, formats);
                    cells.fields(buffer);
                }};
    }

private:
    Kind& Aligned(int32_t alignment) // the caption is aligned like the cells
    {
        constexpr Look<Kind> kCaptionLeft{.style = 0x10000}, kCaptionRight{.style = 0x20000};
        mAlignment = alignment;
        this->Without(kCaptionLeft | kCaptionRight);
        return alignment == 0 ? this->With(kCaptionLeft) : alignment == 2 ? this->With(kCaptionRight) : this->With({});
    }

    int32_t mColumnType;
    int32_t mAlignment; // 0 left, 1 centre, 2 right
    std::string mCaption;
    S_Change mCells;
};

class TextColumn : public ColumnOf<TextColumn>
{
public:
    TextColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<std::string>& texts)
        : ColumnOf(id, 1, caption, width, Cells(texts), 0)
    {
    }
    static S_Change Cells(const std::vector<std::string>& texts) { return TextCells(texts); }
};

// Texts that the user can change. The event has the row and the text.
class EditColumn : public ColumnOf<EditColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_TAB_ContentChanged, "row:i t", Happening::Cell}};

    // The format is one of Commands::Formats, as for fields.
    EditColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<std::string>& texts,
               int32_t formatId = kAnyText)
        : ColumnOf(id, 258, caption, width, WithFormat(Cells(texts), texts.size(), formatId), 0)
    {
    }
    static S_Change Cells(const std::vector<std::string>& texts) { return TextCells(texts); }
};

// Texts that the user chooses from a list below the cell, or types. The event has the row and the text.
class PickColumn : public ColumnOf<PickColumn>
{
public:
    enum class Typing { No, Yes };
    static constexpr S_EventFields kEvents[] = {{client::COM_CB_SelectionChanged, "row:i entry:i", Happening::Cell},
                                                {client::COM_TAB_ContentChanged, "row:i t", Happening::Cell}};

    PickColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<std::string>& texts,
               std::vector<std::string> entries, Typing typing = Typing::No)
        : ColumnOf(id, typing == Typing::Yes ? 4098 : 65538, caption, width, EntriesAndCells(entries, texts), 0)
        , mEntries(std::move(entries))
        , mRows(texts.size())
    {
    }
    static S_Change Cells(const std::vector<std::string>& texts)
    {
        S_Change change = TextCells(texts);
        change.shared.writesBack = WritesBack(texts.size());
        return change;
    }
    static S_Change Entries(const std::vector<std::string>& entries)
    {
        std::string lines;
        for (const std::string& entry : entries)
            lines += (lines.empty() ? "" : "\n") + entry;
        return {0x80000, [lines](C_Buffer& buffer) { WriteText(buffer, lines); }, {entries}};
    }
    S_Shared GetShared() const { return {.entries = mEntries, .writesBack = WritesBack(mRows)}; }

private:
    static std::function<S_Change(int32_t, const std::string&)> WritesBack(size_t rows)
    {
        return [rows](int32_t row, const std::string& chosen) {
            return S_Change{0x800000,
                            [=](C_Buffer& buffer) { WriteOneText(buffer, rows, static_cast<size_t>(row), chosen); }};
        };
    }
    static S_Change EntriesAndCells(const std::vector<std::string>& entries, const std::vector<std::string>& texts)
    {
        const S_Change list = Entries(entries), cells = TextCells(texts);
        return {list.groups | cells.groups, [list, cells](C_Buffer& buffer) {
                    list.fields(buffer);
                    cells.fields(buffer);
                }};
    }

    std::vector<std::string> mEntries;
    size_t mRows;
};

// Numbers that the user can change. The event has the row and the number.
class NumberColumn : public ColumnOf<NumberColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_TAB_ContentChanged, "row:i d", Happening::Cell}};

    NumberColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<double>& numbers)
        : ColumnOf(id, 257, caption, width, Cells(numbers), 2)
    {
    }
    static S_Change Cells(const std::vector<double>& numbers) { return NumberCells(numbers); }
};

// Dates, times, or both, depending on the format in Commands::Formats; invalid dates leave the cell empty. The event
// has the row and the packed date: the day before the decimal point, the time after it. Each day has a button for the
// calendar, also in a read-only column, so 15.03.2024 needs a width of 100. A TextColumn shows days without buttons.
class DateColumn : public ColumnOf<DateColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_TAB_ContentChanged, "row:i d", Happening::Cell}};

    DateColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<client::C_DateTime>& dates,
               int32_t formatId)
        : ColumnOf(id, 260, caption, width, Cells(dates, formatId), 0)
    {
    }
    static S_Change Cells(const std::vector<client::C_DateTime>& dates, int32_t formatId)
    {
        std::vector<double> packed;
        for (const client::C_DateTime& date : dates)
            packed.push_back(PackDate(date));
        return FormattedCells(packed, formatId);
    }
};

// Amounts of money in a currency of Commands::Formats. The event has the row and the amount.
class AmountColumn : public ColumnOf<AmountColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_TAB_ContentChanged, "row:i d", Happening::Cell}};

    AmountColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<double>& amounts,
                 int32_t formatId)
        : ColumnOf(id, 264, caption, width, Cells(amounts, formatId), 2)
    {
    }
    static S_Change Cells(const std::vector<double>& amounts, int32_t formatId)
    {
        return FormattedCells(amounts, formatId);
    }
};

// Check boxes. The event has the row and 0 or 1.
class CheckColumn : public ColumnOf<CheckColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_TAB_ContentChanged, "row:i value:c", Happening::Cell}};

    CheckColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<bool>& checks)
        : ColumnOf(id, 2, caption, width, Cells(checks), 1)
    {
    }
    static S_Change Cells(const std::vector<bool>& checks)
    {
        constexpr int32_t kChecked = 0x80;
        return {0x200000, [checks](C_Buffer& buffer) {
                    WriteAll(buffer, checks.size(), [&](size_t i) { buffer.WriteInt8(checks[i] ? kChecked : 0); });
                }};
    }
};

} // namespace sample
