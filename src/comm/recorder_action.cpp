#include "comm/recorder_action.h"

#include "base/records/buffer.h"

#include <vector>

namespace client {

namespace {

constexpr uint32_t kLongestAction = 1u << 30;
constexpr int32_t kListCount = 3;

} // namespace

void S_RecorderAction::Write(C_Buffer& buffer) const
{
    buffer.WriteStringU(name);
    buffer.WriteStringU(value);
    buffer.WriteInt32(kListCount);
    for (const C_StringList& list : lists)
        buffer.WriteStringArrayU(list);
}

bool S_RecorderAction::Read(C_Buffer& buffer)
{
    if (!buffer.ReadStringU(name) || !buffer.ReadStringU(value) || buffer.ReadInt32Or(0) != kListCount)
        return false;
    for (C_StringList& list : lists)
        buffer.ReadStringArrayU(list);
    return true;
}

bool SendRecorderAction(platform::LocalSocket& socket, const S_RecorderAction& action)
{
    C_Buffer buffer;
    action.Write(buffer);
    buffer.EndRecord();
    const auto length = static_cast<uint32_t>(buffer.GetDataLength());
    return socket.Send({reinterpret_cast<const uint8_t*>(&length), sizeof length}) && socket.Send(buffer.GetBytes());
}

std::optional<S_RecorderAction> ReceiveRecorderAction(platform::LocalSocket& socket)
{
    uint32_t length;
    if (!socket.Receive({reinterpret_cast<uint8_t*>(&length), sizeof length}) || length > kLongestAction)
        return {};
    std::vector<uint8_t> bytes(length);
    S_RecorderAction action;
    if (!socket.Receive(bytes))
        return {};
    C_Buffer buffer = C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(length));
    if (!action.Read(buffer))
        return {};
    return action;
}

} // namespace client
