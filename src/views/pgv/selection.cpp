/*
 * Keeps three states in step: the marks on the nodes in the view, the ids last drawn as selected,
 * and the ids the server knows. Select, DeselectAll and Replace change the marks and finish with
 * Show, which repaints but sends nothing, so Tell has to follow, as in SelectNext. ReadNodes goes
 * the other way and merges the server's marks with the user's.
 */
#include "views/pgv/selection.h"

#include "views/pgv/node_panel.h"
#include "views/pgv/tracker.h"
#include "views/pgv/viewer.h"

#include "base/process/input_state.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kNodesSelected = 143;

// The closing -1 gives even an empty selection a blob with content, unlike the empty blob that
// WriteTold writes while mTold has no value.
void WriteNodeIds(C_Buffer& buffer, const std::vector<int32_t>& ids)
{
    C_Buffer list;
    for (const int32_t id : ids)
        list.WriteInt32(id);
    list.WriteInt32(-1);
    buffer.WriteBlob(list);
}

} // namespace

C_GraphSelection::C_GraphSelection(C_Feme_PGV& viewer, C_Fe__PGVView& view)
    : mViewer(viewer)
    , mView(view)
    , mUnsent(viewer)
{
}

int32_t GetNodeModifiers()
{
    return (IsShiftDown() ? 1 : 0) | (IsCtrlDown() ? 2 : 0) | (IsAltDown() ? 4 : 0);
}

void C_GraphSelection::Select(Node& node)
{
    // Must be worked out before SelectNode sets the mark, so that only a newly marked node passes
    // the focus to its panel.
    const bool wakesPanel = node.HasPanel() && !node.IsMarked();
    mView.SelectNode(node);
    mFocusNode = node.GetId();
    Show();
    if (C_Feme_PGVNodeWLPanel* panel = wakesPanel ? mViewer.FindPanel(node.GetId()) : nullptr)
        panel->FocusFirstChild();
}

void C_GraphSelection::DeselectAll()
{
    if (mView.GetMarkedNodes().empty())
        return;
    mView.DeselectAll();
    mFocusNode = -1;
    Show();
}

bool C_GraphSelection::SelectNext(bool backwards)
{
    const auto& marked = mView.GetMarkedNodes();
    C_Fe__PGVView::Nodes nodes;
    std::ranges::copy_if(mView.GetAllNodes(), std::back_inserter(nodes),
                         [](const Node* node) { return node->IsSelectable() && node->IsShown(); });
    if (marked.size() > 1 || nodes.empty())
        return false;
    size_t next = 0;
    if (!marked.empty()) {
        const auto current = std::ranges::find(nodes, marked.front());
        const size_t last = nodes.size() - 1;
        // The marked node is not in the list if it is hidden or not selectable. Adding `last`
        // instead of subtracting 1 keeps the unsigned index from wrapping: with 5 nodes, going
        // backwards from 0 gives (0 + 4) % 5 = 4.
        if (current == nodes.end())
            next = backwards ? last : 0;
        else
            next = (static_cast<size_t>(current - nodes.begin()) + (backwards ? last : 1)) % nodes.size();
    }
    mView.DeselectAll();
    Select(*nodes[next]);
    Tell();
    return true;
}

void C_GraphSelection::Show()
{
    constexpr size_t kFew = 20;
    mViewer.PlacePanels();
    // Both the old and the new ids need repainting, and an id in both lists counts twice: 11 old
    // and 10 new ones make 21, which repaints the whole viewer.
    std::vector<int32_t> changed = std::exchange(mShown, GetIds());
    changed.insert(changed.end(), mShown.begin(), mShown.end());
    if (changed.size() > kFew)
        return mViewer.Invalidate(FALSE);
    for (const int32_t id : changed) {
        if (const Node* node = mView.FindNode(id))
            InvalidateSelected(*node);
    }
}

// Repaints the node with its handles, and the nodes that come to the front with it.
void C_GraphSelection::InvalidateSelected(const Node& node)
{
    mViewer.InvalidateCanvas(C_Fe__PGVTracker(mView, node).GetOuterRect());
    if (!node.ComesWithItsTree())
        return;
    for (const Node* other : mView.GetAllNodes()) {
        if (other->IsInside(node))
            mViewer.InvalidateCanvas(other->GetScreenRect());
    }
}

void C_GraphSelection::Replace(const C_Fe__PGVView::Nodes& nodes, int32_t focusNode)
{
    mView.DeselectAll();
    mFocusNode = focusNode;
    for (Node* node : nodes) {
        if (node->IsSelectable())
            mView.SelectNode(*node);
    }
    Show();
}

// --- What the server knows ------------------------------------------------------------------------------------------

std::vector<int32_t> C_GraphSelection::GetIds() const
{
    std::vector<int32_t> ids;
    for (const Node* node : mView.GetAllNodes()) {
        if (!node->IsMarked())
            continue;
        // With 4, 7 and 9 marked and the focus on 7, the result is 7, 4, 9.
        const bool isFirst = node->GetId() == mFocusNode;
        ids.insert(isFirst ? ids.begin() : ids.end(), node->GetId());
    }
    return ids;
}

bool C_GraphSelection::Tell()
{
    std::vector<int32_t> ids = GetIds();
    // The order counts, so a new focus node alone is news. An mTold without a value equals no
    // list, so even an empty selection is told the first time. If no event begins, mTold stays
    // unchanged and a later call can try again.
    C_Buffer* event = ids == mTold ? nullptr : mViewer.BeginEvent(kNodesSelected);
    if (!event)
        return false;
    WriteNodeIds(*event, ids);
    if (mViewer.GetProtocol() >= since::kNodeModifiers)
        event->WriteInt16(GetNodeModifiers());
    mUnsent.Note();
    if (C_EventRecorder* recorder = mViewer.GetController()->GetRecorder()) {
        std::string list;
        for (const int32_t id : ids)
            list += (list.empty() ? "" : "*") + std::to_string(id) + (id == mFocusNode ? "P" : "");
        recorder->RecordAction(*event, mViewer, ShortcutAction::ChooseInGraph, "%s~%d", list.c_str(), GetInputState());
    }
    mTold = std::move(ids);
    return true;
}

void C_GraphSelection::WriteTold(C_Buffer& buffer) const
{
    if (mTold)
        WriteNodeIds(buffer, *mTold);
    else
        buffer.WriteBlob({});
}

// The selection that the server sends is not reported back to it. Nodes that the user has selected or deselected
// meanwhile keep that state, unless the server has changed the mark of that very node.
void C_GraphSelection::ReadNodes(const std::function<void()>& read)
{
    const auto isIn = [](const std::vector<int32_t>& ids, const Node* node) {
        return std::ranges::find(ids, node->GetId()) != ids.end();
    };
    const std::vector<int32_t> chosen = GetIds();
    const std::vector<int32_t> known = mTold.value_or(std::vector<int32_t>());
    // Starting from the marks the server knew, a mark that differs after read() is the server's
    // own change.
    for (Node* node : mView.GetAllNodes())
        node->SetMarked(isIn(known, node));
    read();
    const bool isOlder = mUnsent.IsThere();
    const int32_t focusNode = std::exchange(mFocusNode, -1);
    const std::vector<int32_t> told = GetIds();
    // With 1 and 2 known, 2 and 3 chosen, and 1, 2 and 4 read, the result is 2, 3 and 4. If
    // isOlder is set, the choice wins everywhere and the result is 2 and 3.
    for (Node* node : mView.GetAllNodes()) {
        const bool isChosen = isIn(chosen, node);
        if ((isOlder || node->IsMarked() == isIn(known, node)) && node->IsMarked() != isChosen)
            isChosen ? mView.SelectNode(*node) : mView.DeselectNode(*node);
    }
    // The order is ignored because told was taken without a focus node, while known may start with
    // one.
    if (isOlder || std::ranges::is_permutation(told, known))
        mFocusNode = focusNode;
    else
        mTold = told;
    mShown = GetIds();
}

} // namespace client
