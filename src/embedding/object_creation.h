// Creates the objects that the server wants, either of a registered class or from a library that the server names.
#pragma once

#include "embedding/automation_calls.h"

namespace client {

// The step that failed; sent beside the HRESULT.
enum CreationError : int32_t {
    kLacksInterface = 12000,
    kNotCreated = 12001,
    kCreationThrew = 12002,
    kUnknownRecordType = 12019,
};

struct S_NewObject
{
    ComPtr<IDispatch> object;
    ComPtr<ITypeInfo> typeInfo; // of the interface, when the library has a description of it
    int32_t errorCode = 0;
    HRESULT result = S_OK;
};

struct S_ObjectWish
{
    GUID classId;
    GUID interfaceId;      // GUID_NULL: any interface with members
    C_StringU server = {}; // the name of another computer
    C_StringU library = {};
};
S_NewObject CreateObjectInstance(const S_ObjectWish& wish);

// Returns a system error number when there is no such library.
HRESULT CreateFromDll(const GUID& classId, const C_StringU& library, const GUID& interfaceId, void** object);
// Null when calls can't be made through the type information.
ComPtr<ITypeInfo> LoadTypeInfoFromDll(const C_StringU& library, const GUID& interfaceId);

struct S_NewRecord
{
    ComPtr<IRecordInfo> type;
    void* record = nullptr; // owned by the caller
    int32_t errorCode = 0;
    HRESULT result = S_OK;
};
S_NewRecord CreateRecordFromGuids(const GUID& library, int32_t major, int32_t minor, int32_t locale, const GUID& type);

// Takes a class name or an id in braces. GUID_NULL when it is neither.
GUID FindClassId(const C_StringA& progIdOrClassId);

} // namespace client
