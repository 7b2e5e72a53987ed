#include "testlink/secrets.h"

#include "base/base64.h"
#include "base/digests.h"
#include "base/rc4.h"
#include "base/registry_access.h"
#include "base/zip_writer.h"

#include "services/file_helpers.h"

#include <random>

namespace client {

namespace {

constexpr int32_t kUserSettingsOfAllProducts = 10;
constexpr size_t kMostFiller = 31; // characters hide how long a password is

C_StringA KeyText(const char16_t* name)
{
    return RegReadStringValue(kUserSettingsOfAllProducts, C_StringU(u"Quarn.TrialDepot\\") + name).ToStringA();
}

void Encipher(const C_StringA& keyText, std::span<uint8_t> bytes)
{
    Rc4 cipher;
    cipher.SetKey(ComputeSha1(keyText.GetText(), static_cast<size_t>(keyText.GetLength())));
    cipher.Apply(bytes.data(), static_cast<int64_t>(bytes.size()));
}

std::vector<uint8_t> BytesOf(const C_StringU& text, int32_t terminators)
{
    const auto* first = reinterpret_cast<const uint8_t*>(text.GetText());
    return {first, first + (text.GetLength() + terminators) * 2};
}

} // namespace

C_StringU EncryptRecordedValue(const C_StringU& value)
{
    const C_StringA key = KeyText(u"ValueKey");
    if (key.IsEmpty())
        return {};
    std::vector<uint8_t> bytes = BytesOf(value, 1);
    std::random_device random;
    for (size_t filler = random() % (kMostFiller + 1); filler > 0; --filler)
        bytes.push_back(static_cast<uint8_t>(random()));
    Encipher(key, bytes);
    C_StringA text;
    Base64Encode(static_cast<int32_t>(bytes.size()), bytes.data(), text);
    return text.ToStringU();
}

C_StringU DecryptValue(const C_StringU& value)
{
    const C_StringA key = KeyText(u"ValueKey");
    C_StringA bytes;
    if (key.IsEmpty() || !Base64DecodeLine(value.ToStringA().GetView(), bytes))
        return {};
    Encipher(key, {reinterpret_cast<uint8_t*>(bytes.GetBytesForWrite()), static_cast<size_t>(bytes.GetByteLength())});
    std::u16string units(static_cast<size_t>(bytes.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), bytes.GetDataBytes(), units.size() * 2);
    return C_StringU(units.c_str());
}

bool HasExportKey()
{
    return !KeyText(u"ExportKey").IsEmpty();
}

bool WriteExportFile(const C_StringU& fileName, const C_StringU& text)
{
    const C_StringA key = KeyText(u"ExportKey");
    if (key.IsEmpty())
        return false;
    std::vector<uint8_t> bytes = BytesOf(text, 0);
    C_StringA name = "c";
    for (const uint8_t byte : ComputeSha1(bytes.data(), bytes.size()))
        name.AppendFormat("%02x", byte);
    name += ".utx";
    Encipher(key, bytes);
    C_StringA archive;
    CreateZipFromBuffer(archive, name.GetText(), bytes.data(), static_cast<int32_t>(bytes.size()));
    return WriteWholeFile(fileName, archive.GetBytes());
}

} // namespace client
