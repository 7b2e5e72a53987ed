// One value on its way between a hosted component and the server: a component's value with its declared type.
#pragma once

#include "base/archive.h"

#include "platform/com/variant.h"

#include <optional>
#include <variant>

namespace client {

class C_CLSID : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override; // appends to the open record
    bool Read(C_Buffer& buffer) override;
    bool IsNull() const { return guid == GUID(); }

    GUID guid;
};

// Which user-defined type a record without an object is of.
struct S_AXRecordType
{
    C_CLSID library;
    int32_t majorVersion = 0;
    int32_t minorVersion = 0;
    C_CLSID type;
    int32_t localeId = 0;
};

class C_AXValueBin : public C_ArchivObject
{
public:
    // As the first field of its payload says.
    enum Kind : int32_t {
        AXVK_Unset = 0,
        AXVK_Number = 1,
        AXVK_Text = 2,
        AXVK_Date = 3,
        AXVK_Currency = 4,
        AXVK_Object = 5,
        AXVK_Array = 6,
        AXVK_Empty = 7,
        AXVK_Font = 8,
        AXVK_Bytes = 9,
    };
    static constexpr int32_t kFlagsNotSet = INT32_MIN;

    struct S_Object
    {
        int32_t id = 0; // of its element; 0: none
        std::optional<S_AXRecordType> recordType;
    };
    struct S_Font
    {
        C_StringU description;
        int32_t id = 0;
    };
    using Elements = std::vector<std::unique_ptr<C_AXValueBin>>;

    // Both append to the open record.
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    virtual int32_t GetProtocolVersion() const { return -1; }
    virtual std::unique_ptr<C_AXValueBin> CloneEmpty() const { return std::make_unique<C_AXValueBin>(); }

    Kind GetKind() const { return mKind; }
    void SetNumber(double number)
    {
        mKind = AXVK_Number;
        value = number;
    }

    VARTYPE type = VT_NULL;
    int32_t reserved = 0; // goes back as it came
    int32_t lowerBound = 0;
    int32_t argumentFlags = kFlagsNotSet; // of a call
    // Numbers and dates; texts; amounts in ten-thousandths; objects; arrays; fonts; bytes.
    std::variant<std::monostate, double, C_StringU, int64_t, S_Object, Elements, S_Font, C_StringA> value;

private:
    bool HasRecordType(const S_Object& object) const;
    void ReadValue(C_Buffer& buffer, int32_t kind, int32_t elements);
    void ReadElements(C_Buffer& buffer, int32_t count);

    Kind mKind = AXVK_Unset;
};

// A value that travels to or from a server.
class C_FeAXValueBin : public C_AXValueBin
{
public:
    explicit C_FeAXValueBin(int32_t protocol)
        : mProtocol(protocol)
    {
    }

    int32_t GetProtocolVersion() const override { return mProtocol; }
    std::unique_ptr<C_AXValueBin> CloneEmpty() const override { return std::make_unique<C_FeAXValueBin>(mProtocol); }

private:
    int32_t mProtocol;
};

} // namespace client
