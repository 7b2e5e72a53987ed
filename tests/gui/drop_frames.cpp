// Windows that drop down under a field.
#include "gui/drop_frame.h"
#include "gui/shadow.h"

#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Drops a frame from an anchor and surrounds a window with a shadow, then looks at the real
// windows that result. DropField plays both the owner, which gives anchor, size and colours, and
// the child, which gives the window inside the frame. The frame calls back when it is attached and
// when it is closed, so a field has to outlive its dialog.
class DropField : public I_Gui__FrameDialogOwner, public I_Gui__FrameDialogChild
{
public:
    explicit DropField(const RECT& anchor)
        : mAnchor(anchor)
    {
    }

    RECT GetDropAnchor() const override { return mAnchor; }
    SIZE GetDropSize() const override { return {100, 80}; }
    void OnDropAttached(C_Gui__FrameDialog& dialog) override
    {
        // A child window needs its parent at creation, so the list can be made only now that the
        // frame has its window. It starts hidden and without a size.
        mList.CreateEx(0, nullptr, u"List", WS_CHILD, 0, 0, 0, 0, dialog.m_hWnd, 0);
    }
    void OnDropClosed() override { ++closed; }
    COLORREF GetDropFrameColour() const override { return 0x804020; }
    COLORREF GetDropBackColour() const override { return 0xFFFFFF; }
    HWND GetChildWindow() const override { return mList.m_hWnd; }

    // A count and not a flag, so that being told twice would be noticed.
    int closed = 0;

private:
    const RECT mAnchor;
    CWnd mList;
};

// The frame adds one pixel on each side, so a height of 80 becomes 82. Under the first anchor it
// begins at 120. Under the second it would reach down to 1020 + 82 = 1102, so it goes up and
// begins at 1000 - 82 = 918. Both times its right edge meets that of the anchor.
TEST(FrameDialog, DropsToWhereThereIsRoom)
{
    TestStage stage;
    const LONG low = 1000;
    struct
    {
        RECT anchor;
        bool up;
        LONG top;
    } cases[] = {{{200, 100, 400, 120}, false, 120}, {{200, low, 400, low + 20}, true, low - 82}};
    for (const auto& c : cases) {
        DropField field(c.anchor);
        C_Gui__FrameDialog dialog(field, field);
        dialog.CreateDropDownWindow();
        EXPECT_EQ(dialog.DropsUp(), c.up);
        EXPECT_EQ(dialog.WindowRect().top, c.top);
        EXPECT_EQ(dialog.WindowRect().right, 400);
        Screen().Wait(300);
        // The list has the mouse while it is down, so presses outside of it are noticed too.
        EXPECT_EQ(GetCapture(), field.GetChildWindow());
        dialog.DestroyWindow();
        EXPECT_EQ(field.closed, 1);
    }
}

TEST(Shadow, IsSeenOnlyWithItsWindow)
{
    const TestStage stage;
    CWnd window;
    window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 100, 100, 200, 100, 0, 0);
    const C_Gui__Shadow shadow(window.m_hWnd, true);
    // The shadow consists of four strips, separate windows owned by the one they surround. They
    // are found by walking through all windows of the same level and counting the visible ones
    // with that owner.
    const auto countStrips = [&] {
        int count = 0;
        for (HWND other = platform::GetWindow(window.m_hWnd, GW_HWNDFIRST); other;
             other = platform::GetWindow(other, GW_HWNDNEXT))
            count += platform::IsWindowVisible(other) && platform::GetWindow(other, GW_OWNER) == window.m_hWnd;
        return count;
    };
    EXPECT_EQ(countStrips(), 4);
    // The message goes to the window, not to the shadow, which has to follow what its window is
    // told.
    window.SendMessage(WM_ACTIVATEAPP, FALSE);
    EXPECT_EQ(countStrips(), 0) << "the user works with another program";
    window.SendMessage(WM_ACTIVATEAPP, TRUE);
    EXPECT_EQ(countStrips(), 4);
    window.ShowWindow(SW_MINIMIZE);
    EXPECT_EQ(countStrips(), 0);
}

// The window is destroyed while it handles a message that the shadow follows too. The shadow must
// cope with that, both during the message and when it is destroyed itself.
TEST(Shadow, GoesWithAWindowThatClosesItself)
{
    class Popup : public CWnd
    {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // Only losing activation, with a wParam of zero, closes the window. Everything else
            // takes the usual way.
            if (message != WM_ACTIVATE || wParam)
                return CWnd::WindowProc(message, wParam, lParam);
            DestroyWindow();
            // The base class isn't called any more, since the window no longer exists.
            return 0;
        }
    };
    const TestStage stage;
    Popup popup;
    popup.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, 100, 100, 200, 100, 0, 0);
    const C_Gui__Shadow shadow(popup.m_hWnd, true);
    popup.SendMessage(WM_ACTIVATE, WA_INACTIVE);
    EXPECT_FALSE(popup.m_hWnd);
}

} // namespace
} // namespace client
