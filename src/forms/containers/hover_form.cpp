#include "forms/containers/hover_form.h"

#include "forms/form.h"
#include "forms/layout/changes.h"

#include "base/records/buffer.h"
#include "graphics/drawing/colour_words.h"

#include "platform/system/system_values.h"
#include "platform/window/input.h"

#include <set>
#include <tuple>

namespace client {

namespace {

thread_local int32_t hoverForms = 0;          // how many exist
thread_local std::set<int32_t> expandedForms; // by their ids
thread_local std::set<int32_t> pointedForms;  // those that the mouse has expanded

// What decides about the states: the window under the mouse, the focus and the mouse's place.
thread_local std::tuple<HWND, const C_Client__Element*, POINT> lastTracked{0, nullptr, POINT()};
thread_local std::optional<HWND> pointedWindow; // set in replays: counts as the window under the mouse

C_Feme_SubmaskeHoverSubmaske* AsHoverForm(C_Client__Element* element)
{
    return element && element->GetContainerKind() == ContainerKind::HoverForm
               ? dynamic_cast<C_Feme_SubmaskeHoverSubmaske*>(element)
               : nullptr;
}

} // namespace

C_Feme_SubmaskeHoverSubmaske::C_Feme_SubmaskeHoverSubmaske(C_Buffer& reader, C_Client__Form* form)
    : C_Feme_Panel(reader, form)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
    ++hoverForms;
}

C_Feme_SubmaskeHoverSubmaske::~C_Feme_SubmaskeHoverSubmaske()
{
    --hoverForms;
    expandedForms.erase(GetId());
    pointedForms.erase(GetId());
}

void C_Feme_SubmaskeHoverSubmaske::Complete(C_Buffer& reader)
{
    CreateBareWindow();
    ReadColour(reader, kAllGroups);
    FinishWindow(m_hWnd);
}

void C_Feme_SubmaskeHoverSubmaske::SwapColours()
{
    const COLORREF former = GetBackColor();
    SetBackColor(mHoverColour);
    mHoverColour = former;
}

// A hover form has none of the sizes and scroll bars of other panels. The server's colours are those without the mouse.
uint32_t C_Feme_SubmaskeHoverSubmaske::ApplyServerUpdate(C_Buffer& reader)
{
    if (mbExpanded)
        SwapColours();
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadColour(reader, groups);
    if (mbExpanded)
        SwapColours();
    return groups;
}

void C_Feme_SubmaskeHoverSubmaske::ReadColour(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kHoverColourGroup = 0x10000;
    if (GetProtocol() < since::kHoverColours) {
        mHoverColour = GetParentElement()->GetBackColor();
        SetBackColor(mHoverColour);
    } else if (groups & kHoverColourGroup) {
        reader.ReadUInt32(mHoverColour);
        mHoverColour = ResolveColorWord(mHoverColour, COLOR_WINDOW, true);
    }
}

void C_Feme_SubmaskeHoverSubmaske::OnNcPaint()
{
    Default(); // paints the scroll bars
    PaintFrame(kEditorColours, platform::GetFocus());
}

// --- Its two states -------------------------------------------------------------------------------------------------

void C_Feme_SubmaskeHoverSubmaske::ShowChildrenOfState()
{
    const uint32_t wanted = mbExpanded ? kShownExpanded : kShownCollapsed;
    for (C_Client__Element* child : GetChildren()) {
        const bool wasShown = child->IsShown();
        child->SetShownInHoverState(child->HasExStyle(wanted));
        if (child->IsShown() != wasShown)
            NoteNewContentSize(); // this form may be as large as what it shows
    }
}

void C_Feme_SubmaskeHoverSubmaske::UpdateChildren(bool all)
{
    ShowChildrenOfState();
    C_Feme_Panel::UpdateChildren(all);
}

// What the form shows only in its other state has its place, too, whether the user has seen it or not. But it needs no
// room.
void C_Feme_SubmaskeHoverSubmaske::RelayoutTwice(bool)
{
    RecalcLayout(false, true);
    C_Feme_Panel::RelayoutTwice(false);
}

void C_Feme_SubmaskeHoverSubmaske::SetExpanded(bool expanded)
{
    if (std::exchange(mbExpanded, expanded) != expanded)
        SwapColours();
    ShowChildrenOfState();
    C_Client__GlobalFocus::MoveWithField(GetForm());
    RelayoutTwice(false);
    FollowContentNow(*this);
    RedrawWindow(nullptr, 0, RDW_FRAME | RDW_UPDATENOW | RDW_ERASE | RDW_INVALIDATE | RDW_ALLCHILDREN);
}

void C_Feme_SubmaskeHoverSubmaske::PointAt(std::optional<HWND> window)
{
    pointedWindow = window;
    TrackHoverSubForms();
}

void C_Feme_SubmaskeHoverSubmaske::TrackHoverSubForms()
{
    const C_Client__Controller* controller = hoverForms ? C_Client__Controller::GetCurrent() : nullptr;
    const I_MainFrame* frame = controller ? controller->GetMainFrame() : nullptr;
    POINT cursor;
    // Hover forms of parallel processes stay as they are.
    if (!frame || frame->GetMpfProcess() > 0 || !GetCursorPos(&cursor))
        return;
    const C_Client__Element* const focused = controller->GetFocusedElement();
    const HWND pointed = pointedWindow ? *pointedWindow : WindowFromPoint(cursor);
    const std::tuple tracked{pointed, focused, cursor}, formerly = std::exchange(lastTracked, tracked);
    if (formerly == tracked)
        return;

    // A form that becomes smaller may leave the mouse. It stays so until the user moves, and does not flicker.
    if (std::get<POINT>(formerly) != cursor || pointedWindow)
        pointedForms.clear();
    for (HWND window = pointed; window; window = platform::GetParent(window)) {
        const auto* form = AsHoverForm(FindElementOfWindow(window));
        if (form && form->IsInsideEnabled())
            pointedForms.insert(form->GetId());
    }
    std::set<int32_t> wanted = pointedForms;
    // A focused element that is shown in both states does not expand the form.
    for (const C_Client__Element* element = focused; element && element->GetParentElement();
         element = element->GetParentElement()) {
        const auto* form = AsHoverForm(element->GetParentElement());
        if (form && element->HasExStyle(kShownExpanded) && !element->HasExStyle(kShownCollapsed) &&
            form->IsInsideEnabled())
            wanted.insert(form->GetId());
    }
    const std::set<int32_t> former = std::exchange(expandedForms, wanted);
    for (const int32_t id : wanted) {
        if (auto* form = former.contains(id) ? nullptr : AsHoverForm(controller->FindElement(id)))
            form->SetExpanded(true);
    }
    for (const int32_t id : former) {
        if (auto* form = wanted.contains(id) ? nullptr : AsHoverForm(controller->FindElement(id)))
            form->SetExpanded(false);
    }
}

} // namespace client
