/*
 * Carries the undo steps of one Scintilla document over to another that holds the same text. In
 * S_UndoHistory a Start step stands before each group that is undone together and one more closes
 * the list; current and savePoint are indexes into it. Read and Write exist twice, one pair for
 * each way the component gives access to its history. WriteUndoHistory clears the target, lets
 * LeadsToText replay the steps on copies of the text, and calls Write if they fit.
 */
#include "syntax/component/undo_history.h"

#include "syntax/component/component_headers.h"

#include <Scintilla.h>

namespace client {

namespace {

using Scintilla::Internal::ActionType;
using Scintilla::Internal::Document;
using Kind = S_UndoHistory::S_Step;

#ifdef SCI_GETUNDOACTIONS // from release 5.4 on, the component has messages for its history

constexpr int kGoesOn = 0x100; // a flag in a type: the next step is undone together with this one, or may still join it

// Turns a flat list of actions into groups parted by Start steps. A and B undone together, then C
// alone, become Start, A, B, Start, C, Start; an UndoCurrent of 2, the place before C, becomes
// step 3.
S_UndoHistory Read(const Document& document)
{
    // A place stays -1 if no group begins there; WriteUndoHistory refuses a history whose current
    // is -1.
    S_UndoHistory history{{}, -1, -1};
    const int count = document.UndoActions();
    bool goesOn = false;
    for (int index = 0; index <= count; ++index) {
        if (!goesOn || index == count) {
            const auto place = static_cast<int32_t>(history.steps.size());
            if (index == document.UndoCurrent())
                history.current = place;
            if (index == document.UndoSavePoint())
                history.savePoint = place;
            // The closing Start keeps the last action's flag, from which Write learns whether
            // later typing may still join that group.
            history.steps.push_back({Kind::Start, 0, goesOn || count == 0, {}});
        }
        if (index == count)
            break;
        const int type = document.UndoActionType(index);
        goesOn = type & kGoesOn;
        const bool inserts = (type & ~kGoesOn) == static_cast<int>(ActionType::insert);
        history.steps.push_back({inserts ? Kind::Insert : Kind::Remove, document.UndoActionPosition(index), goesOn,
                                 std::string(document.UndoActionText(index))});
    }
    return history;
}

// Start steps are not pushed; they decide the flag of the step before them, and places become
// counts of actions. For Start, A, B, Start, C, Start a current of 3 gives 2, since two actions
// were pushed by then.
void Write(Document& document, const S_UndoHistory& history)
{
    int count = 0, current = 0, savePoint = -1;
    for (size_t index = 0; index < history.steps.size(); ++index) {
        const Kind& step = history.steps[index];
        if (step.kind == Kind::Start) {
            if (index == static_cast<size_t>(history.current))
                current = count;
            if (index == static_cast<size_t>(history.savePoint))
                savePoint = count;
            continue;
        }
        const Kind& next = history.steps[index + 1]; // there is a next step, since the last one is always a start
        const bool isLast = index + 2 == history.steps.size();
        // Inside a group another change follows, so the flag is set. Before the closing Start it
        // takes the consent of both steps.
        const bool goesOn = next.kind != Kind::Start || (isLast && step.mayCoalesce && next.mayCoalesce);
        const ActionType type = step.kind == Kind::Insert ? ActionType::insert : ActionType::remove;
        document.PushUndoActionType(static_cast<int>(type) | (goesOn ? kGoesOn : 0), step.position);
        document.ChangeLastUndoActionText(step.text.size(), step.text.data());
        ++count;
    }
    document.SetUndoSavePoint(savePoint);
    document.SetUndoCurrent(current);
}

#else

using Scintilla::Internal::Action;
using Scintilla::Internal::CellBuffer;
using Scintilla::Internal::UndoHistory;

// Release 5.3.3 keeps its steps private. Only an explicit instantiation of a template may name private members.
template <class Name, auto Member> struct S_Opener
{
    friend constexpr auto Open(Name) { return Member; }
};
// Makes an empty type as a key and instantiates S_Opener for it, which defines Open for that key.
// The friend declaration in the type lets a call such as Open(S_Buffer()) find the function.
#define OPEN_MEMBER(name, owner, member)                                                                               \
    struct name                                                                                                        \
    {                                                                                                                  \
        friend constexpr auto Open(name);                                                                              \
    };                                                                                                                 \
    template struct S_Opener<name, &owner::member>
OPEN_MEMBER(S_Buffer, Document, cb);
OPEN_MEMBER(S_History, CellBuffer, uh);
OPEN_MEMBER(S_Actions, UndoHistory, actions);
OPEN_MEMBER(S_Last, UndoHistory, maxAction);
OPEN_MEMBER(S_Current, UndoHistory, currentAction);
OPEN_MEMBER(S_SavePoint, UndoHistory, savePoint);
#undef OPEN_MEMBER

S_UndoHistory Read(const Document& document)
{
    const UndoHistory& source = document.*Open(S_Buffer()).*Open(S_History());
    const std::vector<Action>& actions = source.*Open(S_Actions());
    S_UndoHistory history;
    history.current = source.*Open(S_Current());
    history.savePoint = source.*Open(S_SavePoint());
    // This is the index of the last step in use, not a count; the vector may be longer.
    for (int index = 0; index <= source.*Open(S_Last()); ++index) {
        const Action& action = actions[static_cast<size_t>(index)];
        Kind step{static_cast<int32_t>(action.at), action.position, action.mayCoalesce, {}};
        if (action.data)
            step.text.assign(action.data.get(), static_cast<size_t>(action.lenData));
        history.steps.push_back(std::move(step));
    }
    return history;
}

void Write(Document& document, const S_UndoHistory& history)
{
    UndoHistory& target = document.*Open(S_Buffer()).*Open(S_History());
    std::vector<Action>& actions = target.*Open(S_Actions());
    const auto last = static_cast<int>(history.steps.size()) - 1;
    constexpr size_t kRoom = 3; // the component expects so much room behind the last step
    // The vector never shrinks: 6 steps need at least 9 places, and older entries may remain
    // behind them. The index of the last step, set below, marks where the history ends.
    actions.resize(std::max(actions.size(), history.steps.size() + kRoom));
    for (size_t index = 0; index < history.steps.size(); ++index) {
        const Kind& step = history.steps[index];
        actions[index].Create(static_cast<ActionType>(step.kind), step.position, step.text.data(),
                              static_cast<Sci::Position>(step.text.size()), step.mayCoalesce);
    }
    target.*Open(S_Last()) = last;
    target.*Open(S_Current()) = history.current;
    target.*Open(S_SavePoint()) = std::clamp(history.savePoint, -1, last);
}

#endif

// A copy of a text in which neighbouring places can be changed quickly.
class C_Replay
{
public:
    explicit C_Replay(const Document& document)
    {
        const Sci::Position length = document.Length();
        std::string text(static_cast<size_t>(length), '\0');
        document.GetCharRange(text.data(), 0, length);
        mText.InsertFromArray(0, text.data(), 0, length);
    }

    bool Insert(const Kind& step)
    {
        // A position equal to the length is valid and appends.
        if (step.position < 0 || step.position > mText.Length())
            return false;
        mText.InsertFromArray(step.position, step.text.data(), 0, static_cast<ptrdiff_t>(step.text.size()));
        return true;
    }
    bool Remove(const Kind& step)
    {
        const auto length = static_cast<ptrdiff_t>(step.text.size());
        // Compares with the rest of the text, so that no sum can overflow. In a text of 10, a step
        // of 3 at position 8 fails because 2 remain; a position behind the end gives a negative
        // rest and fails too.
        if (step.position < 0 || length > mText.Length() - step.position)
            return false;
        std::string there(step.text.size(), '\0');
        mText.GetRange(there.data(), step.position, length);
        mText.DeleteRange(step.position, length);
        // The copy has lost this range even if the texts differ; LeadsToText gives up then and
        // drops the copy.
        return there == step.text;
    }

private:
    Scintilla::Internal::SplitVector<char> mText;
};

// True if the steps lead from the present text back to the beginning, and on to the end.
bool LeadsToText(const S_UndoHistory& history, const Document& document)
{
    const auto count = static_cast<int32_t>(history.steps.size());
    const auto StepAt = [&](int32_t index) -> const Kind& { return history.steps[static_cast<size_t>(index)]; };
    // StepAt checks no bounds, so count and current must be tested before it is called. The Start
    // at the end is what lets Write look one step ahead.
    if (count == 0 || history.current < 0 || history.current >= count || StepAt(0).kind != Kind::Start ||
        StepAt(count - 1).kind != Kind::Start || StepAt(history.current).kind != Kind::Start ||
        std::ranges::any_of(history.steps, [](const Kind& step) { return step.kind < 0 || step.kind > Kind::Start; }))
        return false;
    // Going back swaps the roles: inserted text must be found and is removed, removed text is put
    // back. If "ab" was typed as two inserts, "b" at 1 goes first, then "a" at 0.
    C_Replay past(document);
    for (int32_t index = history.current; index > 0; --index) {
        const Kind& step = StepAt(index);
        if ((step.kind == Kind::Insert && !past.Remove(step)) || (step.kind == Kind::Remove && !past.Insert(step)))
            return false;
    }
    // Needs a fresh copy, since the first one has been taken back to the oldest text.
    C_Replay future(document);
    for (int32_t index = history.current; index < count; ++index) {
        const Kind& step = StepAt(index);
        if ((step.kind == Kind::Insert && !future.Insert(step)) || (step.kind == Kind::Remove && !future.Remove(step)))
            return false;
    }
    return true;
}

} // namespace

S_UndoHistory ReadUndoHistory(const Document& document)
{
    return Read(document);
}

bool WriteUndoHistory(Document& document, const S_UndoHistory& history)
{
    // Comes before the check, so that a refused history leaves nothing to undo, and before Write,
    // which may append to what is there.
    document.DeleteUndoHistory();
    if (!LeadsToText(history, document))
        return false;
    Write(document, history);
    return true;
}

} // namespace client
