// Servers of every age describe the same form in their own words, hear the click, and change it.

#include "tests/control/client_run.h"

#include "base/archived_values.h"

#include "platform/system/system_values.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::S_Event;
using sample::Server;

namespace {

constexpr int32_t kForm = 100, kRootPanel = 101, kLabel = 201, kButton = 205, kText = 206, kNumber = 207,
                  kGroupBox = 208, kMenuBar = 209, kPanel = 210, kPicture = 211, kRadio = 212;

constexpr int32_t kNotSet = static_cast<int32_t>(0xFC000000); // a colour

// Writes what a server of that age knows, and leaves out the rest.
class Writer
{
public:
    explicit Writer(int32_t protocol)
        : mProtocol(protocol)
    {
    }

    Writer& Int32(std::initializer_list<int32_t> values, int32_t since = 0)
    {
        for (const int32_t value : values) {
            if (mProtocol >= since)
                mBuffer.WriteInt32(value);
        }
        return *this;
    }
    Writer& Int16(std::initializer_list<int32_t> values, int32_t since = 0)
    {
        for (const int32_t value : values) {
            if (mProtocol >= since)
                mBuffer.WriteInt16(value);
        }
        return *this;
    }
    Writer& Int8(int32_t value)
    {
        mBuffer.WriteInt8(value);
        return *this;
    }
    Writer& Text(const char* text, int32_t since = 0)
    {
        if (mProtocol >= since)
            mBuffer.WriteStringKindA(text);
        return *this;
    }
    Writer& Double(double value)
    {
        mBuffer.WriteDouble(value);
        return *this;
    }
    Writer& Name(int32_t since)
    {
        if (mProtocol >= since)
            mBuffer.WriteStringA({});
        return *this;
    }
    Writer& Events(int32_t mask) { return mProtocol >= 615 ? Int32({mask}) : Int16({mask}); }
    Writer& Menu() { return mProtocol >= 700 ? Int16({0, 0, 0}) : *this; }
    Writer& OldMenu() { return mProtocol < 700 ? Int32({0}).Int16({0}, 600) : *this; }
    Writer& StyleSheet()
    {
        if (mProtocol >= 811)
            C_FLib__StyleSheet().WriteNested(mBuffer);
        return *this;
    }
    Writer& Shortcuts() { return Int32({0}).Int32({-1}, 230); }

    // The record that all elements begin with.
    Writer& Element(int32_t id, uint16_t type, int32_t y)
    {
        Int32({id})
            .Int16({type})
            .Int32({kRootPanel, id})
            .Int32({7}, 232)
            .Name(542)
            .Int32({10, y, 150, 24})
            .Int16({0}, 610);
        Int32({-1, -1, -1}).Int32({kNotSet}, 802).Int32({5}).Events(0).Int8(0).Menu().Text("A tip").Int16({1, -1});
        Int32({-1}).Shortcuts().Name(861).Int32({-1}, 706).Int32({0}, 606);
        return Int32({0}, 193).Int32({0}, 702);
    }
    // The record that all changes begin with; -1 stands for everything.
    Writer& Change(int32_t id, int32_t groups)
    {
        Int32({id, groups});
        if (groups == -1)
            Int32({kRootPanel}, 901);
        Int32({-1, -1, -1}).Int32({kNotSet}, 802).Int32({5});
        Int32({20, 100, 150, 24}).Int32({20, 100, 150, 24}).Int8(0);
        if (groups == -1)
            Menu().OldMenu();
        Text("Another tip").Int16({1, -1}).Int32({-1}).Shortcuts();
        return Int32({-1, 0}, 706).Int32({0}, 193).Int32({0}, 702);
    }
    C_Buffer Nested() const
    {
        C_Buffer outer;
        outer.WriteBlob(mBuffer);
        return outer;
    }

private:
    const int32_t mProtocol;
    C_Buffer mBuffer;
};

C_Buffer MakeForm(int32_t protocol)
{
    Writer form(protocol);
    form.Int32({kForm, 0}).Events(0).Int32({0x2000, 0, 0, 300, 200});
    form.Int16({0, 1}).Int32({50, 60, 300, 200, 50, 60, 0, 0}).Text("Order");
    form.Menu();
    if (protocol < 700)
        form.Int16({COM_HasNoMenu});
    form.Int16({COM_HasNoToolbar, 0})
        .Int32({-1}, 219)
        .Text("")
        .Int32({-1})
        .Int8(2)
        .Int32({-1})
        .Int8(0)
        .Int32({0})
        .Shortcuts();
    form.Int32({0}, 523).Int32({0, 9});
    form.Element(kMenuBar, COM_CreateMenubarWidget, 160).OldMenu().Int32({-1, -1, -1, -1, -1, kNotSet});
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

C_Buffer MakeChange(int32_t protocol)
{
    constexpr int32_t kCommonAndCaption = 0x1BFF0; // without container and menu
    Writer change(protocol);
    change.Int32({kForm, 0, 0}).Int32({0}, 523).Int32({0, 2});
    change.Change(kMenuBar, -1).Int32({-1, -1, -1, -1, -1, kNotSet});
    return change.Change(kLabel, kCommonAndCaption).Text("Saved").Nested();
}

TEST(OldServers, ShowAFormAndChangeItWhenItIsUsed)
{
    for (const int32_t protocol : {1021, 900, 801, 705, 614, 541, 509, 506, 257, 229, 219, 170}) {
        SCOPED_TRACE(protocol);
        TestStage stage;
        Server server(Commands().Fonts({"Arial 8"}).Raw(COM_CreateDialog, MakeForm(protocol)),
                      [protocol](const S_Event& event, Commands& commands) {
                          if (event.code == COM_PB_Clicked)
                              commands.Raw(COM_UpdateDialog, MakeChange(protocol));
                      },
                      {.protocol = protocol});
        ClientRun run(server);
        ASSERT_TRUE(run.HasStarted());
        const C_Client__Element* label = run.Controller().FindElement(kLabel);
        ASSERT_TRUE(label);
        EXPECT_EQ(label->GetLabelText(), u"Customer");
        EXPECT_EQ(label->GetTooltipText(), u"A tip");
        EXPECT_EQ(run.Controller().FindElement(kText)->GetText(), u"Anna");
        EXPECT_EQ(run.Controller().FindElement(kNumber)->GetText(), u"7");

        RECT group;
        GetWindowRect(run.Controller().FindElement(kGroupBox)->GetHwnd(), &group);
        const bool hasLine = Screen().Pixel({group.left, group.bottom - 10}) != GetSysColor(COLOR_BTNFACE);
        EXPECT_EQ(hasLine, protocol < 176) << "the system draws the frames of the oldest";

        Screen().Click("Save");
        Screen().Run();
        EXPECT_EQ(label->GetLabelText(), u"Saved");
        EXPECT_EQ(label->GetTooltipText(), u"Another tip");
        EXPECT_EQ(label->GetLayout().border[kTop], 100);
    }
}

} // namespace
