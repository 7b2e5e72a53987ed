// Documents of editors, and what changed in them since the last exchange.
#include "sample/documents.h"

#include "sample/elements/rich_text.h"

#include <algorithm>
#include <cstring>

namespace sample {

namespace {

enum Operation : uint8_t { kEnd = 0, kLiteral = 0xFC, kBlock = 0xFD, kBlocks = 0xFE };
constexpr size_t kBlockSize = 512;

int32_t TakeInt32(std::string_view& bytes)
{
    int32_t value = 0;
    std::memcpy(&value, bytes.data(), std::min(bytes.size(), sizeof value));
    bytes.remove_prefix(std::min(bytes.size(), sizeof value));
    return value;
}

} // namespace

void ReadDocument(C_Buffer& reader, S_Event& event)
{
    const int32_t mode = reader.ReadInt32Or(0);
    event.numbers.push_back(mode);
    if (mode == 0)
        return;
    reader.ReadInt16Or(0);
    const int32_t length = reader.ReadInt32Or(0);
    std::string bytes;
    const auto Take = [&](int32_t count) {
        const size_t before = bytes.size();
        bytes.resize(before + static_cast<size_t>(std::clamp<int64_t>(count, 0, reader.GetBytesLeft())));
        reader.ReadBytes(bytes.data() + before, static_cast<int32_t>(bytes.size() - before));
    };
    if (mode == 1) {
        Take(length);
    } else {
        for (int32_t operation; (operation = reader.ReadInt8Or(0) & 0xFF) != kEnd;) {
            bytes += static_cast<char>(operation);
            Take(operation == kBlocks ? 8 : 4);
            if (operation == kLiteral) {
                std::string_view count = std::string_view(bytes).substr(bytes.size() - 4);
                Take(TakeInt32(count));
            }
        }
    }
    event.texts.push_back(std::move(bytes));
}

std::string RichText::Read(const S_Event& event, const std::string& former)
{
    const std::string bytes = event.GetText();
    if (event.GetNumber() == 0)
        return former;
    if (event.GetNumber() == 1)
        return bytes.c_str();
    // Both count the zero that ends the text.
    const std::string_view base(former.c_str(), former.size() + 1);
    std::string document;
    for (std::string_view rest = bytes; !rest.empty();) {
        const auto operation = static_cast<uint8_t>(rest.front());
        rest.remove_prefix(1);
        const auto first = static_cast<size_t>(TakeInt32(rest));
        if (operation == kLiteral) {
            document += rest.substr(0, first);
            rest.remove_prefix(std::min(first, rest.size()));
            continue;
        }
        const size_t last = operation == kBlocks ? static_cast<size_t>(TakeInt32(rest)) : first;
        const size_t begin = std::min(first * kBlockSize, base.size());
        document += base.substr(begin, (last - first + 1) * kBlockSize);
    }
    return document.c_str();
}

void WriteDocument(C_Buffer& buffer, const std::string& document)
{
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
    buffer.WriteStringA(client::C_StringA()); // for clients that know no documents
    buffer.WriteBlob(document);
}

} // namespace sample
