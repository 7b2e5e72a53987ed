#include "forms/form.h"

#include "forms/cell_host.h"

#include "base/records/buffer.h"

#include <algorithm>
#include <unordered_map>

namespace client {

C_Client__PanelBase::C_Client__PanelBase(I_Client__PanelWndAccessor* accessor, C_Buffer& reader, C_Client__Form* form,
                                         COLORREF foreIndex, COLORREF backIndex, bool focusable)
    : C_Client__Element(reader, form, focusable)
    , mAccessor(accessor)
{
    SetDefaultColours(foreIndex, backIndex);
}

C_Client__PanelBase::C_Client__PanelBase(I_Client__PanelWndAccessor* accessor, C_Client__Form* form, COLORREF foreIndex,
                                         COLORREF backIndex)
    : C_Client__Element(form)
    , mAccessor(accessor)
{
    SetDefaultColours(foreIndex, backIndex);
}

C_Client__PanelBase::~C_Client__PanelBase()
{
    // Elements with windows in this container's own window were deleted with it. The container deletes the others.
    const Children children = std::exchange(mChildren, {});
    for (C_Client__Element* child : children) {
        child->DetachFromParent();
        if (const HWND window = child->GetHwnd())
            DestroyWindow(window); // deletes the element, too
        else
            delete child;
    }
}

// --- Children -------------------------------------------------------------------------------------------------------

void C_Client__PanelBase::AddChild(C_Client__Element* child)
{
    child->SetChildIndex(mChildren.GetCount());
    mChildren.Add(child);
    for (const Axis axis : {kHorizontal, kVertical})
        ForgetSnapPoints(axis);
}

int32_t C_Client__PanelBase::RemoveChild(C_Client__Element* child)
{
    // When a form closes, its last children go first, so the search begins at the end.
    int32_t index = mChildren.GetCount() - 1;
    while (index >= 0 && mChildren[index] != child)
        --index;
    mChildren.RemoveAt(index);
    for (const Axis axis : {kHorizontal, kVertical})
        ForgetSnapPoints(axis);
    return index;
}

C_Client__Element* C_Client__PanelBase::FindChildByWindow(HWND window)
{
    if (IsOwnWindow(window))
        return this;
    for (C_Client__Element* child : mChildren) {
        if (child->IsOwnWindow(window))
            return child;
        C_Client__PanelBase* const panel = child->AsPanel();
        if (C_Client__Element* found = panel ? panel->FindChildByWindow(window) : nullptr)
            return found;
    }
    return nullptr;
}

void C_Client__PanelBase::SortElementArrayByZOrder(Children& children)
{
    const C_Client__PanelBase* parent = children.IsEmpty() ? nullptr : children[0]->GetParentElement();
    if (!parent || !parent->GetHwnd())
        return;
    std::unordered_map<HWND, C_Client__Element*> byWindow;
    for (C_Client__Element* child : children) {
        if (child->GetHwnd())
            byWindow.emplace(child->GetHwnd(), child);
    }
    Children sorted;
    for (HWND window = platform::GetWindow(parent->GetHwnd(), GW_CHILD); window;
         window = platform::GetWindow(window, GW_HWNDNEXT)) {
        if (const auto found = byWindow.find(window); found != byWindow.end())
            sorted.Add(found->second);
    }
    for (C_Client__Element* child : children) {
        if (!child->GetHwnd())
            sorted.Add(child);
    }
    children = sorted;
}

C_Client__PanelBase::Children C_Client__PanelBase::GetChildrenInZOrder() const
{
    Children children = mChildren;
    SortElementArrayByZOrder(children);
    return children;
}

C_Client__Element* C_Client__PanelBase::ElementFromPoint(const POINT& point)
{
    const bool hasWindow = GetHwnd();
    if (hasWindow && !C_Client__Element::ElementFromPoint(point))
        return nullptr;
    // Group frames only lie around other elements.
    for (C_Client__Element* child : hasWindow ? GetChildrenInZOrder() : mChildren) {
        C_Client__Element* hit = child->ElementFromPoint(point);
        if (hit && !hit->Is(kGroupFrame))
            return hit;
    }
    return hasWindow ? this : nullptr;
}

// --- Calls that go on to all children -------------------------------------------------------------------------------

void C_Client__PanelBase::QueueRedraw()
{
    C_Client__Element::QueueRedraw();
    for (C_Client__Element* child : mChildren)
        child->QueueRedraw();
}

void C_Client__PanelBase::Redraw()
{
    C_Client__Element::Redraw();
    if (GetForm() && GetForm()->GetRootPanel() == this)
        GetForm()->RedrawFrame(false); // it has the colour of this panel
}

void C_Client__PanelBase::ApplyStyles(uint32_t)
{
    if (GetForm())
        QueueRedraw();
    for (C_Client__Element* child : mChildren)
        child->ApplyStyles(0);
    ApplyWindowStyles();
}

void C_Client__PanelBase::ReleaseLayoutData(bool keepSize)
{
    mLayoutData.reset();
    for (int32_t i = mChildren.GetCount(); i-- > 0;)
        mChildren[i]->ResetGeometryCache(keepSize);
}

// --- Records --------------------------------------------------------------------------------------------------------

void C_Client__PanelBase::ReadChildAttributes(C_Buffer& reader)
{
    for (int32_t& size : mDesignSize) {
        reader.ReadInt32(size);
        size = KeepInReach(size);
    }
    if (int32_t mode; reader.ReadInt32(mode))
        mSizeMode = static_cast<int16_t>(mode);
    reader.ReadInt32(mbSizeFromChildren);
}

void C_Client__PanelBase::ReadPanelExtras(uint32_t groups, C_Buffer& reader)
{
    constexpr uint32_t kHorizontalSnapIds = 0x2;
    constexpr uint32_t kVerticalSnapIds = 0x4;
    if (GetProtocol() < since::kSnapPoints)
        return;
    if (groups & kHorizontalSnapIds)
        ReadSnapIds(kHorizontal, reader);
    if (groups & kVerticalSnapIds)
        ReadSnapIds(kVertical, reader);
}

C_StringA C_Client__PanelBase::GetScrollStateString() const
{
    const POINT position = mAccessor ? mAccessor->GetPanelScrollPosition() : POINT{};
    C_StringA text;
    if (position.x != 0 || position.y != 0)
        text.Format("%d;%d", int{position.x}, int{position.y});
    return text;
}

uint32_t C_Client__PanelBase::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kPanelGroup) {
        ReadChildAttributes(reader);
        InvalidateLayout();
    }
    ReadPanelExtras(groups, reader);
    if (I_CellHost* table = groups & kServerRectGroup ? GetTableAround() : nullptr)
        table->RemeasureRows();
    return groups;
}

SIZE C_Client__PanelBase::GetDesignSize() const
{
    if (!mbSizeFromChildren)
        return {mDesignSize[kHorizontal], mDesignSize[kVertical]};
    SIZE size{0, 0};
    for (const C_Client__Element* child : mChildren) {
        if (child->Is(kGroupFrame))
            continue;
        const S_ServerRect& rect = child->GetServerRect();
        size.cx = std::max<LONG>(size.cx, rect[kLeft] + rect[kRight]);
        size.cy = std::max<LONG>(size.cy, rect[kTop] + rect[kBottom]);
    }
    return size;
}

} // namespace client
