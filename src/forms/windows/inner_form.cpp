#include "forms/windows/inner_form.h"

#include "forms/panel.h"
#include "forms/windows/form_tooltip.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"

#include "platform/system/clock.h"

namespace client {

namespace {

// The form's window in the control, which gives it its own size.
HWND currentWindow = 0;

// Keys that a host might take for itself go straight to the window that they are meant for.
bool GoesStraightToWindow(UINT key)
{
    if (IsCtrlDown())
        return key == 'A' || key == 'C' || key == 'V' || key == 'X' || (key >= VK_PRIOR && key <= VK_DOWN) ||
               key == VK_BACK;
    if (IsShiftDown() && (key == VK_INSERT || key == VK_DELETE))
        return true;
    return key == VK_BACK || (key >= VK_PRIOR && key <= VK_DOWN);
}

UINT ClipboardMessage(UINT key)
{
    switch (key) {
    case 'C': return WM_COPY;
    case 'V': return WM_PASTE;
    case 'X': return WM_CUT;
    default: return 0;
    }
}

} // namespace

HWND C_Fe_OCXForm::GetCurrentWindow()
{
    return currentWindow;
}

// --- Records --------------------------------------------------------------------------------------------------------

void C_Fe_OCXForm::CreateFromDialogRecord(C_Buffer& reader, HWND parentWindow)
{
    ReadHead(reader);
    ReadPlacement(reader);
    RECT client{};
    platform::GetClientRect(parentWindow, &client);
    CheckCreated(CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, 0, 0,
                          client.right, client.bottom, parentWindow, 0));
    if (IsInControl())
        currentWindow = m_hWnd;
    GetPanel()->CreateRootWindow(*this);
    ReadMenuAndToolbar(reader);
    const bool isModal = reader.ReadBoolOr(false);
    if (IsInControl()) { // a form that fills the frame of a process does not block its other windows
        SetModalRegistration(isModal, false);
        FollowCaption();
    }
    mBehaviour = ReadTail(reader);
    UpdateToolbar();
    GetOwnerController().RegisterGeometryReport(this);
    GetOwnerController().RegisterNewElement(this);
    LayoutBars();
    const S_Rect4& size = mPlacement.sizeIsContent ? mPlacement.contentRect.value : mPlacement.windowRect.value;
    const int32_t bars = ClientRect().Height() - GetPanel()->WindowRect().Height();
    if (IsInControl())
        platform::PostMessage(parentWindow, kSizeMessage, static_cast<WPARAM>(size.right),
                              size.bottom > 0 ? size.bottom + bars : 0);
}

// The window around the control may show the form's caption as its own.
void C_Fe_OCXForm::FollowCaption()
{
    SetWindowText(mCaption.GetText());
    if (IsInControl() && !mCaption.IsEmpty())
        platform::SendMessage(platform::GetParent(m_hWnd), kTitleMessage, 0,
                              reinterpret_cast<LPARAM>(mCaption.GetText()));
}

void C_Fe_OCXForm::OnCreated(bool)
{
    mPendingOperation = -1;
    if (!FocusWantedElement() && TakesInput() && platform::IsChild(platform::GetFocus(), m_hWnd))
        TakeKeyboardFromHost();
    GetOwnerController().UnregisterNewElement(this);
}

// The window around had the focus only until the form was there.
void C_Fe_OCXForm::TakeKeyboardFromHost()
{
    C_Fe_FormBase::SetFocus(false);
}

// --- The menu -------------------------------------------------------------------------------------------------------

void C_Fe_OCXForm::OnMenuChanged()
{
    if (!m_hWnd)
        return;
    mBars.TakeMenu();
    LayoutBars();
}

// --- Creation and destruction ---------------------------------------------------------------------------------------

void C_Fe_OCXForm::DestroyFormWindow()
{
    OnFormWindowGone();
    const HWND owner = platform::GetParent(m_hWnd);
    const bool hasKeyboard = IsInControl() && IsInside(platform::GetFocus(), *this);
    DestroyWindow();
    if (hasKeyboard) // the next form takes it from the control
        platform::SetFocus(owner);
    if (owner)
        platform::InvalidateRect(owner, nullptr, TRUE);
}

void C_Fe_OCXForm::OnDestroy()
{
    if (IsInControl() && currentWindow == m_hWnd) {
        currentWindow = 0;
        platform::PostMessage(platform::GetParent(m_hWnd), kSizeMessage, 0, 0);
    }
    GetOwnerController().UnregisterNewElement(this);
    CWnd::OnDestroy();
}

void C_Fe_OCXForm::PostNcDestroy()
{
    ForgetRootPanel();
    // Deleted a while later: one of the form's handlers may still be running.
    GetOwnerController().UnregisterForm(this);
}

// The server counts places from the corner of the control.
POINT C_Fe_OCXForm::GetOrigin() const
{
    POINT origin{0, 0};
    platform::ClientToScreen(platform::GetParent(m_hWnd), &origin);
    return origin;
}

// --- Layout ---------------------------------------------------------------------------------------------------------

void C_Fe_OCXForm::LayoutBars()
{
    const CRect client = ClientRect();
    if (!GetPanel() || !GetPanel()->m_hWnd)
        return;
    const int32_t top = mBars.Place(client.Width(), mToolbar);
    GetPanel()->MoveWindow(0, top, client.Width(), std::max(client.Height() - top, 0));
    SetPendingGeometry();
    OnLaidOut();
}

void C_Fe_OCXForm::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    LayoutBars();
}

// The window around the form passes this message on.
void C_Fe_OCXForm::OnExitSizeMove()
{
    C_Client__Controller& controller = GetOwnerController();
    if (C_Buffer* buffer = Reports(kReportsMove) ? controller.GetConnection().GetComBufferWhenFree() : nullptr)
        WritePositionSize(*buffer, false);
    else
        controller.RegisterGeometryReport(this);
}

BOOL C_Fe_OCXForm::OnEraseBkgnd(CDC*)
{
    return TRUE; // panel and bars cover everything
}

// --- Focus ----------------------------------------------------------------------------------------------------------

void C_Fe_OCXForm::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    C_Client__Controller& controller = GetOwnerController();
    const C_Client__Form* dialog = controller.FindForm(controller.GetOpenDialogs().GetCurrentDialogId());
    // The user sees the dialog for which the form waits. If it was the client's own and has just closed, the form takes
    // input again.
    if (!TakesInput() && (!dialog || !dialog->GetFormWindow()->IsIconic()))
        controller.GetOpenDialogs().ActivateCurrentDialog();
    if (TakesInput())
        RestoreFocus();
}

// Called when the host's window came to the front without a click into the form.
void C_Fe_OCXForm::BecomeActive()
{
    C_Fe_FormBase::BecomeActive();
    if (Reports(kReportsActivation))
        SendActivation(true);
}

int C_Fe_OCXForm::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    if (mbInMouseActivation)
        return MA_NOACTIVATEANDEAT;
    mbInMouseActivation = true;
    C_Client__Controller& controller = GetOwnerController();
    controller.SetLastInputTime(GetTickCount());
    int answer = MA_ACTIVATE;
    if (!TakesInput()) {
        // This form waits for that dialog, and is not the one to return to.
        controller.GetOpenDialogs().ActivateCurrentDialog();
        answer = MA_NOACTIVATE;
    } else if (controller.GetConnection().GetRules().mPhase != SendPhase::Handling) {
        const bool wasActive = controller.GetActiveFormId() == GetTopId();
        C_Fe_FormBase::BecomeActive();
        answer = CWnd::OnMouseActivate(topLevel, hitTest, message);
        if (!wasActive) {
            if (Reports(kReportsActivation))
                SendActivation(true);
            SetActiveForm();
        }
    }
    mbInMouseActivation = false;
    return answer;
}

// --- Keys -----------------------------------------------------------------------------------------------------------

KeyAnswer C_Fe_OCXForm::DispatchKey(const S_ShortcutKey& key, HWND window)
{
    const bool isPlainSpace = key.key == VK_SPACE && !key.isCtrl && !key.isAlt;
    return isPlainSpace ? KeyAnswer::Unknown : ProcessKey(key, window);
}

// A recording may have a close request, as hosts may ask the server before they close their window.
bool C_Fe_OCXForm::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action == ShortcutAction::Close)
        SendCloseRequest(0);
    else if (entry.action == ShortcutAction::ToTop)
        RepeatActivation(entry.GetNumber(0) == 1);
    else
        return false;
    return true;
}

BOOL C_Fe_OCXForm::PreTranslateMessage(MSG* message)
{
    if (FilterInput(*message))
        return TRUE;
    if ((message->message == WM_KEYDOWN || message->message == WM_KEYUP) && message->hwnd != m_hWnd) {
        const auto key = static_cast<UINT>(message->wParam);
        const bool isCommand = message->message == WM_KEYDOWN && IsCtrlDown() && !IsAltDown();
        const UINT clipboard = isCommand ? ClipboardMessage(key) : 0;
        if (clipboard)
            platform::SendMessage(message->hwnd, clipboard, 0, 0);
        if (GoesStraightToWindow(key)) {
            if (!clipboard) {
                platform::SendMessage(message->hwnd, message->message, message->wParam, message->lParam);
                TranslateMessage(message); // Backspace is a character as well
            }
            return TRUE;
        }
    }
    return CWnd::PreTranslateMessage(message);
}

} // namespace client
