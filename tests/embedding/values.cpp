// Values between objects and the server: each type arrives as it left, on both ways.
#include "tests/embedding/connection.h"

#include "embedding/com_element.h"
#include "embedding/object_values.h"

#include "platform/com/font_object.h"
#include "platform/com/safe_array.h"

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

// To the server and back.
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

// What stands behind type, bound, count and kind.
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

TEST(HostedValues, PlainTypesComeBackAsTheyWere)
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

            // The same by reference, as an argument that the object may change.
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

} // namespace
} // namespace client
