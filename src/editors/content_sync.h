// The document of an editor as it travels: whole, or as changes to the text that client and server both have.
#pragma once

#include "base/packing/block_signatures.h"
#include "base/records/buffer.h"

#include <memory>
#include <optional>
#include <vector>

namespace client {

using DocumentBytes = std::vector<uint8_t>;

// What makes a new text of a known one: bytes of its own, and blocks that both have.
struct S_DeltaOperation
{
    enum Kind : uint8_t { Literal, Blocks } kind = Literal;
    uint32_t first = 0; // offset in the new text, or block
    uint32_t last = 0;  // length, or last block

    bool operator==(const S_DeltaOperation&) const = default;
};

// Empty where one of the texts is.
std::vector<S_DeltaOperation> BuildDeltaScript(std::span<const uint8_t> text, const C_BlockSignatures& base);
void WriteDeltaBytes(C_Buffer& record, std::span<const S_DeltaOperation> script, std::span<const uint8_t> text);

// Makes a text of so many bytes from a known one and the changes in the record. Nothing when they do not fit together;
// the process ends when the record ends before the changes do.
std::optional<DocumentBytes> ApplyDelta(std::span<const uint8_t> base, C_Buffer& record, int32_t length);

class C_EditorContentSync
{
public:
    // True: the server has sent a document. What does not fit the text that is here leaves it as it is.
    bool ReadContent(C_Buffer& record);

    // The document as it is now, with whatever ends it.
    void SetText(std::span<const uint8_t> text);
    // Nothing but a word when the server has it already.
    void WriteContent(C_Buffer& record);
    // The server may be sending another document, which changes to this one would not fit: the next goes whole.
    void SendWhole() { mbHasBase = false; }

    const DocumentBytes& GetText() const { return *mText; }
    bool GetContentFlag() const { return mbContentFlag; } // for rich text: it came as UTF-16

private:
    // What both have, and the document here: mostly the same bytes.
    std::shared_ptr<const DocumentBytes> mBase = std::make_shared<DocumentBytes>();
    std::shared_ptr<const DocumentBytes> mText = mBase;
    bool mbHasBase = false;
    bool mbContentFlag = false;
};

} // namespace client
