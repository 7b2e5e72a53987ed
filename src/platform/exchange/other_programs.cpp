/*
 * Translates data between clipboard formats and MIME types in both directions, driven by the table
 * in Kinds. Each row pairs a type with a format and holds a function to write the format, to read
 * it, or both. On the way out, TypesForOthers lists the types for the formats at hand and
 * WriteForOthers makes the bytes for one of them; on the way in, FormatsOf lists the formats and
 * ReadFromOthers makes the data for one. Registered formats also travel under a type made from
 * their name, with their bytes unchanged, and reading prefers that type to a conversion.
 */
#include "platform/exchange/other_programs.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/dib.h"
#include "platform/draw/pixels.h"
#include "platform/system/code_pages.h"
#include "platform/system/paths.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <unistd.h>

namespace platform {

namespace {

// Lines end with CR LF here and with LF in other programs. A terminal would take the CR for another Enter.
template <UINT format> std::string WriteText(HANDLE data)
{
    std::string text = Utf8FromWide(ReadClipboardText(format, data));
    size_t kept = 0;
    // Drops a CR only in front of an LF: "a", CR, LF, "b" becomes "a", LF, "b", while a lone CR
    // stays. `kept` never passes `i`, so the text can be packed in place.
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] != '\r' || i + 1 == text.size() || text[i + 1] != '\n')
            text[kept++] = text[i];
    text.resize(kept);
    return text;
}

HANDLE ReadText(const std::string& bytes)
{
    std::string text;
    text.reserve(bytes.size());
    for (const char character : bytes) {
        // An LF that already follows a CR gets no second one, so text that arrives with CR LF
        // keeps its line ends.
        if (character == '\n' && !text.ends_with('\r'))
            text += '\r';
        text += character;
    }
    return GlobalFromText(WideFromUtf8(text));
}

// Formatted text ends with a zero here, but not in other programs.
std::string WriteRichText(HANDLE data)
{
    const std::string_view bytes(static_cast<const char*>(GlobalLock(data)), GlobalSize(data));
    return std::string(bytes.substr(0, bytes.find('\0')));
}

HANDLE ReadRichText(const std::string& bytes)
{
    // The extra byte is the zero that c_str() guarantees behind the text.
    return GlobalFromBytes(std::as_bytes(std::span(bytes.c_str(), bytes.size() + 1)));
}

std::string WriteBytes(HANDLE data)
{
    return {static_cast<const char*>(GlobalLock(data)), GlobalSize(data)};
}

HANDLE ReadBytes(const std::string& bytes)
{
    return bytes.empty() ? 0 : GlobalFromBytes(std::as_bytes(std::span(bytes)));
}

// --- Formatted text for browsers ---

// In the clipboard format, a description in front of the text says where it begins and ends, in bytes.
constexpr std::string_view kHtmlStart = "StartHTML:", kHtmlEnd = "EndHTML:";

std::string WriteHtml(HANDLE data)
{
    const std::string text = WriteRichText(data);
    const auto number = [&](std::string_view name) {
        size_t value = 0;
        // A missing name or an unreadable number leaves 0. Without an end, the check below
        // therefore gives an empty text.
        if (const size_t place = text.find(name); place != text.npos)
            std::from_chars(text.data() + place + name.size(), text.data() + text.size(), value);
        return value;
    };
    const size_t start = number(kHtmlStart), end = number(kHtmlEnd);
    // The numbers come from the data itself, so they are checked against its real size first;
    // substr throws when the start lies beyond the end.
    return start < end && end <= text.size() ? text.substr(start, end - start) : std::string();
}

HANDLE ReadHtml(const std::string& bytes)
{
    char description[64];
    // The length of the description: 13 bytes for the version line, 20 for the start and 18 for
    // the end, each with its CR LF. Padding the numbers to eight digits keeps it fixed, so 100
    // bytes of text give 00000051 and 00000151. Any change to the description needs a new number
    // here.
    constexpr int kLength = 51;
    snprintf(description, sizeof description, "Version:0.9\r\nStartHTML:%08d\r\nEndHTML:%08zu\r\n", kLength,
             kLength + bytes.size());
    return ReadRichText(description + bytes);
}

// --- Files ---

std::string Unescape(std::string_view text)
{
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned char code = 0;
        // Both characters after the percent sign must be hexadecimal digits: "%41" becomes "A",
        // while "%4g" and a "%" with fewer than two characters behind it stay as they are.
        if (text[i] == '%' && i + 2 < text.size() &&
            std::from_chars(&text[i + 1], &text[i + 1] + 2, code, 16).ptr == &text[i + 1] + 2) {
            plain += static_cast<char>(code);
            i += 2;
        } else {
            plain += text[i];
        }
    }
    return plain;
}

bool IsThisMachine(std::string_view host)
{
    char name[256] = {};
    // The last byte is kept out of reach and stays zero, so the name is terminated even if it
    // fills the rest.
    gethostname(name, sizeof name - 1);
    return host.empty() || host == "localhost" || host == name;
}

// There is one address in each line. Web pages and the files of other machines are skipped.
HANDLE ReadFiles(const std::string& bytes)
{
    constexpr std::string_view kFile = "file://";
    std::vector<std::u16string> files;
    for (std::string_view rest = bytes; !rest.empty();) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        // The last line may have no LF, so the step is limited to what is left.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (!line.starts_with(kFile))
            continue;
        line.remove_prefix(kFile.size());
        if (const size_t path = line.find('/'); path != line.npos && IsThisMachine(line.substr(0, path)))
            files.push_back(UnmapPath(Unescape(line.substr(path))));
    }
    return files.empty() ? 0 : GlobalFromFiles(files);
}

// A file that is not on the disk has two formats: one with its description, the other with its content.
HANDLE DescribeNewFile(const std::string& bytes)
{
    constexpr size_t kDescription = 332, kName = 72, kLongestName = 259;
    // The name and the content arrive together, parted by the first zero. This function uses the
    // part before it and ReadNewFile the part behind it.
    const size_t end = bytes.find('\0');
    if (end == bytes.npos)
        return 0;
    // The name starts at 4 + 72 = 76 and takes at most 259 bytes, so it ends at 335 or earlier.
    // The block has 336 bytes, which leaves at least one zero behind the name.
    std::string block(sizeof(uint32_t) + kDescription, '\0');
    block[0] = 1; // file
    const std::string name = AnsiFromWide(WideFromUtf8(bytes.substr(0, end))).substr(0, kLongestName);
    block.replace(sizeof(uint32_t) + kName, name.size(), name);
    return ReadBytes(block);
}

HANDLE ReadNewFile(const std::string& bytes)
{
    const size_t end = bytes.find('\0');
    // An empty file still gets a block, of size 0; the result 0 means that the separator is
    // missing.
    return end == bytes.npos ? 0 : GlobalFromBytes(std::as_bytes(std::span(bytes)).subspan(end + 1));
}

// --- Pictures ---

std::string WritePicture(HANDLE data)
{
    const auto* const bytes = static_cast<std::byte*>(GlobalLock(data));
    const std::optional<DibLayout> layout = ReadDibLayout(bytes, GlobalSize(data));
    const size_t start = layout ? sizeof(BITMAPINFOHEADER) + layout->paletteBytes : 0;
    // A block that is too short for the pixels its header announces gives no picture, because the
    // rows below are read without further checks.
    if (!layout || start + layout->Size() > GlobalSize(data))
        return {};
    const std::shared_ptr<Surface> surface = SurfaceOver(*layout, const_cast<std::byte*>(bytes) + start);
    Picture picture{layout->width, layout->height, {}};
    picture.pixels.resize(static_cast<size_t>(layout->width) * static_cast<size_t>(layout->height));
    for (int y = 0; y < layout->height; ++y)
        LoadRow(*surface, 0, y, layout->width,
                &picture.pixels[static_cast<size_t>(y) * static_cast<size_t>(layout->width)]);
    // Sets alpha to 255 everywhere, so the picture is opaque whatever the top byte held.
    std::ranges::for_each(picture.pixels, [](uint32_t& pixel) { pixel |= 0xFF000000; });
    const std::vector<std::byte> png = EncodePng(picture);
    return {reinterpret_cast<const char*>(png.data()), png.size()};
}

// Blends the three colours with white, which gets the share that alpha leaves over. The top byte
// of the result stays zero.
uint32_t OverWhite(uint32_t pixel)
{
    const uint32_t alpha = pixel >> 24;
    const auto channel = [&](int shift) { return (Scale255(pixel >> shift & 255, alpha) + 255 - alpha) << shift; };
    return channel(16) | channel(8) | channel(0);
}

// Makes a header and rows of 32 bits from the bottom up, which every program can read.
HANDLE ReadPicture(const std::string& bytes)
{
    Picture picture;
    if (!DecodePicture(std::as_bytes(std::span(bytes)), &picture) || picture.pixels.empty())
        return 0;
    BITMAPINFOHEADER header{};
    header.biSize = sizeof header;
    header.biWidth = picture.width;
    header.biHeight = picture.height;
    header.biPlanes = 1;
    header.biBitCount = 32;
    header.biSizeImage = static_cast<DWORD>(picture.pixels.size() * 4);
    const HGLOBAL block = GlobalAlloc(GHND, sizeof header + header.biSizeImage);
    auto* const target = static_cast<std::byte*>(GlobalLock(block));
    if (!target)
        return 0;
    std::memcpy(target, &header, sizeof header);
    auto* row = reinterpret_cast<uint32_t*>(target + sizeof header);
    // A positive height means that the bottom row comes first: for a height of 3, the rows go out
    // as 2, 1, 0. Rows of 32-bit pixels need no padding, so `row` moves on by the width alone. The
    // end of a row is computed from data(), because for the bottom row it lies one past the last
    // pixel and is no valid index.
    for (int y = picture.height - 1; y >= 0; --y, row += picture.width)
        std::transform(&picture.pixels[static_cast<size_t>(y) * static_cast<size_t>(picture.width)],
                       picture.pixels.data() + static_cast<size_t>(y + 1) * static_cast<size_t>(picture.width), row,
                       OverWhite);
    return block;
}

} // namespace

// Takes the text up to the first zero, or the whole block if there is none. Any format other than
// CF_TEXT is read as UTF-16.
std::u16string ReadClipboardText(UINT format, HANDLE data)
{
    const size_t size = GlobalSize(data);
    const void* bytes = GlobalLock(data);
    if (format == CF_TEXT) {
        const std::string_view narrow(static_cast<const char*>(bytes), size);
        return WideFromAnsi(narrow.substr(0, narrow.find('\0')));
    }
    const std::u16string_view wide(static_cast<const char16_t*>(bytes), size / sizeof(char16_t));
    return std::u16string(wide.substr(0, wide.find(u'\0')));
}

namespace {

struct ForeignKind
{
    const char* type;
    UINT format;
    std::string (*write)(HANDLE data); // null: other programs do not get this format
    // Null: this format is not made from the type.
    HANDLE (*read)(const std::string& bytes);
};

// The best types come first, for programs that can read several.
std::span<const ForeignKind> Kinds()
{
    // The numbers of registered formats are known only at run time, so the table is filled on the
    // first call. Where rows share a type or a format, their order decides which is tried first.
    static const UINT richText = RegisterClipboardFormat(u"Rich Text Format");
    static const UINT html = RegisterClipboardFormat(u"HTML Format");
    static const UINT files = RegisterClipboardFormat(u"FileGroupDescriptor");
    static const UINT contents = RegisterClipboardFormat(u"FileContents");
    static const ForeignKind kinds[] = {
        {kNewFile, files, nullptr, DescribeNewFile},
        {kNewFile, contents, nullptr, ReadNewFile},
        {"text/uri-list", CF_HDROP, nullptr, ReadFiles},
        {"text/rtf", richText, WriteRichText, ReadRichText},
        {"application/rtf", richText, WriteRichText, ReadRichText},
        {"text/html", html, WriteHtml, ReadHtml},
        {"image/emf", CF_ENHMETAFILE, WriteBytes, ReadBytes},
        {"image/x-emf", CF_ENHMETAFILE, WriteBytes, ReadBytes},
        {"image/png", CF_DIB, WritePicture, ReadPicture},
        {"image/bmp", CF_DIB, nullptr, ReadPicture},
        {"image/jpeg", CF_DIB, nullptr, ReadPicture},
        {kPlainText, CF_UNICODETEXT, WriteText<CF_UNICODETEXT>, ReadText},
        {kPlainText, CF_TEXT, WriteText<CF_TEXT>, nullptr},
    };
    return kinds;
}

// The type for a registered format. Its name follows, and its bytes are not converted.
constexpr std::string_view kRegistered = "application/x-registered-format;name=";

// Returns an empty text for a format without a registered name, and TypesForOthers then leaves it
// out.
std::string RegisteredType(UINT format)
{
    const std::u16string name = ClipboardFormatName(format);
    return name.empty() ? std::string() : std::string(kRegistered) + Utf8FromWide(name);
}

// Registers the name if it is new, so a format first met in another program's offer also gets a
// number here. 0 means that the type lacks the prefix.
UINT RegisteredFormat(const std::string& type)
{
    return type.starts_with(kRegistered)
               ? RegisterClipboardFormat(WideFromUtf8(type.substr(kRegistered.size())).c_str())
               : 0;
}

void AddOnce(auto& list, const auto& value)
{
    if (std::ranges::find(list, value) == list.end())
        list.push_back(value);
}

} // namespace

std::vector<std::string> TypesForOthers(std::span<const UINT> formats)
{
    std::vector<std::string> types;
    // Walks the table and not `formats`, so that the result has the table's order. CF_UNICODETEXT
    // and CF_TEXT share one type, which is listed once.
    for (const ForeignKind& kind : Kinds())
        if (kind.write && std::ranges::find(formats, kind.format) != formats.end())
            AddOnce(types, std::string(kind.type));
    // A registered format is listed here even if it has a row in the table: rich text appears as
    // text/rtf, as application/rtf and under its own name.
    for (const UINT format : formats)
        if (const std::string type = RegisteredType(format); !type.empty())
            types.push_back(type);
    return types;
}

std::string WriteForOthers(const std::string& type, const std::function<HANDLE(UINT format)>& fetch)
{
    // A row whose format yields no data is passed over, so plain text can still come from CF_TEXT
    // when `fetch` has nothing for CF_UNICODETEXT.
    for (const ForeignKind& kind : Kinds())
        if (const HANDLE data = kind.type == type && kind.write ? fetch(kind.format) : 0)
            return kind.write(data);
    const UINT format = RegisteredFormat(type);
    const HANDLE data = format ? fetch(format) : 0;
    return data ? WriteBytes(data) : std::string();
}

std::vector<UINT> FormatsOf(const DataOffer& offer)
{
    std::vector<UINT> formats;
    // Formats whose bytes arrive unchanged are listed before those that need a conversion.
    for (const std::string& type : offer.types)
        if (const UINT format = RegisteredFormat(type))
            AddOnce(formats, format);
    for (const ForeignKind& kind : Kinds())
        if (kind.read && std::ranges::find(offer.types, kind.type) != offer.types.end())
            AddOnce(formats, kind.format);
    return formats;
}

HANDLE ReadFromOthers(const DataOffer& offer, UINT format)
{
    if (const std::string type = RegisteredType(format); std::ranges::find(offer.types, type) != offer.types.end()) {
        const std::string bytes = offer.read(type);
        return GlobalFromBytes(std::as_bytes(std::span(bytes)));
    }
    // The first matching row decides: a picture offered as both PNG and JPEG is read from the PNG.
    for (const ForeignKind& kind : Kinds())
        if (kind.format == format && kind.read && std::ranges::find(offer.types, kind.type) != offer.types.end())
            return kind.read(offer.read(kind.type));
    return 0;
}

} // namespace platform
