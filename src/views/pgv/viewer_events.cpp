// The events that the graph viewer sends to the server, and the recorded steps that a test repeats.
#include "views/pgv/viewer.h"

#include "views/pgv/node_panel.h"

#include "base/process/input_state.h"
#include "base/text/number_texts.h"
#include "comm/commands.h"
#include "forms/shortcuts.h"

#include <algorithm>
#include <sstream>

namespace client {

namespace {

enum ViewerEvent : int32_t { kMovedOrResized = 324, kNodeUnderMouse = 556 };

// Reads a recorded point such as "10*20*0".
std::optional<C_Point3D> ParsePoint(const C_StringU& text)
{
    std::istringstream numbers(text.ToStringA().GetText());
    std::string part;
    C_Point3D point;
    int axis = 0;
    for (; std::getline(numbers, part, '*'); ++axis) {
        if (axis < 3)
            point[axis] = ParseDoubleA(part.c_str());
    }
    return axis == 3 ? std::optional(point) : std::nullopt;
}

C_StringU GetParameter(const S_ShortcutEntry& entry, int32_t index)
{
    return index < entry.parameters.GetCount() ? entry.parameters[index] : C_StringU();
}

} // namespace

void C_Feme_PGV::SendSelectPoint(const C_Point3D& point)
{
    C_Buffer* event = Reports(kReportsSelect) ? BeginEvent(COM_SelectTrigger) : nullptr;
    if (!event)
        return;
    if (GetProtocol() >= since::kInputStates)
        event->WriteInt32(GetInputState());
    const C_Point3D place = UnscaleVector(point, mView.GetScale());
    WritePoint(*event, place);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTripleEvent(*event, *this, {place.x, place.y, place.z});
}

void C_Feme_PGV::SendEnterLeave(const Node* node)
{
    const int32_t id = node ? node->GetId() : -1;
    if (id == mLastHoverNode || GetProtocol() < since::kNodesUnderMouse)
        return;
    if (C_Buffer* event = BeginEvent(kNodeUnderMouse)) {
        event->WriteInt32(id);
        mLastHoverNode = id;
    }
}

void C_Feme_PGV::WriteNodesAt(C_Buffer& buffer, const POINT& point) const
{
    const auto hits = mView.HitTest(point, C_Fe__PGVView::HitOrder::SelectedFirst);
    buffer.WriteInt32(static_cast<int32_t>(hits.size()));
    for (const Node* node : hits)
        buffer.WriteInt32(node->GetId());
}

void C_Feme_PGV::WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place&)
{
    const POINT place = ToCanvas(point);
    WritePoint(buffer, mView.GetCanvas().ToSpace(place)); // in pixels, whereas mouse events use units
    if (GetProtocol() >= since::kDroppedNodes)
        WriteNodesAt(buffer, place);
}

void C_Feme_PGV::SendPosSize(Node& node, const C_Point3D* position, const C_Point3D* size)
{
    constexpr int8_t kPosition = 4, kSize = 8;
    if (position)
        node.MoveTo(*position);
    if (size)
        node.SetSize(*size);
    C_Buffer* event = position || size ? BeginEvent(kMovedOrResized) : nullptr;
    if (!event)
        return;
    event->WriteInt32(node.GetId());
    event->WriteInt16(GetNodeModifiers());
    event->WriteInt8((position ? kPosition : 0) | (size ? kSize : 0));
    const C_Point3D newPosition = UnscaleVector(node.GetRelativePosition(), mView.GetScale());
    const C_Point3D newSize = UnscaleVector(node.GetSize(), mView.GetScale());
    if (position)
        WritePoint(*event, newPosition);
    if (size)
        WritePoint(*event, newSize);
    mUnsentPlaces.try_emplace(node.GetId(), *this).first->second.Note();
    if (C_EventRecorder* recorder = GetController()->GetRecorder()) {
        const C_EventRecorder::S_Triple place{newPosition.x, newPosition.y, newPosition.z};
        const C_EventRecorder::S_Triple extent{newSize.x, newSize.y, newSize.z};
        recorder->RecordTriplePairEvent(*event, *this, node.GetId(), position ? &place : nullptr,
                                        size ? &extent : nullptr);
    }
}

bool C_Feme_PGV::HasFocusIn(int32_t nodeId) const
{
    const C_Client__Element* const panel = FindPanel(nodeId);
    const C_Client__Element* element = panel ? GetForm()->GetFocusElement() : nullptr;
    while (element && element != panel)
        element = element->GetParentElement();
    return element;
}

bool C_Feme_PGV::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const bool isRightClick = entry.inputState & kRightButtonDown; // a right click leaves the focus where it is
    switch (entry.action) {
    case ShortcutAction::DoubleClick:
        TakeFocusForAction(*this);
        OnLButtonDblClk(0, {entry.GetNumber(0), entry.GetNumber(1)});
        return true;
    case ShortcutAction::ChooseInGraph: {
        const std::string nodes = GetParameter(entry, 0).ToStringA().GetText();
        C_Fe__PGVView::Nodes chosen;
        int32_t focusNode = -1;
        std::istringstream ids(nodes);
        for (std::string id; std::getline(ids, id, '*');) {
            chosen.push_back(FindNode(ParseInt(id)));
            if (id.find('P') != std::string::npos)
                focusNode = ParseInt(id);
        }
        if (std::ranges::count(chosen, nullptr)) {
            entry.ReportMissingRow();
            return true;
        }
        // The recorded press may already have set the focus in the panel of the node.
        if (!isRightClick && !HasFocusIn(ParseInt(nodes)))
            TakeFocusForAction(*this);
        mSelection.Replace(chosen, focusNode);
        mSelection.Tell();
        return true;
    }
    case ShortcutAction::ClickInGraph:
        if (!isRightClick)
            TakeFocusForAction(*this);
        if (const auto point = ParsePoint(GetParameter(entry, 0)))
            SendSelectPoint(ScaleVector(*point, mView.GetScale()));
        return true;
    case ShortcutAction::MoveInGraph: {
        if (!HasFocusIn(entry.GetNumber(0)))
            TakeFocusForAction(*this);
        Node* node = FindNode(entry.GetNumber(0));
        auto position = ParsePoint(GetParameter(entry, 1));
        auto size = ParsePoint(GetParameter(entry, 2));
        for (auto* point : {&position, &size}) {
            if (*point)
                **point = ScaleVector(**point, mView.GetScale());
        }
        if (position && node && node->GetParent())
            *position = AddVector(*position, node->GetParent()->GetPosition());
        if (node)
            SendPosSize(*node, position ? &*position : nullptr, size ? &*size : nullptr);
        else
            entry.ReportMissingRow();
        UpdateLayout();
        return true;
    }
    default: return false;
    }
}

} // namespace client
