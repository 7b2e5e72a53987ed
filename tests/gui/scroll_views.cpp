// Views that scroll by scroll bars that appear under the mouse, by the middle button, and to a given position.
#include "gui/scroll_bar.h"
#include "gui/scroll_view.h"

#include "platform/framework/thread.h"
#include "platform/system/system_values.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// The view shows 200 x 100 pixels of a content of 1000 x 500, and lies in a larger window.
class ScrollStage : private CWnd
{
public:
    // The outer window comes first, as its handle is the view's parent. The final Run lets pending
    // work finish, so that a test starts from a settled picture.
    explicit ScrollStage(C_Gui_ScrollView::ScrollBarKind kind)
    {
        CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 400, 200, 0, 0);
        view->SetScrollBarKind(kind);
        view->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 200, 100, m_hWnd, 0);
        view->SetScrollSizes({1000, 500});
        view->SetFocus();
        Screen().Run();
    }
    std::pair<int, int> Position() const { return {view->GetScrollPosition().x, view->GetScrollPosition().y}; }
    // Bars are siblings of the view, not its children, so they are found under the outer window.
    // Hidden ones do not count: 1 means the view alone.
    int CountChildren() const
    {
        int count = 0;
        for (HWND child = platform::GetWindow(m_hWnd, GW_CHILD); child; child = platform::GetWindow(child, GW_HWNDNEXT))
            count += platform::IsWindowVisible(child);
        return count;
    }

    C_Gui_ScrollView* const view = new C_Gui_ScrollView; // deletes itself with its window

private:
    // Tells the bars of the mouse before the message is dispatched; FALSE lets it go on to its
    // window. The button's release matters too: bars kept by a held thumb must vanish then, though
    // the mouse does not move.
    BOOL PreTranslateMessage(MSG* message) override
    {
        if (message->message == WM_MOUSEMOVE || message->message == WM_MOUSELEAVE || message->message == WM_LBUTTONUP)
            C_Gui_SiblingBars::FollowMouse();
        return FALSE;
    }
};

TEST(ScrollView, ShowsItsBarsWhileTheMouseIsThere)
{
    using Position = std::pair<int, int>;
    const TestStage stage;
    CWinApp application;
    const ScrollStage window(C_Gui_ScrollView::ScrollBarKind::Sibling);
    EXPECT_EQ(window.CountChildren(), 1);
    Screen().Move(POINT{50, 50});
    EXPECT_EQ(window.CountChildren(), 4) << "two bars and their corner";

    Screen().Click(POINT{195, 78}); // the lower arrow
    EXPECT_EQ(window.Position(), Position(0, 5));
    // The press scrolls from 5 to 10, and three repeats add 5 each. Releasing at 750 ms comes
    // before a further repeat could.
    Screen().Move(POINT{195, 78}).Press().Wait(750).Release();
    EXPECT_EQ(window.Position(), Position(0, 25)) << "at once, after 500, 600 and 700 ms";
    // A notch of the wheel is three lines of 5 pixels: 25 - 15 = 10. The opposite notch below
    // restores 25.
    Screen().Wheel(1);
    EXPECT_EQ(window.Position(), Position(0, 10)) << "over the bar, too";
    Screen().Wheel(-1);
    // Drags the thumb of the horizontal bar far past its end. The position stops at 1000 - 200 =
    // 800, and y stays as it was.
    Screen().Move(POINT{25, 95}).Press().Move(POINT{399, 199});
    EXPECT_EQ(window.CountChildren(), 4) << "the thumb is still held";
    Screen().Release();
    EXPECT_EQ(window.Position(), Position(800, 25));
    EXPECT_EQ(window.CountChildren(), 1) << "the mouse is elsewhere";
}

TEST(ScrollView, MovesWithoutBars)
{
    using Position = std::pair<int, int>;
    const TestStage stage;
    CWinApp application;
    // Made first, so that the other window, at the same place, gets the focus last. It serves
    // below to take the focus away.
    const ScrollStage elsewhere(C_Gui_ScrollView::ScrollBarKind::Unseen);
    const ScrollStage window(C_Gui_ScrollView::ScrollBarKind::Unseen);
    Screen().Move(POINT{50, 50});
    EXPECT_EQ(window.CountChildren(), 1);
    window.view->EaseTo(SB_HORZ, 100);
    Screen().Run();
    EXPECT_EQ(window.Position(), Position(100, 0));
    // No Run stands between the two calls, so the movement to 300 is still under way when the
    // message arrives. Ending at 0 shows that it does not resume.
    window.view->EaseTo(SB_HORZ, 300);
    window.view->SendMessage(WM_HSCROLL, SB_TOP);
    Screen().Run();
    EXPECT_EQ(window.Position(), Position(0, 0)) << "the user's bar ends it";
    window.view->ScrollToPosition({100, 0});
    Screen().Wheel(-1);
    EXPECT_EQ(window.Position(), Position(100, 15));

    // Half the system's double-click height is still a click and not a drag, so scrolling goes on
    // after the release.
    const LONG tremble = 50 + GetSystemMetrics(SM_CYDOUBLECLK) / 2;
    Screen().Move(POINT{50, 50}).Press(VK_MBUTTON).Move(POINT{50, tremble}).Release(VK_MBUTTON);
    EXPECT_NE(platform::WindowFromPoint({50, 50}), window.view->m_hWnd) << "a mark shows where the user has clicked";
    EXPECT_EQ(Screen().Pixel({50, 50}), 0u);
    EXPECT_EQ(Screen().Pixel({45, 45}), 0xFFFFFFu);
    // The mouse is straight below the mark, so x stays at 100 while y goes from 15 to 19.
    Screen().Move(POINT{50, 86}).Wait(100);
    EXPECT_EQ(window.Position(), Position(100, 19)) << "a tenth of the way to the anchor, twice";
    // This click ends the scrolling; the wait would otherwise move the view further.
    Screen().Click(POINT{50, 86}).Wait(100);
    EXPECT_EQ(window.Position(), Position(100, 19));
    // Here the mouse goes 36 pixels with the button held, which makes it a drag: the first wait
    // scrolls from 19 to 23, the second, after the release, does nothing.
    Screen().Move(POINT{50, 50}).Press(VK_MBUTTON).Move(POINT{50, 86}).Wait(100).Release(VK_MBUTTON).Wait(100);
    EXPECT_EQ(window.Position(), Position(100, 23)) << "only while the button is down";
    window.view->ScrollToPosition({100, 19});
    // No time passes between the move and the key, so the position must still be exactly 19.
    Screen().Wait(1000).Click(POINT{50, 50}, VK_MBUTTON).Move(POINT{50, 86});
    elsewhere.view->SetFocus();
    Screen().Key('A').Wait(100);
    EXPECT_EQ(window.Position(), Position(100, 19)) << "keys end it, wherever they go";
    window.view->SetFocus();
    // The content is now as wide as the view, so x falls back to 0. The mouse then moves
    // diagonally, yet just y changes, from 19 to 23.
    window.view->SetScrollSizes({200, 500});
    Screen().Wait(1000).Click(POINT{50, 50}, VK_MBUTTON).Move(POINT{86, 86}).Wait(100);
    EXPECT_EQ(window.Position(), Position(0, 23)) << "only where there is more to see";
}

TEST(ScrollView, PassesTheWheelOnWhenAllOfItIsSeen)
{
    const TestStage stage;
    CWinApp application;
    const ScrollStage window(C_Gui_ScrollView::ScrollBarKind::Unseen);
    auto* const inner = new C_Gui_ScrollView;
    inner->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 100, 50, window.view->m_hWnd, 0);
    // 50 x 20 fits into the inner view's 100 x 50, so it has nothing to scroll. It has both the
    // focus and the mouse, and the outer view moves by the notch's 15.
    inner->SetScrollSizes({50, 20});
    inner->SetFocus();
    Screen().Move(POINT{50, 25}).Wheel(-1);
    EXPECT_EQ(window.Position().second, 15);
}

TEST(ScrollBar, LooksAsBeforeWhenItsThumbWasLetGoBesideIt)
{
    const TestStage stage;
    CWinApp application;
    CWnd window;
    window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 400, 200, 0, 0);
    C_Gui__SnapshotScrollbar bar(true);
    bar.CreateBar(window.m_hWnd, &window);
    bar.SetWindowPos(0, 100, 0, 17, 200, SWP_SHOWWINDOW);
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    // A page of 50 in a range of 100 gives a thumb long enough to be hit at y = 50.
    info.nMax = 99;
    info.nPage = 50;
    bar.SetScrollInfo(SB_CTL, &info);
    const auto before = Screen().Run().Pixels(bar.m_hWnd);
    // The release at x = 150 is beside the bar, which ends at 117. As y does not change, the thumb
    // has to stay where it was, and only its look could differ.
    Screen().Move(POINT{108, 50}).Press().Move(POINT{150, 50}).Release();
    EXPECT_TRUE(Screen().Pixels(bar.m_hWnd) == before);
}

TEST(ScrollBar, RepeatsAlsoAfterAPressThatEndedBesideIt)
{
    class Counter : public CWnd
    {
    public:
        int lines = 0, pages = 0;

    private:
        // Counts the requests without moving the bar's position. The thumb therefore stays near
        // the top, and a press below it keeps asking for pages.
        void OnVScroll(UINT code, UINT, CWnd*) override
        {
            lines += code == SB_LINEDOWN;
            pages += code == SB_PAGEDOWN;
        }
    };
    const TestStage stage;
    CWinApp application;
    Counter window;
    window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 400, 200, 0, 0);
    C_Gui__SnapshotScrollbar bar(true);
    bar.CreateBar(window.m_hWnd, &window);
    bar.SetWindowPos(0, 100, 0, 17, 200, SWP_SHOWWINDOW);
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    info.nMax = 99;
    info.nPage = 10;
    bar.SetScrollInfo(SB_CTL, &info);
    constexpr POINT kArrow{108, 195};
    // The mouse leaves before the first repeat at 500 ms, so only the press itself counts.
    Screen().Move(kArrow).Press().Move(POINT{150, 50}).Wait(650).Release();
    EXPECT_EQ(std::exchange(window.lines, 0), 1) << "the mouse was elsewhere";
    // One line at once, then one after 500 and one after 600 ms; 650 ends before the next at 700.
    // The press before must not have stopped the repeating for good.
    Screen().Move(kArrow).Press().Wait(650).Release();
    EXPECT_EQ(window.lines, 3);
    Screen().Move(POINT{108, 150}).Press().Wait(650).Release();
    EXPECT_EQ(window.pages, 3) << "the thumb has not come to the mouse";
}

} // namespace
} // namespace client
