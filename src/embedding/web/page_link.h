// A page in the helper program, as the client sees it. All pages of the process share one helper; it starts with the
// first, and again when it has died.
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
    // What the page says wakes the window with that message, in its own thread. The page fills the window when the
    // display has a place for that, and gets the mouse while `takesMouse` says so; else its pictures can be fetched.
    // The address tells which user's page it will be.
    C_PageLink(platform::HWND window, platform::UINT wakeUp, int width, int height, const std::string& address,
               std::function<bool()> takesMouse);
    ~C_PageLink();
    C_PageLink(const C_PageLink&) = delete;
    C_PageLink& operator=(const C_PageLink&) = delete;

    bool IsOnDisplay() const { return mbOnDisplay; }

    void Send(pages::Say what, std::array<int32_t, 4> numbers = {}, std::vector<std::string> texts = {},
              int32_t ticket = 0);
    // Waits for the answer; none when the page does not give one in time, or opens a dialog. What the page itself asks
    // goes to `onQuestion` meanwhile, since the answer may wait for that.
    std::optional<pages::Message> Ask(pages::Say what, std::vector<std::string> texts,
                                      std::chrono::milliseconds patience,
                                      const std::function<void(const pages::Message&)>& onQuestion);
    // The same without waiting: the answer comes with the news, under this number.
    int32_t AskLater(pages::Say what, std::vector<std::string> texts = {});
    // What the page has said, one by one. Say::Died with a text: there is no helper any more, for that reason.
    std::optional<pages::Message> TakeNews();
    // Why this machine shows no pages, however often somebody tries; empty as long as nothing speaks against them.
    static std::string GetObstacle();

private:
    struct S_Inbox;
    class C_Helper;

    const platform::HWND mWindow;
    const std::shared_ptr<S_Inbox> mInbox;
    std::shared_ptr<C_Helper> mHelper;
    bool mbOnDisplay = false;
    int32_t mPage = 0;
    int32_t mLastTicket = 0;
};

} // namespace client
