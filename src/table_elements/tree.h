// Trees: a table with a column of nodes, and one whose rows are nodes.
#pragma once

#include "table_elements/column_element.h"
#include "table_elements/table.h"
#include "table_elements/tree_nodes.h"

namespace client {

class C_Feme_TableTree : public C_Feme_Tabelle
{
public:
    using C_Feme_Tabelle::C_Feme_Tabelle;
};

class C_Feme_TreeTree : public C_Feme_Tabelle
{
public:
    using C_Feme_Tabelle::C_Feme_Tabelle;
};

// The column of the nodes. Its record, and each of its updates, ends with what changed in the tree.
class C_Feme_TreeColumn : public C_Feme_Spalte
{
public:
    using C_Feme_Spalte::C_Feme_Spalte;

    void ReadCreateRecord(C_Buffer& reader) override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    const C_Fe__TreeNode& GetRootNode() const { return mRoot; }

private:
    void ReadNodes(C_Buffer& reader);

    C_Fe__TreeNode mRoot{-1};
};

} // namespace client
