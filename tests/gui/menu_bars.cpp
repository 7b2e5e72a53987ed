// The menu bar inside a form, with mouse and keys.
#include "gui/menu_bar.h"

#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/system/text.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "tests/different_pictures.h"

#include <gtest/gtest.h>

namespace client::menu_bars {
namespace {

// Puts a menu bar and a plain button into a parent window and drives the bar as a user would.
// Clicks and keys go in through Screen(), and the commands that the bar reports come back as text
// in heard, which the first test compares and empties after each step. The second test takes
// pictures of the bar in its states and colour schemes. Each test makes its TestStage before the
// Bar, so the stage outlives the windows.
class Bar : public I_Gui_StandaloneMenuListener
{
public:
    Bar()
    {
        RegisterControls();
        mParent.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0);
        field = CreateWindow(WC_BUTTON, u"", WS_CHILD | WS_VISIBLE, 10, 100, 50, 20, mParent.m_hWnd, 1, 0, nullptr);
        platform::SetFocus(field);
        // The commands count upwards from first, which is the lambda's own copy: New is 1, Open 2,
        // Copy 3, Paste 4.
        const auto below = [](std::initializer_list<const char16_t*> texts, UINT first) {
            const HMENU menu = CreatePopupMenu();
            for (const char16_t* text : texts)
                AppendMenu(menu, MF_STRING, first++, text);
            return menu;
        };
        mMenu = CreateMenu();
        AppendMenu(mMenu, MF_POPUP, below({u"New", u"Open"}, 1), u"&File");
        // Stands between two entries with menus, so that a step to the right from File has
        // something to pass over.
        AppendMenu(mMenu, MF_STRING | MF_DISABLED, 8, u"&Help");
        AppendMenu(mMenu, MF_POPUP, below({u"Copy", u"Paste"}, 3), u"&Edit");
        AppendMenu(mMenu, MF_STRING, 9, u"&Go");
        bar.CreateBar(mParent.m_hWnd, 7);
        bar.SetWindowPos(0, 0, 0, 300, C_Gui__MenuBar::GetRowHeight(), SWP_NOZORDER);
        bar.SetMenu(mMenu, true);
        Screen().Run();
    }
    ~Bar() override
    {
        // The bar's window goes before the menu that it shows. DestroyMenu also destroys the
        // popups that were appended to it.
        bar.DestroyWindow();
        DestroyMenu(mMenu);
    }
    // Appends instead of replacing, so a command that is sent twice shows up as "22" and fails.
    void OnMenuCommand(int32_t command) override { heard += std::to_string(command); }
    // The entry is a position in the bar, not a command: Go is entry 3 and sends 9.
    POINT PlaceOf(int32_t entry) const { return CRect(bar.GetEntryScreenRect(entry)).CenterPoint(); }

    C_Gui__MenuBar bar{this};
    HWND field = 0; // has the keyboard
    std::string heard;

private:
    CWnd mParent;
    HMENU mMenu = 0;
};

TEST(MenuBar, IsUsedWithMouseAndKeys)
{
    const TestStage stage;
    Bar menus;
    // Only makes the step. The entry is copied, because the step runs after click has returned.
    const auto click = [&](int32_t entry) { return [&menus, entry] { Screen().Click(menus.PlaceOf(entry)); }; };
    const struct
    {
        const char* what;
        std::function<void()> step;
        const char* heard;
    } steps[] = {
        {"an item",
         [&] {
             // The answer has to be ready before the click that opens the menu.
             Answers().Menu("Open");
             click(0)();
         },
         "2"},
        {"the mouse over another entry opens nothing any more",
         [&] {
             Screen().Move(menus.PlaceOf(2)).Wait(500);
             EXPECT_FALSE(OpenMenu());
         },
         ""},
        {"an entry without a menu", click(3), "9"},
        {"a disabled one", click(1), ""},
        {"by keys: right passes over it, down opens the menu",
         [&] {
             // From File, right skips Help and reaches Edit. Down and Return then choose its
             // second item, Paste, which is 4.
             menus.bar.EnterKeyboardMode();
             Answers().MenuKeys({VK_DOWN, VK_RETURN});
             Screen().Key(VK_RIGHT).Key(VK_DOWN);
         },
         "4"},
        {"the same, while the mouse rests on another entry",
         [&] {
             Screen().Move(menus.PlaceOf(2));
             menus.bar.EnterKeyboardMode();
             // Later comes before the key that opens the menu. The half second gives the resting
             // mouse time to interfere, and 1 proves that File's menu stayed open.
             Screen().Later([] { Screen().Wait(500).Key(VK_RETURN); }).Key(VK_DOWN);
         },
         "1"},
        {"right in an open menu leads to the next one",
         [&] {
             menus.bar.EnterKeyboardMode();
             Screen().Later([] { Screen().Key(VK_RIGHT); }).Later([] { Screen().Key(VK_RETURN); }).Key(VK_DOWN);
         },
         "3"},
        {"left goes round",
         [&] {
             menus.bar.EnterKeyboardMode();
             // From the first entry, left leads to Go, the last one. It has no menu, so Return
             // sends 9.
             Screen().Key(VK_LEFT).Key(VK_RETURN);
         },
         "9"},
        {"a letter",
         [&] {
             menus.bar.EnterKeyboardMode();
             Screen().Type(u"g");
         },
         "9"},
        {"that nobody has",
         [&] {
             menus.bar.EnterKeyboardMode();
             // Neither the letter of the disabled entry nor an unknown one ends the keyboard mode,
             // so Escape has to.
             Screen().Type(u"hx");
             EXPECT_TRUE(menus.bar.IsInKeyboardMode());
             Screen().Key(VK_ESCAPE);
         },
         ""},
    };
    for (const auto& step : steps) {
        step.step();
        Screen().Wait(1000);
        // The exchange empties heard for the next step even if the comparison fails.
        EXPECT_EQ(std::exchange(menus.heard, {}), step.heard) << step.what;
        EXPECT_FALSE(menus.bar.IsInKeyboardMode()) << step.what;
        EXPECT_EQ(platform::GetFocus(), menus.field) << step.what;
    }
    // Neither case nor the ampersand counts: "edit" finds "&Edit".
    EXPECT_EQ(menus.bar.FindEntry(u"edit"), 2);
    EXPECT_EQ(menus.bar.FindEntry(u"nothing"), -1);
}

TEST(MenuBar, EachStateCanBeSeen)
{
    const TestStage stage;
    Bar menus;
    DifferentPictures pictures;
    const S_MenuBarColours schemes[] = {
        {}, S_MenuBarColours::Light(0x201000, 0xF0E0D0), S_MenuBarColours::Flat(0x201000, 0xF0E0D0)};
    for (size_t i = 0; i < std::size(schemes); ++i) {
        const std::string scheme = " in scheme " + std::to_string(i);
        menus.bar.SetColours(schemes[i]);
        pictures.Take("a bar" + scheme, menus.bar.m_hWnd);
        Screen().Move(menus.PlaceOf(2));
        pictures.Take("the mouse" + scheme, menus.bar.m_hWnd);
        // Takes the mouse off the bar, so that the next picture shows the keyboard's mark alone.
        Screen().Move(POINT{300, 200});
        menus.bar.EnterKeyboardMode();
        pictures.Take("keys" + scheme, menus.bar.m_hWnd);
        menus.bar.LeaveKeyboardMode();
    }
    // A width of 80 is too little for four entries in one row.
    menus.bar.SetWindowPos(0, 0, 0, 80, 2 * C_Gui__MenuBar::GetRowHeight(), SWP_NOMOVE | SWP_NOZORDER);
    EXPECT_EQ(menus.bar.GetRowCount(), 2);
    pictures.Take("two rows", menus.bar.m_hWnd);
    for (const char16_t* caption : {u"Live", u"Evil"}) { // both need the same room
        const HMENU menu = CreateMenu();
        AppendMenu(menu, MF_STRING, 1, caption);
        menus.bar.SetMenu(menu, true);
        pictures.Take(Utf8FromWide(caption), menus.bar.m_hWnd);
        DestroyMenu(menu);
    }
}

} // namespace
} // namespace client::menu_bars
