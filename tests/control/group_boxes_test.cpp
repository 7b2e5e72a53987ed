// Both kinds of group boxes contain elements, and draw their frames around them.

#include "tests/client_run.h"

#include "sample/elements/table.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::GroupBox;
using sample::Label;
using sample::Server;
using sample::Update;

namespace group_boxes_test {

// Writes the content of a group container by hand: four numbers of 4 bytes, two of 2 and one of 4,
// 24 bytes in all. If the client reads another amount, the elements behind it in the form start at
// the wrong byte.
Element GroupPanel(int32_t id, uint16_t type)
{
    return Element(id, type).Own([](C_Buffer& buffer) {
        for (const int32_t value : {-1, -1, -1, 0})
            buffer.WriteInt32(value);
        buffer.WriteInt16(0); // no snap points
        buffer.WriteInt16(0);
        buffer.WriteInt32(7); // not used
    });
}

// The function given to Own keeps its own copy of the text, because it may run after Border has
// returned.
Element Border(int32_t id, std::string text)
{
    return Element(id, COM_CreateGroupboxV12Border).Own([text](C_Buffer& buffer) {
        buffer.WriteStringAutoU(sample::Text(text), true);
    });
}

// Compares the places of real windows for both kinds of groups, then changes border 211 in steps:
// caption, font, no frame, removal. The steps build on each other, so their order matters.
TEST(GroupBoxes, FramesStandAroundTheirElements)
{
    TestStage stage;
    const Form form = Form(100, "Groups")
                          .Add(GroupPanel(200, COM_CreateGroupboxPanel).At(10, 10, 180, 120))
                          .Add(GroupBox(201, "Address").In(200).At(0, 0, 50, 50).Framed())
                          .Add(Label(202, "Street").In(200).At(10, 25, 100, 20))
                          .Add(GroupPanel(210, COM_CreateGroupboxV12).At(200, 10, 180, 120))
                          .Add(Border(211, "  Payment ").In(210).Framed())
                          .Add(Label(212, "Cash").In(210).At(10, 5, 100, 20))
                          .Add(Label(220, "Below").At(10, 140, 100, 20));
    Server server(Commands().Show(form));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());

    // Gives screen coordinates. The checks therefore use differences, which do not depend on where
    // the form stands.
    const auto place = [&run](int32_t id) {
        RECT rect;
        GetWindowRect(run.WindowOf(id), &rect);
        return CRect(rect);
    };
    // Takes a picture for a person to look at, if the environment variable PICTURE is set.
    if (const char* picture = getenv("PICTURE"))
        Screen().Picture(picture);
    EXPECT_EQ(place(201), place(200)) << "the group box fills its panel";
    // The frame covers the whole panel, yet a point in its middle must lead to the panel.
    EXPECT_EQ(run.Controller().FindForm(100)->ElementFromPoint(place(201).CenterPoint()), &run.Find(200))
        << "nothing happens to the frame itself";
    // The label stands at 140 and the panel at 10, so 130 lie between them. Wrongly read panel
    // content would spoil this.
    EXPECT_EQ(place(220).top - place(200).top, 130) << "what follows the panels is read in full";
    // The label is placed at 10, 5 within its group. What remains after subtracting these is the
    // room that the frame takes at the left and the caption at the top.
    const int frame = place(212).left - place(210).left - 10;
    const int caption = place(212).top - place(210).top - 5;
    EXPECT_EQ(frame, 2);
    EXPECT_GT(caption, 8) << "the caption takes room from the content";
    EXPECT_EQ(WindowText(run.WindowOf(210)), u"  Payment ");

    // Measured while the caption is "  Payment ". An empty caption must move the label away from
    // here, and "Paid" must bring it back.
    const int textTop = place(212).top;
    for (const bool hasCaption : {false, true}) {
        const auto writeCaption = [hasCaption](C_Buffer& buffer) {
            buffer.WriteStringAutoU(sample::Text(hasCaption ? "Paid" : ""), true);
        };
        run.Take(Update(100).Set(211, {0x10000, writeCaption}));
        Screen().Run();
        EXPECT_EQ(place(212).top == textTop, hasCaption) << "only captions need room";
    }

    constexpr uint32_t kFontGroup = 0x2000;
    const auto writeFont = [](C_Buffer& buffer) {
        buffer.WriteInt16(2);
        buffer.WriteInt16(-1);
    };
    // The fonts go ahead of the change in the same commands, so that they are known when the
    // border refers to them.
    server.Send(
        Commands().Fonts({"Open Sans 8", "Open Sans 24"}).Change(Update(100).Set(211, {kFontGroup, writeFont})));
    Screen().Wait(1100); // the next heartbeat fetches it
    EXPECT_GT(place(212).top, textTop) << "a larger caption";

    // The new attributes replace the old ones and leave out the frame, so the label returns to its
    // plain offset of 5.
    server.Send(Commands().Change(Update(100).Attributes(211, Element::kEnabled | Element::kVisible)));
    Screen().Wait(1100); // the next heartbeat fetches it
    EXPECT_EQ(place(212).top - place(210).top, 5) << "without a frame there is no room for one";
    // The removal and the new caption share one update, so the caption shows that the client reads
    // on after removing the border.
    server.Send(Commands().Change(Update(100).Remove(211).Caption(212, "Cash only")));
    Screen().Wait(1100); // the next heartbeat fetches it
    EXPECT_EQ(run.Find(212).GetLabelText(), u"Cash only");
}

TEST(GroupBoxes, WithoutACaptionHaveTheirFrameAtTheTop)
{
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Groups")
                                            .Add(GroupPanel(200, COM_CreateGroupboxPanel).At(10, 10, 180, 120))
                                            .Add(GroupBox(201, "").In(200).At(0, 0, 50, 50))));
    ClientRun run(server);
    // The box asks for 50 by 50 but fills its panel of 180 by 120. So column 90 is its middle, and
    // row 60 lies inside as well.
    const auto pixel = [&](LONG y) { return Screen().Pixel(OnScreen(run.WindowOf(201), {90, y})); };
    EXPECT_NE(pixel(0), pixel(4));
    EXPECT_EQ(pixel(4), pixel(60)) << "inside";
}

// A raised frame is lighter at the left and darker at the right than the area between. The box is
// 100 wide, so columns 0 and 99 are its edges and 50 is its middle.
TEST(GroupBoxes, AboveTheCaptionsOfATableAreRaisedLikeThem)
{
    constexpr sample::Look<GroupBox> kFrame = GroupBox::kColouredFrame;
    const TestStage stage;
    GroupBox box(221, "");
    box.In(220).At(0, 0, 100, 40).Without(kFrame).With(kFrame); // without a colour of its own
    const Server server(Commands().Show(Form(100, "Stock")
                                            .Add(sample::Table(200, 1).At(10, 10, 300, 150))
                                            .Add(sample::TextColumn(210, "Article", 200, {"Tea"}).In(200))
                                            .Add(sample::Panel(220).In(210).At(0, 0, 100, 40))
                                            .Add(box)));
    ClientRun run(server);
    // Comparing the red part alone is enough to tell lighter from darker in shades of grey.
    const auto light = [&](LONG x) { return GetRValue(Screen().Pixel(OnScreen(run.WindowOf(221), {x, 20}))); };
    EXPECT_GT(light(0), light(50));
    EXPECT_LT(light(99), light(50));
}

// The panels start with 5 by 5 and have to grow until the label fits inside the frame.
TEST(GroupBoxes, HaveRoomForWhatTheyHold)
{
    constexpr sample::Anchor kFits = sample::Anchor::FitsContent;
    const auto panel = [](int32_t id, uint16_t type) {
        return GroupPanel(id, type).At(10, 10, 5, 5).Anchored({.right = kFits, .bottom = kFits});
    };
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Groups")
                                            .Add(panel(200, COM_CreateGroupboxPanel))
                                            .Add(GroupBox(201, "Address").In(200).At(0, 0, 50, 50).Framed())
                                            .Add(Label(202, "Street").In(200).At(10, 25, 100, 20))
                                            .Add(panel(210, COM_CreateGroupboxV12))
                                            .Add(Border(211, "Payment").In(210).Framed())
                                            .Add(Label(212, "Cash").In(210).At(10, 5, 100, 20))));
    ClientRun run(server);
    for (const int32_t group : {200, 210}) {
        CRect box, label;
        GetWindowRect(run.WindowOf(group), &box);
        // Each label has the number of its group plus 2: 202 belongs to 200, and 212 to 210.
        GetWindowRect(run.WindowOf(group + 2), &label);
        // The remaining 2 in both directions are the width of the frame, so the panel is neither
        // too small nor too large.
        EXPECT_EQ(box.BottomRight() - label.BottomRight(), CSize(2, 2)) << group;
    }
}

// The fields are neighbours of the frame, not its children, and lie within its area. One is
// created before the frame and one is added afterwards, so both orders are covered.
TEST(GroupBoxes, AFrameCoversNoFieldThatStandsInIt)
{
    constexpr int32_t kFirst = 202, kLater = 203;
    // A COLORREF has blue in the highest of its three bytes: 80 is blue, and the two FF are green
    // and red.
    constexpr COLORREF kYellow = 0x80FFFF;
    const auto field = [](int32_t id, int32_t y) {
        return sample::MaskEdit(id, "").At(20, y, 90, 20).Colours(0, kYellow);
    };
    TestStage stage;
    Server server(Commands().Show(Form(100, "Groups")
                                      .Add(sample::PushButton(204, "Save").At(10, 120, 80, 24)) // has the keyboard
                                      .Add(field(kFirst, 30))
                                      .Add(GroupBox(201, "Address").At(10, 10, 200, 100).Framed())));
    ClientRun run(server);
    run.Take(Update(100).Add(field(kLater, 60)));
    // The fields are empty, so their centre shows the background and no text.
    for (const int32_t id : {kFirst, kLater})
        EXPECT_EQ(Screen().Pixel(CWnd::FromHandle(run.WindowOf(id))->WindowRect().CenterPoint()), kYellow) << id;
}

// A frame can't have the focus. The field keeps it, and the text that is typed there must not get lost.
TEST(GroupBoxes, FocusingAFrameKeepsTheTypedText)
{
    constexpr int32_t kField = 202, kSave = 203;
    TestStage stage;
    Server server(Commands().Show(Form(100, "Groups")
                                      .Add(GroupPanel(210, COM_CreateGroupboxV12).At(10, 10, 180, 120))
                                      .Add(Border(211, "Payment").In(210).Framed())
                                      .Add(sample::MaskEdit(kField, "").At(200, 10, 90, 20))
                                      .Add(sample::PushButton(kSave, "Save").At(200, 40, 80, 24))));
    ClientRun run(server);
    const HWND field = run.WindowOf(kField);
    Screen().Click(field).Type(u"te");
    server.Send(Commands().Change(Update(100).Focus(211)));
    // Fetches the focus command now, between "te" and "a". If the frame took the focus, the last
    // letter would not reach the field.
    run.Controller().SendHeartbeat(true);
    Screen().Run().Type(u"a").Click("Save");
    sample::S_Event event;
    // Other events, such as those for the focus, may come first. Code -1 ends the loop too, so a
    // missing update fails the comparison below instead of blocking the test.
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != -1);
    EXPECT_EQ(event.GetText(), "tea");
}

} // namespace group_boxes_test
