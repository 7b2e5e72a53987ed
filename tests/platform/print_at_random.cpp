// Prints random pages on random printers, and compares what the print server is asked with an earlier run. Files for
// archives are compared as a whole, but for the times in them.
#include "tests/outcomes.h"
#include "tests/platform/drawing_dice.h"
#include "tests/platform/story.h"

#include "platform/print/print_document.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <regex>

namespace platform::any_pages {

namespace {

// In hundredths of a millimetre. The last one is half a millimetre off A4 in both directions,
// which tests how exactly papers are matched.
constexpr SIZE kSizes[] = {{21000, 29700}, {14800, 21000}, {29700, 42000}, {21590, 27940}, {21050, 29650}};

Printer SomePrinter(DrawingDice& dice, const WCHAR* name)
{
    constexpr const char* kPapers[] = {"iso_a4_210x297mm", "na_letter_8.5x11in", "jis_b5_182x257mm",
                                       "custom_max_9x9in", "om_small-photo_1x1", "a"};
    constexpr const char* kTrays[] = {"tray-1", "by-pass", "photo"};
    Printer printer{name, dice.OneIn(2), 600, dice.Pick(kSizes)};
    // Up to three papers, or none at all. The size is drawn apart from the name, so the two may
    // contradict each other.
    for (int count = dice.UpTo(4); count > 0; --count) {
        const SIZE size = dice.Pick(kSizes);
        printer.papers.push_back({NameOfPaper(dice.Pick(kPapers), size), size});
    }
    for (int count = dice.UpTo(4); count > 0; --count)
        printer.trays.push_back({u"Tray", dice.Between(1, 5), dice.Pick(kTrays)});
    return printer;
}

// Sizes of pages are in twips. Some are close to a paper, some are turned.
void AddPage(DrawingDice& dice, PrintDocument& document)
{
    if (dice.OneIn(3)) {
        const auto [width, height] = dice.Pick(kSizes);
        const auto [more, isTurned] = dice.Numbers<2>(0, 1);
        // 144 / 254 turns hundredths of a millimetre into twips, rounded down: 21000 becomes
        // 11905. The extra 50 to 65 twips are about 0.9 to 1.1 mm.
        const SIZE page = {width * 144 / 254 + more * dice.Between(50, 65), height * 144 / 254};
        document.SetPaperSize(isTurned ? SIZE{page.cy, page.cx} : page);
    }
    if (dice.OneIn(3))
        document.SetPaperSource(dice.Between(1, 7));
    document.EndPage();
}

std::string Print(DrawingDice& dice)
{
    Story story;
    PrintSystem system;
    // One time in four the server takes two jobs and refuses the third and later ones.
    int left = dice.OneIn(4) ? 2 : 100; // jobs that the server takes
    system.printers = {SomePrinter(dice, u"Office"), SomePrinter(dice, u"Store")};
    // The function refers to the story and the counter of this call, so the system must be taken
    // away again before Print returns.
    system.print = [&](const PrintRequest& request) {
        story << "job" << request.printer << request.title << request.firstPage << request.lastPage << request.source
              << request.copies << request.collates << request.paper << request.tray;
        return left-- > 0;
    };
    SetPrintSystem(&system);
    // No name, a name in other letter case, an exact one and one that does not exist. For the
    // last, no printer may be found, and then nothing is printed.
    constexpr const char16_t* kNames[] = {u"", u"OFFICE", u"Store", u"Cellar"};
    // Kept in a variable, since the printer found below is a pointer and the list must outlive its
    // use.
    const std::vector<Printer> printers = Printers();
    const Printer* const printer = FindPrinter(printers, dice.Pick(kNames));
    if (printer) {
        story << printer->name << printer->paper;
        for (const PrinterPaper& paper : printer->papers)
            story << paper.name;
        PrintDocument document(*printer, u"");
        // Includes -1 and 0 copies, which make no sense as a request.
        document.SetCopies(dice.Between(-1, 3), dice.OneIn(2));
        story << document.PaperSize() << document.Start(u"Letters");
        for (int count = dice.Between(1, 5); count > 0; --count)
            AddPage(dice, document);
        // End() is finished before the refusal is asked for. Jobs that are sent during the call
        // enter the story ahead of its result.
        story << document.End() << document.GetRefusal();
    }
    SetPrintSystem(nullptr);
    return story.Text() + '\n';
}

// A file with a table of objects, as a drawing library writes it. Some lack a part.
std::string SomePdf(DrawingDice& dice)
{
    std::string file = "%PDF-1.4\n1 0 obj\n<< /Type /Annot >>\nendobj\n";
    // Offsets are taken before each part is added, as the table needs the place where an object
    // begins.
    const size_t catalog = file.size();
    file += "2 0 obj\n<< /Type /Catalog /Group <<\n      /Type /Group\n      /S /Transparency\n      /I true\n"
            "      /CS /DeviceRGB\n   >> >>\nendobj\n";
    const size_t table = file.size();
    // Each entry must have exactly 20 bytes, hence the ten digits and the blank before the line
    // end. Object 1 is at 9, the length of the first line. There is no object 3, so its entry
    // points to the catalog.
    file += Format("xref\n0 4\n0000000000 65535 f \n0000000009 00000 n \n%010zu 00000 n \n%010zu 00000 n \n", catalog,
                   catalog);
    // The first two are complete. The others lack the /Info, name a root that is not in the table,
    // or lack the /Size.
    constexpr const char* kTrailers[] = {"/Size 4 /Root 2 0 R /Info 3 0 R", "/Size 4 /Root 2 0 R /Info 3 0 R",
                                         "/Size 4 /Root 2 0 R", "/Size 4 /Root 9 0 R /Info 3 0 R", "/Root 2 0 R"};
    file += std::string("trailer\n<< ") + dice.Pick(kTrailers) + " >>\n";
    // One file in nine ends without the place of its table.
    return dice.OneIn(9) ? file : file + "startxref\n" + std::to_string(table) + "\n%%EOF\n";
}

std::string Keep(DrawingDice& dice)
{
    constexpr const char16_t* kTitles[] = {u"", u"Order <7> & \u00E4", u"Bill"};
    constexpr const char* kLanguages[] = {"", "de"};
    std::string file = SomePdf(dice);
    const int part = dice.OneIn(2) ? 1 : 3;
    const std::u16string title = dice.Pick(kTitles);
    // The file is changed in place. It is told below even after a refusal, so any change made by
    // then is compared too.
    const bool isMade = MakeArchivePdf(file, {part, title, dice.Pick(kLanguages)});
    // Removes what differs from run to run: dates such as D:20200102030405 or 2020-01-02T03:04:05,
    // and an /ID with the rest of its line. It is static because building the expression is slow
    // and Keep runs 150 times.
    static const std::regex kTimes("D:\\d{14}|\\d{4}-\\d\\d-\\d\\dT[0-9:]*|/ID .*");
    return (isMade ? "made\n" : "refused\n") + std::regex_replace(file, kTimes, "") + '\n';
}

} // namespace

TEST(RandomPages, ArePrintedAsBefore)
{
    const TestStage stage(true);
    // Print and Keep draw from the same dice in turn, so a new draw in one of them changes the
    // outcomes of both.
    DrawingDice dice(1);
    std::string printed, kept;
    for (int i = 0; i < 150; ++i) {
        printed += Print(dice);
        kept += Keep(dice);
    }
    ExpectOutcome("platform/outcomes.txt", "printed pages", printed);
    ExpectOutcome("platform/outcomes.txt", "archived files", kept);
}

} // namespace platform::any_pages
