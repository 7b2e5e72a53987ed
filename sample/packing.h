// Packs what a server sends; the client has the decoders.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace sample {

// Packs into literals and back references, in groups of 16.
std::vector<uint8_t> PackLz(std::span<const uint8_t> bytes);
// Packs into a ZIP archive with one member, "0".
std::vector<uint8_t> PackZip(std::span<const uint8_t> bytes);
// Encrypts the session key for the first command, with the channel key that client and server share.
std::string WrapSessionKey(std::string key);

} // namespace sample
