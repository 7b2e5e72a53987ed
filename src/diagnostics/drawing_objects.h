// Bitmaps, contexts and brushes that live, with the place where each was made: for finding those that nobody deletes.
#pragma once

#include "base/text/string_list.h"

#include "platform/system/types.h"

#include <array>
#include <ctime>
#include <map>

namespace client {

class C_QuarnHookItem
{
public:
    enum Kind : int32_t { kBitmap = 1, kContext = 2, kBrush = 3 };

    // Ten letters that are the same for all objects made at the same place. Empty without stack lines.
    const C_StringA& GetLocationKey();

    // A few lines about it; the size is that of its picture.
    C_StringA Describe();

    uint32_t handle = 0;
    Kind kind = kBitmap;
    C_StringListA stackLines;
    time_t created = 0;
    DWORD thread = 0; // only this one may look into a context

private:
    C_StringA mLocationKey;
};

// The objects in the order of their handles, those with the top bit set first.
class C_HookItemTree
{
public:
    void Add(C_QuarnHookItem item) { mItems.insert_or_assign(KeyOf(item), std::move(item)); }
    void RemoveAll() { mItems.clear(); }

    // Null at the end. The item before need not be in the tree.
    C_QuarnHookItem* FindFirst() { return ItemAt(mItems.begin()); }
    C_QuarnHookItem* FindNext(const C_QuarnHookItem& item) { return ItemAt(mItems.upper_bound(KeyOf(item))); }

private:
    // Contexts and the others are counted apart.
    using Key = std::pair<int32_t, bool>;
    static Key KeyOf(const C_QuarnHookItem& item)
    {
        return {static_cast<int32_t>(item.handle), item.kind == C_QuarnHookItem::kContext};
    }
    using Items = std::map<Key, C_QuarnHookItem>;
    C_QuarnHookItem* ItemAt(Items::iterator place) { return place == mItems.end() ? nullptr : &place->second; }

    Items mItems;
};

// From now on a record is kept of each object that is made, until it goes. Costs time: only for whoever looks for a
// leak. The log of drawing objects tells of both.
void StartAPIHookingGDI();
void StopAPIHookingGDI(); // and forgets the records
bool IsAPIHookingGDI();
C_HookItemTree GetHookedObjects(); // as they are now

} // namespace client
