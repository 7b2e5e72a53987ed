// Elements and containers that are as large as their content.

#include "forms/layout/changes.h"
#include "forms/layout/geometry.h"

#include "forms/form.h"

#include <algorithm>

namespace client {

namespace {

// Compared with the depth before it is raised: depths 0 to 4 are measured, a sixth nested call for
// the same container returns at once.
constexpr int32_t kDeepestMeasurement = 4;
constexpr int32_t kContentFrame = 4;
// Marks a size not known yet in the given sizes, where 0 is a real size.
constexpr int32_t kOpenSize = -1;

// Counts a nested measurement for as long as it lives, so that every return from CalcContentSize
// counts down again. A copy would count down twice, so there is none.
class DepthGuard
{
public:
    explicit DepthGuard(int8_t& depth)
        : mDepth(depth)
    {
        ++mDepth;
    }
    ~DepthGuard() { --mDepth; }
    DepthGuard(const DepthGuard&) = delete;
    DepthGuard& operator=(const DepthGuard&) = delete;

private:
    int8_t& mDepth;
};

int32_t GivenSize(const S_ElementLayout& layout, Axis axis)
{
    return layout.IsAxisDone(axis) ? layout.Size(axis) : kOpenSize;
}

Axis OtherAxis(Axis axis)
{
    return axis == kHorizontal ? kVertical : kHorizontal;
}

struct S_ContentAxes
{
    // One content edge, near or far, is enough for the axis to be driven by the content.
    explicit S_ContentAxes(const C_Client__MskAlignment& anchoring)
        : isDriven{anchoring.HasContentEdge(kHorizontal), anchoring.HasContentEdge(kVertical)}
    {
    }
    bool Any() const { return isDriven[0] || isDriven[1]; }

    bool isDriven[2];
};

// While one size of an element is worked out, its size along the other axis may be known.
void FindGivenSizes(C_Client__Element& element, const S_ContentAxes& axes, int32_t (&given)[2])
{
    // Fills in sizes that are still open, for elements whose one size depends on the other.
    if (!element.UsesGivenSize())
        return;
    const C_Client__MskAlignment& anchoring = *element.GetAnchoring();
    for (Axis axis : {kHorizontal, kVertical}) {
        if (given[axis] != kOpenSize)
            continue;
        // An edge that has the element itself as target carries a size in the server's rectangle,
        // negated at the near edge: -200 there gives 200, while 150 at the far edge gives 150. The
        // near edge is asked first.
        if (axes.isDriven[OtherAxis(axis)]) {
            if (anchoring.GetTargetId(NearEdge(axis)) == element.GetId())
                given[axis] = -element.GetServerRect()[NearEdge(axis)];
            else if (anchoring.GetTargetId(FarEdge(axis)) == element.GetId())
                given[axis] = element.GetServerRect()[FarEdge(axis)];
        }
        // An axis that does not follow the content gets its size from its anchors. If its borders
        // cannot be worked out yet, the size stays open.
        if (!axes.isDriven[axis] && given[axis] == kOpenSize) {
            CalcBorder(element, NearEdge(axis));
            CalcBorder(element, FarEdge(axis));
            given[axis] = GivenSize(element.GetLayout(), axis);
        }
    }
}

// Grid panels have done so while they were measured. The pages of a tab control follow the size of its window.
bool PlacesChildrenItself(const C_Client__PanelBase& panel)
{
    return panel.GetContainerKind() == ContainerKind::GridPanel ||
           panel.GetContainerKind() == ContainerKind::TabControl;
}

void MoveWhenDone(C_Client__Element& element)
{
    // An element with an open edge, or without a container, stays where it is; a later call may
    // move it.
    if (!element.GetLayout().AllEdgesDone() || !element.GetParentElement())
        return;
    // The former size has to be taken before SetWindowRect replaces it. A container that only
    // moves is not noted, one with another width or height is.
    const S_Rect4 rect = element.GetLayout().GetRect(), former = element.GetWindowRect();
    if (element.AsPanel() &&
        (rect.right - rect.left != former.right - former.left || rect.bottom - rect.top != former.bottom - former.top))
        NoteNewContentSize();
    element.SetWindowRect(rect);
}

// Lets a container measure its children as if it had no size of its own.
void MeasureAsContainer(C_Client__PanelBase& panel, const S_ContentAxes& axes, const int32_t (&given)[2],
                        int32_t (&size)[2])
{
    S_ElementLayout& layout = panel.GetLayout();
    const S_ElementLayout former = layout;
    // Open edges count as done at 0 during the measurement, so an axis with both edges open has
    // size 0. Afterwards borders and states are put back, and the edges are open again.
    for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
        if (!layout.IsDone(edge))
            layout.SetDone(edge, 0);
    }
    panel.MeasureContent({axes.isDriven[0], axes.isDriven[1], given[0], given[1]}, size[0], size[1]);
    // The content size that MeasureContent has stored in the layout stays; ResolveFromContent
    // relies on it next.
    std::copy_n(former.border, 4, layout.border);
    std::copy_n(former.state, 4, layout.state);
}

} // namespace

// The children still have their places for the old size of the container. Those that depend on it are placed again.
void C_Client__PanelBase::FitChildrenTo(int32_t width, int32_t height)
{
    // The new size has to be in place before the anchors of the children are worked out against
    // it.
    CreateLayoutData(width, height);
    mLayoutData->isForMeasuring = true;
    for (C_Client__Element* child : mChildren) {
        S_ElementLayout& layout = child->GetLayout();
        // All edges are opened again, as they were computed for the old size.
        std::ranges::fill(layout.state, S_ElementLayout::kOpen);
        // The size of such a child may have been measured for a width that came from the old
        // container, so it has to be measured again.
        if (child->UsesGivenSize() && (layout.floats[kLeft] || layout.floats[kTop]))
            layout.isSizeKnown[kHorizontal] = false;
    }
    for (C_Client__Element* child : mChildren) {
        if (!child->GetHwnd())
            continue;
        CalcAnchors(*this, *child, true, true, nullptr);
        // A child whose edges are not all known keeps its former place.
        if (child->GetLayout().AllEdgesDone())
            child->SetWindowRect(child->GetLayout().GetRect());
        // Here the first child with a window is placed and the others are left alone.
        if (GetContainerKind() == ContainerKind::SubFormCombo)
            break;
    }
}

// Returns false if the element does not know its size.
static bool MeasureByItself(C_Client__Element& element, const S_ContentAxes& axes, int32_t (&given)[2])
{
    // On failure nothing is stored, so the element's size stays as unknown as it was.
    int32_t size[2] = {};
    FindGivenSizes(element, axes, given);
    if (!element.MeasureContentSize({axes.isDriven[0], axes.isDriven[1], given[0], given[1]}, size[0], size[1]))
        return false;
    S_ElementLayout& layout = element.GetLayout();
    for (Axis axis : {kHorizontal, kVertical}) {
        // The size along the other axis comes from the anchors and must not be overwritten by a
        // measured one.
        if (!axes.isDriven[axis])
            continue;
        layout.contentSize[axis] = size[axis];
        layout.isSizeKnown[axis] = true;
    }
    return true;
}

// Works out the size of an element with a content edge, resolves its open edges from that and
// moves its window. An element that can measure itself takes the short way; otherwise a panel
// measures its children and places them again if its size has changed. Hidden elements and those
// whose edges are all done are skipped.
void CalcContentSize(C_Client__PanelBase& container, C_Client__Element& element)
{
    const C_Client__MskAlignment* anchoring = element.GetAnchoring();
    if (!anchoring || !container.IsShown() || !element.IsShown() || container.mContentSizeDepth > kDeepestMeasurement)
        return;
    const S_ContentAxes axes(*anchoring);
    S_ElementLayout& layout = element.GetLayout();
    if (!axes.Any() || layout.AllEdgesDone())
        return;
    const DepthGuard guard(container.mContentSizeDepth);
    C_Client__PanelBase* const panel = element.AsPanel();
    if (panel && panel->GetContainerKind() == ContainerKind::GridPanel)
        panel->LayoutGridCells(true, true);

    int32_t given[2] = {GivenSize(layout, kHorizontal), GivenSize(layout, kVertical)};
    if (element.CanMeasureContent()) {
        if (MeasureByItself(element, axes, given)) {
            ResolveFromContent(element);
            MoveWhenDone(element);
        }
        // If the measurement failed, the element is left open and is not treated as a container
        // instead.
        return;
    }

    // Taken before the measurement, which overwrites the stored content size.
    const int32_t former[2] = {layout.GetKnownContentSize(kHorizontal), layout.GetKnownContentSize(kVertical)};
    int32_t size[2] = {};
    if (panel)
        MeasureAsContainer(*panel, axes, given, size);
    ResolveFromContent(element);
    const int32_t now[2] = {layout.GetKnownContentSize(kHorizontal), layout.GetKnownContentSize(kVertical)};
    // A size that has become unknown is no new size to which children could be fitted.
    const bool differs = (now[0] != former[0] && now[0] != kNoValue) || (now[1] != former[1] && now[1] != kNoValue);
    if (differs && panel && !PlacesChildrenItself(*panel)) {
        int32_t fitted[2];
        for (Axis axis : {kHorizontal, kVertical}) {
            const int32_t content = now[axis] == kNoValue ? size[axis] : now[axis];
            // Where the edges are done, their distance counts, as it may differ from the content's
            // size. Otherwise the stored content size is used, and failing that the one just
            // measured.
            fitted[axis] = layout.IsAxisDone(axis) ? layout.Size(axis) : content;
        }
        panel->FitChildrenTo(fitted[0], fitted[1]);
    }
    // The window moves after the children have been fitted, and also when they did not need it.
    MoveWhenDone(element);
}

// --- A container's own content --------------------------------------------------------------------------------------

namespace {

// The size that one child needs its container to have, depending on which of its edges follow that size.
int32_t NeededSize(C_Client__Element& child, Axis axis, int32_t containerSize)
{
    const S_ElementLayout& layout = child.GetLayout();
    const Edge nearEdge = NearEdge(axis);
    const Edge farEdge = FarEdge(axis);
    const int32_t start = layout.border[nearEdge];
    const int32_t end = layout.border[farEdge];
    int32_t needed = layout.contentSize[axis];
    // Without both borders the position is unknown, so the child's own size is all that can be
    // asked for.
    if (layout.state[nearEdge] == S_ElementLayout::kOpen || layout.state[farEdge] == S_ElementLayout::kOpen)
        return needed;
    // A floating border moves with the container's far border, so its distance from there counts.
    // In a container of size 0, a near edge at -80 needs 80; a fixed near edge at 20 needs 20.
    needed = std::max(needed, layout.floats[nearEdge] ? containerSize - start : start);
    if (!layout.floats[farEdge])
        return std::max(needed, end);
    const C_Client__MskAlignment* anchoring = child.GetAnchoring();
    const int32_t minimum = anchoring ? anchoring->GetMinimum(axis) : -1;
    // Between a fixed near edge and a floating far edge the child can shrink to its minimum: a
    // start of 20 and a minimum of 50 need 70.
    if (!layout.floats[nearEdge] && minimum != -1)
        return std::max(needed, start + minimum);
    return std::max(needed, containerSize - end);
}

} // namespace

// While the children are being laid out already, only borders that do not depend on the container's size count.
bool C_Client__PanelBase::MeasureFixedExtent(const bool (&wanted)[2], int32_t (&size)[2])
{
    for (int32_t i = mChildren.GetCount(); i-- > 0;) {
        const C_Client__Element& child = *mChildren[i];
        if (!child.IsShown())
            continue;
        for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
            const S_ElementLayout& layout = child.GetLayout();
            if (!wanted[AxisOf(edge)] || layout.floats[edge])
                continue;
            // A fixed border that is still open could lie further out than those seen so far, so
            // there is no answer yet.
            if (!layout.IsDone(edge))
                return false;
            size[AxisOf(edge)] = std::max(size[AxisOf(edge)], layout.border[edge]);
        }
    }
    for (Axis axis : {kHorizontal, kVertical}) {
        // A size that is already known is kept.
        if (wanted[axis] && !GetLayout().isSizeKnown[axis]) {
            GetLayout().contentSize[axis] = size[axis];
            GetLayout().isSizeKnown[axis] = true;
        }
        size[axis] += HasFrameStyle() ? kContentFrame : 0;
    }
    return true;
}

bool C_Client__PanelBase::MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    const bool wanted[] = {asked.horizontal, asked.vertical};
    int32_t size[2] = {};
    // False from LayoutChildren leads to the simpler measurement by fixed borders. If neither axis
    // is asked for, the children are not laid out at all.
    if ((asked.horizontal || asked.vertical) && !LayoutChildren(false, &asked)) {
        const bool measured = MeasureFixedExtent(wanted, size);
        width = size[0];
        height = size[1];
        return measured;
    }
    S_ElementLayout& layout = GetLayout();
    bool contributes[2] = {};
    // The floats of the container and then of each child must be up to date before NeededSize
    // reads them.
    PropagateFloats(*this);
    for (int32_t i = mChildren.GetCount(); i-- > 0;) {
        C_Client__Element& child = *mChildren[i];
        // Hidden children and group frames do not make the container larger.
        if (!child.IsShown() || child.Is(kGroupFrame))
            continue;
        PropagateFloats(child);
        for (Axis axis : {kHorizontal, kVertical}) {
            if (!child.GetLayout().isSizeKnown[axis])
                continue;
            contributes[axis] = true;
            // While the container's own size is open, 0 stands for it, and floating borders are
            // then measured from 0.
            size[axis] = std::max(size[axis], NeededSize(child, axis, layout.IsAxisDone(axis) ? layout.Size(axis) : 0));
        }
    }
    // An empty container is as small as can be; one whose children are not computed yet has no size yet.
    const bool isEmpty = !contributes[kHorizontal] && !contributes[kVertical];
    bool isKnown = true;
    for (Axis axis : {kHorizontal, kVertical}) {
        // If the children gave a width but no height, a wanted height stays unknown and the result
        // is false. An axis that was not asked for does not spoil the result.
        if (!wanted[axis] || !(contributes[axis] || isEmpty)) {
            layout.contentSize[axis] = 0;
            layout.isSizeKnown[axis] = false;
            isKnown &= !wanted[axis];
            continue;
        }
        if (HasFrameStyle())
            size[axis] += kContentFrame;
        // The frame is added before the limits are applied, so they hold for the size including
        // it: 96 of content and 4 of frame are checked as 100.
        ClampContentSize(*this, axis, size[axis]);
        layout.contentSize[axis] = size[axis];
        layout.isSizeKnown[axis] = true;
    }
    width = asked.horizontal ? size[0] : 0;
    height = asked.vertical ? size[1] : 0;
    return isKnown;
}

} // namespace client
