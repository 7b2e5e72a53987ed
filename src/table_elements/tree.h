// Trees: a table with a column of nodes, and one whose rows are nodes.
#pragma once

#include "services/edge_scroll.h"
#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"
#include "table_elements/tree_nodes.h"

namespace client {

class C_Feme_TreeColumn;

// A tree whose nodes follow from the levels that the rows of the node column have.
class C_Feme_TableTree : public C_Feme_Tabelle
{
public:
    using C_Feme_Tabelle::C_Feme_Tabelle;

protected:
    bool SortsByClick() const override { return false; }
    void ApplySort(int32_t, int32_t) override {} // the order of the rows is that of the tree
    bool OnNodeExpandChanging(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive) override;
    bool OpensWithAll(C_Gui_TabFieldTableTreeNode& node) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    bool SelectInPlaceOfDescendants(const C_Gui_TabFieldTableTreeNode& node);
    void GoToClosedNode(const C_Gui_TabFieldTableTreeNode& node, int32_t reason);
};

// A tree whose nodes come from the server as they are, with the cells beside them. The user can drag them to another
// place among their siblings.
class C_Feme_TreeTree : public C_Feme_TableTree
{
public:
    using C_Feme_TableTree::C_Feme_TableTree;
    static const S_WidgetCommands kCommands;

    void SetTreeColumn(C_Feme_TreeColumn* column) { mTreeColumn = column; }
    bool HasNodeCells() const override { return true; }
    bool KeepNodeValue(const C_TableColumnElement& column, C_Gui_TabField& cell, int32_t row) override;
    void AllowNodeDrag(bool on) { mbDragsNodes = on; }
    void OnNodesChanged(); // called when new nodes have come, which must be sorted

protected:
    bool OnNodeExpandChanging(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive) override;
    void OnNodeExpandChanged(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive) override;
    C_Gui_TabField* GetVirtualCell(int32_t column, int32_t row) override;
    void FillCell(C_Gui_TabField& cell) override;
    S_CellLook GetCellLook(const C_TableColumnElement& column, int32_t row) const override;
    S_ListRows GetListRows() const override;
    int32_t GetStyleRow(int32_t row) const override;
    int32_t FindStyledPlace(int32_t styleRow) const override;
    void ApplySort(int32_t column, int32_t direction) override;
    bool IsActive(const CPoint& point) const override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnKillFocus(CWnd* next) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnTimer(UINT_PTR id) override;

private:
    static constexpr UINT_PTR kNodeDragTimer = 40; // must differ from the timers of the grid
    void ForgetNodeDrag();
    std::vector<const C_Fe__TreeNode*> FindDragged() const;
    int32_t FindDropPlace(const CPoint& point) const;
    void TrackNodeDrag(const CPoint& point);

    C_Feme_TreeColumn* mTreeColumn = nullptr;
    std::optional<bool> mbDragsNodes; // empty: the event mask decides
    std::optional<CPoint> mPressPoint;
    std::vector<int32_t> mDragged; // the keys of the dragged nodes
    C_EdgeScroll mEdgeScroll;
};

// The column of the nodes. Its record, and each of its updates, ends with what changed in the tree.
class C_Feme_TreeColumn : public C_TableColumnElement
{
public:
    using C_TableColumnElement::C_TableColumnElement;
    ~C_Feme_TreeColumn() override;

    void Complete(C_Buffer& reader) override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    const C_Fe__TreeNode& GetRootNode() const { return mRoot; }
    // True: nodes have marks in front of their pictures. In a locked tree only a click on a mark does something.
    bool HasMarks() const;
    C_Fe__TreeNode* FindNode(const C_Gui_TabFieldTableTreeNode* shown) const;
    C_Fe__TreeNode* GetNode(int32_t number) const
    {
        return number >= 0 && number < static_cast<int32_t>(mNodes.size()) ? mNodes[static_cast<size_t>(number)]
                                                                           : nullptr;
    }

protected:
    void BuildTree() override;

private:
    void ReadNodes(C_Buffer& reader);
    void ShowChildren(C_Fe__TreeNode& node, C_Gui_TabFieldTableTreeNode& shown);

    C_Fe__TreeNode mRoot{-1};
    std::vector<C_Fe__TreeNode*> mNodes; // the nodes by their numbers
};

} // namespace client
