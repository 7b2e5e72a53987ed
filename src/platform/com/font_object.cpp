/*
 * Makes a font into an object whose properties are read and set by number. OleCreateFontIndirect
 * copies the caller's description into a FontObject, whose constructor fills a table with a getter
 * and a setter for each property. Name lookups and calls go straight to that table, and its
 * functions work on the fields of the object. They hold `this`, so they are valid only as long as
 * the object that owns the table.
 */
#include "platform/com/font_object.h"

namespace platform {

namespace {

class FontObject final : public ComObject<IDispatch>
{
public:
    explicit FontObject(const FONTDESC& description)
        : mName(description.lpstrName)
        , mSize(description.cySize)
        , mWeight(description.sWeight)
        , mStyles{description.fItalic, description.fUnderline, description.fStrikethrough}
    {
        // Adds two entries under one number, one to read and one to write. A setter reads the
        // union member that belongs to `type` without looking at `vt`, so its argument must have
        // that type when it arrives.
        const auto property = [this](DISPID id, const WCHAR* name, VARTYPE type, auto get, auto set) {
            mMembers.Add({id, name, DISPATCH_PROPERTYGET, {}, [get](auto, VARIANT* result) {
                              get().MoveTo(result);
                              return S_OK;
                          }});
            mMembers.Add({id, name, DISPATCH_PROPERTYPUT, {type}, [set](auto arguments, VARIANT*) {
                              set(arguments[0]);
                              return S_OK;
                          }});
        };
        property(
            DISPID_FONT_NAME, u"Name", VT_BSTR, [this] { return Variant(mName); },
            [this](const VARIANT& value) { mName = BstrView(value.bstrVal); });
        property(
            DISPID_FONT_SIZE, u"Size", VT_CY,
            [this] {
                Variant size;
                size.vt = VT_CY;
                size.cyVal = mSize;
                return size;
            },
            [this](const VARIANT& value) { mSize = value.cyVal; });
        // Bold has no field of its own but is derived from the weight: 600 reads as bold, 500 does
        // not. Setting it replaces the weight, so a weight of 300 becomes 400 when Bold is set to
        // false.
        property(
            DISPID_FONT_BOLD, u"Bold", VT_BOOL, [this] { return Variant(mWeight > 550); },
            [this](const VARIANT& value) { mWeight = value.boolVal ? 700 : 400; });
        property(
            DISPID_FONT_WEIGHT, u"Weight", VT_I2, [this] { return Variant(LONG{mWeight}); },
            [this](const VARIANT& value) { mWeight = value.iVal; });
        // The order has to match both mStyles and the consecutive numbers from DISPID_FONT_ITALIC
        // on: i = 2 gives 6, which is DISPID_FONT_STRIKE. The functions capture `i` by value
        // because they run after the loop has ended.
        const WCHAR* const names[] = {u"Italic", u"Underline", u"Strikethrough"};
        for (int i = 0; i < 3; ++i)
            property(
                DISPID_FONT_ITALIC + i, names[i], VT_BOOL, [this, i] { return Variant(mStyles[i] != FALSE); },
                [this, i](const VARIANT& value) { mStyles[i] = value.boolVal != VARIANT_FALSE; });
    }

    HRESULT QueryInterface(const GUID& iid, void** object) override
    {
        // The base class is asked for IDispatch instead, since IID_IFontDisp adds no methods to
        // it. Other identifiers pass unchanged.
        return ComObject::QueryInterface(iid == IID_IFontDisp ? IID_IDispatch : iid, object);
    }
    HRESULT GetIDsOfNames(const GUID&, WCHAR** names, UINT count, LCID, DISPID* ids) override
    {
        return mMembers.GetIDsOfNames(names, count, ids);
    }
    HRESULT Invoke(DISPID member, const GUID&, LCID, WORD flags, DISPPARAMS* parameters, VARIANT* result, EXCEPINFO*,
                   UINT* argumentError) override
    {
        return mMembers.Invoke(member, flags, parameters, result, argumentError);
    }

private:
    std::u16string mName;
    CY mSize;
    SHORT mWeight;
    BOOL mStyles[3]; // italic, underlined, struck through
    DispatchTable mMembers;
};

} // namespace

HRESULT OleCreateFontIndirect(const FONTDESC* description, const GUID& iid, void** font)
{
    // The constructor builds a string from the name, so a null name has to be refused before it.
    if (!description || !description->lpstrName || !font)
        return E_INVALIDARG;
    ComPtr<IDispatch> object;
    object.Attach(new FontObject(*description));
    return object->QueryInterface(iid, font);
}

} // namespace platform
