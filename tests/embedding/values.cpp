// Values that objects and the server exchange: each type arrives unchanged, in both directions.
#include "tests/embedding/connection.h"

#include "base/records/buffer.h"
#include "embedding/automation_calls.h"
#include "embedding/com_element.h"
#include "embedding/object_values.h"

#include "platform/com/font_object.h"
#include "platform/com/safe_array.h"
#include "platform/system/code_pages.h"

#include <gtest/gtest.h>

#include <cstring>

namespace client {
namespace {

Variant Of(VARTYPE type, const Variant& source)
{
    Variant value;
    EXPECT_EQ(VariantChangeType(&value, &source, 0, type), S_OK) << type;
    return value;
}

// Writes the value for the server and reads it back.
C_FeAXValueBin Travel(C_AXValueBin& value, Connection& connection)
{
    C_Buffer record;
    value.Write(record);
    C_Buffer received = record;
    C_FeAXValueBin back(&connection);
    back.Read(received);
    EXPECT_TRUE(received.IsRecordUsedUp());
    return back;
}

// The bytes after type, bound, count and kind.
std::string Payload(C_AXValueBin& value)
{
    C_Buffer record;
    value.Write(record);
    constexpr size_t kBeforePayload = C_Buffer::kHeader + 18;
    const auto bytes = record.GetBytes().subspan(kBeforePayload);
    return {bytes.begin(), bytes.end()};
}

std::string Bytes(const VARIANT& value)
{
    if (value.vt == VT_DECIMAL)
        return std::to_string(value.decVal.Lo64) + 'E' + std::to_string(value.decVal.scale);
    return std::string(reinterpret_cast<const char*>(&value.llVal), 8);
}

TEST(HostedValues, PlainTypesAreReadBackUnchanged)
{
    const Variant cases[] = {
        Of(VT_I1, LONG{-5}),     Of(VT_UI1, LONG{250}),     Of(VT_I2, LONG{-30000}),
        Of(VT_UI2, LONG{60000}), Of(VT_I4, LONG{-1 << 31}), Of(VT_UI4, 4294967295.),
        Of(VT_INT, LONG{7}),     Of(VT_UINT, LONG{7}),      Of(VT_R4, 1.5),
        Of(VT_R8, -0.1),         Of(VT_CY, 214748.3648),    Of(VT_DATE, 45657.75),
        Of(VT_BOOL, true),       Of(VT_ERROR, LONG{-3}),    Of(VT_HRESULT, LONG{-9}),
        Of(VT_DECIMAL, 12.25),
    };
    for (const int32_t protocol : {253, 1000}) {
        Connection connection(protocol);
        for (const Variant& value : cases) {
            C_FeAXValueBin archived(&connection);
            ASSERT_TRUE(archived.FromVariant(value)) << value.vt;
            EXPECT_EQ(archived.type, value.vt);
            VARIANT back;
            ASSERT_TRUE(Travel(archived, connection).ToVariant(&back)) << value.vt;
            EXPECT_EQ(back.vt, value.vt);
            EXPECT_EQ(Bytes(back), Bytes(value)) << value.vt;

            // The same value by reference, as for an argument that the object can change.
            archived.type |= VT_BYREF;
            ASSERT_TRUE(Travel(archived, connection).ToVariant(&back)) << value.vt;
            Variant referred;
            EXPECT_EQ(VariantCopyInd(&referred, &back), S_OK);
            EXPECT_EQ(Bytes(referred), Bytes(value)) << value.vt;
            C_FeAXValueBin changed(&connection);
            EXPECT_TRUE(changed.FromVariant(back));
            EXPECT_EQ(Payload(changed), Payload(archived)) << value.vt;
            FreeByRefVariantData(&back, &connection);
        }
    }
}

Variant ArrayOf(VARTYPE type, std::initializer_list<Variant> elements)
{
    Variant array;
    array.vt = VT_ARRAY | type;
    array.parray = SafeArrayCreateVector(type, 1, static_cast<ULONG>(elements.size()));
    LONG index = 1;
    for (const Variant& element : elements) {
        const Variant converted = type == VT_VARIANT ? element : Of(type, element);
        const void* content = type == VT_VARIANT ? &converted : type == VT_BSTR ? converted.byref : &converted.llVal;
        EXPECT_EQ(SafeArrayPutElement(array.parray, &index, content), S_OK);
        ++index;
    }
    return array;
}

std::string Elements(const VARIANT& array)
{
    std::string text;
    for (ULONG i = 0; array.parray && i < array.parray->bounds[0].cElements; ++i) {
        const LONG index = array.parray->bounds[0].lLbound + static_cast<LONG>(i);
        Variant element;
        if (array.parray->type == VT_VARIANT) {
            SafeArrayGetElement(array.parray, &index, static_cast<VARIANT*>(&element));
        } else {
            element.vt = array.parray->type;
            SafeArrayGetElement(array.parray, &index, &element.llVal);
        }
        const std::u16string shown = element.Text();
        text += std::string(shown.begin(), shown.end()) + ' ';
    }
    return text;
}

TEST(HostedValues, ArraysAreReadBackWithTheirElements)
{
    const struct
    {
        Variant array;
        const char* elements;
    } cases[] = {
        {ArrayOf(VT_I2, {LONG{-1}, LONG{300}}), "-1 300 "},     {ArrayOf(VT_I4, {LONG{70000}}), "70000 "},
        {ArrayOf(VT_R8, {0.5, -2.25}), "0.5 -2.25 "},           {ArrayOf(VT_BOOL, {true, false}), "-1 0 "},
        {ArrayOf(VT_UI1, {LONG{0}, LONG{255}}), "0 255 "},      {ArrayOf(VT_CY, {214748.3648}), "214748.3648 "},
        {ArrayOf(VT_DATE, {45657.75}), "2024-12-31 18:00:00 "}, {ArrayOf(VT_BSTR, {u"Tea", u""}), "Tea  "},
        {ArrayOf(VT_VARIANT, {u"Tea", LONG{3}}), "Tea 3 "},     {ArrayOf(VT_R8, {}), ""},
    };
    for (const int32_t protocol : {253, 1000}) {
        Connection connection(protocol);
        for (const auto& c : cases) {
            C_FeAXValueBin archived(&connection);
            FromVariantWithObjects(archived, c.array, &connection, {});
            const C_FeAXValueBin travelled = Travel(archived, connection);
            VARIANT back;
            ASSERT_TRUE(travelled.ToVariant(&back)) << c.elements;
            // An array of variants is handed over as one value by reference.
            const VARIANT& array = back.vt == (VT_VARIANT | VT_BYREF) ? *back.pvarVal : back;
            EXPECT_EQ(array.vt, c.array.vt) << c.elements;
            EXPECT_EQ(Elements(array), c.elements);
            FreeByRefVariantData(&back, &connection);
        }
    }
}

TEST(HostedValues, BytesMayComeOneByOne)
{
    Connection connection;
    C_FeAXValueBin bytes(&connection);
    bytes.type = VT_ARRAY | VT_UI1;
    bytes.AddElement().SetNumber(0);
    bytes.AddElement().SetNumber(255);
    Variant array;
    EXPECT_TRUE(bytes.ToVariant(&array));
    EXPECT_EQ(Elements(array), "0 255 ");
}

// The server does not declare the type.
TEST(HostedValues, UndeclaredOnesBecomeWhatTheyAre)
{
    Connection connection;
    C_FeAXValueBin number(&connection), part(&connection), text(&connection), date(&connection), bytes(&connection),
        amount(&connection), least(&connection);
    number.SetNumber(5);
    least.SetNumber(INT32_MIN);
    part.SetNumber(5.5);
    text.SetText(u"Tea");
    date.SetDate(1);
    bytes.SetBytes("ab");
    amount.SetCurrency(199900);
    const std::pair<const C_AXValueBin*, VARTYPE> cases[] = {{&number, VT_I4}, {&part, VT_R8},
                                                             {&text, VT_BSTR}, {&date, VT_DATE},
                                                             {&amount, VT_CY}, {&bytes, VT_ARRAY | VT_UI1},
                                                             {&least, VT_I4}};
    for (const auto& [value, type] : cases) {
        VARIANT made;
        EXPECT_TRUE(value->ToVariant(&made));
        EXPECT_EQ(made.vt, type);
        FreeByRefVariantData(&made, &connection);
    }
    number.SetNumber(3e9);
    number.type = VT_I4;
    VARIANT made;
    EXPECT_FALSE(number.ToVariant(&made));
    EXPECT_EQ(made.vt, VT_EMPTY);
}

// The type and the content of a value that was made for an object: "8 Tea", or "refused".
std::string Made(const C_AXValueBin& value)
{
    VARIANT made;
    if (!value.ToVariant(&made))
        return made.vt == VT_EMPTY ? "refused" : "refused, but not empty";
    std::u16string text;
    if (made.vt == VT_LPSTR)
        text = C_StringA(static_cast<const char*>(made.byref)).ToStringU().GetView();
    else if (made.vt == VT_LPWSTR)
        text = static_cast<const char16_t*>(made.byref);
    else if (Variant referred; SUCCEEDED(VariantCopyInd(&referred, &made)))
        text = referred.vt == VT_DISPATCH ? referred.pdispVal ? u"object" : u"nothing" : referred.Text();
    const std::string type = std::to_string(made.vt & ~VT_BYREF) + (made.vt & VT_BYREF ? "&" : "");
    FreeByRefVariantData(&made, value.GetOwner());
    return type + ' ' + Utf8FromWide(text);
}

TEST(HostedValues, BecomeWhatTheServerDeclares)
{
    Connection connection;
    C_FeAXValueBin number(&connection), text(&connection), nothing(&connection), font(&connection), unset(&connection),
        none(&connection), array(&connection);
    number.SetNumber(-5.75);
    text.SetText(u"Tea");
    none.SetObject(0);
    font.SetFont(u"Arial 10BI", 0);
    nothing.SetEmpty();
    array.SetArray();
    const struct
    {
        C_AXValueBin& value;
        VARTYPE declared;
        const char* made;
    } cases[] = {
        {number, VT_INT, "22 -5"},
        {number, VT_I4, "3 -6"},
        {number, VT_INT | VT_BYREF, "3& -6"},
        {number, VT_USERDEFINED | VT_BYREF, "3& -6"},
        {number, VT_UINT | VT_BYREF, "refused"},
        {number, VT_I8 | VT_BYREF, "refused"},
        {number, VT_VOID | VT_BYREF, "refused"},
        {number, VT_NULL | VT_BYREF, "5& -5.75"},
        {number, VT_VARIANT, "5 -5.75"},
        {number, VT_VARIANT | VT_BYREF, "5& -5.75"},
        {number, VT_CY, "refused"},
        {number, VT_DATE, "refused"},
        {number, VT_BSTR, "refused"},
        {number, VT_DISPATCH, "refused"},
        {number, VT_RECORD, "refused"},
        {number, VT_RECORD | VT_BYREF, "refused"},
        {number, VT_ARRAY | VT_I4, "refused"},
        {text, VT_LPSTR, "30 Tea"},
        {text, VT_LPWSTR, "31 Tea"},
        {text, VT_LPWSTR | VT_BYREF, "refused"},
        {text, VT_BSTR | VT_BYREF, "8& Tea"},
        {text, VT_VARIANT | VT_BYREF, "8& Tea"},
        {text, VT_I4, "refused"},
        {none, VT_DISPATCH, "9 nothing"},
        {none, VT_UNKNOWN, "13 "},
        {none, VT_RECORD, "36 "},
        {none, VT_RECORD | VT_BYREF, "refused"},
        {none, VT_NULL | VT_BYREF, "9& nothing"},
        {font, VT_DISPATCH, "9 object"},
        {font, VT_UNKNOWN, "13 "},
        {font, VT_NULL, "9 object"},
        {nothing, VT_NULL, "8 "},
        {nothing, VT_VARIANT | VT_BYREF, "12& "},
        {unset, VT_NULL, "8 "},
        {array, VT_ARRAY | VT_I4, "8195 "},
        {array, VT_VARIANT, "12& "},
    };
    for (const auto& [value, declared, made] : cases) {
        value.type = declared;
        EXPECT_EQ(Made(value), made) << declared << " from " << value.GetKind();
    }
}

TEST(HostedValues, FontsTravelAsTexts)
{
    Connection connection;
    const ComPtr<IDispatch> font = CreateFontFromDescription(u"Arial 10BI");
    C_FeAXValueBin value(&connection);
    DispatchToValue(font.Get(), nullptr, value, &connection, {.reuses = true});
    C_StringU text;
    int32_t id = 0;
    EXPECT_TRUE(value.GetFont(text, id));
    EXPECT_EQ(text.GetView(), u"Arial 10BI");
    EXPECT_EQ(id, INT32_MAX);
    VARIANT back;
    EXPECT_TRUE(Travel(value, connection).ToVariant(&back));
    EXPECT_EQ(back.pdispVal, font.Get());
    FreeByRefVariantData(&back, &connection);
}

TEST(HostedValues, ObjectsWithoutMembersComeBack)
{
    struct Object final : ComObject<IConnectionPointContainer>
    {
        HRESULT FindConnectionPoint(const GUID&, IConnectionPoint**) override { return E_NOTIMPL; }
    };
    Connection connection;
    Variant object;
    object.vt = VT_UNKNOWN;
    object.punkVal = new Object;
    for (int i = 0; i < 2; ++i) {
        C_FeAXValueBin value(&connection);
        FromVariantWithObjects(value, object, &connection, {.reuses = true});
        EXPECT_EQ(std::get<C_AXValueBin::S_Object>(value.value).id, INT32_MAX) << "each time with the same number";
        for (const VARTYPE declared : {VT_UNKNOWN, VT_NULL}) {
            value.type = declared;
            VARIANT back;
            EXPECT_TRUE(Travel(value, connection).ToVariant(&back));
            EXPECT_EQ(back.vt, VT_UNKNOWN);
            EXPECT_EQ(back.punkVal, object.punkVal);
            FreeByRefVariantData(&back, &connection);
        }
    }
}

TEST(HostedValues, OnlyTextsAndNothingAreReadAsTexts)
{
    Variant null;
    null.vt = VT_NULL;
    const std::pair<Variant, const char16_t*> cases[] = {{Variant(), u""}, {null, u""}, {u"Tea", u"Tea"}};
    for (const auto& [value, wanted] : cases) {
        C_StringU text = u"before";
        EXPECT_TRUE(VariantGetTextU(value, text)) << value.vt;
        EXPECT_EQ(text, wanted);
    }
    C_StringU text;
    EXPECT_FALSE(VariantGetTextU(Variant(LONG{5}), text));
}

TEST(HostedValues, EndlessArraysEnd)
{
    C_Buffer record;
    for (int i = 0; i < 100'000; ++i) {
        record.WriteInt16(VT_ARRAY | VT_VARIANT);
        for (const int32_t field : {0, 0, 1, int32_t{C_AXValueBin::AXVK_Array}})
            record.WriteInt32(field);
    }
    C_Buffer reader = record;
    C_AXValueBin value;
    EXPECT_TRUE(value.Read(reader));
    EXPECT_EQ(value.GetKind(), C_AXValueBin::AXVK_Array);
}

} // namespace
} // namespace client
