// Where elements are placed when their edges are anchored to the form, to each other, or to their content.

#include "tests/client_run.h"
#include "tests/forms/bare_form.h"

#include "forms/windows/user_resize.h"
#include "sample/elements/reference_line.h"

#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {

// Prints the four edges, so a failed row can be compared with the table by eye: 10 20 60 60 is an
// element of 50 x 40 at 10, 20.
static std::ostream& operator<<(std::ostream& out, const S_Rect4& rect)
{
    return out << rect.left << ' ' << rect.top << ' ' << rect.right << ' ' << rect.bottom;
}

namespace {

using sample::Anchor;
using sample::Element;
using sample::ReferenceLine;

// BareForm takes the id 100 and passes that id plus one along with each record, so kForm has to
// stay 101 for the anchors that name it.
constexpr int32_t kA = 200, kB = 201, kC = 202, kForm = 101; // kForm is the form's root panel

// What the last two numbers mean depends on the anchors. For an edge that stays they are a size:
// 10 and 50 put the right edge at 60. For an edge that hangs on another one they are a distance:
// -10 from the far edge of a form 400 wide gives 390. As parts of the form they count in
// 100000ths: 25000 of 400 is 100.
Element A(int32_t x, int32_t y, int32_t width, int32_t height)
{
    return Element(kA, COM_CreateLabel).At(x, y, width, height);
}
Element B(int32_t x, int32_t y, int32_t width, int32_t height)
{
    return Element(kB, COM_CreateLabel).At(x, y, width, height);
}
// With these flags a line takes the largest far edge of its linked elements. Without them it takes
// the smallest near edge: of elements at 40 and 20, it takes 20.
constexpr auto kBehindTheLast = ReferenceLine::kAtFarBorders | ReferenceLine::kAtTheLast;

// An upright line at x.
Element Line(sample::Look<ReferenceLine> look, int32_t x, std::vector<int32_t> linked)
{
    // With linked elements, x is a distance from the edge that they give. If their right edges are
    // 70 and 100, a line behind the last with x = 3 stands at 103, and an element 5 behind it
    // starts at 108.
    return ReferenceLine(kB, std::move(linked)).At(x, 0, 0, 0).With(ReferenceLine::kUpright | look);
}

// A row is laid out twice with the same elements, first in the size in which the form was created
// and then 100 larger both ways. An edge that moves along gains 100, a proportional one grows by
// 500/400 across and 400/300 down.
struct S_Case
{
    const char* name;
    // They are added in this order and only the first one is checked; the others are there for it
    // to hang on or to hold. What it hangs on often comes later, so the layout cannot simply go
    // through the list once.
    std::vector<S_Bare> elements;
    S_Rect4 before; // the first element in a form of 400 x 300
    S_Rect4 after;  // the same in a form of 500 x 400
};

// A Fix mode names the edge that holds when a limit applies, and the other one gives way. At 100
// to 150 with a least width of 80 and the right edge fixed, the left edge goes to 70, and its
// neighbour at distance 5 to 75. In the larger form the right edge is near 187, the width
// suffices, and the neighbour starts at 105. With kRelativeLimits a limit of 5000 is half of the
// form: 200 of 400, 250 of 500. Edges inside a panel count from that panel: 70 + 5 is 75, although
// the panel starts at 100.
const S_Case kCases[] = {
    {"stays", {{A(10, 20, 50, 40)}}, {10, 20, 60, 60}, {10, 20, 60, 60}},
    {"moves along",
     {{A(10, 20, 50, 40)
           .Anchored({.left = Anchor::MovesAlong,
                      .top = Anchor::MovesAlong,
                      .right = Anchor::MovesAlong,
                      .bottom = Anchor::MovesAlong})}},
     {10, 20, 60, 60},
     {110, 120, 160, 160}},
    {"grows",
     {{A(10, 20, 50, 40).Anchored({.right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})}},
     {10, 20, 60, 60},
     {10, 20, 160, 160}},
    {"in proportion",
     {{A(100, 60, 100, 90)
           .Anchored({.left = Anchor::Proportional,
                      .top = Anchor::Proportional,
                      .right = Anchor::Proportional,
                      .bottom = Anchor::Proportional})}},
     {100, 60, 200, 150},
     {125, 80, 250, 200}},
    {"keeps its size",
     {{A(100, 60, 50, 40)
           .Anchored({.left = Anchor::Proportional,
                      .top = Anchor::MovesAlong,
                      .right = Anchor::KeepsSize,
                      .bottom = Anchor::KeepsSize})}},
     {100, 60, 150, 100},
     {125, 160, 175, 200}},
    {"parts of the form",
     {{A(25000, 10000, 75000, 50000)
           .Anchored({.left = Anchor::PartOfContainer,
                      .top = Anchor::PartOfContainer,
                      .right = Anchor::PartOfContainer,
                      .bottom = Anchor::PartOfContainer})}},
     {100, 30, 300, 150},
     {125, 40, 375, 200}},

    {"between the form's borders",
     {{A(10, 20, -10, -20)
           .Anchored({.left = {Anchor::NearEdgeOf, kForm},
                      .top = {Anchor::NearEdgeOf, kForm},
                      .right = {Anchor::FarEdgeOf, kForm},
                      .bottom = {Anchor::FarEdgeOf, kForm}})}},
     {10, 20, 390, 280},
     {10, 20, 490, 380}},
    {"beside another one whose turn comes later",
     {{A(5, 0, 50, 20)
           .Anchored({.left = {Anchor::FarEdgeOf, kB},
                      .top = {Anchor::NearEdgeOf, kB},
                      .right = Anchor::KeepsSize,
                      .bottom = Anchor::KeepsSize})},
      {B(30, 40, 70, 20)
           .Anchored({.left = Anchor::MovesAlong, .right = Anchor::MovesAlong, .bottom = Anchor::KeepsSize})}},
     {105, 40, 155, 60},
     {205, 40, 255, 60}},
    {"beside one that its least width moves",
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {B(100, 0, 50, 20).Anchored({.right = Anchor::FixProportional, .minimumWidth = 80})}},
     {75, 0, 125, 20},
     {105, 0, 155, 20}},
    {"beside a hidden one", // hidden elements keep their place in the layout
     {{A(5, 7, 50, 20)
           .Anchored({.left = {Anchor::FarEdgeOf, kB}, .right = Anchor::KeepsSize, .bottom = Anchor::KeepsSize})},
      {B(30, 40, 70, 20).Hidden()}},
     {105, 7, 155, 27},
     {105, 7, 155, 27}},
    {"in a circle", // the edge that closes the circle counts from 0
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {B(30, 0, 70, 20).Anchored({.left = {Anchor::NearEdgeOf, kA}, .right = Anchor::KeepsSize})}},
     {35, 0, 85, 20},
     {35, 0, 85, 20}},
    {"beside one in a panel whose turn comes later",
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::FarEdgeOf, kC}, .right = Anchor::KeepsSize})},
      {sample::Panel(kB).At(100, 0, 200, 50).Anchored({.right = Anchor::MovesAlong})},
      {Element(kC, COM_CreateLabel)
           .At(10, 0, 60, 20)
           .In(kB)
           .Anchored({.left = Anchor::MovesAlong, .right = Anchor::MovesAlong})}},
     {75, 0, 125, 20},
     {175, 0, 225, 20}},
    {"beside one that followed another before",
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::FarEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {B(30, 0, 70, 20).Anchored({.left = {Anchor::Stays, kForm}, .right = {Anchor::KeepsSize, kForm}})}},
     {105, 0, 155, 20},
     {105, 0, 155, 20}},
    {"beside nobody",
     {{A(5, 7, 50, 20).Anchored({.left = {Anchor::NearEdgeOf, 999}, .right = Anchor::KeepsSize})}},
     {0, 7, 50, 27},
     {0, 7, 50, 27}},

    {"no wider than it may be",
     {{A(10, 0, -10, 20)
           .Anchored(
               {.left = {Anchor::FixNearEdgeOf, kForm}, .right = {Anchor::FarEdgeOf, kForm}, .maximumWidth = 450})}},
     {10, 0, 390, 20},
     {10, 0, 460, 20}},
    {"no narrower, and the other edge stays",
     {{A(300, 0, -10, 20)
           .Anchored(
               {.left = {Anchor::NearEdgeOf, kForm}, .right = {Anchor::FixFarEdgeOf, kForm}, .minimumWidth = 150})}},
     {240, 0, 390, 20},
     {300, 0, 490, 20}},
    {"up to a later one that its largest width moves",
     {{A(10, 0, 0, 20).Anchored({.right = {Anchor::NearEdgeOf, kB}})},
      {B(100, 0, -10, 20).Anchored({.right = {Anchor::FixFarEdgeOf, kForm}, .maximumWidth = 150})}},
     {10, 0, 240, 20},
     {10, 0, 340, 20}},
    {"up to the end of a later one with a least width",
     {{A(10, 0, 0, 20).Anchored({.right = {Anchor::FarEdgeOf, kB}})},
      {B(100, 0, 80, 20)
           .Anchored({.left = {Anchor::FixNearEdgeOf, kForm}, .right = Anchor::KeepsSize, .minimumWidth = 120})}},
     {10, 0, 220, 20},
     {10, 0, 220, 20}},
    {"at least and at most parts of the form",
     {{A(10, 0, 0, 20)
           .Anchored(
               {.left = {Anchor::FixNearEdgeOf, kForm}, .right = {Anchor::FarEdgeOf, kForm}, .maximumWidth = 5000})
           .With(Element::kRelativeLimits)}},
     {10, 0, 210, 20},
     {10, 0, 260, 20}},

    {"as large as its content",
     {{A(10, 20, 50, 40).Anchored({.right = Anchor::FitsContent, .bottom = Anchor::FitsContent}), {77, 15}}},
     {10, 20, 87, 35},
     {10, 20, 87, 35}},
    {"as wide as its content, from the right",
     {{A(300, 20, 90, 40).Anchored({.left = Anchor::FitsContent, .right = Anchor::MovesAlong}), {77, 15}}},
     {313, 20, 390, 60},
     {413, 20, 490, 60}},
    {"beside one that is as wide as its content",
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::FarEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {B(30, 0, 0, 20).Anchored({.right = Anchor::FitsContent}), {77, 15}}},
     {112, 0, 162, 20},
     {112, 0, 162, 20}},

    {"a panel as large as what it holds",
     {{sample::Panel(kA).At(10, 20, 5, 5).Anchored({.right = Anchor::FitsContent, .bottom = Anchor::FitsContent})},
      {B(5, 6, 70, 30).In(kA)},
      {Element(kC, COM_CreateLabel).At(0, 0, 90, 10).In(kA)}},
     {10, 20, 100, 56},
     {10, 20, 100, 56}},
    {"a panel as high as its text, which needs fewer lines in a wider one",
     {{sample::Panel(kA).At(10, 20, 300, 5).Anchored({.right = Anchor::MovesAlong, .bottom = Anchor::FitsContent})},
      {B(0, 0, 300, 10).In(kA).Anchored({.right = Anchor::MovesAlong, .bottom = Anchor::FitsContent}),
       {120, 100},
       true}},
     {10, 20, 310, 60},
     {10, 20, 410, 50}},

    {"at a line behind the widest of some",
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {Line(kBehindTheLast, 3, {kC, kC + 1})},
      {Element(kC, COM_CreateLabel).At(10, 0, 60, 20)},
      {Element(kC + 1, COM_CreateLabel).At(10, 30, 0, 20).Anchored({.right = Anchor::FitsContent}), {90, 15}}},
     {108, 0, 158, 20},
     {108, 0, 158, 20}},
    {"at a line before the first of some",
     {{A(0, 0, 50, 20).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {Line({}, 0, {kC, kC + 1})},
      {Element(kC, COM_CreateLabel).At(40, 0, 60, 20)},
      {Element(kC + 1, COM_CreateLabel)
           .At(20, 30, 60, 20)
           .Anchored({.left = Anchor::MovesAlong, .right = Anchor::MovesAlong})}},
     {20, 0, 70, 20},
     {40, 0, 90, 20}},
    {"at a line of hidden elements",
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {Line(kBehindTheLast, 3, {kC})},
      {Element(kC, COM_CreateLabel).At(10, 0, 60, 20).Hidden()}},
     {5, 0, 55, 20},
     {5, 0, 55, 20}},
    {"at a line that follows itself",
     {{A(5, 0, 50, 20).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = Anchor::KeepsSize})},
      {Line({}, 3, {kB, kB, kA})}},
     {8, 0, 58, 20},
     {8, 0, 58, 20}},
};

// The text that wraps covers 120 * 100 = 12000, so it needs a height of 40 in a width of 300, and
// of 30 in a width of 400. This is why its panel ends at 60 and then at 50, although the form
// grows.
TEST(Geometry, EdgesFollowWhatTheyHangOn)
{
    TestStage stage;
    RegisterAll();
    TestFrame frame;
    // The controller holds a pointer to the frame. Declared after it, the controller is destroyed
    // first, and the stage goes last of all.
    C_DeskFrontController controller(&frame, 0);
    // Set before the first record is read, because the elements are written by sample, which has
    // its own protocol version.
    controller.SetProtocolVersion(sample::kProtocol);
    for (const S_Case& row : kCases) {
        // Not deleted here: Close takes the form from the controller's list and has the left forms
        // deleted. The reference must not be used after that.
        BareForm& form = *new BareForm(controller, 400, 300);
        C_Client__Element* first = nullptr;
        for (const S_Bare& element : row.elements) {
            C_Client__Element& added = form.Add(element);
            // Keeps the element under test while the others of the row are added.
            first = first ? first : &added;
        }
        form.LayOut(400, 300);
        EXPECT_EQ(first->GetLayout().GetRect(), row.before) << row.name;
        // The same elements again, without new records. The growth must count from the places that
        // the server sent.
        form.LayOut(500, 400);
        EXPECT_EQ(first->GetLayout().GetRect(), row.after) << row.name << ", in a larger form";
        // Each row ends with its form gone, so the next one can use the ids 100, 101 and 200
        // again.
        form.Close();
    }
}

// The server may swap the edge that holds without sending the places or the limit again. Both
// layouts are 150 wide: first 10 to 160 from the left edge, then 240 to 390 from the right one.
TEST(Geometry, ALargestSizeHoldsWhenTheOtherEdgeStays)
{
    TestStage stage;
    RegisterAll();
    TestFrame frame;
    C_DeskFrontController controller(&frame, 0);
    controller.SetProtocolVersion(sample::kProtocol);
    BareForm& form = *new BareForm(controller, 400, 300);
    C_Client__Element& element = form.Add(
        {A(10, 0, -10, 20)
             .Anchored(
                 {.left = {Anchor::FixNearEdgeOf, kForm}, .right = {Anchor::FarEdgeOf, kForm}, .maximumWidth = 150})});
    form.LayOut(400, 300);
    EXPECT_EQ(element.GetLayout().GetRect(), (S_Rect4{10, 0, 160, 20}));

    // Says that only the modes follow in the group. The ids, distances and limits of the element
    // must survive the update.
    constexpr int32_t kOnlyModes = 1;
    // Names no element for its edges, since GetModes is all that is sent of it. The edges still
    // hang on kForm, as the right edge at 400 - 10 = 390 shows.
    const sample::S_Anchoring other{.left = Anchor::NearEdgeOf, .right = Anchor::FixFarEdgeOf};
    C_Buffer written;
    sample::WriteInt32s(written, {kAnchoringGroup, kOnlyModes, other.GetModes()});
    C_Buffer update = written; // a copy that is read from its beginning
    element.ApplyServerUpdate(update);
    // The rectangle is looked at only after another layout, which applies the new modes.
    form.LayOut(400, 300);
    EXPECT_EQ(element.GetLayout().GetRect(), (S_Rect4{240, 0, 390, 20}));
    form.Close();
}

// Each edge is told in the unit in which the server placed it.
TEST(Geometry, TheServerHearsWhereTheUserPutsAnElement)
{
    TestStage stage;
    RegisterAll();
    TestFrame frame;
    C_DeskFrontController controller(&frame, 0);
    controller.SetProtocolVersion(sample::kProtocol);
    // Edges, not sizes. Every element starts at 10 20 60 60: kMoved keeps the size of 50 x 40 and
    // shifts it by 15 and 5, while kSized makes it 85 x 50.
    constexpr S_Rect4 kMoved{25, 25, 75, 65}, kSized{5, 20, 90, 70};
    const struct
    {
        const char* name;
        Element element; // at 10, 20 with the size 50 x 40
        // wanted is in pixels of the form, told is in the units of the element's anchors. In parts
        // of a form 400 wide, the edges 5 and 90 are told as 1250 and 22500. Beside B, which
        // reaches from 100 to 120, they are told as 5 - 100 = -95 and 90 - 120 = -30. For a plain
        // element the last two are its width and height, 85 and 50. A right edge that keeps its
        // size is told with the former 50, whatever the user drags.
        S_Rect4 wanted, told;
    } cases[] = {
        {"stays, moved", A(10, 20, 50, 40), kMoved, {25, 25, 50, 40}},
        {"stays, sized", A(10, 20, 50, 40), kSized, {5, 20, 85, 50}},
        {"moves along",
         A(10, 20, 50, 40)
             .Anchored({.left = Anchor::MovesAlong,
                        .top = Anchor::Proportional,
                        .right = Anchor::MovesAlong,
                        .bottom = Anchor::FixProportional}),
         kSized,
         {5, 20, 85, 50}},
        {"in parts of the form",
         A(2500, 20, 15000, 40).Anchored({.left = Anchor::PartOfContainer, .right = Anchor::FixPartOfContainer}),
         kSized,
         {1250, 20, 22500, 50}},
        {"beside another",
         A(-90, 20, -60, 40).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = {Anchor::FixFarEdgeOf, kB}}),
         kSized,
         {-95, 20, -30, 50}},
        {"beside another, moved",
         A(-90, 20, -60, 40).Anchored({.left = {Anchor::NearEdgeOf, kB}, .right = {Anchor::FixFarEdgeOf, kB}}),
         kMoved,
         {-75, 25, -45, 40}},
        {"at the borders of the form",
         A(10, 20, -340, 40).Anchored({.left = {Anchor::FixNearEdgeOf, kForm}, .right = {Anchor::FarEdgeOf, kForm}}),
         kSized,
         {5, 20, 310, 50}},
        {"with a size of its own, moved",
         A(10, 20, 50, 0).Anchored({.right = {Anchor::NearEdgeOf, kA}, .bottom = {Anchor::FixFarEdgeOf, kB}}),
         kMoved,
         {25, 25, 50, 5}},
        {"with a size of its own, sized",
         A(10, 20, 50, 40).Anchored({.right = {Anchor::NearEdgeOf, kA}}),
         kSized,
         {5, 20, 80, 50}},
        {"with a fixed size", A(10, 20, 50, 40).Anchored({.right = Anchor::KeepsSize}), kSized, {5, 20, 50, 50}},
    };
    for (const auto& row : cases) {
        BareForm& form = *new BareForm(controller, 400, 300);
        const C_Client__Element& element = form.Add({row.element});
        // Stands at 100 to 120 across and 30 to 60 down. The rows that hang on kB count from these
        // edges; the others ignore it.
        form.Add({B(100, 30, 20, 30)});
        form.LayOut(400, 300);
        // All rows have to start from the same rectangle, whatever their units, or kMoved and
        // kSized would not mean the same change in each of them.
        EXPECT_EQ(element.GetLayout().GetRect(), (S_Rect4{10, 20, 60, 60})) << row.name;
        EXPECT_EQ(GetGeometryValues(element, row.wanted), row.told) << row.name;
        form.Close();
    }
}

// The form is as high as its panel needs, and the panel grows along with the form.
TEST(Geometry, FormsComeToRestWhenTheirContentFollowsThem)
{
    // The root panel of the note has the id 301, one more than its form, and the update below is
    // addressed to it.
    constexpr int32_t kNote = 300, kText = 310;
    constexpr uint32_t kAnchoring = 0x10;
    const TestStage stage;
    // This test needs real windows, so a whole client runs against a server that plays these
    // commands. The note is shown first, and its root panel is changed only afterwards.
    const sample::Server server(
        sample::Commands()
            .Show(sample::Form(100, "Main"))
            .Show(sample::Form(kNote, "Note")
                      .Size(300, 200)
                      .Add(sample::Label(kText + 1, "A long line").At(10, 10, 200, 20))
                      .Add(sample::Panel(kText).At(10, 40, 100, 60).Anchored({.bottom = Anchor::MovesAlong})))
            .Change(sample::Update(kNote).Set(kNote + 1, {kAnchoring, [](C_Buffer& buffer) {
                                                              buffer.WriteInt32(-1);
                                                              // Closes the circle: the root panel becomes as high
                                                              // as its content, while the bottom of the panel
                                                              // kText moves along with the root panel. If each
                                                              // growth caused the next one, the form would never
                                                              // come to rest.
                                                              const sample::S_Anchoring fits{.bottom =
                                                                                                 Anchor::FitsContent};
                                                              fits.Write(buffer, false);
                                                          }})));
    ClientRun run(server);
    C_Client__Form& form = *run.Find(kText).GetForm();
    CWnd& window = *form.GetFormWindow();
    const CRect former = window.WindowRect();
    // Asks for the geometry once more, when everything is in place already. Only the size is
    // compared, since another round must not let the window grow or shrink.
    form.SetPendingGeometry();
    EXPECT_EQ(window.WindowRect().Size(), former.Size());

    // The bar of a narrow window stands below the content and not before its last lines.
    window.MoveWindow(former.left, former.top, 150, former.Height());
    // The label reaches from 10 to 210, so a window 150 wide needs the horizontal bar. That bar
    // takes some of the height, which must not make a vertical one necessary.
    const auto style = static_cast<DWORD>(GetWindowLong(form.GetRootPanel()->GetHwnd(), GWL_STYLE));
    // Masking both bits and comparing with one of them checks two things: the horizontal bar is
    // there and the vertical one is not.
    EXPECT_EQ(style & (WS_HSCROLL | WS_VSCROLL), DWORD{WS_HSCROLL});
}

} // namespace
} // namespace client
