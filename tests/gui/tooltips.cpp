// The size of texts with markup, when tooltips appear and disappear, and where popups are placed.
#include "gui/monitors.h"
#include "gui/tooltip.h"

#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/gdi_image.h"
#include "platform/framework/thread.h"
#include "platform/menu/menu.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <array>
#include <map>

namespace client {
namespace {

// Checks texts with markup by their size and their pixels, tooltips by simulated mouse, keys and
// time, and popups by their rectangles on made-up monitors. Drawn turns a text into pixels, so
// that two markups can be compared without stored pictures. TipStage passes its window's messages
// to the tooltip and supplies the text. Its tests run as one story: mouse position, elapsed time
// and the shown tip carry over from step to step, so a step cannot be moved or dropped alone.
TEST(TipMarkup, MeasuresTextsAndTags)
{
    const TestStage stage(true); // a test font with characters of 8 x 16 pixels
    // Sizes follow from 8 x 16 characters. "<<" and "&lt;" count as one character each, so the
    // second case has 7, or 56 pixels. The unknown "<foo>" is shown as text: 6 characters with the
    // "a", 48 pixels, while the line end and the stray "</i>" take no room. "</BR>" breaks like
    // "<br>", which with "<br=3>" makes 5 lines, 80 pixels.
    struct
    {
        std::string text;
        SIZE size;
    } cases[] = {
        {"", {0, 0}},
        {"a<<b &lt; c", {56, 16}},
        {"a < b", {32, 16}}, // not a tag, but the blank after "<" is lost
        {"<foo>a\r\n</i>", {48, 16}},
        {"<B>ab</b><ct=0xff>c", {24, 16}},
        {"ab<br>c", {16, 32}},
        {"a</BR>b<br=3>", {8, 80}},
        {"<hr>", {100, 16}},
        {"<hr=20>a<br><HR=100%>", {28, 32}},
        {"<tabdef='100;50,100'><t>a", {58, 16}},
        {"<tabdef='100;50,100'><t=3>a", {136, 16}},
        {"<tabwidth=3><t=2>a", {24, 16}},
        {"<t=4000000000>", {6400, 16}},
        {std::string(3000, 'x'), {180 * 8, 17 * 16}},
        {std::string(190, 'x') + ' ' + std::string(100, 'x'), {191 * 8, 2 * 16}}, // broken behind the blank
        {"<br=0x7fffffff><br=0x7fffffff>", {0, 401 * 16}},
    };
    // Leaves room for the largest cases, 6400 wide and 401 x 16 = 6416 high.
    SetMonitors({{{0, 0, 20000, 20000}, {0, 0, 20000, 20000}}});
    // Huge numbers are cut down rather than overflowing: two enormous breaks add 400 lines
    // together. 3000 letters without a blank are cut after 180, giving 17 lines, yet 190 letters
    // before a blank stay whole.
    for (const auto& c : cases) {
        S_TipLook look;
        const SIZE size = C_TipMarkup(WideFromUtf8(c.text), LOGFONT(), {}).Measure(GetThreadScreenDC(), look);
        EXPECT_EQ(std::pair(size.cx, size.cy), std::pair(c.size.cx, c.size.cy)) << c.text.substr(0, 40);
    }
    S_TipLook look;
    // Measure alone fills in the look, without any drawing. Two of the background's colours are
    // enough for the kind with three.
    C_TipMarkup(u"<bg_b=0x10><bg_m=0x20><mg_x=7>", LOGFONT(), {}).Measure(GetThreadScreenDC(), look);
    EXPECT_EQ(look.background, S_TipLook::kThreeColours);
    EXPECT_EQ(look.bottom, 0x10U);
    EXPECT_EQ(look.marginX, 7);
}

// Draws the text and returns the pixels. Its pictures are grey, as large as the text says.
std::vector<COLORREF> Drawn(const std::string& text, int height = 20)
{
    // Declared outside the callback, which hands out a bare pointer: the picture must outlive
    // Draw. Another call frees the one made before.
    std::unique_ptr<C_GDIImage> image;
    const auto grey = [&image](int32_t, const SIZE& size) {
        // A side the text leaves at 0 becomes 6, so a picture without a size differs from one with
        // cx=9 cy=9.
        GpBitmapOwner bitmap = CreateGdiplusBitmap(size.cx ? size.cx : 6, size.cy ? size.cy : 6, PixelFormat32bppARGB);
        GpGraphics* graphics = nullptr;
        GdipGetImageGraphicsContext(bitmap.get(), &graphics);
        GdipGraphicsClear(graphics, 0xFF808080);
        GdipDeleteGraphics(graphics);
        image = std::make_unique<C_GDIImage>(std::move(bitmap));
        return image.get();
    };
    LOGFONT font;
    font.lfHeight = -12;
    font.lfWeight = FW_NORMAL;
    C_OffscreenDC picture;
    picture.CreateDrawingSurface(200, height);
    picture.Fill(0xFFFFFF);
    S_TipLook look;
    C_TipMarkup markup(WideFromUtf8(text), font, grey);
    // Must come before Draw, which is given the look that Measure has filled in.
    markup.Measure(picture, look);
    markup.Draw(picture, {0, 0, 200, height}, look);
    std::vector<COLORREF> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < 200; ++x)
            pixels.push_back(GetPixel(picture, x, y));
    return pixels;
}

TEST(TipMarkup, TagsChangeNeitherBlanksNorTheOrderOfWords)
{
    const TestStage stage;
    // The tag sets the colour the text has anyway, so it merely cuts the line into pieces. Hebrew
    // words run from right to left across such a cut, so pieces simply set side by side from the
    // left would swap them.
    for (const std::array<std::string, 2>& texts : std::initializer_list<std::array<std::string, 2>>{
             {"Tea for Anna", "Tea<ct=0> for <ct=0>Anna"},
             {"Tea for \u05D0\u05DC\u05D5\u05DF \u05DB\u05D4\u05DF",
              "Tea for \u05D0\u05DC\u05D5\u05DF<ct=0> \u05DB\u05D4\u05DF"},
             {"\u05EA\u05D4 \u05E9\u05DC Anna", "\u05EA\u05D4<ct=0> \u05E9\u05DC <ct=0>Anna"}})
        EXPECT_EQ(Drawn(texts[0]), Drawn(texts[1])) << texts[0];
}

TEST(TipMarkup, EachTagIsSeenUntilItEnds)
{
    const TestStage stage;
    // Maps each picture to the first text that gave it, so a failure can name both texts. An
    // unclosed "<cb>" must differ from a closed one, too.
    std::map<std::vector<COLORREF>, std::string> known;
    for (const char* text : {
             "Tea",
             "<b>Tea",
             "<i>Tea",
             "<u>Tea",
             "<s>Tea",
             "<ct=0x0000b0>Tea",
             "<cb=0x00b000>Tea",
             "<cb=0x00b000>Tea</cb>",
             "<cb=0x00b000>T</cb>ea",
             "<font='Arial 7'>Tea",
             "<font='Arial 7B'>Tea",
             "<al_c>Tea",
             "<al_r>Tea",
             "<hr=20>Tea",
             "<hr=50%>Tea",
             "<t>Tea",
             "<tabdebug=1><t>Tea",
             "<tabdef='50'><t>Tea",
             "<img=7>Tea",
             "<img=7 cx=9 cy=9>Tea",
             "<dimg=7 cx=9 cy=9 y=3>Tea",
         }) {
        const auto [same, isNew] = known.try_emplace(Drawn(text), text);
        EXPECT_TRUE(isNew) << text << " looks like " << same->second;
    }
    // Tags that are closed at once, taken back or left empty must leave no trace.
    for (const char* text : {"<b></b>Tea", "<i></i>Tea", "<u></u>Tea", "<s></s>Tea", "<ct=0x0000b0></ct>Tea",
                             "<al_r><al_l>Tea", "<font=''>Tea", "<img>Tea"})
        EXPECT_EQ(Drawn(text), Drawn("Tea")) << text;
    // The picture is 200 pixels wide, so the end of the first line lies outside it; "Tea" is seen
    // because it starts the second. Comparing inside EXPECT_TRUE keeps 200 x 60 pixels out of a
    // failure's message.
    const std::string wide(250, 'W');
    EXPECT_TRUE(Drawn(wide.substr(0, 190) + " Tea" + wide, 60) == Drawn(wide.substr(0, 190) + " <br>Tea" + wide, 60))
        << "a long text goes on in the next line";
}

// A window with two tools, at x = 0 and x = 100.
class TipStage : private C_Gui_TooltipLister, private CWnd
{
public:
    TipStage()
    {
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 300, 100, 0, 0);
        for (int i = 0; i < 2; ++i) {
            mTools[i].CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 100 * i, 0, 100, 50, m_hWnd, 0);
            tip.AddTool(mTools[i].m_hWnd);
        }
        SetActiveWindow();
    }

    // Bases are built before members, so *this can already be handed over as the lister. The
    // tools, declared later, are destroyed before the tip.
    C_Gui_ToolTip tip{*this};
    HWND Handle() const { return m_hWnd; }
    // Waits add up over calls: moving to the point where the mouse already is does not begin the
    // delay anew.
    bool IsShownAfter(POINT to, DWORD milliseconds)
    {
        Screen().Move(to).Wait(milliseconds);
        return tip.IsShown();
    }

private:
    HWND GetTipParent() const override { return m_hWnd; }
    C_StringU GetTipText(HWND) override { return u"text"; }
    // The tip learns of mouse and keys only here; FALSE lets the message go on to its window.
    BOOL PreTranslateMessage(MSG* message) override
    {
        tip.RelayEvent(*message);
        return FALSE;
    }

    CWnd mTools[2];
};

TEST(ToolTip, FollowsTheMouse)
{
    const TestStage stage;
    CWinApp application;
    TipStage window;
    // 400 ms are too short, and the move by 2 pixels starts again from zero. The third call makes
    // it 400 + 200 = 600 ms at rest, which is enough.
    EXPECT_FALSE(window.IsShownAfter({20, 20}, 400));
    EXPECT_FALSE(window.IsShownAfter({22, 20}, 400)) << "each move begins the wait anew";
    EXPECT_TRUE(window.IsShownAfter({22, 20}, 200));
    EXPECT_TRUE(window.IsShownAfter({25, 20}, 200)) << "a trembling hand";
    EXPECT_TRUE(window.IsShownAfter({120, 20}, 0)) << "the next tool's comes at once";
    EXPECT_FALSE(window.IsShownAfter({120, 20}, 5100)) << "long enough";
    // Still the same tool, whose tip has run out, so moving within it brings none. The way over
    // the empty place at 250, 80 and back to the first tool is what allows a tip again.
    EXPECT_FALSE(window.IsShownAfter({160, 20}, 1000)) << "once is enough";
    EXPECT_FALSE(window.IsShownAfter({250, 80}, 1000)) << "nothing there";
    Screen().Click(POINT{20, 20});
    EXPECT_TRUE(window.IsShownAfter({20, 20}, 600)) << "a click only ends what is shown";
    EXPECT_FALSE(window.IsShownAfter({900, 700}, 10)) << "outside the program";
    EXPECT_TRUE(window.IsShownAfter({20, 20}, 600)) << "and back";
    Screen().Key('A');
    EXPECT_FALSE(window.tip.IsShown());

    // A tip shown at a point has no time limit, but is tied to that point: 3 pixels away it stays
    // even for a minute, 6 pixels away it goes at once.
    window.tip.ShowTipAt(u"now", {20, 20}, true);
    EXPECT_TRUE(window.IsShownAfter({23, 20}, 60000));
    EXPECT_FALSE(window.IsShownAfter({26, 20}, 0));
    window.tip.ShowTipAt(u"now", {26, 20}, true);
    EXPECT_FALSE(window.IsShownAfter({900, 700}, 10)) << "outside the program";
}

// Another part of the tool has come under the mouse.
TEST(ToolTip, TheWheelBringsANewTipWhereEachPartHasItsOwn)
{
    const TestStage stage;
    CWinApp application;
    TipStage window;
    // The stage keeps its tools private, so the first is looked up by position. Adding it again
    // gives it the flag under test.
    window.tip.AddTool(platform::WindowFromPoint({20, 20}), kTipRestarts);
    ASSERT_TRUE(window.IsShownAfter({20, 20}, 600));
    Screen().Wheel(-1);
    EXPECT_FALSE(window.tip.IsShown());
    // The mouse has not moved: the wheel alone must have started the new delay.
    Screen().Wait(600);
    EXPECT_TRUE(window.tip.IsShown());
}

TEST(ToolTip, HasTheColoursOfItsText)
{
    const TestStage stage;
    CWinApp application;
    TipStage window;
    // Colours are written blue, green, red, so 0x0000ff is red. The line breaks make the tip high
    // enough to tell top, middle and bottom apart.
    window.tip.ShowTipAt(u"<bg_t=0x0000ff><bg_m=0x00ff00><bg_b=0xff0000><br><br><br><br>", {20, 5}, true);
    const CRect tip = window.tip.WindowRect();
    // Gives the letter of the strongest part of a colour, since near the edges the shade may
    // already be mixed. The points lie a few pixels inside the tip.
    const auto strongest = [&](int y) {
        const COLORREF colour = Screen().Pixel({tip.left + 3, y});
        return std::ranges::max(std::initializer_list<std::pair<int, char>>{
                                    {GetRValue(colour), 'r'}, {GetGValue(colour), 'g'}, {GetBValue(colour), 'b'}})
            .second;
    };
    EXPECT_EQ(strongest(tip.top + 2), 'r');
    EXPECT_EQ(strongest(tip.CenterPoint().y), 'g');
    EXPECT_EQ(strongest(tip.bottom - 3), 'b');
    // Same point and same number of lines, so the rectangle taken above still fits.
    window.tip.ShowTipAt(u"<bg_t=0x0000ff><br><br><br><br>", {20, 5}, true);
    EXPECT_EQ(Screen().Pixel({tip.left + 3, tip.bottom - 3}), 0x0000FFu) << "a single one is everywhere";
}

TEST(ToolTip, ClicksGoToTheWindowBelow)
{
    const TestStage stage;
    CWinApp application;
    TipStage window;
    Screen().Move(POINT{20, 5});
    window.tip.ShowTipAt(u"now", {20, 5}, true);
    ASSERT_TRUE(window.tip.IsShown());
    // Asks which window a click on the middle of the tip would reach. It must be one, and not the
    // tip.
    const HWND below = platform::WindowFromPoint(window.tip.WindowRect().CenterPoint());
    EXPECT_TRUE(below && below != window.tip.m_hWnd);
}

TEST(ToolTip, ShowsTheTipsOfMenuItems)
{
    const TestStage stage;
    CWinApp application;
    TipStage window;
    const HMENU menu = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 1, u"Send");
    bool isShown[3] = {};
    // TrackPopupMenu returns only when the menu closes, so the steps are queued beforehand and run
    // while it is open. That also keeps the captured array alive.
    Screen().Move(POINT{30, 30}).Later([&] {
        window.tip.ShowMenuTip(u"Sends the order");
        isShown[0] = window.IsShownAfter({40, 40}, 900);
        isShown[1] = window.IsShownAfter({60, 40}, 200);
        // Twenty steps of one pixel, 100 ms apart, take two seconds, but the mouse never rests
        // long. |= remembers a tip that shows at a single step.
        for (LONG x = 60; x > 40; --x) // the mouse had rested for a moment, and goes on slowly
            isShown[2] |= window.IsShownAfter({x, 40}, 100);
    });
    // Queued second, to close the menu after the checks; without it the call below would not
    // return.
    Screen().Later([] { Screen().Key(VK_ESCAPE); });
    TrackPopupMenu(menu, 0, 20, 20, 0, window.Handle(), nullptr);
    EXPECT_TRUE(isShown[0]);
    EXPECT_FALSE(isShown[1] || isShown[2]) << "the mouse went on";
    DestroyMenu(menu);
}

TEST(Monitors, KeepPopupsOnTheWorkAreaOfThePoint)
{
    const TestStage stage;
    // Each pair is a monitor and its work area. The main one loses 30 pixels at the top; the other
    // lies to its left, with negative x.
    SetMonitors({{{0, 0, 1000, 800}, {0, 30, 1000, 800}}, {{-500, 0, 0, 800}, {-500, 0, 0, 800}}});
    struct
    {
        RECT rect;
        POINT point;
        RECT result;
        uint32_t moved;
    } cases[] = {
        {{-50, 100, 50, 200}, {10, 100}, {0, 100, 100, 200}, kLeftMoved},
        {{-50, 100, 50, 200}, {-10, 100}, {-100, 100, 0, 200}, kRightMoved},
        {{900, 0, 950, 100}, {900, 10}, {900, 30, 950, 130}, kTopMoved}, // the point lies on the task bar
        {{0, 100, 1200, 150}, {10, 100}, {-200, 100, 1000, 150}, kRightMoved},
    };
    for (auto& c : cases) {
        // Changes the rectangle in place and returns which edge was moved, so the line below looks
        // at the same variable.
        EXPECT_EQ(ClampRectToWorkArea(c.rect, c.point), c.moved);
        EXPECT_TRUE(EqualRect(&c.rect, &c.result)) << c.rect.left << ' ' << c.rect.top;
    }
    EXPECT_EQ(GetMonitorWorkArea(-1).left, -500);
    EXPECT_EQ(GetMonitorWorkArea(7).left, 0);
    RECT rect{500, 500, 600, 600};
    PlaceRectOnMonitor(rect, {10, 10, 60, 60});
    // The place counts from the work area, not the monitor: 30 + 10 = 40. The second one would end
    // at 1030 and is pushed back to 1000.
    EXPECT_EQ(rect.top, 40);
    PlaceRectOnMonitor(rect, {980, 10, 1030, 60});
    EXPECT_EQ(rect.right, 1000) << "wholly on that monitor";
    // Right and bottom edges do not belong to a rectangle, so one that ends at x = 100 does not
    // overlap one that starts there. The four touch the left, right, top and bottom side.
    for (const RECT& beside : {RECT{0, 0, 100, 900}, {200, 0, 300, 900}, {0, 400, 900, 500}, {0, 520, 900, 600}}) {
        RECT rect = beside;
        MoveOff(rect, {100, 500, 200, 520});
        EXPECT_TRUE(EqualRect(&rect, &beside)) << "it only touches";
    }
    // 900 high, it finds no free place above or below in a work area of 770, so it stops at the
    // top edge, 30.
    RECT high{100, 0, 300, 900};
    MoveOff(high, {100, 500, 200, 520});
    EXPECT_EQ(high.top, 30) << "its title can still be reached";
}

} // namespace
} // namespace client
