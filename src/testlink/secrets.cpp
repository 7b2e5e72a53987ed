#include "testlink/secrets.h"

#include "base/packing/digests.h"
#include "base/packing/keyed_cipher.h"
#include "base/packing/zip_writer.h"
#include "base/process/registry_access.h"
#include "services/file_helpers.h"

#include <vector>

namespace client {

namespace {

C_StringA ReadExportKey()
{
    constexpr int32_t kUserSettingsOfAllProducts = 10;
    return RegReadStringValue(kUserSettingsOfAllProducts, u"Quarn.TrialDepot\\ExportKey").ToStringA();
}

} // namespace

bool HasExportKey()
{
    return !ReadExportKey().IsEmpty();
}

bool WriteExportFile(const C_StringU& fileName, const C_StringU& text)
{
    const C_StringA key = ReadExportKey();
    if (key.IsEmpty())
        return false;
    const auto* first = reinterpret_cast<const uint8_t*>(text.GetText());
    std::vector<uint8_t> bytes(first, first + text.GetLength() * 2);
    const auto length = static_cast<int32_t>(bytes.size());
    C_StringA name;
    name.Format("c%s.utx", ComputeRipemd160Hex(length, bytes.data()).GetText());
    C_KeyedStreamCipher(key).Apply(bytes.data(), length);
    C_StringA archive;
    CreateZipFromBuffer(archive, name.GetText(), bytes.data(), length);
    return WriteWholeFile(fileName, archive.GetBytes());
}

} // namespace client
