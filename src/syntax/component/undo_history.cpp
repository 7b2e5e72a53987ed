#ifdef HAS_EDITING_COMPONENT

#include "syntax/component/undo_history.h"

#include "syntax/component/component_headers.h"

namespace client {

namespace {

using Scintilla::Internal::Action;
using Scintilla::Internal::ActionType;
using Scintilla::Internal::CellBuffer;
using Scintilla::Internal::Document;
using Scintilla::Internal::UndoHistory;
using Kind = S_UndoHistory::S_Step;

// The component keeps its steps to itself. Only an explicit instantiation may name what is private.
template <class Name, auto Member> struct S_Opener
{
    friend constexpr auto Open(Name) { return Member; }
};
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

// A text in which neighbouring places change quickly.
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
        if (step.position < 0 || step.position > mText.Length())
            return false;
        mText.InsertFromArray(step.position, step.text.data(), 0, static_cast<ptrdiff_t>(step.text.size()));
        return true;
    }
    bool Remove(const Kind& step)
    {
        const auto length = static_cast<ptrdiff_t>(step.text.size());
        if (step.position < 0 || length > mText.Length() - step.position)
            return false;
        std::string there(step.text.size(), '\0');
        mText.GetRange(there.data(), step.position, length);
        mText.DeleteRange(step.position, length);
        return there == step.text;
    }

private:
    Scintilla::Internal::SplitVector<char> mText;
};

// From where the user stands back to the beginning, and on to the end.
bool LeadsToText(const S_UndoHistory& history, const Document& document)
{
    const auto count = static_cast<int32_t>(history.steps.size());
    const auto StepAt = [&](int32_t index) -> const Kind& { return history.steps[static_cast<size_t>(index)]; };
    if (count == 0 || history.current < 0 || history.current >= count || StepAt(0).kind != Kind::Start ||
        StepAt(count - 1).kind != Kind::Start || StepAt(history.current).kind != Kind::Start ||
        std::ranges::any_of(history.steps,
                            [](const Kind& step) { return step.kind < 0 || step.kind > Kind::Container; }))
        return false;
    C_Replay past(document);
    for (int32_t index = history.current; index > 0; --index) {
        const Kind& step = StepAt(index);
        if ((step.kind == Kind::Insert && !past.Remove(step)) || (step.kind == Kind::Remove && !past.Insert(step)))
            return false;
    }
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
    const UndoHistory& source = document.*Open(S_Buffer()).*Open(S_History());
    const std::vector<Action>& actions = source.*Open(S_Actions());
    S_UndoHistory history;
    history.current = source.*Open(S_Current());
    history.savePoint = source.*Open(S_SavePoint());
    for (int index = 0; index <= source.*Open(S_Last()); ++index) {
        const Action& action = actions[static_cast<size_t>(index)];
        Kind step{static_cast<int32_t>(action.at), action.position, action.mayCoalesce, {}};
        if (action.data)
            step.text.assign(action.data.get(), static_cast<size_t>(action.lenData));
        history.steps.push_back(std::move(step));
    }
    return history;
}

bool WriteUndoHistory(Document& document, const S_UndoHistory& history)
{
    document.DeleteUndoHistory();
    if (!LeadsToText(history, document))
        return false;
    UndoHistory& target = document.*Open(S_Buffer()).*Open(S_History());
    std::vector<Action>& actions = target.*Open(S_Actions());
    const auto last = static_cast<int>(history.steps.size()) - 1;
    constexpr size_t kRoom = 3; // that the component expects behind the last one
    actions.resize(std::max(actions.size(), history.steps.size() + kRoom));
    for (size_t index = 0; index < history.steps.size(); ++index) {
        const Kind& step = history.steps[index];
        actions[index].Create(static_cast<ActionType>(step.kind), step.position, step.text.data(),
                              static_cast<Sci::Position>(step.text.size()), step.mayCoalesce);
    }
    target.*Open(S_Last()) = last;
    target.*Open(S_Current()) = history.current;
    target.*Open(S_SavePoint()) = std::clamp(history.savePoint, -1, last);
    return true;
}

} // namespace client

#endif
