// A server uses a component from a library: it calls functions, sets properties, gets events, and uses objects that
// calls return.
#include "sample/applications/boiler/boiler.h"
#include "sample/values.h"
#include "tests/embedding/connection.h"

#include "embedding/automation_calls.h"
#include "embedding/com_element.h"
#include "embedding/object_values.h"
#include "embedding/registered_objects.h"

#include "comm/commands.h"

#include "platform/com/classes.h"
#include "platform/com/libraries.h"
#include "platform/system/machine.h"
#include "platform/system/registry.h"
#include "platform/system/threads.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace client {
namespace {

using sample::Value;

// kByName stands where the number of a member would be and means that its name follows.
constexpr int32_t kLedger = 7, kByName = -1, kMethod = DISPATCH_METHOD;

// Ids travel as their plain bytes, without a length.
void WriteGuid(C_Buffer& buffer, const GUID& id)
{
    buffer.WriteBytes(&id, sizeof id);
}

// Talks to the client as a server does: each test writes the records of commands by hand and reads
// the answers field by field. The component comes from a real library, and the connection keeps
// all that is sent.
class DrivenObjects : public ::testing::Test
{
protected:
    DrivenObjects()
    {
        // The registry is chosen first, because registering the library writes to it.
        SetRegistryFile({});
        const std::string path = sample::Boiler::FindComponent("ledger");
        EXPECT_EQ(RegisterLibrary(std::u16string(path.begin(), path.end()).c_str()), S_OK);
    }

    C_Buffer Command(uint16_t code, const std::function<void(C_Buffer&)>& fields)
    {
        C_Buffer record;
        fields(record);
        C_Buffer reader = record;
        HandleActiveXCommand(connection, code, reader, 1, &trace);
        // Each command has to give exactly one answer. One too many would be read as the answer to
        // the next command.
        EXPECT_EQ(connection.answers.size(), 1u) << code;
        return connection.TakeAnswer();
    }

    // Creates the ledger by its name. The fields are read by position, so their order is fixed:
    // number, three ids, flag, host, class name, wanted events, library.
    C_Buffer Create(int32_t id, const GUID& interfaceId = GUID_NULL)
    {
        return Command(COM_OOB_CreateAX_ActiveX, [&](C_Buffer& fields) {
            GUID events;
            GuidFromText(u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225303}", events);
            fields.WriteInt32(id);
            WriteGuid(fields, GUID_NULL);
            WriteGuid(fields, interfaceId);
            WriteGuid(fields, events);
            fields.WriteBoolByte(false);
            fields.WriteStringA("LOCALHOST");
            fields.WriteStringA("sample.ledger");
            // The list of wanted events has its own buffer: the count, then a number and a name
            // for each event.
            C_Buffer wanted;
            wanted.WriteInt32(1);
            wanted.WriteInt32(99); // the server's own number for this event
            wanted.WriteStringA("Booked");
            fields.WriteBlob(wanted);
            fields.WriteStringU({});
        });
    }

    // Reads the result with its number, as the server does. What follows it stays in the buffer.
    C_Buffer Call(int32_t object, const char* name, std::vector<Value> arguments, HRESULT result = S_OK,
                  uint16_t byReference = 0, int32_t argumentFlags = -1)
    {
        C_Buffer answer = Command(COM_AX_OOB_CallFunction, [&](C_Buffer& fields) {
            fields.WriteInt32(object);
            fields.WriteInt32(500); // the next free id
            fields.WriteInt32(kByName);
            fields.WriteStringA(name);
            fields.WriteInt32(kMethod);
            fields.WriteInt32(static_cast<int32_t>(arguments.size()));
            for (size_t i = 0; i < arguments.size(); ++i) {
                // The argument goes through the client's own value, because the type and the flags
                // can be changed there before it is written.
                C_FeAXValueBin value(&connection);
                C_Buffer written;
                sample::WriteValue(written, arguments[i]);
                C_Buffer reader = written;
                value.Read(reader);
                // Only the last argument can be passed by reference; those before it stay plain
                // values.
                if (byReference && i + 1 == arguments.size()) {
                    value.type = byReference;
                    value.argumentFlags = argumentFlags;
                }
                value.Write(fields);
            }
        });
        // The result is read here. The caller goes on with the returned value, the next free
        // number and the arguments.
        EXPECT_EQ(answer.ReadInt32Or(1), result) << name;
        return answer;
    }

    Connection connection;
    C_StringU trace;
};

// Follows one ledger through a call that sends an event and one that changes an argument. The
// later numbers depend on the 20 that is booked first.
TEST_F(DrivenObjects, AnswerCallsAndSendEvents)
{
    C_Buffer created = Create(kLedger);
    EXPECT_EQ(created.ReadInt32Or(1), S_OK);

    // The ledger sends its event while it handles this call, so the record is there as soon as the
    // answer is.
    C_Buffer booked = Call(kLedger, "Book", {"Tea", 20});
    EXPECT_EQ(sample::ReadValue(booked).Text(), "");
    const C_Buffer events = connection.TakeEvents();
    C_Buffer event = events;
    EXPECT_EQ(event.ReadInt32Or(-1), 0);
    EXPECT_EQ(event.ReadInt32Or(-1), kLedger);
    EXPECT_EQ(event.ReadInt16Or(-1), COM_AX_Event_Notify);
    event.ReadInt16Or(0);
    EXPECT_EQ(event.ReadInt32Or(-1), 1) << "the ledger's own number";
    // The number of arguments, which follow in the order of the call and not in COM's reverse
    // order.
    EXPECT_EQ(event.ReadInt32Or(-1), 2);
    EXPECT_EQ(sample::ReadValue(event).Text(), "Tea");
    EXPECT_EQ(sample::ReadValue(event).Number(), 20);
    C_StringA name;
    event.ReadStringA(name);
    EXPECT_STREQ(name.GetText(), "Booked");

    // The remainder comes back in the second argument.
    C_Buffer share = Call(kLedger, "Divide", {6, 0}, S_OK, VT_I4 | VT_BYREF);
    // The 20 from above shared by 6 gives 3 and leaves 2.
    EXPECT_EQ(sample::ReadValue(share).Number(), 3);
    // No object was returned, so the next free number is the 500 that was sent along.
    EXPECT_EQ(share.ReadInt32Or(0), 500);
    // The first argument was passed by value and has nothing to bring back, so it is empty. It
    // still takes its place in the answer.
    EXPECT_EQ(sample::ReadValue(share).Text(), "");
    EXPECT_EQ(sample::ReadValue(share).Number(), 2);
    // With flag 1 nothing comes back and the number reads as 0; with flag 2 the remainder 2 does.
    // The returned 3 is the same in both cases.
    for (const auto& [flags, remainder] : {std::pair{1, 0}, {2, 2}}) { // the server may say whether it wants it
        share = Call(kLedger, "Divide", {6, 0}, S_OK, VT_I4 | VT_BYREF, flags);
        EXPECT_EQ(sample::ReadValue(share).Number(), 3);
        share.ReadInt32Or(0);
        sample::ReadValue(share);
        EXPECT_EQ(sample::ReadValue(share).Number(), remainder) << flags;
    }
}

TEST_F(DrivenObjects, SendTheirEventsToOldServers)
{
    // The version is lowered before the object is created, so that both the creation and the event
    // take place under the old protocol.
    connection.SetProtocolVersion(since::kWantedEvents);
    Create(kLedger);
    Call(kLedger, "Book", {"Tea", 20});
    EXPECT_GT(connection.TakeEvents().GetDataLength(), 0);
}

// A COM object can tell setting a property from a call only by a named argument with the number
// DISPID_PROPERTYPUT. Many objects refuse the value without it.
TEST(OutsideObjects, HearThatAPropertyIsSet)
{
    struct Object final : ComObject<IDispatch>
    {
        HRESULT Invoke(DISPID, const GUID&, LCID, WORD, DISPPARAMS* parameters, VARIANT*, EXCEPINFO*, UINT*) override
        {
            isSet = parameters->cNamedArgs == 1 && parameters->rgdispidNamedArgs &&
                    *parameters->rgdispidNamedArgs == DISPID_PROPERTYPUT;
            return S_OK;
        }
        bool isSet = false;
    };
    ComPtr<Object> object;
    object.Attach(new Object);
    EXPECT_EQ(DispatchPropertyPut(1, object.Get(), Variant(u"Tea")), S_OK);
    EXPECT_TRUE(object->isSet);
}

// The ledger is asked for by an interface that has no way to call functions. The client has to get
// from there to the one that does.
TEST_F(DrivenObjects, AnswerCallsThroughEachInterface)
{
    Create(kLedger, IConnectionPointContainer::IID);
    C_Buffer booked = Call(kLedger, "Book", {"Tea", 20});
    EXPECT_EQ(sample::ReadValue(booked).Text(), "");
}

// An object that a call returns gets the next free number, and the server can use it like one it
// created. Each time it is returned, the server has it once more and must release it once more.
TEST_F(DrivenObjects, ReturnOtherObjectsByNumber)
{
    Create(kLedger);
    for (int i = 0; i < 2; ++i) {
        C_Buffer account = Call(kLedger, "Account", {"Anna"});
        EXPECT_EQ(sample::ReadValue(account).ObjectId(), 500);
        // The first call uses up 500, so 501 is next. The second returns the same account under
        // its old number, and 500, sent along as free, comes back unchanged.
        EXPECT_EQ(account.ReadInt32Or(0), 501 - i) << "the next free number";
    }
    const auto release = [&] {
        return Command(COM_AX_OOB_Release, [](C_Buffer& fields) { fields.WriteInt32(500); }).ReadInt32Or(-1);
    };
    // The account takes calls under the number it was given.
    Call(500, "Book", {"Coffee", 3});
    EXPECT_EQ(release(), 0);
    EXPECT_TRUE(connection.FindObject(500)) << "the server still has it once";
    EXPECT_EQ(release(), 0);
    EXPECT_FALSE(connection.FindObject(500));
    // Two returns allow two releases. The third finds no object, and the trace says so.
    EXPECT_EQ(release(), E_POINTER);
    EXPECT_GE(trace.Find(u"Did not find ActiveX element with handle '500' to CallFunction\n"), 0);
}

// The same ledger is reached by two more ways, as a running object and through a class. The client
// has to recognise it and answer with its old number, not with the free 500.
TEST_F(DrivenObjects, KeepTheirNumberHoweverTheServerGetsThem)
{
    constexpr GUID kClass{0xADDE0003};
    Create(kLedger);
    const ComPtr<IDispatch> ledger = connection.FindObject(kLedger)->GetDispatch();
    DWORD entry = 0;
    // The entry is needed to take the object out of the table again.
    RegisterActiveObject(ledger.Get(), kClass, 0, &entry);
    // The factory hands out the existing ledger instead of a new one. It refers to a local
    // variable, so the class has to be unregistered before the test ends.
    RegisterComClass({kClass, u"Running.Ledger", u"Ledger",
                      [&](const GUID& id, void** object) { return ledger->QueryInterface(id, object); }});
    for (const uint16_t code : {COM_AX_OOB_GetRunningObject, COM_AX_OOB_CreateObject}) {
        C_Buffer got = Command(code, [&](C_Buffer& fields) {
            fields.WriteInt32(500);
            // A running object is found by its class id, a new one by its name and library. Both
            // records start with the number that is free.
            if (code == COM_AX_OOB_GetRunningObject)
                return WriteGuid(fields, kClass);
            fields.WriteStringA("Running.Ledger");
            fields.WriteStringU({});
        });
        EXPECT_EQ(got.ReadInt32Or(1), S_OK);
        EXPECT_EQ(sample::ReadValue(got).ObjectId(), kLedger) << code;
    }
    UnregisterComClass(kClass);
    RevokeActiveObject(entry, nullptr);
}

// The server acts on these codes, so each kind of failure must keep its own: an unknown member, an
// exception, an object's own error, a number in use, an unknown class and a missing library.
TEST_F(DrivenObjects, FailAsTheServerExpectsIt)
{
    Create(kLedger);
    Call(kLedger, "Cook", {}, DISP_E_MEMBERNOTFOUND);
    Call(kLedger, "Audit", {}, DISP_E_EXCEPTION); // this call throws an exception
    C_Buffer refused = Call(kLedger, "Divide", {0, 0}, DISP_E_EXCEPTION);
    // The value and the next free number come first, even in a failed call. The object's error
    // follows with its number, source and description.
    sample::ReadValue(refused);
    refused.ReadInt32Or(0);
    EXPECT_EQ(refused.ReadInt32Or(0), 1001);
    C_StringU source, description;
    refused.ReadStringU(source);
    refused.ReadStringU(description);
    EXPECT_EQ(source.GetView(), u"Ledger");
    EXPECT_EQ(description.GetView(), u"There is nobody to share with.");

    // An id that is in use, and a class that does not exist.
    EXPECT_EQ(Create(kLedger).ReadInt32Or(0), E_FAIL);
    // The failed creation must not take away the object that has the number.
    EXPECT_TRUE(connection.FindObject(kLedger));
    const C_Buffer unknown = Command(COM_AX_OOB_CreateObject, [](C_Buffer& fields) {
        fields.WriteInt32(600);
        fields.WriteStringA("No.Such.Class");
        fields.WriteStringU({});
    });
    C_Buffer reader = unknown;
    EXPECT_EQ(reader.ReadInt32Or(-1), CO_E_CLASSSTRING);
    // Number 0 stands for no object.
    EXPECT_EQ(sample::ReadValue(reader).ObjectId(), 0);
    // The name belongs to a registered class, but the command also names a library. That one
    // cannot be loaded, and the client must not quietly use the registered one.
    C_Buffer missing = Command(COM_AX_OOB_CreateObject, [](C_Buffer& fields) {
        fields.WriteInt32(600);
        fields.WriteStringA("sample.ledger");
        fields.WriteStringU(u"no-such-library.so");
    });
    EXPECT_NE(missing.ReadInt32Or(S_OK), S_OK);
}

// A record of a type library has no functions, only fields. The client keeps it under a number
// like an object and handles its fields as properties.
TEST_F(DrivenObjects, RecordsHaveFields)
{
    GUID types, entry;
    GuidFromText(u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225304}", types);
    GuidFromText(u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225305}", entry);
    // The record type is named by its library, its own id and the library's version, here 1.0.
    C_Buffer created = Command(COM_OOB_CreateAX_Record, [&](C_Buffer& fields) {
        fields.WriteInt32(8);
        WriteGuid(fields, types);
        WriteGuid(fields, entry);
        fields.WriteInt16(1);
        fields.WriteInt16(0);
        fields.WriteInt32(0);
    });
    EXPECT_EQ(created.ReadInt32Or(1), S_OK);
    EXPECT_EQ(created.ReadInt32Or(1), 0) << "the number of an error";
    // Both commands on the field start in the same way: the record's number, the sign for a name,
    // and the name.
    const auto name = [](C_Buffer& fields) {
        fields.WriteInt32(8);
        fields.WriteInt32(kByName);
        fields.WriteStringA("Text");
    };
    C_Buffer set = Command(COM_AX_OOB_SetProperty, [&](C_Buffer& fields) {
        name(fields);
        sample::WriteValue(fields, "Tea");
    });
    EXPECT_EQ(set.ReadInt32Or(1), S_OK);
    C_Buffer got = Command(COM_AX_OOB_GetProperty, [&](C_Buffer& fields) {
        name(fields);
        // Reading a property can return an object too, so the next free number goes along.
        fields.WriteInt32(500);
    });
    EXPECT_EQ(got.ReadInt32Or(1), S_OK);
    EXPECT_EQ(sample::ReadValue(got).Text(), "Tea");

    // The object gets the record itself, a copy or nothing, as its argument is declared.
    C_FeAXValueBin record(&connection);
    record.SetObject(8);
    // On the left is the declared type of the argument, on the right that of the variant made from
    // it. VT_NULL declares nothing and is filled as a record. A number cannot take a record, so
    // VT_I4 gives an empty variant and ToVariant returns false.
    const std::pair<int, int> handedOver[] = {
        {VT_RECORD, VT_RECORD},
        {VT_RECORD | VT_BYREF, VT_RECORD | VT_BYREF},
        {VT_NULL, VT_RECORD},
        {VT_NULL | VT_BYREF, VT_RECORD | VT_BYREF},
        {VT_VARIANT | VT_BYREF, VT_RECORD | VT_BYREF},
        {VT_UNKNOWN, VT_UNKNOWN},
        {VT_DISPATCH, VT_DISPATCH},
        {VT_I4, VT_EMPTY},
    };
    for (const auto& [declared, made] : handedOver) {
        record.type = static_cast<VARTYPE>(declared);
        VARIANT value;
        EXPECT_EQ(record.ToVariant(&value), made != VT_EMPTY);
        EXPECT_EQ(value.vt, made) << declared;
        C_FeAXValueBin back(&connection);
        FromVariantWithObjects(back, value, &connection, {.reuses = true});
        C_Buffer sent;
        back.Write(sent);
        C_Buffer reader = sent;
        // By reference the variant points to the record itself, and the way back finds number 8
        // again. In all the other cases another number, or none, comes back.
        EXPECT_EQ(sample::ReadValue(reader).ObjectId() == 8, (made & VT_BYREF) != 0) << declared;
        // The variant is freed only after it has been converted back, as the conversion reads from
        // it.
        FreeByRefVariantData(&value, &connection);
    }

    // The server can name the type of a record that the object is to fill in.
    for (const int32_t version : {1, 0}) {
        C_FeAXValueBin unborn(&connection), received(&connection);
        unborn.type = VT_RECORD | VT_BYREF;
        // There is no object yet, so the number is 0 and the record type beside it says what to
        // make.
        unborn.SetObject(0);
        S_AXRecordType& type = std::get<C_AXValueBin::S_Object>(unborn.value).recordType.emplace();
        type.library.guid = types;
        type.type.guid = entry;
        type.majorVersion = version;
        C_Buffer written;
        unborn.Write(written);
        C_Buffer reader = written;
        received.Read(reader);
        // Reading has to take exactly what was written. A byte left over would shift the fields
        // after it.
        EXPECT_TRUE(reader.IsRecordUsedUp());
        VARIANT value;
        EXPECT_EQ(received.ToVariant(&value), version == 1);
        EXPECT_EQ(value.vt, version == 1 ? VT_RECORD | VT_BYREF : VT_EMPTY);
        FreeByRefVariantData(&value, &connection);
    }

    // A list of objects is handed over as a list of records.
    C_FeAXValueBin several(&connection);
    several.type = VT_ARRAY | VT_VARIANT;
    several.AddElement().SetObject(8);
    VARIANT array;
    ASSERT_TRUE(several.ToVariant(&array));
    // The array is not in the outer variant but in the one it points to. Its elements are records,
    // although the list was declared as variants.
    EXPECT_EQ(array.pvarVal->vt, VT_ARRAY | VT_RECORD);
    C_FeAXValueBin returned(&connection);
    FromVariantWithObjects(returned, array, &connection, {});
    // The array goes before the copy is read below, so the copy must not depend on it.
    FreeByRefVariantData(&array, &connection);
    const auto& copies = std::get<C_AXValueBin::Elements>(returned.value);
    ASSERT_EQ(copies.size(), 1u);
    C_Buffer copied = Command(COM_AX_OOB_GetProperty, [&](C_Buffer& fields) {
        // The copy has its own number, under which the server can read its fields.
        fields.WriteInt32(std::get<C_AXValueBin::S_Object>(copies[0]->value).id);
        fields.WriteInt32(kByName);
        fields.WriteStringA("Text");
        fields.WriteInt32(500);
    });
    EXPECT_EQ(copied.ReadInt32Or(1), S_OK);
    EXPECT_EQ(sample::ReadValue(copied).Text(), "Tea");
}

// --- Objects of the program around the client -----------------------------------------------------------------------

TEST(OutsideObjects, AreCalledUntilTheirRemovalEvenIfAnotherOneFails)
{
    // Notes whether it was called with the right arguments. The call can come from another thread,
    // so the result is atomic and an event tells when it is there.
    struct Listener final : ComObject<IDispatch>
    {
        HRESULT Invoke(DISPID member, const GUID&, LCID, WORD, DISPPARAMS* parameters, VARIANT*, EXCEPINFO*,
                       UINT*) override
        {
            if (throws)
                throw 1;
            // Arguments come in reverse: for Trigger(5, "Tea") the text is at index 0 and the 5 at
            // index 1.
            heard = member == 1 && parameters->cArgs == 2 && parameters->rgvarg[1].lVal == 5 &&
                    BstrView(parameters->rgvarg[0].bstrVal) == u"Tea";
            // Set after the result is stored, so whoever waits for it reads the final value.
            SetEvent(done);
            return S_OK;
        }
        bool throws = false;
        std::atomic<bool> heard = false;
        HANDLE done = CreateEvent(nullptr, TRUE, FALSE);
    };
    ComPtr<Listener> bad, gone, good;
    bad.Attach(new Listener);
    bad->throws = true;
    gone.Attach(new Listener);
    good.Attach(new Listener);
    C_RegisteredObjects objects;
    // The one that throws is added first, so its exception comes before the turn of the good one.
    for (Listener* const listener : {bad.Get(), gone.Get(), good.Get()})
        objects.Add(listener);
    objects.Remove(gone.Get());
    EXPECT_TRUE(objects.Trigger(5, u"Tea"));
    // Waits up to 10 seconds for the call, and returns 0 as soon as it has been made.
    EXPECT_EQ(WaitForSingleObject(good->done, 10000), 0u);
    EXPECT_TRUE(good->heard);
    // This one was added before the good one, so a call to it would have had its turn by now.
    EXPECT_FALSE(gone->heard);
}

} // namespace
} // namespace client
