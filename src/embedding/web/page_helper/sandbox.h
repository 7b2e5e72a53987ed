// Keeps a hostile page away from the user's files and from the client.
//
// WebKit runs pages in a process whose sandbox has no files, network or other processes. But that process needs an X
// server, and every program on an X server can read all keys and windows there. So these processes get an empty X
// server of their own. The finished page is drawn by this program, which runs no scripts.
#pragma once

namespace pages {

// An X server without a screen, for the processes of pages only. It ends with this program.
class PrivateDisplay
{
public:
    PrivateDisplay(); // starts the server without waiting for it
    // Waits until the server runs. All programs started afterwards use it and know no other. False when there is none.
    bool Enter();

private:
    int mNumber = -1; // a pipe from which the display number is read
};

// Tests whether the sandbox works on this machine; containers may forbid it.
class SandboxTest
{
public:
    SandboxTest(); // starts the test without waiting for it
    bool Succeeds();

private:
    int mProcess = 0;
};

// True when there is at least one process that runs pages, and all of them are in the sandbox.
bool ArePagesSandboxed();

} // namespace pages
