#include "inputs/combo_box.h"

#include "forms/layout/geometry.h"
#include "forms/windows/form_tooltip.h"

#include "base/packing/digests.h"
#include "base/process/client_settings.h"
#include "base/process/input_state.h"
#include "base/text/base64.h"
#include "base/xml/xml_string.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/number_text.h"

#include "platform/controls/button.h"
#include "platform/system/formatting.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

enum ComboAttribute : uint32_t {
    kTextCentred = 0x40,
    kTextRight = 0x80,
    kListOnly = 0x1000,
    kServerMenu = 0x2000,
    kVerticallyCentred = 0x40000,
    kAtBottom = 0x80000,
};
constexpr uint32_t kHoverFrame = 0x1; // of the style word: the frame lights up under the mouse
constexpr int32_t kFrame = 4;
constexpr UINT_PTR kHoverTimer = 12;

} // namespace

// --- Life -----------------------------------------------------------------------------------------------------------

C_Feme_BaseCombobox::C_Feme_BaseCombobox(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , mButton(*this)
    , mList(*this)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
    GetController()->RegisterFormatElement(this);
}

C_Feme_BaseCombobox::~C_Feme_BaseCombobox() = default;

void C_Feme_BaseCombobox::CreateElementWindow()
{
    constexpr int kEditId = 102;
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    CheckCreated(mButton.CreateFor(*this));
    CheckCreated(CreateEdit(kEditId));
    RegisterElementWindow(GetEditWindow().m_hWnd, this, WindowRole::Inner);
}

void C_Feme_BaseCombobox::OnDestroy()
{
    mList.Close();
    UnregisterElementWindow(GetEditWindow().m_hWnd, WindowRole::Inner);
    T_WindowElement::OnDestroy();
}

bool C_Feme_BaseCombobox::CreateEdit(int id)
{
    const DWORD alignment = mAttributeWord & kTextCentred ? ES_CENTER
                            : mAttributeWord & kTextRight ? ES_RIGHT
                                                          : ES_LEFT;
    constexpr DWORD kStyle = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | ES_AUTOHSCROLL;
    return GetEditWindow().CreateEx(0, u"EDIT", nullptr, kStyle | alignment, 0, 0, 0, 0, m_hWnd, id);
}

int32_t C_Feme_BaseCombobox::GetVerticalPlacement() const
{
    return mAttributeWord & kVerticallyCentred ? C_Gui_EditLineBase::kCentre
           : mAttributeWord & kAtBottom        ? C_Gui_EditLineBase::kBottom
                                               : C_Gui_EditLineBase::kTop;
}

bool C_Feme_BaseCombobox::IsOwnWindow(HWND window) const
{
    return window && (window == m_hWnd || platform::IsChild(m_hWnd, window));
}

void C_Feme_BaseCombobox::ReadSizes(C_Buffer& reader)
{
    if (GetProtocol() >= 613)
        reader.ReadInt32(mVisibleRows);
    else
        mVisibleRows = GetServerRect()[kBottom];
    if (ReadInsets(reader, 768))
        UpdateFont();
}

// Servers answer what somebody types with entries that fit.
uint32_t C_Feme_BaseCombobox::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = T_WindowElement::ApplyServerUpdate(reader);
    if (C_Fe__Listbase::AreItemsIn(groups) && mList.IsOpen() && !mList.ShowNewItems())
        HighlightCurrent();
    return groups;
}

bool C_Feme_BaseCombobox::ReadNumberList(C_Fe__NumListbase& items, C_Buffer& reader, uint32_t groups)
{
    const double former = items.GetItem(mCurrentIndex);
    items.ReadList(reader, groups);
    if (!EqualDoubleOrBothNaN(former, items.GetItem(mCurrentIndex)))
        mCurrentIndex = -1;
    const int32_t chosen = items.IsSelectionIn(groups) ? items.GetFirstChosen() : -1;
    if (chosen < 0 || chosen >= items.GetItemCount())
        return false;
    ApplySelection(chosen);
    mCurrentIndex = chosen;
    return true;
}

void C_Feme_BaseCombobox::ReadFocusColours(C_Buffer& reader)
{
    reader.ReadUInt32(mFocusFore);
    reader.ReadUInt32(mFocusBack);
    QueueRedraw();
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_BaseCombobox::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    ApplyWindowStyles(FrameStyle::ClientEdge);
    const bool isEnabled = IsInsideEnabled();
    const bool isReadOnly = IsInsideReadOnly();
    GetEditWindow().EnableWindow(isEnabled);
    GetEditWindow().SendMessage(EM_SETREADONLY, isReadOnly || IsListOnly());
    mButton.EnableWindow(isEnabled && !isReadOnly);
    if (!IsOpenToInput(*this))
        mList.Close();
    LayOut();
    QueueRedraw();
}

void C_Feme_BaseCombobox::QueueRedraw()
{
    T_WindowElement::QueueRedraw();
    if (!m_hWnd)
        return;
    GetEditWindow().RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME);
    mButton.Invalidate(FALSE);
}

void C_Feme_BaseCombobox::SetHorizontalAlignment(int32_t alignment)
{
    if (alignment < 0 || alignment > 2)
        return;
    const DWORD style = alignment == 1 ? ES_CENTER : alignment == 2 ? ES_RIGHT : ES_LEFT;
    if (GetEditWindow().ModifyStyle(ES_CENTER | ES_RIGHT, style))
        GetEditWindow().Invalidate(FALSE);
}

int32_t C_Feme_BaseCombobox::GetContentHeight() const
{
    const S_Rect4* insets = GetInsets();
    return GetFontHeight(C_Client__Element::GetFont()) + 1 + (insets ? insets->top + insets->bottom : 0) +
           (HasFrameStyle() ? kFrame : 0);
}

bool C_Feme_BaseCombobox::UpdateFont()
{
    const int32_t height = GetContentHeight();
    const bool changed = std::exchange(mContentHeight, height) != height;
    // A field that keeps its size keeps that of its content.
    if (GetEdgeMode(kBottom) == kModeFix) {
        S_ServerRect rect = GetServerRect();
        rect[kBottom] = height;
        SetServerRect(rect, false, true);
    }
    if (m_hWnd)
        GetEditWindow().SetFont(C_Client__Element::GetFont());
    QueueRedraw();
    return changed;
}

bool C_Feme_BaseCombobox::MeasureContentSize(bool horizontal, bool, int32_t, int32_t, int32_t& width, int32_t& height)
{
    width = 0;
    height = mContentHeight;
    if (horizontal)
        width = MeasureTextWidth(GetShownText(), C_Client__Element::GetFont()) + GetArrowWidth() + kFrame +
                GetSystemMetrics(SM_CXVSCROLL) + (HasFrameStyle() ? kFrame : 0);
    ClampContentSize(*this, kHorizontal, width);
    ClampContentSize(*this, kVertical, height);
    return true;
}

void C_Feme_BaseCombobox::OnSize(UINT type, int cx, int cy)
{
    T_WindowElement::OnSize(type, cx, cy);
    LayOut();
}

void C_Feme_BaseCombobox::LayOut()
{
    const CRect client = ClientRect();
    if (!mButton.m_hWnd || !GetEditWindow().m_hWnd)
        return;
    GetEditWindow().MoveWindow(PlaceEdit({0, client.top, mButton.LayOut(client), client.bottom}));
}

void C_Feme_BaseCombobox::OnPaint()
{
    CPaintDC dc(this);
    PaintChildrenBackground(m_hWnd, dc.m_hDC, GetStateBackColor(kEditorColours));
}

void C_Feme_BaseCombobox::OnNcPaint()
{
    CWindowDC dc(this);
    if (!HasFrameStyle())
        return;
    DrawBorder(kEditorColours, dc.m_hDC, platform::GetFocus());
    mButton.PaintSurround(dc.m_hDC);
    if (mbHovering && IsInsideEnabled() && !t_SnapshotRendering) {
        const CRect window = WindowRect();
        DrawRectFrame(dc, 0, 0, window.Width(), window.Height(), GetSysColor(COLOR_HIGHLIGHT));
    }
}

void C_Feme_BaseCombobox::SetHovering(bool on)
{
    constexpr UINT kPeriod = 100; // milliseconds; the mouse also leaves without moving
    mbHovering = on;
    if (on)
        SetTimer(kHoverTimer, kPeriod);
    else
        KillTimer(kHoverTimer);
    RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME);
}

BOOL C_Feme_BaseCombobox::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (!mbHovering && HasStyle(kHoverFrame))
        SetHovering(true);
    if (!ShowsArrow())
        return T_WindowElement::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(0, IDC_ARROW));
    return TRUE;
}

void C_Feme_BaseCombobox::OnTimer(UINT_PTR id)
{
    POINT mouse;
    GetCursorPos(&mouse);
    if (id != kHoverTimer)
        T_WindowElement::OnTimer(id);
    else if (!IsOwnWindow(WindowFromPoint(mouse)))
        SetHovering(false);
}

HBRUSH C_Feme_BaseCombobox::PaintEditBackground(CDC& dc, UINT kind)
{
    return PaintBackground(kEditorColours, dc, kind, true);
}

// --- List -----------------------------------------------------------------------------------------------------------

bool C_Feme_BaseCombobox::IsListOnly() const
{
    return mAttributeWord & kListOnly;
}

void C_Feme_BaseCombobox::OpenDropDown(bool pressed)
{
    if (!IsOpenToInput(*this) || mList.IsOpen())
        return;
    GetEditWindow().SetFocus();
    S_DropListLook look;
    look.font = C_Client__Element::GetFont();
    look.fore = GetStateForeColor(kEditorColours);
    look.back = GetStateBackColor(kEditorColours);
    look.frame = mAttributeWord & kColouredFrame ? GetFrameColor() : 0;
    if (look.frame >= kColourNotSet)
        look.frame = GetSysColor(COLOR_BTNSHADOW);
    look.rows = mVisibleRows;
    if (mList.Open(WindowRect(), look, pressed))
        HighlightCurrent();
}

// Whoever has typed the beginning of an entry chooses it with Down and Enter.
void C_Feme_BaseCombobox::HighlightCurrent()
{
    const int32_t current = FindCurrentItem();
    if (const int32_t like = current < 0 ? mList.ShowText(GetShownText().GetView()) : current; like >= 0)
        mList.Highlight(like);
}

void C_Feme_BaseCombobox::OnListClosed()
{
    if (I_FormToolTip* tip = GetForm() && !mList.GetTypedText().IsEmpty() ? GetForm()->GetToolTip() : nullptr)
        tip->Hide();
}

void C_Feme_BaseCombobox::SelectItem(int32_t index)
{
    if (index < 0 || index >= GetItemCount())
        return;
    if (index != mCurrentIndex) {
        if (C_Buffer* event = BeginEvent(COM_SelectTrigger)) {
            if (GetProtocol() >= 515)
                event->WriteInt32(GetInputState());
            event->WriteInt32(index);
            ApplySelection(index);
            mCurrentIndex = index;
            if (C_EventRecorder* recorder = GetController()->GetRecorder())
                recorder->RecordTestEventXY(*event, *this, index, GetItemText(index));
        }
    }
    GetEditWindow().SetFocus();
}

// --- Keys -----------------------------------------------------------------------------------------------------------

bool C_Feme_BaseCombobox::HandleKey(UINT key)
{
    const bool isOpen = mList.IsOpen();
    switch (key) {
    case VK_TAB:
    case VK_F1: return true;
    case VK_RETURN:
    case VK_ESCAPE:
        if (isOpen) {
            const int32_t chosen = mList.GetHighlighted();
            mList.Close();
            if (key == VK_RETURN)
                SelectItem(chosen);
        }
        return true;
    case VK_F4: isOpen ? mList.Close() : OpenDropDown(false); return true;
    case VK_DOWN:
        if (isOpen)
            mList.MoveHighlight(1);
        else
            OpenDropDown(false);
        return true;
    case VK_UP: mList.MoveHighlight(-1); return true;
    case VK_NEXT: mList.MoveHighlight(mList.GetPage()); return true;
    case VK_PRIOR: mList.MoveHighlight(-mList.GetPage()); return true;
    case VK_DELETE:
        if (!IsListOnly())
            mCurrentIndex = -1;
        [[fallthrough]];
    case VK_HOME:
    case VK_END:
    case VK_LEFT:
    case VK_RIGHT:
        // Whoever wants to edit what can only be chosen sees what there is. Letters come as characters.
        if (IsListOnly())
            OpenDropDown(false);
        return IsListOnly();
    default: return false;
    }
}

bool C_Feme_BaseCombobox::HandleCharacter(UINT character)
{
    if (character == VK_TAB) {
        if (const CWnd* form = GetForm()->GetFormWindow())
            form->SendMessage(WM_CHAR, VK_TAB);
        return true;
    }
    StartHoverTimer();
    if (character == VK_RETURN || character == VK_ESCAPE) {
        if (character == VK_RETURN && !IsListOnly())
            SendChangedValue(this, true, false);
        return true;
    }
    if (!IsListOnly() || (character < u' ' && character != VK_BACK))
        return false;
    OpenDropDown(false);
    SelectItem(mList.TypeAhead(static_cast<char16_t>(character)));
    ShowTypedText();
    return true;
}

void C_Feme_BaseCombobox::ShowTypedText()
{
    constexpr POINT kPlace{10, -32}; // from the right upper corner
    I_FormToolTip* tip = GetForm()->GetToolTip();
    if (!tip || !mList.IsOpen())
        return;
    const CRect window = WindowRect();
    tip->ShowTipAt(mList.GetTypedText(), {window.right + kPlace.x, window.top + kPlace.y}, true);
}

void C_Feme_BaseCombobox::OnTyped(const C_StringU& text)
{
    if (IsInsideReadOnly())
        return;
    mCurrentIndex = -1;
    C_StringU typed = text;
    typed.TrimRight();
    mList.ShowText(typed.GetView());
}

BOOL C_Feme_BaseCombobox::OnMouseWheel(UINT flags, SHORT delta, CPoint point)
{
    if (!mList.IsOpen())
        return T_WindowElement::OnMouseWheel(flags, delta, point);
    mList.Wheel(delta);
    return TRUE;
}

BOOL C_Feme_BaseCombobox::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (LOWORD(wParam) != C_Fe__ComboboxButton::kId || HIWORD(wParam) != BN_CLICKED)
        return T_WindowElement::OnCommand(wParam, lParam);
    OpenDropDown(false);
    return TRUE;
}

// --- Focus and value ------------------------------------------------------------------------------------------------

// The edit part has the keyboard, and tells about it.
LRESULT C_Feme_BaseCombobox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_SETFOCUS || !GetEditWindow().m_hWnd)
        return T_WindowElement::WindowProc(message, wParam, lParam);
    GetEditWindow().SetFocus();
    return 0;
}

void C_Feme_BaseCombobox::OnEditFocus(bool gained, HWND other)
{
    if (gained && GetController()->AreFocusReportsOn())
        OnFocusChange(nullptr);
    else if (!gained && other != m_hWnd)
        mList.Close();
    RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME);
    GetEditWindow().RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); // its margins, too
}

void C_Feme_BaseCombobox::OnEditContextMenu(CPoint point)
{
    DefaultPopupPosition(point); // opened with a key
    GetEditWindow().SetFocus();
    if (!(mAttributeWord & kServerMenu) || !SendMenuRequest(point))
        ShowEditMenuAt(point);
}

void C_Feme_BaseCombobox::ShowTracked()
{
    if (g_ClientSettings.standardPopup)
        AppendEditMenu(*GetPopup());
    TrackPopup(GetEditWindow().m_hWnd, GetRequestedPoint());
}

bool C_Feme_BaseCombobox::SendChangedValue(C_Client__Element* cause, bool commit, bool flag)
{
    return SendFieldValue(*this, cause, commit, [this, flag](C_Buffer& buffer) {
        const bool changed = WriteChangedValue(buffer, flag);
        if (changed)
            mCurrentIndex = -1;
        return changed;
    });
}

bool C_Feme_BaseCombobox::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action == ShortcutAction::SetValue) {
        TakeFocusForAction();
        ShowActionValue(entry.text);
        SendChangedValue(this, true, false);
        return true;
    }
    if (entry.action != ShortcutAction::ChooseEntry)
        return false;
    TakeFocusForAction();
    const int32_t index = FindRecordedItem(entry, GetItemCount(), [this](int32_t i) { return GetItemText(i); });
    if (index >= 0) {
        mCurrentIndex = -1; // a choice, also of the entry that is shown
        SelectItem(index);
    }
    return true;
}

void C_Feme_BaseCombobox::WriteXmlContent(C_XmlString& xml) const
{
    const C_StringU text = GetValueText();
    xml.WriteElementU(u"L", text);
    C_Buffer content;
    content.WriteStringU(text);
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

} // namespace client
