#include "tests/platform/draw_canvas.h"

#include "platform/draw/metafile.h"

#include <gtest/gtest.h>

#include <cstring>

namespace platform {

namespace {

// Writes records of 32-bit numbers behind a header with the given bounds.
class Recording
{
public:
    explicit Recording(const RECT& bounds)
    {
        ENHMETAHEADER header;
        header.rclBounds = bounds;
        mBytes.resize(sizeof header);
        std::memcpy(mBytes.data(), &header, sizeof header);
    }
    Recording& Add(DWORD type, std::initializer_list<DWORD> numbers)
    {
        Append(type);
        Append(static_cast<DWORD>(8 + 4 * numbers.size()));
        for (const DWORD number : numbers)
            Append(number);
        return *this;
    }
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
    constexpr DWORD kNullPen = 0x80000008;
    Recording recording({0, 0, 4, 2});
    recording.Add(37, {kNullPen})
        .Add(39, {1, BS_SOLID, kRed, 0})
        .Add(37, {1})
        .Add(43, {0, 0, 2, 2}) // a rectangle at the left
        .Add(38, {2, PS_SOLID, 0, 0, kBlue})
        .Add(37, {2})
        .Add(27, {3, 0})
        .Add(54, {3, 2})                        // a line at the right
        .Add(3, {0, 0, 0, 0, 0x7FFFFFFF, 1, 1}) // more points promised than there are
        .Add(84, {0, 0, 0, 0, 0, 0, 0, 0, 0, 99, 76, 0, 0, 0, 0, 0, 0});
    recording.Append(43);
    recording.Append(500); // longer than the file
    const HENHMETAFILE file = recording.Finish();
    ENHMETAHEADER header;
    ASSERT_EQ(GetEnhMetaFileHeader(file, sizeof header, &header), 108u);
    EXPECT_EQ(header.rclBounds, (RECT{0, 0, 4, 2}));

    Canvas canvas(9, 4);
    const RECT whole = {0, 0, 8, 4};
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, file, &whole));
    EXPECT_EQ(canvas.Rows(), (Rows{"RRR...B..", "RRR...B..", "RRR...B..", "......B.."}));
    canvas.Fill({0, 0, 9, 4}, 0xFFFFFF);
    const RECT mirrored = {8, 0, 0, 4};
    EXPECT_TRUE(PlayEnhMetaFile(canvas.dc, file, &mirrored));
    EXPECT_EQ(canvas.Rows()[0], "..B.RRR..");
    EXPECT_EQ(GetCurrentObject(canvas.dc, OBJ_PEN), GetStockObject(BLACK_PEN));
    EXPECT_TRUE(DeleteEnhMetaFile(file));
    EXPECT_FALSE(PlayEnhMetaFile(canvas.dc, file, &whole));
    const BYTE other[200] = {1};
    EXPECT_EQ(SetEnhMetaFileBits(200, other), 0u);
}

} // namespace platform
