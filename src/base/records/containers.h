// The growable and sorted containers of the whole program. The type says who owns the elements: only T_D_PtrArray,
// T_D_SortList and an owning T_IntSortList delete what they hold, beginning with the last element.
#pragma once

#include "base/text/string_list.h"

#include <algorithm>
#include <bit>
#include <memory>
#include <vector>

namespace client {

// The id by which lists of elements, graphics, menu items and cache entries are sorted.
class C_LibID
{
public:
    explicit C_LibID(int32_t id = -1)
        : mId(id)
    {
    }
    virtual ~C_LibID() = default;

    int32_t GetId() const { return mId; }

protected:
    void SetLibId(int32_t id) { mId = id; }

private:
    int32_t mId;
};

template <class X> class T_PtrArray
{
public:
    T_PtrArray() = default;

    int32_t GetCount() const { return static_cast<int32_t>(mElements.size()); }
    bool IsEmpty() const { return mElements.empty(); }
    X* operator[](int32_t index) const { return mElements[static_cast<size_t>(index)]; }
    X* GetAt(int32_t index) const { return index >= 0 && index < GetCount() ? (*this)[index] : nullptr; }
    X* GetLast() const { return mElements.empty() ? nullptr : mElements.back(); }
    auto begin() const { return mElements.begin(); }
    auto end() const { return mElements.end(); }

    X* Add(X* element) { return InsertAt(GetCount(), element); }

    // An index outside the array appends.
    X* InsertAt(int32_t index, X* element)
    {
        MakeRoom();
        const bool inside = index >= 0 && index < GetCount();
        mElements.insert(inside ? mElements.begin() + index : mElements.end(), element);
        return element;
    }

    void SetAt(int32_t index, X* element) { mElements[static_cast<size_t>(index)] = element; }

    // Removes the element and returns it; null for a wrong index.
    X* RemoveAt(int32_t index)
    {
        if (index < 0 || index >= GetCount())
            return nullptr;
        X* element = (*this)[index];
        mElements.erase(mElements.begin() + index);
        return element;
    }

    int32_t IndexOf(const X* element) const
    {
        const auto found = std::find(mElements.begin(), mElements.end(), element);
        return found == mElements.end() ? -1 : static_cast<int32_t>(found - mElements.begin());
    }

    // Returns false when the element was not in the array.
    bool Remove(const X* element) { return RemoveAt(IndexOf(element)) != nullptr; }

    void RemoveAll() { mElements.clear(); }

    int32_t GetCapacity() const { return static_cast<int32_t>(mElements.capacity()); }
    // Removes all elements and frees their memory.
    void FreeArray() { std::vector<X*>().swap(mElements); }

protected:
    std::vector<X*> mElements;

private:
    // Makes room for one more element. Beyond a million entries, the array no longer doubles its memory.
    void MakeRoom()
    {
        constexpr size_t kLargestStep = 0x100000;
        const size_t needed = mElements.size() + 1;
        if (needed > mElements.capacity())
            mElements.reserve(needed <= kLargestStep ? std::bit_ceil(std::max<size_t>(needed, 16))
                                                     : (needed / kLargestStep + 1) * kLargestStep);
    }
};

template <class X> using T_ConstPtrArray = T_PtrArray<const X>;

// Owns its elements.
template <class X> class T_D_PtrArray : public T_PtrArray<X>
{
public:
    T_D_PtrArray() = default;
    T_D_PtrArray(const T_D_PtrArray&) = delete;
    T_D_PtrArray& operator=(const T_D_PtrArray&) = delete;
    ~T_D_PtrArray() { DeleteAll(); }

    // Each element is removed before it is deleted, because its destructor may look at the list.
    void DeleteAll()
    {
        while (!this->mElements.empty()) {
            std::unique_ptr<X> last(this->mElements.back());
            this->mElements.pop_back();
        }
    }

    void DeleteAt(int32_t index) { delete this->RemoveAt(index); }
};

// How a sorted list compares keys. Most lists are sorted by id.
template <class Key> struct T_KeyCompare;

template <> struct T_KeyCompare<C_LibID>
{
    static int Compare(const C_LibID& first, const C_LibID& second)
    {
        return first.GetId() < second.GetId() ? -1 : first.GetId() > second.GetId();
    }
};

// Pointers in ascending order of their keys, each key once.
template <class Key, class X, class Compare = T_KeyCompare<Key>, class Base = T_PtrArray<X>>
class T_SortList : public Base
{
public:
    // Returns the place of the entry with that key, or -1.
    int32_t FindIndex(const Key& key) const
    {
        const int32_t index = LowerBound(key);
        return index < this->GetCount() && Compare::Compare(*(*this)[index], key) == 0 ? index : -1;
    }

    // Returns the place where an entry with that key is or would be inserted.
    int32_t FindInsertIndex(const Key& key) const { return LowerBound(key); }

    X* Find(const Key& key) const { return this->GetAt(FindIndex(key)); }

    // Returns null and inserts nothing when the key is already there.
    X* InsertSorted(X* entry)
    {
        if (!entry)
            return nullptr;
        const int32_t index = LowerBound(*entry);
        if (index < this->GetCount() && Compare::Compare(*(*this)[index], *entry) == 0)
            return nullptr;
        return this->InsertAt(index, entry);
    }

    // Removes the entry with this key and returns it.
    X* Take(const Key& key) { return this->RemoveAt(FindIndex(key)); }

    int32_t FindIndexById(int32_t id) const { return FindIndex(C_LibID(id)); }
    // For a missing id, returns the place where it would be inserted if `wantInsertPoint` is set, else -1.
    int32_t FindInsertIndexById(int32_t id, bool wantInsertPoint) const
    {
        return wantInsertPoint ? FindInsertIndex(C_LibID(id)) : FindIndexById(id);
    }
    X* LookupById(int32_t id) const
    {
        const auto found = std::lower_bound(this->mElements.begin(), this->mElements.end(), id,
                                            [](const X* entry, int32_t wanted) { return entry->GetId() < wanted; });
        return found != this->mElements.end() && (*found)->GetId() == id ? *found : nullptr;
    }
    X* FindByShortId(uint16_t id) const { return LookupById(static_cast<int16_t>(id)); }
    X* TakeById(int32_t id) { return this->RemoveAt(FindIndexById(id)); }

private:
    int32_t LowerBound(const Key& key) const
    {
        const auto found =
            std::lower_bound(this->mElements.begin(), this->mElements.end(), key,
                             [](const X* entry, const Key& wanted) { return Compare::Compare(*entry, wanted) < 0; });
        return static_cast<int32_t>(found - this->mElements.begin());
    }
};

template <class Key, class X, class Compare = T_KeyCompare<Key>>
using T_D_SortList = T_SortList<Key, X, Compare, T_D_PtrArray<X>>;

template <class X> using T_IdList = T_SortList<C_LibID, X>;
template <class X> using T_D_IdList = T_D_SortList<C_LibID, X>;

// Sorted by id. The constructor's argument says whether the list owns its entries.
template <class X> class T_IntSortList : public T_IdList<X>
{
public:
    explicit T_IntSortList(bool owner)
        : mbOwner(owner)
    {
    }
    T_IntSortList(const T_IntSortList&) = delete;
    T_IntSortList& operator=(const T_IntSortList&) = delete;

    ~T_IntSortList()
    {
        while (mbOwner && !this->mElements.empty())
            delete this->RemoveAt(this->GetCount() - 1);
    }

private:
    const bool mbOwner;
};

// Compares entries by their narrow name.
template <class X> struct T_StringANameCompare
{
    static int Compare(const X& first, const X& second) { return first.name.Compare(second.name); }
};

// An array of plain values.
template <class T> class T_Array
{
public:
    int32_t GetCount() const { return static_cast<int32_t>(mValues.size()); }
    T& operator[](int32_t index) { return mValues[static_cast<size_t>(index)]; }
    const T& operator[](int32_t index) const { return mValues[static_cast<size_t>(index)]; }
    auto begin() const { return mValues.begin(); }
    auto end() const { return mValues.end(); }

    // These names exist only for values of that width.
    void AppendInt32(int32_t value) requires(sizeof(T) == 4) { mValues.push_back(value); }
    void AppendInt16(int16_t value) requires(sizeof(T) == 2) { mValues.push_back(static_cast<T>(value)); }
    const T* ElementPtrInt32(int32_t index) const requires(sizeof(T) == 4) { return mValues.data() + index; }
    bool EqualsInt32(const T_Array& other) const requires(sizeof(T) == 4) { return mValues == other.mValues; }
    void RemoveAt(int32_t index) { mValues.erase(mValues.begin() + index); }
    void RemoveAll() { mValues.clear(); }
    bool Contains(const T& value) const { return IndexOf(value) >= 0; }

    int32_t IndexOf(const T& value) const
    {
        const auto found = std::find(mValues.begin(), mValues.end(), value);
        return found == mValues.end() ? -1 : static_cast<int32_t>(found - mValues.begin());
    }

protected:
    std::vector<T> mValues;
};

using C_IntList = T_Array<int32_t>;

// Gives the data row for each row that a sorted table shows. It is empty while the two are the same.
using C_SortedIndexMapper = C_IntList;

// Keys and values in turn.
class C_StringPairList : public C_StringList
{
public:
    explicit C_StringPairList(bool caseSensitive = false, bool searchFromEnd = false)
        : mbCaseSensitive(caseSensitive)
        , mbSearchFromEnd(searchFromEnd)
    {
    }

    int32_t GetPairCount() const { return GetCount() / 2; }
    const C_StringU& GetKeyAt(int32_t pair) const { return (*this)[pair * 2]; }
    const C_StringU& GetValueAt(int32_t pair) const { return (*this)[pair * 2 + 1]; }

    void AddPair(const C_StringU& key, const C_StringU& value)
    {
        Add(key);
        Add(value);
    }

    int32_t IndexOfKey(const C_StringU& key, bool caseSensitive) const; // index of the pair, or -1
    C_StringU GetValue(const C_StringU& key) const;                     // null when the key is missing

    // The value of a key that was given without one.
    static constexpr char16_t kSwitchMarker[] = u"//////";
    bool IsSwitchOn(const C_StringU& key) const; // true for the marker and for "1"
    C_StringU FirstValueOf(std::initializer_list<const char16_t*> keys) const;
    C_StringU ToCommandLine() const;

private:
    bool mbCaseSensitive;
    bool mbSearchFromEnd;
};

} // namespace client
