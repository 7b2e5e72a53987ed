// Columns as elements: children of their table, without a window of their own. They can hold one element, which stands
// in the header over them.
#pragma once

#include "forms/panel_base.h"
#include "table_elements/column_base.h"

namespace client {

// Of any table. The kinds say how they read their record and what their updates change.
class C_TableColumnElement : public C_Client__PanelBase, public C_Feme_SpalteBase
{
public:
    C_TableColumnElement(C_Buffer& reader, C_Client__Form* form);

    // Reads the fields of the column.
    virtual void ReadCreateRecord(C_Buffer& reader);
    CWnd* GetWindow() const override { return GetParentElement() ? GetParentElement()->GetWindow() : nullptr; }
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
};

template <class Column> C_Client__Element* CreateColumn(C_Buffer& reader, C_Client__Form* form)
{
    auto* column = new Column(reader, form);
    column->ReadCreateRecord(reader);
    return column;
}

class C_Feme_Spalte : public C_TableColumnElement
{
public:
    using C_TableColumnElement::C_TableColumnElement;
};

class C_Feme_DBSpalte : public C_TableColumnElement
{
public:
    using C_TableColumnElement::C_TableColumnElement;
};

} // namespace client
