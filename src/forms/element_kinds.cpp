#include "forms/element_kinds.h"

#include "forms/form.h"

#include "diagnostics/log_file.h"

#include <array>

namespace client {

namespace {

constexpr size_t kCodes = 703;
std::array<const S_ElementType*, kCodes> makers{};

} // namespace

void RegisterElementTypes(std::span<const S_ElementType> types)
{
    for (const S_ElementType& type : types)
        makers[type.typeCode] = &type;
}

const S_ElementType& FindElementType(uint16_t typeCode)
{
    return typeCode < kCodes && makers[typeCode] ? *makers[typeCode] : kNoElementType;
}

C_Client__Element* CreateFormElement(C_Buffer& reader, uint16_t typeCode, C_Client__Form* form)
{
    const S_ElementType& type = FindElementType(typeCode);
    C_Client__Element* element = type.create ? type.create(reader, form) : nullptr;
    if (!element) {
        const std::string text =
            "Unknown kind of element: " + std::to_string(typeCode) + ". What follows in this form's list is lost.";
        DebugLogLine(text);
        std::fprintf(stderr, "%s\n", text.c_str());
        return nullptr;
    }
    // A radio button that belongs to no group is a switch.
    const bool isSwitch = typeCode == COM_CreateRadioButton && !(element->GetStyle(false) & kRadioGroup);
    element->SetType(isSwitch ? FindElementType(COM_TD_CreateSwitchBox) : type);
    form->InvalidateLayoutFrom(element);
    return element;
}

} // namespace client
