// The user works in a tree while the server adds, removes, renames and sorts nodes. Each action must affect the node
// that the user saw, and not another one that has come to its place.
// FOLDERS chooses other games (seeds.h).

#include "tests/control/game/hand.h"
#include "tests/control/game/slow_server.h"

#include "sample/elements/tree.h"

#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"
#include "table_elements/tree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

namespace game {

namespace folders {

using sample::Commands;
using sample::Form;
using sample::NodeColumn;
using sample::S_Event;
using sample::S_Node;
using sample::Tree;
using sample::Update;

enum Id : int32_t { kForm = 100, kFolders = 200, kNames };
using Nodes = std::vector<S_Node>;

// Holds three views of one tree and compares them: mNodes is what the server has, the client shows
// its own, and mChosen, mTyped and mDropped record what the user meant. Each step lets the user
// act, gives the events and answers time to arrive, and then judges. Nodes are compared by their
// keys, since a row may hold another node a moment later.
class Work : public SlowServer
{
public:
    Work(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
    {
        // From 2 to 13 nodes. They must exist before the commands below are put together, because
        // these carry mNodes to the client.
        for (int count = 2 + mDice.UpTo(12); count > 0; --count)
            AddNode();
        const Commands start = Commands().Show(Form(kForm, "Folders")
                                                   .Size(300, 150)
                                                   .Add(Tree(kFolders).At(0, 0, 300, 150).Reports(Tree::kDrops))
                                                   .Add(NodeColumn(kNames, "Name", 200, mNodes).In(kFolders)));
        Start(start, 310, 160);
        // The elements can be found only after Start has shown the form. The pointers are borrowed
        // and belong to the client.
        mTree = &Run().Find<C_Feme_TreeTree>(kFolders);
        mColumn = &Run().Find<C_Feme_TreeColumn>(kNames);
    }

private:
    // --- The user ---

    void Step() override
    {
        Act();
        LiveFor(700); // the tree may scroll to the node meanwhile
        // A sort during the first wait came before the top row is noted, so it is no excuse for a
        // top that moves later. From here on, a sort is one.
        mIsSorted = false;
        // The tree scrolls to the node that is being renamed.
        const bool scrolls = mTree->GetScroll().GetTopRow() <= 0 || mTyped.first;
        // 0 tells Judge not to compare the top row. That is the case when the list has not been
        // scrolled or a renamed node may have scrolled it.
        const int32_t top = scrolls ? 0 : KeyAt(mTree->GetScroll().GetTopRow());
        LiveFor(2000);
        Judge(top);
    }

    int32_t KeyAt(int32_t row) const
    {
        // The row leads to a node of the stamp, and the column finds its own node for that. 0
        // means that there is none; the server's keys start at 1, so the two cannot be confused.
        const C_Fe__TreeNode* node = mColumn->FindNode(mTree->GetTreeStamp()->GetNode(row));
        return node ? node->GetId() : 0;
    }

    std::optional<POINT> PointAt(int32_t row) const
    {
        const RECT cell = mTree->GetCellRect(1, row);
        const int32_t middle = (cell.top + cell.bottom) / 2;
        // A row without height, or one whose middle lies outside the data area, cannot be hit by
        // the user.
        if (cell.bottom <= cell.top || middle >= mTree->GetDataRect().bottom || middle < mTree->GetDataRect().top)
            return {};
        // The text starts further right the deeper a node lies, so its beginning is searched for
        // pixel by pixel. The point is then moved 4 pixels further, away from the edge of the
        // text.
        for (POINT point{cell.left + 5, middle}; point.x < cell.right; ++point.x) {
            if (mTree->GetTreeStamp()->HitTestNode(row, point.x) != C_Gui_TabStampTree::Part::Text)
                continue;
            point.x += 4;
            platform::ClientToScreen(mTree->m_hWnd, &point);
            return point;
        }
        return {};
    }

    // Nobody aims at nodes that have just moved, or presses so soon again that it is a double click.
    void AwaitRest()
    {
        // Each change by the server starts the wait anew, so this returns only after 600 ms in
        // which none was made.
        int32_t seen;
        do {
            seen = mChanges;
            LiveFor(600);
        } while (mChanges != seen);
    }

    // Clicks on a node that is visible at that moment.
    bool ClickSomewhere()
    {
        AwaitRest();
        std::vector<int32_t> rows;
        for (int32_t row = 0; row < mTree->GetRowCount(); ++row)
            // Another click on the selected node would rename it.
            if (mTree->GetRow(row)->IsShown() && PointAt(row) && KeyAt(row) != mChosen)
                rows.push_back(row);
        if (rows.empty())
            return false;
        const int32_t row = mDice.Pick(rows);
        // The key is noted before the click, because it is what the user sees at this moment. All
        // later checks ask for this key and not for the row.
        mChosen = KeyAt(row);
        Tell("The user clicks " + std::to_string(mChosen));
        hand::Click(*PointAt(row));
        return true;
    }

    void Act()
    {
        if (!ClickSomewhere())
            return;
        const int32_t key = mChosen;
        // In one of three cases the user hesitates, so that the server may move the nodes between
        // the click and the action.
        if (mDice.OneIn(3))
            LiveFor(static_cast<uint32_t>(mDice.UpTo(600)));
        // In one of four cases he does nothing more, and the click alone is judged.
        switch (mDice.UpTo(4)) {
        case 0: {
            // The counter makes each name new, so an earlier renaming cannot pass for this one
            // when Judge looks for the text.
            const std::string name = "new " + std::to_string(++mNames);
            Tell("He renames " + std::to_string(key) + " to " + name);
            hand::Press(VK_F2);
            if (mDice.OneIn(2))
                LiveFor(static_cast<uint32_t>(mDice.UpTo(600)));
            hand::Type(platform::WideFromUtf8(name));
            if (mDice.OneIn(2))
                LiveFor(static_cast<uint32_t>(mDice.UpTo(600)));
            hand::Press(VK_RETURN);
            // Remembered for Judge, which expects this name at the server, and for Step, which
            // then does not compare the top row.
            mTyped = {key, name};
            break;
        }
        case 1: {
            const bool opens = mDice.OneIn(2);
            Tell(std::string("He ") + (opens ? "opens " : "closes ") + std::to_string(key));
            hand::Press(opens ? VK_ADD : VK_SUBTRACT);
            break;
        }
        case 2: Drag(key); break;
        default: break;
        }
    }

    // Drops the node between two others with the same parent. The order on the screen at the release counts.
    void Drag(int32_t key)
    {
        AwaitRest();
        const std::optional<POINT> from = PointAt(RowOf(key));
        // The node may have been moved out of view since the click. Then nothing is dragged, and
        // mDropped stays empty.
        if (!from)
            return;
        Tell("He takes hold of " + std::to_string(key));
        DisplayInput().OnMouseButton(MouseButton::Left, true, *from);
        platform::Screen().Run();
        // A move to the side starts the drag while the mouse stays in the same row. The wait that
        // follows gives the server time to change the tree under the held button.
        DisplayInput().OnMouseMove({from->x + 20, from->y});
        LiveFor(static_cast<uint32_t>(mDice.UpTo(1500)));
        // These are collected after the wait, since rows from before it may hold other nodes by
        // now. The first and the last visible row are left out.
        std::vector<int32_t> siblings;
        for (int32_t row = mTree->GetScroll().GetTopRow() + 1; row < mTree->GetScroll().GetLastVisibleRow(); ++row)
            if (PointAt(row) && KeyAt(row) != key && ParentOf(KeyAt(row)) == ParentOf(key))
                siblings.push_back(row);
        // This point lies to the right of the tree, which is 300 wide. Without a suitable sibling
        // the node is dropped there, and mDropped stays empty, so the server must not hear of a
        // drop.
        POINT to{400, 5};
        if (!siblings.empty()) {
            const int32_t row = mDice.Pick(siblings);
            to = *PointAt(row);
            // PointAt gives the middle of the row; 8 pixels lower, the node goes behind this one.
            to.y += 8;
            mDropped = {key, KeyAt(row)};
        }
        Tell("He drops it behind " + std::to_string(mDropped.second));
        DisplayInput().OnMouseMove(to);
        DisplayInput().OnMouseButton(MouseButton::Left, false, to);
    }

    int32_t RowOf(int32_t key) const
    {
        for (int32_t row = 0; row < mTree->GetRowCount(); ++row)
            if (KeyAt(row) == key)
                return row;
        return -1;
    }

    int32_t ParentOf(int32_t key) const // in the tree on the screen
    {
        const C_Fe__TreeNode* node = mColumn->GetRootNode().FindBelow(key);
        return node ? node->GetParent()->GetId() : 0;
    }

    // --- The server ---

    void AddNode()
    {
        // Goes down one level with a chance of one half each time, and stops at the latest at a
        // node without children. The new node may take any place there, including the one after
        // the last.
        Nodes* siblings = &mNodes;
        while (!siblings->empty() && mDice.OneIn(2))
            siblings = &(*siblings)[static_cast<size_t>(mDice.UpTo(siblings->size()))].children;
        const auto place = siblings->begin() + mDice.UpTo(siblings->size() + 1);
        // The members are initialized in their order, so the text already has the new key: the
        // first node is 1 with "node 1". Keys of removed nodes are not used again, which keeps a
        // late event from meeting a new node.
        siblings->insert(place, {.key = ++mLastKey,
                                 .text = "node " + std::to_string(mLastKey),
                                 .isOpen = !mDice.OneIn(4),
                                 .canBeRenamed = true});
    }

    static S_Node* Find(Nodes& nodes, const std::function<bool(const S_Node&)>& isIt)
    {
        // Looks at a node before its children. The pointer is valid only until the vector that
        // holds the node is changed.
        for (S_Node& node : nodes) {
            if (isIt(node))
                return &node;
            if (S_Node* const found = Find(node.children, isIt))
                return found;
        }
        return nullptr;
    }
    S_Node* FindKey(int32_t key)
    {
        return Find(mNodes, [key](const S_Node& node) { return node.key == key; });
    }

    bool RemoveFrom(Nodes& nodes, int32_t key)
    {
        // The node goes with everything below it. The search goes deeper only if nothing was
        // erased on this level, and ends at the first success.
        return std::erase_if(nodes, [key](const S_Node& node) { return node.key == key; }) ||
               std::ranges::any_of(nodes, [&](S_Node& node) { return RemoveFrom(node.children, key); });
    }

    static void Shuffle(Nodes& nodes, Dice& dice)
    {
        // Each place from the last down to the second is swapped with a random one up to itself.
        // Nodes are swapped whole, so children stay with their parents and only the order among
        // siblings changes.
        for (size_t i = nodes.size(); i > 1; --i)
            std::swap(nodes[i - 1], nodes[static_cast<size_t>(dice.UpTo(i))]);
        for (S_Node& node : nodes)
            Shuffle(node.children, dice);
    }

    // The selected node and its parents are never removed.
    bool IsNeeded(S_Node& node)
    {
        return node.key == mChosen || Find(node.children, [this](const S_Node& one) { return one.key == mChosen; });
    }

    void Learn(const S_Event& event) override
    {
        const bool opens = event.code == COM_TREE_NodeExpand;
        if (event.code == COM_TAB_SelectionChanged) {
            // mNodes does not hold the selection, so Judge compares this with mChosen.
            mKnown = event.GetSelected();
        } else if (opens || event.code == COM_TREE_NodeCollapse) {
            // Say sends all nodes with isOpen, so the server has to keep it up to date. The node
            // may have been removed while the event was under way; then there is nothing to note.
            if (S_Node* node = FindKey(event.GetRow()))
                node->isOpen = opens;
        } else if (event.IsDropOf(kFolders)) {
            // The drop is only noted and mNodes keeps its order, since Judge compares just the two
            // pairs of keys.
            mHeardDrop = {event.GetNodes().at(0), event.GetRow()};
        } else if (event.code == COM_TAB_ContentChanged) {
            if (S_Node* node = FindKey(event.GetRow()))
                node->text = event.GetText();
        }
    }

    Commands Say() override
    {
        // The server is silent in two of three cases. Otherwise it adds in half of them, and
        // removes or sorts in a quarter each.
        if (!mDice.OneIn(3))
            return {};
        switch (mDice.UpTo(4)) {
        case 0:
        case 1:
            AddNode();
            Tell("    It adds " + std::to_string(mLastKey));
            break;
        case 2: {
            // Any key ever given may come up, also that of a node that is gone. In that case, as
            // with a needed node, nothing is sent and mChanges stays as it is.
            S_Node* const node = FindKey(1 + mDice.UpTo(mLastKey));
            if (!node || IsNeeded(*node))
                return {};
            Tell("    It removes " + std::to_string(node->key));
            RemoveFrom(mNodes, node->key);
            break;
        }
        default:
            Tell("    It sorts them");
            mIsSorted = true;
            Shuffle(mNodes, mDice);
        }
        // AwaitRest watches this counter to see whether the tree has come to rest.
        ++mChanges;
        return Commands().Change(Update(kForm).Set(kNames, NodeColumn::Nodes(mNodes)));
    }

    // --- The end ---

    void Judge(int32_t formerTop)
    {
        const int32_t row = mTree->GetSelection().GetPlace().row;
        const int32_t current = row >= 0 ? KeyAt(row) : 0;
        if (current != mChosen)
            Blame("the current node is " + std::to_string(current) + ", not " + std::to_string(mChosen));
        // If nothing has been clicked yet, mChosen is 0 and the server must know of no selection
        // at all.
        if (mKnown != (mChosen ? std::vector{mChosen} : std::vector<int32_t>()))
            Blame("the server knows " + std::to_string(mKnown.empty() ? 0 : mKnown.front()) + ", not " +
                  std::to_string(mChosen));
        for (int32_t i = 0; i < mTree->GetRowCount(); ++i) {
            // Compares in both directions: the chosen node must be marked, and no other may be.
            if (mTree->IsRowSelected(i) != (KeyAt(i) == mChosen))
                Blame("node " + std::to_string(KeyAt(i)) + " is marked wrongly");
            const S_Node* node = FindKey(KeyAt(i));
            const std::string shown = platform::Utf8FromWide(mTree->GetCellText(1, i).GetView());
            if (!node || node->text != shown)
                Blame("a node shows " + shown + ", but the server knows " + (node ? node->text : "nothing"));
        }
        if (mTyped.first)
            if (const S_Node* node = FindKey(mTyped.first); !node || node->text != mTyped.second)
                Blame("the name " + mTyped.second + " has not arrived");
        mTyped = {};
        // Without a drop both pairs are zero, so this also finds a drop that the server heard of
        // although nobody made it. Both are reset for the next step.
        if (mDropped != mHeardDrop)
            Blame(std::to_string(mDropped.first) + " was dropped behind " + std::to_string(mDropped.second) +
                  ", and the server hears " + std::to_string(mHeardDrop.first) + " behind " +
                  std::to_string(mHeardDrop.second));
        mDropped = mHeardDrop = {};
        const int32_t top = KeyAt(mTree->GetScroll().GetTopRow());
        // No shown row follows the last visible one. At the end of the list the top row may have
        // to move when the list gets shorter.
        const bool isAtEnd = mTree->GetPositions().NextShown(mTree->GetScroll().GetLastVisibleRow()) < 0;
        // The node at the top must stay there when others are added or removed above it. It may
        // change if that node is gone, if the server has sorted, or at the end of the list.
        if (formerTop && top != formerTop && FindKey(formerTop) && !mIsSorted && !isAtEnd)
            Blame("he saw " + std::to_string(formerTop) + " at the top, and now " + std::to_string(top));
    }

    Nodes mNodes;
    int32_t mLastKey = 0, mNames = 0, mChanges = 0;
    C_Feme_TreeTree* mTree = nullptr;
    C_Feme_TreeColumn* mColumn = nullptr;
    int32_t mChosen = 0;
    // The key and the new name of the node that was renamed in this step; the key 0 means that
    // none was.
    std::pair<int32_t, std::string> mTyped;
    std::pair<int32_t, int32_t> mDropped, mHeardDrop; // the node, and the one after which it was dropped
    std::vector<int32_t> mKnown;
    bool mIsSorted = false;
};

TEST(Folders, ActionsReachTheNodeThatTheUserSaw)
{
    PlaySeeds<Work>("FOLDERS", "1-100", 7);
}

} // namespace folders

} // namespace game
