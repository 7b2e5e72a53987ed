// Decides which input of the user is dropped while he waits for the server. Input counts, however long the answer
// takes. But a user who has waited for some time may become impatient: he gives the same order again, or another one.
// Or he opens a menu, does not see it, and presses something that is not meant for the menu. From such a point on, all
// input is dropped.
//
// A `DeedAhead` is one press of a mouse button or key that waits to be processed.
#pragma once

#include "base/client.h"

#include "platform/window/typed_ahead.h"

namespace client {

class C_Client__Element;

constexpr uint32_t kPatience = 750; // in ms; a user who has waited longer may be impatient

// Whether characters typed into `window` are text, and not commands.
bool TakesTyping(platform::HWND window);
// The element to which Tab leads. Null when Tab leads from cell to cell, or nowhere.
C_Client__Element* FindNextTabStop(C_Client__Element* element, bool backwards = false);
bool IsTab(const platform::DeedAhead& deed);

// Judges what the user presses, one by one and in its order.
class C_Impatience
{
public:
    C_Impatience();
    bool IsInVain(const platform::DeedAhead& deed);
    bool IsBehindOrder() const { return mbIsBehindOrder; } // the last press was an order

private:
    void FollowKeyboard(const platform::DeedAhead& deed);
    bool IsOrder(const platform::DeedAhead& deed) const;
    bool OpensMenu(const platform::DeedAhead& deed) const;

    C_Client__Element* mReceiver; // gets the keys, or was clicked last; null: not known
    bool mbIsText;
    bool mbIsBehindOrder = false;
};

} // namespace client
