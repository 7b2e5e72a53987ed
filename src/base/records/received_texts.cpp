#include "base/records/received_texts.h"

#include "base/records/buffer.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace client {

// Called twice for each text that comes, of which there may be hundreds of thousands.
inline std::optional<C_ReceivedTexts::S_Found> C_ReceivedTexts::FindAt(uint32_t place) const
{
    if (place >= mBytes.size())
        return std::nullopt;
    const size_t begin = size_t{place} + 1;
    size_t end = begin;
    const bool isWide = mBytes[place] != 0;
    if (isWide) {
        while (end + 1 < mBytes.size() && (mBytes[end] || mBytes[end + 1]))
            end += 2;
    } else {
        end = std::min(mBytes.find('\0', begin), mBytes.size());
    }
    const size_t next = end + (isWide ? 2 : 1);
    if (next > mBytes.size())
        return std::nullopt;
    return S_Found{std::string_view(mBytes).substr(begin, end - begin), isWide, static_cast<uint32_t>(next)};
}

// Finds out where the received texts begin, up to and including this index.
void C_ReceivedTexts::Locate(int32_t index) const
{
    const int32_t last = std::min(index, GetCount() - 1);
    while (mNext <= last) {
        const std::optional<S_Found> found = FindAt(mNextPlace);
        if (!found) {
            mNext = INT32_MAX;
            return;
        }
        Leave(mNext);
        mPlaces[static_cast<size_t>(mNext)] = std::exchange(mNextPlace, found->next);
        mNext = mCame.FindFrom(mNext + 1);
    }
}

void C_ReceivedTexts::LocateAll()
{
    Locate(INT32_MAX);
    mNext = INT32_MAX;
    mBytes.resize(mNextPlace);
}

// Marks the bytes of this text as unused, because another text replaces it or the list gets shorter.
void C_ReceivedTexts::Leave(int32_t index) const
{
    const uint32_t place = std::exchange(mPlaces[static_cast<size_t>(index)], kNowhere);
    if (place != kNowhere)
        mUnused += FindAt(place)->next - place;
}

void C_ReceivedTexts::SetCount(int32_t count)
{
    for (int32_t index = GetCount(); index-- > count;)
        Leave(index);
    mPlaces.resize(static_cast<size_t>(count), kNowhere);
}

// Removes the unused bytes once they are about half of all.
void C_ReceivedTexts::DropUnused()
{
    constexpr size_t kFew = 1000;
    if (mUnused < mBytes.size() / 2 + kFew)
        return;
    std::string used;
    used.reserve(mBytes.size() - mUnused);
    for (uint32_t& place : mPlaces) {
        if (place == kNowhere)
            continue;
        const uint32_t size = FindAt(place)->next - place;
        used.append(mBytes, place, size);
        place = static_cast<uint32_t>(used.size()) - size;
    }
    mBytes = std::move(used);
    mNextPlace = static_cast<uint32_t>(mBytes.size());
    mUnused = 0;
}

C_ReceivedTexts::S_Found C_ReceivedTexts::Find(int32_t index) const
{
    if (index < 0 || index >= GetCount())
        return {};
    Locate(index);
    return FindAt(mPlaces[static_cast<size_t>(index)]).value_or(S_Found());
}

C_StringU C_ReceivedTexts::GetAt(int32_t index) const
{
    C_StringU text;
    const S_Found found = Find(index);
    if (!found.isWide)
        C_StringU::FromAnsi(found.bytes, text);
    else if (!found.bytes.empty())
        std::memcpy(text.GetFillBuffer(static_cast<int32_t>(found.bytes.size() / 2)), found.bytes.data(),
                    found.bytes.size());
    return text;
}

void C_ReceivedTexts::SetAt(int32_t index, const C_StringU& text)
{
    if (index < 0 || GetAt(index) == text)
        return;
    LocateAll();
    SetCount(std::max(GetCount(), index + 1));
    Leave(index);
    mPlaces[static_cast<size_t>(index)] = mNextPlace;
    mBytes += '\1';
    mBytes.append(reinterpret_cast<const char*>(text.GetText()), (static_cast<size_t>(text.GetLength()) + 1) * 2);
    mNextPlace = static_cast<uint32_t>(mBytes.size());
    DropUnused();
}

void C_ReceivedTexts::Read(C_Buffer& buffer)
{
    buffer.ReadInt32Or(0); // the size of the texts; each ends with a zero, so it is not needed
    C_Buffer inner;
    buffer.ReadSubBuffer(inner);
    if (!inner.ReadBoolOr(false))
        return;
    LocateAll();
    const int32_t count = ReadDifferenceCount(inner);
    SetCount(count);
    DropUnused();
    mCame.Clear();
    mCame.Read(inner, count / 32 + 1);
    mNext = mCame.FindFrom(0);
    mBytes.append(reinterpret_cast<const char*>(inner.GetData()) + inner.GetPosition(),
                  static_cast<size_t>(std::max<int64_t>(inner.GetBytesLeft(), 0)));
}

} // namespace client
