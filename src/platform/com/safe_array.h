// Arrays with their bounds and the type of their elements. They own their texts, objects, values and records.
#pragma once

#include "platform/com/variant.h"

#include <vector>

namespace platform {

struct SAFEARRAYBOUND
{
    ULONG cElements = 0;
    LONG lLbound = 0;
};

inline constexpr USHORT FADF_RECORD = 0x20;
inline constexpr USHORT FADF_HAVEVARTYPE = 0x80;
inline constexpr USHORT FADF_BSTR = 0x100;
inline constexpr USHORT FADF_UNKNOWN = 0x200;
inline constexpr USHORT FADF_DISPATCH = 0x400;
inline constexpr USHORT FADF_VARIANT = 0x800;

struct SAFEARRAY
{
    USHORT fFeatures = 0;
    VARTYPE type = VT_EMPTY;
    ULONG cbElements = 0;
    IRecordInfo* record = nullptr;      // of an array of records
    std::vector<SAFEARRAYBOUND> bounds; // one for each dimension; the first index moves fastest
    void* pvData = nullptr;
};

// These return null for types that arrays cannot hold, and when there is not enough memory. Elements begin empty.
SAFEARRAY* SafeArrayCreate(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds);
SAFEARRAY* SafeArrayCreateEx(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds, IRecordInfo* record);
SAFEARRAY* SafeArrayCreateVector(VARTYPE type, LONG lowerBound, ULONG count);
HRESULT SafeArrayDestroy(SAFEARRAY* array);
HRESULT SafeArrayCopy(const SAFEARRAY* array, SAFEARRAY** copy); // null gives null

UINT SafeArrayGetDim(const SAFEARRAY* array);
// Fails for arrays whose elements are no records.
HRESULT SafeArrayGetRecordInfo(const SAFEARRAY* array, IRecordInfo** record);

// Both copy the element. SafeArrayPutElement takes texts and objects as they are, everything else by its address.
// SafeArrayGetElement always takes the address of the target, and overwrites what it held.
HRESULT SafeArrayGetElement(const SAFEARRAY* array, const LONG* indices, void* element);
HRESULT SafeArrayPutElement(SAFEARRAY* array, const LONG* indices, const void* element);

HRESULT SafeArrayAccessData(SAFEARRAY* array, void** data);
inline HRESULT SafeArrayUnaccessData(SAFEARRAY* array)
{
    return array ? S_OK : E_INVALIDARG;
}

} // namespace platform
