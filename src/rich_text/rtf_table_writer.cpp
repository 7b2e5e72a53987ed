/*
 * Writes table rows as RTF words: the row's format, the descriptions of its cells and the words
 * that end it. An outermost row states its format ahead of its contents, so its end has to be
 * looked up first. A nested row states its format when it ends. Both go through the same row and
 * cell writing. Lengths are in twips.
 */
#include "rich_text/rtf_writing.h"

namespace client {

// A row's format stands in front of its first paragraph, here also behind its last one.
void C_RtfWriter::WriteRowBegin(const TextStory& story, size_t index)
{
    const S_Paragraph* const before = index ? story[index - 1].get() : nullptr;
    // A nested row's end (depth 2) still lies inside the outer row, while a row end at depth 1
    // closes it, so the paragraph behind that begins a new row.
    const bool isInsideRow = before && before->depth > 0 && (before->depth > 1 || before->end != ParagraphEnd::Row);
    if (isInsideRow)
        return;
    // Nested row ends are passed over. The loop has no bound, so the story must hold a row end of
    // depth 1 at or behind index.
    while (story[index]->depth > 1 || story[index]->end != ParagraphEnd::Row)
        ++index;
    WriteRowFormat(*story[index]->row);
}

void C_RtfWriter::WriteRowEnd(const S_Paragraph& end)
{
    if (end.depth == 1) {
        mOut << "\\row\n";
        return;
    }
    // The format of a nested row stands in a group that readers may skip. Those that don't know
    // nested tables get a plain paragraph end from \nonesttables instead.
    mOut << "{\\*\\nesttableprops";
    WriteRowFormat(*end.row);
    mOut << "\\nestrow}{\\nonesttables\\par}\n";
    mStory.format = nullptr; // the next text must state again in which table it is
}

void C_RtfWriter::WriteRowFormat(const S_RowFormat& row)
{
    mOut << "\\trowd";
    mOut.Word("trgaph", row.paddingLeft);
    mOut.Word("trleft", row.left);
    mOut.WordUnless("trrh", row.height, 0);
    mOut.WordIf("trhdr", row.isHeader);
    mOut.WordIf("trkeep", row.keepTogether);
    mOut.WordIf("rtlrow", row.rightToLeft);
    if (row.alignment != TextAlignment::Left)
        mOut << (row.alignment == TextAlignment::Centre ? "\\trqc" : "\\trqr");
    WritePadding("trpaddl", "trpaddfl", row.paddingLeft);
    WritePadding("trpaddt", "trpaddft", row.paddingTop);
    WritePadding("trpaddr", "trpaddfr", row.paddingRight);
    WritePadding("trpaddb", "trpaddfb", row.paddingBottom);
    const bool fitsTexts = std::ranges::any_of(row.cells, &S_CellFormat::fitsText);
    mOut.WordIf("trautofit1", fitsTexts);
    for (size_t index = 0; index < row.cells.size(); ++index)
        WriteCellFormat(row, index, fitsTexts);
}

void C_RtfWriter::WriteCellFormat(const S_RowFormat& row, size_t index, bool fitsTexts)
{
    const S_CellFormat& cell = row.cells[index];
    // Once one cell fits its text, the others must state their width themselves: with edges at
    // 1000 and 3000 this writes 2000.
    if (fitsTexts && !cell.fitsText) {
        mOut << "\\clftsWidth3";
        mOut.Word("clwWidth", cell.right - row.GetCellLeft(index));
    }
    mOut.WordIf("clftsWidth1", cell.fitsText);
    mOut.WordIf("clmgf", cell.across == CellMerge::First);
    mOut.WordIf("clmrg", cell.across == CellMerge::Continued);
    mOut.WordIf("clvmgf", cell.down == CellMerge::First);
    mOut.WordIf("clvmrg", cell.down == CellMerge::Continued);
    // The value of cell.vertical is the index here, so the order must match: top, centre, bottom.
    static constexpr std::string_view kPlaces[] = {"clvertalt", "clvertalc", "clvertalb"};
    mOut << "\\" << kPlaces[cell.vertical];
    WriteBorder("clbrdrt", cell.borders.top);
    WriteBorder("clbrdrl", cell.borders.left);
    WriteBorder("clbrdrb", cell.borders.bottom);
    WriteBorder("clbrdrr", cell.borders.right);
    mOut.WordIf("cltxbtlr", cell.textUpwards);
    mOut.WordIf("cltxtbrl", cell.textDownwards);
    WriteShading(cell.shading, "clcbpat", "clcfpat", "clshdng");
    WritePadding("clpadl", "clpadfl", cell.paddingTop); // all programs exchange these two words
    WritePadding("clpadt", "clpadft", cell.paddingLeft);
    WritePadding("clpadr", "clpadfr", cell.paddingRight);
    WritePadding("clpadb", "clpadfb", cell.paddingBottom);
    // This word closes the description of a cell, so whatever belongs to the cell must be written
    // before it.
    mOut.Word("cellx", cell.right);
}

void C_RtfWriter::WritePadding(std::string_view word, std::string_view unit, int16_t padding)
{
    // A negative padding counts as not stated and writes nothing; zero is stated.
    if (padding < 0)
        return;
    mOut.Word(word, padding);
    mOut.Word(unit, 3); // the unit 3 stands for twips
}

} // namespace client
