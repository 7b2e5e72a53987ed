#include "forms/position_report.h"

#include "forms/form.h"

namespace client {

void S_PosSize::Write(C_Buffer& buffer) const
{
    buffer.WriteInt32(elementId);
    buffer.WriteInt32Array(inPanel, 2);
    buffer.WriteInt32Array(inWindow, 2);
    buffer.WriteInt32Array(size, 2);
}

int32_t S_PosSize::Hash() const
{
    const int32_t values[] = {inPanel[0], inPanel[1], inWindow[0], inWindow[1], size[0], size[1]};
    return HashReport(values, static_cast<int32_t>(std::size(values)));
}

int32_t HashReport(const int32_t* values, int32_t count)
{
    uint32_t hash = static_cast<uint32_t>(values[0]) ^ 0x1A5D;
    for (int32_t i = 1; i < count; ++i)
        hash = hash * 397 ^ static_cast<uint32_t>(values[i]);
    return static_cast<int32_t>(hash);
}

S_PosSize GetElementPosSize(const C_Client__Element& element)
{
    S_PosSize report;
    report.elementId = element.GetId();
    const C_Client__Form* form = element.GetForm();
    const C_Client__PanelBase* root = form ? form->GetRootPanel() : nullptr;
    if (!root || !root->GetHwnd())
        return report;

    RECT place{};
    const HWND window = element.GetHwnd();
    if (window) {
        platform::GetWindowRect(window, &place);
    } else {
        const S_Rect4 rect = element.ToParentCoordinates(element.GetWindowRect());
        place = {rect.left, rect.top, rect.right, rect.bottom};
        MapWindowPoints(element.FindNearestWindow(), 0, &place);
    }
    report.size[0] = place.right - place.left;
    report.size[1] = place.bottom - place.top;

    POINT inPanel{place.left, place.top};
    platform::ScreenToClient(root->GetHwnd(), &inPanel);
    const POINT scroll = root->GetAccessor()->GetPanelScrollPosition();
    report.inPanel[0] = inPanel.x + scroll.x;
    report.inPanel[1] = inPanel.y + scroll.y;
    if (!window)
        return report;
    POINT inWindow{place.left, place.top};
    platform::ScreenToClient(GetAncestor(window, GA_ROOT), &inWindow);
    report.inWindow[0] = inWindow.x;
    report.inWindow[1] = inWindow.y;
    return report;
}

} // namespace client
