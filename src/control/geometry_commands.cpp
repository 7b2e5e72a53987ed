// Answers questions about the positions, sizes and pictures of elements, which only the client knows after layout and
// scrolling.

#include "control/command_tables.h"
#include "control/controller.h"

#include "base/records/client_event_records.h"
#include "comm/commands.h"
#include "diagnostics/command_trace.h"
#include "forms/panel.h"
#include "forms/position_report.h"
#include "forms/table_queries.h"
#include "forms/windows/form_base.h"
#include "graphics/drawing/snapshot.h"
#include "platform/system/clock.h"

#include <algorithm>

namespace client {

namespace {

C_Client__Element* FindElementAskedFor(C_ServerCommand& command)
{
    const int32_t id = command.reader.ReadInt32Or(-1);
    C_Client__Element* element = command.controller.FindElement(id);
    if (element)
        TraceCommand("   Subhandle: %d, HWND: %08x, Name: '%s'", id, element->GetHwnd(), element->GetNameA());
    else
        TraceCommand("   Invalid Subhandle: %d ", id);
    return element;
}

C_Client__Element* FindElementWithWindow(C_ServerCommand& command)
{
    C_Client__Element* element = FindElementAskedFor(command);
    return element && element->GetHwnd() ? element : nullptr;
}

void OnGetSize(C_ServerCommand& command)
{
    RECT rect{0, 0, -1, -1};
    double scales[] = {1, 1}; // factors from a panel's size to the size for which its content was designed
    if (C_Client__Element* element = FindElementWithWindow(command)) {
        platform::GetWindowRect(element->GetHwnd(), &rect);
        if (const auto* column = dynamic_cast<const I_ColumnPlace*>(element)) {
            const auto [left, right] = column->GetColumnRange();
            rect = {left, 0, right, column->GetRowHeight()};
        } else if (C_Client__PanelBase* panel = element->AsPanel())
            std::ranges::copy(panel->GetLayoutData().factor, scales);
        // For a panel without size there is no way back, so both factors stay as the layout has them.
        if (scales[kHorizontal] != 0 && scales[kVertical] != 0)
            std::ranges::transform(scales, scales, [](double scale) { return 1 / scale; });
    }
    C_Buffer answer;
    answer.WriteInt32(rect.right - rect.left);
    answer.WriteInt32(rect.bottom - rect.top);
    for (const double scale : scales)
        answer.WriteDouble(scale);
    command.Answer(answer);
}

void OnGetPosition(C_ServerCommand& command)
{
    POINT place{-1, -1};
    C_Client__Element* element = FindElementWithWindow(command);
    if (const auto* column = dynamic_cast<const I_ColumnPlace*>(element)) {
        place = {column->GetColumnRange().first, 0};
    } else if (element) {
        RECT rect;
        platform::GetWindowRect(element->GetHwnd(), &rect);
        place = {rect.left, rect.top};
        const C_Client__PanelBase* parent = element->GetParentElement();
        platform::ScreenToClient(parent ? parent->FindNearestWindow() : platform::GetParent(element->GetHwnd()),
                                 &place);
        const S_Rect4 origin = element->ToParentCoordinates({}); // its offset, if it is in a container without a window
        const POINT scrolled = parent ? parent->GetAccessor()->GetPanelScrollPosition() : POINT{};
        place = {place.x - origin.left + scrolled.x, place.y - origin.top + scrolled.y};
    }
    C_Buffer answer;
    answer.WriteInt32(place.x);
    answer.WriteInt32(place.y);
    command.Answer(answer);
}

void OnGetPlace(C_ServerCommand& command)
{
    constexpr int32_t kUnknown = INT32_MIN;
    C_Buffer answer;
    if (const C_Client__Element* element = FindElementAskedFor(command))
        WriteCachedPlace(command.controller, element->GetId(), answer);
    else
        S_PCE_PosSize(kUnknown).WritePlace(answer);
    command.Answer(answer);
}

// --- Movement -------------------------------------------------------------------------------------------------------

// Moves an element with its children and paints at once. False when the element does not exist any more.
bool MoveElementTo(C_Client__Controller& controller, int32_t id, const S_ServerRect& place)
{
    C_Client__Element* element = controller.FindElement(id);
    if (!element || !element->GetHwnd())
        return false;
    if (place == element->GetServerRect())
        return true;
    element->SetServerRect(place, ReportPlace::IfChanged);
    element->InvalidateLayout();
    element->GetForm()->SetPendingGeometry();
    platform::RedrawWindow(platform::GetParent(element->GetHwnd()), nullptr, 0,
                           RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN | RDW_UPDATENOW);
    return true;
}

void OnFlyWindow(C_ServerCommand& command)
{
    constexpr int32_t kStays = INT32_MIN;
    constexpr int32_t kLongestFlight = 10000; // in ms; the user can't work meanwhile
    C_Client__Controller& controller = command.controller;
    const int32_t id = command.reader.ReadInt32Or(-1);
    int32_t target[] = {kStays, kStays};
    for (int32_t& value : target)
        command.reader.ReadInt32(value);
    const int32_t duration = std::clamp(command.reader.ReadInt32Or(0), 0, kLongestFlight);
    const C_Client__Element* element = controller.FindElement(id);
    if (!element || !element->GetHwnd() || !element->GetParentElement()) {
        command.Answer(0);
        return;
    }
    const S_ServerRect start = element->GetServerRect();
    element->GetForm()->ResumeRedraw(true, true);
    const uint32_t begin = GetTickCount();
    for (int32_t elapsed = 0;; elapsed = std::min(static_cast<int32_t>(GetTickCount() - begin), duration)) {
        S_ServerRect place = start;
        for (const Edge edge : {kLeft, kTop}) {
            const int64_t way = target[edge] == kStays ? 0 : int64_t{target[edge]} - start[edge];
            place[edge] = KeepInReach(start[edge] + (elapsed >= duration ? way : way * elapsed / duration));
        }
        if (!MoveElementTo(controller, id, place) || elapsed >= duration)
            break;
        Sleep(1);
    }
    command.Answer(1);
}

// --- Pictures -------------------------------------------------------------------------------------------------------

// Marked: the picture is stored in the client's cache, and the server gets its name there. Plain: the server gets the
// pixels.
enum class Encoding { Marked, Plain };

// Writes 0 when there is no such element; else the length of the marker and the marker, or 1 and the pixels.
void WriteSnapshot(C_DeskFrontController& controller, int32_t id, Encoding encoding, C_Buffer& buffer)
{
    constexpr int32_t kNothing = 0, kPixels = 1;
    C_Client__Form* form = controller.FindForm(id);
    const C_Client__Element* element = form ? nullptr : controller.FindElement(id);
    // Earlier changes in the same package must be visible in the picture.
    if (C_Client__Form* shown = element ? element->GetForm() : form) {
        shown->FlushPendingUpdates();
        if (shown->IsLayoutPending())
            shown->SetPendingGeometry();
    }
    HWND window = element ? element->GetHwnd() : 0;
    if (const CWnd* frame = form ? form->GetFormWindow() : nullptr)
        window = frame->m_hWnd;
    if (!window) {
        buffer.WriteInt32(kNothing);
        return;
    }
    C_Gui__Snapshot snapshot(window, C_Gui__Snapshot::Area::Window);
    C_Gui__SnapshotEle::RenderTree(window, snapshot);
    C_BitmapValue bitmap = snapshot.ToBitmapValue();
    C_StringA marker;
    if (encoding == Encoding::Marked && controller.GetGraphicTable().StoreBitmapInCache(bitmap, marker)) {
        buffer.WriteInt32(marker.GetByteLength());
        buffer.WriteBytes(marker.GetDataBytes(), marker.GetByteLength());
        return;
    }
    buffer.WriteInt32(kPixels);
    bitmap.WriteNested(buffer);
}

template <Encoding encoding> void OnSnapshot(C_ServerCommand& command)
{
    C_Buffer answer;
    WriteSnapshot(ControllerOf(command), command.reader.ReadInt32Or(-1), encoding, answer);
    command.Answer(answer);
}

// The pictures are sent with the next package.
void OnElementSnapshots(C_ServerCommand& command)
{
    command.reader.ReadBoolOr(false);
    command.reader.ReadList(4, [&] {
        WriteSnapshot(ControllerOf(command), command.reader.ReadInt32Or(-1), Encoding::Marked,
                      ControllerOf(command).GetSnapshotRecords());
    });
}

using E = S_CommandEntry;
constexpr E kGeometryCommands[] = {
    {COM_OOB_FormSnapshot, E::kRequest, OnSnapshot<Encoding::Marked>},
    {COM_OOB_FormBmpSnapshot, E::kRequest, OnSnapshot<Encoding::Plain>},
    {COM_ElementSnapshot, E::kSide, OnElementSnapshots},
    {COM_OOB_FlyWindow, E::kRequest, OnFlyWindow},
    {COM_OOB_GetAbsolutSize, E::kRequest, OnGetSize},
    {COM_OOB_GetAbsolutPos, E::kRequest, OnGetPosition},
    {COM_OOB_GetPosSizeV14, E::kRequest, OnGetPlace},
};

} // namespace

std::span<const S_CommandEntry> GetGeometryCommands()
{
    return kGeometryCommands;
}

} // namespace client
