#include "editors/content_sync.h"

#include "base/block_signatures.h"
#include "diagnostics/log_file.h"
#include "diagnostics/process_end.h"

#include <algorithm>

namespace client {

namespace {

enum ContentMode : int32_t { kUnchanged = 0, kWhole = 1 }; // any other: changes

enum DeltaOperation : uint8_t { kEnd = 0, kLiteral = 0xFC, kBlock = 0xFD, kBlocks = 0xFE, kOtherEnd = 0xFF };

// Whole blocks of the base, or what the last one has. False for blocks that it does not have.
bool AppendBlocks(DocumentBytes& text, std::span<const uint8_t> base, int64_t first, int64_t last, size_t limit)
{
    if (first > last)
        return true;
    constexpr auto kSize = static_cast<int64_t>(kSignatureBlock);
    const auto length = static_cast<int64_t>(base.size());
    if (first < 0 || last * kSize > length)
        return false;
    const int64_t begin = first * kSize;
    const int64_t end = std::min((last + 1) * kSize, length);
    if (text.size() + static_cast<size_t>(end - begin) > limit)
        return false;
    text.insert(text.end(), base.begin() + begin, base.begin() + end);
    return true;
}

bool AppendLiteral(DocumentBytes& text, C_Buffer& record, size_t limit)
{
    const int32_t length = record.ReadInt32Or(-1);
    if (length < 0 || length > record.GetBytesLeft() || text.size() + static_cast<size_t>(length) > limit)
        return false;
    const size_t before = text.size();
    text.resize(before + static_cast<size_t>(length));
    return length == 0 || record.ReadBytes(text.data() + before, length);
}

} // namespace

std::optional<DocumentBytes> ApplyDelta(std::span<const uint8_t> base, C_Buffer& record, int32_t length)
{
    const auto limit = static_cast<size_t>(std::max(length, 0));
    DocumentBytes text;
    for (uint8_t operation; record.ReadUInt8(operation);) {
        bool fits = true;
        switch (operation) {
        case kEnd:
        case kOtherEnd: return text.size() == limit ? std::optional(std::move(text)) : std::nullopt;
        case kLiteral: fits = AppendLiteral(text, record, limit); break;
        case kBlock: {
            const int32_t block = record.ReadInt32Or(-1);
            fits = AppendBlocks(text, base, block, block, limit);
            break;
        }
        case kBlocks: {
            const int32_t first = record.ReadInt32Or(-1);
            fits = AppendBlocks(text, base, first, record.ReadInt32Or(-1), limit);
            break;
        }
        default: break;
        }
        if (!fits)
            return std::nullopt;
    }
    FatalErrorExit(kExitDeltaDecoder);
}

bool C_EditorContentSync::ReadContent(C_Buffer& record)
{
    const int32_t mode = record.ReadInt32Or(kUnchanged);
    if (mode == kUnchanged)
        return false;
    const bool flag = record.ReadBoolOr(mbContentFlag);
    const int32_t length = record.ReadInt32Or(0);
    std::optional<DocumentBytes> text;
    if (mode != kWhole) {
        text = ApplyDelta(mText, record, length);
    } else if (length >= 0 && length <= record.GetBytesLeft()) {
        text.emplace(static_cast<size_t>(length));
        if (length > 0 && !record.ReadBytes(text->data(), length))
            text.reset();
    }
    if (!text) {
        DebugLogLine("A document of the server does not fit what is here; the old one stays.");
        return false;
    }
    mText = std::move(*text);
    mbContentFlag = flag;
    return true;
}

} // namespace client
