// A program from which a file can be dragged that nobody has saved yet, like the attachment of a mail.
#pragma once

#include <string>

namespace platform {

// Drops the file at a point of a window that lies directly on this X server's screen, saves it where the window's
// program wants it, and returns that place.
std::string DropAttachment(const std::string& server, int x, int y, const std::string& name,
                           const std::string& content);

} // namespace platform
