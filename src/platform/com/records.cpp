/*
 * Stores a record as a vector of variants, where the value at an index belongs to the field at the
 * same index of the type. A new record is an empty vector; the first PutField gives it a value for
 * every field, and until then GetField makes up the empty values. The untyped pointers must point
 * to such a vector, except in RecordInit, which constructs one in raw memory.
 * GetRecordInfoFromGuids finds a type by way of its registered library.
 */
#include "platform/com/records.h"

#include "platform/com/type_info.h"
#include "platform/system/letters.h"

#include <algorithm>
#include <new>

namespace platform {

HRESULT GetRecordInfoFromGuids(const GUID& library, ULONG major, ULONG minor, LCID locale, const GUID& type,
                               IRecordInfo** record)
{
    if (!record)
        return E_INVALIDARG;
    *record = nullptr;
    ComPtr<ITypeLib> types;
    // Versions are 16 bits wide in the type library, so higher bits are dropped: 0x10001 becomes
    // 1.
    const auto version = [](ULONG number) { return static_cast<WORD>(number); };
    if (const HRESULT result = LoadRegTypeLib(library, version(major), version(minor), locale, types.Receive());
        FAILED(result))
        return result;
    ComPtr<ITypeInfo> info;
    const HRESULT result = types->GetTypeInfoOfGuid(type, info.Receive());
    return FAILED(result) ? result : info->GetRecordInfo(record);
}

void* RecordType::RecordCreate()
{
    return new Record;
}

HRESULT RecordType::RecordDestroy(void* record)
{
    delete static_cast<Record*>(record);
    return S_OK;
}

HRESULT RecordType::RecordCreateCopy(const void* record, void** copy)
{
    if (!record || !copy)
        return E_INVALIDARG;
    *copy = new Record(*static_cast<const Record*>(record));
    return S_OK;
}

HRESULT RecordType::GetSize(ULONG* size)
{
    *size = sizeof(Record);
    return S_OK;
}

// Constructs without freeing anything, so it is not for memory that already holds a record;
// RecordClear is.
HRESULT RecordType::RecordInit(void* record)
{
    new (record) Record;
    return S_OK;
}

HRESULT RecordType::RecordClear(void* record)
{
    // The temporary takes over the old values and frees them together with their storage. Calling
    // clear() would keep the storage, which would leak when the caller drops the memory without a
    // destructor.
    Record().swap(*static_cast<Record*>(record));
    return S_OK;
}

// The target must already be a constructed record, since this assigns to it and frees its earlier
// values.
HRESULT RecordType::RecordCopy(const void* source, void* target)
{
    if (!source || !target)
        return E_INVALIDARG;
    *static_cast<Record*>(target) = *static_cast<const Record*>(source);
    return S_OK;
}

// Returns the number of fields when there is no match, which callers compare with mFields.size().
// Case does not matter, and a null name is looked up as an empty one.
size_t RecordType::FindField(const WCHAR* name) const
{
    const std::u16string_view wanted(name ? name : u"");
    const auto field =
        std::ranges::find_if(mFields, [&](const RecordField& entry) { return EqualNoCase(entry.name, wanted); });
    return static_cast<size_t>(field - mFields.begin());
}

HRESULT RecordType::GetField(const void* record, const WCHAR* name, VARIANT* value)
{
    const size_t field = FindField(name);
    if (!record || !value)
        return E_INVALIDARG;
    if (field == mFields.size())
        return TYPE_E_ELEMENTNOTFOUND;
    const Record& values = *static_cast<const Record*>(record);
    if (field < values.size())
        return VariantCopy(value, &values[field]);
    // The field has not been set yet, so it has the empty value of its type.
    const Variant empty{};
    // VT_VARIANT is no type to convert to, so such a field gives an empty variant. A VT_I4 field
    // gives 0.
    return mFields[field].type == VT_VARIANT ? VariantClear(value)
                                             : VariantChangeType(value, &empty, 0, mFields[field].type);
}

HRESULT RecordType::PutField(ULONG, void* record, const WCHAR* name, const VARIANT* value)
{
    const size_t field = FindField(name);
    if (!record || !value)
        return E_INVALIDARG;
    if (field == mFields.size())
        return TYPE_E_ELEMENTNOTFOUND;
    Variant changed;
    const VARTYPE type = mFields[field].type;
    // Converts into a temporary, so a failure leaves the record as it was. VariantCopyInd follows
    // references, so the record does not keep a pointer to the caller's variable.
    if (const HRESULT result =
            type == VT_VARIANT ? VariantCopyInd(&changed, value) : VariantChangeType(&changed, value, 0, type);
        FAILED(result))
        return result;
    Record& values = *static_cast<Record*>(record);
    // Runs only for a record without values. Setting the second of three fields first grows the
    // vector from 0 to 3, so that GetField can rely on finding either all the values or none.
    for (size_t i = values.size(); i < mFields.size(); ++i) {
        const Variant empty{};
        Variant& initial = values.emplace_back();
        if (mFields[i].type != VT_VARIANT)
            VariantChangeType(&initial, &empty, 0, mFields[i].type);
    }
    values[field] = std::move(changed);
    return S_OK;
}

HRESULT RecordType::GetGuid(GUID* type)
{
    *type = mType;
    return S_OK;
}

} // namespace platform
