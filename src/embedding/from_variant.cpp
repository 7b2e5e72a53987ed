// Converts values of objects into values for the server.
#include "embedding/automation_calls.h"
#include "embedding/value_bin.h"

#include "platform/com/safe_array.h"

namespace client {

namespace {

// Copies the referenced value without taking ownership of it.
bool Dereference(const VARIANT& source, VARIANT& target)
{
    if (!source.byref)
        return false;
    target.vt = source.vt & ~VT_BYREF;
    switch (target.vt) {
    case VT_I1:
    case VT_UI1: target.bVal = *source.pbVal; return true;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL: target.iVal = *source.piVal; return true;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_ERROR:
    case VT_HRESULT:
    case VT_R4: target.lVal = *source.plVal; return true;
    case VT_R8:
    case VT_DATE:
    case VT_CY: target.llVal = *source.pllVal; return true;
    case VT_DECIMAL: target.decVal = *source.pdecVal; return true;
    case VT_BSTR: target.bstrVal = *source.pbstrVal; return true;
    case VT_VARIANT: target.pvarVal = source.pvarVal; return true;
    default: target = VARIANT(); return true; // this type has no value that could be sent
    }
}

// Reads one number of an array; its size depends on the type.
double NumberAt(const SAFEARRAY& array, LONG index)
{
    VARIANT element;
    element.vt = array.type;
    Variant number;
    if (FAILED(SafeArrayGetElement(&array, &index, &element.llVal)) ||
        FAILED(VariantChangeType(&number, &element, 0, VT_R8)))
        return 0;
    return number.dblVal;
}

} // namespace

bool C_AXValueBin::FromVariant(const VARIANT& source)
{
    type = source.vt;
    if ((source.vt & VT_TYPEMASK) == VT_SAFEARRAY || source.vt & VT_VECTOR)
        type |= VT_ARRAY;
    else if ((source.vt & VT_TYPEMASK) == VT_PTR)
        type |= VT_BYREF;
    reserved = lowerBound = 0;
    argumentFlags = kFlagsNotSet;
    if (IsArrayVarType(source.vt))
        return FromArray(source);
    VARIANT referred;
    if (!(source.vt & VT_BYREF))
        return FromPlainVariant(source);
    return Dereference(source, referred) && FromPlainVariant(referred);
}

bool C_AXValueBin::FromPlainVariant(const VARIANT& source)
{
    switch (source.vt) {
    case VT_R8: SetNumber(source.dblVal); return true;
    case VT_I2:
    case VT_I4:
    case VT_R4:
    case VT_ERROR:
    case VT_BOOL:
    case VT_DECIMAL:
    case VT_I1:
    case VT_UI1:
    case VT_UI2:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_HRESULT: {
        Variant number;
        if (FAILED(VariantChangeType(&number, &source, 0, VT_R8)))
            return false;
        SetNumber(number.dblVal);
        return true;
    }
    case VT_CY: SetCurrency(source.cyVal.int64); return true;
    case VT_DATE: SetDate(source.date); return true;
    case VT_BSTR: SetText(FromBstr(source.bstrVal)); return true;
    case VT_LPSTR: SetText(C_StringA(static_cast<const char*>(source.byref)).ToStringU()); return true;
    case VT_LPWSTR: SetText(C_StringU(static_cast<const WCHAR*>(source.byref))); return true;
    case VT_VARIANT: {
        const VARIANT* inner = source.pvarVal;
        if (!inner || (inner->vt & VT_TYPEMASK) == VT_VARIANT) // a reference must not refer to another one
            return false;
        if (IsArrayVarType(inner->vt))
            return FromArray(*inner);
        VARIANT referred;
        if (!(inner->vt & VT_BYREF))
            return FromPlainVariant(*inner);
        return Dereference(*inner, referred) && FromPlainVariant(referred);
    }
    case VT_DISPATCH:
    case VT_UNKNOWN:
    case VT_RECORD: return false; // object_values.h converts these, as they need an owner
    default: SetEmpty(); return false;
    }
}

bool C_AXValueBin::FromArray(const VARIANT& source)
{
    SetEmpty();
    SAFEARRAY* array = nullptr;
    if (source.vt & VT_ARRAY && source.vt & VT_BYREF)
        array = source.pparray ? *source.pparray : nullptr;
    else if (source.vt & VT_ARRAY)
        array = source.parray;
    const VARTYPE base = source.vt & VT_TYPEMASK;
    if (SafeArrayGetDim(array) != 1 || array->type != base)
        return false;
    const SAFEARRAYBOUND bound = array->bounds[0];
    if (IsByteArrayType(source.vt, GetProtocolVersion())) {
        void* bytes = nullptr;
        if (FAILED(SafeArrayAccessData(array, &bytes)))
            return false;
        SetBytes(C_StringA::FromBytes(bytes, static_cast<int32_t>(bound.cElements)));
        SafeArrayUnaccessData(array);
        return true;
    }

    SetArray();
    for (ULONG n = 0; n < bound.cElements; ++n) {
        if (!AddElementOf(*array, bound.lLbound + static_cast<LONG>(n)))
            return false;
    }
    return true;
}

bool C_AXValueBin::AddElementOf(SAFEARRAY& array, LONG i)
{
    switch (array.type) {
    case VT_I2:
    case VT_I4:
    case VT_R4:
    case VT_R8:
    case VT_ERROR:
    case VT_BOOL:
    case VT_I1:
    case VT_UI1: AddElement().SetNumber(NumberAt(array, i)); break;
    case VT_CY: {
        CY amount;
        if (FAILED(SafeArrayGetElement(&array, &i, &amount)))
            return false;
        AddElement().SetCurrency(amount.int64);
        break;
    }
    case VT_DATE: {
        DATE date = 0;
        SafeArrayGetElement(&array, &i, &date);
        AddElement().SetDate(date);
        break;
    }
    case VT_BSTR: {
        Variant text;
        text.vt = VT_BSTR;
        if (!(array.fFeatures & FADF_BSTR) || FAILED(SafeArrayGetElement(&array, &i, &text.bstrVal)))
            return false;
        AddElement().SetText(FromBstr(text.bstrVal));
        break;
    }
    default: SetEmpty(); return false;
    }
    return true;
}

} // namespace client
