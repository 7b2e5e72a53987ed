// Buttons, labels and pictures of a form: their look, and the events that they send.

#include "tests/client_run.h"

#include "forms/element_commands.h"
#include "sample/cup_picture.h"
#include "widgets/push_button.h"
#include "widgets/radio_button.h"

#include "platform/draw/metafile.h"
#include "platform/system/system_values.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

using namespace client;
using sample::CheckBox;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Graphic;
using sample::Label;
using sample::PushButton;
using sample::S_Event;
using sample::Server;

namespace buttons_test {

// Builds small forms, acts on them with a simulated mouse and keyboard, and checks both sides:
// what the user sees, as dots, fonts and sizes, and what the server hears, as events. Show starts
// a server that knows the pictures and then a client for it. Later changes either travel through
// the server with a heartbeat or go straight into the client with Take, UpdateDialog or Dispatch.
// Next throws away events with other codes while it searches, so a test has to ask in the order in
// which the events came. Points given to Screen are places on the screen, those of PixelOf lie
// inside an element.
constexpr int32_t kCup = 500;
constexpr int32_t kPlan = 501, kOtherPlan = 502; // numbers of metafiles
constexpr int32_t kOtherCup = 503;
constexpr int32_t kForm = 100;

// A metafile that consists of its header only: it has bounds of 64 by 64 and draws nothing. The
// header is static because the returned span points into it.
std::span<const uint8_t> EmptyDrawing()
{
    static const ENHMETAHEADER header = {.rclBounds = {0, 0, 64, 64}};
    return {reinterpret_cast<const uint8_t*>(&header), sizeof header};
}

class Buttons : public testing::Test
{
protected:
    // A test may show several forms one after the other. It must reset mRun before the next call,
    // because emplace destroys the former server first and the client should not outlive it.
    void Show(const Form& form, int width = 400, int height = 300)
    {
        mServer.emplace(Commands()
                            .Fonts({"Arial 8", "Arial 12"})
                            .Image(kCup, "cup", sample::DrawCup(0x6B4423))
                            .Image(kOtherCup, "other cup", sample::DrawCup(0x2E8B57))
                            .Image(kPlan, "plan", EmptyDrawing())
                            .Image(kOtherPlan, "other", EmptyDrawing())
                            .Show(form));
        mRun.emplace(*mServer, width, height);
        ASSERT_TRUE(mRun->HasStarted());
    }
    // Waits for the next event with this code. The result has the code -1 if none comes.
    S_Event Next(int32_t code)
    {
        S_Event event;
        do
            event = mServer->NextEvent(300);
        while (event.code != code && event.code != -1);
        return event;
    }
    // The template parameter hides sample::Element, so inside this line Element means the widget
    // class that the caller names.
    template <class Element> Element& Get(int32_t id) { return mRun->Find<Element>(id); }
    // Takes the whole way: the server gets the change, the heartbeat fetches it, and Run lets the
    // client carry it out. With isUnderMouse the picture is the one shown while the mouse is
    // there.
    void ShowPicture(int32_t element, int32_t graphicId, bool isUnderMouse = false)
    {
        mServer->Send(Commands().Change(sample::Update(kForm).Set(
            element, isUnderMouse ? Graphic::PictureUnderMouse(graphicId) : Graphic::Picture(graphicId))));
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
    }
    // The place counts from the client area of the element, so a frame around it has negative
    // coordinates at the left and the top.
    COLORREF PixelOf(int32_t id, int x, int y) { return Screen().Pixel(OnScreen(mRun->WindowOf(id), {x, y})); }

    TestStage mStage;
    std::optional<Server> mServer;
    std::optional<ClientRun> mRun;
};

TEST_F(Buttons, KeysPressThemAndLettersAreFoundInCaptions)
{
    // The letter is expected as a capital, and 0 means none. An & at the very end gives no letter,
    // "&&x marks" still gives X, and in "Save && &close" the single & decides, so it is C.
    struct
    {
        const char* caption;
        char16_t letter;
    } cases[] = {{"Sa&ve", u'V'}, {"&&x marks", u'X'}, {"ends in &", 0}, {"plain", 0}, {"Save && &close", u'C'}};
    Form form(kForm, "Keys");
    int32_t id = 200;
    for (const auto& row : cases) {
        // The numbers run from 201 in the order of the rows, so "Sa&ve" is 201 and "plain" is 204.
        // The checks below rely on this.
        ++id;
        form.Add(PushButton(id, row.caption).At(10, 30 * (id - 200), 100, 24));
    }
    Show(form);
    id = 200;
    for (const auto& row : cases)
        EXPECT_EQ(Get<C_Feme_PushButton>(++id).GetKey(), row.letter) << row.caption;

    Screen().Click("plain");
    EXPECT_EQ(Next(COM_PB_Clicked).element, 204);
    Screen().Key('V', {VK_MENU});
    EXPECT_EQ(Next(COM_PB_Clicked).element, 201);
    // "plain" has no letter. With the focus it can still be pressed by Return.
    platform::SetFocus(Get<C_Feme_PushButton>(204).GetHwnd());
    Screen().Key(VK_RETURN);
    EXPECT_EQ(Next(COM_PB_Clicked).element, 204);

    // Both captions change at once: 201 loses its V and 204 gets it. The same keys must then press
    // the other button.
    mServer->Send(Commands().Change(sample::Update(kForm).Caption(201, "Saved").Caption(204, "&View")));
    mRun->Controller().SendHeartbeat(true);
    Screen().Run().Key('V', {VK_MENU});
    EXPECT_EQ(Next(COM_PB_Clicked).element, 204);
}

TEST_F(Buttons, KeepTheKeyOfTheServerWhenTheirCaptionChanges)
{
    Element button(201, COM_CreatePushButton);
    // Writes the button's own values by hand in order to send a key that is not in the caption.
    // They must stand in the order in which the client reads them.
    button.At(10, 10, 100, 24).Own([](C_Buffer& buffer) {
        for (const int32_t number : {0, 0, 0, 0, int32_t{'K'}}) // the margins and the key
            buffer.WriteInt32(number);
        buffer.WriteMultiString(C_StringU(u"&Save"));
        buffer.WriteInt32(sample::kNone);
    });
    Show(Form(kForm, "Order").Add(button));
    // K occurs in neither caption. It presses the button only if the key from the server outlives
    // the new caption and its &.
    mRun->Take(sample::Update(kForm).Caption(201, "&Store"));
    Screen().Key('K', {VK_MENU});
    EXPECT_EQ(Next(COM_PB_Clicked).element, 201);
}

TEST_F(Buttons, ADoubleClickIsSentOnce)
{
    Show(Form(kForm, "Order").Add(PushButton(201, "Save").At(10, 10, 100, 24)));
    const HWND button = Get<C_Feme_PushButton>(201).GetHwnd();
    // In a double click Windows sends WM_LBUTTONDBLCLK in place of the second WM_LBUTTONDOWN.
    // These four messages are such a pair of clicks, and only one event may come of them.
    for (const UINT message : {WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP})
        PostMessage(button, message, 0, MAKELPARAM(5, 5));
    Screen().Run();
    EXPECT_EQ(Next(COM_PB_Clicked).element, 201);
    EXPECT_EQ(Next(COM_PB_Clicked).code, -1) << "the server would save two orders";
    // A separate click afterwards counts again, so the button has not simply gone deaf.
    Screen().Click(button);
    EXPECT_EQ(Next(COM_PB_Clicked).element, 201);
}

TEST_F(Buttons, AreNotPressedBeforeTheUserHasSeenThem)
{
    Show(Form(kForm, "Wizard").Add(PushButton(201, "Next").At(10, 10, 80, 24)));
    Screen().Move(POINT{40, 20});
    // Leaves a press and a release waiting in the input. They are handled only by Run below, after
    // the update has put another button in the same place.
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnMouseButton(platform::MouseButton::Left, isDown, {40, 20});
    // "Delete" takes exactly the place of "Next". The user aimed at the former button, so the
    // waiting click must be lost rather than reach the new one.
    const C_Buffer news = sample::Update(kForm).Remove(201).Add(PushButton(202, "Delete").At(10, 10, 80, 24)).Write();
    C_Buffer reader = news;
    UpdateDialog(mRun->Controller(), reader);
    Screen().Run();
    EXPECT_EQ(Next(COM_PB_Clicked).code, -1);
}

TEST_F(Buttons, ShortcutsGoToTheServer)
{
    // VK_OEM_3 is the key of Ö on a German keyboard, and held is 0 for a key that is pressed
    // alone.
    const struct
    {
        int key;
        int held;
        sample::Key shortcut;
    } cases[] = {
        {'K', VK_CONTROL, sample::Ctrl + sample::Key::K},
        {VK_OEM_3, VK_MENU, sample::Alt + sample::Key(U'Ö')},
        {VK_SPACE, VK_CONTROL, sample::Ctrl + sample::Key(U' ')},
        {VK_F5, 0, sample::Key::F5},
    };
    // One button carries all the shortcuts, so the event must tell which of them was pressed.
    Element button = PushButton(201, "Save").At(10, 10, 100, 24);
    for (const auto& row : cases)
        button.Shortcut(row.shortcut);
    Show(Form(kForm, "Keys").Add(button));
    platform::SetFocus(Get<C_Feme_PushButton>(201).GetHwnd());
    for (const auto& [key, held, shortcut] : cases) {
        held ? Screen().Key(key, {held}) : Screen().Key(key);
        const S_Event event = Next(COM_DoShortcut);
        EXPECT_TRUE(event.IsShortcut(shortcut)) << event;
    }
}

// The user may press a letter as fast as he types. Only other letters are text for a field.
TEST_F(Buttons, LettersCanBeShortcuts)
{
    constexpr sample::Key kAnyCharacter{0xFFFD}, kAnyKey{0xFFFF};
    // Each of the three shortcuts is tried with the focus on a push button and on a check box.
    // Neither takes text, so the letter s must reach the server as a shortcut.
    for (const sample::Key shortcut : {sample::Key::S, kAnyCharacter, kAnyKey}) {
        for (const Element& element : {Element(PushButton(201, "Save")), Element(CheckBox(201, "Paid"))}) {
            mRun.reset();
            // The element is a constant of the loop, so the place is set on a copy.
            Show(Form(kForm, "Keys").Shortcut(shortcut).Add(Element(element).At(10, 10, 100, 24)));
            platform::SetFocus(mRun->WindowOf(201));
            // Three strokes at short distances: each one must arrive, not only the first.
            for (int i = 0; i < 3; ++i) {
                Screen().Wait(200).Type(u"s");
                EXPECT_EQ(Next(COM_DoShortcut).code, COM_DoShortcut) << element.GetType() << " " << i;
            }
        }
    }
}

TEST_F(Buttons, AHeldKeyChecksABoxOnce)
{
    Show(Form(kForm, "Order").Add(CheckBox(201, "Paid").At(10, 10, 100, 24)));
    platform::SetFocus(mRun->WindowOf(201));
    // The keyboard repeats the press of a held key. Sixteen presses and one release are still a
    // single stroke and may change the box once.
    for (int i = 0; i < 16; ++i)
        Screen().HoldKey(VK_SPACE);
    Screen().LetKeyGo(VK_SPACE);
    EXPECT_EQ(Next(COM_RB_Clicked).code, COM_RB_Clicked);
    EXPECT_EQ(Next(COM_RB_Clicked).code, -1);
}

TEST_F(Buttons, RepeatRecordedClicks)
{
    constexpr int32_t kButton = 201, kBox = 202, kPicture = 203;
    Show(Form(kForm, "Order")
             .Add(PushButton(kButton, "Save").At(10, 10, 80, 24))
             .Add(CheckBox(kBox, "Paid").At(10, 40, 80, 24))
             .Add(Graphic(kPicture, kCup).At(10, 70, 64, 64).Reports(Graphic::kClicks)));
    // Plays one recorded step on an element, as if it had been read from a recording, and lets the
    // client send what follows from it.
    const auto repeat = [this](int32_t element, ShortcutAction action, const char16_t* text = u"",
                               std::initializer_list<const char16_t*> parameters = {}) {
        S_ShortcutEntry entry{.action = action, .text = text};
        for (const char16_t* parameter : parameters)
            entry.parameters.Add(parameter);
        ExecuteShortcutAction(mRun->Find(element), entry);
        Screen().Run();
    };
    repeat(kButton, ShortcutAction::Press);
    EXPECT_EQ(Next(COM_PB_Clicked).element, kButton);
    repeat(kBox, ShortcutAction::Press, u"1");
    EXPECT_EQ(Next(COM_RB_Clicked).element, kBox);
    repeat(kPicture, ShortcutAction::Click, u"", {u"12", u"7"});
    EXPECT_EQ(Next(COM_SelectTrigger).element, kPicture);
    // A repeated click must also move the focus, as the click of a real mouse does.
    EXPECT_EQ(GetFocus(), mRun->WindowOf(kPicture));
}

TEST_F(Buttons, LookDifferentUnderTheMouseUntilItLeaves)
{
    PushButton button(201, "Hover");
    // At rest the text is black on 0x00FFFF. Under the mouse the font and the colour of the text
    // change, while the background has no second value and stays.
    button.At(10, 10, 100, 30).Colours(0, 0x00FFFF).UnderMouse(2, 0xFF0000);
    Show(Form(kForm, "Hover")
             .Add(button)
             .Add(PushButton(202, "Plain").At(10, 60, 100, 30).Reports(sample::Report<>{0x4})));
    const C_Client__Element& element = mRun->Find(201);
    const HFONT normal = element.GetFont();
    Screen().Move(POINT{60, 25});
    EXPECT_EQ(element.GetStateForeColor(kPushButtonColours), 0xFF0000u);
    EXPECT_EQ(element.GetStateBackColor(kPushButtonColours), 0x00FFFFu);
    EXPECT_NE(element.GetFont(), normal);
    // A snapshot must show the element at rest even while the mouse is over it. The flag is set
    // back at once, because the checks that follow need the ordinary drawing.
    t_SnapshotRendering = true;
    EXPECT_EQ(element.GetStateForeColor(kPushButtonColours), 0u);
    t_SnapshotRendering = false;
    Screen().Move(POINT{300, 200});
    EXPECT_EQ(element.GetStateForeColor(kPushButtonColours), 0u);
    EXPECT_EQ(element.GetFont(), normal);
    // This button reports events but has no look for the mouse, so its font must stay the same.
    const C_Client__Element& plain = mRun->Find(202);
    const HFONT own = plain.GetFont();
    Screen().Move(POINT{60, 75});
    EXPECT_EQ(plain.GetFont(), own);
}

TEST_F(Buttons, ReportWhenTheyScrollAwayFromTheMouse)
{
    constexpr int32_t kMouseOver = 558;
    // The panel is 200 high and the second label stands at 600, which gives the panel something to
    // scroll.
    Show(Form(kForm, "Scroll")
             .Add(sample::Panel(300).At(0, 0, 300, 200))
             .Add(Label(201, "Near").In(300).At(10, 10, 80, 26).Reports(Label::kMouseOver))
             .Add(Label(202, "Far").In(300).At(10, 600, 80, 26)));
    Screen().Move("Near");
    EXPECT_EQ(Next(kMouseOver).element, 201);
    // The wheel moves the label away while the mouse stands still. The server must hear of that in
    // the same way as when the mouse leaves.
    Screen().Wheel(-1).Wait(100);
    EXPECT_EQ(Next(kMouseOver).element, 201) << "it was scrolled away";
}

TEST_F(Buttons, AnInterruptedPressHasNoEffect)
{
    Show(Form(kForm, "Press").Add(CheckBox(201, "Gift").At(10, 10, 90, 20)));
    const auto& box = Get<C_Feme_RadioButton>(201);
    Screen().Move(box.GetHwnd()).Press();
    // The box shows its new value as soon as the button is down, before the click is complete.
    EXPECT_EQ(box.GetValue(), 1);
    // Takes the mouse away in the middle of the press, as another window might. The value must go
    // back to 0, and the late release may not set it again.
    ReleaseCapture();
    Screen().Release();
    EXPECT_EQ(box.GetValue(), 0);
}

TEST_F(Buttons, CaptionsThatDoNotFitAreTheirTooltips)
{
    // Contains each difficulty: a letter mark, tags and a doubled &.
    constexpr const char* kLong = "&Save <b>all</b> && close, then print";
    // A tooltip understands tags, so each < of the caption becomes &lt; and is shown as it is. The
    // mark before Save disappears, and && becomes a single &.
    constexpr const char16_t* kPlain = u"Save &lt;b>all&lt;/b> & close, then print";
    constexpr sample::Look<Label> kEndsInDots{0x80000};
    // An empty tooltip is expected where the caption fits, so the user does not read the same text
    // twice.
    const std::pair<sample::Element, const char16_t*> cases[] = {
        {CheckBox(201, "Express").At(10, 30, 90, 20), u""},
        {CheckBox(202, "Express & <early> delivery").At(10, 60, 90, 20), u"Express & &lt;early> delivery"},
        {PushButton(203, "&Save").With(PushButton::kCutsCaption).At(10, 90, 90, 20), u""},
        {PushButton(204, kLong).With(PushButton::kCutsCaption).At(10, 120, 90, 20), kPlain},
        {Label(205, kLong).With(kEndsInDots).At(10, 150, 90, 20), kPlain},
    };
    Form form(kForm, "Captions");
    for (const auto& [element, tooltip] : cases)
        form.Add(element);
    Show(form);
    for (const auto& [element, tooltip] : cases)
        EXPECT_EQ(mRun->Find(element.GetId()).GetTooltipText().GetView(), tooltip);
}

TEST_F(Buttons, CutCaptionsEndInThreeDotsAndLeaveRoomForTheIcon)
{
    const char* caption = "Save as a loooooong one";
    Show(Form(kForm, "Captions")
             .Add(PushButton(200, "").At(110, 10, 20, 24)) // this button has the focus and its frame
             .Add(PushButton(201, caption).At(10, 10, 90, 24).With(PushButton::kCutsCaption))
             .Add(PushButton(202, caption).At(10, 40, 90, 24).With(PushButton::kCutsCaption).Disabled())
             .Add(PushButton(203, caption, kCup).At(10, 70, 90, 24)));
    // Finds the last column in which the caption has left a dot. Each dot is compared with column
    // 86 of its own row, so a background that changes from row to row does no harm. The search in
    // a row begins at the best column so far, as earlier ones could not improve the result.
    const auto findEnd = [this](int32_t id) {
        int end = 0;
        for (int y = 5; y < 19; ++y)
            for (int x = end; x < 86; ++x)
                end = PixelOf(id, x, y) == PixelOf(id, 86, y) ? end : x;
        return end;
    };
    // The disabled caption may end one dot earlier or later than the enabled one.
    EXPECT_NEAR(findEnd(201), findEnd(202), 1);
    // Compares a dot inside the picture with one left of it. They are equal if the long caption
    // has pushed the picture out.
    EXPECT_NE(PixelOf(203, 12, 12), PixelOf(203, 3, 12));
}

TEST_F(Buttons, FramesLeaveOutTheSidesThatTheServerHides)
{
    // A COLORREF has red in its lowest byte, so 0x0000FF is red and not blue.
    constexpr int32_t kRed = 0x0000FF;
    constexpr sample::Look<Label> kWithoutLeftSide{.exStyle = 0x10};
    Show(Form(kForm, "Frames")
             .Add(Label(201, "")
                      .At(10, 10, 100, 30)
                      .With(Element::kColouredFrame)
                      .Colours(0, 0xFFFFFF, kRed)
                      .With(kWithoutLeftSide)));
    // The client area begins 2 dots inside the window. For a width of 100 this makes -2 the
    // outermost column at the left and 99 - 2 = 97 the outermost at the right.
    const int edge = 2; // the width of the edge around the client area
    EXPECT_EQ(PixelOf(201, -edge, 10), 0xFFFFFFu);
    EXPECT_EQ(PixelOf(201, 99 - edge, 10), COLORREF{kRed});
}

TEST_F(Buttons, KeepTheirColoursWhenTheyAreDisabledOrPressed)
{
    constexpr int32_t kRed = 0x0000FF;
    Show(Form(kForm, "Colours")
             .Add(CheckBox(201, "").At(10, 10, 20, 15).With(Element::kColouredFrame).Colours(0, -1, kRed).Disabled())
             .Add(PushButton(202, "").At(10, 40, 60, 24))
             .Add(Label(203, "").At(10, 70, 60, 24).Colours(0, static_cast<int32_t>(kColourNotSet)))
             .Add(sample::Panel(204).At(100, 10, 100, 60).Colours(0, kRed))
             .Add(PushButton(205, "").In(204).At(10, 10, 60, 24).With(PushButton::kTwoTones)));
    EXPECT_EQ(PixelOf(201, 0, 7), COLORREF{kRed});
    EXPECT_EQ(PixelOf(203, 5, 5), GetSysColor(COLOR_BTNFACE));
    // The corner lies outside the rounded button, so the red of the panel below must show there.
    EXPECT_EQ(PixelOf(205, 0, 0), COLORREF{kRed}) << "its corners are round";
    Screen().Move(POINT{20, 50}).Press();
    // Read while the mouse button is still down, since the darker face is there only during the
    // press.
    const COLORREF pressed = PixelOf(202, 10, 8);
    EXPECT_LT(GetRValue(pressed), GetRValue(GetSysColor(COLOR_BTNFACE)));
    Screen().Release();
}

TEST_F(Buttons, MeasureTheirContent)
{
    struct
    {
        const char* caption;
        sample::Look<PushButton> look;
        // The value -1 stands for no picture.
        int32_t graphic;
        int32_t moreWidth; // the button's width without that of the caption
        // The value -1 leaves the height unchecked, for rows in which the picture and not the
        // caption decides it.
        int32_t moreHeight;
    } cases[] = {
        {"", {}, -1, 0, 0},
        {"Save", {}, -1, 8 + 6, 8}, // room for a frame and the focus rectangle
        {"Save", PushButton::kHidesFocusFrame, -1, 8, 8},
        {"Save", PushButton::kHidesFocusFrame, kCup, 8 + 26, -1},
        {"Save", PushButton::kPictureLeft, kCup, 64 + 6 + 8, -1},
        {"Save the whole order", PushButton::kPictureAbove, kCup, 10 + 8, 64 + 6 + 8},
        {"Save the whole order", PushButton::kPictureBelow, kCup, 10 + 8, 64 + 6 + 8},
    };
    // The rows share one form and get the numbers from 201 on, in the order of the table.
    Form form(kForm, "Sizes");
    int32_t id = 200;
    for (const auto& row : cases) {
        ++id;
        form.Add(PushButton(id, row.caption, row.graphic).At(10, 30 * (id - 200), 100, 24).With(row.look));
    }
    Show(form);
    id = 200;
    for (const auto& row : cases) {
        auto& button = Get<C_Feme_PushButton>(++id);
        int32_t width = -1, height = -1;
        button.MeasureContentSize({.horizontal = true, .vertical = true}, width, height);
        // Measures the caption with the button's own means and subtracts it, so the table does not
        // depend on the font. "Save" needs 8 + 6 = 14 more in width with the focus frame and 8
        // without. A picture at the left adds 64 + 6, one above or below adds the same to the
        // height instead.
        const SIZE text = *row.caption ? button.MeasureText(sample::Text(row.caption), true, 0, false) : SIZE{0, 0};
        EXPECT_EQ(width - text.cx, row.moreWidth) << row.caption << ' ' << row.look.attributes;
        if (row.moreHeight >= 0) {
            EXPECT_EQ(height - text.cy, row.moreHeight) << row.caption << ' ' << row.look.attributes;
        }
    }
}

TEST_F(Buttons, CaptionsWrapWhereTheirElementMayNotBeWider)
{
    constexpr sample::Anchor kFits = sample::Anchor::FitsContent;
    const char* caption = "Tea with milk and sugar";
    const Element elements[] = {Label(201, caption).With(Label::kWraps),
                                CheckBox(202, caption).With(CheckBox::kSeveralLines)};
    for (const Element& element : elements) {
        // The value -1 sets no limit, and 80 is less than the caption needs in one line.
        for (const int16_t widest : std::initializer_list<int16_t>{-1, 80}) {
            mRun.reset();
            Show(Form(kForm, "Sizes")
                     .Add(Element(element)
                              .At(10, 10, 5, 5)
                              .Anchored({.left = {sample::Anchor::FixNearEdgeOf, kForm + 1},
                                         .right = kFits,
                                         .bottom = kFits,
                                         .maximumWidth = widest})));
            CRect rect;
            GetWindowRect(mRun->WindowOf(element.GetId()), &rect);
            // Without a limit the text stays in one line: wider than 80 and not higher than 24.
            // With the limit it is the other way round, so the text has to wrap instead of being
            // cut.
            EXPECT_EQ(rect.Width() > 80, widest < 0) << element.GetId();
            EXPECT_EQ(rect.Height() > 24, widest > 0) << element.GetId();
        }
    }
}

TEST_F(Buttons, KeepAClickUntilABusyServerAsks)
{
    Show(Form(kForm, "Busy").Add(PushButton(201, "Cancel").At(10, 10, 100, 24)));
    auto& button = Get<C_Feme_PushButton>(201);
    // Asks the button to remember a click that comes during a wait. Calling it again also clears
    // what was remembered, as the check after the second call shows.
    button.SetFireWhenBusy(true);
    // Stands for a server that is at work, during which ordinary events are not sent.
    mRun->Controller().BeginWait(true, false);
    Screen().Click("Cancel");
    mRun->Controller().EndWait(true);
    EXPECT_TRUE(button.HasFiredWhenBusy());
    // The click was only noted. If it were sent after the wait as well, the server would get it
    // twice.
    EXPECT_EQ(Next(COM_PB_Clicked).code, -1);
    button.SetFireWhenBusy(true);
    EXPECT_FALSE(button.HasFiredWhenBusy());

    mRun->Controller().BeginWait(true, false);
    // The mouse is still over the button from the click before. The press falls into the wait, the
    // release comes after it, and the release decides: this is an ordinary event.
    Screen().Press();
    mRun->Controller().EndWait(true);
    Screen().Release();
    EXPECT_EQ(Next(COM_PB_Clicked).element, 201) << "an ordinary click, since the wait is over";
    EXPECT_FALSE(button.HasFiredWhenBusy());
}

TEST_F(Buttons, CheckBoxesHavePicturesWhenTheServerSaysSo)
{
    // Writes a check box with its margins, its caption and a set of pictures that has a single
    // entry. The same values serve for both boxes.
    const auto writeBox = [](C_Buffer& buffer) {
        for (int i = 0; i < 4; ++i)
            buffer.WriteInt32(0); // no margins
        buffer.WriteMultiString(C_StringU(u"Cup"));
        buffer.WriteInt32(0);
        C_FLib__StyleSheet images;
        images.graphicsA.SetAt(0, C_FLib__GrafikID(kCup));
        images.WriteNested(buffer);
    };
    Element wide(201, COM_CreateRadioButton), high(202, COM_CreateRadioButton);
    // The first box may grow in width to fit its content, while the second is there to show the
    // change in height.
    wide.At(10, 10, 20, 20).Anchored({.right = sample::Anchor::FitsContent}).Own(writeBox);
    high.At(10, 100, 100, 20).Anchored({.bottom = sample::Anchor::KeepsSize}).Own(writeBox);
    Show(Form(kForm, "Pictures").Add(wide).Add(high));
    const auto getWidth = [&] { return Get<C_Feme_RadioButton>(201).ClientRect().Width(); };
    const int drawn = getWidth();
    // The pictures came along with the boxes, but they are used only from the moment when the
    // server sets kOwnPictures.
    constexpr auto kLook = CheckBox::kVisible | CheckBox::kEnabled | CheckBox::kOwnPictures;
    mServer->Send(Commands().Change(sample::Update(kForm).Attributes(201, kLook).Attributes(202, kLook)));
    mRun->Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(getWidth(), drawn) << "no picture for this value";
    Screen().Click(POINT{15, 20});
    EXPECT_EQ(Next(COM_RB_Clicked).element, 201);
    // The click leads to the value with the picture. Its 64 dots and 7 more beside it replace the
    // indent of the drawn indicator, so that indent is subtracted.
    EXPECT_EQ(getWidth(), drawn + 64 + 7 - GetIndicatorIndent());
    Screen().Click(POINT{15, 105});
    // The second box was 20 high and takes the height of its picture.
    EXPECT_EQ(Get<C_Feme_RadioButton>(202).ClientRect().Height(), 64);
}

TEST_F(Buttons, ANewPictureUnderTheMouseReportsNoMove)
{
    constexpr int32_t kMouseOver = 558;
    Show(Form(kForm, "Picture").Add(Graphic(400, kCup).At(10, 10, 64, 64).Reports(Graphic::kMouseOver)));
    Screen().Move(POINT{40, 40});
    EXPECT_EQ(Next(kMouseOver).element, 400);
    // The mouse stands still and the picture is the same, so drawing it again must not look like a
    // movement to the server.
    ShowPicture(400, kCup);
    EXPECT_EQ(Next(kMouseOver).code, -1);
    const COLORREF former = PixelOf(400, 32, 32);
    // This picture belongs to the state under the mouse, and the mouse is there already. It must
    // appear without waiting for the next movement.
    ShowPicture(400, kOtherCup, true);
    EXPECT_NE(PixelOf(400, 32, 32), former) << "the picture for the mouse shows at once";
    Screen().Move(POINT{200, 200}).Wait(200);
    EXPECT_EQ(Next(kMouseOver).element, 400);
}

TEST_F(Buttons, PicturesTellThatTheMouseHasLeftAlsoDuringAWait)
{
    constexpr int32_t kMouseOver = 558;
    Show(Form(kForm, "Picture").Add(Graphic(400, kCup).At(10, 10, 64, 64).Reports(Graphic::kMouseOver)));
    ShowPicture(400, kOtherCup, true);
    Screen().Move(POINT{40, 40});
    // The picture stands at 10, 10, so the point 40, 40 on the screen is 30, 30 inside it.
    EXPECT_EQ(Next(kMouseOver).numbers, (std::vector<int64_t>{30, 30}));
    mRun->Controller().BeginWait(true, false);
    // The mouse leaves while nothing can be sent. The event has to be kept until the wait is over.
    Screen().Move(POINT{200, 200}).Wait(200);
    mRun->Controller().EndWait(true);
    mRun->Controller().PostBufferMessage();
    Screen().Run();
    // INT32_MIN in both numbers means that the mouse has left, as no place in a picture has this
    // value.
    EXPECT_EQ(Next(kMouseOver).numbers, (std::vector<int64_t>{INT32_MIN, INT32_MIN}));
}

TEST_F(Buttons, ANewDrawingKeepsZoomAndPosition)
{
    constexpr int32_t kMouseOver = 558;
    Show(Form(kForm, "Plan")
             .Add(Graphic(400, kPlan).At(10, 10, 64, 64).With(Graphic::kZoomButtons).Reports(Graphic::kMouseOver)));
    const HWND window = mRun->WindowOf(400);
    // Moves the mouse to a dot of the window and returns the place in the drawing that the client
    // reports for it. Before the zoom both are the same, afterwards they differ.
    const auto findPlace = [&](LONG x, LONG y) {
        Screen().Move(OnScreen(window, {x, y}));
        return Next(kMouseOver).numbers;
    };
    using Place = std::vector<int64_t>;
    EXPECT_EQ(findPlace(50, 10), (Place{50, 10}));
    Screen().Press().Release();
    EXPECT_EQ(PixelOf(400, 45, 10), RGB(255, 0, 0)) << "a cross marks the place of the click";
    Screen().Type(u"+");
    const Place zoomed = findPlace(20, 20);
    EXPECT_NE(zoomed, (Place{20, 20}));
    ShowPicture(400, kOtherPlan);
    // Goes elsewhere first. The mouse already stood at 20, 20, and without a movement there would
    // be no event to compare.
    findPlace(30, 30);
    EXPECT_EQ(findPlace(20, 20), zoomed);
    // This point is outside the picture. No event comes at once, so the numbers are empty, and the
    // leaving is reported after the pause below.
    EXPECT_EQ(findPlace(300, 200), Place{}) << "not before the user looks";
    Screen().Wait(200);
    EXPECT_EQ(Next(kMouseOver).numbers, (Place{INT32_MIN, INT32_MIN}));

    // The buttons are a child window with the number 3. It counts as present if it has a width.
    const auto hasButtons = [&] {
        RECT rect;
        platform::GetWindowRect(platform::GetDlgItem(window, 3), &rect);
        return rect.right > rect.left;
    };
    EXPECT_TRUE(hasButtons());
    // The cup is an ordinary picture and no metafile, so the buttons for the zoom must go.
    ShowPicture(400, kCup);
    EXPECT_FALSE(hasButtons());
}

TEST_F(Buttons, PicturesReportPlacesInTheirOwnCoordinates)
{
    constexpr int32_t kDoubleClicked = 157;
    Show(Form(kForm, "Places")
             .Add(Graphic(201, kCup).At(0, 0, 64, 64).Reports(Graphic::kClicks))
             .Add(Graphic(202, kCup).At(100, 0, 128, 128).With(Graphic::kStretched).Reports(Graphic::kDoubleClicks)));
    Screen().DoubleClick(POINT{130, 20});
    // The picture of 64 dots is stretched to 128 and begins at 100. The click at 130, 20 is
    // therefore at (130 - 100) / 2 = 15 and 20 / 2 = 10 in the picture.
    EXPECT_EQ(Next(kDoubleClicked).numbers, (std::vector<int64_t>{15, 10}));

    C_Buffer shape;
    shape.WriteStringA("RECTANGLE");
    // Reading uses up a buffer, so each order gets a fresh copy of the shape.
    C_Buffer order = shape;
    constexpr int32_t kLetDrawShape = 151;
    Dispatch(mRun->Find(201), kLetDrawShape, order);
    Screen().Drag(POINT{50, 40}, POINT{10, 20});
    const S_Event event = Next(COM_SelectTrigger);
    ASSERT_EQ(event.numbers.size(), 3u);
    // Each number holds two values of 16 bits, here the two horizontal ones: 10 in the upper half
    // and 50 in the lower, together 655410. The next number holds the vertical ones, 20 and 40, in
    // the same way.
    EXPECT_EQ(event.numbers[1], 10 << 16 | 50);
    EXPECT_EQ(event.numbers[2], 20 << 16 | 40);

    order = shape;
    Dispatch(mRun->Find(202), kLetDrawShape, order);
    // The same gesture on the other picture, which reports double clicks only. The drawn shape may
    // not get round this setting.
    Screen().Drag(POINT{150, 40}, POINT{110, 20}).Wait(1000);
    EXPECT_EQ(Next(COM_SelectTrigger).code, -1) << "the server wants no clicks there";
}

TEST_F(Buttons, PicturesThatFollowTheirWidthKeepTheirProportions)
{
    constexpr sample::Look<Graphic> kFitsProportions{0x4000000};
    Show(Form(kForm, "Shop")
             .Add(Graphic(201, kCup)
                      .At(10, 10, 32, 5)
                      .With(kFitsProportions)
                      .Anchored({.right = sample::Anchor::KeepsSize, .bottom = sample::Anchor::FitsContent})));
    // The picture is as high as it is wide. An element 32 wide must therefore become 32 high,
    // although it was sent with a height of 5.
    const S_Rect4& rect = Get<C_Client__Element>(201).GetWindowRect();
    EXPECT_EQ(rect.bottom - rect.top, 32);
}

TEST_F(Buttons, PicturesStandWhereTheServerWants)
{
    constexpr int32_t kSetPlacement = 17, kLarge = 201, kSmall = 202;
    constexpr int32_t kStretched = 1, kInProportion = 2;
    constexpr int32_t kTopLeft = 0x50000, kBottomRight = 0xA0000, kNeverCutAtTopLeft = 0x100000;
    Show(Form(kForm, "Places") // the picture has 64 x 64 dots
             .Add(Graphic(kLarge, kCup).At(0, 0, 128, 192).Reports(Graphic::kClicks))
             .Add(Graphic(kSmall, kCup).At(150, 0, 32, 32).Reports(Graphic::kClicks)));
    // In the large element the centred picture begins at (128 - 64) / 2 = 32 and (192 - 64) / 2 =
    // 64, so a click at 40, 72 hits 8, 8. Stretched, it hits 40 / 2 = 20 and 72 / 3 = 24. In
    // proportion both sides double and 32 dots stay free above, which gives 20 and (72 - 32) / 2 =
    // 20. At the bottom right the picture begins at 64, 128, so 70, 130 hits 6, 2.
    const struct
    {
        int32_t element, mode;
        POINT click;
        // In the small element the centred picture begins at -16, so 10, 12 hits 26, 28. At the
        // bottom right it begins at -32 and the click hits 42, 44. With kNeverCutAtTopLeft it
        // begins at 0, and the place stays 10, 12.
        int64_t x, y; // in the picture
    } cases[] = {
        {kLarge, 0, {40, 72}, 8, 8},
        {kLarge, kStretched, {40, 72}, 20, 24},
        {kLarge, kInProportion, {40, 72}, 20, 20},
        {kLarge, kTopLeft, {40, 72}, 40, 72},
        {kLarge, kBottomRight, {70, 130}, 6, 2},
        {kSmall, 0, {10, 12}, 26, 28},
        {kSmall, kBottomRight, {10, 12}, 42, 44},
        {kSmall, kNeverCutAtTopLeft, {10, 12}, 10, 12},
    };
    for (const auto& row : cases) {
        C_Buffer mode;
        mode.WriteInt32(row.mode);
        C_Buffer order = mode; // reading begins at its first value
        Dispatch(mRun->Find(row.element), kSetPlacement, order);
        // Several rows click the same place. The pause keeps two clicks from becoming a double
        // click.
        Screen().Wait(1000).Click(OnScreen(mRun->WindowOf(row.element), row.click));
        const S_Event event = Next(COM_SelectTrigger);
        EXPECT_EQ(event.GetNumber(1), row.x) << row.element << ' ' << row.mode;
        EXPECT_EQ(event.GetNumber(2), row.y) << row.element << ' ' << row.mode;
    }
    // The last order for this element put its picture at the bottom right, where this click would
    // lie left of it. The result 8 belongs to the centre.
    ShowPicture(kLarge, kOtherCup);
    Screen().Wait(1000).Click(OnScreen(mRun->WindowOf(kLarge), {40, 72}));
    EXPECT_EQ(Next(COM_SelectTrigger).GetNumber(1), 8) << "another picture stands in the middle again";
}

// A text stands at the left, in the centre or at the right, and at the top, in the middle or at the bottom.
TEST_F(Buttons, LabelsAlignTheirText)
{
    constexpr int32_t kAcross = 16, kDown = 156, kAsBefore = -1;
    constexpr sample::Look<Label> kAtBottom{0x40000};
    const struct
    {
        Label label;
        // The values 0, 1 and 2 count from left to right and from top to bottom. With 3, which is
        // no place, the label keeps the alignment it was created with.
        int32_t across, down; // what the server orders later
        const char* place;
    } cases[] = {
        {Label(201, "HIH"), kAsBefore, kAsBefore, "left middle"},
        {Label(201, "HIH").With(Label::kCentred | Label::kRight), kAsBefore, kAsBefore, "centre middle"},
        {Label(201, "HIH").With(Label::kRight | kAtBottom), kAsBefore, kAsBefore, "right middle"},
        {Label(201, "HIH").With(kAtBottom).Without(Label::kVerticallyCentred), kAsBefore, kAsBefore, "left bottom"},
        {Label(201, "HIH").Without(Label::kVerticallyCentred), 1, 1, "centre middle"},
        {Label(201, "HIH").With(Label::kCentred), 2, 2, "right bottom"},
        {Label(201, "HIH").With(Label::kRight), 0, 0, "left top"},
        {Label(201, "HIH").With(Label::kRight), 3, 3, "right middle"}, // no such place
    };
    constexpr int kWidth = 100, kHeight = 60;
    for (const auto& row : cases) {
        Show(Form(kForm, "Texts").Add(Element(row.label).At(10, 10, kWidth, kHeight).Colours(0, 0xFFFFFF)));
        // Sends the two orders separately, and none where the row wants the label as it was
        // created.
        for (const auto& [code, value] : {std::pair{kAcross, row.across}, {kDown, row.down}}) {
            C_Buffer place;
            place.WriteInt32(value);
            C_Buffer order = place; // reading begins at its first value
            if (value != kAsBefore)
                Dispatch(mRun->Find(201), code, order);
        }
        const std::vector<uint32_t> pixels = Screen().Run().Pixels(mRun->WindowOf(201));
        // Start at the opposite ends, so that the first dark dot sets all four borders of the
        // text.
        int left = kWidth, right = 0, top = kHeight, bottom = 0;
        for (int i = 0; i < kWidth * kHeight; ++i) {
            // The text is black on white, so one byte of a dot is enough to tell them apart. Light
            // dots are skipped.
            if ((pixels[static_cast<size_t>(i)] & 0xFF) > 0x80)
                continue;
            left = std::min(left, i % kWidth);
            right = std::max(right, i % kWidth);
            top = std::min(top, i / kWidth);
            bottom = std::max(bottom, i / kWidth);
        }
        // The sum of both borders is twice the middle, and the rest turns it into a third: 0, 1 or
        // 2. At a width of 100, a text from 2 to 20 gives 22 * 3 / 2 / 100 = 0, one from 40 to 60
        // gives 1 and one from 80 to 98 gives 2.
        const auto third = [](int from, int to, int whole) { return (from + to) * 3 / 2 / whole; };
        const std::string place = std::array{"left ", "centre ", "right "}[third(left, right, kWidth)] +
                                  std::string(std::array{"top", "middle", "bottom"}[third(top, bottom, kHeight)]);
        EXPECT_EQ(place, row.place) << &row - cases;
        // The client must end before the next row replaces its server.
        mRun.reset();
    }
}

TEST_F(Buttons, LabelsOnAPictureArePartOfIt)
{
    Show(Form(kForm, "Picture")
             .Add(Graphic(400, kCup).At(10, 10, 64, 64).Reports(Graphic::kMouseOver))
             .Add(Label(401, "M").At(20, 20, 20, 18).In(400)));
    // Around the letter the picture must be visible, not the label's background.
    const COLORREF letter = PixelOf(401, 1, 6);
    EXPECT_NE(letter, PixelOf(401, 18, 16));
    EXPECT_NE(PixelOf(401, 18, 16), GetSysColor(COLOR_BTNFACE));
    // This point lies on the picture but outside the label. The picture may draw itself anew for
    // the mouse, and the letter must still be on top of it.
    Screen().Move(POINT{70, 70});
    EXPECT_EQ(PixelOf(401, 1, 6), letter) << "under the mouse";
}

TEST_F(Buttons, ReleaseTheMouseWhenTheServerHidesThem)
{
    using Look = sample::Look<Element>;
    constexpr Look kShown = Element::kVisible | Element::kEnabled;
    Show(Form(kForm, "Order")
             .Add(PushButton(201, "Press").At(10, 10, 80, 24))
             .Add(CheckBox(202, "Check").At(10, 40, 80, 24))
             .Add(sample::RadioButton(203, "Choose").At(10, 70, 80, 24))
             .Add(PushButton(204, "Other").At(10, 100, 80, 24)));
    // Applies an update like one in an answer that was already on its way.
    const auto update = [&](const sample::Update& news) {
        const C_Buffer written = news.Write();
        C_Buffer reader = written; // reading begins at its first value
        UpdateDialog(mRun->Controller(), reader);
        mRun->Controller().WaitWithMessagePump(true, false);
        Screen().Run();
    };
    const auto change = [&](int32_t id, Look look) { update(sample::Update(kForm).Attributes(id, look)); };
    for (const int32_t id : {201, 202, 203}) {
        // The first look lacks kEnabled and disables the element, the second lacks kVisible and
        // hides it, the third makes it read-only.
        for (const Look look : {Look(Element::kVisible), Look(Element::kEnabled), kShown | Element::kReadOnly}) {
            Screen().Move(Get<C_Client__Element>(id).GetHwnd()).Press();
            change(id, look);
            const bool isPushButton = id == 201; // push buttons can be pressed even if they are read-only
            // A read-only push button keeps the mouse, since it can still be pressed. In the other
            // cases the element must let go of it at once, or the next click would go to an
            // element that cannot use it.
            EXPECT_EQ(GetCapture() != 0, isPushButton && look.attributes & Element::kReadOnly.attributes) << id;
            Screen().Move("Other").Release();
            EXPECT_FALSE(mRun->Controller().IsSendDelayActive()) << id << ": events would wait for its release";
            // A click on another button must arrive as usual, which shows that neither the mouse
            // nor the sending of events is still held up.
            Screen().Click("Other");
            EXPECT_TRUE(Next(COM_PB_Clicked).IsClick(204)) << id;
            // Restores the element, so that the next look starts from the same state.
            change(id, kShown);
        }
        // Removal is the hardest case: the element that holds the mouse is gone before the release
        // comes, so the delay has to end together with it.
        Screen().Move(Get<C_Client__Element>(id).GetHwnd()).Press();
        update(sample::Update(kForm).Remove(id));
        EXPECT_FALSE(mRun->Controller().IsSendDelayActive()) << id << " is gone";
        Screen().Release();
    }
}

} // namespace buttons_test
