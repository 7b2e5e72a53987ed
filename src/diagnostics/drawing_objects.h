// Bitmaps, contexts and brushes that live, with the place where each was made: for finding those that nobody deletes.
#pragma once

#include "base/string_list.h"

#include <ctime>
#include <map>

namespace client {

class C_QuarnHookItem
{
public:
    enum Kind : int32_t { kBitmap = 1, kContext = 2, kBrush = 3 };

    // Ten letters that are the same for all objects made at the same place. Empty without stack lines.
    const C_StringA& GetLocationKey();

    uint32_t handle = 0;
    Kind kind = kBitmap;
    C_StringListA stackLines;
    time_t created = 0;

private:
    C_StringA mLocationKey;
};

// The objects in the order of their handles, those with the top bit set first.
class C_HookItemTree
{
public:
    void Add(C_QuarnHookItem item) { mItems.insert_or_assign(static_cast<int32_t>(item.handle), std::move(item)); }
    void RemoveAll() { mItems.clear(); }

    // Null at the end. The item before need not be in the tree.
    C_QuarnHookItem* FindFirst() { return ItemAt(mItems.begin()); }
    C_QuarnHookItem* FindNext(const C_QuarnHookItem& item)
    {
        return ItemAt(mItems.upper_bound(static_cast<int32_t>(item.handle)));
    }

private:
    using Items = std::map<int32_t, C_QuarnHookItem>;
    C_QuarnHookItem* ItemAt(Items::iterator place) { return place == mItems.end() ? nullptr : &place->second; }

    Items mItems;
};

} // namespace client
