// A server that is slow, and a user who does not wait for it. Derived classes get the events, choose the answers, and
// decide how long they take. This class has the clock, the client, and the actions of the user.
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
        uint32_t pause; // milliseconds before the action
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
    // Carries out all actions one after the other, and then lets time pass without any.
    void Do(std::vector<S_Deed> deeds, uint32_t timeToSee);
    // Lets time pass; the user goes on with the actions. `isWaiting`: the client waits for an answer.
    void LiveFor(uint32_t time, bool isWaiting);
    bool IsDone() const { return mDeeds.empty(); }
    void Stop() { mDeeds.clear(); }

    void OnAnswerArrives() override {}
    void Tell(const std::string& text) const; // prints a line of the story when only one game is played

    platform::TestStage mStage;

private:
    void GoOn(uint32_t longest);
    void GoOnInLoops();

    const bool mbIsTold;
    const platform::HurryScope mHurry;
    std::optional<client::ClientRun> mRun;
    std::vector<S_Deed> mDeeds; // the actions that are still to come
};

} // namespace game
