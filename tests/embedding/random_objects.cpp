// Random values, calls of objects, addresses and questions of pages. What comes of them must be the same as in an
// earlier run.

#include "tests/chance.h"
#include "tests/embedding/connection.h"
#include "tests/outcomes.h"
#include "tests/visits/visit.h"

#include "base/process/client_settings.h"
#include "comm/commands.h"
#include "embedding/com_element.h"
#include "embedding/documents/document_types.h"
#include "embedding/object_values.h"
#include "embedding/web/addresses.h"
#include "embedding/web/page_box.h"
#include "sample/applications/boiler/boiler.h"
#include "sample/elements/component.h"
#include "sample/elements/push_button.h"

#include "platform/com/libraries.h"
#include "platform/framework/frame.h"
#include "platform/system/code_pages.h"
#include "platform/system/machine.h"
#include "platform/system/registry.h"
#include "platform/system/system_values.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <regex>
#include <sstream>

namespace client {
namespace random_objects {

constexpr char kOutcomes[] = "embedding/outcomes.txt";

// Servers before and after each change of the records.
constexpr int32_t kProtocols[] = {since::kEventNames - 1,     since::kEventNames,       since::kByteArrays - 1,
                                  since::kByteArrays,         since::kValueFlags - 1,   since::kValueFlags,
                                  since::kWantedEvents,       since::kRecordValues - 1, since::kRecordValues,
                                  since::kClassNames - 1,     since::kClassNames,       since::kComponentLibraries - 1,
                                  since::kComponentLibraries, sample::kProtocol};

std::string Hex(const C_Buffer& record)
{
    std::string text;
    const std::span<const uint8_t> bytes = record.GetBytes();
    for (const uint8_t byte : bytes.subspan(std::min<size_t>(C_Buffer::kHeader, bytes.size())))
        for (const int digit : {byte >> 4, byte & 15})
            text += "0123456789abcdef"[digit];
    return text;
}

constexpr VARTYPE kTypes[] = {VT_EMPTY,  VT_NULL,        VT_I1,      VT_UI1,      VT_I2,      VT_UI2,     VT_I4,
                              VT_UI4,    VT_INT,         VT_UINT,    VT_R4,       VT_R8,      VT_CY,      VT_DATE,
                              VT_BOOL,   VT_ERROR,       VT_BSTR,    VT_DISPATCH, VT_UNKNOWN, VT_LPSTR,   VT_LPWSTR,
                              VT_RECORD, VT_USERDEFINED, VT_VARIANT, VT_I8,       VT_HRESULT, VT_DECIMAL, VT_VOID};

VARTYPE AnyType(Chance& chance)
{
    const int form = chance.UpTo(6);
    return static_cast<VARTYPE>(chance.One(kTypes) | (form == 0 ? VT_BYREF : form == 1 ? VT_ARRAY : 0));
}

void Fill(Chance& chance, C_AXValueBin& value, int depth, bool hasObjects)
{
    value.type = AnyType(chance);
    value.lowerBound = chance.One({0, 0, 1, 5});
    switch (chance.UpTo(10)) {
    case 0: break;
    case 1: value.SetEmpty(); break;
    case 2:
    case 3: value.SetNumber(chance.One({0.0, 1.0, -5.75, 300.0, 70000.0, 3e9, 1e20})); break;
    case 4: value.SetText(sample::Text(chance.Word("|Tea|12|\u00D8l \u20AC"))); break;
    case 5: value.SetDate(chance.One({0.0, 45657.75})); break;
    case 6: value.SetCurrency(chance.One({0, 199900, -1})); break;
    case 7: value.SetBytes(chance.Word("|bytes").c_str()); break;
    case 8:
        if (hasObjects && chance.OneIn(2))
            value.SetFont(sample::Text(chance.Word("Arial 10B|Arial 12IU|no font")), 0);
        else
            value.SetObject(hasObjects ? chance.One({0, 7, 8, 99}) : 0);
        break;
    default: {
        value.SetArray();
        for (int i = depth > 2 ? 0 : chance.UpTo(4); i > 0; --i)
            Fill(chance, value.AddElement(), depth + 1, hasObjects);
        if (const auto& elements = std::get<C_AXValueBin::Elements>(value.value); !elements.empty() && chance.OneIn(2))
            for (const auto& element : elements) // most lists have elements of one kind
                element->CopyFrom(*elements[0]);
    }
    }
}

// A value goes to an object and back to the server.
TEST(RandomObjects, GetTheirValues)
{
    const int32_t usual = g_ClientSettings.hostsWithVariants;
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        Chance chance(seed);
        g_ClientSettings.hostsWithVariants = chance.UpTo(2);
        std::ostringstream story;
        for (int i = 0; i < 60; ++i) {
            Connection connection(chance.One(kProtocols));
            C_FeAXValueBin value(&connection), received(&connection), back(&connection);
            Fill(chance, value, 0, false);
            C_Buffer sent;
            value.Write(sent);
            C_Buffer reader = sent;
            received.Read(reader);
            VARIANT made;
            const bool isMade = received.ToVariant(&made);
            FromVariantWithObjects(back, made, &connection, {});
            C_Buffer returned;
            back.Write(returned);
            story << Hex(sent) << ' ' << reader.GetBytesLeft() << ' ' << isMade << ' ' << made.vt << ' '
                  << Hex(returned) << '\n';
            std::vector<double> numbers;
            std::vector<C_StringU> texts;
            std::vector<int32_t> ids;
            story << received.GetNumberList(numbers) << received.GetDateList(numbers) << received.GetTextList(texts)
                  << received.GetObjectIdList(ids) << ids.size() << '\n';
            FreeByRefVariantData(&made, &connection);
        }
        ExpectOutcome(kOutcomes, "values " + std::to_string(seed), story.str());
    }
    g_ClientSettings.hostsWithVariants = usual;
}

void WriteGuid(C_Buffer& buffer, const char16_t* text)
{
    GUID id;
    GuidFromText(text, id);
    buffer.WriteBytes(&id, sizeof id);
}

constexpr char16_t kNothing[] = u"{00000000-0000-0000-0000-000000000000}";
constexpr char16_t kClass[] = u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225301}";
constexpr char16_t kEvents[] = u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225303}";
constexpr char16_t kTypesOfLedger[] = u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225304}";
constexpr char16_t kEntry[] = u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225305}";

int32_t AnyObject(Chance& chance)
{
    return chance.One({7, 7, 7, 8, 500, 501, 99});
}
void WriteMember(Chance& chance, C_Buffer& fields, const char* names)
{
    const int32_t member = chance.OneIn(4) ? chance.UpTo(10) : -1;
    fields.WriteInt32(member);
    if (member == -1)
        fields.WriteStringA(chance.Word(names).c_str());
}
void WriteValue(Chance& chance, C_Buffer& fields, Connection& connection, bool isTyped)
{
    C_FeAXValueBin value(&connection);
    Fill(chance, value, 1, true);
    if (!isTyped)
        value.type = VT_NULL;
    if (chance.OneIn(3))
        value.argumentFlags = chance.UpTo(4);
    value.Write(fields);
}

constexpr std::pair<uint16_t, void (*)(Chance& chance, C_Buffer& fields, Connection& connection)> kCommands[] = {
    {COM_OOB_CreateAX_ActiveX,
     [](Chance& chance, C_Buffer& fields, Connection&) {
         fields.WriteInt32(AnyObject(chance));
         WriteGuid(fields, chance.OneIn(2) ? kClass : kNothing);
         WriteGuid(fields, kNothing);
         WriteGuid(fields, chance.OneIn(4) ? kNothing : kEvents);
         const std::string server = chance.Word("LOCALHOST||far.example");
         const bool isWide = chance.OneIn(3);
         fields.WriteBoolByte(isWide);
         if (isWide)
             fields.WriteStringU(sample::Text(server));
         else
             fields.WriteStringA(server.c_str());
         fields.WriteStringA(chance.Word("Sample.Ledger|sample.ledger|No.Such|").c_str());
         C_Buffer wanted;
         const int count = chance.UpTo(2);
         wanted.WriteInt32(count);
         if (count) {
             wanted.WriteInt32(99);
             wanted.WriteStringA("Booked");
         }
         fields.WriteBlob(wanted);
         fields.WriteStringU({});
     }},
    {COM_OOB_CreateAX_Record,
     [](Chance& chance, C_Buffer& fields, Connection&) {
         fields.WriteInt32(chance.OneIn(4) ? AnyObject(chance) : 8);
         WriteGuid(fields, chance.OneIn(8) ? kNothing : kTypesOfLedger);
         WriteGuid(fields, chance.OneIn(8) ? kClass : kEntry);
         fields.WriteInt16(chance.OneIn(8) ? 0 : 1);
         fields.WriteInt16(0);
         fields.WriteInt32(0);
     }},
    {COM_AX_OOB_CreateObject,
     [](Chance& chance, C_Buffer& fields, Connection&) {
         fields.WriteInt32(500);
         fields.WriteStringA(chance.Word("Sample.Ledger|No.Such").c_str());
         fields.WriteStringU({});
     }},
    {COM_AX_OOB_GetRunningObject,
     [](Chance&, C_Buffer& fields, Connection&) {
         fields.WriteInt32(500);
         WriteGuid(fields, kClass);
     }},
    {COM_AX_OOB_GetProperty,
     [](Chance& chance, C_Buffer& fields, Connection&) {
         fields.WriteInt32(AnyObject(chance));
         WriteMember(chance, fields, "Balance|Owner|Entries|Text|Amount|None|balance");
         fields.WriteInt32(500);
     }},
    {COM_AX_OOB_SetProperty,
     [](Chance& chance, C_Buffer& fields, Connection& connection) {
         fields.WriteInt32(AnyObject(chance));
         WriteMember(chance, fields, "Owner|Owner|Text|Amount|Balance|None");
         WriteValue(chance, fields, connection, chance.OneIn(3));
     }},
    {COM_AX_OOB_CallFunction,
     [](Chance& chance, C_Buffer& fields, Connection& connection) {
         fields.WriteInt32(AnyObject(chance));
         fields.WriteInt32(chance.One({500, 501, INT32_MAX}));
         const bool books = chance.OneIn(2);
         WriteMember(chance, fields, books ? "Book" : "Book|Divide|Account|Audit|None");
         fields.WriteInt32(chance.OneIn(8) ? chance.UpTo(9) : DISPATCH_METHOD);
         const int count = books ? 2 : chance.UpTo(3);
         fields.WriteInt32(count);
         for (int i = 0; i < count; ++i) {
             if (!books) {
                 WriteValue(chance, fields, connection, chance.OneIn(3));
                 continue;
             }
             C_FeAXValueBin value(&connection);
             i ? value.SetNumber(chance.UpTo(50)) : value.SetText(u"Tea");
             value.Write(fields);
         }
     }},
    {COM_AX_OOB_Release, [](Chance& chance, C_Buffer& fields, Connection&) { fields.WriteInt32(AnyObject(chance)); }},
    {COM_AX_OOB_DestroyObject, [](Chance& chance, C_Buffer& fields,
                                  Connection&) { fields.WriteInt32(chance.OneIn(3) ? AnyObject(chance) : 99); }},
    {COM_AX_OOB_FinalDestroyObject, [](Chance& chance, C_Buffer& fields,
                                       Connection&) { fields.WriteInt32(chance.OneIn(3) ? AnyObject(chance) : 99); }},
    {COM_AX_OOB_SaveData, [](Chance& chance, C_Buffer& fields, Connection&) { fields.WriteInt32(AnyObject(chance)); }},
    {COM_AX_OOB_IsDirty, [](Chance& chance, C_Buffer& fields, Connection&) { fields.WriteInt32(AnyObject(chance)); }},
};

TEST(RandomObjects, AnswerTheirServer)
{
    SetRegistryFile({});
    const std::string path = sample::Boiler::FindComponent("ledger");
    ASSERT_EQ(RegisterLibrary(std::u16string(path.begin(), path.end()).c_str()), S_OK);
    const std::regex numbers("\\(#[0-9]+"); // the commands of the whole program are counted
    for (uint32_t seed = 1; seed <= 80; ++seed) {
        Chance chance(seed);
        Connection connection(chance.OneIn(2) ? sample::kProtocol : chance.One(kProtocols));
        std::string story;
        const auto say = [&](const auto& command) {
            const auto& [code, write] = command;
            C_Buffer record;
            write(chance, record, connection);
            C_Buffer reader = record;
            C_StringU trace;
            HandleActiveXCommand(connection, code, reader, 1, &trace);
            C_StringA shown;
            C_StringU::ToUtf8(trace, shown);
            story += std::regex_replace(shown.GetText(), numbers, "(");
            while (!connection.answers.empty())
                story += "  answers " + Hex(connection.TakeAnswer()) + '\n';
            connection.isFree = !chance.OneIn(5);
            connection.SendQueuedNotifications();
            story += "  events " + Hex(connection.TakeEvents()) + ' ' +
                     std::to_string(connection.GetObjects().GetCount()) + '\n';
        };
        for (const size_t i : {0u, 0u, 1u})
            say(kCommands[i]);
        for (int i = 0; i < 30; ++i)
            say(chance.One(kCommands));
        ExpectOutcome(kOutcomes, "objects " + std::to_string(seed), story);
    }
}

TEST(RandomObjects, HaveAddresses)
{
    const auto utf8 = [](const std::u16string& text) { return Utf8FromWide(text); };
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        std::string former;
        for (int i = 0; i < 60; ++i) {
            std::string text = chance.Word("http://|https://|HTTP://|ftp://|ftps://|file://|mailto:|x://|");
            text += chance.OneIn(4) ? chance.Word("anna@|anna:pw@|a%40b:c@") : "";
            text += chance.Word("example.org|EXAMPLE.org|[::1]|localhost|");
            text += chance.OneIn(3) ? chance.Word(":80|:443|:8080|:x|:99999999|:") : "";
            text += chance.Word("|/|/a/b|/A/B|?q=1|#end|/a b");
            const C_StringU address = sample::Text(text);
            story << text << ' ' << IsWebAddress(address) << IsSamePage(address, sample::Text(former));
            if (const auto parts = SplitWebAddress(address))
                story << ' ' << utf8(parts->service) << ' ' << utf8(parts->user) << ' ' << utf8(parts->server) << ' '
                      << parts->port << ' ' << utf8(parts->path);
            story << ' ' << utf8(std::u16string(AddUser(address, u"\u00D8l", u"a b/").GetView())) << '\n';
            former = text;
        }
        ExpectOutcome(kOutcomes, "addresses " + std::to_string(seed), story.str());
    }
}

TEST(RandomObjects, OpenDocumentsByTheirClass)
{
    SetRegistryFile({});
    constexpr const char16_t* kClasses[] = {
        kNothing,
        kClass,
        u"{F4754C9B-64F5-4B40-8AF4-679732AC0607}",
        u"{18A06B6B-2F3F-4E2B-A611-52BE631B2D22}",
        u"{00020830-0000-0000-C000-000000000046}",
        u"{00020832-0000-0000-C000-000000000046}",
        u"{00020833-0000-0000-C000-000000000046}",
        u"{CF4F55F4-8F87-4D47-80BB-5808164BB3F8}",
        u"{DC020317-E6E2-4A62-B9FA-B3EFE16626F4}",
        u"{00020906-0000-0000-C000-000000000046}",
        u"{00020820-0000-0000-C000-000000000046}",
        u"{00020821-0000-0000-C000-000000000046}",
        u"{64818D10-4F9B-11CF-86EA-00AA00B929E8}",
        u"{00021A13-0000-0000-C000-000000000046}",
        u"{74B78F3A-C8C8-11D1-BE11-00C04FB6FAF1}",
    };
    std::string story;
    for (const char16_t* text : kClasses)
        for (const char* bytes : {"", "PK\x03\x04", "PK\x05\x06", "\xD0\xCF"}) {
            GUID id;
            GuidFromText(text, id);
            story += GetDocumentExtension(id, bytes).ToStringA().GetText() + std::string("\n");
        }
    ExpectOutcome(kOutcomes, "extensions", story);
}

// The questions that a web page asks the user.
TEST(RandomObjects, AskTheUser)
{
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        const TestStage stage(true);
        platform::SetMonitors({{{0, 0, 700, 500}, {0, 0, 700, 500}}});
        Chance chance(seed);
        struct : CFrameWnd
        {
            void PostNcDestroy() override {}
        } page;
        page.Create(nullptr, u"Page", WS_OVERLAPPEDWINDOW | WS_VISIBLE, {0, 0, 700, 500});
        std::ostringstream story;
        std::string message = chance.Word("Save?||Two\nlines|A long question that needs more than one line of the box "
                                          "since it has so many words");
        if (chance.OneIn(5))
            message = std::string(static_cast<size_t>(chance.One({9, 10, 12})), '\n') + "end";
        const auto kind = chance.One({pages::DialogKind::Message, pages::DialogKind::Question, pages::DialogKind::Text,
                                      pages::DialogKind::Leaving});
        const C_StringU server = sample::Text(chance.Word("|example.org"));
        const C_StringU proposal = sample::Text(chance.Word("|proposal"));
        C_PageBox box({kind, server, sample::Text(message), proposal, chance.OneIn(2)},
                      [&](const C_PageBox::S_Answer& answer) {
                          story << "answer " << answer.isConfirmed << answer.isLast << ' '
                                << Utf8FromWide(answer.text.GetView()) << '\n';
                      });
        box.Open(page);
        for (int i = 0; i < 6 && box.IsOpen(); ++i) {
            const std::vector<uint32_t> pixels = Screen().Run().Pixels();
            story << DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) << '\n';
            const int key = chance.One({VK_TAB, VK_TAB, VK_SPACE, int{'A'}, VK_RETURN, VK_ESCAPE});
            story << key << '\n';
            Screen().Key(key);
        }
        if (box.IsOpen())
            Screen().Key(VK_ESCAPE);
        ExpectOutcome(kOutcomes, "page box " + std::to_string(seed), story.str());
        page.DestroyWindow();
    }
}

// --- A component on a form ------------------------------------------------------------------------------------------

class Gauges
{
public:
    explicit Gauges(uint32_t seed)
        : mChance(seed)
    {
    }
    sample::Commands Start()
    {
        sample::Form form(100, "Gauges");
        form.Size(600, 400).Add(sample::PushButton(300, "&Change").At(10, 350, 90, 24));
        for (int32_t i = 0; i < 3; ++i) {
            sample::Component gauge(200 + i, mChance.OneIn(6) ? "No.Such.Class" : kGauge, 400 + i);
            const int width = 120 + 20 * mChance.UpTo(4);
            gauge.At(10 + 190 * i, 10, width, 100 + 30 * mChance.UpTo(4));
            gauge.Library(sample::Boiler::FindComponent("gauge"));
            if (mChance.OneIn(2))
                gauge.Property("Value", mChance.UpTo(150));
            if (mChance.OneIn(3))
                gauge.Property("Unit", "bar");
            if (mChance.OneIn(3))
                gauge.Property("None", 3);
            if (!mChance.OneIn(3))
                gauge.Hears(1, "Turned");
            if (mChance.OneIn(6))
                gauge.Disabled();
            form.Add(gauge);
        }
        return sample::Commands().Show(form);
    }
    void Answer(const sample::S_Event&, sample::Commands& commands)
    {
        const int32_t place = mChance.UpTo(3);
        switch (mChance.UpTo(6)) {
        case 0: commands.Change(sample::Update(100).Enabled(200 + place, mChance.OneIn(2))); break;
        case 1: commands.Change(sample::Update(100).Visible(200 + place, mChance.OneIn(2))); break;
        case 2: commands.Change(sample::Update(100).Focus(200 + place)); break;
        case 3: {
            const std::string property = mChance.Word("Value|Highest|Lowest");
            commands.Ask(COM_AX_OOB_SetProperty, 9,
                         sample::Component::SetProperty(400 + place, property, mChance.UpTo(120)));
            break;
        }
        default: break;
        }
    }

private:
    static constexpr char kGauge[] = "{6A1D5E10-3C7F-4B52-9E21-0C5A7B114201}";
    Chance mChance;
};

const bool kToGauges = visits::AddVisits<Gauges>("embedding", "Gauges", 25);

} // namespace random_objects
} // namespace client
