#include "comm/recorded_passwords.h"

#include "base/packing/keyed_cipher.h"
#include "base/process/registry_access.h"
#include "base/text/base64.h"

#include <cstdio>
#include <cstring>
#include <mutex>
#include <random>
#include <vector>

namespace client {

static C_StringA ReadPasswordKey()
{
    constexpr int32_t kUserSettingsOfAllProducts = 10;
    return RegReadStringValue(kUserSettingsOfAllProducts, u"Quarn.TrialDepot\\ValueKey").ToStringA();
}

C_StringU EncryptRecordedPassword(const C_StringU& password)
{
    constexpr size_t kMostFiller = 31; // random characters appended to hide the length of a password
    const C_StringA key = ReadPasswordKey();
    if (key.IsEmpty()) {
        static std::once_flag told;
        std::call_once(told, [] {
            std::fputs("Passwords are recorded only when the user's setting Quarn.TrialDepot\\ValueKey holds a text, "
                       "which becomes their key.\n",
                       stderr);
        });
        return {};
    }
    const auto* first = reinterpret_cast<const uint8_t*>(password.GetText());
    std::vector<uint8_t> bytes(first, first + (password.GetLength() + 1) * 2);
    std::random_device random;
    for (size_t filler = random() % (kMostFiller + 1); filler > 0; --filler)
        bytes.push_back(static_cast<uint8_t>(random()));
    C_KeyedStreamCipher(key).Apply(bytes.data(), static_cast<int32_t>(bytes.size()));
    C_StringA text;
    Base64Encode(static_cast<int32_t>(bytes.size()), bytes.data(), text);
    return text.ToStringU();
}

std::optional<C_StringU> DecryptRecordedPassword(const C_StringU& text)
{
    const C_StringA key = ReadPasswordKey();
    C_StringA bytes;
    if (key.IsEmpty() || !Base64DecodeLine(text.ToStringA().GetView(), bytes))
        return std::nullopt;
    C_KeyedStreamCipher(key).Apply(bytes.GetBytesForWrite(), bytes.GetByteLength());
    std::u16string units(static_cast<size_t>(bytes.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), bytes.GetDataBytes(), units.size() * 2);
    const size_t end = units.find(u'\0');
    if (end == units.npos)
        return std::nullopt;
    return C_StringU(std::u16string_view(units).substr(0, end));
}

} // namespace client
