#include "base/records/difference_arrays.h"

#include "base/records/buffer.h"

#include <array>
#include <bit>

namespace client {

void C_ChangeBits::EnsureChangeBits(int32_t index)
{
    if (static_cast<size_t>(index) / 32 >= mWords.size())
        mWords.resize(static_cast<size_t>(index) / 128 * 4 + 4);
}

void C_ChangeBits::Set(int32_t index)
{
    EnsureChangeBits(index);
    mWords[static_cast<size_t>(index) / 32] |= 0x80000000u >> (index % 32);
}

bool C_ChangeBits::Test(int32_t index) const
{
    const size_t word = static_cast<size_t>(index) / 32;
    return word < mWords.size() && (mWords[word] & (0x80000000u >> (index % 32)));
}

int32_t C_ChangeBits::FindFrom(int32_t index) const
{
    size_t word = static_cast<size_t>(index) / 32;
    if (word >= mWords.size())
        return INT32_MAX;
    uint32_t bits = mWords[word] & (0xFFFFFFFFu >> index % 32);
    while (!bits && ++word < mWords.size())
        bits = mWords[word];
    return bits ? static_cast<int32_t>(word) * 32 + std::countl_zero(bits) : INT32_MAX;
}

int32_t C_ChangeBits::FindEnd(int32_t index) const
{
    size_t word = static_cast<size_t>(index) / 32;
    if (word >= mWords.size())
        return index;
    uint32_t others = ~mWords[word] & (0xFFFFFFFFu >> index % 32);
    while (!others && ++word < mWords.size())
        others = ~mWords[word];
    return static_cast<int32_t>(word) * 32 + (others ? std::countl_zero(others) : 0);
}

void C_ChangeBits::Write(C_Buffer& buffer, int32_t words) const
{
    const int32_t known = std::min(words, static_cast<int32_t>(mWords.size()));
    buffer.WriteBytes(mWords.data(), known * 4);
    for (int32_t i = known; i < words; ++i)
        buffer.WriteInt32(0);
}

bool C_ChangeBits::Read(C_Buffer& buffer, int32_t words)
{
    if (int64_t{words} * 4 > buffer.GetBytesLeft())
        return false;
    mWords.resize(static_cast<size_t>(words));
    return buffer.ReadBytes(mWords.data(), words * 4);
}

int32_t ReadDifferenceCount(C_Buffer& buffer)
{
    const int64_t count = buffer.ReadInt32Or(0);
    // An array without its change bits is broken and counts as empty.
    const bool fits = count >= 0 && (count / 32 + 1) * 4 <= buffer.GetBytesLeft();
    return fits ? static_cast<int32_t>(count) : 0;
}

template <class T> bool T_DifferenceArray<T>::Write(C_Buffer& buffer)
{
    mbChanged = IsChanged();
    buffer.WriteBoolByte(mbChanged);
    if (!mbChanged)
        return true;
    mSentCount = mCount;
    buffer.WriteInt32(mCount);
    if (mCount > 0)
        mChangeBits.Write(buffer, mCount / 32 + 1);
    for (int32_t i = 0; i < mCount; ++i)
        if (mChangeBits.Test(i))
            WriteElement(buffer, this->mValues[static_cast<size_t>(i)]);
    Settle();
    return true;
}

template <class T> bool T_DifferenceArray<T>::Read(C_Buffer& buffer)
{
    if (!buffer.ReadBoolOr(false))
        return true;
    const int32_t count = ReadDifferenceCount(buffer);
    C_ChangeBits marked;
    if (count > 0)
        marked.Read(buffer, count / 32 + 1);
    mCount = mSentCount = count;
    this->mValues.resize(static_cast<size_t>(count), DefaultValue());
    for (int32_t i = marked.FindFrom(0); i < count; i = marked.FindFrom(i + 1)) {
        if constexpr (std::is_arithmetic_v<T>) {
            if (const int32_t end = std::min(marked.FindEnd(i), count); ReadRun(buffer, i, end)) {
                i = end;
                continue;
            }
        }
        T value = DefaultValue();
        if (!ReadElement(buffer, value))
            break;
        T& stored = this->mValues[static_cast<size_t>(i)];
        if (!ElementsEqual(stored, value))
            stored = value;
    }
    Settle();
    return true;
}

// Reads many successive numbers in one step, which makes new columns fast. Returns false when there are too few for
// that, or when the record ends before them.
template <class T> bool T_DifferenceArray<T>::ReadRun(C_Buffer& buffer, int32_t from, int32_t end)
{
    constexpr int32_t kFew = 32;
    constexpr auto kSize = static_cast<int64_t>(sizeof(T));
    const int32_t count = end - from;
    if (count < kFew || count * kSize > buffer.GetBytesLeft())
        return false;
    const C_Buffer start = buffer;
    std::vector<T> values(static_cast<size_t>(count));
    const bool isWhole = buffer.ReadBytes(values.data(), static_cast<int32_t>((count - 1) * kSize)) &&
                         ReadElement(buffer, values.back());
    if (isWhole)
        std::ranges::copy(values, this->mValues.begin() + from);
    else
        buffer = start;
    return isWhole;
}

template class T_DifferenceArray<int32_t>;
template class T_DifferenceArray<double>;
template class T_DifferenceArray<uint16_t>;
template class T_DifferenceArray<uint8_t>;
template class T_DifferenceArray<C_FLib__GrafikID>;

bool C_IntDifferenceArray::WriteElement(C_Buffer& buffer, const int32_t& value) const
{
    return buffer.WriteInt32(value);
}

bool C_IntDifferenceArray::ReadElement(C_Buffer& buffer, int32_t& value) const
{
    return buffer.ReadInt32(value);
}

bool C_DoubleDifferenceArray::WriteElement(C_Buffer& buffer, const double& value) const
{
    return buffer.WriteDouble(value);
}

bool C_DoubleDifferenceArray::ReadElement(C_Buffer& buffer, double& value) const
{
    return buffer.ReadDouble(value);
}

bool C_UShortDifferenceArray::WriteElement(C_Buffer& buffer, const uint16_t& value) const
{
    return buffer.WriteInt16(value);
}

bool C_UShortDifferenceArray::ReadElement(C_Buffer& buffer, uint16_t& value) const
{
    return buffer.ReadUInt16(value);
}

bool C_UCharDifferenceArray::WriteElement(C_Buffer& buffer, const uint8_t& value) const
{
    return buffer.WriteInt8(value);
}

bool C_UCharDifferenceArray::ReadElement(C_Buffer& buffer, uint8_t& value) const
{
    return buffer.ReadUInt8(value);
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
    C_Buffer inner;
    inner.WriteBoolByte(mbChanged);
    int32_t total = 0;
    if (mbChanged) {
        mSentCount = mCount;
        inner.WriteInt32(mCount);
        mChangeBits.Write(inner, mCount / 32 + 1);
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
        Settle();
    }
    buffer.WriteInt32(total);
    return buffer.WriteBlob(inner);
}

namespace {

bool ReadText(C_Buffer& buffer, C_MultiString& text)
{
    int8_t isWide;
    C_StringU wide;
    C_StringA narrow;
    if (!buffer.ReadInt8(isWide) || !(isWide ? buffer.ReadStringU(wide) : buffer.ReadStringA(narrow)))
        return false;
    if (isWide)
        text.SetU(wide);
    else
        text.SetA(narrow);
    return true;
}

// Lets equal texts share their memory: columns often repeat the same few texts.
class EarlierTexts
{
public:
    void Share(C_MultiString& text)
    {
        const bool isWide = text.GetKind() == C_MultiString::kWide;
        const C_MultiString*& known = mKnown[isWide ? Guess(text.GetU().GetView()) : Guess(text.GetA().GetView())];
        if (known && known->GetKind() == text.GetKind() && known->Equals(text))
            text = *known;
        else
            known = &text;
    }

private:
    // Only the length and the last characters are hashed, which usually tell texts apart.
    template <class View> size_t Guess(View text) const
    {
        size_t guess = text.size();
        for (size_t i = text.size() - std::min<size_t>(text.size(), 4); i < text.size(); ++i)
            guess = guess * 31 + static_cast<size_t>(text[i]);
        return guess % mKnown.size();
    }

    std::array<const C_MultiString*, 256> mKnown{};
};

} // namespace

bool C_DifferenceMultiStringArray::Read(C_Buffer& buffer)
{
    buffer.ReadInt32Or(0); // the size of the texts; each ends with a zero, so it is not needed
    C_Buffer inner;
    buffer.ReadSubBuffer(inner);
    if (!inner.ReadBoolOr(false))
        return true;
    const int32_t count = ReadDifferenceCount(inner);
    C_ChangeBits marked;
    marked.Read(inner, count / 32 + 1);
    mCount = mSentCount = count;
    mTexts.resize(static_cast<size_t>(count));
    EarlierTexts earlier;
    for (int32_t i = marked.FindFrom(0); i < count; i = marked.FindFrom(i + 1)) {
        C_MultiString& text = mTexts[static_cast<size_t>(i)];
        if (!ReadText(inner, text))
            break;
        earlier.Share(text);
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
