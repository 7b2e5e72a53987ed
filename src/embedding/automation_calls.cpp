/*
 * Wraps COM automation so that callers pass arguments in written order and get back an HRESULT or
 * a plain value. DispatchInvoke serves both methods and properties: it turns the arguments round,
 * runs the call under the watchdog and GuardedCall, and turns them back. The get and put helpers
 * only choose its flags. DispatchGetIDsOfNames finds the ids that those calls need.
 */
#include "embedding/automation_calls.h"

namespace client {

S_CallException::~S_CallException()
{
    for (const BSTR text : {bstrSource, bstrDescription, bstrHelpFile})
        SysFreeString(text);
}

HRESULT DispatchInvoke(DISPID member, IDispatch* object, VARIANT* result, std::vector<VARIANT>& arguments, WORD flags,
                       ITypeInfo* typeInfo, EXCEPINFO* exception, UINT* argumentError)
{
    if (!object)
        return DISP_E_MEMBERNOTFOUND;
    // IDispatch expects the last argument first: f(1, 2, 3) becomes rgvarg {3, 2, 1}. An
    // argumentError of 0 therefore means the 3.
    std::vector<VARIANT> reversed(arguments.rbegin(), arguments.rend());
    DISPPARAMS parameters{.rgvarg = reversed.data(), .cArgs = static_cast<UINT>(reversed.size())};
    DISPID put = DISPID_PROPERTYPUT;
    // COM wants the new value of a put marked as a named argument with this id. It is rgvarg[0],
    // which after the reversal is the last argument written.
    if (flags == DISPATCH_PROPERTYPUT || flags == DISPATCH_PROPERTYPUTREF) {
        parameters.rgdispidNamedArgs = &put;
        parameters.cNamedArgs = 1;
    }
    if (flags != DISPATCH_METHOD && flags != DISPATCH_PROPERTYGET)
        result = nullptr;

    C_StringU name;
    name.Format(u"call (DispID %d)", member);
    const C_AXCallGuard guard(name);
    const HRESULT answer = GuardedCall([&] {
        return typeInfo ? typeInfo->Invoke(object, member, flags, &parameters, result, exception, argumentError)
                        : object->Invoke(member, IID_NULL, 0, flags, &parameters, result, exception, argumentError);
    });
    // The object may postpone filling in the texts until asked, so this runs before the caller
    // reads them.
    if (exception && exception->pfnDeferredFillIn)
        GuardedCall([&] { return exception->pfnDeferredFillIn(exception); });
    // The arguments are copied back even after a failure, because objects may convert them in place.
    arguments.assign(reversed.rbegin(), reversed.rend());
    return answer;
}

HRESULT DispatchPropertyGet(DISPID member, IDispatch* object, VARIANT* result)
{
    std::vector<VARIANT> none;
    return DispatchInvoke(member, object, result, none, DISPATCH_PROPERTYGET);
}

HRESULT DispatchPropertyPut(DISPID member, IDispatch* object, const VARIANT& value)
{
    std::vector<VARIANT> values{value};
    return DispatchInvoke(member, object, nullptr, values, DISPATCH_PROPERTYPUT);
}

bool DispatchGetIDsOfNames(const C_StringListA& names, IDispatch* object, C_IntList& members)
{
    members.RemoveAll();
    if (!object || names.IsEmpty())
        return false;
    constexpr LCID kUserLanguage = 0x400;
    std::vector<std::u16string> texts;
    std::vector<WCHAR*> pointers;
    for (const C_StringA& name : names)
        texts.emplace_back(name.ToStringU().GetView());
    // The pointers are taken in a second loop, because adding to `texts` can move short strings
    // and their characters with them.
    for (std::u16string& text : texts)
        pointers.push_back(text.data());
    // Prefilled so that a call that fails or throws still leaves one entry for each name.
    std::vector<DISPID> ids(texts.size(), DISPID_UNKNOWN);
    const HRESULT result = GuardedCall([&] {
        return object->GetIDsOfNames(IID_NULL, pointers.data(), static_cast<UINT>(pointers.size()), kUserLanguage,
                                     ids.data());
    });
    for (const DISPID id : ids)
        members.AppendInt32(id);
    return SUCCEEDED(result);
}

DISPID FindDispatchMember(const C_StringA& name, IDispatch* object)
{
    C_StringListA names;
    names.Add(name);
    C_IntList members;
    return DispatchGetIDsOfNames(names, object, members) ? members[0] : DISPID_UNKNOWN;
}

C_StringU GetMemberName(IDispatch* object, DISPID member)
{
    C_StringU name;
    GuardedCall([&] {
        UINT count = 0;
        ComPtr<ITypeInfo> info;
        if (!object || FAILED(object->GetTypeInfoCount(&count)) || FAILED(object->GetTypeInfo(0, 0, info.Receive())) ||
            !info)
            return E_FAIL;
        BSTR text = nullptr;
        if (SUCCEEDED(info->GetNames(member, &text, 1, &count)) && count == 1)
            name = FromBstr(text);
        SysFreeString(text);
        return S_OK;
    });
    return name;
}

HRESULT RecordGetField(IRecordInfo* type, const void* record, const C_StringU& name, VARIANT* value)
{
    return GuardedCall([&] { return type->GetField(record, name.GetText(), value); });
}

HRESULT RecordPutField(IRecordInfo* type, void* record, const C_StringU& name, const VARIANT& value)
{
    // PROPERTYPUTREF assigns the object itself, not a value taken from it.
    const ULONG flags = value.vt == VT_DISPATCH ? DISPATCH_PROPERTYPUTREF : DISPATCH_PROPERTYPUT;
    return GuardedCall([&] { return type->PutField(flags, record, name.GetText(), &value); });
}

bool VariantGetTextU(const VARIANT& value, C_StringU& text)
{
    text = C_StringU();
    if (value.vt == VT_EMPTY || value.vt == VT_NULL)
        return true;
    // Masking out VT_BYREF lets a text by reference (0x4008) pass as VT_BSTR (8), while an array
    // of texts (0x2008) is refused. A reference must also point somewhere, since it is followed
    // below.
    if ((value.vt & ~VT_BYREF) != VT_BSTR || (value.vt & VT_BYREF && !value.pbstrVal))
        return false;
    text = FromBstr(value.vt & VT_BYREF ? *value.pbstrVal : value.bstrVal);
    return true;
}

} // namespace client
