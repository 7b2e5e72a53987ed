// An office window: folders at the left, pages with letters and people at the right, and a letter below them. Bars
// between all of them can be dragged.
#pragma once

#include "sample/applications/office/letter_window.h"
#include "sample/elements/choices.h"

namespace sample {

class Office
{
public:
    Office();

    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    Form mForm;
    LetterWindow mLetterWindow;
    RadioGroup mLetters;
};

} // namespace sample
