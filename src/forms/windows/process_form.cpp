#include "forms/windows/process_form.h"

#include "forms/hosted_tab.h"
#include "forms/panel.h"
#include "forms/process_frames.h"

#include "diagnostics/html_trace.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr UINT kUpdated = WM_USER + 88; // the form sends this to itself when its layout is done

constexpr UINT_PTR kStateTimer = 19;
constexpr UINT kStatePeriod = 333;
constexpr COLORREF kBroken = 0x1AB8E6;
constexpr COLORREF kBreakpoint = 0x0000FF;

} // namespace

// --- Place in the form of another process ---------------------------------------------------------------------------

const C_StringA& C_Fe_MPFForm::SetParentElement(int32_t elementId)
{
    mParentElementId = elementId;
    return mParentProcess = mCaption.ToStringA();
}

void C_Fe_MPFForm::ExecuteDelayedContentMove()
{
    I_ProcessFrames* frames = GetProcessFrames(GetOwnerController().GetMainFrame());
    if (mParentElementId && frames)
        frames->FindMPFElement(mParentProcess, mParentElementId, GetId());
}

void C_Fe_MPFForm::OnParentElementFound(int32_t mpfId, int32_t elementId, HWND window, bool canStillCome)
{
    if (elementId != mParentElementId || (!window && canStillCome))
        return;
    const int32_t ownId = GetOwnerController().GetMainFrame()->GetMpfProcess();
    mParentElementId = 0;
    if (!window) {
        WriteHtmlTraceRow(ownId, 0, kInputIdleRow,
                          "Parent element %d for delayed move of subform content in MPFID %d already destroyed.\n",
                          elementId, mpfId);
        WriteHtmlTraceRow(ownId, 0, kInputIdleRow,
                          "Therefore deleting subform content now! (This subform will never be shown.)\n");
        RequestClose(0);
        return;
    }
    WriteHtmlTraceRow(ownId, 0, kInputIdleRow,
                      "Executing delayed move of subform content to parent element %d in MPFID %d.\n", elementId,
                      mpfId);
    platform::SetParent(m_hWnd, window);
    RECT client{};
    platform::GetClientRect(window, &client);
    MoveWindow(0, 0, client.right, client.bottom, TRUE);
    OnLaidOut(); // tells the new parent the size
    WriteHtmlTraceRow(ownId, 0, kInputIdleRow,
                      "Delayed move of subform content to parent element %d in MPFID %d executed successfully.\n",
                      elementId, mpfId);
}

void C_Fe_MPFForm::ApplyDialogUpdate(C_Buffer& reader)
{
    C_Fe_OCXForm::ApplyDialogUpdate(reader);
    PostMessage(kUpdated);
}

// A form that is not visible yet must not take the focus. It takes it when it has its place.
void C_Fe_MPFForm::OnCreated(bool uiChanged)
{
    if (platform::IsWindowVisible(m_hWnd))
        C_Fe_OCXForm::OnCreated(uiChanged);
}

// The form around this one may be about to focus one of its own fields, so it is asked first.
void C_Fe_MPFForm::TakeKeyboardFromHost()
{
    platform::PostMessage(platform::GetParent(m_hWnd), kWantsKeyboardMessage, 0, 0);
}

// The server's place counts until the window around the form gets another size. Then the form fills that window again.
void C_Fe_MPFForm::FollowPlacement()
{
    constexpr int32_t kOutOfSight = 10;
    const int32_t bars = ClientRect().Height() - GetPanel()->WindowRect().Height();
    S_PlacementWish wish = GetPlacementWish();
    wish.isInside = true;
    const S_Placement placement = ComputePlacement(mPlacement, {{0, bars}, {0, bars}}, wish);
    const CRect own = WindowRect();
    S_Rect4 rect = mPlacement.windowRect.value;
    if (placement.maximise) {
        RECT room{};
        platform::GetClientRect(platform::GetParent(m_hWnd), &room);
        rect = {0, 0, room.right, room.bottom};
    } else if (!placement.hasSize) {
        rect = {rect.left, rect.top, own.Width(), own.Height()};
    }
    if (mFormFlags & kWorkForm) {
        rect.left = 0;
        rect.top = GetSystemMetrics(SM_CYVIRTUALSCREEN) + kOutOfSight;
    }
    MoveWindow(rect.left, rect.top, rect.right, rect.bottom);
}

// The panel around the form may take its size from the form, so it is told.
void C_Fe_MPFForm::OnLaidOut()
{
    constexpr int32_t kFrame = 4;
    const SIZE size = GetPanel()->GetPanelContentSize();
    const HWND parent = platform::GetParent(m_hWnd);
    if (mParentElementId || (size == mReportedSize && parent == mReportedTo))
        return;
    mReportedSize = size;
    mReportedTo = parent;
    platform::PostMessage(parent, kSizeMessage, static_cast<WPARAM>(size.cx + kFrame), size.cy + kFrame);
}

// --- The state of its connection ------------------------------------------------------------------------------------

void C_Fe_MPFForm::RedrawFrame(bool withChildren)
{
    C_Fe_OCXForm::RedrawFrame(withChildren);
    PaintStateBorder();
}

// The content paints over the border again and again, so a timer repeats it.
void C_Fe_MPFForm::PaintStateBorder()
{
    constexpr WidgetLength kWidth{3};
    C_Connection& connection = GetOwnerController().GetConnection();
    const bool isBroken = connection.GetFeState() != C_Connection::kConnected;
    if (!m_hWnd || (!isBroken && !connection.GetRules().mbIsOnBreakpoint)) {
        if (std::exchange(mbHasBorder, false)) {
            KillTimer(kStateTimer);
            ModifyStyle(0, WS_CLIPCHILDREN);
            platform::RedrawWindow(m_hWnd, nullptr, 0, RDW_INVALIDATE | RDW_ALLCHILDREN);
        }
        return;
    }
    if (!std::exchange(mbHasBorder, true)) {
        ModifyStyle(WS_CLIPCHILDREN, 0);
        SetTimer(kStateTimer, kStatePeriod);
    }
    const COLORREF colour = isBroken ? kBroken : kBreakpoint;
    const CRect whole({}, WindowRect().Size());
    CWindowDC dc(this);
    dc.FillSolidRect(CRect(0, 0, whole.right, kWidth), colour);
    dc.FillSolidRect(CRect(0, whole.bottom - kWidth, whole.right, whole.bottom), colour);
    dc.FillSolidRect(CRect(0, 0, kWidth, whole.bottom), colour);
    dc.FillSolidRect(CRect(whole.right - kWidth, 0, whole.right, whole.bottom), colour);
}

void C_Fe_MPFForm::OnTimer(UINT_PTR timer)
{
    if (timer == kStateTimer)
        PaintStateBorder();
    else
        C_Fe_OCXForm::OnTimer(timer);
}

// Gives the focus to the first element, or to the last. A form without elements takes it itself, until Tab leads on.
static void FocusOuterElement(C_Fe_MPFForm& form, bool last)
{
    C_Client__Element* element = nullptr;
    if (const C_Client__PanelBase* panel = form.GetRootPanel())
        element = last ? C_Client__PanelBase::FindLast(*panel, TabFilter::TabStops)
                       : C_Client__PanelBase::FindFirst(*panel, TabFilter::TabStops);
    if (element && !form.IsFocusCandidate(*element))
        element = last ? form.PreviousTabStop(*element) : form.NextTabStop(*element);
    if (element && element->Is(kRadioButton))
        element = form.FindCheckedRadio(*C_Client__Form::FirstOfRadioGroup(*element));
    if (element)
        element->SetFocus(false);
    else
        platform::SetFocus(form.m_hWnd);
}

// --- Messages -------------------------------------------------------------------------------------------------------

LRESULT C_Fe_MPFForm::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CLOSE: RequestClose(0); return 0;
    case kUpdated: OnLaidOut(); return 0;
    case kTabEntersMessage:
        if (IsWindowVisible()) // it may have been moved away since
            FocusOuterElement(*this, wParam);
        return 0;
    case kFocusHosted: platform::PostMessage(platform::GetParent(m_hWnd), message, wParam, lParam); return 0;
    default: return C_Fe_OCXForm::WindowProc(message, wParam, lParam);
    }
}

} // namespace client
