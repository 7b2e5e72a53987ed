// A page in the helper program, as the client sees it. All pages of a client share one helper, which starts with the
// first page and ends with the client. After it has died, it starts again.
#pragma once

#include "embedding/web/page_message.h"

#include "platform/system/types.h"

#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace client {

class C_PageLink
{
public:
    // Messages of the page post `wakeUp` to the window, on the window's thread. On a display the page fills the window
    // and gets the mouse while `takesMouse` returns true; without one, its pictures can be requested. `address` tells
    // which user's login the page will have.
    C_PageLink(platform::HWND window, platform::UINT wakeUp, int width, int height, const std::string& address,
               std::function<bool()> takesMouse);
    ~C_PageLink();
    C_PageLink(const C_PageLink&) = delete;
    C_PageLink& operator=(const C_PageLink&) = delete;

    bool IsOnDisplay() const { return mbOnDisplay; }

    void Send(pages::Say what, std::array<int32_t, 4> numbers = {}, std::vector<std::string> texts = {},
              int32_t ticket = 0);
    // Waits for the answer. Nothing when the page does not answer in time or opens a dialog. Questions of the page go
    // to `onQuestion` meanwhile, because the page may answer only after them.
    std::optional<pages::Message> Ask(pages::Say what, std::vector<std::string> texts,
                                      std::chrono::milliseconds patience,
                                      const std::function<void(const pages::Message&)>& onQuestion);
    // Asks without waiting. The answer comes from TakeNews, with the returned number as its ticket.
    int32_t AskLater(pages::Say what, std::vector<std::string> texts = {});
    // The next message of the page. Say::Crashed with a text means that there is no helper, for the reason in the text.
    std::optional<pages::Message> TakeNews();
    // Why this machine can't show pages at all; empty while no reason is known.
    static std::string GetObstacle();
    // The next page starts a program of its own. Tests need this when they replace the program.
    static void ForgetProgram();

private:
    struct S_Inbox;
    class C_Helper;

    const platform::HWND mWindow;
    const std::shared_ptr<S_Inbox> mInbox;
    const std::shared_ptr<C_Helper> mHelper;
    const bool mbOnDisplay;
    const int32_t mPage;
    int32_t mLastTicket = 0;
};

} // namespace client
