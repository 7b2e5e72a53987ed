// How a server packs what it sends, the other way round from the client's decoders.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace sample {

// Literals and back references in groups of 16.
std::vector<uint8_t> PackLz(std::span<const uint8_t> bytes);
// An archive with the one member "0".
std::vector<uint8_t> PackZip(std::span<const uint8_t> bytes);
// The key of a session as the first command carries it. Both sides know the deployment's channel key.
std::string WrapSessionKey(std::string key);

} // namespace sample
