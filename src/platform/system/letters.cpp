/*
 * Answers questions of case and kind from tables of 256 characters, which GLib's Unicode data
 * fills on first use and which all threads then share. The functions for single wide characters
 * read these tables directly. Those for narrow bytes widen the byte, ask the wide function and
 * narrow the answer, and those for whole texts run the function for one character over the text in
 * place. Comparisons lower a pair of characters only where the two differ.
 */
#include "platform/system/letters.h"

#include "platform/system/code_pages.h"
#include "platform/system/errors.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <glib.h>
#include <memory>

namespace platform {

namespace {

// Each kind is a bit of its own, so that one mask can ask for several.
enum LetterKind : uint8_t { kLetter = 1, kDigit = 2 };

// Case and kind of 256 characters. A page is filled when the first of them is asked for.
struct Page
{
    std::array<WCHAR, 256> upper;
    std::array<WCHAR, 256> lower;
    std::array<uint8_t, 256> kind;

    // The first character must be a multiple of 256, because lookups use the low byte of a
    // character as its place.
    explicit Page(unsigned first)
    {
        for (unsigned place = 0; place < 256; ++place) {
            const unsigned i = first + place;
            // A counterpart beyond the basic plane does not fit into a WCHAR, so the character
            // then counts as its own counterpart.
            const auto mapped = [i](gunichar other) { return static_cast<WCHAR>(other < 0x10000 ? other : i); };
            upper[place] = mapped(g_unichar_toupper(i));
            lower[place] = mapped(g_unichar_tolower(i));
            kind[place] =
                static_cast<uint8_t>((g_unichar_isalpha(i) ? kLetter : 0) | (g_unichar_isdigit(i) ? kDigit : 0));
        }
    }
};

// The high byte picks the page and the low byte the place in it: U+0416 is place 0x16 of page 4.
const Page& PageOf(WCHAR character)
{
    static constinit std::array<std::atomic<const Page*>, 256> pages{}; // never freed: threads may outlive everything
    std::atomic<const Page*>& known = pages[character >> 8];
    // Acquire pairs with the exchange below, so that a thread that sees the pointer also sees the
    // filled tables.
    if (const Page* page = known.load(std::memory_order_acquire))
        return *page;
    auto made = std::make_unique<const Page>(character & 0xFF00u);
    const Page* first = nullptr;
    // Two threads may fill the same page at once. The one whose exchange succeeds gives up
    // ownership of its page to the table. For the other, the exchange puts the winner's pointer
    // into first, and its own page is freed on return.
    return known.compare_exchange_strong(first, made.get()) ? *made.release() : *first;
}

bool Has(WCHAR character, int kinds)
{
    return (PageOf(character).kind[character & 0xFF] & kinds) != 0;
}

template <class Text> int Compare(Text first, Text second)
{
    const size_t common = std::min(first.size(), second.size());
    for (size_t i = 0; i < common; ++i) {
        if (first[i] == second[i])
            continue;
        const auto a = ToLower(first[i]), b = ToLower(second[i]);
        // Compared as unsigned values, because char may be signed: 0xE9 would be -23 and come
        // before 'z' (122), but as 233 it comes after it.
        if (a != b)
            return static_cast<std::make_unsigned_t<decltype(ToLower(first[i]))>>(a) <
                           static_cast<std::make_unsigned_t<decltype(ToLower(first[i]))>>(b)
                       ? -1
                       : 1;
    }
    // One text begins with the other here, apart from case, so the shorter one comes first: "ab"
    // before "ABC".
    return first.size() < second.size() ? -1 : first.size() > second.size();
}

// Maps one character to one, so the length stays the same. The type of the text fixes the type of
// map, which is how an overloaded name such as ToUpper gets resolved.
template <class Text> Text MapAll(Text text, typename Text::value_type (*map)(typename Text::value_type))
{
    std::ranges::transform(text, text.begin(), map);
    return text;
}

// For example, 0xB5 (the micro sign) has the capital U+039C, which code page 1252 lacks, so the
// byte is returned unchanged.
char NarrowCase(char byte, WCHAR (*map)(WCHAR))
{
    const WCHAR mapped = map(WideFromAnsi(byte));
    return HasAnsi(mapped) ? AnsiFromWide(mapped) : byte;
}

} // namespace

WCHAR ToUpper(WCHAR character)
{
    return PageOf(character).upper[character & 0xFF];
}

WCHAR ToLower(WCHAR character)
{
    return PageOf(character).lower[character & 0xFF];
}

bool IsLetter(WCHAR character)
{
    return Has(character, kLetter);
}

bool IsDigit(WCHAR character)
{
    return Has(character, kDigit);
}

bool IsLetterOrDigit(WCHAR character)
{
    return Has(character, kLetter | kDigit);
}

char ToUpper(char byte)
{
    // The parameter type of NarrowCase selects the wide ToUpper here, so this does not call
    // itself.
    return NarrowCase(byte, ToUpper);
}

char ToLower(char byte)
{
    return NarrowCase(byte, ToLower);
}

std::u16string ToUpper(std::u16string text)
{
    return MapAll(std::move(text), ToUpper);
}

std::u16string ToLower(std::u16string text)
{
    return MapAll(std::move(text), ToLower);
}

std::u16string WithoutWideForms(std::u16string text)
{
    return MapAll(
        std::move(text), +[](WCHAR character) {
            // U+FF01 to U+FF5E repeat '!' to '~' at a distance of 0xFEE0: U+FF21 becomes 0x41,
            // 'A'.
            const bool isWide = character > u'\uFF00' && character < u'\uFF5F';
            return static_cast<WCHAR>(character - (isWide ? 0xFEE0 : 0));
        });
}

std::string ToUpper(std::string text)
{
    return MapAll(std::move(text), ToUpper);
}

std::string ToLower(std::string text)
{
    return MapAll(std::move(text), ToLower);
}

int CompareNoCase(std::u16string_view first, std::u16string_view second)
{
    return Compare(first, second);
}

int CompareNoCase(std::string_view first, std::string_view second)
{
    return Compare(first, second);
}

} // namespace platform
