/*
 * Plays a random game between a user and a server around a real client and looks for the first
 * fault. The board supplies the form and the server's words, the wire carries them, and each seed
 * in the list becomes one step. After a step, the keyboard, the values and the picture are
 * checked. Message loops inside the client take their steps from the same list through
 * GoOnInLoops, so mNext and mFault are shared by both ways. At the end, open questions are
 * settled, the user saves, and the form may be compared with a new one.
 */
#include "tests/control/game/game.h"

#include "tests/control/game/hand.h"
#include "tests/control/game/likeness.h"
#include "tests/control/game/view.h"
#include "tests/resized_forms.h"

#include "forms/window_owners.h"

#include "platform/display/display.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"
#include "platform/system/code_pages.h"
#include "platform/system/paths.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/window/tree.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <thread>
#include <unistd.h>

namespace game {

using sample::Commands;

namespace {

// Writes both pictures around the first difference, enlarged and one above the other, into the folder that PICTURES
// names.
void SaveDifference(const platform::Surface& was, const platform::Surface& should, POINT place)
{
    // The result is 800 pixels wide and 656 high: two parts of 80 rows and a gap of 4, each
    // enlarged four times.
    constexpr int kZoom = 4, kWidth = 200, kHeight = 80, kGap = 4;
    const char* const folder = std::getenv("PICTURES");
    if (!folder)
        return;
    // Keeps the section inside the picture: a difference at x = 50 would start it at -50, so it
    // starts at 0. The pictures must be at least as large as the section.
    const int left = std::clamp(place.x - kWidth / 2, 0, was.Width() - kWidth);
    const int top = std::clamp(place.y - kHeight / 2, 0, was.Height() - kHeight);
    platform::Surface both(kWidth * kZoom, (2 * kHeight + kGap) * kZoom);
    for (int y = 0; y < 2 * kHeight * kZoom; ++y) {
        const int row = y / kZoom;
        const platform::Surface& from = row < kHeight ? was : should;
        uint32_t* const target = both.Pixels(row < kHeight ? y : y + kGap * kZoom);
        for (int x = 0; x < kWidth * kZoom; ++x)
            target[x] = from.Pixels(top + row % kHeight)[left + x / kZoom];
    }
    platform::SavePng(both, both.Rect(), folder + std::string("/difference.png"));
}

// Also checks windows of other threads.
bool HasPaintDue(HWND window)
{
    // Without a rectangle, and with FALSE for erasing, this only asks whether something is due and
    // leaves the window as it is.
    if (platform::IsWindowVisible(window) && platform::GetUpdateRect(window, nullptr, FALSE))
        return true;
    for (HWND part = platform::GetWindow(window, platform::GW_CHILD); part;
         part = platform::GetWindow(part, platform::GW_HWNDNEXT))
        if (HasPaintDue(part))
            return true;
    return false;
}

bool IsSamePicture(const platform::Surface& one, const platform::Surface& other)
{
    // The size is taken from the first picture, so both must be equally large.
    for (int y = 0; y < one.Height(); ++y)
        if (!std::equal(one.Pixels(y), one.Pixels(y) + one.Width(), other.Pixels(y)))
            return false;
    return true;
}

} // namespace

// File dialogs open in this folder, which contains the file "a" for the user to choose. Other dialogs of the desktop
// are cancelled.
Game::FileFolder::FileFolder()
    : mPath(std::filesystem::temp_directory_path() / ("game-" + std::to_string(getpid())))
{
    // The process number in the name keeps games that run at the same time in different processes
    // out of each other's folders.
    std::filesystem::create_directory(mPath);
    std::ofstream(mPath / "a") << "12";
    const auto begin = [folder = platform::UnmapPath(mPath.string())](platform::FileQuestion& question) {
        question.folder = folder;
        return platform::Choice::Ask;
    };
    const auto nothing = [](auto&) { return platform::Choice::Cancel; };
    platform::SetChoiceHooks({begin, nothing, nothing, nothing});
    platform::Answers().LetBoxesAppear();
}

Game::FileFolder::~FileFolder()
{
    // With an error code, remove_all reports a failure there instead of throwing, which a
    // destructor must not do.
    std::error_code ignored;
    std::filesystem::remove_all(mPath, ignored);
}

Game::Game(const S_Cast& cast, uint32_t seed, Teller tell)
    : mCast(cast)
    , mTiny(seed + 5) // so that one of the usual games has tiny sizes
    , mTell(tell)
    , mCompany(cast.invite ? cast.invite() : nullptr)
    , mBoard(cast, seed, tell)
{
    // The order matters. The company adds its part before the start is handed to the server, and
    // the client must run before its transport can be replaced. The wire learns the news of the
    // start, which went out without it.
    SetMonitors({{kScreen, kScreen}});
    Commands start = mBoard.GetStart();
    if (mCompany)
        mCompany->Bring(start);
    const sample::Server greeter(start);
    mRun.emplace(greeter, kScreen.right, kScreen.bottom);
    auto wire = std::make_unique<Wire>(*this);
    wire->Know(start.GetNews());
    // The controller takes over the wire. This pointer is only borrowed, to plan faults later.
    mWire = wire.get();
    mRun->Controller().TakeTransport(std::move(wire));
    Check();
}

Game::~Game()
{
    // GoOnInLoops leaves a step in the queue that refers to this game, so it must be gone before
    // the game is.
    Screen().DropSteps();
}

// --- The server -----------------------------------------------------------------------------------------------------

// The user goes on working while the client waits for an answer.
void Game::KeepWaiting()
{
    if (mDelays.empty())
        return;
    Dice dice(mDelays.front());
    // The delay is used up before the user acts, so a further wait caused by his action does not
    // use it a second time.
    mDelays.erase(mDelays.begin());
    constexpr DWORD kLongest = 500;
    DWORD elapsed = 0;
    for (int i = 1 + dice.UpTo(4); i > 0; --i) {
        const auto step = static_cast<DWORD>(dice.UpTo(kLongest));
        mStage.Clock().Advance(step);
        elapsed += step;
        Act(dice, "    after " + std::to_string(elapsed) + " ms without an answer, the user ");
        // The client is told the whole time since the wait began, not the last step: after 200 and
        // 300 ms it hears 200 and then 500.
        mRun->Controller().ContinueWaiting(FD_READ, elapsed);
    }
}

Commands Game::Say()
{
    Commands commands = mBoard.Answer();
    // An answer to the user comes first. The prepared seed stays in the queue for a later call,
    // and each call uses up one at most.
    if (commands.IsEmpty() && !mToSay.empty()) {
        const uint32_t seed = mToSay.front();
        mToSay.erase(mToSay.begin());
        commands = mBoard.Say(seed);
    }
    return commands;
}

void Game::OnAnswerArrives()
{
    mBoard.OnAnswerArrives();
    NoteEventsUnderWay();
}

void Game::NoteEventsUnderWay()
{
    const auto& controller = mRun->Controller();
    // Both must hold: events may still wait in the buffers, or be sent without an answer yet.
    if (controller.AreBuffersEmpty() && !controller.HasUnansweredPackage())
        mBoard.OnNothingUnderWay();
}

// --- Steps ----------------------------------------------------------------------------------------------------------

std::string Game::Play(std::vector<uint32_t> steps)
{
    mSteps = std::move(steps);
    // This must be queued before the first step, since that may already open a menu or a message
    // box that does not return by itself.
    GoOnInLoops();
    while (mFault.empty() && mNext < mSteps.size()) {
        Step(mSteps[mNext++]);
        Screen().Run();
        if (HasEnded())
            return mFault;
        // Without a connection the values may differ for good reason, so the checks wait until the
        // client is back.
        if (IsConnected())
            Check();
        else
            Screen().Wait(500); // the client then tries to reconnect
    }
    if (mFault.empty())
        Settle();
    if (mFault.empty())
        PressSave();
    // This comes last because it replaces the client. It is left out when the game has a company.
    if (mFault.empty() && !mCompany)
        CompareWithFreshForm();
    return mFault;
}

void Game::Act(Dice& dice, const std::string& before)
{
    const std::vector<HWND> windows = GetWindows();
    const std::vector<POINT> handles = GetHandles();
    // A drag under way goes on before anything else is tried. The dice are thrown only where the
    // condition before them holds, so another order of these branches would turn the same seed
    // into another game.
    if (hand::IsHolding())
        mTell(before + GoOnDragging(dice));
    else if (mCast.holdsButton && dice.OneIn(8))
        mTell(before + BeginDrag(dice,
                                 handles.empty() || dice.OneIn(3) ? std::nullopt : std::optional(dice.Pick(handles)),
                                 windows));
    else if (TinySizes::AreOn() && dice.OneIn(8))
        mTell(before + ResizeSomeForm(mRun->Controller(), dice));
    else if (mCast.hasAnchors && dice.OneIn(10))
        mTell(before + ResizeWindow(kScreen.right - 50 * dice.UpTo(5), kScreen.bottom - 50 * dice.UpTo(4)));
    else if (!handles.empty() && dice.OneIn(5))
        mTell(before + DragAway(dice, dice.Pick(handles)));
    else if (mCast.act && dice.OneIn(3))
        mTell(before + mCast.act(dice, windows));
    else
        mTell(before + ActSomehow(dice, windows));
}

std::string Game::ResizeWindow(int width, int height)
{
    platform::MoveWindow(mRun->Host(), 0, 0, width, height, TRUE);
    return "resizes the window to " + std::to_string(width) + " x " + std::to_string(height);
}

void Game::Step(uint32_t seed)
{
    NoteEventsUnderWay();
    Dice dice(seed);
    // Six of ten throws leave the step to the user; the other four concern the server, the
    // connection or the time.
    switch (dice.UpTo(10)) {
    case 0:
        mTell("The server says:");
        mToSay.push_back(dice.NextSeed());
        // The heartbeat makes the client ask at once. In the next case the seed is queued without
        // it, and waits for the next question that comes anyway.
        mRun->Controller().SendHeartbeat(true);
        break;
    case 1:
        mTell("The server will say something with its next answer.");
        mToSay.push_back(dice.NextSeed());
        break;
    case 2:
        mTell("The server will be slow.");
        mDelays.push_back(dice.NextSeed());
        break;
    case 3: {
        if (dice.OneIn(5)) {
            if (!IsConnected())
                break; // if it happened twice in a row, the client would ask what to do
            const bool losesAnswer = dice.OneIn(2);
            mTell(losesAnswer ? "The next answer will get lost." : "The next events will get lost.");
            mWire->Next(losesAnswer ? Wire::Fault::LosesAnswer : Wire::Fault::LosesQuestion);
            break;
        }
        const auto time = static_cast<DWORD>(dice.UpTo(1000));
        mTell("For " + std::to_string(time) + " ms, nothing happens.");
        mStage.Clock().Advance(time);
        break;
    }
    default: Act(dice, "The user ");
    }
}

// Menus, message boxes and drags have message loops of their own, in which the game must go on.
void Game::GoOnInLoops()
{
    Screen().Later([this] {
        // Queues itself again before the step, because the step may open another loop, in which
        // the next call must already be waiting.
        GoOnInLoops();
        if (mNext < mSteps.size() && mFault.empty())
            Step(mSteps[mNext++]);
        else
            LeaveLoop();
    });
}

void Game::LeaveLoop()
{
    constexpr int kPatience = 50;
    constexpr int kKeys[] = {VK_ESCAPE, VK_ESCAPE, VK_RETURN};
    // A loop that waits for the end of a drag would not react to the keys while the button is
    // held.
    hand::LetGo();
    mStage.Clock().Advance(1000); // nobody answers a question before he has seen it
    // Counts the attempts in the whole game, not in one loop. The 51st gives up.
    if (++mLeaving > kPatience) {
        mTell("A loop does not end.");
        std::abort(); // ends the process; the one that runs the games then reports the fault
    }
    // When the connection is broken, Escape would end the client.
    hand::Press(IsConnected() ? kKeys[mLeaving % 3] : VK_RETURN);
    RECT button{};
    // Keys do not reach this dialog, so its button is clicked.
    if (mLeaving > kPatience / 5 && platform::GetWindowRect(Screen().Find(u"OK"), &button))
        hand::Click({(button.left + button.right) / 2, (button.top + button.bottom) / 2});
}

// Search dialogs stay open in front of the form while the user works.
void Game::CloseSearches()
{
    const auto isPlainDialog = [](HWND window) {
        const platform::TreeLock lock;
        const platform::Window* found = platform::FindWindowObject(window);
        // "#32770" is the window class that the system uses for dialogs. The tree is locked while
        // the window object is read.
        return found && found->windowClass->name == u"#32770";
    };
    for (const HWND window : platform::TopLevelHandles())
        if (platform::IsWindowVisible(window) && isPlainDialog(window))
            platform::PostMessage(window, WM_CLOSE, 0, 0);
    Screen().Run();
}

// Answers all questions, and lets the server close its dialogs.
void Game::Settle()
{
    // From here on the server adds nothing of its own, no delay is left and no package gets lost;
    // otherwise the end would not be a state of rest.
    mToSay.clear();
    mDelays.clear();
    mWire->Next(Wire::Fault::None);
    mTell("The user comes to an end.");
    hand::LetGo();
    if (mCast.hasAnchors || TinySizes::AreOn()) { // elements may have grown over the button
        ResizeWindow(kScreen.right, kScreen.bottom);
        platform::BringWindowToTop(mRun->WindowOf(Board::kMainForm + Board::kSaveButton));
    }
    if (mCompany)
        mCompany->Calm();
    // The client gets up to 20 seconds to reconnect, since the steps below need a server that
    // answers.
    for (int i = 0; !IsConnected() && i < 20; ++i)
        Screen().Wait(1000);
    if (!IsConnected())
        Blame("the client does not come back");
    if (mCast.hasSearches)
        CloseSearches();
    for (int i = 0; mRun->Controller().GetOpenDialogs().GetSpecialDialog() && i < 10; ++i)
        Screen().Wait(100).Key(VK_RETURN);
    if (mRun->Controller().GetOpenDialogs().GetSpecialDialog())
        Blame("a question cannot be answered");
    mBoard.CloseDialogs();
    // The board has just decided to close its dialogs, and the heartbeat gives it an answer in
    // which to say so.
    mRun->Controller().SendHeartbeat(true);
    Screen().Run();
    mStage.Clock().Advance(1000); // so that the next click is no double click
    Screen().Run();
    const platform::TestScreen::Place save = Board::kSave;
    // If something holds the mouse or covers the button, the click that saves would go there
    // instead.
    if (platform::GetCapture() ||
        platform::WindowFromPoint(save.point) != Screen().Find(platform::WideFromUtf8(Board::kSave)))
        Screen().Key(VK_ESCAPE); // closes an open drop-down list
    if (mCast.hasSearches)
        CloseSearches();
    Check();
}

// When the user saves, the server must have all values that are visible.
void Game::PressSave()
{
    // The counter shows whether the click reached the server, which the look of the button would
    // not tell.
    const int saves = mBoard.GetSaves();
    mTell("The user saves.");
    Screen().Click(Board::kSave);
    if (mBoard.GetSaves() == saves)
        return Blame("the server has not heard that the user saves");
    // Saving must also send the text of the field that has the keyboard, so here that field is no
    // exception.
    CheckValues(true);
}

// --- Checks ---------------------------------------------------------------------------------------------------------

void Game::Blame(std::string fault)
{
    // Later faults are often just results of the first one, so they are dropped.
    if (mFault.empty())
        mFault = std::move(fault);
}

// After a search, host programs give the focus back to the element that had it.
void Game::GiveKeyboardBack()
{
    const C_Client__Element* element = mRun->Controller().GetFocusedElement();
    // Only if the host window itself has the focus. If another element or a dialog has it, that is
    // part of the game and stays.
    if (platform::GetFocus() == mRun->Host() && element && platform::IsWindowVisible(element->GetHwnd()))
        platform::SetFocus(element->GetHwnd());
    Screen().Run();
}

void Game::Check()
{
    if (mCast.hasSearches)
        GiveKeyboardBack();
    if (!mBoard.GetFault().empty())
        Blame(mBoard.GetFault());
    CheckKeyboard();
    if (!hand::IsHolding()) // while the mouse button is down, a value may still be changing
        CheckValues(false);
    CheckPicture();
    if (const std::string fault = mCompany ? mCompany->FindFault() : ""; !fault.empty())
        Blame(fault);
    // Failed checks of the test framework do not stop the game by themselves, so they are turned
    // into a fault here.
    if (::testing::Test::HasFailure())
        Blame("a check of the stage failed");
}

void Game::CheckKeyboard()
{
    const HWND focus = platform::GetFocus();
    if (!focus)
        return Blame("nobody has the keyboard");
    const C_Client__Element* const element = FindElementAround(focus);
    const std::string place = element ? " in " + std::to_string(element->GetId()) : "";
    if (!platform::IsWindowVisible(focus))
        return Blame("a hidden window has the keyboard" + place);
    // A window takes no input if one above it is disabled, so the whole chain of parents is
    // checked.
    for (HWND window = focus; window; window = platform::GetParent(window))
        if (!platform::IsWindowEnabled(window))
            return Blame("a disabled window has the keyboard" + place);
}

void Game::CheckValues(bool evenWithKeyboard)
{
    const HWND focus = platform::GetFocus();
    for (const auto& [id, thing] : mBoard.GetThings()) {
        const C_Client__Element* element = mRun->Controller().FindElement(id);
        if (!element)
            return Blame("there is no " + std::to_string(id));
        const HWND window = element->GetHwnd();
        // Events from before a question are sent after its answer, and a field behind a search dialog has not sent its
        // text yet.
        const bool isInFront = platform::GetAncestor(window, platform::GA_ROOT) == platform::GetActiveWindow();
        const bool hasKeyboard = focus == window || platform::IsChild(window, focus);
        // For example, a text typed into a field that still has the keyboard may be unknown to the
        // server, but a check box must be reported at once.
        const bool isTold =
            element->GetForm()->TakesInput() && !(thing.kind->holdsTyping && (hasKeyboard || !isInFront));
        const bool isSeen = !thing.kind->isSeen || thing.kind->isSeen(*element);
        // Otherwise the server does not know the value before the first event.
        const bool isKnown = thing.kind->set || !thing.known.empty();
        if ((!evenWithKeyboard && !isTold) || !isSeen || !isKnown)
            continue;
        // The plus sign turns the lambda into a function pointer, so that both branches have the
        // same type.
        const auto textOf = thing.kind->textOf ? thing.kind->textOf : +[](const std::string& value) { return value; };
        const std::string shown = textOf(thing.kind->shown(*element)), known = textOf(thing.known);
        // A kind with its own agree function decides alone; the others need equal texts.
        if (thing.kind->agree ? !thing.kind->agree(shown, known) : shown != known)
            Blame(std::string("the ") + thing.kind->name + ' ' + std::to_string(id) + " shows \"" + shown +
                  "\", but the server knows \"" + known + '"');
    }
}

void Game::CheckPicture()
{
    const auto take = [](platform::Surface& picture) {
        Screen().Run();
        platform::ComposeDesktop(picture, kScreen, true);
    };
    // The first picture shows what the client has painted by itself, the second what it paints
    // when everything is invalid. A difference means that a change did not repaint enough.
    platform::Surface partly(kScreen.right, kScreen.bottom), whole(kScreen.right, kScreen.bottom);
    take(partly);
    // Other processes paint their parts later, so the pictures are compared several times.
    for (int i = 0; mCompany && i < 100 && (HasPaintDue(mRun->Host()) || !IsSamePicture(partly, whole)); ++i) {
        take(whole);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        take(partly);
    }
    platform::RedrawWindow(mRun->Host(), nullptr, 0,
                           platform::RDW_INVALIDATE | platform::RDW_FRAME | platform::RDW_ALLCHILDREN);
    take(whole);
    if (TinySizes::AreOn()) // letters that are larger than their cells reach into others
        return;
    for (int y = 0; y < kScreen.bottom; ++y) {
        const uint32_t *const a = partly.Pixels(y), *const b = whole.Pixels(y);
        const uint32_t* const end = a + kScreen.right;
        // LooksSame decides whether two pixels are equal enough. The first pair that fails in a
        // line gives the place for the message, and the search ends there.
        const auto [one, other] = std::mismatch(a, end, b, LooksSame);
        if (one == end)
            continue;
        SaveDifference(partly, whole, {static_cast<int>(one - a), y});
        return Blame("a full repaint changes the picture at " + std::to_string(one - a) + ", " + std::to_string(y));
    }
}

// A changed form must look like a new one in the same state.
void Game::CompareWithFreshForm()
{
    mTell("The same form is made anew.");
    // The likeness and the view are taken from the old client, so both must be complete before it
    // is reset.
    const Likeness changed(mRun->Controller());
    const View view(mRun->Controller());
    mRun.reset();
    // The new form starts from what the board knows now, and then gets from the view what belongs
    // to the user's side.
    const sample::Server greeter(mBoard.GetFreshStart());
    mRun.emplace(greeter, kScreen.right, kScreen.bottom);
    view.GiveTo(mRun->Controller());
    mFault = changed.Compare(Likeness(mRun->Controller()), mBoard);
}

// The windows that accept input now.
std::vector<HWND> Game::GetWindows()
{
    // The host window is always in the list, so a choice from it has at least one window.
    std::vector<HWND> windows{mRun->Host()};
    for (const auto& [id, thing] : mBoard.GetThings())
        if (const C_Client__Element* element = mRun->Controller().FindElement(id);
            element && platform::IsWindowVisible(element->GetHwnd()) && element->GetForm()->TakesInput())
            windows.push_back(element->GetHwnd());
    const HWND active = platform::GetActiveWindow();
    // If another window is active, such as a dialog, its direct children are added, so the user
    // can answer it.
    for (HWND part = active ? platform::GetWindow(active, platform::GW_CHILD) : 0; part && active != mRun->Host();
         part = platform::GetWindow(part, platform::GW_HWNDNEXT))
        windows.push_back(part);
    return windows;
}

std::vector<POINT> Game::GetHandles()
{
    std::vector<POINT> handles;
    // Kinds without a handles function are skipped, and so are elements that are missing or
    // hidden.
    for (const auto& [id, thing] : mBoard.GetThings())
        if (const C_Client__Element* element = thing.kind->handles ? mRun->Controller().FindElement(id) : nullptr;
            element && platform::IsWindowVisible(element->GetHwnd()))
            std::ranges::copy(thing.kind->handles(*element), std::back_inserter(handles));
    return handles;
}

} // namespace game
