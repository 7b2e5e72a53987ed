/*
 * Sends arrays by their differences: one bit for each element marks what changed, and only marked
 * elements travel. SetAt stores a text and sets its bit; Write sends the count, the bits and the
 * marked texts; Read applies them in the same order. Both end in Settle, which clears the marks,
 * so the next Write starts from the state that was just exchanged. The id array supplies only the
 * form of a single element.
 */
#include "base/difference_arrays.h"

namespace client {

void C_ChangeBits::EnsureChangeBits(int32_t index)
{
    // Grows in steps of four words, enough for 128 elements: index 130 lies in word 4, so the size
    // becomes 130 / 128 * 4 + 4 = 8 words.
    if (static_cast<size_t>(index) / 32 >= mWords.size())
        mWords.resize(static_cast<size_t>(index) / 128 * 4 + 4);
}

void C_ChangeBits::Set(int32_t index)
{
    EnsureChangeBits(index);
    // Bits count from the highest one down: index 33 sets 0x40000000 in word 1. Test has to use
    // the same order.
    mWords[static_cast<size_t>(index) / 32] |= 0x80000000u >> (index % 32);
}

bool C_ChangeBits::Test(int32_t index) const
{
    const size_t word = static_cast<size_t>(index) / 32;
    // An index behind the stored words counts as unchanged.
    return word < mWords.size() && (mWords[word] & (0x80000000u >> (index % 32)));
}

void C_ChangeBits::Write(C_Buffer& buffer, int32_t words) const
{
    // The reader expects exactly `words` words, so those that were not allocated yet go out as
    // zeros.
    const int32_t known = std::min(words, static_cast<int32_t>(mWords.size()));
    buffer.WriteBytes(mWords.data(), known * 4);
    for (int32_t i = known; i < words; ++i)
        buffer.WriteInt32(0);
}

bool C_ChangeBits::Read(C_Buffer& buffer, int32_t words)
{
    // Checked before the resize, so that a wrong count cannot allocate more than the buffer holds.
    // The product is taken in 64 bits to avoid overflow.
    if (int64_t{words} * 4 > buffer.GetBytesLeft())
        return false;
    mWords.resize(static_cast<size_t>(words));
    return buffer.ReadBytes(mWords.data(), words * 4);
}

int32_t ReadDifferenceCount(C_Buffer& buffer)
{
    // The bits take count / 32 + 1 words, as in Write: 64 elements need 3 words, so at least 12
    // bytes must follow.
    const int64_t count = buffer.ReadInt32Or(0);
    // An array without its change bits is broken: take it as empty.
    const bool fits = count >= 0 && (count / 32 + 1) * 4 <= buffer.GetBytesLeft();
    return fits ? static_cast<int32_t>(count) : 0;
}

bool C_GrafikIDDifferenceArray::WriteElement(C_Buffer& buffer, const C_FLib__GrafikID& value) const
{
    return mbIdsAsDoubles ? buffer.WriteDouble(value.GetId()) : buffer.WriteInt32(value.GetId());
}

bool C_GrafikIDDifferenceArray::ReadElement(C_Buffer& buffer, C_FLib__GrafikID& value) const
{
    int32_t id = 0;
    if (mbIdsAsDoubles) {
        double number;
        if (!buffer.ReadDouble(number))
            return false;
        // Converting a double outside the range of int32_t is undefined, so such ids become 0. NaN
        // fails both comparisons and ends there too.
        const bool inRange = number > -2147483649.0 && number < 2147483648.0;
        id = inRange ? static_cast<int32_t>(number) : 0;
    } else if (!buffer.ReadInt32(id)) {
        return false;
    }
    value.SetId(id);
    return true;
}

void C_DifferenceMultiStringArray::SetAt(int32_t index, const C_MultiString& text)
{
    if (index < 0)
        return;
    if (static_cast<int32_t>(mTexts.size()) <= index)
        mTexts.resize(static_cast<size_t>(index) + 1);
    C_MultiString& stored = mTexts[static_cast<size_t>(index)];
    // An equal text sets no mark and so is not sent again.
    if (stored.Equals(text))
        return;
    stored = text;
    mCount = std::max(mCount, index + 1);
    mChangeBits.Set(index);
    mbChanged = true;
}

bool C_DifferenceMultiStringArray::Write(C_Buffer& buffer)
{
    mbChanged = IsChanged();
    // The texts are collected here first because their total size goes out before them.
    C_Buffer inner;
    inner.WriteBoolByte(mbChanged);
    int32_t total = 0;
    if (mbChanged) {
        mSentCount = mCount;
        inner.WriteInt32(mCount);
        mChangeBits.Write(inner, mCount / 32 + 1);
        // Taken behind the count and the bits: the total covers only the texts with their kind
        // bytes.
        const uint32_t start = inner.GetPosition();
        for (int32_t i = 0; i < mCount; ++i) {
            if (!mChangeBits.Test(i))
                continue;
            const C_MultiString& text = (*this)[i];
            const bool isWide = text.GetKind() == C_MultiString::kWide;
            inner.WriteInt8(isWide);
            if (isWide)
                inner.WriteStringU(text.GetU());
            else
                inner.WriteStringA(text.GetA());
        }
        total = static_cast<int32_t>(inner.GetPosition() - start);
        // Must follow the loop, which still tests the bits that this clears.
        Settle();
    }
    buffer.WriteInt32(total);
    return buffer.WriteBlob(inner);
}

bool C_DifferenceMultiStringArray::Read(C_Buffer& buffer)
{
    buffer.ReadInt32Or(0); // the size of the texts, which end by themselves
    C_Buffer inner;
    buffer.ReadSubBuffer(inner);
    if (!inner.ReadBoolOr(false))
        return true;
    const int32_t count = ReadDifferenceCount(inner);
    // Received marks stay in a local object, so that they do not count as changes made here.
    C_ChangeBits marked;
    marked.Read(inner, count / 32 + 1);
    mCount = mSentCount = count;
    // Texts without a mark keep their value; those behind the new count are dropped.
    mTexts.resize(static_cast<size_t>(count));
    for (int32_t i = 0; i < count; ++i) {
        if (!marked.Test(i))
            continue;
        int8_t isWide;
        if (!inner.ReadInt8(isWide))
            break;
        C_StringU wide;
        C_StringA narrow;
        if (isWide && inner.ReadStringU(wide))
            mTexts[static_cast<size_t>(i)].SetU(wide);
        else if (!isWide && inner.ReadStringA(narrow))
            mTexts[static_cast<size_t>(i)].SetA(narrow);
    }
    Settle();
    return true;
}

void C_DifferenceMultiStringArray::Settle()
{
    mTexts.resize(static_cast<size_t>(mCount));
    mChangeBits.Clear();
    mbChanged = false;
}

} // namespace client
