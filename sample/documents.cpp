// Documents of editors, and what changed in them since the last exchange.
#include "sample/documents.h"

#include "sample/elements/rich_text.h"

#include <algorithm>

namespace sample {

namespace {

// The values apart from kEnd have their highest bit set, so a reader that returns a signed byte
// needs a mask before it compares them.
enum Operation : uint8_t { kEnd = 0, kLiteral = 0xFC, kBlock = 0xFD, kBlocks = 0xFE };
constexpr size_t kBlockSize = 512;

} // namespace

int32_t ReadDocument(C_Buffer& reader, std::string& document)
{
    enum Extent { kNothing = 0, kAll = 1 };
    const int32_t extent = reader.ReadInt32Or(0);
    if (extent == kNothing)
        return extent;
    reader.ReadInt16Or(0);
    const int32_t length = reader.ReadInt32Or(0);
    std::string content;
    const auto take = [&](int32_t count) {
        const size_t before = content.size();
        // A negative count becomes 0, and one beyond the end is cut to the bytes left, so a wrong
        // length cannot make the text grow past what has arrived.
        content.resize(before + static_cast<size_t>(std::clamp<int64_t>(count, 0, reader.GetBytesLeft())));
        reader.ReadBytes(content.data() + before, static_cast<int32_t>(content.size() - before));
    };
    if (extent == kAll) {
        take(length);
    } else {
        // Lengths include the zero at the end of the text.
        const std::string_view base(document.c_str(), document.size() + 1);
        for (int32_t operation; (operation = reader.ReadInt8Or(0) & 0xFF) != kEnd;) {
            const int32_t first = reader.ReadInt32Or(0);
            if (operation == kLiteral) {
                take(first);
                continue;
            }
            const int32_t last = operation == kBlocks ? reader.ReadInt32Or(0) : first;
            // A start behind the end moves to the end, because substr would throw there.
            const size_t begin = std::min(static_cast<size_t>(first) * kBlockSize, base.size());
            // Both numbers are included: first 2 and last 3 copy 1024 bytes from offset 1024. At
            // the end of the text, substr copies just what is there.
            content += base.substr(begin, static_cast<size_t>(last - first + 1) * kBlockSize);
        }
    }
    // This waits until all blocks are copied, because base points into document. Going through
    // c_str drops the zero at the end.
    document = content.c_str();
    return extent;
}

void WriteDocument(C_Buffer& buffer, const std::string& document)
{
    // "abc" has length 4.
    const auto length = static_cast<int32_t>(document.size()) + 1;
    buffer.WriteInt32(1);
    buffer.WriteInt16(0);
    buffer.WriteInt32(length);
    buffer.WriteBytes(document.c_str(), length);
}

void RichText::WriteContent(C_Buffer& buffer, const std::string& rtf)
{
    C_Buffer document;
    WriteDocument(document, rtf);
    buffer.WriteStringA(client::C_StringA()); // a narrow text for clients that don't support documents
    buffer.WriteBlob(document);
}

} // namespace sample
