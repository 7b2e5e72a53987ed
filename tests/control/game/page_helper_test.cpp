// The replacement for the web page helper must send the same messages as the real program.

#include "tests/control/game/page_helper.h"
#include "tests/control/web_server.h"

#include "embedding/web/page_link.h"

#include "platform/framework/wnd.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <sstream>
#include <unistd.h>

namespace game {

namespace {

using namespace client;
using pages::Message;
using pages::Say;

// A page, and the messages that it has sent. Messages about its picture are left out, since they come at any time.
class Talk
{
public:
    // The window is made first, because the page link needs its handle to be constructed.
    Talk()
        : mWindow(MakeWindow())
        , mPage(mWindow->m_hWnd, WM_USER, 200, 100, {}, [] { return true; })
    {
    }
    ~Talk() { mWindow->DestroyWindow(); }

    Talk& Tell(Say what, std::array<int32_t, 4> numbers, std::vector<std::string> texts, int32_t ticket = 0)
    {
        mPage.Send(what, numbers, std::move(texts), ticket);
        return *this;
    }
    Talk& Click(int x, int y)
    {
        for (const pages::MouseStep step : {pages::MouseStep::Press, pages::MouseStep::Release})
            Tell(Say::Mouse, {static_cast<int32_t>(step), x, y, 1}, {});
        return *this;
    }
    // Waits until this message has come the given number of times.
    Talk& Hear(Say last, int times = 1)
    {
        // After 100 seconds, or as soon as the link reports an obstacle, the loop ends with times
        // still above zero. The check below then fails and prints the obstacle and the messages
        // noted so far.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(100);
        while (times > 0 && std::chrono::steady_clock::now() < end && C_PageLink::GetObstacle().empty()) {
            const std::optional<Message> message = mPage.TakeNews();
            if (!message)
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            else if (message->say != Say::Changed)
                Note(*message);
            // The condition counts as 1 when the awaited message came, and as 0 when another one
            // or none came. Messages that arrive before the awaited one are noted as well, so they
            // are part of the comparison.
            times -= message && message->say == last;
        }
        EXPECT_EQ(times, 0) << C_PageLink::GetObstacle() << mHeard.str();
        return *this;
    }
    std::string GetHeard() const { return mHeard.str(); }

private:
    static std::unique_ptr<platform::CWnd> MakeWindow()
    {
        auto window = std::make_unique<platform::CWnd>();
        window->CreateEx(0, nullptr, u"Page", WS_POPUP | WS_VISIBLE, {0, 0, 200, 100}, nullptr, 0);
        return window;
    }
    // Adds one line to the transcript: the kind of the message as a number, its first number and
    // its texts in quotes. Questions are also answered here, so that a conversation can go on
    // while Hear waits for something else.
    void Note(const Message& message)
    {
        mHeard << static_cast<int>(message.say) << ' ' << message.numbers[0];
        for (const std::string& text : message.texts)
            mHeard << " \"" << text << '"';
        // Each answer carries the ticket that came with its question. The tickets of these two
        // questions are not written down; for other messages they are, so an answer to script 10
        // ends with "to 10".
        if (message.say == Say::AskNavigation)
            mPage.Send(Say::Allow, {true}, {}, message.ticket);
        else if (message.say == Say::Dialog)
            mPage.Send(Say::CloseDialog, {true}, {}, message.ticket);
        else
            mHeard << " to " << message.ticket;
        mHeard << '\n';
    }

    const std::unique_ptr<platform::CWnd> mWindow;
    C_PageLink mPage;
    std::ostringstream mHeard;
};

// Holds one fixed conversation and returns its transcript. Each step waits for its result before
// the next one is told, because messages of overlapping steps could be noted in a different order
// in the two runs.
std::string TalkAbout(const WebServer& web)
{
    Talk talk;
    talk.Tell(Say::Show, {}, {PageHelper::MakeDocument("one", "2")}, 1)
        .Hear(Say::Completed) // The real program lets scripts wait for 3 seconds only.
        .Tell(Say::RunScript, {}, {PageHelper::FillingScript("3", "four")}, 10)
        .Hear(Say::Answer)
        .Tell(Say::RunScript, {}, {"no script"}, 11)
        .Hear(Say::Answer)
        .Click(10, 10)
        .Hear(Say::Pressed)
        .Click(10, 70)
        .Hear(Say::Data)
        .Tell(Say::Navigate, {}, {web.Url("/1")}, 2)
        .Hear(Say::Completed)
        .Click(10, 10)
        .Hear(Say::Completed);
    return talk.GetHeard();
}

} // namespace

TEST(PageHelper, SendsTheSameMessagesAsTheRealOne)
{
    if (access(GetPageProgramPath().c_str(), X_OK) != 0)
        GTEST_SKIP() << "built without web pages";
    setenv("PAGES_WITHOUT_SANDBOX", "1", 1); // these pages are safe without a sandbox
    const TestStage stage;
    // The number of the page follows the first slash: for "GET /1 HTTP/1.1", stoi reads "1" and
    // stops at the space.
    const WebServer web([](const std::string& request) {
        const int number = std::stoi(request.substr(request.find('/') + 1));
        return WebServer::Answer("200 OK", PageHelper::MakeAddressPage(number), "Content-Type: text/html\r\n");
    });
    // The real program must talk before the PageHelper below exists, since that one takes its
    // place from then on.
    const std::string real = TalkAbout(web);
    const PageHelper standIn;

    EXPECT_EQ(TalkAbout(web), real);
}

} // namespace game
