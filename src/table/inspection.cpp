/*
 * Turns the content of a table into forms that can be stored and compared, and finds rows again
 * from them. GetRowText packs a row into a key, which FindRowByValues unpacks and compares with
 * the present rows. The functions for columns write digests of values, looks or pictures as XML
 * elements, all through WriteDigest. GetCellTexts and FindRowsByTexts work with the texts as seen
 * and count rows from 1, whereas the rest counts from 0. Nothing is kept between calls.
 */
#include "table/inspection.h"

#include "table/grid.h"
#include "table/tree_stamp.h"

#include "base/packing/digests.h"
#include "base/records/buffer.h"
#include "base/text/base64.h"
#include "base/text/number_texts.h"
#include "base/text/string_list.h"
#include "base/values/date.h"
#include "base/xml/xml_string.h"

#include <algorithm>
#include <cmath>

namespace client {

namespace {

// The length counts UTF-16 units of two bytes each. Base64 has no vertical bar, so the bar can
// separate the texts in a key whatever they contain.
C_StringA Encoded(const C_StringU& text)
{
    C_StringA result;
    Base64EncodeToStringA(text.GetLength() * 2, text.GetText(), result);
    return result;
}

// Keeps the conversion within its range: 3.7 becomes 3, a negative number 0, and one that is too
// large, or not a number, INT32_MIN.
int32_t ToInspectedImage(double value)
{
    if (value < 0)
        return 0;
    return value <= INT32_MAX ? static_cast<int32_t>(value) : INT32_MIN;
}

} // namespace

// --- Keys of rows ---------------------------------------------------------------------------------------------------

C_StringA GetRowText(const C_Gui_Table& table, int32_t row)
{
    // Column 0 is not part of the key, so position 0 in the key is column 1. For a row that does
    // not exist the key stays empty.
    C_StringA key;
    for (int32_t column = 1; table.IsRow(row) && column < table.GetColumnCount(); ++column) {
        if (column > 1)
            key.AppendChar('|');
        const C_Gui_TabField* cell = table.GetField(column, row);
        const bool isMark = table.GetColumn(column)->GetStamp().IsCheckBox(); // the click may have changed a mark
        // Secret texts must not get into the key. FindRowByValues takes kAnyText as equal to
        // whatever the cell holds.
        const bool isLeftOut = isMark || (cell && cell->IsSecret());
        key.Append(Encoded(isLeftOut ? C_StringU(kAnyText) : table.GetCellText(column, row)));
    }
    return key;
}

// The value that the user has changed is compared as a number, because its format may have changed.
bool IsSameValue(const C_Gui_Table& table, int32_t column, int32_t row, const C_StringU& text, const C_StringU& value)
{
    // The recorded text is in the cell's format, the value is a plain number. Equal texts settle
    // it at once; otherwise only number, currency and date cells can still match.
    if (text == value)
        return true;
    C_Gui_TabField* cell = table.GetField(column, row);
    if (AsNumberCell(cell)) {
        const C_Format format = table.MakeNumberFormat(cell->GetFormatRef(), cell->GetFormatId());
        return format.ParseNumberText(text) == ParseDoubleW(value.GetText());
    }
    const double changed = ParseDoubleW(value.GetText());
    if (AsCurrencyCell(cell)) {
        const std::optional<double> amount = table.MakeCurrencyFormat(cell->GetFormatRef()).Parse(text.GetView());
        // A text that the currency format cannot parse is read as a plain number instead.
        return amount.value_or(ParseDoubleW(text.GetText())) == changed;
    }
    if (AsDateCell(cell)) {
        // Dates are compared the other way round: the changed number is put into a temporary cell
        // with the same format, and its text is compared with the recorded one.
        C_Gui_TabFieldDatum date(const_cast<C_Gui_Table&>(table));
        date.SetPlace(column, -1);
        date.SetFormatRef(cell->GetFormatRef());
        date.SetDate(changed);
        return date.GetText() == text;
    }
    return false;
}

// The rows may have moved since these texts were recorded, so all are compared if the likely one has others.
int32_t FindRowByValues(const C_Gui_Table& table, const C_StringA& key, int32_t changedPosition,
                        const C_StringU& changedValue, const std::vector<int32_t>* positions, int32_t likelyRow)
{
    C_StringListA pieces;
    pieces.SplitTokensA(key, "|");
    const int32_t count = table.GetColumnCount() - 1;
    // A key with too few pieces leaves the remaining texts empty, and surplus pieces are ignored.
    std::vector<C_StringU> texts(static_cast<size_t>(std::max(count, 0)));
    for (int32_t i = 0; i < std::min(count, pieces.GetCount()); ++i)
        texts[static_cast<size_t>(i)] = Base64DecodeToStringU(pieces[i]);

    std::vector<int32_t> compared;
    for (int32_t i = 0; i < (positions ? static_cast<int32_t>(positions->size()) : count); ++i) {
        const int32_t position = positions ? (*positions)[static_cast<size_t>(i)] : i;
        // Positions outside the table are dropped, since they would index beyond the texts.
        // Without a list all positions are compared.
        if (position >= 0 && position < count)
            compared.push_back(position);
    }
    // With nothing to compare, all_of would be true for the very first row.
    if (compared.empty())
        return -1;
    const auto matches = [&](int32_t row) {
        return std::all_of(compared.begin(), compared.end(), [&](int32_t position) {
            const C_StringU& text = texts[static_cast<size_t>(position)];
            if (text.GetView() == kAnyText)
                return true;
            if (position == changedPosition)
                return IsSameValue(table, position + 1, row, text, changedValue);
            C_Gui_TabField* const cell = table.GetField(position + 1, row);
            // A missing cell does not speak against the row.
            return !cell || cell->GetText() == text;
        });
    };
    // Tried first, so that among rows with equal texts the likely one is found and not merely the
    // topmost.
    if (table.IsRow(likelyRow) && matches(likelyRow))
        return likelyRow;
    for (int32_t row = 0; row < table.GetRowCount(); ++row) {
        if (matches(row))
            return row;
    }
    return -1;
}

// --- Digests of columns ---------------------------------------------------------------------------------------------

template <class Write>
void WriteDigest(const C_Gui_Table& table, int32_t column, C_XmlString& xml, const char16_t* name, Write write)
{
    // Without the column or without rows no element is written at all, not even an empty one.
    if (!table.GetColumn(column) || table.GetRowCount() == 0)
        return;
    C_Buffer content;
    // One digest covers all rows in their order. What the callers write, in which order and in
    // which width, decides the digest, so a change there makes it differ from digests recorded
    // before.
    for (int32_t row = 0; row < table.GetRowCount(); ++row)
        write(content, table.GetField(column, row), row);
    xml.WriteElementA(name, ComputeContentDigest(content), true);
}

void WriteSelection(const C_Gui_Table& table, C_Buffer& content, int32_t row, std::span<const int32_t> selectedRows)
{
    // Called for each row, but writes only at the last one, so that the selected rows follow once
    // after all the cells.
    if (row != table.GetRowCount() - 1)
        return;
    for (const int32_t selected : selectedRows)
        content.WriteInt32(selected);
}

void WriteColumnValues(const C_Gui_Table& table, int32_t column, std::span<const int32_t> selectedRows,
                       C_XmlString& xml)
{
    WriteDigest(table, column, xml, u"D", [&](C_Buffer& content, C_Gui_TabField* cell, int32_t row) {
        const C_Gui_TabFieldNum* number = AsNumberCell(cell);
        // The column's stamp is asked before the kind of the cell. An image cell that holds no
        // number adds nothing to the content.
        if (table.GetColumn(column)->GetStamp().IsImage()) {
            if (number)
                content.WriteInt32(ToInspectedImage(number->GetValue()));
        } else if (cell && cell->GetKind() == C_Gui_TabField::Kind::TreeNode) {
            const auto& node = static_cast<const C_Gui_TabFieldTableTreeNode&>(*cell);
            const std::vector<int32_t>& images = node.GetImages();
            content.WriteStringU(cell->GetText());
            // A missing image is written as -1, so that each node adds the same number of fields.
            content.WriteInt32(images.empty() ? -1 : images[0]);
            content.WriteInt32(images.size() < 2 ? -1 : images[1]);
            content.WriteBoolByte(node.AreAncestorsExpanded());
            content.WriteInt32(node.GetDepth());
        } else {
            content.WriteStringU(table.GetCellText(column, row));
        }
        WriteSelection(table, content, row, selectedRows);
    });
}

void WriteCellLook(const C_Gui_Table& table, C_Buffer& content, const C_Gui_TabField& cell)
{
    const S_TabCellStyle* style = cell.GetStyle();
    // A cell without a style gives the same content as one whose style holds just the defaults.
    content.WriteInt32(static_cast<int32_t>(style ? style->textColour : kDefaultColour));
    content.WriteInt32(static_cast<int32_t>(style ? style->backColour : kDefaultColour));
    content.WriteStringAutoU(table.GetFontDescription(style ? style->fontId : kNoTableFont), false);
}

void WriteColumnStyles(const C_Gui_Table& table, int32_t column, C_XmlString& xml)
{
    WriteDigest(table, column, xml, u"D2", [&](C_Buffer& content, const C_Gui_TabField* cell, int32_t) {
        // Missing cells add nothing. For the others the look comes first, then format, embedded
        // elements and whether the cell can be edited.
        if (!cell)
            return;
        WriteCellLook(table, content, *cell);
        content.WriteInt16(cell->GetStyle() ? cell->GetStyle()->formatId : 0xFFFF);
        content.WriteInt32(cell->Has(C_Gui_TabField::kRequired) ? 0 : cell->GetFormatRef());
        content.WriteInt32(cell->GetEmbeddedElementId(true));
        content.WriteInt32(cell->GetEmbeddedElementId(false));
        content.WriteInt32(!cell->Has(C_Gui_TabField::kReadOnly));
    });
}

void WriteColumnTextColors(const C_Gui_Table& table, int32_t column, C_XmlString& xml)
{
    WriteDigest(table, column, xml, u"D3", [&](C_Buffer& content, const C_Gui_TabField* cell, int32_t) {
        if (cell)
            WriteCellLook(table, content, *cell);
    });
}

// Ids of pictures differ from run to run, so that their names are compared.
void WriteTreeColumn(const C_Gui_Table& table, int32_t column, std::span<const int32_t> selectedRows,
                     bool withSecondImage, C_XmlString& xml)
{
    // Ids below 1 and pictures without a name all give the same fixed text.
    const auto nameOf = [&](int32_t id) {
        const C_StringA name = id > 0 ? table.GetGraphicName(id) : C_StringA();
        return name.IsEmpty() ? C_StringA("0000000000000000000000000000000000000000") : name;
    };
    WriteDigest(table, column, xml, u"D4", [&](C_Buffer& content, C_Gui_TabField* cell, int32_t row) {
        const C_Gui_TabFieldNum* number = AsNumberCell(cell);
        if (table.GetColumn(column)->GetStamp().IsImage()) {
            if (number)
                content.WriteStringA(nameOf(ToInspectedImage(number->GetValue())));
        } else if (cell && cell->GetKind() == C_Gui_TabField::Kind::TreeNode) {
            const auto& node = static_cast<const C_Gui_TabFieldTableTreeNode&>(*cell);
            const std::vector<int32_t>& images = node.GetImages();
            content.WriteStringU(cell->GetText());
            content.WriteStringA(nameOf(images.empty() ? -1 : images[0]));
            // The second image is written only on request, so digests made with and without it
            // cannot be compared with each other.
            if (withSecondImage)
                content.WriteStringA(nameOf(images.size() < 2 ? -1 : images[1]));
            content.WriteBoolByte(node.AreAncestorsExpanded());
            content.WriteInt32(node.GetDepth());
        } else if (cell) {
            content.WriteStringU(cell->GetText());
        }
        WriteSelection(table, content, row, selectedRows);
    });
}

// --- Texts ----------------------------------------------------------------------------------------------------------

namespace {

// {"a", "b"}
class QuotedList
{
public:
    void Add(const C_StringU& text)
    {
        C_StringU item = text;
        item.ReplaceText(u"\"", u"^\"");
        // The text starts with the brace, so a size above 1 means that an item came before and a
        // comma is needed.
        mText += mText.size() > 1 ? u", \"" : u"\"";
        mText += item.CaretEscape().GetView();
        mText += u'"';
    }
    C_StringU Close() { return C_StringU(mText + u'}'); }

private:
    std::u16string mText = u"{";
};

C_StringU ReadCell(const C_Gui_Table& table, int32_t column, int32_t row)
{
    C_Gui_TabField* cell = table.GetField(column, row);
    return cell ? cell->GetSeenText() : C_StringU();
}

} // namespace

// Row number 0 gives all captions, whatever the column. A column and a row that both exist give
// the bare text of one cell, without braces or quotes. If only one of them exists, the result is a
// list of that column or row; otherwise it is empty.
C_StringU GetCellTexts(const C_Gui_Table& table, int32_t column, int32_t rowNumber)
{
    const int32_t row = rowNumber - 1;
    const auto caption = [&](int32_t entry) { return table.GetHeader().GetEntry(entry)->lines.front().caption; };
    QuotedList list;
    if (rowNumber == 0) {
        for (int32_t i = 0; i < table.GetColumnCount(); ++i)
            list.Add(caption(i));
        return list.Close();
    }
    if (rowNumber < 0)
        return {};
    if (table.GetColumn(column) && table.IsRow(row))
        return ReadCell(table, column, row);
    // Reached when the row number is beyond the last row: 99 in a table of 10 rows gives the
    // caption and all 10 texts. Missing cells appear as empty texts here, while the list of a row
    // leaves them out.
    if (table.GetColumn(column)) {
        list.Add(caption(column));
        for (int32_t i = 0; i < table.GetRowCount(); ++i)
            list.Add(ReadCell(table, column, i));
        return list.Close();
    }
    if (!table.IsRow(row))
        return {};
    for (int32_t i = 0; i < table.GetColumnCount(); ++i) {
        if (table.GetField(i, row))
            list.Add(ReadCell(table, i, row));
    }
    return list.Close();
}

// The texts must occur in a row in the given order, but other columns may lie between them: A and
// C match a row A, B, C but not C, B, A. Column 0 is not searched. The result lists row numbers
// from 1, such as 1;4.
C_StringU FindRowsByTexts(const C_Gui_Table& table, const std::vector<C_StringU>& texts)
{
    C_StringU rows;
    // Without this check for an empty list each row would count as found, because 0 of 0 texts
    // match.
    for (int32_t row = 0; row < table.GetRowCount() && !texts.empty(); ++row) {
        size_t found = 0;
        for (int32_t column = 1; column < table.GetColumnCount() && found < texts.size(); ++column)
            found += ReadCell(table, column, row) == texts[found];
        if (found == texts.size())
            rows.AppendFormat(rows.IsEmpty() ? u"%d" : u";%d", row + 1);
    }
    return rows;
}

} // namespace client
