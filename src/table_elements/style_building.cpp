// Puts styles together by hand, when they do not come from a record. Each change sets marks in the flags of its entry,
// in its row and in the whole.
#include "table_elements/style_data.h"

namespace client {

namespace {

using Entry = C_FLib__WSTI::C_FLib__WSTIData;

using Styles = C_FLib__WSTI;

struct S_Switch
{
    uint32_t value;
    uint32_t marks; // marks that the value is given, and that it has changed
};
// SetBoolean uses its argument as an index into this table, so the order must match the
// enumeration Boolean. The two content switches have different values but share their marks.
constexpr S_Switch kSwitches[] = {
    {Styles::kReadOnly, Styles::kReadOnlyDefined | Styles::kReadOnlyChanged},
    {Styles::kFixedRow, Styles::kFixedRowDefined | Styles::kFixedRowChanged},
    {Styles::kDisabled, Styles::kDisabledDefined | Styles::kDisabledChanged},
    {Styles::kContentHidden, Styles::kContentHiddenDefined | Styles::kContentHiddenChanged},
    {Styles::kWithoutContent, Styles::kContentHiddenDefined | Styles::kContentHiddenChanged},
    {Styles::kSwitch6, 0},
};

// Stores a value and sets its marks only if it differs from the present one. The callers go
// through Touch first, so the row and the whole count as changed even when the value is equal.
template <class Value> void Set(Entry& entry, Value Entry::*member, const Value& value, uint32_t flags)
{
    if (entry.*member == value)
        return;
    entry.*member = value;
    entry.flags |= flags;
}

} // namespace

// --- Rows and entries -----------------------------------------------------------------------------------------------

Entry& C_FLib__WSTI::Touch(int32_t key, int32_t row)
{
    mbChanged = mRows[row].isChanged = true;
    return mRows[row].GetEntry(key);
}

// The number stays in mDroppedRows after the row itself is gone. It is passed by value, because
// ClearEntries takes it from the very row that is erased here.
void C_FLib__WSTI::DropRow(int32_t row)
{
    mDroppedRows.insert(row);
    mRows.erase(row);
}

// Calls `clear` for all entries; it returns whether it has removed something. `dropsEmptyRows`: rows without any
// content left are removed.
template <class Clear> void C_FLib__WSTI::ClearEntries(bool dropsEmptyRows, Clear clear)
{
    // The iterator moves on before the row is handled, since DropRow may erase that row and would
    // leave the loop with an invalid position.
    for (auto next = mRows.begin(); next != mRows.end();) {
        const auto row = next++;
        bool changed = false;
        // The operator |= does not stop at the first success, so `clear` reaches each entry of the
        // row.
        for (auto& [key, entry] : row->second.entries)
            changed |= clear(entry);
        if (!changed)
            continue;
        mbChanged = row->second.isChanged = true;
        // Nothing may use the row after this, as its node no longer exists.
        if (dropsEmptyRows && row->second.IsEmpty())
            DropRow(row->first);
    }
}

// --- A value of one entry -------------------------------------------------------------------------------------------

void C_FLib__WSTI::SetTextColor(int32_t key, int32_t row, int32_t colour)
{
    Set(Touch(key, row), &Entry::textColour, colour, kHasTextColour | kTextColourChanged);
}

void C_FLib__WSTI::SetBackColor(int32_t key, int32_t row, int32_t colour)
{
    Set(Touch(key, row), &Entry::backColour, colour, kHasBackColour | kBackColourChanged);
}

void C_FLib__WSTI::SetFormatId(int32_t key, int32_t row, int16_t id)
{
    // A format also counts as a font, so it sets kHasFont, the mark that a wide text uses as well.
    // ClearFormatIds sets the same pair.
    Set(Touch(key, row), &Entry::formatId, id, kHasFormat | kHasFont | kFormatChanged);
}

void C_FLib__WSTI::SetWideText(int32_t key, int32_t row, const C_StringU& text)
{
    Set(Touch(key, row), &Entry::wideText, text, kHasFont | kWideTextChanged);
}

void C_FLib__WSTI::SetBoolean(Boolean which, int32_t key, int32_t row, bool on)
{
    const auto [value, marks] = kSwitches[static_cast<size_t>(which)];
    uint32_t& flags = Touch(key, row).flags;
    // The marks are set for "off" too, which keeps a switch that was turned off apart from one
    // that was never given. Turning off kReadOnly removes its bit but leaves kReadOnlyDefined and
    // kReadOnlyChanged set.
    flags = (flags & ~value) | marks | (on ? value : 0);
}

void C_FLib__WSTI::SetRowValue(int32_t row, int32_t value)
{
    mRows[row].fixedHeight = value;
    mbChanged = mRows[row].isChanged = true;
}

void C_FLib__WSTI::SetText(int32_t key, int32_t row, const C_MultiString& text, bool flag)
{
    C_MultiString former;
    bool formerFlag;
    // Only an entry that exists can end the call here. An empty text for a missing entry is
    // therefore still stored and marked as given.
    if (GetEntryText(key, row, former, formerFlag) && former.GetU() == text.GetU())
        return;
    Entry& entry = Touch(key, row);
    entry.text = text;
    entry.flags = (entry.flags & ~kTextFlag) | kHasText | kTextChanged | (flag ? kTextFlag : 0u);
}

void C_FLib__WSTI::SetBorder(int32_t key, int32_t row, size_t side, uint32_t colour, uint32_t width)
{
    constexpr uint32_t kSystemColour = 0xFD;
    Entry& entry = Touch(key, row);
    if (side >= Borders().size())
        return;
    // Most of an entry's values lie in it directly, but the borders have an allocation of their
    // own, made when the first side is set.
    if (!entry.borders)
        entry.borders = std::make_unique<Borders>(Borders{});
    // The width takes four bits beside the colour. Normally these are bits 24 to 27: colour
    // 0x0000FF with width 2 becomes 0x020000FF. If the top byte is 0xFD it must survive, so the
    // width moves down to bit 16: 0xFD000012 becomes 0xFD020012.
    const uint32_t place = colour >> 24 == kSystemColour ? 16 : 24;
    const auto word = static_cast<int32_t>(colour | (width & 0xF) << place);
    if (std::exchange((*entry.borders)[side], word) != word)
        entry.flags |= kHasBorders | kBordersChanged;
}

void C_FLib__WSTI::SetElementIds(int32_t key, int32_t row, int32_t ofOpen, int32_t ofClosed)
{
    Entry& entry = Touch(key, row);
    // Compared before the ids are overwritten below. One differing id is enough for the mark.
    if (entry.elementIds[0] != ofOpen || entry.elementIds[1] != ofClosed)
        entry.flags |= kHasElements;
    entry.elementIds[0] = ofOpen;
    entry.elementIds[1] = ofClosed;
}

void C_FLib__WSTI::SetTreeNodeImages(int32_t key, int32_t row, const S_TreeNodeImages& images)
{
    Entry& entry = Touch(key, row);
    // This points into the object that the entry owns, so the comparison must be over before the
    // last line replaces and frees it.
    const S_TreeNodeImages* former = entry.nodeImages.get();
    if (!former || former->frameColour != images.frameColour || former->frameWidth != images.frameWidth ||
        former->background != images.background)
        entry.flags |= kHasNodeImages | kNodeImagesChanged;
    entry.nodeImages = std::make_unique<S_TreeNodeImages>(images);
}

// Returns whether there is an entry, not whether it has a text. Without an entry, `flag` becomes
// false and `text` keeps what the caller had in it.
bool C_FLib__WSTI::GetEntryText(int32_t key, int32_t row, C_MultiString& text, bool& flag) const
{
    const Entry* entry = FindEntry(key, row);
    flag = entry && entry->Has(kTextFlag);
    if (entry)
        text = entry->text;
    return entry;
}

// --- The same value for all entries ---------------------------------------------------------------------------------

namespace {

// Removes the value, and marks it as given, so that a peer would learn of the removal.
template <class Value, class Empty>
auto Clearing(Value Entry::*member, Empty empty, uint32_t changeMark, uint32_t present)
{
    // Captures by copy, because the function object outlives the parameters. It returns false for
    // a value that is already empty, so ClearEntries leaves rows unmarked in which nothing was
    // removed.
    return [=](Entry& entry) {
        if (entry.*member == Value(empty))
            return false;
        entry.*member = Value(empty);
        entry.flags = (entry.flags & ~changeMark) | present;
        return true;
    };
}

// Follows the same contract as the functions from Clearing, but the text flag has to go together
// with the text.
bool ClearText(Entry& entry)
{
    if (entry.text.GetU().IsEmpty())
        return false;
    entry.text = {};
    entry.flags = (entry.flags & ~(Styles::kTextChanged | Styles::kTextFlag)) | Styles::kHasText;
    return true;
}

} // namespace

void C_FLib__WSTI::ClearTextColors()
{
    ClearEntries(true, Clearing(&Entry::textColour, kInherits, kTextColourChanged, kHasTextColour));
}

void C_FLib__WSTI::ClearBackColors()
{
    ClearEntries(true, Clearing(&Entry::backColour, kInherits, kBackColourChanged, kHasBackColour));
}

void C_FLib__WSTI::ClearFormatIds()
{
    ClearEntries(true, Clearing(&Entry::formatId, kInherits, kFormatChanged, kHasFormat | kHasFont));
}

void C_FLib__WSTI::ClearWideTexts()
{
    ClearEntries(true, Clearing(&Entry::wideText, u"", kWideTextChanged, kHasFont));
}

void C_FLib__WSTI::ClearTexts()
{
    ClearEntries(true, ClearText);
}

void C_FLib__WSTI::ClearEntryText(int32_t key, int32_t row)
{
    // Touch would create a missing row just to clear it, and the row would then count as changed.
    if (!GetRow(row))
        return;
    ClearText(Touch(key, row));
    if (mRows[row].IsEmpty())
        DropRow(row);
}

void C_FLib__WSTI::ClearBorders()
{
    // With false, rows that have become empty stay in mRows, unlike after clearing texts or
    // colours.
    ClearEntries(false, [](Entry& entry) {
        // The exchange empties the pointer and frees the borders at the end of the condition. A
        // null result means that there were none.
        if (!std::exchange(entry.borders, nullptr))
            return false;
        entry.flags = (entry.flags & ~kBordersChanged) | kHasBorders;
        return true;
    });
}

void C_FLib__WSTI::ClearTreeNodeImages()
{
    ClearEntries(false, [](Entry& entry) {
        if (!std::exchange(entry.nodeImages, nullptr))
            return false;
        entry.flags = (entry.flags & ~kNodeImagesChanged) | kHasNodeImages;
        return true;
    });
}

void C_FLib__WSTI::ClearAll()
{
    // The rows go without being listed in mDroppedRows; mbReset stands for all of them.
    mRows.clear();
    mbReset = true;
}

} // namespace client
