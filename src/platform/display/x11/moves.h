// Finds the parts of a window that must be drawn again when the server itself moves pixels. The program is ahead of the
// server: when the server carries out a move, some pixels may already show the state after that move.
#pragma once

#include "platform/display/display.h"

namespace platform::x11 {

class Moves
{
public:
    // The server will copy the pixels with this request (0: it will not). Returns the area that must be drawn again
    // afterwards.
    Region Follow(const PictureMove& move, const Region& damage, unsigned long request);
    // The area was drawn with the program's picture after `moves` moves, or an earlier one.
    void NoteDrawn(const RECT& area, unsigned moves);

    // Called when the server had no pixels for this area at the time of the request. Returns the area that must be
    // drawn again, after the moves that followed.
    Region Lost(const RECT& area, unsigned long request) const;
    // The server has reported everything about the copy of that request.
    void Forget(unsigned long request);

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
    std::vector<Copy> mCopies; // copies whose result the server has not reported yet
    std::vector<Drawn> mAhead;
    unsigned mFollowed = 0;
};

} // namespace platform::x11
