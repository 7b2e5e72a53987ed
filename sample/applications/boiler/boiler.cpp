/*
 * Runs a form on which the pressure of a boiler can be changed by two buttons or on the gauge
 * itself, and on which a report can be edited in a word processor. Start sends the form once;
 * after that, Answer takes every event and sends back changes and requests. Answers to requests
 * arrive later as events with the request's id. The pressure, the report and the number of the
 * open document are the state that links one event to the next.
 */
#include "sample/applications/boiler/boiler.h"

#include "sample/elements/component.h"
#include "sample/elements/label.h"
#include "sample/elements/push_button.h"
#include "sample/elements/rich_text.h"

#include <algorithm>
#include <filesystem>

namespace sample {

namespace {

enum : int32_t { kForm = 100, kGauge = 201, kHeat = 202, kCool = 203, kState = 204, kEdit = 205, kReport = 206 };
constexpr int32_t kAll = 207; // the panel of all elements
enum : int32_t { kGaugeObject = 1000, kFirstDocument = 2000 };
enum : int32_t { kTurned = 1, kOpened = 2, kSaved = 3, kClosed = 4, kTold = 5 }; // ids of requests

constexpr char kGaugeClass[] = "{6A1D5E10-3C7F-4B52-9E21-0C5A7B114201}";
constexpr char kFirstReport[] = "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\f0\\fs28\\b Shift report\\b0\\par\\fs20 "
                                "The boiler was quiet all night.\\par}";

// The class of a text document, as 16 bytes.
void WriteTextDocumentClass(C_Buffer& buffer)
{
    buffer.WriteInt32(0x00020906);
    WriteInt32s(buffer, {0, 0xC0, 0x46000000});
}

std::string Describe(double pressure)
{
    // The limits themselves still count as well: 80 is not too hot and 20 is not cold.
    return pressure > 80 ? "Too hot!" : pressure < 20 ? "The pipes get cold." : "All is well.";
}

} // namespace

std::string Boiler::FindComponent(const std::string& name)
{
    // The link leads to the running program, so the working directory does not matter. If it
    // cannot be read, this throws.
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / (name + ".so");
}

Boiler::Boiler(std::string gaugeLibrary)
    : mGaugeLibrary(std::move(gaugeLibrary))
    , mReport(kFirstReport)
    , mLastDocument(kFirstDocument)
{
}

Commands Boiler::Start() const
{
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9", "Open Sans 12 bold"})
        .Show(Form(kForm, "Boiler")
                  .Size(560, 290)
                  .Scrolls(kAll, 460, 280)
                  .Add(Component(kGauge, kGaugeClass, kGaugeObject)
                           .Library(mGaugeLibrary)
                           .Property("Unit", "bar")
                           .Property("Value", mPressure)
                           .Hears(1, "Turned")
                           .At(10, 10, 240, 200))
                  .Add(PushButton(kHeat, "&Heat").At(40, 220, 80, 26))
                  .Add(PushButton(kCool, "&Cool").At(140, 220, 80, 26))
                  .Add(Label(kState, Describe(mPressure)).At(10, 256, 240, 20))
                  .Add(RichText(kReport, mReport, true).At(270, 10, 280, 234).Grows().Framed().ReadOnly())
                  .Add(PushButton(kEdit, "&Edit report").At(270, 254, 110, 26).MovesDown()));
}

void Boiler::Turn(double pressure, Commands& commands)
{
    // At 95, "Heat" asks for 105 and gets 100. Callers that pass the pressure on must therefore
    // read mPressure after this call.
    mPressure = std::clamp(pressure, 0., 100.);
    commands.Change(Update(kForm).Caption(kState, Describe(mPressure)));
}

void Boiler::OpenReport(Commands& commands)
{
    // Each opening takes a new number, 2001 first, then 2002, so events of an earlier document are
    // not taken for those of the present one.
    mDocument = ++mLastDocument;
    commands.Ask(client::COM_OOB_CreateAX_OLE, kOpened, [this](C_Buffer& fields) {
        fields.WriteInt32(mDocument);
        WriteTextDocumentClass(fields);
        WriteInt32s(fields, {0, 0, 0, 0}); // no interface id of its own
        WriteInt32s(fields, {0, 0, 0, 0}); // no interface id for events
        fields.WriteBlobA(client::C_StringA(std::string_view(mReport)));
        fields.WriteStringA("");
        Component::WriteEvents(fields, {});
        fields.WriteStringU({});
    });
}

void Boiler::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsCloseRequest())
        commands.CloseClient();
    if (event.IsClick(kHeat) || event.IsClick(kCool)) {
        Turn(mPressure + (event.IsClick(kHeat) ? 10 : -10), commands);
        // Turn has run by now, so the gauge gets the limited value.
        commands.Ask(client::COM_AX_OOB_SetProperty, kTurned, Component::SetProperty(kGaugeObject, "Value", mPressure));
    }
    // The gauge already shows what the user has set, so only the label follows and nothing is sent
    // back to it.
    if (event.IsValueOf(kGauge))
        Turn(event.GetDouble(), commands);

    // While a document is open, further clicks do nothing.
    if (event.IsClick(kEdit) && !mDocument)
        OpenReport(commands);
    // A first number other than 0 means that the document did not open. Setting mDocument back
    // lets the user try again.
    if (event.IsAnswerTo(kOpened) && event.GetAnswerRecord().ReadInt32Or(0) != 0) {
        mDocument = 0;
        commands.Message(kTold, "Boiler", "The report needs a word processor on this machine.", MessageKind::Error);
    }
    const auto ask = [&](int32_t code, int32_t request) {
        commands.Ask(code, request, [this](C_Buffer& fields) { fields.WriteInt32(mDocument); });
    };
    if (event.IsValueOf(mDocument))
        ask(client::COM_AX_OOB_SaveData, kSaved);
    if (event.IsClosing(mDocument)) {
        ask(client::COM_AX_OOB_FinalDestroyObject, kClosed);
        // From here on, "Edit report" opens a new document, which starts with the report as last
        // saved.
        mDocument = 0;
    }
    if (event.IsAnswerTo(kSaved)) {
        C_Buffer answer = event.GetAnswerRecord();
        const bool isSaved = answer.ReadBoolOr(false);
        // Both numbers must be read, though they are not used, because the report comes after them
        // in the record.
        answer.ReadInt32Or(0); // the reason
        answer.ReadInt32Or(0);
        client::C_StringA report;
        if (isSaved && answer.ReadBlobA(report)) {
            // The length is given, so a zero byte does not cut the report short. After a failed
            // save the old report stays.
            mReport = {report.GetDataBytes(), static_cast<size_t>(report.GetByteLength())};
            commands.Change(Update(kForm).Set(kReport, RichText::Value(mReport)));
        }
    }
}

} // namespace sample
