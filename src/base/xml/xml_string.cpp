/*
 * Builds XML in one growing UTF-16 buffer. The tag and element methods put their pieces together
 * through Write and WriteChar, which append to C_LargeString, and this calls Reserve only when the
 * room runs out. Texts and attribute values pass through Escape on the way, while names go in as
 * they are. The caller is responsible for matching start and end tags, as nothing here keeps track
 * of open elements.
 */
#include "base/xml/xml_string.h"

#include "base/text/character_maps.h"

#include <charconv>
#include <new>

namespace client {

namespace {

enum class Place { Text, Attribute };

// A bit mask for the characters below 64 that need escaping, and for the control characters that XML does not allow.
constexpr uint64_t Bit(char character)
{
    return uint64_t{1} << character;
}
// The first term sets bits 0 to 31. Tab, line feed and carriage return are among them, so
// subtracting their bits just clears them.
constexpr uint64_t kControls = (uint64_t{1} << 32) - 1 - Bit('\t') - Bit('\n') - Bit('\r');
constexpr uint64_t kSpecialInText = kControls | Bit('&') | Bit('<') | Bit('>');
constexpr uint64_t kSpecialInAttribute = kSpecialInText | Bit('"');

std::u16string_view ReferenceFor(char16_t special)
{
    switch (special) {
    case u'&': return u"&#38;";
    case u'<': return u"&#60;";
    case u'>': return u"&#62;";
    case u'"': return u"&#34;";
    default: return u"\uFFFD"; // a single control character would make the whole document unreadable
    }
}

// True for characters above 0xD7FF that XML does not allow: a surrogate without its partner, U+FFFE and U+FFFF.
bool IsForbidden(std::u16string_view text, size_t i)
{
    // Only isLow checks the upper bound, because it is asked about i + 1; isHigh is asked about i
    // - 1 only when i is not 0. The pair D83D DE00 passes, D83D alone does not.
    const auto isHigh = [&](size_t at) { return (text[at] & 0xFC00) == 0xD800; };
    const auto isLow = [&](size_t at) { return at < text.size() && (text[at] & 0xFC00) == 0xDC00; };
    return text[i] >= 0xFFFE || (isHigh(i) && !isLow(i + 1)) || (isLow(i) && (i == 0 || !isHigh(i - 1)));
}

// Passes the text on in pieces, with a reference in place of each special character.
template <class Take> void Escape(std::u16string_view text, Place place, Take take)
{
    const uint64_t special = place == Place::Attribute ? kSpecialInAttribute : kSpecialInText;
    size_t from = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        // The comparison with 64 must come first, since a shift by 64 or more is undefined.
        // Characters from 64 to 0xD7FF need no further test.
        const bool isSpecial = text[i] < 64 ? special >> text[i] & 1 : text[i] >= 0xD800 && IsForbidden(text, i);
        if (!isSpecial) [[likely]]
            continue;
        // Ordinary characters are passed on as one run: "a<b" arrives as "a", "&#60;" and "b".
        if (i > from)
            take(text.substr(from, i - from));
        take(ReferenceFor(text[i]));
        from = i + 1;
    }
    if (from < text.size())
        take(text.substr(from));
}

// Apply this once per text: a second pass would turn "&#38;" into "&#38;#38;". The result is built
// separately because the pieces are views into the text.
void EscapeInPlace(C_StringU& text, Place place)
{
    C_StringU result;
    result.Reserve(text.GetLength() + 16);
    Escape(text.GetView(), place, [&](std::u16string_view piece) { result.AppendView(piece); });
    text = result;
}

} // namespace

// Capacities count UTF-16 units. They start at 0x4000 and double until they exceed 0x2000000, so
// doubling ends at 0x4000000; beyond that they grow in steps of 0x500000. With 16383 characters in
// 16384 units, one more needs 16385 including the terminator and leads to 32768.
void C_LargeString::Reserve(int64_t n)
{
    constexpr int64_t kSmallest = 0x4000;
    constexpr int64_t kLastDoubled = 0x2000000;
    constexpr int64_t kStep = 0x500000;
    if (mLimit - mEnd >= n)
        return;
    const int64_t used = mEnd - mStart.get();
    const int64_t needed = used + n + 1;
    int64_t capacity = std::max(mCapacity, kSmallest);
    while (capacity < needed && capacity <= kLastDoubled)
        capacity *= 2;
    if (capacity < needed)
        capacity += (needed - capacity + kStep - 1) / kStep * kStep;
    // Each unit takes two bytes. Throwing before any member changes keeps the text written so far
    // intact.
    if (capacity * 2 > kLargestSize)
        throw std::bad_alloc();
    auto fresh = std::make_unique_for_overwrite<char16_t[]>(static_cast<size_t>(capacity));
    std::copy_n(mStart.get(), used, fresh.get());
    mStart = std::move(fresh);
    mCapacity = capacity;
    // Both pointers still refer to the released array and must be set anew. The limit stays one
    // short of the capacity, which is the place GetString needs for its zero.
    mEnd = mStart.get() + used;
    mLimit = mStart.get() + capacity - 1;
}

C_StringU C_LargeString::GetString()
{
    if (!mStart)
        return {};
    *mEnd = 0;
    // The zero is put at mEnd without moving it, so the next character written replaces it.
    return C_StringU(mStart.get());
}

C_XmlString::C_XmlString(int32_t expectedLength, bool lineFeeds)
    : I_XmlStream(lineFeeds)
{
    // With an expected length of 0 nothing is allocated until the first character comes.
    Reserve(expectedLength);
}

void C_XmlString::Write(const char16_t* text, int32_t count)
{
    // A negative count means that the length is measured. The null test also covers empty views,
    // whose pointer may be null.
    if (text)
        AppendUnits(text, count < 0 ? std::char_traits<char16_t>::length(text) : static_cast<size_t>(count));
}

void C_XmlString::WriteXmlDeclaration(const char16_t* encoding, const char16_t* standalone)
{
    WriteView(u"<?xml version=\"1.0\"");
    // The short form has no blank before "?>".
    if (!encoding && !standalone) {
        WriteView(u"?>");
        return;
    }
    const auto writeValue = [this](std::u16string_view start, const char16_t* value) {
        if (!value || !*value)
            return;
        WriteView(start);
        Write(value);
        WriteChar(u'"');
    };
    // XML demands this order, encoding before standalone. A null or empty value leaves its
    // attribute out.
    writeValue(u" encoding=\"", encoding);
    writeValue(u" standalone=\"", standalone);
    WriteView(u" ?>");
}

void C_XmlString::WriteLineFeed()
{
    if (mbLineFeeds)
        WriteChar(u'\n');
}

void C_XmlString::OpenTag(Name tag)
{
    WriteLineFeed();
    WriteChar(u'<');
    WriteView(tag);
}

void C_XmlString::WriteAttribute(Name name, const C_StringU& value)
{
    WriteChar(u' ');
    WriteView(name);
    WriteView(u"=\"");
    Escape(value.GetView(), Place::Attribute, [this](std::u16string_view piece) { WriteView(piece); });
    WriteChar(u'"');
}

void C_XmlString::WriteStartTag(Name tag)
{
    OpenTag(tag);
    WriteChar(u'>');
}

void C_XmlString::WriteStartTagWithAttributes(Name tag, const C_StringList& attributes)
{
    OpenTag(tag);
    // A last name without a value is dropped: five entries give two attributes.
    for (int32_t i = 0; i + 1 < attributes.GetCount(); i += 2)
        WriteAttribute(attributes[i].GetView(), attributes[i + 1]);
    WriteChar(u'>');
}

void C_XmlString::WriteStartTagWithName(Name tag, const C_StringU& value)
{
    OpenTag(tag);
    if (!value.IsEmpty())
        WriteAttribute(u"name", value);
    WriteChar(u'>');
}

void C_XmlString::WriteEndTag(Name tag, bool lineFeed)
{
    // A line feed needs both this argument and the writer's own setting. WriteElementU does not
    // ask for one, since it would become part of the element's text.
    if (lineFeed)
        WriteLineFeed();
    WriteView(u"</");
    WriteView(tag);
    WriteChar(u'>');
}

void C_XmlString::WriteElementA(Name tag, const C_StringA& text, bool force)
{
    WriteElementU(tag, text.ToStringU(), force);
}

void C_XmlString::WriteElementU(Name tag, const C_StringU& text, bool force)
{
    if (!force && text.IsEmpty())
        return;
    WriteStartTag(tag);
    Escape(text.GetView(), Place::Text, [this](std::u16string_view piece) { WriteView(piece); });
    WriteEndTag(tag);
}

void C_XmlString::WriteElementInt(Name tag, int32_t value, bool isUnsigned)
{
    // The longest number, -2147483648, has 11 characters, and to_chars adds no terminator. With
    // isUnsigned, -1 is written as 4294967295.
    char digits[12];
    const auto end = isUnsigned ? std::to_chars(digits, std::end(digits), static_cast<uint32_t>(value))
                                : std::to_chars(digits, std::end(digits), value);
    WriteElementA(tag, C_StringA(std::string_view(digits, end.ptr)), true);
}

void C_XmlString::WriteMultiString(const C_MultiString& text)
{
    Escape(text.GetU().GetView(), Place::Text, [this](std::u16string_view piece) { WriteView(piece); });
}

void EscapeXmlAttribute(C_StringU& text)
{
    EscapeInPlace(text, Place::Attribute);
}

void EscapeXmlText(C_StringU& text)
{
    EscapeInPlace(text, Place::Text);
}

bool IsXmlDocumentText(const char16_t* text)
{
    // The declaration must be at the very start; a blank before it gives false.
    return text && CompareNoCaseNW(text, u"<?xml", 5) == 0;
}

} // namespace client
