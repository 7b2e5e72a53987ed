/*
 * Fetches chat messages by long polling, with one worker thread for each chat. StartWebChat
 * creates a client whose thread sends one request after another; a usable answer goes into
 * mMessages under mLock, and kChatMessage is posted to the window. TakeMessages then hands over
 * the collected texts and empties the store. The list of clients is thread_local, so a chat can be
 * queried and ended only on the thread that started it. The owner is only compared, never
 * dereferenced.
 */
#include "comm/web_chat.h"

#include "diagnostics/secrets.h"
#include "platform/net/http.h"
#include "platform/system/threads.h"
#include "platform/window/queue.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace client {

namespace {

constexpr DWORD kChatPatience = 300000; // in ms; then a dead connection is given up
constexpr DWORD kPause = 60000;         // in ms, between the starts of two requests when the first failed

std::string Escape(const C_StringA& text)
{
    std::string escaped;
    for (const char character : text.GetView()) {
        const bool isPlain = (character >= '0' && character <= '9') || (character >= 'A' && character <= 'Z') ||
                             (character >= 'a' && character <= 'z') || std::strchr("-._~", character);
        char code[4];
        // The cast to unsigned char keeps bytes from 0x80 on at two digits: a negative char would
        // give FFFFFFE4 instead of E4. An '&' becomes %26 and so can't begin another parameter.
        snprintf(code, sizeof code, "%%%02X", static_cast<unsigned>(static_cast<unsigned char>(character)));
        escaped += isPlain ? std::string(1, character) : code;
    }
    return escaped;
}

class C_WebChatClient
{
public:
    C_WebChatClient(const C_StringA& key, std::string pollUrl, const void* owner, HWND window)
        : mKey(key)
        , mOwner(owner)
        , mWindow(window)
        , mPollUrl(std::move(pollUrl))
        , mSleeper(std::make_shared<Sleeper>())
        , mThread([this] { Run(); })
    {
    }
    ~C_WebChatClient()
    {
        // The flag is set before the wake, or the thread could look at it too early and sleep on.
        // join then blocks the caller until a running request has returned.
        mbEnds = true;
        mSleeper->Wake();
        mThread.join();
    }
    C_WebChatClient(const C_WebChatClient&) = delete;
    C_WebChatClient& operator=(const C_WebChatClient&) = delete;

    bool Is(const C_StringA& key, const void* owner) const { return mOwner == owner && mKey.CompareNoCase(key) == 0; }
    const void* GetOwner() const { return mOwner; }

    bool HasMessages()
    {
        const std::scoped_lock guard(mLock);
        return !mMessages.empty();
    }
    void TakeMessages(C_StringListA& messages)
    {
        const std::scoped_lock guard(mLock);
        for (const std::string& message : mMessages)
            messages.Add(C_StringA(std::string_view(message)));
        mMessages.clear();
    }

private:
    void Run()
    {
        Sleeper::Adopt(mSleeper);
        SetThreadName("Quarn.WebChatThread");
        HttpSettings settings;
        settings.userAgent = "Quarn.DeskFront";
        settings.connectTimeout = settings.receiveTimeout = kChatPatience;
        HttpSession session(std::move(settings));
        while (!mbEnds) {
            // Counted from the start of the request: one that fails after 10 s is followed by 50 s
            // of rest. After a success the next request starts at once.
            const Deadline next = DeadlineAfter(kPause);
            if (!Poll(session))
                while (!mbEnds && mSleeper->SleepUntil(next)) {
                }
        }
    }

    bool Poll(HttpSession& session)
    {
        constexpr int kOk = 200;
        HttpRequest request{.method = "POST", .url = mPollUrl};
        request.headers.Add("Content-Type: application/json; charset=utf-8");
        request.waitStep = kChatPatience; // the destructor wakes the thread
        request.keepWaiting = [this](DWORD) { return !mbEnds; };
        HttpAnswer answer;
        // An answer without Content-Length counts as a failure too, so the pause applies.
        if (!session.Send(request, answer) || answer.status != kOk || answer.GetHeader("Content-Length").empty())
            return false;
        {
            const std::scoped_lock guard(mLock);
            mMessages.emplace_back(answer.body.begin(), answer.body.end());
        }
        // Posted after the message is stored, so that the window finds it when it looks.
        PostMessage(mWindow, kChatMessage, 0, 0);
        return true;
    }

    const C_StringA mKey;
    const void* const mOwner;
    const HWND mWindow;
    const std::string mPollUrl;
    const std::shared_ptr<Sleeper> mSleeper;
    std::atomic<bool> mbEnds{false};
    std::mutex mLock;
    std::vector<std::string> mMessages;
    // Declared last, because members are initialised in the order of declaration and Run uses the
    // others at once.
    std::thread mThread;
};

// Each parallel process has its own thread and its own chats.
thread_local std::vector<std::unique_ptr<C_WebChatClient>> g_Clients;

} // namespace

void StartWebChat(const S_ChatRegistration& registration, const void* owner, HWND window)
{
    const C_StringA key = registration.baseUrl + registration.sessionId;
    // The same base URL and session for the same owner starts no second thread; a new pass phrase
    // or user name is then ignored.
    if (std::ranges::any_of(g_Clients, [&](const auto& client) { return client->Is(key, owner); }))
        return;
    KeepOutOfLogs(registration.passPhrase.ToStringU());
    std::string url(registration.baseUrl.GetView());
    if (!url.ends_with('/'))
        url += '/';
    url += "qWCS/LongPoll?WCSID=" + std::string(registration.sessionId.GetView()) +
           "&wcpp=" + Escape(registration.passPhrase) + "&app_username=" + Escape(registration.userName);
    g_Clients.push_back(std::make_unique<C_WebChatClient>(key, std::move(url), owner, window));
}

bool HasMessages(const void* owner)
{
    return std::ranges::any_of(
        g_Clients, [owner](const auto& client) { return client->GetOwner() == owner && client->HasMessages(); });
}

C_StringListA TakeMessages(const void* owner)
{
    C_StringListA messages;
    for (const auto& client : g_Clients)
        if (client->GetOwner() == owner)
            client->TakeMessages(messages);
    return messages;
}

void EndWebChats(const void* owner)
{
    // Destroying a client joins its thread, so this returns only when the owner's threads have
    // ended.
    std::erase_if(g_Clients, [owner](const auto& client) { return client->GetOwner() == owner; });
}

} // namespace client
