// A parallel process with which the persons of plans work, too: it has a thread and a slow server of its own.
#pragma once

#include "tests/control/game/plan_desk.h"
#include "tests/control/game/wire.h"

#include "sample/server.h"

#include <mutex>

namespace game::plan {

inline constexpr uint32_t kWaitPointer = 334; // comes after so long a wait

// Who sees the pointer of waits does not look for what he has done, unless he rested before it came.
class SeenPointer
{
public:
    void Show(bool isBusy);
    bool LetsHimLook(uint32_t lastDeed) const;

private:
    std::atomic<bool> mbIsBusy{false};
    std::atomic<uint32_t> mFreeUntil{0}; // when he last saw another one
};

class PlanProcess : private Wire::Server
{
public:
    using Tell = std::function<void(const std::string& text)>;

    PlanProcess(uint32_t seed, uint32_t slowest, Tell tell);

    static constexpr int32_t kNumber = 1;
    std::string GetStartText() const { return mGreeter->GetStartText(); }
    void Begin(); // when the client has started it
    // It may have had no time for what was pressed.
    bool HasKeptWaiting() const { return mbHasKeptWaiting; }
    bool IsWaiting() const { return mbIsWaiting; }
    const SeenPointer& GetPointer() const { return mPointer; }
    Texts GetKnown();

private:
    void Hear(const sample::S_Event& event) override;
    void KeepWaiting() override;
    sample::Commands Say() override;
    void OnAnswerArrives() override {}

    Dice mDice; // for its thread
    const uint32_t mSlowest;
    const Tell mTell;
    const sample::Commands mStart;
    std::optional<sample::Server> mGreeter;
    std::mutex mLock;
    Texts mKnown;
    std::atomic<bool> mbHasKeptWaiting{false};
    std::atomic<bool> mbHasBegun{false};
    std::atomic<bool> mbIsWaiting{false};
    SeenPointer mPointer;
    bool mbIsClosed = false;
};

} // namespace game::plan
