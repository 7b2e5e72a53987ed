// What the user will answer, queued before anybody asks, and a record of what was asked.
//
//     Answers().Box(IDYES).Menu("Edit/Copy").File("C:\\Temp\\a.txt");
//     ...
//     EXPECT_EQ(Answers().Boxes()[0].text, u"Save?");
//
// A question without an answer fails the test and is answered "cancel"; nothing ever waits. A TestStage begins with empty
// queues, and fails the test when answers are left over.
#pragma once

#include "platform/dialog/choices.h"
#include "platform/dialog/message_box.h"

#include <functional>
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
    // Plays with a dialog that has just opened, with its loop running; the dialog must end. Without a part: presses a button.
    TestAnswers& Dialog(std::function<void(HWND dialog)> part);
    TestAnswers& Dialog(int button);

    // By texts ("Edit/Copy", "&" left out), by command, by positions. The real menu opens and gets keys.
    TestAnswers& Menu(std::string_view path);
    TestAnswers& MenuCommand(int command);
    TestAnswers& MenuPositions(std::vector<int> positions);
    TestAnswers& MenuKeys(std::vector<int> keys); // any keys, one after the other
    TestAnswers& CloseMenu();
    // Plays with the open menu by hand, with its loop running.
    TestAnswers& MenuPart(std::function<void()> part);

    TestAnswers& File(std::u16string path);
    TestAnswers& Folder(std::u16string path);
    TestAnswers& Color(COLORREF colour);
    TestAnswers& Font(const LOGFONT& font);
    TestAnswers& CancelFile();
    TestAnswers& CancelFolder();
    TestAnswers& CancelColor();
    TestAnswers& CancelFont();

    // --- What was asked ---

    const std::vector<MessageBoxQuestion>& Boxes() const { return mBoxes; }
    const std::vector<std::u16string>& Dialogs() const { return mDialogs; } // their captions
    const std::vector<MenuRecord>& Menus() const { return mMenus; }
    const std::vector<FileQuestion>& Files() const { return mFiles; } // as they were asked
    int Beeps() const { return mBeeps; }

    // Boxes and dialogs are drawn and wait for the test's clicks instead of queued answers.
    void LetBoxesAppear(bool on = true) { mBoxesAppear = on; }

    void Begin(); // by TestStage
    void End();

private:
    struct Queues;
    Queues& Queue();
    std::vector<MessageBoxQuestion> mBoxes;
    std::vector<std::u16string> mDialogs;
    std::vector<MenuRecord> mMenus;
    std::vector<FileQuestion> mFiles;
    int mBeeps = 0;
    bool mBoxesAppear = false;
};

TestAnswers& Answers();

} // namespace platform
