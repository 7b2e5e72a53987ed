// A form with one element of each kind is shown completely: every record is read exactly to its end.

#include "tests/client_run.h"
#include "tests/control/kinds.h"

#include "control/server_messages.h"
#include "forms/element_commands.h"
#include "forms/element_kinds.h"

#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <map>

using namespace client;
using sample::Commands;
using sample::S_Event;
using sample::Server;

namespace every_kind_test {

constexpr int32_t kForm = 100, kFirst = 200, kLast = 999;

std::vector<S_KindRecord> GetAllKinds()
{
    std::vector<S_KindRecord> kinds;
    for (const auto part : {GetContainerKinds(), GetWidgetKinds(), GetInputKinds(), GetTableKinds(), GetViewKinds(),
                            GetEditorKinds(), GetEmbeddingKinds()})
        kinds.insert(kinds.end(), part.begin(), part.end());
    return kinds;
}

// The numbers of the elements begin with kFirst. The last element is a label.
Commands ShowOneOfEach(const std::vector<S_KindRecord>& kinds, int32_t protocol)
{
    Writer form(protocol);
    form.Form(kForm, static_cast<int32_t>(kinds.size()) + 1);
    std::map<uint16_t, int32_t> ids;
    int32_t id = kFirst;
    for (const S_KindRecord& kind : kinds) {
        ids[kind.type] = id;
        form.Element(id, kind.type, 10, kind.container ? ids[kind.container] : kRootPanel);
        kind.writeOwnFields(form);
        ++id;
    }
    form.Element(kLast, COM_CreateLabel, 10).Int32({0, 0, 0, 0}, 808).Text("The end");
    return Commands().Raw(COM_CreateDialog, form.Nested());
}

class EveryKind : public testing::TestWithParam<int32_t>
{
};

TEST_P(EveryKind, IsReadToTheEndOfItsRecord)
{
    const int32_t protocol = GetParam();
    const std::vector<S_KindRecord> kinds = GetAllKinds();
    TestStage stage;
    Server server(ShowOneOfEach(kinds, protocol), [](const S_Event&, Commands&) {}, {.protocol = protocol});
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    int32_t id = kFirst;
    for (const S_KindRecord& kind : kinds) {
        const C_Client__Element* element = run.Controller().FindElement(id++);
        ASSERT_TRUE(element) << "type " << kind.type;
        EXPECT_EQ(element->GetHwnd() != 0, kind.hasWindow) << "type " << kind.type;
    }
    const C_Client__Element* last = run.Controller().FindElement(kLast);
    ASSERT_TRUE(last);
    EXPECT_EQ(last->GetLabelText(), u"The end");
}

// Several of them are the first with some field.
INSTANTIATE_TEST_SUITE_P(Servers, EveryKind,
                         testing::Values(sample::kProtocol, 700, 606, 557, 534, 510, 258, 222, 221, 193, 100));

// Servers can send window messages by their number.
TEST(EveryKind, SurvivesEveryWindowMessageOfTheServer)
{
    const std::vector<S_KindRecord> kinds = GetAllKinds();
    std::vector<UINT> messages;
    // Keys and clicks are left out, since they could open dialogs that wait for the user.
    for (UINT message = 0; message < WM_KEYFIRST; ++message) {
        if (message != WM_CLOSE)
            messages.push_back(message);
    }
    messages.push_back(WM_CLOSE);

    TestStage stage;
    Server server(ShowOneOfEach(kinds, sample::kProtocol));
    ClientRun run(server);
    Answers().File(std::nullopt); // a click on the file button asks for a file
    const auto send = [&](HWND window, UINT message) {
        C_Buffer numbers;
        for (const double number : {static_cast<double>(window), static_cast<double>(message), 0.0, 0.0})
            numbers.WriteDouble(number);
        server.Send(Commands().Ask(COM_OOB_SendMessage, 1, numbers));
        run.Controller().SendHeartbeat(true);
    };
    for (auto id = static_cast<int32_t>(kFirst + kinds.size()); id-- > kFirst;) {
        SCOPED_TRACE("type " + std::to_string(kinds[static_cast<size_t>(id - kFirst)].type));
        for (const UINT message : messages) {
            const C_Client__Element* element = run.Controller().FindElement(id);
            if (!element)
                break; // the element was deleted together with its container
            if (const HWND window = element->GetHwnd())
                send(window, message);
        }
    }
    const C_Client__Element* last = run.Controller().FindElement(kLast);
    ASSERT_TRUE(last);
    EXPECT_EQ(last->GetLabelText(), u"The end");
}

// Commands, switches and questions, supported by the kind or not: without arguments, with few, and with invalid ones.
TEST(EveryKind, SurvivesEveryCommandForOneElement)
{
    constexpr int32_t kLastCommand = 220;
    const std::vector<S_KindRecord> kinds = GetAllKinds();
    TestStage stage;
    Server server(ShowOneOfEach(kinds, sample::kProtocol));
    ClientRun run(server);
    std::vector<C_Buffer> arguments(3);
    for (const int32_t value : {1, 2, 3, 4})
        arguments[1].WriteInt32(value);
    for (const int32_t value : {INT32_MAX, -1, INT32_MIN, 0x01010101})
        arguments[2].WriteInt32(value);
    for (size_t kind = 0; kind < kinds.size(); ++kind) {
        SCOPED_TRACE("type " + std::to_string(kinds[kind].type));
        C_Client__Element* element = run.Controller().FindElement(kFirst + static_cast<int32_t>(kind));
        ASSERT_TRUE(element);
        for (int32_t code = 0; code <= kLastCommand; ++code) {
            for (const C_Buffer& values : arguments) {
                C_Buffer order = values, question = values;
                Dispatch(*element, code, order);
                AnswerQuery(*element, code, question);
            }
            DispatchSwitch(*element, code, true);
            DispatchSwitch(*element, code, false);
        }
        Screen().Run();
    }
}

} // namespace every_kind_test
