// Asks for the target of a print, and shows its progress.
#pragma once

#include "services/printing/print_job.h"

#include "platform/framework/dialog.h"

namespace client {

struct S_PrintChoice
{
    std::vector<Printer> printers;
    C_StringU printer; // the chosen printer
    S_PrintPaper paper;
    bool intoFile = false;
    int32_t firstPage = 1;
    int32_t lastPage = kMostPages;
    int32_t pageCount = 0; // 0: unknown
    int32_t copies = 1;
    bool collates = true;
    bool hasSelection = false;
    bool onlySelection = false;

    static constexpr int32_t kMostPages = 65535;
};

// The ids of the dialog's items, for tests.
enum E_PrintItem {
    kPrinterList = 100,
    kIntoFile,
    kAllPages,
    kSomePages,
    kFromPage,
    kToPage,
    kSelection,
    kCopies,
    kCollates,
    kPaperList,
    kUpright,
    kAcross,
    kTrayList,
};

bool ChoosePrinter(HWND owner, S_PrintChoice& choice); // false: cancelled

// Asks for the file to print into, starting in the folder of the last one. Empty: cancelled.
C_StringU ChoosePrintFile(HWND owner);

// Shown while pages are made. Its button cancels the print.
class C_PrintingDialog : public CDialog
{
public:
    C_PrintingDialog(const C_StringU& target, CWnd* parent);
    ~C_PrintingDialog() override;

    void ShowPage(int32_t page);
    // Handles waiting messages, so that the button and all other windows keep working. False: the print was cancelled.
    bool GoesOn();

protected:
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnCancel() override;

private:
    const C_StringU mTarget;
    bool mbGivenUp = false;
};

} // namespace client
