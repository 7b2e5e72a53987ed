// Messages of a client that no user can see, because it runs as a service on a desktop of its own. They are written to
// a file, and questions get the answer that changes least.
#pragma once

#include "base/process/message_box.h"

namespace client {

// Decides once whether a user can see message boxes, and finds the place of the log.
bool CanShowMessageBoxes();

// Shows messages for base/process/message_box.h, or logs them.
int32_t MessageBoxOrLog(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind);

// Writes one line with time and process to "_Logs\QuarnMendro.local.log" in the installation folder. Does nothing when
// there is no log.
void WriteLocalLogEntry(const C_StringU& text);

void ForgetLocalLog(); // for tests: has the next call decide again

} // namespace client
