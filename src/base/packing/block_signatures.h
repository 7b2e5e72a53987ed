// Describes a content by a signature for each block of 512 bytes, and finds these blocks again in another content.
// Editors use it to send only what changed.
#pragma once

#include "base/packing/digests.h"

#include <span>
#include <vector>

namespace client {

inline constexpr size_t kSignatureBlock = 512;

struct S_BlockSignature
{
    uint32_t weakSum = 0; // can be updated byte by byte while a window moves over the content
    Md5Digest digest{};
};

// The sum holds two running sums of 16 bits; the second one is in the upper half.
uint32_t ComputeWeakSum(std::span<const uint8_t> bytes);
inline constexpr uint32_t kWeakSumOffset = 13; // added to every byte

class C_BlockSignatures
{
public:
    void Build(const void* bytes, uint32_t length);

    // There is one entry for each started block. A content that ends with a whole block has an empty block behind it.
    const std::vector<S_BlockSignature>& GetEntries() const { return mEntries; }
    uint32_t GetLength() const { return mLength; }
    bool IsBuilt() const { return mbBuilt; }

private:
    std::vector<S_BlockSignature> mEntries;
    uint32_t mLength = 0;
    bool mbBuilt = false;
};

struct S_BlockTag
{
    uint16_t tag;
    int32_t block;
};

int32_t CompareBlockTags(const S_BlockTag& first, const S_BlockTag& second);

class C_BlockIndex
{
public:
    // The signatures must outlive the index.
    void Build(const C_BlockSignatures& signatures);
    void Free();

    // Returns the index of the block with exactly these bytes, or -1.
    int32_t FindBlock(std::span<const uint8_t> bytes, uint32_t weakSum) const;

private:
    const C_BlockSignatures* mSignatures = nullptr;
    std::vector<int32_t> mLookup; // for each tag its first place in mTags, or -1
    std::vector<S_BlockTag> mTags;
};

} // namespace client
