/*
 * Holds the windows of a print: the dialog for printer, paper and pages, the question for a PDF
 * file, and the small progress window. The printer dialog is modal and works directly on the
 * caller's S_PrintChoice, from which it fills its lists and into which it writes the answers. The
 * progress window is modeless; the printing loop calls ShowPage before a page and GoesOn after it,
 * and GoesOn handles the waiting messages that make its button work.
 */
#include "services/printing/print_dialog.h"

#include "services/file_helpers.h"

#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "resources/texts/editor_dialogs.h"
#include "resources/texts/printing.h"

#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/static.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/message_box.h"
#include "platform/framework/thread.h"
#include "platform/system/text.h"
#include "platform/window/input.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace client {

namespace {

// The order is that of the Tab key and also decides which radio buttons exclude each other:
// kUpright opens one group and kAllPages the next. A radio button put elsewhere joins the group
// before it. Labels have the id -1, since no code addresses them.
const DialogItem kPrintItems[] = {
    {-1, WC_STATIC, SS_CENTERIMAGE, 7, 8, 45, 13, texts::kPrinter},
    {kPrinterList, WC_COMBOBOX, kTab | CBS_DROPDOWNLIST, 55, 8, 150, 90},
    {kIntoFile, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 55, 25, 150, 11, texts::kIntoAFile},
    {-1, WC_STATIC, SS_CENTERIMAGE, 7, 42, 45, 13, texts::kPrinterPaper},
    {kPaperList, WC_COMBOBOX, kTab | WS_VSCROLL | CBS_DROPDOWNLIST, 55, 42, 150, 120},
    {kUpright, WC_BUTTON, kTab | WS_GROUP | BS_AUTORADIOBUTTON, 55, 59, 70, 11, texts::kPrintPortrait},
    {kAcross, WC_BUTTON, BS_AUTORADIOBUTTON, 130, 59, 75, 11, texts::kPrintLandscape},
    {-1, WC_STATIC, SS_CENTERIMAGE, 7, 75, 45, 13, texts::kTray},
    {kTrayList, WC_COMBOBOX, kTab | CBS_DROPDOWNLIST, 55, 75, 150, 90},
    {kAllPages, WC_BUTTON, kTab | WS_GROUP | BS_AUTORADIOBUTTON, 55, 96, 80, 11, texts::kAllPages},
    {kSomePages, WC_BUTTON, BS_AUTORADIOBUTTON, 55, 110, 60, 13, texts::kPagesFrom},
    {kFromPage, WC_EDIT, kTab | WS_BORDER | ES_NUMBER, 118, 110, 30, 13},
    {-1, WC_STATIC, SS_CENTER | SS_CENTERIMAGE, 150, 110, 18, 13, texts::kToPage},
    {kToPage, WC_EDIT, kTab | WS_BORDER | ES_NUMBER, 170, 110, 30, 13},
    {kSelection, WC_BUTTON, BS_AUTORADIOBUTTON, 55, 128, 80, 11, texts::kSelection},
    {-1, WC_STATIC, SS_CENTERIMAGE, 7, 147, 45, 13, texts::kCopies},
    {kCopies, WC_EDIT, kTab | WS_BORDER | ES_NUMBER, 55, 147, 30, 13},
    {kCollates, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 95, 147, 110, 13, texts::kCollate},
    {IDOK, WC_BUTTON, kTab | BS_DEFPUSHBUTTON, 101, 169, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, kTab, 155, 169, 50, 14, texts::kCancel},
};

// Offered when the printer does not report its papers.
const std::pair<const char16_t*, SIZE> kUsualPapers[] = {
    {u"A3", {29700, 42000}},     {u"A4", {21000, 29700}},    {u"A5", {14800, 21000}},
    {u"Letter", {21590, 27940}}, {u"Legal", {21590, 35560}},
};

bool IsSamePaper(SIZE one, SIZE other)
{
    // One millimetre, in hundredths. Sizes that were converted from twips differ a little, such as
    // 21001 for 21000, while A4 and Letter are 590 apart in width and stay distinct.
    constexpr int32_t kClose = 100;
    return std::abs(one.cx - other.cx) <= kClose && std::abs(one.cy - other.cy) <= kClose;
}

class C_ChoosePrinterDialog : public CDialog
{
public:
    C_ChoosePrinterDialog(HWND owner, S_PrintChoice& choice)
        : CDialog(kTemplate, CWnd::FromHandlePermanent(owner))
        , mChoice(choice)
    {
    }

protected:
    BOOL OnInitDialog() override
    {
        CDialog::OnInitDialog();
        const HWND list = platform::GetDlgItem(m_hWnd, kPrinterList);
        int32_t chosen = 0;
        for (const Printer& printer : mChoice.printers) {
            // The list isn't sorted, so the index of an entry is also its index in
            // mChoice.printers. GetPrinter relies on that.
            const LRESULT index =
                platform::SendMessage(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(printer.name.c_str()));
            // The default printer counts only when no name was given. If nothing matches, the
            // first entry stays chosen.
            if (mChoice.printer.IsEmpty() ? printer.isDefault : mChoice.printer.GetView() == printer.name)
                chosen = static_cast<int32_t>(index);
        }
        platform::SendMessage(list, CB_SETCURSEL, static_cast<WPARAM>(chosen), 0);
        // Without a printer, only printing into a file is possible.
        const bool hasPrinters = !mChoice.printers.empty();
        platform::EnableWindow(list, hasPrinters);
        platform::EnableWindow(platform::GetDlgItem(m_hWnd, kIntoFile), hasPrinters);
        // Without printers the box is ticked and can't be changed, so the only way on is a file.
        CheckDlgButton(kIntoFile, !hasPrinters || mChoice.intoFile);
        CheckDlgButton(kAllPages, TRUE);
        SetDlgItemText(kFromPage, u"1");
        // With an unknown page count the field stays empty, which OnOK reads as "to the last
        // page".
        if (C_StringU last; mChoice.pageCount > 0) {
            last.Format(u"%d", mChoice.pageCount);
            SetDlgItemText(kToPage, last.GetText());
        }
        SetDlgItemText(kCopies, u"1");
        CheckDlgButton(kCollates, TRUE);
        platform::EnableWindow(platform::GetDlgItem(m_hWnd, kSelection), mChoice.hasSelection);
        CheckDlgButton(mChoice.paper.isLandscape ? kAcross : kUpright, TRUE);
        // Comes after the printer has been selected, because it reads the printer from the list.
        ShowPrinter();
        return TRUE;
    }

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        if (LOWORD(wParam) == kPrinterList && HIWORD(wParam) == CBN_SELCHANGE) {
            // The paper and tray lists still belong to the former printer here. Its choice must be
            // taken before ShowPrinter refills them, which then looks for the same paper and tray
            // at the new printer.
            TakePaper();
            ShowPrinter();
        }
        return CDialog::OnCommand(wParam, lParam);
    }

    void OnOK() override
    {
        // Without a printer the name in the choice stays as it was.
        if (const Printer* printer = GetPrinter())
            mChoice.printer = C_StringU(std::u16string_view(printer->name));
        TakePaper();
        mChoice.intoFile = IsDlgButtonChecked(kIntoFile);
        // For the other two buttons the range keeps the values with which the choice came in.
        if (IsDlgButtonChecked(kSomePages)) {
            const int32_t from = ReadNumber(kFromPage, 1), to = ReadNumber(kToPage, S_PrintChoice::kMostPages);
            // The user may enter the range backwards: 7 to 3 prints pages 3 to 7. An empty first
            // field means page 1, an empty second one the highest page number.
            mChoice.firstPage = std::min(from, to);
            mChoice.lastPage = std::max(from, to);
        }
        constexpr int32_t kMostCopies = 999;
        // An empty field or 0 gives one copy, 5000 gives 999.
        mChoice.copies = std::min(ReadNumber(kCopies, 1), kMostCopies);
        mChoice.collates = IsDlgButtonChecked(kCollates);
        mChoice.onlySelection = IsDlgButtonChecked(kSelection);
        EndDialog(IDOK);
    }

private:
    static constexpr DialogTemplate kTemplate{texts::kPrint, 0, 212, 190, kPrintItems};

    LRESULT Ask(int list, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const
    {
        return platform::SendMessage(platform::GetDlgItem(m_hWnd, list), message, wParam, lParam);
    }

    const Printer* GetPrinter() const
    {
        const LRESULT chosen = Ask(kPrinterList, CB_GETCURSEL);
        // A list without a selection answers -1, which gives null here. The pointer goes into the
        // vector of the choice, which the dialog never changes.
        return chosen >= 0 && static_cast<size_t>(chosen) < mChoice.printers.size()
                   ? &mChoice.printers[static_cast<size_t>(chosen)]
                   : nullptr;
    }

    void Fill(int list, const std::vector<std::u16string>& names, size_t chosen)
    {
        Ask(list, CB_RESETCONTENT);
        for (const std::u16string& name : names)
            Ask(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
        Ask(list, CB_SETCURSEL, chosen);
    }

    // Lists the papers and trays of the printer, and selects those that were chosen before.
    void ShowPrinter()
    {
        const Printer* const printer = GetPrinter();
        constexpr SIZE kA4{21000, 29700};
        const SIZE usual = printer ? printer->paper : kA4;
        // A width of 0 means that no paper was asked for; then the usual paper of the printer is
        // selected, or A4 without a printer.
        const SIZE wanted = mChoice.paper.size.cx ? mChoice.paper.size : usual;
        mPapers.clear();
        std::vector<std::u16string> names;
        const auto Add = [&](const std::u16string& name, SIZE size) {
            mPapers.push_back(size);
            names.push_back(name);
        };
        if (printer && !printer->papers.empty()) {
            for (const PrinterPaper& paper : printer->papers)
                Add(paper.name, paper.size);
        } else {
            for (const auto& [name, size] : kUsualPapers)
                Add(name, size);
        }
        // The first paper that is close enough is selected, so small rounding differences don't
        // add a second A4.
        auto own = std::ranges::find_if(mPapers, [&](SIZE size) { return IsSamePaper(size, wanted); });
        if (own == mPapers.end()) {
            // A size that the printer doesn't list, such as that of an unusual document, is added
            // at the end and selected. The position is taken anew because growing the vector makes
            // the old iterator invalid.
            Add(NameOfPaper({}, wanted), wanted);
            own = mPapers.end() - 1;
        }
        Fill(kPaperList, names, static_cast<size_t>(own - mPapers.begin()));

        // Entry 0 is always the automatic source. Numbers and names are added in step, so that an
        // index in the list also finds the number.
        mTrays = {kAutomaticSource};
        names = {texts::kAutomatic.ForThread()};
        for (const PrinterTray& tray : printer ? printer->trays : std::vector<PrinterTray>()) {
            mTrays.push_back(tray.number);
            names.push_back(tray.name);
        }
        const auto tray = std::ranges::find(mTrays, mChoice.paper.tray);
        // A tray that this printer doesn't have falls back to the automatic source.
        Fill(kTrayList, names, tray == mTrays.end() ? 0 : static_cast<size_t>(tray - mTrays.begin()));
        platform::EnableWindow(platform::GetDlgItem(m_hWnd, kTrayList), mTrays.size() > 1);
    }

    void TakePaper()
    {
        const LRESULT paper = Ask(kPaperList, CB_GETCURSEL);
        // A paper that is nearly the same leaves the exact size alone. Otherwise a document of
        // 21001 would become 21000 just by pressing OK, and the job would count that as a changed
        // paper.
        if (paper >= 0 && static_cast<size_t>(paper) < mPapers.size() &&
            !IsSamePaper(mPapers[static_cast<size_t>(paper)], mChoice.paper.size))
            mChoice.paper.size = mPapers[static_cast<size_t>(paper)];
        mChoice.paper.isLandscape = IsDlgButtonChecked(kAcross);
        // When only the automatic source is listed, the list offers no choice and the tray in
        // mChoice stays unchanged.
        if (const LRESULT tray = Ask(kTrayList, CB_GETCURSEL); tray >= 0 && mTrays.size() > 1)
            mChoice.paper.tray = mTrays[static_cast<size_t>(tray)];
    }

    int32_t ReadNumber(int item, int32_t missing) const
    {
        int32_t number = 0;
        const std::u16string text = GetDlgItemText(item);
        // Limited after each digit, so that a long number can't overflow: "70000" gives 65535. An
        // empty field and 0 both give `missing`.
        for (const char16_t digit : text)
            number = std::min(number * 10 + (digit - u'0'), S_PrintChoice::kMostPages);
        return number > 0 ? number : missing;
    }

    // Belongs to the caller. The paper is written already when the user changes the printer, so
    // after a cancelled dialog the choice must not be used.
    S_PrintChoice& mChoice;
    std::vector<SIZE> mPapers; // in the order of the lists
    std::vector<int32_t> mTrays;
};

// --- While it prints ------------------------------------------------------------------------------------------------

enum { kTargetName = 201, kPageText = 204 };

// SS_NOPREFIX shows an ampersand in the name of a printer or file as it is, instead of underlining
// the next letter.
const DialogItem kProgressItems[] = {
    {kTargetName, WC_STATIC, SS_CENTER | SS_NOPREFIX, 7, 9, 146, 10},
    {kPageText, WC_STATIC, SS_CENTER, 7, 24, 146, 10},
    {IDCANCEL, WC_BUTTON, kTab | BS_DEFPUSHBUTTON, 55, 42, 50, 14, texts::kCancel},
};
constexpr DialogTemplate kProgress{texts::kPrint, 0, 160, 63, kProgressItems};

} // namespace

bool ChoosePrinter(HWND owner, S_PrintChoice& choice)
{
    return C_ChoosePrinterDialog(owner, choice).DoModal() == IDOK;
}

C_StringU ChoosePrintFile(HWND owner)
{
    constexpr char16_t kLastFile[] = u"PrnDir";
    FileQuestion question;
    question.save = true;
    question.owner = owner;
    question.title = texts::kPrintIntoAFile.ForThread();
    // The whole path of the last file is stored, and only its folder is used.
    question.folder = GetPathDirectoryPart(RegReadStringValue(kUserSettings, kLastFile)).GetView();
    question.filter = u"PDF (*.pdf)|*.pdf||";
    question.defaultExtension = u"pdf";
    question.flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT;
    // A cancelled question returns before the path is stored, so the remembered folder stays.
    if (!ChooseFile(question))
        return {};
    RegWriteStringValue(kLastFile, kUserSettings, question.path.c_str());
    return C_StringU(std::u16string_view(question.path));
}

C_PrintingDialog::C_PrintingDialog(const C_StringU& target, CWnd* parent)
    : mTarget(target)
{
    // OnInitDialog runs during this call and already shows mTarget, which is therefore set in the
    // initializer list.
    if (Create(kProgress, parent))
        platform::ShowWindow(m_hWnd, SW_SHOW);
}

C_PrintingDialog::~C_PrintingDialog()
{
    if (m_hWnd)
        DestroyWindow();
}

void C_PrintingDialog::ShowPage(int32_t page)
{
    C_StringU text;
    text.Format(texts::kNumberedPage.ForThread(), page);
    SetDlgItemText(kPageText, text.GetText());
    // Paints at once, because making the page that follows may take long and handles no messages.
    platform::UpdateWindow(m_hWnd);
}

bool C_PrintingDialog::GoesOn()
{
    CWinThread* const thread = CWinThread::Current();
    MSG message;
    // The message is only looked at here and taken out by PumpMessage, which therefore never waits
    // for one. The flag is tested in each round, so a click on the button ends the loop without
    // handling the rest.
    while (thread && !mbGivenUp && platform::PeekMessage(&message, 0, 0, 0, PM_NOREMOVE)) {
        // False means that the program is to quit. The print ends as if cancelled.
        if (!thread->PumpMessage()) {
            platform::PostQuitMessage(0); // posted again for the outer message loop
            return false;
        }
    }
    return !mbGivenUp;
}

BOOL C_PrintingDialog::OnInitDialog()
{
    SetWindowText(texts::kProgramName.ForThread());
    SetDlgItemText(kTargetName, mTarget.GetText());
    return CDialog::OnInitDialog();
}

// The user may be writing on when the dialog comes, and a blank or Enter would end the print. Only Escape and a click
// may do that.
BOOL C_PrintingDialog::PreTranslateMessage(MSG* message)
{
    // True swallows the message. Escape still reaches the base class, and mouse messages and Alt
    // combinations aren't held back either.
    const bool isTyped =
        message->message == WM_CHAR || (message->message == WM_KEYDOWN && message->wParam != VK_ESCAPE);
    return isTyped || CDialog::PreTranslateMessage(message);
}

void C_PrintingDialog::OnCancel()
{
    // Only sets the flag for GoesOn, which is asked between pages, so a page that has been begun
    // is still finished.
    mbGivenUp = true;
    EndDialog(IDCANCEL);
}

} // namespace client
