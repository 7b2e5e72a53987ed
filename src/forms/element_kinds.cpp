#include "forms/element_kinds.h"

#include "forms/server_command.h"

#include "base/records/buffer.h"
#include "comm/commands.h"

#include <array>

namespace client {

namespace {

std::array<const S_ElementType*, kCommandCodes> kinds{};

void OnCreateElement(C_ServerCommand& command)
{
    C_Client__Form* form = command.controller.FindForm(command.reader.ReadInt32Or(-1));
    if (form)
        form->SuspendRedrawForUpdate(form->GetFormFlags());
    // An element that can't be made is not read either, and the rest of its record would be mistaken for commands.
    if (!form || !CreateFormElement(command.reader, command.code, form))
        command.reader.NextRecord();
}

} // namespace

void RegisterElementTypes(std::span<const S_ElementType> types)
{
    for (const S_ElementType& type : types) {
        kinds[type.typeCode] = &type;
        const S_CommandEntry creation{type.typeCode, S_CommandEntry::kOrder, OnCreateElement,
                                      S_CommandEntry::kChangesUi};
        if (type.traits & kComesAlone)
            RegisterCommands({&creation, 1});
    }
}

const S_ElementType& FindElementType(uint16_t typeCode)
{
    return typeCode < kinds.size() && kinds[typeCode] ? *kinds[typeCode] : kNoElementType;
}

C_Client__Element* CreateFormElement(C_Buffer& reader, uint16_t typeCode, C_Client__Form* form)
{
    const S_ElementType& type = FindElementType(typeCode);
    if (!type.create) {
        LogProtocolFault("Unknown kind of element: " + std::to_string(typeCode) +
                         ". What follows in this form's list is lost.");
        return nullptr;
    }
    C_Client__Element* element = type.create(reader, form);
    element->SetType(type);
    element->Complete(reader);
    form->InvalidateLayoutFrom(element);
    return element;
}

} // namespace client
