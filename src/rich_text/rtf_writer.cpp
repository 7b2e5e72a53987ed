/*
 * Turns a text document, or a part of it, into the text of an RTF file. The free functions at the
 * end build a writer, first copying the wanted range into a document of its own where only a part
 * is asked for. The writer makes the body before the head, because writing text fills the numbered
 * tables that the head lists. The body is a walk over paragraphs that states each section's format
 * ahead of its text. Headers go through the same walk, so its state is set aside and restored
 * around each story.
 */
#include "rich_text/rtf_writer.h"

#include "base/process/client_settings.h"
#include "rich_text/editing.h"
#include "rich_text/rtf_writing.h"

namespace client {

C_RtfWriter::C_RtfWriter(const C_TextDocument& document, bool bitmapsAsPng)
    : mDocument(document)
    , mBitmapsAsPng(bitmapsAsPng)
{
    // The first value asked for gets number 0, so the default font is the one that \deff0 in the
    // head refers to.
    mFonts.Number(document.defaultFormat->face);
}

std::string C_RtfWriter::Write()
{
    // The tables at the head list what the other parts use, so these are written before them.
    WriteBody();
    const std::string body = mOut.Take();
    WriteStyles();
    const std::string styles = mOut.Take();
    WriteLists();
    const std::string lists = mOut.Take();

    mOut << "{\\rtf1\\ansi\\ansicpg1252\\deff0\\uc1";
    WriteFonts();
    WriteColours();
    WriteAuthors();
    mOut << styles << lists;
    WriteInfo();
    // Some programs treat blanks differently in files without a known generator.
    mOut << "{\\*\\generator DeskFront;}";
    mOut.Word("deftab", mDocument.defaultTab);
    mOut.WordIf("facingp", mDocument.hasFacingPages);
    mOut.WordIf("htmautsp", mDocument.sharesDistances);
    // Notes count from 1 unless the file says otherwise, so that value is left out.
    mOut.WordUnless("ftnstart", mDocument.firstNote, 1);
    // Some programs need these words before they read the page's colour.
    mOut << mDocument.others << mDocument.variables;
    mOut << body << "}";
    return mOut.Take();
}

void C_RtfWriter::WriteBody()
{
    const S_SectionFormat& first = *mDocument.GetSection(0);
    mOut.Word("paperw", first.pageWidth);
    mOut.Word("paperh", first.pageHeight);
    mOut.Word("margl", first.left);
    mOut.Word("margr", first.right);
    mOut.Word("margt", first.top);
    mOut.Word("margb", first.bottom);
    mOut.WordIf("landscape", first.landscape);
    WriteSection(first);
    WriteStory(mDocument.GetParagraphs(), StoryKind::Body);
}

void C_RtfWriter::WriteStory(const TextStory& story, StoryKind kind)
{
    // A header can be written while the body is between two paragraphs. Each story thus starts
    // with nothing stated and no open fields, and the outer story's state comes back at the end.
    S_Story outer = std::exchange(mStory, {kind});
    C_ListCounter lists(mDocument);
    for (size_t index = 0; index < story.size(); ++index) {
        const S_Paragraph& paragraph = *story[index];
        if (paragraph.depth > 0)
            WriteRowBegin(story, index);
        // The end of a row is a paragraph of its own in the story, but gives neither text nor a
        // paragraph end in the file.
        if (paragraph.end == ParagraphEnd::Row) {
            WriteRowEnd(paragraph);
            continue;
        }
        const bool isBody = kind == StoryKind::Body;
        mStory.bodyPlace = isBody && paragraph.depth == 0 ? std::optional(index) : std::nullopt;
        if (paragraph.section && paragraph.text.empty())
            mStory.format = nullptr; // otherwise the paragraph before would seem to end the section
        WriteParagraph(paragraph, lists);
        if (paragraph.section && isBody) {
            WriteSectionEnd(paragraph);
            // The paragraph that ends a section carries its format, while RTF wants the format
            // before the text. After paragraph 4 ends a section, the format looked up is therefore
            // the one for paragraph 5. After the last paragraph the index equals the story's size,
            // and GetSection must still give a format.
            WriteSection(*mDocument.GetSection(index + 1));
            mStory.format = nullptr;
            mStory.look = nullptr;
        } else if (paragraph.end == ParagraphEnd::Cell) {
            // Programs that know nested tables skip the \nonesttables group; the others take the
            // \par in it as the cell's end.
            mOut << (paragraph.depth > 1 ? "\\nestcell{\\nonesttables\\par}\n" : "\\cell\n");
        } else if (index + 1 < story.size() || kind != StoryKind::Note) { // the end of a note also ends its paragraph
            WriteParagraphEnd(*paragraph.endFormat);
        }
    }
    CloseFields(0);
    mStory = std::move(outer);
}

// --- Sections -------------------------------------------------------------------------------------------------------

void C_RtfWriter::WriteSectionEnd(const S_Paragraph& paragraph)
{
    // A paragraph without letters needs an end of its own, else some programs leave it out and put its boxes into the
    // next section.
    const bool hasLetters = paragraph.text.find_first_not_of(kObjectCharacter) != std::u16string::npos;
    const bool endsOpen = paragraph.text.empty() && paragraph.section->endsOpen;
    // Text "ab" gives \sect alone, and a lone object character gives \par\sect. Empty text gives
    // \sect alone only if the section ends open.
    mOut << (hasLetters || endsOpen ? "\\sect\n" : "\\par\\sect\n");
}

void C_RtfWriter::WriteSection(const S_SectionFormat& section)
{
    mOut << "\\sectd";
    mOut.WordIf("sbknone", !section.onNewPage);
    mOut.Word("pgwsxn", section.pageWidth);
    mOut.Word("pghsxn", section.pageHeight);
    mOut.Word("marglsxn", section.left);
    mOut.Word("margrsxn", section.right);
    mOut.Word("margtsxn", section.top);
    mOut.Word("margbsxn", section.bottom);
    mOut.Word("headery", section.headerTop);
    mOut.Word("footery", section.footerBottom);
    mOut.WordIf("lndscpsxn", section.landscape);
    mOut.WordIf("titlepg", section.hasTitlePage);
    if (section.restartsPageNumbers) {
        mOut.Word("pgnstarts", section.firstPageNumber);
        mOut << "\\pgnrestart";
    }
    // Kind 0 writes nothing, since decimal numbers are the default. The kind is used as an index
    // unchecked, so it must stay below 5.
    static constexpr std::string_view kNumberKinds[] = {"", "\\pgnucrm", "\\pgnlcrm", "\\pgnucltr", "\\pgnlcltr"};
    mOut << kNumberKinds[section.pageNumberKind];
    if (section.columns > 1)
        WriteColumns(section);
    mOut.WordIf("pgbrdropt32", section.bordersFromPaper);
    WriteBorder("pgbrdrt", section.pageBorders.top);
    WriteBorder("pgbrdrl", section.pageBorders.left);
    WriteBorder("pgbrdrb", section.pageBorders.bottom);
    WriteBorder("pgbrdrr", section.pageBorders.right);
    mOut << section.others;
    mOut.WordUnless("binfsxn", section.firstPaperSource, 0);
    mOut.WordUnless("binsxn", section.paperSource, 0);
    if (mHasHeaders)
        WriteHeaders(section);
}

void C_RtfWriter::WriteColumns(const S_SectionFormat& section)
{
    mOut.Word("cols", section.columns);
    mOut.Word("colsx", section.columnGap);
    for (size_t column = 0; column < section.columnShares.size(); ++column) {
        // RTF counts columns from 1, so index 0 becomes \colno1.
        mOut.Word("colno", static_cast<int64_t>(column) + 1);
        mOut.Word("colw", section.columnShares[column].first);
        mOut.WordUnless("colsr", section.columnShares[column].second, 0);
    }
    mOut.WordIf("linebetcol", section.lineBetweenColumns);
}

void C_RtfWriter::WriteHeaders(const S_SectionFormat& section)
{
    // The order must match that of the section's headers, as both are read with the same index.
    static constexpr std::string_view kHeaders[kHeaderKinds] = {"header",  "footer",  "headerl",
                                                                "footerl", "headerf", "footerf"};
    for (int kind = 0; kind < kHeaderKinds; ++kind) {
        // Stories are compared by pointer, so a separate story with equal text is written again.
        const std::shared_ptr<const TextStory> former = std::exchange(mHeaders[kind], section.headers[kind]);
        if (former == mHeaders[kind]) // headers hold until others come
            continue;
        // If the section before had a header and this one has none, the group stays empty, which
        // ends the former header.
        mOut << "{\\" << kHeaders[kind];
        if (mHeaders[kind])
            WriteStory(*mHeaders[kind], StoryKind::Header);
        mOut << "}";
    }
}

// --- Files ----------------------------------------------------------------------------------------------------------

std::string WriteRtf(const C_TextDocument& document)
{
    return WriteRtf(document, g_ClientSettings.rtfSaveBitmapsAsPng != 0);
}

std::string WriteRtf(const C_TextDocument& document, bool bitmapsAsPng)
{
    return C_RtfWriter(document, bitmapsAsPng).Write();
}

static C_TextDocument CopyPart(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    C_TextDocument part = document;
    part.Replace(0, part.GetParagraphs().size(), CopyText(document, from, to));
    // A part may lack the paragraph that carries its section's format, so the format in force
    // where the part begins is kept for the text after its last section end.
    part.lastSection = document.GetSection(document.FindParagraph(from));
    return part;
}

std::string WriteRtf(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    return WriteRtf(CopyPart(document, from, to));
}

std::string WriteClipping(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    // The writer keeps only a reference to its document, so the copy needs a name to outlive it.
    const C_TextDocument part = CopyPart(document, from, to);
    C_RtfWriter writer(part, g_ClientSettings.rtfSaveBitmapsAsPng != 0);
    // This has to come before Write, which consults the setting at each section.
    writer.LeaveOutHeaders();
    return writer.Write();
}

} // namespace client
