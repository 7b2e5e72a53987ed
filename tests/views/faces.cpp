// How the nodes of a graph are painted with the textures of their sides.

#include "tests/client_run.h"
#include "tests/different_pictures.h"

#include "sample/box_picture.h"
#include "sample/elements/graph.h"
#include "views/pgv/viewer.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Server;

namespace {

// The graph's nodes are placed from the upper left corner of the form.
sample::Graph MakeGraph()
{
    return sample::Graph(200, {}).At(0, 0, 760, 100).Without(sample::Graph::kColouredFrame);
}

constexpr int32_t kBox = 1001, kPattern = 1002;
// Sizes in pixels. kStep counts from one left side to the next, so 20 pixels stay free between two
// nodes, and the node with index 2 begins at 20 + 2 * 120 = 260.
constexpr int kWidth = 100, kHeight = 60, kStep = 120;

// Places the nodes in a row from the left, 20 pixels below the top.
sample::S_Change Nodes(std::span<C_FLib__PGVTexture> looks)
{
    // The lambda holds a view of the looks and no copy, so the array behind the span has to live
    // as long as the lambda may still be called.
    const auto write = [looks](C_Buffer& buffer) {
        buffer.WriteInt64(0); // the invisible root node
        // A 0 here means that the record has neither a look nor points, so the number of children
        // follows at once. The nodes below write a 1 and then both.
        buffer.WriteInt16(0);
        buffer.WriteInt32(static_cast<int32_t>(looks.size()));
        for (size_t i = 0; i < looks.size(); ++i) {
            // The ids count from 1: the look with index 0 belongs to node 1.
            buffer.WriteInt32(static_cast<int32_t>(i) + 1);
            buffer.WriteInt16(1);
            looks[i].WriteNested(buffer);
            const C_Point3D lower{kNoLower, kNoLower, kNoLower}, upper{kNoUpper, kNoUpper, kNoUpper};
            // The reader takes the seven points by their order: the place, its lower and upper
            // limit, the size, its lower and upper limit, and one more that stays at zero.
            // Swapping two of them would still give a readable record, but with another meaning.
            for (const C_Point3D& point : {C_Point3D{20.0 + kStep * static_cast<double>(i), 20, 0}, lower, upper,
                                           C_Point3D{kWidth, kHeight, 1}, lower, upper, C_Point3D()})
                WritePoint(buffer, point);
            buffer.WriteInt32(0);
            buffer.WriteInt16(0);
            buffer.WriteInt8(1);
            // The number of children closes the record. With anything but 0 the reader would take
            // the next node for a child of this one.
            buffer.WriteInt32(0);
        }
    };
    return {0x10000, write};
}

Commands ShowNodes(std::span<C_FLib__PGVTexture> looks)
{
    // The change comes after Show because it addresses graph 200 in form 100, and Show is what
    // creates both.
    return Commands()
        .Fonts({"Arial 16 B"})
        .Image(kBox, "box", sample::DrawBox(0x80C0F0))
        .Image(kPattern, "pattern", sample::DrawOutlinedBox(0xC0C0C0, 16, 16))
        .Show(Form(100, "Faces").Size(760, 100).Add(MakeGraph()))
        .Change(sample::Update(100).Set(200, Nodes(looks)));
}

TEST(Faces, AreAnchoredCutColouredAndLabelled)
{
    const TestStage stage;
    std::array<C_FLib__PGVTexture, 4> looks;
    for (C_FLib__PGVTexture& look : looks)
        look.faces[0].image.SetId(kBox);
    // The values serve twice, as indices into the looks and as the columns in which pixel()
    // searches, so their order has to match the order in which Nodes() places the looks.
    enum { kAnchored, kCut, kColoured, kLabelled };
    // This is an assignment, while the other looks add to the flags they begin with. It drops the
    // flag for stretching, without which the picture keeps its own size and the anchor has an
    // effect.
    looks[kAnchored].faces[0].flags = kHasFrame;
    looks[kAnchored].faces[0].imageAnchor = 4; // 4: centred, 4 x 32 pixels
    looks[kCut].faces[0].flags |= kHasOutline;
    // The points are fractions of the node's size. On 100 x 60 pixels they are (50, 0), (100, 30),
    // (50, 60) and (0, 30), a diamond that touches the middle of the four sides.
    for (const auto& [x, y] : {std::pair{0.5, 0.0}, {1.0, 0.5}, {0.5, 1.0}, {0.0, 0.5}})
        looks[kCut].faces[0].points.Add(new C_Point3D{x, y, 0});
    looks[kColoured].faces[0].flags |= kHasColourAdjustments;
    // An adjustment is added to its channel, and index 0 is red. As a channel ends at 255, taking
    // 255 away leaves no red, however light the picture is.
    looks[kColoured].faces[0].colourAdjustments[0] = -255;
    looks[kLabelled].faces[0].flags |= kHasText;
    looks[kLabelled].faces[0].text = "Text";
    looks[kLabelled].faces[0].textFontId = 1;
    // Angles count in tenths of a degree, so 900 is a quarter turn.
    looks[kLabelled].faces[0].textAngle = 900;
    const Server server(ShowNodes(looks));
    const ClientRun run(server, 760, 100);

    // Takes x and y from the upper left corner of the node: (5, 5) in the node with index 1 is
    // (145, 25) on the screen.
    const auto pixel = [](int node, int x, int y) { return Screen().Pixel({20 + kStep * node + x, 20 + y}); };
    constexpr COLORREF kNothing = 0xFFFFFF;
    // A centred picture of 4 x 32 pixels begins at (100 - 4) / 2 = 48 and (60 - 32) / 2 = 14. The
    // next two checks look one pixel further left and one higher, where it must be empty.
    EXPECT_NE(pixel(kAnchored, 48, 14), kNothing);
    EXPECT_EQ(pixel(kAnchored, 47, 14), kNothing);
    EXPECT_EQ(pixel(kAnchored, 48, 13), kNothing);
    EXPECT_EQ(pixel(kAnchored, kWidth - 1, 14), 0u) << "the frame";
    // The upper left side of the diamond runs from (50, 0) to (0, 30) and is at y = 27 where x is
    // 5, so (5, 5) is cut away. At (50, 5) the point lies just below the upper corner.
    EXPECT_EQ(pixel(kCut, 5, 5), kNothing);
    EXPECT_NE(pixel(kCut, 50, 5), kNothing);
    EXPECT_EQ(GetRValue(pixel(kColoured, 50, 30)), 0);

    RECT text{kWidth, kHeight, 0, 0};
    for (int y = 0; y < kHeight; ++y) {
        for (int x = 0; x < kWidth; ++x) {
            // The box is drawn from a colour with a green of 0xC0, which is 192, so a green below
            // 100 is counted as part of a letter.
            if (GetGValue(pixel(kLabelled, x, y)) < 100)
                text = {std::min<LONG>(text.left, x), std::min<LONG>(text.top, y), std::max<LONG>(text.right, x),
                        std::max<LONG>(text.bottom, y)};
        }
    }
    EXPECT_GT(text.bottom - text.top, text.right - text.left) << "it runs upwards";
    EXPECT_NEAR((text.left + text.right) / 2.0, kWidth / 2.0, 3);
    EXPECT_NEAR((text.top + text.bottom) / 2.0, kHeight / 2.0, 3);
}

TEST(Faces, ShowWhateverTheServerSets)
{
    using Face = S_PGVTextureFace;
    struct S_Case
    {
        std::string what;
        std::function<void(Face&)> set;
    };
    // Puts the text on the face first and then calls the setter, so that a setter may replace what
    // is set here. The two lines differ in length, without which their alignment could not be
    // seen.
    const auto write = [](auto set) {
        return [set](Face& face) {
            face.flags |= kHasText;
            face.text = "A text\nin lines";
            set(face);
        };
    };
    std::vector<S_Case> cases{
        {"the picture", [](Face&) {}},
        {"repeated",
         [](Face& face) {
             face.flags &= ~kImageStretched;
             face.flags |= kImageRepeats;
         }},
        {"with a pattern", [](Face& face) { face.pattern.SetId(kPattern); }},
        {"with a pattern once",
         [](Face& face) {
             face.pattern.SetId(kPattern);
             face.flags &= ~kPatternRepeats;
         }},
        {"with a pattern that begins further right",
         [](Face& face) {
             face.pattern.SetId(kPattern);
             // The pattern is 16 pixels wide, so an offset has to differ from a multiple of 16 to
             // change the picture. That holds for 7 here and for 9 below.
             face.patternOffsetX = 7;
         }},
        {"with a pattern that begins further down",
         [](Face& face) {
             face.pattern.SetId(kPattern);
             face.patternOffsetY = 9;
         }},
        {"with a pattern that goes on from node to node",
         [](Face& face) {
             face.pattern.SetId(kPattern);
             face.flags |= kPatternFromOrigin;
         }},
        {"cut",
         [](Face& face) {
             face.flags |= kHasOutline;
             for (const auto& [x, y] : {std::pair{0.5, 0.0}, {1.0, 1.0}, {0.0, 1.0}})
                 face.points.Add(new C_Point3D{x, y, 0});
         }},
        {"framed", [](Face& face) { face.flags |= kHasFrame; }},
        {"with a text", write([](Face&) {})},
        {"in another font", write([](Face& face) { face.textFontId = 1; })},
        {"at an angle", write([](Face& face) { face.textAngle = 300; })},
        {"at the left", write([](Face& face) { face.textPosition[0] = 0; })},
        {"at the top", write([](Face& face) { face.textPosition[1] = 0; })},
        {"with centred lines", write([](Face& face) { face.textAlignment = 1; })},
        {"with lines that end below each other", write([](Face& face) { face.textAlignment = 2; })},
    };
    // There are nine places, 0 to 8, with 4 in the centre. The flag for stretching has to go, as a
    // stretched picture fills the face and has no place of its own.
    for (int32_t anchor = 0; anchor < 9; ++anchor)
        cases.push_back({"in place " + std::to_string(anchor), [=](Face& face) {
                             face.flags &= ~kImageStretched;
                             face.imageAnchor = anchor;
                         }});
    for (int colour = 0; colour < 3; ++colour) {
        cases.push_back({"with more or less of colour " + std::to_string(colour), [=](Face& face) {
                             face.flags |= kHasColourAdjustments;
                             face.colourAdjustments[colour] = -50;
                         }});
        cases.push_back({"with a text in colour " + std::to_string(colour),
                         write([=](Face& face) { face.textColour[colour] = 200; })});
    }

    const TestStage stage;
    const Server server(ShowNodes({}));
    ClientRun run(server, 760, 100);
    DifferentPictures pictures;
    for (const S_Case& c : cases) {
        // Every case begins with a new texture, so nothing that an earlier case has set can remain
        // in the picture of a later one.
        std::array<C_FLib__PGVTexture, 1> looks;
        looks[0].faces[0].image.SetId(kBox);
        c.set(looks[0].faces[0]);
        // The node has the id 1 in every case, so the update replaces the look of the case before.
        run.Take(sample::Update(100).Set(200, Nodes(looks)));
        pictures.Take(c.what, run.WindowOf(200));
    }
}

// If an axis begins at the bottom, the background begins there, too.
TEST(Faces, LieOnABackgroundThatGrowsFromItsAxes)
{
    const TestStage stage;
    const auto background = [](C_Buffer& buffer) { buffer.WriteInt32(kBox); };
    const Server server(Commands()
                            .Image(kBox, "box", sample::DrawBox(0x80C0F0))
                            .Show(Form(100, "Faces").Size(760, 100).Add(MakeGraph()))
                            .Change(sample::Update(100).Set(200, {0x800000, background})));
    const ClientRun run(server, 760, 100);
    const auto light = [](int y) { return GetRValue(Screen().Pixel({400, y})); };
    constexpr int kTile = 32;
    // The tiles are counted from the lower side. In a height of 100 they begin at 68, 36 and 4,
    // and 4 is what 100 % 32 gives. Counted from the top they would begin at 0, 32, 64 and 96.
    for (int top = 100 % kTile; top < 100; top += kTile) {
        // A tile is lightest in its first row, so the step from dark to light shows where one ends
        // and the next begins.
        EXPECT_GT(light(top), light(top - 1)) << top;
        EXPECT_GE(light(top), light(top + 1)) << top;
    }
}

} // namespace
