// Makes the objects that the server wants: of a registered class, or from a library that it names.
#pragma once

#include "embedding/automation_calls.h"

namespace client {

// Why there is no object; the HRESULT stands beside it.
enum CreationError : int32_t {
    kLacksInterface = 12000,
    kNotCreated = 12001,
    kCreationThrew = 12002,
    kUnknownRecordType = 12019,
};

struct S_NewObject
{
    ComPtr<IDispatch> object;
    ComPtr<ITypeInfo> typeInfo; // of the interface, when a library describes it
    int32_t errorCode = 0;
    HRESULT result = S_OK;
};

struct S_ObjectWish
{
    GUID classId;
    GUID interfaceId;      // GUID_NULL: any that has members
    C_StringU server = {}; // another computer
    C_StringU library = {};
};
S_NewObject CreateObjectInstance(const S_ObjectWish& wish);

// An error number of the system when there is no such library.
HRESULT CreateFromDll(const GUID& classId, const C_StringU& library, const GUID& interfaceId, void** object);
// Null unless calls can go through it.
ComPtr<ITypeInfo> LoadTypeInfoFromDll(const C_StringU& library, const GUID& interfaceId);

struct S_NewRecord
{
    ComPtr<IRecordInfo> type;
    void* record = nullptr; // the caller's
    int32_t errorCode = 0;
    HRESULT result = S_OK;
};
S_NewRecord CreateRecordFromGuids(const GUID& library, int32_t major, int32_t minor, int32_t locale, const GUID& type);

// By name, or as text with braces; GUID_NULL for neither.
GUID FindClassId(const C_StringA& progIdOrClassId);

} // namespace client
