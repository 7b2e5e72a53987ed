#include "forms/position_report.h"

#include "forms/form.h"
#include "forms/table_queries.h"

namespace client {

S_PCE_PosSize GetElementPosSize(const C_Client__Element& element)
{
    S_PCE_PosSize report(element.GetId());
    const C_Client__Form* form = element.GetForm();
    const C_Client__PanelBase* root = form ? form->GetRootPanel() : nullptr;
    if (!root || !root->GetHwnd())
        return report;

    if (const auto* column = dynamic_cast<const I_ColumnPlace*>(&element)) {
        const auto [left, right] = column->GetColumnRange();
        report.x = left; // in its table
        report.width = right - left;
        report.height = column->GetRowHeight();
        return report;
    }

    RECT place{};
    const HWND window = element.GetHwnd();
    if (window) {
        platform::GetWindowRect(window, &place);
    } else {
        const S_Rect4 rect = element.ToParentCoordinates(element.GetWindowRect());
        place = {rect.left, rect.top, rect.right, rect.bottom};
        MapWindowPoints(element.FindNearestWindow(), 0, &place);
    }
    report.width = place.right - place.left;
    report.height = place.bottom - place.top;

    POINT inPanel{place.left, place.top};
    platform::ScreenToClient(root->GetHwnd(), &inPanel);
    const POINT scroll = root->GetAccessor()->GetPanelScrollPosition();
    report.x = inPanel.x + scroll.x;
    report.y = inPanel.y + scroll.y;
    if (!window)
        return report;
    POINT inWindow{place.left, place.top};
    platform::ScreenToClient(GetAncestor(window, GA_ROOT), &inWindow);
    report.formX = inWindow.x;
    report.formY = inWindow.y;
    return report;
}

void WriteCachedPlace(C_Client__Controller& controller, int32_t elementId, C_Buffer& buffer)
{
    C_Client__Element* element = controller.FindElement(elementId);
    if (!element)
        return;
    const S_PCE_PosSize place = GetElementPosSize(*element);
    place.WritePlace(buffer);
    element->SetReportedPlace(place.Hash());
    controller.RegisterCachedValueHolder(element);
}

} // namespace client
