// A server that takes its time, and a user who does not wait for it. Whoever derives from it says what the server hears
// and answers, and how long it needs; the clock, the client and the hands of the user are here.
#pragma once

#include "tests/client_run.h"
#include "tests/control/game/wire.h"

#include "platform/testing/pace.h"
#include "platform/testing/stage.h"

#include <functional>
#include <vector>

namespace game {

class SlowServer : public Wire::Server
{
public:
    struct S_Deed
    {
        uint32_t pause; // before it
        std::function<void()> act;
    };

protected:
    explicit SlowServer(bool isTold = false)
        : mbIsTold(isTold)
    {
    }
    ~SlowServer() override;

    void Start(const sample::Commands& commands, int width, int height);
    client::ClientRun& Run() { return *mRun; }
    // All that the user does, one after the other, and then nothing for a while.
    void Do(std::vector<S_Deed> deeds, uint32_t timeToSee);
    // Nobody but the user does anything for that time. `isWaiting`: the client waits for the answer.
    void LiveFor(uint32_t time, bool isWaiting);
    bool IsDone() const { return mDeeds.empty(); }
    void Stop() { mDeeds.clear(); }

    void OnAnswerArrives() override {}
    void Tell(const std::string& text) const; // the story of a single game

    platform::TestStage mStage;

private:
    void GoOn(uint32_t longest);
    void GoOnInLoops();

    const bool mbIsTold;
    const platform::HurryScope mHurry;
    std::optional<client::ClientRun> mRun;
    std::vector<S_Deed> mDeeds; // that are still to come
};

} // namespace game
