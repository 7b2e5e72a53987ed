#include "embedding/value_bin.h"

#include "base/records/buffer.h"
#include "base/records/since.h"
#include "embedding/activex_controller.h"

namespace client {

namespace {

constexpr int32_t kSmallestValue = 18; // in bytes, without its content
constexpr int kDeepest = 100;          // the limit for arrays within arrays

thread_local int depth = 0;

} // namespace

// --- Ids of classes -------------------------------------------------------------------------------------------------

bool C_CLSID::Write(C_Buffer& buffer)
{
    return buffer.WriteBytes(&guid, sizeof guid);
}

bool C_CLSID::Read(C_Buffer& buffer)
{
    static_assert(sizeof guid == 16);
    return buffer.ReadBytes(&guid, sizeof guid);
}

// --- Values ---------------------------------------------------------------------------------------------------------

void C_AXValueBin::Clear()
{
    Set(AXVK_Unset, std::monostate());
}

void C_AXValueBin::CopyFrom(const C_AXValueBin& source)
{
    if (this == &source)
        return;
    type = source.type;
    reserved = source.reserved;
    lowerBound = source.lowerBound;
    argumentFlags = source.argumentFlags;
    const auto copy = [&](const auto& content) {
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(content)>, Elements>) {
            Elements elements;
            for (const auto& element : content)
                elements.push_back(Clone(*element));
            Set(AXVK_Array, std::move(elements));
        } else {
            Set(source.mKind, content);
        }
    };
    std::visit(copy, source.value);
}

std::unique_ptr<C_AXValueBin> C_AXValueBin::Clone(const C_AXValueBin& source) const
{
    auto clone = CloneEmpty();
    clone->CopyFrom(source);
    return clone;
}

C_AXValueBin& C_AXValueBin::AddElement()
{
    if (mKind != AXVK_Array)
        SetArray();
    return *std::get<Elements>(value).emplace_back(CloneEmpty());
}

bool C_AXValueBin::GetFont(C_StringU& description, int32_t& id) const
{
    S_Font font;
    if (!Get(AXVK_Font, font))
        return false;
    description = font.description;
    id = font.id;
    return true;
}

template <class T> bool C_AXValueBin::GetList(Kind kind, std::vector<T>& list) const
{
    list.clear();
    const auto* elements = std::get_if<Elements>(&value);
    if (!elements)
        return false;
    for (const auto& element : *elements) {
        if (!element->Get(kind, list.emplace_back())) {
            list.clear();
            return false;
        }
    }
    return true;
}
template bool C_AXValueBin::GetList(Kind, std::vector<double>&) const;
template bool C_AXValueBin::GetList(Kind, std::vector<C_StringU>&) const;

bool C_AXValueBin::GetObjectIdList(std::vector<int32_t>& ids) const
{
    std::vector<S_Object> objects;
    const bool areObjects = GetList(AXVK_Object, objects);
    ids.clear();
    for (const S_Object& object : objects)
        ids.push_back(object.id);
    return areObjects;
}

bool C_AXValueBin::HasRecordType(const S_Object& object) const
{
    return GetProtocolVersion() >= since::kRecordValues && (type & VT_TYPEMASK) == VT_RECORD && type & VT_BYREF &&
           object.id == 0;
}

void C_AXValueBin::WriteObject(C_Buffer& buffer, S_Object& object) const
{
    buffer.WriteInt32(object.id);
    if (!HasRecordType(object))
        return;
    if (!object.recordType) {
        C_CLSID().Write(buffer);
        return;
    }
    S_AXRecordType& record = *object.recordType;
    record.library.Write(buffer);
    buffer.WriteInt32(record.majorVersion);
    buffer.WriteInt32(record.minorVersion);
    record.type.Write(buffer);
    buffer.WriteInt32(record.localeId);
}

bool C_AXValueBin::Write(C_Buffer& buffer)
{
    const auto* elements = std::get_if<Elements>(&value);
    buffer.WriteInt16(type);
    buffer.WriteInt32(reserved);
    buffer.WriteInt32(lowerBound);
    buffer.WriteInt32(elements ? static_cast<int32_t>(elements->size()) : 0);
    buffer.WriteInt32(mKind);

    if (const auto* number = std::get_if<double>(&value))
        buffer.WriteDouble(*number);
    else if (const auto* text = std::get_if<C_StringU>(&value))
        buffer.WriteStringU(*text);
    else if (const auto* amount = std::get_if<int64_t>(&value))
        buffer.WriteInt64(*amount);
    else if (const auto* bytes = std::get_if<C_StringA>(&value))
        buffer.WriteBlobA(*bytes);
    else if (const auto* font = std::get_if<S_Font>(&value))
        buffer.WriteStringU(font->description) && buffer.WriteInt32(font->id);
    else if (auto* object = std::get_if<S_Object>(&value))
        WriteObject(buffer, *object);
    else if (elements)
        for (const auto& element : *elements)
            element->Write(buffer);

    if (GetProtocolVersion() >= since::kValueFlags)
        buffer.WriteInt32(argumentFlags);
    return true;
}

bool C_AXValueBin::Read(C_Buffer& buffer)
{
    Clear();
    buffer.ReadUInt16(type);
    buffer.ReadInt32(reserved);
    buffer.ReadInt32(lowerBound);
    const int32_t elements = buffer.ReadInt32Or(-1);
    ReadValue(buffer, buffer.ReadInt32Or(AXVK_Unset), elements);
    if (GetProtocolVersion() >= since::kValueFlags)
        buffer.ReadInt32(argumentFlags);
    return true;
}

void C_AXValueBin::ReadValue(C_Buffer& buffer, int32_t kind, int32_t elements)
{
    if (kind < AXVK_Unset || kind > AXVK_Bytes)
        return;
    mKind = static_cast<Kind>(kind);
    switch (mKind) {
    case AXVK_Unset:
    case AXVK_Empty: break;
    case AXVK_Number:
    case AXVK_Date: buffer.ReadDouble(value.emplace<double>(0)); break;
    case AXVK_Text: buffer.ReadStringU(value.emplace<C_StringU>()); break;
    case AXVK_Currency: buffer.ReadInt64(value.emplace<int64_t>(0)); break;
    case AXVK_Array: ReadElements(buffer, elements); break;
    case AXVK_Bytes: buffer.ReadBlobA(value.emplace<C_StringA>()); break;
    case AXVK_Font: {
        S_Font& font = value.emplace<S_Font>();
        buffer.ReadStringU(font.description);
        buffer.ReadInt32(font.id);
        break;
    }
    case AXVK_Object: {
        S_Object& object = value.emplace<S_Object>();
        buffer.ReadInt32(object.id);
        S_AXRecordType record;
        if (!HasRecordType(object) || !record.library.Read(buffer) || record.library.IsNull())
            break;
        buffer.ReadInt32(record.majorVersion);
        buffer.ReadInt32(record.minorVersion);
        record.type.Read(buffer);
        buffer.ReadInt32(record.localeId);
        object.recordType = record;
        break;
    }
    }
}

void C_AXValueBin::ReadElements(C_Buffer& buffer, int32_t count)
{
    Elements& elements = value.emplace<Elements>();
    if (depth >= kDeepest || int64_t{count} * kSmallestValue > buffer.GetBytesLeft())
        return;
    ++depth;
    for (int32_t i = 0; i < count && !buffer.IsRecordUsedUp(); ++i) {
        elements.push_back(CloneEmpty());
        elements.back()->Read(buffer);
    }
    --depth;
}

// --- Values of a connection -----------------------------------------------------------------------------------------

C_FeAXValueBin::C_FeAXValueBin(C_ActivexController* owner)
    : mOwner(owner)
    , mProtocol(owner ? owner->GetConnection().GetProtocolVersion() : -1)
{
}

std::unique_ptr<C_AXValueBin> C_FeAXValueBin::CloneEmpty() const
{
    return mOwner ? std::make_unique<C_FeAXValueBin>(mOwner) : std::make_unique<C_FeAXValueBin>(mProtocol);
}

// --- Type words -----------------------------------------------------------------------------------------------------

bool IsArrayVarType(VARTYPE type)
{
    const VARTYPE base = type & VT_TYPEMASK;
    return type & (VT_ARRAY | VT_VECTOR) || base == VT_SAFEARRAY || base == VT_CARRAY;
}

bool IsByteArrayType(VARTYPE type, int32_t protocol)
{
    return protocol >= since::kByteArrays && ((type & VT_ARRAY && (type & VT_TYPEMASK) == VT_UI1) || type == VT_UI1);
}

} // namespace client
