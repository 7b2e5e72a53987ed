// One game: a person works at random on forms that their server changes at random, and after each step the three must
// agree: what is shown, what the server knows, and where the keyboard is.
#pragma once

#include "tests/client_run.h"
#include "tests/control/game/board.h"
#include "tests/control/game/wire.h"

#include <filesystem>
#include <optional>

namespace game {

class Game : public Wire::Server
{
public:
    Game(const S_Cast& cast, uint32_t seed, Tell tell); // the seed says what stands on the form
    ~Game() override;

    // Each step is a seed of its own: when one is left out, the others stay the same. Answers what is wrong; nothing
    // when all is well.
    std::string Play(std::vector<uint32_t> steps);

private:
    // --- The server, by way of the wire ---

    void Hear(const sample::S_Event& event) override { mBoard.Hear(event); }
    void KeepWaiting() override;
    sample::Commands Say() override;
    void OnAnswerArrives() override;
    void NoteEventsUnderWay();

    // --- Steps ---

    void Step(uint32_t seed);
    void Act(Dice& dice, const std::string& before);
    void GoOnInLoops();
    void LeaveLoop();
    void Settle();
    void CloseSearches();
    void PressSave();

    bool IsConnected() { return mRun->Controller().GetFeState() == C_DeskFrontController::kConnected; }

    // Who closes a window while the server says nothing is asked whether he wants to leave.
    bool HasEnded() const { return !platform::IsWindow(mRun->Host()); }

    // --- Is all well? ---

    void Blame(std::string fault);
    void GiveKeyboardBack();
    void Check();
    void CheckKeyboard();
    void CheckValues(bool evenWithKeyboard);
    void CheckPicture();
    void CompareWithFreshForm();
    std::vector<HWND> GetWindows();
    std::vector<POINT> GetHandles();

    class FileFolder
    {
    public:
        FileFolder();
        ~FileFolder();

    private:
        const std::filesystem::path mPath;
    };

    const S_Cast& mCast;
    const Tell mTell;
    TestStage mStage;
    const std::unique_ptr<I_Company> mCompany;
    const FileFolder mFolder;
    Board mBoard;
    std::optional<ClientRun> mRun;
    Wire* mWire = nullptr;

    std::vector<uint32_t> mSteps;
    size_t mNext = 0;
    std::vector<uint32_t> mToSay;  // seeds of what the server says with its next answers
    std::vector<uint32_t> mDelays; // of the next answers
    std::string mFault;
    int mLeaving = 0;
};

} // namespace game
