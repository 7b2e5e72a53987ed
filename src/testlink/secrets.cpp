#include "testlink/secrets.h"

#include "base/packing/digests.h"
#include "base/packing/keyed_cipher.h"
#include "base/packing/zip_writer.h"
#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "services/file_helpers.h"

#include <random>

namespace client {

namespace {

constexpr int32_t kUserSettingsOfAllProducts = 10;
constexpr char16_t kValueKey[] = u"Quarn.TrialDepot\\ValueKey";
constexpr char16_t kExportKey[] = u"Quarn.TrialDepot\\ExportKey";
constexpr size_t kMostFiller = 31; // random characters appended to hide the length of a password

C_StringA KeyText(const char16_t* setting)
{
    return RegReadStringValue(kUserSettingsOfAllProducts, setting).ToStringA();
}

std::vector<uint8_t> BytesOf(const C_StringU& text, int32_t terminators)
{
    const auto* first = reinterpret_cast<const uint8_t*>(text.GetText());
    return {first, first + (text.GetLength() + terminators) * 2};
}

} // namespace

C_StringU EncryptRecordedValue(const C_StringU& value)
{
    const C_StringA key = KeyText(kValueKey);
    if (key.IsEmpty())
        return {};
    std::vector<uint8_t> bytes = BytesOf(value, 1);
    std::random_device random;
    for (size_t filler = random() % (kMostFiller + 1); filler > 0; --filler)
        bytes.push_back(static_cast<uint8_t>(random()));
    C_KeyedStreamCipher(key).Apply(bytes.data(), static_cast<int32_t>(bytes.size()));
    C_StringA text;
    Base64Encode(static_cast<int32_t>(bytes.size()), bytes.data(), text);
    return text.ToStringU();
}

C_StringU DecryptValue(const C_StringU& value)
{
    const C_StringA key = KeyText(kValueKey);
    C_StringA bytes;
    if (key.IsEmpty() || !Base64DecodeLine(value.ToStringA().GetView(), bytes))
        return {};
    C_KeyedStreamCipher(key).Apply(bytes.GetBytesForWrite(), bytes.GetByteLength());
    std::u16string units(static_cast<size_t>(bytes.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), bytes.GetDataBytes(), units.size() * 2);
    return C_StringU(units.c_str());
}

bool HasExportKey()
{
    return !KeyText(kExportKey).IsEmpty();
}

bool WriteExportFile(const C_StringU& fileName, const C_StringU& text)
{
    const C_StringA key = KeyText(kExportKey);
    if (key.IsEmpty())
        return false;
    std::vector<uint8_t> bytes = BytesOf(text, 0);
    const auto length = static_cast<int32_t>(bytes.size());
    C_StringA name;
    name.Format("c%s.utx", ComputeRipemd160Hex(length, bytes.data()).GetText());
    C_KeyedStreamCipher(key).Apply(bytes.data(), length);
    C_StringA archive;
    CreateZipFromBuffer(archive, name.GetText(), bytes.data(), length);
    return WriteWholeFile(fileName, archive.GetBytes());
}

} // namespace client
