/*
 * Lists the printers of CUPS with their papers and trays, and hands page ranges of a PDF file to
 * one of them. Both requests go through AskPrintServer, which asks directly or, when the calling
 * thread has set a wait, on a background thread that goes on even if the caller gives up. So the
 * functions that ask return plain values, errors included, and the caller's side sets the last
 * error. libcups is loaded at its first use and called through pointers, so IsThere has to be
 * checked before the first call. A test's PrintSystem replaces CUPS, but is asked through the same
 * AskPrintServer.
 */
#include "platform/print/printers.h"

#include "platform/system/background_work.h"
#include "platform/system/errors.h"
#include "platform/system/formatting.h"
#include "platform/system/letters.h"
#include "platform/system/loaded_library.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cstring>
#include <cups/cups.h>
#include <memory>
#include <optional>

namespace platform {

namespace {

const PrintSystem* gTestSystem = nullptr;
thread_local PrintWait tWait;

// Asks the print server. Returns an empty value when the wait was cancelled.
template <class Ask> auto AskPrintServer(Ask ask)
{
    // Without a wait the question runs on this thread and blocks it until the server answers.
    if (!tWait)
        return ask();
    // Shared with the background thread: after a cancelled wait that thread still writes its
    // answer, when this function has long returned.
    const auto answer = std::make_shared<decltype(ask())>();
    if (RunInBackground([answer, ask] { *answer = ask(); }, tWait()))
        return std::move(*answer);
    SetLastError(ERROR_INTERNET_OPERATION_CANCELLED);
    // A default value, so the type of the answer needs one that callers can tell from a real
    // answer or can live with, such as an empty list.
    return decltype(ask())();
}

// The types come from the CUPS header, but the functions are looked up at run time, so the program
// starts on machines without libcups. The base class is constructed before these members, so the
// library is already loaded when Find runs for them.
class Cups : public LoadedLibrary
{
public:
    Cups()
        : LoadedLibrary("libcups.so.2")
    {
    }

    decltype(&cupsAddOption) const addOption = Find("cupsAddOption");
    decltype(&cupsCopyDestInfo) const copyDestInfo = Find("cupsCopyDestInfo");
    decltype(&cupsFindDestDefault) const findDestDefault = Find("cupsFindDestDefault");
    decltype(&cupsFreeDestInfo) const freeDestInfo = Find("cupsFreeDestInfo");
    decltype(&cupsFreeDests) const freeDests = Find("cupsFreeDests");
    decltype(&cupsFreeOptions) const freeOptions = Find("cupsFreeOptions");
    decltype(&cupsFindDestSupported) const findDestSupported = Find("cupsFindDestSupported");
    decltype(&cupsGetDefault) const getDefault = Find("cupsGetDefault");
    decltype(&cupsGetDestMediaByIndex) const getDestMediaByIndex = Find("cupsGetDestMediaByIndex");
    decltype(&cupsGetDestMediaCount) const getDestMediaCount = Find("cupsGetDestMediaCount");
    decltype(&cupsGetDestMediaByName) const getDestMediaByName = Find("cupsGetDestMediaByName");
    decltype(&cupsGetDests) const getDests = Find("cupsGetDests");
    decltype(&cupsGetNamedDest) const getNamedDest = Find("cupsGetNamedDest");
    decltype(&cupsGetOption) const getOption = Find("cupsGetOption");
    decltype(&cupsLastError) const lastError = Find("cupsLastError");
    decltype(&cupsLastErrorString) const lastErrorString = Find("cupsLastErrorString");
    decltype(&cupsPrintFile) const printFile = Find("cupsPrintFile");
    decltype(&cupsRemoveOption) const removeOption = Find("cupsRemoveOption");
    decltype(&pwgMediaForPPD) const mediaForPpd = Find("pwgMediaForPPD");
    decltype(&::ippGetCount) const ippGetCount = Find("ippGetCount");
    decltype(&::ippGetString) const ippGetString = Find("ippGetString");
    decltype(&::ippGetResolution) const ippGetResolution = Find("ippGetResolution");
};

const Cups& GetCups()
{
    static const Cups cups;
    return cups;
}

// In 1/100 mm like the sizes of CUPS, so 210 x 297 mm. It stands in wherever no usual paper can be
// found out.
constexpr SIZE kA4{21000, 29700};

// The words with which printers name their sources; other numbers have no common word.
const char* SourceName(int source)
{
    // Null, as for kAutomaticSource, makes DescribeSheet leave the source out, and the printer
    // then chooses.
    switch (source) {
    case 1: return "top";
    case 2: return "bottom";
    case 3: return "middle";
    case 4: return "manual";
    case 5: return "envelope";
    case 11: return "large-capacity";
    default: return nullptr;
    }
}

std::vector<PrinterPaper> ReadPapers(const Cups& cups, cups_dest_t& destination, cups_dinfo_t* info)
{
    std::vector<PrinterPaper> papers;
    const int count = cups.getDestMediaCount(CUPS_HTTP_DEFAULT, &destination, info, 0);
    for (int i = 0; i < count; ++i) {
        cups_size_t size;
        if (!cups.getDestMediaByIndex(CUPS_HTTP_DEFAULT, &destination, info, i, 0, &size))
            continue;
        // Only the paper just before is compared, so this relies on both variants standing next to
        // each other in the list. The first one stays.
        const bool isBorderless = // the same paper follows once more without borders
            !papers.empty() && papers.back().size == SIZE{size.width, size.length};
        if (!isBorderless)
            papers.push_back({NameOfPaper(size.media, {size.width, size.length}), {size.width, size.length}});
    }
    return papers;
}

// Turns a keyword such as "tray-2" into a name for the user.
std::u16string NameOfTray(std::string_view keyword)
{
    std::u16string name = WideFromUtf8(keyword);
    std::ranges::replace(name, u'-', u' ');
    if (!name.empty())
        name[0] = ToUpper(name[0]);
    return name;
}

std::vector<PrinterTray> ReadTrays(const Cups& cups, cups_dest_t& destination, cups_dinfo_t* info)
{
    // Common sources keep the numbers of SourceName, up to 15. The printer's own trays begin at
    // 256, so the two ranges can't meet.
    constexpr int kFirstOwn = 256, kLastCommon = 15;
    constexpr char kSource[] = "media-source";
    std::vector<PrinterTray> trays;
    ipp_attribute_t* const all = cups.findDestSupported(CUPS_HTTP_DEFAULT, &destination, info, kSource);
    for (int i = 0; all && i < cups.ippGetCount(all); ++i) {
        const std::string keyword = cups.ippGetString(all, i, nullptr);
        if (keyword == "auto")
            continue;
        // Looks for the common number of this keyword and ends at 16 when there is none. An own
        // tray then gets 256 plus its place in the printer's list, where "auto" counts too: in
        // "auto", "top", "tray-2" the top tray is 1 and the last one 258. Such a number changes
        // with the list, which is why the keyword is kept beside it.
        int number = 1;
        while (number <= kLastCommon && (!SourceName(number) || keyword != SourceName(number)))
            ++number;
        trays.push_back({NameOfTray(keyword), number <= kLastCommon ? number : kFirstOwn + i, keyword});
    }
    return trays;
}

// The paper that the user set for this printer, or else the printer's own default. (cupsGetDestMediaDefault knows only
// the first, and answers American paper without it.)
SIZE ReadUsualPaper(const Cups& cups, cups_dest_t& destination, cups_dinfo_t* info)
{
    std::string name;
    // When both options are set, "PageSize" wins because it is read last.
    for (const char* const option : {"media", "PageSize"})
        if (const char* const own = cups.getOption(option, destination.num_options, destination.options))
            name.assign(own, std::strcspn(own, ",")); // "A5,Tray2" also names a tray
    if (const pwg_media_t* const known = name.empty() ? nullptr : cups.mediaForPpd(name.c_str())) // "A5"
        return {known->width, known->length};
    // Only without a choice of the user. A name of his that mediaForPpd does not know is looked up
    // below among the papers of the printer instead.
    if (name.empty())
        if (ipp_attribute_t* const usual = cups.findDestDefault(CUPS_HTTP_DEFAULT, &destination, info, "media"))
            if (const char* const keyword = cups.ippGetString(usual, 0, nullptr)) // null for "no-value"
                name = keyword;
    cups_size_t paper;
    const bool isKnown = !name.empty() &&
                         cups.getDestMediaByName(CUPS_HTTP_DEFAULT, &destination, info, name.c_str(), 0, &paper) &&
                         paper.width > 0 && paper.length > 0;
    return isKnown ? SIZE{paper.width, paper.length} : kA4;
}

// A printer with one of the user's sets of options, such as "Office/draft", is a printer of its own.
std::string NameOf(const cups_dest_t& destination)
{
    // PrintWithSystem takes this name apart again at the slash, so both have to keep the same
    // form.
    return destination.instance ? std::string(destination.name) + '/' + destination.instance : destination.name;
}

Printer DescribePrinter(const Cups& cups, cups_dest_t& destination)
{
    Printer printer{WideFromUtf8(NameOf(destination)), destination.is_default != 0, 0, kA4};
    cups_dinfo_t* const info = cups.copyDestInfo(CUPS_HTTP_DEFAULT, &destination);
    // A printer that gives no details still appears in the list, with A4, an unknown resolution
    // and neither papers nor trays.
    if (!info)
        return printer;
    printer.paper = ReadUsualPaper(cups, destination, info);
    if (ipp_attribute_t* const resolution =
            cups.findDestDefault(CUPS_HTTP_DEFAULT, &destination, info, "printer-resolution")) {
        int vertical = 0;
        ipp_res_t units = IPP_RES_PER_INCH;
        const int horizontal = cups.ippGetResolution(resolution, 0, &vertical, &units);
        // An inch has 2.54 cm, so 118 dots per cm become 118 * 254 / 100 = 299 dots per inch. Only
        // the horizontal resolution is kept.
        printer.dotsPerInch = units == IPP_RES_PER_CM ? horizontal * 254 / 100 : horizontal;
    }
    printer.papers = ReadPapers(cups, destination, info);
    printer.trays = ReadTrays(cups, destination, info);
    cups.freeDestInfo(info);
    return printer;
}

std::vector<Printer> ReadPrinters()
{
    std::vector<Printer> printers;
    const Cups& cups = GetCups();
    if (!cups.IsThere())
        return printers;
    cups_dest_t* destinations = nullptr;
    const int count = cups.getDests(&destinations);
    for (int i = 0; i < count; ++i)
        printers.push_back(DescribePrinter(cups, destinations[i]));
    // The descriptions hold copies of all texts, so the list of CUPS can go before they are used.
    cups.freeDests(count, destinations);
    // The list marks the printer that the user has chosen as his own. Without one it is that of the print server, which
    // the list does not always mark.
    const char* const usual = cups.getDefault();
    // The default of the server has no set of options in its name, so "Office" marks the plain
    // printer and not "Office/draft".
    if (usual && std::ranges::none_of(printers, &Printer::isDefault))
        for (Printer& printer : printers)
            printer.isDefault = printer.name == WideFromUtf8(usual);
    return printers;
}

// A keyword goes before the number, because it also names trays for which SourceName has no word.
// The result may point into the request and is valid only as long as that is.
const char* SourceOf(const PrintRequest& request)
{
    return request.tray.empty() ? SourceName(request.source) : request.tray.c_str();
}

// Paper and tray are one option, because print servers ignore a tray that is sent by itself.
std::string DescribeSheet(const PrintRequest& request)
{
    // A5 from the upper tray gives "{media-size={x-dimension=14800 y-dimension=21000}
    // media-source=top}". With neither paper nor source the text stays empty, and PrintWithSystem
    // then sends no "media-col" at all.
    std::string sheet;
    if (request.paper.cx > 0)
        sheet = "media-size={x-dimension=" + std::to_string(request.paper.cx) +
                " y-dimension=" + std::to_string(request.paper.cy) + "}";
    if (const char* const source = SourceOf(request))
        sheet += std::string(sheet.empty() ? "" : " ") + "media-source=" + source;
    return sheet.empty() ? sheet : "{" + sheet + "}";
}

// Carries the error from the thread that asked to the one that called SendToPrinter. An error of 0
// means that the job was accepted.
struct PrintOutcome
{
    DWORD error = 0;
    std::u16string reason{};
};

PrintOutcome PrintWithSystem(const PrintRequest& request)
{
    const Cups& cups = GetCups();
    if (!cups.IsThere())
        return {ERROR_FILE_NOT_FOUND};
    const std::string printer = Utf8FromWide(request.printer);
    // "Office/draft" is the printer "Office" with the options "draft". Without a slash, substr
    // takes the whole name and the instance is null.
    const size_t slash = printer.find('/');
    const std::string name = printer.substr(0, slash);
    cups_option_t* options = nullptr;
    int count = 0;
    // Adding an option that is already there replaces its value. So the order matters: first the
    // options of the user, then those of the request. The list may move in memory, which is why
    // both count and pointer are updated.
    const auto set = [&](const char* option, const std::string& value) {
        count = cups.addOption(option, value.c_str(), count, &options);
    };
    // The user's own options of the printer hold for all that the request does not say.
    const char* const instance = slash == printer.npos ? nullptr : printer.c_str() + slash + 1;
    if (cups_dest_t* const chosen = cups.getNamedDest(CUPS_HTTP_DEFAULT, name.c_str(), instance)) {
        for (int i = 0; i < chosen->num_options; ++i)
            set(chosen->options[i].name, chosen->options[i].value);
        cups.freeDests(1, chosen);
    }
    const auto drop = [&](std::initializer_list<const char*> others) { // which would count more than "media-col"
        for (const char* const option : others)
            count = cups.removeOption(option, count, &options);
    };
    if (request.paper.cx > 0) {
        // The pages have a paper of their own, but come from the tray that the user has set together with his:
        // "A4,Tray2".
        const char* const own = cups.getOption("media", count, options);
        // Has to happen before "media" is dropped, because `own` points to the value of that
        // option. Of "A4,Tray2" this keeps "Tray2" as "InputSlot".
        if (const char* const tray = own ? std::strchr(own, ',') : nullptr)
            set("InputSlot", std::string(tray + 1, std::strcspn(tray + 1, ",")));
        drop({"media", "PageSize", "PageRegion"});
    }
    // A source in the request also overrides the tray that was just saved from "media".
    if (SourceOf(request))
        drop({"InputSlot"});
    if (const std::string sheet = DescribeSheet(request); !sheet.empty())
        set("media-col", sheet);
    set("page-ranges", std::to_string(request.firstPage) + "-" + std::to_string(request.lastPage));
    set("copies", std::to_string(request.copies));
    // With a single copy there is nothing to collate, and the user's own setting stays as it is.
    if (request.copies > 1)
        set("multiple-document-handling",
            request.collates ? "separate-documents-collated-copies" : "separate-documents-uncollated-copies");
    // Returns the number of the new job, or 0 when there is none. Success means that the job was
    // accepted, not that it has been printed.
    const int job =
        cups.printFile(name.c_str(), request.file.c_str(), Utf8FromWide(request.title).c_str(), count, options);
    cups.freeOptions(count, options);
    if (job != 0)
        return {};
    // Nobody is there who could say why. The second code means that the printer was not found, and libcups describes it
    // as a missing file.
    const ipp_status_t error = cups.lastError();
    if (error == IPP_STATUS_ERROR_SERVICE_UNAVAILABLE || error == IPP_STATUS_ERROR_INTERNAL)
        return {ERROR_INTERNET_CANNOT_CONNECT};
    return {ERROR_GEN_FAILURE, WideFromUtf8(cups.lastErrorString())};
}

} // namespace

// Only the pointer is kept. The object must stay valid until another one is set and no request is
// running any more, including those whose wait was cancelled.
void SetPrintSystem(const PrintSystem* system)
{
    gTestSystem = system;
}

// Holds for the calling thread alone; other threads keep their own wait or none.
void SetPrintWait(PrintWait begin)
{
    tWait = std::move(begin);
}

std::u16string NameOfPaper(std::string_view keyword, SIZE size)
{
    // Without an underscore, find returns npos and adding 1 makes it 0, which is tested below. For
    // "iso_a4_210x297mm" begin is 4, the kind is "iso_" and the name "a4".
    const size_t begin = keyword.find('_') + 1;
    const std::string_view kind = keyword.substr(0, begin);
    std::u16string name = WideFromUtf8(keyword.substr(begin, keyword.find('_', begin) - begin));
    if (begin == 0 || kind == "custom_" || name.empty()) {
        constexpr int kMillimetre = 100;
        // Rounds to whole millimetres: a width of 21590 gives (21590 + 50) / 100 = 216.
        return Format(u"%d x %d mm", (size.cx + kMillimetre / 2) / kMillimetre,
                      (size.cy + kMillimetre / 2) / kMillimetre);
    }
    std::ranges::replace(name, u'-', u' ');
    const size_t capitals = kind == "na_" ? 1 : name.size(); // "Letter", but "A4"
    for (size_t place = 0; place < capitals; ++place)
        name[place] = ToUpper(name[place]);
    return kind == "jis_" ? u"JIS " + name : name; // the B5 of this standard has another size
}

std::vector<Printer> Printers()
{
    return AskPrintServer([] { return gTestSystem ? gTestSystem->printers : ReadPrinters(); });
}

// The result points into the list, so it is valid only while the list lives and stays unchanged.
const Printer* FindPrinter(const std::vector<Printer>& printers, std::u16string_view name)
{
    const auto found = std::ranges::find_if(printers, [name](const Printer& printer) {
        return name.empty() ? printer.isDefault : CompareNoCase(printer.name, name) == 0;
    });
    return found == printers.end() ? nullptr : &*found;
}

bool SendToPrinter(const PrintRequest& request, std::u16string& reason)
{
    // The request is captured by value, because the work may outlast this call. The optional tells
    // a cancelled wait from success: a default PrintOutcome has error 0 and would look like a
    // printed job.
    const std::optional<PrintOutcome> outcome = AskPrintServer([request]() -> std::optional<PrintOutcome> {
        if (!gTestSystem)
            return PrintWithSystem(request);
        return PrintOutcome{gTestSystem->print && gTestSystem->print(request) ? 0 : ERROR_GEN_FAILURE};
    });
    if (!outcome)
        return false; // the wait was cancelled
    reason = outcome->reason;
    // Fail runs here, on the calling thread, although the error may come from the background one.
    return outcome->error == 0 || Fail(outcome->error);
}

} // namespace platform
