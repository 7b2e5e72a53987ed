#include "rich_text/charsets.h"

#include "platform/system/code_pages.h"
#include "rich_text/html_styles.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <iconv.h>

namespace client {

using platform::Utf8FromWide;
using platform::WideFromAnsi;
using platform::WideFromUtf8;

std::u16string DecodeText(std::string_view bytes, const std::string& name)
{
    const iconv_t converter = iconv_open("UTF-16LE", name.c_str());
    if (converter == reinterpret_cast<iconv_t>(-1))
        return WideFromAnsi(bytes);
    std::u16string text(bytes.size() * 2 + 2, u'\0');
    std::string source(bytes);
    char* in = source.data();
    size_t inLeft = source.size();
    char* out = reinterpret_cast<char*>(text.data());
    size_t outLeft = text.size() * sizeof(char16_t);
    while (inLeft > 0 && iconv(converter, &in, &inLeft, &out, &outLeft) == static_cast<size_t>(-1) && inLeft > 0 &&
           outLeft >= sizeof(char16_t)) {
        const char16_t unknown = 0xFFFD;
        std::memcpy(out, &unknown, sizeof unknown);
        out += sizeof unknown;
        outLeft -= sizeof unknown;
        ++in;
        --inLeft;
    }
    iconv_close(converter);
    text.resize(text.size() - outLeft / sizeof(char16_t));
    return text;
}

namespace {

// Returns the character set that the page declares, in lower case; empty when it declares none.
std::string DeclaredSet(std::string_view page)
{
    constexpr size_t kHead = 4096;
    const std::string head = Lower(page.substr(0, kHead));
    size_t place = head.find("charset=");
    const size_t declaration = head.starts_with("<?xml") ? head.find("encoding=") : std::string::npos;
    place = place == std::string::npos ? declaration : place;
    if (place == std::string::npos)
        return {};
    place = head.find_first_not_of("\"' ", head.find('=', place) + 1);
    return place == std::string::npos ? std::string()
                                      : head.substr(place, head.find_first_of("\"' ;/>", place) - place);
}

// Returns the name that the converter knows. Pages that declare a standard set often use the larger Windows one.
std::string ConverterName(std::string_view set)
{
    static constexpr struct
    {
        std::string_view set;
        const char* name;
    } kNames[] = {
        {"", "CP1252"},           {"iso-8859-1", "CP1252"}, {"us-ascii", "CP1252"}, {"iso-8859-9", "CP1254"},
        {"iso-8859-11", "CP874"}, {"shift_jis", "CP932"},   {"x-sjis", "CP932"},    {"gb2312", "GB18030"},
        {"gbk", "GB18030"},       {"big5", "BIG5-HKSCS"},   {"euc-kr", "CP949"},    {"ks_c_5601-1987", "CP949"},
    };
    const auto known = std::ranges::find(kNames, set, [](const auto& entry) { return entry.set; });
    if (known != std::end(kNames))
        return known->name;
    constexpr std::string_view kWindows = "windows-";
    return set.starts_with(kWindows) ? "CP" + std::string(set.substr(kWindows.size())) : std::string(set);
}

} // namespace

S_PageText DecodePage(std::string_view page)
{
    if (page.starts_with("\xFF\xFE") || page.starts_with("\xFE\xFF"))
        return {Utf8FromWide(DecodeText(page.substr(2), page[0] == '\xFF' ? "UTF-16LE" : "UTF-16BE")), false};
    const std::string set = DeclaredSet(page);
    const bool isAscii = std::ranges::all_of(page, [](char byte) { return static_cast<unsigned char>(byte) < 0x80; });
    if (isAscii && set != "iso-2022-jp")
        return {std::string(page)};
    if (!isAscii && WideFromUtf8(page).find(u'\uFFFD') == std::u16string::npos) {
        // A mark of the character set is no text, which it would become in a page that is written in ASCII.
        constexpr std::string_view kMark = "\xEF\xBB\xBF";
        const bool hasMark = set != "utf-8" && page.starts_with(kMark);
        return {std::string(page.substr(hasMark ? kMark.size() : 0)), set == "utf-8"};
    }
    const std::string name = ConverterName(set == "utf-8" ? "" : set);
    if (name == "CP1252") // the converter would lose bytes that have no character in it
        return {Utf8FromWide(WideFromAnsi(page)), set != "utf-8"};
    const std::u16string text = DecodeText(page, name);
    // In sets with two bytes for a character, the second one may look like ASCII.
    return {Utf8FromWide(text), text.size() == page.size()};
}

std::string WriteInAscii(std::string_view page)
{
    if (std::ranges::all_of(page, [](char byte) { return static_cast<unsigned char>(byte) < 0x80; }))
        return std::string(page);
    std::string written;
    std::string end; // of the script or style sheet around this place, whose texts may hold other tags
    for (size_t place = 0; place < page.size();) {
        const auto byte = static_cast<unsigned char>(page[place]);
        const size_t length =
            byte < 0x80 ? 1 : std::min(std::max<size_t>(std::countl_one(byte), 1), page.size() - place);
        if (byte == '<') {
            const std::string name = Lower(page.substr(place + 1, 7));
            if (!end.empty() && name.starts_with(end))
                end.clear();
            else if (end.empty() && name.starts_with("script"))
                end = "/script";
            else if (end.empty() && name.starts_with("style"))
                end = "/style";
        }
        if (byte < 0x80 || !end.empty()) {
            written += page.substr(place, length);
        } else {
            uint32_t character = byte & (0x7Fu >> length);
            for (size_t next = 1; next < length; ++next)
                character = character << 6 | (static_cast<unsigned char>(page[place + next]) & 0x3F);
            written += "&#" + std::to_string(character) + ";";
        }
        place += length;
    }
    return written;
}

} // namespace client
