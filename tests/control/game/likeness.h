// The picture and the sizes of a form, which are compared with those of a new form in the same state. Earlier changes
// must not leave a visible difference.
#pragma once

#include "tests/control/game/board.h"

#include "control/controller.h"

#include "platform/draw/surface.h"

#include <map>
#include <string>

namespace game {

bool LooksSame(uint32_t one, uint32_t other); // compares two pixels

class Likeness
{
public:
    explicit Likeness(C_DeskFrontController& controller);

    // Describes the first difference; empty when there is none.
    std::string Compare(const Likeness& fresh, const Board& board) const;

private:
    struct S_Place
    {
        RECT rect;      // on the screen
        SIZE content{}; // the size of scrollable content
        int32_t container;
    };
    void Note(const C_Client__PanelBase& container);
    int32_t FindAt(POINT point) const;
    bool HasHistory(int32_t id, const Board& board) const;
    int CountRooms(int32_t id) const; // the number of containers around it, and itself

    std::map<int32_t, S_Place> mPlaces; // of all visible elements
    platform::Surface mPicture;
};

} // namespace game
