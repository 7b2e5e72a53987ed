/*
 * Builds metafiles number by number, plays them into small canvases and compares the rows of
 * pixels. Recording puts a header in front and appends records; Finish turns the bytes into a
 * handle, which the test plays into a rectangle and then deletes. The bounds in the header are
 * mapped to that rectangle, so they decide how all coordinates are scaled. Damaged records are
 * played too, and the old 16-bit format is converted before playing.
 */
#include "tests/platform/draw_canvas.h"

#include "platform/draw/metafile.h"
#include "platform/draw/old_metafile.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <span>

namespace platform {

namespace {

// Writes records of 32-bit numbers after a header with the given bounds.
class Recording
{
public:
    // Only the bounds are set here, and later records are appended without a return to the header.
    explicit Recording(const RECT& bounds)
    {
        ENHMETAHEADER header;
        header.rclBounds = bounds;
        mBytes.resize(sizeof header);
        std::memcpy(mBytes.data(), &header, sizeof header);
    }
    Recording& Add(DWORD type, std::initializer_list<DWORD> numbers) { return Add(type, std::span(numbers)); }
    Recording& Add(DWORD type, std::span<const DWORD> numbers)
    {
        Append(type);
        // The size of a record includes its type and the size itself, so one number makes 12
        // bytes. Whole numbers also keep each record at a multiple of four.
        Append(static_cast<DWORD>(8 + 4 * numbers.size()));
        for (const DWORD number : numbers)
            Append(number);
        return *this;
    }
    // Public, so that a test can write a record whose size is a lie, which Add cannot do.
    void Append(DWORD number)
    {
        const auto* bytes = reinterpret_cast<const BYTE*>(&number);
        mBytes.insert(mBytes.end(), bytes, bytes + 4);
    }
    HENHMETAFILE Finish() const { return SetEnhMetaFileBits(static_cast<UINT>(mBytes.size()), mBytes.data()); }

private:
    std::vector<BYTE> mBytes;
};

} // namespace

TEST(Metafile, PlaysIntoAnyRectangleAndMirrored)
{
    // The top bit marks a stock object. Objects made by the file have small numbers, such as 1 and
    // 2 here.
    constexpr DWORD kNullPen = 0x80000008;
    Recording recording({0, 0, 4, 2});
    // Objects must be created before they are selected, and a later selection holds for the
    // records after it. The last record here promises 99 characters from byte 76, but is itself
    // only 76 bytes long, so playing must check the offset against the record.
    recording
        .Add(9, {400, 200}) // means nothing without the size to which this is scaled
        .Add(37, {kNullPen})
        .Add(39, {1, BS_SOLID, kRed, 0})
        .Add(37, {1})
        .Add(43, {0, 0, 2, 2}) // a rectangle at the left
        .Add(38, {2, PS_SOLID, 0, 0, kBlue})
        .Add(37, {2})
        .Add(27, {3, 0})
        .Add(54, {3, 2})                        // more points than the record has
        .Add(3, {0, 0, 0, 0, 0x7FFFFFFF, 1, 1}) // more points promised than there are
        .Add(84, {0, 0, 0, 0, 0, 0, 0, 0, 0, 99, 76, 0, 0, 0, 0, 0, 0});
    recording.Append(43);
    recording.Append(500); // longer than the file
    const HENHMETAFILE file = recording.Finish();
    ENHMETAHEADER header;
    // The call returns the number of bytes copied, which is the full header.
    ASSERT_EQ(GetEnhMetaFileHeader(file, sizeof header, &header), 108u);
    EXPECT_EQ(header.rclBounds, (RECT{0, 0, 4, 2}));

    Canvas canvas(9, 4);
    // Twice the bounds, so all coordinates double. The line at 3 lands in column 6, and the
    // rectangle from 0 to 2 ends at 4, less the one pixel that is missing without an outline.
    const RECT whole = {0, 0, 8, 4};
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, file, &whole));
    EXPECT_EQ(canvas.Rows(), (Rows{"RRR...B..", "RRR...B..", "RRR...B..", "......B.."}));
    canvas.Fill({0, 0, 9, 4}, 0xFFFFFF);
    // Left and right are swapped, so x becomes 8 - 2x: the line moves to column 2 and the
    // rectangle to columns 4 to 6.
    const RECT mirrored = {8, 0, 0, 4};
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, file, &mirrored));
    EXPECT_EQ(canvas.Rows()[0], "..B.RRR..");
    // The file selected pens of its own, so playing must put back what the context had before.
    EXPECT_EQ(GetCurrentObject(canvas.dc, OBJ_PEN), GetStockObject(BLACK_PEN));
    EXPECT_TRUE(DeleteEnhMetaFile(file));
    EXPECT_FALSE(PlayEnhMetaFile(canvas.dc, file, &whole));
    // Long enough for a header and with the type of one in front, but the rest is zero, so the
    // content must be the reason for refusal.
    const BYTE other[200] = {1};
    EXPECT_EQ(SetEnhMetaFileBits(200, other), 0u);
    EXPECT_EQ(SetEnhMetaFileBits(200, nullptr), 0u);
}

TEST(Metafile, PlaysPathsCurvesAndPictures)
{
    constexpr DWORD kNullPen = 0x80000008;
    Recording recording({0, 0, 8, 4});
    recording.Add(37, {kNullPen}).Add(39, {1, BS_SOLID, kRed, 0}).Add(37, {1});
    recording.Add(59, {}).Add(27, {0, 0}).Add(54, {2, 0}).Add(54, {2, 2}).Add(54, {0, 2}).Add(61, {});
    recording.Add(60, {}).Add(62, {0, 0, 0, 0}); // a path with a square, which is filled at its end
    // The origin of -4 moves the rectangle four to the right, to column 4. Restoring the saved
    // state ends the shift, or the pictures below would be moved as well.
    recording.Add(33, {}).Add(10, {static_cast<DWORD>(-4), 0}).Add(43, {0, 0, 2, 2}).Add(34, {static_cast<DWORD>(-1)});
    // One blue pixel is stretched to a bar.
    recording.Add(81, {0,          0, 0, 0,  0, 2, 0,          0, 1, 1, 80, 40, 120, 4,       0,
                       0x00CC0020, 8, 2, 40, 1, 1, 0x00200001, 0, 4, 0, 0,  0,  0,   0x0000FF});
    // The white pixel of the mask keeps the red square.
    recording.Add(81, {0,          0, 0, 0,  0, 0, 0,          0, 1, 1, 80, 40, 120, 4,       0,
                       0x008800C6, 2, 1, 40, 1, 1, 0x00200001, 0, 4, 0, 0,  0,  0,   0xFFFFFF});
    Canvas canvas(8, 4);
    const RECT whole = {0, 0, 8, 4};
    const HENHMETAFILE file = recording.Finish();
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, file, &whole));
    EXPECT_EQ(canvas.Rows()[0], "RR..R..."); // without an outline, a rectangle ends one pixel earlier
    EXPECT_EQ(canvas.Rows()[3], "BBBBBBBB");
    DeleteEnhMetaFile(file);
}

TEST(Metafile, StrokesClosedFiguresAllAround)
{
    constexpr DWORD kNullPen = 0x80000008, kFillsWithBrush = 0x00F00021, kDrawsNothing = 0x00AA0029;
    const auto stretch = [](DWORD x, DWORD operation) { // pictures without a bitmap
        // The array fills up with zeros, so offsets and sizes of a bitmap are zero and only the
        // brush can supply a colour.
        return std::array<DWORD, 23>{0, 0, 0, 0, x, 0, 2, 4, operation};
    };
    Recording recording({0, 0, 8, 4});
    recording.Add(38, {1, PS_SOLID, 0, 0, kBlue}).Add(37, {1});
    // The left side of the square is never drawn as a line. It appears in the result because the
    // figure is closed.
    recording.Add(59, {}).Add(27, {0, 0}).Add(54, {3, 0}).Add(54, {3, 3}).Add(54, {0, 3}).Add(61, {});
    recording.Add(60, {}).Add(64, {0, 0, 0, 0});
    recording.Add(37, {kNullPen}).Add(39, {2, BS_SOLID, kRed, 0}).Add(37, {2});
    // The first fills columns 4 and 5 with red. The second covers 6 and 7 and must leave them
    // white.
    recording.Add(76, stretch(4, kFillsWithBrush)).Add(76, stretch(6, kDrawsNothing));
    Canvas canvas(8, 4);
    const RECT whole = {0, 0, 8, 4};
    const HENHMETAFILE file = recording.Finish();
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, file, &whole));
    EXPECT_EQ(canvas.Rows(), (Rows{"BBBBRR..", "B..BRR..", "B..BRR..", "BBBBRR.."}));
    const UINT size = GetEnhMetaFileBits(file, 0, nullptr);
    std::vector<BYTE> bytes(size);
    // A buffer that is one byte short gets an error, not a part of the file.
    EXPECT_EQ(GetEnhMetaFileBits(file, size - 1, bytes.data()), 0u);
    EXPECT_EQ(GetEnhMetaFileBits(file, size, bytes.data()), size);
    DeleteEnhMetaFile(file);
}

TEST(Metafile, TextsContinueWhereTheLastOneEnded)
{
    Recording recording({0, 0, 8, 4});
    recording.Add(25, {kBlue}).Add(18, {OPAQUE}).Add(22, {TA_UPDATECP}).Add(27, {2, 0});
    // Blanks have no ink, so the opaque background shows their extent. The character stands at
    // byte 76 and its width of 2 at byte 80. Starting from 2, they cover columns 2 to 3 and 4 to
    // 5.
    for (int blank = 0; blank < 2; ++blank) // each is 2 wide and claims to be at 0, 0
        recording.Add(84, {0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 76, 0, 0, 0, 0, 0, 80, ' ', 2});
    Canvas canvas(8, 4);
    const RECT whole = {0, 0, 8, 4};
    const HENHMETAFILE file = recording.Finish();
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, file, &whole));
    EXPECT_EQ(canvas.Rows()[0], "..BBBB..");
    DeleteEnhMetaFile(file);
}

TEST(Metafile, OldFormatsAreConverted)
{
    std::vector<BYTE> old;
    // Writes each number as 16 bits with the low byte first. A record begins with its length in
    // such words, as two words, followed by its function.
    const auto Words = [&](std::initializer_list<int> words) {
        for (const int word : words) {
            old.push_back(static_cast<BYTE>(word));
            old.push_back(static_cast<BYTE>(word >> 8));
        }
    };
    Words({1, 9, 0x300, 0, 0, 2, 0, 0, 0});
    Words({5, 0, 0x20B, 0, 0}); // the origin of the window is 0, 0
    Words({5, 0, 0x20C, 2, 4}); // the window is 4 wide and 2 high
    Words({8, 0, 0x2FA, PS_NULL, 0, 0, 0, 0});
    Words({7, 0, 0x2FC, BS_SOLID, 0xFF, 0, 0});
    Words({4, 0, 0x12D, 0});
    // Objects are counted from 0 in the order of their creation, so this is the brush, and the pen
    // before it is 0.
    Words({4, 0, 0x12D, 1});
    Words({7, 0, 0x41B, 2, 2, 0, 0}); // a rectangle: bottom, right, top, left
    Words({3, 0, 0});
    Canvas canvas(9, 4);
    const RECT whole = {0, 0, 8, 4};
    const std::vector<BYTE> bytes = FromOldMetafile(old, {});
    const HENHMETAFILE file = SetEnhMetaFileBits(static_cast<UINT>(bytes.size()), bytes.data());
    ASSERT_TRUE(PlayEnhMetaFile(canvas.dc, file, &whole));
    // The window of 4 by 2 is doubled like the bounds in the first test, so the rectangle is three
    // pixels wide again.
    EXPECT_EQ(canvas.Rows()[1], "RRR......");
    DeleteEnhMetaFile(file);
    // These 16 bytes are fewer than the 18 of a header, and the result must be empty.
    EXPECT_TRUE(FromOldMetafile(std::span(old).first(20).subspan(4), {}).empty());
}

} // namespace platform
