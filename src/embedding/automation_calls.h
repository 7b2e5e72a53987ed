// Calls into hosted objects. A faulty object can't bring the client down: exceptions are caught here, and a watchdog
// limits the time of every call.
#pragma once

#include "base/records/containers.h"
#include "base/text/string_list.h"
#include "diagnostics/watchdog.h"

#include "platform/com/records.h"
#include "platform/com/type_info.h"

namespace client {

// The watchdog counts the time while such a guard exists. Guards can be nested, and used on every thread.
class C_AXCallGuard
{
public:
    explicit C_AXCallGuard(const C_StringU& name) { StartAXWatchdog(name); }
    ~C_AXCallGuard() { g_AXWatchdog.End(); }
    C_AXCallGuard(const C_AXCallGuard&) = delete;
    C_AXCallGuard& operator=(const C_AXCallGuard&) = delete;
};

// Returns the object's result, or DISP_E_EXCEPTION when it throws.
template <class Call> HRESULT GuardedCall(Call call)
{
    try {
        return call();
    } catch (...) {
        return DISP_E_EXCEPTION;
    }
}

// The details of a failed call. The destructor frees its texts.
struct S_CallException : EXCEPINFO
{
    S_CallException() = default;
    S_CallException(const S_CallException&) = delete;
    S_CallException& operator=(const S_CallException&) = delete;
    ~S_CallException();
};

// `arguments` are in the order in which one writes them; those by reference contain the object's changes afterwards.
// `argumentError` counts from the last argument, as the object reports it.
HRESULT DispatchInvoke(DISPID member, IDispatch* object, VARIANT* result, std::vector<VARIANT>& arguments, WORD flags,
                       ITypeInfo* typeInfo = nullptr, EXCEPINFO* exception = nullptr, UINT* argumentError = nullptr);
HRESULT DispatchPropertyGet(DISPID member, IDispatch* object, VARIANT* result);
HRESULT DispatchPropertyPut(DISPID member, IDispatch* object, const VARIANT& value);

// Returns the members in the order of the names. False unless all names are known.
bool DispatchGetIDsOfNames(const C_StringListA& names, IDispatch* object, C_IntList& members);
DISPID FindDispatchMember(const C_StringA& name, IDispatch* object); // -1 when the object has no such member
C_StringU GetMemberName(IDispatch* object, DISPID member);           // in the spelling of the object's type information

HRESULT RecordGetField(IRecordInfo* type, const void* record, const C_StringU& name, VARIANT* value);
HRESULT RecordPutField(IRecordInfo* type, void* record, const C_StringU& name, const VARIANT& value);

// True for null, empty and texts; false for all other types.
bool VariantGetTextU(const VARIANT& value, C_StringU& text);

inline C_StringU FromBstr(BSTR text)
{
    return C_StringU(BstrView(text));
}

} // namespace client
