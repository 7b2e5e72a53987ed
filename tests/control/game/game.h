// One game: a person works at random on a form that its server changes at random, and after each step the three must
// agree: what is shown, what the server knows, and where the keyboard is.
#pragma once

#include "tests/control/client_run.h"
#include "tests/control/game/kinds.h"
#include "tests/control/game/wire.h"

#include <map>

namespace game {

class Game : public Wire::Server
{
public:
    using Tell = std::function<void(const std::string& line)>;

    Game(uint32_t seed, Tell tell); // says what stands on the form
    ~Game() override;

    // Each step is a seed of its own: when one is left out, the others stay the same. Answers what is wrong; nothing
    // when all is well.
    std::string Play(std::vector<uint32_t> steps);

private:
    struct S_Thing
    {
        const S_Kind* kind;
        std::string known; // to the server
        uint32_t attributes = sample::ElementHead::kVisible.attributes | sample::ElementHead::kEnabled.attributes;
    };
    using Values = std::map<int32_t, std::string>;

    // --- The server ---

    sample::Form Describe();
    void Hear(const sample::S_Event& event) override;
    void KeepWaiting() override;
    sample::Commands Say() override;
    void Change(Dice& dice, sample::Update& update);
    void AskAtOnce();

    // --- Steps ---

    void Step(uint32_t seed);
    void GoOnInLoops();
    void LeaveLoop();
    void PressSave();

    // --- Is all well? ---

    void Blame(std::string fault);
    void Check();
    void CheckKeyboard();
    void CheckValues(bool evenWithKeyboard);
    void CheckPicture();
    Values ReadShown();
    bool HasKeyboard(int32_t id);
    std::vector<HWND> GetWindows();

    const Tell mTell;
    TestStage mStage;
    std::map<int32_t, S_Thing> mThings;
    std::optional<ClientRun> mRun;
    Wire* mWire = nullptr;

    std::vector<uint32_t> mSteps;
    size_t mNext = 0;
    std::vector<uint32_t> mToSay;  // seeds of what the server says with its next answers
    std::vector<uint32_t> mDelays; // of the next answers
    int mSaves = 0;                // clicks on "Save" of which the server has heard
    std::string mFault;
    int mLeaving = 0;
};

} // namespace game
