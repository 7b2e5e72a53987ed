/*
 * Receives the tool's messages on a thread of its own and hands them to the handler on the thread
 * that called Connect. The listener waits for the first message itself, then starts its thread,
 * which queues each further message and wakes a hidden window that takes them out one by one. The
 * calling thread must therefore run a message loop, and must also be the one that destroys the
 * link.
 */
#include "testlink/tool_link.h"

#include "platform/framework/wnd.h"

#include <deque>
#include <mutex>
#include <thread>

namespace client {

class C_ToolLink::C_Listener : public CWnd
{
public:
    explicit C_Listener(Handler handler)
        : mHandler(std::move(handler))
    {
    }
    ~C_Listener() override
    {
        // Shutdown ends the receive in which the thread waits, otherwise join would not return.
        // The window goes last, as the thread posts to its handle until it ends.
        mSocket.Shutdown();
        if (mThread.joinable())
            mThread.join();
        if (m_hWnd)
            DestroyWindow();
    }

    bool Start(const std::string& path, int patience)
    {
        if (!CreateEx(0, nullptr, u"", WS_POPUP, 0, 0, 0, 0, 0, 0) || !mSocket.Connect(path))
            return false;
        mSocket.SetReceiveTimeout(patience);
        const auto first = ReceiveRecorderAction(mSocket);
        if (!first)
            return false;
        mSocket.SetReceiveTimeout(0);
        // The first message is handled before the thread exists, so it comes ahead of those in the
        // queue.
        mHandler(*first);
        mThread = std::thread([this, window = m_hWnd] { Listen(window); });
        return true;
    }

    platform::LocalSocket mSocket;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != kActionCame)
            return CWnd::WindowProc(message, wParam, lParam);
        std::optional<S_RecorderAction> action;
        {
            const std::scoped_lock guard(mLock);
            if (mActions.empty())
                return 0;
            action = std::move(mActions.front());
            mActions.pop_front();
        }
        // The lock is released by now, so a slow handler does not keep the thread from queueing.
        mHandler(*action);
        return 0;
    }

private:
    static constexpr UINT kActionCame = WM_USER + 1;

    void Listen(HWND window)
    {
        while (auto action = ReceiveRecorderAction(mSocket)) {
            {
                const std::scoped_lock guard(mLock);
                mActions.push_back(std::move(*action));
            }
            platform::PostMessage(window, kActionCame, 0, 0);
        }
    }

    const Handler mHandler;
    std::thread mThread;
    std::mutex mLock;
    std::deque<S_RecorderAction> mActions;
};

C_ToolLink::C_ToolLink() = default;
C_ToolLink::~C_ToolLink() = default;

bool C_ToolLink::Connect(const C_StringU& path, Handler handler, int patience)
{
    auto listener = std::make_unique<C_Listener>(std::move(handler));
    if (!listener->Start(std::string(path.ToStringA().GetView()), patience))
        return false;
    mListener = std::move(listener);
    return true;
}

bool C_ToolLink::Send(const S_RecorderAction& action)
{
    return mListener && SendRecorderAction(mListener->mSocket, action);
}

} // namespace client
