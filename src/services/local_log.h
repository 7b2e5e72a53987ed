// What the client would say to people, for runs in which nobody sits in front of it: as a service, say, on a desktop of
// its own. Then messages go into a file and get the answer that changes least.
#pragma once

#include "base/process/voice.h"

namespace client {

// Asked once; it also finds the place of the log.
bool CanShowMessageBoxes();

// A voice (base/process/voice.h).
int32_t MessageBoxOrLog(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind);

// One line with time and process, in "_Logs\QuarnMendro.local.log" of the installation. Nothing where there is no log.
void WriteLocalLogEntry(const C_StringU& text);

void ForgetLocalLog(); // for tests: the next question is the first one

} // namespace client
