// The lamp is the example in src/README.md that explains how to add a kind of element. Here that code is compiled and
// used.

#include "forms/element_commands.h"
#include "forms/element_kinds.h"
#include "forms/window_element.h"
#include "graphics/drawing/frames.h"

#include "tests/client_run.h"
#include "tests/data.h"

#include <gtest/gtest.h>

#include <sstream>

namespace client {
namespace {

// The client's side of the lamp. Its code is also in the readme, and TheReadmeHasTheSameCode looks
// up each code line from there in this file, so both must be changed together.
class C_Feme_Lamp : public T_WindowElement<CWnd>
{
public:
    C_Feme_Lamp(C_Buffer& reader, C_Client__Form* form)
        : T_WindowElement(reader, form, true)
    {
    }
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override { CreateWindowOfClass(nullptr, 0, GetId()); }
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void TurnOn(bool on);
    void QueryOn(C_Buffer& answer) { answer.WriteInt32(mbIsOn); }

protected:
    void OnPaint() override;
    void OnLButtonDown(UINT, CPoint) override { SendSelectTrigger(); }

private:
    // Black until a record or an update brings the light group.
    COLORREF mLight = 0;
    bool mbIsOn = true;
};

constexpr uint32_t kLightGroup = 0x10000;

// The switch and the query can share the number 216, since one arrives as a command and the other
// as a question.
constexpr S_WidgetCommand kLampCommands[] = {
    Switch<&C_Feme_Lamp::TurnOn>(216),
    Query<&C_Feme_Lamp::QueryOn>(216),
};
// constinit makes the compiler reject a table that would need code at startup, so it is ready
// before any other static object is constructed.
constinit const S_WidgetCommands C_Feme_Lamp::kCommands{kLampCommands};

void C_Feme_Lamp::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The color is in the buffer only if its bit is set. Reading it without the bit would take
    // bytes that belong to something else.
    if (groups & kLightGroup)
        reader.ReadUInt32(mLight);
    // FALSE leaves out erasing the background, which would only flicker, since OnPaint fills the
    // whole client area.
    Invalidate(FALSE);
}

void C_Feme_Lamp::TurnOn(bool on)
{
    mbIsOn = on;
    Invalidate(FALSE);
}

void C_Feme_Lamp::OnPaint()
{
    // Needed for more than drawing: CPaintDC marks the window as painted, and without it Windows
    // would keep sending WM_PAINT.
    CPaintDC dc(this);
    FillSolid(dc.m_hDC, ClientRect(), mbIsOn ? mLight : GetBackColor());
}

// Has to run before a client reads a record of type COM_CreateLamp, so the test calls it ahead of
// the server and the run.
void RegisterLamp()
{
    constexpr auto kLeaf = ContainerKind::None;
    static constexpr S_ElementType kTypes[] = {
        Kind<C_Feme_Lamp>(COM_CreateLamp, "Lamp", kLeaf, kOneTabStop),
    };
    RegisterElementTypes(kTypes);
}

} // namespace
} // namespace client

namespace sample {
namespace {

// The server's side of the lamp. WriteOwnFields writes one 32-bit number, which
// C_Feme_Lamp::ReadGroups reads as the color; a further field has to be added to both, in the same
// order.
class Lamp : public ElementOf<Lamp>
{
public:
    static constexpr Report<Lamp> kClicks{0x4};

    Lamp(int32_t id, int32_t light)
        : ElementOf(id, client::COM_CreateLamp)
        , mLight(light)
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const { buffer.WriteInt32(mLight); }

private:
    int32_t mLight;
};

} // namespace
} // namespace sample

namespace client {
namespace {

TEST(Lamp, FollowsTheCommandsOfTheServer)
{
    // Green is the middle byte, so the number means the same color whether red or blue comes
    // first.
    constexpr int32_t kGreen = 0x00FF00, kLamp = 201, kBehind = 202;
    constexpr uint32_t kCommandGroup = 0x8000;
    constexpr int32_t kTurnOn = 216, kEnd = -1;
    RegisterAll();
    RegisterLamp();
    TestStage stage;
    sample::Server server(
        sample::Commands().Show(sample::Form(100, "Machine")
                                    .Add(sample::Lamp(kLamp, kGreen).At(10, 10, 40, 40).Reports(sample::Lamp::kClicks))
                                    .Add(sample::Label(kBehind, "Behind it").At(10, 60, 80, 20))));
    ClientRun run(server);
    C_Client__Element* const lamp = run.Controller().FindElement(kLamp);
    ASSERT_TRUE(lamp && run.Controller().FindElement(kBehind));
    const POINT middle = TestScreen::Place(lamp->GetHwnd()).point;
    EXPECT_EQ(Screen().Pixel(middle), COLORREF{kGreen});

    Screen().Click(middle);
    // The order matters: the click first moves the focus to the lamp, and only then reports the
    // selection.
    EXPECT_EQ(server.NextEvent().code, COM_SetFocus);
    EXPECT_EQ(server.NextEvent().code, COM_SelectTrigger);

    server.Send(
        sample::Commands().Change(sample::Update(100).Set(kLamp, {kCommandGroup, [](C_Buffer& buffer) {
                                                                      // The list has the command alone, with the end mark
                                                                      // right behind it, and the lamp is expected to be
                                                                      // off afterwards.
                                                                      sample::WriteInt32s(buffer, {kTurnOn, kEnd});
                                                                  }})));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    // An unlit lamp is filled with its background color, so it is enough that the green is gone.
    EXPECT_NE(Screen().Pixel(middle), COLORREF{kGreen});
    C_Buffer question;
    const C_Buffer answer = AnswerQuery(*lamp, kTurnOn, question);
    // The fallback is -1, so an empty answer isn't mistaken for the 0 of a lamp that is off.
    EXPECT_EQ(C_Buffer(answer).ReadInt32Or(-1), 0);
}

// Checks one direction only: each code line of the readme section must occur somewhere in this
// file, in whatever order. Lines that are only here are not reported.
TEST(Lamp, TheReadmeHasTheSameCode)
{
    const std::string built = ReadTestData("control/lamp_test.cpp");
    std::string readme = ReadTestData("../src/README.md");
    // If the heading is missing, find returns npos and the whole text is erased. The loop then
    // sees no code, and the count at the end makes the test fail.
    readme.erase(0, readme.find("## Add a kind of element"));
    std::istringstream lines(readme.substr(0, readme.find("\n## ", 1)));
    bool isCode = false;
    int32_t count = 0;
    for (std::string line; std::getline(lines, line);) {
        // Indentation is ignored, as it may differ between the two. A line of spaces becomes empty
        // and is skipped below.
        line.erase(0, line.find_first_not_of(' '));
        // A fence for C++ turns the comparison on, and any other fence turns it off, be it a
        // closing one or the start of another language.
        if (line.starts_with("```"))
            isCode = line == "```cpp";
        else if (isCode && !line.empty()) {
            EXPECT_NE(built.find(line), std::string::npos) << line;
            ++count;
        }
    }
    // Guards against a test that passes because it found hardly any code to compare.
    EXPECT_GT(count, 40);
}

} // namespace
} // namespace client
