// Values as components return them: plain ones, references, references to others, and lists. Servers of each age must
// get them as in an earlier run.

#include "tests/chance.h"
#include "tests/control/asking.h"
#include "tests/embedding/connection.h"
#include "tests/outcomes.h"

#include "embedding/object_values.h"

#include "platform/com/safe_array.h"

#include <gtest/gtest.h>

#include <sstream>

namespace client {
namespace random_variants {

constexpr VARTYPE kTypes[] = {VT_EMPTY, VT_NULL, VT_I1, VT_UI1, VT_I2, VT_UI2,  VT_I4,   VT_UI4,
                              VT_INT,   VT_UINT, VT_R4, VT_R8,  VT_CY, VT_DATE, VT_BOOL, VT_BSTR};

// The values to which others refer must stay until the whole value was read.
class Values
{
public:
    explicit Values(Chance& chance)
        : mChance(chance)
    {
    }

    VARIANT& Make()
    {
        VARIANT& value = mChance.OneIn(3) ? MakeList() : MakePlain(mChance.One(kTypes));
        return mChance.OneIn(3) ? ReferTo(value) : value;
    }

private:
    Variant& MakePlain(VARTYPE type)
    {
        Variant& value = mMade.emplace_back(mChance.One({0.0, 1.0, -5.75, 99.5, 300.0, 70000.0, 3e9}));
        if (type == VT_EMPTY || type == VT_NULL || FAILED(VariantChangeType(&value, &value, 0, type))) {
            VariantClear(&value);
            value.vt = type == VT_NULL ? VT_NULL : VT_EMPTY;
        }
        return value;
    }
    VARIANT& MakeList()
    {
        const VARTYPE type = mChance.One(kTypes);
        const LONG first = mChance.UpTo(3);
        const auto count = static_cast<ULONG>(mChance.UpTo(4));
        Variant& list = mMade.emplace_back();
        SAFEARRAY* const array = SafeArrayCreateVector(type, first, count);
        if (!array)
            return list;
        for (LONG i = first; i < first + static_cast<LONG>(count); ++i)
            if (const Variant& element = MakePlain(type); element.vt == type)
                SafeArrayPutElement(array, &i,
                                    type == VT_BSTR ? static_cast<const void*>(element.bstrVal) : &element.llVal);
        list.vt = static_cast<VARTYPE>(VT_ARRAY | type);
        list.parray = array;
        return list;
    }
    // Either to what the value holds, or to the value itself.
    VARIANT& ReferTo(VARIANT& value)
    {
        Variant& reference = mMade.emplace_back();
        const bool isWhole = value.vt <= VT_NULL || mChance.OneIn(2);
        reference.vt = static_cast<VARTYPE>(VT_BYREF | (isWhole ? VARTYPE{VT_VARIANT} : value.vt));
        reference.byref = isWhole ? static_cast<void*>(&value) : &value.llVal;
        return reference;
    }

    Chance& mChance;
    std::deque<Variant> mMade;
};

TEST(RandomVariants, ReachServersOfEachAge)
{
    constexpr int32_t kProtocols[] = {since::kByteArrays - 1, since::kByteArrays,   since::kValueFlags - 1,
                                      since::kValueFlags,     since::kWantedEvents, since::kRecordValues - 1,
                                      since::kRecordValues,   sample::kProtocol};
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        for (int i = 0; i < 60; ++i) {
            Connection connection(chance.One(kProtocols));
            Values values(chance);
            const VARIANT& source = values.Make();
            C_FeAXValueBin value(&connection);
            FromVariantWithObjects(value, source, &connection, {});
            C_Buffer sent;
            value.Write(sent);
            story << source.vt << ' ' << Shown(sent) << '\n';
        }
        ExpectOutcome("embedding/outcomes.txt", "variants " + std::to_string(seed), story.str());
    }
}

} // namespace random_variants
} // namespace client
