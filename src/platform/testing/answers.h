// What the user will answer, queued before anybody asks, and a record of what was asked.
//
//     Answers().Box(IDYES).Menu("Edit/Copy").File(u"C:\\Temp\\a.txt");
//     ...
//     EXPECT_EQ(Answers().Boxes()[0].text, u"Save?");
//
// A question without an answer fails the test and is answered "cancel"; nothing ever waits. Each TestStage begins with
// empty queues, and fails the test when answers are left over.
#pragma once

#include "platform/dialog/choices.h"
#include "platform/dialog/message_box.h"
#include "platform/menu/menu.h"

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct MenuRecord
{
    HWND owner = 0;
    std::vector<std::u16string> items; // texts without "&"; "-" for a separator
};

class TestAnswers
{
public:
    // --- Queues, each in the order of the questions ---

    TestAnswers& Box(int button);
    // Any other dialog, and boxes that appear: a part that plays with it while its loop runs, or just a button.
    // Screen() does inside a part what it does outside.
    TestAnswers& Dialog(std::function<void(HWND dialog)> part);
    TestAnswers& Dialog(int button);

    // By texts ("Edit/Copy", "&" left out), by command, by positions. The menu really opens.
    TestAnswers& Menu(std::string_view path);
    TestAnswers& MenuCommand(int command);
    TestAnswers& MenuPositions(std::vector<int> positions);
    TestAnswers& MenuKeys(std::vector<int> keys); // any keys, one after the other
    TestAnswers& CloseMenu();
    TestAnswers& MenuPart(std::function<void()> part); // plays with the open menu by hand

    // Nothing stands for "cancel".
    TestAnswers& File(std::optional<std::u16string> path);
    TestAnswers& Folder(std::optional<std::u16string> path);
    TestAnswers& Color(std::optional<COLORREF> colour);
    TestAnswers& Font(std::optional<LOGFONT> font);

    // Boxes are drawn and want clicks (see Dialog) instead of queued answers.
    void LetBoxesAppear(bool on = true) { mBoxesAppear = on; }

    // --- What was asked ---

    const std::vector<MessageBoxQuestion>& Boxes() const { return mBoxes; }
    const std::vector<std::u16string>& Dialogs() const { return mDialogs; } // their captions
    const std::vector<MenuRecord>& Menus() const { return mMenus; }         // each that opened, submenus too
    const std::vector<FileQuestion>& Files() const { return mFiles; }       // as they were asked

    void Begin(); // by TestStage
    void End();

private:
    // Answers the next step for the menu that waits; nothing when the answer is complete.
    using MenuPlan = std::function<std::optional<MenuStep>(HMENU menu)>;

    int AnswerBox(const MessageBoxQuestion& question);
    bool AnswerDialog(HWND dialog);
    MenuStep AnswerMenu(HMENU menu, HWND owner, bool isNew);
    TestAnswers& Plan(MenuPlan plan);

    std::deque<int> mBoxAnswers;
    std::deque<std::function<void(HWND)>> mDialogParts;
    struct PlannedMenu
    {
        MenuPlan plan;
        bool begun = false;
    };
    std::deque<PlannedMenu> mMenuPlans;
    std::deque<std::optional<std::u16string>> mFileAnswers;
    std::deque<std::optional<std::u16string>> mFolderAnswers;
    std::deque<std::optional<COLORREF>> mColourAnswers;
    std::deque<std::optional<LOGFONT>> mFontAnswers;

    std::vector<MessageBoxQuestion> mBoxes;
    std::vector<std::u16string> mDialogs;
    std::vector<MenuRecord> mMenus;
    std::vector<FileQuestion> mFiles;
    bool mBoxesAppear = false;
};

TestAnswers& Answers();

} // namespace platform
