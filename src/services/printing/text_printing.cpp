#include "services/printing/text_printing.h"

#include "platform/print/print_document.h"

#include <algorithm>

namespace client {

namespace {

// In twips.
constexpr int kLeftMargin = 1133, kTopMargin = 1133;   // 2 cm
constexpr int kRightMargin = 850, kBottomMargin = 850; // 1.5 cm
constexpr int kFontHeight = 200;                       // 80 columns fit on A4

class C_TextPages : public I_PrintPages
{
public:
    C_TextPages(PrintDocument& document, std::vector<std::u16string> lines)
        : mDocument(document)
        , mLines(std::move(lines))
        , mPaper(document.PaperSize())
        , mLineHeight(std::max(document.LineHeight(), 1))
    {
    }

    bool IsAtEnd() const override { return mLine >= mLines.size(); }

    void MakePage(bool isPrinted) override
    {
        while (!IsAtEnd() && mLines[mLine].empty())
            ++mLine;
        const int width = mPaper.cx - kRightMargin - kLeftMargin;
        for (int y = kTopMargin; !IsAtEnd() && (y == kTopMargin || y < mPaper.cy - kBottomMargin - mLineHeight);
             y += mLineHeight) {
            const std::u16string_view rest = std::u16string_view(mLines[mLine]).substr(mColumn);
            const size_t count = CountFitting(rest, width);
            if (isPrinted && count > 0)
                mDocument.TextOut(kLeftMargin, y, rest.substr(0, count));
            const size_t next = rest.find_first_not_of(u' ', count);
            mColumn = next == rest.npos ? 0 : mColumn + next;
            mLine += next == rest.npos;
        }
    }

private:
    // The number of characters up to the last blank before the edge, or as many as fit without one, but at least one.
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

bool PrintPlainText(S_PrintJob& job, const C_MultiString& text, HWND owner)
{
    return Print(job, owner, [&text](PrintDocument& document) {
        document.SetFont("Liberation Mono", kFontHeight);
        return std::make_unique<C_TextPages>(document, SplitPrintLines(text.GetU()));
    });
}

} // namespace client
