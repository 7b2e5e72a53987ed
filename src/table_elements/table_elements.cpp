#include "table_elements/table_elements.h"

#include "forms/element_kinds.h"
#include "table_elements/box.h"
#include "table_elements/box_column.h"
#include "table_elements/compact_box.h"
#include "table_elements/db_table.h"
#include "table_elements/tree.h"

namespace client {

void RegisterTableElements()
{
    constexpr auto kTable = ContainerKind::Table;
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateTabelle, CreateElement<C_Feme_Tabelle>, kTable, kOneTabStop},
        {COM_CreateSpalte, CreateColumn<C_Feme_Spalte>, ContainerKind::Column, kColumn},
        {COM_CreateTableTree, CreateElement<C_Feme_TableTree>, kTable, kOneTabStop},
        {COM_CreateDBTabelle, CreateElement<C_Feme_DBTabelle>, kTable, kOneTabStop},
        {COM_CreateDBSpalte, CreateColumn<C_Feme_DBSpalte>, ContainerKind::Column, kColumn},
        {COM_KonfigBox_CreateTable, CreateElement<C_Feme_DBSKonfigBoxTable>, kTable, kOneTabStop},
        {COM_KonfigBox_CreateColumnString, C_Feme_DBSKonfigBoxColumn::Create, ContainerKind::None, kColumn},
        {COM_KonfigBox_CreateColumnLong, C_Feme_DBSKonfigBoxColumn::Create, ContainerKind::None, kColumn},
        {COM_KonfigBox_CreateColumnDouble, C_Feme_DBSKonfigBoxColumn::Create, ContainerKind::None, kColumn},
        {COM_KonfigBox_CreateKompakt, CreateElement<C_Feme_DBSKonfigBoxTableCompact>, kTable, kOneTabStop},
        {COM_CreateTreeTree, CreateElement<C_Feme_TreeTree>, kTable, kOneTabStop},
        {COM_CreateTreeColumn, CreateColumn<C_Feme_TreeColumn>, ContainerKind::Column, kColumn},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
