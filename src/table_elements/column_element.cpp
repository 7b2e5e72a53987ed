#include "table_elements/column_element.h"

#include "forms/form.h"

#include "platform/system/system_values.h"

namespace client {

C_TableColumnElement::C_TableColumnElement(C_Buffer& reader, C_Client__Form* form)
    : C_Client__PanelBase(nullptr, reader, form, COLOR_BTNTEXT, COLOR_WINDOW, true)
{
    if (GetProtocol() >= 172) {
        ReadChildAttributes(reader);
        ReadPanelExtras(kAllGroups, reader);
    }
}

void C_TableColumnElement::ReadCreateRecord(C_Buffer& reader)
{
    const S_CreationFields fields = ReadCreationFields(reader, GetProtocol(), GetServerRect()[kBottom]);
    ReadColumnGroups(reader, fields.groups, GetProtocol());
}

uint32_t C_TableColumnElement::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (GetProtocol() >= 172) {
        if (groups & kPanelGroup)
            ReadChildAttributes(reader);
        ReadPanelExtras(groups, reader);
    }
    if (groups & kOwnGroups)
        ReadColumnGroups(reader, groups, GetProtocol());
    return groups;
}

} // namespace client
