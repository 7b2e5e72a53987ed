// Trees: a table with a column of nodes, and one whose rows are nodes.
#pragma once

#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"
#include "table_elements/tree_nodes.h"

namespace client {

class C_Feme_TreeColumn;

// Its nodes are made from the levels that the rows of the node column have.
class C_Feme_TableTree : public C_Feme_Tabelle
{
public:
    using C_Feme_Tabelle::C_Feme_Tabelle;

protected:
    bool CanSort(const C_TableColumnElement&, int32_t) const override { return false; }
    bool OnNodeExpandChanging(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive) override;
    void SelectInPlaceOfDescendants(const C_Gui_TabFieldTableTreeNode& node, int32_t reason);
};

// Its nodes come from the server as they are, with the cells beside them. People can drag them to another place among
// their siblings.
class C_Feme_TreeTree : public C_Feme_TableTree
{
public:
    using C_Feme_TableTree::C_Feme_TableTree;

    void SetTreeColumn(C_Feme_TreeColumn* column) { mTreeColumn = column; }
    bool HasNodeCells() const override { return true; }

protected:
    bool OnNodeExpandChanging(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive) override;
    C_Gui_TabField* GetVirtualCell(int32_t column, int32_t row) override;
    int32_t GetStyleRow(int32_t row) const override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;

private:
    int32_t FindDropPlace(const CPoint& point) const;

    C_Feme_TreeColumn* mTreeColumn = nullptr;
    std::optional<CPoint> mPressPoint;
    std::vector<const C_Fe__TreeNode*> mDragged;
};

// The column of the nodes. Its record, and each of its updates, ends with what changed in the tree.
class C_Feme_TreeColumn : public C_TableColumnElement
{
public:
    using C_TableColumnElement::C_TableColumnElement;
    ~C_Feme_TreeColumn() override;

    void ReadCreateRecord(C_Buffer& reader) override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    const C_Fe__TreeNode& GetRootNode() const { return mRoot; }
    const C_Fe__TreeNode* FindNode(const C_Gui_TabFieldTableTreeNode* shown) const;

protected:
    void BuildTree() override;

private:
    void ReadNodes(C_Buffer& reader);
    void ShowChildren(C_Fe__TreeNode& node, C_Gui_TabFieldTableTreeNode& shown);

    C_Fe__TreeNode mRoot{-1};
    std::vector<const C_Fe__TreeNode*> mNodes; // by their numbers
};

} // namespace client
