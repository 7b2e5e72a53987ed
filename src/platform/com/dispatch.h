// Objects whose members are called by number or by name, and a table that answers for such an object.
#pragma once

#include "platform/com/unknown.h"
#include "platform/com/variant.h"

#include <functional>
#include <span>
#include <vector>

namespace platform {

class ITypeInfo;

using DISPID = LONG;
inline constexpr DISPID DISPID_UNKNOWN = -1;
inline constexpr DISPID DISPID_VALUE = 0;
inline constexpr DISPID DISPID_PROPERTYPUT = -3;
inline constexpr DISPID DISPID_ABOUTBOX = -552;

inline constexpr WORD DISPATCH_METHOD = 1;
inline constexpr WORD DISPATCH_PROPERTYGET = 2;
inline constexpr WORD DISPATCH_PROPERTYPUT = 4;
inline constexpr WORD DISPATCH_PROPERTYPUTREF = 8;

struct DISPPARAMS
{
    VARIANTARG* rgvarg = nullptr; // the last argument first
    DISPID* rgdispidNamedArgs = nullptr;
    UINT cArgs = 0;
    UINT cNamedArgs = 0;
};

struct EXCEPINFO
{
    WORD wCode = 0;
    WORD wReserved = 0;
    BSTR bstrSource = nullptr;
    BSTR bstrDescription = nullptr;
    BSTR bstrHelpFile = nullptr;
    DWORD dwHelpContext = 0;
    void* pvReserved = nullptr;
    HRESULT (*pfnDeferredFillIn)(EXCEPINFO*) = nullptr;
    SCODE scode = 0;
};

inline constexpr GUID IID_IDispatch = InterfaceId(0x00020400);

class IDispatch : public IUnknown
{
public:
    static constexpr GUID IID = IID_IDispatch;

    // Many objects describe no members.
    virtual HRESULT GetTypeInfoCount(UINT* /*count*/) { return E_NOTIMPL; }
    virtual HRESULT GetTypeInfo(UINT /*index*/, LCID, ITypeInfo** /*info*/) { return E_NOTIMPL; }
    virtual HRESULT GetIDsOfNames(const GUID&, WCHAR** /*names*/, UINT /*count*/, LCID, DISPID* /*ids*/)
    {
        return E_NOTIMPL;
    }
    virtual HRESULT Invoke(DISPID member, const GUID& iid, LCID locale, WORD flags, DISPPARAMS* parameters,
                           VARIANT* result, EXCEPINFO* exception, UINT* argumentError) = 0;

protected:
    ~IDispatch() = default;
};

// --- For writing an object ------------------------------------------------------------------------------------------

struct DispatchMember
{
    DISPID id;
    const WCHAR* name;
    WORD flags;                     // the ways in which it may be called
    std::vector<VARTYPE> arguments; // converted before the call; VT_VARIANT takes any
    // The arguments come in the order in which a call lists them. The result is empty before the call, and null when
    // the caller does not want it.
    std::function<HRESULT(std::span<VARIANT> arguments, VARIANT* result)> call;
};

// Answers the questions of IDispatch from a table. Names ignore case.
class DispatchTable
{
public:
    void Add(DispatchMember member) { mMembers.push_back(std::move(member)); }
    HRESULT GetIDsOfNames(WCHAR** names, UINT count, DISPID* ids) const;
    HRESULT Invoke(DISPID member, WORD flags, const DISPPARAMS* parameters, VARIANT* result, UINT* argumentError) const;

private:
    std::vector<DispatchMember> mMembers;
};

// --- For calling one ------------------------------------------------------------------------------------------------

// Calls a member. The arguments are not reversed, as they are in DISPPARAMS.
HRESULT InvokeMember(IDispatch* object, DISPID member, WORD flags, std::span<const Variant> arguments, VARIANT* result);

inline Variant::Variant(IDispatch* object)
{
    vt = VT_DISPATCH;
    pdispVal = object;
    if (object)
        object->AddRef();
}

} // namespace platform
