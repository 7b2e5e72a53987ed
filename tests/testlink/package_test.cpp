// Recorded steps as texts, and passwords in them.

#include "testlink/step_package.h"

#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "comm/recorded_passwords.h"

#include "platform/system/registry.h"

#include <gtest/gtest.h>

namespace client {

TEST(StepPackage, IsReadAsItWasWritten)
{
    C_RecordedStep step;
    const C_StringU value = u"\u00d6l;~^";
    const C_StringA narrow = "row";
    step.Add({.elementId = 17,
              .elementKey = 3,
              .action = ShortcutAction::ChooseCell,
              .parameters = "Y18#4~2~512;",
              .narrowValue = &narrow},
             {.path = "17:/-1,17,2,\"A/B\"/7,3,0/-10,1,-1"});
    step.Add({.elementId = 5, .elementKey = 3, .action = ShortcutAction::SetValue, .parameters = ";", .value = &value},
             {.isInternal = true});
    step.Add({.elementId = 17,
              .elementKey = 3,
              .action = ShortcutAction::ChooseCell,
              .parameters = "Y18#5~2~0;",
              .narrowValue = &narrow},
             {});
    step.Add({.elementId = 17, .elementKey = 3, .action = ShortcutAction::SetValue, .parameters = "Y18#5#1;"}, {});
    S_QTDPointerData pointer;
    pointer.position = {3, 4};
    C_QTDPackage package(BuildStepPackage(step, {.stepCount = 9, .process = 2, .extraValue = 77}, pointer));
    EXPECT_EQ(package.GetVersion(), 2);
    EXPECT_EQ(package.GetProcess(), 2);
    EXPECT_EQ(package.GetPointerData().data.position.y, 4);
    EXPECT_EQ(package.GetPointerData().extraValue, 77u);

    package.BuildEvents(S_Modification("CRTSTMP^0^1500;UMSBCONTENT^0^1^1^1"));
    ASSERT_EQ(package.GetEvents().size(), 4u);
    const C_Client__qTDEvent& chosen = package.GetEvents()[0];
    EXPECT_EQ(chosen.elementId, 17);
    EXPECT_EQ(chosen.cellId, 18);
    EXPECT_EQ(chosen.row, 4);
    EXPECT_EQ(chosen.GetRecordedInputState(), 512);
    EXPECT_TRUE(chosen.narrowValue.IsEmpty()); // the secret value was removed
    ASSERT_EQ(chosen.steps.size(), 3u);
    EXPECT_EQ(chosen.steps[0].name, "A/B");
    EXPECT_EQ(chosen.steps[2].uid, C_Client__qTDGUID::kForm);
    const C_Client__qTDEvent& entered = package.GetEvents()[1];
    EXPECT_TRUE(entered.isInternal);
    EXPECT_TRUE(entered.isReplaced);
    EXPECT_EQ(entered.delay, 1500);
    EXPECT_EQ(entered.value, value);
    EXPECT_EQ(package.GetEvents()[3].narrowValue, "row"); // the row that was selected before
}

TEST(StepPackage, ReadsTheOldFormAndNothingElse)
{
    const char old[] = "Content-Disposition: form-data; name=\"EVTID\"\r\n\r\ne7^1~27~-1~0;\r\nCMDLN:-start%3Da+b\r\n";
    C_StringA package = "Version 1\r\n1\r\n2\r\n3\r\n4\r\n5\r\n";
    Base64Encode(sizeof old - 1, old, package);
    C_QTDPackage read(package);
    read.BuildEvents(S_Modification({}));
    ASSERT_EQ(read.GetEvents().size(), 1u);
    EXPECT_EQ(read.GetEvents()[0].elementId, 7);
    EXPECT_EQ(read.GetCommandLine(S_Modification({})), u"-start=a b");
    for (const char* damaged :
         {"", "Version 3\r\n\r\n\r\n\r\n\r\nQQ==", "Version 2\r\n1", "Version 2\r\n\r\n\r\n\r\n\r\n!"}) {
        C_QTDPackage nothing(damaged);
        nothing.BuildEvents(S_Modification({}));
        EXPECT_TRUE(nothing.GetEvents().empty()) << damaged;
    }
}

// Passwords are only recorded when the test tool has set a key.
TEST(Secrets, AreReadableWithTheKeyOnly)
{
    constexpr int32_t kSettings = 10;
    constexpr char16_t kKey[] = u"Quarn.TrialDepot\\ValueKey";
    CreateProductRootKey(kUserSettings);
    RegWriteStringValue(kKey, kSettings, u"");
    EXPECT_TRUE(EncryptRecordedPassword(u"secret").IsEmpty());
    RegWriteStringValue(kKey, kSettings, u"between us");
    const C_StringU written = EncryptRecordedPassword(u"secret");
    EXPECT_FALSE(written.IsEmpty());
    EXPECT_EQ(DecryptRecordedPassword(written), u"secret");
    EXPECT_EQ(DecryptRecordedPassword(u"4711"), std::nullopt) << "a text of another field";
    RegWriteStringValue(kKey, kSettings, u"another program's");
    EXPECT_NE(DecryptRecordedPassword(written), u"secret");
    RegWriteStringValue(kKey, kSettings, u"");
}

} // namespace client
