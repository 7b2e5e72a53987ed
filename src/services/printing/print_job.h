// A print from the question where it should go to the last page.
#pragma once

#include "base/text/string_u.h"

#include "platform/print/printers.h"

#include <functional>
#include <memory>

namespace platform {
class PrintDocument;
}

namespace client {

// What lies in the printer.
struct S_PrintPaper
{
    SIZE size; // in 1/100 mm, in portrait; 0: the printer's own
    bool isLandscape = false;
    int32_t tray = kAutomaticSource;
};

struct S_PrintJob
{
    C_StringU printer;    // empty: the person chooses; afterwards the one that was used
    C_StringU outputFile; // empty: paper
    int32_t firstPageBin = 0;
    int32_t otherPagesBin = 0;

    // Of the last print of the same document: the dialog begins with them.
    C_StringU formerPrinter;
    int32_t formerTray = kAutomaticSource;
    S_PrintPaper paper;                  // that the document wants; afterwards what the person chose
    bool hasSelection = false;           // which may be printed alone
    bool isWebPage = false;              // whose links say themselves how they look
    std::function<int32_t()> countPages; // for the dialog; none: nobody knows before they are made

    // What the person chose.
    int32_t copies = 1;
    bool onlySelection = false;
    bool hasChosenPaper = false; // another one
};

class I_PrintPages
{
public:
    virtual ~I_PrintPages() = default;
    virtual bool IsAtEnd() const = 0;
    // The next page. Those that are not wanted are made all the same, since the others begin where they end.
    virtual void MakePage(bool isPrinted) = 0;
};
using MakePrintPages = std::function<std::unique_ptr<I_PrintPages>(PrintDocument& document)>;

// False when nothing was printed. Without an owner there is nobody to ask, and what is missing makes it fail. A print
// that the person gives up halfway counts as printed.
bool Print(S_PrintJob& job, HWND owner, const MakePrintPages& makePages);

// The number of a paper source as printers know it.
int32_t GetPaperSource(int32_t bin, int32_t current);

} // namespace client
