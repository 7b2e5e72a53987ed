/*
 * Wraps a copied range as a web page behind a header of byte offsets, and cuts the copied part out
 * of such a clipping again. Both directions use the same header names, and the offsets count from
 * the start of the header.
 */
#include "editors/engine/html_clipboard.h"

#include "platform/exchange/clipboard.h"
#include "rich_text/html_writer.h"

#include <charconv>
#include <cstdio>

namespace client {

namespace {

constexpr std::string_view kPageStart = "StartHTML:", kPageEnd = "EndHTML:";
constexpr std::string_view kPart = "StartFragment:", kPartEnd = "EndFragment:";
constexpr std::string_view kPartMark = "<!--StartFragment-->", kPartEndMark = "<!--EndFragment-->";

size_t ReadNumber(std::string_view text, std::string_view name)
{
    // A missing name or number leaves 0, which TakeHtmlClipping treats as absent.
    size_t value = 0;
    const size_t place = text.find(name);
    if (place != std::string_view::npos)
        std::from_chars(text.data() + place + name.size(), text.data() + text.size(), value);
    return value;
}

} // namespace

UINT HtmlClipboardFormat()
{
    static const UINT format = RegisterClipboardFormat(u"HTML Format");
    return format;
}

std::string MakeHtmlClipping(const C_RichTextEngine& engine, S_TextRange range)
{
    const std::string page = WriteHtml(engine.GetDocument(), range.begin, range.end);
    // Other programs would take the line breaks around the text for blanks.
    const size_t body = page.find_first_not_of('\n', page.find('>', page.find("<body")) + 1);
    // With nothing but line breaks in the body, the end found could lie before the start, so max
    // makes the text empty.
    const size_t end = std::max(page.find_last_not_of('\n', page.rfind("</body>") - 1) + 1, body);
    const std::string text = page.substr(body, end - body);
    const std::string head = page.substr(0, body) + std::string(kPartMark);
    const std::string tail = std::string(kPartEndMark) + page.substr(end);
    const auto Describe = [&](size_t start) {
        char description[200];
        std::snprintf(description, sizeof description,
                      "Version:0.9\r\nStartHTML:%08zu\r\nEndHTML:%08zu\r\nStartFragment:%08zu\r\nEndFragment:%08zu\r\n",
                      start, start + head.size() + text.size() + tail.size(), start + head.size(),
                      start + head.size() + text.size());
        return std::string(description);
    };
    // The inner call only measures the header. Its numbers are padded to eight digits, so the
    // length, 97 bytes, stays the same once the real start is filled in.
    return Describe(Describe(0).size()) + head + text + tail;
}

std::string_view TakeHtmlClipping(std::string_view clipping)
{
    clipping = clipping.substr(0, clipping.find('\0'));
    // The copied part is tried first, then the whole page. The result points into the caller's
    // memory, which must outlive it.
    for (const auto& [start, end] : {std::pair(kPart, kPartEnd), std::pair(kPageStart, kPageEnd)}) {
        const size_t from = ReadNumber(clipping, start);
        const size_t to = std::min(ReadNumber(clipping, end), clipping.size());
        if (from > 0 && from < to)
            return clipping.substr(from, to - from);
    }
    return {};
}

} // namespace client
