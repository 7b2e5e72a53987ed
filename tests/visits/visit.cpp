#include "tests/visits/visit.h"

#include "tests/client_run.h"
#include "tests/outcomes.h"
#include "tests/resized_forms.h"

#include "embedding/web/page_link.h"
#include "embedding/web/page_program.h"

#include "platform/dialog/choices.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/testing/random_user.h"

#include <algorithm>
#include <mutex>
#include <optional>
#include <sstream>

using namespace client;

namespace visits {

namespace {

// Web pages stay empty: their real program would answer after a time that differs from run to run.
class EmptyPage : public I_PageProgram
{
public:
    void Send(const pages::Message&) override {}
    bool WaitUntil(const std::function<bool()>&, std::chrono::milliseconds) override { return false; }
};

struct EmptyPages
{
    EmptyPages()
    {
        C_PageLink::ForgetProgram();
        SetPageProgramStarter([](const std::string&, const auto&) { return std::make_unique<EmptyPage>(); });
    }
    ~EmptyPages()
    {
        C_PageLink::ForgetProgram();
        SetPageProgramStarter({});
    }
};

} // namespace

std::string Play(uint32_t seed, const sample::Commands& start, const sample::Server::Answer& answer)
{
    constexpr RECT kScreen{0, 0, 900, 560};
    SetMonitors({{kScreen, kScreen}});
    const EmptyPages pages;
    platform::Answers().LetBoxesAppear();
    const auto nothing = [](auto&) { return platform::Choice::Cancel; };
    platform::SetChoiceHooks({nothing, nothing, nothing, nothing});

    std::mutex lock;
    std::string heard; // since the last step
    const sample::Server server(start, [&](const sample::S_Event& event, sample::Commands& commands) {
        std::ostringstream text;
        text << event;
        // Held while the application answers, too, so that its answers never overlap each other.
        const std::lock_guard guard(lock);
        heard += text.str() + "; ";
        answer(event, commands);
    });
    Dice dice(seed);
    // Empty at first, because the user's callback refers to it before the server and the user are
    // ready; the callback therefore checks it.
    std::optional<ClientRun> run;
    platform::RandomUser user(seed, [&] {
        if (TinySizes::AreOn() && run && dice.OneIn(4))
            ResizeSomeForm(run->Controller(), dice);
        const std::vector<uint32_t> pixels = Screen().Pixels();
        const std::lock_guard guard(lock);
        // Keeps what was heard in a step on one line.
        std::ranges::replace(heard, '\n', ' ');
        return DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) + ' ' + std::exchange(heard, {});
    });
    run.emplace(server, kScreen.right, kScreen.bottom);
    return user.Work();
}

} // namespace visits
