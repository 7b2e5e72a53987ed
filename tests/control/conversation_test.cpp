// Actions of the user, and the bytes that the server gets for them.

#include "tests/base/hex.h"
#include "tests/client_run.h"

#include "sample/cup_picture.h"

#include "platform/dialog/choices.h"

#include <gtest/gtest.h>

#include <fstream>
#include <unistd.h>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Graphic;
using sample::Label;
using sample::MaskEdit;
using sample::Update;

namespace conversation_test {

// Numbers under which the fixture's server registers its two input patterns. The fields of
// EveryKind() name their pattern by these numbers.
constexpr int32_t kMask = 1, kAmount = 2;

// Its numbers appear in the expected bytes in little-endian hex: form 100 is 64000000, button 201
// is C9000000 and menu bar 210 is D2000000. The order of the elements matters too, because the
// cases walk through the form with the Tab key.
Form EveryKind()
{
    return Form(100, "Order")
        .Menu({{"&File", {{7, "&Open"}, {8, "&Save"}}}})
        .Add(sample::PushButton(201, "Save").At(10, 10, 80, 24))
        .Add(sample::RadioButton(202, "Red").At(10, 40, 80, 18))
        .Add(sample::CheckBox(203, "Gift", true).At(10, 60, 80, 18))
        .Add(Label(204, "Here").At(10, 80, 80, 18).With(Label::kServerMenu).Reports(Label::kClicks | Label::kMouseOver))
        .Add(Graphic(205, 1).At(100, 10, 64, 64).Reports(Graphic::kClicks | Graphic::kMouseOver))
        .Add(MaskEdit(206, "", kMask).At(10, 110, 80, 20).Reports(Element::kLeaving))
        .Add(MaskEdit(207, "", kMask).At(10, 140, 80, 20).Reports(Element::kLeaving))
        .Add(sample::NumberEdit(208, 5, kAmount).At(10, 170, 80, 20).Reports(Element::kLeaving))
        .Add(Element(209, COM_CreateUploadWidget).At(100, 110, 100, 24))
        .Add(sample::MenuBar(210).At(100, 140, 100, 20).Menu({{"&More", {{9, "&Less"}}}}).MenuIsDynamic());
}

// The records of the user's actions, without those that the client collects for the next package.
std::string ReadRecords(const C_Buffer& body)
{
    // A body that begins with 0 holds two sub-buffers, first the collected records and then those
    // of the user's action. With another first byte the records follow directly, and 0xFF marks a
    // heartbeat, which yields no text.
    constexpr uint8_t kCollectedAndRecords = 0, kHeartbeat = 0xFF;
    C_Buffer reader = body;
    // Beginning with the heartbeat's value makes an empty body yield no text, provided that the
    // failed read leaves the byte alone.
    uint8_t byte = kHeartbeat;
    reader.ReadUInt8(byte);
    if (byte == kHeartbeat)
        return {};
    C_Buffer inner;
    if (byte == kCollectedAndRecords) {
        // The second read replaces the result of the first, which skips the collected records.
        reader.ReadSubBuffer(inner);
        reader.ReadSubBuffer(inner);
        reader = std::move(inner);
        // The inner buffer has a leading byte of its own. It is dropped like the one of a plain
        // body, so that the text begins with the first record in both cases.
        reader.ReadUInt8(byte);
    }
    std::string text;
    while (reader.ReadUInt8(byte))
        text += Hex(std::span(&byte, 1));
    return text;
}

// Runs a client against a scripted server that shows EveryKind() at the start. Tests let the user
// act on the screen and then call Hear() for the records that this caused, or use Say() to let the
// server speak without being asked.
class Conversation : public ::testing::Test
{
protected:
    Conversation()
        : mServer(Commands()
                      .Formats({{kMask, "1##-##"}, {kAmount, "2.#(10).##"}})
                      .Image(1, "cup", sample::DrawCup(0x6B4423))
                      .Show(EveryKind()),
                  [](const sample::S_Event& event, Commands& commands) {
                      // A menu request gets two entries as its answer, except from menu bar 210,
                      // which keeps the menu it was created with.
                      if (event.IsMenuRequest() && event.element != 210)
                          commands.Change(Update(100).Menu(event.element, {{7, "&Look"}, {8, "&Touch"}}));
                  })
        , mRun(mServer)
    {
        // Drops the records of the start, so that the first case hears just its own.
        Hear();
    }

    // All records since the last call.
    std::string Hear()
    {
        // The difference between the server's total and mHeard is the number of new packages, and
        // these are the last ones in the list. With mHeard at 3 and a total of 5, the loop begins
        // two before the end.
        const int32_t count = mServer.GetPackageCount();
        const auto packages = mServer.GetPackages();
        std::string text;
        for (auto one = packages.end() - (count - std::exchange(mHeard, count)); one != packages.end(); ++one)
            text += ReadRecords(one->body);
        return text;
    }
    // The commands wait at the server until the client contacts it, hence the forced heartbeat.
    // Run() then lets the client carry them out. The heartbeat itself adds nothing to the text of
    // Hear().
    void Say(Commands commands)
    {
        mServer.Send(std::move(commands));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
    }
    HWND WindowOf(int32_t id) { return mRun.WindowOf(id); }

    // The stage is declared first, so it exists before server and client start and is destroyed
    // after them. mRun refers to mServer and therefore has to follow it.
    const TestStage mStage;
    sample::Server mServer;
    ClientRun mRun;
    int32_t mHeard = 0;
};

// The cases share one form, and many depend on the focus, the mouse position or the values that
// the case before left. They can't be reordered or run alone. A record consists of form, element,
// a code of two bytes and the values. A change of focus, 0A00, names the new element and then the
// former one: CA000000 C9000000 means from 201 to 202.
TEST_F(Conversation, EveryActionHasItsBytes)
{
    // The process number keeps test runs at the same time from sharing a file. Its three letters
    // return in the expected bytes as 03000000 746561.
    const std::string path = ::testing::TempDir() + "upload" + std::to_string(getpid());
    std::ofstream(path) << "tea";
    // Answers the question for a file without a dialog. The hook refers to path, so it must be
    // removed before path goes out of scope.
    const ChoiceHooks former = SetChoiceHooks({.file = [&](FileQuestion& question) {
        question.path = sample::Text(path).GetView();
        return Choice::Accept;
    }});
    std::string hexPath;
    for (const char letter : path)
        hexPath += Hex(std::span(reinterpret_cast<const uint8_t*>(&letter), 1));

    // What the server asks in the last case. The answer there repeats the number of the request,
    // 77, as 4D000000.
    C_Buffer whereIs;
    whereIs.WriteInt32(999); // no element has this number
    whereIs.WriteInt32(139);
    whereIs.WriteBlob(C_Buffer());

    const struct
    {
        const char* what;
        std::function<void()> action;
        // Blanks separate the fields for the reader and are removed before the comparison.
        std::string bytes;
    } cases[] = {
        {"presses the button that has the keyboard from the beginning", [] { Screen().Click("Save"); },
         "64000000 C9000000 3500 01000000"},
        {"chooses a radio button", [] { Screen().Click("Red"); },
         "64000000 00000000 0A00 CA000000 C9000000  64000000 CA000000 3300 01000000 01000000"},
        {"clears a check box with the keyboard", [] { Screen().Key(VK_TAB).Key(VK_SPACE); },
         "64000000 00000000 0A00 CB000000 CA000000  64000000 CB000000 3300 00000000 00000000"},
        {"moves over a label", [] { Screen().Move("Here"); }, "64000000 CC000000 2E02 0100"},
        {"clicks it", [] { Screen().Click("Here"); }, "64000000 CC000000 3000 01000000"},
        {"clicks a picture", [&] { Screen().Click(WindowOf(205)); },
         "64000000 CD000000 2E02 20000000 20000000  64000000 CC000000 2E02 0000"
         "64000000 00000000 0A00 CD000000 CB000000  64000000 CD000000 3000 01000000 20000000 20000000"},
        {"moves on",
         [&] {
             // This point lies outside of the picture. Leaving it is reported with 0x80000000 for
             // both coordinates, where the click before had 32 and 32, the middle of 64 by 64
             // pixels.
             Screen().Move(POINT{300, 200}).Wait(200);
         },
         "64000000 CD000000 2E02 00000080 00000080"},
        {"wants a menu and chooses from it",
         [] { Screen().Later([] { Screen().Key('T'); }).Click("Here", VK_RBUTTON); },
         "64000000 CC000000 2E02 0100  64000000 CC000000 3000 04000000  64000000 CC000000 0F00"
         "64000000 CC000000 5500 08000000"},
        {"chooses from the form's menu", [] { Screen().Later([] { Screen().Key('S'); }).Key('F', {VK_MENU}); },
         "64000000 00000000 5500 08000000"},
        {"opens a menu that the server may change",
         [&] {
             RECT bar;
             GetWindowRect(WindowOf(210), &bar);
             // The key is scheduled before the click, so that it arrives while the menu is open.
             Screen().Later([] { Screen().Key(VK_ESCAPE); }).Click(POINT{bar.left + 10, bar.top + 10});
         },
         "64000000 CC000000 2E02 0000  64000000 D2000000 2602"},
        {"sends a file", [] { Screen().Click("Browse"); },
         "64000000 00000000 0A00 D1000000 CD000000  64000000 D1000000 B202 00000000 0000" + hexPath +
             "00 03000000 746561"},
        {"enters a field", [&] { Screen().Click(WindowOf(206)); }, "64000000 00000000 0A00 CE000000 D1000000"},
        {"types into it and leaves it", [] { Screen().Type(u"1234").Key(VK_TAB); },
         "64000000 CE000000 0800 0000 31322D333400  64000000 CE000000 2F00 CF000000 0000 0100"
         "64000000 00000000 0A00 CF000000 CE000000"},
        {"leaves the next one as it is", [] { Screen().Key(VK_TAB); },
         "64000000 CF000000 2F00 D0000000 0000 0000  64000000 00000000 0A00 D0000000 CF000000"},
        {"types a number", [] { Screen().Type(u"7").Key(VK_TAB); },
         "64000000 D0000000 0800 0000000000001C40  64000000 D0000000 2F00 D1000000 0000 0100"
         "64000000 00000000 0A00 D1000000 D0000000"},
        {"goes back and sees the server change the field",
         [&] {
             Screen().Click(WindowOf(206));
             // The value changes while the field has the focus, but the server did that and not
             // the user. The record on leaving therefore ends with 0000, whereas it ended with
             // 0100 after typing.
             Say(Commands().Change(Update(100).Set(206, MaskEdit::Value("55-66"))));
             Screen().Key(VK_TAB);
         },
         "64000000 00000000 0A00 CE000000 D1000000  64000000 CE000000 2F00 CF000000 0000 0000"
         "64000000 00000000 0A00 CF000000 CE000000"},
        {"answers a question",
         [&] {
             // The answer contains the question's number 7 and then 6, which is IDYES.
             Say(Commands().Message(7, "Order", "Shall it go?", sample::MessageKind::YesNo));
             Screen().Key('Y');
         },
         "00000000 00000000 1D00 07000000 06000000"},
        {"does nothing while the server asks for a window that is not there",
         [&] { Say(Commands().Ask(COM_OOB_WidgetGet, 77, whereIs)); },
         "00000000 00000000 1F00 4D000000 34000000 34000000 00000000 494E56414C494400"
         "FFFFFFFF FFFFFFFF FFFFFFFF FFFFFFFF 01000000 00000000 00000000 38040000 80070000"},
    };
    for (const auto& [what, action, bytes] : cases) {
        action();
        std::string expected = bytes;
        std::erase(expected, ' ');
        EXPECT_EQ(Hear(), expected) << "The user " << what;
        Screen().Wait(1000); // so that the next click is no double click
    }
    SetChoiceHooks(former);
    std::remove(path.c_str());
}

} // namespace conversation_test
