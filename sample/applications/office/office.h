// An office window: folders at the left, pages with letters and people at the right, and a letter below them. The user
// can drag the bars between them.
#pragma once

#include "sample/applications/office/letter_window.h"

namespace sample {

class Office
{
public:
    Office();

    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    struct S_Letter
    {
        int32_t folder;
        std::string person; // the sender, or in folders of sent letters the receiver
        std::string subject;
        std::string text;
    };
    static constexpr size_t kNoLetter = ~size_t{0};

    std::vector<size_t> GetShown() const; // the letters of the open folder, from top to bottom
    void ShowLetters(Update& update) const;
    void ShowLetter(Update& update) const;
    void OpenFolder(int32_t folder, Update& update);
    void Keep(int32_t folder, const S_Writing& letter);
    void Treat(int32_t item, Commands& commands, Update& update);

    Form mForm;
    LetterWindow mLetterWindow;
    std::vector<S_Letter> mLetters; // the oldest first
    int32_t mFolder = 0;
    size_t mChosen = 2;
    bool mbNewestFirst = true;
};

} // namespace sample
