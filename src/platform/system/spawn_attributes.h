// How programs are started: with the default handling of signals, whatever this process ignores or blocks.
#pragma once

#include <csignal>
#include <spawn.h>

namespace platform {

class SpawnAttributes
{
public:
    explicit SpawnAttributes(bool ownGroup = false)
    {
        posix_spawnattr_init(&mAttributes);
        sigset_t usual, none;
        sigemptyset(&usual);
        sigemptyset(&none);
        // An ignored signal stays ignored in a started program, while one with a handler falls
        // back to its default by itself.
        sigaddset(&usual, SIGPIPE);
        posix_spawnattr_setsigdefault(&mAttributes, &usual);
        posix_spawnattr_setsigmask(&mAttributes, &none);
        // Group 0 makes the program the leader of a new group, but this counts only with the flag
        // below.
        posix_spawnattr_setpgroup(&mAttributes, 0);
        const int group = ownGroup ? POSIX_SPAWN_SETPGROUP : 0;
        // Without these flags posix_spawn would disregard the values set above.
        posix_spawnattr_setflags(&mAttributes,
                                 static_cast<short>(POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK | group));
    }
    ~SpawnAttributes() { posix_spawnattr_destroy(&mAttributes); }
    SpawnAttributes(const SpawnAttributes&) = delete;
    SpawnAttributes& operator=(const SpawnAttributes&) = delete;

    // The pointer is good only while this object lives.
    const posix_spawnattr_t* Get() const { return &mAttributes; }

private:
    posix_spawnattr_t mAttributes;
};

} // namespace platform
