// Random users open and answer dialogs with random controls, message boxes, and the dialogs for colours and searching.
// What is seen and what the program hears is compared with earlier runs.
#include "tests/outcomes.h"
#include "tests/platform/drawing_dice.h"
#include "tests/platform/story.h"

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/static.h"
#include "platform/controls/up_down.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/find_replace.h"
#include "platform/dialog/message_box.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/testing/random_user.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"

#include <gtest/gtest.h>

namespace platform::any_dialogs {

namespace {

// The desk's window fills this whole monitor, so its client coordinates are also screen
// coordinates.
constexpr RECT kScreen = {0, 0, 440, 240};
// An ampersand marks the access key and a doubled one stands for itself. DialogProcedure reads
// these texts with id % 6, so there must be at least six.
constexpr const char16_t* kTexts[] = {u"&Name", u"&Save", u"a", u"One line\nand another", u"&First && last", u"12"};

// A repeated entry, such as the plain radio button, is simply another chance to be picked. Changes
// to this list can change what a seed builds, and with it the stored outcomes.
constexpr struct
{
    const WCHAR* className;
    DWORD style;
} kItems[] = {
    {WC_STATIC, 0},
    {WC_STATIC, SS_CENTERIMAGE},
    {WC_EDIT, kTab | WS_BORDER},
    {WC_EDIT, kTab | ES_MULTILINE | WS_BORDER},
    {WC_BUTTON, kTab},
    {WC_BUTTON, kTab | BS_DEFPUSHBUTTON},
    {WC_BUTTON, kTab | BS_AUTOCHECKBOX},
    {WC_BUTTON, kTab | BS_AUTORADIOBUTTON | WS_GROUP},
    {WC_BUTTON, BS_AUTORADIOBUTTON},
    {WC_BUTTON, BS_AUTORADIOBUTTON},
    {WC_BUTTON, BS_GROUPBOX},
    {WC_LISTBOX, kTab | WS_BORDER | LBS_NOTIFY},
    {WC_COMBOBOX, kTab | CBS_DROPDOWNLIST},
    {WC_COMBOBOX, kTab | CBS_DROPDOWN},
    {UPDOWN_CLASS, UDS_SETBUDDYINT | UDS_AUTOBUDDY | UDS_ALIGNRIGHT},
};

// These numbers are the control ids and captions of the desk's buttons, and come back in
// WM_COMMAND. They start at 1, and kCommands ends the loop that makes the buttons.
enum Command { kBox = 1, kDialog, kModeless, kColour, kFind, kReplace, kCommands };

// A window with a button for each command. Clicks open dialogs, whose answers go into a story that
// Go hands out. The window procedures find the object through sDesk, so two desks must not live at
// the same time.
class Desk
{
public:
    explicit Desk(uint32_t seed)
        : mDice(seed)
    {
        // Set before the window exists, because CreateWindow already sends messages to Procedure.
        // Until it returns, mWindow is 0 and those messages get the default treatment.
        sDesk = this;
        WNDCLASS windowClass;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = u"dialog desk";
        RegisterClass(&windowClass);
        mWindow = CreateWindow(u"dialog desk", u"", WS_POPUP | WS_VISIBLE, 0, 0, kScreen.right, kScreen.bottom, 0, 0, 0,
                               nullptr);
        // Command 1 reaches from 0 to 70 and command 6 from 365 to 435, so the row fits into the
        // 440 columns.
        for (int command = kBox; command < kCommands; ++command)
            CreateWindow(WC_BUTTON, Format(u"%d", command).c_str(), WS_CHILD | WS_VISIBLE, (command - 1) * 73, 0, 70,
                         300, mWindow, static_cast<HMENU>(command), 0, nullptr);
    }
    ~Desk()
    {
        // The windows go while sDesk still points here, since DialogProcedure uses it without
        // asking whether it is set.
        DestroyWindow(mWindow);
        sDesk = nullptr;
    }
    Desk(const Desk&) = delete;
    Desk& operator=(const Desk&) = delete;

    // Lets waiting work and drawing finish before it looks, then joins what the program heard with
    // a digest of the whole screen.
    std::string Go()
    {
        Screen().Run();
        const std::vector<uint32_t> pixels = Screen().Pixels();
        // The exchange leaves an empty story behind, so that the next call tells just what is new.
        return std::exchange(mStory, {}).Text() + DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]);
    }

private:
    // Boxes, modal dialogs and the colour dialog return after the user's answer. Therefore what he
    // does inside them stands in the story between "open" and the result.
    void Open(int command)
    {
        mStory << "open" << command;
        switch (command) {
        case kBox: {
            // Two of these are combined. MB_DEFBUTTON2 is 0x100, so its double chooses the third
            // button, and both together give 0x300, the fourth.
            constexpr UINT kFlags[] = {MB_CLOSEMEANSNO, MB_DEFBUTTON2, 2 * MB_DEFBUTTON2, MB_TASKMODAL, MB_TOPMOST, 0};
            // The buttons are in the lowest four bits of the style and the icon in the next four:
            // kind 3 and icon 2 give 0x23, a question with Yes, No and Cancel.
            const auto [kind, icon] = mDice.Numbers<2>(0, 6);
            const HWND owner = mDice.OneIn(4) ? 0 : mWindow;
            const UINT style = static_cast<UINT>(kind | icon << 4) | mDice.Pick(kFlags) | mDice.Pick(kFlags) |
                               (owner ? 0 : MB_TASKMODAL);
            const WCHAR* const text = mDice.Pick(kTexts);
            const int answer = MessageBox(owner, text, mDice.OneIn(3) ? nullptr : u"A box", style);
            mStory << "answer" << style << answer;
            break;
        }
        case kDialog:
        case kModeless: OpenDialog(command == kDialog); break;
        case kColour: {
            // The question carries the first colour in and the chosen one out. It is written down
            // after a cancel too, where a changed colour would be noticed.
            ColorQuestion question{mWindow, mDice.Colour()};
            const bool isChosen = ChooseColor(question);
            mStory << "colour" << isChosen << question.colour;
            break;
        }
        case kFind:
        case kReplace:
            // The open search dialog still works with mQuestion, which must not be overwritten
            // under it. After it is closed, its old handle is no window and a new one may open.
            if (IsWindow(mSearch))
                break;
            mQuestion = {mWindow, static_cast<DWORD>(mDice.UpTo(8)), mDice.OneIn(2) ? u"" : u"words"};
            mSearch = command == kFind ? FindText(&mQuestion) : ReplaceText(&mQuestion);
            break;
        default: break;
        }
    }

    void OpenDialog(bool isModal)
    {
        std::vector<DialogItem> items;
        // Nine items stand in three columns and rows: id 5 has index 4 and lies at 74, 38. Widths
        // up to 60 and halved heights up to 30 stay within the steps of 70 and 34.
        for (int id = 1; id <= 9; ++id) {
            const auto& [className, style] = mDice.Pick(kItems);
            constexpr DWORD kStates[] = {0, 0, 0, 0, 0, WS_DISABLED, kDialogItemHidden};
            const auto [width, height] = mDice.Numbers<2>(20, 60);
            const int index = id - 1;
            const DWORD state = id <= IDCANCEL ? 0 : mDice.Pick(kStates); // the user must get out
            items.push_back({id, className, style | state, static_cast<short>(index % 3 * 70 + 4),
                             static_cast<short>(index / 3 * 34 + 4), static_cast<short>(width),
                             static_cast<short>(height / 2), mDice.Pick(kTexts)});
        }
        constexpr DWORD kStyles[] = {0, 0, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_CENTER, WS_POPUP | DS_MODALFRAME};
        DialogTemplate dialog{u"Any dialog", mDice.Pick(kStyles), 214, 110, items};
        // A modeless dialog is not shown by a loop of its own, so it needs WS_VISIBLE. The system
        // menu gives the user a way to close it.
        if (!isModal)
            dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE;
        dialog.points = mDice.Between(7, 10);
        const POINT place = mDice.OneIn(2) ? POINT{} : mDice.Point(0, 90);
        dialog.x = static_cast<short>(place.x);
        dialog.y = static_cast<short>(place.y);
        // Without a procedure, the dialog manager alone must handle the keys and clicks, and the
        // story has no "begin" or "item".
        const bool hasProcedure = !mDice.OneIn(4);
        const DialogStart start{mWindow, hasProcedure ? DialogProcedure : nullptr, mDice.UpTo(2)};
        if (isModal) {
            const LONG_PTR result = RunDialog(dialog, start);
            mStory << "result" << result;
        } else {
            mStory << (CreateDialogWindow(dialog, start) != 0);
        }
    }

    // Ends with OK, Cancel and the fourth item; the fifth one moves the focus, and the sixth changes things.
    static LRESULT DialogProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam)
    {
        Story& story = sDesk->mStory;
        if (message == WM_INITDIALOG) {
            RECT units = {4, 8, 40, 80};
            // The left and top edges are 4 and 8 units, which become the average width and the
            // height of a character. The conversion is done before units is written, as << works
            // from left to right.
            story << "begin" << lParam << MapDialogRect(dialog, &units) << units;
            // List boxes and combo boxes have different messages for the same thing, so both are
            // tried on every item, whatever its class. Item 6 gets the first text again.
            for (int id = 1; id <= 9; ++id)
                for (const UINT add : {LB_ADDSTRING, CB_ADDSTRING})
                    SendDlgItemMessage(dialog, id, add, 0, reinterpret_cast<LPARAM>(kTexts[id % 6]));
            // The drawn number also decides about the focus: anything but zero lets the dialog
            // manager set it.
            return lParam;
        }
        if (message != WM_COMMAND)
            return FALSE;
        const int id = LOWORD(wParam);
        WCHAR text[8] = {};
        // The short buffer holds seven characters and the end, so "&First && last" is cut after
        // "&First " while DlgItemText is asked for the whole text.
        story << "item" << id << HIWORD(wParam) << DlgItemText(dialog, id) << GetDlgItemText(dialog, id, text, 8)
              << std::u16string(text) << IsDlgButtonChecked(dialog, id) << SendMessage(dialog, DM_GETDEFID, 0, 0);
        // BN_CLICKED is 0. The Escape key, which arrives as IDCANCEL with a zero there, therefore
        // passes as well.
        if (HIWORD(wParam) != BN_CLICKED)
            return TRUE;
        if (id == IDOK || id == IDCANCEL || id == 4)
            story << EndDialog(dialog, id);
        else if (id == 5)
            SendMessage(dialog, WM_NEXTDLGCTL, 1, 0);
        else if (id == 6)
            story << CheckDlgButton(dialog, 7, BST_CHECKED) << SetDlgItemText(dialog, 8, u"changed");
        return TRUE;
    }

    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        if (!sDesk || !sDesk->mWindow)
            return DefWindowProc(window, message, wParam, lParam);
        // The number of this message is registered while the program runs, so it cannot be a case
        // label. Its lParam points to the question given to the search dialog.
        if (message == RegisterWindowMessage(FINDMSGSTRING)) {
            const auto& question = *reinterpret_cast<const FINDREPLACE*>(lParam);
            sDesk->mStory << "search" << question.flags << question.find << question.replace;
            return 0;
        }
        if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED)
            sDesk->Open(LOWORD(wParam));
        return DefWindowProc(window, message, wParam, lParam);
    }

    static inline Desk* sDesk = nullptr;
    // Each draw moves the dice on. A draw that is added, dropped or moved changes all that follows
    // for the same seed.
    DrawingDice mDice;
    Story mStory;
    HWND mWindow = 0;
    HWND mSearch = 0;
    // A member and not a local variable, because the search dialog uses it long after Open has
    // returned.
    FINDREPLACE mQuestion;
};

} // namespace

class RandomDialogs : public testing::TestWithParam<int>
{
};

TEST_P(RandomDialogs, BehaveAsBefore)
{
    for (int i = 0; i < 4; ++i) {
        // Twelve parameters with four seeds each give 0 to 47: parameter 11 runs 44 to 47.
        const int seed = GetParam() * 4 + i;
        // Made first and so destroyed last, after the user and the desk that work on it.
        const TestStage stage(true);
        SetMonitors({{kScreen, kScreen}});
        Answers().LetBoxesAppear();
        SetChoiceHooks({});
        RegisterControls();
        Desk desk(static_cast<uint32_t>(seed));
        RandomUser user(
            static_cast<uint32_t>(seed), [&] { return desk.Go(); }, 60);
        ExpectOutcome("platform/outcomes.txt", "dialogs " + std::to_string(seed), user.Work());
    }
}

INSTANTIATE_TEST_SUITE_P(All, RandomDialogs, testing::Range(0, 12));

} // namespace platform::any_dialogs
