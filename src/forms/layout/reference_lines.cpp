// Invisible lines at the outermost edge of some elements, so that other elements can follow that edge.

#include "forms/layout/geometry.h"

#include "forms/form.h"
#include "forms/layout/reference_line_text.h"

#include <algorithm>
#include <vector>

namespace client {

namespace {

constexpr int32_t kPasses = 4;
// Bounds how deep Run follows lines linked to lines. Beyond it a line counts as finished and is
// left as it is.
constexpr int32_t kDeepestLine = 1000;

using Pending = std::vector<C_Client__Element*>;

Axis AxisOfLine(const C_Client__Element& line)
{
    return line.GetStyle(false) & kVerticalLine ? kHorizontal : kVertical;
}

template <class Visit> void ForEachLinked(C_Client__Element& line, Visit visit)
{
    const C_IntDifferenceArray* ids = line.GetDifferenceArray();
    for (int32_t i = 0; ids && i < ids->GetCount(); ++i) {
        if (C_Client__Element* element = line.GetController()->FindElement((*ids)[i]))
            visit(*element);
    }
}

bool HasLinks(const C_Client__Element& line)
{
    const C_IntDifferenceArray* ids = line.GetDifferenceArray();
    return ids && ids->GetCount() > 0;
}

bool IsLine(const C_Client__Element& element)
{
    return element.Is(kReferenceLine);
}

// Keeps a line where it is while the others are computed again.
void MarkReferenceLineFixed(C_Client__Element& line)
{
    const Edge edge = NearEdge(AxisOfLine(line));
    S_ElementLayout::BorderState& state = line.GetLayout().state[edge];
    if (state != S_ElementLayout::kDone)
        return;
    // Set before the recursion, so that lines linked in a circle find a changed state and stop.
    // Fixed is not done, so Run places the line again, while its border still holds the last
    // position.
    state = S_ElementLayout::kFixed;
    ForEachLinked(line, [](C_Client__Element& linked) {
        if (IsLine(linked))
            MarkReferenceLineFixed(linked);
    });
}

// One walk from a line through what it links to: linked lines of the same axis first, then the
// line itself. Each repeat takes a new object, so pending elements are gathered afresh. The index
// tells the first pass, which postpones some content sizes, from the later ones.
class AlignmentPass
{
public:
    explicit AlignmentPass(int32_t index)
        : mIndex(index)
    {
    }

    // True when nothing was left open.
    bool Run(C_Client__Element& line)
    {
        const Axis axis = AxisOfLine(line);
        const Edge nearEdge = NearEdge(axis);
        if (!HasLinks(line) || line.GetLayout().IsDone(nearEdge) || std::ssize(mRunning) > kDeepestLine)
            return true;
        // Lines may follow each other in a circle.
        if (std::ranges::find(mRunning, &line) != mRunning.end())
            return true;
        mRunning.push_back(&line);
        // Inner lines add to the same list. One open element below an inner line therefore makes
        // the outer call return false too.
        const size_t pendingBefore = mPending.size();
        Pending deferred;
        const Edge followed = line.GetStyle(false) & kFollowsFarBorders ? FarEdge(axis) : nearEdge;
        ForEachLinked(line, [&](C_Client__Element& linked) {
            if (IsLine(linked)) {
                if (AxisOfLine(linked) == axis)
                    Run(linked);
            } else if (linked.IsShown()) {
                // Elements that take their size on this axis from their content wait until the
                // linked lines and the other elements have had their turn.
                if (linked.GetAnchoring() && linked.GetAnchoring()->HasContentEdge(axis))
                    deferred.push_back(&linked);
                else
                    Calculate(linked, followed);
            }
        });
        for (C_Client__Element* element : deferred)
            CalcContentElement(*element, axis);
        Place(line, axis, followed);
        mRunning.pop_back();
        return mPending.size() == pendingBefore;
    }

    const Pending& GetPending() const { return mPending; }
    bool HasChanged() const { return mbChanged; }

private:
    void Calculate(C_Client__Element& element, Edge edge)
    {
        // Only the first pass asks for restoring on a circle. A circle reported there keeps the
        // outermost line going even when nothing is pending.
        S_CalcArg arg{mIndex == 0, false};
        CalcBorder(element, edge, &arg);
        mbChanged |= mIndex == 0 && arg.circleSeen;
    }

    void CalcContentElement(C_Client__Element& element, Axis axis)
    {
        const C_Client__MskAlignment& anchoring = *element.GetAnchoring();
        const Axis other = axis == kHorizontal ? kVertical : kHorizontal;
        const bool isOwnTarget = anchoring.GetTargetId(NearEdge(other)) == element.GetId() ||
                                 anchoring.GetTargetId(FarEdge(other)) == element.GetId();
        if (!anchoring.HasContentEdge(other) && !isOwnTarget &&
            (!element.CanMeasureContent() || element.UsesGivenSize())) {
            // If the followed border is still open, Place lists the element as pending. That
            // brings the outermost line a second pass, in which the borders of the other axis are
            // computed first.
            if (mIndex == 0)
                return;
            CalcBorder(element, NearEdge(other));
            CalcBorder(element, FarEdge(other));
        }
        // The border that does not come from the content has to stand first: the far one if the
        // near edge is a content edge, otherwise the near one.
        const Edge opposite = anchoring.GetMode(NearEdge(axis)) == kModeContent ? FarEdge(axis) : NearEdge(axis);
        S_CalcArg arg{true, false};
        CalcBorder(element, opposite, &arg);
        if (element.GetParentElement())
            CalcContentSize(*element.GetParentElement(), element);
    }

    void Place(C_Client__Element& line, Axis axis, Edge followed)
    {
        const bool takesMaximum = line.GetStyle(false) & kTakesMaximum;
        // The start value also means that no border was found. With minimum, borders at 40 and 25
        // and a server distance of 10, the line stands at 35; with no finished border it stands at
        // 10.
        const int32_t start = takesMaximum ? -32768 : 32767;
        int32_t extreme = start;
        bool anyShown = false;
        bool anyHidden = false;
        ForEachLinked(line, [&](C_Client__Element& linked) {
            if (!IsLine(linked))
                (linked.IsShown() ? anyShown : anyHidden) = true;
            const S_ElementLayout& layout = linked.GetLayout();
            if (layout.IsDone(followed))
                extreme = takesMaximum ? std::max(extreme, layout.border[followed])
                                       : std::min(extreme, layout.border[followed]);
            else if (IsNear(followed) || linked.IsShown())
                mPending.push_back(&linked);
        });
        // When the linked elements other than lines are all hidden, the distance is dropped: a
        // finished border at 40 puts the line at 40, not at 50.
        const int32_t base = !anyShown && anyHidden ? 0 : line.GetServerRect()[NearEdge(axis)];
        const int32_t position = base + (extreme == start ? 0 : extreme);
        S_ElementLayout& layout = line.GetLayout();
        // Both borders of the axis get the same position, so the line has no thickness. The other
        // two keep their numbers but become done as well, which lets ResolveSize settle both
        // sizes.
        for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
            if (AxisOf(edge) == axis)
                layout.border[edge] = position;
            layout.state[edge] = S_ElementLayout::kDone;
        }
        layout.ResolveSize();
    }

    // In the order they were met, and twice if two lines link to the same element. Passes are
    // compared by this list, so the order matters.
    Pending mPending;
    std::vector<const C_Client__Element*> mRunning; // the lines being aligned, from the outermost to the present one
    const int32_t mIndex;
    bool mbChanged = false;
};

} // namespace

bool AlignReferenceLine(C_Client__PanelBase& container, C_Client__Element& line)
{
    if (!HasLinks(line))
        return true;
    const bool isNested = container.mReferenceLineDepth++ > 0;
    const int32_t passes = isNested ? 1 : kPasses;
    Pending previous;
    Pending beforePrevious;
    bool isComplete = true;
    for (int32_t index = 0; index < passes; ++index) {
        // Without this, Run would find the line done from the pass before and return at once.
        if (index > 0)
            MarkReferenceLineFixed(line);
        AlignmentPass pass(index);
        isComplete = pass.Run(line);
        const Pending& pending = pass.GetPending();
        // Once lines inside have had passes of their own, the outermost line takes all of its passes.
        const bool hasChanged = pass.HasChanged() || (!isNested && container.mReferenceLinePasses > 0);
        // Stops when nothing is open, or when a pass leaves open what one of the two passes before
        // it did. Pending lists A, B, A end at index 2, as further passes would just take turns.
        if (!hasChanged &&
            (pending.empty() || (index > 0 && pending == previous) || (index > 1 && pending == beforePrevious)))
            break;
        beforePrevious = std::exchange(previous, pending);
        // A nested line gets here only if its single pass left something open or met a circle;
        // otherwise the break skips the count.
        container.mReferenceLinePasses += isNested;
    }
    if (!isNested)
        container.mReferenceLinePasses = 0;
    --container.mReferenceLineDepth;
    return isComplete;
}

} // namespace client
