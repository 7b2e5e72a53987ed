// Text fields: how keys, the mouse and messages change the text, the selection and the notifications.
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/text.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"

#include <gtest/gtest.h>

#include <functional>

namespace platform {
namespace {

std::string notices; // "U" update, "C" change, "F" focus, "K" focus lost, "M" cut at the limit
UINT askedAs = 0;

LRESULT ParentProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_COMMAND) {
        const UINT code = HIWORD(wParam);
        notices += code == EN_UPDATE      ? 'U'
                   : code == EN_CHANGE    ? 'C'
                   : code == EN_SETFOCUS  ? 'F'
                   : code == EN_KILLFOCUS ? 'K'
                                          : 'M';
        EXPECT_EQ(LOWORD(wParam), 7);
    }
    if (message == WM_CTLCOLOREDIT || message == WM_CTLCOLORSTATIC)
        askedAs = message;
    return DefWindowProc(window, message, wParam, lParam);
}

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

    HWND Make(const char16_t* text, DWORD style = ES_AUTOHSCROLL, int width = 200, int height = 20)
    {
        const HWND edit =
            CreateWindow(u"EDIT", text, WS_CHILD | WS_VISIBLE | style, 10, 10, width, height, mParent, 7, 0, nullptr);
        SetFocus(edit);
        notices.clear();
        return edit;
    }

    // The text with its selection as "ab[cd|"; "|" is the caret.
    static std::string State(HWND edit)
    {
        DWORD start = 0;
        DWORD end = 0;
        SendMessage(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
        POINT caret;
        GetCaretPos(&caret);
        const bool caretAtEnd = caret.x == GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, end, 0)) &&
                                caret.y == GET_Y_LPARAM(SendMessage(edit, EM_POSFROMCHAR, end, 0));
        std::string text = Utf8FromWide(WindowText(edit));
        text.insert(end, caretAtEnd ? "|" : "]");
        if (start != end)
            text.insert(start, caretAtEnd ? "[" : "|");
        return text;
    }

    TestStage mStage{true};
    HWND mParent = 0;
};

TEST_F(Edit, HandlesKeysAndMessages)
{
    const HWND edit = Make(u"");
    const auto send = [&](UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return [=] { SendMessage(edit, message, wParam, lParam); };
    };
    const auto key = [](int key, std::initializer_list<int> held = {}) {
        std::vector<int> keys(held);
        return [=] {
            for (const int other : keys)
                Screen().HoldKey(other);
            Screen().Key(key);
            for (const int other : keys)
                Screen().LetKeyGo(other);
        };
    };
    const auto type = [](const char16_t* text) { return [=] { Screen().Type(text); }; };
    struct
    {
        const char* what;
        std::function<void()> step;
        const char* state;
        const char* notices;
    } steps[] = {
        {"type", type(u"one two"), "one two|", "UCUCUCUCUCUCUC"},
        {"word back", key(VK_LEFT, {VK_CONTROL}), "one |two", ""},
        {"extend back", key(VK_LEFT, {VK_SHIFT}), "one| ]two", ""},
        {"type over it", type(u"+"), "one+|two", "UC"},
        {"undo", key('Z', {VK_CONTROL}), "one[ |two", "UC"},
        {"undo the undo", key('Z', {VK_CONTROL}), "one[+|two", "UC"},
        {"behind what came back", key(VK_RIGHT), "one+|two", ""},
        {"delete", key(VK_DELETE), "one+|wo", "UC"},
        {"backspace on the character", key(VK_BACK), "one|wo", "UC"},
        {"nothing before the start", send(EM_SETSEL, 0, 0), "|onewo", ""},
        {"backspace there", key(VK_BACK), "|onewo", ""},
        {"caret behind its anchor", send(EM_SETSEL, 4, 1), "o|new]o", ""},
        {"copy", key('C', {VK_CONTROL}), "o|new]o", ""},
        {"right goes to the end", key(VK_RIGHT), "onew|o", ""},
        {"paste", key('V', {VK_CONTROL}), "onewnew|o", "UC"},
        {"beyond the end", send(EM_SETSEL, 5, 500), "onewn[ewo|", ""},
        {"no selection", send(EM_SETSEL, static_cast<WPARAM>(-1)), "onewnewo|", ""},
        {"all", key('A', {VK_CONTROL}), "[onewnewo|", ""},
        {"cut", key('X', {VK_CONTROL}), "|", "UC"},
        {"limit", send(EM_LIMITTEXT, 4), "|", ""},
        {"paste cut to it", key(VK_INSERT, {VK_SHIFT}), "onew|", "UCM"},
        {"no more", type(u"x"), "onew|", "M"},
        {"set text knows no limit", send(WM_SETTEXT, 0, reinterpret_cast<LPARAM>(u"longer")), "|longer", "UC"},
        {"nothing to undo", key('Z', {VK_CONTROL}), "|longer", ""},
        {"end", key(VK_END, {VK_SHIFT}), "[longer|", ""},
        {"replace", send(EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(u"new")), "new|", "UC"},
        {"read-only", send(EM_SETREADONLY, TRUE), "new|", ""},
        {"no typing", type(u"y"), "new|", ""},
        {"no deleting", key(VK_BACK), "new|", ""},
    };
    for (const auto& step : steps) {
        step.step();
        EXPECT_EQ(State(edit), step.state) << step.what;
        EXPECT_EQ(std::exchange(notices, {}), step.notices) << step.what;
    }
}

TEST_F(Edit, StylesTakeEffectWhileTheyAreSet)
{
    const HWND edit = Make(u"ab");
    const auto set = [&](DWORD style) { SetWindowLong(edit, GWL_STYLE, WS_CHILD | WS_VISIBLE | style); };
    Screen().Key(VK_END);
    set(ES_UPPERCASE | ES_AUTOHSCROLL);
    Screen().Type(u"c");
    set(ES_LOWERCASE | ES_AUTOHSCROLL);
    Screen().Type(u"D");
    EXPECT_EQ(State(edit), "abCd|");
    // A field that does not scroll only accepts text that fits: 198 pixels have room for 24 characters.
    set(0);
    Screen().Type(std::u16string(40, u'x'));
    EXPECT_EQ(GetWindowTextLength(edit), 24);
}

TEST_F(Edit, TheMouseSelectsTextAndFindsCharacters)
{
    const HWND edit = Make(u"one two six"); // the text begins at x = 11 on the screen, with 8 pixels for each character
    Screen().Click(POINT{11 + 8 * 3 + 3, 15});
    EXPECT_EQ(State(edit), "one| two six");
    Screen().Drag(POINT{11 + 8 * 5, 15}, POINT{11 + 8 * 2, 15});
    EXPECT_EQ(State(edit), "on|e t]wo six");
    Screen().Wait(1000).DoubleClick(POINT{11 + 8 * 5 + 2, 15});
    EXPECT_EQ(State(edit), "one [two| six");
    Screen().Wait(1000).DoubleClick(POINT{11 + 8 * 3 - 2, 15}); // on the last letter of the word
    EXPECT_EQ(State(edit), "[one| two six");
    EXPECT_EQ(GetCapture(), 0u);
    Screen().Move(POINT{11 + 8 * 5, 15}).Press();
    SetWindowText(edit, u"one two ten");
    Screen().Move(POINT{11 + 8 * 4, 15}).Release();
    EXPECT_EQ(State(edit), "|one two ten") << "the user has not selected anything in this text";
    EXPECT_EQ(SendMessage(edit, EM_CHARFROMPOS, 0, MAKELPARAM(1 + 8 * 2, 3)), 2);
    EXPECT_EQ(SendMessage(edit, EM_CHARFROMPOS, 0, MAKELPARAM(1 + 8 * 2, 30)), -1);

    // A long text scrolls to the caret, and a right-aligned text stands at the right edge.
    SendMessage(edit, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(std::u16string(100, u'a').c_str()));
    Screen().Key(VK_END);
    EXPECT_LE(GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, 100, 0)), 199);
    SetWindowText(edit, u"ab");
    SetWindowLong(edit, GWL_STYLE, WS_CHILD | WS_VISIBLE | ES_RIGHT | ES_AUTOHSCROLL);
    EXPECT_EQ(GET_X_LPARAM(SendMessage(edit, EM_POSFROMCHAR, 0, 0)), 199 - 16);
}

TEST_F(Edit, TheCaretMovesBetweenLinesAndScrolls)
{
    const HWND edit = Make(u"first\r\nsecond\r\n3\r\nfourth", ES_MULTILINE | ES_AUTOVSCROLL, 200, 48);
    SendMessage(edit, EM_SETSEL, 11, 11);
    Screen().Key(VK_DOWN);
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3|\r\nfourth");
    Screen().Key(VK_DOWN); // the caret returns to the column where it started
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3\r\nfour|th");
    EXPECT_EQ(SendMessage(edit, EM_GETFIRSTVISIBLELINE, 0, 0), 1);
    Screen().Key(VK_HOME).Key(VK_BACK); // both characters of the line end are deleted together
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3|fourth");
    Screen().Key(VK_RETURN);
    SetClipboardText(u"x\ny");
    Screen().Key('V', {VK_CONTROL});
    EXPECT_EQ(State(edit), "first\r\nsecond\r\n3\r\nx\r\ny|fourth");
}

TEST_F(Edit, PaintsIntoAnyContextWithoutChangingIt)
{
    const HWND edit = Make(u"text");
    SendMessage(edit, EM_SETSEL, 1, 3);
    EnableWindow(edit, FALSE);
    const std::string before = State(edit);
    Screen().Run();
    notices.clear();
    InvalidateRect(edit, nullptr, FALSE);

    const HDC screen = GetDC(0);
    const HDC dc = CreateCompatibleDC(screen);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, 200, 20);
    SelectObject(dc, bitmap);
    SendMessage(edit, WM_PAINT, dc, 0);
    EXPECT_EQ(GetPixel(dc, 100, 10), GetSysColor(COLOR_BTNFACE));
    EXPECT_EQ(askedAs, WM_CTLCOLORSTATIC);
    EXPECT_EQ(GetTextColor(dc), 0u);
    EXPECT_EQ(State(edit), before);
    EXPECT_EQ(GetFocus(), edit);
    EXPECT_EQ(notices, "");
    RECT due;
    EXPECT_TRUE(GetUpdateRect(edit, &due, FALSE));
    DeleteDC(dc);
    DeleteObject(bitmap);
    ReleaseDC(0, screen);
}

TEST_F(Edit, HandlesCombinedCharactersAndTextFromRightToLeft)
{
    UseTestFont(false); // a real font; at the start, each stage sets the test font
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
    EXPECT_GT(xOf(0), xOf(1));
    EXPECT_GT(xOf(2), xOf(3));
    EXPECT_EQ(LOWORD(SendMessage(edit, EM_CHARFROMPOS, 0, MAKELPARAM(xOf(1), 5))), 1);
}

} // namespace
} // namespace platform
