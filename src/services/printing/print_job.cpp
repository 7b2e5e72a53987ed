/*
 * Carries out a print job from the choice of the target to the message about a failure.
 * ChooseTarget finds the printer or file, asking the user if need be, and writes the result back
 * into the job; PrintPages then builds the page maker and feeds its pages to the PrintDocument.
 * The job must be complete before the page maker is built, because its factory may read the chosen
 * paper and selection from it.
 */
#include "services/printing/print_job.h"

#include "services/printing/print_dialog.h"

#include "base/process/message_box.h"
#include "resources/texts/printing.h"

#include "platform/dialog/message_box.h"
#include "platform/print/print_document.h"
#include "platform/system/errors.h"
#include "platform/window/input.h"

namespace client {

namespace {

constexpr char16_t kFilePrinter[] = u"PDF"; // the name when printing into a file without a printer
constexpr SIZE kA4{21000, 29700};

void TakePaper(S_PrintJob& job, const S_PrintPaper& paper)
{
    // Compares with the old paper, so job.paper may be overwritten only at the end.
    job.hasChosenPaper = paper.size.cx != job.paper.size.cx || paper.size.cy != job.paper.size.cy ||
                         paper.isLandscape != job.paper.isLandscape;
    // A newly chosen tray holds for all pages, the first included.
    if (paper.tray != job.paper.tray)
        job.firstPageBin = job.otherPagesBin = paper.tray;
    job.paper = paper;
}

const C_StringU& NameOfTarget(const S_PrintJob& job)
{
    return job.outputFile.IsEmpty() ? job.printer : job.outputFile;
}

void NoteFailure(S_PrintJob& job, const std::u16string& reason)
{
    // Only records the text in the job; TellFailure also shows it.
    job.failure.Format(texts::kNotPrinted.ForThread(), NameOfTarget(job).GetText());
    if (!reason.empty())
        job.failure += C_StringU(u"\n\n").Concat(reason.c_str());
}

void TellFailure(S_PrintJob& job, HWND owner, const std::u16string& reason)
{
    NoteFailure(job, reason);
    ShowMessage(owner, job.failure, texts::kPrint.ForThread(), MB_ICONERROR);
}

// Finds out where the pages go. False: there is no target, or the user cancelled.
bool ChooseTarget(S_PrintJob& job, HWND owner, Printer& printer, S_PrintChoice& choice)
{
    choice.printers = Printers();
    choice.printer = job.formerPrinter;
    choice.hasSelection = job.hasSelection;
    choice.paper = job.paper;
    // Proposes the tray of the former print. If it stays selected, TakePaper sees a difference
    // from the job and uses it for all pages.
    if (choice.paper.tray == kAutomaticSource)
        choice.paper.tray = job.formerTray;
    C_StringU name = job.printer;
    // The user is asked only when there is no output file and the printer is unnamed or unknown.
    if (job.outputFile.IsEmpty() && (name.IsEmpty() || !FindPrinter(choice.printers, name.GetView()))) {
        const std::u16string missing = name.IsEmpty() ? u"" : texts::kNoSuchPrinter.ForThread();
        if (job.mustFindPrinter && !name.IsEmpty()) {
            NoteFailure(job, missing); // only the server hears of it, as it may have asked to find out
            return false;
        }
        // Without a window nobody can be asked. A missing name then fails silently, an unknown one
        // with a message.
        if (!owner) {
            if (!name.IsEmpty())
                TellFailure(job, 0, missing);
            return false;
        }
        choice.pageCount = job.countPages ? job.countPages() : 0;
        if (!ChoosePrinter(owner, choice)) {
            if (!name.IsEmpty())
                NoteFailure(job, missing); // the user wanted no other
            return false;
        }
        name = choice.printer;
        if (choice.intoFile)
            job.outputFile = ChoosePrintFile(owner);
        if (choice.intoFile ? job.outputFile.IsEmpty() : name.IsEmpty())
            return false;
        TakePaper(job, choice.paper);
    }
    // Printing into a file also works without a printer.
    const Printer* const found = name.IsEmpty() ? nullptr : FindPrinter(choice.printers, name.GetView());
    if (found)
        printer = *found;
    else
        printer = {std::u16string(name.IsEmpty() ? kFilePrinter : name.GetText()), false, 0, kA4};
    job.printer = C_StringU(std::u16string_view(printer.name));
    if (job.paper.size.cx > 0)
        printer.paper = job.paper.size;
    // The sizes have the narrow side first, so 21000 by 29700 becomes 29700 by 21000.
    if (job.paper.isLandscape)
        std::swap(printer.paper.cx, printer.paper.cy);
    return true;
}

// Disables a window, so that the user can't change the document during the print.
class C_DisabledWindow
{
public:
    // Remembers the window only if it was enabled, so that the destructor doesn't enable one that
    // somebody else had disabled.
    explicit C_DisabledWindow(HWND window)
        : mWindow(window && IsWindowEnabled(window) ? window : 0)
    {
        if (mWindow)
            EnableWindow(mWindow, FALSE);
    }
    ~C_DisabledWindow()
    {
        if (mWindow)
            EnableWindow(mWindow, TRUE);
    }
    C_DisabledWindow(const C_DisabledWindow&) = delete;
    C_DisabledWindow& operator=(const C_DisabledWindow&) = delete;

private:
    const HWND mWindow;
};

} // namespace

int32_t GetPaperSource(int32_t bin, int32_t current)
{
    // Bins 1 to 15 and from 256 on are taken over; 0 and 16 to 255 become automatic. A set bit
    // 0x8000, as in 0x8001, means "as before" and gives `current`.
    const bool isNamed = (bin >= 1 && bin <= 15) || bin >= 256;
    const int32_t source = isNamed ? bin & 0xFFFF : kAutomaticSource;
    return source & 0x8000 ? current : source;
}

// Returns the error, 0 for none.
static DWORD PrintPages(const S_PrintJob& job, const S_PrintChoice& choice, PrintDocument& document, HWND window,
                        const MakePrintPages& makePages)
{
    document.SetCopies(choice.copies, choice.collates);
    if (!document.Start(job.title.GetView()))
        return GetLastError();
    C_PrintingDialog progress(NameOfTarget(job), CWnd::FromHandlePermanent(window));
    // Declared after the progress window and so destroyed before it. The owner is enabled again by
    // the time that window closes and can become active, instead of a window of another program.
    const C_DisabledWindow disabled(window);
    const std::unique_ptr<I_PrintPages> pages = makePages(document);
    // Pages count from 1 here. To start at page 3, two pages are passed over without painting.
    for (int32_t page = 1; page < choice.firstPage && !pages->IsAtEnd(); ++page)
        pages->MakePage(false);
    int32_t source = kAutomaticSource;
    for (int32_t page = choice.firstPage; page <= choice.lastPage && !pages->IsAtEnd(); ++page) {
        // The last source is handed in again, so that a bin meaning "as before" keeps it.
        source = GetPaperSource(page == 1 ? job.firstPageBin : job.otherPagesBin, source);
        // Set before the page is made, as MakePage may replace it with the tray of a section.
        document.SetPaperSource(source);
        progress.ShowPage(page);
        pages->MakePage(true);
        if (!document.EndPage())
            return GetLastError();
        // The code only marks the cancellation for Print. End is not called, so the document stays
        // unfinished.
        if (!progress.GoesOn())
            return ERROR_INTERNET_OPERATION_CANCELLED;
    }
    return document.End() ? 0 : GetLastError();
}

bool Print(S_PrintJob& job, HWND owner, const MakePrintPages& makePages)
{
    Printer printer;
    S_PrintChoice choice;
    if (!ChooseTarget(job, owner, printer, choice))
        return false;
    // Copied before PrintPages runs, because the page factory looks at onlySelection.
    job.copies = choice.copies;
    job.onlySelection = choice.onlySelection;
    PrintDocument document(printer, job.outputFile.GetView());
    // The owner may be a child window; the whole top-level window must be disabled.
    const HWND window = owner ? GetAncestor(owner, GA_ROOT) : 0;
    const DWORD error = PrintPages(job, choice, document, window, makePages);
    // A cancelled print returns false without a message, since the user knows of it.
    if (error == 0 || error == ERROR_INTERNET_OPERATION_CANCELLED)
        return error == 0;
    // A reason given by the document itself goes before the text of the system error.
    TellFailure(job, window, document.GetRefusal().empty() ? SystemErrorText(error) : document.GetRefusal());
    return false;
}

} // namespace client
