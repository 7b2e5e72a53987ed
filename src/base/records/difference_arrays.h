// Arrays that remember which entries changed since they were last sent, so that only those are sent again. Client and
// server each hold a copy.
#pragma once

#include "base/records/archive.h"
#include "base/records/graphic_id.h"

#include <cmath>
#include <type_traits>

namespace client {

// A set of changed entries. Entry i has the bit 0x80000000 >> (i mod 32) of word i / 32.
class C_ChangeBits
{
public:
    bool IsEmpty() const { return mWords.empty(); }
    void Clear() { mWords.clear(); }
    void EnsureChangeBits(int32_t index); // makes room for the entry's bit
    void Set(int32_t index);
    bool Test(int32_t index) const;
    int32_t FindFrom(int32_t index) const; // the next changed entry; INT32_MAX when there is none
    int32_t FindEnd(int32_t index) const;  // the end of the row of changed entries that begins at `index`

    void Write(C_Buffer& buffer, int32_t words) const;
    // Checks that the record has that many words before it allocates memory for them.
    bool Read(C_Buffer& buffer, int32_t words);

private:
    std::vector<uint32_t> mWords;
};

// Reads the count of an array. A count that the rest of the record cannot hold counts as 0: each entry takes at least a
// bit.
int32_t ReadDifferenceCount(C_Buffer& buffer);

// It closes no record.
template <class T> class T_DifferenceArray : protected T_Array<T>, public C_ArchivObject
{
public:
    // The number of entries that the server sees; more may be allocated.
    int32_t GetCount() const { return mCount; }
    const T& operator[](int32_t index) const { return this->mValues[static_cast<size_t>(index)]; }
    // Returns the default value for an index outside the array.
    T GetAt(int32_t index) const { return index >= 0 && index < mCount ? (*this)[index] : DefaultValue(); }
    bool IsChanged() const { return mbChanged || mSentCount != mCount; }

    void SetAt(int32_t index, const T& value)
    {
        if (index < 0)
            return;
        while (static_cast<int32_t>(this->mValues.size()) <= index)
            this->mValues.push_back(DefaultValue());
        T& stored = this->mValues[static_cast<size_t>(index)];
        if (ElementsEqual(stored, value))
            return;
        stored = value;
        mCount = std::max(mCount, index + 1);
        mChangeBits.Set(index);
        mbChanged = true;
    }

    void SetCount(int32_t count)
    {
        mCount = std::max(count, 0);
        if (static_cast<int32_t>(this->mValues.size()) < mCount)
            this->mValues.resize(static_cast<size_t>(mCount), DefaultValue());
    }

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

protected:
    virtual bool WriteElement(C_Buffer& buffer, const T& value) const = 0;
    virtual bool ReadElement(C_Buffer& buffer, T& value) const = 0;
    virtual bool ElementsEqual(const T& first, const T& second) const { return first == second; }
    virtual T DefaultValue() const { return T(); }

private:
    bool ReadRun(C_Buffer& buffer, int32_t from, int32_t end);
    void Settle()
    {
        this->mValues.resize(static_cast<size_t>(mCount), DefaultValue());
        mChangeBits.Clear();
        mbChanged = false;
    }

    int32_t mCount = 0;
    int32_t mSentCount = 0;
    C_ChangeBits mChangeBits;
    bool mbChanged = false;
};

class C_IntDifferenceArray : public T_DifferenceArray<int32_t>
{
protected:
    bool WriteElement(C_Buffer& buffer, const int32_t& value) const override;
    bool ReadElement(C_Buffer& buffer, int32_t& value) const override;
};

using C_LongDifferenceArray = C_IntDifferenceArray;

class C_LongDifferenceArrayDME : public C_LongDifferenceArray
{
protected:
    int32_t DefaultValue() const override { return -1; }
};

class C_DoubleDifferenceArray : public T_DifferenceArray<double>
{
protected:
    bool WriteElement(C_Buffer& buffer, const double& value) const override;
    bool ReadElement(C_Buffer& buffer, double& value) const override;
    bool ElementsEqual(const double& first, const double& second) const override
    {
        return first == second || (std::isnan(first) && std::isnan(second));
    }
};

class C_UShortDifferenceArray : public T_DifferenceArray<uint16_t>
{
protected:
    bool WriteElement(C_Buffer& buffer, const uint16_t& value) const override;
    bool ReadElement(C_Buffer& buffer, uint16_t& value) const override;
};

class C_UCharDifferenceArray : public T_DifferenceArray<uint8_t>
{
protected:
    bool WriteElement(C_Buffer& buffer, const uint8_t& value) const override;
    bool ReadElement(C_Buffer& buffer, uint8_t& value) const override;
};

class C_GrafikIDDifferenceArray : public T_DifferenceArray<C_FLib__GrafikID>
{
public:
    // Some lists send their ids as doubles.
    explicit C_GrafikIDDifferenceArray(bool idsAsDoubles = false)
        : mbIdsAsDoubles(idsAsDoubles)
    {
    }

protected:
    bool WriteElement(C_Buffer& buffer, const C_FLib__GrafikID& value) const override;
    bool ReadElement(C_Buffer& buffer, C_FLib__GrafikID& value) const override;
    bool ElementsEqual(const C_FLib__GrafikID& first, const C_FLib__GrafikID& second) const override
    {
        return first.GetId() == second.GetId();
    }
    C_FLib__GrafikID DefaultValue() const override { return C_FLib__GrafikID::GetDefault(); }

private:
    bool mbIdsAsDoubles;
};

// The texts are written into a buffer of their own inside the record. Apart from that, it closes no record.
class C_DifferenceMultiStringArray : public C_ArchivObject
{
public:
    int32_t GetCount() const { return mCount; }
    const C_MultiString& operator[](int32_t index) const { return mTexts[static_cast<size_t>(index)]; }
    C_MultiString GetAt(int32_t index) const { return index >= 0 && index < mCount ? (*this)[index] : C_MultiString(); }
    bool IsChanged() const { return mbChanged || mSentCount != mCount; }

    void SetAt(int32_t index, const C_MultiString& text);
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

private:
    void Settle();

    std::vector<C_MultiString> mTexts;
    int32_t mCount = 0;
    int32_t mSentCount = 0;
    C_ChangeBits mChangeBits;
    bool mbChanged = false;
};

} // namespace client
