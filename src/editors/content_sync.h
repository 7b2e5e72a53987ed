// The document of an editor as it travels: whole, or as changes to the text that client and server both have.
#pragma once

#include "base/buffer.h"

#include <optional>
#include <vector>

namespace client {

using DocumentBytes = std::vector<uint8_t>;

// Makes a text of so many bytes from a known one and the changes in the record. Nothing when they do not fit together;
// the process ends when the record ends before the changes do.
std::optional<DocumentBytes> ApplyDelta(std::span<const uint8_t> base, C_Buffer& record, int32_t length);

class C_EditorContentSync
{
public:
    // True: the server has sent a document. What does not fit the text that is here leaves it as it is.
    bool ReadContent(C_Buffer& record);

    const DocumentBytes& GetText() const { return mText; }
    bool GetContentFlag() const { return mbContentFlag; } // for rich text: it came as UTF-16

private:
    DocumentBytes mText;
    bool mbContentFlag = false;
};

} // namespace client
