/*
 * Reads the styles of cells and rows from the server's stream into a map of rows, each with a map
 * of entries, and answers lookups in it. A record first takes rows away, then hands each row it
 * brings to that row's own reader, and ends with the row flags if the protocol has them. New
 * values are merged into what earlier records left, and the flags of an entry decide which values
 * follow in the stream, so the order of reading is fixed. Lookups fall back from the entry of a
 * cell to that of its whole row.
 */
#include "table_elements/style_data.h"

#include "base/records/buffer.h"
#include "base/records/since.h"

#include <algorithm>

namespace client {

namespace {

using Entry = C_FLib__WSTI::C_FLib__WSTIData;

// Older servers name columns by their numbers, newer ones by the ids of their elements.
bool ReadColumnKey(C_Buffer& reader, int32_t protocol, int32_t& key)
{
    if (protocol >= since::kStylesByColumnId)
        return reader.ReadInt32(key);
    int16_t number;
    if (!reader.ReadInt16(number))
        return false;
    // Widening keeps the sign: 0xFFFE in 16 bits becomes -2 and still ends the column list, and -1
    // still is the key of the whole row.
    key = number;
    return true;
}

// The text is emptied first, so a string that can't be read leaves no old text behind. The leading
// boolean chooses between wide and narrow characters; if it is missing, narrow ones are tried.
void ReadText(C_Buffer& reader, C_MultiString& text)
{
    text = {};
    C_StringU wide;
    C_StringA narrow;
    if (reader.ReadBoolOr(false)) {
        if (reader.ReadStringU(wide))
            text.SetU(wide);
    } else if (reader.ReadStringA(narrow)) {
        text.SetA(narrow);
    }
}

void ReadBorders(C_Buffer& reader, Entry& entry)
{
    // Allocated with the first borders and reused by later records; null means that the entry
    // leaves its borders open.
    if (!entry.borders)
        entry.borders = std::make_unique<C_FLib__WSTI::Borders>();
    for (int32_t& border : *entry.borders)
        reader.ReadInt32(border);
}

void ReadNodeImages(C_Buffer& reader, Entry& entry)
{
    if (!entry.nodeImages)
        entry.nodeImages = std::make_unique<C_FLib__WSTI::S_TreeNodeImages>();
    C_FLib__WSTI::S_TreeNodeImages& box = *entry.nodeImages;
    // This is the order in the stream, not that of the declarations in the struct.
    for (int32_t* value : {&box.frameColour, &box.frameWidth, &box.background, &box.spacing})
        reader.ReadInt32(*value);
}

} // namespace

// --- Entries --------------------------------------------------------------------------------------------------------

const C_FLib__WSTI::Borders* C_FLib__WSTI::C_FLib__WSTIData::GetBorders(const C_FLib__WSTIData* row) const
{
    // Borders are inherited as a whole: an entry with its own array supplies all four sides, and
    // none is filled in from the row.
    const C_FLib__WSTIData* const source = borders ? this : row;
    return source ? source->borders.get() : nullptr;
}

C_StringU C_FLib__WSTI::C_FLib__WSTIData::GetText(const C_FLib__WSTIData* row) const
{
    // An empty text counts as left open, so the row's text shows through.
    const C_StringU own = text.GetU();
    return own.IsEmpty() && row ? row->text.GetU() : own;
}

bool C_FLib__WSTI::C_FLib__WSTIData::IsEmpty() const
{
    constexpr uint32_t kSwitches = kReadOnly | kFixedRow | kDisabled | kContentHidden | kWithoutContent;
    return text.GetU().IsEmpty() && wideText.IsEmpty() && textColour == kInherits && backColour == kInherits &&
           elementIds[0] == kInherits && elementIds[1] == kInherits && !Has(kSwitches) && formatId == kInherits &&
           !borders && !nodeImages;
}

// --- Rows -----------------------------------------------------------------------------------------------------------

const C_FLib__WSTI::C_FLib__WSTIData* C_FLib__WSTI::C_FLib__WSTIRow::FindEntry(int32_t key) const
{
    const auto found = entries.find(key);
    return found == entries.end() ? nullptr : &found->second;
}

// Also true for a row without entries; a fixed height does not count as content here.
bool C_FLib__WSTI::C_FLib__WSTIRow::IsEmpty() const
{
    return std::ranges::all_of(entries, [](const auto& entry) { return entry.second.IsEmpty(); });
}

// The record has first all columns with their flags, then one kind of value after the other for all of them.
void C_FLib__WSTI::C_FLib__WSTIRow::Read(C_Buffer& reader, int32_t protocol)
{
    // Entries that are not named keep their values, but bring none.
    constexpr uint32_t kOfOneRecord = kHasTextColour | kHasBackColour | kHasFont | kHasFormat | kHasText | kHasBorders |
                                      kHasElements | kHasNodeImages | kReadOnlyChanged | kFixedRowChanged |
                                      kDisabledChanged | kContentHiddenChanged;
    if (protocol >= since::kRowValues)
        reader.ReadInt32(fixedHeight);
    // The mask spares the switches themselves and their Defined bits, so an entry that this record
    // does not list stays read-only, for example.
    for (auto& [key, entry] : entries)
        entry.flags &= ~kOfOneRecord;
    // A std::map does not move its nodes, so these pointers stay valid while GetEntry adds further
    // columns.
    std::vector<C_FLib__WSTIData*> listed;
    for (int32_t key; ReadColumnKey(reader, protocol, key) && key != -2;) {
        listed.push_back(&GetEntry(key));
        reader.ReadUInt32(listed.back()->flags);
    }
    // One pass per kind of value, in the order of the list. With columns 3 and 5 listed and only 5
    // flagged kHasFont, the font pass reads a single number, for column 5.
    const auto forAll = [&](uint32_t flag, auto read) {
        for (C_FLib__WSTIData* entry : listed) {
            if (entry->Has(flag))
                read(*entry);
        }
    };
    forAll(kHasTextColour, [&](Entry& entry) { reader.ReadInt32(entry.textColour); });
    forAll(kHasBackColour, [&](Entry& entry) { reader.ReadInt32(entry.backColour); });
    forAll(kHasFont, [&](Entry& entry) { reader.ReadInt16(entry.fontId); });
    forAll(kHasFormat, [&](Entry& entry) { reader.ReadInt16(entry.formatId); });
    forAll(kHasText, [&](Entry& entry) { ReadText(reader, entry.text); });
    // The protocol is asked before the flags, because reading a part that the stream does not
    // contain would use up the bytes of whatever comes next.
    if (protocol >= since::kCellBorders)
        forAll(kHasBorders, [&](Entry& entry) { ReadBorders(reader, entry); });
    if (protocol >= since::kCellElements)
        forAll(kHasElements, [&](Entry& entry) {
            for (int32_t& id : entry.elementIds)
                reader.ReadInt32(id);
        });
    if (protocol >= since::kNodePictures)
        forAll(kHasNodeImages, [&](Entry& entry) { ReadNodeImages(reader, entry); });
}

// --- All styles -----------------------------------------------------------------------------------------------------

const C_FLib__WSTI::C_FLib__WSTIRow* C_FLib__WSTI::GetRow(int32_t row) const
{
    const auto found = mRows.find(row);
    return found == mRows.end() ? nullptr : &found->second;
}

const C_FLib__WSTI::C_FLib__WSTIData* C_FLib__WSTI::FindEntry(int32_t key, int32_t row) const
{
    const C_FLib__WSTIRow* styles = GetRow(row);
    if (!styles)
        return nullptr;
    const C_FLib__WSTIData* entry = styles->FindEntry(key);
    return entry ? entry : styles->FindEntry(kWholeRow);
}

bool C_FLib__WSTI::Read(C_Buffer& reader, int32_t protocol)
{
    constexpr int32_t kAll = -2;
    mDroppedRows.clear();
    // Either a count of row ids or -2 for all rows. With -2 the loop below does not run, since 0 <
    // -2 is false.
    const int32_t dropped = reader.ReadInt32Or(0);
    mbReset = dropped == kAll;
    if (mbReset)
        mRows.clear();
    int32_t row;
    for (int32_t i = 0; i < dropped && reader.ReadInt32(row); ++i) {
        // Noted even if the row had no styles. As this happens before new rows are read, an id
        // that is dropped and sent again in one record starts with fresh entries.
        mDroppedRows.insert(row);
        mRows.erase(row);
    }
    bool hasRows = false;
    // Servers end the list with -1 or with -2.
    while (reader.ReadInt32(row) && row >= 0) {
        // Creates the row if it is unknown; otherwise the record changes only the values it
        // brings.
        mRows[row].Read(reader, protocol);
        hasRows = true;
    }
    if (protocol < since::kRowFlags)
        return mbReset || hasRows || !mDroppedRows.empty();
    mRowFlags.ReadNested(reader);
    return true;
}

} // namespace client
