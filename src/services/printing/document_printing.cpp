#include "services/printing/document_printing.h"

#include "services/file_helpers.h"

#include "base/temporary_files.h"
#include "rich_text/painter.h"
#include "rich_text/rtf_reader.h"

#include "platform/print/print_document.h"

namespace client {

namespace {

class C_DocumentPages : public I_PrintPages
{
public:
    C_DocumentPages(PrintDocument& paper, const C_TextDocument& document)
        : mPaper(paper)
        , mLayout(document)
    {
        mLayout.SetView(C_DocumentLayout::View::Pages, 0);
        mOptions.showsGrid = false;
    }

    bool IsAtEnd() const override { return mPage >= mLayout.GetPages().size(); }

    void MakePage(bool isPrinted) override
    {
        const size_t page = mPage++;
        if (!isPrinted)
            return;
        const S_SectionFormat& section = *mLayout.GetPages()[page].section;
        mPaper.SetPaperSize({section.pageWidth, section.pageHeight});
        mPaper.Paint([&](HDC dc, double dotsPerInch) {
            C_DocumentPainter(dc, dotsPerInch, mOptions).PaintPage(mLayout, page, 0, 0);
        });
    }

private:
    PrintDocument& mPaper;
    mutable C_DocumentLayout mLayout; // finds its pages when it is asked for them
    S_PaintOptions mOptions;
    size_t mPage = 0;
};

} // namespace

bool PrintRichText(S_PrintJob& job, const C_StringA& rtf, HWND owner)
{
    C_TextDocument document;
    return ReadRtf(rtf.GetView(), document) && Print(job, owner, [&document](PrintDocument& paper) {
               return std::make_unique<C_DocumentPages>(paper, document);
           });
}

C_StringA ConvertToPdf(const C_StringListA& documents)
{
    constexpr SIZE kA4{21000, 29700}; // the documents say which paper they want
    const C_StringU path = MakeUniqueTempFileName(u"rtf", u"pdf");
    PrintDocument paper({u"PDF", false, 0, kA4}, path.GetView());
    if (!paper.Start({}))
        return {};
    for (const C_StringA& rtf : documents) {
        C_TextDocument document;
        if (!ReadRtf(rtf.GetView(), document))
            return {};
        C_DocumentPages pages(paper, document);
        while (!pages.IsAtEnd()) {
            pages.MakePage(true);
            paper.EndPage();
        }
    }
    const C_StringA bytes = paper.End() ? ReadWholeFile(path) : C_StringA();
    DeleteFile(path.GetText());
    return bytes;
}

} // namespace client
