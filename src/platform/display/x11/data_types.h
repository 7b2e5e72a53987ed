// The names under which programs exchange data: ours are MIME types, and plain text has several others on the server.
#pragma once

#include "platform/display/x11/server.h"

namespace platform::x11 {

std::vector<Atom> TargetsFor(Server& server, const std::string& type); // the best first
std::vector<std::string> TypesOf(Server& server, const std::vector<Atom>& targets);

// Plain text goes as UTF-8, except under the old name, which means the Latin alphabet of one byte a character.
std::string ForTarget(Atom target, std::string data);
std::string FromTarget(Atom target, std::string data);

} // namespace platform::x11
