#include "control/program_window.h"

#include "control/control_module.h"

#include "forms/windows/form_record.h"
#include "forms/windows/inner_form.h"
#include "forms/windows/placement.h"
#include "gui/monitors.h"
#include "resources/pictures.h"

#include "platform/draw/scaled.h"
#include "platform/draw/surface.h"
#include "platform/system/shared_memory.h"

#include <algorithm>

namespace client {

namespace {

// Finds a free place among the user's open clients, so that no client window covers another one exactly.
int TakePlace()
{
    constexpr int kPlaces = 8;
    for (int place = 0; place < kPlaces; ++place) {
        const std::u16string name = u"DeskFront place " + std::u16string(1, static_cast<char16_t>(u'0' + place));
        if (const HANDLE taken = OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str())) {
            CloseHandle(taken);
            continue;
        }
        // Never closed, so the place is free again when the process ends.
        CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, 16, name.c_str());
        return place;
    }
    return 0;
}

// Asks the server to close the form, since it knows whether data would be lost and may ask the user. Without a server,
// the client asks him. False when nobody can be asked.
bool AskToClose(HWND window)
{
    const C_OCXMainFrame* frame = CQuarnDeskFrontApp::Current()->GetFrame();
    C_DeskFrontController* controller = frame ? frame->GetController() : nullptr;
    if (!controller || (!controller->IsConnected() && controller->GetForms().GetCount() == 0))
        return false;
    if (!controller->IsConnected() || frame->IsOffline()) {
        controller->OnCloseWish(window);
        return true;
    }
    for (const C_Client__Form* form : controller->GetForms()) {
        if (auto* inner = dynamic_cast<C_Fe_OCXForm*>(controller->FindForm(form->GetId()))) {
            inner->SendCloseRequest(0);
            return true;
        }
    }
    return false;
}

bool HasOtherForms()
{
    const C_OCXMainFrame* frame = CQuarnDeskFrontApp::Current()->GetFrame();
    const C_DeskFrontController* controller = frame ? frame->GetController() : nullptr;
    return controller && std::ranges::any_of(controller->GetForms(), [](const C_Client__Form* form) {
               return !(form->GetFormFlags() & kWorkForm);
           });
}

} // namespace

bool C_ProgramWindow::Open(const std::u16string& startParameters)
{
    const int corner = Scaled(60) + Scaled(30) * TakePlace();
    const RECT desk = GetMonitorWorkAreaAt({corner, corner});
    const int width = std::min<int>(Scaled(900), desk.right - desk.left);
    const int height = std::min<int>(Scaled(640), desk.bottom - desk.top);
    RECT place{corner, corner, corner + width, corner + height};
    ClampRectToWorkArea(place, {corner, corner});
    if (!Create(nullptr, u"Quarn.DeskFront", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, place))
        return false;
    CQuarnDeskFrontApp::Current()->m_pMainWnd = this;
    RegisterPictures();
    ShowWindowIcon(m_hWnd, kProgramIcon);
    ShowWindow(SW_SHOW);
    mControl.SetProperty(u"CMDLN", startParameters);
    mControl.OnSizeRequest([this](SIZE size) { FollowForm(size); });
    return SUCCEEDED(mControl.Show(kControlProgId, m_hWnd, ClientRect()));
}

void C_ProgramWindow::OnSize(UINT type, int width, int height)
{
    CFrameWnd::OnSize(type, width, height);
    if (mControl.Window())
        mControl.Move({0, 0, width, height});
}

void C_ProgramWindow::OnExitSizeMove()
{
    CFrameWnd::OnExitSizeMove();
    if (const HWND form = C_Fe_OCXForm::GetCurrentWindow())
        platform::SendMessage(form, WM_EXITSIZEMOVE, 0, 0);
}

// The form knows which of its elements gets the focus. A click moves the focus itself; if that element got it before, a
// panel that has dropped down from it would open again.
void C_ProgramWindow::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    const HWND form = C_Fe_OCXForm::GetCurrentWindow();
    const bool isInside = platform::IsChild(m_hWnd, platform::GetFocus()); // in the form of another process
    if (form && state == WA_ACTIVE && !minimized && !isInside)
        platform::SetFocus(form);
    else
        CFrameWnd::OnActivate(state, other, minimized);
}

void C_ProgramWindow::OnSysCommand(UINT id, LPARAM lParam)
{
    const UINT command = id & 0xFFF0;
    if (command == SC_CLOSE && AskToClose(m_hWnd))
        return;
    CFrameWnd::OnSysCommand(id, lParam);
    if (command == SC_MAXIMIZE || command == SC_RESTORE)
        OnExitSizeMove();
}

void C_ProgramWindow::OnClose()
{
    mControl.Close();
    CFrameWnd::OnClose();
}

void C_ProgramWindow::OnDestroy()
{
    CFrameWnd::OnDestroy();
    PostQuitMessage(0);
}

// Called when another form fills the control, or none does any more. The window takes the size and position that the
// form wants, as far as the screen allows. For a form that was shown before, the window keeps the size that the user
// gave it.
void C_ProgramWindow::FollowForm(const SIZE& size)
{
    const auto* const form = dynamic_cast<C_Fe_OCXForm*>(FromHandlePermanent(C_Fe_OCXForm::GetCurrentWindow()));
    if (!form) {
        if (HasOtherForms()) // the empty window would cover them
            ShowWindow(SW_HIDE);
        return;
    }
    const uint32_t flags = form->GetFormFlags();
    if (size.cx > 0 && size.cy > 0 && std::exchange(mFormId, form->GetId()) != form->GetId()) {
        if (platform::IsZoomed(m_hWnd) && !(flags & kStartsMaximised))
            ShowWindow(SW_RESTORE);
        if (!platform::IsZoomed(m_hWnd) && !platform::IsIconic(m_hWnd)) {
            const CRect client = ClientRect();
            CRect place = WindowRect();
            place.right += size.cx - client.Width();
            place.bottom += size.cy - client.Height();
            MoveIntoWorkArea(place, place.TopLeft());
            MoveWindow(place);
            if (flags & (kCentred | kOpensAtCursor))
                MoveByOperation(*this, flags & kCentred ? kCentreWindow : kMoveToCursor);
            if (flags & kStartsMaximised)
                ShowWindow(SW_SHOWMAXIMIZED);
        }
    }
    if (!platform::IsWindowVisible(m_hWnd))
        ShowWindow(SW_SHOW);
}

} // namespace client
