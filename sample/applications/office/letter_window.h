// A letter in a window of its own. Beside it lies a tool with sentences, which can be torn off and docked elsewhere.
#pragma once

#include "sample/commands.h"

#include <optional>

namespace sample {

struct S_Writing
{
    std::string receiver;
    std::string text;
    bool operator==(const S_Writing& other) const = default;
};

class LetterWindow
{
public:
    // Whoever is still writing is asked first what becomes of that letter.
    void Open(S_Writing letter, Commands& commands);
    // False for events of other windows. Afterwards there may be a letter to send, or to keep as a draft.
    bool Answer(const S_Event& event, Commands& commands);
    std::optional<S_Writing> TakeSent() { return std::exchange(mSent, {}); }
    std::optional<S_Writing> TakeDraft() { return std::exchange(mDraft, {}); }

private:
    void Show(Commands& commands);
    void Leave(Commands& commands); // for the next letter, if there is one
    void Close(Commands& commands);

    S_Writing mLetter, mAsOpened;
    bool mbOpen = false;
    std::optional<S_Writing> mNext, mSent, mDraft;
};

} // namespace sample
