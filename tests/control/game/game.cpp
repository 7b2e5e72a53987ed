#include "tests/control/game/game.h"

#include "tests/control/game/hand.h"

#include "platform/display/display.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <sstream>

namespace game {

using sample::Commands;
using sample::Element;
using sample::Form;
using sample::S_Event;
using sample::Update;

namespace {

enum : int32_t { kForm = 100, kSave = 150, kPanel = 160, kFirst = 200 };
constexpr RECT kScreen{0, 0, 500, 400};

// What was there and what should be, one above the other and enlarged, in the folder that PICTURES names.
void SaveDifference(const platform::Surface& was, const platform::Surface& should, POINT place)
{
    constexpr int kZoom = 4, kWidth = 200, kHeight = 80, kGap = 4;
    const char* const folder = std::getenv("PICTURES");
    if (!folder)
        return;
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

} // namespace

Game::Game(uint32_t seed, Tell tell)
    : mTell(std::move(tell))
{
    SetMonitors({{kScreen, kScreen}});
    Dice dice(seed);
    const std::span<const S_Kind> kinds = GetFieldKinds();
    const int count = 2 + dice.UpTo(7);
    for (int32_t id = kFirst; id < kFirst + count; ++id) {
        const S_Kind& kind = dice.Pick(kinds);
        mThings[id] = {&kind, kind.choose(dice)};
    }
    const Form form = Describe();
    const Commands start =
        Commands()
            .Language(49)
            .Fonts({"Arial 8"})
            .Formats({{kNumberFormat, "2.#(10).##"}, {kDateFormat, "1dd.MM.yyyy"}, {kEuroFormat, "5<F/>"}})
            .Show(form);
    {
        const sample::Server greeter(start);
        mRun.emplace(greeter, kScreen.right, kScreen.bottom);
        auto wire = std::make_unique<Wire>(*this);
        wire->Know(start.GetElementEvents());
        mWire = wire.get();
        mRun->Controller().TakeTransport(std::move(wire));
    }
    Check();
}

Game::~Game()
{
    Screen().DropSteps();
}

// --- The server -----------------------------------------------------------------------------------------------------

Form Game::Describe()
{
    constexpr int32_t kMargin = 10, kWidth = 150, kPanelLeft = 240, kPanelWidth = 240, kPanelHeight = 340;
    Form form = Form(kForm, "Game").Size(kScreen.right, kScreen.bottom);
    form.Add(sample::PushButton(kSave, "Save").At(kMargin, 370, 80, 24));
    form.Add(sample::Panel(kPanel).At(kPanelLeft, kMargin, kPanelWidth, kPanelHeight).Framed());
    int32_t tops[] = {kMargin, kMargin};
    for (const auto& [id, thing] : mThings) {
        const bool isInPanel = id % 2;
        int32_t& top = tops[isInPanel];
        Element element = thing.kind->make(id, thing.known);
        element.At(kMargin, top, kWidth, thing.kind->height);
        form.Add(isInPanel ? element.In(kPanel) : element);
        top += thing.kind->height + kMargin;
        mTell(std::to_string(id) + " is a " + thing.kind->name + " with \"" + thing.known + '"');
    }
    return form;
}

void Game::Hear(const S_Event& event)
{
    std::ostringstream text;
    text << event;
    mTell("    the server hears " + text.str());
    if (event.IsClick(kSave))
        ++mSaves;
    const auto thing = mThings.find(event.element);
    if (thing == mThings.end())
        return;
    if (const std::optional<std::string> value = thing->second.kind->told(event))
        thing->second.known = *value;
}

// What a person does while the client waits.
void Game::KeepWaiting()
{
    if (mDelays.empty())
        return;
    Dice dice(mDelays.front());
    mDelays.erase(mDelays.begin());
    constexpr DWORD kLongest = 500;
    DWORD elapsed = 0;
    for (int i = 1 + dice.UpTo(4); i > 0; --i) {
        const DWORD step = static_cast<DWORD>(dice.UpTo(kLongest));
        mStage.Clock().Advance(step);
        elapsed += step;
        const std::vector<HWND> windows = GetWindows();
        mTell("    during " + std::to_string(elapsed) + " ms the person " + ActSomehow(dice, windows));
        mRun->Controller().ContinueWaiting(FD_READ, elapsed);
    }
}

Commands Game::Say()
{
    if (mToSay.empty())
        return {};
    Dice dice(mToSay.front());
    mToSay.erase(mToSay.begin());
    Update update(kForm);
    for (int i = 1 + dice.UpTo(3); i > 0; --i)
        Change(dice, update);
    return Commands().Change(update);
}

void Game::Change(Dice& dice, Update& update)
{
    auto thing = mThings.begin();
    std::advance(thing, dice.UpTo(mThings.size()));
    auto& [id, state] = *thing;
    const std::string name = std::to_string(id);
    switch (dice.UpTo(5)) {
    case 0:
    case 1:
        state.known = state.kind->choose(dice);
        update.Set(id, state.kind->set(state.known));
        mTell("    the server sets " + name + " to \"" + state.known + '"');
        break;
    case 2: {
        constexpr uint32_t kVisible = Element::kVisible.attributes, kEnabled = Element::kEnabled.attributes,
                           kReadOnly = Element::kReadOnly.attributes,
                           kChoices[] = {kVisible | kEnabled, kVisible | kEnabled, kVisible, kEnabled,
                                         kVisible | kEnabled | kReadOnly};
        state.attributes = dice.Pick(kChoices);
        update.Attributes(id, {state.attributes | Element::kColouredFrame.attributes});
        mTell("    the server gives " + name + " the attributes " + std::to_string(state.attributes));
        break;
    }
    case 3:
        update.Colours(id, 0, dice.OneIn(2) ? 0xFFFFFF : 0xC0FFFF, 0x808080);
        mTell("    the server colours " + name);
        break;
    default:
        update.Focus(id);
        mTell("    the server sets the focus to " + name);
        break;
    }
}

void Game::AskAtOnce()
{
    mRun->Controller().SendHeartbeat(true);
}

// --- Steps ----------------------------------------------------------------------------------------------------------

std::string Game::Play(std::vector<uint32_t> steps)
{
    mSteps = std::move(steps);
    GoOnInLoops();
    while (mFault.empty() && mNext < mSteps.size()) {
        Step(mSteps[mNext++]);
        Screen().Run();
        Check();
    }
    if (mFault.empty())
        PressSave();
    return mFault;
}

void Game::Step(uint32_t seed)
{
    Dice dice(seed);
    switch (dice.UpTo(10)) {
    case 0:
        mTell("The server says:");
        mToSay.push_back(seed + 1);
        AskAtOnce();
        break;
    case 1:
        mTell("The server will say something with its next answer.");
        mToSay.push_back(seed + 1);
        break;
    case 2:
        mTell("The server will be slow.");
        mDelays.push_back(seed + 1);
        break;
    case 3: {
        const auto time = static_cast<DWORD>(dice.UpTo(1000));
        mTell("For " + std::to_string(time) + " ms, nothing happens.");
        mStage.Clock().Advance(time);
        break;
    }
    default: {
        const std::vector<HWND> windows = GetWindows();
        mTell("The person " + ActSomehow(dice, windows) + '.');
    }
    }
}

// Menus, boxes and drags have loops of their own.
void Game::GoOnInLoops()
{
    Screen().Later([this] {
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
    if (++mLeaving > kPatience)
        Blame("a loop does not end");
    hand::Press(kKeys[mLeaving % 3]);
}

// Whoever saves wants all that he sees to be kept.
void Game::PressSave()
{
    mToSay.clear();
    mDelays.clear();
    const int saves = mSaves;
    mTell("The person saves.");
    mStage.Clock().Advance(1000); // no double click
    Screen().Run();
    Screen().Click("Save");
    if (mSaves == saves)
        return Blame("the server has not heard that somebody saves");
    CheckValues(true);
}

// --- Is all well? ---------------------------------------------------------------------------------------------------

void Game::Blame(std::string fault)
{
    if (mFault.empty())
        mFault = std::move(fault);
}

void Game::Check()
{
    CheckKeyboard();
    CheckValues(false);
    CheckPicture();
    if (::testing::Test::HasFailure())
        Blame("a check of the stage failed");
}

void Game::CheckKeyboard()
{
    const HWND focus = platform::GetFocus();
    if (!focus)
        return Blame("nobody has the keyboard");
    if (!platform::IsWindowVisible(focus))
        return Blame("a hidden window has the keyboard");
    for (HWND window = focus; window; window = platform::GetParent(window))
        if (!platform::IsWindowEnabled(window))
            return Blame("a disabled window has the keyboard");
}

bool Game::HasKeyboard(int32_t id)
{
    const HWND window = mRun->Controller().FindElement(id)->GetHwnd(), focus = platform::GetFocus();
    return focus == window || platform::IsChild(window, focus);
}

Game::Values Game::ReadShown()
{
    Values values;
    for (const auto& [id, thing] : mThings)
        values[id] = thing.kind->shown(*mRun->Controller().FindElement(id));
    return values;
}

void Game::CheckValues(bool evenWithKeyboard)
{
    for (const auto& [id, shown] : ReadShown())
        if (const S_Thing& thing = mThings[id];
            shown != thing.known && (evenWithKeyboard || !thing.kind->holdsTyping || !HasKeyboard(id)))
            Blame(std::string("the ") + thing.kind->name + ' ' + std::to_string(id) + " shows \"" + shown +
                  "\", but the server knows \"" + thing.known + '"');
}

void Game::CheckPicture()
{
    const auto take = [](platform::Surface& picture) {
        Screen().Run();
        platform::ComposeDesktop(picture, kScreen, true);
    };
    platform::Surface partly(kScreen.right, kScreen.bottom), whole(kScreen.right, kScreen.bottom);
    take(partly);
    platform::RedrawWindow(mRun->Host(), nullptr, 0,
                           platform::RDW_INVALIDATE | platform::RDW_FRAME | platform::RDW_ALLCHILDREN);
    take(whole);
    for (int y = 0; y < kScreen.bottom; ++y) {
        const uint32_t *const a = partly.Pixels(y), *const b = whole.Pixels(y);
        const uint32_t* const end = a + kScreen.right;
        const auto [one, other] = std::mismatch(a, end, b);
        if (one == end)
            continue;
        SaveDifference(partly, whole, {static_cast<int>(one - a), y});
        return Blame("a full repaint changes the picture at " + std::to_string(one - a) + ", " + std::to_string(y));
    }
}

std::vector<HWND> Game::GetWindows()
{
    std::vector<HWND> windows{mRun->Host()};
    for (const auto& [id, thing] : mThings)
        if (const HWND window = mRun->Controller().FindElement(id)->GetHwnd(); platform::IsWindowVisible(window))
            windows.push_back(window);
    return windows;
}

} // namespace game
