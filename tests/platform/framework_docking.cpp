// Frames with bars that a random user docks, drags and sizes while the program does the same. What is seen after each
// step is the same as in an earlier run.
#include "chance.h"

#include "platform/framework/docking.h"
#include "platform/framework/floating_toolbar.h"
#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/thread_queue.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <sstream>

namespace platform {
namespace {

// Plays random user input and random program calls against a frame with a toolbar and four sizing
// bars, and compares a written story with a stored outcome. Bars, frame and helpers append what
// happens to one shared stream, and WhatIsSeen adds the window tree and a digest of the screen,
// then empties it. Docking builds the scene from a seed, and its Run makes up to 30 steps, each
// followed by an idle pass and a snapshot. The dice decide everything, so adding, removing or
// reordering a roll changes the stories of all seeds.
std::ostringstream gStory;

class RandomBar : public CSizingControlBar
{
protected:
    void OnCloseButton() override
    {
        gStory << " close " << GetDlgCtrlID();
        // The bars have the ids 1 to 4, so 1 and 3 hide when closed, while 2 and 4 only note it
        // and stay.
        if (GetDlgCtrlID() % 2)
            ShowBar(SW_HIDE);
    }
    void OnUserPlaced() override { gStory << " placed " << GetDlgCtrlID(); }
    void OnFrameActivated(bool active) override
    {
        gStory << " activated " << active;
        MarkActive(active);
    }
    bool GetFrameColours(COLORREF& light, COLORREF& dark) const override
    {
        light = RGB(0xFF, 0xEE, 0xDD);
        dark = RGB(0x11, 0x22, 0x33);
        return true;
    }
};

class RandomFrame : public CFrameWnd
{
protected:
    BOOL OnUpdateCommand(CCmdUI* item) override
    {
        // The rules overlap on purpose of variety: 102 is disabled and unchecked, 105 disabled but
        // checked, 101 enabled and checked. For 107 the answer is FALSE, as if nobody knew the
        // command.
        item->Enable(item->m_nID % 3 != 0);
        item->SetCheck(item->m_nID % 2);
        return item->m_nID != 107;
    }
    BOOL OnExecuteCommand(UINT id) override
    {
        gStory << " command " << id;
        return TRUE;
    }
};

class RandomView : public CView
{
public:
    void OnDraw(CDC* dc) override { dc->FillSolidRect(ClientRect(), RGB(0xCC, 0xDD, 0xEE)); }
};

void TellWindows(HWND window, std::ostream& out)
{
    // Walks the siblings from the top of the z-order down and goes into the children of each, so
    // the nesting of the parentheses is that of the windows. A blank after the caption means
    // visible, a minus hidden.
    for (; window; window = GetWindow(window, GW_HWNDNEXT)) {
        RECT rect;
        GetWindowRect(window, &rect);
        out << '(' << Utf8FromWide(WindowText(window)) << (IsWindowVisible(window) ? ' ' : '-') << rect.left << ' '
            << rect.top << ' ' << rect.right << ' ' << rect.bottom;
        TellWindows(GetWindow(window, GW_CHILD), out);
        out << ')';
    }
}

std::string WhatIsSeen()
{
    TellWindows(GetTopWindow(0), gStory);
    const std::vector<uint32_t> pixels = Screen().Pixels();
    gStory << ' ' << DigestOf(pixels.data(), pixels.size() * sizeof(uint32_t));
    // The exchange leaves an empty stream behind, so the next snapshot tells only what has
    // happened since this one.
    return std::exchange(gStory, {}).str();
}

class Docking
{
public:
    explicit Docking(uint32_t seed)
        : mDice(seed)
    {
        SetMonitors({{{0, 0, 500, 400}, {0, 0, 500, 380}}});
        mFrame->Create(nullptr, u"Frame", WS_OVERLAPPEDWINDOW | WS_VISIBLE, {20, 20, 460, 360});
        (new RandomView)->Create(nullptr, u"View", WS_VISIBLE, {}, mFrame, kFirstPane);
        // The handle is kept separately because the frame object is gone once its window is. Later
        // checks and the destructor go by the handle.
        mWindow = mFrame->m_hWnd;
        mTools.CreateBar(*mFrame, u"Tools");
        const UINT commands[] = {101, 102, 103, 0, 104, 105, 106, 107, 0, 108, 109, 110, 111, 112, 113, 114};
        mTools.SetButtons(commands);
        mTools.SetSizes({23, 22}, {16, 15});
        for (int i = 0; i < 4; ++i) {
            auto* const bar = new RandomBar; // deletes itself with its window
            const int width = mDice.Between(40, 200), height = mDice.Between(30, 150);
            // The shifted number falls on the four CBRS_ALIGN flags, so a bar may allow any mix of
            // sides. For example, 5 << 12 is 0x5000, left and right.
            bar->EnableDocking(mDice.OneIn(3) ? static_cast<DWORD>(mDice.UpTo(16)) << 12 : DWORD{CBRS_ALIGN_ANY});
            bar->SetMinimumSize({mDice.Between(10, 50), 20});
            bar->FixFloatingSize(mDice.OneIn(4));
            bar->Create(mDice.Pick({u"One", u"Two words", u"A long caption for a small bar"}), *mFrame, {width, height},
                        i + 1);
            mBars.push_back(bar);
            // Each bar is changed once at the start, so the first snapshot already has bars in
            // different places.
            Change(*bar);
        }
    }
    ~Docking() { platform::DestroyWindow(mWindow); }
    Docking(const Docking&) = delete;
    Docking& operator=(const Docking&) = delete;

    std::string Run()
    {
        std::string story = WhatIsSeen() + '\n';
        LeaveLoops();
        for (int i = 0; i < 30 && IsWindow(mWindow); ++i) { // the user may close the frame
            if (mDice.OneIn(4))
                Change(*mDice.Pick(mBars));
            else
                Act();
            // No application loop is running, so the idle work, such as updating the commands of
            // the bars, is done by hand before each snapshot.
            mApp.OnIdle(0);
            story += WhatIsSeen() + '\n';
        }
        // LeaveLoops always leaves a next step waiting, and that step holds a pointer to this
        // object. It has to be dropped before the object ends.
        Screen().DropSteps();
        return story;
    }

private:
    // Menus and drags have loops of their own.
    void LeaveLoops()
    {
        // The step first puts its successor in line and then presses Escape. If the Escape ends
        // one loop and another one starts, the next step is there to end that one too.
        Screen().Later([this] {
            LeaveLoops();
            DisplayInput().OnKey(VK_ESCAPE, true, {}, false);
            DisplayInput().OnKey(VK_ESCAPE, false, {}, false);
        });
    }

    // Mostly in a caption or at an edge of a visible window.
    POINT ChoosePlace()
    {
        std::vector<RECT> places;
        std::vector<HWND> open;
        for (HWND window = GetTopWindow(0); window; window = GetWindow(window, GW_HWNDNEXT))
            open.push_back(window);
        // The list grows while it is walked, which brings in windows at every depth. An index
        // stays good when push_back moves the elements, an iterator would not.
        for (size_t i = 0; i < open.size(); ++i) {
            RECT rect;
            if (IsWindowVisible(open[i]) && GetWindowRect(open[i], &rect))
                places.push_back(rect);
            for (HWND child = GetWindow(open[i], GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
                open.push_back(child);
        }
        const RECT rect = places.empty() ? RECT{0, 0, 100, 100} : mDice.Pick(places);
        // A value of -1 is just outside of the edge, small ones hit a border, and larger ones the
        // caption or handle.
        const int inside = mDice.Between(-1, 14);
        // Bars are narrow, and their handle is at one end.
        const int along = mDice.UpTo(std::max(1, std::min(rect.right - rect.left, rect.bottom - rect.top)));
        // The place at the top edge is listed twice, so captions are hit more often than the other
        // edges.
        const POINT choices[] = {{rect.left + inside, rect.top + along},  {rect.right - inside, rect.top + inside},
                                 {rect.left + along, rect.top + inside},  {rect.left + along, rect.top + inside},
                                 {rect.right - inside, rect.top + along}, {rect.left + along, rect.bottom - inside}};
        return mDice.Pick(choices);
    }

    // All input is queued together, for the loop that the press may start.
    static void DragAndCancel(POINT from, POINT to)
    {
        DisplayInput().OnMouseMove(from);
        DisplayInput().OnMouseButton(MouseButton::Left, true, from);
        DisplayInput().OnMouseMove(to);
        DisplayInput().OnKey(VK_ESCAPE, true, {}, false);
        DisplayInput().OnKey(VK_ESCAPE, false, {}, false);
        DisplayInput().OnMouseButton(MouseButton::Left, false, to);
        Screen().Run();
    }

    void Act()
    {
        const POINT from = ChoosePlace(), to = mDice.OneIn(2) ? ChoosePlace() : POINT{mDice.UpTo(500), mDice.UpTo(400)};
        gStory << from.x << ' ' << from.y << " to " << to.x << ' ' << to.y;
        const int what = mDice.UpTo(8);
        // Four values have an action of their own and all others are a plain drag, which makes
        // drags the most frequent.
        if (what == 0)
            Screen().Click(from);
        else if (what == 1)
            Screen().DoubleClick(from);
        else if (what == 2)
            DragAndCancel(from, to);
        else if (what == 3)
            mFrame->SetWindowPos(0, 10, 10, mDice.Between(200, 480), 330, SWP_NOZORDER);
        else
            Screen().Drag(from, to);
    }

    void Change(RandomBar& bar)
    {
        // Size and side are rolled before the choice, even if the case that is chosen uses
        // neither.
        const CSize size(mDice.Between(20, 220), mDice.Between(20, 160));
        const DWORD side = mDice.Pick({CBRS_ALIGN_LEFT, CBRS_ALIGN_TOP, CBRS_ALIGN_RIGHT, CBRS_ALIGN_BOTTOM});
        if (mDice.OneIn(8))
            mTools.Dock();
        switch (mDice.UpTo(7)) {
        case 0: bar.Float({mDice.UpTo(400), 50}); break;
        case 1: bar.Float(); break;
        case 2: bar.SetFloatingSize(size); break;
        case 3: bar.SetDockedSizes(size, {50, 70}); break;
        case 4: bar.SetTitle(u"New title"); break;
        default: bar.Dock(side, mDice.Between(-1, 2)); break;
        }
        bar.ShowBar(mDice.OneIn(5) ? SW_HIDE : SW_SHOW);
        gStory << " side " << bar.GetDockedSide() << (bar.GetMiniFrame() ? " floats" : "");
    }

    // The stage is the first member, so it exists before the frame and its windows are made and
    // goes after everything else here.
    TestStage mStage{true};
    Chance mDice;
    CWinApp mApp;
    CFrameWnd* mFrame = new RandomFrame; // deletes itself with its window
    HWND mWindow = 0;
    CFloatingToolBar mTools;
    std::vector<RandomBar*> mBars;
};

class RandomDocking : public testing::TestWithParam<uint32_t>
{
};

TEST_P(RandomDocking, EndsTheSame)
{
    // Each parameter covers four seeds in a row, for example 8 to 11 for 2. With the parameters 0
    // to 3 these are the seeds 0 to 15.
    for (uint32_t seed = GetParam() * 4; seed < GetParam() * 4 + 4; ++seed) {
        // Taking down the windows of the seed before may have added to the stream after its last
        // snapshot. That text must not get into this story.
        gStory.str({});
        ExpectOutcome("platform/framework_outcomes.txt", "docking " + std::to_string(seed), Docking(seed).Run());
    }
}

INSTANTIATE_TEST_SUITE_P(All, RandomDocking, testing::Range(0u, 4u));

} // namespace
} // namespace platform
