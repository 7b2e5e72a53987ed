// Windows that record their messages, each as a line: "C size 40 60" is from the window with the name C.
#pragma once

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/system/system_values.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

namespace platform {

using Lines = std::vector<std::string>;

// Collects the messages of its windows as lines that a test takes and compares. The window
// procedure has to be static, so the constructor leaves a pointer to the current test in sTest,
// through which Procedure reaches the lists and hooks. For a message it writes a line, calls
// mReact, looks for a result in mAnswers, and only then paints or uses the default handling.
class LoggingWindows : public ::testing::Test
{
protected:
    LoggingWindows()
    {
        sTest = this;
        WNDCLASS windowClass;
        windowClass.style = CS_DBLCLKS;
        windowClass.lpfnWndProc = Procedure;
        windowClass.lpszClassName = u"logging";
        RegisterClass(&windowClass);
    }

    // The windows still send messages when mStage destroys them. By then the locals that a test's
    // lambda captured are gone, so it must not be called any more.
    ~LoggingWindows() override { mReact = nullptr; }

    // The first letter of the text is the window's name.
    HWND Make(const char16_t* name, HWND parent, const RECT& rect, DWORD style = 0, COLORREF colour = 0xFFFFFF,
              DWORD exStyle = 0)
    {
        // Set before the call because the first message reaches Procedure during creation, and
        // that is where a new window gets its colour.
        mNextColour = colour;
        return CreateWindowEx(exStyle, u"logging", name, (parent ? WS_CHILD : WS_POPUP) | WS_VISIBLE | style, rect.left,
                              rect.top, rect.right - rect.left, rect.bottom - rect.top, parent, 0, 0, nullptr);
    }

    Lines Take() { return std::exchange(mLines, {}); }

    // Returns only these messages.
    Lines Take(std::initializer_list<const char*> wanted)
    {
        // This empties the list, so lines of other messages are lost and not kept for a later
        // call.
        Lines lines = Take();
        std::erase_if(lines, [&](const std::string& line) {
            // The name is one letter, so the message starts at 2: in "C size 40 60" the next space
            // is at 6 and 4 letters are taken. Without a second space the count is huge and substr
            // stops at the end of the line.
            const std::string message = line.substr(2, line.find(' ', 2) - 2);
            return std::find(wanted.begin(), wanted.end(), message) == wanted.end();
        });
        return lines;
    }

    std::function<void(HWND, UINT, WPARAM, LPARAM)> mReact; // called before the default handling
    std::map<UINT, LRESULT> mAnswers;                       // results that replace the default handling
    std::map<HWND, COLORREF> mColours;

private:
    static std::string NameOf(HWND window)
    {
        // Looking with find adds no entry. The dash stands for 0 as well as for a window that has
        // had no message yet.
        const auto known = sTest->mNames.find(window);
        return known == sTest->mNames.end() ? "-" : known->second;
    }

    // An empty result means that no line is written. WM_PAINT is not here because its line needs
    // the area, which Procedure knows only after BeginPaint.
    static std::string Describe(UINT message, WPARAM wParam, LPARAM lParam)
    {
        const auto point = [&] {
            return std::to_string(GET_X_LPARAM(lParam)) + " " + std::to_string(GET_Y_LPARAM(lParam));
        };
        switch (message) {
        case WM_NCCALCSIZE: return "calcsize";
        case WM_CREATE: return "create";
        case WM_SIZE: return "size " + point();
        case WM_MOVE: return "move " + point();
        case WM_SHOWWINDOW: return wParam ? "show" : "hide";
        case WM_WINDOWPOSCHANGING: return "changing";
        case WM_WINDOWPOSCHANGED: return "changed";
        case WM_DESTROY: return "destroy";
        case WM_NCDESTROY: return "gone";
        case WM_ACTIVATE: return "activate " + std::to_string(LOWORD(wParam));
        case WM_ACTIVATEAPP: return "program " + std::to_string(wParam);
        case WM_SETFOCUS: return "focus " + NameOf(static_cast<HWND>(wParam));
        case WM_KILLFOCUS: return "blur " + NameOf(static_cast<HWND>(wParam));
        case WM_CAPTURECHANGED: return "capture " + NameOf(static_cast<HWND>(lParam));
        case WM_PARENTNOTIFY: return "notify " + point();
        case WM_MOUSEACTIVATE: return "mouseactivate";
        case WM_SETCURSOR: return "setcursor " + NameOf(static_cast<HWND>(wParam));
        case WM_MOUSEMOVE: return "over " + point();
        case WM_MOUSELEAVE: return "leave";
        case WM_LBUTTONDOWN: return "down " + point();
        case WM_LBUTTONDBLCLK: return "double " + point();
        case WM_LBUTTONUP: return "up " + point();
        // The turn is in the high word of wParam and is signed: one notch towards the user gives
        // -120.
        case WM_MOUSEWHEEL: return "wheel " + std::to_string(GET_Y_LPARAM(static_cast<LPARAM>(wParam)));
        case WM_CONTEXTMENU: return "menu " + point();
        case WM_KEYDOWN: return "key " + std::to_string(wParam);
        case WM_SYSKEYDOWN: return "syskey " + std::to_string(wParam);
        case WM_CHAR: return "char " + std::to_string(wParam);
        case WM_HELP: return "help";
        case WM_SYSCOMMAND: return "command " + std::to_string(wParam) + " " + std::to_string(lParam);
        case WM_CLOSE: return "close";
        case WM_TIMER: return "timer " + std::to_string(wParam);
        case WM_USER: return "user " + std::to_string(wParam);
        default: return {};
        }
    }

    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
    {
        // Insertions don't move the elements of a map, so this reference still holds after mReact
        // has made other windows.
        std::string& name = sTest->mNames[window];
        if (name.empty()) {
            // DefWindowProc is asked directly, since a sent WM_GETTEXT would come back here with
            // the name still empty and never end. The two characters are one letter and the
            // terminator.
            WCHAR first[2] = {};
            DefWindowProc(window, WM_GETTEXT, 2, reinterpret_cast<LPARAM>(first));
            name = static_cast<char>(first[0]);
            sTest->mColours[window] = sTest->mNextColour;
        }
        if (const std::string line = Describe(message, wParam, lParam); !line.empty())
            sTest->mLines.push_back(name + " " + line);
        if (sTest->mReact)
            sTest->mReact(window, message, wParam, lParam);
        // The line is written and mReact has run even when a result is set. One for WM_PAINT also
        // skips the painting below.
        if (const auto answer = sTest->mAnswers.find(message); answer != sTest->mAnswers.end())
            return answer->second;
        if (message != WM_PAINT || wParam)
            return DefWindowProc(window, message, wParam, lParam);
        PAINTSTRUCT paint;
        const HDC dc = BeginPaint(window, &paint);
        const RECT& area = paint.rcPaint;
        // Written after BeginPaint, so the area includes what mReact marked during this message.
        sTest->mLines.push_back(name + " paint " + std::to_string(area.left) + " " + std::to_string(area.top) + " " +
                                std::to_string(area.right) + " " + std::to_string(area.bottom));
        const HBRUSH brush = CreateSolidBrush(sTest->mColours[window]);
        RECT client;
        GetClientRect(window, &client);
        FillRect(dc, &client, brush);
        DeleteObject(brush);
        EndPaint(window, &paint);
        return 0;
    }

    static inline LoggingWindows* sTest = nullptr;
    Lines mLines;
    std::map<HWND, std::string> mNames;
    COLORREF mNextColour = 0;

protected:
    TestStage mStage; // declared last, so that the windows are destroyed first
};

} // namespace platform
