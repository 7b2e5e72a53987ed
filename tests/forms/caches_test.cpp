// Formats, fonts and countries that the server sends once, and refers to by number afterwards.
#include "forms/country_cache.h"

#include "base/records/buffer.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Countries, FollowEachOtherInTheirPackage)
{
    // Each of these commands closes a record one level deeper. The next command follows behind it.
    C_Buffer package;
    package.WriteInt32(3);
    for (const int32_t id : {49, 41, 49}) {
        C_LaenderCache_Eintrag country(id);
        country.groupSeparator = id == 41 ? 0x92 : '.';
        country.WriteNested(package);
    }
    package.WriteInt16(510);
    package.WriteInt32(1);
    package.WriteStringA("nds");
    package.WriteInt16(41);
    package.WriteStringU(u"'");

    C_LaenderCache countries;
    C_Buffer reader = package;
    countries.Read(reader);
    EXPECT_EQ(countries.Get(49, 0).groupSeparator, '.');
    EXPECT_EQ(countries.Get(41, 0).groupSeparator, 0x92);
    EXPECT_EQ(reader.ReadInt16Or(0), 510);
    EXPECT_TRUE(countries.Modify(reader));
    EXPECT_EQ(countries.Get(41, 0).decimalSeparator, '\'');
    EXPECT_EQ(countries.Get(49, 0).decimalSeparator, ',');
    EXPECT_EQ(countries.Get(33, 49).decimalSeparator, ',') << "unknown: as at home";
    EXPECT_EQ(countries.Get(33, 44).decimalSeparator, '.') << "neither is known";
}

} // namespace
} // namespace client
