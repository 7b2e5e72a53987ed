#include "editors/content_sync.h"

#include "diagnostics/log_file.h"
#include "diagnostics/process_end.h"

#include <algorithm>

namespace client {

namespace {

enum ContentMode : int32_t { kUnchanged = 0, kWhole = 1, kChanges = 2 }; // any other number means changes as well

enum DeltaOperation : uint8_t { kEnd = 0, kLiteral = 0xFC, kBlock = 0xFD, kBlocks = 0xFE, kOtherEnd = 0xFF };

// Appends whole blocks of the base; its last block may be shorter. False for blocks that it does not have.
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

namespace {

// The bytes that are compared with the blocks. Their sums follow each step in constant time.
class C_Roller
{
public:
    explicit C_Roller(std::span<const uint8_t> text)
        : mText(text)
    {
    }

    void Begin(size_t start)
    {
        mStart = start;
        mLength = std::min(kSignatureBlock, mText.size() - start);
        const uint32_t sum = ComputeWeakSum(Window());
        mFirstSum = static_cast<uint16_t>(sum);
        mSecondSum = static_cast<uint16_t>(sum >> 16);
    }

    void Slide()
    {
        const uint32_t leaving = mText[mStart] + kWeakSumOffset;
        mFirstSum = static_cast<uint16_t>(mFirstSum - leaving);
        mSecondSum = static_cast<uint16_t>(mSecondSum - static_cast<uint32_t>(mLength) * leaving);
        if (End() < mText.size()) {
            mFirstSum = static_cast<uint16_t>(mFirstSum + mText[End()] + kWeakSumOffset);
            mSecondSum = static_cast<uint16_t>(mSecondSum + mFirstSum);
        } else {
            --mLength;
        }
        ++mStart;
    }

    // Ends the search: the rest of the text is not compared any more.
    void GiveUp()
    {
        mStart = End();
        mLength = 0;
    }

    std::span<const uint8_t> Window() const { return mText.subspan(mStart, mLength); }
    uint32_t WeakSum() const { return uint32_t{mSecondSum} << 16 | mFirstSum; }
    size_t Start() const { return mStart; }
    size_t Length() const { return mLength; }
    size_t End() const { return mStart + mLength; }

private:
    std::span<const uint8_t> mText;
    size_t mStart = 0;
    size_t mLength = 0;
    uint16_t mFirstSum = 0;
    uint16_t mSecondSum = 0;
};

} // namespace

std::vector<S_DeltaOperation> BuildDeltaScript(std::span<const uint8_t> text, const C_BlockSignatures& base)
{
    std::vector<S_DeltaOperation> script;
    if (!base.IsBuilt() || base.GetLength() == 0)
        return script;
    C_BlockIndex index;
    index.Build(base);
    constexpr int32_t kNone = -1;
    const size_t shortBlock = base.GetLength() % kSignatureBlock;
    int32_t last = kNone; // the last block found, which the next one may continue
    size_t literal = 0;
    C_Roller roller(text);
    do {
        roller.Begin(literal);
        int32_t found = kNone;
        while (roller.Length() > 0 && (found = index.FindBlock(roller.Window(), roller.WeakSum())) == kNone)
            roller.Slide();
        // Bytes that only match the short block at the base's end are sent as they are, unless they continue a block.
        if (last == kNone && roller.Length() <= shortBlock)
            roller.GiveUp();
        if (roller.Start() > literal) {
            script.push_back({S_DeltaOperation::Literal, static_cast<uint32_t>(literal),
                              static_cast<uint32_t>(roller.Start() - literal)});
            last = kNone;
        }
        if (roller.Length() == 0)
            break;
        const auto block = static_cast<uint32_t>(found);
        if (last != kNone && found == last + 1)
            script.back().last = block;
        else
            script.push_back({S_DeltaOperation::Blocks, block, block});
        last = found;
        literal = roller.End();
    } while (true);
    return script;
}

void WriteDeltaBytes(C_Buffer& record, std::span<const S_DeltaOperation> script, std::span<const uint8_t> text)
{
    for (const S_DeltaOperation& operation : script) {
        if (operation.kind == S_DeltaOperation::Literal) {
            record.WriteInt8(kLiteral);
            record.WriteInt32(static_cast<int32_t>(operation.last));
            record.WriteBytes(text.data() + operation.first, static_cast<int32_t>(operation.last));
        } else if (operation.first == operation.last) {
            record.WriteInt8(kBlock);
            record.WriteInt32(static_cast<int32_t>(operation.first));
        } else {
            record.WriteInt8(kBlocks);
            record.WriteInt32(static_cast<int32_t>(operation.first));
            record.WriteInt32(static_cast<int32_t>(operation.last));
        }
    }
    record.WriteInt8(kEnd);
}

std::optional<DocumentBytes> ApplyDelta(std::span<const uint8_t> base, C_Buffer& record, int32_t length)
{
    const auto limit = static_cast<size_t>(std::max(length, 0));
    DocumentBytes text;
    if (length == 0) // for an empty text servers write no operations, nor an end
        return text;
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
        text = ApplyDelta(*mBase, record, length);
    } else if (length >= 0 && length <= record.GetBytesLeft()) {
        text.emplace(static_cast<size_t>(length));
        if (length > 0 && !record.ReadBytes(text->data(), length))
            text.reset();
    }
    if (!text) {
        DebugLogLine("A document of the server does not fit what is here; the old one stays.");
        return false;
    }
    mText = std::make_shared<const DocumentBytes>(std::move(*text));
    mBase = mText;
    mbHasBase = true;
    mbContentFlag = flag;
    return true;
}

void C_EditorContentSync::SetText(std::span<const uint8_t> text)
{
    mText = std::make_shared<const DocumentBytes>(text.begin(), text.end());
}

void C_EditorContentSync::WriteContent(C_Buffer& record)
{
    if (mbHasBase && (mText == mBase || *mText == *mBase)) {
        record.WriteInt32(kUnchanged);
        return;
    }
    C_BlockSignatures signatures;
    if (mbHasBase)
        signatures.Build(mBase->data(), static_cast<uint32_t>(mBase->size()));
    const std::vector<S_DeltaOperation> script = BuildDeltaScript(*mText, signatures);
    record.WriteInt32(script.empty() ? kWhole : kChanges);
    record.WriteBoolByte(mbContentFlag);
    record.WriteInt32(static_cast<int32_t>(mText->size()));
    if (script.empty())
        record.WriteBytes(mText->data(), static_cast<int32_t>(mText->size()));
    else
        WriteDeltaBytes(record, script, *mText);
    mBase = mText;
    mbHasBase = true;
}

} // namespace client
