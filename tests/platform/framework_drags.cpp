// Random drags over windows that want different things done with the data: from this program, and from others. What the
// windows are told, and what comes of the drop, is the same as in an earlier run.
#include "chance.h"

#include "platform/framework/drag_drop.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <sstream>

namespace platform {
namespace {

// Tells everything, and answers with one effect for Ctrl and another one without.
class RandomTarget : public CWnd, COleDropTarget
{
public:
    RandomTarget(std::ostream& story, DROPEFFECT effect)
        : mStory(story)
        , mEffect(effect)
    {
    }
    // Registration is separate from creation, so that a window can exist without taking part in
    // drags.
    void Open() { Register(this); }

protected:
    DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override
    {
        mStory << " enters " << Utf8FromWide(window->GetWindowText()) << " with";
        // Numbers from 0xC000 on belong to registered formats and are given out at run time. They
        // are written as 0, because they may differ from one run to the next.
        for (const UINT format : data->Formats())
            mStory << ' ' << (format < 0xC000 ? format : 0);
        return Answer(keys, point);
    }
    DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD keys, CPoint point) override { return Answer(keys, point); }
    void OnDragLeave(CWnd* window) override { mStory << " leaves " << Utf8FromWide(window->GetWindowText()); }
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT effect, CPoint point) override
    {
        // The receiver owns the block and frees it below. It may be null, which the story tells as
        // "nothing".
        const HGLOBAL block = data->GetGlobalData(CF_UNICODETEXT);
        mStory << " drop " << effect << " at " << point.x << ' ' << point.y << ' '
               << (block ? Utf8FromWide(static_cast<const WCHAR*>(GlobalLock(block))) : "nothing");
        GlobalFree(block);
        // A drop in the first columns, up to 20, is refused although the window had offered an
        // effect. The story thus also covers drops that fail at the very end.
        return point.x > 20;
    }

private:
    DROPEFFECT Answer(DWORD keys, CPoint point)
    {
        // Entering comes through here as well, so the story has an "over" right after each
        // "enters".
        mStory << " over " << keys << ' ' << point.x << ' ' << point.y;
        return keys & MK_CONTROL ? DROPEFFECT{DROPEFFECT_COPY} : mEffect;
    }

    std::ostream& mStory;
    const DROPEFFECT mEffect;
};

class RandomSource : public COleDropSource
{
public:
    explicit RandomSource(std::ostream& story)
        : mStory(story)
    {
    }
    HRESULT GiveFeedback(DROPEFFECT effect) override
    {
        mStory << " shows " << effect;
        // For an effect the source claims to have set the cursor itself. Without one it asks for
        // the default cursors.
        return effect ? S_OK : DRAGDROP_S_USEDEFAULTCURSORS;
    }

private:
    std::ostream& mStory;
};

class RandomDrags : public testing::Test
{
protected:
    void SetUp() override
    {
        const WCHAR* const names[] = {u"one", u"two", u"three", u"four"};
        // The windows stand side by side, each 50 wide, so x 120 is in "three". Points from 200
        // on, which AnyPoint can give, are over none of them.
        for (int i = 0; i < 4; ++i) {
            mTargets[i].CreateEx(0, nullptr, names[i], WS_POPUP | WS_VISIBLE, CRect(CPoint(i * 50, 0), CSize(50, 100)),
                                 nullptr, 0);
            // The second window never registers, so drags that cross it find a window without a
            // target.
            if (i != 1)
                mTargets[i].Open();
        }
    }
    POINT AnyPoint() { return {mDice.UpTo(230), 50}; }

    const TestStage mStage{true};
    // The targets keep a reference to this stream, so it has to stay declared before them.
    std::ostringstream mStory;
    // The seed is fixed, and each test gets a fixture of its own, so both tests start with the
    // same rolls and do not depend on their order.
    Chance mDice{3};
    RandomTarget mTargets[4] = {{mStory, DROPEFFECT_MOVE},
                                {mStory, DROPEFFECT_COPY},
                                {mStory, DROPEFFECT_NONE},
                                {mStory, DROPEFFECT_COPY | DROPEFFECT_MOVE}};
};

TEST_F(RandomDrags, TellTheWindowsOnTheirWay)
{
    for (int i = 0; i < 150; ++i) {
        const auto data = std::make_shared<COleDataSource>();
        data->CacheGlobalData(CF_UNICODETEXT, GlobalFromText(u"text"));
        RandomSource source(mStory);
        const POINT from = AnyPoint();
        // A box of 6 pixels around the press: from x 100 it reaches from 97 to 103. Some rounds
        // pass null in its place below.
        const RECT start{from.x - 3, from.y - 3, from.x + 3, from.y + 3};
        const auto button = mDice.OneIn(4) ? MouseButton::Right : MouseButton::Left;
        DisplayInput().OnMouseMove(from);
        DisplayInput().OnMouseButton(button, true, from);
        // The press is handled before the rest is queued, so that DoDragDrop starts with the
        // button down.
        Screen().Run();
        // All input is queued for the loop of the drag.
        for (int step = mDice.UpTo(6); step > 0; --step) {
            // Ctrl and Shift are listed twice and so come up twice as often as A and Escape. The
            // key is rolled even when the step turns out to be a move.
            const int key = mDice.Pick({VK_CONTROL, VK_SHIFT, VK_CONTROL, VK_SHIFT, int{'A'}, VK_ESCAPE});
            // Whether the key goes down or up is random too, so a key may come up that was never
            // down, or stay down to the end.
            if (mDice.OneIn(3))
                DisplayInput().OnKey(key, mDice.OneIn(2), {}, false);
            else
                DisplayInput().OnMouseMove(AnyPoint());
        }
        // The release is queued last and is for the same button, so a drag that Escape has not
        // ended comes to its end here.
        DisplayInput().OnMouseButton(button, false, AnyPoint());
        // The number is used as a set of flags: 1 is copy, 2 is move and 4 is link, so 3 allows
        // copy and move, and 0 nothing.
        const auto allowed = static_cast<DROPEFFECT>(mDice.UpTo(8));
        mStory << " = " << data->DoDragDrop(allowed, mDice.OneIn(4) ? nullptr : &start, &source) << '\n';
        // Keys that the steps have left down would change the effects of the next round.
        for (const int key : {VK_CONTROL, VK_SHIFT, int{'A'}, VK_ESCAPE})
            DisplayInput().OnKey(key, false, {}, false);
        // A drag that Escape ended early leaves input in the queue. It is used up here and not by
        // the next drag.
        Screen().Run();
    }
    ExpectOutcome("platform/framework_outcomes.txt", "drags", mStory.str());
}

TEST_F(RandomDrags, OfOtherProgramsAreToldToo)
{
    for (int i = 0; i < 500; ++i) {
        const DataOffer offer{{kPlainText}, [](const std::string&) { return "foreign"; }};
        const POINT point = AnyPoint();
        // Half of the choices are moves. The steps follow no sensible order, so a Leave or Drop
        // may come without an Enter.
        const DragStep step = mDice.Pick(
            {DragStep::Enter, DragStep::Move, DragStep::Move, DragStep::Move, DragStep::Leave, DragStep::Drop});
        const auto allowed = static_cast<DWORD>(mDice.UpTo(8));
        mStory << static_cast<int>(step) << ' ' << point.x;
        mStory << " = " << DisplayInput().OnDrag(step, point, offer, allowed);
        if (mDice.OneIn(4)) // targets scroll while the mouse stays at their edge
            Screen().Wait(static_cast<DWORD>(mDice.UpTo(120)));
        mStory << '\n';
    }
    // The last random step may have left a drag over a window, which is ended before the windows
    // go.
    DisplayInput().OnDrag(DragStep::Leave, {}, {}, 0);
    ExpectOutcome("platform/framework_outcomes.txt", "foreign drags", mStory.str());
}

} // namespace
} // namespace platform
