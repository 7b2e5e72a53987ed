// What the server knows of the client: its forms, what stands on them, and each value and state. All that it says and
// hears goes through here.
#pragma once

#include "tests/control/game/kinds.h"

#include <functional>
#include <map>
#include <optional>
#include <set>

namespace game {

using Tell = std::function<void(const std::string& line)>;

class Board
{
public:
    struct S_Thing
    {
        const S_Kind* kind;
        int32_t form;
        int32_t container; // 0: the form itself; -1: it is one
        int32_t slot;      // of the container, from the top
        std::string known;
        uint32_t attributes = kShown;
        bool isPart = false;
        bool hasAttributes = false; // from an update
        int32_t background = sample::kNone;
        std::map<std::pair<uint32_t, int32_t>, sample::S_Change> remarks{}; // the last of each kind
        const S_Kind* madeIn = nullptr;                                     // a room, whatever became of that
        int arrival = 0;                                                    // where it is now, among the moves of all
    };
    static constexpr uint32_t kShown =
        sample::ElementHead::kVisible.attributes | sample::ElementHead::kEnabled.attributes;
    static constexpr int32_t kMainForm = 100, kSaveButton = 50; // from the number of its form
    static constexpr const char* kSave = "Save";

    Board(const S_Cast& cast, uint32_t seed, Tell tell);

    sample::Commands GetStart();
    // All as it is now, for a client that has not seen how it came.
    sample::Commands GetFreshStart() const;
    // Something that comes to a server's mind.
    sample::Commands Say(uint32_t seed);
    sample::Commands Answer(); // values that want one, and dialogs that somebody wants to close
    void CloseDialogs() { mToClose.insert(mDialogs.begin(), mDialogs.end()); }
    void Hear(const sample::S_Event& event);
    // Events may tell of what the client did not know to be gone when it wrote them.
    void OnAnswerArrives() { mIsGoneTold = true; }
    void OnNothingUnderWay();

    const std::map<int32_t, S_Thing>& GetThings() const { return mThings; }
    int GetSaves() const { return mSaves; } // clicks on "Save" that were heard
    const std::string& GetFault() const { return mFault; }

private:
    using Move = void (Board::*)(Dice& dice, sample::Commands& commands);

    void BeginForm(Dice& dice, int32_t form);
    bool IsTool(int32_t form) const { return mOwners.contains(form); }
    int32_t AddThing(Dice& dice, int32_t form);
    int32_t AddGuest(Dice& dice); // to something that takes some; -1 when there is nothing
    std::vector<sample::Element> MakeElements(int32_t id) const;
    int32_t FindSlot(int32_t form, int32_t container, int32_t height) const;
    int32_t PickRoom(Dice& dice, int32_t form) const; // on the form, or in what stands there
    bool IsInside(int32_t id, int32_t container) const;
    sample::Form Describe(int32_t form, const char* caption) const;
    void AddThingsIn(int32_t container, int32_t formId, sample::Form& form) const;
    // What parts have that come with what they are in: a form cannot say it.
    void SetOwnParts(int32_t id, sample::Update& update) const;
    void Show(const sample::Form& form, sample::Commands& commands) const;
    int32_t PickThing(Dice& dice);
    void Take(int32_t id, sample::Commands& commands);
    std::string ChooseValue(Dice& dice, int32_t id) const;
    void Forget(std::function<bool(int32_t id, const S_Thing& thing)> isGone);

    // --- What a server does ---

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
    void AskPerson(Dice& dice, sample::Commands& commands);
    void ShowDialog(Dice& dice, sample::Commands& commands);
    // What has its own commands. They are answered before the client reads on.
    void GiveOrder(Dice& dice, sample::Commands& commands);
    void SetByCommands(sample::Commands& commands);

    const S_Cast& mCast;
    const Tell mTell;
    std::map<int32_t, S_Thing> mThings;
    std::set<int32_t> mGone; // and the client knows it
    std::set<int32_t> mGoing;
    bool mIsGoneTold = false; // to the client
    std::vector<int32_t> mDialogs;
    std::map<int32_t, int32_t> mOwners; // the windows to which tools dock
    sample::Commands mFirst;            // what else there is from the beginning
    std::set<int32_t> mToClose;
    std::set<int32_t> mToTake; // somebody has asked for it
    std::set<int32_t> mToAnswer;
    std::set<int32_t> mToCommand;        // whose values wait for a command
    std::map<int32_t, int32_t> mQueries; // for values, by their requests
    int32_t mNextId = 200;
    int32_t mNextForm = 1000;
    int32_t mNextQuestion = 1;
    int mSaves = 0;
    int mMoves = 0;
    std::optional<uint32_t> mPanelAttributes; // of the panel at the right
    std::string mFault;
};

} // namespace game
