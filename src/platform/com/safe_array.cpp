// Making, copying and freeing arrays, element by element.
#include "platform/com/safe_array.h"

#include "platform/com/dispatch.h"
#include "platform/com/records.h"

#include <cstdlib>
#include <cstring>
#include <utility>

namespace platform {

namespace {

// Returns 0 for types that arrays cannot hold, which SafeArrayCreateEx turns into null. Records
// count among them when there is no record type to ask for the size.
ULONG ElementSize(VARTYPE type, IRecordInfo* record)
{
    switch (type) {
    case VT_I1:
    case VT_UI1: return 1;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL: return 2;
    case VT_I4:
    case VT_UI4:
    case VT_R4:
    case VT_ERROR:
    case VT_INT:
    case VT_UINT:
    case VT_HRESULT: return 4;
    case VT_I8:
    case VT_UI8:
    case VT_R8:
    case VT_CY:
    case VT_DATE: return 8;
    case VT_BSTR:
    case VT_DISPATCH:
    case VT_UNKNOWN: return sizeof(void*);
    case VT_DECIMAL: return sizeof(DECIMAL);
    case VT_VARIANT: return sizeof(VARIANT);
    case VT_RECORD: {
        ULONG size = 0;
        return record && SUCCEEDED(record->GetSize(&size)) ? size : 0;
    }
    default: return 0;
    }
}

// The flags only describe the array to others; the functions here decide by its `type`. Records
// get no FADF_HAVEVARTYPE.
USHORT FeaturesOf(VARTYPE type)
{
    switch (type) {
    case VT_BSTR: return FADF_HAVEVARTYPE | FADF_BSTR;
    case VT_DISPATCH: return FADF_HAVEVARTYPE | FADF_DISPATCH;
    case VT_UNKNOWN: return FADF_HAVEVARTYPE | FADF_UNKNOWN;
    case VT_VARIANT: return FADF_HAVEVARTYPE | FADF_VARIANT;
    case VT_RECORD: return FADF_RECORD;
    default: return FADF_HAVEVARTYPE;
    }
}

// A dimension without elements makes the whole count 0, so loops over such an array do nothing.
size_t CountOf(const SAFEARRAY& array)
{
    size_t count = 1;
    for (const SAFEARRAYBOUND& bound : array.bounds)
        count *= bound.cElements;
    return count;
}

char* ElementPlace(const SAFEARRAY& array, size_t index)
{
    return static_cast<char*>(array.pvData) + index * array.cbElements;
}

// Returns null when an index is out of bounds. `indices` must have one entry for each dimension.
// With 3 elements from 1 and 4 elements from 0, the indices {2, 3} give the places 1 and 3, and so
// the element 1 + 3 * 3 = 10.
char* FindElement(const SAFEARRAY& array, const LONG* indices)
{
    size_t index = 0, step = 1;
    for (size_t i = 0; i < array.bounds.size(); ++i) {
        // Subtracts in 64 bits, because a large index less a negative lower bound does not fit in
        // 32.
        const LONGLONG place = LONGLONG{indices[i]} - array.bounds[i].lLbound;
        if (place < 0 || place >= array.bounds[i].cElements)
            return nullptr;
        index += static_cast<size_t>(place) * step;
        step *= array.bounds[i].cElements;
    }
    return ElementPlace(array, index);
}

// Leaves the place empty but usable: a null pointer, an empty variant or an empty record. Plain
// numbers keep their value, as there is nothing to free.
void ClearElement(const SAFEARRAY& array, char* place)
{
    switch (array.type) {
    case VT_BSTR:
    case VT_DISPATCH:
    case VT_UNKNOWN: {
        void*& pointer = *reinterpret_cast<void**>(place);
        // The pointer is put into a variant so that VariantClear frees it in the way of its type.
        // The place is set to null before that, so it does not hold a freed pointer meanwhile.
        VARIANT value{.vt = array.type, .byref = std::exchange(pointer, nullptr)};
        VariantClear(&value);
        break;
    }
    case VT_VARIANT: VariantClear(reinterpret_cast<VARIANT*>(place)); break;
    case VT_RECORD: array.record->RecordClear(place); break;
    default: break;
    }
}

// Copies an element into memory that holds nothing yet.
HRESULT CopyElement(const SAFEARRAY& array, const void* source, void* target)
{
    switch (array.type) {
    case VT_BSTR:
    case VT_DISPATCH:
    case VT_UNKNOWN: {
        // As in ClearElement, a variant is wrapped around the pointer, so that VariantCopy
        // duplicates a text or adds a reference to an object.
        const VARIANT value{.vt = array.type, .byref = *static_cast<void* const*>(source)};
        VARIANT copy;
        const HRESULT result = VariantCopy(&copy, &value);
        *static_cast<void**>(target) = copy.byref;
        return result;
    }
    case VT_VARIANT: {
        VARIANT copy;
        const HRESULT result = VariantCopy(&copy, static_cast<const VARIANT*>(source));
        *static_cast<VARIANT*>(target) = copy;
        return result;
    }
    // RecordType assigns to its target, so for records "nothing yet" means an initialized, empty
    // record and not raw memory.
    case VT_RECORD: return array.record->RecordCopy(source, target);
    default: std::memcpy(target, source, array.cbElements); return S_OK;
    }
}

} // namespace

SAFEARRAY* SafeArrayCreateEx(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds, IRecordInfo* record)
{
    constexpr ULONGLONG kLargest = 0x7FFFFFFF;
    const ULONG size = ElementSize(type, record);
    if (size == 0 || dimensions == 0 || !bounds)
        return nullptr;
    // The limit is checked after every dimension, which keeps the product within 64 bits: at most
    // 0x7FFFFFFF is multiplied by a 32-bit count. 0x20000000 elements of VT_I4 need 0x80000000
    // bytes and are refused.
    ULONGLONG bytes = size;
    for (UINT i = 0; i < dimensions; ++i) {
        bytes *= bounds[i].cElements;
        if (bytes > kLargest)
            return nullptr;
    }
    // Zeroed memory is already the empty state of numbers, pointers and variants. An array without
    // elements still gets one byte, because calloc may return null for a size of 0, which would
    // look like a lack of memory.
    void* const data = std::calloc(1, bytes ? bytes : 1);
    if (!data)
        return nullptr;
    auto* array = new SAFEARRAY;
    array->fFeatures = FeaturesOf(type);
    array->type = type;
    array->cbElements = size;
    array->bounds.assign(bounds, bounds + dimensions);
    array->pvData = data;
    // Zeroed memory is not yet a record, so each element has to be initialized by its type. The
    // array keeps a reference to that type, which it needs to copy and clear elements. For other
    // element types `record` is ignored.
    if (type == VT_RECORD && record) {
        array->record = record;
        record->AddRef();
        for (size_t i = 0; i < CountOf(*array); ++i)
            record->RecordInit(ElementPlace(*array, i));
    }
    return array;
}

SAFEARRAY* SafeArrayCreate(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds)
{
    return SafeArrayCreateEx(type, dimensions, bounds, nullptr);
}

// With a lower bound of 1 and a count of 3, the valid indices are 1 to 3.
SAFEARRAY* SafeArrayCreateVector(VARTYPE type, LONG lowerBound, ULONG count)
{
    const SAFEARRAYBOUND bound{count, lowerBound};
    return SafeArrayCreate(type, 1, &bound);
}

HRESULT SafeArrayDestroy(SAFEARRAY* array)
{
    if (!array)
        return S_OK;
    // The elements go first, because clearing records needs both the memory and the record type
    // that are released below.
    for (size_t i = 0, count = CountOf(*array); i < count; ++i)
        ClearElement(*array, ElementPlace(*array, i));
    std::free(array->pvData);
    if (array->record)
        array->record->Release();
    delete array;
    return S_OK;
}

HRESULT SafeArrayCopy(const SAFEARRAY* array, SAFEARRAY** copy)
{
    if (!copy)
        return E_INVALIDARG;
    *copy = nullptr;
    if (!array)
        return S_OK;
    const auto dimensions = static_cast<UINT>(array->bounds.size());
    // The new array takes its own reference to the record type. The type and bounds come from an
    // existing array, so null is taken as a lack of memory.
    SAFEARRAY* made = SafeArrayCreateEx(array->type, dimensions, array->bounds.data(), array->record);
    if (!made)
        return E_OUTOFMEMORY;
    for (size_t i = 0, count = CountOf(*array); i < count; ++i) {
        if (const HRESULT result = CopyElement(*array, ElementPlace(*array, i), ElementPlace(*made, i));
            FAILED(result)) {
            // The elements not reached yet are still empty, so a partly filled copy can be
            // destroyed like any other array.
            SafeArrayDestroy(made);
            return result;
        }
    }
    *copy = made;
    return S_OK;
}

UINT SafeArrayGetDim(const SAFEARRAY* array)
{
    return array ? static_cast<UINT>(array->bounds.size()) : 0;
}

// On success the caller gets a reference of its own and has to release it. For an array without
// records the target is set to null before the error is returned.
HRESULT SafeArrayGetRecordInfo(const SAFEARRAY* array, IRecordInfo** record)
{
    if (!array || !record)
        return E_INVALIDARG;
    *record = array->record;
    if (!array->record)
        return E_INVALIDARG;
    array->record->AddRef();
    return S_OK;
}

// The caller owns the copy and has to free a text, object or variant it receives.
HRESULT SafeArrayGetElement(const SAFEARRAY* array, const LONG* indices, void* element)
{
    if (!array || !indices || !element)
        return E_INVALIDARG;
    const char* place = FindElement(*array, indices);
    return place ? CopyElement(*array, place, element) : DISP_E_BADINDEX;
}

HRESULT SafeArrayPutElement(SAFEARRAY* array, const LONG* indices, const void* element)
{
    if (!array || !indices)
        return E_INVALIDARG;
    char* place = FindElement(*array, indices);
    if (!place)
        return DISP_E_BADINDEX;
    // Texts and objects arrive as the pointer itself, so null is a valid value for them.
    // CopyElement expects the address of a place that holds the pointer, hence `&element` below.
    const bool byItself = array->type == VT_BSTR || array->type == VT_DISPATCH || array->type == VT_UNKNOWN;
    if (!byItself && !element)
        return E_INVALIDARG;
    // The old content has to be freed here, because CopyElement writes over pointers and variants
    // without looking at them.
    ClearElement(*array, place);
    return CopyElement(*array, byItself ? &element : element, place);
}

// Gives out the array's own memory, without a copy or a lock. The pointer is valid until
// SafeArrayDestroy, and what is changed through it changes the array.
HRESULT SafeArrayAccessData(SAFEARRAY* array, void** data)
{
    if (!array || !data)
        return E_INVALIDARG;
    *data = array->pvData;
    return S_OK;
}

} // namespace platform
