/*
 * Turns RTF, HTML and plain text into printed pages or into the bytes of one PDF file. Each input
 * is read into a C_TextDocument, laid out as pages, and painted page by page onto a PrintDocument
 * by one page maker. For a print job, Print drives that page maker once the target and paper are
 * settled; for a PDF, the loop in RtfListToPdf drives it and ends each page itself. A paper change
 * must reach the document before the page maker is built, because its constructor lays out the
 * pages and places the bookmarks and links.
 */
#include "services/printing/document_printing.h"

#include "services/file_helpers.h"

#include "base/process/client_settings.h"
#include "base/process/temporary_files.h"
#include "base/text/text_sniffing.h"
#include "base/values/country_entry.h"
#include "forms/controller.h"
#include "forms/form.h"
#include "gui/thread_resources.h"
#include "rich_text/html_reader.h"
#include "rich_text/hyphenation.h"
#include "rich_text/painter.h"
#include "rich_text/rtf_reader.h"

#include "platform/print/print_document.h"

namespace client {

namespace {

// Uses the same settings as the layout on the screen.
void LayOutPages(C_DocumentLayout& layout)
{
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    // Both lookups may give null, and the layout then keeps its own hyphenator or decimal
    // separator. The page count and the printed pages both come through here, so they agree as
    // long as the paper stays the same.
    if (C_Gui__ThreadIcons* user = C_Gui__ThreadIcons::GetCurrent())
        layout.SetHyphenator(C_Hyphenator::FindForCountry(user->GetLanguage()));
    if (C_Client__Controller* controller = C_Client__Controller::GetCurrent())
        layout.SetDecimalSeparator(controller->GetCountryEntry(0).decimalSeparator);
}

// Makes the pages of one document in order. It keeps a reference to the paper, which must outlive
// it, and leaves ending each page to the caller.
class C_DocumentPages : public I_PrintPages
{
public:
    C_DocumentPages(PrintDocument& paper, const C_TextDocument& document, bool isWebPage, bool usesOwnTrays = true)
        : mPaper(paper)
        , mLayout(document)
        , mUsesOwnTrays(usesOwnTrays)
    {
        LayOutPages(mLayout);
        mOptions.SetLinkLook(isWebPage);
        const S_ClientSettings& settings = g_ClientSettings;
        // With either setting, each paragraph opens a tagged part before it is painted. Level 0
        // gives "H1", level 7 is capped to 5 and gives "H6", and level 9 gives "P". The callback
        // holds `this`, so the object must stay where it was built.
        if (settings.pdfTagged != 0 || settings.pdfA3a != 0) {
            mOptions.onParagraph = [this](const S_Paragraph& paragraph) {
                const int32_t level = paragraph.format->outlineLevel; // PDF files have six heading levels
                mPaper.BeginPart(level < kNoHeading ? "H" + std::to_string(std::min(level, 5) + 1) : "P");
            };
        }
        mOptions.showsGrid = false;
        // Needs the finished layout settings, because the marks are stored with page numbers and
        // positions taken from the layout.
        FindMarks();
    }

    bool IsAtEnd() const override { return mPage >= mLayout.GetPages().size(); }

    void MakePage(bool isPrinted) override
    {
        // The count moves on even for a page that isn't printed; this is how a print that starts
        // at page 3 gets past the first two.
        const size_t page = mPage++;
        if (!isPrinted)
            return;
        const S_SectionFormat& section = *mLayout.GetPages()[page].section;
        mPaper.SetPaperSize({section.pageWidth, section.pageHeight});
        // The first page of a section may come from another tray than the rest. Tray 0 names none
        // and leaves the source that the caller has set for this page.
        const bool isFirst = mLayout.GetPages()[page].sectionPage == 0;
        if (const int32_t tray = isFirst ? section.firstPaperSource : section.paperSource; tray && mUsesOwnTrays)
            mPaper.SetPaperSource(GetPaperSource(tray, kAutomaticSource));
        mPaper.Paint([&](HDC dc, double dotsPerInch) {
            C_DocumentPainter(dc, dotsPerInch, mOptions).PaintPage(mLayout, page, 0, 0);
        });
        // Marks belong to the page just painted, so they are added before the caller ends it. A
        // bookmark needs only its height on the page, a link its whole rectangle.
        for (const S_Mark& mark : mMarks) {
            if (mark.page != page)
                continue;
            if (mark.level >= 0)
                mPaper.AddBookmark(mark.text, mark.level, mark.place.top);
            else
                mPaper.AddLink(mark.place, mark.text);
        }
    }

private:
    // Outline levels 0 to 8 are headings; from 9 on a paragraph is plain text.
    static constexpr int16_t kNoHeading = 9;

    // A heading or link, for the bookmarks and links of a PDF file.
    struct S_Mark
    {
        size_t page = 0;
        int32_t level = -1; // of a heading; -1: the mark is a link
        std::u16string text;
        RECT place;
    };

    void FindMarks()
    {
        const C_TextDocument& document = mLayout.GetDocument();
        for (size_t index = 0; index < document.GetParagraphs().size(); ++index) {
            const S_Paragraph& paragraph = document.GetParagraph(index);
            const TextPlace start = document.GetStart(index);
            // A heading without text gets no bookmark, as there would be nothing to show. Start
            // and end are the same place, since only the top of the rectangle is used.
            if (paragraph.format->outlineLevel < kNoHeading && !paragraph.text.empty() &&
                g_ClientSettings.pdfWritesBookmarks != 0)
                AddMark(start, start, paragraph.format->outlineLevel, paragraph.text);
            // A run stores only its end, counted from the start of the paragraph, so the end of
            // one run is carried over as the beginning of the next.
            int32_t begin = 0;
            for (const S_TextRun& run : paragraph.runs) {
                const std::u16string target = run.format->field ? run.format->field->GetLinkTarget() : std::u16string();
                const TextPlace end = start + run.end;
                // A link that wraps gets one rectangle for each line. If it runs from place 10 to
                // 50 and its first line ends at 30, the marks are 10 to 30 and then 31 onwards.
                for (TextPlace place = start + begin; !target.empty() && place < end;) {
                    // At least one place further on, so that the loop ends even when a line is
                    // empty.
                    const TextPlace lineEnd = std::max(mLayout.GetLine(place).second, place + 1);
                    AddMark(place, std::min(end, lineEnd), -1, target);
                    place = lineEnd + 1;
                }
                begin = run.end;
            }
        }
    }

    void AddMark(TextPlace from, TextPlace to, int32_t level, const std::u16string& text)
    {
        const size_t page = mLayout.FindPage(from);
        const C_DocumentLayout::S_Caret first = mLayout.GetCaret(from);
        const C_DocumentLayout::S_Caret last = mLayout.GetCaret(to);
        // Carets are measured in the view that holds all pages, marks from the corner of their own
        // page. A caret at 17000 on a page whose top is 16000 gets the top 1000. Both places must
        // lie on one line, because page, top and height come from the first alone.
        const int32_t left = first.x - C_DocumentLayout::kPageGap;
        const int32_t top = first.y - mLayout.GetPages()[page].top;
        mMarks.push_back({page, level, text, {left, top, left + last.x - first.x, top + first.height}});
    }

    PrintDocument& mPaper;
    mutable C_DocumentLayout mLayout; // mutable because it computes its pages on demand
    const bool mUsesOwnTrays;         // paper trays that the document names
    S_PaintOptions mOptions;
    size_t mPage = 0;
    std::vector<S_Mark> mMarks;
};

bool IsLandscape(const S_SectionFormat& section)
{
    // Goes by the measures and not by the `landscape` flag of the section. A square page counts as
    // upright.
    return section.pageWidth > section.pageHeight;
}

S_PrintPaper PaperOf(const S_SectionFormat& section)
{
    // From twips to hundredths of a millimetre; adding 720, half the divisor, rounds to the
    // nearest. 11906 twips become 21001, so an A4 page need not come out as exactly 21000.
    const auto Length = [](int32_t twips) { return static_cast<LONG>((int64_t{twips} * 2540 + 720) / 1440); };
    // The narrow side always comes first, and the direction is told only by the flag. Code that
    // uses S_PrintPaper swaps the sides itself.
    const auto [width, height] = std::minmax(section.pageWidth, section.pageHeight);
    return {{Length(width), Length(height)},
            IsLandscape(section),
            GetPaperSource(section.firstPaperSource, kAutomaticSource)};
}

// Applies the paper that the user chose, for this print only. When the sections differ in orientation or size, they
// keep that property.
void ChangePaper(C_TextDocument& document, const S_PrintPaper& paper)
{
    // The last section hangs on the document, the others on paragraphs, so both places must be
    // searched here and changed below.
    std::vector<SectionFormatPtr> sections = {document.lastSection};
    for (const ParagraphPtr& paragraph : document.GetParagraphs()) {
        if (paragraph->section)
            sections.push_back(paragraph->section);
    }
    const S_PrintPaper first = PaperOf(*document.GetSection(0));
    // Direction and size are judged apart. An A4 document with one landscape section still has one
    // size, so it takes the chosen size while each section keeps its direction.
    const bool lieAlike = std::ranges::all_of(
        sections, [&](const SectionFormatPtr& section) { return IsLandscape(*section) == first.isLandscape; });
    const bool areOfOneSize = std::ranges::all_of(sections, [&](const SectionFormatPtr& section) {
        const SIZE size = PaperOf(*section).size;
        return size.cx == first.size.cx && size.cy == first.size.cy;
    });
    const auto Change = [&](const SectionFormatPtr& section) {
        // Works on a copy, so that whoever else holds the old format sees no change. Only the
        // measures and the direction differ; the margins stay.
        auto changed = std::make_shared<S_SectionFormat>(*section);
        const auto [width, height] = std::minmax(section->pageWidth, section->pageHeight);
        const auto Twips = [](LONG length) { return static_cast<int32_t>((int64_t{length} * 1440 + 1270) / 2540); };
        const bool isLandscape = lieAlike ? paper.isLandscape : IsLandscape(*section);
        const int32_t narrow = areOfOneSize ? Twips(paper.size.cx) : width;
        const int32_t high = areOfOneSize ? Twips(paper.size.cy) : height;
        // Choosing 21000 by 29700 in landscape gives a width of 16838 and a height of 11906 twips.
        changed->pageWidth = isLandscape ? high : narrow;
        changed->pageHeight = isLandscape ? narrow : high;
        changed->landscape = isLandscape;
        return changed;
    };
    for (size_t index = 0; index < document.GetParagraphs().size(); ++index) {
        if (!document.GetParagraph(index).section)
            continue;
        // The paragraph is copied, too, and replaced one for one, which keeps the index valid.
        auto paragraph = std::make_shared<S_Paragraph>(document.GetParagraph(index));
        paragraph->section = Change(paragraph->section);
        document.Replace(index, 1, {std::move(paragraph)});
    }
    document.lastSection = Change(document.lastSection);
}

// Prints the document, or `part` when the user wants only the selection.
bool PrintPages(S_PrintJob& job, C_TextDocument& document, C_TextDocument& part, HWND owner)
{
    job.mustFindPrinter = job.printer.CompareNoCase(u"win2pdf") == 0; // servers find out so whether it exists
    // The paper of the first section is the proposal in the dialog, and what the choice is
    // compared with to tell whether the user changed it.
    job.paper = PaperOf(*document.GetSection(0));
    // Laying out the whole document takes time, so it is done only when the dialog is about to
    // open. The callback refers to `document` and may be called only while that exists.
    job.countPages = [&] {
        C_DocumentLayout layout(document);
        LayOutPages(layout);
        return static_cast<int32_t>(layout.GetPages().size());
    };
    // Called after the user has chosen, so the job already tells the part and the paper. The trays
    // named in the document count only if the job names none for either kind of page.
    return Print(job, owner, [&](PrintDocument& paper) {
        C_TextDocument& printed = job.onlySelection ? part : document;
        if (job.hasChosenPaper)
            ChangePaper(printed, job.paper);
        return std::make_unique<C_DocumentPages>(paper, printed, job.isWebPage,
                                                 job.firstPageBin == 0 && job.otherPagesBin == 0);
    });
}

} // namespace

bool PrintRichText(S_PrintJob& job, const C_StringA& rtf, HWND owner, const C_StringA& selection)
{
    C_TextDocument document;
    C_TextDocument part;
    // A selection that can't be read is not offered, and the whole document can still be printed.
    job.hasSelection = !selection.IsEmpty() && ReadRtf(selection.GetView(), part);
    return ReadRtf(rtf.GetView(), document) && PrintPages(job, document, part, owner);
}

bool PrintHtml(S_PrintJob& job, const C_StringA& html, HWND owner)
{
    C_TextDocument document;
    ReadHtml(html.GetView(), document);
    job.isWebPage = true;
    // There is no separate selection, so the document is passed for both and is printed whole in
    // either case.
    return PrintPages(job, document, document, owner);
}

C_StringA RtfListToPdf(const C_MultiStringList& documents, bool areWebPages)
{
    constexpr SIZE kA4{21000, 29700}; // a default; the documents name their own paper
    const C_StringU path = MakeUniqueTempFileName(u"rtf", u"pdf");
    PrintDocument paper({u"PDF", false, 0, kA4}, path.GetView());
    const S_ClientSettings& settings = g_ClientSettings;
    // When both settings are on, the first wins. The archive kind is set before the file is
    // started.
    if (settings.pdfA1b != 0 || settings.pdfA3a != 0)
        paper.SetArchive({settings.pdfA1b != 0 ? 1 : 3, {}, {}});
    if (!paper.Start({}))
        return {};
    for (const C_MultiString& text : documents) {
        C_TextDocument document;
        const bool isRtf = IsRtf(text.GetA().GetView());
        // RTF is tested first, and HTML only when that fails; whatever is neither counts as plain
        // text.
        const bool isHtml = !isRtf && LooksLikeHtmlW(text.GetU().GetText());
        if (isRtf) {
            if (!ReadRtf(text.GetA().GetView(), document))
                return {};
        } else if (isHtml) {
            C_StringA html;
            text.ToUtf8(html);
            ReadHtml(html.GetView(), document);
        } else {
            C_StringU plain = text.GetU();
            plain.ExpandLineBreaks();
            ReadPlainText(plain.GetView(), document);
        }
        // All documents go onto the same paper, one after the other, each with its own page maker
        // that starts at its first page.
        C_DocumentPages pages(paper, document, areWebPages || isHtml);
        while (!pages.IsAtEnd()) {
            pages.MakePage(true);
            paper.EndPage();
        }
    }
    // The file is complete only after End, so it is read after that and then deleted, whether End
    // succeeded or not.
    const C_StringA bytes = paper.End() ? ReadWholeFile(path) : C_StringA();
    DeleteFile(path.GetText());
    return bytes;
}

} // namespace client
