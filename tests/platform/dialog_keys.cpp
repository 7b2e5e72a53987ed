// Dialogs that are built from tables, used by keyboard, and closed with a result.
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/dialog_texts.h"
#include "platform/dialog/find_replace.h"
#include "platform/dialog/tray_icon.h"
#include "platform/draw/text.h"
#include "platform/system/files.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/testing/captions.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace platform {
namespace {

// The columns are id, class, style, position and size in dialog units, and text. The order of the
// rows is also the order of Tab. WS_GROUP begins a group that lasts until the next row with
// WS_GROUP, so 11 and 12 belong together and 13 starts anew. The label has id -1 and stands right
// before the field, because its letter N leads to the control that follows it.
const DialogItem kItems[] = {
    {-1, WC_STATIC, 0, 7, 7, 40, 10, {u"&Name:"}},
    {10, WC_EDIT, WS_TABSTOP, 50, 7, 60, 12, {u"old"}},
    {11, WC_BUTTON, WS_TABSTOP | WS_GROUP | BS_AUTORADIOBUTTON, 7, 25, 60, 12, {u"Red"}},
    {12, WC_BUTTON, BS_AUTORADIOBUTTON, 7, 40, 60, 12, {u"Blue"}},
    {13, WC_BUTTON, WS_TABSTOP | WS_GROUP, 7, 60, 50, 14, {u"&Help"}},
    {IDOK, WC_BUTTON, WS_TABSTOP | BS_DEFPUSHBUTTON, 60, 60, 50, 14, {u"OK"}},
    {IDCANCEL, WC_BUTTON, WS_TABSTOP, 115, 60, 50, 14, texts::kCancel},
};
// The captions are chosen by position: a German thread gets the second one, "Bestellung". A dialog
// of its own with a single caption works as well, as other tests here show.
const DialogTemplate kDialog = {{u"Order", u"Bestellung", u"Commande", u"Ordine", u"Pedido"}, 0, 170, 80, kItems};

// Ids of the clicks that Procedure received, oldest first. It is shared by all tests that use
// Procedure, so the fixture empties it before each of them.
std::vector<int> commands;

// Ends the dialog with ten times the id, so a test can tell a result that came through here from a
// plain button id: Cancel gives 20, not 2. OK closes too, unless field 10 holds "keep", which lets
// a test press OK and go on in the same dialog.
LRESULT Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM)
{
    // BN_CLICKED is 0, so this also lets through commands without a notification code, while the
    // change notices of the edit field are dropped before they reach the list.
    if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED)
        return FALSE;
    commands.push_back(LOWORD(wParam));
    if (LOWORD(wParam) == IDCANCEL || (LOWORD(wParam) == IDOK && DlgItemText(dialog, 10) != u"keep"))
        EndDialog(dialog, LOWORD(wParam) * 10);
    return TRUE;
}

// Gives each test a fresh stage, an empty command list and a visible owner window. The stage is a
// member, so it exists before the constructor body registers classes and creates the owner, and it
// outlives whatever the test itself does.
class Dialogs : public ::testing::Test
{
protected:
    Dialogs()
    {
        RegisterControls();
        commands.clear();
        // The owner covers 100 to 900 across and 100 to 700 down. The modeless test clicks at 105,
        // 105 and relies on hitting it there.
        mOwner = CreateWindow(nullptr, u"Owner", WS_POPUP | WS_VISIBLE, 100, 100, 800, 600, 0, 0, 0, nullptr);
    }

    TestStage mStage{true};
    HWND mOwner = 0;
};

// One long session with a single dialog, in which each step starts from the focus, the checked
// button and the command list that the step before has left. Inserting or moving a key press
// changes what the later expectations see.
TEST_F(Dialogs, KeysMoveTheFocusAndCloseTheDialog)
{
    // The answer has to be handed over before RunDialog, since that call returns only after the
    // dialog has closed. The function runs in between, while the dialog is open.
    Answers().Dialog([&](HWND dialog) {
        const auto focus = [] { return GetDlgCtrlID(GetFocus()); };
        EXPECT_FALSE(IsWindowEnabled(mOwner));
        // The label has no WS_TABSTOP, so the first control to get the focus is the edit field.
        EXPECT_EQ(focus(), 10);
        Screen().Type(u"keep"); // the old text was selected, so this replaces it
        EXPECT_EQ(DlgItemText(dialog, 10), u"keep");
        Screen().Key(VK_RETURN); // presses the default button, which keeps the dialog open
        EXPECT_EQ(commands, (std::vector<int>{IDOK}));
        // Tab goes from the field to 11, the first of the radio group. The arrow then moves within
        // the group and checks the button it arrives at.
        Screen().Key(VK_TAB).Key(VK_DOWN);
        EXPECT_EQ(focus(), 12);
        EXPECT_TRUE(IsDlgButtonChecked(dialog, 12));
        Screen().Key(VK_TAB).Key(VK_RETURN); // a button with the focus takes Return before the default button
        EXPECT_EQ(commands.back(), 13);
        Screen().Key(VK_TAB, {VK_SHIFT});
        EXPECT_EQ(focus(), 12); // the chosen button, which is the only one of its group where Tab stops
        Screen().Key(VK_TAB, {VK_SHIFT});
        EXPECT_EQ(focus(), 10);
        // The letter belongs to the label, which can't take the focus itself, so the field behind
        // it gets it.
        Screen().Key('N', {VK_MENU});
        EXPECT_EQ(focus(), 10);
        Screen().Key(VK_TAB).Key(VK_LEFT); // from the second of the group to the first
        EXPECT_TRUE(IsDlgButtonChecked(dialog, 11));
        // Emptied so that the comparisons below can name the whole list and would notice an extra
        // click.
        commands.clear();
        // While Help is disabled, its letter must neither move the focus nor add a command. The
        // same key is tried again once the button is enabled.
        EnableWindow(GetDlgItem(dialog, 13), FALSE);
        Screen().Type(u"h");
        EXPECT_EQ(focus(), 11);
        EnableWindow(GetDlgItem(dialog, 13), TRUE);
        Screen().Type(u"h"); // needs no Alt, because nothing can be typed here
        EXPECT_EQ(focus(), 13);
        EXPECT_EQ(commands, (std::vector<int>{13}));
        for (const int id : {IDOK, IDCANCEL})
            EnableWindow(GetDlgItem(dialog, id), FALSE);
        // Back to the field, so that Return is meant for the default button and not for a button
        // that has the focus.
        SetFocus(GetDlgItem(dialog, 10));
        Screen().Key(VK_RETURN).Key(VK_ESCAPE);
        // Closing the window counts as pressing Cancel, so it too has no effect while that button
        // is disabled.
        SendMessage(dialog, WM_CLOSE, 0, 0);
        EXPECT_EQ(commands, (std::vector<int>{13})) << "keys press no disabled button";
        // Without this, nothing could close the dialog any more and RunDialog would not come back.
        EnableWindow(GetDlgItem(dialog, IDCANCEL), TRUE);
        Screen().Key(VK_ESCAPE);
    });
    EXPECT_EQ(RunDialog(kDialog, {mOwner, Procedure}), IDCANCEL * 10);
    EXPECT_TRUE(IsWindowEnabled(mOwner));
    EXPECT_EQ(GetActiveWindow(), mOwner);
}

// Both buttons have the letter P. The focus begins on 20, so the first press leads to 21, the
// second wraps round to 20 and the third reaches 21 again.
TEST_F(Dialogs, ALetterLeadsToTheNextControlThatHasIt)
{
    const DialogItem items[] = {
        {20, WC_BUTTON, WS_TABSTOP, 7, 7, 60, 12, {u"&Print"}},
        {21, WC_BUTTON, WS_TABSTOP, 7, 25, 60, 12, {u"&Preview"}},
    };
    Answers().Dialog([](HWND) {
        for (const int next : {21, 20, 21}) {
            Screen().Key('P', {VK_MENU});
            EXPECT_EQ(GetDlgCtrlID(GetFocus()), next);
        }
        // The table has no Cancel button, yet Escape still arrives in Procedure as IDCANCEL and
        // ends the dialog.
        Screen().Key(VK_ESCAPE);
    });
    RunDialog({{u"Order"}, 0, 100, 70, items}, {mOwner, Procedure});
}

// A drop-down combo box holds an edit field of its own, and that inner window has the focus. Tab
// must therefore start from the combo box as the dialog's control: from its inner field on to 22,
// and backwards from 22 through 21 to 20.
TEST_F(Dialogs, TabLeavesTheFieldOfAComboBox)
{
    const DialogItem items[] = {
        {20, WC_EDIT, WS_TABSTOP, 7, 7, 60, 12},
        {21, WC_COMBOBOX, WS_TABSTOP | CBS_DROPDOWN, 7, 25, 60, 60},
        {22, WC_EDIT, WS_TABSTOP, 7, 45, 60, 12},
    };
    Answers().Dialog([](HWND) {
        Screen().Key(VK_TAB);
        // The focus is in the inner field, so the id from the table is found at its parent.
        EXPECT_EQ(GetDlgCtrlID(GetParent(GetFocus())), 21);
        Screen().Key(VK_TAB);
        EXPECT_EQ(GetDlgCtrlID(GetFocus()), 22);
        Screen().Key(VK_TAB, {VK_SHIFT}).Key(VK_TAB, {VK_SHIFT});
        EXPECT_EQ(GetDlgCtrlID(GetFocus()), 20);
        Screen().Key(VK_ESCAPE);
    });
    RunDialog({{u"Order"}, 0, 100, 70, items}, {mOwner, Procedure});
}

// Replaces the procedure of the edit field by one that claims the Tab key, and checks that the
// dialog then leaves the focus where it is.
TEST_F(Dialogs, AFieldCanKeepTheTabKey)
{
    // A window procedure is a plain function pointer, so the lambda below can't capture anything.
    // A static variable is how it reaches the procedure it replaced.
    static WNDPROC former = nullptr;
    const WNDPROC keepsTab = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
        // The dialog asks with WM_GETDLGCODE which keys a control wants. Only this question is
        // answered here; everything else goes on to the former procedure, so the field works as
        // before.
        return message == WM_GETDLGCODE ? DLGC_WANTTAB : CallWindowProc(former, window, message, wParam, lParam);
    };
    Answers().Dialog([=](HWND dialog) {
        const HWND field = GetDlgItem(dialog, 10);
        former = reinterpret_cast<WNDPROC>(SetWindowLong(field, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(keepsTab)));
        Screen().Key(VK_TAB);
        EXPECT_EQ(GetFocus(), field);
        Screen().Key(VK_ESCAPE);
    });
    RunDialog(kDialog, {mOwner, Procedure});
}

// A modeless dialog returns from its creation at once, leaves its owner enabled, and is hidden but
// not destroyed by EndDialog.
TEST_F(Dialogs, ModelessOnesAreOnlyHidden)
{
    // The language matters while the dialog is created. It is set back right afterwards, and the
    // finished window keeps its German texts, which is why the click below looks for "Abbrechen".
    SetThreadUILanguage(LANG_GERMAN);
    DialogTemplate dialog = kDialog;
    dialog.style = WS_POPUP | WS_CAPTION | WS_VISIBLE;
    const HWND window = CreateDialogWindow(dialog, {mOwner, Procedure});
    SetThreadUILanguage(LANG_ENGLISH);
    EXPECT_EQ(WindowText(window), u"Bestellung");
    EXPECT_TRUE(IsWindowEnabled(mOwner));
    // Four horizontal units are one average character width and eight vertical units one character
    // height. With characters of 8 by 16 pixels, x = 4 becomes 4 * 8 / 4 = 8 and y = 8 becomes 8 *
    // 16 / 8 = 16.
    RECT units = {4, 8, 8, 16};
    MapDialogRect(window, &units);
    EXPECT_EQ(units, (RECT{8, 16, 16, 32}));
    Screen().Click("Abbrechen");
    EXPECT_TRUE(IsWindow(window));
    EXPECT_FALSE(IsWindowVisible(window));

    // Answers FALSE to everything and never calls EndDialog, so a click on OK has no consequence.
    const auto ignoreAll = [](HWND, UINT, WPARAM, LPARAM) -> LRESULT { return FALSE; };
    const HWND open = CreateDialogWindow(dialog, {mOwner, ignoreAll});
    Screen().Click("OK");
    EXPECT_TRUE(IsWindowVisible(open)) << "its own procedure decides when it closes";

    SetFocus(GetDlgItem(open, 10));
    // Takes away the very window that has the focus, so that the click on the owner is tried while
    // the dialog has lost its focused control.
    DestroyWindow(GetFocus());
    Screen().Click(POINT{105, 105});
    EXPECT_EQ(GetActiveWindow(), mOwner) << "it holds nobody back";
}

// The Y is typed before the box exists and must not press its Yes button. If the box took it, the
// result would be IDYES instead of IDNO.
TEST_F(Dialogs, AMessageBoxIsNotAnsweredByWhatWasTypedBefore)
{
    Answers().LetBoxesAppear();
    // Goes straight to the display input, as a press with its text and a release without any.
    const auto type = [](int key, const char16_t* text) {
        DisplayInput().OnKey(key, true, text, false);
        DisplayInput().OnKey(key, false, {}, false);
    };
    type('Y', u"y");
    // Scheduled in advance because MessageBox blocks. It runs while the box is open, and moves the
    // clock on by 1000 before the N, so that this key is clearly later than the box.
    Screen().Later([&] {
        mStage.Clock().Advance(1000);
        type('N', u"n");
    });
    EXPECT_EQ(MessageBox(mOwner, u"Delete all?", u"Order", MB_YESNO), IDNO);
}

TEST_F(Dialogs, MessageBoxesCallTheirHookOrAreShown)
{
    // A prepared answer is returned in place of the user's, and the text of the box is recorded
    // for the check below.
    Answers().Box(IDNO);
    EXPECT_EQ(MessageBox(mOwner, u"Save?", u"Order", MB_YESNOCANCEL | MB_ICONQUESTION), IDNO);
    EXPECT_EQ(Answers().Boxes()[0].text, u"Save?");

    Answers().LetBoxesAppear();
    // Fetched here and thrown away, so that the beeps counted after the loop belong to the boxes
    // of the loop.
    mStage.TakeDisplayRecord();
    // Each row is one box, the key pressed in it and the result. MB_DEFBUTTON2 makes Return mean
    // No. A lone OK button also answers Escape. Yes and No react to their letter without Alt, and
    // MB_CLOSEMEANSNO gives Escape a meaning where there is no Cancel.
    struct
    {
        UINT style;
        int key;
        int answer;
    } cases[] = {
        {MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2, VK_RETURN, IDNO},
        {MB_YESNOCANCEL, VK_ESCAPE, IDCANCEL},
        {MB_OK, VK_ESCAPE, IDOK},
        {MB_YESNO, 'Y', IDYES},
        {MB_YESNO | MB_CLOSEMEANSNO, VK_ESCAPE, IDNO},
        {MB_OKCANCEL | MB_TASKMODAL, VK_SPACE, IDOK},
    };
    for (const auto& box : cases) {
        Answers().Dialog([&](HWND) { Screen().Key(box.key); });
        EXPECT_EQ(MessageBox(mOwner, u"Save?", u"Order", box.style), box.answer) << box.style;
        EXPECT_TRUE(IsWindowEnabled(mOwner));
    }
    EXPECT_EQ(mStage.TakeDisplayRecord().beeps, 1) << "only the one with a sign";

    // A message box must be visible even if its owner is nearly outside of the screen.
    for (const int corner : {5000, -5000}) {
        // Only the position changes. At -5000 the owner, 800 wide, ends at -4200, so a box centred
        // on it would be out of sight.
        SetWindowPos(mOwner, 0, corner, corner, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        Answers().Dialog([](HWND box) {
            RECT work, place, seen;
            SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
            GetWindowRect(box, &place);
            // The common part equals the box's own rectangle exactly when no edge of the box lies
            // outside the work area.
            IntersectRect(&seen, &work, &place);
            EXPECT_EQ(seen, place);
            Screen().Key(VK_RETURN);
        });
        EXPECT_EQ(MessageBox(mOwner, u"Save?", u"Order", MB_OK), IDOK);
    }
}

// A box without an owner locks the other windows of the thread only with MB_TASKMODAL. Afterwards
// it must enable those it disabled itself, and leave alone a window that was disabled before.
TEST_F(Dialogs, ABoxForTheWholeTaskLocksAllItsWindows)
{
    Answers().LetBoxesAppear();
    const HWND other = CreateWindow(nullptr, u"Other", WS_POPUP | WS_VISIBLE, 0, 0, 90, 90, 0, 0, 0, nullptr);
    const HWND locked =
        CreateWindow(nullptr, u"Locked", WS_POPUP | WS_VISIBLE | WS_DISABLED, 0, 0, 90, 90, 0, 0, 0, nullptr);
    // Both values are written as UINT because the list needs a single type. The second round,
    // without the flag, shows that "other" stays enabled.
    for (const UINT style : {UINT{MB_TASKMODAL}, UINT{0}}) {
        Answers().Dialog([=](HWND) {
            EXPECT_EQ(IsWindowEnabled(other), style == 0);
            Screen().Key(VK_RETURN);
        });
        MessageBox(0, u"Stopped.", u"Order", style);
        EXPECT_TRUE(IsWindowEnabled(other));
        EXPECT_FALSE(IsWindowEnabled(locked)) << "as it was before";
    }

    // This window is created after the box has locked the others, so it is not among them and
    // becomes the active one when the box closes.
    HWND appeared = 0;
    Answers().Dialog([&](HWND box) {
        appeared = CreateWindow(nullptr, u"Late", WS_POPUP | WS_VISIBLE, 0, 0, 90, 90, 0, 0, 0, nullptr);
        // The new window may have become active, so the box is made active again before Return is
        // pressed; otherwise the key could miss it.
        SetActiveWindow(box);
        Screen().Key(VK_RETURN);
    });
    MessageBox(0, u"Stopped.", u"Order", MB_TASKMODAL);
    EXPECT_EQ(GetActiveWindow(), appeared) << "the user goes on where he can";
}

// Reads a list box line by line, in the order shown; an empty list gives an empty vector.
// LB_GETTEXT writes the closing zero too, so the buffer has room for entries of up to 199
// characters.
std::vector<std::u16string> ListedTexts(HWND list)
{
    std::vector<std::u16string> texts;
    for (LRESULT i = 0; i < SendMessage(list, LB_GETCOUNT, 0, 0); ++i) {
        WCHAR text[200] = {};
        SendMessage(list, LB_GETTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(text));
        texts.emplace_back(text);
    }
    return texts;
}

// Drives the save dialog by typing: a pattern changes the list, a folder name opens the folder,
// and a file name ends the dialog once replacing the file is confirmed.
TEST_F(Dialogs, FilesAreChosenFromAFolder)
{
    // mkdtemp writes the real name over the six X, so this has to be an array that can be changed.
    char folder[] = "/tmp/choicesXXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    std::filesystem::create_directory(std::string(folder) + "/Letters");
    for (const char* name : {"/a.txt", "/b.bin", "/Letters/c.txt"})
        std::ofstream(folder + std::string(name)) << name;
    FileQuestion question;
    question.save = true;
    // Pairs of a label and its patterns, with several patterns separated by semicolons and a
    // double bar at the end. filterIndex counts the pairs from 1, so 3 below means "Print".
    question.filter = u"Text|*.txt;*.log|All|*.*|Print|*.pdf||";
    question.defaultExtension = u"txt";
    question.flags = OFN_OVERWRITEPROMPT;
    // The size of the array includes the closing zero, which must not become part of the string.
    question.folder = std::u16string(folder, folder + sizeof folder - 1);

    Answers().File({});
    EXPECT_FALSE(ChooseFile(question));
    SetChoiceHooks({}); // from here on, the real dialog opens
    // The two box answers are used in order: No when "a" turns out to be the existing a.txt, and
    // Yes for c.txt in Letters. The No leaves the dialog open, so typing can go on.
    Answers().Box(IDNO).Box(IDYES).Dialog([](HWND dialog) {
        const HWND list = GetDlgItem(dialog, 102);
        EXPECT_EQ(SendMessage(list, LB_GETCOUNT, 0, 0), 2); // the folder and one text
        Screen().Type(u"*.b?n;*.txt\n");
        EXPECT_EQ(SendMessage(list, LB_GETCOUNT, 0, 0), 3);
        Screen().Type(u"a\n"); // the file exists, and the user does not replace it
        SetDlgItemText(dialog, 104, u"");
        SendMessage(GetDlgItem(dialog, 104), EM_SETSEL, 0, -1);
        Screen().Type(u"Letters\n").Type(u"c\n");
    });
    EXPECT_TRUE(ChooseFile(question));
    const std::u16string end = u"\\Letters\\c.txt";
    EXPECT_EQ(question.path.substr(question.path.size() - end.size()), end);

    // The extension now comes from the chosen type and not from defaultExtension: "letter" becomes
    // letter.pdf although the default is txt.
    question.filterIndex = 3;
    Answers().Dialog([](HWND dialog) {
        SetDlgItemText(dialog, 104, u"letter");
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    });
    EXPECT_TRUE(ChooseFile(question));
    EXPECT_TRUE(question.path.ends_with(u"letter.pdf"));
    std::filesystem::remove_all(folder);
}

// The same dialogs, now used with the mouse. The hidden file must not appear in any list, not even
// with the type "All".
TEST_F(Dialogs, FilesAndFoldersAreFoundWithTheMouse)
{
    enum { kList = 102, kName = 104, kType = 106 };
    using Texts = std::vector<std::u16string>;
    char folder[] = "/tmp/mouseXXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    std::filesystem::create_directory(std::string(folder) + "/Letters");
    for (const char* name : {"/a.txt", "/b.bin", "/.hidden.txt", "/Letters/c.txt"})
        std::ofstream(folder + std::string(name)) << name;
    // Gives a screen point five pixels inside the given line, counted from 0. The line has to be
    // visible in the list for a click to reach it.
    const auto inList = [](HWND dialog, int item) {
        RECT line;
        SendDlgItemMessage(dialog, kList, LB_GETITEMRECT, static_cast<WPARAM>(item), reinterpret_cast<LPARAM>(&line));
        return OnScreen(GetDlgItem(dialog, kList), {line.left + 5, line.top + 5});
    };
    SetChoiceHooks({});
    FileQuestion question;
    question.filter = u"Text|*.txt|All|*.*||";
    question.defaultExtension = u"txt";
    question.flags = OFN_FILEMUSTEXIST;
    // The dialog starts in the folder of this path and shows its file name, even though the type
    // "Text" keeps b.bin out of the list.
    question.path = UnmapPath(folder) + u"\\b.bin";
    Answers().Box(IDOK).Dialog([&](HWND dialog) {
        const auto listed = [=] { return ListedTexts(GetDlgItem(dialog, kList)); };
        EXPECT_EQ(DlgItemText(dialog, kName), u"b.bin");
        EXPECT_EQ(listed(), (Texts{u"Letters/", u"a.txt"}));
        Screen().Click(inList(dialog, 0));
        EXPECT_EQ(DlgItemText(dialog, kName), u"b.bin") << "a folder is no file";
        // The pause keeps the earlier click on the same line from being counted as the first half
        // of the double click.
        Screen().Wait(1000).DoubleClick(inList(dialog, 0));
        EXPECT_EQ(listed(), (Texts{u"c.txt"}));
        Screen().Click("Up");
        EXPECT_EQ(listed(), (Texts{u"Letters/", u"a.txt"}));
        SetFocus(GetDlgItem(dialog, kType));
        Screen().Key(VK_DOWN);
        EXPECT_EQ(listed(), (Texts{u"Letters/", u"a.txt", u"b.bin"}));
        Screen().Click(inList(dialog, 2));
        EXPECT_EQ(DlgItemText(dialog, kName), u"b.bin");
        // OFN_FILEMUSTEXIST makes this name fail. The box is answered by the IDOK prepared above,
        // and the dialog stays open for the next try.
        SetDlgItemText(dialog, kName, u"gone.txt");
        Screen().Click("OK");
        SetDlgItemText(dialog, kName, u"a"); // means the existing "a.txt"
        Screen().Click("OK");
    });
    EXPECT_TRUE(ChooseFile(question));
    EXPECT_EQ(Answers().Boxes().back().text, u"gone.txt\nThere is no such file.");
    EXPECT_EQ(question.path, UnmapPath(folder) + u"\\a.txt");
    EXPECT_EQ(question.filterIndex, 2);
    Answers().Dialog([&](HWND dialog) { Screen().DoubleClick(inList(dialog, 1)); });
    question.path.clear(); // so the dialog opens in the folder of the last choice
    EXPECT_TRUE(ChooseFile(question));
    EXPECT_EQ(question.path, UnmapPath(folder) + u"\\a.txt");

    FolderQuestion wish{.owner = mOwner, .prompt = u"Where to?", .path = UnmapPath(folder)};
    // The folder dialog shows folders only and hides the name field. OK without a selection takes
    // the folder that is open, while a selected line takes that folder instead.
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(ListedTexts(GetDlgItem(dialog, kList)), (Texts{u"Letters/"}));
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, kName)));
        Screen().Click("OK");
    });
    EXPECT_TRUE(ChooseFolder(wish));
    EXPECT_EQ(wish.path, UnmapPath(folder)) << "the open one";
    Answers().Dialog([&](HWND dialog) { Screen().Click(inList(dialog, 0)).Click("OK"); });
    EXPECT_TRUE(ChooseFolder(wish));
    EXPECT_EQ(wish.path, UnmapPath(folder) + u"\\Letters");
    EXPECT_EQ(Answers().Dialogs(), (Texts{u"Open", u"Open", u"Where to?", u"Where to?"}));
    std::filesystem::remove_all(folder);
}

// The three number fields, the palette and the preview must agree: a click on the palette fills in
// the numbers, and a changed number repaints the preview.
TEST_F(Dialogs, ColoursAreChosenFromThePaletteOrByNumbers)
{
    enum { kPalette = 100, kPreview = 101, kRed = 102, kGreen = 104, kBlue = 106 };
    SetChoiceHooks({});
    ColorQuestion question{mOwner, RGB(1, 2, 3)};
    Answers().Dialog([&](HWND dialog) {
        const auto numbers = [=] {
            return DlgItemText(dialog, kRed) + u" " + DlgItemText(dialog, kGreen) + u" " + DlgItemText(dialog, kBlue);
        };
        EXPECT_EQ(numbers(), u"1 2 3");
        RECT area;
        GetWindowRect(GetDlgItem(dialog, kPalette), &area);
        // The middle of the height is the border between the third and the fourth row, so five
        // pixels above it is in the third.
        Screen().Click(POINT{area.left + 5, (area.top + area.bottom) / 2 - 5}); // in the third of six rows
        EXPECT_EQ(numbers(), u"128 64 64");
        SetDlgItemText(dialog, kGreen, u"200");
        // Lets the preview be painted with the new number before its pixel is read.
        Screen().Run();
        EXPECT_EQ(Screen().Pixel(OnScreen(GetDlgItem(dialog, kPreview), {9, 9})), RGB(128, 200, 64));
        Screen().Click("OK");
    });
    EXPECT_TRUE(ChooseColor(question));
    EXPECT_EQ(question.colour, RGB(128, 200, 64));
}

// A part of the font is reported as chosen when the user changed it. The face is left alone here,
// so its flag must be missing from the result.
TEST_F(Dialogs, AFontIsChosenPartByPart)
{
    enum { kFace = 100, kStyle = 101, kSize = 102, kUnderline = 103 };
    SetChoiceHooks({});
    FontQuestion question{.owner = mOwner, .withEffects = true};
    // Points are pixels * 72 / 96 here: 14 * 72 / 96 = 10.5. The size 12 chosen below comes back
    // as -16, since 16 * 72 / 96 = 12.
    question.font.lfHeight = -14; // 10.5 points
    question.font.lfItalic = TRUE;
    // Copies the five letters without a closing zero, so the rest of lfFaceName has to be zero
    // already.
    std::u16string(u"Arial").copy(question.font.lfFaceName, 6);
    const auto chosenOf = [](HWND dialog, int id) {
        const auto chosen = SendDlgItemMessage(dialog, id, LB_GETCURSEL, 0, 0);
        return ListedTexts(GetDlgItem(dialog, id)).at(static_cast<size_t>(chosen));
    };
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(chosenOf(dialog, kFace), u"Arial");
        EXPECT_EQ(chosenOf(dialog, kStyle), u"Italic");
        EXPECT_EQ(chosenOf(dialog, kSize), u"10.5");
        SetFocus(GetDlgItem(dialog, kStyle));
        Screen().Key(VK_END); // bold italic
        SetFocus(GetDlgItem(dialog, kSize));
        Screen().Key(VK_DOWN).Key(VK_DOWN).Click("Underline").Click("OK");
    });
    EXPECT_TRUE(ChooseFont(question));
    EXPECT_EQ(question.chosen, unsigned{FontQuestion::Style | FontQuestion::Size | FontQuestion::Underline});
    const LOGFONT& font = question.font;
    EXPECT_EQ(std::tuple(font.lfWeight, font.lfItalic, font.lfUnderline, font.lfStrikeOut, font.lfHeight),
              std::tuple(FW_BOLD, TRUE, TRUE, FALSE, -16));
    // Without effects the box for underlining is hidden, but it still carries the setting from the
    // font.
    question.withEffects = false;
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(chosenOf(dialog, kStyle), u"Bold Italic");
        EXPECT_EQ(chosenOf(dialog, kSize), u"12");
        EXPECT_TRUE(IsDlgButtonChecked(dialog, kUnderline));
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, kUnderline)));
        Screen().Key(VK_HOME).Click("Cancel");
    });
    EXPECT_FALSE(ChooseFont(question));
    question.font.lfHeight = 0;
    Answers().Dialog([&](HWND dialog) {
        EXPECT_EQ(chosenOf(dialog, kSize), u"10") << "the usual one";
        Screen().Click("Cancel");
    });
    ChooseFont(question);
}

// A dot in a name does not always begin an extension. ".2024" and ". Meier" get one added, ".PDF"
// belongs to a listed type and is kept whatever its case, and ".md" is kept with "All" but not
// with "PDF". With "All", a name without an extension gets the default, rtf.
TEST_F(Dialogs, FileNamesGetTheExtensionOfTheChosenType)
{
    enum { kName = 104 };
    SetChoiceHooks({});
    struct
    {
        const WCHAR* typed;
        int kind;
        const WCHAR* name;
    } const cases[] = {
        {u"Rechnung 15.03.2024", 1, u"Rechnung 15.03.2024.rtf"},
        {u"Rechnung 15.03.2024", 2, u"Rechnung 15.03.2024.pdf"},
        {u"Rechnung 15.03.2024", 3, u"Rechnung 15.03.2024.rtf"},
        {u"Dr. Meier", 2, u"Dr. Meier.pdf"},
        {u"Brief.PDF", 1, u"Brief.PDF"},
        {u"notes.md", 2, u"notes.md.pdf"},
        {u"notes.md", 3, u"notes.md"},
        {u"Brief", 3, u"Brief.rtf"},
    };
    char folder[] = "/tmp/namesXXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    for (const auto& c : cases) {
        FileQuestion question;
        question.save = true;
        question.filter = u"Rich Text|*.rtf|PDF|*.pdf|All|*.*||";
        question.filterIndex = c.kind;
        question.defaultExtension = u"rtf";
        question.folder = UnmapPath(folder);
        Answers().Dialog([&](HWND dialog) {
            SetDlgItemText(dialog, kName, c.typed);
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        EXPECT_TRUE(ChooseFile(question));
        EXPECT_EQ(question.path, UnmapPath(folder) + u"\\" + c.name);
    }
    std::filesystem::remove_all(folder); // otherwise the next dialog would open in this folder
}

// A user's home folder, whose folders have names in the user's language.
class Home
{
public:
    // Parents come before their children in the list, because create_directory makes one level at
    // a time; the empty name makes the home folder itself. The former variables were already read
    // by the member initialisers, before they are changed here.
    Home()
    {
        for (const char* name : {"", "/Bilder", "/Dokumente", "/Dokumente/Briefe", "/.config"})
            std::filesystem::create_directory(mFolder + name);
        // The folders for music and downloads are named here but not created, so the dialog should
        // leave them out of its places.
        std::ofstream(mFolder + "/.config/user-dirs.dirs") << "XDG_MUSIC_DIR=\"$HOME/Musik\"\n"
                                                              "XDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"\n"
                                                              "XDG_PICTURES_DIR=\"$HOME/Bilder\"\n"
                                                              "XDG_DOWNLOAD_DIR=\"$HOME/gone\"\n";
        setenv("HOME", mFolder.c_str(), 1);
        // With this variable unset, the configuration is looked for in .config below HOME, where
        // the file was just written.
        unsetenv("XDG_CONFIG_HOME");
    }
    // An empty former value stands for a variable that was not set, so XDG_CONFIG_HOME is then
    // left unset.
    ~Home()
    {
        setenv("HOME", mFormer.c_str(), 1);
        if (!mFormerConfig.empty())
            setenv("XDG_CONFIG_HOME", mFormerConfig.c_str(), 1);
        std::filesystem::remove_all(mFolder);
    }

private:
    static std::string Variable(const char* name) { return getenv(name) ? getenv(name) : ""; }

    const std::string mFormer = Variable("HOME"), mFormerConfig = Variable("XDG_CONFIG_HOME");
    // The process id keeps test runs that go on at the same time out of each other's folder.
    const std::string mFolder = testing::TempDir() + "home-" + std::to_string(getpid());
};

TEST_F(Dialogs, FilesAreChosenFromTheUsersOwnFolders)
{
    enum { kFolder = 100, kList = 102, kName = 104, kPlaces = 107 };
    using Texts = std::vector<std::u16string>;
    const Home home;
    SetChoiceHooks({});
    FileQuestion question;
    question.save = true;
    // The one prepared box answers the complaint about the missing folder "Nirgends". The dialog
    // then stays open with the typed name unchanged, so it can be replaced by a good one.
    Answers().Box(IDOK).Dialog([](HWND dialog) {
        const HWND places = GetDlgItem(dialog, kPlaces);
        EXPECT_EQ(ListedTexts(places), (Texts{u"Home", u"Dokumente", u"Bilder", u"Computer"}));
        EXPECT_EQ(DlgItemText(dialog, kFolder), u"~");
        EXPECT_EQ(ListedTexts(GetDlgItem(dialog, kList)), (Texts{u"Bilder/", u"Dokumente/"}));
        RECT line;
        SendMessage(places, LB_GETITEMRECT, 1, reinterpret_cast<LPARAM>(&line));
        // A RECT begins with left and top, so it can be passed as the POINT of its upper left
        // corner. Right and bottom are not converted and must not be used afterwards.
        ClientToScreen(places, reinterpret_cast<POINT*>(&line));
        Screen().Click(POINT{line.left + 5, line.top + 5});
        EXPECT_EQ(DlgItemText(dialog, kFolder), u"~/Dokumente");
        Screen().Click(GetDlgItem(dialog, kName)).Type(u"~/Nirgends/Brief.txt\n");
        EXPECT_EQ(DlgItemText(dialog, kName), u"~/Nirgends/Brief.txt");
        SendMessage(GetDlgItem(dialog, kName), EM_SETSEL, 0, -1);
        Screen().Type(u"~/Dokumente/Briefe/Brief.txt\n");
    });
    EXPECT_TRUE(ChooseFile(question));
    EXPECT_EQ(Answers().Boxes().back().text, u"~/Nirgends\nThere is no such folder.");
    const std::u16string end = u"\\Dokumente\\Briefe\\Brief.txt";
    EXPECT_TRUE(question.path.starts_with(u"C:\\") && question.path.ends_with(end)) << "as servers know it";
}

// When the window that asked is destroyed, the question has to fail, even if OK is pressed after
// that. The asker is a child of the owner, so the owner survives and must be enabled again.
TEST_F(Dialogs, QuestionsCloseWithTheWindowThatAsked)
{
    SetChoiceHooks({});
    HWND asker = 0;
    // The asker is captured by reference, as each round of the loop creates a new one after these
    // functions were made.
    const auto AskForFont = [&] {
        FontQuestion question{.owner = asker, .withEffects = true};
        return ChooseFont(question);
    };
    const auto AnswerTooLate = [&](HWND dialog) {
        DestroyWindow(asker);
        SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
    };
    const struct
    {
        std::function<bool()> ask;
        std::function<void(HWND)> answer;
    } cases[] = {
        {[&] {
             FileQuestion question{.owner = asker, .path = u"C:\\letter.txt"};
             return ChooseFile(question);
         },
         AnswerTooLate},
        {[&] {
             ColorQuestion question{asker};
             return ChooseColor(question);
         },
         AnswerTooLate},
        {AskForFont, AnswerTooLate},
        {AskForFont, // the dialog of a font opens another one for its colour, and both close
         [&](HWND) {
             // The answer for the colour dialog must be prepared before the click that opens it,
             // since the click does not return until that dialog is closed.
             Answers().Dialog([&](HWND) { DestroyWindow(asker); });
             Screen().Click("Colour...");
         }},
    };
    for (const auto& c : cases) {
        asker = CreateWindow(nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 0, 100, 100, mOwner, 0, 0, nullptr);
        Answers().Dialog(c.answer);
        // The difference of the addresses is the index of the case, which tells a failure of one
        // row from another.
        EXPECT_FALSE(c.ask()) << &c - cases;
        EXPECT_TRUE(IsWindowEnabled(mOwner)) << &c - cases;
    }
}

// One entry for each request: its flags, and the two texts joined as "find>replace".
std::vector<std::pair<DWORD, std::u16string>> wishes;

// Stands in for the owner's procedure. The dialog sends its requests under a message number
// registered by name, with lParam pointing to the FINDREPLACE. The texts are copied into the list
// at once, because the same structure is used again for later requests.
LRESULT SearchedProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != RegisterWindowMessage(FINDMSGSTRING))
        return DefWindowProc(window, message, wParam, lParam);
    const auto& question = *reinterpret_cast<const FINDREPLACE*>(lParam);
    wishes.emplace_back(question.flags, question.find + u">" + question.replace);
    return 0;
}

// The dialog works on the caller's structure, so it must live as long as the dialog. Flags and
// texts changed by the user remain in it and are the starting point of the next dialog.
TEST_F(Dialogs, TheSearchDialogStaysOpenAndSendsRequests)
{
    SetWindowLong(mOwner, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&SearchedProcedure));
    FINDREPLACE question;
    question.owner = mOwner;
    question.find = u"old";
    wishes.clear();
    const HWND dialog = ReplaceText(&question);
    SetDlgItemText(dialog, 101, u"new");
    SetDlgItemText(dialog, 100, u"");
    // The field is empty, so none of the three clicks may send a request. The list checked below
    // therefore starts with the later "Replace All".
    Screen().Click("Find Next").Click("Replace").Click("Replace All"); // there is nothing to search for
    SetDlgItemText(dialog, 100, u"old");
    Screen().Click("Match case").Click("Replace All").Click("Find Next").Click("Cancel");
    using Wishes = std::vector<std::pair<DWORD, std::u16string>>;
    const DWORD options = FR_DOWN | FR_MATCHCASE;
    EXPECT_EQ(wishes, (Wishes{{FR_REPLACEALL | options, u"old>new"},
                              {FR_FINDNEXT | options, u"old>new"},
                              {FR_DIALOGTERM | options, u"old>new"}}));
    EXPECT_FALSE(IsWindow(dialog));

    // The next one begins with the former settings.
    wishes.clear();
    // FR_DOWN is missing, so this dialog starts by searching upwards. The click on "Down" adds the
    // flag, and the click on the whole word box removes the other one.
    question.flags = FR_WHOLEWORD;
    FindText(&question);
    Screen().Click("Find Next").Click("Down").Click("Match whole word only").Click("Find Next").Click("Cancel");
    EXPECT_EQ(wishes, (Wishes{{FR_FINDNEXT | FR_WHOLEWORD, u"old>"},
                              {FR_FINDNEXT | FR_DOWN, u"old>"},
                              {FR_DIALOGTERM | FR_DOWN, u"old>"}}));
    question.replace = u"new";
    EXPECT_EQ(DlgItemText(ReplaceText(&question), 101), u"new");
    Screen().Click("Cancel");
    wishes.clear();
    question.find.clear();
    FindText(&question);
    Screen().Click("Find Next"); // there is nothing to search for yet
    EXPECT_EQ(wishes, Wishes());
    Screen().Type(u"x").Click("Find Next");
    EXPECT_EQ(wishes, (Wishes{{FR_FINDNEXT | FR_DOWN, u"x>"}}));
    Screen().Click("Cancel");
}

// Opens each dialog in each language and checks that its texts fit. It has no fixture, so it sets
// up its own stage and owner, and lets the real dialogs and message boxes appear.
TEST(DialogTexts, FitIntoTheirControlsInAllLanguages)
{
    TestStage stage;
    SetChoiceHooks({});
    Answers().LetBoxesAppear();
    const HWND owner = CreateWindow(nullptr, u"Owner", WS_POPUP | WS_VISIBLE, 100, 100, 800, 600, 0, 0, 0, nullptr);
    ExpectReadableInAllLanguages("file", [] {
        FileQuestion question;
        ChooseFile(question);
    });
    ExpectReadableInAllLanguages("colour", [] {
        ColorQuestion question;
        ChooseColor(question);
    });
    ExpectReadableInAllLanguages("font", [] {
        FontQuestion question;
        question.withEffects = true;
        ChooseFont(question);
    });
    ExpectReadableInAllLanguages("question", [] { MessageBox(0, u"Save?", u"Order", MB_YESNOCANCEL); });
    ExpectReadableInAllLanguages("failure", [] { MessageBox(0, u"Once more?", u"Order", MB_RETRYCANCEL); });
    FINDREPLACE search;
    search.owner = owner;
    for (const auto show : {FindText, ReplaceText})
        ForEachLanguage([&](const std::string& language) {
            const HWND dialog = show(&search);
            ExpectReadable(dialog, (show == FindText ? "find" : "replace") + language);
            // The search dialogs are modeless and stay open, so each is removed before the next
            // language is shown.
            DestroyWindow(dialog);
        });
}

// uFlags says which fields of the structure count. With NIF_INFO alone, the X in szTip is ignored
// and B is taken, giving "TB"; the X arrives once NIF_TIP is set.
TEST_F(Dialogs, TrayIconsKeepTheirSettings)
{
    NOTIFYICONDATA icon;
    icon.hWnd = mOwner;
    icon.uFlags = NIF_TIP;
    icon.szTip[0] = u'T';
    EXPECT_FALSE(Shell_NotifyIcon(NIM_MODIFY, &icon)); // the icon does not exist yet
    EXPECT_TRUE(Shell_NotifyIcon(NIM_ADD, &icon));
    icon.uFlags = NIF_INFO;
    icon.szTip[0] = u'X';
    icon.szInfo[0] = u'B';
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    EXPECT_EQ(std::u16string(TrayIcons()[0].szTip) + TrayIcons()[0].szInfo, u"TB");
    icon.uFlags = NIF_TIP;
    EXPECT_TRUE(Shell_NotifyIcon(NIM_MODIFY, &icon));
    EXPECT_EQ(std::u16string(TrayIcons()[0].szTip), u"X");
    // The icon goes with the window it belongs to, and a destroyed window can't get a new one.
    DestroyWindow(mOwner);
    EXPECT_TRUE(TrayIcons().empty());
    EXPECT_FALSE(Shell_NotifyIcon(NIM_ADD, &icon)) << "nobody could take it away any more";
}

} // namespace
} // namespace platform
