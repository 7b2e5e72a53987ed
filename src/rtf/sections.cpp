/*
 * Reads one section of an RTF document and writes it back. While isInLayout holds,
 * C_RtfSect::Parse treats words and groups as a description of the pages and puts them into layout
 * or mKept; from the first text on it collects raw children. At the section's end ParseBody parses
 * these children together, while a header or footer is parsed as soon as its group is read and is
 * held apart from the children. The section keeps a reference to the document's header, which must
 * outlive it.
 */
#include "rtf/sections.h"

#include "rtf/document.h"
#include "rtf/group_parser.h"

#include <algorithm>

namespace client {

namespace {

using L = S_RtfPageLayout;

// Words whose parameter goes unchanged into a field of the layout. A word listed here no longer
// reaches mKept, so Write has to emit its field or it is lost.
constexpr struct
{
    std::string_view word;
    int32_t L::*number;
} kSectionNumbers[] = {
    {"pgwsxn", &L::width},           {"pghsxn", &L::height},          {"marglsxn", &L::left},
    {"margrsxn", &L::right},         {"margtsxn", &L::top},           {"margbsxn", &L::bottom},
    {"headery", &L::headerDistance}, {"footery", &L::footerDistance}, {"pgnstarts", &L::firstPageNumber},
    {"cols", &L::columns},           {"colsx", &L::columnSpacing},
};

// The place of a word is its value in Break: sbkpage stands at 2, which is SBK_PAGE. Reading and
// writing both rely on it.
constexpr std::string_view kBreaks[] = {"sbknone", "sbkcol", "sbkpage", "sbkeven", "sbkodd"};

// The place of a name is also its slot in mHeadersAndFooters, so headerf has slot 3 and footer
// slot 4. kWritingOrder and the list in CollectParagraphs count on these places.
constexpr std::string_view kHeadersAndFooters[] = {"header", "headerl", "headerr", "headerf",
                                                   "footer", "footerl", "footerr", "footerf"};
// The order in which they are written: those of the first page, of left and right ones, of all.
constexpr size_t kWritingOrder[] = {3, 1, 2, 0, 7, 5, 6, 4};

} // namespace

// A kind without a case here counts as text, so a new kind of word ends the layout unless it is
// added. Words of kind Other end it only if they are named.
bool IsRtfWordOfText(const C_RtfControl& word)
{
    switch (word.GetKind()) {
    case RtfWordKind::Section:
    case RtfWordKind::Border: // borders of pages
        return false;
    case RtfWordKind::Other:
        return word.NameIs("plain") || word.NameIs("page") || word.NameIs("cell") || word.NameIs("row") ||
               word.NameIs("\n") || word.NameIs("\r");
    default: return true;
    }
}

// --- Pages ----------------------------------------------------------------------------------------------------------

bool S_RtfPageLayout::ReadControl(const C_RtfControl& word)
{
    const auto number =
        std::ranges::find_if(kSectionNumbers, [&](const auto& entry) { return word.NameIs(entry.word); });
    if (number != std::end(kSectionNumbers))
        this->*number->number = word.GetParameter();
    else if (const auto place = std::ranges::find(kBreaks, word.GetName()); place != std::end(kBreaks))
        breakKind = static_cast<Break>(place - std::begin(kBreaks));
    else if (word.NameIs("facingp"))
        hasFacingPages = true;
    else if (word.NameIs("titlepg"))
        hasTitlePage = true;
    else if (word.NameIs("lndscpsxn"))
        isLandscape |= word.IsOn();
    else if (word.NameIs("pgncont"))
        firstPageNumber = -1;
    else
        return word.NameIs("pgnrestart");
    return true;
}

void S_RtfPageLayout::Write(C_RtfSink& sink) const
{
    constexpr S_RtfPageLayout kUpright;
    sink.EmitWordIf(isLandscape, "lndscpsxn");
    sink.EmitWordIf(hasFacingPages, "facingp");
    sink.EmitWordIf(hasTitlePage, "titlepg");
    if (firstPageNumber >= 0) {
        sink.EmitWord("pgnstarts", firstPageNumber);
        // ReadControl accepts this word without storing it, because it follows from
        // firstPageNumber alone.
        sink.EmitWord("pgnrestart");
    }
    if (columns > 1) {
        sink.EmitWord("cols", columns);
        sink.EmitWord("colsx", columnSpacing);
    }
    // A landscape section that still has the default upright size is written turned: 11905 by
    // 16837 becomes pgwsxn16837 and pghsxn11905. Any other size is written as it stands.
    const bool isTurned = isLandscape && width == kUpright.width && height == kUpright.height;
    sink.EmitWord("pgwsxn", isTurned ? height : width);
    sink.EmitWord("pghsxn", isTurned ? width : height);
    sink.EmitWord("marglsxn", left);
    sink.EmitWord("margrsxn", right);
    sink.EmitWord("margtsxn", top);
    sink.EmitWord("margbsxn", bottom);
    sink.EmitWord("headery", headerDistance);
    sink.EmitWord("footery", footerDistance);
    sink.EmitWord(kBreaks[breakKind]);
}

// --- Reading --------------------------------------------------------------------------------------------------------

C_RtfSect::C_RtfSect(const C_RtfDocHeader& header)
    : layout(header.layout)
    , mHeader(header)
{
}

void C_RtfSect::ResetLayout()
{
    layout = mHeader.layout;
}

void C_RtfSect::ReadControl(const C_RtfControl& word)
{
    if (word.NameIs("sectd")) // this word may stand behind a header
        ResetLayout();
    else if (!layout.ReadControl(word))
        mKept.push_back(word.Clone());
}

bool C_RtfSect::IsHeaderOrFooter(std::string_view name)
{
    return std::ranges::count(kHeadersAndFooters, name) > 0;
}

// Returns whether what follows still belongs to the layout of the pages. The text begins with the first group that
// belongs to neither the pages nor the file.
bool C_RtfSect::TakeGroup(std::unique_ptr<C_RtfGroup> group, bool isInLayout)
{
    // These concern the whole file, so they are kept even if they stand amid the text, and they do
    // not end the layout.
    static constexpr std::string_view kGroupsOfFile[] = {"themedata", "colorschememapping", "datastore",
                                                         "latentstyles"};
    const std::string_view name = group->DestinationName();
    // A bookmark or field is part of the text even when it comes first, so it starts the body
    // instead of going to mKept.
    const bool belongsToPages = isInLayout && group->IsKeptDestination() && name != "bkmkstart" && name != "field";
    if (IsHeaderOrFooter(name)) {
        ReadHeaderOrFooter(*group);
        return isInLayout;
    }
    if (belongsToPages || std::ranges::count(kGroupsOfFile, name) > 0) {
        mKept.push_back(std::move(group));
        return isInLayout;
    }
    AppendChild(std::move(group));
    return false;
}

bool C_RtfSect::Parse(C_RtfInput& input)
{
    bool isInLayout = true;
    input.isOk = true;
    while (true) {
        while (isInLayout && (input.Skip(" ") || input.Skip("\r") || input.Skip("\n")))
            ;
        if (const std::string_view text = ReadRawText(input); !text.empty()) {
            AppendChild(std::make_unique<C_RtfText>(text));
            isInLayout = false;
        }
        if (!input.isOk)
            return false;
        if (input.IsAtEnd())
            return input.FailAtEnd();
        // The brace is only looked at, not stepped over, so the caller still finds it.
        if (input.Peek() == '}') {
            ParseBody();
            return true;
        }
        if (input.Peek() == '\\') {
            std::unique_ptr<C_RtfControl> word = C_RtfControl::Parse(input);
            if (!word)
                return false;
            if (word->NameIs("sect")) {
                // This is looked up before ParseBody, while the children are still raw words:
                // Text\par\sect gives true, Text\sect gives false.
                const auto* last = GetChildAs<C_RtfControl>(-1);
                endsWithItsText = last && last->NameIs("par");
                ParseBody();
                return true;
            }
            // This goes one way only: once text has begun, later words become children too, even
            // those about pages.
            isInLayout = isInLayout && !IsRtfWordOfText(*word);
            if (isInLayout)
                ReadControl(*word);
            else
                AppendChild(std::move(word));
            continue;
        }
        ++input.place;
        auto group = std::make_unique<C_RtfGroup>();
        bool hasSectionBreak = false;
        const bool isWhole = group->ReadRaw(input, hasSectionBreak);
        // The group is handed over before isWhole is checked, so what was read of a broken group
        // stays in the section.
        isInLayout = TakeGroup(std::move(group), isInLayout);
        if (!isWhole)
            return false;
        if (hasSectionBreak) {
            ParseBody();
            return true;
        }
    }
}

void C_RtfSect::ReadHeaderOrFooter(C_RtfGroup& group)
{
    // The name must be in the list, as TakeGroup has checked; otherwise the place would lie behind
    // the end of the array.
    const auto place = static_cast<size_t>(std::ranges::find(kHeadersAndFooters, group.DestinationName()) -
                                           std::begin(kHeadersAndFooters));
    group.DeleteLeading(0);
    C_RtfGroupParser parser({mHeader.styles.get(), this, mHeader.HasWord("widowctrl")});
    parser.ParseGroup(group);
    // A second group of the same name replaces the first. The new object holds only a view of its
    // name, so it gets the one from the constant table, which outlives the group.
    mHeadersAndFooters[place] = std::make_unique<C_RtfHeaderOrFooter>(this, kHeadersAndFooters[place]);
    mHeadersAndFooters[place]->AppendChildren(parser.TakeResult(RtfRest::AsParagraph));
}

void C_RtfSect::ParseBody()
{
    C_RtfGroupParser parser({mHeader.styles.get(), this, mHeader.HasWord("widowctrl")});
    parser.ParseGroup(*this);
    AppendChildren(parser.TakeResult(RtfRest::AsParagraph));
}

// --- Headers and footers --------------------------------------------------------------------------------------------

void C_RtfHeaderOrFooter::WriteRtf(C_RtfSink& sink) const
{
    sink.EmitRtfString("{");
    sink.EmitWord(mName);
    WriteContent(sink);
    sink.EmitRtfString("}");
}

void C_RtfSect::GetHeadersAndFooters(T_PtrArray<C_RtfHeaderOrFooter>& stories) const
{
    for (const auto& story : mHeadersAndFooters)
        if (story)
            stories.Add(story.get());
}

void C_RtfSect::DeleteHeadersAndFooters()
{
    mHeadersAndFooters = {};
}

void C_RtfSect::CollectParagraphs(T_PtrArray<C_RtfParagraph>& paragraphs)
{
    // Headers and footers are not among the children, so they are visited separately, behind the
    // body.
    C_RtfGroup::CollectParagraphs(paragraphs);
    for (const size_t place : {0, 3, 1, 2, 4, 7, 5, 6})
        if (mHeadersAndFooters[place])
            mHeadersAndFooters[place]->CollectParagraphs(paragraphs);
}

void C_RtfSect::ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change)
{
    C_RtfGroup::ChangeFont(fonts, change);
    for (const auto& story : mHeadersAndFooters)
        if (story)
            story->ChangeFont(fonts, change);
}

// --- Writing --------------------------------------------------------------------------------------------------------

void C_RtfSect::WriteRtf(C_RtfSink& sink) const
{
    // This word comes first because reading it resets the layout and would undo the words before
    // it.
    sink.EmitWord("sectd");
    layout.Write(sink);
    WriteElements(mKept, sink);
    for (const size_t place : kWritingOrder)
        if (mHeadersAndFooters[place])
            mHeadersAndFooters[place]->WriteRtf(sink);
    sink.EmitRtfString("\n");
    const C_RtfParagraph* before = nullptr;
    for (const RtfElementPtr& child : GetChildren()) {
        const auto* paragraph = RtfCast<const C_RtfParagraph>(child.get());
        // In compact output a paragraph like the one before goes without its properties. After a
        // child that is no paragraph, before is null, so the next paragraph is written in full.
        if (sink.isCompact && paragraph && before && paragraph->HasSameProperties(*before))
            paragraph->WriteBody(sink, paragraph->endsWithMark);
        else
            child->WriteRtf(sink);
        before = paragraph;
    }
}

} // namespace client
