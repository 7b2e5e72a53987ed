// The table behind every kind of handle. It gives each object a number.
#pragma once

#include "platform/system/types.h"

#include <array>
#include <deque>
#include <memory>
#include <utility>

namespace platform {

// A handle is 20 bits of slot and 11 bits of generation; the top bit stays 0, so it is positive as an int32 and at
// least 0x100000, clear of all small special values. Freed slots queue behind at least 1,024 others, so a number comes
// back after two million other handles at the earliest.
//
// T is what a slot holds: a unique_ptr, a shared_ptr, a plain value. The table has no lock; its owner's lock guards it.
// Slots never move: a pointer from Find stays good until its handle is removed.
template <class T> class HandleTable
{
public:
    HandleTable() = default;
    HandleTable(const HandleTable&) = delete;
    HandleTable& operator=(const HandleTable&) = delete;

    // Returns 0 when there are a million objects already.
    uint32_t Add(T value)
    {
        if (mFree.size() <= kWaitingSlots && !Grow() && mFree.empty())
            return 0;
        const uint32_t slot = mFree.front();
        mFree.pop_front();
        Slot& entry = At(slot);
        entry.value = std::move(value);
        entry.handle = (entry.generation << kSlotBits) | slot;
        ++mCount;
        return entry.handle;
    }

    // Returns null for a number that is no handle, or no longer one.
    T* Find(uint32_t handle)
    {
        Slot* slot = SlotOf(handle);
        return slot ? &slot->value : nullptr;
    }

    const T* Find(uint32_t handle) const { return const_cast<HandleTable*>(this)->Find(handle); }

    // Hands the object back, so that the caller decides when it is destroyed. Returns a default T for an invalid
    // handle.
    T Remove(uint32_t handle)
    {
        Slot* slot = SlotOf(handle);
        if (!slot)
            return T();
        slot->handle = 0;
        slot->generation = slot->generation == kLastGeneration ? 1 : slot->generation + 1;
        mFree.push_back(handle & kSlotMask);
        --mCount;
        return std::exchange(slot->value, T());
    }

    size_t Count() const { return mCount; }

    // Calls visit(handle, value) in slot order. The visitor may remove and add.
    template <class Visitor> void ForEach(Visitor visit)
    {
        for (uint32_t slot = 0; slot < mSlots; ++slot) {
            Slot& entry = At(slot);
            if (entry.handle)
                visit(entry.handle, entry.value);
        }
    }

private:
    static constexpr uint32_t kSlotBits = 20;
    static constexpr uint32_t kSlotMask = (1u << kSlotBits) - 1;
    static constexpr uint32_t kLastGeneration = (1u << 11) - 1;
    static constexpr uint32_t kChunk = 2048;
    static constexpr size_t kWaitingSlots = 1024;

    struct Slot
    {
        uint32_t handle = 0; // 0 while free
        uint32_t generation = 1;
        T value{};
    };

    Slot& At(uint32_t slot) { return (*mChunks[slot / kChunk])[slot % kChunk]; }

    Slot* SlotOf(uint32_t handle)
    {
        const uint32_t slot = handle & kSlotMask;
        if (handle == 0 || slot >= mSlots)
            return nullptr;
        Slot& entry = At(slot);
        return entry.handle == handle ? &entry : nullptr;
    }

    bool Grow()
    {
        if (mSlots > kSlotMask)
            return false;
        mChunks[mSlots / kChunk] = std::make_unique<std::array<Slot, kChunk>>();
        for (uint32_t i = 0; i < kChunk; ++i)
            mFree.push_back(mSlots + i);
        mSlots += kChunk;
        return true;
    }

    std::array<std::unique_ptr<std::array<Slot, kChunk>>, (kSlotMask + 1) / kChunk> mChunks;
    std::deque<uint32_t> mFree;
    uint32_t mSlots = 0;
    size_t mCount = 0;
};

} // namespace platform
