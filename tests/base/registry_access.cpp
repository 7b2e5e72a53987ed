/*
 * Checks how settings are written, read back and listed, and what a reader gets when a value is
 * absent or of another type. The fixture gives the tests a store in memory and afterwards clears
 * the installation directory, which is shared by the process. While that directory is set, the
 * stored settings are hidden and writing is refused.
 */
#include "base/process/registry_access.h"

#include <gtest/gtest.h>

namespace client {
namespace {

class RegistryAccess : public testing::Test
{
protected:
    void SetUp() override { SetRegistryFile(""); } // a store in memory
    void TearDown() override { SetInstallationDirectory(C_StringU()); }
};

TEST_F(RegistryAccess, ReadsWhatWasWrittenAndDefaultsElsewhere)
{
    EXPECT_TRUE(RegWriteStringValue(u"FeCacheDir", kMachineSettings, u"C:\\cache"));
    // A leading backslash in the path makes no difference, as the read below finds the value
    // without it.
    EXPECT_TRUE(RegWriteStringValue(u"\\3\\Colours\\Text", kUserSettings, u"%HOME%"));
    EXPECT_TRUE(RegWriteDwordValue(u"2\\GCDelay", kMachineSettings, 60));
    EXPECT_FALSE(RegWriteDwordValue(u"10\\Locked", kMachineSettings, 1));
    EXPECT_FALSE(RegWriteStringValue(u"Name", 16, u"x"));

    EXPECT_EQ(RegReadStringValue(kMachineSettings, u"fecachedir"), u"C:\\cache");
    EXPECT_EQ(RegReadStringValue(kUserSettings, u"3\\Colours\\Text"), u"%HOME%");
    EXPECT_EQ(RegReadStringValue(kMailSettings, u"GCDelay"), u"");
    EXPECT_EQ(RegReadDwordValue(kMachineSettings, u"2\\GCDelay", 5), 60u);
    // One value, two ways to it: through the section 2 of the machine settings or directly through
    // the mail settings.
    EXPECT_EQ(RegReadDwordValue(kMailSettings, u"GCDelay", 5), 60u);
    // A text read as a number gives the default.
    EXPECT_EQ(RegReadDwordValue(kMachineSettings, u"FeCacheDir", 5), 5u);
    EXPECT_EQ(RegReadDwordValue(16, u"2\\GCDelay", 5), 5u);
    EXPECT_EQ(RegEnumProductValueNames(u"2\\").JoinLinesU(), u"GCDelay");
    EXPECT_EQ(RegEnumSubkeyNames(kUserSettings, u"3\\").JoinLinesU(), u"Colours");
}

TEST_F(RegistryAccess, AHostsFolderReplacesAllSettings)
{
    ASSERT_TRUE(RegWriteDwordValue(u"Number", kMachineSettings, 1));
    SetInstallationDirectory(u"C:\\client\\\\");
    EXPECT_EQ(RegReadStringValue(kMachineSettings, u"dir"), u"C:\\client");
    EXPECT_EQ(RegReadStringValue(kUserSettings, u"Dir"), u"");
    EXPECT_EQ(RegReadDwordValue(kMachineSettings, u"Number", 7), 7u);
    EXPECT_FALSE(RegWriteStringValue(u"Dir", kMachineSettings, u"C:\\other"));
}

} // namespace
} // namespace client
