// Which form the user is in: windows that become active, the focus in them, forms that come and go together.

#include "forms/panel.h"
#include "forms/windows/frame_form.h"
#include "forms/windows/keep_with_forms.h"

#include "base/process/input_state.h"

#include "platform/system/clock.h"
#include "platform/window/keep_with.h"

#include <algorithm>

namespace client {

namespace {

// A form that the user has minimised, and those that went with it. They come back with the first of them that is
// restored. Other forms may become active meanwhile: each window that goes gives way to the next one.
thread_local std::vector<int32_t> minimisedForms;

void RestoreTogether(C_Client__Controller& controller, const C_Client__Form& restored)
{
    if (std::ranges::count(minimisedForms, restored.GetId()) == 0)
        return;
    for (const int32_t id : std::exchange(minimisedForms, {})) {
        C_Client__Form* form = controller.FindForm(id);
        const CWnd* window = form ? form->GetFormWindow() : nullptr;
        if (form != &restored && window && window->IsIconic())
            form->ShowFormWindow(SW_SHOWNOACTIVATE);
    }
}

} // namespace

void KeepWithForms(const C_Client__Controller& controller, HWND dialog)
{
    HWND latest = 0;
    uint32_t stamp = 0;
    for (const C_Client__Form* form : controller.GetForms()) {
        const CWnd* window = form->GetFormWindow();
        const HWND top = window && window->m_hWnd ? GetAncestor(window->m_hWnd, GA_ROOT) : 0;
        if (top == dialog || form->GetActivationStamp() < stamp || form->GetFormFlags() & kWorkForm ||
            !platform::IsWindowVisible(top))
            continue;
        latest = top;
        stamp = form->GetActivationStamp();
    }
    platform::KeepWith(dialog, latest);
}

void C_Fe_Maske::PostNcDestroy()
{
    ForgetRootPanel();
    std::erase(minimisedForms, GetId());
    GetOwnerController().UnregisterForm(this); // deletes it a while later
}

void C_Fe_Maske::MinimiseTogether()
{
    if (std::ranges::count(minimisedForms, GetId()) > 0)
        return; // it went with another one, and new forms may have come since
    minimisedForms.push_back(GetId());
    for (C_Client__Form* form : GetOwnerController().GetForms()) {
        const CWnd* window = form->GetFormWindow();
        const bool isSeen =
            window && window->m_hWnd && !(window->GetStyle() & WS_CHILD) && platform::IsWindowVisible(window->m_hWnd);
        if (form == this || !isSeen || window->IsIconic() || form->GetFormFlags() & kWorkForm)
            continue;
        minimisedForms.push_back(form->GetId());
        form->ShowFormWindow(SW_MINIMIZE);
    }
}

bool C_Fe_Maske::IsInputUnderMouse()
{
    POINT mouse;
    GetCursorPos(&mouse);
    const C_Client__Element* element = ElementFromPoint(mouse);
    return element && !element->Is(kLiesOnPictures) && !dynamic_cast<const C_Feme_Panel*>(element);
}

// Edges and scroll bars do not take the keyboard when they are clicked.
static bool IsMouseOnEdge()
{
    POINT mouse;
    GetCursorPos(&mouse);
    return SendMessage(WindowFromPoint(mouse), WM_NCHITTEST, 0, MAKELPARAM(mouse.x, mouse.y)) != HTCLIENT;
}

void C_Fe_Maske::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    C_Client__Controller& controller = GetOwnerController();
    const bool activated = state != WA_INACTIVE;
    if (mFormFlags & kWorkForm || mbActivating)
        return;
    const int32_t dialog = controller.GetOpenDialogs().GetCurrentDialogId();
    const bool waitsForOther = dialog != -1 && dialog != GetId();
    if (waitsForOther || (activated && !TakesInput())) {
        if (activated)
            controller.GetOpenDialogs().ActivateCurrentDialog();
        if (waitsForOther || !TakesInput())
            return; // otherwise the client's own dialog has just closed, and the form takes input again
    }
    mbActivating = true;
    controller.SetLastInputTime(GetTickCount());
    if (activated)
        BecomeActive();
    // A click moves the focus itself, so the element that had it last must not get it back before.
    const bool isClicked = GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0;
    const auto* former = dynamic_cast<const C_Fe_FormBase*>(other);
    const bool isLedHere = former && !former->TakesInput(); // by a click on a form that waits for this one
    if (activated && other && isClicked && !isLedHere && IsInputUnderMouse() && !IsMouseOnEdge())
        mBehaviour |= kClickedIntoInput;
    C_DeskfrontFrameWnd::OnActivate(state, other, minimized);
    if (activated && !minimized)
        RestoreTogether(controller, *this);
    else if (!activated && minimized && !mbMinimisedAlone)
        MinimiseTogether();
    mbMinimisedAlone = false;
    if (!minimized && Reports(activated ? kReportsActivation : kReportsDeactivation))
        SendActivation(activated);
    controller.SetLastInputTime(GetTickCount());
    mbActivating = false;
}

void C_Fe_Maske::OnSetFocus(CWnd*)
{
    if (mBehaviour & kClickedIntoInput) {
        mBehaviour &= static_cast<uint8_t>(~kClickedIntoInput);
        PostMessage(kClickedMessage);
    } else {
        RestoreFocus();
    }
}

// --- Keys -----------------------------------------------------------------------------------------------------------

// Moves the focus in a circle through the form and all forms that are docked to it.
bool C_Fe_Maske::FocusNextTool(bool backwards)
{
    std::vector<C_Fe_FormBase*> circle{this};
    for (C_Client__Form* form : GetOwnerController().GetForms()) {
        if (form->FindOwnerForm() == this && form->GetFormWindow()->IsWindowVisible())
            circle.push_back(static_cast<C_Fe_FormBase*>(form));
    }
    const auto current = std::ranges::find(circle, GetOwnerController().GetCurrentDockingForm());
    const size_t place = current == circle.end() ? 0 : static_cast<size_t>(current - circle.begin());
    if (circle.size() == 1)
        return false;
    circle[(place + (backwards ? circle.size() - 1 : 1)) % circle.size()]->SetActiveForm();
    return true;
}

BOOL C_Fe_Maske::PreTranslateMessage(MSG* message)
{
    if (FilterInput(*message))
        return TRUE;
    if (message->message == WM_KEYDOWN && message->wParam == VK_F6 && FocusNextTool(IsShiftDown()))
        return TRUE;
    return HandleOwnFrameMessage(*message) || C_DeskfrontFrameWnd::PreTranslateMessage(message);
}

} // namespace client
