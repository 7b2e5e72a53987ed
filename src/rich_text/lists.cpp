/*
 * Makes the text that stands before list paragraphs, such as "2.3." or a bullet. The paragraphs
 * must reach Next in the order of the text, because each list paragraph advances counts that are
 * kept per list id and that later calls build on. Next puts these counts into the placeholders of
 * a level's text, and NumberText writes each one in the style of its level.
 */
#include "rich_text/lists.h"

#include <algorithm>

namespace client {

namespace {

std::u16string Decimal(int32_t number)
{
    const std::string digits = std::to_string(number);
    return {digits.begin(), digits.end()};
}

std::u16string Roman(int32_t number)
{
    // Pairs such as CM have their place in the falling order, so taking the greatest value that
    // fits writes 1994 as M, CM, XC, IV.
    static constexpr struct
    {
        int32_t value;
        std::u16string_view text;
    } kParts[] = {
        {1000, u"M"}, {900, u"CM"}, {500, u"D"}, {400, u"CD"}, {100, u"C"}, {90, u"XC"}, {50, u"L"},
        {40, u"XL"},  {10, u"X"},   {9, u"IX"},  {5, u"V"},    {4, u"IV"},  {1, u"I"},
    };
    std::u16string text;
    for (const auto& part : kParts) {
        for (; number >= part.value; number -= part.value)
            text += part.text;
    }
    return text;
}

// Returns "A" to "Z", then "AA" to "ZZ": the same letter twice.
std::u16string Letters(int32_t number)
{
    // 28 gives 27 / 26 + 1 = 2 letters with the offset 27 % 26 = 1, so "BB". The number must be at
    // least 1.
    return std::u16string(static_cast<size_t>((number - 1) / 26 + 1), static_cast<char16_t>(u'A' + (number - 1) % 26));
}

std::u16string Small(std::u16string text)
{
    for (char16_t& letter : text)
        letter += 0x20;
    return text;
}

constexpr int32_t kBullet = 23;
constexpr int32_t kNoNumber = 255;

} // namespace

std::u16string NumberText(int32_t number, int32_t kind)
{
    constexpr int32_t kHighestRoman = 10'000;
    // Zero and negative numbers can't be written in Roman digits or letters, and large ones would
    // become very long. Such numbers skip the switch, so they get no full stop or leading zero
    // either.
    if (number <= 0 || number > kHighestRoman)
        return Decimal(number);
    switch (kind) {
    case 1: return Roman(number);
    case 2: return Small(Roman(number));
    case 3: return Letters(number);
    case 4: return Small(Letters(number));
    case 5: return Decimal(number) + u'.';
    case 22: return (number < 10 ? u"0" : u"") + Decimal(number);
    default: return Decimal(number);
    }
}

int16_t AddList(C_TextDocument& document, const S_ListLevel& level)
{
    constexpr int32_t kIndent = 360;
    S_TextList list;
    list.id = 1;
    for (const auto& entry : document.lists)
        list.id = std::max(list.id, entry.second.id + 1);
    for (size_t depth = 0; depth < list.levels.size(); ++depth) {
        S_ListLevel& own = list.levels[depth];
        own = level;
        own.left += static_cast<int32_t>(depth) * kIndent;
        // Units below 9 are placeholders for the number of a level. The given level may come from
        // any depth, so each copy is made to show its own number.
        for (char16_t& character : own.text) {
            if (character < 9)
                character = static_cast<char16_t>(depth);
        }
    }
    const auto number = static_cast<int16_t>(document.lists.empty() ? 1 : document.lists.rbegin()->first + 1);
    document.lists[number] = std::move(list);
    return number;
}

std::u16string C_ListCounter::Next(const S_ParagraphFormat& format, const S_ListLevel** level)
{
    const auto found = mDocument.lists.find(format.list);
    if (format.list == 0 || found == mDocument.lists.end())
        return format.listText;
    const S_TextList& list = found->second;
    S_Count& count = mCounts[list.id];
    const auto depth = static_cast<size_t>(std::clamp<int32_t>(format.listLevel, 0, 8));
    const S_ListLevel& own = list.levels[depth];
    if (level)
        *level = &own;

    // Several list numbers can share one id and go on with one count. When another of them takes
    // over, its restart value, if it has one, makes this level begin anew.
    if (count.lastOverride != format.list) {
        count.lastOverride = format.list;
        if (list.restartAt[depth] > 0)
            count.numbers[depth] = 0;
    }
    int32_t& number = count.numbers[depth];
    if (number == 0)
        number = list.restartAt[depth] > 0 ? list.restartAt[depth] : std::max(own.start, 0);
    else
        ++number;
    // Deeper levels begin again: after 1, 1.1, 1.2 and 2 comes 2.1.
    std::fill(count.numbers.begin() + static_cast<ptrdiff_t>(depth) + 1, count.numbers.end(), 0);

    if (own.numberKind == kNoNumber)
        return {};
    std::u16string text;
    const auto IsNumber = [](char16_t character) { return character < 9; };
    // With the counts 2 and 3 in decimal, the text {0, '.', 1, '.'} becomes "2.3.".
    for (auto place = own.text.begin(); place != own.text.end(); ++place) {
        if (!IsNumber(*place)) {
            text += *place;
        } else if (const S_ListLevel& shown = list.levels[*place]; shown.numberKind == kNoNumber) {
            // A level without a number is left out, and so is what stands between it and the next one.
            if (const auto next = std::find_if(place + 1, own.text.end(), IsNumber); next != own.text.end())
                place = next - 1;
        } else if (own.numberKind != kBullet) {
            const int32_t value = count.numbers[*place];
            // A higher level that no paragraph has used yet is shown with its start value.
            text += NumberText(value ? value : shown.start, shown.numberKind);
        }
    }
    return text;
}

const std::array<int32_t, 9>& C_ListCounter::GetNumbers(const S_ParagraphFormat& format)
{
    return mCounts[mDocument.lists.at(format.list).id].numbers;
}

} // namespace client
