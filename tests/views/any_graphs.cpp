// Graphs of any nodes, seen from any side, while the server changes them and a user selects, moves and resizes them.

#include "tests/views/any_view.h"

#include "sample/elements/graph.h"
#include "sample/elements/table.h"
#include "views/pgv/texture.h"

namespace any_graphs {

using namespace any;
using client::C_Point3D;
using client::kNoLower;
using client::kNoUpper;

// Plays random changes by a server and random actions by a user on a graph, and compares what
// happens with outcomes kept in a file. The entries of kParts each write one property of the
// graph; the one for the nodes descends through WriteNodes and WriteNode, which call each other.
// Graphs adds panels with elements inside the nodes. The choices are drawn one after another from
// a Chance, so a draw that is added, removed or moved also changes what later draws are used for,
// and with it the outcomes.
constexpr int32_t kUnlimited = INT32_MAX;

// --- Looks ----------------------------------------------------------------------------------------------------------

void ChooseText(Chance& chance, client::S_PGVTextureFace& face)
{
    // The flag is set after ChooseFace has toggled its random bits, so the toggling cannot remove
    // it again.
    face.flags |= client::kHasText;
    face.text = chance.One(kTexts);
    face.textFontId = static_cast<int16_t>(chance.UpTo(4));
    face.textAngle = chance.One({0, 0, 0, 300, 900, -450});
    for (uint8_t& part : face.textColour)
        part = chance.One<uint8_t>({0, 0, 100, 255});
    for (int16_t& place : face.textPosition)
        place = chance.One<int16_t>({0, 200, 5000, 5000, 10000});
    face.textAlignment = static_cast<uint8_t>(chance.UpTo(3));
}

void ChooseFace(Chance& chance, client::S_PGVTextureFace& face)
{
    // A value that is listed twice is meant to come up more often: two of the five entries are
    // kBox.
    constexpr int32_t kImages[] = {kBox, kBox, kRing, 3, sample::kNone};
    face.image.SetId(chance.One(kImages));
    // The exclusive or flips bits relative to the defaults of the face instead of replacing them.
    // The mask leaves out 0x10, 0x4000 and 0x8000.
    face.flags ^= static_cast<uint16_t>(SomeBits(chance, 0x3FEF, 6));
    if (chance.OneIn(2))
        ChooseText(chance, face);
    if (chance.OneIn(4)) {
        face.pattern.SetId(kRing);
        face.patternOffsetX = chance.One({0, 7, -5});
        face.patternOffsetY = chance.One({0, 9, -30});
    }
    for (int16_t& change : face.colourAdjustments)
        change = chance.One<int16_t>({0, -50, 80, -255});
    face.imageAnchor = chance.UpTo(9);
    face.tooltip = u"A tip";
    // The three points form a triangle within the unit square.
    for (const auto& [x, y] : {std::pair{0.5, 0.0}, {1.0, 0.7}, {0.0, 1.0}})
        face.points.Add(new C_Point3D{x, y, 0});
}

// --- Nodes ----------------------------------------------------------------------------------------------------------

// Most limits are not set. A highest value below 0 locks the axis.
void WriteLimits(S_Writer& to, double low, double high)
{
    C_Point3D lowest{kNoLower, kNoLower, kNoLower}, highest{kNoUpper, kNoUpper, kNoUpper};
    // Each axis draws its two limits separately, so a node can be limited on one axis, locked on
    // another and free on the third.
    for (int axis = 0; axis < 3; ++axis) {
        lowest[axis] = to.chance.OneIn(8) ? low : kNoLower;
        highest[axis] = to.chance.OneIn(8) ? to.chance.One({high, -1.0}) : kNoUpper;
    }
    WritePoint(to.buffer, lowest);
    WritePoint(to.buffer, highest);
}

// Declared ahead because WriteNodes and WriteNode call each other.
void WriteNode(S_Writer& to, int depth, int32_t& last);

void WriteNodes(S_Writer& to, int depth, int32_t& last)
{
    // Below the top level, draws up to 3 give no child, and a draw of 5 gives two. Nodes exist at
    // depths 0 to 2; at depth 3 a count of 0 is still written, which ends the branch.
    const int32_t count = depth == 0 ? 3 + to.chance.UpTo(6) : std::max(0, to.chance.UpTo(6) - 3);
    to.Int32(depth < 3 ? count : 0);
    for (int32_t left = depth < 3 ? count : 0; left > 0; --left)
        WriteNode(to, depth, last);
}

void WriteNode(S_Writer& to, int depth, int32_t& last)
{
    Chance& chance = to.chance;
    // `last` is shared by the whole tree, so numbers are unique and a parent comes before its
    // children: node 1, its first child 2, that child's first child 3.
    to.Int32(++last);
    const bool isAsBefore = chance.OneIn(8);
    // False means that no details follow. The children are written in either case.
    to.buffer.WriteBoolByte(!isAsBefore);
    if (!isAsBefore) {
        client::C_FLib__PGVTexture looks;
        for (client::S_PGVTextureFace& face : looks.faces)
            ChooseFace(chance, face);
        looks.WriteNested(to.buffer);
        const int room = depth == 0 ? 400 : 60;
        // A point, its limits, the size and the limits of the size follow in this order, which
        // must be kept.
        WritePoint(to.buffer, C_Point3D(chance.UpTo(room), chance.UpTo(room), chance.UpTo(room)));
        WriteLimits(to, 10, 300);
        const bool isNatural = chance.OneIn(9); // the node takes the size of its picture
        WritePoint(to.buffer, isNatural ? C_Point3D{-1, -1, 1}
                                        : C_Point3D(20 + chance.UpTo(140), 20 + chance.UpTo(90), 10 + chance.UpTo(60)));
        WriteLimits(to, 20, 200);
        WritePoint(to.buffer, chance.OneIn(5) ? C_Point3D{10, 20, 5} : C_Point3D());
        to.buffer.WriteBoolByte(chance.OneIn(3)); // moves with its group
        to.buffer.WriteBoolByte(chance.OneIn(9)); // collapsed
        to.buffer.WriteBoolByte(chance.OneIn(5)); // selected
        to.buffer.WriteInt8(chance.One<int8_t>({0, 1, 1, 2}));
    }
    WriteNodes(to, depth + 1, last);
}

// --- The graph ------------------------------------------------------------------------------------------------------

constexpr S_Part kParts[] = {
    {0x200000,
     [](S_Writer& to) { // the grid on which nodes are moved; a fraction is its offset
         WritePoint(to.buffer, to.chance.One({C_Point3D(), C_Point3D(), {20.0005, 10, 5}}));
     }},
    {0x400000,
     [](S_Writer& to) { // how far the view scrolls
         WritePoint(to.buffer, to.chance.One({C_Point3D{-1, -1, -1}, {15, 25, 35}}));
     }},
    {0x100000,
     [](S_Writer& to) {
         constexpr uint32_t kCanBeMoved = 0x20;
         // The bit is forced on in four of five cases. In the others it can still be among the
         // random ones. The cast keeps the bits, so 0xA0 is written as -96.
         to.buffer.WriteInt8(
             static_cast<int8_t>(SomeBits(to.chance, 0xFF, 3) | (to.chance.OneIn(5) ? 0 : kCanBeMoved)));
     }},
    {0x20000, [](S_Writer& to) { to.Int32(to.chance.UpTo(6) - 1); }}, // the node with a cursor of its own
    {0x40000,
     [](S_Writer& to) { // the side from which the graph is seen, how far, and how large
         to.Int32(to.chance.OneIn(2) ? 0 : to.chance.UpTo(6));
         to.Int32(to.chance.One({kUnlimited, kUnlimited, kUnlimited, 200}));
         for (int axis = 0; axis < 4; ++axis)
             to.buffer.WriteDouble(to.chance.One({1.0, 1.0, 1.0, 1.5, 0.7, 0.0}));
     }},
    {0x80000,
     [](S_Writer& to) { // the directions of the axes
         // The usual directions are true, false, true, and each is reversed in one of four cases:
         // false with a hit becomes true.
         for (const bool isAlong : {true, false, true})
             to.buffer.WriteBoolByte(isAlong != to.chance.OneIn(4));
     }},
    {0x800000,
     [](S_Writer& to) {
         to.Int32(to.chance.One({sample::kNone, kBox, kRing, kDrawing}));
     }},
    {0x1000000,
     [](S_Writer& to) { // whether the user can drop what he drags, and what he sees meanwhile
         to.Int32(to.chance.UpTo(3));
         to.Int32(to.chance.One({sample::kNone, kRing}));
     }},
    {0x10000,
     [](S_Writer& to) {
         sample::WriteInt32s(to.buffer, {0, 0}); // the invisible root node
         to.buffer.WriteBoolByte(false);
         // Numbering starts again at 1 whenever this part is written, so a later tree reuses the
         // numbers of an earlier one, possibly with other parents.
         int32_t last = 0;
         WriteNodes(to, 0, last);
     }},
};

class Graphs : public View
{
public:
    explicit Graphs(uint32_t seed)
        : View(seed, sample::Graph(kView, {}), kContainer, kParts)
    {
    }

private:
    // A panel in a node, with a field and a table.
    std::vector<sample::Element> MakeParts(Chance& chance) override
    {
        // Each call reserves ten ids and uses four: the panel, the field, the table and its
        // column. Parts of different calls thus never share an id.
        const int32_t panel = mLast;
        mLast += 10;
        sample::NodePanel inNode(panel, kView, 1 + chance.UpTo(5));
        if (chance.OneIn(3))
            inNode.Anchored(SomeAnchoring(chance, {panel + 1}));
        sample::MaskEdit field(panel + 1, "Anna");
        if (chance.OneIn(3))
            field.ReadOnly();
        return {inNode, field.In(panel).At(5, 5, 60, 20), sample::Table(panel + 2, 2).In(panel).At(5, 30, 90, 60),
                sample::TextColumn(panel + 3, "Article", 80, {"Tea", "Coffee"}).In(panel + 2)};
    }

    // This is set only after the constructor of View has finished, so MakeParts must not be needed
    // before then.
    int32_t mLast = kFirst;
};

class AnyGraphs : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyGraphs, DoTheSameAsBefore)
{
    // One seed goes to the sizes, the server and the user, so its number is enough to repeat a
    // failed case.
    const TinySizes tiny(GetParam());
    Graphs server(GetParam());
    ExpectOutcome("views/outcomes.txt", "graph " + std::to_string(GetParam()), Play(GetParam(), server, 30));
}

TEST_P(AnyGraphs, DoTheSameWhileKeysAreHeld)
{
    const TinySizes tiny(GetParam());
    Graphs server(GetParam());
    // The name differs from that of the test above, as both look up their outcomes in the same
    // file.
    ExpectOutcome("views/outcomes.txt", "graph with keys " + std::to_string(GetParam()),
                  Play(GetParam(), server, 30, User::HoldsKeys));
}

// The end of the range is excluded, so the seeds are 1 to 32, and the two tests need 64 outcomes.
INSTANTIATE_TEST_SUITE_P(Visits, AnyGraphs, testing::Range(1U, 33U));

} // namespace any_graphs
