/*
 * Converts embedded objects between the hexadecimal digits in a group of rich text and plain
 * bytes. Reading turns the digits into bytes and takes them apart with C_Reading; for a package, a
 * second C_Reading goes through the data that the first one found. Writing builds the same layout
 * from the inside outwards, because the length of a part stands in front of it. Both directions
 * must therefore agree on the order of the fields.
 */
#include "rich_text/embedded_object.h"

#include "rtf/control_word.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

namespace client {

namespace {

constexpr uint32_t kVersion = 0x501;
constexpr uint32_t kEmbedded = 2; // the other kind only names a file
constexpr std::string_view kPackage = "Package";

// A failure sticks: once too few bytes are left, later calls yield 0 or an empty text. So callers
// take all fields in a row and ask IsWhole once at the end.
class C_Reading
{
public:
    explicit C_Reading(std::string_view bytes)
        : mBytes(bytes)
    {
    }

    template <class Number> Number Take()
    {
        Number number = 0;
        const std::string_view bytes = TakeBytes(sizeof number);
        if (bytes.size() == sizeof number)
            std::memcpy(&number, bytes.data(), sizeof number);
        return number;
    }
    std::string_view TakeBytes(size_t count)
    {
        mIsWhole = mIsWhole && count <= mBytes.size();
        const std::string_view taken = mBytes.substr(0, mIsWhole ? count : 0);
        mBytes.remove_prefix(taken.size());
        return taken;
    }
    std::string_view TakeSized() { return TakeBytes(Take<uint32_t>()); } // behind their length
    std::string_view TakeText()                                          // up to the zero that ends it
    {
        // Without a zero, npos + 1 wraps to 0 and nothing is taken.
        const std::string_view text = TakeBytes(mBytes.find('\0') + 1);
        return text.substr(0, text.size() - !text.empty());
    }
    bool IsWhole() const { return mIsWhole; }

private:
    std::string_view mBytes;
    bool mIsWhole = true;
};

// Skips whatever is not a digit, even between the two digits of a byte: "4", a line break and "1"
// still give 0x41. A single digit left at the end is dropped.
std::string BytesOfHex(std::string_view text)
{
    std::string bytes;
    int high = -1;
    for (const char character : text) {
        const int digit = HexDigitOf(character);
        if (digit < 0)
            continue;
        if (high < 0) {
            high = digit;
        } else {
            bytes += static_cast<char>(high * 16 + digit);
            high = -1;
        }
    }
    return bytes;
}

template <class Number> void PutNumber(std::string& bytes, Number number)
{
    bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}
void PutText(std::string& bytes, std::string_view text)
{
    bytes += text;
    bytes += '\0';
}

} // namespace

std::optional<S_EmbeddedObject> ReadEmbeddedObject(std::string_view group)
{
    constexpr std::string_view kData = "\\objdata";
    const size_t begin = group.find(kData);
    if (begin == std::string_view::npos)
        return std::nullopt;
    const std::string_view digits = group.substr(begin + kData.size());
    const std::string bytes = BytesOfHex(digits.substr(0, digits.find('}')));
    C_Reading reading(bytes);
    reading.Take<uint32_t>();
    if (reading.Take<uint32_t>() != kEmbedded)
        return std::nullopt;
    S_EmbeddedObject object;
    object.className = reading.TakeSized();
    // The length counts the closing zero, so "Package" arrives with 8 bytes and must be cut to 7
    // to equal kPackage.
    object.className.resize(std::min(object.className.find('\0'), object.className.size()));
    reading.TakeSized(); // the file and the place in it that a link would name
    reading.TakeSized();
    object.data = reading.TakeSized();
    if (!reading.IsWhole())
        return std::nullopt;
    if (object.className != kPackage)
        return object;
    // The views that `inner` returns point into this text, so it must stay alive while object.data
    // gets its new value.
    const std::string package = std::move(object.data);
    C_Reading inner(package);
    inner.Take<uint16_t>();
    object.name = inner.TakeText();
    inner.TakeText(); // where the file came from
    inner.Take<uint32_t>();
    inner.TakeSized(); // and a temporary copy of it
    object.data = inner.TakeSized();
    return inner.IsWhole() ? std::optional(object) : std::nullopt;
}

// Leaves the group of \object open, since its result still follows; only the inner group with the
// digits is closed.
std::string WriteEmbeddedObject(const S_EmbeddedObject& object, int32_t width, int32_t height)
{
    std::string native = object.data;
    if (object.className == kPackage) {
        native.clear();
        PutNumber<uint16_t>(native, 2);
        PutText(native, object.name);
        PutText(native, object.name);
        PutNumber<uint32_t>(native, 0x30000);
        // One more than the name, for the zero that PutText adds: 6 for "a.txt".
        PutNumber(native, static_cast<uint32_t>(object.name.size() + 1));
        PutText(native, object.name);
        PutNumber(native, static_cast<uint32_t>(object.data.size()));
        native += object.data;
    }
    std::string bytes;
    PutNumber(bytes, kVersion);
    PutNumber(bytes, kEmbedded);
    PutNumber(bytes, static_cast<uint32_t>(object.className.size() + 1));
    PutText(bytes, object.className);
    PutNumber<uint32_t>(bytes, 0);
    PutNumber<uint32_t>(bytes, 0);
    PutNumber(bytes, static_cast<uint32_t>(native.size()));
    bytes += native;
    PutNumber(bytes, kVersion);
    PutNumber<uint32_t>(bytes, 0); // no picture of its own, since the document has one

    std::string group = "{\\object\\objemb\\objw" + std::to_string(width) + "\\objh" + std::to_string(height) +
                        "{\\*\\objclass " + object.className + "}{\\*\\objdata ";
    constexpr char kDigits[] = "0123456789abcdef";
    constexpr size_t kBytesInLine = 64;
    // Two digits for each byte, a break for each line and the brace: 100 bytes need 200 + 2 + 1 =
    // 203, which is what this gives.
    group.reserve(group.size() + bytes.size() * 2 + bytes.size() / kBytesInLine + 2);
    for (size_t place = 0; place < bytes.size(); ++place) {
        if (place % kBytesInLine == 0)
            group += '\n';
        const auto byte = static_cast<unsigned char>(bytes[place]);
        group += kDigits[byte >> 4];
        group += kDigits[byte & 15];
    }
    return group + "}";
}

} // namespace client
