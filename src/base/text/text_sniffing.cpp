/*
 * Tells the kind of a text from its first tags, looks for visible content in rich text, cuts text
 * into lines and decodes the bytes of plain files. The HTML and line helpers are templates, so
 * narrow and UTF-16 text take the same steps. The rich-text scan moves one pointer forward: its
 * main loop handles braces and plain characters and leaves each backslash to PassControl, which
 * passes a control word or skips a whole group. The first thing that would show ends the scan.
 */
#include "base/text/text_sniffing.h"

#include "base/text/character_maps.h"
#include "base/text/string_a.h"
#include "platform/system/code_pages.h"

#include <cstring>
#include <string>
#include <string_view>

namespace client {

namespace {

template <class Char> bool BeginsWithTag(const Char* text, const char* tag)
{
    for (; *tag; ++text, ++tag) {
        // As a signed value, a byte from 0x80 up would be negative and slip past the test for
        // ASCII.
        const auto character = static_cast<std::make_unsigned_t<Char>>(*text);
        if (character > 0x7F || ToUpperA(static_cast<uint8_t>(character)) != ToUpperA(static_cast<uint8_t>(*tag)))
            return false;
    }
    return true;
}

template <class Char> const Char* FindCharacter(const Char* text, char wanted)
{
    while (*text && *text != Char(wanted))
        ++text;
    return *text ? text : nullptr;
}

template <class Char> bool LooksLikeHtml(const Char* text, const char* divTag)
{
    if (!text || *text != Char('<'))
        return false;
    if (BeginsWithTag(text, "<?xml")) {
        // The next tag behind the declaration has to be the html one. A document type between them
        // gives false.
        const Char* next = FindCharacter(text + 1, '<');
        return next && BeginsWithTag(next, "<html");
    }
    const char* const tags[] = {"<body", "<html", "<head", divTag, "<p>"};
    while (text) {
        for (const char* tag : tags)
            if (BeginsWithTag(text, tag))
                return true;
        // Comments and document type declarations may come first.
        if (text[0] != Char('<') || text[1] != Char('!'))
            return false;
        // In "<!DOCTYPE html><html>", this moves to the first ">" and then to "<html", which the
        // next round tests.
        text = FindCharacter(text, '>');
        if (text)
            text = FindCharacter(text, '<');
    }
    return false;
}

bool IsLowerLetter(char character)
{
    return character >= 'a' && character <= 'z';
}

class RtfScan
{
public:
    RtfScan(const char* text, bool headersCount)
        : mText(text)
        , mHeadersCount(headersCount)
    {
    }

    // In "{\rtf1{\fonttbl{\f0 Arial;}}\par}", the font table is skipped as a group and one
    // paragraph mark is allowed, so the result is true. Plain characters, even a space, give
    // false.
    bool IsWithoutContent()
    {
        int depth = 0;
        while (*mText) {
            const char character = *mText;
            if (character == '\t' || character == '\n' || character == '\r') {
                ++mText;
            } else if (character == '{') {
                ++depth;
                ++mText;
            } else if (character == '}') {
                // This brace closes a group that was opened before the scan began, so the scan
                // ends here.
                if (depth == 0)
                    return true;
                --depth;
                ++mText;
            } else if (character != '\\') {
                return false;
            } else if (!PassControl(depth)) {
                return false;
            }
        }
        // A group that is still open at the end counts as content.
        return depth == 0;
    }

private:
    // Skips a control word. Returns false when it shows something.
    bool PassControl(int& depth)
    {
        const char next = mText[1];
        if (next == 0 || next == '\\' || next == '{' || next == '}')
            return false;
        if (next == '*')
            return SkipGroup(depth);
        // A control symbol has two characters. Of "\'e4", the "e4" remains, and the main loop
        // takes it for text.
        if (!IsLowerLetter(next)) {
            mText += 2;
            return true;
        }
        const char* end = mText + 1;
        while (IsLowerLetter(*end))
            ++end;
        const std::string_view word(mText + 1, static_cast<size_t>(end - mText - 1));
        if (IsHiddenDestination(word))
            return SkipGroup(depth);
        // The paragraph marks are counted over the whole scan, and the second one is content.
        if (word == "page" || word == "shp" || word == "trowd" || (word == "par" && ++mParagraphs > 1))
            return false;
        // A number and one space belong to the control word, so "\li-720 " is passed as a whole. A
        // second space would be content.
        if (*end == '-' && end[1] >= '0' && end[1] <= '9')
            ++end;
        while (*end >= '0' && *end <= '9')
            ++end;
        if (*end == ' ')
            ++end;
        mText = end;
        return true;
    }

    bool IsHiddenDestination(std::string_view word) const
    {
        for (const char* name : {"info", "fonttbl", "colortbl", "stylesheet", "revtbl"})
            if (word == name)
                return true;
        if (mHeadersCount)
            return false;
        for (const char* name : {"header", "footer", "headerl", "headerr", "headerf", "footerl", "footerr", "footerf"})
            if (word == name)
                return true;
        return false;
    }

    // Moves behind the brace that closes the current group.
    bool SkipGroup(int& depth)
    {
        // The pointer is already inside the group, so one brace is open from the start.
        for (int inside = 1; inside > 0; ++mText) {
            if (*mText == 0)
                return false;
            if (*mText == '\\') {
                // This group holds a picture, which is content even when "\*" marks the group as
                // one to ignore.
                if (std::strncmp(mText, "\\shppict", 8) == 0 && !IsLowerLetter(mText[8]))
                    return false;
                // An escaped brace is text and must not change the count.
                if (mText[1] == '\\' || mText[1] == '{' || mText[1] == '}')
                    ++mText;
            } else if (*mText == '{') {
                ++inside;
            } else if (*mText == '}') {
                --inside;
            }
        }
        // The main loop will not see the closing brace, so it is counted here. The depth is
        // already 0 if the group was opened before the scan began.
        if (depth > 0)
            --depth;
        return true;
    }

    const char* mText;
    const bool mHeadersCount;
    int mParagraphs = 0;
};

template <class Char> Char* NextLine(Char* text, Char*& remainder)
{
    if (!text)
        text = remainder;
    if (!text)
        return nullptr;
    Char* end = text;
    while (*end && *end != Char('\n'))
        ++end;
    // "a\n" gives "a", then an empty line, since the remainder points to the terminator, and only
    // then null.
    remainder = nullptr;
    if (*end) {
        *end = 0;
        remainder = end + 1;
    }
    return text;
}

} // namespace

bool LooksLikeHtmlA(const char* text)
{
    return LooksLikeHtml(text, "<div>");
}

bool LooksLikeHtmlW(const char16_t* text)
{
    // Without the ">", a div with attributes matches here, unlike in the narrow function.
    return LooksLikeHtml(text, "<div");
}

bool StartsWithXmlDeclA(const char* text)
{
    return text && BeginsWithTag(text, "<?xml");
}

bool IsRtfWithoutContent(const char* text, bool headersCount)
{
    if (!text || !*text)
        return true;
    return std::strncmp(text, "{\\rtf", 5) == 0 && ScanRtfForContent(text, headersCount);
}

// True means that nothing shows. The text need not start with the rich-text header, so a scan can
// begin inside a document.
bool ScanRtfForContent(const char* text, bool headersCount)
{
    return RtfScan(text, headersCount).IsWithoutContent();
}

char* NextLineA(char* text)
{
    // This points into the caller's text, which must stay alive until the scan ends. The wide
    // function keeps its own, so a narrow and a wide scan do not disturb each other.
    thread_local char* remainder = nullptr;
    return NextLine(text, remainder);
}

char16_t* NextLineW(char16_t* text)
{
    thread_local char16_t* remainder = nullptr;
    return NextLine(text, remainder);
}

std::u16string DecodePlainText(std::string_view bytes)
{
    if (bytes.starts_with("\xFF\xFE")) {
        // Takes off the mark and drops an odd last byte: 7 bytes give 7 / 2 - 1 = 2 characters.
        std::u16string text(bytes.size() / 2 - 1, u'\0');
        std::memcpy(text.data(), bytes.data() + 2, text.size() * sizeof(char16_t));
        return text;
    }
    if (bytes.starts_with("\xEF\xBB\xBF"))
        return WideFromUtf8(bytes.substr(3));
    constexpr char16_t kUnreadable = 0xFFFD;
    std::u16string text = WideFromUtf8(bytes);
    // A single replacement character makes the whole text be decoded again, not just the part
    // around it.
    return text.find(kUnreadable) == std::u16string::npos ? text : WideFromAnsi(bytes);
}

std::string AsUtf8(std::string_view bytes)
{
    // ASCII bytes are the same in UTF-8 and need no conversion. Byte-order marks are not ASCII, so
    // marked text is decoded.
    const bool isAscii = std::ranges::all_of(bytes, [](char c) { return static_cast<signed char>(c) >= 0; });
    return isAscii ? std::string(bytes) : Utf8FromWide(DecodePlainText(bytes));
}

} // namespace client
