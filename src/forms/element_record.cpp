// The records of an element: all that the server says when it creates or changes one.
#include "base/records/buffer.h"
#include "forms/context_menu.h"
#include "forms/form.h"
#include "forms/window_element.h"
#include "forms/windows/form_tooltip.h"

#include "platform/window/window.h"

namespace client {

namespace {

constexpr int32_t kNoTag = -1;
constexpr int32_t kDeepest = 64; // containers in each other

int32_t CountParents(const C_Client__Element& element)
{
    int32_t count = 0;
    for (const C_Client__Element* parent = element.GetParentElement(); parent; parent = parent->GetParentElement())
        ++count;
    return count;
}

int32_t CountLevelsBelow(const C_Client__Element& element)
{
    int32_t levels = 0;
    if (const auto* panel = element.AsPanel()) {
        for (const C_Client__Element* child : panel->GetChildren())
            levels = std::max(levels, 1 + CountLevelsBelow(*child));
    }
    return levels;
}

// Containers without a window have their children's windows in the one around them, so these move one by one.
void MoveWindows(const C_Client__Element& element, HWND parent)
{
    if (const HWND window = element.GetHwnd()) {
        platform::SetParent(window, parent);
        platform::SetWindowPos(window, HWND_BOTTOM, 0, 0, 0, 0,
                               SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // as a new one
    } else if (const auto* panel = element.AsPanel()) {
        for (const C_Client__Element* child : panel->GetChildren())
            MoveWindows(*child, parent);
    }
}

void MoveTool(HWND window, I_FormToolTip* from, I_FormToolTip* to)
{
    if (!window || !from || !to)
        return;
    from->RemoveTool(window);
    to->AddTool(window);
}

} // namespace

// --- The creation record --------------------------------------------------------------------------------------------

// Edges that the server leaves open keep their values.
static void ReadServerRect(C_Buffer& reader, S_ServerRect& rect)
{
    const S_ServerRect former = rect;
    rect.Read(reader);
    for (const Edge edge : {kLeft, kTop, kRight, kBottom}) {
        if (rect[edge] == kNoValue)
            rect[edge] = former[edge];
    }
}

void C_Client__Element::ReadRecord(C_Buffer& reader)
{
    C_Client__Controller& controller = *GetController();
    const int32_t protocol = GetProtocol();
    const int32_t parentId = reader.ReadInt32Or(0);
    SetLibId(reader.ReadInt32Or(-1));
    if (protocol >= since::kTags)
        reader.ReadInt32(mTag);
    if (protocol >= since::kElementNames && mTag != kNoTag)
        reader.ReadStringA(mName);
    ReadServerRect(reader, mServerRect);
    if (protocol >= since::kAlternatePlaces && reader.ReadBoolOr(false)) {
        mAlternateRect = std::make_unique<S_ServerRect>();
        mAlternateRect->Read(reader);
    }
    reader.ReadUInt32(mFore);
    reader.ReadUInt32(mBack);
    mForeAsRead = mFore;
    mBackAsRead = mBack;
    if (COLORREF frame; reader.ReadUInt32(frame))
        mFrameColour = ResolveFrameColour(frame);
    if (protocol >= since::kFourthColours)
        reader.ReadInt32Or(0); // a fourth colour that nothing shows
    reader.ReadUInt32(mAttributeWord);
    mEventMask = ReadEventMask(reader, protocol);
    reader.ReadUInt8(mLegacyAlignment);
    if (protocol >= since::kElementMenus)
        ReadMenu(true, reader, protocol, HasExStyle(kMenuVariant));
    reader.ReadMultiStringU(mTooltip);
    reader.ReadUInt16(mStyleId);
    reader.ReadUInt16(mFormatId);
    mCommands.ReadQueued(reader);

    // Without a container, the element could not show its window; in a container of another form, it would outlive its
    // own form. In both cases the form's root panel takes it.
    C_Client__Element* const parent = controller.FindElement(parentId);
    mParent = parent ? parent->AsPanel() : nullptr;
    if (!mParent || mParent->GetForm() != mForm || CountParents(*mParent) >= kDeepest)
        mParent = mForm->GetRootPanel();
    controller.RegisterElement(this);
    if (mParent)
        mParent->AddChild(this);

    ReadShortcuts(reader);
    if (protocol >= since::kAlternateNames)
        reader.ReadStringA(mAlternateName);
    C_Client__MskAlignment::Read(reader, protocol, true, mAnchoring);
    ReadStyleWords(reader);
    SetMenuVariant(HasExStyle(kMenuVariant)); // the record has the menu before this style
    if (HasExStyle(kReportsPosition)) {
        mReportedPlace = -1; // the first report always goes out
        controller.RegisterCachedValueHolder(this);
    }
}

uint32_t C_Client__Element::ReadEventMask(C_Buffer& reader, int32_t protocol)
{
    uint32_t mask = 0;
    if (protocol >= since::kWideMasks)
        reader.ReadUInt32(mask);
    else
        mask = reader.ReadUInt16Or(0);
    return mask;
}

void C_Client__Element::ReadShortcuts(C_Buffer& reader)
{
    const int32_t protocol = GetProtocol();
    constexpr int32_t kUnchanged = -1;
    constexpr int32_t kEnd = -1;
    if (protocol < since::kShortcutChanges)
        mForm->RemoveElementFromShortcuts(*this);
    int32_t count = kUnchanged;
    reader.ReadInt32(count);
    if (count != kUnchanged) {
        mForm->RemoveElementFromShortcuts(*this);
        int32_t key;
        for (int32_t i = 0; i < count && reader.ReadInt32(key); ++i)
            mForm->AddShortcut(key, GetId());
    }
    if (protocol < since::kShortcutChanges)
        return;
    int32_t key;
    while (reader.ReadInt32(key) && key != kEnd) {
        const bool excluded = reader.ReadUInt16Or(0) != 0;
        if (C__ShortcutList* list = mForm->FindShortcutList(key))
            list->SetExcluded(GetId(), excluded);
    }
}

// --- The update record ----------------------------------------------------------------------------------------------

namespace {

// Each state counts alone: the pages of a read-only tab control still take input, until it is hidden.
bool MayEndInput(uint32_t old, uint32_t next)
{
    return (IsVisibleWord(old) && !IsVisibleWord(next)) || old & ~next & kEnabled || next & ~old & kReadOnly;
}

// Sends what the user is typing in the element, as long as the server accepts it. Table cells are left out: an edit
// that the server ends changes nothing.
void ReportWhatWasTypedIn(const C_Client__Element& element)
{
    const C_Client__Element* focused = element.GetController()->GetFocusedElement();
    if (focused && !focused->Is(kColumn) && focused->IsAncestorId(element.GetId()))
        focused->GetForm()->CommitFocusedValue();
}

} // namespace

uint32_t C_Client__Element::ApplyServerUpdate(C_Buffer& reader)
{
    const int32_t protocol = GetProtocol();
    const uint32_t groups = static_cast<uint32_t>(reader.ReadInt32Or(0));
    bool layoutChanged = false;

    if (groups & kParentGroup && protocol >= since::kMovedElements)
        MoveToParent(reader.ReadInt32Or(0));
    // A value that is missing at the end of the record is the one read before it.
    int32_t carried = 0;
    if (groups & kColourGroup)
        ReadColours(reader, carried);
    if (groups & kAttributeGroup) {
        const uint32_t old = mAttributeWord;
        reader.ReadInt32(carried);
        const auto next = static_cast<uint32_t>(carried);
        if (MayEndInput(old, next))
            ReportWhatWasTypedIn(*this);
        mAttributeWord = next;
        ApplyStyles(old);
        if ((old ^ mAttributeWord) & kAnyFrame)
            layoutChanged |= UpdateFont();
        layoutChanged |= IsVisibleWord(old) != IsVisible();
    }
    if (groups & kServerRectGroup) {
        ReadServerRect(reader, mServerRect);
        mbRectChanged = false;
        layoutChanged = true;
    }
    if (groups & kAlternateRectGroup) {
        auto rect = std::make_unique<S_ServerRect>();
        rect->Read(reader);
        mAlternateRect = Is(kTabPage) ? nullptr : std::move(rect);
        layoutChanged |= mAlternateRect != nullptr;
    }
    if (groups & kLegacyAlignmentGroup) {
        reader.ReadUInt8(mLegacyAlignment);
        layoutChanged = true;
    }
    ReadMenu(groups & kMenuGroup, reader, protocol, HasExStyle(kMenuVariant));
    if (groups & kTooltipGroup)
        reader.ReadMultiStringU(mTooltip);
    if (groups & kStyleIdGroup) {
        const uint16_t oldFormat = mFormatId;
        reader.ReadUInt16(mStyleId);
        reader.ReadUInt16(mFormatId);
        layoutChanged |= UpdateFont();
        if (mFormatId != oldFormat)
            OnFormatIdChanged();
        layoutChanged |= HasContentEdge();
    }
    if (groups & kWidgetCommandGroup)
        mCommands.ReadQueued(reader);
    if (groups & kShortcutGroup)
        ReadShortcuts(reader);
    if (groups & kAnchoringGroup)
        layoutChanged |= C_Client__MskAlignment::Read(reader, protocol, false, mAnchoring);
    if (uint32_t styles = mStyleWord; groups & kStyleWordGroup && ReadStyleWords(reader)) {
        if (styles & ~mStyleWord & kOwnReadOnly) { // from now on the read-only state of its containers counts
            std::swap(styles, mStyleWord);
            ReportWhatWasTypedIn(*this);
            std::swap(styles, mStyleWord);
        }
        ApplyStyles(mAttributeWord);
    }
    if (layoutChanged)
        InvalidateLayout();
    if (groups & kMenuGroup) {
        auto* menu = dynamic_cast<C_Client__ContextMenu*>(this);
        if (menu && menu->IsRequested())
            menu->Open();
    }
    return groups;
}

void C_Client__Element::ReadColours(C_Buffer& reader, int32_t& carried)
{
    reader.ReadInt32(carried);
    SetForeColor(static_cast<COLORREF>(carried));
    reader.ReadInt32(carried);
    SetBackColor(static_cast<COLORREF>(carried));
    reader.ReadInt32(carried);
    SetFrameColor(static_cast<COLORREF>(carried));
    if (GetProtocol() >= since::kFourthColours)
        reader.ReadInt32Or(0);
    QueueRedraw();
}

void C_Client__Element::MoveToParent(int32_t parentId)
{
    C_Client__Controller* controller = GetController();
    if (!mParent || !controller || parentId == mParent->GetId() || Is(kColumn)) // columns are part of their table
        return;
    C_Client__Element* const target = controller->FindElement(parentId);
    C_Client__PanelBase* const parent = target ? target->AsPanel() : nullptr;
    // A container below this element would close the chain of parents to a ring.
    if (!parent || !parent->GetForm() || parent->IsAncestorId(GetId()) ||
        CountParents(*parent) + CountLevelsBelow(*this) >= kDeepest)
        return;
    ReportWhatWasTypedIn(*this);
    C_Client__PanelBase& former = *mParent;
    mParent->RemoveChild(this);
    mParent = parent;
    if (parent->GetForm()->GetId() != mForm->GetId())
        SetForm(parent->GetForm());
    parent->AddChild(this);
    MoveWindows(*this, parent->FindNearestWindow());
    UpdateFocusMarks(former); // the focus may have moved together with the element
    UpdateFocusMarks(*parent);
    mbShownInHoverState = true;           // hover forms, tables and combo boxes may hide it again
    ApplyStyles(mAttributeWord);          // it may be disabled, read-only or hidden
    mForm->InvalidateLayoutFrom(nullptr); // the old container as well
    InvalidateLayout();
}

bool C_Client__Element::ReadStyleWords(C_Buffer& reader)
{
    const int32_t protocol = GetProtocol();
    if (protocol < since::kStyleWords)
        return false;
    reader.ReadUInt32(mStyleWord);
    const uint32_t former = mExStyleWord;
    if (protocol >= since::kExStyleWords)
        reader.ReadUInt32(mExStyleWord);
    if ((former ^ mExStyleWord) & (kShownExpanded | kShownCollapsed) && mParent &&
        mParent->GetContainerKind() == ContainerKind::HoverForm)
        mParent->UpdateChildren(false);
    return true;
}

void C_Client__Element::ExecuteQueued()
{
    mCommands.ExecuteQueued(*this);
}

bool C_Client__Element::ReadInsets(C_Buffer& reader, int32_t minimumProtocol)
{
    if (GetProtocol() >= minimumProtocol) {
        S_Rect4 insets;
        reader.ReadRect(insets);
        mInsets = insets == S_Rect4() ? nullptr : std::make_unique<S_Rect4>(insets);
    }
    return mInsets != nullptr;
}

void C_Client__Element::ReadFocusColours(C_Buffer& reader)
{
    reader.ReadUInt32(mFocusFore);
    reader.ReadUInt32(mFocusBack);
    QueueRedraw();
}

void C_Client__Element::SetInsets(const S_Rect4& insets)
{
    if (!mInsets)
        mInsets = std::make_unique<S_Rect4>();
    const auto set = [](int32_t& target, int32_t value) { target = value < 0 ? target : value; };
    set(mInsets->left, insets.left);
    set(mInsets->top, insets.top);
    set(mInsets->right, insets.right);
    set(mInsets->bottom, insets.bottom);
}

void C_Client__Element::ApplyInsets(RECT& rect) const
{
    if (!mInsets)
        return;
    rect.left += mInsets->left;
    rect.top += mInsets->top;
    rect.right -= mInsets->right;
    rect.bottom -= mInsets->bottom;
}

void C_Client__Element::SetForm(C_Client__Form* form)
{
    if (mForm && mForm != this && mForm != form) {
        mForm->ForgetElement(*this);
        MoveTool(GetHwnd(), mForm->GetToolTip(), form->GetToolTip());
    }
    mForm = form;
    if (const C_Client__PanelBase* panel = AsPanel()) {
        for (C_Client__Element* child : panel->GetChildren())
            child->SetForm(form);
    }
}

} // namespace client
