// How a form looks and measures, to be compared with one that was made anew in the same state: a form has a history,
// and nobody should see it.
#pragma once

#include "tests/control/game/board.h"

#include "control/controller.h"

#include "platform/draw/surface.h"

#include <map>
#include <string>

namespace game {

bool LooksSame(uint32_t one, uint32_t other); // dots

class Likeness
{
public:
    explicit Likeness(C_DeskFrontController& controller);

    // The first difference in words; nothing when there is none.
    std::string Compare(const Likeness& fresh, const Board& board) const;

private:
    struct S_Place
    {
        RECT rect;      // on the screen
        SIZE content{}; // of what scrolls
        int32_t container;
    };
    void Note(const C_Client__PanelBase& container);
    int32_t FindAt(POINT point) const;
    bool HasHistory(int32_t id, const Board& board) const;
    int CountRooms(int32_t id) const; // around it, and itself

    std::map<int32_t, S_Place> mPlaces; // of all elements that can be seen
    platform::Surface mPicture;
};

} // namespace game
