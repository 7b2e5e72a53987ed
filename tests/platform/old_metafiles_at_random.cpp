// Plays old metafiles, whose records consist of words, with random records. The pixels are compared with earlier runs.
#include "tests/platform/metafile_bytes.h"

#include "platform/draw/old_metafile.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <span>

namespace platform::metafiles {

namespace {

// Points have their y first.
struct OldRecord
{
    // Shared with the whole run. The number and order of draws decide everything that follows, so
    // one more draw in any writer changes the outcomes that later files are compared with.
    DrawingDice& dice;
    std::vector<int16_t> words{};

    void Add(std::initializer_list<int> values)
    {
        // Keeps the low 16 bits: 0xFFFF is stored as -1, which has the same bits in the file.
        for (const int value : values)
            words.push_back(static_cast<int16_t>(value));
    }
    void AddNumbers(int count, int first, int last)
    {
        for (int i = 0; i < count; ++i)
            Add({dice.Between(first, last)});
    }
    void AddColour()
    {
        // The low word comes first: 0x00123456 becomes 0x3456 and 0x0012.
        const COLORREF colour = dice.Colour();
        Add({static_cast<int>(colour & 0xFFFF), static_cast<int>(colour >> 16)});
    }
    void AddBytes(std::span<const BYTE> bytes)
    {
        // Packs two bytes into a word, the first one in the low half: 'A', 'r' give 0x7241. An odd
        // last byte is filled up with zero, so "Sum" takes two words.
        for (size_t i = 0; i < bytes.size(); i += 2)
            Add({bytes[i] | (i + 1 < bytes.size() ? bytes[i + 1] << 8 : 0)});
    }
};

// Count is a number of words, so a point needs two. The range goes a little beyond the 100 x 100
// units that SomeOldMetafile sets as extent, so some shapes reach over the edge.
template <int Count> void Places(OldRecord& record)
{
    record.AddNumbers(Count, -5, 105);
}

template <int First, int Last> void Choice(OldRecord& record)
{
    record.AddNumbers(1, First, Last);
}

void ColourOnly(OldRecord& record)
{
    record.AddColour();
}

void OldExtent(OldRecord& record)
{
    record.AddNumbers(2, 0, 120);
}

void OldClip(OldRecord& record) // bottom, right, top, left
{
    // The ranges of the far and near edges do not overlap, so the box is not turned or empty and
    // some of the later drawing stays visible.
    record.AddNumbers(2, 60, 100);
    record.AddNumbers(2, 0, 30);
}

void OldPixel(OldRecord& record)
{
    record.AddColour();
    record.AddNumbers(2, 0, 100);
}

void OldPen(OldRecord& record)
{
    // The style is followed by a width of two words, of which a pen uses the first, and by the
    // colour.
    record.AddNumbers(1, PS_SOLID, PS_INSIDEFRAME);
    record.AddNumbers(2, 0, 5);
    record.AddColour();
}

void OldBrush(OldRecord& record)
{
    record.AddNumbers(1, BS_SOLID, BS_HATCHED);
    record.AddColour();
    // The hatch is written for every style, as the record has a fixed length.
    record.AddNumbers(1, 0, 5);
}

void OldFont(OldRecord& record)
{
    record.AddNumbers(2, -20, 20);
    // The draws in braces are made from left to right, which keeps them the same for every
    // compiler. The weight is between 400 and 700. The words after it hold two small settings of a
    // byte each: the shift by 8 puts the first of them into a high byte.
    record.Add({0, 0, record.dice.Between(4, 7) * 100, record.dice.UpTo(2) << 8, record.dice.UpTo(2), 0, 0});
    constexpr BYTE kFace[] = {'A', 'r', 'i', 'a', 'l', 0};
    record.AddBytes(kFace);
}

void OldPoints(OldRecord& record)
{
    const int count = record.dice.Between(0, 7);
    // Now and then the record promises four points more than it has: with a count of 3 it says 7,
    // but only six words follow. The player has to cope with that.
    record.Add({record.dice.OneIn(9) ? count + 4 : count});
    record.AddNumbers(2 * count, 0, 100);
}

void OldPolygons(OldRecord& record)
{
    // Either polygon may have no points at all. The counts of both come before the points of both.
    const int first = record.dice.Between(0, 5), second = record.dice.Between(0, 5);
    record.Add({2, first, second});
    record.AddNumbers(2 * (first + second), 0, 100);
}

std::vector<BYTE> SomeWord(DrawingDice& dice)
{
    // The last word has two bytes beyond ASCII, whose meaning depends on the code page.
    constexpr std::string_view kWords[] = {"a", "Sum", "12,5", "two words", "\x80 \xE4"};
    const std::string_view word = dice.Pick(kWords);
    return {word.begin(), word.end()};
}

void OldText(OldRecord& record)
{
    const std::vector<BYTE> text = SomeWord(record.dice);
    // The length counts bytes and not words: "Sum" says 3, but takes two words. A reader must
    // round up to find the position behind the text.
    record.Add({static_cast<int>(text.size())});
    record.AddBytes(text);
    record.AddNumbers(2, 0, 80);
}

void OldExtendedText(OldRecord& record)
{
    const std::vector<BYTE> text = SomeWord(record.dice);
    const bool hasBox = record.dice.OneIn(2);
    record.AddNumbers(2, 0, 80);
    // The 2 is ETO_OPAQUE, which fills the box. The four words of the box are there only with this
    // option, so the text starts at a different place without it.
    record.Add({static_cast<int>(text.size()), hasBox ? 2 : 0});
    if (hasBox)
        record.AddNumbers(4, 0, 80);
    record.AddBytes(text);
    // The distances, one for each byte of the text, are not announced by any field. Only the
    // length of the record tells whether they are there.
    if (record.dice.OneIn(2))
        record.AddNumbers(static_cast<int>(text.size()), 2, 15);
}

// The three kinds of picture records share this form and differ in the number of words between the
// operation and the four places.
template <int WordsBetween> void OldPicture(OldRecord& record)
{
    const DWORD operation = record.dice.Pick(kOperations);
    record.Add({static_cast<int>(operation & 0xFFFF), static_cast<int>(operation >> 16)});
    record.AddNumbers(WordsBetween, 0, 9);
    record.AddNumbers(4, -10, 80);
    const Bitmap bitmap = SomeBitmap(record.dice);
    // The bits directly follow the description and colours, so a reader must work out from these
    // where the bits begin.
    record.AddBytes(bitmap.info.all);
    record.AddBytes(bitmap.bits.all);
}

void NoWords(OldRecord&) {}

struct OldKind
{
    WORD function;
    void (*write)(OldRecord&);
};
// The first records of a file are taken from here, so that there is something to select later.
constexpr OldKind kOldObjects[] = {{0x02FA, OldPen}, {0x02FB, OldFont}, {0x02FC, OldBrush}};
// The function 0x012D, which selects an object, is listed three times to come up more often. Its
// range of 0 to 5 covers the five objects made first and one more number that may not exist yet.
constexpr OldKind kOldRecords[] = {
    {0x001E, NoWords},         {0x00F7, NoWords},       {0x0102, Choice<1, 2>},  {0x0104, Choice<0, 17>},
    {0x0106, Choice<1, 2>},    {0x0127, Choice<-2, 1>}, {0x012D, Choice<0, 5>},  {0x012D, Choice<0, 5>},
    {0x012D, Choice<0, 5>},    {0x012E, Choice<0, 31>}, {0x0142, NoWords},       {0x01F0, Choice<0, 6>},
    {0x01F9, NoWords},         {0x0201, ColourOnly},    {0x0209, ColourOnly},    {0x020B, Places<2>},
    {0x020C, OldExtent},       {0x0213, Places<2>},     {0x0214, Places<2>},     {0x02FA, OldPen},
    {0x02FB, OldFont},         {0x02FC, OldBrush},      {0x0324, OldPoints},     {0x0325, OldPoints},
    {0x0416, OldClip},         {0x0418, Places<4>},     {0x041B, Places<4>},     {0x041F, OldPixel},
    {0x0521, OldText},         {0x0538, OldPolygons},   {0x061C, Places<6>},     {0x06FF, NoWords},
    {0x0817, Places<8>},       {0x081A, Places<8>},     {0x0830, Places<8>},     {0x0940, OldPicture<2>},
    {0x0A32, OldExtendedText}, {0x0B41, OldPicture<4>}, {0x0F43, OldPicture<5>},
};

std::vector<BYTE> SomeOldMetafile(DrawingDice& dice)
{
    Bytes file;
    if (dice.OneIn(2)) {
        // Half of the files start with the optional header that gives a place and a scale: 4 + 2 +
        // 8 * 2 = 22 bytes before the usual one.
        file << 0x9AC6CDD7u << int16_t{0};
        for (const int16_t value : {-4, -3, 99, 90, 96, 0, 0, 0}) // the place, the units of an inch, a checksum
            file << value;
    }
    // The usual header of nine words, whose second word is that length. The size of the file and
    // of the longest record stay 0, so the player cannot rely on them.
    for (const int16_t value : {1, 9, 0x300, 0, 0, 6, 0, 0, 0})
        file << value;
    const auto Add = [&](WORD function, const std::vector<int16_t>& words) {
        // The length is in words and includes itself and the function, which are three words: the
        // record below with its two values says 5.
        file << static_cast<DWORD>(words.size() + 3) << function;
        for (const int16_t word : words)
            file << word;
    };
    Add(0x020C, {100, 100});
    for (int i = 0; i < 40; ++i) {
        const auto& [function, write] = i < 5 ? dice.Pick(kOldObjects) : dice.Pick(kOldRecords);
        // The words are collected first, because their number is written in front of them.
        OldRecord record{dice};
        write(record);
        Add(function, record.words);
    }
    return file.all;
}

} // namespace

class OldMetafiles : public testing::TestWithParam<int>
{
};

TEST_P(OldMetafiles, ArePlayedAsBefore)
{
    const TestStage stage(true);
    DrawingDice dice(static_cast<uint32_t>(GetParam()));
    std::string story;
    for (int i = 0; i < 50; ++i) {
        // This draw has a statement of its own. As an argument beside SomeOldMetafile(dice), its
        // order among the other draws would be left to the compiler.
        const SIZE extent = dice.OneIn(2) ? SIZE{} : SIZE{50, 70};
        story += Play(dice, FromOldMetafile(SomeOldMetafile(dice), extent));
    }
    ExpectOutcome("platform/outcomes.txt", "old metafiles " + std::to_string(GetParam()), story);
}

// The end is not included: the seeds are 1 to 12, each with its own entry in the outcomes.
INSTANTIATE_TEST_SUITE_P(All, OldMetafiles, testing::Range(1, 13));

} // namespace platform::metafiles
