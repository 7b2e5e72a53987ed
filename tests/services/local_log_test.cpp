// The log of a client that runs unattended.

#include "services/local_log.h"
#include "services/touch_keyboard.h"

#include "tests/services/own_folder.h"

#include "base/process/registry_access.h"
#include "platform/dialog/message_box.h"
#include "platform/system/paths.h"
#include "platform/testing/answers.h"
#include "platform/testing/stage.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using namespace client;

namespace {

// Checks two choices that a client makes from its surroundings. The first is whether a message
// goes to a user or into a log file, which depends on PLATFORM_DESKTOP. The second is whether the
// touch keyboard is needed, which depends on the names of the keyboards and on a setting. The
// first test calls ForgetLocalLog after each change of the variable, so that the next message is
// judged by the new desktop, and undoes its changes at the end.
TEST(LocalLog, MessagesOfAnUnattendedClientAreLogged)
{
    const TestStage stage;
    const OwnFolder folder;
    SetInstallationDirectory(C_StringU(std::u16string_view(UnmapPath(folder.GetPath()))));
    setenv("PLATFORM_DESKTOP", "Server", 1);
    ForgetLocalLog();
    // Where there is a choice, the answer without a user is the one that gives up or declines:
    // IDABORT, IDNO or IDCANCEL.
    const UINT kinds[][2] = {{MB_OK, IDOK},    {MB_OKCANCEL, IDCANCEL},    {MB_ABORTRETRYIGNORE, IDABORT},
                             {MB_YESNO, IDNO}, {MB_YESNOCANCEL, IDCANCEL}, {6, IDCANCEL}};
    for (const auto& [kind, answer] : kinds)
        EXPECT_EQ(MessageBoxOrLog(0, u"100%s", u"Client", kind), static_cast<int32_t>(answer)) << kind;
    std::ifstream file(folder.GetPath() + "_Logs/QuarnMendro.local.log");
    std::string lines[3];
    for (std::string& line : lines)
        std::getline(file, line);
    const std::string head = "15.03.2024 10:00:00  [" + std::to_string(getpid()) + "]  ";
    EXPECT_EQ(lines[0], head);
    EXPECT_EQ(lines[1], head + "[P-Info]  ''");
    // The text is logged as it is, so its "%s" was not taken for a format.
    EXPECT_EQ(lines[2], head + "[MsgBox]  'Client': '100%s'");

    for (const char* desktop : {"CSD_01", "Default"}) {
        setenv("PLATFORM_DESKTOP", desktop, 1);
        ForgetLocalLog();
        // IDYES differs from the IDNO of an unattended client, so it proves that the box was
        // asked.
        Answers().Box(IDYES);
        EXPECT_EQ(MessageBoxOrLog(0, u"Really?", u"Client", MB_YESNO), IDYES) << "a user sits at " << desktop;
    }
    unsetenv("PLATFORM_DESKTOP");
    ForgetLocalLog();
    SetInstallationDirectory({});
}

TEST(TouchKeyboard, IsWantedWhereThereIsNoOther)
{
    const struct
    {
        const char16_t* keyboard;
        // Parts of names, split by semicolons and found in any case: "folio" fits "Folio keys". A
        // "*" fits any keyboard.
        const char16_t* setting;
        bool isNeeded;
    } cases[] = {
        {u"HID\\BUS_0018&DEV_0001 Touch buttons", u"", true},
        {u"HID\\BUS_0018&DEV_0001 Touch buttons", u"*", false},
        {u"HID\\BUS_0018&DEV_0001 Folio keys", u"other;folio", false},
        {u"HID\\BUS_0018&DEV_0002 Surface Type Cover", u"", false},
        {u"usb\\VID_046D&PID_C31C Keyboard", u"", false},
        {u"HID\\BUS_0011&DEV_0001 AT Translated Set 2 keyboard", u"", false},
    };
    for (const auto& [keyboard, setting, isNeeded] : cases) {
        C_StringList keyboards;
        keyboards.Add(keyboard);
        EXPECT_EQ(NeedsTouchKeyboardWith(keyboards, setting), isNeeded);
    }
    EXPECT_TRUE(NeedsTouchKeyboardWith({}, {}));
}

} // namespace
