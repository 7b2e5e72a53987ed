#include "platform/display/x11/moves.h"

namespace platform::x11 {

Region Moves::Follow(const PictureMove& move, const Region& damage, unsigned long request)
{
    mFollowed = move.number;
    Region wrong = move.Carried(damage);
    for (const Drawn& drawn : mAhead) {
        if (drawn.moves < move.number)
            continue;
        // This area was drawn in its state after the move. It is correct at its old place, and wrong at its new one.
        wrong.Unite(Intersection(drawn.area, move.To()));
        wrong.Unite(move.Carried(drawn.area));
    }
    std::erase_if(mAhead, [&](const Drawn& drawn) { return drawn.moves <= mFollowed; });
    if (request)
        mCopies.push_back({move, request});
    else
        wrong.Unite(move.To());
    return wrong;
}

void Moves::NoteDrawn(const RECT& area, unsigned moves)
{
    if (moves > mFollowed)
        mAhead.push_back({area, moves});
}

Region Moves::Lost(const RECT& area, unsigned long request) const
{
    Region lost(area);
    for (const Copy& copy : mCopies)
        if (copy.request > request)
            lost.Unite(copy.move.Carried(lost));
    return lost;
}

void Moves::Forget(unsigned long request)
{
    std::erase_if(mCopies, [&](const Copy& copy) { return copy.request <= request; });
}

} // namespace platform::x11
