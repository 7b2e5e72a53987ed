// Buttons, check boxes, strips of tabs and lists that drop down: what the user sees, and what his clicks do.
#include "gui/button.h"
#include "gui/drop_list.h"
#include "gui/radio_button.h"
#include "gui/tab_strip.h"
#include "gui/text_fit.h"

#include "graphics/drawing/fonts.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/gdi_image.h"
#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "tests/different_pictures.h"
#include "tests/gui/random_thread.h"

#include <gtest/gtest.h>

#include <functional>

namespace client::clicked_widgets {
namespace {

HFONT Arial()
{
    return C_Font("Arial", 9).GetFont();
}

// The window lies at the corner of the screen and has no border, so its client coordinates are
// also screen coordinates. The tests use this for places such as (390, 290), which is away from
// the widgets under test.
class Parent : public CWnd
{
public:
    Parent()
    {
        RegisterControls();
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, 0, 0);
    }
};

class Button : public C_Gui_Button
{
public:
    // The button asks for its look through this method, so a test sets the field before it creates
    // the window.
    S_ButtonLook GetLook() const override { return look; }
    // No picture, a grey one for the disabled state, or a red one. The first argument makes no
    // difference here.
    C_GDIImage* GetButtonImage(bool, bool greyed) const override
    {
        return !hasImage ? nullptr : greyed ? &mGrey : &mImage;
    }

    S_ButtonLook look;
    bool hasImage = false;

private:
    // GDI+ wants the colour as 0xRRGGBB below an opaque alpha byte. A COLORREF has red in the
    // lowest byte, so the red square of 0xFF0000 is found on the screen as 0x0000FF.
    static C_GDIImage Square(COLORREF colour)
    {
        GpBitmapOwner bitmap = CreateGdiplusBitmap(12, 12, PixelFormat32bppARGB);
        for (int i = 0; i < 144; ++i)
            GdipBitmapSetPixel(bitmap.get(), i % 12, i / 12, 0xFF000000 | colour);
        return C_GDIImage(std::move(bitmap));
    }
    // Mutable, because the const GetButtonImage hands out pointers that aren't const.
    mutable C_GDIImage mImage = Square(0xFF0000), mGrey = Square(0xA0A0A0);
};

TEST(Button, EachLookAndStateCanBeSeen)
{
    using Look = S_ButtonLook;
    const TestStage stage;
    Parent parent;
    DifferentPictures pictures;
    const auto framed = [](Look& look) {
        look.hasFrame = true;
        look.frame = 0x804020;
    };
    // Builds on framed, which is captured by copy, so the order of the two lambdas matters.
    const auto twoTone = [=](Look& look) {
        framed(look);
        look.isTwoTone = true;
        look.back = 0xE0F0F0;
        look.lower = 0xC0E0E0;
    };
    constexpr COLORREF kRed = 0x0000FF; // of the picture
    const struct
    {
        const char* what;
        std::function<void(Look&)> change;
        // Places are relative to the button, which is 100 x 50: (99, 25) is its last column and
        // (50, 49) its last row. A look without places leaves the list empty.
        std::vector<std::pair<POINT, COLORREF>> colours = {}; // of some places
    } looks[] = {
        {"plain", [](Look&) {}},
        {"edge", [](Look& look) { look.hasEdgeFrame = true; }},
        {"frame of the system", [](Look& look) { look.hasFrame = true; }},
        {"frame", framed, {{{0, 25}, 0x804020}, {{99, 25}, 0x804020}, {{50, 49}, 0x804020}, {{5, 25}, 0xFFFFFF}}},
        {"two tones", twoTone, {{{8, 10}, 0xE0F0F0}, {{8, 40}, 0xC0E0E0}}},
        {"opens a list",
         [=](Look& look) {
             framed(look);
             look.isDropDown = true;
         }},
        {"without its line",
         [=](Look& look) {
             framed(look);
             look.isDropDown = look.hidesDropDownLine = true;
         }},
        {"caption moved",
         [](Look& look) {
             look.contentOffset = {5, 3};
         }},
        {"picture above", [](Look& look) { look.imagePlace = ImagePlace::Above; }, {{{50, 8}, kRed}}},
        {"picture below", [](Look& look) { look.imagePlace = ImagePlace::Below; }, {{{50, 42}, kRed}}},
        {"picture at the left", [](Look& look) { look.imagePlace = ImagePlace::Left; }, {{{8, 25}, kRed}}},
        {"picture at the right", [](Look& look) { look.imagePlace = ImagePlace::Right; }, {{{92, 25}, kRed}}},
        {"caption at the end",
         [](Look& look) {
             look.imagePlace = ImagePlace::Left;
             look.alignment = ContentAlignment::Far;
         }},
        {"more room",
         [](Look& look) {
             look.imagePlace = ImagePlace::Left;
             look.padding = {9, 0, 9, 0};
         }},
    };
    // Each look is combined with five states, on a new button, so nothing is carried over from one
    // picture to the next.
    for (const auto& [what, change, colours] : looks)
        for (const char* state : {"", " disabled", " disabled in its colour", " with the focus", " pressed"}) {
            const std::string_view name = state;
            Button button;
            // The look must be complete before Create, and the state can be set only afterwards,
            // when there is a window.
            change(button.look);
            button.look.font = Arial();
            // Looks that give the picture a place of its own also get one; the others show the
            // caption alone.
            button.hasImage = button.look.imagePlace != ImagePlace::WithCaption;
            // This state differs from " disabled" by its background alone. Both begin with "
            // disabled", so both are switched off below.
            if (name.ends_with("colour"))
                button.look.disabledBack = 0xD0D0F8;
            button.Create(u"Save", WS_CHILD | WS_VISIBLE, {10, 10, 110, 60}, &parent, 7);
            Screen().Run();
            // The fixed colours hold for the plain state only; other states may change them.
            for (const auto& [place, colour] : colours)
                if (name.empty()) {
                    EXPECT_EQ(Screen().Pixel(OnScreen(button.m_hWnd, place)), colour) << what << " at " << place.x;
                }
            if (name.starts_with(" disabled"))
                button.EnableWindow(FALSE);
            if (name == " with the focus")
                button.SetFocus();
            // The button of the mouse stays down while the picture is taken; the release comes at
            // the end of the turn.
            if (name == " pressed")
                Screen().Move(button.m_hWnd).Press();
            // A pressed button also has the focus.
            if (name == " pressed" && !button.look.hasFrame && !button.look.hasEdgeFrame)
                EXPECT_EQ(platform::GetFocus(), button.m_hWnd);
            else if (!(name == " pressed" && button.look.isDropDown))
                pictures.Take(what + std::string(name), button.m_hWnd);
            // The mouse is let go and moved away while the button still exists, so the next one,
            // created in the same place, starts neither pressed nor under the mouse.
            Screen().Release().Move(POINT{390, 290});
            button.DestroyWindow();
        }
}

TEST(Button, SaysWhetherItsCaptionIsCut)
{
    const TestStage stage;
    Parent parent;
    for (const auto& [width, isCut] : {std::pair(100, false), std::pair(40, true)}) {
        Button button;
        button.look.font = Arial();
        button.look.usesEllipsis = true;
        button.Create(u"Save all", WS_CHILD | WS_VISIBLE, {10, 10, 10 + width, 40}, &parent, 7);
        // The question comes after the button had a chance to draw itself with its final width.
        Screen().Run();
        EXPECT_EQ(button.IsCaptionCut(), isCut) << width;
    }
}

TEST(TextFit, ShortensByWholeCharacters)
{
    const TestStage stage(true); // a test font with characters of 8 x 16 pixels
    const auto fit = [](const char16_t* text, LONG width) {
        // A fresh cache for each call, so a former result can't answer for a new text or width.
        return S_TextFitCache().Fit(GetThreadScreenDC(), text, {0, 0, width, 16}, Arial(), DT_SINGLELINE);
    };
    // 81 pixels hold ten characters of 8 pixels. Seven of the text and three dots fill 80 of them.
    EXPECT_EQ(fit(u"Save all orders", 81), u"Save al...");
    // Each of these faces takes two units of char16_t. At 8 pixels a unit, "ab", half a face and
    // the dots would need 48 of the 49 pixels, but a pair must not be torn, so the whole face
    // goes.
    EXPECT_EQ(fit(u"ab\U0001F600\U0001F600 and more", 49), u"ab...");
}

class CheckBox : public C_Gui_RadioButton
{
public:
    // Kind, number of states and font are set before the window is created, so it finds them from
    // its first message on.
    explicit CheckBox(Parent& parent, bool isBox = true, bool hasThreeStates = false)
    {
        mbCheckBox = isBox;
        mbThreeStates = hasThreeStates;
        look.font = Arial();
        CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 10, 10, 100, 40, parent.m_hWnd, 7);
        Screen().Run();
    }
    S_RadioButtonLook GetLook() const override { return look; }
    C_StringU GetCaption() const override { return u"Urgent"; }
    // Notes each new value as a digit without a blank: "120" means 1, then 2, then 0.
    void OnValueChanged() override { heard += std::to_string(GetValue()); }
    bool IsLocked() const override { return isLocked; }
    using C_Gui_RadioButton::SetValue;

    S_RadioButtonLook look;
    std::string heard;
    bool isLocked = false;
};

TEST(CheckBox, EachStateCanBeSeen)
{
    const TestStage stage;
    Parent parent;
    DifferentPictures pictures;
    // Of the 90 combinations 40 are left: 31 for boxes and 9 for rings.
    for (const bool isBox : {true, false})
        for (const int32_t value : {0, 1, 2})
            for (const IndicatorLook look : {IndicatorLook::Plain, IndicatorLook::Flat, IndicatorLook::Framed})
                for (const char* state : {"", " disabled", " with the focus", " under the mouse", " pressed"}) {
                    const std::string_view name = state;
                    // The value that a press shows looks like any other, except for one that is switched off again.
                    const bool isPlain = look == IndicatorLook::Plain;
                    // Rings are shown with values 0 and 1 and the plain look. A box under the
                    // mouse counts only while it is empty and plain, a ring under the mouse with
                    // both values. A press is taken from 2 for a box, which leads back to 0, and
                    // from 0 for a ring.
                    if ((!isBox && (value == 2 || !isPlain)) || (!isPlain && name == " under the mouse") ||
                        (value && name == " under the mouse" && isBox) ||
                        (name == " pressed" && value != (isBox ? 2 : 0)))
                        continue; // these are nothing of their own
                    // Three states are allowed throughout, as value 2 is one of those shown.
                    CheckBox box(parent, isBox, true);
                    box.look.indicator = look;
                    box.SetValue(value);
                    Screen().Run();
                    if (name == " disabled")
                        box.EnableWindow(FALSE);
                    if (name == " with the focus")
                        box.SetFocus();
                    if (name == " under the mouse")
                        Screen().Move(box.m_hWnd);
                    if (name == " pressed")
                        Screen().Move(box.m_hWnd).Press();
                    // The value is the one set above, not the one that a press shows.
                    pictures.Take(std::string(isBox ? "box " : "ring ") + std::to_string(value) + " look " +
                                      std::to_string(static_cast<int>(look)) + state,
                                  box.m_hWnd);
                    Screen().Release().Move(POINT{390, 290});
                }
}

TEST(CheckBox, AClickCountsWhenItEndsInside)
{
    const TestStage stage;
    Parent parent;
    CheckBox box(parent, true, true);
    // With three states the clicks go from 0 to 1, to 2 and back to 0.
    Screen().Click(box.m_hWnd).Click(box.m_hWnd).Click(box.m_hWnd);
    EXPECT_EQ(box.heard, "120");
    // Pressed inside and released outside: the value goes back, and nothing is added to heard.
    Screen().Drag(box.m_hWnd, POINT{300, 200});
    EXPECT_EQ(box.GetValue(), 0) << "the former value is back";
    box.SetValue(2);
    // The pixels are kept while the button is held inside, to be compared with those after the
    // mouse has left. The picture has to change before the release, so the user sees that letting
    // go won't count.
    const std::vector<uint32_t> pressed = Screen().Move(box.m_hWnd).Press().Pixels(box.m_hWnd);
    EXPECT_TRUE(Screen().Move(POINT{300, 200}).Pixels(box.m_hWnd) != pressed) << "letting go here has no effect";
    Screen().Release();
    // From a known value, as the next press must show the one after it.
    box.SetValue(0);
    Screen().Move(box.m_hWnd).Press();
    EXPECT_EQ(box.GetValue(), 1) << "is seen while the button is held";
    // Another window takes the mouse away in the middle of a press. No release will reach the box,
    // so the loss itself has to bring back the former value.
    parent.SetCapture();
    EXPECT_EQ(box.GetValue(), 0);
    // The capture is given back before the mouse is let go, so the following clicks reach the box
    // again.
    ReleaseCapture();
    Screen().Release();
    box.isLocked = true;
    Screen().Click(box.m_hWnd);
    // Still the three clicks from the beginning. Neither SetValue, nor the drag, nor the lost
    // capture, nor the click on the locked box has called OnValueChanged.
    EXPECT_EQ(box.heard, "120");
    // The next box is created in the same place, so this one has to go first.
    box.DestroyWindow();
    CheckBox two(parent);
    Screen().Wait(1000).Click(two.m_hWnd).Click(two.m_hWnd);
    // With two states the second click already leads back to 0.
    EXPECT_EQ(two.heard, "10");
}

TEST(CheckBox, ItsPicturesFollowTheResolutionOfTheScreen)
{
    const TestStage stage;
    C_PictureThread thread;
    // The picture is fetched once before the resolution changes, so a stored one of the old size
    // would be noticed. 192 is twice the usual 96 dots per inch, hence twice the width.
    const int32_t width = thread.GetPicture(WidgetPicture::BoxChecked)->GetWidth();
    SetScreenDpi({192, 192});
    EXPECT_EQ(thread.GetPicture(WidgetPicture::BoxChecked)->GetWidth(), 2 * width);
}

class Page : public C_Gui_TabPage
{
public:
    // The window of the page is a hidden child of the parent, without a size. The strip needs it
    // for its state: a disabled window makes a disabled tab.
    Page(Parent& parent, const char16_t* caption, bool isClosable)
    {
        mCaption = caption;
        mbClosable = isClosable;
        mWindow.CreateEx(0, nullptr, u"", WS_CHILD, 0, 0, 0, 0, parent.m_hWnd, 0);
    }
    HWND GetPageWindow() const override { return mWindow.m_hWnd; }
    // Font and margins don't depend on the choice, so the choice of another tab shows in the
    // colours alone as far as this class is concerned.
    HFONT GetTabFont(bool) const override { return Arial(); }
    S_Rect4 GetTabMargins(bool) const override { return {10, 3, 10, 3}; }
    C_GDIImage* GetTabImage(bool, Part) const override { return nullptr; }
    void DrawTabIcon(HDC, int32_t, int32_t, bool) override {}
    COLORREF GetTextColour(bool selected) const override { return selected ? 0 : 0x606060; }
    COLORREF GetTabColour(bool selected) const override { return selected ? 0xFFFFFF : 0xE0E0E0; }

private:
    CWnd mWindow;
};

// A window that passes its messages on to the strip and writes down what the strip reports. The
// strip draws and decides; this class supplies the window, the pages and the colours.
class Tabs : public CWnd, public C_Gui_TabControlListener
{
public:
    explicit Tabs(Parent& parent)
    {
        // The letter S makes "Second", tab 1, the one page with a close box.
        for (const char16_t* caption : {u"First", u"Second", u"Third", u"Fourth", u"Fifth"})
            mPages.push_back(std::make_unique<Page>(parent, caption, caption[0] == u'S'));
        // The pages exist before the window, but reach the strip only after it, through ShowPages.
        CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 0, 390, 100, parent.m_hWnd, 7);
        ShowPages(5);
        strip.SetCurrentTab(0);
        Screen().Run();
    }
    // Hands over the first pages only. The strip gets plain pointers, while mPages keeps the
    // ownership, so a page that isn't shown lives on and can come back.
    void ShowPages(size_t count)
    {
        std::vector<C_Gui_TabPage*> pages;
        for (size_t i = 0; i < count; ++i)
            pages.push_back(mPages[i].get());
        strip.SetPages(pages);
    }
    // A quarter of the width from the left, so that a click chooses the tab and misses the close
    // box at its right end.
    POINT PlaceOf(int32_t tab) const // on its left half
    {
        const RECT rect = strip.GetTabRect(tab);
        return OnScreen(m_hWnd, {rect.left + (rect.right - rect.left) / 4, (rect.top + rect.bottom) / 2});
    }
    // The numbers of the tabs that have a place: "123" after scrolling by one. A tab that is
    // scrolled out or has no room is expected to have an empty rectangle.
    std::string Shown() const
    {
        std::string shown;
        for (int32_t i = 0; i < 5; ++i)
            if (const RECT rect = strip.GetTabRect(i); !IsRectEmpty(&rect))
                shown += std::to_string(i);
        return shown;
    }
    HWND PageWindow(size_t page) const { return mPages[page]->GetPageWindow(); }

    void GetStripColours(COLORREF& background, COLORREF& frame) const override
    {
        background = 0xF0F0F0;
        frame = 0x804020;
    }
    uint32_t GetFrameSides() const override { return 0; }
    // Each entry ends with "; ", so several reports of one step can be told apart and their order
    // can be checked.
    void OnTabClicked(int32_t tab, bool byRightButton) override
    {
        heard += (byRightButton ? "right " : "tab ") + std::to_string(tab) + "; ";
    }
    void OnTabCloseClicked(int32_t tab) override { heard += "close " + std::to_string(tab) + "; "; }

    void OnPaint() override
    {
        CPaintDC dc(this);
        strip.Paint(dc.m_hDC);
    }
    // Says that the background is done, so Windows doesn't erase it before the strip paints.
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    // The width decides which tabs have room, so the strip is laid out anew.
    void OnSize(UINT, int, int) override { strip.Refresh(); }
    void OnLButtonDown(UINT, CPoint point) override { strip.OnButtonDown(point); }
    // Windows may send the second of two quick clicks as a double click. It counts as another
    // press here, or it would be lost.
    void OnLButtonDblClk(UINT, CPoint point) override { strip.OnButtonDown(point); }
    void OnRButtonDown(UINT, CPoint point) override { strip.OnRightButtonDown(point); }
    void OnMouseMove(UINT, CPoint point) override { strip.OnMouseMove(point); }
    void OnMouseLeave() override { strip.OnMouseLeave(); }
    // The focus is visible in the strip, so gaining it has to bring a new picture.
    void OnSetFocus(CWnd*) override { Invalidate(FALSE); }
    // A choice from the menu of the strip arrives as a command of this window; the low word is its
    // number.
    BOOL OnCommand(WPARAM wParam, LPARAM) override
    {
        strip.OnMenuCommand(LOWORD(wParam));
        return TRUE;
    }

    // This object serves twice, as the window to draw in and as the listener.
    C_Gui_TabControl strip{*this, *this};
    std::string heard;

private:
    std::vector<std::unique_ptr<Page>> mPages;
};

TEST(TabStrip, ClicksChooseCloseAndScroll)
{
    const TestStage stage;
    Parent parent;
    Tabs tabs(parent);
    // The three helpers click or resize only when the step they return is run. Places are
    // therefore looked up at that time, after former steps have moved the tabs.
    const auto click = [&](int32_t tab, int button = VK_LBUTTON) {
        return [&tabs, tab, button] { Screen().Click(tabs.PlaceOf(tab), button); };
    };
    const auto resize = [&](int width) {
        return [&tabs, width] { tabs.SetWindowPos(0, 0, 0, width, 100, SWP_NOMOVE | SWP_NOZORDER); };
    };
    const auto clickButton = [&](int number) { // in a narrow strip: the menu, back, more
        return [&tabs, number] {
            // The buttons are taken as three equal parts of the room left of the first visible
            // tab, and the middle of one is hit: with 60 pixels of room, number 0 is at 10, number
            // 1 at 30 and number 2 at 50.
            const int first = tabs.strip.GetTabRect(tabs.strip.GetFirstVisible()).left;
            Screen().Click(OnScreen(tabs.m_hWnd, {first * (2 * number + 1) / 6, 8}));
        };
    };
    // The steps form one story. Each starts from the tab, width and scroll position that the
    // former one left, so they can't be reordered or taken out alone.
    const struct
    {
        const char* what;
        std::function<void()> step;
        const char* shown;
        const char* heard;
    } steps[] = {
        {"a tab", click(2), "01234", "tab 2; "},
        {"the same once more", click(2), "01234", ""},
        {"the right button", click(1, VK_RBUTTON), "01234", "right 1; "},
        {"its close box",
         [&] {
             // The mouse moves there before it clicks, as the box shows itself under the mouse.
             // One click gives two reports: the tab is chosen first, then its closing is asked
             // for. The page itself stays, as closing is up to the listener.
             const RECT rect = tabs.strip.GetTabRect(1);
             Screen()
                 .Move(OnScreen(tabs.m_hWnd, {rect.right - 8, 10}))
                 .Click(OnScreen(tabs.m_hWnd, {rect.right - 8, 10}));
         },
         "01234", "tab 1; close 1; "},
        {"a page that can't be closed has none",
         [&] {
             // The same place as on the closable tab, but here it is a part of the tab like any
             // other.
             const RECT rect = tabs.strip.GetTabRect(0);
             Screen().Click(OnScreen(tabs.m_hWnd, {rect.right - 8, 10}));
         },
         "01234", "tab 0; "},
        {"a disabled page",
         [&] {
             // Neither button of the mouse is reported for it. The page stays disabled for the
             // rest of the steps, but still takes its place in the strip.
             platform::EnableWindow(tabs.PageWindow(3), FALSE);
             Screen().Click(tabs.PlaceOf(3)).Click(tabs.PlaceOf(3), VK_RBUTTON);
         },
         "01234", ""},
        {"less room", resize(240), "012", ""},
        {"nothing before the first", clickButton(1), "012", ""},
        {"more", clickButton(2), "123", ""},
        {"still more", clickButton(2), "234", ""},
        {"back", clickButton(1), "123", ""},
        {"the menu has all pages",
         [&] {
             // The answer is laid ready before the click that opens the menu. The chosen tab lay
             // outside, so the strip also has to scroll until it is visible.
             Answers().Menu("Fifth");
             clickButton(0)();
         },
         "34", "tab 4; "},
        {"the page that is shown",
         [&] {
             // The current page is chosen again, so nothing is reported, just as with a second
             // click on a tab.
             Answers().Menu("Fifth");
             clickButton(0)();
         },
         "34", ""},
        {"the end", clickButton(2), "34", ""},
        {"a little more room brings some back",
         [&] {
             // Tab 4 alone would leave room unused at the end, so the strip goes back to 3 by
             // itself.
             tabs.strip.SetFirstVisible(4);
             resize(245)();
         },
         "34", ""},
        {"and then all", resize(390), "01234", ""},
    };
    for (const auto& step : steps) {
        step.step();
        // Painting and layout are finished before places and reports are read.
        Screen().Run();
        EXPECT_EQ(tabs.Shown(), step.shown) << step.what;
        // The reports are taken out, so each step is compared with its own and an unexpected one
        // can't hide behind an earlier one.
        EXPECT_EQ(std::exchange(tabs.heard, {}), step.heard) << step.what;
    }
}

TEST(TabStrip, EachLookCanBeSeen)
{
    const TestStage stage;
    Parent parent;
    DifferentPictures pictures;
    const struct
    {
        // The names serve for the pictures. Each action changes one thing against a strip with
        // five pages, of which the first is chosen.
        const char* what;
        std::function<void(Tabs&)> act;
    } looks[] = {
        {"tabs", [](Tabs&) {}},
        {"another tab", [](Tabs& tabs) { tabs.strip.SetCurrentTab(1); }},
        {"no tab", [](Tabs& tabs) { tabs.strip.SetCurrentTab(-1); }},
        {"with the focus", [](Tabs& tabs) { tabs.SetFocus(); }},
        {"with a close box", [](Tabs& tabs) { Screen().Move(tabs.PlaceOf(1)); }},
        {"less pages", [](Tabs& tabs) { tabs.ShowPages(3); }},
        {"no pages", [](Tabs& tabs) { tabs.ShowPages(0); }},
        {"at the bottom", [](Tabs& tabs) { tabs.strip.SetLook({.atBottom = true}); }},
        {"framed", [](Tabs& tabs) { tabs.strip.SetLook({.framed = true}); }},
        {"framed at the bottom", [](Tabs& tabs) { tabs.strip.SetLook({.atBottom = true, .framed = true}); }},
        {"equal widths", [](Tabs& tabs) { tabs.strip.SetLook({.equalWidths = true}); }},
        {"with a menu", [](Tabs& tabs) { tabs.strip.SetLook({.hasMenu = true}); }},
        {"wider tabs", [](Tabs& tabs) { tabs.strip.SetTabWidths(70, -1); }},
        {"narrower tabs", [](Tabs& tabs) { tabs.strip.SetTabWidths(-1, 35); }},
        {"scrolled", [](Tabs& tabs) { tabs.strip.SetFirstVisible(2); }},
    };
    for (const auto& look : looks) {
        // A new strip for each look, so the changes don't add up.
        Tabs tabs(parent);
        look.act(tabs);
        pictures.Take(look.what, tabs.m_hWnd);
        // The mouse leaves the place of the strip, or the next one would begin with a tab under
        // the mouse.
        Screen().Move(POINT{390, 290});
    }
}

// The source of the names and a record of what the list reports. The list asks for the number and
// the texts here, so a test that changes names has to tell it with ShowNewItems.
class Cities : public I_Gui_DropListOwner
{
public:
    int32_t GetItemCount() const override { return static_cast<int32_t>(names.size()); }
    C_StringU GetItemText(int32_t index) const override { return names[static_cast<size_t>(index)]; }
    void OnItemChosen(int32_t index) override { heard += "chosen " + std::to_string(index) + "; "; }
    void OnListClosed() override { heard += "closed; "; }
    void OnListResized(const SIZE& size) override
    {
        heard += "size " + std::to_string(size.cx) + " " + std::to_string(size.cy) + "; ";
    }

    // In alphabetical order, with three names beginning with "Be" or "Bo" behind Aachen; the
    // searches below depend on these places.
    std::vector<const char16_t*> names = {u"Aachen",  u"Berlin", u"Bern", u"Bonn",
                                          u"Dresden", u"Essen",  u"Ulm",  u"Wien"};
    std::string heard;
};

TEST(DropList, StaysInItsPlaceWhenItsFieldGoes)
{
    const TestStage stage;
    Parent parent;
    Cities cities;
    C_Gui_DropList list(cities);
    CWnd field;
    // The field covers exactly the rectangle that is given to Open below, and it has the focus
    // when the list opens.
    field.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 100, 20, 120, 20, parent.m_hWnd, 1);
    field.SetFocus();
    Screen().Wait(1000).Click(POINT{110, 30});
    ASSERT_TRUE(list.Open({100, 20, 220, 40}, {.font = Arial(), .rows = 3}, false));
    const CRect place = list.WindowRect();
    // The place is remembered before the field goes. After some time the list must still be there,
    // as its place came from a rectangle and not from the window.
    field.DestroyWindow();
    Screen().Wait(300);
    EXPECT_TRUE(list.WindowRect() == place);
}

TEST(DropList, IsUsedWithKeysWheelAndMouse)
{
    const TestStage stage;
    Parent parent;
    Cities cities;
    C_Gui_DropList list(cities);
    DifferentPictures pictures;
    const RECT field{100, 20, 220, 40};
    Screen().Click(POINT{110, 30}).Wait(1000); // who opens it is at work already
    ASSERT_TRUE(list.Open(field, {.font = Arial(), .rows = 3}, false));
    Screen().Wait(300);
    // A second Open is refused and leaves the open list as it is.
    EXPECT_FALSE(list.Open(field, {.font = Arial(), .rows = 3}, false)) << "it is open";
    // Three rows fill the client area, so a third of it is the height of one.
    const int row = list.ClientRect().Height() / 3;
    // The middle of a visible line, counted from 0 at the top whatever is scrolled there. Negative
    // lines lie above the list.
    const auto at = [&](int x, int line) { return OnScreen(list.m_hWnd, {x, line * row + row / 2}); };
    // Each step goes on from the highlight and the scroll position of the one before.
    const struct
    {
        const char* what;
        std::function<void()> step;
        // The number of the name, or -1 for none. From 0 a page leads to 3, so a page has three
        // rows; 100 rows down stop at the last name, 7. Scrolling with the wheel leaves the
        // highlight alone, even out of sight: 1 stays while Dresden, number 4, is at the top.
        int32_t highlighted;
        // A whole notch of the wheel is 120. The first half must be remembered, and the second
        // then moves three rows, from Berlin to Dresden. ShowText highlights a whole name
        // regardless of case; for a mere beginning like "Dre" it returns 4 without a highlight,
        // and "Beta" just brings the first name with "Be" to the top.
        const char16_t* top; // where the mouse would choose on the first row; checked by a picture
    } steps[] = {
        {"nothing yet", [] {}, -1, u"Aachen"},
        {"down", [&] { list.MoveHighlight(1); }, 0, u"Aachen"},
        {"a page", [&] { list.MoveHighlight(list.GetPage()); }, 3, u"Berlin"},
        {"not beyond the end", [&] { list.MoveHighlight(100); }, 7, u"Essen"},
        {"up", [&] { list.MoveHighlight(-1); }, 6, u"Essen"},
        {"a letter", [&] { EXPECT_EQ(list.TypeAhead(u'b'), 1); }, 1, u"Berlin"},
        {"half a notch is none", [&] { list.Wheel(-60); }, 1, nullptr},
        {"two halves are one", [&] { list.Wheel(-60); }, 1, u"Dresden"},
        {"a beginning", [&] { EXPECT_EQ(list.ShowText(u"Dre"), 4); }, -1, nullptr},
        {"a whole text", [&] { EXPECT_EQ(list.ShowText(u"bern"), 2); }, 2, u"Bern"},
        {"a common beginning", [&] { EXPECT_EQ(list.ShowText(u"Beta"), -1); }, -1, u"Berlin"},
        {"no text", [&] { EXPECT_EQ(list.ShowText(u""), -1); }, -1, nullptr},
        {"the mouse", [&] { Screen().Move(at(5, 1)); }, 2, u"Berlin with a choice"},
        {"a key, while the mouse rests",
         [&] {
             list.MoveHighlight(1);
             list.SendMessage(WM_MOUSEMOVE, 0, MAKELPARAM(5, row * 3 / 2));
         },
         3, nullptr},
    };
    for (const auto& step : steps) {
        step.step();
        EXPECT_EQ(list.GetHighlighted(), step.highlighted) << step.what;
        // Steps without a name for the top row get no picture.
        if (step.top)
            pictures.Take(step.what, list.m_hWnd);
    }
    // The thumb is dragged, and a click beside it turns the page.
    const int bar = list.ClientRect().right - 3;
    // Below the thumb, so the list turns a page from 1 to 4. This shows when the mouse goes to the
    // first line and highlights number 4.
    Screen().Click(at(bar, 2));
    Screen().Move(at(5, 0));
    EXPECT_EQ(list.GetHighlighted(), 4);
    Screen().Drag(at(bar, 1), at(bar, -3)).Move(at(5, 1)).Move(at(5, 0));
    EXPECT_EQ(list.GetHighlighted(), 0);
    // Scrolling, keys and highlighting have neither chosen anything nor closed the list.
    EXPECT_EQ(cities.heard, "");

    // What the user sees highlighted stays, when items come and go.
    list.Highlight(1);
    // A name in front moves Berlin from 1 to 2, and the highlight must go along with it.
    cities.names.insert(cities.names.begin(), u"Aalen");
    EXPECT_TRUE(list.ShowNewItems());
    EXPECT_EQ(list.GetHighlighted(), 2);
    // This takes away Berlin itself, the highlighted name. The answer false tells that it is gone.
    cities.names.erase(cities.names.begin() + 2);
    EXPECT_FALSE(list.ShowNewItems());
    Screen().Click(at(5, 1));
    EXPECT_EQ(cities.heard, "closed; chosen 1; ");
    EXPECT_FALSE(list.IsOpen());

    // The user may resize a list of a given size. Releasing the button that opened it chooses nothing.
    cities.heard.clear();
    // The button is held before the list opens and released over 300 milliseconds later, as when a
    // press opens the list.
    Screen().Wait(1000).Move(POINT{150, 60}).Press();
    ASSERT_TRUE(list.Open(field, {.font = Arial(), .opensByClick = false, .size = {150, 90}}, true));
    Screen().Wait(300).Release();
    EXPECT_EQ(cities.heard, "");
    EXPECT_EQ(list.ClientRect().Size(), (SIZE{150, 90}));
    // The corner follows the mouse: the size becomes 180 x 120, the point of release, and not 150
    // + 32 = 182 wide.
    Screen().Drag(OnScreen(list.m_hWnd, {148, 88}), OnScreen(list.m_hWnd, {180, 120}));
    // Sizes may be reported during the drag as well, so only the last report is compared.
    EXPECT_TRUE(cities.heard.ends_with("size 180 120; ")) << cities.heard;
    EXPECT_EQ(list.ClientRect().Size(), (SIZE{180, 120}));
    EXPECT_TRUE(list.IsOpen());
    cities.heard.clear();
    // A click outside closes the list, and no choice is reported.
    Screen().Wait(1000).Click(POINT{390, 290});
    EXPECT_EQ(cities.heard, "closed; ");
}

} // namespace
} // namespace client::clicked_widgets
