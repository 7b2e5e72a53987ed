#include "services/printing/text_printing.h"

#include "services/printing/print_dialog.h"

#include "platform/print/print_document.h"
#include "platform/window/input.h"

#include <algorithm>

namespace client {

namespace {

// In twips.
constexpr int kLeft = 1133, kTop = 1133;   // 2 cm
constexpr int kRight = 850, kBottom = 850; // 1.5 cm
constexpr int kFontHeight = 200;           // 80 columns fit on A4

class C_TextPages
{
public:
    C_TextPages(PrintDocument& document, std::vector<std::u16string> lines)
        : mDocument(document)
        , mLines(std::move(lines))
        , mPaper(document.PaperSize())
        , mLineHeight(std::max(document.LineHeight(), 1))
    {
    }

    bool IsAtEnd() const { return mLine >= mLines.size(); }

    // Pages that are not wanted are laid out all the same, since the others begin where they end.
    void MakePage(bool isPrinted)
    {
        while (!IsAtEnd() && mLines[mLine].empty())
            ++mLine;
        const int width = mPaper.cx - kRight - kLeft;
        for (int y = kTop; !IsAtEnd() && (y == kTop || y < mPaper.cy - kBottom - mLineHeight); y += mLineHeight) {
            const std::u16string_view rest = std::u16string_view(mLines[mLine]).substr(mColumn);
            const size_t count = CountFitting(rest, width);
            if (isPrinted && count > 0)
                mDocument.TextOut(kLeft, y, rest.substr(0, count));
            const size_t next = rest.find_first_not_of(u' ', count);
            mColumn = next == rest.npos ? 0 : mColumn + next;
            mLine += next == rest.npos;
        }
    }

private:
    // Up to the last blank before the edge, or as many characters as there is room for, but always one.
    size_t CountFitting(std::u16string_view text, int width) const
    {
        if (mDocument.TextWidth(text) <= width)
            return text.size();
        size_t low = 0, high = text.size() - 1;
        while (low < high) {
            const size_t middle = (low + high + 1) / 2;
            if (mDocument.TextWidth(text.substr(0, middle)) > width)
                high = middle - 1;
            else
                low = middle;
        }
        const size_t blank = text.rfind(u' ', low);
        if (blank != text.npos && blank > 0)
            return blank;
        const auto isSecondHalf = [text](size_t at) { return at < text.size() && (text[at] & 0xFC00) == 0xDC00; };
        low -= low > 0 && isSecondHalf(low);
        return low > 0 ? low : 1 + isSecondHalf(1);
    }

    PrintDocument& mDocument;
    const std::vector<std::u16string> mLines;
    const SIZE mPaper;
    const int mLineHeight;
    size_t mLine = 0;
    size_t mColumn = 0;
};

constexpr char16_t kFilePrinter[] = u"PDF"; // where a file is all that is wanted
constexpr SIZE kA4{21000, 29700};

// Where the pages go. False: nowhere.
bool ChooseTarget(S_TextPrintJob& job, HWND owner, Printer& printer, S_PrintChoice& choice)
{
    choice.printers = Printers();
    C_StringU name = job.printer;
    if (job.outputFile.IsEmpty() && (name.IsEmpty() || !FindPrinter(choice.printers, name.GetView()))) {
        if (!owner || !ChoosePrinter(owner, choice))
            return false;
        name = choice.printer;
        if (choice.intoFile)
            job.outputFile = ChoosePrintFile(owner);
        if (choice.intoFile ? job.outputFile.IsEmpty() : name.IsEmpty())
            return false;
    }
    // Into a file it works without a printer, too.
    const Printer* const found = name.IsEmpty() ? nullptr : FindPrinter(choice.printers, name.GetView());
    printer = found ? *found : Printer{std::u16string(name.IsEmpty() ? kFilePrinter : name.GetText()), false, 0, kA4};
    job.printer = C_StringU(std::u16string_view(printer.name));
    return true;
}

// Nobody works in the window meanwhile.
class C_DisabledWindow
{
public:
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

std::vector<std::u16string> SplitPrintLines(const C_StringU& text)
{
    constexpr size_t kTab = 8;
    std::vector<std::u16string> lines(1);
    const auto endLine = [&lines] { lines.back().resize(lines.back().find_last_not_of(u' ') + 1); };
    for (const char16_t c : text.GetView()) {
        std::u16string& line = lines.back();
        if (c == u'\t') {
            line.append(kTab - line.size() % kTab, u' ');
        } else if (c == u'\n') {
            endLine();
            lines.emplace_back();
        } else if (c >= u' ') {
            line += c;
        }
    }
    endLine();
    while (!lines.empty() && lines.back().empty())
        lines.pop_back();
    return lines;
}

int32_t GetPaperSource(int32_t bin, int32_t current)
{
    const bool isNamed = (bin >= 1 && bin <= 15) || bin >= 256;
    const int32_t source = isNamed ? bin & 0xFFFF : kAutomaticSource;
    return source & 0x8000 ? current : source;
}

bool PrintPlainText(S_TextPrintJob& job, const C_MultiString& text, HWND owner)
{
    Printer printer;
    S_PrintChoice choice;
    if (!ChooseTarget(job, owner, printer, choice))
        return false;
    PrintDocument document(printer, job.outputFile.GetView());
    if (!document.Start({}))
        return false;
    const HWND window = owner ? GetAncestor(owner, GA_ROOT) : 0;
    C_PrintingDialog progress(job.outputFile.IsEmpty() ? job.printer : job.outputFile,
                              CWnd::FromHandlePermanent(window));
    const C_DisabledWindow disabled(window);
    document.SetFont("Liberation Mono", kFontHeight);
    C_TextPages pages(document, SplitPrintLines(text.GetU()));
    for (int32_t page = 1; page < choice.firstPage && !pages.IsAtEnd(); ++page)
        pages.MakePage(false);
    int32_t source = kAutomaticSource;
    for (int32_t page = choice.firstPage; page <= choice.lastPage && !pages.IsAtEnd(); ++page) {
        source = GetPaperSource(page == 1 ? job.firstPageBin : job.otherPagesBin, source);
        document.SetPaperSource(source);
        progress.ShowPage(page);
        pages.MakePage(true);
        if (!document.EndPage())
            return false;
        if (!progress.GoesOn())
            return true;
    }
    return document.End();
}

} // namespace client
