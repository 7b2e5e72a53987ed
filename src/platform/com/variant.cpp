// Owning, copying and freeing values.
#include "platform/com/variant.h"

#include "platform/com/dispatch.h"
#include "platform/com/records.h"
#include "platform/com/safe_array.h"

namespace platform {

namespace {

// Guards VariantClear and VariantCopy against types they cannot handle. Every reference passes,
// because the value does not own what it refers to. The number 15 is a gap in the list of types.
bool IsKnown(VARTYPE type)
{
    const VARTYPE base = type & VT_TYPEMASK;
    const bool plain = (base <= VT_UINT && base != 15) || base == VT_HRESULT || base == VT_RECORD;
    return type & VT_BYREF || (!(type & VT_VECTOR) && plain);
}

// False for a record without a type, which can be neither copied nor freed.
bool IsRecord(const VARIANT& value)
{
    return value.vt == VT_RECORD && value.pRecInfo;
}

} // namespace

HRESULT VariantClear(VARIANT* value)
{
    if (!value)
        return E_INVALIDARG;
    if (!IsKnown(value->vt))
        return DISP_E_BADVARTYPE;
    // The value is emptied before anything is released, because that may run code that looks at it.
    const VARIANT former = *value;
    *value = VARIANT();
    if (former.vt & VT_BYREF)
        return S_OK;
    // The vt of an array also holds the type of its elements, as in VT_ARRAY | VT_BSTR. So the
    // flag is tested here, while the later tests compare the whole vt.
    if (former.vt & VT_ARRAY)
        SafeArrayDestroy(former.parray);
    else if (IsRecord(former)) {
        // The record is freed through its type, so the type must be released after it.
        former.pRecInfo->RecordDestroy(former.pvRecord);
        former.pRecInfo->Release();
    } else if (former.vt == VT_BSTR)
        SysFreeString(former.bstrVal);
    else if (former.vt == VT_UNKNOWN && former.punkVal)
        former.punkVal->Release();
    else if (former.vt == VT_DISPATCH && former.pdispVal)
        former.pdispVal->Release();
    return S_OK;
}

HRESULT VariantCopy(VARIANT* target, const VARIANT* source)
{
    if (!target || !source)
        return E_INVALIDARG;
    if (target == source)
        return S_OK;
    if (!IsKnown(source->vt))
        return DISP_E_BADVARTYPE;
    // This takes over the bits, which is enough for numbers and references. The branches below
    // replace or share each pointer that the copy must own. The target is cleared only after they
    // have succeeded, so a failure leaves it as it was.
    VARIANT copy = *source;
    if (copy.vt & VT_ARRAY && !(copy.vt & VT_BYREF)) {
        if (const HRESULT result = SafeArrayCopy(source->parray, &copy.parray); FAILED(result))
            return result;
    } else if (IsRecord(copy)) {
        if (const HRESULT result = copy.pRecInfo->RecordCreateCopy(source->pvRecord, &copy.pvRecord); FAILED(result))
            return result;
        copy.pRecInfo->AddRef();
    } else if (copy.vt == VT_BSTR && copy.bstrVal) {
        // Copying by the stored length in bytes keeps zeros inside the text, where a search for
        // the end would stop.
        copy.bstrVal =
            SysAllocStringByteLen(reinterpret_cast<const char*>(copy.bstrVal), SysStringByteLen(copy.bstrVal));
        if (!copy.bstrVal)
            return E_OUTOFMEMORY;
    } else if (copy.vt == VT_UNKNOWN && copy.punkVal) {
        copy.punkVal->AddRef();
    } else if (copy.vt == VT_DISPATCH && copy.pdispVal) {
        copy.pdispVal->AddRef();
    }
    VariantClear(target);
    *target = copy;
    return S_OK;
}

HRESULT VariantCopyInd(VARIANT* target, const VARIANT* source)
{
    if (!target || !source)
        return E_INVALIDARG;
    if (!(source->vt & VT_BYREF))
        return VariantCopy(target, source);
    if (!source->byref)
        return E_INVALIDARG;
    // A plain VARIANT, not a Variant, because it only borrows what the reference points to and
    // must not free it. VariantCopy then makes a copy that the target owns.
    VARIANT referred;
    referred.vt = source->vt & ~VT_BYREF;
    if (referred.vt & VT_ARRAY) {
        referred.parray = *source->pparray;
        return VariantCopy(target, &referred);
    }
    switch (referred.vt) {
    // The value referred to may be a plain one or itself a typed reference such as VT_I4 |
    // VT_BYREF, which the second call resolves.
    case VT_VARIANT:
        // References do not point to references.
        return source->pvarVal->vt == (VT_VARIANT | VT_BYREF) ? E_INVALIDARG : VariantCopyInd(target, source->pvarVal);
    // Types of the same size share a case, since only their bits are moved and vt still tells them
    // apart.
    case VT_I1:
    case VT_UI1: referred.bVal = *source->pbVal; break;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL: referred.iVal = *source->piVal; break;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_ERROR:
    case VT_HRESULT: referred.lVal = *source->plVal; break;
    case VT_R4: referred.fltVal = *source->pfltVal; break;
    case VT_DECIMAL: referred.decVal = *source->pdecVal; break;
    case VT_BSTR: referred.bstrVal = *source->pbstrVal; break;
    case VT_UNKNOWN: referred.punkVal = *source->ppunkVal; break;
    case VT_DISPATCH: referred.pdispVal = *source->ppdispVal; break;
    case VT_R8:
    case VT_DATE: referred.dblVal = *source->pdblVal; break;
    case VT_I8:
    case VT_UI8:
    case VT_CY: referred.llVal = *source->pllVal; break;
    case VT_RECORD: // a record is always referred to
        referred.pvRecord = source->pvRecord;
        referred.pRecInfo = source->pRecInfo;
        break;
    default: return DISP_E_BADVARTYPE;
    }
    return VariantCopy(target, &referred);
}

std::u16string Variant::Text() const
{
    // The conversion goes into a separate value, so this one keeps its type. VT_NULL, for example,
    // cannot be converted and gives an empty text.
    Variant text;
    if (FAILED(VariantChangeType(&text, this, 0, VT_BSTR)))
        return {};
    return std::u16string(BstrView(text.bstrVal));
}

} // namespace platform
