// The names of data types. The program uses MIME types, and X programs know several other names for plain text.
#pragma once

#include "platform/display/x11/server.h"

namespace platform::x11 {

std::vector<Atom> TargetsFor(Server& server, const std::string& type); // the best one comes first

struct OfferedType
{
    std::string type;
    Atom target; // the best one for this type that the other program offers
};
std::vector<OfferedType> TypesOf(Server& server, const std::vector<Atom>& targets);

// These convert plain text. It is UTF-8, except for the old target STRING, which is Latin-1.
std::string ForTarget(Atom target, std::string data);
std::string FromTarget(Atom target, std::string data);

} // namespace platform::x11
