// Plays metafiles with random records. The pixels are compared with earlier runs.
#include "tests/platform/metafile_bytes.h"

#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace platform::metafiles {

namespace {

// The units of the records are three to a pixel, as they are in files made for paper.
struct Record
{
    DrawingDice& dice;
    Bytes bytes{};

    POINT Point() { return dice.Point(-20, 220); }
    template <class Coordinate> void AddPoints(int count)
    {
        for (int i = 0; i < 2 * count; ++i)
            bytes << static_cast<Coordinate>(dice.Between(-20, 220));
    }
    void Box()
    {
        const POINT a = Point(), b = Point();
        bytes << a << b;
    }
};

void Nothing(Record&) {}

void OnePoint(Record& record)
{
    record.bytes << record.Point();
}

void OneBox(Record& record)
{
    record.Box();
}

// Most clips leave room for what follows.
void ClipBox(Record& record)
{
    record.bytes << record.dice.Point(-20, 60) << record.dice.Point(100, 220);
}

void BoxAndTwoPoints(Record& record)
{
    record.Box();
    record.Box();
}

void BoxAndCorner(Record& record)
{
    record.Box();
    record.bytes << record.dice.Point(0, 60);
}

template <class Coordinate> void Points(Record& record)
{
    const int count = record.dice.Between(0, 8);
    record.bytes << RECT{} << (record.dice.OneIn(9) ? count + 3 : count); // more points than there are
    record.AddPoints<Coordinate>(count);
}

template <class Coordinate> void Figures(Record& record)
{
    const int first = record.dice.Between(0, 5), second = record.dice.Between(0, 5);
    record.bytes << RECT{} << 2 << first + second << first << (record.dice.OneIn(9) ? second + 5 : second);
    record.AddPoints<Coordinate>(first + second);
}

template <int First, int Last> void Number(Record& record)
{
    record.bytes << record.dice.Between(First, Last);
}

void Colour(Record& record)
{
    record.bytes << record.dice.Colour();
}

void PointAndColour(Record& record)
{
    record.bytes << record.Point() << record.dice.Colour();
}

void Extent(Record& record)
{
    record.bytes << record.dice.Point(80, 300);
}

void Origin(Record& record)
{
    record.bytes << record.dice.Point(-20, 20);
}

void Transform(Record& record)
{
    for (const int middle : {8, 0, 0, 8})
        record.bytes << static_cast<float>(record.dice.Between(middle - 3, middle + 3)) / 8;
    for (int i = 0; i < 2; ++i)
        record.bytes << static_cast<float>(record.dice.Between(-9, 9));
}

void ChangeTransform(Record& record)
{
    Transform(record);
    record.bytes << record.dice.Between(0, 5);
}

// There are few numbers for objects, so that they are often replaced and selected.
void Pen(Record& record)
{
    record.bytes << record.dice.Between(0, 5) << record.dice.Between(PS_SOLID, PS_INSIDEFRAME)
                 << record.dice.Between(0, 12) << 0 << record.dice.Colour();
}

void ExtendedPen(Record& record)
{
    record.bytes << record.dice.Between(0, 5) << 0 << 0 << 0 << 0
                 << (record.dice.OneIn(2) ? PS_GEOMETRIC : 0) + static_cast<DWORD>(record.dice.Between(0, 8))
                 << record.dice.Between(0, 12) << 0 << record.dice.Colour() << 0 << 0;
}

void Brush(Record& record)
{
    record.bytes << record.dice.Between(0, 5) << record.dice.Between(BS_SOLID, BS_PATTERN) << record.dice.Colour()
                 << record.dice.Between(0, 5);
}

void Font(Record& record)
{
    LOGFONT font;
    font.lfHeight = record.dice.Between(-60, 60);
    font.lfWidth = record.dice.OneIn(3) ? record.dice.Between(1, 40) : 0;
    font.lfUnderline = record.dice.OneIn(2);
    record.bytes << record.dice.Between(0, 5) << font;
}

void Select(Record& record)
{
    record.bytes << (record.dice.OneIn(3) ? 0x80000000 + static_cast<DWORD>(record.dice.UpTo(20))
                                          : static_cast<DWORD>(record.dice.Between(0, 6)));
}

template <size_t InfoAt> void Picture(Record& record)
{
    const Bitmap bitmap = SomeBitmap(record.dice);
    constexpr size_t kHead = InfoAt == 84 ? 108 : 80;
    record.bytes.all.resize(kHead - 8); // places count from the type and size before
    const bool isEmpty = InfoAt == 84 && record.dice.OneIn(4);
    record.bytes.Replace(24 - 8, record.Point());
    record.bytes.Replace((InfoAt == 84 ? 32 : 72) - 8, record.dice.Point(-60, 120));
    record.bytes.Replace((InfoAt == 84 ? 40 : 68) - 8, isEmpty ? PATCOPY : record.dice.Pick(kOperations));
    if (isEmpty)
        return;
    const size_t info = bitmap.info.all.size(), bits = bitmap.bits.all.size();
    size_t at = InfoAt - 8;
    for (const size_t value : {kHead, info, kHead + info, record.dice.OneIn(9) ? bits + 99 : bits}) {
        record.bytes.Replace(at, static_cast<DWORD>(value));
        at += 4;
    }
    for (const Bytes* part : {&bitmap.info, &bitmap.bits})
        record.bytes.all.insert(record.bytes.all.end(), part->all.begin(), part->all.end());
}

template <class Character> void Text(Record& record)
{
    constexpr std::string_view kWords[] = {"", "a", "Sum", "12,50", "two words"};
    const std::string_view text = record.dice.Pick(kWords);
    const bool hasAdvances = record.dice.OneIn(2);
    constexpr size_t kText = 76;
    const size_t behind = (kText + text.size() * sizeof(Character) + 3) / 4 * 4;
    record.bytes << RECT{} << 1 << 0 << 0 << record.Point() << static_cast<int>(text.size()) << static_cast<int>(kText)
                 << 0 << RECT{} << static_cast<int>(hasAdvances ? behind : 0);
    for (const char letter : text)
        record.bytes << static_cast<Character>(letter);
    record.bytes.all.resize(behind - 8);
    for (size_t i = 0; hasAdvances && i < text.size(); ++i)
        record.bytes << record.dice.Between(0, 40);
}

struct Kind
{
    DWORD type;
    void (*write)(Record&);
};
constexpr Kind kObjects[] = {{38, Pen}, {39, Brush}, {82, Font}, {95, ExtendedPen}};
constexpr Kind kRecords[] = {
    {2, Points<int>},
    {3, Points<int>},
    {4, Points<int>},
    {5, Points<int>},
    {6, Points<int>},
    {7, Figures<int>},
    {8, Figures<int>},
    {9, Extent},
    {10, Origin},
    {11, Extent},
    {12, Origin},
    {15, PointAndColour},
    {18, Number<1, 2>},
    {19, Number<1, 2>},
    {20, Number<0, 17>},
    {22, Number<0, 31>},
    {24, Colour},
    {25, Colour},
    {27, OnePoint},
    {30, ClipBox},
    {33, Nothing},
    {34, Number<-2, 1>},
    {35, Transform},
    {36, ChangeTransform},
    {37, Select},
    {37, Select},
    {37, Select},
    {38, Pen},
    {39, Brush},
    {40, Number<0, 6>},
    {42, OneBox},
    {43, OneBox},
    {44, BoxAndCorner},
    {45, BoxAndTwoPoints},
    {46, BoxAndTwoPoints},
    {47, BoxAndTwoPoints},
    {54, OnePoint},
    {54, OnePoint},
    {59, Nothing},
    {60, Nothing},
    {61, Nothing},
    {62, OneBox},
    {63, OneBox},
    {64, OneBox},
    {76, Picture<84>},
    {77, Picture<84>},
    {81, Picture<48>},
    {82, Font},
    {83, Text<char>},
    {84, Text<char16_t>},
    {85, Points<int16_t>},
    {86, Points<int16_t>},
    {87, Points<int16_t>},
    {88, Points<int16_t>},
    {89, Points<int16_t>},
    {90, Figures<int16_t>},
    {91, Figures<int16_t>},
    {95, ExtendedPen},
    {99, Nothing},
};

std::vector<BYTE> SomeMetafile(DrawingDice& dice)
{
    ENHMETAHEADER header;
    header.rclBounds = {0, 0, 200, 200};
    if (dice.OneIn(2)) { // then the frame, in hundredths of millimetres, is what counts
        const POINT corner = dice.Point(-300, 300);
        header.rclFrame = {corner.x, corner.y, corner.x + 5000, corner.y + 4000};
        header.szlDevice = {1000, 800};
        header.szlMillimeters = {250, 200};
    }
    Bytes file;
    file << header;
    for (int i = 0; i < 40; ++i) {
        // First there must be something to select.
        const auto& [type, write] = i < 8 ? dice.Pick(kObjects) : dice.Pick(kRecords);
        Record record{dice};
        write(record);
        record.bytes.all.resize((record.bytes.all.size() + 3) / 4 * 4);
        file << type << static_cast<DWORD>(record.bytes.all.size() + 8);
        file.all.insert(file.all.end(), record.bytes.all.begin(), record.bytes.all.end());
    }
    if (dice.OneIn(2))
        file << 14 << 20 << 0 << 0 << 20 << 43 << 24 << RECT{0, 0, 200, 200}; // nothing is drawn behind the end
    return file.all;
}

} // namespace

class Metafiles : public testing::TestWithParam<int>
{
};

TEST_P(Metafiles, ArePlayedAsBefore)
{
    const TestStage stage(true);
    DrawingDice dice(static_cast<uint32_t>(GetParam()));
    std::string story;
    for (int i = 0; i < 50; ++i)
        story += Play(dice, SomeMetafile(dice));
    ExpectOutcome("platform/outcomes.txt", "metafiles " + std::to_string(GetParam()), story);
}

INSTANTIATE_TEST_SUITE_P(All, Metafiles, testing::Range(1, 13));

} // namespace platform::metafiles
