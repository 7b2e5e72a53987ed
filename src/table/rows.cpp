/*
 * Keeps what belongs to a whole row and tells C_Gui_TabRowHeights when a change may affect the
 * row's pitch. Unchanged values are noticed first and cause no new measurement. Style, bottom
 * space and decoration sit in an extra block that is made when first needed.
 */
#include "table/rows.h"

#include "table/grid.h"

namespace client {

int32_t C_Gui_TabRow::GetIndex() const
{
    // Works only as long as the table keeps its rows side by side in one array.
    return static_cast<int32_t>(this - mTable->GetRow(0));
}

void C_Gui_TabRow::ChangeShown(Flag flag, bool on)
{
    // A row is shown only with kShown set and kExcluded clear, so changing one flag may leave the
    // result as it was.
    const bool wasShown = IsShown();
    SetFlag(flag, on);
    if (IsShown() != wasShown)
        mTable->GetRowHeights().RowShownChanged(GetIndex());
}

void C_Gui_TabRow::SetShown(bool shown)
{
    ChangeShown(kShown, shown);
}

void C_Gui_TabRow::SetExcluded(bool excluded)
{
    ChangeShown(kExcluded, excluded);
}

void C_Gui_TabRow::SetFixedHeight(int32_t height)
{
    constexpr int32_t kHighest = 0x7FFF; // the rows together have to fit into a number
    height = std::min(height, kHighest);
    if (std::exchange(mFixedHeight, height) != height)
        mTable->GetRowHeights().MeasureRowAlone(GetIndex());
}

int32_t C_Gui_TabRow::GetHeight() const
{
    // A row that is not shown has pitch 0, which would otherwise give a negative height.
    return std::max(mTable->GetPositions().GetPitch(GetIndex()) - mTable->GetLineHeight(), 0);
}

int32_t C_Gui_TabRow::GetDisplayNumber() const
{
    return IsShown() ? mTable->GetPositions().GetDisplayNumber(GetIndex()) : -1;
}

C_Gui_TabRow::S_Extras& C_Gui_TabRow::EnsureExtras()
{
    if (!mExtras)
        mExtras = std::make_unique<S_Extras>();
    return *mExtras;
}

S_TabCellStyle& C_Gui_TabRow::EnsureStyle()
{
    return EnsureExtras().style;
}

void C_Gui_TabRow::SetFontId(uint16_t id)
{
    if ((GetStyle() ? GetStyle()->fontId : kNoTableFont) == id)
        return;
    EnsureStyle().fontId = id;
    mTable->GetRowHeights().MeasureRowAlone(GetIndex());
}

void C_Gui_TabRow::SetExtraBottomSpace(int32_t pixels)
{
    if (pixels == GetExtraBottomSpace())
        return;
    EnsureExtras().extraBottomSpace = pixels;
    mTable->GetRowHeights().MeasureRowAlone(GetIndex());
}

void C_Gui_TabRow::SetDecoration(std::unique_ptr<C_Gui_TabObjBoxAppearance> decoration)
{
    if (decoration || mExtras)
        EnsureExtras().decoration = std::move(decoration);
}

} // namespace client
