// A letter in a window of its own. Beside it stands a tool with sentences, which the user can undock and dock
// elsewhere.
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
    // When another letter is still open, the user is asked first what becomes of it.
    void Open(S_Writing letter, Commands& commands);
    // Returns false for events of other windows. Afterwards TakeSent or TakeDraft may have a letter.
    bool Answer(const S_Event& event, Commands& commands);
    std::optional<S_Writing> TakeSent() { return std::exchange(mSent, {}); }
    std::optional<S_Writing> TakeDraft() { return std::exchange(mDraft, {}); }

private:
    void Show(Commands& commands);
    void ShowText(Commands& commands) const;
    void Leave(Commands& commands); // closes this letter, and opens mNext if there is one
    void Close(Commands& commands);

    S_Writing mLetter, mAsOpened;
    bool mbOpen = false;
    std::optional<S_Writing> mNext, mSent, mDraft;
};

} // namespace sample
