// Keeps a window's pixels on the server right while it moves them itself. The program is ahead of the server: when a
// move is carried out, some pixels may already have been drawn as they are after it.
#pragma once

#include "platform/display/display.h"

namespace platform::x11 {

class Moves
{
public:
    // The server will copy by this request (0: it will not). Answers what is to be drawn anew afterwards.
    Region Follow(const PictureMove& move, const Region& damage, unsigned long request);
    // An area was drawn as the program had it after so many moves, or earlier.
    void NoteDrawn(const RECT& area, unsigned moves);

    // The server had no pixels for an area when it answered that request: what is missing because of it now.
    Region Lost(const RECT& area, unsigned long request) const;
    // It has told all about the copy of that request.
    void Settle(unsigned long request);

private:
    struct Copy
    {
        PictureMove move;
        unsigned long request;
    };
    struct Drawn
    {
        RECT area;
        unsigned moves;
    };
    std::vector<Copy> mCopies; // not settled yet
    std::vector<Drawn> mAhead;
    unsigned mFollowed = 0;
};

} // namespace platform::x11
