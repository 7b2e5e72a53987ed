/*
 * Keeps the tree of nodes flattened into lists of pointers: all nodes, their order by depth, their
 * order for painting, and the selected ones. Relayout brings these up to date and must run after
 * nodes have been read anew, since lookups, hit tests and painting go through the lists and not
 * through the tree. Selecting and deselecting change the mark in the node together with mRaised,
 * then rebuild the paint order alone. Hit tests expect points on the canvas, without the scroll
 * position.
 */
#include "views/pgv/view.h"

#include <algorithm>
#include <functional>

namespace client {

C_Fe__PGVGrafikNode* C_Fe__PGVView::FindNode(int32_t id) const
{
    const auto found = std::ranges::find(mAllNodes, id, [](const C_Fe__PGVGrafikNode* node) { return node->GetId(); });
    return found == mAllNodes.end() ? nullptr : *found;
}

// --- Layout ---------------------------------------------------------------------------------------------------------

void C_Fe__PGVView::SetScale(const C_Point3D& scale)
{
    // The factor relative to the old scale, so it has to be taken before mScale is overwritten. If
    // it is 1 on all axes, the nodes, which hold scaled values, can stay as they are.
    const C_Point3D change = UnscaleVector(scale, mScale);
    mScale = scale;
    if (change != C_Point3D{1, 1, 1})
        mRoot.Rescale(change);
}

// Sets the axes before the next Relayout, as nodes read until then may take their size from the face that is now
// visible.
void C_Fe__PGVView::SetViewpoint(int32_t viewpoint)
{
    mViewpoint = viewpoint;
    mCanvas.axes = S_AxisMap(viewpoint, mbAxisDir);
}

double C_Fe__PGVView::GetCutDistance() const
{
    // An unset distance is returned unscaled, so that callers can still recognise it.
    return IsUnset(mCutDistance) ? mCutDistance : mCutDistance * mScale[mCanvas.axes.depth];
}

void C_Fe__PGVView::TakeNaturalSize(const C_Fe__PGVGrafikNode& node, C_Point3D& size) const
{
    const SIZE graphic = mGraphicSize ? mGraphicSize(node.GetFace(mViewpoint).image.GetId()) : SIZE{0, 0};
    size.x = graphic.cx * GetHorzFaceScale();
    size.y = graphic.cy * GetVertFaceScale();
}

void C_Fe__PGVView::SetClientSize(const SIZE& size)
{
    if (size.cx == mClient.cx && size.cy == mClient.cy)
        return;
    mClient = size;
    ProjectAll();
}

// The order of the steps matters. The root fills mAllNodes, from which the content size follows;
// ProjectAll needs that size for the canvas, SortByDepth needs the list, and UpdateMarks ends by
// building the paint order from the depth order.
void C_Fe__PGVView::Relayout()
{
    mCanvas.axes = S_AxisMap(mViewpoint, mbAxisDir);
    mAllNodes.clear();
    mRoot.Relayout(mAllNodes);
    double width = 0;
    double height = 0;
    for (const C_Fe__PGVGrafikNode* node : mAllNodes) {
        if (node->GetFace(kFromFront).Has(kOutsideGroupBounds))
            continue;
        const C_Point3D end = AddVector(node->GetPosition(), node->GetSize());
        width = std::max(width, end[mCanvas.axes.across.axis]);
        height = std::max(height, end[mCanvas.axes.down.axis]);
    }
    mContent = {ToPixel(width), ToPixel(height)};
    ProjectAll();
    SortByDepth();
    UpdateMarks();
}

// When the canvas grows, nodes move on the axes that begin at its right or lower border, so all are projected again.
void C_Fe__PGVView::ProjectAll()
{
    mCanvas.width = std::max(mClient.cx, mContent.cx);
    mCanvas.height = std::max(mClient.cy, mContent.cy);
    for (C_Fe__PGVGrafikNode* node : mAllNodes)
        node->Project(mCanvas);
}

// --- Order ----------------------------------------------------------------------------------------------------------

// Of two nodes at the same depth, the one that comes later in the server's list is nearer.
void C_Fe__PGVView::SortByDepth()
{
    struct S_Entry
    {
        double distance;
        size_t index;
    };
    std::vector<S_Entry> entries(mAllNodes.size());
    for (size_t i = 0; i < entries.size(); ++i) {
        const C_Fe__PGVGrafikNode& node = *mAllNodes[i];
        const int depth = mCanvas.axes.depth;
        const double from = node.GetPosition()[depth];
        // A smaller distance is nearer. If high coordinates are near, the far end counts, negated:
        // a node from 2 with size 3 gets -5 and lies before one from 0 with size 1, which gets -1.
        entries[i] = {mCanvas.axes.isHighNear ? -(from + node.GetSize()[depth]) : from, i};
    }
    std::ranges::sort(entries, [](const S_Entry& one, const S_Entry& two) {
        return one.distance != two.distance ? one.distance < two.distance : one.index > two.index;
    });
    mDepthOrder.resize(entries.size());
    std::ranges::transform(entries, mDepthOrder.begin(),
                           [this](const S_Entry& entry) { return mAllNodes[entry.index]; });
}

void C_Fe__PGVView::UpdatePaintOrder()
{
    // The selected nodes come from mRaised and the others are those without a mark, so both must
    // agree: a marked node that is missing from mRaised would not be painted at all.
    mPaintOrder = mRaised;
    mPaintOrder.reserve(mDepthOrder.size());
    std::ranges::copy_if(mDepthOrder, std::back_inserter(mPaintOrder),
                         [](const C_Fe__PGVGrafikNode* node) { return !node->IsMarked(); });
    // Some selected nodes bring all nodes below them to the front as well, in the order these have among themselves.
    for (size_t i = mRaised.size(); i-- > 0;) {
        const C_Fe__PGVGrafikNode& top = *mRaised[i];
        if (!top.ComesWithItsTree())
            continue;
        // Moves the tree to the front without its top node, which the rotation below then puts
        // directly behind it. With T above c, the order R, T, X, c becomes c, R, T, X and then c,
        // T, R, X.
        std::stable_partition(mPaintOrder.begin(), mPaintOrder.end(),
                              [&top](const C_Fe__PGVGrafikNode* node) { return node != &top && node->IsInside(top); });
        const auto self = std::ranges::find(mPaintOrder, &top);
        const auto behindTree = std::ranges::find_if(
            mPaintOrder, [&top](const C_Fe__PGVGrafikNode* node) { return node == &top || !node->IsInside(top); });
        std::rotate(behindTree, self, self + 1);
    }
}

bool C_Fe__PGVView::Touches(const C_Fe__PGVGrafikNode& node, const RECT& area)
{
    const RECT& rect = node.GetScreenRect();
    return rect.left < area.right && rect.right > area.left && rect.top < area.bottom && rect.bottom > area.top;
}

// --- Selection ------------------------------------------------------------------------------------------------------

// Takes over the marks that the server has sent.
void C_Fe__PGVView::UpdateMarks()
{
    Nodes marked;
    std::ranges::copy_if(mAllNodes, std::back_inserter(marked), &C_Fe__PGVGrafikNode::IsMarked);
    std::ranges::reverse(marked);
    // If the server confirms the same set of nodes, the order in which the user selected them is
    // kept. Otherwise later nodes in the list come first.
    const bool isSame = marked.size() == mRaised.size() && std::ranges::is_permutation(marked, mRaised);
    if (!isSame)
        mRaised = std::move(marked);
    UpdatePaintOrder();
}

void C_Fe__PGVView::SelectNode(C_Fe__PGVGrafikNode& node)
{
    // Removed first, so that selecting a node again moves it to the front instead of listing it
    // twice.
    std::erase(mRaised, &node);
    mRaised.insert(mRaised.begin(), &node);
    node.SetMarked(true);
    UpdatePaintOrder();
}

void C_Fe__PGVView::DeselectNode(C_Fe__PGVGrafikNode& node)
{
    if (!node.IsMarked())
        return;
    node.SetMarked(false);
    std::erase(mRaised, &node);
    UpdatePaintOrder();
}

void C_Fe__PGVView::DeselectAll()
{
    if (mRaised.empty())
        return;
    for (C_Fe__PGVGrafikNode* node : mRaised)
        node->SetMarked(false);
    mRaised.clear();
    UpdatePaintOrder();
}

// --- Hits -----------------------------------------------------------------------------------------------------------

C_Fe__PGVView::Nodes C_Fe__PGVView::HitTest(const POINT& point, HitOrder order) const
{
    Nodes hits;
    for (C_Fe__PGVGrafikNode* node : order == HitOrder::ByDepth ? mDepthOrder : mPaintOrder) {
        const RECT& rect = node->GetScreenRect();
        if (point.x < rect.left || point.x > rect.right || point.y < rect.top || point.y > rect.bottom ||
            !node->IsShown())
            continue;
        // Such a node is hit just where its image is transparent, and not at all while no pixel
        // test is set.
        const bool needsHole = node->GetFace(mViewpoint).Has(kHitThroughImage);
        if (!needsHole || (mPixelTest && mPixelTest(*node, {point.x - rect.left, point.y - rect.top})))
            hits.push_back(node);
    }
    // The later partition has priority, and both keep the order within their groups. Hits a, p
    // with a panel and m marked become p, a, m and then m, p, a.
    std::stable_partition(hits.begin(), hits.end(), std::mem_fn(&C_Fe__PGVGrafikNode::HasPanel));
    if (order == HitOrder::SelectedFirst)
        std::stable_partition(hits.begin(), hits.end(), std::mem_fn(&C_Fe__PGVGrafikNode::IsMarked));
    return hits;
}

C_Fe__PGVView::Nodes C_Fe__PGVView::HitTestRect(const RECT& rect, bool whole) const
{
    Nodes hits;
    // The result follows mAllNodes, not the depth. Borders count as inside, unlike in Touches.
    std::ranges::copy_if(mAllNodes, std::back_inserter(hits), [&](const C_Fe__PGVGrafikNode* node) {
        const RECT& box = node->GetScreenRect();
        if (!node->IsShown())
            return false;
        if (whole)
            return rect.left <= box.left && box.right <= rect.right && rect.top <= box.top && box.bottom <= rect.bottom;
        return rect.left <= box.right && box.left <= rect.right && rect.top <= box.bottom && box.top <= rect.bottom;
    });
    return hits;
}

C_Fe__PGVGrafikNode* C_Fe__PGVView::FindMarked(const Nodes& hits)
{
    const auto found = std::ranges::find_if(hits, &C_Fe__PGVGrafikNode::IsMarked);
    return found == hits.end() ? nullptr : *found;
}

C_Fe__PGVGrafikNode* C_Fe__PGVView::FindSelectable(const Nodes& hits)
{
    const auto found = std::ranges::find_if(hits, &C_Fe__PGVGrafikNode::IsSelectable);
    return found == hits.end() ? nullptr : *found;
}

C_Fe__PGVGrafikNode* C_Fe__PGVView::PickNextStacked(const Nodes& hits, const C_Fe__PGVGrafikNode* node)
{
    Nodes candidates;
    std::ranges::copy_if(hits, std::back_inserter(candidates), &C_Fe__PGVGrafikNode::IsSelectable);
    if (candidates.empty())
        return nullptr;
    const auto found = std::ranges::find(candidates, node);
    // An unknown node counts as the last one, so that the search begins at the first candidate.
    // From b in a, b, c with c selected, the steps pass c and return a.
    const size_t start =
        found == candidates.end() ? candidates.size() - 1 : static_cast<size_t>(found - candidates.begin());
    for (size_t step = 1; step <= candidates.size(); ++step) {
        C_Fe__PGVGrafikNode* next = candidates[(start + step) % candidates.size()];
        if (!next->IsMarked())
            return next;
    }
    return candidates[(start + 1) % candidates.size()]; // all are selected
}

} // namespace client
