#include "embedding/object_values.h"

#include "embedding/automation_calls.h"
#include "embedding/com_element.h"

#include "base/values/font_description.h"

#include "platform/com/font_object.h"
#include "platform/com/safe_array.h"

namespace client {

namespace {

int32_t TakeId(C_ActivexController& owner, const S_ObjectIds& ids)
{
    if (!ids.counter)
        return owner.TakeAutomaticId();
    const int32_t id = *ids.counter;
    *ids.counter = id == INT32_MAX ? 1 : id + 1;
    return id;
}

// Returns the id of the element that holds the object, or of a new one.
template <class IsSame, class Make>
int32_t FindOrMakeElement(C_ActivexController& owner, S_ObjectIds ids, IsSame isSame, Make make)
{
    if (ids.reuses) {
        for (C_Fe_ActiveXElement* element : owner.GetObjects()) {
            if (!isSame(*element))
                continue;
            element->AddServerReference();
            return element->GetId();
        }
    }
    // Ids of objects that the server still holds are skipped.
    for (int32_t id = TakeId(owner, ids);; id = TakeId(owner, ids)) {
        if (!owner.FindObject(id)) {
            make(id);
            return id;
        }
    }
}

template <class Interface> ComPtr<Interface> QueryObject(IUnknown* object, const GUID& iid)
{
    ComPtr<Interface> found;
    if (object && FAILED(GuardedCall([&] { return object->QueryInterface(iid, found.ReceiveVoid()); })))
        found = nullptr;
    return found;
}

void UnknownToValue(IUnknown* object, C_AXValueBin& value, C_ActivexController& owner, S_ObjectIds ids)
{
    if (const auto dispatch = QueryObject<IDispatch>(object, IID_IDispatch))
        return DispatchToValue(dispatch.Get(), nullptr, value, &owner, ids);
    if (!object)
        return value.SetObject(0);
    value.SetObject(FindOrMakeElement(
        owner, ids, [&](const C_Fe_ActiveXElement& element) { return element.GetUnknown().Get() == object; },
        [&](int32_t id) { new C_Fe_ActiveXElement(object, id, &owner); }));
}

template <class T> T* Target(const VARIANT& source, T* VARIANT::*byValue, T** VARIANT::*byReference)
{
    if (!(source.vt & VT_BYREF))
        return source.*byValue;
    return source.*byReference ? *(source.*byReference) : nullptr;
}

bool HoldsObjects(VARTYPE type)
{
    const VARTYPE base = type & VT_TYPEMASK;
    return base == VT_DISPATCH || base == VT_UNKNOWN || base == VT_RECORD;
}

} // namespace

// --- Objects --------------------------------------------------------------------------------------------------------

void DispatchToValue(IDispatch* object, ITypeInfo* typeInfo, C_AXValueBin& value, C_ActivexController* owner,
                     S_ObjectIds ids)
{
    value.type = VT_DISPATCH;
    if (!object || !owner)
        return value.SetObject(0);
    const int32_t id = FindOrMakeElement(
        *owner, ids, [&](const C_Fe_ActiveXElement& element) { return element.GetDispatch().Get() == object; },
        [&](int32_t newId) { new C_Fe_ActiveXElement(object, typeInfo, newId, owner); });
    const auto font = QueryObject<IDispatch>(object, IID_IFontDisp);
    if (!font)
        return value.SetObject(id);
    S_FontDescription description;
    C_StringU text;
    if (ReadFontDescription(font.Get(), description))
        text = FormatFontDescription(description.face, description.size, description.style);
    value.SetFont(text, id);
}

void RecordToValue(const void* record, IRecordInfo* type, C_AXValueBin& value, C_ActivexController* owner,
                   S_ObjectIds ids)
{
    if (!owner)
        return;
    value.type = VT_RECORD;
    if (!record || !type)
        return value.SetObject(0);
    const auto isSame = [&](const C_Fe_ActiveXElement& element) {
        void* held = nullptr;
        return element.GetRecord(&held).Get() == type && held == record;
    };
    value.SetObject(
        FindOrMakeElement(*owner, ids, isSame, [&](int32_t id) { new C_Fe_ActiveXElement(type, record, id, owner); }));
}

void ObjectArrayToValue(C_AXValueBin& value, const SAFEARRAY* array, VARTYPE type, C_ActivexController* owner,
                        S_ObjectIds ids)
{
    constexpr USHORT kOwning = FADF_RECORD | FADF_BSTR | FADF_UNKNOWN | FADF_DISPATCH | FADF_VARIANT;
    value.type = type;
    value.SetEmpty();
    if (SafeArrayGetDim(array) != 1 || !(array->fFeatures & kOwning) || array->type != (type & VT_TYPEMASK))
        return;

    value.SetArray();
    const SAFEARRAYBOUND bound = array->bounds[0];
    bool holdsValues = false;
    for (ULONG n = 0; n < bound.cElements; ++n) {
        const LONG i = bound.lLbound + static_cast<LONG>(n);
        // Each element is copied into a value of its own, which frees it.
        Variant element;
        if (array->type == VT_RECORD) {
            ComPtr<IRecordInfo> record;
            if (FAILED(SafeArrayGetRecordInfo(array, record.Receive())))
                return;
            void* const copy = record->RecordCreate();
            element.vt = VT_RECORD;
            element.pvRecord = copy;
            element.pRecInfo = record.Detach();
            if (!copy || FAILED(SafeArrayGetElement(array, &i, copy)))
                continue;
        } else if (array->type == VT_VARIANT) {
            SafeArrayGetElement(array, &i, static_cast<VARIANT*>(&element));
        } else if (SUCCEEDED(SafeArrayGetElement(array, &i, &element.punkVal))) {
            element.vt = array->type;
        }
        C_AXValueBin& target = value.AddElement();
        FromVariantWithObjects(target, element, owner, ids);
        const auto kind = target.GetKind();
        holdsValues |= kind != C_AXValueBin::AXVK_Unset && kind != C_AXValueBin::AXVK_Empty &&
                       kind != C_AXValueBin::AXVK_Object && kind != C_AXValueBin::AXVK_Font;
    }
    // An array of objects contains only ids. Values of other types are allowed in arrays of variants.
    if (holdsValues)
        return;
    for (const auto& element : std::get<C_AXValueBin::Elements>(value.value)) {
        if (element->GetKind() != C_AXValueBin::AXVK_Object)
            element->SetObject(0);
    }
}

void FromVariantWithObjects(C_AXValueBin& value, const VARIANT& source, C_ActivexController* owner, S_ObjectIds ids)
{
    if (!owner)
        return;
    const VARTYPE base = source.vt & VT_TYPEMASK;
    if (source.vt & VT_ARRAY) {
        if (HoldsObjects(base) || base == VT_VARIANT)
            ObjectArrayToValue(value, Target(source, &VARIANT::parray, &VARIANT::pparray), source.vt, owner, ids);
        else
            value.FromVariant(source);
        return;
    }
    switch (base) {
    case VT_DISPATCH:
        DispatchToValue(Target(source, &VARIANT::pdispVal, &VARIANT::ppdispVal), nullptr, value, owner, ids);
        break;
    case VT_UNKNOWN: UnknownToValue(Target(source, &VARIANT::punkVal, &VARIANT::ppunkVal), value, *owner, ids); break;
    case VT_RECORD: RecordToValue(source.pvRecord, source.pRecInfo, value, owner, ids); break;
    case VT_VARIANT: {
        const VARIANT* inner = source.pvarVal;
        // A reference must not refer to another one.
        if (!inner || inner->vt == VT_VARIANT || inner->vt == (VT_VARIANT | VT_BYREF)) {
            value.FromVariant(source);
            return;
        }
        if (!IsArrayVarType(inner->vt))
            FromVariantWithObjects(value, *inner, owner, ids);
        else if (HoldsObjects(inner->vt) || (inner->vt & VT_TYPEMASK) == VT_VARIANT)
            ObjectArrayToValue(value, Target(*inner, &VARIANT::parray, &VARIANT::pparray), inner->vt, owner, ids);
        else
            value.FromVariant(source);
        return;
    }
    default: value.FromVariant(source); return;
    }
    value.type = source.vt;
}

// --- Fonts ----------------------------------------------------------------------------------------------------------

bool ReadFontDescription(IDispatch* font, S_FontDescription& description)
{
    Variant name, size;
    if (FAILED(DispatchPropertyGet(DISPID_FONT_NAME, font, &name)) || name.vt != VT_BSTR ||
        SysStringLen(name.bstrVal) == 0 || FAILED(DispatchPropertyGet(DISPID_FONT_SIZE, font, &size)) ||
        size.vt != VT_CY)
        return false;
    constexpr int64_t kPoint = 10000, kHalf = 5000, kLargest = 10000;
    const int64_t points = size.cyVal.int64 / kPoint + (size.cyVal.int64 % kPoint > kHalf);
    if (points < 1 || points > kLargest)
        return false;
    description = {FromBstr(name.bstrVal), static_cast<int32_t>(points), 0};
    constexpr std::pair<DISPID, int16_t> kStyles[] = {{DISPID_FONT_BOLD, kFontBold},
                                                      {DISPID_FONT_ITALIC, kFontItalic},
                                                      {DISPID_FONT_UNDER, kFontUnderline},
                                                      {DISPID_FONT_STRIKE, kFontStrikeOut}};
    for (const auto& [member, bit] : kStyles) {
        Variant isSet;
        if (FAILED(DispatchPropertyGet(member, font, &isSet)) || FAILED(VariantChangeType(&isSet, &isSet, 0, VT_BOOL)))
            return false;
        if (isSet.boolVal)
            description.style |= bit;
    }
    return true;
}

ComPtr<IDispatch> CreateFontFromDescription(const C_StringU& description)
{
    ComPtr<IDispatch> font;
    C_StringU face;
    int32_t size = 0;
    int16_t style = 0, rendering = 0;
    if (!ParseFontDescriptionW(description, face, size, style, rendering))
        return font;
    const int16_t styles = std::max<int16_t>(style, 0); // -1: no style was given
    const FONTDESC look{.lpstrName = face.GetText(),
                        .cySize = {int64_t{size} * 10000},
                        .sWeight = static_cast<SHORT>(styles & kFontBold ? 700 : 400),
                        .fItalic = (styles & kFontItalic) != 0,
                        .fUnderline = (styles & kFontUnderline) != 0,
                        .fStrikethrough = (styles & kFontStrikeOut) != 0};
    OleCreateFontIndirect(&look, IID_IFontDisp, font.ReceiveVoid());
    return font;
}

} // namespace client
