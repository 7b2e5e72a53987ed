// One game: a user works at random on forms that the server changes at random. After each step, the values on the
// screen must be those that the server knows, and the focus must be in the right place.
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
    Game(const S_Cast& cast, uint32_t seed, Teller tell); // the seed chooses the elements on the form
    ~Game() override;

    // Each step has a seed of its own, so that a step can be left out without changing the others. Returns the fault,
    // or an empty text.
    std::string Play(std::vector<uint32_t> steps);

private:
    // --- The server ---

    void Hear(const sample::S_Event& event) override { mBoard.Hear(event); }
    void KeepWaiting() override;
    bool HasClient() override { return mRun->Controller().GetMainFrame()->HasWindow(); }
    sample::Commands Say() override;
    void OnAnswerArrives() override;
    void NoteEventsUnderWay();

    // --- Steps ---

    void Step(uint32_t seed);
    void Act(Dice& dice, const std::string& before);
    std::string ResizeWindow(int width, int height);
    void GoOnInLoops();
    void LeaveLoop();
    void Settle();
    void CloseSearches();
    void PressSave();

    bool IsConnected() { return mRun->Controller().GetFeState() == C_DeskFrontController::kConnected; }

    // When the user closes the window while the server does not answer, the client asks whether to leave, and may end.
    bool HasEnded() const { return !platform::IsWindow(mRun->Host()); }

    // --- Checks ---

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
    const TinySizes mTiny;
    const Teller mTell;
    TestStage mStage;
    const std::unique_ptr<I_Company> mCompany;
    const FileFolder mFolder;
    Board mBoard;
    std::optional<ClientRun> mRun;
    Wire* mWire = nullptr;

    std::vector<uint32_t> mSteps;
    size_t mNext = 0;
    std::vector<uint32_t> mToSay;  // seeds for the changes that the server sends with its next answers
    std::vector<uint32_t> mDelays; // seeds for the delays of the next answers
    std::string mFault;
    int mLeaving = 0;
};

} // namespace game
