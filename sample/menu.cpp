#include "sample/menu.h"

namespace sample {

void WriteMenuItems(C_Buffer& buffer, const std::vector<S_MenuItem>& items)
{
    constexpr uint32_t kOpensSubMenu = 0x1000000;
    buffer.WriteInt32(static_cast<int32_t>(items.size()));
    buffer.WriteBoolByte(false);
    for (const S_MenuItem& item : items) {
        WriteText(buffer, item.caption);
        WriteText(buffer, item.tip);
        WriteInt32s(buffer, {item.id, item.graphicId, kNone});
        buffer.WriteInt32(
            static_cast<int32_t>(static_cast<uint32_t>(item.look) | (item.items.empty() ? 0 : kOpensSubMenu)));
        buffer.WriteStringA({});
        buffer.WriteBoolByte(!item.items.empty());
        if (!item.items.empty())
            WriteMenuItems(buffer, item.items);
    }
}

void WriteMenu(C_Buffer& buffer, const std::vector<S_MenuItem>& items, bool isComplete)
{
    buffer.WriteBoolByte(isComplete && !items.empty());
    buffer.WriteBoolByte(!items.empty());
    if (!items.empty())
        WriteMenuItems(buffer, items);
    buffer.WriteBoolByte(!items.empty());
}

} // namespace sample
