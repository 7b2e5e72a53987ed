// The server stores its settings in the registry of the client's machine.

#include "tests/control/asking.h"

using namespace client;

namespace registry_commands_test {

using RegistryCommands = Asking;

// Sends registry commands to the client and compares its answers, as text, with the expected
// records. A command that changes something answers 1 when it is done and 0 when it is refused.
// Within a test the commands build on each other, so their order matters: what is made first is
// read, listed and removed later.
constexpr char16_t kKey[] = u"[CLIENT]HKEY_CURRENT_USER\\Software\\T";

TEST_F(RegistryCommands, ValuesAreMadeReadListedAndRemoved)
{
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"a", 3, u"x"), Shown(Record(0))) << "no key yet";
    EXPECT_EQ(AskFor(COM_OOB_Reg_CreateSubkey, kKey), Shown(Record(1)));
    const std::string set = Shown(Record(1)), refused = Shown(Record(0));
    const double big = 9007199254740993; // 2^53 + 1

    // This is the same key in small letters, with extra backslashes and without the prefix; the
    // value must end up under kKey.
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, u"hkey_current_user\\\\software\\t\\", u"text", 3, u"x"), set);
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"text", 3, u"%x%"), set);
    // A new value with percent signs becomes type 2, a text to be expanded, while the existing one
    // above stays type 1 although it has them now, too.
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"path", 3, u"%x%"), set);
    // The fraction is cut off, not rounded: 60.9 is read back as 60.
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"number", 2, 60.9), set);
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"number", 3, u"x"), refused);
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"text", 2, 1.0), refused);
    // Kind 4 brings a number and a text. This value is a text, so it takes %both%.
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"text", 4, 1.0, u"%both%"), set) << "keeps its type";
    EXPECT_EQ(AskFor(COM_OOB_Reg_CreateName, kKey, u"long", "NUMBER64"), set);
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetValue, kKey, u"long"), Shown(Record(-1))) << "it has no bytes yet";
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"long", 2, big), set);
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"bytes", 1, 3, std::string("\1\0\2", 3)), set);
    EXPECT_EQ(AskFor(COM_OOB_Reg_SetValue, kKey, u"other", 9), refused);
    EXPECT_EQ(AskFor(COM_OOB_Reg_CreateName, kKey, u"other", "Words"), refused);

    EXPECT_EQ(AskFor(COM_OOB_Reg_GetValue, kKey, u"text"), Shown(Record(1, C_StringU(u"%both%"))));
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetValue, kKey, u"path"), Shown(Record(2, C_StringU(u"%x%"))));
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetValue, kKey, u"number"), Shown(Record(4, 60)));
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetValue, kKey, u"long"), Shown(Record(11, big)));
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetValue, kKey, u"bytes"), Shown(Record(3, 3, std::string("\1\0\2", 3))));
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetValue, kKey, u"none"), Shown(Record(-1)));
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetType, kKey, u"long"), Shown(Record(u"Number64")));
    EXPECT_EQ(AskFor(COM_OOB_Reg_GetType, kKey, u"none"), "");

    EXPECT_EQ(AskFor(COM_OOB_Reg_DeleteName, kKey, u"long"), set);
    EXPECT_EQ(AskFor(COM_OOB_Reg_DeleteName, kKey, u"long"), refused);
    C_StringList names;
    Ask(COM_OOB_Reg_GetNames, Record(kKey)).ReadStringArrayU(names);
    // The names come in the order in which they were made. The first name tried, a, is absent
    // because its key did not exist yet.
    EXPECT_EQ(names.JoinU(u" "), u"text path number bytes");
}

TEST_F(RegistryCommands, KeysWithOthersBelowThemStay)
{
    EXPECT_EQ(AskFor(COM_OOB_Reg_CreateSubkey, u"HKEY_CURRENT_USER\\A\\B\\C"), Shown(Record(1)));
    const struct
    {
        const char16_t* path;
        int32_t answer;
    } cases[] = {
        {u"HKEY_CURRENT_USER\\A\\B", 0},
        {u"HKEY_CURRENT_USER", 0},
        {u"[CLIENT:16KEY]HKEY_CURRENT_USER\\A\\B\\C", 0},
        {u"HKEY_NOBODY\\A\\B\\C", 0},
        {u"HKEY_CURRENT_USER\\A\\B\\C", 1},
        {u"HKEY_CURRENT_USER\\A\\B", 1},
    };
    // The order of the cases matters: B is refused while C is below it, and goes once C has been
    // removed.
    for (const auto& [path, answer] : cases)
        EXPECT_EQ(AskFor(COM_OOB_Reg_DeleteSukey, path), Shown(Record(answer)))
            << C_StringU(path).ToStringA().GetText();
    C_StringList keys;
    Ask(COM_OOB_Reg_GetSubkeys, Record(u"HKEY_CURRENT_USER")).ReadStringArrayU(keys);
    // A was made on the way to C and has not been removed. The root may have other keys besides.
    EXPECT_GE(keys.IndexOfExactU(u"A"), 0);
}

} // namespace registry_commands_test
