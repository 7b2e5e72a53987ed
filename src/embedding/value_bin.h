// A value that is exchanged between a hosted component and the server, with its declared type.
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
};

// The user-defined type of a record that has no object yet.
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
    // The kind of the content, in the numbers that are sent.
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
        int32_t id = 0; // id of the object's element; 0: none
        std::optional<S_AXRecordType> recordType;
    };
    struct S_Font
    {
        C_StringU description;
        int32_t id = 0;
    };
    using Elements = std::vector<std::unique_ptr<C_AXValueBin>>;

    // Both work within the open record.
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    virtual int32_t GetProtocolVersion() const { return -1; }
    virtual C_ActivexController* GetOwner() const { return nullptr; } // finds objects by their ids
    // An empty value of the same class and owner.
    virtual std::unique_ptr<C_AXValueBin> CloneEmpty() const { return std::make_unique<C_AXValueBin>(); }
    std::unique_ptr<C_AXValueBin> Clone(const C_AXValueBin& source) const;
    void CopyFrom(const C_AXValueBin& source);

    Kind GetKind() const { return mKind; }
    void Clear(); // keeps the declared type and the flags
    void SetEmpty() { Set(AXVK_Empty, std::monostate()); }
    void SetNumber(double number) { Set(AXVK_Number, number); }
    void SetDate(double date) { Set(AXVK_Date, date); }
    void SetCurrency(int64_t amount) { Set(AXVK_Currency, amount); }
    void SetText(const C_StringU& text) { Set(AXVK_Text, text); }
    void SetObject(int32_t id) { Set(AXVK_Object, S_Object{id, {}}); }
    void SetFont(const C_StringU& description, int32_t id) { Set(AXVK_Font, S_Font{description, id}); }
    void SetBytes(const C_StringA& bytes) { Set(AXVK_Bytes, bytes); }
    void SetArray() { Set(AXVK_Array, Elements()); }
    C_AXValueBin& AddElement(); // turns the value into an array first, if it is none

    // False when the value is of another kind.
    bool GetText(C_StringU& text) const { return Get(AXVK_Text, text); }
    bool GetFont(C_StringU& description, int32_t& id) const;
    bool GetBytes(C_StringA& bytes) const { return Get(AXVK_Bytes, bytes); }
    // False, and an empty list, unless the value is an array whose elements all have that kind.
    bool GetNumberList(std::vector<double>& numbers) const { return GetList(AXVK_Number, numbers); }
    bool GetDateList(std::vector<double>& dates) const { return GetList(AXVK_Date, dates); }
    bool GetTextList(std::vector<C_StringU>& texts) const { return GetList(AXVK_Text, texts); }
    bool GetObjectIdList(std::vector<int32_t>& ids) const;

    // Takes a value from an object; objects in it are handled by object_values.h. False when the type can't be sent;
    // the value is then empty or unchanged.
    bool FromVariant(const VARIANT& source);
    // Builds a value of the declared type. After a failure the target is empty. Free it with FreeByRefVariantData after
    // the call.
    bool ToVariant(VARIANT* target) const;

    VARTYPE type = VT_NULL;
    int32_t reserved = 0; // is sent back unchanged
    int32_t lowerBound = 0;
    int32_t argumentFlags = kFlagsNotSet; // set for arguments of a call
    // In this order: numbers and dates; texts; currency in ten-thousandths; objects; arrays; fonts; bytes.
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
    void WriteObject(C_Buffer& buffer, S_Object& object) const;
    void ReadElements(C_Buffer& buffer, int32_t count);
    bool FromArray(const VARIANT& source);
    bool AddElementOf(platform::SAFEARRAY& array, platform::LONG i);
    bool FromPlainVariant(const VARIANT& source);

    Kind mKind = AXVK_Unset;
};

// A value with the protocol version and the objects of a connection.
class C_FeAXValueBin : public C_AXValueBin
{
public:
    explicit C_FeAXValueBin(C_ActivexController* owner);
    // For code that writes records without a connection.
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
// Servers from protocol version 254 on take an array of bytes as one block.
bool IsByteArrayType(VARTYPE type, int32_t protocol);

} // namespace client
