#include "base/records/client_event_records.h"

#include "base/records/buffer.h"

namespace client {

namespace {

constexpr int32_t kHashStart = 0x1A5D;

enum ReportKind : int32_t { kPositionAndSize = 0, kKeyState = 1 };

} // namespace

void S_PCE::ReportIfChanged(int32_t& lastHash, C_Buffer& buffer) const
{
    if (lastHash == 0)
        return;
    const int32_t hash = Hash();
    if (hash == lastHash)
        return;
    lastHash = hash;
    Write(buffer);
}

int32_t S_PCE_PosSize::Hash() const
{
    uint32_t hash = static_cast<uint32_t>(x ^ kHashStart);
    for (const int32_t value : {y, formX, formY, width, height})
        hash = hash * 397 ^ static_cast<uint32_t>(value);
    return static_cast<int32_t>(hash);
}

void S_PCE_PosSize::Write(C_Buffer& buffer) const
{
    buffer.WriteInt32(kPositionAndSize);
    WritePlace(buffer);
}

void S_PCE_PosSize::WritePlace(C_Buffer& buffer) const
{
    for (const int32_t value : {elementId, x, y, formX, formY, width, height})
        buffer.WriteInt32(value);
}

int32_t S_PCE_FEKeystate::Hash() const
{
    return keyState ^ kHashStart;
}

void S_PCE_FEKeystate::Write(C_Buffer& buffer) const
{
    for (const int32_t value : {int32_t{kKeyState}, elementId, keyState})
        buffer.WriteInt32(value);
}

} // namespace client
