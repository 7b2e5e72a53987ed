// Scrambles and unscrambles a row of byte blocks as one stream, with a key made of a text.
#pragma once

#include "base/packing/rc4.h"
#include "base/text/string_a.h"

namespace client {

class C_KeyedStreamCipher
{
public:
    explicit C_KeyedStreamCipher(const C_StringA& keyText)
        : mKeyText(keyText)
    {
        SetKey();
    }

    void SetKey(); // also returns to the start of the stream
    void Apply(void* bytes, int32_t length) { mCipher.Apply(bytes, length); }

private:
    const C_StringA mKeyText;
    Rc4 mCipher;
};

uint8_t HexDigitValue(char character); // 0 for anything else

} // namespace client
