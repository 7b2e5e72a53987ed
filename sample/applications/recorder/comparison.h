// Tells a tester in plain sentences what a replay did otherwise than its recording, and where and why it ended.
#pragma once

#include "comm/recorder_action.h"

#include <iosfwd>
#include <string>

namespace recorder {

std::string FindStartFailure(const client::S_RecorderAction& answer); // why the client found no server
bool IsComplete(const client::S_RecorderAction& recorded);            // false for a file that was cut off

// Both are what the client has sent. Returns whether all steps were repeated with the same events and forms.
bool Compare(const client::S_RecorderAction& recorded, const client::S_RecorderAction& replayed, std::ostream& report);

} // namespace recorder
