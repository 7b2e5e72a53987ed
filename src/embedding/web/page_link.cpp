/*
 * Connects each page of the client with a helper program that pages share. A link registers an
 * inbox with the helper under a page number and sends its requests with that number; what comes
 * back is sorted into the inboxes by the same number, and each arrival posts a wake-up to the
 * window. The window then fetches messages with TakeNews, while Ask waits for one particular
 * answer and leaves unrelated messages in place. When the helper ends, the registered inboxes get
 * a Crashed message. Where locks nest, the order is that of the last helper, then the helper's
 * own, then the inbox's.
 */
#include "embedding/web/page_link.h"

#include "embedding/web/page_program.h"

#include "platform/window/guests.h"
#include "platform/window/queue.h"

#include <algorithm>
#include <cstdio>
#include <deque>
#include <map>
#include <mutex>
#include <unistd.h>

namespace client {

using pages::Message;
using pages::Say;

// --- Messages of a page ---------------------------------------------------------------------------------------------

struct C_PageLink::S_Inbox
{
    const platform::HWND window;
    const platform::UINT wakeUp;
    std::mutex lock;
    std::deque<Message> news;

    void Add(Message message)
    {
        {
            const std::lock_guard guard(lock);
            news.push_back(std::move(message));
        }
        // Posted after the lock is released, so that a window that reacts at once does not have to
        // wait for it.
        platform::PostMessage(window, wakeUp, 0, 0);
    }
};

// --- The helper -----------------------------------------------------------------------------------------------------

class C_PageLink::C_Helper : public std::enable_shared_from_this<C_Helper>
{
public:
    // Returns the running helper or starts a new one.
    static std::shared_ptr<C_Helper> Get()
    {
        const std::string display = platform::GuestDisplay();
        auto& [lock, helper] = Last();
        const std::lock_guard guard(lock);
        // A helper is bound to the display it was started with, so a changed display needs a new
        // one. Links to the old helper keep it alive through their own pointers.
        if (!helper || helper->HasEnded() || helper->mDisplay != display)
            helper = std::make_shared<C_Helper>(display);
        return helper;
    }
    static void ForgetLast()
    {
        auto& [lock, helper] = Last();
        const std::lock_guard guard(lock);
        // Drops only this reference: existing links keep their helper, and the next link starts a
        // new one.
        helper = nullptr;
    }
    static std::string GetLastObstacle()
    {
        auto& [lock, helper] = Last();
        const std::lock_guard guard(lock);
        // Empty while the helper runs, when there is none, and when it ended without a known
        // cause.
        return helper && helper->HasEnded() ? helper->FindObstacle() : std::string();
    }

    explicit C_Helper(const std::string& display)
        : mDisplay(display)
        , mProgram(
              StartPageProgram(display, {[this](Message message) { Receive(std::move(message)); }, [this] { End(); }}))
    {
    }

    bool IsOnDisplay() const { return !mDisplay.empty(); }
    void Send(const Message& message) { mProgram->Send(message); }
    bool WaitUntil(const std::function<bool()>& hasCome, std::chrono::milliseconds patience)
    {
        return mProgram->WaitUntil(hasCome, patience);
    }

    int32_t Add(const std::shared_ptr<S_Inbox>& inbox)
    {
        const std::lock_guard guard(mLock);
        // Numbers start at 1 and are not reused within one helper, so a late message for a removed
        // page cannot reach a newer one.
        mInboxes[++mLastPage] = inbox;
        // End has already gone through the inboxes by then, so a page that is added later must be
        // told here. Both run under mLock, so a page gets the message from one of them and not
        // from both.
        if (mbEnded)
            inbox->Add(CrashMessage());
        return mLastPage;
    }
    void Remove(int32_t page)
    {
        const std::lock_guard guard(mLock);
        mInboxes.erase(page);
    }

private:
    struct S_Last
    {
        std::mutex lock;
        std::shared_ptr<C_Helper> helper;
    };
    static S_Last& Last()
    {
        static S_Last last;
        return last;
    }

    bool HasEnded()
    {
        const std::lock_guard guard(mLock);
        return mbEnded;
    }

    void Receive(Message message)
    {
        const std::lock_guard guard(mLock);
        // Any message proves that the program could start, which FindObstacle uses to tell a
        // failed start from a later end.
        mbHasReceived = true;
        if (message.say == Say::Refuse) {
            // Kept until the program ends, when it becomes the text of the Crashed message.
            mReason = message.Text();
        } else if (message.say == Say::Warn) {
            std::fprintf(stderr, "%s\n", message.Text().c_str());
        } else if (const auto found = mInboxes.find(message.page); found != mInboxes.end()) {
            found->second->Add(std::move(message));
        }
    }

    void End()
    {
        const std::lock_guard guard(mLock);
        mbEnded = true;
        for (const auto& [page, inbox] : mInboxes)
            inbox->Add(CrashMessage());
    }

    // Goes from the most certain cause to the least: the program's own reason, a missing
    // executable, then a program that never sent anything. It must not lock mLock, because Add and
    // End call it while they hold that mutex.
    std::string FindObstacle() const
    {
        if (!mReason.empty())
            return mReason;
        if (access(GetPageProgramPath().c_str(), X_OK) != 0)
            return "It was built without the package libwebkit2gtk-4.1-dev.";
        return mbHasReceived ? "" : "Its program does not start: is the package libwebkit2gtk-4.1-0 installed?";
    }
    Message CrashMessage() const
    {
        const std::string obstacle = FindObstacle();
        return {Say::Crashed,
                0,
                0,
                {},
                {obstacle.empty() ? "Its program has ended. Click here to start it again." : obstacle}};
    }

    const std::string mDisplay; // empty: the helper only draws pictures
    std::mutex mLock;
    std::map<int32_t, std::shared_ptr<S_Inbox>> mInboxes;
    int32_t mLastPage = 0;
    std::string mReason;
    bool mbHasReceived = false;
    bool mbEnded = false;
    // The last member, since its callbacks use the others until it is destroyed.
    const std::unique_ptr<I_PageProgram> mProgram;
};

// --- One page -------------------------------------------------------------------------------------------------------

C_PageLink::C_PageLink(platform::HWND window, platform::UINT wakeUp, int width, int height, const std::string& address,
                       std::function<bool()> takesMouse)
    : mWindow(window)
    , mInbox(new S_Inbox{window, wakeUp, {}, {}})
    , mHelper(C_Helper::Get())
    , mbOnDisplay(mHelper->IsOnDisplay())
    , mPage(mHelper->Add(mInbox))
{
    // The inbox is registered before this is sent, so the first reply already finds it.
    Send(Say::Open, {width, height}, {address});
    if (!mbOnDisplay)
        return;
    // The callback holds its own copies of the helper and the page number, so it does not depend
    // on this object.
    platform::AddGuest(
        window,
        [helper = mHelper, page = mPage](unsigned long place) {
            // The window id is split into a low and a high half of 32 bits: 0x100000002 is sent as
            // 2 and 1.
            helper->Send({Say::PutInto, page, 0, {static_cast<int32_t>(place), static_cast<int32_t>(place >> 32)}, {}});
        },
        std::move(takesMouse));
}

C_PageLink::~C_PageLink()
{
    // Messages are delivered under the lock that Remove takes, so after it the helper adds nothing
    // more to this inbox.
    mHelper->Remove(mPage);
    Send(Say::Close);
    mInbox->Add({Say::Crashed, 0, 0, {}, {}}); // wakes a caller that still waits in Ask
    if (mbOnDisplay)
        platform::RemoveGuest(mWindow);
}

void C_PageLink::Send(Say what, std::array<int32_t, 4> numbers, std::vector<std::string> texts, int32_t ticket)
{
    mHelper->Send({what, mPage, ticket, numbers, std::move(texts)});
}

// Returns the ticket at once; the caller recognises the answer by it among the messages from
// TakeNews.
int32_t C_PageLink::AskLater(Say what, std::vector<std::string> texts)
{
    Send(what, {}, std::move(texts), ++mLastTicket);
    return mLastTicket;
}

// Returns nothing when the patience runs out, the helper has ended or the page opens a dialog.
// After AskNavigation it waits again with the full patience. An answer to an earlier ticket is not
// taken and stays in the inbox.
std::optional<Message> C_PageLink::Ask(Say what, std::vector<std::string> texts, std::chrono::milliseconds patience,
                                       const std::function<void(const Message&)>& onQuestion)
{
    const int32_t ticket = ++mLastTicket;
    Send(what, {}, std::move(texts), ticket);
    const auto isWanted = [&](const Message& message) {
        return (message.say == Say::Answer && message.ticket == ticket) || message.say == Say::Crashed ||
               message.say == Say::Dialog || message.say == Say::AskNavigation;
    };
    // `onQuestion` may delete this object.
    const std::shared_ptr<S_Inbox> inbox = mInbox;
    // From here on the loop uses only these copies. If `onQuestion` deletes the link, the next
    // round finds the Crashed message of the destructor and returns.
    const std::shared_ptr<C_Helper> helper = mHelper;
    for (;;) {
        Message message;
        const auto take = [&] {
            const std::lock_guard guard(inbox->lock);
            const auto found = std::ranges::find_if(inbox->news, isWanted);
            if (found == inbox->news.end())
                return false;
            message = *found;
            // Since it stays, a later Ask on this link also returns at once until TakeNews has
            // fetched it.
            if (message.say != Say::Crashed) // left in the inbox for the window
                inbox->news.erase(found);
            return true;
        };
        if (!helper->WaitUntil(take, patience) || message.say == Say::Crashed)
            return {};
        if (message.say == Say::Answer)
            return message;
        onQuestion(message);
        if (message.say == Say::Dialog)
            return {};
    }
}

std::optional<Message> C_PageLink::TakeNews()
{
    const std::lock_guard guard(mInbox->lock);
    // Normal after a wake-up, since Ask may have taken the message that caused it.
    if (mInbox->news.empty())
        return {};
    Message message = std::move(mInbox->news.front());
    mInbox->news.pop_front();
    return message;
}

void C_PageLink::ForgetProgram()
{
    C_Helper::ForgetLast();
}

std::string C_PageLink::GetObstacle()
{
    return C_Helper::GetLastObstacle();
}

} // namespace client
