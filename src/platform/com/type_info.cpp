// Libraries of types: found in the registry, and written as tables.
#include "platform/com/type_info.h"

#include "platform/com/libraries.h"
#include "platform/system/formatting.h"
#include "platform/system/letters.h"
#include "platform/system/machine.h"
#include "platform/system/registry.h"

#include <algorithm>

namespace platform {

namespace {

// A null target means that the caller does not want the text. An empty text is handed out as null,
// not as an empty string.
void GiveBstr(const std::u16string& text, BSTR* target)
{
    if (target)
        *target = text.empty() ? nullptr : MakeBstr(text);
}

HRESULT GiveTexts(const TypeTexts& texts, BSTR* name, BSTR* help, DWORD* context, BSTR* helpFile)
{
    GiveBstr(texts.name, name);
    GiveBstr(texts.help, help);
    GiveBstr(texts.helpFile, helpFile);
    // There are no help contexts here, so a caller that asks for one gets 0.
    if (context)
        *context = 0;
    return S_OK;
}

// Each Type counts as a user of its library, but the library keeps no pointer to the Type, so the
// two cannot keep each other alive in a circle.
class TypeLibrary final : public ComObject<ITypeLib>
{
public:
    TypeLibrary(const TLIBATTR& attributes, std::vector<TypeDescription> types, TypeTexts texts)
        : mAttributes(attributes)
        , mTypes(std::move(types))
        , mTexts(std::move(texts))
    {
    }
    HRESULT GetLibAttr(TLIBATTR* attributes) override
    {
        *attributes = mAttributes;
        return S_OK;
    }
    UINT GetTypeInfoCount() override { return static_cast<UINT>(mTypes.size()); }
    HRESULT GetTypeInfo(UINT index, ITypeInfo** info) override;
    HRESULT GetTypeInfoOfGuid(const GUID& type, ITypeInfo** info) override;
    HRESULT GetDocumentation(int index, BSTR* name, BSTR* help, DWORD* context, BSTR* helpFile) override
    {
        // The size is cast to int so that a negative index is not compared as a large unsigned
        // one. Any negative index, not only -1, then gives the texts of the library.
        if (index >= static_cast<int>(mTypes.size()))
            return TYPE_E_ELEMENTNOTFOUND;
        return GiveTexts(index < 0 ? mTexts : mTypes[static_cast<size_t>(index)].texts, name, help, context, helpFile);
    }

private:
    const TLIBATTR mAttributes;
    // Type objects keep references to these elements, so the vector must not change once the
    // library is made.
    const std::vector<TypeDescription> mTypes;
    const TypeTexts mTexts;
};

class Type final : public ComObject<ITypeInfo>
{
public:
    Type(TypeLibrary& library, const TypeDescription& description, UINT index)
        : mLibrary(&library)
        , mDescription(description)
        , mIndex(index)
    {
    }
    HRESULT GetTypeAttr(TYPEATTR* attributes) override
    {
        *attributes = {.guid = mDescription.id, .wTypeFlags = mDescription.flags};
        return S_OK;
    }
    HRESULT GetNames(DISPID member, BSTR* names, UINT room, UINT* count) override
    {
        *count = 0;
        const MemberDescription* known = Find(member);
        // No room at all is reported like an unknown member, so success means that at least the
        // member's own name was given.
        if (!known || room == 0)
            return TYPE_E_ELEMENTNOTFOUND;
        names[(*count)++] = MakeBstr(known->name);
        // Arguments beyond the room are dropped without an error: with room for 2, a member with
        // three arguments gives its own name and the first argument.
        for (const std::u16string& argument : known->arguments)
            if (*count < room)
                names[(*count)++] = MakeBstr(argument);
        return S_OK;
    }
    HRESULT GetIDsOfNames(WCHAR** names, UINT count, DISPID* ids) override
    {
        // One unknown name makes the whole call fail, but the loop goes on, so the ids of the
        // other names are still filled in.
        HRESULT result = S_OK;
        for (UINT i = 0; i < count; ++i) {
            const auto member = std::ranges::find_if(
                mDescription.members, [&](const auto& entry) { return EqualNoCase(entry.name, names[i]); });
            const bool found = member != mDescription.members.end();
            ids[i] = found ? member->id : DISPID_UNKNOWN;
            if (!found)
                result = DISP_E_UNKNOWNNAME;
        }
        return result;
    }
    HRESULT GetDocumentation(DISPID member, BSTR* name, BSTR* help, DWORD* context, BSTR* helpFile) override
    {
        if (member == MEMBERID_NIL)
            return GiveTexts(mDescription.texts, name, help, context, helpFile);
        const MemberDescription* known = Find(member);
        // Members have no help file of their own, so that text is given as null.
        return known ? GiveTexts({known->name, known->help}, name, help, context, helpFile) : TYPE_E_ELEMENTNOTFOUND;
    }
    HRESULT GetContainingTypeLib(ITypeLib** library, UINT* index) override
    {
        *library = mLibrary.Get();
        // The caller receives a user of its own, which it must release.
        mLibrary->AddRef();
        if (index)
            *index = mIndex;
        return S_OK;
    }
    HRESULT GetRecordInfo(IRecordInfo** record) override
    {
        *record = mDescription.record.Get();
        if (!*record)
            return TYPE_E_ELEMENTNOTFOUND;
        (*record)->AddRef();
        return S_OK;
    }
    HRESULT Invoke(IDispatch* object, DISPID member, WORD flags, DISPPARAMS* parameters, VARIANT* result,
                   EXCEPINFO* exception, UINT* argumentError) override
    {
        // The object carries out the call itself; nothing is checked against the description
        // first.
        return object->Invoke(member, IID_NULL, 0, flags, parameters, result, exception, argumentError);
    }

private:
    const MemberDescription* Find(DISPID id) const
    {
        const auto member = std::ranges::find(mDescription.members, id, &MemberDescription::id);
        return member != mDescription.members.end() ? &*member : nullptr;
    }

    const ComPtr<TypeLibrary> mLibrary;
    // Refers into mTypes of the library, which mLibrary keeps alive as long as this object exists.
    const TypeDescription& mDescription;
    const UINT mIndex;
};

// Each call makes a new Type. It begins with one user, which passes to the caller, so there is no
// AddRef here.
HRESULT TypeLibrary::GetTypeInfo(UINT index, ITypeInfo** info)
{
    *info = index < mTypes.size() ? new Type(*this, mTypes[index], index) : nullptr;
    return *info ? S_OK : TYPE_E_ELEMENTNOTFOUND;
}

HRESULT TypeLibrary::GetTypeInfoOfGuid(const GUID& type, ITypeInfo** info)
{
    // For an unknown id the search stops at the end, whose index equals the size, and GetTypeInfo
    // answers that with null and TYPE_E_ELEMENTNOTFOUND.
    const auto description = std::ranges::find(mTypes, type, &TypeDescription::id);
    return GetTypeInfo(static_cast<UINT>(description - mTypes.begin()), info);
}

} // namespace

ComPtr<ITypeLib> MakeTypeLibrary(const TLIBATTR& attributes, std::vector<TypeDescription> types, TypeTexts texts)
{
    ComPtr<ITypeLib> library;
    // The new object already counts one user. Attach takes that one over, while the constructor of
    // ComPtr would add a second that nobody releases.
    library.Attach(new TypeLibrary(attributes, std::move(types), std::move(texts)));
    return library;
}

std::u16string TypeLibraryKey(const GUID& library, WORD major, WORD minor)
{
    return u"TypeLib\\" + GuidText(library) + Format(u"\\%d.%d", major, minor);
}

HRESULT LoadTypeLibEx(const WCHAR* path, ITypeLib** library)
{
    if (!library)
        return E_INVALIDARG;
    *library = nullptr;
    const auto entry = reinterpret_cast<DllGetTypeLibraryFunction>(FindLibraryEntry(path, "DllGetTypeLibrary"));
    return entry ? entry(library) : TYPE_E_CANTLOADLIBRARY;
}

// The version is part of the key, so a library registered as 1.1 is not found under 1.0. The
// locale plays no part.
HRESULT LoadRegTypeLib(const GUID& id, WORD major, WORD minor, LCID, ITypeLib** library)
{
    if (!library)
        return E_INVALIDARG;
    *library = nullptr;
    const std::u16string path = RegistryText(HKEY_CLASSES_ROOT, TypeLibraryKey(id, major, minor), {});
    return path.empty() ? TYPE_E_LIBNOTREGISTERED : LoadTypeLibEx(path.c_str(), library);
}

} // namespace platform
