// One item of the menus that the server defines, with the items below it.
#pragma once

#include "base/records/containers.h"

#include <memory>
#include <vector>

namespace client {

class C_Buffer;

// The server numbers items from 0; as commands they begin here, so that no command of the system is among them.
inline constexpr int32_t kFirstMenuCommand = 0x4000;
inline constexpr int32_t kLastMenuCommand = 0x7FFF;

class C_Client__MenuItemV700 : public C_LibID
{
public:
    enum Flag : uint32_t {
        kHidden = 0x80000000,
        kOptionB = 0x10000000,
        kOptionA = 0x08000000,
        kImageAtOwnSize = 0x04000000,
        kOpensSubMenu = 0x01000000,
        kSeparator = 0x00400000,
        kDisabled = 0x00200000,
        kChecked = 0x00100000,
        kSubMenuStaysEnabled = 0x000F0000, // all of these bits
    };
    using List = std::vector<std::unique_ptr<C_Client__MenuItemV700>>;

    C_Client__MenuItemV700(C_Buffer& reader, int32_t protocol, int32_t depth = 0);

    bool Has(uint32_t flags) const { return (mFlags & flags) == flags; }
    uint32_t GetFlags() const { return mFlags; }
    void SetFlags(uint32_t flags) { mFlags = flags; }
    // A disabled item that opens a sub-menu may stay usable.
    bool IsGreyed() const { return Has(kDisabled) && !(Has(kOpensSubMenu) && Has(kSubMenuStaysEnabled)); }
    // The flags with which the item is shown.
    uint32_t GetShownFlags() const { return IsGreyed() ? mFlags : mFlags & ~kDisabled; }

    C_StringU caption; // "^" separates the shortcut text
    C_StringU tooltip;
    int32_t graphicId = -1;
    int32_t disabledGraphicId = -1; // -1: the greyed image
    List subItems;

private:
    uint32_t mFlags = 0;
};

// Returns the flag that goes with the list.
bool ReadMenuItemList(C_Client__MenuItemV700::List& items, C_Buffer& reader, int32_t protocol, int32_t depth = 0);

// Depth first, an item before those below it.
const C_Client__MenuItemV700* FindMenuItem(const C_Client__MenuItemV700::List& items, int32_t commandId);

} // namespace client
