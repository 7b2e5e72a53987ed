// The layout pass of a container: computes its children's borders, moves their windows, and fits the scroll bars.

#include "forms/layout/geometry.h"

#include "forms/form.h"

#include "base/process/clock.h"

#include "platform/system/system_values.h"

#include <algorithm>
#include <unordered_map>

namespace client {

namespace {

constexpr int32_t kPanelFrame = 4;

class FlagGuard
{
public:
    explicit FlagGuard(bool& flag)
        : mFlag(flag)
    {
        mFlag = true;
    }
    ~FlagGuard() { mFlag = false; }
    FlagGuard(const FlagGuard&) = delete;
    FlagGuard& operator=(const FlagGuard&) = delete;

private:
    bool& mFlag;
};

// Switches a window's drawing off while its content moves. Afterwards the window draws what has moved.
class DrawingPause
{
public:
    explicit DrawingPause(HWND window)
        : mWindow(window)
        , mbVisible(IsWindowVisible(window))
    {
        if (mbVisible)
            platform::SendMessage(mWindow, WM_SETREDRAW, FALSE, 0);
    }
    ~DrawingPause()
    {
        if (mbVisible)
            platform::SendMessage(mWindow, WM_SETREDRAW, TRUE, 0);
    }
    DrawingPause(const DrawingPause&) = delete;
    DrawingPause& operator=(const DrawingPause&) = delete;

private:
    const HWND mWindow;
    const bool mbVisible;
};

} // namespace

// --- Growth beyond the design size ----------------------------------------------------------------------------------

// The data are overwritten in place: an element whose borders are being calculated may still refer to them.
void C_Client__PanelBase::RenewLayoutData()
{
    if (mLayoutData)
        *mLayoutData = {};
    else
        mLayoutData = std::make_unique<S_PanelLayoutData>();
}

void C_Client__PanelBase::CreateLayoutData(int32_t width, int32_t height)
{
    constexpr int16_t kScales = 0;
    constexpr int16_t kNeverScales = 2;
    constexpr int32_t kFromTabPage = -3;
    RenewLayoutData();
    const int32_t frame = HasFrameStyle() ? kPanelFrame : 0;
    const int32_t current[] = {width - frame, height - frame};
    if (mSizeMode == kNeverScales)
        mbAllowScrollSizes = false;
    const bool hasDesignSize = mDesignSize[0] != -1 || mDesignSize[1] != -1;
    SIZE design{GetServerRect().Size(kHorizontal) - frame, GetServerRect().Size(kVertical) - frame};
    if (hasDesignSize) {
        if (mSizeMode != kScales)
            return;
        design = GetDesignSize();
    }
    const int32_t designed[] = {design.cx, design.cy};
    for (Axis axis : {kHorizontal, kVertical}) {
        // A part of the parent's size is not a size for which the content was designed.
        const bool isPart = !hasDesignSize && GetEdgeMode(FarEdge(axis)) == kModePercental;
        if (designed[axis] == -1 || designed[axis] == kFromTabPage || isPart)
            continue;
        mLayoutData->delta[axis] = current[axis] - designed[axis];
        if (designed[axis] > 0)
            mLayoutData->factor[axis] = static_cast<double>(current[axis]) / designed[axis];
        else
            mLayoutData->delta[axis] = std::max(mLayoutData->delta[axis], 0);
    }
}

// A size that is asked for follows from the content as it was designed. The other one may be given: texts have more
// lines in a narrow container.
void C_Client__PanelBase::CreateLayoutDataFor(const S_AskedSize& asked)
{
    CreateLayoutData(asked.givenWidth, asked.givenHeight);
    const bool isGiven[] = {!asked.horizontal && asked.givenWidth >= 0, !asked.vertical && asked.givenHeight >= 0};
    for (Axis axis : {kHorizontal, kVertical}) {
        if (isGiven[axis])
            continue;
        mLayoutData->delta[axis] = 0;
        mLayoutData->factor[axis] = 1;
    }
    mLayoutData->isForMeasuring = true;
}

S_PanelLayoutData& C_Client__PanelBase::GetLayoutData()
{
    if (!mLayoutData || mLayoutData->resizes > 0) {
        const S_Rect4& rect = GetWindowRect();
        int32_t size[] = {rect.right - rect.left, rect.bottom - rect.top};
        // An element elsewhere may follow a child before this container's own turn. The container's window still has
        // its old size then, so the coming size is computed.
        const S_ElementLayout& layout = GetLayout();
        for (Axis axis : {kHorizontal, kVertical}) {
            const bool isOpen = layout.state[NearEdge(axis)] == S_ElementLayout::kOpen &&
                                layout.state[FarEdge(axis)] == S_ElementLayout::kOpen;
            const bool isFound = GetParentElement() && (isOpen || layout.IsAxisDone(axis));
            if (const int32_t coming = isFound ? CalcSize(*this, axis) : 0; coming > 0)
                size[axis] = coming;
        }
        CreateLayoutData(size[0], size[1]);
    }
    return *mLayoutData;
}

// --- The pass -------------------------------------------------------------------------------------------------------

bool C_Client__PanelBase::MayLayOut(bool includeHidden) const
{
    const C_Client__Controller* controller = GetController();
    // Tables need the height of their rows before the elements in them are shown.
    const bool isInTable = GetParentElement() && GetParentElement()->GetContainerKind() == ContainerKind::Table;
    return controller && !controller->IsClosing() && !GetForm()->IsDetached() &&
           (includeHidden || IsShown() || (isInTable && IsVisible())) && !mbInLayout;
}

C_Client__PanelBase::Children C_Client__PanelBase::CalcChildren(bool includeHidden)
{
    Children others;
    for (C_Client__Element* child : mChildren) {
        if (!includeHidden && !child->IsShown())
            continue;
        if (child->Is(kReferenceLine))
            CalcElementGeometry(*this, *child, true, true, nullptr);
        else if (!child->Is(kColumn))
            others.Add(child);
    }
    for (C_Client__Element* child : others)
        CalcElementGeometry(*this, *child, true, true, child->GetAlternateRect());
    return others;
}

bool C_Client__PanelBase::LayoutChildren(bool includeHidden, const S_AskedSize* asked)
{
    if (mbInLayout)
        return false;
    const FlagGuard guard(mbInLayout);
    if (asked)
        CreateLayoutDataFor(*asked);
    else
        GetLayoutData();
    CalcChildren(includeHidden);
    return true;
}

void C_Client__PanelBase::MoveChildWindows(const Children& children, const POINT& scroll)
{
    const SIZE client = mAccessor->GetPanelClientSize();
    const bool isGroupBoxPanel = Is(kGroupBoxPanel);
    for (C_Client__Element* child : children) {
        if (child->Is(kGroupFrame) && !isGroupBoxPanel) {
            const int32_t width = std::max<int32_t>(client.cx, GetLayout().Size(kHorizontal));
            const int32_t height = std::max<int32_t>(client.cy, GetLayout().Size(kVertical));
            child->GetLayout().SetRect({0, 0, width, height});
        }
        ShowAtItsPlace(*child, scroll);
    }
    for (C_Client__Element* child : children) {
        if (child->Is(kGroupFrame))
            PutBehindElements(child->GetHwnd());
    }
}

void ExtendTo(const C_Client__PanelBase::Children& elements, const POINT& origin, bool includeHidden, SIZE& extent)
{
    for (const C_Client__Element* element : elements) {
        const S_Rect4& rect = element->GetWindowRect();
        const bool liesInside = rect.right + origin.x <= extent.cx && rect.bottom + origin.y <= extent.cy;
        if (liesInside && element->GetContainerKind() == ContainerKind::None)
            continue;
        if ((!includeHidden && !element->IsShown()) || element->Is(kGroupFrame))
            continue;
        if (!element->GetHwnd()) {
            // A container without a window has its children's windows beside the others.
            if (const auto* panel = element->AsPanel())
                ExtendTo(panel->GetChildren(), {origin.x + rect.left, origin.y + rect.top}, includeHidden, extent);
        } else if (rect.right > rect.left && rect.bottom > rect.top) {
            extent.cx = std::max<LONG>(extent.cx, rect.right + origin.x);
            extent.cy = std::max<LONG>(extent.cy, rect.bottom + origin.y);
        }
    }
}

SIZE C_Client__PanelBase::MeasureExtent(const Children& children, const POINT& scroll, bool includeHidden) const
{
    SIZE extent{0, 0};
    ExtendTo(children, scroll, includeHidden, extent);
    constexpr int16_t kFirstWithBars = 1;
    constexpr int16_t kLastWithBars = 2;
    const bool honoursDesignSize = mSizeMode >= kFirstWithBars && mSizeMode <= kLastWithBars;
    if (honoursDesignSize && mDesignSize[0] != -1 && mDesignSize[1] != -1) {
        const SIZE design = GetDesignSize();
        extent.cx = std::max(extent.cx, design.cx);
        extent.cy = std::max(extent.cy, design.cy);
    }
    return extent;
}

bool NeedsScrollBars(const C_Client__PanelBase& container, const SIZE& extent)
{
    const S_Rect4& rect = container.GetWindowRect();
    return extent.cx > rect.right - rect.left + 1 || extent.cy > rect.bottom - rect.top + 1;
}

void C_Client__PanelBase::AdjustScrollSizes(const SIZE& extent)
{
    const bool needsBars = NeedsScrollBars(*this, extent);
    if (needsBars || mAccessor->GetPanelTotalSize() != SIZE{0, 0})
        mAccessor->SetPanelTotalSize(needsBars && mbAllowScrollSizes ? extent : SIZE{0, 0});
}

void C_Client__PanelBase::RecalcLayout(bool adjustScrollSizes, bool includeHidden)
{
    if (!MayLayOut(includeHidden))
        return;
    const FlagGuard guard(mbInLayout);
    const POINT scroll = mAccessor->GetPanelScrollPosition();
    if (mLayoutData && (mLayoutData->resizes > 0 || mLayoutData->isForMeasuring))
        ReleaseLayoutData();
    GetLayoutData().haveScrollSizesChanged = false;

    const Children children = CalcChildren(includeHidden);
    MoveChildWindows(children, scroll);
    UpdateChildren(includeHidden);
    const SIZE extent = MeasureExtent(children, scroll, includeHidden);
    mAccessor->SetPanelContentSize(extent);
    if (adjustScrollSizes)
        AdjustScrollSizes(extent);
    // Bars that came or went have changed the client area: the next pass begins anew.
    if (mLayoutData)
        mLayoutData->haveScrollSizesChanged = mLayoutData->resizes > 0;

    // The frame of a group box goes around everything that can be scrolled to, which may be less than before.
    const POINT now = mAccessor->GetPanelScrollPosition();
    const SIZE total = mAccessor->GetPanelTotalSize();
    for (C_Client__Element* child : children) {
        if (!child->Is(kGroupFrame))
            continue;
        const S_Rect4& rect = GetWindowRect();
        const int32_t width = std::max<int32_t>(total.cx, rect.right - rect.left);
        const int32_t height = std::max<int32_t>(total.cy, rect.bottom - rect.top);
        child->SetWindowRect({-now.x, -now.y, width - now.x, height - now.y}, RectFor::Layout);
    }
}

// Scroll bars take room from the content, which may then need others, or none, so another pass follows.
void C_Client__PanelBase::RelayoutTwice(bool includeHidden)
{
    if (!MayLayOut(includeHidden))
        return;
    constexpr int kFreePasses = 4; // an even number: otherwise two states would take turns
    for (int pass = 0; pass == 0 || HaveScrollSizesChanged(); ++pass) {
        // Content that needs bars only while it has none keeps them.
        const SIZE total = mAccessor->GetPanelTotalSize();
        const bool mayLoseBars = pass < kFreePasses || (total.cx == 0 && total.cy == 0);
        RecalcLayout(mayLoseBars, includeHidden);
        if (!mayLoseBars)
            break;
    }
}

void C_Client__PanelBase::Relayout(bool includeHidden)
{
    if (!GetHwnd())
        return;
    const DrawingPause pause(GetHwnd());
    ReleaseLayoutData();
    RelayoutTwice(includeHidden);
}

void C_Client__PanelBase::UpdateChildren(bool all)
{
    bool hadColumn = false;
    for (int32_t i = 0; i < mChildren.GetCount(); ++i) {
        C_Client__Element* child = mChildren[i];
        if (!all && !child->IsShown())
            continue;
        if (!child->AsPanel())
            continue;
        C_Client__PanelBase& panel = *child->AsPanel();
        switch (panel.GetContainerKind()) {
        case ContainerKind::GridPanel: panel.LayoutGridCells(true, true); break;
        case ContainerKind::SubFormCombo: panel.ResizeToContent(); break;
        case ContainerKind::HoverForm: panel.RelayoutTwice(false); break;
        case ContainerKind::Panel:
            if (hadColumn && !all && !IsWindowVisible(panel.GetHwnd()))
                break;
            panel.RelayoutTwice(all);
            panel.OnResized();
            break;
        case ContainerKind::Splitter:
            panel.RelayoutTwice(all);
            panel.OnResized();
            break;
        case ContainerKind::Column:
            panel.MoveChildren();
            hadColumn = true;
            break;
        case ContainerKind::Table:
        case ContainerKind::WindowlessPanel:
        case ContainerKind::Graphic:
            panel.RelayoutTwice(true);
            panel.OnResized();
            break;
        default: panel.UpdateChildren(all);
        }
    }
    if (hadColumn)
        UpdateScrollSizes();
}

// --- Whole forms ----------------------------------------------------------------------------------------------------

// The content of a form begins at 0, 0 and has no size yet. Its far edges follow from what is laid out inside.
static void BeginFormLayout(S_ElementLayout& layout)
{
    for (Edge edge : {kLeft, kTop, kRight, kBottom})
        layout.floats[edge] = !IsNear(edge);
    for (Axis axis : {kHorizontal, kVertical}) {
        layout.contentOffset[axis] = layout.contentSize[axis] = 0;
        layout.isSizeKnown[axis] = false;
    }
}

void C_Client__PanelBase::RecalcFormGeometry()
{
    mLayoutData.reset();
    const HWND window = GetHwnd();
    if (!window)
        return;
    const int64_t start = GetClockMicros();
    S_ElementLayout& layout = GetLayout();
    {
        const DrawingPause pause(window);
        for (int32_t i = mChildren.GetCount(); i-- > 0;)
            mChildren[i]->ResetGeometryCache(false);
        if (!layout.isFrozen) {
            RECT rect;
            platform::GetWindowRect(window, &rect);
            layout.SetRect({0, 0, rect.right - rect.left, rect.bottom - rect.top});
        }
        BeginFormLayout(layout);
        SetOwnRect(layout.GetRect());
        const C_Client__MskAlignment* anchoring = GetParentElement() ? nullptr : GetAnchoring();
        for (Edge edge : {kRight, kBottom}) {
            if (anchoring && anchoring->GetMode(edge) == kModeContent)
                layout.state[edge] = S_ElementLayout::kOpen;
        }
        RelayoutTwice(false);
        if (anchoring && anchoring->HasContentEdge())
            FitFormToContent(*anchoring);
    }
    const auto elapsed = static_cast<int32_t>(GetClockMicros() - start);
    if (!GetParentElement() && GetForm())
        GetForm()->SetLayoutTime(elapsed);
    TraceLayoutTime(*this, elapsed);
}

void C_Client__PanelBase::FitFormToContent(const C_Client__MskAlignment& anchoring)
{
    S_ElementLayout& layout = GetLayout();
    if (anchoring.HasContentEdge(kHorizontal) || anchoring.HasContentEdge(kVertical)) {
        int32_t width = 0;
        int32_t height = 0;
        MeasureContent(
            {.horizontal = anchoring.HasContentEdge(kHorizontal), .vertical = anchoring.HasContentEdge(kVertical)},
            width, height);
    }
    layout.ResolveSize();
    int32_t size[2] = {layout.GetKnownContentSize(kHorizontal), layout.GetKnownContentSize(kVertical)};
    // A form that is too narrow has a bar below its content, which needs room of its own.
    const auto bars = static_cast<DWORD>(GetWindowLong(GetHwnd(), GWL_STYLE));
    for (Axis axis : {kHorizontal, kVertical}) {
        const bool isOtherFree = !anchoring.HasContentEdge(axis == kHorizontal ? kVertical : kHorizontal);
        if (size[axis] != kNoValue && anchoring.HasContentEdge(axis) && isOtherFree &&
            bars & (axis == kHorizontal ? WS_VSCROLL : WS_HSCROLL))
            size[axis] += GetSystemMetrics(SM_CXVSCROLL);
    }
    RECT current;
    platform::GetWindowRect(GetHwnd(), &current);
    if (size[0] == current.right - current.left && size[1] == current.bottom - current.top)
        return;
    for (Axis axis : {kHorizontal, kVertical}) {
        if (size[axis] != kNoValue && anchoring.HasContentEdge(axis))
            ClampContentSize(*this, axis, size[axis]);
    }
    if (!GetForm())
        return;
    // The form's window has a new size then, for which everything is laid out again, and comes back here. Content that
    // wants another size each time must do with what it has.
    constexpr int32_t kMostFits = 8; // an even number: otherwise a form would jump between two sizes
    static thread_local std::unordered_map<const C_Client__Form*, int32_t> fits;
    const C_Client__Form* const form = GetForm();
    const auto [own, isFirst] = fits.try_emplace(form, 0);
    if (own->second++ < kMostFits)
        GetForm()->FitFormToContent(size[0], size[1]);
    if (isFirst)
        fits.erase(form);
}

bool C_Client__PanelBase::RecalcGeometryForWidth(int32_t width)
{
    const HWND window = GetHwnd();
    if (!window)
        return false;
    const DrawingPause pause(window);
    // A panel hidden behind another one is measured like a visible one.
    const uint32_t attributes = mAttributeWord;
    mAttributeWord &= ~0x2u;
    ReleaseLayoutData();
    S_ElementLayout& layout = GetLayout();
    layout.Reset(false);
    layout.SetDone(kLeft, 0);
    layout.SetDone(kTop, 0);
    layout.floats[kRight] = layout.floats[kBottom] = true;
    if (width != kNoValue) {
        layout.SetDone(kRight, width);
        layout.contentSize[kHorizontal] = width;
        layout.isSizeKnown[kHorizontal] = true;
    }
    const bool hasContentEdge = GetAnchoring() && GetAnchoring()->HasContentEdge(kVertical);
    SetOwnRect(layout.GetRect());
    RecalcLayout(true, false);
    bool hasHeight = true;
    if (!hasContentEdge) {
        const int32_t measured = mAccessor->GetPanelContentSize().cy;
        layout.SetDone(kBottom, measured);
        SetOwnRect(layout.GetRect());
        hasHeight = measured > 0;
    }
    if (!hasContentEdge || HaveScrollSizesChanged())
        RecalcLayout(true, false);
    mAttributeWord = attributes;
    return hasHeight;
}

} // namespace client
