/*
 * Tells the element registry which class stands behind each command that creates a table, a tree
 * or one of their columns. Each entry joins the command and the class with a name, the kind of
 * container, flags for its behaviour and the frame of its window. The whole list is handed over in
 * one call.
 */
#include "table_elements/table_elements.h"

#include "forms/element_kinds.h"
#include "table_elements/box.h"
#include "table_elements/box_column.h"
#include "table_elements/compact_box.h"
#include "table_elements/db_table.h"
#include "table_elements/tree.h"

#include "comm/commands.h"

namespace client {

void RegisterTableElements()
{
    constexpr auto kTable = ContainerKind::Table;
    // Only the columns of the KonfigBox tables are leaves; the other columns are containers of
    // their own kind.
    constexpr auto kLeaf = ContainerKind::None;
    constexpr auto kEdge = WindowFrame::ClientEdge;
    constexpr auto kOfTable = WindowFrame::Untouched; // columns have the window of their table
    // Static storage keeps the entries alive after this function has returned. Three commands, for
    // strings, longs and doubles, share the class and the name of one column, so the name alone
    // does not tell which command made it.
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_Tabelle>(COM_CreateTabelle, "Table", kTable, kOneTabStop | kComesAlone, kEdge),
        Kind<C_Feme_Spalte>(COM_CreateSpalte, "Column", ContainerKind::Column, kColumn | kComesAlone, kOfTable),
        Kind<C_Feme_TableTree>(COM_CreateTableTree, "Tree", kTable, kOneTabStop | kComesAlone, kEdge),
        Kind<C_Feme_DBTabelle>(COM_CreateDBTabelle, "DBTable", kTable, kOneTabStop | kComesAlone, kEdge),
        Kind<C_Feme_DBSpalte>(COM_CreateDBSpalte, "DBColumn", ContainerKind::Column, kColumn | kComesAlone, kOfTable),
        Kind<C_Feme_DBSKonfigBoxTable>(COM_KonfigBox_CreateTable, "KBTable", kTable, kOneTabStop, kEdge),
        Kind<C_Feme_DBSKonfigBoxColumn>(COM_KonfigBox_CreateColumnString, "KBColumn", kLeaf, kColumn, kOfTable),
        Kind<C_Feme_DBSKonfigBoxColumn>(COM_KonfigBox_CreateColumnLong, "KBColumn", kLeaf, kColumn, kOfTable),
        Kind<C_Feme_DBSKonfigBoxColumn>(COM_KonfigBox_CreateColumnDouble, "KBColumn", kLeaf, kColumn, kOfTable),
        Kind<C_Feme_DBSKonfigBoxTableCompact>(COM_KonfigBox_CreateKompakt, "KBTableCompact", kTable,
                                              kOneTabStop | kNoStopReadOnly, kEdge),
        Kind<C_Feme_TreeTree>(COM_CreateTreeTree, "ComponentTree", kTable, kOneTabStop | kComesAlone, kEdge),
        Kind<C_Feme_TreeColumn>(COM_CreateTreeColumn, "Treecolumn", ContainerKind::Column, kColumn | kComesAlone,
                                kOfTable),
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
