// The column that shows a hierarchy: nodes with lines, buttons, pictures and texts. Each node is the cell of a row;
// closing a node only hides the rows below it.
//
//     auto& root = stamp.ResetRoot();
//     root.AddChild(std::make_unique<C_Gui_TabFieldTableTreeNode>(stamp)).SetText(u"Europe");
//     stamp.RebuildTree();
#pragma once

#include "base/records/rare_list.h"
#include "table/columns.h"
#include "table/rows.h"
#include "table/stamp.h"

#include <functional>
#include <unordered_map>

namespace client {

class C_Gui_TabFieldTableTreeNode : public C_Gui_TabField
{
public:
    // These ids stand for check boxes and radio buttons, which are drawn in place of pictures.
    enum Indicator : int32_t { kUnchecked = 15, kChecked = 16, kNotChosen = 17, kChosen = 18 };

    explicit C_Gui_TabFieldTableTreeNode(C_Gui_TabStampTree& stamp);
    ~C_Gui_TabFieldTableTreeNode() override;

    // --- The tree; parents own their children ---

    C_Gui_TabFieldTableTreeNode& AddChild(std::unique_ptr<C_Gui_TabFieldTableTreeNode> child);
    // Takes the node from its parent, with all below it; null for a root.
    std::unique_ptr<C_Gui_TabFieldTableTreeNode> Detach();
    C_Gui_TabFieldTableTreeNode* GetParent() const { return mParent; }
    const std::vector<std::unique_ptr<C_Gui_TabFieldTableTreeNode>>& GetChildren() const { return mChildren.Get(); }
    int32_t GetDepth() const { return mDepth; } // 0 for nodes under the root; valid since the last rebuild
    bool AreAncestorsExpanded() const;
    bool HasButton() const { return isExpandable || !GetChildren().empty(); }

    // --- What it shows ---

    void GetExpanded(bool& expanded) const override { expanded = isExpanded; }
    bool SetImage(int32_t slot, int32_t id);      // false: there cannot be such a slot
    void MoveImageSlot(int32_t from, int32_t to); // also moves the slot of all nodes below
    const std::vector<int32_t>& GetImages() const { return mImages; }
    void SetObjectBox(COLORREF frame, int32_t frameWidth, COLORREF background, int32_t spacing); // no box if all are 0
    const C_Gui_TabObjBoxAppearance* GetObjectBox() const { return mObjectBox.get(); }

    // Negative when the first node stands in front of the second.
    using Comparison = std::function<int(C_Gui_TabFieldTableTreeNode&, C_Gui_TabFieldTableTreeNode&)>;
    void SortChildren(const Comparison& comparison); // equal nodes keep their order

    // --- Set by the element; takes effect with the next rebuild ---

    int32_t dataRow = -1; // the element's row that it shows; -1: none, and nothing in the row can be changed
    int32_t key = 0;
    int32_t nodeFlags = 0;     // kept only for the element
    bool isExpanded = false;   // SetExpanded of the stamp also shows the rows
    bool isExpandable = false; // the children are still to come
    bool isHidden = false;
    bool isTextEditable = false;
    bool sortsChildren = false; // sorts the children at the next rebuild

private:
    friend class C_Gui_TabStampTree;

    uint8_t mMostImages = 0; // the largest number of images that a child has
    int16_t mDepth = -1;
    C_Gui_TabStampTree& mStamp;
    C_Gui_TabFieldTableTreeNode* mParent = nullptr;
    T_RareList<std::unique_ptr<C_Gui_TabFieldTableTreeNode>> mChildren;
    std::vector<int32_t> mImages;
    std::unique_ptr<C_Gui_TabObjBoxAppearance> mObjectBox;
    uint64_t mLineBits = 0; // levels at which a line runs through the row
};

// A node that also holds the cells of its row in the other columns.
class C_Gui_TabFieldTreeTreeNode : public C_Gui_TabFieldTableTreeNode
{
public:
    using C_Gui_TabFieldTableTreeNode::C_Gui_TabFieldTableTreeNode;

    void SetCell(int32_t index, std::unique_ptr<C_Gui_TabField> cell);
    C_Gui_TabField* GetCell(int32_t index) const
    {
        const auto& cells = mCells.Get();
        return index >= 0 && index < static_cast<int32_t>(cells.size()) ? cells[static_cast<size_t>(index)].get()
                                                                        : nullptr;
    }

private:
    T_RareList<std::unique_ptr<C_Gui_TabField>> mCells;
};

// Compares by the texts, without a difference between capital and small letters from A to Z. Returns a negative number,
// 0 or a positive one.
int CompareFieldTextAscending(C_Gui_TabField& first, C_Gui_TabField& second);
int CompareFieldTextDescending(C_Gui_TabField& first, C_Gui_TabField& second);

class C_Gui_TabStampTree : public C_Gui_TabStamp
{
public:
    using Node = C_Gui_TabFieldTableTreeNode;
    enum class Part { None, Text, Image, Button, Beside }; // Beside: to the right of the text

    explicit C_Gui_TabStampTree(C_Gui_Table& table);
    ~C_Gui_TabStampTree() override;

    // --- Nodes ---

    Node& GetRoot() const { return *mRoot; }
    Node& ResetRoot(); // begins a new tree, which has only an open root without a row
    // Must be called after every change of the hierarchy. Without a comparison the nodes follow the column's sort
    // marker.
    void RebuildTree(Node::Comparison comparison = {});
    void RestoreNodeOrder();           // puts the nodes back into the order of the element
    Node* FindNode(int32_t key) const; // null for an unknown key
    Node* GetNode(int32_t row) const;
    bool IsExpanded(int32_t row) const { return GetNode(row) && GetNode(row)->isExpanded; }
    // Asks the element first. Returns true if the rows have changed.
    bool SetExpanded(int32_t row, bool expand, bool recursive);
    // Handles arrows and the signs of the number pad; returns true if it did something.
    bool HandleKey(int32_t row, UINT key);
    const S_TabOrder& GetOrder() const { return mOrder; } // maps rows to the element's data rows

    // Where a node has its button and its first pictures, in the window; empty for what is not there or out of sight.
    struct S_NodeParts
    {
        CRect button;
        CRect images[3];
        int32_t imageIds[3] = {-1, -1, -1};
    };
    S_NodeParts FindParts(int32_t row) const;
    Part HitTestNode(int32_t row, int32_t x, int32_t* image = nullptr) const;
    bool IsTextAt(int32_t row, int32_t x) const // also true for the room behind the text
    {
        const Part part = HitTestNode(row, x);
        return part == Part::Text || part == Part::Beside;
    }

    // --- The column ---

    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::TreeNode; }
    C_Gui_TabStampTree* AsTreeStamp() override { return this; }
    bool TakesTypeAhead() const override { return true; }
    C_StringU MakeText(C_Gui_TabField&) override { return {}; } // the element sets the texts of nodes
    int32_t GetStandardHeight() const override;
    int32_t GetContentWidth(C_Gui_TabField& cell) const override;
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void RefreshEditor() override;
    void MoveEditor(const CRect& rect) override;
    C_StringU GetEditorText() const override;

    // --- Set by the element ---

    int32_t indent; // the width of a level in pixels
    bool indentsTopLevel = true;
    bool hasButtons = true;
    bool hasLines = true;
    bool hasFixedImageSlots = true; // each slot is 18 pixels wide

protected:
    int32_t GetElementLeft(const C_Gui_TabField& cell) const override;
    int32_t MeasureContent(C_Gui_TabField& cell, int32_t width, bool focused, bool selected) override;
    int32_t GetHeight(const Node& node, int32_t width) const; // of button, pictures and text
    CRect PlaceNode(const Node& node, CRect content) const;   // the part of the cell's content that the node fills
    void PaintContent(const S_CellPaint& whole, C_Gui_TabField& cell) override;
    void TakeEditorValue(bool& changed) override;

private:
    friend class C_Gui_TabFieldTableTreeNode;

    void Collect(Node& node, const Node::Comparison& comparison, std::vector<C_Gui_TabField*>& cells);
    void AssignLineBits(Node& node, int32_t depth, uint64_t bits);
    void UpdateRowStates(const Node& node, bool shown);
    void SetState(Node& node, bool expanded);
    void ExpandAll(Node& node);
    int32_t GetLevelX(const Node& node) const; // the place behind the lines of the node's ancestors
    int32_t GetButtonRoom() const;
    int32_t GetImageRoom(int32_t id) const;
    int32_t GetTextLeft(const Node& node) const;
    bool ShowsButton(const Node& node) const
    {
        return hasButtons && node.HasButton() && (node.mDepth > 0 || indentsTopLevel);
    }
    CPoint GetButtonCentre(const Node& node, const CRect& content) const;
    CRect PlaceImage(int32_t id, int32_t x, const CRect& content) const;
    void PaintLines(const S_CellPaint& paint, const Node& node, int32_t x, int32_t middle) const;
    void PaintNodeButton(HDC dc, const CPoint& centre, bool expanded) const;
    void PaintImages(const S_CellPaint& paint, const Node& node) const;
    void PaintObjectBoxes(const S_CellPaint& paint, const Node& node) const;

    std::unique_ptr<Node> mRoot;
    std::unordered_map<int32_t, Node*> mNodesByKey;
    S_TabOrder mOrder;
};

} // namespace client
