// Elements of the form that stand in a table: in its cells, where the styles of a cell name them, and over the captions
// of columns, whose children they are.
#include "table_elements/table.h"

#include "table/inspection.h"
#include "table_elements/column_element.h"

#include <algorithm>
#include <utility>

namespace client {

// Finds an element that can stand in a cell. Columns cannot, because they have no window, nor can what is over their
// captions: both places would fetch it again and again.
static C_Client__Element* FindHosted(const C_Feme_Tabelle& table, int32_t id)
{
    C_Client__Element* element = table.GetController()->FindElement(id);
    if (!element || element == &table || element->Is(kColumn))
        return nullptr;
    return element->GetParentElement() && element->GetParentElement()->Is(kColumn) ? nullptr : element;
}

// Returns the height that an element needs in a column of this width.
static int32_t MeasureHeight(C_Client__Element& element, int32_t width, bool fitsColumn = false)
{
    C_Client__PanelBase* panel = element.AsPanel();
    if (panel && fitsColumn && panel->RecalcGeometryForWidth(width))
        return panel->GetLayout().Size(kVertical);
    int32_t contentWidth = width, height = 0;
    if (element.HasContentEdge() && element.CanMeasureContent() &&
        element.MeasureContentSize(false, true, width, -1, contentWidth, height))
        return height;
    return element.GetServerRect()[kBottom];
}

// --- In cells -------------------------------------------------------------------------------------------------------

C_Client__Element* C_Feme_Tabelle::GetCellElement(int32_t columnId, int32_t row, const C_StringA& rowTexts)
{
    int32_t gridColumn = -1, place = -1;
    if (row < 0) {
        GetCurrentCell(gridColumn, place);
    } else {
        for (const C_TableColumnElement* column : mColumnElements) {
            if (column->GetId() == columnId)
                gridColumn = column->GetGridIndex();
        }
        place = RowToDisplay(row);
        if (!rowTexts.IsEmpty())
            place = FindRowByValues(*this, rowTexts, -1, {}, nullptr, place);
    }
    const C_Gui_TabField* cell = GetField(gridColumn, place);
    return cell ? GetController()->FindElement(cell->GetStateElementId()) : nullptr;
}

// Embedded elements are children of the table. They stay hidden until a cell is painted that has them.
void C_Feme_Tabelle::HideElementsWithoutCell()
{
    for (C_Client__Element* child : GetChildren()) {
        if (child->GetContainerKind() == ContainerKind::Column)
            continue;
        if (!mShownInCells.contains(child->GetId()))
            child->SetShownInHoverState(false);
        // The next paint puts it into its cell: rows may have moved while it was hidden.
        if (!child->IsVisible())
            mHiddenInCells.insert(child->GetId());
        else if (mHiddenInCells.erase(child->GetId()) > 0)
            C_Gui_Table::Invalidate();
    }
}

// A cell can have one element while its row is selected, and another one for all other times.
void C_Feme_Tabelle::OnHeaderCommand(const C_Gui_TabField& cell, int32_t idToShow, int32_t idToHide)
{
    if (C_Client__Element* hidden = FindHosted(*this, idToHide)) {
        hidden->SetShownInHoverState(false);
        mShownInCells.erase(idToHide);
    }
    if (C_Client__Element* shown = GetController()->FindElement(idToShow)) {
        mShownInCells.try_emplace(idToShow, false);
        shown->SetShownInHoverState(true);
        UpdateShownElement(cell);
    }
}

// The fields of an embedded element are read-only while its cell is. Since the element covers its cell, it is updated
// here and not by painting.
void C_Feme_Tabelle::UpdateShownElement(const C_Gui_TabField& cell)
{
    const auto shown = mShownInCells.find(cell.GetStateElementId());
    const bool isReadOnly = cell.Has(C_Gui_TabField::kReadOnly);
    if (shown == mShownInCells.end() || std::exchange(shown->second, isReadOnly) == isReadOnly)
        return;
    if (C_Client__StylesEx* element = GetController()->FindElement(shown->first))
        element->ApplyStyles(0);
}

bool C_Feme_Tabelle::IsHostCellReadOnly(int32_t elementId) const
{
    const auto shown = mShownInCells.find(elementId);
    return shown != mShownInCells.end() && shown->second;
}

void C_Feme_Tabelle::RemeasureHostCell(int32_t elementId)
{
    mChangedInCells.insert(elementId);
    for (const auto& [styleRow, styles] : mStyles.GetStyleRows()) {
        for (const auto& [column, style] : styles.entries) {
            if (style.elementIds[0] == elementId || style.elementIds[1] == elementId)
                MeasureRowAlone(FindStyledPlace(styleRow));
        }
    }
}

HWND C_Feme_Tabelle::GetCellWindow(int32_t elementId) const
{
    const C_Client__Element* element = FindHosted(*this, elementId);
    return element && element->IsVisible() ? element->GetHwnd() : 0;
}

// Despite its name, this returns the height for a width.
int32_t C_Feme_Tabelle::MeasureCellWidth(int32_t elementId, int32_t width, int32_t gridColumn)
{
    C_Client__Element* element = FindHosted(*this, elementId);
    if (!element)
        return -1;
    const C_TableColumnElement* column = GetColumnElement(gridColumn);
    return MeasureHeight(*element, width,
                         column && column->C_Client__Element::GetStyle(false) & C_TableColumnElement::kFitsElements);
}

int32_t C_Feme_Tabelle::MeasureEmbeddedElement(int32_t elementId, int32_t)
{
    const C_Client__Element* element = FindHosted(*this, elementId);
    return element ? element->GetServerRect()[kRight] : -1;
}

bool C_Feme_Tabelle::PlaceCellWindow(int32_t elementId, int32_t width, int32_t, int32_t height)
{
    C_Client__Element* element = FindHosted(*this, elementId);
    C_Client__PanelBase* panel = element ? element->AsPanel() : nullptr;
    if (!panel)
        return true;
    panel->GetLayout().SetRect({0, 0, width, height});
    panel->GetLayout().isFrozen = true;
    panel->RecalcFormGeometry();
    return true;
}

// A panel whose content has changed is laid out again even if its cell keeps its size.
void C_Feme_Tabelle::LayoutChangedPanels()
{
    for (const int32_t id : std::exchange(mChangedInCells, {})) {
        C_Client__Element* element = mShownInCells.contains(id) ? FindHosted(*this, id) : nullptr;
        if (C_Client__PanelBase* panel = element ? element->AsPanel() : nullptr)
            panel->RecalcFormGeometry();
    }
}

// A click beside the fields of an embedded panel counts as one into its cell, so the table gets the focus.
void C_Feme_Tabelle::ActivateHostCell(C_Client__Element& child)
{
    if (mShownInCells.contains(child.GetId()) && FocusEmbeddedElementCell(child.GetId()) && !HasFocusInside())
        CWnd::SetFocus();
}

bool C_Feme_Tabelle::HasFocusInside() const
{
    const HWND focus = platform::GetFocus();
    return platform::IsChild(m_hWnd, focus) && std::ranges::any_of(mShownInCells, [&](const auto& shown) {
               const C_Client__Element* element = GetController()->FindElement(shown.first);
               const HWND window = element ? element->GetHwnd() : 0;
               return window && (window == focus || platform::IsChild(window, focus));
           });
}

// --- Over the captions ----------------------------------------------------------------------------------------------

void C_Feme_Tabelle::LayoutColumnPanels()
{
    constexpr int32_t kFixed = 2;
    const auto getPanel = [](const C_TableColumnElement* column) {
        return column->GetChildren().IsEmpty() ? nullptr : column->GetChildren()[0];
    };
    int32_t band = 0;
    bool hasPanels = false;
    for (const C_TableColumnElement* column : mColumnElements) {
        C_Client__Element* panel = getPanel(column);
        hasPanels |= panel != nullptr;
        if (panel && panel->IsVisible() && column->GetGridColumn())
            band = std::max(band, MeasureHeight(*panel, column->GetGridColumn()->GetEntry().GetWidth()));
    }
    if (!hasPanels)
        return SetTopBand(0);
    options.headerTracking = kFixed;
    SetTopBand(band);
    for (const C_TableColumnElement* column : mColumnElements) {
        C_Client__Element* panel = getPanel(column);
        if (!panel || !column->GetGridColumn())
            continue;
        const C_Gui_TabHeaderInfo& entry = column->GetGridColumn()->GetEntry();
        const bool isInSight = entry.paintedX && !entry.isHidden;
        if (isInSight) {
            const int32_t height = MeasureHeight(*panel, entry.GetWidth());
            const S_Rect4 place{*entry.paintedX, band - height, *entry.paintedX + entry.GetWidth(), band};
            if (panel->GetWindowRect() != place) {
                panel->SetWindowRect(place, true, true);
                if (C_Client__PanelBase* container = panel->AsPanel())
                    container->RecalcFormGeometry();
            }
        }
        panel->SetShownInHoverState(isInSight);
    }
}

void C_Feme_Tabelle::OnPainted(bool layoutChanged)
{
    if (layoutChanged || GetTopBand() > 0)
        LayoutColumnPanels();
    LayoutChangedPanels();
}

C_Client__Element* C_Feme_Tabelle::ElementFromPoint(const POINT& point)
{
    if (!C_Client__Element::ElementFromPoint(point))
        return nullptr;
    for (C_Client__Element* child : GetChildren()) {
        // A column has no window, but the panel over its caption has one.
        const C_Client__PanelBase* column =
            child->GetContainerKind() == ContainerKind::Column ? child->AsPanel() : nullptr;
        if (column)
            child = column->GetChildren().IsEmpty() ? nullptr : column->GetChildren()[0];
        if (C_Client__Element* hit = child ? child->ElementFromPoint(point) : nullptr)
            return hit;
    }
    return this;
}

} // namespace client
