// The user works with the demonstration. The client's control runs in a host's window.

#include "control/control_module.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/server.h"

#include "services/clipboard_data.h"
#include "services/data_formats.h"

#include "platform/framework/control_host.h"
#include "platform/print/printers.h"
#include "platform/system/paths.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

using namespace client;

namespace order_desk_test {

// The fixture puts the client's control into a host window of 620 x 420 and connects it to a
// sample server, which passes its events to mDesk. Members are built in the order of their
// declaration and destroyed in reverse: the stage comes first, and mDesk must precede mServer,
// whose construction already calls mDesk.Start().
class OrderDeskTest : public ::testing::Test
{
protected:
    OrderDeskTest()
        : mServer(mDesk.Start(),
                  [this](const sample::S_Event& event, sample::Commands& commands) { mDesk.Answer(event, commands); })
    {
        mApplication.InitInstance();
        mWindow.CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 620, 420, 0, 0);
        const std::string start = "-host=127.0.0.1 -port=" + std::to_string(mServer.GetPort());
        mHost.SetProperty(u"CMDLN", {start.begin(), start.end()});
        // Both handlers and the start text are set before Show, so that nothing the control says
        // while it starts is missed.
        mHost.OnEvent([this](DISPID event, std::span<VARIANT> arguments) {
            Variant text;
            // An argument can hold its value by reference; VariantCopyInd resolves that before the
            // text is read.
            VariantCopyInd(&text, &arguments[0]);
            mHeard = event == kOnEvent ? text.Text() : u"";
        });
        mHost.OnSizeRequest([this](SIZE size) { mWishes.push_back(size); });
        mHost.Show(kControlProgId, mWindow.m_hWnd, {0, 0, 620, 420});
        Screen().Run();
    }
    ~OrderDeskTest() override
    {
        // mHeard and mWishes are declared after mHost and so are destroyed before it. Closing here
        // happens while the handlers can still write to them.
        mHost.Close();
        mApplication.ExitInstance();
    }

    TestStage mStage;
    sample::OrderDesk mDesk;
    sample::Server mServer;
    CQuarnDeskFrontApp mApplication;
    CWnd mWindow;
    ControlHost mHost;
    std::u16string mHeard;
    std::vector<SIZE> mWishes;
};

TEST_F(OrderDeskTest, TellsItsHostForWhichSizeItsFormWasMade)
{
    // The form asks for a height of 440 although the host gives it 420, so the wish follows the
    // form and not the window around it.
    ASSERT_EQ(mWishes.size(), 1u);
    EXPECT_EQ(mWishes[0].cx, 620);
    EXPECT_EQ(mWishes[0].cy, 440);
}

TEST_F(OrderDeskTest, TakesAnOrder)
{
    Screen().Click(POINT{150, 35}).Type(u"Anna Müller");
    // Coffee costs 3.40 and tea 2.80, together 6.20. Two coffees make it 2 * 3.40 + 2.80 = 9.60,
    // and without the tea 6.80 remain.
    Screen().Click("Coffee").Click("Add").Click("Tea").Click("Add");
    EXPECT_TRUE(Screen().Find(u"Total  6.20"));

    // The number of pieces can be changed in its cell. With 0 pieces, the line disappears.
    Screen().Click(POINT{60, 249}).Type(u"2").Key(VK_RETURN);
    EXPECT_TRUE(Screen().Find(u"Total  9.60"));
    Screen().Click(POINT{60, 272}).Type(u"0").Key(VK_RETURN);
    EXPECT_TRUE(Screen().Find(u"Total  6.80"));

    Screen().Key('S', {VK_CONTROL});
    EXPECT_TRUE(Screen().Find(u"Send this order for Anna Müller?"));
    // N keeps the order as it was. The button then asks again, and Alt+Y sends the order and
    // leaves an empty form.
    Screen().Key('N');
    EXPECT_TRUE(Screen().Find(u"Total  6.80"));
    Screen().Click("Send").Key('Y', {VK_MENU});
    EXPECT_TRUE(Screen().Find(u"Order 1 is on its way"));
    EXPECT_TRUE(Screen().Find(u"Total  0.00"));
}

TEST_F(OrderDeskTest, KeepsNumbersWithTheirLines)
{
    // The 0 removes the line that the first Add made, so coffee moves up to y = 249 and receives
    // the 2: 2 * 3.40 + 3.90 = 10.70.
    Screen().Click("Add").Click("Coffee").Click("Add").Click("Cocoa").Click("Add");
    for (const char16_t* const pieces : {u"0", u"2"}) // each time, this changes the line that is the first one then
        Screen().Click(POINT{60, 249}).Type(pieces).Key(VK_RETURN).Wait(1000);
    EXPECT_TRUE(Screen().Find(u"Total  10.70")) << "two of coffee and one of cocoa";
}

TEST_F(OrderDeskTest, CountsTheTip)
{
    Screen().Click("Add").Click(POINT{490, 187}).Type(u"1.5").Key(VK_TAB);
    EXPECT_TRUE(Screen().Find(u"Total  4.30"));
    // Ctrl+A lets the new digits replace the old tip. 12345 is limited to 9999.00, which with the
    // drink for 2.80 gives 10001.80.
    Screen().Click(POINT{490, 187}).Key('A', {VK_CONTROL}).Type(u"12345").Key(VK_TAB);
    EXPECT_TRUE(Screen().Find(u"Total  10001.80"));
    EXPECT_TRUE(Screen().Find(u"9999.00 EUR")) << "what counts is shown";
}

TEST_F(OrderDeskTest, AsksBeforeItThrowsAnOrderAway)
{
    Screen().Click("Add");
    // The choice is laid down before the click, because the menu opens and waits for an answer
    // during the click.
    Answers().Menu("Close");
    Screen().Click(POINT{20, 10});
    EXPECT_TRUE(Screen().Find(u"This order has not been sent. Throw it away?"));
    Screen().Key('N');
    EXPECT_TRUE(Screen().Find(u"Total  2.80"));
}

TEST_F(OrderDeskTest, CanBeUsedThroughItsMenus)
{
    Screen().Click("Add");
    EXPECT_TRUE(Screen().Find(u"Total  2.80"));
    Answers().Menu("Clear");
    Screen().Click("Right-click here for more", VK_RBUTTON).Key('Y');
    EXPECT_TRUE(Screen().Find(u"Total  0.00"));

    Answers().Menu("About");
    Screen().Click(POINT{65, 10});
    EXPECT_TRUE(Screen().Find(u"About"));
    Screen().Key(VK_RETURN);

    // The menu also works by key, even if a field has the focus.
    Screen().Click("Add").Click(POINT{150, 35});
    // The keys are queued before the click that opens the menu, since they have to arrive while it
    // is open. Y then answers the question that the chosen entry asks.
    Screen()
        .Later([] { Screen().Key(VK_DOWN); })
        .Later([] { Screen().Key(VK_DOWN); })
        .Later([] { Screen().Key(VK_RETURN); })
        .Click(POINT{20, 10})
        .Key('Y');
    EXPECT_TRUE(Screen().Find(u"Total  0.00"));
}

// Alt activates the menu bar, but Alt+Down must open lists.
TEST_F(OrderDeskTest, IsPaidByCardWithTheKeyboard)
{
    // Alt stays down while Down is pressed and is let go last, which is the sequence that could
    // wake the menu bar by mistake.
    const auto openList = [] { Screen().HoldKey(VK_MENU).Key(VK_DOWN).LetKeyGo(VK_MENU); };
    Screen().Click(POINT{490, 187}).Key(VK_TAB, {VK_SHIFT});
    openList();
    Screen().Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_TRUE(Screen().Find(u"Card"));
    Screen().Key(VK_TAB, {VK_SHIFT});
    openList();
    // The open calendar holds the mouse capture, so the capture tells whether it is open; F4 must
    // give it back.
    EXPECT_NE(GetCapture(), HWND()) << "the calendar";
    Screen().Key(VK_F4);
    EXPECT_EQ(GetCapture(), HWND());
}

TEST_F(OrderDeskTest, ChangesTheLinesByKey)
{
    // Four tabs lead from the button to the table, and two steps to the right reach the cell with
    // the date, which is tomorrow for a new line.
    Screen().Click("Add").Key(VK_TAB).Key(VK_TAB).Key(VK_TAB).Key(VK_TAB);
    Screen().Key(VK_RIGHT).Key(VK_RIGHT).Key(VK_F2);
    C_Date tomorrow;
    tomorrow.AddDays(1);
    const C_StringU expected = tomorrow.Format(&C_LaenderCache_Eintrag::GetBuiltin(), "dd/MM/yyyy").GetU();
    EXPECT_EQ(WindowText(platform::GetFocus()), expected.GetView()) << "edited as it is shown";
    Screen().Key(VK_ESCAPE);

    // Two choices are laid down, one for Shift+F10 and one for the menu key. The first question
    // gets N, so that the second menu still has an order to clear.
    Answers().Menu("Clear").Menu("Clear");
    Screen().Key(VK_F10, {VK_SHIFT}).Key('N').Key(VK_APPS).Key('Y');
    EXPECT_TRUE(Screen().Find(u"Total  0.00")) << "both open the menu of the table";
}

TEST_F(OrderDeskTest, PrintsTheOrder)
{
    const PrintSystem noPrinters;
    // The client keeps using this object until the call with nullptr below, which has to come
    // before noPrinters goes out of scope.
    SetPrintSystem(&noPrinters);
    const std::string file = testing::TempDir() + "order-desk.pdf";
    Screen().Click("Add");
    Answers().Menu("Print...").Dialog(IDOK).File(UnmapPath(file));
    Screen().Click(POINT{20, 10});
    EXPECT_GT(std::filesystem::file_size(file), 1000u);
    std::filesystem::remove(file);
    SetPrintSystem(nullptr);
}

TEST_F(OrderDeskTest, FollowsTheSizeOfItsHost)
{
    const HWND send = Screen().Find(u"Send");
    RECT before, after;
    GetWindowRect(send, &before);
    mHost.Move({0, 0, 720, 480});
    Screen().Run();
    GetWindowRect(send, &after);
    // The host grows from 620 to 720 and from 420 to 480. The button has to move by the same 100
    // and 60, keeping its distance to the lower right corner.
    EXPECT_EQ(after.left - before.left, 100);
    EXPECT_EQ(after.top - before.top, 60);
}

TEST_F(OrderDeskTest, TheHostSpeaksToTheServerAndHearsOfEvents)
{
    Variant answer;
    EXPECT_EQ(mHost.Invoke(kCallMember, u"Total()", &answer), S_OK);
    EXPECT_EQ(answer.Text(), u"1");

    mApplication.FireOnEvent(u"ready");
    // No messages are run in between, so the event must reach the host's handler before
    // FireOnEvent returns.
    EXPECT_EQ(mHeard, u"ready");
    EXPECT_EQ(mHost.Invoke(kGetEventDataMember, std::span<const Variant>(), &answer), S_OK);
    EXPECT_EQ(answer.Text(), u"ready");
}

// The user closes the host's window at each of these moments.
TEST(Closing, EndsEachKindOfWait)
{
    // Each moment sets up its own stage, server and host. The host is closed while the server
    // holds back its answer, while a question stands, after the server hung up, or in the middle
    // of a drag. With ServerIsSilent, the second form gets the close instead.
    enum class Moment { ServerThinks, ServerIsSilent, BoxStands, ConnectionBreaks, ServerLetsDrag };
    const auto form = sample::Form(100, "Order")
                          .Add(sample::PushButton(205, "Save").At(10, 40, 80, 24))
                          .Add(sample::MaskEdit(206, "apples").At(10, 80, 80, 24).Reports({0x200}));
    const auto second = sample::Form(400, "Second").Size(300, 200);
    for (const Moment moment : {Moment::ServerThinks, Moment::ServerIsSilent, Moment::BoxStands,
                                Moment::ConnectionBreaks, Moment::ServerLetsDrag}) {
        SCOPED_TRACE(static_cast<int>(moment));
        TestStage stage;
        CQuarnDeskFrontApp application;
        application.InitInstance();
        CWnd window;
        window.CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 400, 300, 0, 0);
        // The plain handle is kept because the window is destroyed during the test, and IsWindow
        // is asked about it afterwards.
        const HWND handle = window.m_hWnd;
        // Posting returns at once, so the server's handler doesn't wait for the host to deal with
        // the close.
        const auto close = [handle] { PostMessage(handle, WM_SYSCOMMAND, SC_CLOSE, 0); };
        sample::Server server(
            sample::Commands().Show(form).Show(second), [&](const sample::S_Event& event, sample::Commands& commands) {
                if (event.code == COM_DAD_BeginDrag) {
                    C_Buffer offer;
                    C_QuarnKelvaneClipboardData data;
                    data.offeredData = kOffersTextU;
                    offer.WriteInt8(1);
                    data.WriteNested(offer);
                    offer.WriteInt32(-1);
                    commands.Ask(COM_OOB_DAD_S2F_BeginDrag, 7, offer);
                }
                if (event.code != COM_PB_Clicked)
                    return;
                if (moment == Moment::BoxStands)
                    commands.Message(7, "Order", "Shall it go?", sample::MessageKind::Question);
                if (moment == Moment::ServerThinks) {
                    stage.Clock().Advance(1000);
                    close();
                } else if (moment == Moment::ServerIsSilent) {
                    PostMessage(Screen().Find(u"Second"), WM_SYSCOMMAND, SC_CLOSE, 0);
                    // After 6 seconds without an answer the client asks whether to go on, which
                    // the 1 second of the other case doesn't lead to.
                    stage.Clock().Advance(6000);
                } else {
                    return;
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(300)); // gives the client time to notice it
            });
        ControlHost host;
        const std::string start = server.GetStartText();
        host.SetProperty(u"CMDLN", {start.begin(), start.end()});
        host.Show(kControlProgId, handle, {0, 0, 400, 300});
        Screen().Run();
        if (moment == Moment::ConnectionBreaks) {
            // The fault is set after the form has arrived, so it hits the click on Save. The timer
            // fires only if the client still handles messages while it waits.
            server.Next(sample::Fault::HangUp);
            SetTimer(handle, 1, 2000, [](HWND host, UINT, UINT_PTR, DWORD) { DestroyWindow(host); });
        }
        if (moment == Moment::ServerIsSilent)
            Answers().Box(IDYES);
        if (moment == Moment::ServerLetsDrag) {
            const HWND field = Screen().Find(u"apples");
            // The field is 80 wide: x = 4 lies inside it and x = 200 well outside. The window is
            // destroyed between the press and the move that ends there.
            POINT start{4, 8}, beside{200, 8};
            ClientToScreen(field, &start);
            ClientToScreen(field, &beside);
            platform::SetFocus(field);
            Screen().Wait(1000).Move(start).Press().Later([handle] { DestroyWindow(handle); }).Move(beside).Wait(3000);
        } else {
            Screen().Click("Save");
        }
        if (moment == Moment::BoxStands) {
            EXPECT_TRUE(Screen().Find(u"Shall it go?"));
            close();
        }
        // The close has just been posted, or the timer of 2000 ms is still running; 3000 ms are
        // enough for both.
        if (moment == Moment::BoxStands || moment == Moment::ConnectionBreaks)
            Screen().Wait(3000);
        // When the client asks whether to go on without a server, closing ends only the client and not the host.
        EXPECT_EQ(IsWindow(handle), moment == Moment::ServerIsSilent);
        EXPECT_FALSE(Screen().Find(u"Save"));
        EXPECT_FALSE(Screen().Find(u"Shall it go?"));
        // Close and ExitInstance have to cope with a host window that is already gone, as it is in
        // four of the five moments.
        host.Close();
        application.ExitInstance();
    }
}

} // namespace order_desk_test
