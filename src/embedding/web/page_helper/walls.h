// What keeps a hostile page away from the person's files and from the client.
//
// WebKit puts the process that runs a page into a sandbox without files, network or other processes. It would still
// need an X server, and whoever speaks with one can read all keys and windows on it. So these processes get a server of
// their own, on which there is nothing. The page itself is drawn by this program, which runs no scripts.
#pragma once

namespace pages {

// An X server without a screen, for pages only. It ends with this program.
class PrivateDisplay
{
public:
    PrivateDisplay(); // begins to start it
    // Waits until it runs; then all programs started from here find it, and it alone. False when there is none.
    bool Enter();

private:
    int mNumber = -1; // a pipe that brings the server's number
};

// Whether the sandbox can work on this machine: containers may forbid it.
class SandboxTrial
{
public:
    SandboxTrial(); // begins to try
    bool Succeeds();

private:
    int mProcess = 0;
};

// All processes that run pages are behind their wall, and there is at least one.
bool ArePagesWalledIn();

} // namespace pages
