// The library of types in which a component describes its members and records. It comes with the component's code and
// is registered under its own id.
#pragma once

#include "platform/com/dispatch.h"
#include "platform/com/records.h"

#include <string>
#include <vector>

namespace platform {

inline constexpr WORD TYPEFLAG_FDUAL = 0x40; // members can also be called through the description
inline constexpr DISPID MEMBERID_NIL = -1;   // the type itself, not one of its members

struct TYPEATTR
{
    GUID guid;
    WORD wTypeFlags = 0;
};

struct TLIBATTR
{
    GUID guid;
    LCID lcid = 0;
    WORD wMajorVerNum = 1;
    WORD wMinorVerNum = 0;
};

class ITypeLib;

class ITypeInfo : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x00020401);
    virtual HRESULT GetTypeAttr(TYPEATTR* attributes) = 0;
    virtual HRESULT GetNames(DISPID member, BSTR* names, UINT room, UINT* count) = 0; // the member, then its arguments
    virtual HRESULT GetIDsOfNames(WCHAR** names, UINT count, DISPID* ids) = 0;
    // Each of the texts may be null, if the caller does not want it.
    virtual HRESULT GetDocumentation(DISPID member, BSTR* name, BSTR* help, DWORD* context, BSTR* helpFile) = 0;
    virtual HRESULT GetContainingTypeLib(ITypeLib** library, UINT* index) = 0;
    virtual HRESULT GetRecordInfo(IRecordInfo** record) = 0;
    virtual HRESULT Invoke(IDispatch* object, DISPID member, WORD flags, DISPPARAMS* parameters, VARIANT* result,
                           EXCEPINFO* exception, UINT* argumentError) = 0;

protected:
    ~ITypeInfo() = default;
};

class ITypeLib : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x00020402);
    virtual HRESULT GetLibAttr(TLIBATTR* attributes) = 0;
    virtual UINT GetTypeInfoCount() = 0;
    virtual HRESULT GetTypeInfo(UINT index, ITypeInfo** info) = 0;
    virtual HRESULT GetTypeInfoOfGuid(const GUID& type, ITypeInfo** info) = 0;
    // The texts of a type, or with -1 of the library. Each of them may be null.
    virtual HRESULT GetDocumentation(int index, BSTR* name, BSTR* help, DWORD* context, BSTR* helpFile) = 0;

protected:
    ~ITypeLib() = default;
};

// LoadTypeLibEx takes the types from the code of a component, LoadRegTypeLib from the component that is registered
// under the id.
HRESULT LoadTypeLibEx(const WCHAR* path, ITypeLib** library);
std::u16string TypeLibraryKey(const GUID& id, WORD major, WORD minor); // the key in the registry
HRESULT LoadRegTypeLib(const GUID& id, WORD major, WORD minor, LCID locale, ITypeLib** library);

// --- For writing a component ----------------------------------------------------------------------------------------

struct TypeTexts
{
    std::u16string name = {};
    std::u16string help = {}; // a line for the user
    std::u16string helpFile = {};
};
struct MemberDescription
{
    DISPID id;
    std::u16string name;
    std::u16string help = {};
    std::vector<std::u16string> arguments = {};
};
struct TypeDescription
{
    GUID id;
    WORD flags = 0;
    std::vector<MemberDescription> members = {};
    ComPtr<IRecordInfo> record = {};
    TypeTexts texts = {};
};
ComPtr<ITypeLib> MakeTypeLibrary(const TLIBATTR& attributes, std::vector<TypeDescription> types, TypeTexts texts = {});

} // namespace platform
