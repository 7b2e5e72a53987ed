// Servers of all versions describe the same form in their own format, get the click, and change the form.

#include "tests/client_run.h"
#include "tests/control/asking.h"
#include "tests/control/old_records.h"

#include "platform/system/system_values.h"
#include "table/display_texts.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::S_Event;
using sample::Server;

namespace old_servers_test {

// The root panel of the form has the id 101, so the elements start well above it.
constexpr int32_t kForm = 100, kLabel = 201, kButton = 205, kText = 206, kNumber = 207, kGroupBox = 208, kMenuBar = 209,
                  kPanel = 210, kPicture = 211, kRadio = 212;

// Builds the form for one protocol. After the common record of each element come the fields of its
// type, and a field too many or too few would shift everything behind it.
C_Buffer MakeForm(int32_t protocol)
{
    Writer form(protocol);
    // The 9 must equal the number of Element calls below.
    form.Form(kForm, 9);
    // From 700 on, OldMenu writes nothing here, and the bar has just the empty menu of its common
    // record.
    form.Element(kMenuBar, COM_CreateMenubarWidget, 190)
        .OldMenu("&File", "&Open", 7)
        .Int32({-1, -1, -1, -1, -1, kNotSet});
    form.Element(kPanel, COM_CreatePanel, 160).Int32({-1, -1, -1, 0}).Int16({0, 0}, 851);
    form.Element(kPicture, COM_CreateGrafik, 160).Int32({-1, -1, -1, 0}, 165).Int16({0, 0}, 851);
    form.Int32({-1}).Int32({-1}, 519).Int32({-1}, 701);
    form.Element(kRadio, COM_CreateRadioButton, 160).Int32({0, 0, 0, 0}, 813).Text("Cash").Int32({1}).StyleSheet();
    form.Element(kText, COM_CreateMaskEdit, 70).Int32({1, 1, 1, 1}, 768).Int32({0}).Text("Anna").Text("Name", 258);
    form.Int32({-1, -1}, 510);
    form.Element(kNumber, COM_CreateNumFormatEdit, 100).Int32({1, 1, 1, 1}, 768).Double(7).Int32({0}).Text("", 258);
    form.Text("none", 507).Int16({0}, 507).Int32({-1, -1}, 510);
    form.Element(kLabel, COM_CreateLabel, 10).Int32({0, 0, 0, 0}, 808).Text("Customer");
    form.Element(kGroupBox, COM_CreateGroupBox, 130).Text("Payment");
    form.Element(kButton, COM_CreatePushButton, 40).Int32({0, 0, 0, 0}, 906).Int32({0}).Text("Save").Int32({-1});
    return form.Nested();
}

// Builds the answer to the click. It changes two elements: the menu bar with all groups, so that
// the container and menu fields are read too, and the label with a chosen set.
C_Buffer MakeChange(int32_t protocol)
{
    constexpr int32_t kCommonAndCaption = 0x1BFF0; // all common groups except container and menu, and the caption
    Writer change(protocol);
    // The 2 at the end is the number of Change records that follow.
    change.Int32({kForm, 0, 0}).Int32({0}, 523).Int32({0, 2});
    change.Change(kMenuBar, -1).Int32({-1, -1, -1, -1, -1, kNotSet});
    return change.Change(kLabel, kCommonAndCaption).Text("Saved").Nested();
}

TEST(OldServers, ShowAFormAndChangeItWhenItIsUsed)
{
    // Many of these lie on or just below a version where a field begins: 614 has the narrow event
    // mask that ends at 615, 257 lacks the second text of 258, and 229 lacks the shortcut field of
    // 230. The first, 1021, gets all fields.
    for (const int32_t protocol : {1021, 900, 801, 705, 614, 610, 606, 541, 509, 506, 258, 257, 229, 219, 170}) {
        SCOPED_TRACE(protocol);
        TestStage stage;
        C_Buffer tips;
        tips.WriteInt32(2000); // how long they stay
        if (protocol >= since::kTooltipDelays)
            tips.WriteInt32(500); // when they come
        Server server(Commands().Raw(COM_UpdateTooltipDelay, tips).Raw(COM_CreateDialog, MakeForm(protocol)),
                      [protocol](const S_Event& event, Commands& commands) {
                          // The change is sent in answer to the click on "Save", so the form is
                          // first seen and checked as it was created.
                          if (event.code == COM_PB_Clicked)
                              commands.Raw(COM_UpdateDialog, MakeChange(protocol));
                      },
                      {.protocol = protocol});
        ClientRun run(server);
        ASSERT_TRUE(run.HasStarted());
        // The pointer is used again after the change, which must therefore alter the element in
        // place and not create it anew.
        const C_Client__Element* label = run.Controller().FindElement(kLabel);
        ASSERT_TRUE(label);
        EXPECT_EQ(label->GetLabelText(), u"Customer");
        EXPECT_EQ(label->GetTooltipText(), u"A tip");
        // Servers that send no delay must lead to the same 500, so the client has to supply it
        // itself.
        EXPECT_EQ(run.Controller().GetTooltipSettings().delay, 500);
        EXPECT_EQ(run.Find(kText).GetText(), u"Anna");
        EXPECT_EQ(run.Find(kNumber).GetText(), u"7");

        EXPECT_EQ(GetTextDrawingFlags() == DT_NOPREFIX, protocol >= 257) << "the oldest double each & in their tables";

        RECT group;
        GetWindowRect(run.WindowOf(kGroupBox), &group);
        // Looks at the left edge near the bottom, away from the caption at the top. Of the
        // protocols above, 170 alone is below 176 and expects a line here.
        const bool hasLine = Screen().Pixel({group.left, group.bottom - 10}) != GetSysColor(COLOR_BTNFACE);
        EXPECT_EQ(hasLine, protocol < 176) << "the system draws the frames of the oldest";

        // Newer protocols get an empty menu here, so there is no item to choose.
        if (protocol < 700) {
            // The key is queued before the click, so that it comes while the menu is open; O is
            // the marked letter of "&Open".
            Screen().Later([] { Screen().Key('O'); }).Click(OnScreen(run.WindowOf(kMenuBar), {10, 10}));
            S_Event event;
            do
                event = server.NextEvent(300);
            while (event.code != -1 && event.code != COM_MenuItemSelected);
            // If the wait ended with -1, this fails, since no item came.
            EXPECT_TRUE(event.IsMenuItem(7)) << "without a question";
        }

        Screen().Click("Save");
        // Lets the client take in the change that the server sent for the click.
        Screen().Run();
        EXPECT_EQ(label->GetLabelText(), u"Saved");
        EXPECT_EQ(label->GetTooltipText(), u"Another tip");
        // 100 is the second number of the rectangles in the Change record; the label stood at 10
        // before.
        EXPECT_EQ(label->GetLayout().border[kTop], 100);
    }
}

// Servers read exactly the fields that their version knows.
TEST(OldServers, HearAboutTheClientWhatTheyCanRead)
{
    // Opens Ask to this test, which needs it as a plain call; the empty TestBody allows an object
    // of the fixture to be created here.
    struct Desk : Asking
    {
        using Asking::Ask;
        void TestBody() override {}
    } desk;
    using Read = bool (*)(C_Buffer&);
    // -1 stands for a field that could not be read, so a field that really holds -1 fails as well.
    constexpr Read kFlag = [](C_Buffer& answer) { return answer.ReadInt16Or(-1) != -1; };
    constexpr Read kNumber = [](C_Buffer& answer) { return answer.ReadInt32Or(-1) != -1; };
    // 96 dots per inch is what Windows uses at 100 percent; a missing field yields -1 and fails
    // too.
    constexpr Read kDots = [](C_Buffer& answer) { return answer.ReadInt32Or(-1) >= 96; };
    constexpr Read kText = [](C_Buffer& answer) { return answer.SkipMultiString(); };
    constexpr Read kNarrowText = [](C_Buffer& answer) {
        C_StringA text;
        return answer.ReadStringA(text) && text.IsEmpty();
    };
    constexpr Read kWideText = [](C_Buffer& answer) {
        C_StringU text;
        return answer.ReadStringU(text);
    };
    // The rows stand in the order of the fields in the answer, and each reader takes its field out
    // of the buffer. Exchanging two rows would make the later ones read the wrong bytes.
    const struct
    {
        int32_t since;
        std::vector<Read> fields;
    } versions[] = {{0, {kNumber, kText, kText}},
                    {151, {kFlag}},
                    {166, {kFlag}},
                    {264, {kFlag, kFlag}},
                    {531, {kNumber}}, // the length of what a restarted client gets back
                    {550, {kNumber}}, // the number of its notes
                    {602, {kDots, kDots}},
                    {611, {kFlag}},
                    {711, {kFlag}},
                    {760, {kFlag}},
                    {765, {kNarrowText}},
                    {767, {kWideText, kWideText}},
                    {1004, {kWideText, kWideText}}};
    // 1021 reads all groups, 900 all but the last, 500 the first four and 219 the first three.
    for (const int32_t protocol : {1021, 900, 500, 219}) {
        C_Buffer answer = desk.Ask(COM_OOB_SetProtokollVersion, Record(u"Server", protocol, false));
        // For a field the server does not know, the left side is already true, so nothing is read
        // and the buffer stays where it is.
        for (const auto& [since, fields] : versions)
            for (const Read read : fields)
                EXPECT_TRUE(protocol < since || read(answer)) << protocol << ' ' << since;
        // Fields that the server does not know would be left over here.
        EXPECT_EQ(answer.GetBytesLeft(), 0) << protocol;
    }
}

} // namespace old_servers_test
