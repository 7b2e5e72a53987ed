#include "table_elements/hosted_elements.h"

#include "table/inspection.h"
#include "table_elements/column_element.h"
#include "table_elements/table_base.h"

#include <algorithm>
#include <utility>

namespace client {

// Finds an element that can stand in a cell. Columns cannot, because they have no window, nor can what is over their
// captions: both places would fetch it again and again.
C_Client__Element* C_HostedElements::Find(int32_t id) const
{
    C_Client__Element* element = mTable.GetController()->FindElement(id);
    if (!element || element == &mTable || element->Is(kColumn))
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
        element.MeasureContentSize({.vertical = true, .givenWidth = width}, contentWidth, height))
        return height;
    return element.GetServerRect()[kBottom];
}

// --- In cells -------------------------------------------------------------------------------------------------------

// Embedded elements are children of the table. They stay hidden until a cell is painted that has them.
void C_HostedElements::HideElementsWithoutCell()
{
    for (C_Client__Element* child : mTable.GetChildren()) {
        if (child->GetContainerKind() == ContainerKind::Column)
            continue;
        if (!mShown.contains(child->GetId()))
            child->SetShownInHoverState(false);
        // The next paint puts it into its cell: rows may have moved while it was hidden.
        if (!child->IsVisible())
            mHidden.insert(child->GetId());
        else if (mHidden.erase(child->GetId()) > 0)
            mTable.C_Gui_Table::Invalidate();
    }
}

// A cell can have one element while the node of its row is open, and another one while it is closed.
void C_HostedElements::OnHeaderCommand(const C_Gui_TabField& cell, int32_t idToShow, int32_t idToHide)
{
    if (C_Client__Element* hidden = Find(idToHide)) {
        hidden->SetShownInHoverState(false);
        mShown.erase(idToHide);
    }
    if (C_Client__Element* shown = mTable.GetController()->FindElement(idToShow)) {
        mShown.try_emplace(idToShow, false);
        shown->SetShownInHoverState(true);
        UpdateShownElement(cell);
    }
}

// The fields of an embedded element are read-only while its cell is. Since the element covers its cell, it is updated
// here and not by painting.
void C_HostedElements::UpdateShownElement(const C_Gui_TabField& cell)
{
    const auto shown = mShown.find(cell.GetStateElementId());
    const bool isReadOnly = cell.Has(C_Gui_TabField::kReadOnly);
    if (shown == mShown.end() || std::exchange(shown->second, isReadOnly) == isReadOnly)
        return;
    if (C_Client__Element* element = mTable.GetController()->FindElement(shown->first))
        element->ApplyStyles(0);
}

bool C_HostedElements::IsHostCellReadOnly(int32_t elementId) const
{
    const auto shown = mShown.find(elementId);
    return shown != mShown.end() && shown->second;
}

void C_HostedElements::RemeasureHostCell(int32_t elementId)
{
    mChanged.insert(elementId);
    mTable.MeasureRowsWith(elementId);
}

void C_HostedElements::RemeasureRows()
{
    mTable.UpdateLayout();
}

HWND C_HostedElements::GetCellWindow(int32_t elementId) const
{
    const C_Client__Element* element = Find(elementId);
    return element && element->IsVisible() ? element->GetHwnd() : 0;
}

// Despite its name, this returns the height for a width.
int32_t C_HostedElements::MeasureCellWidth(int32_t elementId, int32_t width, int32_t gridColumn) const
{
    C_Client__Element* element = Find(elementId);
    if (!element)
        return -1;
    const C_TableColumnElement* column = mTable.GetColumnElement(gridColumn);
    return MeasureHeight(*element, width,
                         column && column->C_Client__Element::GetStyle(false) & C_TableColumnElement::kFitsElements);
}

int32_t C_HostedElements::MeasureEmbeddedElement(int32_t elementId) const
{
    const C_Client__Element* element = Find(elementId);
    return element ? element->GetServerRect()[kRight] : -1;
}

void C_HostedElements::PlaceCellWindow(int32_t elementId, int32_t width, int32_t height)
{
    C_Client__Element* element = Find(elementId);
    C_Client__PanelBase* panel = element ? element->AsPanel() : nullptr;
    if (!panel)
        return;
    panel->GetLayout().SetRect({0, 0, width, height});
    panel->GetLayout().isFrozen = true;
    panel->RecalcFormGeometry();
}

// A panel whose content has changed is laid out again even if its cell keeps its size.
void C_HostedElements::LayoutChangedPanels()
{
    for (const int32_t id : std::exchange(mChanged, {})) {
        C_Client__Element* element = mShown.contains(id) ? Find(id) : nullptr;
        if (C_Client__PanelBase* panel = element ? element->AsPanel() : nullptr)
            panel->RecalcFormGeometry();
    }
}

// A click beside the fields of an embedded panel counts as one into its cell, so the table gets the focus.
void C_HostedElements::ActivateHostCell(C_Client__Element& element)
{
    if (mShown.contains(element.GetId()) && mTable.FocusEmbeddedElementCell(element.GetId()) && !HasFocus())
        mTable.CWnd::SetFocus();
}

bool C_HostedElements::HasFocus() const
{
    const HWND focus = platform::GetFocus();
    return platform::IsChild(mTable.m_hWnd, focus) && std::ranges::any_of(mShown, [&](const auto& shown) {
               const C_Client__Element* element = mTable.GetController()->FindElement(shown.first);
               const HWND window = element ? element->GetHwnd() : 0;
               return window && (window == focus || platform::IsChild(window, focus));
           });
}

// --- Over the captions ----------------------------------------------------------------------------------------------

// All panels stand on the captions, and the highest one says how much room there is above these.
void C_HostedElements::LayoutColumnPanels()
{
    constexpr int32_t kFixed = 2;
    int32_t band = 0;
    bool hasPanels = false;
    for (const C_TableColumnElement* column : mTable.GetColumnElements()) {
        C_Client__Element* panel = column->GetChildren().GetAt(0);
        hasPanels |= panel != nullptr;
        if (panel && panel->IsVisible() && column->GetGridColumn())
            band = std::max(band, MeasureHeight(*panel, column->GetGridColumn()->GetEntry().GetWidth()));
    }
    if (!hasPanels)
        return mTable.SetTopBand(0);
    mTable.options.headerTracking = kFixed;
    mTable.SetTopBand(band);
    for (const C_TableColumnElement* column : mTable.GetColumnElements()) {
        C_Client__Element* panel = column->GetChildren().GetAt(0);
        if (!panel || !column->GetGridColumn())
            continue;
        const C_Gui_TabHeaderInfo& entry = column->GetGridColumn()->GetEntry();
        const bool isInSight = entry.paintedX && !entry.isHidden;
        if (isInSight) {
            const int32_t height = MeasureHeight(*panel, entry.GetWidth());
            const S_Rect4 place{*entry.paintedX, band - height, *entry.paintedX + entry.GetWidth(), band};
            if (panel->GetWindowRect() != place) {
                panel->SetWindowRect(place, RectFor::FixedLayout);
                if (C_Client__PanelBase* container = panel->AsPanel())
                    container->RecalcFormGeometry();
            }
        }
        panel->SetShownInHoverState(isInSight);
    }
}

void C_HostedElements::OnPainted(bool layoutChanged)
{
    if (layoutChanged || mTable.GetTopBand() > 0)
        LayoutColumnPanels();
    LayoutChangedPanels();
}

} // namespace client
