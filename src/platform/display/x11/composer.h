// Makes one character of several keys, such as a letter after a dead accent. The user's locale says which ones there
// are.
#pragma once

#include <X11/X.h>

#include <string>
#include <vector>

struct xkb_compose_state;

namespace platform::x11 {

class Composer
{
public:
    Composer() = default;
    ~Composer();
    Composer(const Composer&) = delete;
    Composer& operator=(const Composer&) = delete;

    void Load(); // takes some milliseconds; without it, each key stands for itself

    // Adds what is to be typed to the text. Returns true if the key is part of a character, and has no other effect.
    // When it does not fit the keys before it, these stand for themselves, and so does it.
    bool Take(KeySym symbol, std::u16string& text);
    // Ends a character that is not complete, and returns what its keys type by themselves.
    std::u16string Finish();

private:
    xkb_compose_state* mState = nullptr;
    std::vector<KeySym> mKeys; // of the character that is not complete yet
};

std::u16string TextOfSymbol(KeySym symbol);

} // namespace platform::x11
