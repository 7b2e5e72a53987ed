/*
 * Keeps one row for each type code and makes elements from the server's records with it. The
 * folders register their tables first; CreateFormElement then looks up the code, lets the row's
 * function read the record, and gives the new element its type code and a place in the form's
 * layout.
 */
#include "forms/element_types.h"

#include "forms/form.h"

#include "diagnostics/log_file.h"

#include <array>

namespace client {

namespace {

constexpr size_t kCodes = 703;
// Holds pointers into the registered tables, not copies, so those tables must live as long as
// elements are made.
std::array<const S_ElementType*, kCodes> makers{};

} // namespace

void RegisterElementTypes(std::span<const S_ElementType> types)
{
    for (const S_ElementType& type : types)
        makers[type.typeCode] = &type;
}

C_Client__Element* CreateFormElement(C_Buffer& reader, uint16_t typeCode, C_Client__Form* form)
{
    const S_ElementType* type = typeCode < kCodes ? makers[typeCode] : nullptr;
    C_Client__Element* element = type ? type->create(reader, form) : nullptr;
    if (!element) {
        DebugLogLine("No element for type code " + std::to_string(typeCode));
        return nullptr;
    }
    // A radio button that belongs to no group is a switch.
    const bool isSwitch = typeCode == COM_CreateRadioButton && !(element->GetStyle(false) & kRadioGroup);
    element->SetTypeCode(isSwitch ? uint16_t{COM_TD_CreateSwitchBox} : typeCode);
    form->InvalidateLayoutFrom(element);
    return element;
}

} // namespace client
