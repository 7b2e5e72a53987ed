// Objects and records never travel. Each gets an element in the list of its connection, and the server its id.
#pragma once

#include "embedding/value_bin.h"

#include "platform/com/records.h"
#include "platform/com/type_info.h"

namespace client {

// How the ids of new elements are found.
struct S_ObjectIds
{
    bool reuses = false;        // an object that has an element already keeps it, with one reference of the server more
    int32_t* counter = nullptr; // of a request; without one the connection gives ids of its own
};

// Every type of value. Without an owner nothing happens.
void FromVariantWithObjects(C_AXValueBin& value, const VARIANT& source, C_ActivexController* owner, S_ObjectIds ids);

void DispatchToValue(IDispatch* object, ITypeInfo* typeInfo, C_AXValueBin& value, C_ActivexController* owner,
                     S_ObjectIds ids);
void RecordToValue(const void* record, IRecordInfo* type, C_AXValueBin& value, C_ActivexController* owner,
                   S_ObjectIds ids);
void ObjectArrayToValue(C_AXValueBin& value, const SAFEARRAY* array, VARTYPE type, C_ActivexController* owner,
                        S_ObjectIds ids);

// Fonts go to the server as texts.
struct S_FontDescription
{
    C_StringU face;
    int32_t size = 0; // in points
    int16_t style = 0;
};
bool ReadFontDescription(IDispatch* font, S_FontDescription& description);
ComPtr<IDispatch> CreateFontFromDescription(const C_StringU& description);

// After the call that used the value: frees all that ToVariant made, and what the object put in its place. Records of
// elements stay.
void FreeByRefVariantData(VARIANT* value, const C_ActivexController* owner);

} // namespace client
