/*
 * Reads the properties of table rows and cells word by word and writes the tables back as RTF.
 * ReadProperty stores the words it knows in fields and adds the others to mKept, and
 * WriteProperties emits both. An ordinary row writes its own and its cells' properties before the
 * content, a nested row writes them behind it in a group of their own. WriteContent of a cell
 * leaves the end of its last paragraph to the word that ends the cell.
 */
#include "rtf/tables.h"

#include "base/process/client_settings.h"

#include <algorithm>

namespace client {

namespace {

// A margin has a number and a unit. All programs use the unit of the top margin for the left one, and the other way
// round.
constexpr struct
{
    // The place of an entry is also the place of its number in mMargins, so the two must have the
    // same length.
    std::string_view margin;
    std::string_view unit;
} kMargins[] = {{"clpadt", "clpadfl"}, {"clpadr", "clpadfr"}, {"clpadl", "clpadft"}, {"clpadb", "clpadfb"}};
constexpr int32_t kTwips = 3;

// The places are the values of Merge. The empty entry is needed although it is not written,
// because WriteProperties looks up the word even for a cell that is not merged.
constexpr std::string_view kMerges[] = {"", "clvmgf", "clvmrg"};
constexpr std::string_view kCellAlignments[] = {"clvertalt", "clvertalc", "clvertalb"};

// Returns n if the word is not in the list, which callers compare with the list's size.
template <size_t n> size_t PlaceOf(const std::string_view (&words)[n], const C_RtfControl& word)
{
    return static_cast<size_t>(std::ranges::find(words, word.GetName()) - std::begin(words));
}

} // namespace

// --- Cells ----------------------------------------------------------------------------------------------------------

void C_RtfCell::ReadProperty(const C_RtfControl& word)
{
    if (word.NameIs("cellx")) {
        rightBoundary = word.GetParameter();
        return;
    }
    if (word.NameIs("clcbpat")) {
        mShading = word.GetParameter();
        return;
    }
    for (size_t side = 0; side < std::size(kMargins); ++side) {
        if (word.NameIs(kMargins[side].margin)) {
            mMargins[side] = word.GetParameter();
            return;
        }
        if (word.NameIs(kMargins[side].unit)) {
            // For example, clpadt100 followed by clpadfl0 first stores 100 and then -1, so no
            // margin is written. Other units leave the number as it is.
            if (word.GetParameter() == 0) // a unit of 0 means that the number does not count
                mMargins[side] = -1;
            return;
        }
    }
    if (const size_t merge = PlaceOf(kMerges, word); merge < std::size(kMerges))
        mVerticalMerge = static_cast<Merge>(merge);
    else if (const size_t alignment = PlaceOf(kCellAlignments, word); alignment < std::size(kCellAlignments))
        mAlignment = static_cast<Alignment>(alignment);
    else
        mKept.Add(word);
}

void C_RtfCell::TakeProperties(const C_RtfCell& other)
{
    CopyFrame(other);
    rightBoundary = other.rightBoundary;
    mVerticalMerge = other.mVerticalMerge;
    mAlignment = other.mAlignment;
    mMargins = other.mMargins;
}

void C_RtfCell::AppendChild(RtfElementPtr element)
{
    // The cast has to come before the move, which empties element.
    hasClosingParagraph |= RtfCast<C_RtfParagraph>(element) != nullptr;
    C_RtfGroup::AppendChild(std::move(element));
}

C_RtfParagraph* C_RtfCell::GetFirstParagraph()
{
    for (const RtfElementPtr& child : GetChildren())
        if (auto* paragraph = RtfCast<C_RtfParagraph>(child))
            return paragraph;
    return nullptr;
}

void C_RtfCell::AppendPlainText(C_StringU& text) const
{
    for (const RtfElementPtr& child : GetChildren())
        if (const auto* paragraph = RtfCast<C_RtfParagraph>(child))
            paragraph->AppendPlainText(text);
}

void C_RtfCell::WriteProperties(C_RtfSink& sink) const
{
    sink.EmitIndex("clcbpat", mShading);
    sink.EmitWordIf(mVerticalMerge != kSingle, kMerges[mVerticalMerge]);
    sink.EmitWordIf(mAlignment != kTop, kCellAlignments[mAlignment]);
    for (size_t side = 0; side < mMargins.size(); ++side) {
        // Only a negative margin is unset; 0 is a real margin and is written with its unit.
        if (mMargins[side] < 0)
            continue;
        sink.EmitWord(kMargins[side].margin, mMargins[side]);
        sink.EmitWord(kMargins[side].unit, kTwips);
    }
    WriteBorders(sink);
    mKept.Write(sink);
    // This word closes the description of one cell, so all its other properties must stand before
    // it.
    sink.EmitWord("cellx", rightBoundary);
}

void C_RtfCell::WriteContent(C_RtfSink& sink) const
{
    const C_RtfParagraph* before = nullptr;
    for (const RtfElementPtr& child : GetChildren()) {
        const auto* paragraph = RtfCast<const C_RtfParagraph>(child.get());
        if (!paragraph) {
            child->WriteRtf(sink);
        } else {
            // The cell's word may end the last paragraph, which then gets no end of its own.
            const bool isClosing = hasClosingParagraph && child == GetChildren().back();
            if (!sink.isCompact || !before || !paragraph->HasSameProperties(*before))
                paragraph->WriteProperties(sink);
            // If a cell holds two paragraphs with marks, the first is written with its mark and
            // the second without, as an extra one would add an empty paragraph before the cell's
            // end.
            paragraph->WriteBody(sink, paragraph->endsWithMark && !isClosing);
        }
        before = paragraph;
    }
}

void C_RtfCell::WriteRtf(C_RtfSink& sink) const
{
    WriteContent(sink);
    sink.EmitRtfString("\\intbl\\cell\n");
}

int32_t C_RtfNestCell::GetNestingLevel() const
{
    if (nestingLevel >= 0)
        return nestingLevel;
    // Without a level of its own the cell takes that of its first paragraph, or -1 if it has none.
    // The cast is needed because GetFirstParagraph is not const; nothing is changed through it.
    const C_RtfParagraph* paragraph = const_cast<C_RtfNestCell*>(this)->GetFirstParagraph();
    return paragraph ? paragraph->nestingLevel : -1;
}

void C_RtfNestCell::WriteRtf(C_RtfSink& sink) const
{
    WriteContent(sink);
    sink.EmitWord("intbl");
    sink.EmitWord("itap", GetNestingLevel());
    sink.EmitWord("nestcell");
    if (following)
        following->WriteRtf(sink);
    sink.EmitRtfString("\n");
}

// --- Rows -----------------------------------------------------------------------------------------------------------

void C_RtfRow::ReadProperty(const C_RtfControl& word)
{
    // A word listed here bypasses mKept, so its field must also be written in WriteProperties.
    static constexpr struct
    {
        std::string_view word;
        int32_t C_RtfRow::*number;
    } kNumbers[] = {{"trrh", &C_RtfRow::mHeight},
                    {"trleft", &C_RtfRow::mLeftEdge},
                    {"tblindtype", &C_RtfRow::mIndentType},
                    {"tblind", &C_RtfRow::mIndent}};
    const auto number = std::ranges::find_if(kNumbers, [&](const auto& entry) { return word.NameIs(entry.word); });
    if (number != std::end(kNumbers))
        this->*number->number = word.GetParameter();
    else if (word.NameIs("trkeep"))
        mKeepTogether = true;
    else if (word.NameIs("trhdr"))
        mIsHeader = true;
    else
        mKept.Add(word);
}

void C_RtfRow::WriteProperties(C_RtfSink& sink) const
{
    sink.EmitWord("trowd");
    sink.EmitUnless(0, "trrh", mHeight);
    sink.EmitWordIf(mKeepTogether, "trkeep");
    sink.EmitWordIf(mIsHeader, "trhdr");
    WriteBorders(sink);
    // The edge has a special value for unset because 0 is a valid position.
    sink.EmitUnless(S_RtfParagraphFormat::kUnset, "trleft", mLeftEdge);
    sink.EmitIndex("tblindtype", mIndentType);
    sink.EmitIndex("tblind", mIndent);
    mKept.Write(sink);
}

void C_RtfRow::WriteCellProperties(C_RtfSink& sink) const
{
    for (const RtfElementPtr& child : GetChildren()) {
        if (const auto* cell = RtfCast<C_RtfCell>(child)) {
            cell->WriteProperties(sink);
            sink.EmitRtfString("\n");
        }
    }
}

void C_RtfRow::WriteRtf(C_RtfSink& sink) const
{
    WriteProperties(sink);
    sink.EmitRtfString("\n");
    WriteCellProperties(sink);
    WriteContent(sink);
    sink.EmitRtfString("\\row\n");
}

void C_RtfNestRow::WriteRtf(C_RtfSink& sink) const
{
    WriteContent(sink);
    sink.EmitWord("intbl");
    sink.EmitWord("itap", nestingLevel);
    // Two groups are opened. The inner one holds the properties and closes behind nestrow; the
    // outer one also takes in following and closes in the last line, where pard clears the
    // paragraph properties for what comes next.
    sink.EmitRtfString("{{\\*\\nesttableprops");
    WriteProperties(sink);
    sink.EmitRtfString("\n");
    WriteCellProperties(sink);
    sink.EmitRtfString("\\nestrow}");
    if (following)
        following->WriteRtf(sink);
    sink.EmitRtfString("}\\pard\n");
}

void C_RtfRow::AppendPlainText(C_StringU& text) const
{
    for (const RtfElementPtr& child : GetChildren()) {
        if (const auto* cell = RtfCast<C_RtfCell>(child)) {
            cell->AppendPlainText(text);
            // The tab follows every cell, the last one too: cells a and b give "a", tab, "b", tab.
            text.AppendChar(u'\t');
        }
    }
}

void C_RtfRow::SetShading(int32_t colour)
{
    for (const RtfElementPtr& child : GetChildren())
        if (auto* cell = RtfCast<C_RtfCell>(child))
            cell->SetShading(colour);
}

C_RtfParagraph* C_RtfRow::GetFirstParagraph()
{
    for (const RtfElementPtr& child : GetChildren()) {
        // Cells without a paragraph are passed over, so the result may come from a later cell. It
        // is null only if no cell has one.
        auto* cell = RtfCast<C_RtfCell>(child);
        if (C_RtfParagraph* paragraph = cell ? cell->GetFirstParagraph() : nullptr)
            return paragraph;
    }
    return nullptr;
}

void C_RtfRow::SetIndentMm(bool left, double millimetres)
{
    enum { kIndentParagraphs, kMoveLeftEdge, kMoveRowOnly }; // the values of the server's setting
    const int32_t setting = g_ClientSettings.rtfIndentTables;
    if (!left && setting == kMoveRowOnly)
        return;
    // The base class handles right indents, and left ones too if the setting is kIndentParagraphs.
    // Only a left indent under the other two settings moves the row's edge.
    if (!left || setting == kIndentParagraphs) {
        C_RtfComplexStruct::SetIndentMm(left, millimetres);
        return;
    }
    const int32_t next = RtfTwipsOfMm(millimetres);
    // An unset edge counts as 0. Going from 200 to 500 gives a difference of 300, and a boundary
    // at 4000 moves to 4300.
    const int32_t difference = next - (mLeftEdge == S_RtfParagraphFormat::kUnset ? 0 : mLeftEdge);
    if (next == mLeftEdge)
        return;
    // Boundaries are positions and not widths, so all of them must move with the edge for the
    // cells to keep their widths.
    for (const RtfElementPtr& child : GetChildren())
        if (auto* cell = RtfCast<C_RtfCell>(child))
            cell->rightBoundary += difference;
    mLeftEdge = next;
    // The separate indent is dropped, as it would still describe the old position beside the new
    // edge.
    mIndentType = mIndent = -1;
}

} // namespace client
