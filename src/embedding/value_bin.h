// One value on its way between a hosted component and the server: a component's value with its declared type.
#pragma once

#include "base/records/archive.h"
#include "base/records/containers.h"

#include "platform/com/variant.h"

#include <optional>
#include <variant>

namespace client {

class C_ActivexController;

class C_CLSID : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override; // appends to the open record
    bool Read(C_Buffer& buffer) override;
    bool IsNull() const { return guid == GUID(); }

    GUID guid;
    bool mbValid = false; // was read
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
    virtual C_ActivexController* GetOwner() const { return nullptr; } // knows the objects by their ids
    // A value of the same class and owner.
    virtual std::unique_ptr<C_AXValueBin> CloneEmpty() const { return std::make_unique<C_AXValueBin>(); }
    std::unique_ptr<C_AXValueBin> Clone(const C_AXValueBin& source) const;
    void CopyFrom(const C_AXValueBin& source);

    Kind GetKind() const { return mKind; }
    void Clear(); // the declared type and the flags stay
    void SetEmpty() { Set(AXVK_Empty, std::monostate()); }
    void SetNumber(double number) { Set(AXVK_Number, number); }
    void SetDate(double date) { Set(AXVK_Date, date); }
    void SetCurrency(int64_t amount) { Set(AXVK_Currency, amount); }
    void SetText(const C_StringU& text) { Set(AXVK_Text, text); }
    void SetObject(int32_t id) { Set(AXVK_Object, S_Object{id, {}}); }
    void SetFont(const C_StringU& description, int32_t id) { Set(AXVK_Font, S_Font{description, id}); }
    void SetBytes(const C_StringA& bytes) { Set(AXVK_Bytes, bytes); }
    void SetArray() { Set(AXVK_Array, Elements()); }
    C_AXValueBin& AddElement(); // makes an array of whatever is none

    // False when the value is of another kind.
    bool GetText(C_StringU& text) const { return Get(AXVK_Text, text); }
    bool GetFont(C_StringU& description, int32_t& id) const;
    bool GetBytes(C_StringA& bytes) const { return Get(AXVK_Bytes, bytes); }
    // Of an array whose elements are all of that kind; otherwise false and nothing.
    bool GetNumberList(std::vector<double>& numbers) const { return GetList(AXVK_Number, numbers); }
    bool GetDateList(std::vector<double>& dates) const { return GetList(AXVK_Date, dates); }
    bool GetTextList(std::vector<C_StringU>& texts) const { return GetList(AXVK_Text, texts); }
    bool GetObjectIdList(std::vector<int32_t>& ids) const;

    // What an object passes, without its objects (object_values.h takes these, too). False when the type has no value
    // here; then the value is empty or as it was.
    bool FromVariant(const VARIANT& source);
    // What the declared type asks for. False leaves the target empty. FreeByRefVariantData frees it after the call.
    bool ToVariant(VARIANT* target) const;

    VARTYPE type = VT_NULL;
    int32_t reserved = 0; // goes back as it came
    int32_t lowerBound = 0;
    int32_t argumentFlags = kFlagsNotSet; // of a call
    // Numbers and dates; texts; amounts in ten-thousandths; objects; arrays; fonts; bytes.
    std::variant<std::monostate, double, C_StringU, int64_t, S_Object, Elements, S_Font, C_StringA> value;

private:
    template <class T> void Set(Kind kind, T content)
    {
        mKind = kind;
        value = std::move(content);
    }
    template <class T> bool Get(Kind kind, T& content) const
    {
        if (mKind == kind)
            content = std::get<T>(value);
        return mKind == kind;
    }
    template <class T> bool GetList(Kind kind, std::vector<T>& list) const;
    bool HasRecordType(const S_Object& object) const;
    void ReadValue(C_Buffer& buffer, int32_t kind, int32_t elements);
    void ReadElements(C_Buffer& buffer, int32_t count);
    bool FromArray(const VARIANT& source);
    bool FromPlainVariant(const VARIANT& source);

    Kind mKind = AXVK_Unset;
};

// A value that travels to or from a server.
class C_FeAXValueBin : public C_AXValueBin
{
public:
    explicit C_FeAXValueBin(C_ActivexController* owner);
    // For whoever writes records without a connection.
    explicit C_FeAXValueBin(int32_t protocol)
        : mProtocol(protocol)
    {
    }

    int32_t GetProtocolVersion() const override { return mProtocol; }
    C_ActivexController* GetOwner() const override { return mOwner; }
    std::unique_ptr<C_AXValueBin> CloneEmpty() const override;

private:
    C_ActivexController* mOwner = nullptr;
    int32_t mProtocol;
};

// --- Type words -----------------------------------------------------------------------------------------------------

bool IsArrayVarType(VARTYPE type);
// Servers since 254 take an array of bytes as one block.
bool IsByteArrayType(VARTYPE type, int32_t protocol);

} // namespace client
