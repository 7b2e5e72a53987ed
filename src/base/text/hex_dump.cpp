/*
 * Formats bytes as text in a local buffer and appends it to the target in one go. Each row is an
 * offset, its hexadecimal digits and then its characters. The characters can only follow once the
 * row is full, so the start of the next row, or the end of the data, writes them.
 */
#include "base/text/hex_dump.h"

#include "platform/system/text.h"

#include <string>

namespace client {

namespace {

constexpr size_t kRow = 16;

// Ends a row: a gap, and the characters of its bytes.
void AppendCharacters(std::string& text, std::span<const uint8_t> row)
{
    text.append(8, ' ');
    for (const uint8_t byte : row)
        text.push_back(byte >= 0x20 && byte <= 0x7F ? static_cast<char>(byte) : '.');
}

} // namespace

void HexDump(C_StringA& target, const void* bytes, int32_t length, int32_t indent)
{
    constexpr char kDigits[] = "0123456789abcdef";
    // Null bytes or a length of 0 or less give an empty span, and the rest runs without a special
    // case.
    const std::span all(static_cast<const uint8_t*>(bytes), static_cast<size_t>(bytes && length > 0 ? length : 0));
    const std::string margin(static_cast<size_t>(std::max(indent, 0)), ' ');
    std::string text;
    text.reserve(all.size() / kRow * (margin.size() + 88) + 128);
    size_t rowStart = 0;
    for (size_t i = 0; i < all.size(); ++i) {
        if (i % kRow == 0) {
            // Finishes the previous row. At i = 0 that row is empty, and only the gap is written.
            AppendCharacters(text, all.subspan(rowStart, i - rowStart));
            rowStart = i;
            text += i % (8 * kRow) == 0 ? "\n\n" : "\n";
            text += margin;
            text += platform::Format("%08x    ", static_cast<unsigned>(i));
        } else if (i % 8 == 0) {
            text += "  ";
        }
        // High half first: 0x3A becomes " 3a".
        text += {' ', kDigits[all[i] >> 4], kDigits[all[i] & 15]};
    }
    if (const size_t rest = all.size() % kRow)
        text.append((rest < 8 ? 2 : 0) + (kRow - rest) * 3, ' ');
    AppendCharacters(text, all.subspan(rowStart));
    text += '\n';
    target.AppendView(text);
}

} // namespace client
