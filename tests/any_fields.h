// What the fields of an element's records can hold: a table of words, of which each writes a random value. Tests name
// the fields of a record with them, as in "text picture colour colour".
#pragma once

#include "tests/any_pictures.h"
#include "tests/chance.h"

#include "sample/anchoring.h"
#include "sample/keys.h"
#include "sample/lists.h"
#include "sample/menu.h"

#include "base/records/archived_values.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <set>
#include <string_view>
#include <vector>

namespace any {

using sample::C_Buffer;

// What the fields can depend on.
struct S_Writer
{
    C_Buffer& buffer;
    // A copy with a state of its own. MakeFields in any_elements.h starts it from the same seed at
    // each writing, so a record that is written twice repeats its draws.
    Chance chance;
    int32_t id; // of the element
    // Referred to, not copied, so a pick sees the list as it is when the record is written. Words
    // that pick exactly one element, such as "element" and "anchoring", need at least one entry
    // here.
    const std::vector<int32_t>& elements;
    const std::vector<int32_t>& containers;
    // The word "attributes" replaces this in the middle of a record. WriteGroups in any_elements.h
    // then decides by it which later groups are written, so that word has to come before the
    // groups that depend on an attribute.
    uint32_t attributes = 0; // what the client knows after the record

    void Int32(int32_t value) { buffer.WriteInt32(value); }
};

inline constexpr const char* kTexts[] = {"",           "Tea",
                                         "&Save",      "A long caption that needs two lines",
                                         "Two\nlines", "12",
                                         "7,50",       "-3",
                                         "24.03.2024", "Smith && Sons\tand others"};
inline constexpr double kNumbers[] = {0, 1, -3, 7.5, 1234.567, 1e9, 45000, std::numeric_limits<double>::quiet_NaN()};
// Written as signed numbers, so 0xFFFFFFFF goes out as -1. The word "tone" has a shorter list of
// its own, without the values whose high byte is 0xFC or 0xFD.
inline constexpr uint32_t kColours[] = {0xFFFFFFFF, 0xFC000000, 0xFF, 0xF0F0F0, 0x80FF80, 0, 0xFD00000D, 0x205080};

inline uint32_t SomeBits(Chance& chance, uint32_t possible, int oneIn) // each of them is set once in so many times
{
    uint32_t bits = 0;
    // The loop ends when the bit is shifted out at the top and becomes 0. Chance is asked only for
    // possible bits, so a different mask also shifts all later draws of the same seed.
    for (uint32_t bit = 1; bit; bit <<= 1)
        bits |= possible & bit && chance.OneIn(oneIn) ? bit : 0;
    return bits;
}

// Up to three different ones, in their order.
inline std::vector<int32_t> SomeNumbers(Chance& chance, size_t limit)
{
    // The set drops duplicates and sorts: the draws 4, 1, 4 give 1, 4.
    std::set<int32_t> numbers;
    for (int left = chance.UpTo(4); left > 0; --left)
        numbers.insert(chance.UpTo(limit));
    return {numbers.begin(), numbers.end()};
}

// Most elements can be seen and used.
inline uint32_t SomeAttributes(Chance& chance)
{
    constexpr uint32_t kVisible = 1, kEnabled = 4;
    // Bits 0x1 and 0x4 are each set eight times out of nine, the 29 bits from 0x8 upwards once in
    // nine. Bit 0x2 is in none of the terms and so is never set.
    return (chance.OneIn(9) ? 0 : kVisible) | (chance.OneIn(9) ? 0 : kEnabled) | SomeBits(chance, 0xFFFFFFF8, 9);
}

// Each level has one to four items. An item becomes a submenu by calling this function again with
// the next depth.
inline std::vector<sample::S_MenuItem> SomeMenu(Chance& chance, int depth = 0)
{
    using enum sample::MenuLook;
    // Plain stands here three times so that it comes up in three of ten draws.
    constexpr sample::MenuLook kLooks[] = {Plain,     Plain,       Plain,       Checked, Greyed,
                                           Separator, LargeButton, WithCaption, NewRow,  sample::MenuLook(0x4000000)};
    std::vector<sample::S_MenuItem> items;
    for (int left = 1 + chance.UpTo(4); left > 0; --left) {
        // Numbers from 1 to 12 are drawn without regard to earlier ones, so several items of a
        // menu can share one.
        const int32_t id = 1 + chance.UpTo(12);
        const auto look = chance.One(kLooks);
        if (depth < 2 && chance.OneIn(3))
            items.emplace_back(chance.One(kTexts), SomeMenu(chance, depth + 1), id, look);
        else
            items.emplace_back(id, chance.One(kTexts), look, chance.One(kPictures));
        items.back().tip = chance.OneIn(3) ? "What it does" : "";
    }
    return items;
}

// Each edge stays, or follows another element in any way.
inline sample::S_Anchoring SomeAnchoring(Chance& chance, const std::vector<int32_t>& targets)
{
    sample::S_Anchoring anchoring;
    // A target is drawn even for an edge whose anchor is 0. Since One has to find something, Vary
    // in any_elements.h passes the containers as long as there are no elements.
    for (sample::S_Edge* edge : {&anchoring.left, &anchoring.top, &anchoring.right, &anchoring.bottom})
        *edge = {static_cast<sample::Anchor>(chance.OneIn(4) ? 0 : chance.UpTo(12)), chance.One(targets)};
    // Each limit is -1 two times out of three, otherwise 0 to 199. They are drawn independently,
    // so a minimum can be larger than its maximum.
    for (int16_t* limit :
         {&anchoring.minimumWidth, &anchoring.maximumWidth, &anchoring.minimumHeight, &anchoring.maximumHeight})
        *limit = chance.OneIn(3) ? static_cast<int16_t>(chance.UpTo(200)) : int16_t{-1};
    return anchoring;
}

// --- Fields that consist of several values --------------------------------------------------------------------------

inline void WriteAnchoring(S_Writer& to)
{
    constexpr int32_t kAll = -1, kModes = 12;
    // The mask comes first and says which fields follow: 0x1 the modes, 0x2 to 0x10 the targets,
    // 0x20 to 0x100 the limits. Half of the records have all of them, the others just one, as 1 <<
    // 6 = 0x40 announces a single 16-bit limit.
    const int32_t parts = to.chance.OneIn(2) ? kAll : 1 << to.chance.UpTo(9);
    to.Int32(parts);
    if (parts & 0x1) {
        int32_t modes = 0;
        // One byte for each edge, the first edge in the highest: the draws 1, 0, 3, 11 become
        // 0x0100030B. Modes stay below 12, so the sign bit is never touched.
        for (int edge = 0; edge < 4; ++edge)
            modes = modes << 8 | to.chance.UpTo(kModes);
        to.Int32(modes);
        // If no edge has a mode, a full record ends here, although its mask also names the targets
        // and limits.
        if (modes == 0 && parts == kAll)
            return;
    }
    for (const int32_t target : {0x2, 0x8, 0x4, 0x10})
        if (parts & target)
            to.Int32(to.chance.One(to.elements));
    for (const int32_t limit : {0x20, 0x40, 0x80, 0x100})
        if (parts & limit)
            to.buffer.WriteInt16(to.chance.One<int16_t>({-1, 0, 30, 60, 100, 2000}));
}

inline void WriteStyleSheet(S_Writer& to)
{
    client::C_FLib__StyleSheet sheet;
    // Each list is empty half of the time and otherwise gets up to 19 pictures. The index is the
    // current count, so each picture goes behind the last one.
    for (client::C_GrafikIDDifferenceArray* pictures : {&sheet.graphicsA, &sheet.graphicsB})
        for (int left = to.chance.OneIn(2) ? 0 : to.chance.UpTo(20); left > 0; --left)
            pictures->SetAt(pictures->GetCount(), client::C_FLib__GrafikID(to.chance.One(kPictures)));
    sheet.WriteNested(to.buffer);
}

// An order for the element itself, of those in the tables of S_WidgetCommand.
inline void WriteOrder(S_Writer& to)
{
    constexpr int32_t kHasArguments = 0x20000000, kEnd = -1;
    constexpr int32_t kSelect = 4, kReplace = 15, kAlign = 16, kPlace = 17, kScroll = 113, kPart = 126, kShape = 151,
                      kAlignUpright = 156, kDragText = 208;
    const int32_t order =
        to.chance.One({kSelect, kReplace, kAlign, kPlace, kScroll, kPart, kShape, kAlignUpright, kDragText});
    // The arguments are collected in a buffer of their own because they go into the record as one
    // blob, between the order's number and the end mark.
    C_Buffer arguments;
    // What the arguments are depends on the order: a shape takes one of three names, the two text
    // orders take a text, and all others get four small numbers.
    if (order == kShape)
        arguments.WriteStringA(to.chance.One({"LINE", "RECTANGLE", "NONE"}));
    else if (order == kReplace || order == kDragText)
        sample::WriteText(arguments, to.chance.One(kTexts));
    else
        for (int i = 0; i < 4; ++i)
            arguments.WriteInt32(to.chance.One({0, 1, 2, 3, 5, 20, 40}));
    // The flag is joined to the number of the order, so kSelect is written as 0x20000004.
    to.Int32(kHasArguments | order);
    to.buffer.WriteBlob(arguments);
    to.Int32(kEnd);
}

inline void WriteFocusTip(S_Writer& to)
{
    const bool hasTip = to.chance.OneIn(2);
    to.buffer.WriteInt8(hasTip);
    // Without a tip the field is this single byte; the flag and the text below follow only after a
    // 1.
    if (!hasTip)
        return;
    to.buffer.WriteBoolByte(true);
    sample::WriteText(to.buffer, to.chance.One(kTexts));
}

inline void WriteToolbarItems(S_Writer& to)
{
    constexpr int32_t kGap = 0x3FFFC000, kWithArrow = INT32_MIN;
    std::vector<int32_t> items;
    for (int left = 1 + to.chance.UpTo(8); left > 0; --left) {
        const int32_t item = 1 + to.chance.UpTo(12);
        // The item stands here three times, so three of five entries are plain buttons. kWithArrow
        // is just the top bit, and adding a small number to it cannot overflow: item 5 becomes
        // 0x80000005.
        items.push_back(to.chance.One({item, item, item, kWithArrow + item, kGap}));
    }
    sample::WriteNumbers(to.buffer, items);
}

inline void WriteMargins(S_Writer& to)
{
    // Drawn once for all four sides, so that two of three elements have no margins at all.
    // Otherwise each side gets 0 to 8.
    const bool hasSome = to.chance.OneIn(3);
    for (int i = 0; i < 4; ++i)
        to.Int32(hasSome ? to.chance.UpTo(9) : 0);
}

// A list of up to so many values.
template <class Value, class Choices> std::vector<Value> SomeOf(S_Writer& to, const Choices& choices, int most)
{
    std::vector<Value> values;
    // UpTo stays below its limit, so a limit of 4 gives at most three values. Unlike in
    // SomeNumbers, they keep the order in which they were drawn and can repeat.
    for (int left = to.chance.UpTo(most); left > 0; --left)
        values.emplace_back(to.chance.One(choices));
    return values;
}

inline int32_t PackDay(int month, int day)
{
    // The year is fixed, so results do not depend on the current date. Callers keep the day at 28
    // or below, which exists in every month.
    return client::C_Date::FromYmd(2024, month, day).ToPacked();
}

// --- The words ------------------------------------------------------------------------------------------------------

struct S_FieldWord
{
    // Must be unique, as WriteFields takes the first match, and without spaces, as these separate
    // the words.
    std::string_view word;
    void (*write)(S_Writer& to);
};

// The writers capture nothing and get all they need through S_Writer. A writer that draws more or
// fewer values than before changes everything drawn after it in the same record, and with it the
// outcomes that tests have stored.
inline constexpr S_FieldWord kFieldWords[] = {
    // Numbers
    {"number",
     [](S_Writer& to) {
         to.Int32(to.chance.One({-1, 0, 1, 2, 3, 5, 10, 50, 120}));
     }},
    {"small", [](S_Writer& to) { to.Int32(to.chance.UpTo(7)); }},
    {"one", [](S_Writer& to) { to.Int32(1); }},
    {"switch", [](S_Writer& to) { to.Int32(to.chance.OneIn(4)); }},
    {"yes", [](S_Writer& to) { to.buffer.WriteBoolByte(to.chance.OneIn(2)); }},
    {"double", [](S_Writer& to) { to.buffer.WriteDouble(to.chance.One(kNumbers)); }},
    {"day", [](S_Writer& to) { to.Int32(to.chance.OneIn(6) ? -1 : PackDay(1 + to.chance.UpTo(12), 28)); }},
    {"time", [](S_Writer& to) { to.Int32(to.chance.OneIn(3) ? -1 : to.chance.UpTo(86400)); }},
    // Looks
    {"text", [](S_Writer& to) { sample::WriteText(to.buffer, to.chance.One(kTexts)); }},
    {"colour", [](S_Writer& to) { to.Int32(static_cast<int32_t>(to.chance.One(kColours))); }},
    {"tone",
     [](S_Writer& to) {
         to.Int32(to.chance.One({-1, 0xFF, 0xC0FFC0, 0x205080}));
     }}, // never a system colour
    {"noColour", [](S_Writer& to) { to.Int32(sample::kColourNotGiven); }},
    {"picture", [](S_Writer& to) { to.Int32(to.chance.One(kPictures)); }},
    {"stylesheet", WriteStyleSheet},
    {"font", [](S_Writer& to) { to.buffer.WriteInt16(static_cast<int16_t>(to.chance.UpTo(5))); }},
    {"format", [](S_Writer& to) { to.Int32(to.chance.UpTo(16) - 1); }},
    {"country",
     [](S_Writer& to) {
         to.buffer.WriteInt16(to.chance.One<int16_t>({-1, -1, 1, 44, 49, 33}));
     }},
    {"alignment", [](S_Writer& to) { to.buffer.WriteInt8(static_cast<int8_t>(to.chance.UpTo(256))); }},
    {"attributes", [](S_Writer& to) { to.Int32(static_cast<int32_t>(to.attributes = SomeAttributes(to.chance))); }},
    {"styles",
     [](S_Writer& to) {
         // These two bits are kept out of the first number only, as in Vary of any_elements.h.
         constexpr uint32_t kForForeignWindows = 0x5000;
         to.Int32(static_cast<int32_t>(SomeBits(to.chance, ~kForForeignWindows, 12)));
         to.Int32(static_cast<int32_t>(SomeBits(to.chance, 0xFFFFFFFF, 12)));
     }},
    // Places
    {"place",
     [](S_Writer& to) {
         // Left, top, width and height differ only in their limits. The rare -1 is written as it
         // is, without going through Pixels.
         for (const int limit : {500, 300, 250, 150})
             to.Int32(to.chance.OneIn(40) ? -1 : Pixels(to.chance.UpTo(limit)));
     }},
    {"margins", WriteMargins},
    {"anchoring", WriteAnchoring},
    {"design",
     [](S_Writer& to) {
         to.Int32(Pixels(to.chance.One({-1, -1, -1, 60, 200, 400})));
     }}, // a container's own size
    {"bars",
     [](S_Writer& to) {
         to.Int32(to.chance.One({-1, -1, 0, 1, 2, 3, 5}));
     }},
    // Other elements
    {"element", [](S_Writer& to) { to.Int32(to.chance.One(to.elements)); }},
    {"elements", [](S_Writer& to) { sample::WriteNumbers(to.buffer, SomeOf<int32_t>(to, to.elements, 4)); }},
    {"container", [](S_Writer& to) { to.Int32(to.chance.One(to.containers)); }},
    {"panes",
     [](S_Writer& to) { // of a splitter
         // The first two are derived from the splitter's own number, as 1205 and 2205 for element
         // 205. That keeps them apart from the elements, which any_elements.h counts from 200.
         // Nothing here is random.
         for (const int32_t value : {to.id + 1000, to.id + 2000, 5, 5, 0, -1, 0, -1})
             to.Int32(value);
     }},
    // Lists
    {"empty", [](S_Writer& to) { to.buffer.WriteInt16(0); }},
    {"numbers", [](S_Writer& to) { sample::WriteNumbers(to.buffer, SomeNumbers(to.chance, 6)); }},
    {"days",
     [](S_Writer& to) {
         std::vector<int32_t> days;
         // The numbers 0 to 27 become days of March: 0 and 13 give the 1st and the 14th. They are
         // ascending and different, as SomeNumbers returns them.
         for (const int32_t day : SomeNumbers(to.chance, 28))
             days.push_back(PackDay(3, 1 + day));
         sample::WriteNumbers(to.buffer, days);
     }},
    {"doubles", [](S_Writer& to) { sample::WriteDoubles(to.buffer, SomeOf<double>(to, kNumbers, 9)); }},
    {"texts", [](S_Writer& to) { sample::WriteTexts(to.buffer, SomeOf<std::string>(to, kTexts, 12)); }},
    // What the user can do
    {"menu", [](S_Writer& to) { sample::WriteMenu(to.buffer, SomeMenu(to.chance), to.chance.OneIn(2)); }},
    {"items", WriteToolbarItems},
    {"hotkey", [](S_Writer& to) { to.Int32(to.chance.OneIn(4) ? 'H' : 0); }},
    {"shortcuts",
     [](S_Writer& to) {
         using namespace sample;
         const Key key = to.chance.One({Key::F1, Ctrl + Key::S, Key::Enter, Key::Escape, Alt + Key::A, Key(0xFFFF)});
         WriteInt32s(to.buffer, {1, static_cast<int32_t>(key), -1});
     }},
    {"order", WriteOrder},
    // Of forms
    {"windowOrder",
     [](S_Writer& to) {
         to.Int32(to.chance.One({1, 2, 3, 0x10001, 0x10002, 0x10003, 0x10004, 0x10005, 0x10006, 0x10007, 0x10008}));
     }},
    {"formLook", [](S_Writer& to) { to.Int32(static_cast<int32_t>(SomeBits(to.chance, ~0x8000U, 6))); }},
    {"focusTip", WriteFocusTip},
};

// Writes one value or group of values for each word, in the order of the words, which is thus the
// layout of the record. An empty string writes nothing.
inline void WriteFields(std::string_view fields, S_Writer& to)
{
    while (!fields.empty()) {
        // For the last word find returns npos, and substr then takes all that is left.
        const std::string_view word = fields.substr(0, fields.find(' '));
        const auto found = std::ranges::find(kFieldWords, word, &S_FieldWord::word);
        // An unknown word fails the test and leaves this function at once, with the fields before
        // it already written. Two spaces in a row have the same effect, as they make an empty
        // word. The macro needs a function that returns void.
        ASSERT_NE(found, std::end(kFieldWords)) << word;
        found->write(to);
        // The space goes with the word, but the last word has none: for "text" this would be 5 of
        // 4 characters, and remove_prefix must not go beyond the end.
        fields.remove_prefix(std::min(word.size() + 1, fields.size()));
    }
}

} // namespace any
