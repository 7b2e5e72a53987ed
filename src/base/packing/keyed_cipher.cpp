/*
 * Derives the cipher's 20 key bytes from the RIPEMD-160 digest of the key text, turning its
 * hexadecimal digits back into bytes.
 */
#include "base/packing/keyed_cipher.h"

#include "base/packing/digests.h"

#include <vector>

namespace client {

uint8_t HexDigitValue(char character)
{
    if (character >= '0' && character <= '9')
        return static_cast<uint8_t>(character - '0');
    // Setting this bit makes capitals small: 'A' (0x41) becomes 'a' (0x61), value 10.
    const char letter = static_cast<char>(character | 0x20);
    return letter >= 'a' && letter <= 'f' ? static_cast<uint8_t>(letter - 'a' + 10) : uint8_t{0};
}

void C_KeyedStreamCipher::SetKey()
{
    const C_StringA digest = ComputeRipemd160Hex(mKeyText.GetByteLength(), mKeyText.GetText());
    std::vector<uint8_t> key;
    // Two digits make one byte: "3f" gives 0x3F.
    for (int32_t i = 0; i + 1 < digest.GetLength(); i += 2)
        key.push_back(static_cast<uint8_t>(HexDigitValue(digest[i]) << 4 | HexDigitValue(digest[i + 1])));
    mCipher.SetKey(key);
}

} // namespace client
