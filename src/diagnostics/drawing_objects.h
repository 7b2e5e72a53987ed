// A record of the existing bitmaps, contexts and brushes with the places where they were created, to find leaks.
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

    // Returns ten letters that are the same for all objects that were created at the same place. Empty without stack
    // lines.
    const C_StringA& GetLocationKey();

    // Describes the object in a few lines.
    C_StringA Describe();

    uint32_t handle = 0;
    Kind kind = kBitmap;
    C_StringListA stackLines;
    time_t created = 0;
    DWORD thread = 0; // only this thread may use a context

private:
    C_StringA mLocationKey;
};

// The objects, sorted by their handles as signed numbers.
class C_HookItemTree
{
public:
    void Add(C_QuarnHookItem item) { mItems.insert_or_assign(KeyOf(item), std::move(item)); }
    void RemoveAll() { mItems.clear(); }

    // Both return null at the end. The item given to FindNext need not be in the tree.
    C_QuarnHookItem* FindFirst() { return ItemAt(mItems.begin()); }
    C_QuarnHookItem* FindNext(const C_QuarnHookItem& item) { return ItemAt(mItems.upper_bound(KeyOf(item))); }

private:
    // A context may have the same handle as another object.
    using Key = std::pair<int32_t, bool>;
    static Key KeyOf(const C_QuarnHookItem& item)
    {
        return {static_cast<int32_t>(item.handle), item.kind == C_QuarnHookItem::kContext};
    }
    using Items = std::map<Key, C_QuarnHookItem>;
    C_QuarnHookItem* ItemAt(Items::iterator place) { return place == mItems.end() ? nullptr : &place->second; }

    Items mItems;
};

// From now on a record is kept for each existing object that is created. This costs time and only serves to find leaks.
void StartAPIHookingGDI();
void StopAPIHookingGDI(); // also deletes the records
bool IsAPIHookingGDI();
C_HookItemTree GetHookedObjects(); // the existing objects

} // namespace client
