// Frame windows: they place their bars and panes, route commands, and let the user drag panes.
#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/date_picker.h"
#include "platform/controls/edit.h"
#include "platform/controls/list_box.h"
#include "platform/controls/scroll_bar.h"
#include "platform/controls/static.h"
#include "platform/controls/tab.h"
#include "platform/controls/up_down.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/object_watch.h"
#include "platform/framework/docking.h"
#include "platform/framework/floating_toolbar.h"
#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/menu/menu.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <atomic>

namespace platform {
namespace {

// Checks frames as a whole: the layout of bars around a pane, the route of commands to the active
// view, and the dragging and docking of bars. Page is a view in one colour that answers for Copy
// alone, and Strip is a bar of fixed size that notes whether Copy and Cut were found enabled. The
// Frames fixture makes a visible frame of 300 by 200 for each test, and the tests judge by window
// places, focus, counters and screen pixels. Layout changes take effect through RecalcLayout or a
// new frame size, and drawing through Screen().Run().
class Page : public CView
{
public:
    explicit Page(COLORREF colour)
        : mColour(colour)
    {
    }
    // Moves the drawing 5 pixels to the left, so the fill from 0 to 500 covers -5 to 495 in the
    // window. OnDraw still has to reach all of the visible part.
    void OnPrepareDC(CDC* dc) override { dc->SetViewportOrg(-5, 0); }
    void OnDraw(CDC* dc) override { dc->FillSolidRect(CRect(0, 0, 500, 500), mColour); }
    BOOL OnUpdateCommand(CCmdUI* item) override
    {
        // FALSE leaves the command to others. Since Copy is the only one with an answer, Cut ends
        // up disabled in the test of the bars.
        if (item->m_nID != ID_EDIT_COPY)
            return FALSE;
        item->Enable(mCanCopy);
        return TRUE;
    }
    BOOL OnExecuteCommand(UINT id) override
    {
        mCopies += id == ID_EDIT_COPY;
        return id == ID_EDIT_COPY;
    }

    bool mCanCopy = false;
    int mCopies = 0;

private:
    const COLORREF mColour;
};

class Strip : public CControlBar
{
public:
    // Both sizes are given at once: a bar at the top uses the height of 20, one at the left the
    // width of 30.
    CSize CalcFixedLayout(BOOL, BOOL) override { return {30, 20}; }
    void OnUpdateCmdUI(CCmdTarget* target, BOOL disable) override
    {
        // The command is asked about through the target, which reaches the active view if there is
        // one. The answer is left in m_bEnabled.
        CCmdUI copy(ID_EDIT_COPY);
        copy.DoUpdate(target, disable);
        mCopyEnabled = copy.m_bEnabled;
        CCmdUI cut(ID_EDIT_CUT);
        cut.DoUpdate(target, disable);
        mCutEnabled = cut.m_bEnabled;
    }
    // Both flags start with the opposite of what the test expects, so a bar that is never updated
    // fails it.
    bool mCopyEnabled = false;
    bool mCutEnabled = true;
};

class Frames : public ::testing::Test
{
protected:
    Frames()
    {
        mFrame = new CFrameWnd;
        mFrame->Create(nullptr, u"F", WS_POPUP | WS_VISIBLE, {0, 0, 300, 200});
    }
    TestStage mStage;
    CFrameWnd* mFrame; // deletes itself with its window
};

TEST_F(Frames, LookAsBeforeWhenTheirToolbarComesBack)
{
    CFloatingToolBar tools;
    tools.CreateBar(*mFrame, u"Tools");
    const UINT commands[] = {101, 102, 103};
    tools.SetButtons(commands);
    mFrame->RecalcLayout();
    const std::vector<uint32_t> docked = Screen().Run().Pixels();
    const CRect bar = tools.WindowRect();
    // The press is 2 pixels from the left end of the bar, on its handle and not on a button.
    Screen().Drag(POINT{bar.left + 2, bar.top + 10}, POINT{100, 120});
    ASSERT_TRUE(tools.IsFloating());

    // Escape takes a drag back, even when the bar has moved already.
    const CRect place = tools.GetParent()->WindowRect();
    const POINT caption = {place.left + 10, place.top + 8};
    DisplayInput().OnMouseMove(caption);
    DisplayInput().OnMouseButton(MouseButton::Left, true, caption);
    // Move, Escape and release are queued together. The bar has to be back in its old place
    // although the button comes up somewhere else.
    DisplayInput().OnMouseMove({caption.x + 50, caption.y + 40});
    DisplayInput().OnKey(VK_ESCAPE, true, {}, false);
    DisplayInput().OnKey(VK_ESCAPE, false, {}, false);
    DisplayInput().OnMouseButton(MouseButton::Left, false, {caption.x + 50, caption.y + 40});
    Screen().Run();
    EXPECT_EQ(tools.GetParent()->WindowRect(), place);

    // The user may also bring it back himself.
    Screen().Wait(1000);
    DisplayInput().OnMouseButton(MouseButton::Left, true, caption);
    DisplayInput().OnMouseMove({caption.x + 50, caption.y + 40});
    DisplayInput().OnKey(VK_SHIFT, true, {}, false); // he is seen there, since only the last of several moves counts
    DisplayInput().OnKey(VK_SHIFT, false, {}, false);
    DisplayInput().OnMouseMove(caption);
    DisplayInput().OnMouseButton(MouseButton::Left, false, caption);
    Screen().Run();
    EXPECT_EQ(tools.GetParent()->WindowRect(), place);

    // The wait keeps this press from making a double click with the one before at the same point.
    // At the end the mouse goes to the far corner, because a bar under it might look different
    // from the first picture.
    Screen().Wait(1000).Drag(caption, POINT{20, 10}).Move(POINT{290, 190});
    EXPECT_FALSE(tools.IsFloating());
    EXPECT_TRUE(Screen().Pixels() == docked);
}

TEST_F(Frames, LeaveTheKeyboardInABarThatIsDocked)
{
    struct Bar : CSizingControlBar
    {
        void OnFrameActivated(bool) override {}
    };
    auto* const bar = new Bar; // deletes itself with its window
    bar->Create(u"Bar", *mFrame, {100, 80}, 1);
    bar->ShowBar(SW_SHOW);
    CWnd field;
    field.Create(nullptr, nullptr, WS_VISIBLE, {0, 0, 40, 20}, bar, 1);
    field.SetFocus();
    // The bar gets another parent when it goes from docked to floating and back. The keyboard must
    // stay in the field each time.
    for (const bool isDocked : {true, false, true}) {
        isDocked ? bar->Dock(CBRS_ALIGN_LEFT) : bar->Float();
        Screen().Run();
        EXPECT_EQ(GetFocus(), field.m_hWnd) << isDocked;
    }
    mFrame->DestroyWindow();
}

struct LivingObjects : I_DrawingObjectWatch
{
    // The count is a balance: what was made while watching, less what was deleted.
    void OnObjectMade(HGDIOBJ, DWORD) override { ++mCount; }
    void OnObjectGone(HGDIOBJ, DWORD) override { --mCount; }
    std::atomic<int> mCount = 0;
};

TEST_F(Frames, LeaveNoDrawingObjectsBehind)
{
    // Never deleted, so the pointer that is given to the watch stays good.
    static LivingObjects& living = *new LivingObjects;
    const auto showAll = [] {
        auto* const frame = new CFrameWnd;
        frame->Create(nullptr, u"F", WS_OVERLAPPEDWINDOW | WS_VISIBLE, {0, 0, 600, 400});
        auto* const page = new Page(RGB(1, 2, 3));
        page->Create(nullptr, nullptr, WS_VISIBLE, {}, frame, kFirstPane);
        CFloatingToolBar tools;
        tools.CreateBar(*frame, u"Tools");
        // The second bitmap takes the place of the first, so the balance also shows whether a
        // replaced one is released.
        for (int i = 0; i < 2; ++i)
            tools.SetBitmap(CreateBitmap(16, 15, 1, 32, nullptr));
        tools.SetButtons(std::vector<UINT>{101});
        // The offset is added before it is used, so the nine controls stand at 0, 60 and so on up
        // to 480, all within the frame.
        int left = -60;
        for (const WCHAR* const kind : {WC_BUTTON, WC_STATIC, WC_EDIT, WC_LISTBOX, WC_COMBOBOX, WC_SCROLLBAR,
                                        UPDOWN_CLASS, WC_TABCONTROL, DATETIMEPICK_CLASS})
            CreateWindow(kind, u"Text", WS_CHILD | WS_VISIBLE, left += 60, 100, 50, 50, *page, 9, 0, nullptr);
        const HMENU bar = CreateMenu(), file = CreatePopupMenu();
        AppendMenu(file, MF_STRING, 11, u"&Open");
        AppendMenu(bar, MF_POPUP, file, u"&File");
        SetMenu(*frame, bar);
        frame->RecalcLayout();
        Screen().Run();
        // The answer has to be ready before the click, because the menu runs a loop of its own
        // until Escape closes it.
        Answers().MenuKeys({VK_ESCAPE});
        // A negative y in client coordinates is above the client area, here in the menu bar on
        // File.
        Screen().Wait(1000).Click(OnScreen(*frame, {5, -5}));
        frame->DestroyWindow();
        DestroyMenu(bar);
    };
    showAll(); // makes what all windows share
    WatchDrawingObjects(&living);
    showAll();
    WatchDrawingObjects(nullptr);
    // The count would be above 0 if something of the second round were left, and below 0 if it had
    // deleted objects from before.
    EXPECT_EQ(living.mCount, 0);
    mFrame->DestroyWindow();
}

TEST_F(Frames, ShowWhereABarWillBeDocked)
{
    struct Bar : CSizingControlBar
    {
        void OnFrameActivated(bool) override {}
    };
    auto* const page = new Page(RGB(1, 2, 3));
    page->Create(nullptr, nullptr, WS_VISIBLE, {}, mFrame, kFirstPane);
    mFrame->RecalcLayout();
    auto* const bar = new Bar; // deletes itself with its window
    bar->EnableDocking(CBRS_ALIGN_ANY);
    bar->Create(u"Bar", *mFrame, {100, 80}, 1);
    bar->ShowBar(SW_SHOW);
    bar->Dock(CBRS_ALIGN_LEFT);
    bar->Float({400, 50});
    // The fixture's frame is only 200 high. Now the point at y 300 is inside it, and the new size
    // lays out the frame without the bar.
    mFrame->MoveWindow(CRect(0, 0, 300, 400)); // nothing is docked there meanwhile
    const CRect place = bar->GetMiniFrame()->WindowRect();
    const CPoint caption(place.left + 20, place.top + 10);
    const POINT edge = {1, 300};
    // With the mouse 5 pixels from the left edge the bar would dock there, so the outline runs
    // down that side through the test point. At x 450 the mouse is outside of the frame, and the
    // outline must be gone.
    Screen().Move(caption).Press().Move(POINT{5, 100});
    EXPECT_EQ(Screen().Pixel(edge), GetSysColor(COLOR_HIGHLIGHT));
    Screen().Move(POINT{450, 100});
    EXPECT_NE(Screen().Pixel(edge), GetSysColor(COLOR_HIGHLIGHT));

    // The release has come while the program was busy. The bar stays where the user has left it.
    bar->SendMessage(WM_MOUSEMOVE, 0, MAKELPARAM(300, 300));
    EXPECT_EQ(GetCapture(), 0u);
    EXPECT_EQ(bar->GetMiniFrame()->WindowRect().TopLeft() - place.TopLeft(), CPoint(450, 100) - caption);
    Screen().Release();
    mFrame->DestroyWindow();
}

TEST_F(Frames, PlaceBarsAroundTheirPane)
{
    Strip top, left;
    top.Create(nullptr, nullptr, WS_VISIBLE | CBRS_ALIGN_TOP, {}, mFrame, 1);
    left.Create(nullptr, nullptr, WS_VISIBLE | CBRS_ALIGN_LEFT, {}, mFrame, 2);
    auto* page = new Page(RGB(1, 2, 3));
    page->Create(nullptr, nullptr, WS_VISIBLE, {}, mFrame, kFirstPane);
    mFrame->RecalcLayout();
    // The top bar takes 20 rows over the full width, the left one 30 columns of what remains, and
    // the pane gets the rest.
    EXPECT_EQ(page->WindowRect(), CRect(30, 20, 300, 200));
    EXPECT_EQ(left.WindowRect(), CRect(0, 20, 30, 200));
    // A hidden bar takes no room, but the others move up only with the next layout, which the new
    // frame size brings.
    top.ShowWindow(SW_HIDE);
    mFrame->MoveWindow(CRect(0, 0, 200, 100));
    EXPECT_EQ(page->WindowRect(), CRect(30, 0, 200, 100));
    Screen().Run();
    EXPECT_EQ(Screen().Pixel({40, 10}), RGB(1, 2, 3));

    // A click makes the view the active one, which then gets commands first.
    EXPECT_EQ(mFrame->GetActiveView(), nullptr);
    Screen().Click(POINT{50, 50});
    EXPECT_EQ(mFrame->GetActiveView(), page);
    EXPECT_EQ(GetFocus(), page->m_hWnd);
    CWnd field, label;
    field.Create(nullptr, nullptr, WS_VISIBLE, {10, 10, 40, 30}, page, 1);
    label.Create(nullptr, nullptr, WS_VISIBLE, {50, 10, 90, 30}, page, 2);
    field.SetFocus();
    // The click is within the active view, and the focus is already in one of its children. Giving
    // it to the view itself would take the keyboard from the field.
    Screen().Click(label.m_hWnd);
    EXPECT_EQ(GetFocus(), field.m_hWnd) << "the view has the keyboard already";
    const int width = field.ClientRect().Width();
    // The border reduces the client area only when the frame is calculated anew, which
    // SWP_FRAMECHANGED asks for.
    field.ModifyStyle(0, WS_BORDER, SWP_FRAMECHANGED);
    EXPECT_LT(field.ClientRect().Width(), width);
    // A command is first asked for its state and run only if enabled. With mCanCopy false it stops
    // there and OnExecuteCommand is not reached.
    mFrame->SendMessage(WM_COMMAND, ID_EDIT_COPY, 0);
    EXPECT_EQ(page->mCopies, 0) << "it is not enabled";
    page->mCanCopy = true;
    mFrame->SendMessage(WM_COMMAND, ID_EDIT_COPY, 0);
    EXPECT_EQ(page->mCopies, 1);

    CWinApp app;
    // The idle pass makes the frame's bars update. Copy goes by way of the frame to the active
    // page, which now allows it.
    app.OnIdle(0);
    EXPECT_TRUE(left.mCopyEnabled);
    EXPECT_FALSE(left.mCutEnabled) << "nobody speaks for it";

    page->DestroyWindow();
    EXPECT_EQ(mFrame->GetActiveView(), nullptr);
    // With its view gone the frame must have forgotten it, and the command has to pass without
    // reaching the old page.
    mFrame->SendMessage(WM_COMMAND, ID_EDIT_COPY, 0);
    mFrame->DestroyWindow();
}

} // namespace
} // namespace platform
