/*
 * Places and runs the window that drops down under a field, and the glass panel that can cover a
 * window. Creating the window leads to OnCreate, where the owner attaches the child, the place is
 * worked out and the window is shown without activation. From then on a timer returns the mouse to
 * the child and calls the owner. The frame and its child point to each other, and whichever goes
 * first clears the other's pointer; the owner is held by reference and must outlive the frame.
 */
#include "gui/drop_frame.h"

#include "gui/monitors.h"

#include "graphics/drawing/frames.h"
#include "resources/pictures.h"

#include "platform/draw/bitmap.h"

namespace client {

namespace {

constexpr UINT_PTR kCaptureTimer = 29;

} // namespace

CRect PlaceDropDown(const RECT& field, const SIZE& size, bool& dropsUp)
{
    const CPoint centre((field.left + field.right) / 2, (field.top + field.bottom) / 2);
    // For a field with right edge 200 and bottom 70 and a size of 80 x 120, this gives 119 to 199
    // across and 71 to 191 down. The final inflation makes it 118 to 200 and 70 to 192, which
    // touches the field.
    CRect place(field.right - size.cx - 1, field.bottom + 1, field.right - 1, field.bottom + 1 + size.cy);
    dropsUp = ClampRectToWorkArea(place, centre) & kBottomMoved;
    // If the bottom had to move, the place goes above the field instead: with a field top of 900
    // it ends at 899, and at 900 once inflated. The second clamp keeps it on the screen there,
    // too.
    if (dropsUp) {
        OffsetRect(&place, 0, field.top - 1 - place.bottom);
        ClampRectToWorkArea(place, centre);
    }
    place.InflateRect(1, 1);
    return place;
}

// --- The child ------------------------------------------------------------------------------------------------------

I_Gui__FrameDialogChild::~I_Gui__FrameDialogChild()
{
    if (mDialog)
        mDialog->mChild = nullptr;
}

// --- The frame ------------------------------------------------------------------------------------------------------

C_Gui__FrameDialog::C_Gui__FrameDialog(I_Gui__FrameDialogOwner& owner, I_Gui__FrameDialogChild& child)
    : mOwner(owner)
    , mChild(&child)
{
    child.mDialog = this;
}

C_Gui__FrameDialog::~C_Gui__FrameDialog()
{
    if (mChild)
        mChild->mDialog = nullptr;
}

void C_Gui__FrameDialog::CreateDropDownWindow()
{
    constexpr UINT kLook = 250; // milliseconds
    CreateEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, nullptr, nullptr, WS_POPUP | WS_BORDER, 0, 0, 0, 0, 0,
             0);
    SetTimer(kCaptureTimer, kLook);
}

int C_Gui__FrameDialog::OnCreate(CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) != 0)
        return -1;
    // The child's window must exist before Place can size it. OnDropShown comes after Place, so
    // DropsUp is already right, but before the window is visible.
    mOwner.OnDropAttached(*this);
    Place();
    mOwner.OnDropShown(*this);
    ShowWindow(SW_SHOWNA);
    mShadow = std::make_unique<C_Gui__Shadow>(m_hWnd, true);
    return 0;
}

void C_Gui__FrameDialog::Place()
{
    const SIZE size = mOwner.GetDropSize();
    const CRect place = PlaceDropDown(mOwner.GetDropAnchor(), size, mbDropsUp);
    SetWindowPos(HWND_TOPMOST, place.left, place.top, place.Width(), place.Height(), SWP_NOACTIVATE);
    // The child gets the size without the frame, as the border takes the extra pixel on each side.
    if (mChild)
        platform::SetWindowPos(mChild->GetChildWindow(), 0, 0, 0, size.cx, size.cy,
                               SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void C_Gui__FrameDialog::OnDestroy()
{
    KillTimer(kCaptureTimer);
    mShadow.reset();
    mOwner.OnDropClosed();
    CWnd::OnDestroy();
}

BOOL C_Gui__FrameDialog::OnEraseBkgnd(CDC* dc)
{
    FillSolid(dc->m_hDC, ClientRect(), mOwner.GetDropBackColour());
    return TRUE;
}

void C_Gui__FrameDialog::OnNcPaint()
{
    CWindowDC dc(this);
    const CRect rect = WindowRect();
    DrawRectFrame(dc, 0, 0, rect.Width(), rect.Height(), mOwner.GetDropFrameColour());
}

// Another window, such as a scroll bar, may have taken the mouse. The child gets it back when that is done.
void C_Gui__FrameDialog::OnTimer(UINT_PTR)
{
    // The mouse is taken only when no window of this thread holds it, so dragging a scroll bar is
    // not interrupted.
    if (mChild && !platform::GetCapture())
        platform::SetCapture(mChild->GetChildWindow());
    mOwner.OnDropTick();
}

// --- The glass panel ------------------------------------------------------------------------------------------------

BOOL C_Gui__qTDGlassPanel::OnSetCursor(CWnd*, UINT, UINT)
{
    SetCursor(LoadCursor(0, kReplayCursor));
    return TRUE;
}

void SetGlassPanelVisible(HWND window, bool show, std::unique_ptr<C_Gui__qTDGlassPanel>& panel)
{
    if (!show) {
        panel.reset();
        return;
    }
    // The panel object can outlast its window, which is destroyed along with its parent; then a
    // new one is made.
    if (!panel || !panel->m_hWnd) {
        panel = std::make_unique<C_Gui__qTDGlassPanel>();
        panel->CreateEx(WS_EX_TRANSPARENT, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, window, 0);
    }
    RECT client;
    GetClientRect(window, &client);
    // Runs on every call with show set, so calling again after a resize fits the panel to the
    // client area and puts it back on top.
    panel->SetWindowPos(HWND_TOP, 0, 0, client.right, client.bottom, SWP_NOACTIVATE);
}

} // namespace client
