// The pointer's pictures: the desktop's own ones where it has them, otherwise those of the program.
#pragma once

#include "platform/display/x11/server.h"

#include <unordered_map>

namespace platform::x11 {

class Cursors
{
public:
    explicit Cursors(Server& server);
    Cursor Find(HCURSOR cursor); // 0: an invisible one

private:
    Cursor Make(HCURSOR cursor) const;

    Server& mServer;
    std::unordered_map<HCURSOR, Cursor> mKnown;
};

} // namespace platform::x11
