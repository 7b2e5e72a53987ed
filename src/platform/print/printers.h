// The printers of this machine, as CUPS lists them. Where CUPS does not run, there are none.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct PrinterPaper
{
    std::u16string name;
    SIZE size; // in 1/100 mm
};
struct PrinterTray
{
    std::u16string name;
    int number = 0; // see kAutomaticSource
    std::string keyword;
};

struct Printer
{
    std::u16string name;
    bool isDefault = false;
    int dotsPerInch = 0; // 0: unknown
    SIZE paper;          // in 1/100 mm
    std::vector<PrinterPaper> papers{};
    std::vector<PrinterTray> trays{};
};

// The pages of a PDF file that are printed on one size of paper and from one source.
struct PrintRequest
{
    std::u16string printer;
    std::u16string title;
    std::string file; // a real path
    int firstPage = 1;
    int lastPage = 1;
    int source = 0; // see kAutomaticSource
    int copies = 1;
    bool collates = true; // whole copies, one after the other
    SIZE paper{};         // size of the printer's paper; 0: the printer chooses
    std::string tray{};   // the printer's keyword for its tray
};
// The sources have numbers; 7 leaves the choice to the printer.
inline constexpr int kAutomaticSource = 7;

std::vector<Printer> Printers();
// Makes "A4" of "iso_a4_210x297mm", and a text with the size where there is no name.
std::u16string NameOfPaper(std::string_view keyword, SIZE size);
// Returns null when there is no printer of that name, whatever its letter case; an empty name means the default one.
const Printer* FindPrinter(const std::vector<Printer>& printers, std::u16string_view name);
// False with the last error set. `reason` then tells what the print server said, if it said anything.
bool SendToPrinter(const PrintRequest& request, std::u16string& reason);

// Print servers may be slow or not respond at all. Each time that this thread asks one, it calls `begin`. The function
// that this returns is called again and again during the wait: it handles the messages of windows, and returns false to
// cancel the wait. With an empty `begin` the thread just waits.
using PrintWait = std::function<std::function<bool(DWORD milliseconds)>()>;
void SetPrintWait(PrintWait begin);

// A test can replace the real printers by its own.
struct PrintSystem
{
    std::vector<Printer> printers;
    std::function<bool(const PrintRequest&)> print;
};
void SetPrintSystem(const PrintSystem* system); // null: the real one

} // namespace platform
