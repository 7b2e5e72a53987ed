/*
 * Converts a rectangle chosen by the user into the four values that bring the element there under
 * its current edge modes. The borders in the layout and the last values from the server are the
 * starting point, and nothing is changed here.
 */
#include "forms/windows/user_resize.h"

#include "forms/panel_base.h"

namespace client {

S_Rect4 GetGeometryValues(const C_Client__Element& element, const S_Rect4& rect)
{
    constexpr int32_t kPercentalUnit = 100000;
    const S_ElementLayout& layout = element.GetLayout();
    const C_Client__Element* parent = element.GetParentElement();
    const int32_t wanted[] = {rect.left, rect.top, rect.right, rect.bottom};
    int32_t values[4];
    for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
        const Axis axis = AxisOf(edge);
        const Edge nearEdge = NearEdge(axis);
        const int32_t shift = wanted[edge] - layout.border[edge];
        const int32_t nearShift = wanted[nearEdge] - layout.border[nearEdge];
        const int32_t farShift = wanted[FarEdge(axis)] - layout.border[FarEdge(axis)];
        // When both edges of an axis shift equally, an edge anchored to the element itself keeps
        // its distance, so its value stays. Otherwise the shift is added to it.
        const bool isMove = nearShift == farShift; // or nothing, which changes no value
        const int32_t fromServer = element.GetServerRect()[edge];
        const int32_t targetId = element.GetAnchoring() ? element.GetAnchoring()->GetTargetId(edge) : 0;
        switch (element.GetEdgeMode(edge)) {
        case kModeTopLeft:
        case kModeBottomRight:
        // Near edges are positions and far edges are sizes: left 10 and right 110 give 10 and 100.
        case kModeProportional: values[edge] = IsNear(edge) ? wanted[edge] : wanted[edge] - wanted[nearEdge]; break;
        case kModeTargetBottomRight:
            values[edge] = isMove && targetId == element.GetId() ? fromServer : fromServer + shift;
            if (parent && targetId == parent->GetId())
                values[edge] = -values[edge];
            break;
        case kModeTargetTopLeft:
            values[edge] = isMove && targetId == element.GetId() ? fromServer : fromServer + shift;
            break;
        case kModePercental: {
            const int32_t room = parent ? parent->GetLayout().Size(axis) : 0;
            // The product leaves 32 bits from a position of 21475 on. With a room of 600, 150
            // becomes 25000; without room the old value stays, which also avoids dividing by zero.
            values[edge] = room ? static_cast<int32_t>(int64_t{wanted[edge]} * kPercentalUnit / room) : fromServer;
            break;
        }
        case kModeFix:
        case kModeContent:
        case kModeContextRelated: values[edge] = fromServer; break;
        default: values[edge] = 0;
        }
    }
    return {values[kLeft], values[kTop], values[kRight], values[kBottom]};
}

} // namespace client
