// Forms that dock to the window of another form.

#include "tests/client_run.h"

#include "forms/windows/docking_form.h"
#include "forms/windows/form_tooltip.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <utility>
#include <vector>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;

namespace docking_test {

// Numbers of the three forms and, between them, those of the elements inside the letter and the
// tool.
enum { kDesk = 100, kLetter = 400, kText = 405, kPhrases = 500, kSearch = 505, kAdd = 506 };

// Skips events until one with this code comes, or returns one with the code -1 if the server hears
// nothing more. Skipped events are gone, so a test has to ask in the order in which the events
// arrive.
S_Event Next(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != -1 && event.code != code);
    return event;
}

CRect RectOf(HWND window)
{
    CRect rect;
    GetWindowRect(window, &rect);
    return rect;
}

// Start() shows a desk, a letter and a tool that docks to the letter, with a server that grants
// each request to close a form. A test that starts several times must first reset mRun and then
// mServer, because the client refers to its server.
class Docking : public testing::Test
{
protected:
    // Uses mLook, so a test that wants another look has to set it before Start().
    Form Letter() const
    {
        return Form(kLetter, "Letter").Size(500, 300).With(mLook).Add(sample::MaskEdit(kText, "").At(5, 5, 90, 24));
    }
    Form Phrases() const
    {
        return Form(kPhrases, "Phrases")
            .Size(160, 120)
            .Add(sample::MaskEdit(kSearch, "").At(5, 5, 90, 24).Reports(sample::MaskEdit::kLeaving))
            .Add(sample::PushButton(kAdd, "Add").At(5, 40, 80, 24).Tip("Into the letter"));
    }
    // The number after that of the form belongs to the panel with its content. Its size is the one
    // given to Size(), without caption, frame and menu.
    CRect RectOfForm(int32_t id) { return RectOf(mRun->WindowOf(id + 1)); }
    // Requires that the form exists and is a docking one. Otherwise the cast throws, or there is
    // nothing to dereference.
    C_Fe_DockingForm& Tool() { return dynamic_cast<C_Fe_DockingForm&>(*mRun->Controller().FindForm(kPhrases)); }
    // A point to drag the tool by, 30 pixels to the right and 14 down from the corner of its
    // frame. It is computed anew on each call, since the tool moves during the tests.
    POINT Caption()
    {
        const CRect rect = RectOf(Tool().GetFrameOrSelf().m_hWnd);
        return {rect.left + 30, rect.top + 14};
    }
    void Start(const Form& tool)
    {
        // The letter is shown before the tool, because the tool needs its window to dock to.
        mServer = std::make_unique<Server>(Commands().Show(Form(kDesk, "Desk")).Show(Letter()).Show(tool),
                                           [](const S_Event& event, Commands& commands) {
                                               if (event.IsCloseRequest())
                                                   commands.CloseForm(event.form);
                                           });
        mRun = std::make_unique<ClientRun>(*mServer);
    }

    TestStage mStage;
    sample::Look<Form> mLook;
    // Declared before mRun and therefore destroyed after it, so that the client never outlives its
    // server.
    std::unique_ptr<Server> mServer;
    std::unique_ptr<ClientRun> mRun;
};

// The field reports its text on leaving, but the close message doesn't move the focus by itself.
// The text has to be sent first nevertheless, or it would be lost with the form.
TEST_F(Docking, WhatIsTypedInAToolArrivesBeforeTheWishToCloseTheForm)
{
    Start(Phrases().Docks(kLetter, Form::Edge::Right));
    SetFocus(mRun->WindowOf(kSearch));
    Screen().Type(u"tea");
    SendMessage(Screen().Find(u"Letter"), WM_CLOSE, 0, 0);
    Screen().Run();
    S_Event event;
    // Stops at whichever of the two events comes first. If that is the wish to close, the
    // comparison below fails, and this is how the order is checked.
    do
        event = mServer->NextEvent(300);
    while (event.code != -1 && event.code != COM_UpdateElement && !event.IsCloseRequest());
    EXPECT_EQ(event, (S_Event{kPhrases, kSearch, COM_UpdateElement, {}, {"tea"}}));
}

// Follows one tool through its states: docked on the right, floating, docked on the left, closed.
TEST_F(Docking, AToolIsTornOffDockedElsewhereAndClosed)
{
    Start(Phrases().Docks(kLetter, Form::Edge::Right));
    const CRect letter = RectOf(Screen().Find(u"Letter"));
    EXPECT_EQ(Tool().GetDockedSide(), CBRS_ALIGN_RIGHT);
    // The docked tool keeps its width, and its height follows the letter. The letter's own content
    // must not shrink for it.
    EXPECT_EQ(RectOfForm(kPhrases).Width(), 160);
    EXPECT_EQ(RectOfForm(kLetter).Height(), 300);
    EXPECT_GT(RectOfForm(kPhrases).left, RectOfForm(kLetter).right);

    // The middle of the letter is far from its edges, so the tool floats there and gets its full
    // size of 160 by 120 back.
    Screen().Drag(Caption(), POINT{letter.left + 250, letter.top + 200});
    EXPECT_EQ(Tool().GetDockedSide(), 0U);
    EXPECT_EQ(RectOfForm(kPhrases).Size(), CSize(160, 120));
    const S_Event moved = Next(*mServer, COM_Msk_UpdatePosSize);
    EXPECT_EQ(moved.form, kPhrases);

    // Twelve pixels from the left edge are near enough to dock there.
    Screen().Drag(Caption(), POINT{letter.left + 12, letter.top + 150});
    EXPECT_EQ(Tool().GetDockedSide(), CBRS_ALIGN_LEFT);
    EXPECT_LT(RectOfForm(kPhrases).right, RectOfForm(kLetter).left);

    const CRect tool = RectOf(Tool().m_hWnd);
    // The button to close is in the upper right corner of the docked tool. The server hears the
    // request and closes the form, which is why it can't be found afterwards.
    Screen().Click(POINT{tool.right - 10, tool.top + 10});
    EXPECT_EQ(Next(*mServer, COM_RequestCloseDialog).form, kPhrases);
    EXPECT_FALSE(mRun->Controller().FindForm(kPhrases));
}

TEST_F(Docking, TheServerHearsToWhichEdgeAToolWasDragged)
{
    Start(Phrases().Docks(kLetter, Form::Edge::Right));
    const CRect letter = RectOf(Screen().Find(u"Letter"));
    C_Buffer earlier, written;
    // Takes the reports that have collected since the start, so that the second call begins with
    // the one of the drag.
    mRun->Controller().WriteGeometryReports(earlier);
    Screen().Drag(Caption(), POINT{letter.left + 12, letter.top + 150});
    ASSERT_EQ(Tool().GetDockedSide(), CBRS_ALIGN_LEFT);
    mRun->Controller().WriteGeometryReports(written);
    C_Buffer told = written; // a copy that is read from its beginning
    EXPECT_EQ(told.ReadInt32Or(0), kPhrases);
    // The report concerns the form itself and no element in it.
    EXPECT_EQ(told.ReadInt32Or(0), 0);
    EXPECT_EQ(told.ReadInt16Or(0), COM_Msk_UpdatePosSize);
}

TEST_F(Docking, AMessageBoxLeavesTheKeyboardInTheToolThatFloats)
{
    Start(Phrases().Docks(kLetter));
    // The click into the letter first makes the tool a window that was entered by the user, not
    // just the one that was opened last.
    Screen().Click(mRun->WindowOf(kText)).Click(mRun->WindowOf(kSearch)).Type(u"Ki");
    mServer->Send(Commands().Message(1, "Phrases", "None begins so. Go on?", sample::MessageKind::YesNo));
    mRun->Controller().SendHeartbeat(true);
    // No click leads back into the field. The text becomes Kind only if closing the box returns
    // the focus to it.
    Screen().Run().Click("Yes").Type(u"nd");
    EXPECT_EQ(WindowText(mRun->WindowOf(kSearch)), u"Kind");
}

// In such a form, a drag near its upper edge could be mistaken for one that moves the window. Here
// the drag belongs to a field of the docked tool and should just mark text.
TEST_F(Docking, AFormWithoutTheSystemsFrameIsNotMovedByItsTools)
{
    // Has to come before Start(), which builds the letter with this look.
    mLook = Form::kFrameless;
    Start(Phrases().Docks(kLetter, Form::Edge::Left));
    const HWND letter = Screen().Find(u"Letter");
    const CRect place = RectOf(letter);
    const CRect field = RectOf(mRun->WindowOf(kSearch));
    // Makes sure that the field really lies where a caption would be. Otherwise the drag below
    // would prove nothing.
    ASSERT_LT(field.top, place.top + 30);
    Screen().Type(u"tea").Drag(CPoint(field.left + 40, field.top + 3), CPoint(field.left + 5, field.top + 3));
    EXPECT_EQ(RectOf(letter), place);
}

// Follows the keyboard from the letter into the tool and back, and checks that the server hears of
// both.
TEST_F(Docking, WhatIsTypedInAToolAndItsKeysReachTheServer)
{
    Start(Phrases().Docks(kLetter, Form::Edge::Left).Reports(Form::kActivation | Form::kDeactivation));
    // Begins in the letter, so that the next click is a real change into the tool.
    Screen().Click(mRun->WindowOf(kText));
    Screen().Click(mRun->WindowOf(kSearch)).Type(u"Kind").Key(VK_TAB);
    EXPECT_EQ(Next(*mServer, COM_Form_Activated).form, kPhrases);
    EXPECT_EQ(GetFocus(), mRun->WindowOf(kAdd));
    // The tool has the focus, but the letter it belongs to still counts as the current form.
    EXPECT_EQ(mRun->Controller().GetCurrentForm()->GetId(), kLetter);
    Screen().Key(VK_SPACE);
    EXPECT_TRUE(Next(*mServer, COM_PB_Clicked).IsClick(kAdd));
    Screen().Key(VK_F6);
    EXPECT_EQ(GetFocus(), mRun->WindowOf(kText));
    EXPECT_EQ(Next(*mServer, COM_Form_Deactivated).form, kPhrases);
    Screen().Key(VK_F6);
    // F6 returns to the element that had the focus last, not to the first one of the tool.
    EXPECT_EQ(GetFocus(), mRun->WindowOf(kAdd));
}

// Without an edge, the tool floats from the beginning and has nowhere to dock to, not even by a
// double click on its caption.
TEST_F(Docking, AToolFloatsWhereItWasAndGoesWithItsForm)
{
    Start(Phrases().Docks(kLetter));
    EXPECT_EQ(Tool().GetDockedSide(), 0U);
    const HWND frame = Tool().GetFrameOrSelf().m_hWnd;
    const CRect before = RectOf(frame);
    // The drag begins 30 and 14 pixels from the corner and ends at 230 and 164, so the frame moves
    // by 200 and 150.
    Screen().Drag(Caption(), POINT{before.left + 230, before.top + 164}).DoubleClick(Caption());
    EXPECT_EQ(RectOf(frame).TopLeft(), CPoint(before.left + 200, before.top + 150));
    EXPECT_EQ(Tool().GetDockedSide(), 0U);
    // The tool belongs to the letter. Its frame and its form have to go with it, although nobody
    // closes the tool itself.
    mRun->Controller().FindForm(kLetter)->DestroyFormWindow();
    Screen().Run();
    EXPECT_FALSE(IsWindow(frame));
    EXPECT_FALSE(mRun->Controller().FindForm(kPhrases));
}

TEST_F(Docking, TheUserGivesAToolMoreRoomAndEscapeGivesThatUp)
{
    Start(Phrases().Docks(kLetter, Form::Edge::Right));
    const auto width = [this] { return RectOf(Tool().m_hWnd).Width(); };
    const CRect tool = RectOf(Tool().m_hWnd);
    // The border to drag lies just outside of the tool, on the side of the letter.
    const POINT border{tool.left - 2, tool.CenterPoint().y};
    // The round that gives up comes first. It restores the old width, so the border is still at
    // the same point for the second round.
    for (const bool givesUp : {true, false}) {
        // The pause keeps the two presses from becoming a double click.
        Screen().Wait(1000).Move(border).Press().Move(POINT{border.x - 40, border.y});
        EXPECT_EQ(width(), tool.Width() + 40);
        if (givesUp)
            Screen().Key(VK_ESCAPE);
        Screen().Release();
        EXPECT_EQ(width(), tool.Width() + (givesUp ? 0 : 40));
    }
}

TEST_F(Docking, AToolThatIsMovedKeepsItsSize)
{
    Start(Phrases().Docks(kLetter));
    const CRect before = RectOfForm(kPhrases);
    // A width and a height of 0 mean that the size stays as it is.
    mRun->Take(sample::Update(kPhrases).PlaceForm(50, 60, 0, 0));
    EXPECT_EQ(RectOfForm(kPhrases).Size(), before.Size());
    EXPECT_NE(RectOfForm(kPhrases).TopLeft(), before.TopLeft());
}

TEST_F(Docking, AToolCanFitItsContent)
{
    constexpr uint32_t kAnchoringGroup = 0x10;
    Start(Phrases().Docks(kLetter));
    // Written as raw numbers. The panel then shrinks to its elements: the field reaches to 5 + 90
    // = 95 on the right and the button to 40 + 24 = 64 at the bottom.
    mRun->Take(sample::Update(kPhrases).Set(kPhrases + 1, {kAnchoringGroup, [](C_Buffer& buffer) {
                                                               sample::WriteInt32s(buffer, {-1, 0x0404, 0, 0, 0, 0});
                                                               sample::WriteInt32s(buffer, {-1, -1});
                                                           }}));
    EXPECT_EQ(RectOfForm(kPhrases).Size(), CSize(95, 64));
}

// When the server has placed a new tool, the client must not move it, except when it is outside of the screen.
TEST_F(Docking, ANewToolKeepsThePlaceThatTheServerGave)
{
    constexpr int32_t kCentred = 65537, kToCursor = 65538;
    Form tool = Phrases().Docks(kLetter);
    // The two records differ first at the byte for Modal(), and that is how the place in the
    // record is found without knowing its whole layout.
    const C_Buffer record = tool.Write(), ofModal = Form(tool).Modal().Write();
    std::vector<uint8_t> bytes(record.GetBytes().begin(), record.GetBytes().end());
    const auto modal = std::ranges::mismatch(bytes, ofModal.GetBytes()).in1; // the window operation follows this byte
    CPoint places[3];
    // The round with -1 gives the place to compare with. The other two operations must not lead to
    // a different one.
    for (int i = 0; const int32_t operation : {-1, kCentred, kToCursor}) {
        // Copied byte by byte, since the number need not be aligned there. The 2 skips the byte
        // that was found and the one after it.
        std::memcpy(&*modal + 2, &operation, sizeof operation);
        C_Buffer fields;
        fields.WriteBlob(C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size())));
        mServer = std::make_unique<Server>(
            Commands().Show(Form(kDesk, "Desk")).Show(Letter()).Raw(COM_CreateDockableFrame, fields));
        // The mouse is put here before the client starts. A tool that followed the cursor would be
        // noticed by its place.
        Screen().Move(POINT{5, 5});
        mRun = std::make_unique<ClientRun>(*mServer);
        places[i++] = RectOfForm(kPhrases).TopLeft();
        C_Buffer update;
        // The same operation in a later update does move the tool. It is ignored just while the
        // tool is new.
        sample::WriteInt32s(update, {kPhrases, 0x200, kToCursor, 0, 0, 0, 0});
        fields.Reset();
        fields.WriteBlob(update);
        mServer->Send(Commands().Raw(COM_UpdateDialog, fields));
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_EQ(RectOf(Tool().GetFrameOrSelf().m_hWnd).TopLeft(), CPoint(5, 5)) << "later it goes there";
        // The client goes before the server that it is connected to.
        mRun.reset();
        mServer.reset();
    }
    EXPECT_EQ(places[1], places[0]);
    EXPECT_EQ(places[2], places[0]);
}

// Sizes that are negative, zero or far too large must not press the letter to nothing. The tools
// of earlier rounds stay, so the room gets scarcer with each round, up to 16 tools besides the
// first.
TEST_F(Docking, LargeToolsLeaveRoomForTheForm)
{
    Start(Phrases().Docks(kLetter, Form::Edge::Right));
    int32_t id = 600;
    for (const int32_t size : {-5, 0, 2000, INT32_MAX}) {
        Commands commands;
        for (const Form::Edge edge : {Form::Edge::Left, Form::Edge::Top, Form::Edge::Right, Form::Edge::Bottom})
            commands.Show(Form(id += 10, "Tool").Size(size, size).Docks(kLetter, edge));
        mServer->Send(std::move(commands));
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_GE(RectOfForm(kLetter).Width(), 20) << size;
        EXPECT_GE(RectOfForm(kLetter).Height(), 20) << size;
    }
    // The last tool, with number 760, exists although there was hardly any room left for it.
    EXPECT_TRUE(mRun->Controller().FindForm(id));
}

TEST_F(Docking, AToolThatWasLostIsFetchedIntoSight)
{
    constexpr UINT kIntoSight = 29987;
    Start(Phrases().Docks(kLetter));
    const HWND frame = Tool().GetFrameOrSelf().m_hWnd;
    const CSize size = RectOf(frame).Size();
    const CRect screen(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
    // Moves the frame beyond the right and the upper edge of the screen, where the user can't
    // reach it any more.
    SetWindowPos(frame, 0, screen.right + 50, -300, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    SendMessage(Screen().Find(u"Letter"), WM_SYSCOMMAND, kIntoSight, 0);
    // The frame is moved no further than necessary: its right side touches the edge of the screen,
    // its top is at 0, and its size stays.
    EXPECT_EQ(RectOf(frame), CRect(CPoint(screen.right - size.cx, 0), size));
}

TEST_F(Docking, OnlyFramesHaveEdgesToDockTo)
{
    // A form inside of the control, the tool itself, and a form that does not exist.
    for (const int32_t owner : std::initializer_list<int32_t>{kDesk, kPhrases, 999}) {
        Start(Phrases().Docks(owner, Form::Edge::Right));
        const C_Client__Form* form = mRun->Controller().FindForm(kPhrases);
        ASSERT_TRUE(form) << owner;
        // Without a suitable owner the form is not lost. It becomes an ordinary dialog with a
        // window of its own.
        EXPECT_EQ(form->GetTypeCode(), COM_CreateDialog) << owner;
        EXPECT_FALSE(form->GetFormWindow()->CWnd::GetStyle() & WS_CHILD) << owner;
        // A form can't dock to itself when it replaces the form with its number either.
        mServer->Send(Commands().Show(Form(kLetter, "Again").Docks(kLetter, Form::Edge::Right)));
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
        EXPECT_TRUE(Screen().Find(u"Again"));
        mRun.reset();
        mServer.reset();
    }
}

TEST_F(Docking, AToolHasAMenuAndAToolbarOfItsOwn)
{
    constexpr int32_t kInsert = 7;
    // The tool is tried docked and floating, since it has to make room for menu and toolbar in
    // both.
    for (const Form::Edge edge : {Form::Edge::Right, Form::Edge::None}) {
        Start(Phrases()
                  .Docks(kLetter, edge)
                  .Menu({{"&Phrase", {{kInsert, "&Insert"}}}})
                  .MenuIsDynamic()
                  .Toolbar({kInsert}));
        EXPECT_EQ(RectOfForm(kPhrases).Width(), 160);
        const RECT entry = Tool().GetMenuBar()->GetEntryScreenRect(0);
        EXPECT_LE(entry.bottom, RectOfForm(kPhrases).top) << "above the content, which keeps its size";
        // The height is checked just for the floating tool, because that of a docked one follows
        // the letter.
        if (edge == Form::Edge::None) {
            EXPECT_EQ(RectOfForm(kPhrases).Height(), 120);
        }
        // The letter key is scheduled first, so that it arrives while the menu of the click is
        // open and chooses Insert.
        Screen().Later([] { Screen().Key('I'); }).Click(POINT{entry.left + 5, entry.top + 5});
        const S_Event chosen = Next(*mServer, COM_MenuItemSelected);
        EXPECT_EQ(chosen, (S_Event{kPhrases, 0, COM_MenuItemSelected, {kInsert}, {}}));
        Screen().Click(POINT{entry.left + 10, entry.bottom + 12}); // the first button below the menu
        // Menu and button report the same choice, with the tool as its form and no element.
        EXPECT_EQ(Next(*mServer, COM_MenuItemSelected), chosen);
        mRun.reset();
        mServer.reset();
    }
}

TEST_F(Docking, AToolStaysWhereItIsWhenTheConnectionBreaks)
{
    Start(Phrases().Docks(kLetter, Form::Edge::Right));
    const CRect letter = RectOf(Screen().Find(u"Letter"));
    // Docks the tool on another side than the server asked for. If the client built it anew after
    // the break, it would be on the right again.
    Screen().Drag(Caption(), POINT{letter.left + 12, letter.top + 150});
    const CRect place = RectOfForm(kPhrases);
    // The connection breaks with the next package, which is the one that the click causes.
    mServer->Next(sample::Fault::HangUp);
    Screen().Click(mRun->WindowOf(kAdd));
    const auto packages = mServer->GetPackages();
    // A package with this prefix shows that the client has really connected again. Without this
    // check, the test could pass with an unbroken connection.
    EXPECT_TRUE(std::ranges::any_of(packages, [](const auto& package) { return package.prefix.starts_with("RCNT"); }));
    EXPECT_EQ(RectOfForm(kPhrases), place);
    EXPECT_EQ(Tool().GetDockedSide(), CBRS_ALIGN_LEFT);
    // The click during the break isn't lost but reaches the server afterwards.
    EXPECT_TRUE(Next(*mServer, COM_PB_Clicked).IsClick(kAdd));
}

TEST_F(Docking, AToolShowsOneTooltip)
{
    for (const Form::Edge edge : {Form::Edge::Right, Form::Edge::None}) {
        Start(Phrases().Docks(kLetter, edge));
        // The focus is in the letter while the mouse rests on a button of the tool, so both forms
        // could feel responsible for the tip.
        Screen().Click(mRun->WindowOf(kText)).Move(mRun->WindowOf(kAdd)).Wait(1000);
        EXPECT_TRUE(Tool().GetToolTip()->GetWindow().IsShown()) << "the user works in the letter";
        EXPECT_FALSE(mRun->Controller().FindForm(kLetter)->GetToolTip()->GetWindow().IsShown());
        mRun.reset();
        mServer.reset();
    }
}

TEST_F(Docking, ToolsOfAFormThatWantsAnAnswerCanBeUsed)
{
    for (const Form::Edge edge : {Form::Edge::Right, Form::Edge::None}) {
        // Start() is not used here because the letter must be modal from the beginning.
        mServer = std::make_unique<Server>(
            Commands().Show(Form(kDesk, "Desk")).Show(Letter().Modal()).Show(Phrases().Docks(kLetter, edge)));
        mRun = std::make_unique<ClientRun>(*mServer);
        const HWND field = mRun->WindowOf(kSearch);
        // A modal letter shuts out other forms, but its own tools have to accept clicks and
        // typing.
        Screen().Click(mRun->WindowOf(kText)).Click(field).Type(u"Kind");
        EXPECT_EQ(GetFocus(), field);
        EXPECT_EQ(WindowText(field), u"Kind");
        mRun.reset();
        mServer.reset();
    }
}

// Two tools are docked to one letter. The test checks the order of the events when the user
// changes between them, and the round that F6 makes.
TEST_F(Docking, TheUserGoesFromToolToTool)
{
    enum : int32_t { kTowns = 600, kTown = 605 };
    const auto reports = Form::kActivation | Form::kDeactivation;
    Start(Phrases().Docks(kLetter, Form::Edge::Right).Reports(reports));
    mServer->Send(Commands().Show(Form(kTowns, "Towns")
                                      .Size(160, 120)
                                      .Add(sample::MaskEdit(kTown, "").At(5, 5, 90, 24))
                                      .Docks(kLetter, Form::Edge::Left)
                                      .Reports(reports)));
    mRun->Controller().SendHeartbeat(true);
    Screen().Run().Click(mRun->WindowOf(kSearch));
    // Skips what belongs to the opening and the first click, so that change() hears just the next
    // step.
    while (mServer->NextEvent(300).code != -1) {
    }
    // Collects both kinds of event in the order of their arrival and leaves out the others.
    const auto change = [this] {
        std::vector<std::pair<int32_t, int32_t>> heard;
        for (S_Event event; (event = mServer->NextEvent(300)).code != -1;)
            if (event.code == COM_Form_Activated || event.code == COM_Form_Deactivated)
                heard.emplace_back(event.code, event.form);
        return heard;
    };
    Screen().Click(mRun->WindowOf(kTown));
    // The old tool is left before the new one is entered.
    EXPECT_EQ(change(), (std::vector<std::pair<int32_t, int32_t>>{{COM_Form_Deactivated, kPhrases},
                                                                  {COM_Form_Activated, kTowns}}));
    Screen().Click(mRun->WindowOf(kText));
    // F6 goes from the letter to the tool that was docked first, then to the second one and back
    // to the letter. The loop below expects the opposite direction with Shift.
    for (const int32_t field : {int32_t{kSearch}, int32_t{kTown}, int32_t{kText}}) {
        Screen().Key(VK_F6);
        EXPECT_EQ(GetFocus(), mRun->WindowOf(field)) << field;
    }
    for (const int32_t field : {int32_t{kTown}, int32_t{kSearch}, int32_t{kText}}) {
        Screen().Key(VK_F6, {VK_SHIFT});
        EXPECT_EQ(GetFocus(), mRun->WindowOf(field)) << field;
    }
}

// Unlike a modal letter, a question that has nothing to do with the letter must shut out the
// letter's tools as well.
TEST_F(Docking, ToolsAreDisabledDuringAQuestion)
{
    for (const Form::Edge edge : {Form::Edge::Right, Form::Edge::None}) {
        Start(Phrases().Docks(kLetter, edge));
        mServer->Send(Commands().Show(Form(700, "Question").Size(80, 40).Modal()));
        mRun->Controller().SendHeartbeat(true);
        Screen().Run();
        const HWND field = mRun->WindowOf(kSearch);
        // Tries click, typing and dragging at once. None of them may have an effect.
        Screen().Click(field).Type(u"Kind").Drag(Caption(), POINT{300, 250});
        EXPECT_EQ(WindowText(field), u"");
        EXPECT_EQ(GetActiveWindow(), Screen().Find(u"Question"));
        // A docked tool is still docked and a floating one still floats, so the drag has changed
        // nothing.
        EXPECT_EQ(Tool().GetDockedSide() != 0, edge != Form::Edge::None);
        mRun.reset();
        mServer.reset();
    }
}

} // namespace docking_test
