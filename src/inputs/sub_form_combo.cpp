#include "inputs/sub_form_combo.h"

#include "inputs/field_element.h"

#include "base/records/archived_values.h"
#include "comm/commands.h"
#include "graphics/drawing/focus_line.h"
#include "gui/lengths.h"

#include "platform/controls/button.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

enum SubFormAttribute : uint32_t {
    kViewListOnly = 0x1000, // a click on the closed view opens, too
    kTabCloses = 0x2000,
    kCloses = 0x8000, // acts once, as kOpens: ApplyStyles takes the bits out
    kOpens = 0x10000,
};
constexpr uint32_t kReportsOpen = 0x10, kReportsClose = 0x20;
constexpr UINT kOpen = WM_USER + 57, kFollowContent = WM_USER + 58;
constexpr int32_t kAsContent = -1; // as drop-down height: as high as the content

} // namespace

C_Feme_SubmaskeCombobox::C_Feme_SubmaskeCombobox(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_WINDOWTEXT, COLOR_WINDOW, true)
    , mButton(*this)
{
}

void C_Feme_SubmaskeCombobox::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    CheckCreated(mButton.CreateFor(*this));
}

void C_Feme_SubmaskeCombobox::OnDestroy()
{
    CloseDropDown();
    T_WindowContainer::OnDestroy();
}

bool C_Feme_SubmaskeCombobox::IsOwnWindow(HWND window) const
{
    return window && (window == m_hWnd || window == mButton.m_hWnd);
}

void C_Feme_SubmaskeCombobox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kSizeGroup = 0x10000, kButtonImageGroup = 0x20000;
    if (groups & kSizeGroup) {
        C_Rect size;
        size.ReadNested(reader);
        mDropDownWidth = size.right;
        mDropDownHeight = size.bottom;
        if (mDialog.m_hWnd)
            mDialog.RepositionDropDown();
    }
    if (groups & kButtonImageGroup && GetProtocol() >= since::kButtonPictures)
        mButton.UpdateButtonImage(reader.ReadInt32Or(-1));
}

// --- The two panels -------------------------------------------------------------------------------------------------

C_Client__PanelBase* C_Feme_SubmaskeCombobox::GetPanelAt(int32_t index) const
{
    return index < GetChildren().GetCount() ? GetChildren()[index]->AsPanel() : nullptr;
}

void C_Feme_SubmaskeCombobox::AddChild(C_Client__Element* child)
{
    T_WindowContainer::AddChild(child);
    if (IndexOfChild(child) == 1)
        child->SetShownInHoverState(false); // the form stays hidden until it drops down
}

void C_Feme_SubmaskeCombobox::ResizeToContent()
{
    if (!mButton.m_hWnd)
        return;
    const CRect client = ClientRect();
    const int32_t right = mButton.LayOut(client);
    if (C_Client__PanelBase* closed = GetClosedPanel()) {
        closed->SetWindowRect({0, 0, right, client.bottom}, RectFor::FixedLayout);
        closed->RecalcFormGeometry();
    }
    if (C_Client__PanelBase* dropped = mDialog.m_hWnd ? GetDropDownPanel() : nullptr)
        dropped->RecalcFormGeometry(); // the server may have put more into it
}

// The combo box is as large as the closed view with the button beside it.
bool C_Feme_SubmaskeCombobox::MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    const bool isKnown = T_WindowContainer::MeasureContent(asked, width, height);
    C_Client__PanelBase* closed = GetClosedPanel();
    if (!closed)
        return isKnown;
    const bool wanted[] = {asked.horizontal, asked.vertical};
    int32_t* const sizes[] = {&width, &height};
    const C_Client__MskAlignment* anchoring = closed->GetAnchoring();
    const bool fits[] = {anchoring && anchoring->HasContentEdge(kHorizontal),
                         anchoring && anchoring->HasContentEdge(kVertical)};
    int32_t content[2] = {};
    closed->MeasureContent({.horizontal = fits[kHorizontal], .vertical = fits[kVertical]}, content[kHorizontal],
                           content[kVertical]);
    for (const Axis axis : {kHorizontal, kVertical}) {
        if (!wanted[axis])
            continue;
        // The closed view itself is as large as the combo box leaves it, so the size that the server gave counts.
        *sizes[axis] = (fits[axis] ? content[axis] : closed->GetServerRect().Size(axis)) +
                       (HasFrameStyle() ? kFieldFrame : 0) + (axis == kHorizontal ? GetSystemMetrics(SM_CXVSCROLL) : 0);
        GetLayout().contentSize[axis] = *sizes[axis];
        GetLayout().isSizeKnown[axis] = true;
    }
    return true;
}

void C_Feme_SubmaskeCombobox::OnLayoutInvalidated()
{
    if (mDialog.m_hWnd)
        PostMessage(kFollowContent); // handled once the layout is done
}

// The server may fill the dropped-down form only after it has opened, so its size and first focus are set again.
void C_Feme_SubmaskeCombobox::FollowContent()
{
    C_Client__PanelBase* panel = GetDropDownPanel();
    if (!mDialog.m_hWnd || !panel)
        return;
    if (mDropDownHeight == kAsContent)
        mDialog.RepositionDropDown();
    const HWND focus = platform::GetFocus();
    if (!IsUnderGlass() && (focus == mDialog.m_hWnd || focus == panel->GetHwnd()))
        panel->FocusFirstChild();
}

void C_Feme_SubmaskeCombobox::OnSize(UINT type, int cx, int cy)
{
    T_WindowContainer::OnSize(type, cx, cy);
    NoteResize();
    ResizeToContent();
}

// --- Opening and closing the drop-down form -------------------------------------------------------------------------

void C_Feme_SubmaskeCombobox::OpenDropDown()
{
    const bool hasJustClosed = mClosingClick.IsGoingOn() && !IsUnderGlass(); // in a replay no click has closed it
    C_Client__PanelBase* panel = GetDropDownPanel();
    CWnd* formWindow = GetForm()->GetFormWindow();
    if (!panel || !panel->GetHwnd() || !formWindow || mDialog.m_hWnd || !IsOpenToInput(*this) || hasJustClosed)
        return;
    COLORREF frame = GetFrameColor();
    if (frame >= kColourNotSet)
        frame = GetSysColor(COLOR_BTNSHADOW);
    panel->SetShownInHoverState(true);
    panel->SetTabWraps(true);
    // If the combo box stands in a dropped-down form itself, that window owns the new one.
    auto* outer = dynamic_cast<C_Gui__ComboLBoxDialog*>(FromHandlePermanent(GetAncestor(m_hWnd, GA_ROOT)));
    if (!mDialog.ShowDropDown(outer ? *outer : *formWindow, panel->GetHwnd(), frame, panel->GetBackColor()))
        return;
    C_EventRecorder* recorder = GetController()->GetRecorder();
    if (Reports(kReportsOpen) || recorder)
        if (C_Buffer* event = BeginEvent(COM_OpenTrigger); event && recorder)
            recorder->RecordAction(*event, *this, ShortcutAction::DropDown, "%s", ""); // without parameters
    panel->RecalcFormGeometry();
    if (!IsUnderGlass())
        panel->FocusFirstChild();
}

bool C_Feme_SubmaskeCombobox::IsUnderGlass() const
{
    return GetController()->IsRecorderReplaying();
}

void C_Feme_SubmaskeCombobox::CloseDropDown()
{
    if (mDialog.m_hWnd)
        mDialog.DestroyWindow();
}

// The panel must go back to the combo box before the window that dropped down is destroyed.
void C_Feme_SubmaskeCombobox::OnDropDownClosed()
{
    mClosingClick.Note();
    if (C_Client__PanelBase* panel = GetDropDownPanel(); panel && panel->GetHwnd()) {
        GetForm()->CommitFocusedValue(ValueTime::NowWithBlanks);
        const HWND focus = platform::GetFocus();
        const bool hadKeyboard = platform::IsChild(panel->GetHwnd(), focus);
        // The keyboard may have left for something that is no field, such as a title bar or another program. Then the
        // user comes back to the combo box.
        C_Client__Element* const field = IsUnderGlass() ? nullptr : GetForm()->GetFocusElement();
        const bool wasInside = hadKeyboard || (field && platform::IsChild(panel->GetHwnd(), field->GetHwnd()));
        const bool isInForm = hadKeyboard || GetAncestor(focus, GA_ROOT) == GetAncestor(m_hWnd, GA_ROOT);
        panel->SetShownInHoverState(false);
        platform::ShowWindow(panel->GetHwnd(), SW_HIDE);
        platform::SetParent(panel->GetHwnd(), m_hWnd);
        if (wasInside && !IsDetached()) {
            if (isInForm)
                platform::SetFocus(m_hWnd);
            else if (GetForm()->GetTopId() == GetController()->GetActiveFormId())
                OnFocusChange(nullptr);
            else // the other form has told the server that the user left the field
                GetForm()->SetFocusElement(this, field, false);
        }
    }
    if (IsDetached())
        return;
    C_Buffer* event = Reports(kReportsClose) ? BeginEvent(COM_CloseTrigger) : nullptr;
    if (C_EventRecorder* recorder = GetController()->GetRecorder()) {
        if (!event)
            event = GetController()->GetConnection().GetComBuffer();
        if (event)
            recorder->RecordTestEventPlain(*event, *this);
    }
}

void C_Feme_SubmaskeCombobox::GetDropDownPlacement(RECT& field, SIZE& size)
{
    constexpr int32_t kFrame = 2;
    field = WindowRect();
    size.cx = (mDropDownWidth > 0 ? mDropDownWidth : WindowRect().Width()) - kFrame;
    size.cy = mDropDownHeight - kFrame;
    C_Client__PanelBase* panel = GetDropDownPanel();
    if (mDropDownHeight == kAsContent) {
        constexpr WidgetLength kWithoutContent{100};
        const bool hasHeight = panel && panel->RecalcGeometryForWidth(size.cx);
        size.cy = hasHeight ? panel->GetLayout().Size(kVertical) : kWithoutContent;
    }
    if (!panel)
        return;
    panel->SetWindowRect({0, 0, size.cx, size.cy}, RectFor::FixedLayout);
    if (mDropDownHeight == kAsContent && GetWindowLong(panel->GetHwnd(), GWL_STYLE) & WS_HSCROLL) {
        size.cy += GetSystemMetrics(SM_CYHSCROLL); // the last row stays above the bar
        panel->SetWindowRect({0, 0, size.cx, size.cy}, RectFor::FixedLayout);
    }
}

bool C_Feme_SubmaskeCombobox::ClosesWith(const MSG& key)
{
    return key.wParam == VK_TAB && mAttributeWord & kTabCloses;
}

bool C_Feme_SubmaskeCombobox::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::Close && entry.action != ShortcutAction::DropDown)
        return false;
    // The focus stays where it is: recordings hold its moves as events of their own.
    if (entry.action == ShortcutAction::DropDown)
        OpenDropDown();
    else
        CloseDropDown();
    return true;
}

// --- Input ----------------------------------------------------------------------------------------------------------

BOOL C_Feme_SubmaskeCombobox::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message == kOpen)
        OpenDropDown();
    else if (message == kFollowContent)
        FollowContent();
    else
        return T_WindowContainer::OnWndMsg(message, wParam, lParam, result);
    return TRUE;
}

BOOL C_Feme_SubmaskeCombobox::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (LOWORD(wParam) != C_Fe__ComboboxButton::kId || HIWORD(wParam) != BN_CLICKED)
        return T_WindowContainer::OnCommand(wParam, lParam);
    OpenDropDown();
    return TRUE;
}

void C_Feme_SubmaskeCombobox::OnParentNotify(UINT message, LPARAM lParam)
{
    T_WindowContainer::OnParentNotify(message, lParam);
    POINT mouse;
    GetCursorPos(&mouse);
    if (LOWORD(message) == WM_LBUTTONDOWN && mAttributeWord & kViewListOnly && WindowFromPoint(mouse) != mButton.m_hWnd)
        PostMessage(kOpen); // handled once the click is over
}

void C_Feme_SubmaskeCombobox::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_DOWN || key == VK_F4)
        OpenDropDown();
    else
        T_WindowContainer::OnKeyDown(key, repeat, flags);
}

void C_Feme_SubmaskeCombobox::OnSysKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_DOWN)
        OpenDropDown();
    else
        T_WindowContainer::OnSysKeyDown(key, repeat, flags);
}

void C_Feme_SubmaskeCombobox::OnChar(UINT character, UINT repeat, UINT flags)
{
    if (character == VK_TAB)
        PassTabOn(*this);
    else
        T_WindowContainer::OnChar(character, repeat, flags);
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_SubmaskeCombobox::ApplyStyles(uint32_t oldAttributes)
{
    const uint32_t orders = mAttributeWord & (kOpens | kCloses);
    mAttributeWord &= ~orders;
    T_WindowContainer::ApplyStyles(oldAttributes);
    mButton.EnableWindow(IsInsideEnabled() && !IsInsideReadOnly());
    if (!IsOpenToInput(*this))
        CloseDropDown();
    if (orders & kOpens)
        PostMessage(kOpen);
    else if (orders & kCloses)
        CloseDropDown();
}

void C_Feme_SubmaskeCombobox::QueueRedraw()
{
    T_WindowContainer::QueueRedraw();
    if (mButton.m_hWnd)
        mButton.Invalidate(FALSE);
}

void C_Feme_SubmaskeCombobox::OnPaint()
{
    CPaintDC dc(this);
    const C_Client__PanelBase* closed = GetClosedPanel();
    PaintChildrenBackground(m_hWnd, dc.m_hDC, closed && closed->IsShown() ? closed->GetBackColor() : GetBackColor());
}

void C_Feme_SubmaskeCombobox::OnNcPaint()
{
    CWindowDC dc(this);
    if (!HasFrameStyle())
        return;
    DrawBorder(kGenericColours, dc.m_hDC, platform::GetFocus());
    DrawFocusLine(dc.m_hDC, m_hWnd);
    mButton.PaintSurround(dc.m_hDC);
}

void C_Feme_SubmaskeCombobox::AfterSnapshotPaint(HDC dc)
{
    if (!mDialog.m_hWnd)
        return;
    mDialog.EndUnfolding();
    C_Gui__Snapshot picture(mDialog.m_hWnd, C_Gui__Snapshot::Area::Window);
    RenderTree(mDialog.m_hWnd, picture);
    GpBitmap* bitmap = nullptr;
    if (GdipCreateBitmapFromHBITMAP(picture.DetachBitmap(), 0, &bitmap) != GpStatus::Ok)
        return;
    POINT origin; // the origin of this window in the snapshot
    GetViewportOrgEx(dc, &origin);
    const CRect dialog = mDialog.WindowRect();
    POINT corner{dialog.left, dialog.top};
    ScreenToClient(&corner);
    GetCurrentSnapshot()->AddImage(GpBitmapOwner(bitmap), origin.x + corner.x, origin.y + corner.y);
}

} // namespace client
