/*
 * Puts a test in the user's place: it keeps queues of answers and gives them to the program
 * through hooks. Begin installs the hooks, and each question then takes the front of its queue.
 * Boxes and choices get a value at once, while a dialog's part becomes a step of Screen(), which
 * runs once the dialog's loop waits. A menu's answer is a plan, called again and again with the
 * waiting menu until it returns nothing. End counts what is left, removes the hooks and empties
 * the object.
 */
#include "platform/testing/answers.h"

#include "platform/dialog/dialog.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace platform {

namespace {

std::u16string WithoutMarks(std::u16string text)
{
    std::erase(text, u'&');
    return text;
}

// The shortcut after the tab is cut off as well: "&Copy\tCtrl+C" becomes "Copy". Without a tab,
// find returns npos and the whole text stays.
std::u16string ItemText(HMENU menu, int position)
{
    const std::u16string text = WithoutMarks(MenuText(menu, static_cast<UINT>(position), MF_BYPOSITION));
    return text.substr(0, text.find(u'\t'));
}

// Returns the answer that the Escape key gives.
int AnswerOfEscape(UINT style)
{
    // The mask drops the bits for icon and default button, so MB_YESNO | MB_ICONQUESTION still
    // gives IDNO.
    switch (style & MB_TYPEMASK) {
    case MB_OK: return IDOK;
    case MB_ABORTRETRYIGNORE: return IDABORT;
    case MB_YESNO: return IDNO;
    default: return IDCANCEL;
    }
}

// Searches submenus to any depth. The submenu is asked for first because an item that opens one
// has no command of its own to compare.
bool HasCommand(HMENU menu, int position, UINT command)
{
    const HMENU submenu = GetSubMenu(menu, position);
    if (!submenu)
        return GetMenuItemID(menu, position) == command;
    for (int i = 0; i < GetMenuItemCount(submenu); ++i)
        if (HasCommand(submenu, i, command))
            return true;
    return false;
}

// Cancel has two causes: an empty queue, which also fails the test, and a queued std::nullopt,
// which does not. Otherwise `accept` writes the answer into the question, where the asking code
// finds it.
template <class Answer, class Question, class Accept>
Choice Take(std::deque<Answer>& answers, const char* kind, Question& question, Accept accept)
{
    if (answers.empty()) {
        ADD_FAILURE() << "nobody answers the " << kind << " dialog";
        return Choice::Cancel;
    }
    const Answer answer = std::move(answers.front());
    answers.pop_front();
    if (!answer)
        return Choice::Cancel;
    accept(question, *answer);
    return Choice::Accept;
}

} // namespace

TestAnswers& Answers()
{
    static TestAnswers answers;
    return answers;
}

// --- Queues ---------------------------------------------------------------------------------------------------------

TestAnswers& TestAnswers::Box(int button)
{
    mBoxAnswers.push_back(button);
    return *this;
}

TestAnswers& TestAnswers::Dialog(std::function<void(HWND dialog)> part)
{
    mDialogParts.push_back(std::move(part));
    return *this;
}

TestAnswers& TestAnswers::Dialog(int button)
{
    return Dialog([button](HWND dialog) {
        // The button is looked up when the dialog is open, not when the answer is queued. If it is
        // missing, the test fails and this answer does not close the dialog.
        const HWND item = GetDlgItem(dialog, button);
        if (item)
            SendMessage(item, BM_CLICK, 0, 0);
        else
            ADD_FAILURE() << "the dialog has no button " << button;
    });
}

TestAnswers& TestAnswers::Plan(MenuPlan plan)
{
    mMenuPlans.push_back({std::move(plan)});
    return *this;
}

TestAnswers& TestAnswers::Menu(std::string_view path)
{
    // `rest` lives in the plan from call to call. For "Edit/Copy", the first call looks for "Edit"
    // and the second for "Copy" in the submenu that has opened; the third finds `rest` empty and
    // ends the plan.
    return Plan([rest = WideFromUtf8(path)](HMENU menu) mutable -> std::optional<MenuStep> {
        if (rest.empty())
            return {};
        const std::u16string text = rest.substr(0, rest.find(u'/'));
        // The 1 is for the slash. At the last part there is none, and erase stops at the end of
        // the text.
        rest.erase(0, text.size() + 1);
        for (int i = 0; i < GetMenuItemCount(menu); ++i)
            if (ItemText(menu, i) == text)
                return MenuStep{MenuStep::Choose, i};
        ADD_FAILURE() << "the menu has no item \"" << Utf8FromWide(text) << '"';
        return MenuStep{MenuStep::Close};
    });
}

TestAnswers& TestAnswers::MenuCommand(int command)
{
    return Plan([command, done = false](HMENU menu) mutable -> std::optional<MenuStep> {
        if (done)
            return {};
        for (int i = 0; i < GetMenuItemCount(menu); ++i)
            if (HasCommand(menu, i, static_cast<UINT>(command))) {
                // Choosing an item with a submenu only opens it, so the plan goes on and searches
                // that submenu at the next call.
                done = !GetSubMenu(menu, i);
                return MenuStep{MenuStep::Choose, i};
            }
        ADD_FAILURE() << "the menu has no command " << command;
        return MenuStep{MenuStep::Close};
    });
}

TestAnswers& TestAnswers::MenuKeys(std::vector<int> keys)
{
    // `next` counts the keys already given. With two keys, the third call returns nothing and so
    // ends the plan.
    return Plan([keys, next = size_t{0}](HMENU) mutable -> std::optional<MenuStep> {
        return next < keys.size() ? std::optional(MenuStep{MenuStep::Key, keys[next++]}) : std::nullopt;
    });
}

TestAnswers& TestAnswers::CloseMenu()
{
    return Plan([done = false](HMENU) mutable {
        // exchange returns the old value: false at the first call, which closes the menu, then
        // true, which ends the plan.
        return std::exchange(done, true) ? std::nullopt : std::optional(MenuStep{MenuStep::Close});
    });
}

TestAnswers& TestAnswers::MenuPart(std::function<void()> part)
{
    return Plan([part = std::move(part)](HMENU) mutable -> std::optional<MenuStep> {
        if (!part)
            return {};
        // `part` is emptied before the function runs, so the function runs once even if it makes
        // the menu ask for its next step meanwhile.
        std::exchange(part, nullptr)();
        return MenuStep{};
    });
}

TestAnswers& TestAnswers::File(std::optional<std::u16string> path)
{
    mFileAnswers.push_back(std::move(path));
    return *this;
}

TestAnswers& TestAnswers::Folder(std::optional<std::u16string> path)
{
    mFolderAnswers.push_back(std::move(path));
    return *this;
}

TestAnswers& TestAnswers::Color(std::optional<COLORREF> colour)
{
    mColourAnswers.push_back(colour);
    return *this;
}

TestAnswers& TestAnswers::Font(std::optional<LOGFONT> font)
{
    mFontAnswers.push_back(font);
    return *this;
}

// --- Answering ------------------------------------------------------------------------------------------------------

int TestAnswers::AnswerBox(const MessageBoxQuestion& question)
{
    mBoxes.push_back(question);
    // 0 is the number of no button; it lets the box appear. Answers queued with Box are then not
    // used up, and End would report them.
    if (mBoxesAppear)
        return 0;
    if (mBoxAnswers.empty()) {
        ADD_FAILURE() << "nobody answers the box \"" << Utf8FromWide(question.text) << '"';
        return AnswerOfEscape(question.style);
    }
    const int answer = mBoxAnswers.front();
    mBoxAnswers.pop_front();
    return answer;
}

bool TestAnswers::AnswerDialog(HWND dialog)
{
    mDialogs.push_back(WindowText(dialog));
    if (mDialogParts.empty()) {
        // Steps queued with Later may still deal with the dialog, so a missing answer is no
        // failure yet.
        if (Screen().HasSteps())
            return false;
        ADD_FAILURE() << "nobody answers the dialog \"" << Utf8FromWide(WindowText(dialog)) << '"';
        return true;
    }
    // The dialog's loop does not run yet, so the part cannot act here. It goes behind the steps
    // that are already queued.
    Screen().Later([part = std::move(mDialogParts.front()), dialog] { part(dialog); });
    mDialogParts.pop_front();
    return false;
}

MenuStep TestAnswers::AnswerMenu(HMENU menu, HWND owner, bool isNew)
{
    // A menu asks before each step but is recorded just once, when it is new.
    if (isNew) {
        MenuRecord record{owner, {}};
        for (int i = 0; i < GetMenuItemCount(menu); ++i)
            record.items.push_back(
                GetMenuState(menu, static_cast<UINT>(i), MF_BYPOSITION) & MF_SEPARATOR ? u"-" : ItemText(menu, i));
        mMenus.push_back(std::move(record));
    }
    // Plans that are complete were for earlier menus and are dropped.
    for (; !mMenuPlans.empty(); mMenuPlans.pop_front()) {
        // Set before the call, because End counts only plans that no menu has asked. A plan whose
        // last step closed the menu stays in the queue: after "Edit/Copy" has chosen Copy, nobody
        // asks again until the next menu, which drops it.
        mMenuPlans.front().begun = true;
        if (const std::optional<MenuStep> step = mMenuPlans.front().plan(menu))
            return *step;
    }
    // A queued step or a timer can still change something, so the menu goes on waiting. Otherwise
    // it would wait forever, and is closed.
    if (Screen().HasSteps() || ThreadQueue::Current().NextTimer() != kNever)
        return {};
    ADD_FAILURE() << "nobody answers the menu";
    return {MenuStep::Close};
}

// --- Begin and end of a test -----------------------------------------------------------------------------------------

void TestAnswers::Begin()
{
    *this = TestAnswers();
    // The hooks keep `this`. That holds across tests because Answers() returns one static object,
    // which Begin and End overwrite in place.
    SetMessageBoxHook([this](const MessageBoxQuestion& question) { return AnswerBox(question); });
    SetDialogHook([this](HWND dialog) { return AnswerDialog(dialog); });
    SetMenuHook([this](HMENU menu, HWND owner, bool isNew) { return AnswerMenu(menu, owner, isNew); });
    ChoiceHooks hooks;
    hooks.file = [this](FileQuestion& question) {
        // Copied before Take writes the chosen path into the question.
        mFiles.push_back(question);
        return Take(mFileAnswers, "file", question,
                    [](FileQuestion& asked, const std::u16string& path) { asked.path = path; });
    };
    hooks.folder = [this](FolderQuestion& question) {
        return Take(mFolderAnswers, "folder", question,
                    [](FolderQuestion& asked, const std::u16string& path) { asked.path = path; });
    };
    hooks.colour = [this](ColorQuestion& question) {
        return Take(mColourAnswers, "colour", question,
                    [](ColorQuestion& asked, COLORREF colour) { asked.colour = colour; });
    };
    hooks.font = [this](FontQuestion& question) {
        return Take(mFontAnswers, "font", question,
                    [](FontQuestion& asked, const LOGFONT& font) { asked.font = font; });
    };
    SetChoiceHooks(std::move(hooks));
}

void TestAnswers::End()
{
    const auto menus =
        std::count_if(mMenuPlans.begin(), mMenuPlans.end(), [](const PlannedMenu& menu) { return !menu.begun; });
    // Plans are counted apart from the other queues, where whatever is still there was never asked
    // for.
    const size_t left = static_cast<size_t>(menus) + mBoxAnswers.size() + mDialogParts.size() + mFileAnswers.size() +
                        mFolderAnswers.size() + mColourAnswers.size() + mFontAnswers.size();
    if (left)
        ADD_FAILURE() << left << " answers were queued and never asked for";
    SetMessageBoxHook(nullptr);
    SetDialogHook(nullptr);
    SetMenuHook(nullptr);
    SetChoiceHooks({});
    *this = TestAnswers();
}

} // namespace platform
