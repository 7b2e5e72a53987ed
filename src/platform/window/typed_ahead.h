// What somebody types while the program is busy, and where his mouse has come to: both are to arrive when it is done.
#pragma once

namespace platform {

// Puts aside what has been typed for this thread until now: neither its windows nor its dialogs get it.
void PutKeysAside();
// They come back in front of those typed since, and go to the window that has the keyboard by then.
void TakeKeysBack();
// Whoever lies under the mouse, or follows it, hears where it is now.
void RepeatMouseMove();

} // namespace platform
