// Pointers to entries that begin with a narrow name, sorted by the bytes of that name. Each name occurs once.
#pragma once

#include "base/records/containers.h"

namespace client {

template <class X> struct T_NameBytesCompare
{
    static int Compare(const X& first, const X& second) { return CompareStringHandlesA(first.name, second.name); }
};

template <class X> class T_NameList : public T_SortList<X, X, T_NameBytesCompare<X>>
{
public:
    // Without an entry of that name, returns the place where it would be inserted if that is wanted, else -1.
    int32_t FindSortedByNameA(const X& entry, bool wantInsertPoint) const
    {
        return wantInsertPoint ? this->FindInsertIndex(entry) : this->FindIndex(entry);
    }
    int32_t FindByNameA(const X& entry) const { return this->FindIndex(entry); }

    // Returns null and inserts nothing when the name is already there.
    X* InsertSortedByNameA(X* entry) { return this->InsertSorted(entry); }
};

} // namespace client
