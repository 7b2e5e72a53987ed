// Queues the user's answers before the program asks, and records the questions.
//
//     Answers().Box(IDYES).Menu("Edit/Copy").File(u"C:\\Temp\\a.txt");
//     ...
//     EXPECT_EQ(Answers().Boxes()[0].text, u"Save?");
//
// A question without an answer fails the test and is cancelled, so a test never waits. Each TestStage begins with empty
// queues, and fails the test when answers are left over.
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
    // Answers other dialogs, and message boxes that are shown. The function acts as the user while the dialog's loop
    // runs, and can use Screen() as usual. The other form just presses a button.
    TestAnswers& Dialog(std::function<void(HWND dialog)> part);
    TestAnswers& Dialog(int button);

    // These choose a menu item by its texts ("Edit/Copy", without "&"), by its command or by positions. The menu is
    // really opened.
    TestAnswers& Menu(std::string_view path);
    TestAnswers& MenuCommand(int command);
    TestAnswers& MenuKeys(std::vector<int> keys); // presses these keys one after the other
    TestAnswers& CloseMenu();
    TestAnswers& MenuPart(std::function<void()> part); // lets the function use the open menu

    // std::nullopt means that the user cancels.
    TestAnswers& File(std::optional<std::u16string> path);
    TestAnswers& Folder(std::optional<std::u16string> path);
    TestAnswers& Color(std::optional<COLORREF> colour);
    TestAnswers& Font(std::optional<LOGFONT> font);

    // Message boxes are shown and must be clicked (see Dialog), instead of taking queued answers.
    void LetBoxesAppear(bool on = true) { mBoxesAppear = on; }

    // --- What was asked ---

    const std::vector<MessageBoxQuestion>& Boxes() const { return mBoxes; }
    const std::vector<std::u16string>& Dialogs() const { return mDialogs; } // their captions
    const std::vector<MenuRecord>& Menus() const { return mMenus; }         // all menus that opened, including submenus
    const std::vector<FileQuestion>& Files() const { return mFiles; }       // the questions as they were asked

    void Begin(); // called by TestStage
    void End();

private:
    // Returns the next step for the waiting menu, or nothing when the answer is complete.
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
