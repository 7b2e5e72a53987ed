#include "gui/drop_dialog.h"

#include "graphics/drawing/frames.h"
#include "gui/drop_window.h"
#include "gui/in_place_editor.h"

#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

namespace {

constexpr UINT kClose = WM_USER + 58; // posted, so that the next window gets the focus first
constexpr UINT_PTR kUnfoldTimer = 31;

} // namespace

bool C_Gui__ComboLBoxDialog::ShowDropDown(CWnd& ownerWindow, HWND hosted, COLORREF frame, COLORREF back)
{
    mOwnerWindow = ownerWindow.m_hWnd;
    mHosted = hosted;
    mFrameColour = frame;
    mBackColour = back;
    if (!CreateEx(WS_EX_TOOLWINDOW, nullptr, nullptr, WS_POPUP | WS_BORDER | WS_CLIPCHILDREN, 0, 0, 0, 0, mOwnerWindow,
                  0))
        return false;
    platform::KeepKey(); // if a key opens it, the release of that key comes to what is in it
    platform::SetParent(hosted, m_hWnd);
    SetGlassPanelVisible(m_hWnd, mOwner.IsUnderGlass(), mGlass);
    Place();
    platform::ShowWindow(hosted, SW_SHOWNA);
    if (mSteps > 1 && !mGlass) {
        constexpr UINT kStep = 16; // milliseconds
        SetTimer(kUnfoldTimer, kStep);
        Unfold(mFinalPlace.Height() / mSteps);
    }
    ShowWindow(SW_SHOW);
    if (m_hWnd)
        mShadow = std::make_unique<C_Gui__Shadow>(m_hWnd, true);
    return m_hWnd != 0;
}

void C_Gui__ComboLBoxDialog::RepositionDropDown()
{
    KillTimer(kUnfoldTimer);
    Place();
}

void C_Gui__ComboLBoxDialog::Place()
{
    RECT field{};
    SIZE size{};
    mOwner.GetDropDownPlacement(field, size);
    mFinalPlace = PlaceDropDown(field, size, mbDropsUp);
    MoveWindow(mFinalPlace);
}

// The window grows away from the field.
void C_Gui__ComboLBoxDialog::Unfold(int32_t height)
{
    CRect place = mFinalPlace;
    if (height >= place.Height())
        KillTimer(kUnfoldTimer);
    else if (mbDropsUp)
        place.top = place.bottom - height;
    else
        place.bottom = place.top + height;
    MoveWindow(place);
}

void C_Gui__ComboLBoxDialog::OnTimer(UINT_PTR id)
{
    if (id == kUnfoldTimer)
        Unfold(WindowRect().Height() + std::max(mFinalPlace.Height() / mSteps, 1));
    else
        CWnd::OnTimer(id);
}

void C_Gui__ComboLBoxDialog::OnDestroy()
{
    mShadow.reset();
    mGlass.reset();
    mOwner.OnDropDownClosed();
    CWnd::OnDestroy();
}

void C_Gui__ComboLBoxDialog::OnNcPaint()
{
    CWindowDC dc(this);
    const CRect rect = WindowRect();
    DrawRectFrame(dc, 0, 0, rect.Width(), rect.Height(), mFrameColour);
}

BOOL C_Gui__ComboLBoxDialog::OnEraseBkgnd(CDC* dc)
{
    FillSolid(dc->m_hDC, ClientRect(), mBackColour);
    return TRUE;
}

void C_Gui__ComboLBoxDialog::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    constexpr int kFrame = 2;
    // The hosted window has its full size at once; only the frame around it grows.
    platform::MoveWindow(mHosted, 0, 0, cx, std::max(cy, mFinalPlace.Height() - kFrame), TRUE);
    if (mGlass)
        SetGlassPanelVisible(m_hWnd, true, mGlass);
}

// The owner chooses the field in which the user begins. While the window opens, the field that had the keyboard last
// time does not get it back.
void C_Gui__ComboLBoxDialog::OnSetFocus(CWnd* former)
{
    if (mShadow)
        CWnd::OnSetFocus(former);
}

void C_Gui__ComboLBoxDialog::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    CWnd::OnActivate(state, other, minimized);
    if (state != WA_INACTIVE || mOwner.IsUnderGlass())
        return;
    const HWND next = other ? other->m_hWnd : 0;
    const HWND opener = next ? platform::GetWindow(next, GW_OWNER) : 0;
    // Drop-downs can be nested: activating a window outside of them closes all. A window that opens from one keeps it
    // open.
    for (const C_Gui__ComboLBoxDialog* dialog = this; dialog && dialog->m_hWnd != next && dialog->m_hWnd != opener;
         dialog = dynamic_cast<C_Gui__ComboLBoxDialog*>(FromHandlePermanent(dialog->mOwnerWindow)))
        platform::PostMessage(dialog->m_hWnd, kClose, 0, 0);
}

BOOL C_Gui__ComboLBoxDialog::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != kClose)
        return CWnd::OnWndMsg(message, wParam, lParam, result);
    *result = 0;
    DestroyWindow();
    return TRUE;
}

BOOL C_Gui__ComboLBoxDialog::PreTranslateMessage(MSG* message)
{
    const bool isKey = message->message == WM_KEYDOWN;
    if (mOwner.IsList() && message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST)
        platform::KeepKey();
    // An open list or an editor inside gets the key first.
    const bool isTaken = dynamic_cast<C_Gui_DropWindow*>(FromHandlePermanent(platform::GetCapture())) ||
                         dynamic_cast<I_Gui_InPlaceEditor*>(FromHandlePermanent(message->hwnd));
    if (isKey && !isTaken && (message->wParam == VK_ESCAPE || mOwner.ClosesWith(*message))) {
        platform::KeepKey();
        PostMessage(kClose);
        return TRUE;
    }
    CWnd* owner = FromHandlePermanent(mOwnerWindow);
    return (owner && owner->PreTranslateMessage(message)) || CWnd::PreTranslateMessage(message);
}

} // namespace client
