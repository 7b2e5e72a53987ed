#include "forms/panel.h"

#include "forms/cell_host.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "forms/hosted_tab.h"
#include "forms/window_element.h"
#include "forms/windows/form_base.h"
#include "forms/windows/user_resize.h"

#include "base/records/buffer.h"
#include "comm/commands.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr UINT kLayOut = WM_USER + 75;
constexpr UINT kHostedSize = WM_USER + 87; // width and height
constexpr UINT_PTR kRepaintTimer = 13;

enum SizeMode : int32_t { kBarsUnderMouse = 3, kUnseenBars = 5 };

constexpr S_WidgetCommand kPanelCommands[] = {
    Order<&C_Feme_Panel::SetScrollPosition>(113),
    Query<&C_Feme_Panel::QueryScrollPosition>(113),
};

} // namespace

constinit const S_WidgetCommands C_Feme_Panel::kCommands{kPanelCommands};

// --- What layout code asks the window --------------------------------------------------------------------------------

SIZE C_Fe_ScrollView::GetPanelClientSize() const
{
    RECT client{};
    if (m_hWnd)
        platform::GetClientRect(m_hWnd, &client);
    return {client.right, client.bottom};
}

void C_Fe_ScrollView::SetPanelTotalSize(const SIZE& size)
{
    const auto part = [](LONG value, LONG parts) {
        constexpr WidgetLength kLineOfText{16}; // each step moves a small panel that far at least
        return std::max<LONG>(kLineOfText, value / parts);
    };
    const SIZE former = GetTotalSize();
    SetScrollSizes(size, {part(size.cx, 10), part(size.cy, 10)}, {part(size.cx, 100), part(size.cy, 100)});
    if (size.cx > 0 || size.cy > 0 || !m_hWnd)
        return;
    Invalidate();
    if (former.cx == 0 && former.cy == 0)
        return;
    // Foreign windows in the panel may paint over it while they settle.
    mRepaints = 3;
    SetTimer(kRepaintTimer, 500);
}

void C_Fe_ScrollView::OnTimer(UINT_PTR timer)
{
    if (timer != kRepaintTimer) {
        C_Gui_ScrollView::OnTimer(timer);
        return;
    }
    Invalidate();
    if (--mRepaints <= 0)
        KillTimer(kRepaintTimer);
}

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Feme_Panel::C_Feme_Panel(C_Buffer& reader, C_Client__Form* form)
    : C_Client__PanelBase(this, reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
}

C_Feme_Panel::C_Feme_Panel(C_Client__Form* form, int32_t width, int32_t height)
    : C_Client__PanelBase(this, form, COLOR_BTNTEXT, COLOR_BTNFACE)
{
    static constexpr S_ElementType kRootPanel{.container = ContainerKind::Panel,
                                              .traits = kFixedPlaces,
                                              .frame = WindowFrame::Untouched,
                                              .commands = &kCommands};
    SetType(kRootPanel);
    mAttributeWord = kVisible | kEnabled;
    SetServerRect({{0, 0, width, height}}, ReportPlace::Never);
}

C_Feme_Panel::C_Feme_Panel()
    : C_Client__PanelBase(this, nullptr, COLOR_BTNTEXT, COLOR_BTNFACE)
{
}

C_Feme_Panel::~C_Feme_Panel() = default;

void C_Feme_Panel::Complete(C_Buffer& reader)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
    if (GetSizeMode() == kBarsUnderMouse)
        SetScrollBarKind(ScrollBarKind::Sibling);
    else if (GetSizeMode() == kUnseenBars)
        SetScrollBarKind(ScrollBarKind::Unseen);
    if (!HasExStyle(kWindowless))
        CreateBareWindow();
    FinishWindow(m_hWnd);
}

void C_Feme_Panel::CreateBareWindow()
{
    const HWND parent = GetParentElement() ? GetParentElement()->FindNearestWindow() : 0;
    CheckCreated(
        CreateEx(0, nullptr, nullptr, WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, 0, 0, 0, 0, parent, GetId()));
}

bool C_Feme_Panel::CreateRootWindow(CWnd& parent)
{
    const SIZE size{GetServerRect().Size(kHorizontal), GetServerRect().Size(kVertical)};
    CheckCreated(CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, 0, 0, size.cx,
                          size.cy, parent.m_hWnd, kFirstPane));
    RegisterElementWindow(m_hWnd, this);
    return true;
}

void C_Feme_Panel::OnDestroy()
{
    // The window of another process outlives the panel: its own server decides when it closes.
    const HWND hosted = HasStyle(kHostsWindow) ? GetHostedWindow() : 0;
    if (hosted && GetWindowThreadProcessId(hosted, nullptr) != GetCurrentThreadId() && GetForm()) {
        platform::SetParent(hosted, GetForm()->GetOwnerController().GetMainFrame()->GetWindow());
        platform::PostMessage(hosted, WM_CLOSE, 0, 0);
    }
    OnWindowDestroyed(m_hWnd);
    C_Fe_ScrollView::OnDestroy();
}

void C_Feme_Panel::PostNcDestroy()
{
    delete this;
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_Panel::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    if (GetSiblingBars() && !IsShown())
        GetSiblingBars()->Show(false); // the bars would stay until the mouse moves
    if (GetForm() && m_hWnd)
        GetForm()->SetResizablePanel(*this, HasStyle(kDragEdges));
}

bool C_Feme_Panel::QueryReadOnly() const
{
    const I_CellHost* table = GetTableAround();
    return table && table->IsHostCellReadOnly(GetId());
}

COLORREF C_Feme_Panel::GetFillColour() const
{
    return GetStateBackColor(kGenericColours);
}

BOOL C_Feme_Panel::OnEraseBkgnd(CDC* dc)
{
    const bool isCovered = HasStyle(kHostsWindow) && GetParentElement();
    const C_Client__Element& painter = isCovered ? static_cast<const C_Client__Element&>(*GetParentElement()) : *this;
    PaintChildrenBackground(m_hWnd, dc->m_hDC, painter.GetStateBackColor(kGenericColours));
    return TRUE;
}

void C_Feme_Panel::OnPaint()
{
    CPaintDC dc(this); // painting the background, which this starts, is enough
}

void C_Feme_Panel::OnNcPaint()
{
    Default();
    if (GetWindowFrame() != WindowFrame::None)
        PaintFrame(kGenericColours);
}

// --- Size and scrolling ---------------------------------------------------------------------------------------------

void C_Feme_Panel::OnSize(UINT type, int cx, int cy)
{
    C_Fe_ScrollView::OnSize(type, cx, cy);
    NoteResize();
    OnResized();
    if (HasStyle(kHostsWindow) && GetHostedWindow())
        platform::MoveWindow(GetHostedWindow(), 0, 0, cx, cy, FALSE);
}

// The children's windows have moved already. Here the places follow that the elements remember.
void C_Feme_Panel::OnScrolled(int dx, int dy)
{
    C_Fe_ScrollView::OnScrolled(dx, dy);
    for (C_Client__Element* child : GetChildren()) {
        const S_Rect4& rect = child->C_Client__Element::GetWindowRect();
        child->SetOwnRect({rect.left + dx, rect.top + dy, rect.right + dx, rect.bottom + dy});
    }
}

// The form that fills this panel belongs to another process. Its layout can't be asked here, so it tells its size.
void C_Feme_Panel::OnHostedSize(const SIZE& size)
{
    if (size == mHostedSize || !GetForm())
        return;
    mHostedSize = size;
    for (C_Client__PanelBase* panel = this; panel; panel = panel->GetParentElement()) {
        if (I_CellHost* table = panel->GetCellHost())
            table->RemeasureRows();
    }
    InvalidateLayout();
    GetForm()->SetPendingGeometry();
}

bool C_Feme_Panel::MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    if (!HasStyle(kHostsWindow) || mHostedSize.cx < 0)
        return C_Client__PanelBase::MeasureContent(asked, width, height);
    const int32_t hosted[] = {mHostedSize.cx, mHostedSize.cy};
    const bool wanted[] = {asked.horizontal, asked.vertical};
    int32_t* const sizes[] = {&width, &height};
    for (const Axis axis : {kHorizontal, kVertical}) {
        if (!wanted[axis])
            continue;
        *sizes[axis] = GetLayout().contentSize[axis] = hosted[axis];
        GetLayout().isSizeKnown[axis] = true;
    }
    return true;
}

// Goes on to the next snap point.
void C_Feme_Panel::AfterScroll(Axis axis, int32_t before, UINT code)
{
    // The button was released after a step, and the view is still on its way to the next snap point.
    if (code == SB_ENDSCROLL && GetPendingSnap(axis) != -1)
        return;
    SetPendingSnap(axis, -1);
    if ((code > SB_PAGEDOWN && code != SB_ENDSCROLL) || !HasSnapPoints(axis))
        return;
    const POINT now = GetScrollPosition();
    const C_SnapPoint* point =
        FindSnapPoint(*this, axis, axis == kHorizontal ? now.x : now.y, before, static_cast<int32_t>(code));
    if (!point)
        return;
    SetPendingSnap(axis, point->position);
    EaseTo(axis == kHorizontal ? SB_HORZ : SB_VERT, point->position);
}

void C_Feme_Panel::OnHScroll(UINT code, UINT position, CWnd* bar)
{
    const int32_t before = GetScrollPosition().x;
    C_Fe_ScrollView::OnHScroll(code, position, bar);
    AfterScroll(kHorizontal, before, code);
}

void C_Feme_Panel::OnVScroll(UINT code, UINT position, CWnd* bar)
{
    const int32_t before = GetScrollPosition().y;
    C_Fe_ScrollView::OnVScroll(code, position, bar);
    AfterScroll(kVertical, before, code);
}

void C_Feme_Panel::SetScrollPosition(int32_t x, int32_t y)
{
    const int32_t wanted[] = {x, y};
    POINT target = GetScrollPosition();
    for (Axis axis : {kHorizontal, kVertical}) {
        int32_t value = wanted[axis];
        if (value < 0 || !CanScroll(axis == kHorizontal ? SB_HORZ : SB_VERT))
            continue;
        if (HasSnapPoints(axis)) {
            if (const C_SnapPoint* point = FindSnapPoint(*this, axis, value, value, SB_ENDSCROLL)) {
                value = point->position;
                SetPendingSnap(axis, value);
            }
        }
        (axis == kHorizontal ? target.x : target.y) = value;
    }
    ScrollToPosition(target);
    Relayout(false);
}

void C_Feme_Panel::QueryScrollPosition(C_Buffer& answer) const
{
    const POINT position = GetScrollPosition();
    answer.WriteInt32(position.x);
    answer.WriteInt32(position.y);
}

// --- What the user does ---------------------------------------------------------------------------------------------

void C_Feme_Panel::ReportClick()
{
    if (!Reports(kReportsClick))
        return;
    // An element in this panel keeps the focus. One elsewhere loses it, as the server would not hear of what is typed
    // there.
    if (platform::IsChild(m_hWnd, platform::GetFocus())) {
        GetForm()->CommitFocusedValue(ValueTime::NowWithBlanks);
    } else {
        platform::SetFocus(m_hWnd);
        OnFocusChange(nullptr);
    }
    SendSelectTrigger(kReportsClick);
}

void C_Feme_Panel::OnLButtonDown(UINT flags, CPoint point)
{
    if (I_CellHost* table = GetTableAround())
        table->ActivateHostCell(*this);
    if (CWnd* frame = GetForm() ? GetForm()->GetFormWindow() : nullptr) {
        POINT inForm = point;
        MapWindowPoints(m_hWnd, frame->m_hWnd, &inForm, 1);
        frame->SendMessage(WM_LBUTTONDOWN, flags, MAKELPARAM(inForm.x, inForm.y));
    }
    ReportClick();
    C_Fe_ScrollView::OnLButtonDown(flags, point);
}

// A click beside the field with the focus must not take the focus from it, so the view's own handling is left out.
int C_Feme_Panel::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    return CWnd::OnMouseActivate(topLevel, hitTest, message);
}

void C_Feme_Panel::OnParentNotify(UINT message, LPARAM lParam)
{
    C_Fe_ScrollView::OnParentNotify(message, lParam);
    if (message == WM_LBUTTONDOWN)
        ReportClick();
}

void C_Feme_Panel::OnChar(UINT character, UINT repeat, UINT flags)
{
    CWnd* frame = GetForm() ? GetForm()->GetFormWindow() : nullptr;
    if (character == VK_TAB && frame)
        frame->SendMessage(WM_CHAR, character, 0);
    C_Fe_ScrollView::OnChar(character, repeat, flags);
}

void C_Feme_Panel::OnSetFocus(CWnd* former)
{
    C_Fe_ScrollView::OnSetFocus(former);
    if (HasStyle(kHostsWindow) && GetHostedWindow()) {
        platform::SetFocus(GetHostedWindow());
        OnFocusChange(nullptr);
    }
}

bool C_Feme_Panel::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action == ShortcutAction::Press && Reports(kReportsClick)) {
        ReportClick();
        return true;
    }
    if (entry.action != ShortcutAction::MoveAndSize || entry.parameters.GetCount() < 4)
        return false;
    const int32_t x = entry.GetNumber(0);
    const int32_t y = entry.GetNumber(1);
    OnUserGeometryChanged({x, y, x + entry.GetNumber(2), y + entry.GetNumber(3)});
    return true;
}

void C_Feme_Panel::OnUserGeometryChanged(const S_Rect4& rect)
{
    C_Buffer* event = BeginEvent(COM_Msk_UpdatePosSize);
    if (!event)
        return;
    event->WriteRect(GetGeometryValues(*this, rect));
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEvent4(*event, *this,
                                   {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top});
}

LRESULT C_Feme_Panel::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_SETFOCUS:
    case WM_KILLFOCUS: UpdateFocusMarks(*this); break;
    case kUserResized: {
        const std::unique_ptr<S_Rect4> rect(reinterpret_cast<S_Rect4*>(lParam));
        OnUserGeometryChanged(*rect);
        return 0;
    }
    case kFocusHosted: OnSetFocus(nullptr); return 0;
    case kWantsKeyboardMessage:
        if (platform::GetFocus() == m_hWnd) // the form that was here before has left it
            OnSetFocus(nullptr);
        else if (platform::IsChild(platform::GetFocus(), m_hWnd))
            CWnd::SetFocus();
        return 1;
    case kTabLeavesMessage:
        if (auto* form = static_cast<C_Fe_FormBase*>(GetForm())) {
            form->SetFocusElement(this, form->GetFocusElement(), false);
            form->MoveFocusByTab(wParam);
        }
        return 1;
    case kLayOut: RecalcFormGeometry(); return 1;
    case kHostedSize: OnHostedSize({static_cast<LONG>(wParam), static_cast<LONG>(lParam)}); return 1;
    default: break;
    }
    return C_Fe_ScrollView::WindowProc(message, wParam, lParam);
}

} // namespace client
