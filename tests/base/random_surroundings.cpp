// What the program reads of its surroundings: the registry, settings of a deployment, keys and buttons, files and
// boxes.
#include "tests/base/random_texts.h"

#include "base/process/deployment.h"
#include "base/process/input_state.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"

#include "platform/dialog/message_box.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/testing/answers.h"
#include "platform/testing/stage.h"
#include "platform/window/input.h"
#include "platform/window/window.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

namespace client::random_surroundings {
namespace {

// Twelve random steps work on one store, so a later step can read, overwrite or list what an
// earlier one wrote. Whatever a step did, the same set of reads follows, and the story thus shows
// refused writes and side effects on other paths too.
std::string UseRegistry(Dice& dice)
{
    constexpr const char16_t* kPaths[] = {u"Dir",        u"dir", u"2\\GCDelay", u"2\\Other", u"\\3\\Deep\\Text",
                                          u"10\\Locked", u"3\\", u"",           u"100\\Free"};
    SetRegistryFile(""); // a store in memory
    std::string story;
    for (int i = 0; i < 12; ++i) {
        // Root 0 stands three times and 1 twice among the ten entries, so steps meet in the same
        // place more often.
        const int32_t root = dice.Pick(std::initializer_list<int32_t>{0, 0, 0, 1, 1, 5, 7, 3, -1, 16});
        const C_StringU path = dice.Pick(kPaths);
        // The draw gives 0 to 8: 0 and 1 write a text, 2 and 3 a number, 4 sometimes sets the
        // directory, and 5 to 8 only read.
        const int what = dice.UpTo(9);
        bool isWritten = false;
        if (what < 2)
            isWritten = RegWriteStringValue(path, root, dice.OneIn(4) ? u"" : u"C:\\some");
        else if (what < 4)
            isWritten = RegWriteDwordValue(path, root, static_cast<DWORD>(dice.UpTo(99)));
        else if (what == 4 && dice.OneIn(3))
            SetInstallationDirectory(dice.OneIn(2) ? u"" : u"C:\\host\\");
        // Writing takes the path before the root, reading the root before the path.
        story += ShownAll(" ", root, path, what, isWritten, RegReadStringValue(root, path),
                          RegReadDwordValue(root, path, 7), RegEnumProductValueNames(path).JoinU(u","),
                          RegEnumSubkeyNames(root, path).JoinU(u","), GetInstallationDirectory());
        const S_RegistryPath parts = SplitRegistryPath(path);
        story += ShownAll("", parts.key, parts.valueName);
    }
    // The directory outlives this call; left as it is, it would show up in the next story.
    SetInstallationDirectory({});
    return story;
}

// Each step changes one key, may change the click, the clock or the replayed state, and then
// records all queries. The draws 5 and 6 change nothing but the key.
std::string PressKeys(Dice& dice)
{
    TestStage stage;
    std::string story;
    int32_t skipped = 0;
    for (int i = 0; i < 8; ++i) {
        constexpr int kKeys[] = {VK_RBUTTON, VK_MBUTTON, VK_LBUTTON, VK_XBUTTON1, VK_XBUTTON2,
                                 VK_MENU,    VK_SHIFT,   VK_CONTROL, VK_CAPITAL};
        const int key = dice.Pick(kKeys);
        const bool isDown = dice.OneIn(2);
        stage.SetKey(key, isDown, dice.OneIn(3));
        const int what = dice.UpTo(7);
        if (what == 0)
            RememberClick(dice.Between(-1, 2));
        else if (what == 1)
            ForgetClick();
        else if (what == 2)
            EndClick();
        else if (what == 3)
            stage.Clock().Advance(static_cast<DWORD>(dice.Pick(std::initializer_list<int>{1, 31, 32, 100})));
        else if (what == 4)
            g_ReplayInputState = dice.OneIn(2) ? -1 : dice.UpTo(0x1000);
        skipped = dice.Between(-1, 3);
        story += ShownAll(" ", key, what, skipped, GetInputState(skipped), IsAltDown(), IsShiftDown(), IsCtrlDown(),
                          IsRightButtonDown());
    }
    // The replayed state and the remembered click are not part of the stage, so they are put back
    // by hand for the next story.
    g_ReplayInputState = -1;
    ForgetClick();
    return story;
}

// A row's story depends on the order and number of its draws; adding one in the middle changes
// everything after it.
constexpr S_RandomRow kRows[] = {{"registry", UseRegistry}, {"keys and buttons", PressKeys}};

TEST(RandomSurroundings, ComeOutAsBefore)
{
    ExpectRows("base/outcomes.txt", kRows, 200);
}

// The settings are added from the weakest to the strongest while the weaker ones stay in place.
// Each check therefore proves that one source goes before another: the user's before the
// machine's, and the environment before both.
TEST(Deployment, TheUsersSettingGoesBeforeTheMachines)
{
    SetRegistryFile("");
    const auto write = [](HKEY root, const char16_t* text) {
        HKEY key = 0;
        RegCreateKeyEx(root, u"Software\\Quarn\\Deployment", 0, nullptr, 0, KEY_WRITE, nullptr, &key, nullptr);
        // Eight bytes are three characters of two bytes and the closing zero, so the texts written
        // here must have exactly three letters.
        RegSetValueEx(key, u"SOME_KEY", 0, REG_SZ, reinterpret_cast<const BYTE*>(text), 8);
        RegCloseKey(key);
    };
    EXPECT_TRUE(GetDeploymentSetting("SOME_KEY").IsNull());
    write(HKEY_LOCAL_MACHINE, u"all");
    EXPECT_EQ(GetDeploymentSetting("SOME_KEY"), "all");
    write(HKEY_CURRENT_USER, u"own");
    EXPECT_EQ(GetDeploymentSetting("SOME_KEY"), "own");
    setenv("DESKFRONT_SOME_KEY", "now", 1);
    EXPECT_EQ(GetDeploymentSetting("SOME_KEY"), "now");
    // The environment belongs to the whole process, so later tests would find the variable.
    unsetenv("DESKFRONT_SOME_KEY");
}

TEST(MessageBoxes, AreAnsweredWithoutAScreenSoThatNothingRepeatsForEver)
{
    const MessageHandler former = SetMessageHandler({});
    // Where a retry is offered the answer is to cancel or abort, as a caller that loops on IDRETRY
    // would never come to an end.
    const std::pair<UINT, int32_t> cases[] = {
        {MB_OK, IDOK},           {MB_OKCANCEL, IDOK},        {MB_YESNO, IDYES},
        {MB_YESNOCANCEL, IDYES}, {MB_RETRYCANCEL, IDCANCEL}, {MB_ABORTRETRYIGNORE, IDABORT}};
    for (const auto& [kind, answer] : cases) {
        // Only one capture of stderr can run at a time; each round ends its own by fetching the
        // text.
        testing::internal::CaptureStderr();
        EXPECT_EQ(ShowMessage(0, u"Text", u"Title", kind), answer) << kind;
        EXPECT_EQ(testing::internal::GetCapturedStderr(), "Title: Text\n");
    }
    SetMessageHandler(former);
}

TEST(MessageBoxes, BelongToTheWindowThatAsks)
{
    const TestStage stage;
    const auto open = [](const char16_t* title) {
        return CreateWindow(nullptr, title, WS_POPUP | WS_VISIBLE, 0, 0, 100, 100, 0, 0, 0, nullptr);
    };
    // The desk is the active window, the other one is not, which tells a given owner from one that
    // was looked up.
    const HWND other = open(u"Other"), desk = open(u"Desk");
    SetActiveWindow(desk);
    const auto ask = [](HWND owner) {
        // The answer has to be ready before the box is shown. The caption is passed empty, so the
        // one recorded comes from the owner's title.
        Answers().Box(IDOK);
        ShowMessageBox(owner, u"Text", C_StringU(), MB_OK);
        return std::pair(Answers().Boxes().back().owner, Answers().Boxes().back().caption);
    };
    EXPECT_EQ(ask(other), std::pair(other, std::u16string(u"Other")));
    EXPECT_EQ(ask(0), std::pair(desk, std::u16string(u"Desk")));
    // The active window belongs to a thread, and the new thread has none, so its box stays without
    // an owner.
    std::thread([&] { EXPECT_EQ(ask(0).first, 0u) << "windows of other threads stay usable"; }).join();
}

TEST(TemporaryFiles, HaveNamesOfTheirOwnAndAreOpened)
{
    const TestStage stage;
    const C_StringU path = MakeUniqueTempFileName(u"list", u"txt");
    EXPECT_TRUE(path.StartsWith(GetTempDirectory().Concat(u"list_")));
    EXPECT_TRUE(path.EndsWith(u".txt"));
    // The last character of the directory is its backslash; the first check relies on it when it
    // appends the name directly.
    EXPECT_EQ(path[GetTempDirectory().GetLength() - 1], u'\\');
    std::string seen;
    // The starter reads the file while it is being opened, not afterwards. It refers to a local
    // variable and must be replaced before that goes away.
    const auto former = SetProgramStarter([&](const ProgramStart& start) {
        std::getline(std::ifstream(MapPath(start.program)), seen);
        return true;
    });
    OpenAsTemporaryFile(u"list", u"txt", "content");
    SetProgramStarter(former);
    EXPECT_EQ(seen, "content");
}

} // namespace
} // namespace client::random_surroundings
