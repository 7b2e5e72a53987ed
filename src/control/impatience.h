// What somebody does while he waits counts, however long the answer takes. But he may be impatient: then he orders the
// same again, or something else after he has waited for the first. Or he opens a menu and does not see it; what he does
// then is not for that menu. From there on, all is in vain.
#pragma once

#include "base/client.h"

#include "platform/window/typed_ahead.h"

namespace client {

class C_Client__Element;

constexpr uint32_t kPatience = 750; // ms; until then the client has not even taken notice

// Where what is typed is text, and no command.
bool TakesTyping(platform::HWND window);
// Null where it leads from cell to cell, or nowhere.
C_Client__Element* FindNextTabStop(C_Client__Element* element, bool backwards = false);
bool IsTab(const platform::DeedAhead& deed);

// Follows what he does, in its order.
class C_Impatience
{
public:
    C_Impatience();
    bool IsInVain(const platform::DeedAhead& deed);
    bool IsBehindOrder() const { return mbIsBehindOrder; } // that was the last one

private:
    void FollowKeyboard(const platform::DeedAhead& deed);
    bool IsOrder(const platform::DeedAhead& deed) const;
    bool OpensMenu(const platform::DeedAhead& deed) const;

    C_Client__Element* mReceiver; // of the keys, or pressed; null: not known
    bool mbIsText;
    bool mbIsBehindOrder = false;
};

} // namespace client
