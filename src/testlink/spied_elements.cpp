/*
 * Draws coloured frames around elements, describes them as text and finds related elements, for a
 * spy window that runs on another thread. That thread holds an S_ElementAddress, and VisitElement
 * carries it to the thread of the element, where the id is looked up again. The other functions
 * take a live element or start from the current controller, so they belong inside such a visit.
 * RecordGeometry differs from the rest in that it makes the form compute its geometry again.
 */
#include "testlink/spied_elements.h"

#include "forms/element_description.h"
#include "forms/form.h"

#include "comm/commands.h"

#include "platform/framework/gdi_objects.h"
#include "platform/system/clock.h"
#include "platform/window/thread_calls.h"

namespace client {

namespace {

constexpr int32_t kFarAway = 10000; // drawn length of reference lines, which have no end

// Gives null without a current controller, which callers treat like an element that no longer
// exists.
C_Client__Element* FindElement(int32_t id)
{
    const C_Client__Controller* controller = C_Client__Controller::GetCurrent();
    return controller ? controller->FindElement(id) : nullptr;
}

// Returns the rectangle on the screen.
CRect GetShownRect(const C_Client__Element& element, HWND window)
{
    const bool isLine = element.GetTypeCode() == COM_CreateReferenceLine; // only the layout knows its place
    CRect rect;
    // With a window of its own, the element fills the client area. Otherwise `window` is the
    // nearest one around it, and both branches end in the client coordinates of `window`.
    if (element.GetHwnd() == window) {
        platform::GetClientRect(window, &rect);
    } else {
        const S_Rect4 place =
            element.ToParentCoordinates(isLine ? element.GetLayout().GetRect() : element.GetWindowRect());
        rect = {place.left, place.top, place.right, place.bottom};
    }
    if (isLine) {
        // With left 50 and top 20, an upright line covers 50 to 51 across and 20 to 10020 down.
        const bool isUpright = element.GetStyle(false) & kVerticalLayout;
        rect.right = rect.left + (isUpright ? 1 : kFarAway);
        rect.bottom = rect.top + (isUpright ? kFarAway : 1);
    }
    // A rectangle lies in memory like two points, so one call converts both corners; window 0
    // stands for the screen.
    platform::MapWindowPoints(window, 0, reinterpret_cast<POINT*>(&rect), 2);
    return rect;
}

} // namespace

S_ElementAddress AddressOf(const C_Client__Element& element)
{
    return {GetCurrentThreadId(), element.GetId()};
}

void VisitElement(const S_ElementAddress& address, std::function<void(C_Client__Element& element)> visit)
{
    // Only the id travels, and it is resolved when the function runs, as the element may vanish in
    // between. The caller does not wait, so `visit` must own what it captures; references to the
    // caller's locals would dangle.
    platform::RunOnThread(
        address.thread,
        [id = address.id, visit = std::move(visit)] {
            if (C_Client__Element* element = FindElement(id))
                visit(*element);
        },
        0);
}

// --- Frames ---------------------------------------------------------------------------------------------------------

void DrawElementFrame(const C_Client__Element& element, COLORREF colour, S_Sides sides)
{
    const C_Client__Form* form = element.GetForm();
    CWnd* frame = form ? form->GetFormWindow() : nullptr;
    const HWND window = element.GetHwnd() ? element.GetHwnd() : element.FindNearestWindow();
    if (!frame || !window)
        return;
    CRect rect = GetShownRect(element, window);
    const CRect frameRect = frame->WindowRect();
    // A window DC has its origin at the corner of the whole window, title bar included, so screen
    // coordinates are shifted by that corner.
    rect.OffsetRect(-frameRect.left, -frameRect.top);
    CWindowDC dc(frame);
    // The right and bottom of a RECT are exclusive. For a rectangle from 10 to 20, the right line
    // therefore covers 19 to 20 and stays inside the frame.
    const std::pair<bool, RECT> lines[] = {
        {sides.left, {rect.left, rect.top, rect.left + 1, rect.bottom}},
        {sides.top, {rect.left, rect.top, rect.right, rect.top + 1}},
        {sides.right, {rect.right - 1, rect.top, rect.right, rect.bottom}},
        {sides.bottom, {rect.left, rect.bottom - 1, rect.right, rect.bottom}},
    };
    for (const auto& [isWanted, line] : lines) {
        if (isWanted)
            dc.FillSolidRect(&line, colour);
    }
}

void FlashElementFrame(const C_Client__Element& element, COLORREF lastColour, S_Sides sides, DWORD interval)
{
    // Three rounds of two colours and the final pause make seven waits, so an interval of 100
    // blocks the calling thread for about 700 milliseconds.
    constexpr int kTimes = 3;
    for (int i = 0; i < kTimes; ++i) {
        for (const COLORREF colour : {kFlashGreen, kFlashRed}) {
            DrawElementFrame(element, colour, sides);
            platform::Sleep(interval);
        }
    }
    platform::Sleep(interval);
    DrawElementFrame(element, lastColour, sides);
}

// --- Descriptions ---------------------------------------------------------------------------------------------------

C_StringA DescribeForSpy(const C_Client__Element& element)
{
    int32_t counter = 0;
    return DumpElement(element, {}, counter);
}

C_StringA DescribeForClipboard(const C_Client__Element& element)
{
    C_StringListA lines;
    lines.SplitLinesA(DescribeForSpy(element));
    const std::string_view first = lines.IsEmpty() ? std::string_view() : lines[0].GetView();
    // A first line of blanks only has no other character to find, so its whole length counts as
    // indentation.
    const size_t indentation = std::min(first.find_first_not_of(' '), first.size());
    for (int32_t i = 0; i < lines.GetCount(); ++i) {
        const std::string_view line = lines[i].GetView();
        // A line indented less than the first one loses only its own blanks, never text. With an
        // indentation of 4, a line with 2 blanks loses 2.
        lines[i] = C_StringA(line.substr(std::min({line.find_first_not_of(' '), indentation, line.size()})));
    }
    C_StringA title;
    title.Format("Element %4d: '%s'", element.GetId(), GetNamePath(element).GetText());
    lines.InsertAt(0, title);
    return lines.JoinA("\n");
}

// --- Elements around another ----------------------------------------------------------------------------------------

C_Client__Element* FindNeighbour(const C_Client__Element& element, int32_t distance)
{
    const C_Client__PanelBase* parent = element.GetParentElement();
    // Without a parent the index is -1, which also keeps the next line from using the null parent.
    // A distance of -1 from the first child gives -1 as well, and so null.
    const int32_t index = parent ? parent->IndexOfChild(&element) + distance : -1;
    return index >= 0 && index < parent->GetChildren().GetCount() ? parent->GetChildren()[index] : nullptr;
}

std::vector<int32_t> FindReferenceLines()
{
    // Panels still to be searched. The last one added is taken first, so the ids do not come in
    // the order of the forms. Entries may be null, for a child that is no panel, and are dropped
    // when taken.
    std::vector<const C_Client__PanelBase*> open;
    if (const C_Client__Controller* controller = C_Client__Controller::GetCurrent()) {
        for (const C_Client__Form* form : controller->GetForms())
            open.push_back(form->GetRootPanel());
    }
    std::vector<int32_t> lines;
    while (!open.empty()) {
        const C_Client__PanelBase* panel = open.back();
        open.pop_back();
        if (!panel)
            continue;
        for (const C_Client__Element* child : panel->GetChildren()) {
            if (child->GetTypeCode() == COM_CreateReferenceLine)
                lines.push_back(child->GetId());
            open.push_back(child->AsPanel());
        }
    }
    return lines;
}

std::vector<S_GeometryStep> RecordGeometry(const C_Client__Element& element)
{
    std::vector<S_CalcPathEntry> borders;
    if (C_Client__PanelBase* root = element.GetForm() ? element.GetForm()->GetRootPanel() : nullptr) {
        // The recording writes into the local vector, so it must be switched off before this
        // function returns. Without a form nothing is computed and the result is empty.
        SetCalcPath(&borders);
        root->RecalcFormGeometry();
        SetCalcPath(nullptr);
    }
    std::vector<S_GeometryStep> steps;
    for (const S_CalcPathEntry& border : borders) {
        const C_Client__Element* named = FindElement(border.elementId);
        // The names are looked up after the computation; a border whose element cannot be found
        // keeps its step with an empty name.
        steps.push_back({border, named ? named->GetNameA() : C_StringA()});
    }
    return steps;
}

} // namespace client
