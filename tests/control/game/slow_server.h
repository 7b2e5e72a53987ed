// A server that is slow, and a user who does not wait for it. A game derives from this class, and says what the form
// has, what the server hears and says, what the user can do, and what must hold. This class has the clock, the client,
// and the story.
#pragma once

#include "tests/client_run.h"
#include "tests/control/game/kinds.h"
#include "tests/control/game/seeds.h"
#include "tests/control/game/wire.h"

#include "platform/testing/stage.h"

#include <functional>
#include <vector>

namespace game {

class SlowServer : public Wire::Server
{
public:
    std::string Play(const Steps& steps); // returns the first fault, or an empty text

    struct S_Deed
    {
        uint32_t pause; // milliseconds before the action
        std::function<void()> act;
        bool isPatient = false; // the pause stands still while the client waits for an answer
    };

protected:
    explicit SlowServer(uint32_t seed = 0, Teller tell = {})
        : mDice(seed)
        , mTell(std::move(tell))
    {
    }
    ~SlowServer() override;

    void Start(const sample::Commands& commands, int width, int height);
    client::ClientRun& Run() { return *mRun; }

    // --- The server ---

    virtual void Learn(const sample::S_Event& event) = 0;
    virtual uint32_t ChooseDelay(); // milliseconds until the next answer; the client keeps all input for the usual ones
    void KeepWaiting() override;
    bool HasClient() override { return mRun->Controller().GetMainFrame()->HasWindow(); }

    // --- The user ---

    virtual void Step() {} // something that the user does, and what must hold then
    // Carries out all actions one after the other, and then lets time pass without any.
    void Do(std::vector<S_Deed> deeds, uint32_t timeToSee);
    // Lets time pass; the user goes on with the actions. `isWaiting`: the client waits for an answer.
    void LiveFor(uint32_t time, bool isWaiting = false);
    virtual void ActAhead() {} // called again and again while the client waits for an answer
    bool IsDone() const { return mDeeds.empty(); }
    void Stop() { mDeeds.clear(); }

    // --- The story ---

    void Tell(const std::string& text) const;
    void Blame(const std::string& fault); // only the first fault counts

    Dice mDice;
    platform::TestStage mStage;
    std::string mFault;

private:
    void Hear(const sample::S_Event& event) final;
    void OnAnswerArrives() final {}
    void GoOn(uint32_t longest, bool isWaiting);
    void GoOnInLoops();

    const Teller mTell;
    std::optional<client::ClientRun> mRun;
    std::vector<S_Deed> mDeeds; // the actions that are still to come
};

} // namespace game
