// Converts values of the server into values for an object. The declared type decides, or else the kind of the value.
#include "embedding/automation_calls.h"
#include "embedding/com_element.h"
#include "embedding/object_values.h"

#include "base/process/client_settings.h"

#include "platform/com/classes.h"
#include "platform/com/safe_array.h"

#include <cmath>
#include <cstring>

namespace client {

namespace {

using Kind = C_AXValueBin;

bool BuildPlain(const C_AXValueBin& value, VARTYPE declared, VARIANT& target, bool keepsType = false);
bool BuildReference(const C_AXValueBin& value, VARTYPE declared, VARIANT& target);

// --- Numbers and texts ----------------------------------------------------------------------------------------------

bool BuildNumber(const C_AXValueBin& value, VARTYPE type, VARIANT& target)
{
    if (value.GetKind() != Kind::AXVK_Number)
        return false;
    Variant number(std::get<double>(value.value));
    if (type == VT_INT)
        number.dblVal = std::trunc(number.dblVal);
    if (FAILED(VariantChangeType(&number, &number, 0, type)))
        return false;
    number.MoveTo(&target);
    return true;
}

// Copies the text into plain memory, for the old text types.
template <class Char> bool BuildCharacters(std::basic_string_view<Char> text, VARTYPE type, VARIANT& target)
{
    auto* copy = static_cast<Char*>(CoTaskMemAlloc((text.size() + 1) * sizeof(Char)));
    if (!copy)
        return false;
    text.copy(copy, text.size());
    copy[text.size()] = 0;
    target.byref = copy;
    target.vt = type;
    return true;
}

SAFEARRAY* MakeByteArray(const C_StringA& bytes)
{
    const auto size = static_cast<ULONG>(bytes.GetByteLength());
    SAFEARRAY* array = SafeArrayCreateVector(VT_UI1, 0, size);
    if (array && size)
        std::memcpy(array->pvData, bytes.GetDataBytes(), size);
    return array;
}

// --- Objects --------------------------------------------------------------------------------------------------------

int32_t ObjectIdOf(const C_AXValueBin& value)
{
    if (const auto* font = std::get_if<C_AXValueBin::S_Font>(&value.value))
        return font->id;
    return std::get<C_AXValueBin::S_Object>(value.value).id;
}

const C_Fe_ActiveXElement* FindElement(const C_AXValueBin& value)
{
    return value.GetOwner() ? value.GetOwner()->FindObject(ObjectIdOf(value)) : nullptr;
}

void SetDispatch(ComPtr<IDispatch> object, VARIANT& target)
{
    target.vt = VT_DISPATCH;
    target.pdispVal = object.Detach();
}

// Builds the declared type; for any other type, the object's own kind decides.
bool BuildObject(const C_AXValueBin& value, VARTYPE type, VARIANT& target)
{
    const bool isFont = value.GetKind() == Kind::AXVK_Font;
    if (!isFont && value.GetKind() != Kind::AXVK_Object)
        return false;
    if (ObjectIdOf(value) < 1) {
        if (isFont)
            SetDispatch(CreateFontFromDescription(std::get<C_AXValueBin::S_Font>(value.value).description), target);
        if (type == VT_DISPATCH || type == VT_UNKNOWN)
            target.vt = type;
        return true;
    }
    const C_Fe_ActiveXElement* element = FindElement(value);
    if (!element)
        return false;
    void* record = nullptr;
    const ComPtr<IRecordInfo> recordType = element->GetRecord(&record);
    if (const auto dispatch = element->GetDispatch()) {
        SetDispatch(dispatch, target);
        if (type == VT_UNKNOWN)
            target.vt = VT_UNKNOWN;
    } else if (type == VT_DISPATCH) {
        target.vt = VT_DISPATCH; // stays null, since the object has no members
    } else if (recordType && type != VT_UNKNOWN && !isFont) {
        VARIANT held;
        held.vt = VT_RECORD;
        held.pvRecord = record;
        held.pRecInfo = recordType.Get();
        return SUCCEEDED(VariantCopy(&target, &held));
    } else {
        target.vt = VT_UNKNOWN;
        target.punkVal = element->GetUnknown().Detach();
    }
    return true;
}

bool BuildRecord(const C_AXValueBin& value, VARIANT& target)
{
    if (value.GetKind() != Kind::AXVK_Object)
        return false;
    target.vt = VT_RECORD;
    if (ObjectIdOf(value) < 1)
        return true;
    const C_Fe_ActiveXElement* element = FindElement(value);
    void* record = nullptr;
    return element && element->GetRecord(&record) && BuildObject(value, VT_RECORD, target) && target.vt == VT_RECORD;
}

// Refers to the element's own record, which the object may change, or to a new record of the type that the server
// names.
bool BuildRecordReference(const C_AXValueBin& value, VARIANT& target)
{
    if (value.GetKind() != Kind::AXVK_Object)
        return false;
    const auto& object = std::get<C_AXValueBin::S_Object>(value.value);
    ComPtr<IRecordInfo> type;
    void* record = nullptr;
    if (object.id >= 1) {
        const C_Fe_ActiveXElement* element = FindElement(value);
        if (element)
            type = element->GetRecord(&record);
    } else if (object.recordType && !object.recordType->library.IsNull() && !object.recordType->type.IsNull() &&
               object.recordType->majorVersion != 0) {
        const S_AXRecordType& wanted = *object.recordType;
        GetRecordInfoFromGuids(wanted.library.guid, static_cast<ULONG>(wanted.majorVersion),
                               static_cast<ULONG>(wanted.minorVersion), static_cast<LCID>(wanted.localeId),
                               wanted.type.guid, type.Receive());
        record = type ? type->RecordCreate() : nullptr;
    }
    if (!type || !record)
        return false;
    target.vt = VT_RECORD | VT_BYREF;
    target.pvRecord = record;
    target.pRecInfo = type.Detach();
    return true;
}

// --- By the kind of the value ---------------------------------------------------------------------------------------

bool BuildByKind(const C_AXValueBin& value, VARIANT& target, bool keepsType)
{
    switch (value.GetKind()) {
    case Kind::AXVK_Number: {
        const double number = std::get<double>(value.value);
        const bool isWhole = std::trunc(number) == number && number >= INT32_MIN && number <= INT32_MAX;
        return BuildNumber(value, isWhole ? VT_I4 : VT_R8, target);
    }
    case Kind::AXVK_Text: return BuildPlain(value, VT_BSTR, target);
    case Kind::AXVK_Date: return BuildPlain(value, VT_DATE, target);
    case Kind::AXVK_Currency: return BuildPlain(value, VT_CY, target);
    case Kind::AXVK_Object:
    case Kind::AXVK_Font: return BuildObject(value, VT_NULL, target);
    case Kind::AXVK_Bytes:
        target.parray = MakeByteArray(std::get<C_StringA>(value.value));
        target.vt = VT_ARRAY | VT_UI1;
        return target.parray != nullptr;
    default:
        if (!keepsType)
            Variant(u"").MoveTo(&target);
        return true;
    }
}

// Moves the value into newly allocated memory and turns it into a reference to that.
bool MakeReference(VARIANT& target)
{
    constexpr size_t kLargest = sizeof(VARIANT) - offsetof(VARIANT, llVal);
    void* cell = CoTaskMemAlloc(kLargest);
    if (!cell)
        return false;
    std::memcpy(cell, &target.llVal, kLargest);
    target.vt |= VT_BYREF;
    target.byref = cell;
    return true;
}

bool BuildInner(VARIANT& target, const VARIANT& inner, VARTYPE type)
{
    void* place = CoTaskMemAlloc(sizeof(VARIANT));
    if (!place)
        return false;
    target.pvarVal = new (place) VARIANT(inner);
    target.vt = type;
    return true;
}

// --- Arrays ---------------------------------------------------------------------------------------------------------

using Elements = C_AXValueBin::Elements;

bool BuildElement(const C_AXValueBin& element, VARTYPE type, Variant& built)
{
    switch (type) {
    case VT_VARIANT: return element.ToVariant(&built);
    case VT_RECORD: return BuildRecord(element, built) && built.pRecInfo;
    default: return BuildPlain(element, type, built);
    }
}

// Arrays take texts and objects themselves, and the address of all other values.
const void* ContentOf(const VARIANT& element, VARTYPE type)
{
    switch (type) {
    case VT_VARIANT: return &element;
    case VT_RECORD: return element.pvRecord;
    case VT_BSTR:
    case VT_DISPATCH:
    case VT_UNKNOWN: return element.byref;
    default: return &element.llVal;
    }
}

SAFEARRAY* MakeArray(const Elements& elements, VARTYPE type, int32_t lowerBound)
{
    const SAFEARRAYBOUND bound{static_cast<ULONG>(elements.size()), lowerBound};
    std::vector<Variant> built(elements.size());
    IRecordInfo* record = nullptr;
    for (size_t i = 0; i < elements.size(); ++i) {
        const C_AXValueBin& element = *elements[i];
        const bool isObject = type == VT_DISPATCH || type == VT_UNKNOWN || type == VT_RECORD;
        if (isObject && element.GetKind() != Kind::AXVK_Object)
            return nullptr;
        if (!BuildElement(element, type, built[i]))
            return nullptr;
        if (type == VT_RECORD && !record)
            record = built[i].pRecInfo;
    }
    SAFEARRAY* array = SafeArrayCreateEx(type, 1, &bound, record);
    for (size_t i = 0; array && i < elements.size(); ++i) {
        const LONG index = lowerBound + static_cast<LONG>(i);
        const VARIANT& element = built[i];
        if ((type == VT_RECORD && element.pRecInfo != record) ||
            FAILED(SafeArrayPutElement(array, &index, ContentOf(element, type)))) {
            SafeArrayDestroy(array);
            return nullptr;
        }
    }
    return array;
}

// False when there is a record or an object without members: it would leave an empty place in an array of objects.
bool HaveMembers(const Elements& elements)
{
    return std::ranges::all_of(elements, [](const auto& element) {
        const bool isObject = element->GetKind() == Kind::AXVK_Object && ObjectIdOf(*element) >= 1;
        const C_Fe_ActiveXElement* held = isObject ? FindElement(*element) : nullptr;
        return !held || held->GetDispatch();
    });
}

// Null when no array type fits the elements. `type` becomes the type of the array.
SAFEARRAY* MakeFittingArray(const Elements& elements, VARTYPE& type, int32_t lowerBound)
{
    constexpr VARTYPE kTypes[] = {VT_I2,  VT_I4, VT_R4,   VT_R8,   VT_ERROR,    VT_BOOL,    VT_I1,
                                  VT_UI1, VT_CY, VT_DATE, VT_BSTR, VT_DISPATCH, VT_UNKNOWN, VT_RECORD};
    if (std::ranges::find(kTypes, type) != std::end(kTypes))
        return MakeArray(elements, type, lowerBound);
    if (elements.empty())
        return nullptr;
    for (const VARTYPE fitting : {VT_DISPATCH, VT_RECORD, VT_R8, VT_DATE, VT_BSTR, VT_VARIANT}) {
        if (fitting == VT_DISPATCH && !HaveMembers(elements))
            continue;
        if (SAFEARRAY* array = MakeArray(elements, fitting, lowerBound)) {
            type = fitting;
            return array;
        }
    }
    return nullptr;
}

bool BuildArray(const C_AXValueBin& value, VARTYPE declared, int32_t lowerBound, VARIANT& target)
{
    const auto* elements = std::get_if<Elements>(&value.value);
    if (!elements || int64_t{lowerBound} + static_cast<int64_t>(elements->size()) > INT32_MAX)
        return false;
    VARTYPE type = declared & VT_TYPEMASK;
    SAFEARRAY* array = MakeFittingArray(*elements, type, lowerBound);
    if (!array && !elements->empty())
        return false;
    VARIANT made;
    made.vt = VT_ARRAY | type;
    made.parray = array;
    if ((declared & VT_TYPEMASK) == VT_VARIANT) {
        if (BuildInner(target, made, VT_VARIANT | VT_BYREF))
            return true;
        VariantClear(&made);
        return false;
    }
    if (!array)
        made.vt = declared & ~VT_BYREF;
    target = made;
    return !(declared & VT_BYREF) || MakeReference(target);
}

// --- By the declared type -------------------------------------------------------------------------------------------

bool BuildVariant(const C_AXValueBin& value, VARTYPE declared, VARIANT& target)
{
    if (value.GetKind() == Kind::AXVK_Array)
        return BuildArray(value, VT_VARIANT, 0, target);
    VARIANT inner;
    inner.vt = VT_NULL;
    const bool isReference = declared & VT_BYREF;
    if (g_ClientSettings.hostsWithVariants != 0)
        return BuildByKind(value, inner, isReference) && BuildInner(target, inner, declared);
    target.vt = VT_NULL;
    return isReference ? BuildReference(value, VT_NULL, target) : BuildByKind(value, target, false);
}

bool BuildPlain(const C_AXValueBin& value, VARTYPE declared, VARIANT& target, bool keepsType)
{
    switch (declared) {
    case VT_I2:
    case VT_I4:
    case VT_ERROR:
    case VT_HRESULT:
    case VT_INT:
    case VT_R4:
    case VT_R8:
    case VT_BOOL:
    case VT_DECIMAL:
    case VT_I1:
    case VT_UI1:
    case VT_UI2:
    case VT_UI4:
    case VT_UINT: return BuildNumber(value, declared, target);
    case VT_CY:
        if (value.GetKind() != Kind::AXVK_Currency)
            return false;
        target.vt = VT_CY;
        target.cyVal.int64 = std::get<int64_t>(value.value);
        return true;
    case VT_DATE:
        if (value.GetKind() != Kind::AXVK_Date)
            return false;
        target.vt = VT_DATE;
        target.date = std::get<double>(value.value);
        return true;
    case VT_BSTR:
    case VT_LPSTR:
    case VT_LPWSTR: {
        C_StringU text;
        if (!value.GetText(text))
            return false;
        if (declared == VT_LPSTR)
            return BuildCharacters(text.ToStringA().GetView(), VT_LPSTR, target);
        if (declared == VT_LPWSTR)
            return BuildCharacters(text.GetView(), VT_LPWSTR, target);
        Variant(text.GetView()).MoveTo(&target);
        return true;
    }
    case VT_DISPATCH:
    case VT_UNKNOWN: return BuildObject(value, declared, target);
    case VT_RECORD: return BuildRecord(value, target);
    case VT_VARIANT: return BuildVariant(value, VT_VARIANT, target);
    default: return BuildByKind(value, target, keepsType);
    }
}

bool BuildReference(const C_AXValueBin& value, VARTYPE declared, VARIANT& target)
{
    switch (declared) {
    case VT_INT:
    case VT_USERDEFINED: return BuildNumber(value, VT_I4, target) && MakeReference(target);
    case VT_UINT: return BuildNumber(value, VT_UI4, target) && MakeReference(target);
    case VT_RECORD: return BuildRecordReference(value, target);
    case VT_VARIANT: return BuildVariant(value, VT_VARIANT | VT_BYREF, target);
    case VT_NULL:
        switch (value.GetKind()) {
        case Kind::AXVK_Number:
        case Kind::AXVK_Text:
        case Kind::AXVK_Date:
        case Kind::AXVK_Currency:
        case Kind::AXVK_Font:
        case Kind::AXVK_Bytes: return BuildByKind(value, target, false) && MakeReference(target);
        case Kind::AXVK_Object:
            if (ObjectIdOf(value) < 1)
                target.vt = VT_DISPATCH;
            else if (!BuildByKind(value, target, false))
                return false;
            else if (target.vt == VT_RECORD) {
                VariantClear(&target);
                return BuildRecordReference(value, target);
            }
            return MakeReference(target);
        default: {
            VARIANT inner;
            inner.vt = VT_NULL;
            return BuildInner(target, inner, VT_VARIANT | VT_BYREF);
        }
        }
    case VT_EMPTY:
    case VT_LPSTR:
    case VT_LPWSTR: return false;
    default:
        // For these types the conversion by value would only be a guess.
        if (declared > VT_HRESULT || declared == VT_VOID || declared == VT_I8 || declared == VT_UI8 || declared == 15)
            return false;
        return BuildPlain(value, declared, target) && MakeReference(target);
    }
}

bool BuildBytes(const C_AXValueBin& value, VARTYPE declared, VARIANT& target)
{
    C_StringA bytes;
    target.vt = VT_ARRAY | VT_UI1;
    target.parray = value.GetBytes(bytes) ? MakeByteArray(bytes) : nullptr;
    return !(declared & VT_BYREF) || MakeReference(target);
}

} // namespace

bool C_AXValueBin::ToVariant(VARIANT* target) const
{
    VariantInit(target);
    const VARTYPE base = type & VT_TYPEMASK;
    bool isBuilt = false;
    // The server may also send bytes as numbers: a single one, or an array of them.
    const bool areNumbers = type & VT_ARRAY ? mKind == AXVK_Array : mKind == AXVK_Number;
    if (IsByteArrayType(type, GetProtocolVersion()) && !areNumbers) {
        isBuilt = BuildBytes(*this, type, *target);
    } else if (IsArrayVarType(type)) {
        isBuilt = BuildArray(*this, type, lowerBound, *target);
    } else {
        target->vt = base;
        isBuilt = type & VT_BYREF ? BuildReference(*this, base, *target) : BuildPlain(*this, base, *target);
    }
    if (!isBuilt) {
        FreeByRefVariantData(target, GetOwner());
        VariantInit(target);
    }
    return isBuilt;
}

// --- After the call -------------------------------------------------------------------------------------------------

namespace {

void FreeCell(VARIANT& value)
{
    VARIANT content;
    std::memcpy(&content.llVal, value.byref, sizeof(VARIANT) - offsetof(VARIANT, llVal));
    content.vt = value.vt & ~VT_BYREF;
    VariantClear(&content);
}

} // namespace

void FreeByRefVariantData(VARIANT* value, const C_ActivexController* owner)
{
    const VARTYPE base = value->vt & VT_TYPEMASK;
    const bool isReference = value->vt & VT_BYREF;
    if (base == VT_RECORD && isReference && !(value->vt & VT_ARRAY)) {
        void* held = nullptr;
        const auto holds = [&](const C_Fe_ActiveXElement* element) {
            return element->GetRecord(&held) && held == value->pvRecord;
        };
        IRecordInfo* const type = value->pRecInfo;
        if (type && value->pvRecord && (!owner || std::ranges::none_of(owner->GetObjects(), holds)))
            GuardedCall([&] { return type->RecordDestroy(value->pvRecord); });
        if (type)
            type->Release();
    } else if (base == VT_VARIANT && !(value->vt & VT_ARRAY)) {
        if (value->pvarVal)
            FreeByRefVariantData(value->pvarVal, owner);
        CoTaskMemFree(value->pvarVal);
    } else if (isReference) {
        if (value->byref)
            GuardedCall([&] {
                FreeCell(*value);
                return S_OK;
            });
        CoTaskMemFree(value->byref);
    } else if (base == VT_PTR || base == VT_LPSTR || base == VT_LPWSTR) {
        CoTaskMemFree(value->byref);
    } else {
        GuardedCall([&] { return VariantClear(value); });
    }
    VariantInit(value);
}

} // namespace client
