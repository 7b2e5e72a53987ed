// Users look for files and folders in a small home folder, type names of all kinds, and go from folder to folder. What
// they see and choose is compared with earlier runs.
#include "tests/dice.h"
#include "tests/outcomes.h"
#include "tests/platform/story.h"

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/list_box.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/system/paths.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>

namespace platform::any_files {

namespace {

// The numbers of the dialogs' controls, by which the steps below find them. They have to agree
// with those that the dialogs use, and the gaps leave out controls that these steps do not touch.
enum Item { kFolder = 100, kUpwards, kList, kName = 104, kType = 106 };

// A folder must stand before the ones inside it, because create_directory makes a single level.
constexpr const char* kFolders[] = {"Letters", "Letters/Old", "Bills"};
// Among them are names without an ending, with two dots, with a blank, hidden, and with an ending
// in capitals, to try how filters and default extensions treat them.
constexpr const char* kFiles[] = {"a.txt",         "b.bin",           "c",          "Dr. Meier", "order.tar.gz",
                                  "Letters/d.TXT", "Letters/d.pdf",   ".hidden",    "Bills/7",   "notes.md",
                                  "Letters/Old/e", "Letters/Old/x.y", "Bills/f.txt"};
// Existing and new names, patterns, folders, and paths through a folder that does not exist. The
// dice choose from this list, so a changed entry or order also changes the stories that are
// compared with earlier runs.
constexpr const char16_t* kNames[] = {
    u"",          u"a",       u"a.txt",      u"b",           u"b.bin",     u"new",       u"new.md", u"new.x y",
    u"new.12345", u"new.1a3", u"new.abcdef", u"new.a",       u"Dr. Meier", u"order.tar", u"~",      u"~/Letters",
    u"Letters",   u"Bills/7", u"*.txt",      u"*.b?n;*.md",  u"gone/x",    u"Letters/d", u"*",      u"D.txt",
    u"~/a.txt",   u"?",       u"7",          u"Letters/Old", u"new.",      u"15.03.2024"};
// Titles and patterns alternate between the bars, and a pattern may have several parts divided by
// semicolons. The empty filter and the title "Odd" without a pattern are the edge cases.
constexpr const char16_t* kFilters[] = {u"", u"Text|*.txt;*.md|All|*.*||", u"PDF|*.pdf|Text|*.txt||", u"All|*.*|Odd||",
                                        u"Any T|*.t*|Binary|*.bin|All|*.*"};

// The dialogs show the home folder as "~", so that its real place does not matter.
class Home
{
public:
    Home()
    {
        // mkdtemp writes the chosen name over the X letters, so this must be an array of its own
        // and not a pointer to a literal.
        char folder[] = "/tmp/files-XXXXXX";
        mFolder = mkdtemp(folder);
        for (const char* name : kFolders)
            std::filesystem::create_directory(mFolder + "/" + name);
        for (const char* name : kFiles)
            std::ofstream(mFolder + "/" + name) << name;
        setenv("HOME", mFolder.c_str(), 1);
        setenv("XDG_CONFIG_HOME", mFolder.c_str(), 1);
        // The folder chosen last may belong to an earlier home that has been removed, and it would
        // lead the first dialog there.
        ForgetChosenFolder();
    }
    ~Home()
    {
        setenv("HOME", mFormer.c_str(), 1);
        // A variable that was not set before must be removed again, as an empty one is not the
        // same.
        mFormerConfig ? setenv("XDG_CONFIG_HOME", mFormerConfig->c_str(), 1) : unsetenv("XDG_CONFIG_HOME");
        ForgetChosenFolder();
        std::filesystem::remove_all(mFolder);
    }
    // The temporary folder has another name in each run. Without this exchange the stories could
    // not be compared; the path of \Letters\new in the home folder becomes ~\Letters\new.
    std::u16string Inside(const std::u16string& path) const
    {
        const std::u16string own = UnmapPath(mFolder);
        return path.starts_with(own) ? u"~" + path.substr(own.size()) : path;
    }
    // Nothing is put in between, so the name has to bring its own leading backslash.
    std::u16string Path(const std::u16string& name) const { return UnmapPath(mFolder) + name; }

private:
    // The former values are read by these initializers because they run before the body of the
    // constructor, which changes both variables.
    const std::string mFormer = getenv("HOME") ? getenv("HOME") : "";
    const std::optional<std::string> mFormerConfig =
        getenv("XDG_CONFIG_HOME") ? std::optional<std::string>(getenv("XDG_CONFIG_HOME")) : std::nullopt;
    std::string mFolder;
};

std::u16string Entries(HWND list)
{
    std::u16string entries;
    const auto count = static_cast<WPARAM>(SendMessage(list, LB_GETCOUNT, 0, 0));
    for (WPARAM i = 0; i < count; ++i) {
        // LB_GETTEXT is not told the size of the buffer, so it must have room for the longest
        // entry and the closing zero.
        WCHAR entry[100] = {};
        SendMessage(list, LB_GETTEXT, i, reinterpret_cast<LPARAM>(entry));
        entries += entry + std::u16string(u"|");
    }
    return entries;
}

void TakeStep(Dice& dice, HWND dialog, Story& story)
{
    const auto press = [dialog](int id) { SendMessage(GetDlgItem(dialog, id), BM_CLICK, 0, 0); };
    switch (dice.UpTo(6)) {
    case 0: // goes on in the list, and opens what is there
        SetFocus(GetDlgItem(dialog, kList));
        // Zero is included, so the key is pressed at least once.
        for (int i = dice.UpTo(4); i >= 0; --i)
            Screen().Key(VK_DOWN);
        if (dice.OneIn(2))
            Screen().Key(VK_RETURN);
        break;
    case 1:
        if (DlgItemText(dialog, kFolder) != u"~") // what is above differs from machine to machine
            press(kUpwards);
        break;
    case 2:
        SetFocus(GetDlgItem(dialog, kType));
        Screen().Key(dice.OneIn(2) ? VK_DOWN : VK_UP);
        break;
    // All other numbers type a name and confirm it.
    default: {
        const char16_t* const name = dice.Pick(kNames);
        // Written before the click, because OK may bring up a message box, whose text then follows
        // the name in the story.
        story << "types" << name;
        SetDlgItemText(dialog, kName, name);
        press(IDOK);
    }
    }
}

// The name is hidden when a folder is wanted, and then contains its real place.
void Describe(HWND dialog, Story& story)
{
    const bool hasName = IsWindowVisible(GetDlgItem(dialog, kName));
    story << DlgItemText(dialog, kFolder) << (hasName ? DlgItemText(dialog, kName) : u"")
          << Entries(GetDlgItem(dialog, kList)) << '\n';
}

// The user takes these steps in the next dialog, until it closes.
void PlanSteps(Dice& dice, Story& story)
{
    // If the last dialog closed early, its remaining steps are still waiting and would act on the
    // next one.
    Screen().DropSteps();
    for (int i = 0; i < 8; ++i)
        Screen().Later([&] {
            // The dialog is described before the step is taken, so the story holds what the user
            // saw when choosing. ModalDialog() is asked when the step runs, since the dialog is
            // not open yet while the steps are planned.
            Describe(ModalDialog(), story);
            TakeStep(dice, ModalDialog(), story);
        });
    // After eight steps Cancel closes a dialog that is still open, so that the call which opened
    // it returns.
    Screen().Later([] { SendMessage(GetDlgItem(ModalDialog(), IDCANCEL), BM_CLICK, 0, 0); });
}

void AskForFile(Dice& dice, const Home& home, Story& story)
{
    // The empty path stands here twice and is therefore picked more often.
    constexpr const char16_t* kPaths[] = {u"", u"", u"\\a.txt", u"\\Letters\\new", u"\\gone\\a"};
    constexpr const char16_t* kExtensions[] = {u"", u"txt", u"pdf"};
    constexpr UINT kFlags[] = {0, OFN_OVERWRITEPROMPT, OFN_FILEMUSTEXIST, OFN_OVERWRITEPROMPT | OFN_FILEMUSTEXIST};
    // The members of a braced list are evaluated from left to right, so the dice are thrown in a
    // fixed order. The throws here and below must keep that order, or a seed tells another story.
    // The filter index is drawn without regard to the filter, so it can lie beyond its last entry.
    FileQuestion question{.save = dice.OneIn(2), .filter = dice.Pick(kFilters), .filterIndex = dice.Between(0, 3)};
    const std::u16string path = dice.Pick(kPaths);
    question.path = path.empty() ? u"" : home.Path(path);
    question.folder = dice.OneIn(2) ? u"" : home.Path(u"\\Letters");
    question.defaultExtension = dice.Pick(kExtensions);
    question.flags = dice.Pick(kFlags);
    // The answer comes back in the question itself. Path and filter index are written to the story
    // even after Cancel, which shows what a cancelled dialog leaves in them.
    const bool isChosen = ChooseFile(question);
    story << "file" << isChosen << home.Inside(question.path) << question.filterIndex << '\n';
}

void AskForFolder(Dice& dice, const Home& home, Story& story)
{
    FolderQuestion question{.prompt = u"Where?", .path = dice.OneIn(2) ? u"" : home.Path(u"\\Letters")};
    const bool isChosen = ChooseFolder(question);
    story << "folder" << isChosen << home.Inside(question.path) << '\n';
}

} // namespace

TEST(WantedFiles, AreFoundAsBefore)
{
    // Each seed has its own home, dice and story, and its own entry among the outcomes, so a
    // failure can be traced to one seed.
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        const TestStage stage(true);
        RegisterControls();
        SetChoiceHooks({});
        Dice dice(seed);
        Story story;
        const Home home;
        // The answers come from the same dice as the steps, so one more or one less message box
        // changes everything that follows in this story.
        const MessageBoxHook former = SetMessageBoxHook([&](const MessageBoxQuestion& question) {
            story << "box" << question.text << '\n';
            return dice.OneIn(2) ? IDYES : IDNO;
        });
        const DialogHook formerHook = SetDialogHook({}); // the dialogs wait for the steps
        for (int i = 0; i < 4; ++i) {                    // each begins where the one before ended
            PlanSteps(dice, story);
            dice.OneIn(4) ? AskForFolder(dice, home, story) : AskForFile(dice, home, story);
        }
        // Steps left over hold references to the dice and the story of this round, so they must be
        // gone before those are destroyed.
        Screen().DropSteps();
        SetMessageBoxHook(former);
        SetDialogHook(formerHook);
        ExpectOutcome("platform/outcomes.txt", "wanted files " + std::to_string(seed), story.Text());
    }
}

} // namespace platform::any_files
