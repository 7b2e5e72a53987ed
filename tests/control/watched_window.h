// A window that must stay responsive while the client works: another thread checks whether it is still painted.
#pragma once

#include "platform/framework/wnd.h"
#include "platform/testing/screen.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace client {

class WatchedWindow : public platform::CWnd
{
public:
    WatchedWindow()
    {
        CreateEx(0, nullptr, u"Window", platform::WS_POPUP | platform::WS_VISIBLE, 0, 0, 50, 50, 0, 0);
        platform::Screen().Run();
    }

    // Can be called from any thread. Returns false when the window was not painted for a few seconds.
    bool IsPaintedAgain(int times = 1)
    {
        const int wanted = mPaints + times;
        for (int i = 0; i < 200 && mPaints < wanted; ++i) {
            platform::InvalidateRect(m_hWnd, nullptr, platform::FALSE);
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        return mPaints >= wanted;
    }

protected:
    void OnPaint() override
    {
        ++mPaints;
        platform::ValidateRect(m_hWnd, nullptr);
    }

private:
    std::atomic<int> mPaints{0};
};

} // namespace client
