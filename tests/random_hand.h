// The dice and the story of an outcome (outcomes.h), and a user who fills in whatever dialogs and menus open meanwhile.
//
//     RandomHand hand(7);
//     hand.StayInLoops();          // from now on, dialogs are filled in and closed at random
//     hand.Tell("a line of the outcome");
//     hand.Tell(hand.Screen());    // a digest of what is seen
#pragma once

#include "tests/chance.h"
#include "tests/outcomes.h"

#include "platform/controls/controls.h"
#include "platform/controls/tab.h"
#include "platform/dialog/choices.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/input.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <cstdlib>
#include <string>
#include <vector>

class RandomHand : public Chance
{
public:
    using Chance::Chance;

    void Tell(const std::string& line) { mStory += line + '\n'; }
    const std::string& GetStory() const { return mStory; }

    // A digest of the whole screen, or of one window. PICTURES=/tmp/p keeps the pictures.
    std::string Screen(platform::HWND window = 0)
    {
        if (const char* const folder = std::getenv("PICTURES"))
            platform::Screen().Picture(folder + ("/" + std::to_string(++sPictures)) + ".png", window);
        uint64_t sum = 1;
        for (const uint32_t pixel : platform::Screen().Pixels(window))
            sum = (sum ^ pixel) * 0x9E3779B97F4A7C15u + (sum >> 32);
        return DigestOf(&sum, sizeof sum);
    }

    // Dialogs, menus and drags have loops of their own. The user goes on there, and leaves each after some steps.
    void StayInLoops()
    {
        platform::Screen().Later([this] {
            StayInLoops();
            ActInLoop();
        });
    }
    void BeginStep() { mLeft = 2 + UpTo(10); } // so many acts in the loops of the next step

private:
    void ActInLoop()
    {
        using namespace platform;
        constexpr int kTabs = 90; // of the editors' dialogs
        const HWND dialog = GetActiveWindow();
        if (dialog != mDialog) {
            mDialog = dialog;
            if (const HWND tabs = GetDlgItem(dialog, kTabs)) { // dialogs open on the page of the last time
                SetFocus(tabs);
                SendMessage(tabs, TCM_SETCURSEL, static_cast<WPARAM>(UpTo(SendMessage(tabs, TCM_GETITEMCOUNT, 0, 0))),
                            0);
                NMHDR notice{.hwndFrom = tabs, .idFrom = kTabs, .code = TCN_SELCHANGE};
                SendMessage(dialog, WM_NOTIFY, kTabs, reinterpret_cast<LPARAM>(&notice));
            }
        }
        if (--mLeft < 0) {
            platform::Screen().Key(mLeft % 4 == -1 ? VK_RETURN : VK_ESCAPE); // each menu inside of another takes one
            return;
        }
        std::vector<HWND> parts;
        for (HWND part = GetWindow(dialog, GW_CHILD); part; part = GetWindow(part, GW_HWNDNEXT))
            if (IsWindowVisible(part) && IsWindowEnabled(part) && GetDlgCtrlID(part) != kTabs)
                parts.push_back(part);
        if (parts.size() < 2 || OneIn(8)) { // a menu, a drag, or a message
            const int key = One({VK_DOWN, VK_DOWN, VK_RIGHT, VK_RETURN});
            Tell("  key " + std::to_string(key) + ' ' + Screen());
            platform::Screen().Key(key);
            return;
        }
        const HWND part = Pick(parts);
        platform::Screen().Click(part);
        const int what = UpTo(4);
        if (what == 0)
            platform::Screen().Key(One({VK_DOWN, VK_UP, VK_SPACE}));
        else if (what < 3 && GetFocus() == part)
            platform::Screen()
                .Key('A', {VK_CONTROL})
                .Type(One({u"1", u"2,5", u"0", u"0,3", u"12", u"-1", u"200", u"x"}));
        Tell("  part " + std::to_string(GetDlgCtrlID(part)) + ' ' + std::to_string(what) + ' ' + Screen(dialog));
    }

    std::string mStory;
    int mLeft = 0;
    static inline int sPictures = 0;
    platform::HWND mDialog = 0;
};
