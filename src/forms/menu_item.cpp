#include "forms/menu_item.h"

#include "base/records/buffer.h"
#include "base/records/since.h"

namespace client {

namespace {

constexpr int32_t kDeepestMenu = 64; // deeper menus come only from broken records
constexpr int32_t kSmallestItem = 14;

} // namespace

C_Client__MenuItemV700::C_Client__MenuItemV700(C_Buffer& reader, int32_t protocol, int32_t depth)
{
    reader.ReadMultiStringU(caption);
    reader.ReadMultiStringU(tooltip);
    if (uint32_t id; reader.ReadUInt32(id)) // any number may come
        SetLibId(static_cast<int32_t>(id == UINT32_MAX ? id : id + kFirstMenuCommand));
    reader.ReadInt32(graphicId);
    if (protocol >= since::kDisabledMenuPictures)
        reader.ReadInt32(disabledGraphicId);
    reader.ReadUInt32(mFlags);
    if (protocol >= since::kMenuItemTexts) {
        C_StringA unused;
        reader.ReadStringA(unused);
    }
    if (reader.ReadBoolOr(false))
        ReadMenuItemList(subItems, reader, protocol, depth + 1);
}

bool ReadMenuItemList(C_Client__MenuItemV700::List& items, C_Buffer& reader, int32_t protocol, int32_t depth)
{
    items.clear();
    const int32_t count = reader.ReadCount(kSmallestItem);
    const bool flag = protocol >= since::kMenuHeads && reader.ReadBoolOr(false);
    for (int32_t i = 0; i < count && depth < kDeepestMenu && !reader.IsRecordUsedUp(); ++i)
        items.push_back(std::make_unique<C_Client__MenuItemV700>(reader, protocol, depth));
    return flag;
}

const C_Client__MenuItemV700* FindMenuItem(const C_Client__MenuItemV700::List& items, int32_t commandId)
{
    for (const auto& item : items) {
        if (item->GetId() == commandId)
            return item.get();
        if (const C_Client__MenuItemV700* below = FindMenuItem(item->subItems, commandId))
            return below;
    }
    return nullptr;
}

} // namespace client
