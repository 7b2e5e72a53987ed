// What a component says about its members and records: a library of types. It comes with the component's code and is
// registered under its own id.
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
    // Each text may be left out.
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
    // Of a type, or with -1 of the library. Each text may be left out.
    virtual HRESULT GetDocumentation(int index, BSTR* name, BSTR* help, DWORD* context, BSTR* helpFile) = 0;

protected:
    ~ITypeLib() = default;
};

// From the code of a component, and from the one that is registered under the id.
HRESULT LoadTypeLibEx(const WCHAR* path, ITypeLib** library);
std::u16string TypeLibraryKey(const GUID& id, WORD major, WORD minor); // in the registry
HRESULT LoadRegTypeLib(const GUID& id, WORD major, WORD minor, LCID locale, ITypeLib** library);

// --- For who writes a component -------------------------------------------------------------------------------------

struct TypeTexts
{
    std::u16string name = {};
    std::u16string help = {}; // a line for people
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
