// Libraries of types: found in the registry, and written as tables.
#include "platform/com/type_info.h"

#include "platform/com/libraries.h"
#include "platform/system/letters.h"
#include "platform/system/machine.h"
#include "platform/system/registry.h"

#include <algorithm>

namespace platform {

namespace {

class Library final : public ComObject<ITypeLib>
{
public:
    Library(const TLIBATTR& attributes, std::vector<TypeDescription> types)
        : mAttributes(attributes)
        , mTypes(std::move(types))
    {
    }
    HRESULT GetLibAttr(TLIBATTR* attributes) override
    {
        *attributes = mAttributes;
        return S_OK;
    }
    HRESULT GetTypeInfoOfGuid(const GUID& type, ITypeInfo** info) override;

private:
    const TLIBATTR mAttributes;
    const std::vector<TypeDescription> mTypes;
};

class Type final : public ComObject<ITypeInfo>
{
public:
    Type(Library& library, const TypeDescription& description, UINT index)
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
        for (const auto& [id, name] : mDescription.members) {
            if (id != member || room == 0)
                continue;
            names[0] = MakeBstr(name);
            *count = 1;
            return S_OK;
        }
        return TYPE_E_ELEMENTNOTFOUND;
    }
    HRESULT GetIDsOfNames(WCHAR** names, UINT count, DISPID* ids) override
    {
        HRESULT result = S_OK;
        for (UINT i = 0; i < count; ++i) {
            const auto member =
                std::find_if(mDescription.members.begin(), mDescription.members.end(), [&](auto& entry) {
                    return CompareNoCase(std::u16string_view(entry.second), names[i]) == 0;
                });
            const bool found = member != mDescription.members.end();
            ids[i] = found ? member->first : DISPID_UNKNOWN;
            if (!found)
                result = DISP_E_UNKNOWNNAME;
        }
        return result;
    }
    HRESULT GetContainingTypeLib(ITypeLib** library, UINT* index) override
    {
        *library = mLibrary.Get();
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
        return object->Invoke(member, IID_NULL, 0, flags, parameters, result, exception, argumentError);
    }

private:
    const ComPtr<Library> mLibrary;
    const TypeDescription& mDescription;
    const UINT mIndex;
};

HRESULT Library::GetTypeInfoOfGuid(const GUID& type, ITypeInfo** info)
{
    *info = nullptr;
    const auto description =
        std::find_if(mTypes.begin(), mTypes.end(), [&](const TypeDescription& entry) { return entry.id == type; });
    if (description == mTypes.end())
        return TYPE_E_ELEMENTNOTFOUND;
    *info = new Type(*this, *description, static_cast<UINT>(description - mTypes.begin()));
    return S_OK;
}

} // namespace

ComPtr<ITypeLib> MakeTypeLibrary(const TLIBATTR& attributes, std::vector<TypeDescription> types)
{
    ComPtr<ITypeLib> library;
    library.Attach(new Library(attributes, std::move(types)));
    return library;
}

std::u16string TypeLibraryKey(const GUID& library, WORD major, WORD minor)
{
    const std::string version = std::to_string(major) + '.' + std::to_string(minor);
    return u"TypeLib\\" + GuidText(library) + u'\\' + std::u16string(version.begin(), version.end());
}

HRESULT LoadTypeLibEx(const WCHAR* path, ITypeLib** library)
{
    if (!library)
        return E_INVALIDARG;
    *library = nullptr;
    const auto entry = reinterpret_cast<DllGetTypeLibraryFunction>(FindLibraryEntry(path, "DllGetTypeLibrary"));
    return entry ? entry(library) : TYPE_E_CANTLOADLIBRARY;
}

HRESULT LoadRegTypeLib(const GUID& id, WORD major, WORD minor, LCID, ITypeLib** library)
{
    if (!library)
        return E_INVALIDARG;
    *library = nullptr;
    const std::u16string path = RegistryText(HKEY_CLASSES_ROOT, TypeLibraryKey(id, major, minor), {});
    return path.empty() ? TYPE_E_LIBNOTREGISTERED : LoadTypeLibEx(path.c_str(), library);
}

} // namespace platform
