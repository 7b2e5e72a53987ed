// Records: values with named fields, which only their type can read, copy and free. A type is found in the library that
// describes it.
#pragma once

#include "platform/com/variant.h"

#include <string>
#include <vector>

namespace platform {

class IRecordInfo : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x2F);

    virtual void* RecordCreate() = 0;
    virtual HRESULT RecordDestroy(void* record) = 0;
    virtual HRESULT RecordCreateCopy(const void* record, void** copy) = 0;
    // These work on records in the caller's memory, which is as large as GetSize says. RecordInit takes raw memory,
    // RecordClear leaves an empty record that needs no freeing.
    virtual HRESULT GetSize(ULONG* size) = 0;
    virtual HRESULT RecordInit(void* record) = 0;
    virtual HRESULT RecordClear(void* record) = 0;
    virtual HRESULT RecordCopy(const void* source, void* target) = 0;

    virtual HRESULT GetField(const void* record, const WCHAR* name, VARIANT* value) = 0;
    virtual HRESULT PutField(ULONG flags, void* record, const WCHAR* name, const VARIANT* value) = 0;
    virtual HRESULT GetGuid(GUID* type) = 0;

protected:
    ~IRecordInfo() = default;
};

HRESULT GetRecordInfoFromGuids(const GUID& library, ULONG major, ULONG minor, LCID locale, const GUID& type,
                               IRecordInfo** record);

// The usual way to write a type: its fields by name, converted to what they hold.
struct RecordField
{
    std::u16string name;
    VARTYPE type; // VT_VARIANT takes any
};

class RecordType final : public ComObject<IRecordInfo>
{
public:
    RecordType(const GUID& type, std::vector<RecordField> fields)
        : mType(type)
        , mFields(std::move(fields))
    {
    }

    void* RecordCreate() override;
    HRESULT RecordDestroy(void* record) override;
    HRESULT RecordCreateCopy(const void* record, void** copy) override;
    HRESULT GetSize(ULONG* size) override;
    HRESULT RecordInit(void* record) override;
    HRESULT RecordClear(void* record) override;
    HRESULT RecordCopy(const void* source, void* target) override;
    HRESULT GetField(const void* record, const WCHAR* name, VARIANT* value) override;
    HRESULT PutField(ULONG flags, void* record, const WCHAR* name, const VARIANT* value) override;
    HRESULT GetGuid(GUID* type) override;

private:
    using Record = std::vector<Variant>; // one value for each field, or none yet
    size_t FindField(const WCHAR* name) const;

    const GUID mType;
    const std::vector<RecordField> mFields;
};

} // namespace platform
