// Chained hash tables with prime bucket counts. The order in which a table is walked follows from its buckets.
#pragma once

#include "base/client.h"

#include "platform/system/threads.h"

#include <memory>
#include <utility>
#include <vector>

namespace client {

inline constexpr int32_t kHashPrimes[] = {11, 23, 47, 97, 191, 401, 809, 1601, 3203, 6427, 12853, 25771, 51473, 99991};
int32_t HashPrimeIndex(int32_t size); // index of the first prime that is not smaller than `size`, or of the last one

template <class Key> class T_HashtableBase
{
public:
    // A table of size 0 allocates nothing before the first insertion. An owning table deletes a value that SetAt
    // replaces.
    explicit T_HashtableBase(bool owner = false, int32_t size = 0)
        : mbOwner(owner)
    {
        if (size > 0)
            MakeBuckets(HashPrimeIndex(size));
    }
    virtual ~T_HashtableBase() { RemoveAll(false); }
    T_HashtableBase(const T_HashtableBase&) = delete;
    T_HashtableBase& operator=(const T_HashtableBase&) = delete;

    int32_t GetCount() const { return static_cast<int32_t>(mCount); }
    int32_t GetBucketCount() const { return static_cast<int32_t>(mBuckets.size()); }

    void SetAt(Key key, void* value)
    {
        if (mBuckets.empty())
            MakeBuckets(0);
        Node** place = Find(key);
        if (*place) {
            void* old = std::exchange((*place)->value, value);
            if (mbOwner && old != value)
                DestroyValue(old);
            return;
        }
        *place = new Node{key, value, nullptr};
        if (++mCount >= mBuckets.size() * 3 / 4 && mPrime + 1 < static_cast<int32_t>(std::size(kHashPrimes)))
            Grow();
    }

    void* Lookup(Key key) const
    {
        const Node* node = mBuckets.empty() ? nullptr : *Find(key);
        return node ? node->value : nullptr;
    }

    bool Contains(Key key) const { return !mBuckets.empty() && *Find(key); }

    // Removes the key and returns its value.
    void* RemoveKey(Key key)
    {
        Node** place = mBuckets.empty() ? nullptr : Find(key);
        if (!place || !*place)
            return nullptr;
        const std::unique_ptr<Node> node(*place);
        *place = node->next;
        --mCount;
        return node->value;
    }

    void RemoveAll(bool destroyValues)
    {
        for (Node*& bucket : mBuckets) {
            while (Node* node = bucket) {
                bucket = node->next;
                if (destroyValues)
                    DestroyValue(node->value);
                delete node;
            }
        }
        mCount = 0;
    }

    void RemoveAllAndFree(bool destroyValues)
    {
        RemoveAll(destroyValues);
        mBuckets.clear();
        mPrime = 0;
    }

    void TakeOver(T_HashtableBase& other)
    {
        RemoveAllAndFree(false);
        std::swap(mBuckets, other.mBuckets);
        std::swap(mPrime, other.mPrime);
        std::swap(mCount, other.mCount);
    }

    struct Node
    {
        Key key;
        void* value;
        Node* next;
    };

    // Returns the first node of the first bucket that is not empty, and the index of that bucket; null when the table
    // is empty.
    const Node* GetFirst(size_t& bucket) const
    {
        for (bucket = 0; bucket < mBuckets.size(); ++bucket)
            if (mBuckets[bucket])
                return mBuckets[bucket];
        return nullptr;
    }

    // Visits the buckets in order, and each chain from its head. The table must not change meanwhile.
    template <class Visit> void ForEach(Visit visit) const
    {
        size_t bucket;
        for (GetFirst(bucket); bucket < mBuckets.size(); ++bucket)
            for (const Node* node = mBuckets[bucket]; node; node = node->next)
                visit(node->key, node->value);
    }

protected:
    virtual void DestroyValue(void*) {}
    bool IsOwner() const { return mbOwner; }

private:
    void MakeBuckets(int32_t prime)
    {
        mPrime = prime;
        mBuckets.assign(static_cast<size_t>(kHashPrimes[prime]), nullptr);
    }

    // Returns the link that points to the key's node, or the end of its chain.
    Node** Find(Key key) const
    {
        const Key buckets = static_cast<Key>(mBuckets.size());
        const Key remainder = key % buckets;
        auto* place =
            const_cast<Node**>(&mBuckets[static_cast<size_t>(remainder < 0 ? remainder + buckets : remainder)]);
        while (*place && (*place)->key != key)
            place = &(*place)->next;
        return place;
    }

    void Grow()
    {
        std::vector<Node*> old;
        std::swap(old, mBuckets);
        MakeBuckets(mPrime + 1);
        for (Node* node : old) {
            while (node) {
                Node* next = std::exchange(node->next, nullptr);
                *Find(node->key) = node;
                node = next;
            }
        }
    }

    std::vector<Node*> mBuckets;
    size_t mCount = 0;
    int32_t mPrime = 0;
    const bool mbOwner;
};

using C_Hashtable32 = T_HashtableBase<int32_t>;
using C_Hashtable64 = T_HashtableBase<int64_t>;

// Adds the type of the values.
template <class X, class Key> class T_TypedHashtable : public T_HashtableBase<Key>
{
public:
    using Base = T_HashtableBase<Key>;
    using Base::Base;
    X* Lookup(Key key) const { return static_cast<X*>(Base::Lookup(key)); }
    X* RemoveKey(Key key) { return static_cast<X*>(Base::RemoveKey(key)); }

    template <class Visit> void ForEach(Visit visit) const
    {
        Base::ForEach([&](Key key, void* value) { visit(key, static_cast<X*>(value)); });
    }
};

// Unlike the other tables, an owning table of this width also deletes its values in its destructor.
template <class X> class T_Hashtable64 : public T_TypedHashtable<X, int64_t>
{
public:
    using T_TypedHashtable<X, int64_t>::T_TypedHashtable;
    ~T_Hashtable64() override { this->RemoveAllAndFree(this->IsOwner()); }

protected:
    void DestroyValue(void* value) override { delete static_cast<X*>(value); }
};

template <class X> class T_Hashtable32 : public T_TypedHashtable<X, int32_t>
{
public:
    using T_TypedHashtable<X, int32_t>::T_TypedHashtable;

protected:
    void DestroyValue(void* value) override { delete static_cast<X*>(value); }
};

// For tables shared between threads. Callers hold the lock for each operation, and release it before they call into a
// value.
template <class X> class T_NDTSHashtable32 : public T_TypedHashtable<X, int32_t>
{
public:
    using T_TypedHashtable<X, int32_t>::T_TypedHashtable;
    mutable CRITICAL_SECTION lock;
};

template <class X> class T_TSHashtable32 : public T_NDTSHashtable32<X>
{
public:
    using T_NDTSHashtable32<X>::T_NDTSHashtable32;

protected:
    void DestroyValue(void* value) override { delete static_cast<X*>(value); }
};

} // namespace client
