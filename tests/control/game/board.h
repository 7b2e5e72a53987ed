// The server's knowledge of the client: its forms, their elements, and each value and state. All commands and events go
// through this class.
#pragma once

#include "tests/control/game/kinds.h"
#include "tests/control/game/seeds.h"

#include <functional>
#include <map>
#include <optional>
#include <set>

namespace game {

class Board
{
public:
    struct S_Thing
    {
        const S_Kind* kind;
        int32_t form;
        int32_t container; // 0: the root panel of the form; -1: this is a form
        int32_t slot;      // the place in the container, from the top
        std::string known;
        uint32_t attributes = kShown;
        bool isPart = false;
        bool hasAttributes = false; // true when an update has set them
        int32_t background = sample::kNone;
        std::map<std::pair<uint32_t, int32_t>, sample::S_Change> remarks{}; // the last remark of each kind
        // The kind of container in which it was created, even if that is gone.
        const S_Kind* madeIn = nullptr;
        // Orders all moves: the last one has the highest number.
        int arrival = 0;
        sample::S_Anchoring anchoring{};
        int resizes = 0; // by the server
    };
    static constexpr uint32_t kShown =
        sample::ElementHead::kVisible.attributes | sample::ElementHead::kEnabled.attributes;
    static constexpr int32_t kMainForm = 100, kSaveButton = 50; // added to the number of the form
    static constexpr const char* kSave = "Save";

    Board(const S_Cast& cast, uint32_t seed, Teller tell);

    sample::Commands GetStart();
    // Describes the current state for a new client, which has not seen the changes.
    sample::Commands GetFreshStart() const;
    // Makes random changes.
    sample::Commands Say(uint32_t seed);
    // Answers values that need an answer, and closes the dialogs that the user wants to close.
    sample::Commands Answer();
    void CloseDialogs() { mToClose.insert(mDialogs.begin(), mDialogs.end()); }
    void Hear(const sample::S_Event& event);
    // Until the answer has arrived, the client may send events of elements that the server has removed.
    void OnAnswerArrives() { mIsGoneTold = true; }
    void OnNothingUnderWay();

    const std::map<int32_t, S_Thing>& GetThings() const { return mThings; }
    int GetSaves() const { return mSaves; } // the number of clicks on "Save" that the server got
    const std::string& GetFault() const { return mFault; }

private:
    using Move = void (Board::*)(Dice& dice, sample::Commands& commands);

    void BeginForm(Dice& dice, int32_t form);
    bool IsTool(int32_t form) const { return mOwners.contains(form); }
    int32_t AddThing(Dice& dice, int32_t form);
    int32_t AddGuest(Dice& dice); // adds something to an element that accepts it; returns -1 when there is none
    std::vector<sample::Element> MakeElements(int32_t id) const;
    platform::SIZE SizeOf(int32_t id) const;
    int32_t FindSlot(int32_t form, int32_t container, int32_t height) const;
    int32_t PickRoom(Dice& dice, int32_t form) const; // returns the form or a container on it
    bool IsInside(int32_t id, int32_t container) const;
    bool HasFixedSize(int32_t id) const;
    sample::Form Describe(int32_t form, const char* caption) const;
    void AddThingsIn(int32_t container, int32_t formId, sample::Form& form) const;
    // Some elements create parts of their own, whose values can't be set in the record of the form.
    void SetOwnParts(int32_t id, sample::Update& update) const;
    void Show(const sample::Form& form, sample::Commands& commands) const;
    int32_t PickThing(Dice& dice);
    void Take(int32_t id, sample::Commands& commands);
    std::string ChooseValue(Dice& dice, int32_t id) const;
    void Forget(std::function<bool(int32_t id, const S_Thing& thing)> isGone);

    // --- Random changes by the server ---

    void SetValues(Dice& dice, sample::Commands& commands);
    void AlterValue(int32_t id, Dice& dice, sample::Commands& commands);
    void ForgetPartsWithout(int32_t owner);
    void SetAttributes(Dice& dice, sample::Commands& commands);
    void SetContainerAttributes(Dice& dice, sample::Commands& commands);
    void SetColours(Dice& dice, sample::Commands& commands);
    void SetFocus(Dice& dice, sample::Commands& commands);
    void AddElement(Dice& dice, sample::Commands& commands);
    void RemoveElement(Dice& dice, sample::Commands& commands);
    void MoveElement(Dice& dice, sample::Commands& commands);
    void ResizeElement(Dice& dice, sample::Commands& commands);
    void AskUser(Dice& dice, sample::Commands& commands);
    void ShowDialog(Dice& dice, sample::Commands& commands);
    // Sends commands to an element that has some. The client answers them before it reads on.
    void GiveOrder(Dice& dice, sample::Commands& commands);
    void SetByCommands(sample::Commands& commands);

    const S_Cast& mCast;
    const uint32_t mSeed;
    const Teller mTell;
    std::map<int32_t, S_Thing> mThings;
    std::set<int32_t> mGone; // removed, and the client knows it
    std::set<int32_t> mGoing;
    bool mIsGoneTold = false; // true when the client knows that the elements in mGoing are removed
    std::vector<int32_t> mDialogs;
    std::map<int32_t, int32_t> mOwners; // the forms to which tools dock
    sample::Commands mFirst;            // further commands for the start
    std::set<int32_t> mToClose;
    std::set<int32_t> mToTake; // the user has asked to remove them
    std::set<int32_t> mToAnswer;
    std::set<int32_t> mToCommand;        // their values must be sent by commands
    std::map<int32_t, int32_t> mQueries; // requests for values, by their numbers
    int32_t mNextId = 200;
    int32_t mNextForm = 1000;
    int32_t mNextQuestion = 1;
    int mSaves = 0;
    int mMoves = 0;
    std::optional<uint32_t> mPanelAttributes; // the attributes of the panel at the right
    std::string mFault;
};

} // namespace game
