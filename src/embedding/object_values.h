// Objects and records are never sent themselves. Each gets an element in the list of its connection, and the server
// gets its id.
#pragma once

#include "embedding/value_bin.h"

#include "platform/com/records.h"
#include "platform/com/type_info.h"

namespace client {

// Tells how new elements get their ids.
struct S_ObjectIds
{
    bool reuses = false;        // an object that has an element keeps it and gets one more server reference
    int32_t* counter = nullptr; // from a request; null: the connection assigns ids of its own
};

// Converts every type of value. Does nothing without an owner.
void FromVariantWithObjects(C_AXValueBin& value, const VARIANT& source, C_ActivexController* owner, S_ObjectIds ids);

void DispatchToValue(IDispatch* object, ITypeInfo* typeInfo, C_AXValueBin& value, C_ActivexController* owner,
                     S_ObjectIds ids);
void RecordToValue(const void* record, IRecordInfo* type, C_AXValueBin& value, C_ActivexController* owner,
                   S_ObjectIds ids);
void ObjectArrayToValue(C_AXValueBin& value, const SAFEARRAY* array, VARTYPE type, C_ActivexController* owner,
                        S_ObjectIds ids);

// Fonts are sent as texts.
struct S_FontDescription
{
    C_StringU face;
    int32_t size = 0; // in points
    int16_t style = 0;
};
bool ReadFontDescription(IDispatch* font, S_FontDescription& description);
ComPtr<IDispatch> CreateFontFromDescription(const C_StringU& description);

// Call it after the call that used the value. Frees everything that ToVariant created, and what the object put in its
// place. Records that belong to elements are kept.
void FreeByRefVariantData(VARIANT* value, const C_ActivexController* owner);

} // namespace client
