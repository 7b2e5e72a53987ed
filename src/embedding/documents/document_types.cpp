#include "embedding/documents/document_types.h"

#include "base/text/string_u.h"

#include "platform/com/unknown.h"
#include "platform/system/machine.h"
#include "platform/system/registry.h"

namespace client {

namespace {

struct S_DocumentType
{
    GUID classId;
    const char16_t* extension;
};

constexpr S_DocumentType kTypes[] = {
    {{0xF4754C9B, 0x64F5, 0x4B40, {0x8A, 0xF4, 0x67, 0x97, 0x32, 0xAC, 0x06, 0x07}}, u".docx"},
    {{0x18A06B6B, 0x2F3F, 0x4E2B, {0xA6, 0x11, 0x52, 0xBE, 0x63, 0x1B, 0x2D, 0x22}}, u".docm"},
    {InterfaceId(0x00020830), u".xlsx"},
    {InterfaceId(0x00020832), u".xlsm"},
    {InterfaceId(0x00020833), u".xlsb"},
    {{0xCF4F55F4, 0x8F87, 0x4D47, {0x80, 0xBB, 0x58, 0x08, 0x16, 0x4B, 0xB3, 0xF8}}, u".pptx"},
    {{0xDC020317, 0xE6E2, 0x4A62, {0xB9, 0xFA, 0xB3, 0xEF, 0xE1, 0x66, 0x26, 0xF4}}, u".pptm"},
    {InterfaceId(0x00020906), u".doc"},
    {InterfaceId(0x00020820), u".xls"},
    {InterfaceId(0x00020821), u".xls"},
    {{0x64818D10, 0x4F9B, 0x11CF, {0x86, 0xEA, 0x00, 0xAA, 0x00, 0xB9, 0x29, 0xE8}}, u".ppt"},
    {InterfaceId(0x00021A13), u".vsd"},
    {{0x74B78F3A, 0xC8C8, 0x11D1, {0xBE, 0x11, 0x00, 0xC0, 0x4F, 0xB6, 0xFA, 0xF1}}, u".mpp"},
};

bool IsZip(const C_StringA& bytes)
{
    const std::string_view start(bytes.GetDataBytes(), static_cast<size_t>(bytes.GetByteLength()));
    return start.starts_with("PK\x03\x04") || start.starts_with("PK\x05\x06");
}

C_StringU FindExtension(const GUID& classId)
{
    const std::u16string key = u"CLSID\\" + GuidText(classId) + u"\\DefaultExtension";
    HKEY registered;
    if (RegOpenKeyEx(HKEY_CLASSES_ROOT, key.c_str(), 0, KEY_READ, &registered) == 0) {
        RegCloseKey(registered);
        const std::u16string value =
            RegistryText(HKEY_CLASSES_ROOT, key, {}, kUnknownExtension); // like ".doc,Documents (*.doc)"
        return C_StringU(std::u16string_view(value).substr(0, value.find(u',')));
    }
    for (const S_DocumentType& type : kTypes) {
        if (type.classId == classId)
            return type.extension;
    }
    return kUnknownExtension;
}

} // namespace

C_StringU GetDocumentExtension(const GUID& classId, const C_StringA& bytes)
{
    if (classId == GUID_NULL)
        return {};
    const C_StringU extension = FindExtension(classId);
    return extension.CompareText(u".xls") == 0 && IsZip(bytes) ? C_StringU(u".xlsx") : extension;
}

} // namespace client
