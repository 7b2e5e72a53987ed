/*
 * Signs each block of a content with a cheap weak sum and an MD5 digest, and looks blocks up by
 * them. C_BlockIndex sorts the blocks by a 16-bit tag made of the weak sum. FindBlock then goes
 * from cheap to costly: the tag, the whole weak sum, and MD5 last.
 */
#include "base/packing/block_signatures.h"

#include <algorithm>
#include <optional>

namespace client {

namespace {

constexpr size_t kTagCount = 0x10000;

constexpr uint16_t TagOf(uint32_t weakSum)
{
    // Folds both halves together and drops the carry: 0x00020005 gives tag 7.
    return static_cast<uint16_t>(weakSum + (weakSum >> 16));
}

} // namespace

uint32_t ComputeWeakSum(std::span<const uint8_t> bytes)
{
    uint32_t first = 0;
    uint32_t second = 0;
    for (const uint8_t byte : bytes) {
        // Bytes 1 and 2 give first = 14, 29 and second = 14, 43, so the sum is 0x002B001D.
        // Wrapping is harmless, as only the low 16 bits of each are kept.
        first += byte + kWeakSumOffset;
        second += first;
    }
    return second << 16 | (first & 0xFFFF);
}

void C_BlockSignatures::Build(const void* bytes, uint32_t length)
{
    mEntries.clear();
    mLength = length;
    mbBuilt = true;
    if (length == 0)
        return;
    // 1000 bytes give 2 entries, 1024 give 3; the loop does not reach the last of those, which
    // keeps its zeros.
    mEntries.resize(length / kSignatureBlock + 1);
    std::span rest(static_cast<const uint8_t*>(bytes), length);
    for (size_t i = 0; !rest.empty(); ++i) {
        const auto block = rest.first(std::min(rest.size(), kSignatureBlock));
        mEntries[i] = {ComputeWeakSum(block), ComputeMd5(block.data(), block.size())};
        rest = rest.subspan(block.size());
    }
}

int32_t CompareBlockTags(const S_BlockTag& first, const S_BlockTag& second)
{
    return int32_t{first.tag} - int32_t{second.tag};
}

void C_BlockIndex::Build(const C_BlockSignatures& signatures)
{
    mSignatures = &signatures;
    mTags.clear();
    for (const S_BlockSignature& entry : signatures.GetEntries())
        mTags.push_back({TagOf(entry.weakSum), static_cast<int32_t>(mTags.size())});
    // Stable, so blocks with equal tags stay in ascending order and the lowest match is found
    // first.
    std::ranges::stable_sort(mTags,
                             [](const auto& first, const auto& second) { return CompareBlockTags(first, second) < 0; });
    mLookup.assign(kTagCount, -1);
    // Runs backwards, so that the first place of each tag is written last and remains.
    for (size_t place = mTags.size(); place-- > 0;)
        mLookup[mTags[place].tag] = static_cast<int32_t>(place);
}

void C_BlockIndex::Free()
{
    mSignatures = nullptr;
    mLookup = {};
    mTags = {};
}

int32_t C_BlockIndex::FindBlock(std::span<const uint8_t> bytes, uint32_t weakSum) const
{
    const uint16_t tag = TagOf(weakSum);
    const int32_t first = mLookup.empty() ? -1 : mLookup[tag];
    if (first < 0)
        return -1;
    std::optional<Md5Digest> digest;
    for (auto place = static_cast<size_t>(first); place < mTags.size() && mTags[place].tag == tag; ++place) {
        const S_BlockSignature& block = mSignatures->GetEntries()[static_cast<size_t>(mTags[place].block)];
        if (block.weakSum != weakSum)
            continue;
        // Computed at most once per call, and only after a weak sum has matched.
        if (!digest)
            digest = ComputeMd5(bytes.data(), bytes.size());
        if (*digest == block.digest)
            return mTags[place].block;
    }
    return -1;
}

} // namespace client
