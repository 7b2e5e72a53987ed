// Calls into hosted objects. Whatever an object does, the client goes on: exceptions end here, and a watchdog looks at
// every call.
#pragma once

#include "base/records/containers.h"
#include "base/text/string_list.h"
#include "diagnostics/watchdog.h"

#include "platform/com/records.h"
#include "platform/com/type_info.h"

namespace client {

// While one stands, the watchdog counts. Calls may stand in each other, on every thread.
class C_AXCallGuard
{
public:
    explicit C_AXCallGuard(const C_StringU& name) { StartAXWatchdog(name); }
    ~C_AXCallGuard() { g_AXWatchdog.End(); }
    C_AXCallGuard(const C_AXCallGuard&) = delete;
    C_AXCallGuard& operator=(const C_AXCallGuard&) = delete;
};

// What the object answers; DISP_E_EXCEPTION when it throws.
template <class Call> HRESULT GuardedCall(Call call)
{
    try {
        return call();
    } catch (...) {
        return DISP_E_EXCEPTION;
    }
}

// The details of a failed call; frees its texts.
struct S_CallException : EXCEPINFO
{
    S_CallException() = default;
    S_CallException(const S_CallException&) = delete;
    S_CallException& operator=(const S_CallException&) = delete;
    ~S_CallException();
};

// Arguments stand in the order in which they are written. Those by reference show what the object wrote. The index of a
// bad argument counts from the last one, as objects count.
HRESULT DispatchInvoke(DISPID member, IDispatch* object, VARIANT* result, std::vector<VARIANT>& arguments, WORD flags,
                       ITypeInfo* typeInfo = nullptr, EXCEPINFO* exception = nullptr, UINT* argumentError = nullptr);
HRESULT DispatchPropertyGet(DISPID member, IDispatch* object, VARIANT* result);
HRESULT DispatchPropertyPut(DISPID member, IDispatch* object, const VARIANT& value);

// In the order of the names; all of them must be known.
bool DispatchGetIDsOfNames(const C_StringListA& names, IDispatch* object, C_IntList& members);
DISPID FindDispatchMember(const C_StringA& name, IDispatch* object); // -1 when there is none
C_StringU GetMemberName(IDispatch* object, DISPID member);           // as the object's description writes it

HRESULT RecordGetField(IRecordInfo* type, const void* record, const C_StringU& name, VARIANT* value);
HRESULT RecordPutField(IRecordInfo* type, void* record, const C_StringU& name, const VARIANT& value);

// Null, empty and texts; false for everything else.
bool VariantGetTextU(const VARIANT& value, C_StringU& text);

inline C_StringU FromBstr(BSTR text)
{
    return C_StringU(BstrView(text));
}

} // namespace client
