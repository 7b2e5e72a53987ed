// The document of an editor as it travels between client and server: whole, or as changes to the text that both have.
#pragma once

#include "base/packing/block_signatures.h"
#include "base/records/buffer.h"

#include <memory>
#include <optional>
#include <vector>

namespace client {

using DocumentBytes = std::vector<uint8_t>;

// A step that makes a new text of a known one: it adds bytes, or blocks that both texts have.
struct S_DeltaOperation
{
    enum Kind : uint8_t { Literal, Blocks } kind = Literal;
    uint32_t first = 0; // an offset in the new text, or a block
    uint32_t last = 0;  // a length, or the last block

    bool operator==(const S_DeltaOperation&) const = default;
};

// Returns nothing if one of the texts is empty.
std::vector<S_DeltaOperation> BuildDeltaScript(std::span<const uint8_t> text, const C_BlockSignatures& base);
void WriteDeltaBytes(C_Buffer& record, std::span<const S_DeltaOperation> script, std::span<const uint8_t> text);

// Makes a text of `length` bytes from a known one and the changes in the record. Returns nothing if they do not fit
// together. If the record ends before the changes do, the process ends.
std::optional<DocumentBytes> ApplyDelta(std::span<const uint8_t> base, C_Buffer& record, int32_t length);

class C_EditorContentSync
{
public:
    // True if the server has sent a document. If its changes do not fit the text here, that stays as it is.
    bool ReadContent(C_Buffer& record);

    // Takes the document as it is now, with its final zero.
    void SetText(std::span<const uint8_t> text);
    // Writes the document, or only that it is unchanged if the server has it already.
    void WriteContent(C_Buffer& record);
    // Another document of the server may be on its way, to which changes would not fit. So the next one is sent whole.
    void SendWhole() { mbHasBase = false; }

    const std::shared_ptr<const DocumentBytes>& GetText() const { return mText; }
    bool GetContentFlag() const { return mbContentFlag; } // for rich text: the document came as UTF-16

private:
    // The text that both sides know, and the document here. Mostly these are the same bytes.
    std::shared_ptr<const DocumentBytes> mBase = std::make_shared<DocumentBytes>();
    std::shared_ptr<const DocumentBytes> mText = mBase;
    bool mbHasBase = false;
    bool mbContentFlag = false;
};

} // namespace client
