// Carries out a print, from the choice of the printer to the last page.
#pragma once

#include "base/text/string_u.h"

#include "platform/print/printers.h"

#include <functional>
#include <memory>

namespace platform {
class PrintDocument;
}

namespace client {

// The paper in the printer.
struct S_PrintPaper
{
    SIZE size; // in 1/100 mm, in portrait; 0: the printer's default
    bool isLandscape = false;
    int32_t tray = kAutomaticSource;
};

struct S_PrintJob
{
    C_StringU printer;            // empty: the user chooses; afterwards the printer that was used
    bool mustFindPrinter = false; // the user is not asked for another when the named one is missing
    C_StringU outputFile;         // empty: print on paper
    C_StringU title;              // under which the printer's queue lists the job
    int32_t firstPageBin = 0;
    int32_t otherPagesBin = 0;

    // From the last print of the same document, as defaults of the dialog.
    C_StringU formerPrinter;
    int32_t formerTray = kAutomaticSource;
    S_PrintPaper paper;                  // wanted by the document; afterwards the user's choice
    bool hasSelection = false;           // a selected part can be printed alone
    bool isWebPage = false;              // links then keep the look that the page gives them
    std::function<int32_t()> countPages; // for the dialog; null: the number is unknown before printing

    // The user's choices.
    int32_t copies = 1;
    bool onlySelection = false;
    bool hasChosenPaper = false; // other than the document wanted

    C_StringU failure; // why the print failed; empty when the user cancelled it
};

class I_PrintPages
{
public:
    virtual ~I_PrintPages() = default;
    virtual bool IsAtEnd() const = 0;
    // Makes the next page. Pages outside the wanted range are made too, since later pages begin where they end.
    virtual void MakePage(bool isPrinted) = 0;
};
using MakePrintPages = std::function<std::unique_ptr<I_PrintPages>(PrintDocument& document)>;

// False when nothing was printed; the user has then been told of a failure. Without an owner the user can't be asked,
// so a missing printer is an error. A print that the user cancels halfway counts as printed.
bool Print(S_PrintJob& job, HWND owner, const MakePrintPages& makePages);

// The number by which printers know a paper source.
int32_t GetPaperSource(int32_t bin, int32_t current);

} // namespace client
