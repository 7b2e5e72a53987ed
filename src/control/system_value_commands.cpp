// Answers the server's questions, by key, for values of this client and its machine: texts, numbers and binary data.

#include "control/command_tables.h"
#include "control/controller.h"
#include "testlink/recorder.h"

#include "base/process/client_settings.h"
#include "base/text/number_texts.h"
#include "base/text/server_texts.h"
#include "base/text/text_sniffing.h"
#include "base/values/date.h"
#include "comm/client_certificate.h"
#include "comm/commands.h"
#include "comm/start_parameters.h"
#include "comm/web_requests.h"
#include "diagnostics/command_trace.h"
#include "forms/containers/splitter.h"
#include "forms/element_description.h"
#include "forms/form.h"
#include "forms/position_report.h"
#include "forms/windows/frame_window.h"
#include "graphics/drawing/offscreen.h"
#include "odbc/sql_requests.h"
#include "rich_text/rtf_reader.h"
#include "rich_text/rtf_writer.h"
#include "rtf/document.h"
#include "services/file_helpers.h"
#include "services/printing/document_printing.h"
#include "services/system_information.h"
#include "services/system_metrics.h"
#include "services/system_queries.h"
#include "widgets/menu_band.h"

#include "platform/print/printers.h"
#include "platform/system/clock.h"
#include "platform/system/machine.h"
#include "platform/system/process.h"
#include "platform/system/system_values.h"
#include "platform/window/object_counts.h"

#include <algorithm>

namespace client {

namespace {

// A key and its function. The function of a prefix key gets the rest of the key as its argument.
template <class Value> struct S_Query
{
    const char* key;
    bool isPrefix;
    Value (*get)(C_DeskFrontController& controller, const C_StringA& argument);
};

template <class Value, size_t n>
bool Ask(const S_Query<Value> (&queries)[n], C_DeskFrontController& controller, const C_StringA& key, Value& value)
{
    for (const S_Query<Value>& query : queries) {
        const bool isMatch = query.isPrefix ? key.StartsWith(query.key) : key.CompareNoCase(query.key) == 0;
        if (!isMatch)
            continue;
        const size_t length = query.isPrefix ? std::char_traits<char>::length(query.key) : 0;
        value = query.get(controller, C_StringA(key.GetView().substr(length)));
        return true;
    }
    return false;
}

C_StringA ReadKey(C_Buffer& reader)
{
    C_StringA key;
    reader.ReadStringA(key);
    TraceCommand("   '%s'", key);
    return key;
}

// --- Single-byte texts ----------------------------------------------------------------------------------------------

template <bool random> C_StringA GetTestText(C_DeskFrontController&, const C_StringA& length)
{
    C_StringA text;
    MakeTestText(ParseInt(length.GetView()), random, text);
    return text;
}

// Takes the id of a form or of an element.
C_StringA GetSplitters(C_DeskFrontController& controller, const C_StringA& argument)
{
    const int32_t id = ParseInt(argument.GetView());
    const C_Client__Form* form = controller.FindForm(id);
    const C_Client__Element* element = form ? form->GetRootPanel() : controller.FindElement(id);
    return element && element->AsPanel() ? GetSplitterTreeLayout(*element->AsPanel()) : C_StringA();
}

C_StringA GetLastRect(C_DeskFrontController& controller, const C_StringA& argument)
{
    const int32_t id = ParseInt(argument.GetView());
    const C_Client__Form* form = controller.FindForm(id);
    const C_Client__Element* element = form ? form : controller.FindElement(id);
    if (!form && element)
        form = element->GetForm();
    const C_Client__PanelBase* root = form ? form->GetRootPanel() : nullptr;
    if (!root || !root->GetHwnd() || !element->GetHwnd())
        return {};
    RECT rect, origin;
    platform::GetWindowRect(element->GetHwnd(), &rect);
    platform::GetWindowRect(root->GetHwnd(), &origin);
    C_StringA text;
    text.Format("%d;%d;%d;%d", rect.left - origin.left, rect.top - origin.top, rect.right - rect.left,
                rect.bottom - rect.top);
    return text;
}

C_StringA GetTreePage(C_DeskFrontController& controller, const C_StringA& argument)
{
    const C_Client__Element* element = controller.FindElement(ParseInt(argument.GetView()));
    const C_Client__Form* form = element ? element->GetForm() : nullptr;
    return form && form->GetRootPanel() ? WriteX3DPage(*form->GetRootPanel()) : C_StringA();
}

// Returns the text of any file as RTF. When the file can't be read, the answer is its name.
C_StringA LoadRtfFile(C_DeskFrontController&, const C_StringA& path)
{
    C_StringU file = path.ToStringU();
    file.ExpandEnvironmentStrings();
    bool isWhole = false;
    const C_StringA bytes = ReadWholeFile(file, &isWhole);
    if (!EnvironmentVariable(u"RTF_MODEL").empty()) // a switch for developers
        return NormaliseRtf(bytes);
    C_TextDocument document;
    if (IsRtf(bytes.GetView()))
        return ReadRtf(bytes.GetView(), document) ? C_StringA(WriteRtf(document)) : path;
    const std::u16string text = DecodePlainText(bytes.GetView());
    if (!isWhole || text.find(u'\0') != std::u16string::npos)
        return path;
    ReadPlainText(text, document);
    return C_StringA(WriteRtf(document));
}

constexpr S_Query<C_StringA> kTexts[] = {
    {"VERSIONMENDRO", false,
     [](C_DeskFrontController&, const C_StringA&) { return C_StringU(kClientVersionText).ToStringA(); }},
    // The architecture of the client, not of the machine. Servers accept only this value.
    {"ARCHITECTURE", false, [](C_DeskFrontController&, const C_StringA&) { return C_StringA("x86"); }},
    {"OSARCHITECTURE", false, [](C_DeskFrontController&, const C_StringA&) { return GetOSArchitectureText(); }},
    {"PROCESSORARCHITECTURE", false, [](C_DeskFrontController&, const C_StringA&) { return C_StringA("AMD64"); }},
    {"RTF_LOAD_FILE:", true, LoadRtfFile},
    {"FORMELEMENT_LASTRECT:", true, GetLastRect},
    {"SPLITTER_TREE_LAYOUT:", true, GetSplitters},
    {"X3DTREE:", true, GetTreePage},
    {"HTTP_PROXY:", true,
     [](C_DeskFrontController&, const C_StringA& value) {
         return DescribeProxySettings(value.ToStringU()).ToStringA();
     }},
    {"HTTP_RESPONSEHEADERS", false,
     [](C_DeskFrontController&, const C_StringA&) {
         return C_StringA(std::string_view(GetHttpState().result.headers));
     }},
    {"RANDOMTEXT:", true, GetTestText<true>},
    {"NONRANDOMTEXT:", true, GetTestText<false>},
};

void OnGetString(C_ServerCommand& command)
{
    const C_StringA key = ReadKey(command.reader);
    C_Buffer answer;
    // Every client has these features, and the answer is a boolean, not a text.
    if (key.CompareNoCase("ORIENTATIONLOCK") == 0 || key.CompareNoCase("AXSUPPORT") == 0) {
        answer.WriteBoolByte(true);
        command.Answer(answer);
        return;
    }
    C_StringA value;
    const std::string_view text = key.GetView();
    if (text.size() >= 3 && text.front() == '%' && text.back() == '%') {
        const C_MultiString name(C_StringA(text.substr(1, text.size() - 2)));
        value = C_StringU(std::u16string_view(EnvironmentVariable(name.GetU().GetView()))).ToStringA();
    } else {
        Ask(kTexts, ControllerOf(command), key, value);
    }
    answer.WriteStringA(value);
    command.Answer(answer);
}

// --- UTF-16 texts ---------------------------------------------------------------------------------------------------

C_StringU GetDefaultPrinterName()
{
    const std::vector<Printer> printers = Printers();
    const Printer* const printer = FindPrinter(printers, {});
    return printer ? C_StringU(std::u16string_view(printer->name)) : C_StringU();
}

// The arguments for another connection to the same server, as a command line or as the query part of an address.
template <bool asQuery> C_StringU GetStartArguments(C_DeskFrontController& controller, const C_StringA&)
{
    const S_StartParameters& start = controller.GetStartParameters();
    C_StringU text;
    if (!start.host.IsEmpty() && !start.noRestart) {
        text = asQuery ? u"?host=" : u" -host=";
        if (controller.IsHttp()) {
            text += start.secure ? u"https://" : u"http://";
            text += start.host;
            if (start.port != -1)
                text.AppendFormat(u":%d", start.port);
            if (!start.path.StartsWith(u"/"))
                text += u"/";
            text += start.path;
        } else {
            text += start.host.Concat(start.path);
            if (start.port != -1)
                text.AppendFormat(asQuery ? u"&port=%i" : u" -port=%i", start.port);
        }
    }
    if (asQuery)
        return text;
    if (start.preferX64)
        text += u" -preferX64";
    return text.Concat(u" -TrialDepotCIEExport").Concat(FormatRSEVersionParameter(start));
}

// The positions of the buttons in a toolbar or ribbon, which no other command tells.
C_StringU GetInnerLayout(C_DeskFrontController& controller, const C_StringA& argument)
{
    const auto* band = dynamic_cast<const C_MenuBand*>(controller.FindElement(ParseInt(argument.GetView())));
    return band ? band->GetWidgetLayoutInfo() : C_StringU();
}

C_StringU GetDatabaseDriver(C_DeskFrontController& controller, const C_StringA& connection)
{
    return GetDriverInfoXml(controller, ParseInt(connection.GetView()));
}

// Keys that are no words.
constexpr char kSameText[] = "{56CC9936-CF3D-4c38-8BC6-C231E6ED7EE3}"; // answers what follows it
constexpr char kInstalledBrowsers[] = "{32789EF0-EB1A-4935-B2B9-CB945C810076}";
constexpr char kStartCommandLine[] = "{B8586085-7F99-4b5e-9DBC-4C385C3B8A18}";
constexpr char kStartQuery[] = "{CDBFF7EB-D11B-4205-B05B-D7D1F7B988D1}";

constexpr S_Query<C_StringU> kWideTexts[] = {
    {"WMI:", true,
     [](C_DeskFrontController&, const C_StringA& classes) { return QuerySystemInfoXml(classes.ToStringU()); }},
    {"_privateOSXML", false, [](C_DeskFrontController&, const C_StringA&) { return GetOperatingSystemXml(); }},
    {kSameText, true, [](C_DeskFrontController&, const C_StringA& text) { return C_MultiString(text).GetU(); }},
    {kInstalledBrowsers, false,
     [](C_DeskFrontController&, const C_StringA&) { return FindInstalledBrowsers().JoinLinesU(); }},
    {"FeCacheDir", false,
     [](C_DeskFrontController& controller, const C_StringA&) {
         return controller.GetGraphicTable().GetFolder().GetDirectory();
     }},
    {kStartCommandLine, false, GetStartArguments<false>},
    {kStartQuery, false, GetStartArguments<true>},
    {"_privateSQLGetInfo:", true, GetDatabaseDriver},
    {"DEFAULTPRINTER", false, [](C_DeskFrontController&, const C_StringA&) { return GetDefaultPrinterName(); }},
    {"DebugDeviceName", false,
     [](C_DeskFrontController&, const C_StringA&) { return GetCurrentUserName().Concat(u".QuarnDeskFront"); }},
    {"qTD_GetXmlSS", false,
     [](C_DeskFrontController& controller, const C_StringA&) { return BuildSessionXml(controller, true); }},
    {"TDC:", true, [](C_DeskFrontController&, const C_StringA&) { return AnswerConnectorRequest(); }},
    {"FORMELEMENT_LAYOUT:", true, GetInnerLayout},
    {"HTTP_CERTCONTEXT", false,
     [](C_DeskFrontController&, const C_StringA&) { return DescribeClientCertificateXml(); }},
    {"LOGONUSERNAME", false,
     [](C_DeskFrontController&, const C_StringA&) { return C_StringU(u"[!DESKFRONT!]").Concat(GetAccountName()); }},
};

void OnGetStringU(C_ServerCommand& command)
{
    C_StringA key;
    command.reader.ReadMultiStringA(key);
    TraceCommand("   '%s'", key);
    C_StringU value;
    Ask(kWideTexts, ControllerOf(command), key, value);
    C_Buffer answer;
    answer.WriteStringU(value);
    command.Answer(answer);
}

// --- Numbers --------------------------------------------------------------------------------------------------------

template <auto Field> double GetMemory(C_DeskFrontController&, const C_StringA&)
{
    MEMORYSTATUSEX status;
    GlobalMemoryStatusEx(&status);
    return static_cast<double>(status.*Field);
}

template <auto Field> double GetOwnMemory(C_DeskFrontController&, const C_StringA&)
{
    PROCESS_MEMORY_COUNTERS counters;
    return GetProcessMemoryInfo(GetCurrentProcess(), &counters, sizeof counters) ? static_cast<double>(counters.*Field)
                                                                                 : -1;
}

template <DWORD kind> double GetObjects(C_DeskFrontController&, const C_StringA&)
{
    return GetGuiResources(GetCurrentProcess(), kind);
}

template <int metric> double GetMetric(C_DeskFrontController&, const C_StringA&)
{
    return GetSystemMetrics(metric);
}
template <int capability> double GetDpi(C_DeskFrontController&, const C_StringA&)
{
    return GetDeviceCaps(GetThreadScreenDC(), capability);
}
double GetNothing(C_DeskFrontController&, const C_StringA&)
{
    return 0;
}

double GetPrinterResolution(C_DeskFrontController&, const C_StringA& name)
{
    const std::vector<Printer> printers = Printers();
    const Printer* const printer = name.IsEmpty() ? nullptr : FindPrinter(printers, name.ToStringU().GetView());
    return printer ? printer->dotsPerInch : 0;
}

double GetIdleTime(C_DeskFrontController& controller, const C_StringA&)
{
    return (GetTickCount() - controller.GetLastInputTime()) / 1000.0;
}

double GetNextBreakpoint(C_DeskFrontController& controller, const C_StringA&)
{
    return controller.GetProtocolVersion() < since::kBreakpointIds ? 0 : ++g_ClientSettings.nextBreakpointId;
}

constexpr S_Query<double> kNumbers[] = {
    {"PID", false, [](C_DeskFrontController&, const C_StringA&) { return static_cast<double>(GetCurrentProcessId()); }},
    {"MEMORYTOTAL", false, GetMemory<&MEMORYSTATUSEX::ullTotalPhys>},
    {"MEMORYAVAILABLE", false, GetMemory<&MEMORYSTATUSEX::ullAvailPhys>},
    {"MEMORYLOAD", false, GetMemory<&MEMORYSTATUSEX::dwMemoryLoad>},
    {"PAGETOTAL", false, GetMemory<&MEMORYSTATUSEX::ullTotalPageFile>},
    {"PAGEAVAILABLE", false, GetMemory<&MEMORYSTATUSEX::ullAvailPageFile>},
    {"PROCESSMEMORYUSED", false, GetOwnMemory<&PROCESS_MEMORY_COUNTERS::WorkingSetSize>},
    {"PROCESSPAGEUSED", false, GetOwnMemory<&PROCESS_MEMORY_COUNTERS::PagefileUsage>},
    {"PROCESSPAGEFAULTS", false, GetOwnMemory<&PROCESS_MEMORY_COUNTERS::PageFaultCount>},
    {"PROCESSGDIOBJECTS", false, GetObjects<GR_GDIOBJECTS>},
    {"PROCESSUSEROBJECTS", false, GetObjects<GR_USEROBJECTS>},
    // The objects of other processes can't be counted.
    {"TOTALGDIOBJECTS", false, GetObjects<GR_GDIOBJECTS>},
    {"TOTALUSEROBJECTS", false, GetObjects<GR_USEROBJECTS>},
    {"SCREENWIDTH", false, GetMetric<SM_CXSCREEN>},
    {"SCREENHEIGHT", false, GetMetric<SM_CYSCREEN>},
    {"SCREENDPIX", false, GetDpi<LOGPIXELSX>},
    {"SCREENDPIY", false, GetDpi<LOGPIXELSY>},
    {"PROCESSMEMORYFREE", false, GetNothing},
    {"LASTACTIVEFORM", false,
     [](C_DeskFrontController& controller, const C_StringA&) { return double(controller.GetActiveFormId()); }},
    {"IDLETIME", false, GetIdleTime},
    {"HEARTBEAT", false,
     [](C_DeskFrontController& controller, const C_StringA&) { return double(controller.mHeartbeatValue); }},
    {"TERMINALSERVER", false, GetMetric<SM_REMOTESESSION>},
    {"PRINTERDPI:", true, GetPrinterResolution},
    {"SYSTEMMETRICS:", true,
     [](C_DeskFrontController&, const C_StringA& name) { return double(GetSystemMetricByName(name)); }},
    {"BREAKPOINT_NEXT_ID", false, GetNextBreakpoint},
};

// The settings that the server can read.
constexpr const char* kReadableSettings[] = {
    "RTF_SHOW_TABLE_GRID",       "RTF_TABLE_AUTO_WIDTH",      "RTF_OLD_TABLE_WIDTH_CALC",
    "RTF_SHOW_PAGE_LAYOUT",      "RTF_SHOW_PARAGRAPH_MARKER", "RTF_READONLY_CONTROLS",
    "RTF_PREVIEW_ZOOM",          "RTF_TOOLBAR_STYLE_WIDTH",   "RTF_TOOLBAR_TYPEFACE_WIDTH",
    "RTF_HIGH_RESOLUTION",       "RTF_TOOLBAR_TEXT_COLOR",    "RTF_TOOLBAR_BG_COLOR",
    "RTF_TOOLBAR_BORDER_COLOR",  "RTF_PAGE_LAYOUT_BG_COLOR",  "RTF_PAGE_LAYOUT_BORDER_COLOR",
    "HTML_FORCE_WHITE_BG_COLOR", "HTML_EMBED_PICTURES",       "PDF_EMBED_FONTS",
    "PDF_EXACT_TEXT_PLACEMENT",  "PDF_WRITE_BOOKMARKS",       "PDF_TAGGED",
};

double GetReadableSetting(const C_StringA& key)
{
    const bool isReadable =
        std::ranges::any_of(kReadableSettings, [&key](const char* name) { return key.CompareNoCase(name) == 0; });
    return isReadable ? GetSettingValue(key).value_or(-1) : -1;
}

void OnGetDouble(C_ServerCommand& command)
{
    const C_StringA key = ReadKey(command.reader);
    C_Buffer answer;
    if (key.CompareNoCase("PDF_FORMAT") == 0) {
        answer.WriteBoolByte(true);
        command.Answer(answer);
        return;
    }
    double value = -1;
    if (!Ask(kNumbers, ControllerOf(command), key, value))
        value = GetReadableSetting(key);
    answer.WriteDouble(value);
    command.Answer(answer);
}

// --- Binary data ----------------------------------------------------------------------------------------------------

void WriteTime(const C_StringA& kind, C_Buffer& answer)
{
    constexpr int32_t kNoTime = -1;
    const bool isUniversal = kind.CompareNoCase("UTC") == 0;
    if (!isUniversal && !kind.IsEmpty() && kind.CompareNoCase("LOCALTIME") != 0) {
        answer.WriteInt32(kNoTime);
        answer.WriteInt32(kNoTime);
        return;
    }
    SYSTEMTIME now;
    isUniversal ? GetSystemTime(&now) : GetLocalTime(&now);
    const C_DateTime time(C_Date::FromYmd(now.wYear, now.wMonth, now.wDay), now.wHour, now.wMinute,
                          now.wSecond * 1000 + now.wMilliseconds);
    answer.WriteInt32(time.ToPacked());
    answer.WriteInt32(time.ToPackedTime());
}

// Sends the positions of elements, which the server stores from then on.
void CachePlaces(C_DeskFrontController& controller, C_Buffer& ids, C_Buffer& answer)
{
    constexpr int32_t kEnd = -1;
    int32_t id = kEnd;
    while (ids.ReadInt32(id) && id != kEnd)
        WriteCachedPlace(controller, id, answer);
}

// Shows a message at the notification area, for a form with its own window.
bool ShowBalloon(C_DeskFrontController& controller, C_Buffer& arguments)
{
    auto* frame = dynamic_cast<C_DeskfrontFrameWnd*>(controller.FindForm(arguments.ReadInt32Or(-1)));
    C_StringU title, text;
    arguments.ReadMultiStringU(title);
    arguments.ReadMultiStringU(text);
    if (frame)
        frame->ShowTrayBalloon(title, text);
    return frame != nullptr;
}

C_StringA MakePdf(C_Buffer& arguments)
{
    constexpr int32_t kSmallest = 3; // an empty text with its kind
    C_MultiStringList documents;
    arguments.ReadList(kSmallest, [&] {
        C_MultiString text;
        arguments.ReadMultiString(text);
        documents.Add(text);
    });
    return RtfListToPdf(documents);
}

void OnGetMemory(C_ServerCommand& command)
{
    constexpr char kClientTime[] = "CLIENTTIME:";
    const C_StringA key = ReadKey(command.reader);
    C_Buffer arguments;
    command.reader.ReadSubBuffer(arguments);
    C_Buffer answer;
    if (key.StartsWith(kClientTime))
        WriteTime(C_StringA(key.GetView().substr(sizeof kClientTime - 1)), answer);
    else if (key.CompareNoCase("ENABLEFORMELEMENTCACHE") == 0)
        CachePlaces(ControllerOf(command), arguments, answer);
    else if (key.CompareNoCase("RTF2PDF") == 0)
        answer.WriteBlobA(MakePdf(arguments));
    else if (key.CompareNoCase("TRAYTOOLTIPPOPUP") == 0)
        answer.WriteInt32(ShowBalloon(ControllerOf(command), arguments));
    else
        answer.WriteInt32(0);
    command.Answer(answer);
}

using E = S_CommandEntry;
constexpr E kSystemValueCommands[] = {
    {COM_OOB_SystemGetString, E::kRequest, OnGetString},
    {COM_OOB_SystemGetStringU, E::kRequest, OnGetStringU},
    {COM_OOB_SystemGetDouble, E::kRequest, OnGetDouble},
    {COM_OOB_SystemGetMemory, E::kRequest, OnGetMemory},
};

} // namespace

std::span<const S_CommandEntry> GetSystemValueCommands()
{
    return kSystemValueCommands;
}

} // namespace client
