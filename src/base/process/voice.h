// The program's one voice: every message box goes through here, so that a test can answer it, and a run without a
// screen still says what happened.
#pragma once

#include "base/text/strings.h"

#include <functional>

namespace client {

// Kind: the MB_ flags of the platform. Answers the button's id.
int32_t ShowMessage(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind);

using Voice = std::function<int32_t(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind)>;
// Who shows messages from now on; an empty one writes them to the error output. Answers the former.
Voice SetVoice(Voice voice);
// The voice of programs with a screen.
int32_t ShowMessageBox(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind);

} // namespace client
