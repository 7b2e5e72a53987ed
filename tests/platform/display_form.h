// A form on a real X server, with the tools of other programs beside it.
#pragma once

#include "display_of_test.h"

#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/display/display.h"
#include "platform/display/memory.h"
#include "platform/display/x11.h"
#include "platform/draw/bitmap.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <functional>
#include <future>
#include <span>
#include <thread>

namespace platform::x11_test {

using std::chrono::steady_clock;

inline int pressed = 0;       // clicks on buttons of a form
inline int menusAsked = 0;    // menus that were opened by key
inline std::string heardKeys; // keys that arrived: their numbers, and the characters that they type
inline RECT placeAtEnd;       // the place after the user's last move of a window

inline LRESULT FormProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    pressed += message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED;
    menusAsked += message == WM_SYSCOMMAND && wParam == SC_KEYMENU;
    const bool isModifier = wParam >= VK_SHIFT && wParam <= VK_MENU;
    if ((message == WM_KEYDOWN || message == WM_SYSKEYDOWN) && !isModifier)
        heardKeys += (GetKeyState(VK_CONTROL) < 0 ? "Ctrl " : "") + std::to_string(wParam) + " ";
    if (message == WM_SYSCHAR)
        heardKeys += "Alt ";
    if (message == WM_CHAR || message == WM_SYSCHAR)
        heardKeys += Utf8FromWide(std::u16string(1, static_cast<char16_t>(wParam))) + " ";
    if (message == WM_EXITSIZEMOVE)
        GetWindowRect(window, &placeAtEnd);
    return DefWindowProc(window, message, wParam, lParam);
}

class X11 : public ::testing::Test
{
protected:
    explicit X11(const std::vector<std::string>& options = {})
        : mServer(options)
    {
    }
    void SetUp() override
    {
        ASSERT_TRUE(UseX11Display(mServer.Name().c_str()));
        menusAsked = 0;
        RegisterControls();
        WNDCLASS form;
        form.lpfnWndProc = FormProcedure;
        form.hbrBackground = COLOR_BTNFACE + 1;
        form.hCursor = LoadCursor(0, IDC_ARROW);
        form.hIcon = LoadIcon(0, IDI_INFORMATION);
        form.lpszClassName = u"x11 form";
        RegisterClass(&form);
    }
    void TearDown() override
    {
        while (const HWND window = GetWindow(GetDesktopWindow(), GW_CHILD))
            DestroyWindow(window);
        SetDisplay(nullptr);
        ResetSystemValues();
    }

    // The program starts after the window manager, as on every desktop. False: openbox or wmctrl is missing.
    bool StartWithManager()
    {
        mServer.StartManager();
        if (!Until([&] { return Run("wmctrl -l && echo ready") == "ready\n"; }))
            return false;
        Settle(); // the window manager misses windows that appear while it starts
        return UseX11Display(mServer.Name().c_str());
    }

    static HWND MakeForm(const WCHAR* title, const RECT& rect, HWND owner = 0)
    {
        return CreateWindow(u"x11 form", title, WS_OVERLAPPEDWINDOW | WS_VISIBLE, rect.left, rect.top,
                            rect.right - rect.left, rect.bottom - rect.top, owner, 0, 0, nullptr);
    }

    // Handles messages until the condition is true. False after five seconds.
    static bool Until(const std::function<bool()>& isTrue)
    {
        const auto end = steady_clock::now() + std::chrono::seconds(5);
        while (!isTrue()) {
            if (steady_clock::now() > end)
                return false;
            MSG message;
            while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
                TranslateMessage(&message);
                DispatchMessage(&message);
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    static bool UntilPlaced(HWND window, const RECT& place)
    {
        return Until([&] {
            RECT now;
            return GetWindowRect(window, &now) && now == place;
        });
    }
    // Waits longer than the display waits for answers of a window manager.
    static void Settle()
    {
        const auto end = steady_clock::now() + std::chrono::milliseconds(400);
        Until([&] { return steady_clock::now() > end; });
    }
    static std::string Text(HWND window)
    {
        WCHAR text[200];
        return Utf8FromWide({text, static_cast<size_t>(GetWindowText(window, text, 200))});
    }

    // Runs another program, after the drawing of this one has reached the server.
    std::string Run(const std::string& command) const
    {
        FinishX11Drawing();
        return mServer.Run(command);
    }

    // Runs another program while this one handles messages.
    void RunBeside(const std::string& command) const
    {
        const auto output = std::async(std::launch::async, [&] { return Run(command); });
        Until([&] { return output.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    }

    void ScrollWhatTheServerHas() const; // in display_x11.cpp

    DisplayOfTest mServer;
};

inline Picture ReadPng(const std::string& file)
{
    std::ifstream input(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(input), {}};
    Picture picture;
    EXPECT_TRUE(DecodePng(std::as_bytes(std::span(bytes)), &picture));
    return picture;
}

} // namespace platform::x11_test
