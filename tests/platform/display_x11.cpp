// The same windows on a real X server, among other programs.
#include "display_server.h"

#include "platform/controls/controls.h"
#include "platform/display/x11.h"
#include "platform/draw/bitmap.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/testing/stage.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <thread>

namespace platform {
namespace {

using std::chrono::steady_clock;

class X11 : public ::testing::Test
{
protected:
    void SetUp() override
    {
        if (!mServer.IsRunning())
            GTEST_SKIP() << "no X server can be started here: Xvfb is missing or fails";
        ASSERT_TRUE(UseX11Display(mServer.Name().c_str()));
        RegisterControls();
        WNDCLASS form;
        form.lpfnWndProc = DefWindowProc;
        form.hbrBackground = COLOR_BTNFACE + 1;
        form.hCursor = LoadCursor(0, IDC_ARROW);
        form.lpszClassName = u"x11 form";
        RegisterClass(&form);
    }
    void TearDown() override
    {
        for (HWND window = GetWindow(GetDesktopWindow(), GW_CHILD); window; window = GetWindow(GetDesktopWindow(), GW_CHILD))
            DestroyWindow(window);
        SetDisplay(nullptr);
        ResetSystemValues();
    }

    // Handles messages until something has come true.
    static bool Until(const std::function<bool()>& isTrue)
    {
        const auto end = steady_clock::now() + std::chrono::seconds(5);
        while (!isTrue()) {
            if (steady_clock::now() > end)
                return false;
            HandleAll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    static void HandleAll()
    {
        MSG message;
        while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    static std::u16string Text(HWND window)
    {
        WCHAR text[200];
        return {text, static_cast<size_t>(GetWindowText(window, text, 200))};
    }

    // The screen as the server shows it.
    Picture Shot(const std::string& file = "/tmp/x11_test.png")
    {
        HandleAll();
        FinishX11Drawing();
        mServer.Run("import -window root png24:" + file);
        Picture picture;
        FILE* const input = fopen(file.c_str(), "rb");
        std::vector<std::byte> bytes(8 << 20);
        bytes.resize(input ? fread(bytes.data(), 1, bytes.size(), input) : 0);
        if (input)
            fclose(input);
        EXPECT_TRUE(DecodePng(bytes, &picture));
        return picture;
    }

    VirtualServer mServer;
};

TEST_F(X11, ShowsAFormAndTakesWhatIsTypedThere)
{
    const HWND form = CreateWindow(u"x11 form", u"\u00DCbersicht", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 80, 400, 300, 0, 0, 0, nullptr);
    const HWND field = CreateWindow(WC_EDIT, u"", WS_CHILD | WS_VISIBLE | WS_BORDER, 20, 20, 200, 24, form, 1, 0, nullptr);
    CreateWindow(WC_BUTTON, u"Speichern", WS_CHILD | WS_VISIBLE, 20, 60, 100, 28, form, 2, 0, nullptr);
    Shot("/tmp/shot1.png");
    mServer.Run("xdotool mousemove 160 140 click 1");
    ASSERT_TRUE(Until([&] { return GetFocus() == field; }));
    mServer.Run("xdotool key adiaeresis shift+x dead_acute e at");
    EXPECT_TRUE(Until([&] { return Text(field).size() >= 4; })) << Utf8FromWide(Text(field));
    EXPECT_EQ(Utf8FromWide(Text(field)), "\u00E4X\u00E9@");
    Shot("/tmp/shot2.png");
}

} // namespace
} // namespace platform
