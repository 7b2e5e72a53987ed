// The options of one choice. Each option is a row: the first column has a symbol that explains it, the second one the
// radio button, and the others describe it.
//
//     ConfigurationBox(kSeat, 3, 2)
//     SymbolColumn(kHelp, 18, {4, 4}).In(kSeat)
//     ChoiceColumn(kChosen, 20, {true, false}).In(kSeat)
//     OptionColumn(kName, "Seat", 150, {"Cloth", "Leather"}).In(kSeat)
#pragma once

#include "sample/element.h"
#include "sample/lists.h"

#include "base/values/date.h"

namespace sample {

class ConfigurationBox : public ElementOf<ConfigurationBox>
{
public:
    static constexpr S_EventFields kEvents[] = {
        {client::COM_KonfigBox_SelectionChanged, "i row:r column:i chosen:b", Happening::Selection},
        {client::COM_EXP_RequestErklaerung, "row:i", Happening::Click},
        {client::COM_TAB_DblClick, "column:k row:i", Happening::DoubleClick}};

    ConfigurationBox(int32_t id, int32_t columns, int32_t rows, int32_t selectedRow = kNone)
        : ElementOf(id, client::COM_KonfigBox_CreateTable)
        , mColumns(columns)
        , mRows(rows)
        , mSelectedRow(selectedRow)
    {
        // Otherwise the tab key goes from option to option.
        constexpr Look<ConfigurationBox> kTabLeaves{0x40000000};
        // The header's lines have a colour of their own.
        constexpr Look<ConfigurationBox> kHasHeaderLines{.exStyle = 0xC000};
        Framed().With(kTabLeaves | kHasHeaderLines);
    }
    // Shows only the chosen row; the list of all options drops down below it.
    ConfigurationBox& Folds()
    {
        mType = client::COM_KonfigBox_CreateKompakt;
        return *this;
    }

    // The user can type a value into this one cell. Columns are counted from the symbol column, which is 0.
    ConfigurationBox& AsksFor(int32_t row, int32_t column)
    {
        mValueRow = row;
        mValueColumn = column;
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {kNone, kNone, kNone, kNone, kNone, kNone, kQuietLine, kNone}); // colours
        WriteInt32s(buffer, {mColumns, mRows, mSelectedRow});
        buffer.WriteBoolByte(true); // the box has a header
        buffer.WriteInt32(mValueRow);
        if (mValueRow != kNone)
            buffer.WriteInt32(mValueColumn);
        WriteInt32s(buffer, {kNone, 0}); // not sorted
        WriteText(buffer, "");
        buffer.WriteInt32(5); // rows that the open list shows
        buffer.WriteBoolByte(false);
    }

    static S_Change Selected(int32_t row)
    {
        return {0x10000, [row](C_Buffer& buffer) { buffer.WriteInt32(row); }};
    }

    // Columns are counted from the symbol column; -1: unsorted. Direction: 1 ascending, 2 descending.
    static S_Change Sorted(int32_t column, int32_t direction)
    {
        return {0x40000, [=](C_Buffer& buffer) { WriteInt32s(buffer, {column, direction}); }};
    }

private:
    int32_t mColumns;
    int32_t mRows;
    int32_t mSelectedRow;
    int32_t mValueRow = kNone;
    int32_t mValueColumn = kNone;
};

template <class Kind> class BoxColumnOf : public ElementOf<Kind>
{
public:
    static constexpr bool kIsColumn = true;

    void WriteOwnFields(C_Buffer& buffer) const
    {
        buffer.WriteInt32(mColumnKind);
        buffer.WriteBoolByte(false);
        buffer.WriteBoolByte(false);
        WriteInt32s(buffer, {kNone, kNone, kNone});
        WriteText(buffer, mTitle);
        WriteText(buffer, "");
        WriteInt32s(buffer, {kNone, 0, 0x7FFF});
        mCells.fields(buffer);
    }

protected:
    static constexpr Look<Kind> kCaptionLeft{.style = 0x10000};

    BoxColumnOf(int32_t id, int32_t columnKind, std::string_view title, int32_t width, S_Change cells)
        : ElementOf<Kind>(id, client::COM_KonfigBox_CreateColumnString)
        , mColumnKind(columnKind)
        , mTitle(title)
        , mCells(std::move(cells))
    {
        this->At(0, 0, width, 0).With(kCaptionLeft);
    }
    static S_Change TextCells(const std::vector<std::string>& texts)
    {
        return {0x20000, [texts](C_Buffer& buffer) {
                    WriteTexts(buffer, texts);
                    buffer.WriteBoolByte(false); // the formats stay as they are
                }};
    }
    static S_Change NumberCells(const std::vector<double>& numbers, int32_t formatId)
    {
        return {0x20000, [numbers, formatId](C_Buffer& buffer) {
                    WriteDoubles(buffer, numbers);
                    buffer.WriteInt16(0);
                    WriteNumbers(buffer, std::vector(numbers.size(), formatId));
                    WriteTexts(buffer, {}); // texts that replace the numbers
                }};
    }

private:
    int32_t mColumnKind;
    std::string mTitle;
    S_Change mCells;
};

class SymbolColumn : public BoxColumnOf<SymbolColumn>
{
public:
    SymbolColumn(int32_t id, int32_t width, const std::vector<int32_t>& pictures)
        : BoxColumnOf(id, 10, "", width, Cells(pictures))
    {
    }
    static S_Change Cells(const std::vector<int32_t>& pictures)
    {
        return {0x20000, [pictures](C_Buffer& buffer) {
                    WriteNumbers(buffer, pictures);
                    buffer.WriteBoolByte(false);
                }};
    }
};

// The column with the radio buttons. Its event has the row and the new state.
class ChoiceColumn : public BoxColumnOf<ChoiceColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "row:i t", Happening::Cell}};

    ChoiceColumn(int32_t id, int32_t width, const std::vector<bool>& marks)
        : BoxColumnOf(id, 13, "", width, Cells(marks))
        , mRows(marks.size())
    {
    }
    static S_Change Cells(const std::vector<bool>& marks)
    {
        std::vector<std::string> texts;
        for (const bool mark : marks)
            texts.emplace_back(mark ? "1" : "0");
        S_Change change = TextCells(texts);
        change.shared.writesBack = WritesBack(marks.size());
        return change;
    }
    S_Shared GetShared() const { return {.writesBack = WritesBack(mRows)}; }

private:
    static std::function<S_Change(int32_t, const std::string&)> WritesBack(size_t rows)
    {
        return [rows](int32_t row, const std::string&) {
            std::vector<bool> marks(rows);
            marks.at(static_cast<size_t>(row)) = true;
            return Cells(marks);
        };
    }

    size_t mRows;
};

class OptionColumn : public BoxColumnOf<OptionColumn>
{
public:
    OptionColumn(int32_t id, std::string_view title, int32_t width, const std::vector<std::string>& texts)
        : BoxColumnOf(id, 11, title, width, Cells(texts))
    {
    }
    static S_Change Cells(const std::vector<std::string>& texts) { return TextCells(texts); }
};

// Texts that the user can change, unless the column is read-only. The event has the row and the text.
class NoteColumn : public BoxColumnOf<NoteColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "row:i t", Happening::Cell}};

    NoteColumn(int32_t id, std::string_view title, int32_t width, const std::vector<std::string>& texts)
        : BoxColumnOf(id, 7, title, width, Cells(texts))
    {
    }
    static S_Change Cells(const std::vector<std::string>& texts) { return TextCells(texts); }
};

// The prices of the options, in a currency of Commands::Formats. If the box asks for a value, the event has the row and
// the amount.
class PriceColumn : public BoxColumnOf<PriceColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "row:i d", Happening::Cell}};

    PriceColumn(int32_t id, std::string_view title, int32_t width, const std::vector<double>& prices, int32_t formatId)
        : BoxColumnOf(id, 17, title, width, Cells(prices, formatId))
    {
        constexpr Look<PriceColumn> kAtTheRight{0x80, 0x20000}; // the caption is at the right, too
        Without(kCaptionLeft).With(kAtTheRight);
    }
    static S_Change Cells(const std::vector<double>& prices, int32_t formatId) { return NumberCells(prices, formatId); }
};

// The dates of delivery, in a date format of Commands::Formats.
class DeliveryColumn : public BoxColumnOf<DeliveryColumn>
{
public:
    DeliveryColumn(int32_t id, std::string_view title, int32_t width, const std::vector<client::C_DateTime>& dates,
                   int32_t formatId)
        : BoxColumnOf(id, 6, title, width, Cells(dates, formatId))
    {
    }
    static S_Change Cells(const std::vector<client::C_DateTime>& dates, int32_t formatId)
    {
        std::vector<double> packed;
        for (const client::C_DateTime& date : dates)
            packed.push_back(PackDate(date));
        return NumberCells(packed, formatId);
    }
};

} // namespace sample
