// When the user of this thread has given the server a command. What he types next is for the form that this opens.
#pragma once

#include <cstdint>

namespace client {

void NoteUserCommand();        // he has pressed a button, chosen from a menu, answered a question, or the like
uint64_t GetUserCommandTime(); // by GetTickCount64; 0: never

} // namespace client
