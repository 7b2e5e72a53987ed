// The pictures of the pointer: those of the desktop's theme where it has them, else the program's own.
#pragma once

#include "platform/display/x11/server.h"

#include <unordered_map>

namespace platform::x11 {

class Cursors
{
public:
    explicit Cursors(Server& server);
    Cursor Find(HCURSOR cursor); // 0 gives an invisible cursor

private:
    Cursor Make(HCURSOR cursor) const;

    Server& mServer;
    std::unordered_map<HCURSOR, Cursor> mKnown;
};

} // namespace platform::x11
