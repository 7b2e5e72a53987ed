/*
 * Computes the left, top, right and bottom borders of a form element from its edge modes, the
 * server's rectangle, the content size, the container and the elements it follows.
 * CalcElementGeometry starts one element: simple modes are placed first, then edges that follow a
 * target or a percentage go through CalcBorder, and the content size helps to place what is left.
 * CalcBorder recurses into containers and targets on demand, so an element can be asked for before
 * its own turn. Results and the state of each edge live in the element's S_ElementLayout, where
 * the states prevent repeated work and reveal circles. Size limits can move an edge that was
 * already placed. Trace counters, the calculation path and the recursion depth are kept per
 * thread.
 */
#include "forms/layout/geometry.h"

#include "forms/element_description.h"
#include "forms/form.h"

#include "platform/system/system_values.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace client {

namespace {

// Pixels taken off a framed container's inner size for percentages, and the margin used when the
// container gives no frame margins of its own.
constexpr int32_t kFrame = 4;
// A percental server value is divided by this: 25000 means a quarter of the container.
constexpr int32_t kPercentalUnit = 100000;
// Relative limits are scaled by this: a minimum of 2500 in a container 800 wide becomes 800 * 2500
// / 10000 = 200.
constexpr int32_t kRelativeLimitUnit = 10000;

// --- The trace. PLATFORM_TRACE=geometry writes it to the error output. ---

const bool isTraced = [] {
    // Read once during static initialization, so a later change of the environment has no effect.
    // The word may stand anywhere in the variable, which lets it name several traces.
    const char* wanted = std::getenv("PLATFORM_TRACE");
    return wanted && std::strstr(wanted, "geometry");
}();
// Elements computed so far, and the steps in which limits made the present one compute its borders again.
thread_local int32_t passNumber = 0;
thread_local int32_t calculationNumber = 0;
// Not owned. While it is null, finished borders are not recorded.
thread_local std::vector<S_CalcPathEntry>* calcPath = nullptr;

template <class... Arguments> void TraceBorder(const char* format, Arguments... arguments)
{
    if (!isTraced)
        return;
    C_StringA line;
    line.Format(format, arguments...);
    std::fprintf(stderr, "GPTH %d.%d:  %s\n", passNumber, calculationNumber, line.GetText());
}

// The arguments of TraceBorder are evaluated even when the trace is off, so the check here is what
// saves building the description.
C_StringA Describe(const C_Client__Element& element)
{
    return isTraced ? DescribeElement(element) : C_StringA();
}

// Names of the edges as the trace writes them.
constexpr const char* kEdgeNames[] = {"left", "top", "right", "bottom"};
constexpr const char* kPaddedEdgeNames[] = {"LEFT  ", "TOP   ", "RIGHT ", "BOTTOM"};

bool FollowsTarget(EdgeMode mode)
{
    return mode == kModeTargetTopLeft || mode == kModeTargetBottomRight;
}

// Rounds towards zero. 0 divided by 0 gives 0.
int32_t Truncate(double value)
{
    // The clamp must come before the cast, because converting a double outside the range of
    // int64_t is undefined. A division by a zero factor can bring infinity here. NaN would pass
    // through the clamp, so it is caught by the comparison with itself.
    constexpr double kLargest = 1e9;
    return value == value ? KeepInReach(static_cast<int64_t>(std::clamp(value, -kLargest, kLargest))) : 0;
}

// Begins with the place that the server gave; the simple modes go on from there.
void TakeServerBorders(C_Client__Element& element, Axis axis)
{
    // For the far edge, the size is added to the near position: position 10 and size 100 give 110.
    // The sum is made in 64 bits so that large server values cannot overflow before KeepInReach
    // sees them. The test for modes above kModeContent depends on the order of the EdgeMode
    // values.
    const Edge nearEdge = NearEdge(axis);
    S_ElementLayout& layout = element.GetLayout();
    // An edge that follows the content leaves the other one the place that the server gave.
    if (element.GetEdgeMode(nearEdge) > kModeContent)
        return;
    const S_ServerRect& rect = element.GetServerRect();
    if (!layout.IsDone(nearEdge) && element.GetEdgeMode(nearEdge) != kModeContent)
        layout.border[nearEdge] = rect[nearEdge];
    if (!layout.IsDone(FarEdge(axis)))
        layout.border[FarEdge(axis)] = KeepInReach(int64_t{rect[nearEdge]} + rect.Size(axis));
}

// Expects the server place in layout.border and changes it in place, so it must run once per edge;
// the test for done edges ensures that. Modes that need another element or the content leave the
// edge open for CalcBorder.
void ApplySimpleMode(const S_PanelLayoutData& data, C_Client__Element& element, Edge edge)
{
    S_ElementLayout& layout = element.GetLayout();
    const Axis axis = AxisOf(edge);
    if (layout.IsDone(edge) || layout.state[edge] == S_ElementLayout::kFixed)
        return;
    switch (element.GetEdgeMode(edge)) {
    case kModeTopLeft: layout.state[edge] = S_ElementLayout::kDone; break;
    case kModeBottomRight:
        layout.SetDone(edge, layout.border[edge] + data.delta[axis]);
        layout.floats[edge] = true;
        break;
    case kModeProportional:
        // Scales the position, not the size: near 10 and far 110 with factor 1.5 become 15 and
        // 165. Limits wait for the far edge, because they need both borders.
        layout.SetDone(edge, Truncate(layout.border[edge] * data.factor[axis]));
        layout.floats[edge] = true;
        if (!IsNear(edge))
            ApplyLimits(element, axis, nullptr);
        break;
    case kModeFix:
        // The far entry of the server rectangle is a size here. If the near edge is still open,
        // because it follows a target for example, the far one stays open too and is added later
        // from the near border.
        if (!IsNear(edge) && layout.IsDone(NearEdge(axis)))
            layout.SetDone(edge, layout.border[NearEdge(axis)] + element.GetServerRect()[edge]);
        break;
    default: break;
    }
}

// The near edge goes first, since a far edge with kModeFix is measured from it.
void ApplySimpleModes(const S_PanelLayoutData& data, C_Client__Element& element, Axis axis)
{
    TakeServerBorders(element, axis);
    ApplySimpleMode(data, element, NearEdge(axis));
    ApplySimpleMode(data, element, FarEdge(axis));
}

} // namespace

// The caller keeps ownership and must reset the path to null before the vector goes away. It
// concerns the calling thread only.
void SetCalcPath(std::vector<S_CalcPathEntry>* path)
{
    calcPath = path;
}

void TraceLayoutTime(const C_Client__PanelBase& container, int32_t microseconds)
{
    // The remainder is padded to three digits: 12045 microseconds are written as 12.045.
    if (isTraced)
        std::fprintf(stderr, "          RecalcFormGeometry for Panel %3d took %d.%03d mSec.\n\n", container.GetId(),
                     microseconds / 1000, microseconds % 1000);
}

// --- Limits ---------------------------------------------------------------------------------------------------------

namespace {

uint32_t RelativeMinimum(Axis axis)
{
    return axis == kHorizontal ? kRelativeMinimumWidth : kRelativeMinimumHeight;
}
uint32_t RelativeMaximum(Axis axis)
{
    return axis == kHorizontal ? kRelativeMaximumWidth : kRelativeMaximumHeight;
}

// Computes both borders of the axis. One that could not be finished keeps the state it had.
bool CalcBothBorders(C_Client__Element& element, Axis axis, S_CalcArg* arg)
{
    S_ElementLayout& layout = element.GetLayout();
    for (Edge edge : {NearEdge(axis), FarEdge(axis)}) {
        // CalcBorder can leave an edge circular or still being computed. Putting the former state
        // back lets a later call try again instead of taking the leftover for a circle. Only the
        // state is put back, not the border value.
        const S_ElementLayout::BorderState former = layout.state[edge];
        ++calculationNumber;
        CalcBorder(element, edge, arg);
        if (!layout.IsDone(edge))
            layout.state[edge] = former;
    }
    return layout.IsAxisDone(axis);
}

} // namespace

// The edge that has a fixed place keeps it, and the other one gives way.
bool ApplyLimits(C_Client__Element& element, Axis axis, S_CalcArg* arg)
{
    // Returns true only if a border was moved. False can mean that there is no limit, that the
    // size already fits, or that a border needed for the comparison is not finished yet. Even
    // then, borders may have been computed on the way.
    const C_Client__MskAlignment* anchoring = element.GetAnchoring();
    if (!anchoring || !element.IsShown())
        return false;
    int32_t minimum = anchoring->GetMinimum(axis);
    int32_t maximum = anchoring->GetMaximum(axis);
    if (minimum == -1 && maximum == -1)
        return false;
    const bool bothDone = CalcBothBorders(element, axis, arg);
    C_Client__PanelBase* container = element.GetParentElement();
    if (element.HasExStyle(RelativeMinimum(axis) | RelativeMaximum(axis))) {
        // A relative limit needs the finished size of the container, so this can climb to the
        // container and compute its borders too. The element's own borders come first; without
        // them there is nothing to compare.
        if (!bothDone || !container || !CalcBothBorders(*container, axis, arg))
            return false;
        const int64_t room = container->GetLayout().Size(axis);
        if (element.HasExStyle(RelativeMinimum(axis)) && minimum >= 0)
            minimum = static_cast<int32_t>(room * minimum / kRelativeLimitUnit);
        // A relative maximum below 1 counts as no maximum, while a minimum of 0 is kept.
        if (element.HasExStyle(RelativeMaximum(axis)))
            maximum = maximum >= 1 ? static_cast<int32_t>(room * maximum / kRelativeLimitUnit) : -1;
    }
    if (!bothDone)
        return false;

    S_ElementLayout& layout = element.GetLayout();
    int32_t wanted = layout.Size(axis);
    // The minimum is tested first and therefore wins if it is larger than the maximum.
    if (minimum != -1 && wanted < minimum)
        wanted = minimum;
    else if (maximum != -1 && wanted > maximum)
        wanted = maximum;
    else
        return false;
    // With borders 10 and 90 and a minimum of 100, a fixed near edge gives 10 and 110; otherwise
    // the far edge stays and the result is -10 and 90.
    if (anchoring->IsFix(NearEdge(axis)))
        layout.border[FarEdge(axis)] = layout.border[NearEdge(axis)] + wanted;
    else
        layout.border[NearEdge(axis)] = layout.border[FarEdge(axis)] - wanted;
    return true;
}

// Changes size in place and returns whether it changed. otherSize is a copy, so clamping it in the
// recursion does not reach the caller.
bool ClampContentSize(const C_Client__Element& element, Axis axis, int32_t& size, int32_t otherSize)
{
    constexpr int32_t kLargest = 2560; // larger sizes count only if the other size is small
    constexpr int32_t kLargestEver = 16000;
    constexpr int32_t kLargestArea = 6553600;
    const int32_t before = size;
    if (size > kLargest) {
        int32_t limit = kLargest;
        // The area bounds the size when the other one is known. A size of 5000 beside 1000 may
        // stay, since 6553600 / 1000 = 6553; beside 2000 it becomes 3276; beside 400 the quotient
        // 16384 is cut to 16000. A maximum of 0 can bring otherSize down to 0, hence the guard on
        // the divisor.
        if (otherSize > 0) {
            ClampContentSize(element, axis == kHorizontal ? kVertical : kHorizontal, otherSize);
            limit = std::min(kLargestArea / std::max(otherSize, 1), kLargestEver);
        }
        size = std::min(size, limit);
    }
    // The element's own limits come after the general ones, so a minimum above 2560 still takes
    // effect.
    if (const C_Client__MskAlignment* anchoring = element.GetAnchoring()) {
        // Limits relative to the container are not in pixels; they count once the container's size is known.
        const int32_t minimum = element.HasExStyle(RelativeMinimum(axis)) ? -1 : anchoring->GetMinimum(axis);
        const int32_t maximum = element.HasExStyle(RelativeMaximum(axis)) ? -1 : anchoring->GetMaximum(axis);
        if (minimum >= 0 && size < minimum)
            size = minimum;
        else if (maximum >= 0 && size > maximum)
            size = maximum;
    }
    return size != before;
}

void ClampContentSize(const C_Client__Element& element, int32_t& width, int32_t& height)
{
    // Each axis is clamped without regard to the other, so a small height does not allow a larger
    // width here.
    ClampContentSize(element, kHorizontal, width);
    ClampContentSize(element, kVertical, height);
}

// --- Sizes from the content -----------------------------------------------------------------------------------------

void PropagateFloats(C_Client__Element& element)
{
    // An edge that follows the content is placed from the opposite one, so it moves with the
    // container exactly when that one does. Without anchoring nothing changes.
    const C_Client__MskAlignment* anchoring = element.GetAnchoring();
    S_ElementLayout& layout = element.GetLayout();
    for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
        if (anchoring && anchoring->GetMode(edge) == kModeContent && layout.IsDone(Opposite(edge)))
            layout.floats[edge] = layout.floats[Opposite(edge)];
    }
}

void ResolveFromContent(C_Client__Element& element)
{
    S_ElementLayout& layout = element.GetLayout();
    const C_Client__MskAlignment* anchoring = element.GetAnchoring();
    for (Axis axis : {kHorizontal, kVertical}) {
        const Edge nearEdge = NearEdge(axis);
        const Edge farEdge = FarEdge(axis);
        // Works only when exactly one edge of the axis is done. With none there is no starting
        // point, and with both there is nothing missing.
        if (!layout.isSizeKnown[axis] || layout.IsDone(nearEdge) == layout.IsDone(farEdge))
            continue;
        const Edge missing = layout.IsDone(nearEdge) ? farEdge : nearEdge;
        if (!anchoring || anchoring->GetMode(missing) != kModeContent)
            continue;
        const int32_t size = layout.contentSize[axis];
        // The size is added going right or down and subtracted going left or up: a right border of
        // 200 and a size of 60 put the left border at 140.
        const int32_t value = layout.border[Opposite(missing)] + (missing == farEdge ? size : -size);
        const bool differs = layout.border[missing] != value;
        // Must come before ApplyLimits, which calls CalcBorder for both edges and so returns to
        // this function. With both edges done, the nested call skips this axis and the recursion
        // ends.
        layout.SetDone(missing, value);
        if (differs)
            ApplyLimits(element, axis, nullptr);
    }
    layout.ResolveSize();
    PropagateFloats(element);
}

// --- One border -----------------------------------------------------------------------------------------------------

namespace {

// One calculation of one edge, made for a single call of Run. The edge is marked kBeingComputed
// before other borders are asked for; meeting that mark again means that the chain has led back to
// this edge.
class BorderCalculation
{
public:
    BorderCalculation(C_Client__Element& element, Edge edge, S_CalcArg* arg)
        : mElement(element)
        , mLayout(element.GetLayout())
        , mContainer(element.GetParentElement())
        , mEdge(edge)
        , mAxis(AxisOf(edge))
        , mArg(arg)
        , mFormerState(mLayout.state[edge])
        , mFormerValue(mLayout.border[edge])
    {
    }

    int32_t Run()
    {
        // A known content size and a finished opposite edge may already settle this edge without
        // looking at its mode.
        ResolveFromContent(mElement);
        if (mLayout.IsDone(mEdge) || mLayout.state[mEdge] == S_ElementLayout::kFixed)
            return Value();
        mAnchoring = mElement.GetAnchoring();
        if (!mAnchoring)
            return RunWithoutAnchoring();
        mMode = mAnchoring->GetMode(mEdge);
        // The float flag is set before the circle test, so it is valid even for an edge whose
        // calculation breaks off.
        SetFloat();
        if (mLayout.state[mEdge] == S_ElementLayout::kBeingComputed)
            return OnCircle();
        // Other modes may still have the id of a former target.
        if (mMode == kModePercental && mElement.IsShown())
            RunPercental();
        else if (FollowsTarget(mMode) && mAnchoring->GetTargetId(mEdge) != 0)
            RunWithTarget();
        else
            RunByMode();
        Restore();
        return Value();
    }

private:
    int32_t& Value() { return mLayout.border[mEdge]; }
    void SetState(S_ElementLayout::BorderState state) { mLayout.state[mEdge] = state; }

    // The edge must be done before the limits are applied. ApplyLimits asks for both borders
    // again, and an edge still marked kBeingComputed would be reported as a circle. Path and trace
    // come last so that they follow the borders computed on the way and show the limited value.
    void Finish(const char* how)
    {
        Value() = KeepInReach(Value());
        SetState(S_ElementLayout::kDone);
        ApplyLimits(mElement, mAxis, mArg);
        if (calcPath)
            calcPath->push_back({mElement.GetId(), passNumber, calculationNumber, mEdge});
        TraceBorder("Border %s for %s now calculated: %d%s", kPaddedEdgeNames[mEdge], Describe(mElement).GetText(),
                    Value(), how);
    }

    int32_t RunWithoutAnchoring()
    {
        if (!mContainer || mContainer->GetContainerKind() == ContainerKind::Splitter)
            return 0;
        // Without anchoring the edge is computed by the normal pass over the element, restricted
        // to its axis. That pass also raises passNumber, so the trace numbers change in the middle
        // of an outer calculation.
        CalcElementGeometry(*mContainer, mElement, mAxis == kHorizontal, mAxis == kVertical,
                            mElement.GetAlternateRect());
        if (mLayout.IsDone(mEdge))
            return Value();
        TraceBorder("Unknown error detected in calculation of %s border for formelement %s", kEdgeNames[mEdge],
                    Describe(mElement).GetText());
        Restore();
        return 0;
    }

    // Other modes keep the flag they have; those with a target get theirs when the target's border
    // is known.
    void SetFloat()
    {
        if (mMode == kModeBottomRight) {
            mLayout.floats[mEdge] = true;
        } else if (mMode == kModeProportional || mMode == kModePercental) {
            const bool isLimited =
                mAxis == kHorizontal ? mElement.HasMinimumWidth() : mAnchoring->GetMaximum(mAxis) != -1;
            const Edge other = Opposite(mEdge);
            mLayout.floats[mEdge] = isLimited && mLayout.IsDone(other) ? mLayout.floats[other] : true;
        }
    }

    // If the left edge of one element follows a second, whose left edge follows the first, the
    // second request for the first edge ends here with 0. The callers then go on with that 0.
    // circleSeen sits in the argument shared by the whole chain, so every calculation that passed
    // the argument on can see that its result is doubtful.
    int32_t OnCircle()
    {
        static constexpr const char* kNames[] = {"  LEFT", "   TOP", " RIGHT", "BOTTOM"};
        if (mElement.IsShown())
            TraceBorder("----------->>>  CIRCLE DETECTED IN CALCULATION OF %s BORDER FOR FORMELEMENT %s", kNames[mEdge],
                        Describe(mElement).GetText());
        SetState(S_ElementLayout::kCircular);
        if (mArg)
            mArg->circleSeen = true;
        // The former state of this nested call is the kBeingComputed set by the outer one. The
        // outer calculation puts back the state from before when it returns.
        Restore();
        return 0;
    }

    // If the edge met a circle, and the caller wants to try again later, it gets back its former state.
    void Restore()
    {
        // Without an argument that asks for it, kCircular and the computed value stay.
        // FollowContainer relies on seeing that state. Only this edge is put back; other borders
        // changed on the way have their own calculations.
        if (!mArg || !mArg->circleSeen || !mArg->restoresOnCircle)
            return;
        SetState(mFormerState);
        Value() = mFormerValue;
    }

    void RunPercental()
    {
        SetState(S_ElementLayout::kBeingComputed);
        if (!mContainer)
            return;
        Value() = PercentOfParent(static_cast<double>(mElement.GetServerRect()[mEdge]) / kPercentalUnit);
        // While a border of the container is open, the value is only provisional and the edge must
        // not count as done.
        if (mContainer->GetLayout().IsAxisDone(mAxis))
            Finish("   [percental]");
    }

    // A container from 10 to 410 has an inner size of 400, so a quarter gives 100. With a frame
    // style the inner size is 396 and the result 99.
    int32_t PercentOfParent(double factor)
    {
        const int32_t nearBorder = CalcBorder(*mContainer, NearEdge(mAxis), mArg);
        const int32_t farBorder = CalcBorder(*mContainer, FarEdge(mAxis), mArg);
        const int32_t inner = farBorder - nearBorder - (mContainer->HasFrameStyle() ? kFrame : 0);
        return Truncate(inner * factor);
    }

    void RunWithTarget()
    {
        C_Client__Element* target = mElement.GetController()->FindElement(mAnchoring->GetTargetId(mEdge));
        // A missing target leaves state and value untouched, so the edge keeps the place it had.
        if (!target) {
            TraceBorder("Reference to non existing formelement detected in calculation of %s border for formelement %s",
                        kEdgeNames[mEdge], Describe(mElement).GetText());
            return;
        }
        // Must precede the Follow methods, since the target may depend on this very edge.
        SetState(S_ElementLayout::kBeingComputed);
        // A hidden element drops its distance to the target, so elements chained behind it close
        // the gap.
        const int32_t offset = mElement.IsShown() ? mElement.GetServerRect()[mEdge] : 0;
        const bool isContainer = target == mContainer;
        const bool isChild = target->GetParentElement() == &mElement;
        if (mMode == kModeTargetTopLeft)
            FollowNearBorder(*target, offset, isContainer, isChild);
        else
            FollowFarBorder(*target, offset, isContainer, isChild);
        Finish("");
    }

    void FollowNearBorder(C_Client__Element& target, int32_t offset, bool isContainer, bool isChild)
    {
        const Edge nearEdge = NearEdge(mAxis);
        // Borders are relative to the container, so its near edge is 0 for its children and the
        // offset alone is the result. The container's own place need not be computed, which avoids
        // a circle.
        if (isContainer) {
            Value() = offset;
            return;
        }
        Value() = CalcBorder(target, nearEdge, mArg) + offset;
        S_ElementLayout& layout = target.GetLayout();
        if (!isChild) {
            mLayout.floats[mEdge] |= layout.floats[nearEdge];
            return;
        }
        if (!IsNear(mEdge))
            return;
        // The container's near edge follows its own child, so the child stands at the container's start.
        Value() = layout.contentOffset[mAxis] + offset;
        // Moving the child against the offset keeps its place on the outer surface. With
        // contentOffset 30 and offset -5 the container starts at 25 and the child moves from 0 to
        // 5, which is 30 again.
        for (Edge edge : {nearEdge, FarEdge(mAxis)}) {
            if (layout.IsDone(edge))
                layout.border[edge] -= offset;
        }
    }

    void FollowFarBorder(C_Client__Element& target, int32_t offset, bool isContainer, bool isChild)
    {
        const Edge farEdge = FarEdge(mAxis);
        int32_t value = CalcBorder(target, farEdge, mArg) + offset;
        mLayout.floats[mEdge] = isContainer || target.GetLayout().floats[farEdge];
        if (isContainer) {
            // Turns the container's far border into the child's coordinates: a container from 100
            // to 500 with offset -10 gives 490 - 100 = 390.
            value -= CalcBorder(target, NearEdge(mAxis), mArg);
            value = FollowContainer(value);
        } else if (isChild && !IsNear(mEdge)) {
            // The child's border counts from this element's start. A child ending at 80 with
            // offset 5, in an element starting at 20, puts the far edge at 105.
            value += mLayout.border[NearEdge(mAxis)];
        }
        Value() = value;
    }

    // The container may itself wait for this element: then the element stands at its start, and only its size counts.
    int32_t FollowContainer(int32_t value)
    {
        const S_ElementLayout& container = mContainer->GetLayout();
        // OnCircle left this mark when the container's near edge was asked for while it waited for
        // this child. Without a known content size the circle cannot be broken here.
        const bool isCircular =
            container.state[NearEdge(mAxis)] == S_ElementLayout::kCircular && mLayout.isSizeKnown[mAxis];
        if (isCircular) {
            // The place that the element would have had is saved in contentOffset, from which
            // FollowNearBorder later places the container. With a value of 300 and a size of 60
            // the far edge gets contentOffset 240, a near border of 0 and 60 for itself, before
            // the margin is taken off.
            const int32_t size = mLayout.contentSize[mAxis];
            if (IsNear(mEdge)) {
                mLayout.contentOffset[mAxis] = mLayout.border[FarEdge(mAxis)] - size;
                mLayout.border[FarEdge(mAxis)] = size;
                return 0;
            }
            mLayout.contentOffset[mAxis] = value - size;
            mLayout.border[NearEdge(mAxis)] = 0;
            value = size;
        }
        // Frame and scroll bar shorten the room at the far side only.
        return IsNear(mEdge) ? value : value - ContainerMargin();
    }

    int32_t ContainerMargin() const
    {
        int32_t margin = 0;
        if (S_Rect4 frame; mContainer->HasFrameStyle()) {
            margin = kFrame;
            if (mContainer->GetFrameMargins(frame))
                margin = mAxis == kHorizontal ? frame.left + frame.right : frame.top + frame.bottom;
        }
        const HWND window = mContainer->GetHwnd();
        // The vertical bar takes width and the horizontal one takes height, so each axis asks for
        // the bar of the other direction. A container without a window has no bar to count.
        const DWORD bar = mAxis == kHorizontal ? WS_VSCROLL : WS_HSCROLL;
        if (window && static_cast<DWORD>(GetWindowLong(window, GWL_STYLE)) & bar)
            margin += GetSystemMetrics(mAxis == kHorizontal ? SM_CXVSCROLL : SM_CYHSCROLL);
        return margin;
    }

    void RunByMode()
    {
        // A shown percental edge was handled in Run, so kModePercental arrives here only for
        // hidden elements.
        const bool followsContent = mMode == kModeContent || mMode == kModePercental;
        if (followsContent && mElement.IsShown()) {
            RunByContent();
        } else if (followsContent) {
            // A hidden element collapses onto its opposite edge and takes over that edge's state,
            // so it is done only if the other one is. The mark set first catches the case in which
            // both edges follow the content.
            SetState(S_ElementLayout::kBeingComputed);
            Value() = CalcBorder(mElement, Opposite(mEdge), mArg);
            SetState(mLayout.state[Opposite(mEdge)]);
            TraceBorder("Border %s for %s now calculated: %d   [BY CONTENT,  INVISIBLE]", kPaddedEdgeNames[mEdge],
                        Describe(mElement).GetText(), Value());
        } else if (!RunBySimpleMode()) {
            TraceBorder("Invalid geometry data detected in calculation of %s border for formelement %s",
                        kEdgeNames[mEdge], Describe(mElement).GetText());
            // Keeps the value it has and counts as done, so the invalid data is reported once and
            // not on each request.
            SetState(S_ElementLayout::kDone);
        }
    }

    // Another element follows this one before its own turn has come.
    bool RunBySimpleMode()
    {
        // A near edge cannot have a fixed size, as there is no border before it to measure from.
        // The comparison depends on kModeFix being the last of the simple modes.
        if (!mContainer || mMode > kModeFix || (mMode == kModeFix && IsNear(mEdge)))
            return false;
        const S_PanelLayoutData& data = mContainer->GetLayoutData();
        ApplySimpleModes(data, mElement, mAxis); // both edges: limits of the one may move the other
        if (mLayout.IsDone(mEdge)) {
            FinishOtherEdge();
            return true;
        }
        // Reached when a fixed far edge has a near edge that is not simple. A near border of 120
        // and a size of 80 give 200.
        const int32_t nearBorder = CalcBorder(mElement, NearEdge(mAxis), mArg);
        if (!mLayout.IsDone(mEdge)) // otherwise the limits needed it already
            mLayout.SetDone(mEdge, nearBorder + mElement.GetServerRect()[mEdge]);
        return true;
    }

    // Limits move this edge when the other one is found. If that one waits for the element that asks, this edge stays
    // where it is.
    void FinishOtherEdge()
    {
        // Without limits the other edge cannot move this one, so there is no need to compute it
        // now.
        if (mAnchoring->GetMinimum(mAxis) == -1 && mAnchoring->GetMaximum(mAxis) == -1)
            return;
        const int32_t former = Value();
        // A separate argument keeps a circle met here away from the caller's own argument, so the
        // outer calculation does not undo itself for it.
        S_CalcArg arg{.restoresOnCircle = true};
        CalcBorder(mElement, Opposite(mEdge), &arg);
        if (arg.circleSeen)
            Value() = former;
    }

    void RunByContent()
    {
        // The content is measured on first need only.
        if (!mLayout.isSizeKnown[mAxis]) {
            C_Client__PanelBase* container = mContainer ? mContainer : mElement.GetParentPanel();
            if (container)
                CalcContentSize(*container, mElement);
        }
        const Edge other = Opposite(mEdge);
        if (mLayout.isSizeKnown[mAxis]) {
            // The size alone places nothing; one edge must be found first. If both follow the
            // content, the near one is pinned to the server place: at 10 with a size of 60 the far
            // edge becomes 70 in ResolveFromContent.
            if (mLayout.state[mEdge] == S_ElementLayout::kOpen && mLayout.state[other] == S_ElementLayout::kOpen) {
                // Both edges may follow the content; the near one then keeps its place.
                if (mAnchoring->GetMode(other) == kModeContent)
                    mLayout.SetDone(NearEdge(mAxis), mElement.GetServerRect()[NearEdge(mAxis)]);
                else
                    CalcBorder(mElement, other, mArg);
            }
            ResolveFromContent(mElement);
        }
        Finish("    [BY CONTENT]");
    }

    C_Client__Element& mElement;
    // Must stay declared before mFormerState and mFormerValue, which are initialized from it;
    // members are initialized in the order of declaration.
    S_ElementLayout& mLayout;
    C_Client__PanelBase* mContainer;
    C_Client__MskAlignment* mAnchoring = nullptr;
    EdgeMode mMode = kModeTopLeft;
    const Edge mEdge;
    const Axis mAxis;
    S_CalcArg* mArg;
    // State and value from before Run changed anything, needed by Restore.
    const S_ElementLayout::BorderState mFormerState;
    const int32_t mFormerValue;
};

} // namespace

int32_t CalcBorder(C_Client__Element& element, Edge edge, S_CalcArg* arg)
{
    // In a very long row of elements that follow each other, the recursion ends here. The others are computed in their
    // own turns.
    constexpr int32_t kDeepest = 500;
    static thread_local int32_t depth = 0;
    // The returned border can be unfinished here, as after a circle. Callers that need a final one
    // must check IsDone, because the number alone does not tell.
    if (depth >= kDeepest)
        return element.GetLayout().border[edge];
    ++depth;
    const int32_t border = BorderCalculation(element, edge, arg).Run();
    --depth;
    return border;
}

int32_t CalcSize(C_Client__Element& element, Axis axis)
{
    // A result of 0 stands both for an empty element and for an axis that could not be finished.
    CalcBorder(element, NearEdge(axis));
    CalcBorder(element, FarEdge(axis));
    return element.GetLayout().IsAxisDone(axis) ? element.GetLayout().Size(axis) : 0;
}

// --- One element ----------------------------------------------------------------------------------------------------

namespace {

void CalcAnchoredEdge(C_Client__Element& element, Edge edge)
{
    S_ElementLayout& layout = element.GetLayout();
    const EdgeMode mode = element.GetEdgeMode(edge);
    // Simple modes are already placed by now, and edges that follow the content wait for
    // CalcContentSize.
    if (!FollowsTarget(mode) && mode != kModePercental)
        return;
    if (!layout.IsDone(edge))
        CalcBorder(element, edge);
    // An element keeps its size even when the one that it followed is gone.
    const Edge farEdge = Opposite(edge);
    // With a near border of 40 and a server size of 100 the far edge becomes 140. This needs the
    // near edges to be visited before the far ones, as CalcAnchors does.
    if (IsNear(edge) && !layout.IsDone(farEdge) && element.GetEdgeMode(farEdge) == kModeFix)
        layout.SetDone(farEdge, layout.border[edge] + element.GetServerRect()[farEdge]);
}

// Applies a rectangle that the server gives in place of the anchoring. The server rectangle is changed so that it leads
// there, too.
void ApplyExplicitRect(const S_PanelLayoutData& data, C_Client__Element& element, const S_ServerRect& wanted,
                       const bool (&isAxisWanted)[2])
{
    S_ElementLayout& layout = element.GetLayout();
    S_ServerRect derived = element.GetServerRect();
    for (Axis axis : {kHorizontal, kVertical}) {
        if (!isAxisWanted[axis])
            continue;
        const Edge nearEdge = NearEdge(axis);
        const Edge farEdge = FarEdge(axis);
        // The far entry of the wanted rectangle is a size. The old size must be read before the
        // near border moves: borders 10 and 110 with only a new near value of 30 give 30 and 130.
        const int32_t size = wanted[farEdge] == kNoValue ? layout.Size(axis) : wanted[farEdge];
        layout.SetDone(nearEdge, wanted[nearEdge] == kNoValue ? layout.border[nearEdge] : wanted[nearEdge]);
        layout.SetDone(farEdge, layout.border[nearEdge] + size);
        for (Edge edge : {nearEdge, farEdge}) {
            // Reverses ApplySimpleMode so that the next pass reaches the same borders. With a near
            // border of 30 at top left and a far one of 130 that moves with a delta of 20, the
            // server size becomes 130 - 20 - 30 = 80, and later 30 + 80 + 20 is 130 again. The
            // near entry must be derived first because the size is taken from it. Other modes keep
            // their server values.
            int32_t value = layout.border[edge];
            switch (element.GetEdgeMode(edge)) {
            case kModeTopLeft: break;
            case kModeBottomRight: value -= data.delta[axis]; break;
            case kModeProportional: value = Truncate(value / data.factor[axis]); break;
            default: continue;
            }
            derived[edge] = IsNear(edge) ? value : value - derived[nearEdge];
        }
    }
    element.SetServerRect(derived, ReportPlace::IfChanged);
}

} // namespace

// The order matters: target edges can build on the simple ones, and an explicit rectangle
// overrides both before the content is measured. An axis that is not wanted is skipped in the
// steps for single edges.
void CalcAnchors(C_Client__PanelBase& container, C_Client__Element& element, bool horizontal, bool vertical,
                 const S_ServerRect* explicitRect)
{
    const S_PanelLayoutData& data = container.GetLayoutData();
    const bool wanted[] = {horizontal, vertical};
    for (Axis axis : {kHorizontal, kVertical}) {
        if (wanted[axis])
            ApplySimpleModes(data, element, axis);
    }
    for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
        if (wanted[AxisOf(edge)])
            CalcAnchoredEdge(element, edge);
    }
    if (explicitRect)
        ApplyExplicitRect(data, element, *explicitRect, wanted);
    CalcContentSize(container, element);
    for (Axis axis : {kHorizontal, kVertical}) {
        const bool bothFollowContent =
            element.GetEdgeMode(NearEdge(axis)) == kModeContent && element.GetEdgeMode(FarEdge(axis)) == kModeContent;
        // Asking for the far edge is enough, because RunByContent then pins the near one as well.
        if (wanted[axis] && bothFollowContent)
            CalcBorder(element, FarEdge(axis)); // each waits for the other
    }
    element.GetLayout().ResolveSize();
}

void CalcElementGeometry(C_Client__PanelBase& container, C_Client__Element& element, bool horizontal, bool vertical,
                         const S_ServerRect* explicitRect)
{
    ++passNumber;
    calculationNumber = 0;
    // A reference line is aligned as a whole; the axis flags and the explicit rectangle do not
    // count for it.
    if (element.Is(kReferenceLine))
        AlignReferenceLine(container, element);
    else
        CalcAnchors(container, element, horizontal, vertical, explicitRect);
}

S_Rect4 ShowAtItsPlace(C_Client__Element& element, const POINT& scroll)
{
    element.DropAlternateRect();
    // Works on a copy: the layout keeps its unscrolled borders, and only the window rectangle is
    // shifted. A left border of 120 with the container scrolled by 50 is shown at 70.
    S_Rect4 rect = element.GetLayout().GetRect();
    rect.left -= scroll.x;
    rect.right -= scroll.x;
    rect.top -= scroll.y;
    rect.bottom -= scroll.y;
    element.SetWindowRect(rect);
    return rect;
}

} // namespace client
