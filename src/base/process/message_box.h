// All message boxes of the program go through here, so that a test can answer them, and so that a run without a screen
// can write them to the error output.
#pragma once

#include "base/text/strings.h"

#include <functional>

namespace client {

// `kind` takes the MB_ flags of the platform. Returns the id of the chosen button.
int32_t ShowMessage(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind);

using MessageHandler = std::function<int32_t(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind)>;
// Replaces the function that shows messages and returns the previous one. With an empty function, messages are written
// to the error output.
MessageHandler SetMessageHandler(MessageHandler handler);
// Shows a message box on the screen.
int32_t ShowMessageBox(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind);

} // namespace client
