/*
 * Keeps the value, flags and looks of single cells and tells the table what a change calls for:
 * painting the cell, measuring its row alone, or making its text again. For cells of other kinds
 * than Text, the shown text is a cache: GetText has the stamp of the column fill it, and
 * DiscardText empties it and reports the change. In a text cell the same member is the value
 * itself, so it must survive DiscardText. Styles and embedded elements lie in a record that is
 * created by the first setter that needs it.
 */
#include "table/cells.h"

#include "table/display_texts.h"
#include "table/grid.h"

#include "base/values/date.h"
#include "gui/date_edit.h"
#include "gui/number_text.h"

#include <cmath>

namespace client {

// Reads four words, in the order top, left, right, bottom.
void S_TabCellStyle::SetBorders(const int32_t* words)
{
    if (!words) {
        borders.reset();
        return;
    }
    if (!borders)
        borders = std::make_unique<Borders>();
    for (S_Border& border : *borders) {
        const auto word = static_cast<uint32_t>(*words++);
        // 0x02FF0000 gives width 2 and colour 0xFF0000. 0xFD03000F is a system colour: width 3
        // comes from bits 16 to 19, and clearing that byte leaves 0xFD00000F.
        const bool isSystem = word >> 24 == 0xFD;
        border.width = static_cast<int32_t>(isSystem ? word >> 16 & 0xF : word >> 24);
        border.colour = isSystem ? word & 0xFF00FFFF : word & 0xFFFFFF;
    }
}

C_Gui_TabField::~C_Gui_TabField()
{
    // The window is only hidden, not destroyed; the cell holds no more than its handle.
    if (mExtras && mExtras->elementWindow)
        ShowWindow(mExtras->elementWindow, SW_HIDE);
    mTable.ForgetCell(*this);
}

C_Gui_TabStamp* C_Gui_TabField::GetStamp() const
{
    C_Gui_TabColumn* column = mTable.GetColumn(mColumn);
    return column ? &column->GetStamp() : nullptr;
}

void C_Gui_TabField::SetFlag(Flag flag, bool on)
{
    constexpr int32_t kSeen = kReadOnly | kSunken | kFramed | kDisabled | kContentHidden;
    // kFixedRow goes on even when it is unchanged, so the row is measured again at each call.
    if (Has(flag) == on && flag != kFixedRow)
        return;
    mFlags = static_cast<uint16_t>(on ? mFlags | flag : mFlags & ~flag);
    if (flag == kFixedRow)
        MeasureRowAlone();
    else if (flag & kSeen)
        mTable.InvalidateCell(mColumn, mRow);
}

void C_Gui_TabField::MeasureRowAlone()
{
    mTable.GetRowHeights().MeasureRowAlone(mRow);
}

// --- Text -----------------------------------------------------------------------------------------------------------

const C_StringU& C_Gui_TabField::GetText()
{
    // Without a column there is no stamp: the text stays empty and unmarked, and the next call
    // tries again.
    if (!mbTextMade && mKind != Kind::Text) {
        if (C_Gui_TabStamp* stamp = GetStamp())
            StoreText(stamp->GetStampForField(this).MakeText(*this));
    }
    return mText;
}

bool C_Gui_TabField::IsSecret() const
{
    return mKind == Kind::Text && GetFormatRef() != 0 && mTable.MakeDateFormat(GetFormatRef(), GetFormatId()) == u"*";
}

C_StringU C_Gui_TabField::GetSeenText()
{
    const C_StringU& text = GetText();
    return IsSecret() ? C_StringU(std::u16string(static_cast<size_t>(text.GetLength()), u'*')) : text;
}

void C_Gui_TabField::StoreText(const C_StringU& text)
{
    mText = text;
    mbTextMade = true;
}

void C_Gui_TabField::SetText(const C_StringU& text, bool required, bool convert)
{
    SetFlag(kRequired, required);
    if (mbTextMade && mText == text)
        return;
    // Must come before StoreText, because for numbers and dates it would clear the text just
    // stored.
    DiscardText();
    StoreText(convert ? MakeDisplayText(text) : text);
}

void C_Gui_TabField::DiscardText()
{
    // The table is told even when there was no made text to drop.
    if (mKind != Kind::Text && mbTextMade) {
        mText.Clear();
        mbTextMade = false;
    }
    mTable.CellChanged(*this);
}

const C_StringU& C_Gui_TabFieldMask::GetRawText() const
{
    return const_cast<C_Gui_TabFieldMask*>(this)->GetText();
}

void C_Gui_TabFieldMask::SetText(const C_StringU& text, bool required, bool convert)
{
    SetFlag(kRequired, required);
    if (GetRawText() == text)
        return;
    // The other way round than in the base class: DiscardText leaves the text of this kind alone,
    // and the table hears of the change when the new text is already in place.
    StoreText(convert ? MakeDisplayText(text) : text);
    DiscardText();
}

// --- Values ---------------------------------------------------------------------------------------------------------

void C_Gui_TabFieldValue::SetValue(double value)
{
    // Two NaNs count as equal here, so emptying an empty cell causes no work; a plain comparison
    // would see a change each time.
    if (EqualDoubleOrBothNaN(value, mValue))
        return;
    mValue = value;
    DiscardText();
}

void C_Gui_TabFieldNum::SetText(const C_StringU& text, bool required, bool convert)
{
    if (text.IsEmpty()) {
        if (Has(kExplicitText)) {
            SetFlag(kExplicitText, false);
            DiscardText(); // the number shows again
        }
        return;
    }
    C_Gui_TabField::SetText(text, required, convert);
    // Set even if the base class returned early because the text equals the one shown. From then
    // on InvalidateText leaves the text alone, so a change of format does not bring the number
    // back.
    SetFlag(kExplicitText, true);
}

void C_Gui_TabFieldNum::InvalidateText()
{
    if (!Has(kExplicitText))
        DiscardText();
}

C_Gui_TabFieldDatum::C_Gui_TabFieldDatum(C_Gui_Table& table)
    : C_Gui_TabFieldValue(table, Kind::Date, kNoNumber)
{
}

double C_Gui_TabFieldDatum::GetSortKey() const
{
    // An empty date is passed on as NaN before the conversion; the others are turned from the
    // packed form into days.
    return std::isnan(GetValue()) ? GetValue() : C_DateTime::FromDouble(GetValue()).ToDouble(true);
}

// --- Looks ----------------------------------------------------------------------------------------------------------

C_Gui_TabField::S_Extras& C_Gui_TabField::EnsureExtras()
{
    if (!mExtras)
        mExtras = std::make_unique<S_Extras>();
    return *mExtras;
}

S_TabCellStyle& C_Gui_TabField::EnsureStyle()
{
    S_Extras& extras = EnsureExtras();
    extras.hasStyle = true;
    return extras.style;
}

bool C_Gui_TabField::SetFontId(uint16_t id)
{
    // Taking away a font that was never set must not create a style record; the other setters have
    // the same guard for their own unset values.
    if (id == kNoTableFont && !GetStyle())
        return false;
    uint16_t& fontId = EnsureStyle().fontId;
    if (fontId != id) {
        fontId = id;
        MeasureRowAlone();
    }
    return true;
}

bool C_Gui_TabField::SetFormatId(uint16_t id)
{
    if (id == 0xFFFF && !GetStyle())
        return false;
    // The exchange yields the former id, so the text is made anew only after a real change.
    if (std::exchange(EnsureStyle().formatId, id) != id)
        InvalidateText(); // numbers and dates look different in each country
    return true;
}

bool C_Gui_TabField::SetFormatRef(int32_t reference)
{
    // A cell without a style already counts as having reference 0, so setting 0 there changes
    // nothing and creates no record.
    if ((reference == -1 && !GetStyle()) || GetFormatRef() == reference)
        return false;
    EnsureStyle().formatRef = reference;
    InvalidateText();
    return true;
}

void C_Gui_TabField::SetColours(COLORREF text, COLORREF back)
{
    if (!GetStyle() && text == kDefaultColour && back == kDefaultColour)
        return;
    S_TabCellStyle& style = EnsureStyle();
    if (style.textColour == text && style.backColour == back)
        return;
    style.textColour = text;
    style.backColour = back;
    mTable.InvalidateCell(mColumn, mRow);
}

uint16_t C_Gui_TabField::GetFormatId() const
{
    const S_TabCellStyle* style = GetStyle();
    return style && style->formatId != 0xFFFF ? style->formatId : mTable.GetColumnFormatId(mColumn);
}

bool C_Gui_TabFieldDatum::SetFormatRef(int32_t reference)
{
    const C_StringU pattern = GetTable().GetDatePattern(reference, GetFormatId());
    // False only for patterns that have a time and no date; a pattern with neither counts as a
    // date. It is set before the base class runs, which may report the change to the table.
    mbDatePart = platform::HasDate(pattern.GetView()) || !platform::HasTime(pattern.GetView());
    return C_Gui_TabField::SetFormatRef(reference);
}

int32_t C_Gui_TabField::GetExtraBottomSpace() const
{
    const C_Gui_TabRow* row = mTable.GetRow(mRow);
    return row ? row->GetExtraBottomSpace() : 0;
}

// --- Embedded elements ----------------------------------------------------------------------------------------------

int32_t C_Gui_TabField::GetStateElementId() const
{
    const C_Gui_TabRow* row = mTable.GetRow(mRow);
    // A cell whose row is not in the table counts as expanded.
    return GetEmbeddedElementId(!row || row->Has(C_Gui_TabRow::kExpanded));
}

void C_Gui_TabField::SetElementId(int32_t which, int32_t id)
{
    id = std::max(id, -1);
    // Slot 0 belongs to the expanded row, slot 1 to the collapsed one. Comparing first also keeps
    // an id of -1 from creating the record of a cell that has none.
    if (id == GetEmbeddedElementId(which == 0))
        return;
    EnsureExtras().elementIds[which] = id;
    MeasureRowAlone();
}

} // namespace client
