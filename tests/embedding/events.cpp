/*
 * Checks the way of an event from a hosted object to the server, one stage at a time and without a
 * real component. A sink is connected to the object and answers the questions about saving and
 * closing itself. The element turns the arguments into event data, which puts them in their order
 * and owns them until the event is sent or dropped. The tests use a connection whose buffer can be
 * withheld, so that an event stays unsent.
 */
#include "tests/embedding/connection.h"

#include "embedding/com_element.h"
#include "embedding/event_data.h"
#include "embedding/event_sink.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Each argument adds its letter to the text when it is destroyed, which shows that the event
// deletes all of them, the last one first.
TEST(HostedEvents, AreSentWithTheirArguments)
{
    struct Argument : C_AXValueBin
    {
        Argument(std::string& target, char letter)
            : gone(target)
            , mark(letter)
        {
        }
        ~Argument() override { gone += mark; }
        std::string& gone;
        char mark;
    };
    std::string gone;
    auto event = std::make_unique<S_DispEventData>();
    for (const char mark : {'a', 'b', 'c'})
        event->arguments.Add(new Argument(gone, mark));
    // The event is deleted through its base class, as a queue of mixed events would do it. This
    // works only with a virtual destructor.
    std::unique_ptr<S_EventData>(std::move(event)).reset();
    EXPECT_EQ(gone, "cba");
}

// A program asks before it saves or closes a document. Only the server decides that.
TEST(HostedEvents, RefuseToSaveAndToClose)
{
    // Plays both the container and its only connection point, so it returns itself for each
    // interface that is asked for.
    struct Program final : ComObject<IConnectionPointContainer, IConnectionPoint>
    {
        HRESULT FindConnectionPoint(const GUID&, IConnectionPoint** point) override
        {
            // The caller gets a reference of its own and will release it.
            AddRef();
            *point = this;
            return S_OK;
        }
        HRESULT GetConnectionInterface(GUID*) override { return E_NOTIMPL; }
        HRESULT Advise(IUnknown*, DWORD* cookie) override
        {
            *cookie = 1;
            return answer;
        }
        HRESULT Unadvise(DWORD) override { return S_OK; }
        HRESULT answer = S_OK;
    };
    // Event 8 asks about saving and event 6 about closing. The sink learns these numbers only from
    // here.
    struct Owner final : I_ComEvents
    {
        void GetWantedEvents(C_IntList&, C_StringListA&) override {}
        int32_t GetSaveEventId() const override { return 8; }
        int32_t GetCloseEventId() const override { return 6; }
        HRESULT QueueEvent(DISPID, const DISPPARAMS*, const C_StringA&) override { return S_OK; }
    };
    ComPtr<Program> program;
    // A new object already has one reference. Attach takes it over without adding another.
    program.Attach(new Program);
    Owner owner;
    C_StringU error;
    const ComPtr<C_EventSink> sink =
        C_EventSink::Advise(error, IID_IDispatch, static_cast<IConnectionPoint*>(program.Get()), &owner);
    ASSERT_TRUE(sink);
    // COM passes arguments in reverse, so index 0 is the last one. In {8, 3, 2} the save event has
    // three arguments and the first of them, at index 2, is set to true. With one argument fewer,
    // or for another event, nothing may be touched.
    const struct
    {
        DISPID event;
        UINT arguments;
        int refused; // the argument that says so, counted from the last one; -1 for none
    } cases[] = {{8, 3, 2}, {6, 2, 1}, {8, 2, -1}, {1571, 3, -1}, {1570, 2, -1}};
    for (const auto& c : cases) {
        VARIANT_BOOL answers[3] = {};
        VARIANT arguments[3];
        for (int i = 0; i < 3; ++i) {
            arguments[i].vt = VT_BOOL | VT_BYREF;
            arguments[i].pboolVal = &answers[i];
        }
        DISPPARAMS parameters{.rgvarg = arguments, .cArgs = c.arguments};
        // The sink writes its answer through the pointers in the arguments, while the program
        // waits in this call.
        sink->Invoke(c.event, GUID_NULL, 0, DISPATCH_METHOD, &parameters, nullptr, nullptr, nullptr);
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(answers[i] != VARIANT_FALSE, i == c.refused) << "event " << c.event << ", argument " << i;
    }
    sink->Forget();
    // The next connection is refused. There must be no sink then, and the text must fit this
    // error: access rights, not the network.
    program->answer = E_ACCESSDENIED;
    EXPECT_FALSE(C_EventSink::Advise(error, IID_IDispatch, static_cast<IConnectionPoint*>(program.Get()), &owner));
    EXPECT_GE(error.Find(u"See DCOM security messages"), 0) << "the log says why no events come";
    EXPECT_LT(error.Find(u"firewall"), 0);
}

// An element with number 7 and no object behind it. It makes QueueEvent callable from the tests.
struct Source : C_Fe_ActiveXElement
{
    explicit Source(Connection& connection)
        : C_Fe_ActiveXElement(static_cast<IDispatch*>(nullptr), nullptr, 7, &connection)
    {
    }
    using C_Fe_ActiveXElement::QueueEvent;
};

// The values are 1, 2 and 3 in COM order. With places {2, 0} the value 1 goes to place 2 and the
// value 2 to place 0; the unnamed 3 takes the free place 1, which gives "231". A place beyond the
// arguments, a negative one or one used twice gives no event.
TEST(HostedEvents, NamedArgumentsHaveTheirOwnPlaces)
{
    Connection connection;
    auto* const source = new Source(connection); // the connection deletes it
    const struct
    {
        std::vector<DISPID> places; // of the first arguments
        const char* order;
    } cases[] = {{{}, "321"},   {{0}, "132"},   {{1}, "312"},    {{2, 0}, "231"},
                 {{3}, "none"}, {{-1}, "none"}, {{1, 1}, "none"}};
    for (auto [places, order] : cases) {
        VARIANT arguments[3];
        for (int i = 0; i < 3; ++i) {
            arguments[i].vt = VT_I4;
            arguments[i].lVal = i + 1;
        }
        const DISPPARAMS parameters{arguments, places.data(), 3, static_cast<UINT>(places.size())};
        std::string sent;
        if (const auto event = source->BuildDispEventData(1, &parameters, "")) {
            // Whole numbers are held as double, so the text is made by way of int.
            for (const C_AXValueBin* argument : event->arguments)
                sent += std::to_string(static_cast<int>(std::get<double>(argument->value)));
        } else {
            sent = "none";
        }
        EXPECT_EQ(sent, order) << places.size();
    }
}

// Else the program that owns the object would never end.
TEST(HostedEvents, ObjectsOfAnUnsentEventAreReleased)
{
    struct Object final : ComObject<IConnectionPointContainer>
    {
        HRESULT FindConnectionPoint(const GUID&, IConnectionPoint**) override { return E_NOTIMPL; }
    };
    Connection connection;
    auto* const source = new Source(connection);
    // There is no buffer to write to, so the event has to wait in the queue and keeps its object.
    connection.isFree = false;
    ComPtr<Object> object;
    object.Attach(new Object);
    VARIANT argument;
    argument.vt = VT_UNKNOWN;
    // The variant only borrows the object. It adds no reference and is not cleared.
    argument.punkVal = object.Get();
    const DISPPARAMS parameters{.rgvarg = &argument, .cArgs = 1};
    source->QueueEvent(1, &parameters, "Opened");
    // One reference is the test's, one the event's, and the third comes from this call.
    EXPECT_EQ(object->AddRef(), 3u) << "the event has it";
    source->DeleteUnreferenced();
    // Deleting the element dropped its queue and so the event's reference. This call takes back
    // the one added above, and the test's own is left.
    EXPECT_EQ(object->Release(), 1u);
}

} // namespace
} // namespace client
