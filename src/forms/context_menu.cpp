/*
 * Takes a context menu from the question to the server until it closes. ExpectMenuAt sets `asked`,
 * ShowSoon moves on to `pending` and posts a message to the main frame, and TrackPopup holds
 * `tracked` while the popup is open. The destructor clears these pointers, which is how TrackPopup
 * learns that its object was deleted meanwhile.
 */
#include "forms/context_menu.h"

#include "forms/form.h"
#include "forms/unsent_choice.h"

#include "comm/commands.h"
#include "gui/bitmap_menu.h"

#include <optional>

namespace client {

namespace {

// A user has one menu at a time. The server is asked for it, it waits for the main frame's message, and it is open.
thread_local C_Client__ContextMenu* asked = nullptr;
thread_local std::optional<C_UnsentChoice> question; // tells whether it has been sent
thread_local C_Client__ContextMenu* pending = nullptr;
thread_local C_Client__ContextMenu* tracked = nullptr;

} // namespace

C_Client__ContextMenu::C_Client__ContextMenu(C_Client__Element& element)
    : mMenu(element)
    , mElement(&element)
{
}
// Without an element only TrackPopup may show the menu: requests, ShowOwnMenu and the ShowTracked
// of this class use mElement unchecked.
C_Client__ContextMenu::C_Client__ContextMenu(C_Client__MenuElement& menu)
    : mMenu(menu)
    , mElement(nullptr)
{
}

C_Client__ContextMenu::~C_Client__ContextMenu()
{
    for (C_Client__ContextMenu** current : {&pending, &tracked, &asked}) {
        if (*current == this)
            *current = nullptr;
    }
}

bool C_Client__ContextMenu::SendMenuRequest(POINT point, const std::function<void(C_Buffer&)>& addFields)
{
    C_Buffer* request = mElement->BeginEvent(COM_RequestContextMenu);
    if (!request)
        return false;
    if (addFields)
        addFields(*request);
    ExpectMenuAt(point);
    return true;
}

void C_Client__ContextMenu::ExpectMenuAt(POINT point)
{
    mElement->DefaultPopupPosition(point);
    mPoint = point;
    mbRequested = true;
    asked = this;
    question.emplace(*mElement).Note();
}

void C_Client__ContextMenu::SkipUnanswered()
{
    // `question` has a value whenever `asked` is set, since ExpectMenuAt fills both.
    if (!asked || question->IsThere())
        return;
    asked->mMenu.ReleaseMenus(); // they answered an earlier question
    asked->ShowSoon();
}

bool C_Client__ContextMenu::Open()
{
    // ShowSoon runs even if no popup was built, so that SkipTracked still gets its call.
    const bool hasMenu = mMenu.CreatePopup();
    return ShowSoon() && hasMenu;
}

bool C_Client__ContextMenu::ShowSoon()
{
    const C_Client__Controller* controller = C_Client__Controller::GetCurrent();
    if (!controller || !controller->GetMainFrame())
        return false;
    // The last caller wins: after two calls before the message arrives, the first message shows
    // the second menu and the second message finds null.
    pending = this;
    asked = nullptr;
    PostMessage(controller->GetMainFrame()->GetWindow(), kShowContextMenuMessage, 0, 0);
    return true;
}

bool C_Client__ContextMenu::ShowPendingContextMenu()
{
    C_Client__ContextMenu* menu = std::exchange(pending, nullptr);
    if (!menu)
        return false;
    // From now on an update of the menu no longer opens it.
    menu->mbRequested = false;
    // Kept in a local because the object may be deleted while ShowTracked runs.
    const bool hasMenu = menu->mMenu.GetPopup();
    if (hasMenu)
        menu->ShowTracked();
    else
        menu->SkipTracked();
    return hasMenu;
}

C_Client__MenuElement* C_Client__ContextMenu::GetTrackedMenu()
{
    return tracked ? &tracked->mMenu : nullptr;
}

void C_Client__ContextMenu::ShowTracked()
{
    AppendOwnMenu(*mMenu.GetPopup());
    TrackPopup(mElement->FindNearestWindow(), mPoint);
}

void C_Client__ContextMenu::ShowOwnMenu(POINT point)
{
    mElement->DefaultPopupPosition(point);
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    menu.CreatePopupMenu();
    AppendOwnMenu(menu);
    menu.Track(TPM_RIGHTBUTTON, point, CWnd::FromHandle(mElement->FindNearestWindow()));
}

// True means only that the object still exists. It is also returned when there is no popup or
// another one is open, and `command` is then left unwritten.
bool C_Client__ContextMenu::TrackPopup(HWND window, const POINT& point, UINT* command)
{
    C_Gui__BmpMenuBase* popup = mMenu.GetPopup();
    if (!popup || tracked)
        return true;
    // For a submenu the high byte of the state is its item count: 8 items give 0x800, the same bit
    // as MF_SEPARATOR. Hence the test of MF_POPUP.
    if (const UINT first = popup->GetMenuState(0, MF_BYPOSITION); first & MF_SEPARATOR && !(first & MF_POPUP))
        popup->DeleteMenu(0, MF_BYPOSITION);
    // The id is kept because the form may close while the menu is open; it is looked up again
    // afterwards.
    C_Client__Form* form = mElement ? mElement->GetForm() : nullptr;
    const int32_t formId = form ? form->GetId() : -1;
    const bool wasSuspended = form && form->ResumeRedraw(false, false);

    tracked = this;
    HoldStep(C_Client__Controller::GetCurrent(), StepHold::Menu);
    const BOOL result = popup->Track(TPM_RIGHTBUTTON | (command ? TPM_RETURNCMD : 0), point, CWnd::FromHandle(window));
    if (command)
        *command = static_cast<UINT>(result);
    // Null here means that the destructor ran during Track, so no member may be touched from now
    // on.
    const bool isAlive = std::exchange(tracked, nullptr);
    ReleaseStep(C_Client__Controller::GetCurrent(), StepHold::Menu);

    if (isAlive)
        mMenu.ReleaseMenus();
    if (wasSuspended) {
        form = C_Client__Controller::GetCurrent()->FindForm(formId);
        if (form)
            form->SuspendRedrawForUpdate(form->GetFormFlags());
    }
    return isAlive;
}

} // namespace client
