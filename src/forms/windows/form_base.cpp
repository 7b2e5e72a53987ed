/*
 * Moves the focus within a form, reports its activation, place and close requests to the server,
 * and holds drawing back while an update runs. SetActiveForm is the centre of the focus part: it
 * makes the form the active one, then keeps or replaces its focus element, follows the server's
 * wish or picks a tab stop. Reports go into the connection's buffer; if there is none, a place
 * report is left with the controller, while an activation is dropped. SuspendRedrawForUpdate sets
 * a flag that ResumeRedraw clears, and OnFormWindowGone ends a suspension that is still open.
 */
#include "forms/windows/form_base.h"

#include "forms/containers/hover_form.h"
#include "forms/in_sight.h"
#include "forms/panel.h"
#include "forms/radio_state.h"
#include "forms/table_keys.h"
#include "forms/windows/close_wish.h"
#include "forms/windows/keep_with_forms.h"
#include "forms/windows/offline_badge.h"

#include "base/records/archived_values.h"
#include "base/records/buffer.h"
#include "comm/commands.h"
#include "graphics/cache/graphic_cache.h"
#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "platform/window/keep_with.h"
#include "resources/pictures.h"

namespace client {

namespace {

constexpr uint32_t kNeverSeen = 0x8000; // form flag of forms that are never shown

// Gives left, top, width and height, counted from `origin`. A window from (110, 220) to (410, 420)
// with the origin (100, 200) becomes {10, 20, 300, 200}.
S_Rect4 PlaceOf(const CWnd& window, const POINT& origin)
{
    const CRect rect = window.WindowRect();
    return {rect.left - origin.x, rect.top - origin.y, rect.Width(), rect.Height()};
}

} // namespace

// --- The root panel -------------------------------------------------------------------------------------------------

void C_Fe_FormBase::CreateRootPanel(int32_t width, int32_t height)
{
    mPanel = new C_Feme_Panel(this, width, height);
    mRootPanel = mPanel;
}

void C_Fe_FormBase::ForgetRootPanel()
{
    mPanel = nullptr;
    mRootPanel = nullptr;
}

// --- The toolbar ----------------------------------------------------------------------------------------------------

void C_Fe_FormBase::UpdateToolbar()
{
    std::vector<int32_t> description;
    for (int32_t i = 0; i < mToolbarItems.GetCount(); ++i)
        description.push_back(mToolbarItems[i]);
    // An empty list still has to reach a toolbar that exists, or its old buttons would stay.
    // Without buttons and without a toolbar window there is nothing to build.
    if (!description.empty() || mToolbar.m_hWnd)
        mToolbar.Build(*GetFormWindow(), ArrangeToolbar(description), mFormFlags & kLargeToolbar);
}

void C_Fe_FormBase::ShowToolbarMenu(int32_t item, const RECT& button)
{
    // Built menu items are found by their command, which is the item number shifted by
    // kFirstMenuCommand. An item without a submenu does nothing.
    const C_Gui__BmpMenuItem* built = FindBuiltItem(item + kFirstMenuCommand);
    if (built && built->subMenu)
        built->subMenu->Track(TPM_VERTICAL, {button.left, button.bottom}, GetFormWindow(), &button);
}

// --- Focus ----------------------------------------------------------------------------------------------------------

bool C_Fe_FormBase::IsFocusCandidate(C_Client__Element& element)
{
    return element.AcceptsFocus() && IsInSight(element) && element.IsInsideEnabled() && IsNodeUsable(element);
}

// Walks on from the radio button until it meets a checked one or an element outside the group.
// From A in a usable group A, B, C with C checked, it passes B and returns C. If the walk leaves
// the group first, A itself is the answer.
C_Client__Element* C_Fe_FormBase::FindCheckedRadio(C_Client__Element& radio)
{
    const auto isGrouped = [](const C_Client__Element& element) {
        return element.Is(kRadioButton) && element.GetStyle(false) & kRadioGroup;
    };
    const auto isChecked = [](const C_Client__Element& element) {
        const auto* state = dynamic_cast<const I_RadioState*>(&element);
        return state && state->IsChecked();
    };
    if (!isGrouped(radio) || isChecked(radio))
        return &radio;
    C_Client__Element* const found = C_Client__PanelBase::FindBySteps(
        radio, [](C_Client__Element& from) { return C_Client__PanelBase::FindNext(from, TabFilter::Usable); },
        [&](const C_Client__Element& element) { return !isGrouped(element) || isChecked(element); });
    return found && isGrouped(*found) ? found : &radio;
}

// False means that the element is missing or cannot be used, and then nothing has changed. True
// does not promise that the element has the focus: in a form that takes no input now, it is only
// noted as the focus element.
bool C_Fe_FormBase::FocusElementById(int32_t id, bool quiet)
{
    C_Client__Controller& controller = GetOwnerController();
    C_Client__Element* element = controller.FindElement(id);
    // A disabled element can't take the focus. The field that has it keeps it, with what is typed there.
    // A frame without a window has nothing that could take the focus.
    const bool isFrameOnly = element && !element->GetHwnd() && !element->Is(kColumn);
    if (!element || isFrameOnly || !element->IsInsideEnabled() || !IsNodeUsable(*element))
        return false;
    // The server is not told of a move that it ordered, but of what the user typed before, unless that was in another
    // cell of the same table.
    C_Client__Element* const focused = controller.GetFocusedElement();
    if (!focused || &OwnerOfColumn(*focused) != &OwnerOfColumn(*element))
        CommitFocusedValue();
    // The element may stand in another form, which has a focus element of its own.
    C_Client__Form& form = *element->GetForm();
    C_Client__Element* const former = form.GetFocusElement();
    // The form itself may be the target, and it is not entered as its own focus element.
    if (element != &form)
        form.SetFocusElement(element, former, false);
    if (element != &form && element != former)
        controller.WantInSight(id);
    if (form.TakesInput()) // otherwise a dialog has the focus, and gives it to the form's field later
        element->SetFocus(quiet);
    C_Feme_SubmaskeHoverSubmaske::TrackHoverSubForms(); // a hover form may have to open for the element
    return true;
}

bool C_Fe_FormBase::FocusWantedElement()
{
    if (mWantedFocusId == -1)
        return false;
    // Both members are reset before the call, so the wish is carried out only once, even if the
    // call leads back here. The result is true even if the element can't be focused, and
    // SetActiveForm then looks for no other.
    FocusElementById(std::exchange(mWantedFocusId, -1), std::exchange(mbCorrects, false));
    return true;
}

HWND C_Fe_FormBase::SetFocus(bool)
{
    const HWND window = GetHwnd();
    const HWND former = platform::SetFocus(window);
    // Windows sends no WM_SETFOCUS to a window that has the focus already, so the form is
    // activated here instead.
    if (former == window && !GetFocusElement())
        SetActiveForm();
    return former;
}

void C_Fe_FormBase::RestoreFocus()
{
    // Otherwise the focus returns only to a window inside this form. If the former one lies
    // elsewhere, nothing is moved.
    if (mBehaviour & kRestoresFocus || !GetFocusElement())
        SetActiveForm();
    else if (const HWND former = platform::GetFormerFocus(GetHwnd()); platform::IsChild(GetHwnd(), former))
        platform::SetFocus(former);
}

// A remembered focus element is kept if it can still be used, else the next tab stop replaces it.
// Without a remembered one, the server's wish comes first, then the first suitable tab stop. A
// form that takes no input is only made the active one, and the current dialog is activated.
void C_Fe_FormBase::SetActiveForm()
{
    C_Client__Controller& controller = GetOwnerController();
    controller.SetActiveFormId(GetTopId());
    controller.GetOpenDialogs().ActivateCurrentDialog();
    if (!TakesInput())
        return;
    NoteVisit();
    C_Client__Element* element = GetFocusElement();
    if (element) {
        // During an exchange it is enough that the element may come into sight, so it is not given
        // up just for being hidden at the moment.
        const bool mayTurnPage = controller.GetConnection().GetRules().IsInExchange();
        const bool isInSight = mayTurnPage ? MayComeInSight(*element) : IsInSight(*element);
        if (!isInSight || !element->IsInsideEnabled() || !IsNodeUsable(*element)) {
            C_Client__Element* former = element;
            former->SendChangedValue(former, ValueTime::Now); // the field was hidden or disabled during a dialog
            element = NextTabStop(*former);
            CommitFocusedValue(); // in the form that had the focus
            SetFocusElement(element, former, false);
        }
        // There was no other tab stop. The form's focus element has been set to null, so the next
        // activation starts with the server's wish or the first tab stop.
        if (!element)
            return;
        element->SetFocus(false);
        if (controller.GetFocusedElement())
            element->OnFocusChange(controller.GetFocusedElement());
        return;
    }
    if (!GetRootPanel())
        return;
    if (FocusWantedElement())
        return;
    element = C_Client__PanelBase::FindFirst(*GetRootPanel(), TabFilter::TabStops);
    // The first tab stop may be out of sight or disabled, or be a tab control. In these cases the
    // next one is taken.
    if (element && (!IsFocusCandidate(*element) || element->GetContainerKind() == ContainerKind::TabControl))
        element = NextTabStop(*element);
    if (!element)
        return;
    element->SetFocus(false);
    if (controller.GetFocusedElement() && controller.GetFocusedElement() != element)
        element->OnFocusChange(nullptr); // the focus has moved already, and what was typed before still counts
    SetFocusElement(element, nullptr, false);
    // Tells the server of a focus that was chosen here. A focus that the server wanted has
    // returned above and is not reported.
    if (C_Buffer* buffer = controller.GetConnection().GetComBuffer())
        SendFocusChange(*buffer, COM_SetFocus);
}

// --- Places ---------------------------------------------------------------------------------------------------------

// Old servers ask for it with a place that no monitor has.
bool C_Fe_FormBase::OpensAtCursor() const
{
    constexpr int32_t kAtCursor = -567890;
    const S_Rect4& place = mPlacement.windowRect.value;
    // From kPlacementFlags on, the flag alone decides and the place is ignored. Before that, both
    // coordinates must hold the marker.
    return GetProtocol() >= since::kPlacementFlags ? (mFormFlags & kOpensAtCursor) != 0
                                                   : place.left == kAtCursor && place.top == kAtCursor;
}

S_PlacementWish C_Fe_FormBase::GetPlacementWish() const
{
    S_PlacementWish wish{mFormFlags, GetProtocol(), false, {}};
    const C_Client__Form* current = GetOwnerController().GetCurrentForm();
    // The form must not be placed relative to itself. Without another current form that has a
    // window, the rectangle stays empty.
    const CWnd* window = current && current != this ? current->GetFormWindow() : nullptr;
    if (window && window->m_hWnd) {
        const CRect rect = window->WindowRect();
        wish.currentForm = {rect.left, rect.top, rect.right, rect.bottom};
    }
    return wish;
}

// --- Reports --------------------------------------------------------------------------------------------------------

void C_Fe_FormBase::SendActivation(bool activated)
{
    const CWnd* window = GetFormWindow();
    C_Client__Controller& controller = GetOwnerController();
    if (mbWindowGone || !window || !window->m_hWnd || !controller.ReportsMoves())
        return;
    // Has to be asked before anything is written. If nothing is waiting to be sent, the place goes
    // ahead of the activation in the same buffer.
    const bool isFirst = controller.GetConnection().AreBuffersEmpty();
    C_Buffer* buffer = controller.GetConnection().GetComBuffer();
    if (!buffer)
        return;
    if (isFirst)
        WritePositionSize(*buffer, false);
    WriteEventHead(*buffer, activated ? COM_Form_Activated : COM_Form_Deactivated);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordAction(*buffer, *this, ShortcutAction::ToTop, "%d", int{activated});
}

void C_Fe_FormBase::RepeatActivation(bool activated)
{
    if (activated)
        platform::BringWindowToTop(GetFormWindow()->m_hWnd);
    // Goes through ReportMove, since SendActivation writes nothing while the controller does not
    // report moves.
    GetOwnerController().ReportMove([&] { SendActivation(activated); });
}

void C_Fe_FormBase::SendCloseRequest(int32_t argument)
{
    // Comes before the close event, so that the server has the value typed last when it handles
    // the request.
    CommitFocusedValueBeforeClose();
    if (const I_MainFrame* frame = GetOwnerController().GetMainFrame(); frame && frame->GetWindow())
        PostMessage(frame->GetWindow(), kCloseWishMessage, GetFormWindow()->m_hWnd, 0);
    // While the server is busy, the request waits until its answer has come.
    C_Buffer* buffer = BeginEvent(COM_RequestCloseDialog);
    if (!buffer)
        return;
    // An older server does not expect the number and would take it for the start of what follows.
    if (GetProtocol() >= since::kCloseReasons)
        buffer->WriteInt32(argument);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEventPlain(*buffer, *this);
}

void C_Fe_FormBase::WritePositionSize(C_Buffer& buffer, bool flag)
{
    const CWnd* frame = GetOuterWindow();
    // For a minimised window nothing is written, not even the event head.
    if (!frame || !mPanel || frame->IsIconic())
        return;
    C_FLib__FormSize size;
    size.sizeIsContent = false;
    size.windowRect.value = {};
    // A maximised window is reported with an empty window rectangle, so its temporary size is not
    // taken for its normal one.
    if (!frame->IsZoomed()) {
        size.contentRect.value = PlaceOf(*mPanel, GetOrigin());
        size.windowRect.value = PlaceOf(*frame, GetOrigin());
    }
    WriteEventHead(buffer, COM_Msk_UpdatePosSize);
    size.Write(buffer);
    buffer.WriteInt16(flag);
}

void C_Fe_FormBase::SendPlace(bool now, bool flag)
{
    C_Client__Controller& controller = GetOwnerController();
    C_Buffer* buffer = now ? controller.GetConnection().GetComBufferWhenFree() : nullptr;
    if (!buffer) {
        // Reached even with `now` set, if the connection has no free buffer.
        controller.RegisterGeometryReport(this);
        return;
    }
    WritePositionSize(*buffer, flag);
    if (C_EventRecorder* recorder = controller.GetRecorder()) {
        // The recorder gets the panel's place on the screen, whereas the report counts from
        // GetOrigin.
        const CRect content = mPanel->WindowRect();
        recorder->RecordTestEvent4(*buffer, *this, {content.left, content.top, content.Width(), content.Height()});
    }
}

void C_Fe_FormBase::WriteElementInfo(C_Buffer& buffer)
{
    if (mPanel && mPanel->m_hWnd)
        WritePositionSize(buffer, false);
}

// --- Drawing --------------------------------------------------------------------------------------------------------

void C_Fe_FormBase::SuspendRedrawForUpdate(uint32_t formFlags)
{
    // A hidden panel must be left out: switching redraw on again makes a window visible, so
    // ResumeRedraw would show it. The flag keeps a second update from suspending twice.
    if (formFlags & kNeverSeen || mbRedrawSuspended || !mPanel || !mPanel->m_hWnd || !IsWindowVisible(mPanel->m_hWnd))
        return;
    mbRedrawSuspended = true;
    mPanel->SetRedraw(FALSE);
    GetOwnerController().GetConnection().SuspendWindow(mPanel->m_hWnd, GetFormWindow()->m_hWnd);
}

bool C_Fe_FormBase::ResumeRedraw(bool force, bool withChildren)
{
    // Cleared first, so a second call does not resume twice. `force` repaints even if nothing was
    // suspended.
    const bool wasSuspended = std::exchange(mbRedrawSuspended, false);
    if (wasSuspended && mPanel && mPanel->m_hWnd) {
        mPanel->SetRedraw(TRUE);
        GetOwnerController().GetConnection().ResumeWindow(GetFormWindow()->m_hWnd);
    }
    // The windows paint what has changed meanwhile by themselves. `force` repaints the whole form.
    if (force)
        RedrawFrame(withChildren);
    return wasSuspended;
}

void C_Fe_FormBase::RedrawFrame(bool withChildren)
{
    CWnd* frame = GetFormWindow();
    if (!frame || !frame->m_hWnd)
        return;
    if (!FindOwnerForm())
        C_Fe__OfflineBmpWnd::ShowOn(*frame, GetOwnerController());
    // This only marks the areas as invalid, frame included. The painting follows with the next
    // WM_PAINT.
    platform::RedrawWindow(frame->m_hWnd, nullptr, 0,
                           RDW_INVALIDATE | RDW_FRAME | (withChildren ? RDW_ALLCHILDREN : RDW_NOCHILDREN));
}

void C_Fe_FormBase::SetFormIcon(int32_t graphicId)
{
    constexpr int32_t kLarge = 256;
    const int32_t small = GetSystemMetrics(SM_CXSMICON);
    CWnd* frame = GetFormWindow();
    if (!frame || !frame->m_hWnd)
        return;
    C_Client__Controller& controller = GetOwnerController();
    C_Fe__GrafikCache& graphics = controller.GetGraphicTable();
    const int32_t id = graphicId > 0 ? graphicId : controller.GetDefaultFormIcon();
    HICON icons[] = {graphics.LoadIconFromCache(id, small), graphics.LoadIconFromCache(id, kLarge)};
    // The image is asked for only if the cache has an icon in neither size. If it has just one,
    // the other size gets the program's icon.
    C_ImageValueRepresentation* image = icons[false] || icons[true] ? nullptr : graphics.GetImageRepresentation(id);
    for (const bool big : {false, true}) {
        if (image)
            icons[big] = image->CreateHIcon();
        if (!icons[big])
            icons[big] = LoadImage(0, kProgramIcon, IMAGE_ICON, big ? kLarge : small, big ? kLarge : small, 0);
        // SetIcon hands back the icon it replaces, which has to be destroyed here or its handle
        // would leak. For this reason `image` creates one icon for each size: a shared handle
        // would be destroyed twice.
        if (const HICON former = frame->SetIcon(icons[big], big))
            DestroyIcon(former);
    }
}

void C_Fe_FormBase::ClearFormIcon()
{
    for (const bool big : {false, true}) {
        if (const HICON former = GetFormWindow()->SetIcon(0, big))
            DestroyIcon(former);
    }
}

// --- Creation and destruction ---------------------------------------------------------------------------------------

void C_Fe_FormBase::SetModalRegistration(bool modal, bool activate)
{
    C_Client__Controller& controller = GetOwnerController();
    // Without a change nothing is registered again, and `activate` has no effect.
    if (modal == mbModal)
        return;
    mbModal = modal;
    const HWND window = GetFormWindow()->m_hWnd;
    if (modal) {
        controller.GetOpenDialogs().AddModalForm(GetId());
        KeepWithForms(controller, window);
    } else {
        controller.GetOpenDialogs().RemoveModalForm(GetId());
        platform::KeepWith(window, 0);
    }
    controller.GetOpenDialogs().UpdateModalFadeOverlays();
    // When the form stops being modal, the dialog that is current now is activated, whatever
    // `activate` says.
    if (activate || !modal)
        controller.GetOpenDialogs().ActivateCurrentDialog();
}

void C_Fe_FormBase::OnFormWindowGone()
{
    // Lets the steps below run only once, however often the end of the window is announced. From
    // here on SendActivation is silent, too.
    if (std::exchange(mbWindowGone, true))
        return;
    C_Client__Controller& controller = GetOwnerController();
    controller.UnregisterNewElement(this);
    controller.ForgetFocusOf(GetFocusElement()); // the server is told nothing more about closed forms
    // The form leaves the list before ActivateCurrentDialog runs, which would otherwise turn to
    // the form that is closing.
    if (controller.GetOpenDialogs().GetCurrentDialogId() == GetId()) {
        controller.GetOpenDialogs().RemoveModalForm(GetId());
        controller.GetOpenDialogs().UpdateModalFadeOverlays();
    }
    controller.GetOpenDialogs().ActivateCurrentDialog();
    // Ends a suspension that an update has left open, without repainting the form.
    ResumeRedraw(false, false);
}

} // namespace client
