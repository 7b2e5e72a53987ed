// Text fields: how keys, the mouse and messages change the text, the selection and the notifications.
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/edit_text.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/text.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/key_use.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/scrolling.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <functional>
#include <span>

namespace platform {
namespace {

// ParentProcedure adds a letter here for each WM_COMMAND it gets. Make empties the string once a
// field is ready, and Play takes its content after every step, so a step is compared only with the
// notices it caused itself.
std::string notices; // "U" update, "C" change, "F" focus, "K" focus lost, "M" cut at the limit
// Keeps the last colour message that reached the parent. The painting test reads it to learn
// whether a disabled field asks for its colours as a static control.
UINT askedAs = 0;

LRESULT ParentProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    // The high word of wParam is the notification code, the low word the number of the control.
    if (message == WM_COMMAND) {
        const UINT code = HIWORD(wParam);
        // A code that is not named here also becomes 'M', so an unexpected notification still
        // shows up as a difference in the expected string.
        notices += code == EN_UPDATE      ? 'U'
                   : code == EN_CHANGE    ? 'C'
                   : code == EN_SETFOCUS  ? 'F'
                   : code == EN_KILLFOCUS ? 'K'
                                          : 'M';
        // Make creates its fields with the number 7.
        EXPECT_EQ(LOWORD(wParam), 7);
    }
    // The message is only noted. DefWindowProc below still gives the answer, so the field gets the
    // usual colours.
    if (message == WM_CTLCOLOREDIT || message == WM_CTLCOLORSTATIC)
        askedAs = message;
    return DefWindowProc(window, message, wParam, lParam);
}

// The fixture gives each test a fresh stage and a visible parent at the origin of the screen. A
// test calls Make for a field with the focus, then drives it with Screen() or SendMessage and
// reads the result back with State. Key and Type return actions instead of performing them, so
// that tables of steps can be written down first and run in order later.
class Edit : public ::testing::Test
{
protected:
    Edit()
    {
        RegisterControls();
        WNDCLASS windowClass;
        windowClass.lpfnWndProc = ParentProcedure;
        windowClass.hbrBackground = COLOR_BTNFACE + 1;
        windowClass.lpszClassName = u"edit parent";
        RegisterClass(&windowClass);
        mParent = CreateWindow(u"edit parent", u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0, 0, nullptr);
    }

    // The field stands at (10, 10) in a parent at (0, 0), and its text begins one pixel further
    // in. That is why tests click at x = 11 plus 8 for each character, while messages with client
    // coordinates start at x = 1.
    HWND Make(const char16_t* text, DWORD style = ES_AUTOHSCROLL, int width = 200, int height = 20)
    {
        const HWND edit =
            CreateWindow(u"EDIT", text, WS_CHILD | WS_VISIBLE | style, 10, 10, width, height, mParent, 7, 0, nullptr);
        // The focus is set before the notices are cleared, because gaining it may send some. Keys
        // need it to reach the field.
        SetFocus(edit);
        notices.clear();
        return edit;
    }

    // The text with its selection as "ab[cd|"; "|" is the caret.
    static std::string State(HWND edit)
    {
        DWORD start = 0;
        DWORD end = 0;
        // EM_GETSEL gives the two ends in ascending order and does not tell at which of them the
        // caret stands.
        SendMessage(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
        POINT caret;
        GetCaretPos(&caret);
        // The caret is found by comparing its place with that of the character behind the
        // selection. Both coordinates count, since in a field with several lines two characters
        // can share the same x.
        const bool caretAtEnd = caret.x == GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, end, 0)) &&
                                caret.y == GET_Y_LPARAM(SendMessage(edit, EM_POSFROMCHAR, end, 0));
        std::string text = Utf8FromWide(WindowText(edit));
        // The rear mark goes in first, so that the offset of the front one stays valid. For
        // "onewo" with 1 to 4 selected and the caret at 1, "]" makes "onew]o" and then "|" makes
        // "o|new]o". The offsets count UTF-16 units but are applied to UTF-8, so the text before a
        // mark has to be ASCII.
        text.insert(end, caretAtEnd ? "|" : "]");
        // Without a selection one mark is enough. A lone "]" then means that the caret is not
        // where the field says it is.
        if (start != end)
            text.insert(start, caretAtEnd ? "[" : "|");
        return text;
    }

    // One row of a table: a label for failures, the action, and the state and notices expected
    // right after it.
    struct Step
    {
        const char* what;
        std::function<void()> step;
        const char* state;
        const char* notices;
    };
    // The rows run in order on the same field, each starting from what the one before left behind.
    // A failed expectation does not stop the run, so later rows may fail just because an earlier
    // one did.
    static void Play(HWND edit, std::span<const Step> steps)
    {
        for (const Step& step : steps) {
            step.step();
            EXPECT_EQ(State(edit), step.state) << step.what;
            // The exchange empties the string even if the comparison fails, so the letters are not
            // counted again in the next row.
            EXPECT_EQ(std::exchange(notices, {}), step.notices) << step.what;
        }
    }

    static std::function<void()> Key(int key, std::initializer_list<int> held = {})
    {
        // The keys are copied into a vector, because the array behind an initializer_list is gone
        // by the time the step runs.
        return [=, others = std::vector<int>(held)] {
            for (const int other : others)
                Screen().HoldKey(other);
            Screen().Key(key);
            for (const int other : others)
                Screen().LetKeyGo(other);
        };
    }
    static std::function<void()> Type(const char16_t* text)
    {
        // Only the pointer is captured. The text must live until the step runs, as string literals
        // do.
        return [=] { Screen().Type(text); };
    }

    TestStage mStage{true};
    HWND mParent = 0;
};

TEST_F(Edit, HandlesKeysAndMessages)
{
    const HWND edit = Make(u"");
    // The inner lambda copies the message and its parameters, since those of the outer call end
    // before the step is played. A text passed through lParam is still only a pointer.
    const auto send = [&](UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return [=] { SendMessage(edit, message, wParam, lParam); };
    };
    // Undo swaps the last change with what it replaced and marks what came back: after "+"
    // replaced a blank, the first undo brings the blank back and the second the "+". Deletions
    // that follow each other count as one change, so "newer" and the blank before it return
    // together. A replacement sent with FALSE, like WM_SETTEXT, leaves nothing to undo. The
    // notices show the limit too: a paste that is cut gives "UCM", a character that finds no room
    // only "M".
    const Step steps[] = {
        {"type", Type(u"one two"), "one two|", "UCUCUCUCUCUCUC"},
        {"word back", Key(VK_LEFT, {VK_CONTROL}), "one |two", ""},
        {"extend back", Key(VK_LEFT, {VK_SHIFT}), "one| ]two", ""},
        {"type over it", Type(u"+"), "one+|two", "UC"},
        {"undo", Key('Z', {VK_CONTROL}), "one[ |two", "UC"},
        {"undo the undo", Key('Z', {VK_CONTROL}), "one[+|two", "UC"},
        {"behind what came back", Key(VK_RIGHT), "one+|two", ""},
        {"delete", Key(VK_DELETE), "one+|wo", "UC"},
        {"backspace on the character", Key(VK_BACK), "one|wo", "UC"},
        {"nothing before the start", send(EM_SETSEL, 0, 0), "|onewo", ""},
        {"backspace there", Key(VK_BACK), "|onewo", ""},
        {"caret behind its anchor", send(EM_SETSEL, 4, 1), "o|new]o", ""},
        {"copy", Key('C', {VK_CONTROL}), "o|new]o", ""},
        {"right goes to the end", Key(VK_RIGHT), "onew|o", ""},
        {"paste", Key('V', {VK_CONTROL}), "onewnew|o", "UC"},
        {"beyond the end", send(EM_SETSEL, 5, 500), "onewn[ewo|", ""},
        {"no selection", send(EM_SETSEL, static_cast<WPARAM>(-1)), "onewnewo|", ""},
        {"all", Key('A', {VK_CONTROL}), "[onewnewo|", ""},
        {"cut", Key('X', {VK_CONTROL}), "|", "UC"},
        {"limit", send(EM_LIMITTEXT, 4), "|", ""},
        {"paste cut to it", Key(VK_INSERT, {VK_SHIFT}), "onew|", "UCM"},
        {"no more", Type(u"x"), "onew|", "M"},
        {"set text knows no limit", send(WM_SETTEXT, 0, reinterpret_cast<LPARAM>(u"longer")), "|longer", "UC"},
        {"nothing to undo", Key('Z', {VK_CONTROL}), "|longer", ""},
        {"end", Key(VK_END, {VK_SHIFT}), "[longer|", ""},
        {"replace", send(EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(u"new")), "new|", "UC"},
        {"read-only", send(EM_SETREADONLY, TRUE), "new|", ""},
        {"no typing", Type(u"y"), "new|", ""},
        {"no deleting", Key(VK_BACK), "new|", ""},
        {"no undo", Key('Z', {VK_CONTROL}), "new|", ""},
        {"writable", send(EM_SETREADONLY, FALSE), "new|", ""},
        {"no limit", send(EM_LIMITTEXT, 0), "new|", ""},
        {"a word back", Type(u" or newer"), "new or newer|", "UCUCUCUCUCUCUCUCUC"},
        {"is deleted", Key(VK_BACK, {VK_CONTROL}), "new or |", "UC"},
        {"so is a character", Key(VK_BACK), "new or|", "UC"},
        {"both come back", Key('Z', {VK_CONTROL}), "new or[ newer|", "UC"},
        {"a word on", Key(VK_HOME), "|new or newer", ""},
        {"deleting forwards", Key(VK_DELETE), "|ew or newer", "UC"},
        {"and on", Key(VK_DELETE, {VK_CONTROL}), "|or newer", "UC"},
        {"also comes back", Key('Z', {VK_CONTROL}), "[new |or newer", "UC"},
        {"typed after an undo", Type(u"x"), "x|or newer", "UC"},
        {"is a step of its own", Key('Z', {VK_CONTROL}), "[new |or newer", "UC"},
        {"programs may hide a change", send(EM_REPLACESEL, FALSE, reinterpret_cast<LPARAM>(u"")), "|or newer", "UC"},
        {"from undo", Key('Z', {VK_CONTROL}), "|or newer", ""},
        {"by words to the right", Key(VK_RIGHT, {VK_CONTROL, VK_SHIFT}), "[or |newer", ""},
        {"cut by its old key", Key(VK_DELETE, {VK_SHIFT}), "|newer", "UC"},
        {"up is left in one line", Key(VK_END), "newer|", ""},
        {"there", Key(VK_UP), "newe|r", ""},
        {"and down is right", Key(VK_DOWN), "newer|", ""},
        {"copied by its old key", Key(VK_LEFT, {VK_SHIFT}), "newe|r]", ""},
        {"copied", Key(VK_INSERT, {VK_CONTROL}), "newe|r]", ""},
        {"to the start", Key(VK_LEFT), "newe|r", ""},
        {"pasted", Key('V', {VK_CONTROL}), "newer|r", "UC"},
        {"lines come as one",
         [] {
             // The line end in the middle becomes one blank and the last one is dropped, so "a b"
             // arrives between "newer" and "r".
             SetClipboardText(u"a\r\nb\r\n");
             Screen().Key('V', {VK_CONTROL});
         },
         "newera b|r", "UC"},
        {"a hard blank", send(WM_SETTEXT, 0, reinterpret_cast<LPARAM>(u"1\u00A0234")), "|1\u00A0234", "UC"},
        {"goes with the word before", Key(VK_DELETE, {VK_CONTROL}), "|234", "UC"},
    };
    // The rows also share the clipboard, so moving one can change others. For instance, "paste cut
    // to it" needs the eight characters "onewnewo" from the cut before it, of which the limit lets
    // four in.
    Play(edit, steps);
}

// Works on the text alone, without a window. The first undo takes "ab" away and the second brings
// it back. "c" must then start a change of its own; if it were joined to the one that just came
// back, the last undo would remove "ab" as well.
TEST(EditText, WhatIsTypedBehindAnUndoIsUndoneAlone)
{
    EditText text;
    text.Replace(u"ab", true);
    text.Undo();
    text.Undo();
    // Undo leaves the text it brought back selected, so the selection is closed at the end first.
    // Otherwise "c" would replace "ab".
    text.Select(2, 2);
    text.Replace(u"c", true);
    text.Undo();
    EXPECT_EQ(text.Text(), u"ab");
}

TEST_F(Edit, ManyLinesAreReadAndScrolled)
{
    // A height of 48 shows three lines of 16 pixels. With five lines, the first visible one can
    // therefore be 0, 1 or 2.
    const HWND edit =
        Make(u"first\r\nsecond\r\n3\r\nfourth\r\nfifth", ES_MULTILINE | ES_AUTOVSCROLL | WS_VSCROLL, 200, 48);
    // The position is only of use to the thumb codes; the other codes leave it at 0.
    const auto scroll = [&](int code, int position = 0) {
        return [=] { SendMessage(edit, WM_VSCROLL, MAKEWPARAM(code, position), 0); };
    };
    // Like Step, but with the first visible line in place of the notices. The rows follow a
    // remembered column: from column 5 in "fourth" the caret goes to the end of the short line "3"
    // and then, one line higher, back to column 5 in "second". The wheel and the bar change only
    // the visible part, never the caret or the selection.
    struct
    {
        const char* what;
        std::function<void()> step;
        const char* state;
        int top; // the first visible line
    } steps[] = {
        {"the end", Key(VK_END, {VK_CONTROL}), "first/second/3/fourth/fifth|", 2},
        {"the start comes back into view", Key(VK_HOME, {VK_CONTROL}), "|first/second/3/fourth/fifth", 0},
        {"the end again", Key(VK_END, {VK_CONTROL}), "first/second/3/fourth/fifth|", 2},
        {"a page up", Key(VK_PRIOR), "first/secon|d/3/fourth/fifth", 1},
        {"a page down", Key(VK_NEXT), "first/second/3/fourth/fifth|", 2},
        {"up", Key(VK_UP), "first/second/3/fourt|h/fifth", 2},
        {"a short line", Key(VK_UP), "first/second/3|/fourth/fifth", 2},
        {"Shift marks", Key(VK_UP, {VK_SHIFT}), "first/secon|d/3]/fourth/fifth", 1},
        {"the wheel leaves the caret", [&] { SendMessage(edit, WM_MOUSEWHEEL, MAKEWPARAM(0, 120), 0); },
         "first/secon|d/3]/fourth/fifth", 0},
        {"a line down", scroll(SB_LINEDOWN), "first/secon|d/3]/fourth/fifth", 1},
        {"a line up", scroll(SB_LINEUP), "first/secon|d/3]/fourth/fifth", 0},
        {"a page of the bar", scroll(SB_PAGEDOWN), "first/secon|d/3]/fourth/fifth", 2},
        {"and back", scroll(SB_PAGEUP), "first/secon|d/3]/fourth/fifth", 0},
        {"its thumb", scroll(SB_THUMBTRACK, 1), "first/secon|d/3]/fourth/fifth", 1},
        {"its end", scroll(SB_BOTTOM), "first/secon|d/3]/fourth/fifth", 2},
        {"its start", scroll(SB_TOP), "first/secon|d/3]/fourth/fifth", 0},
        {"typing replaces", Type(u"t"), "first/secont|/fourth/fifth", 0},
        {"into the next line", Key(VK_RIGHT), "first/secont/|fourth/fifth", 0},
        {"Delete joins lines", Key(VK_LEFT), "first/secont|/fourth/fifth", 0},
        {"here", Key(VK_DELETE), "first/secont|fourth/fifth", 0},
        {"the start", Key(VK_HOME, {VK_CONTROL}), "|first/secontfourth/fifth", 0},
        {"nothing above", Key(VK_UP), "|first/secontfourth/fifth", 0},
        {"a tab", Type(u"\t"), "\t|first/secontfourth/fifth", 0},
        {"a click on its left half",
         [] {
             // The tab is as wide as eight characters, 64 pixels. A click at 30 is before its
             // middle at 32, so the caret goes in front of it.
             Screen().Click(POINT{11 + 30, 15});
         },
         "|\tfirst/secontfourth/fifth", 0},
        {"and on its right one",
         [] {
             // 34 is past the middle, so the caret goes behind the tab.
             Screen().Click(POINT{11 + 34, 15});
         },
         "\t|first/secontfourth/fifth", 0},
        {"behind it",
         [] {
             // 64 pixels for the tab and 17 for two characters and one pixel more: the caret lands
             // behind "fi".
             Screen().Click(POINT{11 + 8 * 8 + 17, 15});
         },
         "\tfi|rst/secontfourth/fifth", 0},
        {"Shift marks up to a click",
         [] {
             // The click is one line lower, at the start of the text. The selection runs from the
             // caret of the last click, across the line end.
             Screen().HoldKey(VK_SHIFT).Click(POINT{12, 15 + 16}).LetKeyGo(VK_SHIFT);
         },
         "\tfi[rst/|secontfourth/fifth", 0},
        {"three clicks mark the line",
         [] {
             // The wait keeps the click before from being counted in. The third click follows the
             // double click at once and widens the selection from the word to the line, without
             // its line end.
             Screen().Wait(1000).DoubleClick(POINT{11 + 40, 15 + 16}).Click(POINT{11 + 40, 15 + 16});
         },
         "\tfirst/[secontfourth|/fifth", 0},
    };
    for (const auto& step : steps) {
        step.step();
        std::string state = State(edit);
        // The line ends are shortened only after State has set its marks, because the field counts
        // both of their characters. The search may start from the front each time, as "/" never
        // forms a new match.
        for (size_t end = 0; (end = state.find("\r\n")) != state.npos;)
            state.replace(end, 2, "/");
        EXPECT_EQ(state, step.state) << step.what;
        EXPECT_EQ(SendMessage(edit, EM_GETFIRSTVISIBLELINE, 0, 0), step.top) << step.what;
        // The bar has to agree with the text after every step, also when the text was scrolled by
        // keys or the wheel.
        EXPECT_EQ(GetScrollPos(edit, SB_VERT), step.top) << step.what;
    }

    // A field that does not scroll takes no more lines than it shows.
    SetWindowLong(edit, GWL_STYLE, WS_CHILD | WS_VISIBLE | ES_MULTILINE);
    SetWindowText(edit, u"a\r\nb");
    // Setting a text sends notices as well, and only those of the two keys are wanted.
    notices.clear();
    // The text has two lines and the field shows three. The first Return adds the third line and
    // gives "UC"; the second one would need a fourth, so it changes nothing and gives only "M".
    Screen().Key(VK_RETURN).Key(VK_RETURN);
    EXPECT_EQ(WindowText(edit), u"\r\na\r\nb");
    EXPECT_EQ(notices, "UCM");
}

TEST_F(Edit, StylesTakeEffectWhileTheyAreSet)
{
    const HWND edit = Make(u"ab");
    // SetWindowLong replaces the whole style, so the bits of a visible child have to be repeated
    // each time.
    const auto set = [&](DWORD style) { SetWindowLong(edit, GWL_STYLE, WS_CHILD | WS_VISIBLE | style); };
    Screen().Key(VK_END);
    set(ES_UPPERCASE | ES_AUTOHSCROLL);
    Screen().Type(u"c");
    set(ES_LOWERCASE | ES_AUTOHSCROLL);
    Screen().Type(u"D");
    // The case is changed only for what is typed while the style is set; "ab" and "C" stay as they
    // were.
    EXPECT_EQ(State(edit), "abCd|");
    // A field that does not scroll only accepts text that fits: 198 pixels have room for 24 characters.
    set(0);
    Screen().Type(std::u16string(40, u'x'));
    // Four characters are there already, so only 20 of the 40 are taken: 24 need 192 pixels, while
    // 25 would need 200.
    EXPECT_EQ(GetWindowTextLength(edit), 24);
}

TEST_F(Edit, TheMouseSelectsTextAndFindsCharacters)
{
    const HWND edit = Make(u"one two six"); // the text begins at x = 11 on the screen, with 8 pixels for each character
    // Three pixels into the fourth character is less than half of its width, so the caret goes in
    // front of it.
    Screen().Click(POINT{11 + 8 * 3 + 3, 15});
    EXPECT_EQ(State(edit), "one| two six");
    EXPECT_EQ(GetCursor(), LoadCursor(0, IDC_IBEAM));
    // Dragging to the left keeps the anchor at 5 and leaves the caret at 2, the front end of the
    // selection.
    Screen().Drag(POINT{11 + 8 * 5, 15}, POINT{11 + 8 * 2, 15});
    EXPECT_EQ(State(edit), "on|e t]wo six");
    // The wait separates this from the clicks before, which could otherwise count towards the
    // double click.
    Screen().Wait(1000).DoubleClick(POINT{11 + 8 * 5 + 2, 15});
    EXPECT_EQ(State(edit), "one [two| six");
    // The nearest gap between characters is the one behind the word here, yet the word under the
    // mouse must be chosen, not the blank after it.
    Screen().Wait(1000).DoubleClick(POINT{11 + 8 * 3 - 2, 15}); // on the last letter of the word
    EXPECT_EQ(State(edit), "[one| two six");
    EXPECT_EQ(GetCapture(), 0u);
    // The text changes while the button is down. The drag must end with it, or the next move would
    // select part of the new text.
    Screen().Move(POINT{11 + 8 * 5, 15}).Press();
    SetWindowText(edit, u"one two ten");
    Screen().Move(POINT{11 + 8 * 4, 15}).Release();
    EXPECT_EQ(State(edit), "|one two ten") << "the user has not selected anything in this text";
    // Client coordinates are used here: 1 + 16 is the gap in front of character 2.
    EXPECT_EQ(SendMessage(edit, EM_CHARFROMPOS, 0, MAKELPARAM(1 + 8 * 2, 3)), 2);
    // y = 30 is below the field, which is 20 pixels high, so there is no character to report.
    EXPECT_EQ(SendMessage(edit, EM_CHARFROMPOS, 0, MAKELPARAM(1 + 8 * 2, 30)), -1);

    // After a double click, the mouse selects whole words; Shift extends the selection.
    SetWindowText(edit, u"one two, six");
    // The click and the press that follows at once make a double click whose button stays down.
    // Moving to the tenth character then adds the whole of "six".
    Screen().Wait(1000).Click(POINT{11 + 8 * 5, 15}).Press().Move(POINT{11 + 8 * 10, 15});
    EXPECT_EQ(State(edit), "one [two, six|");
    // Beyond the other side of the first word, the anchor changes to the end of "two". That word
    // stays selected, and the comma is not part of it.
    Screen().Move(POINT{11 + 4, 15}).Release();
    EXPECT_EQ(State(edit), "|one two], six");
    Screen().Wait(1000).Click(POINT{11 + 8 * 5, 15});
    Screen().HoldKey(VK_SHIFT).Click(POINT{11 + 8 * 8, 15}).LetKeyGo(VK_SHIFT);
    EXPECT_EQ(State(edit), "one t[wo,| six");
    // Home closes the selection first, so the middle button inserts text that was marked earlier
    // and is no longer selected. It goes to the place of the click, at the end.
    Screen().Key(VK_HOME).Wait(1000).Click(POINT{11 + 8 * 12, 15}, VK_MBUTTON);
    EXPECT_EQ(State(edit), "one two, sixwo,|") << "the marked text";

    // A long text scrolls to the caret, also while the mouse is held outside, and a right-aligned text stands at the
    // right edge.
    SendMessage(edit, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(std::u16string(100, u'a').c_str()));
    Screen().Key(VK_END);
    // The text is 800 pixels wide and its inner area ends at 1 + 198 = 199, so the end is only in
    // view if the field has scrolled.
    EXPECT_LE(GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, 100, 0)), 199);
    // x = 5 is left of the field. The mouse stands still for three seconds, so the scrolling has
    // to go on without further moves.
    Screen().Move(POINT{100, 15}).Press().Move(POINT{5, 15}).Wait(3000).Release();
    EXPECT_EQ(GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, 0, 0)), 1);
    SetWindowText(edit, u"ab");
    SetWindowLong(edit, GWL_STYLE, WS_CHILD | WS_VISIBLE | ES_RIGHT | ES_AUTOHSCROLL);
    // Two characters take 16 pixels, so the text starts at 183.
    EXPECT_EQ(GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, 0, 0)), 199 - 16);
    SetWindowLong(edit, GWL_STYLE, WS_CHILD | WS_VISIBLE | ES_CENTER | ES_AUTOHSCROLL);
    // Half of the 182 pixels left over goes before the text, which then starts at 92.
    EXPECT_EQ(GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, 0, 0)), 1 + (198 - 16) / 2);
}

TEST_F(Edit, ATextThatComesDuringADragIsNotSelected)
{
    const HWND edit = Make(u"former text");
    Screen().Move(POINT{15, 20}).Press();
    SetWindowText(edit, u"another text");
    Screen().Move(POINT{80, 20}).Release();
    // Without pointers, the answer itself holds the start in its low word and the end in its high
    // one. Equal words mean that nothing is selected.
    const LRESULT selection = SendMessage(edit, EM_GETSEL, 0, 0);
    EXPECT_EQ(LOWORD(selection), HIWORD(selection));
    EXPECT_EQ(GetCapture(), 0u) << "other windows get the next click";
}

TEST_F(Edit, AThumbIsAtItsFormerPlaceWhileTheMouseIsFarAway)
{
    std::u16string text;
    for (int line = 0; line < 100; ++line)
        text += u"line\r\n";
    const HWND edit = Make(text.c_str(), ES_MULTILINE | WS_VSCROLL, 200, 120);
    std::vector<bool> isScrolled;
    // Captures by reference, so that the copies of this lambda in the queued steps all write to
    // the same vector.
    const auto look = [&] { isScrolled.push_back(SendMessage(edit, EM_GETFIRSTVISIBLELINE, 0, 0) > 0); };
    // The field spans x = 10 to 210, so 200 is on its bar and 390 is 180 pixels away from it.
    // Going there and back twice shows that the drag continues when the mouse returns.
    for (const POINT to : {POINT{200, 70}, {390, 70}, {200, 70}, {390, 70}})
        Screen().Later([=] {
            // Looking comes before moving, so each step records the effect of the move before it.
            // The first one sees the field right after the press.
            look();
            DisplayInput().OnMouseMove(to);
        });
    // The button is let go far away, so the text must stay at its former place, which the look
    // after Press confirms.
    Screen().Later([] { DisplayInput().OnMouseButton(MouseButton::Left, false, {390, 70}); });
    Screen().Move(POINT{200, 31}).Press();
    look();
    // The inner parentheses keep the macro from taking the commas of the list as separators of its
    // own arguments.
    EXPECT_EQ(isScrolled, (std::vector{false, true, false, true, false}));
}

TEST_F(Edit, PasswordsAreNeitherShownNorCopied)
{
    // Its text is marked and the window destroyed, so the middle button can later insert "shown"
    // without any field that still holds it.
    const HWND other = Make(u"shown");
    Screen().Key('A', {VK_CONTROL}); // marks it for the middle button
    DestroyWindow(other);
    // A known content shows whether the copy below overwrites the clipboard.
    SetClipboardText(u"former");
    const HWND edit = Make(u"very secret", ES_PASSWORD | ES_AUTOHSCROLL);
    Screen().DoubleClick(POINT{11 + 8 * 2, 15});
    EXPECT_EQ(State(edit), "[very secret|") << "its words are not shown either";
    Screen().Key('C', {VK_CONTROL});
    std::u16string copied;
    EXPECT_TRUE(GetClipboardText(copied));
    EXPECT_EQ(copied, u"former");
    // The click lands behind the eleven characters. Inserting into a secret field is allowed, only
    // taking text out is not.
    Screen().Click(POINT{11 + 8 * 11, 15}, VK_MBUTTON);
    EXPECT_EQ(WindowText(edit), u"very secretshown");
    // "very secretshown" has 16 characters, as many as there are stars here, so both fields must
    // look the same.
    const HWND stars = Make(u"****************");
    Screen().Run();
    EXPECT_EQ(Screen().Pixels(edit), Screen().Pixels(stars));
}

TEST_F(Edit, TheCaretMovesBetweenLinesAndScrolls)
{
    const HWND edit = Make(u"first\r\nsecond\r\n3\r\nfourth", ES_MULTILINE | ES_AUTOVSCROLL, 200, 48);
    // The first line and its end take 7 characters, so 11 is column 4 of "second". The line "3"
    // has no such column and the caret stops at its end.
    SendMessage(edit, EM_SETSEL, 11, 11);
    Screen().Key(VK_DOWN);
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3|\r\nfourth");
    Screen().Key(VK_DOWN); // the caret returns to the column where it started
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3\r\nfour|th");
    EXPECT_EQ(SendMessage(edit, EM_GETFIRSTVISIBLELINE, 0, 0), 1);
    Screen().Key(VK_HOME).Key(VK_BACK); // both characters of the line end are deleted together
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3|fourth");
    Screen().Key(VK_RETURN);
    // A lone line feed is turned into a full line end when it is pasted, as the expected text
    // shows.
    SetClipboardText(u"x\ny");
    Screen().Key('V', {VK_CONTROL});
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3\r\nx\r\ny|fourth");
}

TEST_F(Edit, ArrowsThatAreShortcutsMoveOnlyBetweenLines)
{
    const HHOOK hook = SetWindowsHookEx(
        WH_GETMESSAGE,
        [](int, WPARAM, LPARAM) -> LRESULT {
            // Marks each message the thread fetches, as a program would that wants the arrows as
            // shortcuts. In a single line, Up then no longer moves to the left; between lines it
            // still moves, and the key counts as used.
            RaiseKeyUse(KeyUse::Wanted);
            return 0;
        },
        0, GetCurrentThreadId());
    const HWND line = Make(u"ab");
    Screen().Key(VK_END).Key(VK_UP);
    EXPECT_EQ(State(line), "ab|");
    const HWND lines = Make(u"a\r\nb", ES_MULTILINE);
    Screen().Key(VK_END, {VK_CONTROL}).Key(VK_UP);
    EXPECT_EQ(State(lines), "a|\r\nb");
    EXPECT_EQ(GetKeyUse(), KeyUse::Used);
    // The hook belongs to the thread, so it would otherwise go on marking the keys of later tests.
    UnhookWindowsHookEx(hook);
}

TEST_F(Edit, PaintsIntoAnyContextWithoutChangingIt)
{
    const HWND edit = Make(u"text");
    SendMessage(edit, EM_SETSEL, 1, 3);
    EnableWindow(edit, FALSE);
    const std::string before = State(edit);
    Screen().Run();
    notices.clear();
    // Leaves a part due for painting. Painting into another context must not settle it, which
    // GetUpdateRect checks at the end.
    InvalidateRect(edit, nullptr, FALSE);

    const HDC screen = GetDC(0);
    const HDC dc = CreateCompatibleDC(screen);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, 200, 20);
    SelectObject(dc, bitmap);
    // The context in wParam makes the field paint there instead of on the screen.
    SendMessage(edit, WM_PAINT, dc, 0);
    // The four characters end at x = 33, so this pixel shows the background alone.
    EXPECT_EQ(GetPixel(dc, 100, 10), GetSysColor(COLOR_BTNFACE));
    EXPECT_EQ(askedAs, WM_CTLCOLORSTATIC);
    // Black is the text colour of a new context, so the field has put back whatever it set while
    // painting.
    EXPECT_EQ(GetTextColor(dc), 0u);
    EXPECT_EQ(State(edit), before);
    EXPECT_EQ(GetFocus(), edit);
    EXPECT_EQ(notices, "");
    RECT due;
    EXPECT_TRUE(GetUpdateRect(edit, &due, FALSE));
    // The context goes first, because a bitmap cannot be deleted while it is selected into one.
    DeleteDC(dc);
    DeleteObject(bitmap);
    ReleaseDC(0, screen);
}

TEST_F(Edit, FindsCharactersOfItsOwnFont)
{
    UseTestFont(false); // a real font; at the start, each stage sets the test font
    const HWND edit = Make(u"wide");
    // Place 4 is behind the last letter, so its x grows with the width of the whole text.
    const auto end = [&] { return GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, 4, 0)); };
    const int before = end();
    const HFONT font = CreateFont(-40, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"Arial");
    SendMessage(edit, WM_SETFONT, static_cast<WPARAM>(font), TRUE);
    EXPECT_GT(end(), 2 * before);
    // The window still uses the font, so it is destroyed before the font is deleted.
    DestroyWindow(edit);
    DeleteObject(font);
}

TEST_F(Edit, HandlesCombinedCharactersAndTextFromRightToLeft)
{
    UseTestFont(false); // a real font; at the start, each stage sets the test font
    // Three visible characters in five units: "a", "e" with its accent, and a pair of surrogates.
    // Each Backspace has to remove all units of one character.
    const HWND edit = Make(u"ae\u0301\U0001F600");
    Screen().Key(VK_END).Key(VK_BACK);
    EXPECT_EQ(WindowText(edit), u"ae\u0301");
    Screen().Key(VK_BACK);
    EXPECT_EQ(WindowText(edit), u"a");
    SetWindowText(edit, u"cafe\u0301s noirs");
    Screen().Key(VK_DELETE, {VK_CONTROL});
    EXPECT_EQ(WindowText(edit), u"noirs") << "one word";
    SetWindowText(edit, u"\u05D0\u05D1\u05D2");
    const auto xOf = [&](int place) {
        return GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, static_cast<WPARAM>(place), 0));
    };
    // Hebrew runs to the left, so a later place has a smaller x. This also holds for place 3, the
    // end of the text.
    EXPECT_GT(xOf(0), xOf(1));
    EXPECT_GT(xOf(2), xOf(3));
    // Asking for the character at the x just reported must lead back to the same place. The low
    // word holds the character, the high one the line.
    EXPECT_EQ(LOWORD(SendMessage(edit, EM_CHARFROMPOS, 0, MAKELPARAM(xOf(1), 5))), 1);
}

} // namespace
} // namespace platform
