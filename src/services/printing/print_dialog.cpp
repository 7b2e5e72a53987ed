#include "services/printing/print_dialog.h"

#include "services/file_helpers.h"

#include "base/process/registry_access.h"
#include "base/process/voice.h"
#include "resources/texts/printing.h"

#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/controls/static.h"
#include "platform/dialog/choices.h"
#include "platform/dialog/message_box.h"
#include "platform/framework/thread.h"
#include "platform/window/input.h"

#include <algorithm>

namespace client {

namespace {

constexpr DWORD kTab = WS_TABSTOP;

const DialogItem kPrintItems[] = {
    {-1, WC_STATIC, SS_CENTERIMAGE, 7, 8, 45, 13, texts::kPrinter},
    {kPrinterList, WC_COMBOBOX, kTab | CBS_DROPDOWNLIST, 55, 8, 150, 90},
    {kIntoFile, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 55, 25, 150, 11, texts::kIntoAFile},
    {kAllPages, WC_BUTTON, kTab | WS_GROUP | BS_AUTORADIOBUTTON, 55, 44, 80, 11, texts::kAllPages},
    {kSomePages, WC_BUTTON, BS_AUTORADIOBUTTON, 55, 58, 60, 13, texts::kPagesFrom},
    {kFromPage, WC_EDIT, kTab | WS_BORDER | ES_NUMBER, 118, 58, 30, 13},
    {-1, WC_STATIC, SS_CENTER | SS_CENTERIMAGE, 150, 58, 18, 13, texts::kToPage},
    {kToPage, WC_EDIT, kTab | WS_BORDER | ES_NUMBER, 170, 58, 30, 13},
    {kSelection, WC_BUTTON, BS_AUTORADIOBUTTON, 55, 76, 80, 11, texts::kSelection},
    {-1, WC_STATIC, SS_CENTERIMAGE, 7, 95, 45, 13, texts::kCopies},
    {kCopies, WC_EDIT, kTab | WS_BORDER | ES_NUMBER, 55, 95, 30, 13},
    {kCollates, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 95, 95, 110, 13, texts::kCollate},
    {IDOK, WC_BUTTON, kTab | BS_DEFPUSHBUTTON, 101, 117, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, kTab, 155, 117, 50, 14, texts::kCancel},
};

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
            const LRESULT index =
                platform::SendMessage(list, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(printer.name.c_str()));
            if (mChoice.printer.IsEmpty() ? printer.isDefault : mChoice.printer.GetView() == printer.name)
                chosen = static_cast<int32_t>(index);
        }
        platform::SendMessage(list, CB_SETCURSEL, static_cast<WPARAM>(chosen), 0);
        // Without printers a file is all that is left.
        const bool hasPrinters = !mChoice.printers.empty();
        platform::EnableWindow(list, hasPrinters);
        platform::EnableWindow(platform::GetDlgItem(m_hWnd, kIntoFile), hasPrinters);
        CheckDlgButton(kIntoFile, !hasPrinters || mChoice.intoFile);
        CheckDlgButton(kAllPages, TRUE);
        SetDlgItemText(kFromPage, u"1");
        SetDlgItemText(kCopies, u"1");
        CheckDlgButton(kCollates, TRUE);
        platform::EnableWindow(platform::GetDlgItem(m_hWnd, kSelection), mChoice.hasSelection);
        return TRUE;
    }

    void OnOK() override
    {
        const LRESULT chosen = platform::SendMessage(platform::GetDlgItem(m_hWnd, kPrinterList), CB_GETCURSEL, 0, 0);
        if (chosen >= 0 && static_cast<size_t>(chosen) < mChoice.printers.size())
            mChoice.printer = C_StringU(std::u16string_view(mChoice.printers[static_cast<size_t>(chosen)].name));
        mChoice.intoFile = IsDlgButtonChecked(kIntoFile);
        if (IsDlgButtonChecked(kSomePages)) {
            const int32_t from = ReadNumber(kFromPage, 1), to = ReadNumber(kToPage, S_PrintChoice::kMostPages);
            mChoice.firstPage = std::min(from, to);
            mChoice.lastPage = std::max(from, to);
        }
        constexpr int32_t kMostCopies = 999;
        mChoice.copies = std::min(ReadNumber(kCopies, 1), kMostCopies);
        mChoice.collates = IsDlgButtonChecked(kCollates);
        mChoice.onlySelection = IsDlgButtonChecked(kSelection);
        EndDialog(IDOK);
    }

private:
    static constexpr DialogTemplate kTemplate{texts::kPrint, 0, 212, 138, kPrintItems};

    int32_t ReadNumber(int item, int32_t missing) const
    {
        int32_t number = 0;
        const std::u16string text = GetDlgItemText(item);
        for (const char16_t digit : text)
            number = std::min(number * 10 + (digit - u'0'), S_PrintChoice::kMostPages);
        return number > 0 ? number : missing;
    }

    S_PrintChoice& mChoice;
};

// --- While it prints ------------------------------------------------------------------------------------------------

enum { kTargetName = 201, kPageText = 204 };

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
    question.folder = GetPathDirectoryPart(RegReadStringValue(kUserSettings, kLastFile)).GetView();
    question.filter = u"PDF (*.pdf)|*.pdf||";
    question.defaultExtension = u"pdf";
    question.flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT;
    if (!ChooseFile(question))
        return {};
    RegWriteStringValue(kLastFile, kUserSettings, question.path.c_str());
    return C_StringU(std::u16string_view(question.path));
}

C_PrintingDialog::C_PrintingDialog(const C_StringU& target, CWnd* parent)
    : mTarget(target)
{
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
    platform::UpdateWindow(m_hWnd);
}

bool C_PrintingDialog::GoesOn()
{
    CWinThread* const thread = CWinThread::Current();
    MSG message;
    while (thread && !mbGivenUp && platform::PeekMessage(&message, 0, 0, 0, PM_NOREMOVE)) {
        if (!thread->PumpMessage()) {
            platform::PostQuitMessage(0); // for the loop around this one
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

void C_PrintingDialog::OnCancel()
{
    mbGivenUp = true;
    EndDialog(IDCANCEL);
}

} // namespace client
