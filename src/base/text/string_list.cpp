/*
 * Searches, trims, joins and splits lists of narrow, UTF-16 and mixed strings. The two lists of a
 * single encoding build on the shared Split, Join and IndexWhere, so a search gives the first
 * match or -1. The mixed list has no splitting code of its own: it splits into a temporary list of
 * one encoding and takes over the pieces, and it joins through such a list as well.
 */
#include "base/text/string_list.h"

namespace client {

namespace {

// An empty entry is blank, too. Only spaces count, so an entry with a tab is kept.
bool IsBlank(const C_StringA& entry)
{
    return entry.GetView().find_first_not_of(' ') == std::string_view::npos;
}

} // namespace

int32_t C_StringListA::IndexOfNoCase(const C_StringA& string) const
{
    return IndexWhere([&](const C_StringA& entry) { return entry.CompareNoCase(string) == 0; });
}

void C_StringListA::RemoveBlankEntries()
{
    std::erase_if(mEntries, IsBlank);
}

void C_StringListA::TrimTrailingBlankEntries()
{
    while (!mEntries.empty() && IsBlank(mEntries.back()))
        mEntries.pop_back();
}

C_StringA C_StringListA::JoinSemicolonA() const
{
    C_StringA result = Join(";");
    if (!IsEmpty())
        result.AppendChar(';');
    return result;
}

int32_t C_StringList::IndexOfNoCaseU(const C_StringU& string) const
{
    return IndexWhere([&](const C_StringU& entry) { return entry.CompareNoCase(string) == 0; });
}

int32_t C_StringList::IndexOfExactU(const C_StringU& string) const
{
    return IndexWhere([&](const C_StringU& entry) { return entry.Compare(string) == 0; });
}

void C_StringList::SplitLinesU(const C_StringU& text)
{
    const C_StringU keep = text;
    const auto view = keep.GetView();
    // The split drops empty pieces, so the line feeds at the start are counted first and put back
    // as empty entries: "\n\na\n\nb" gives "", "", "a", "b". For a text of line feeds alone, the
    // search returns npos, and the minimum turns it into the length.
    const size_t leading = std::min(view.find_first_not_of(u'\n'), view.size());
    SplitU(keep, u"\n");
    mEntries.insert(mEntries.begin(), leading, C_StringU());
}

C_MultiString C_MultiStringList::JoinLines() const
{
    const bool isWide =
        std::any_of(begin(), end(), [](const C_MultiString& entry) { return entry.GetKind() == C_MultiString::kWide; });
    if (mEntries.empty())
        return {};
    if (!isWide) {
        C_StringListA lines;
        for (const C_MultiString& entry : mEntries)
            lines.Add(entry.GetA());
        return C_MultiString(lines.JoinA("\n"));
    }
    C_StringList lines;
    for (const C_MultiString& entry : mEntries)
        lines.Add(entry.GetU());
    return C_MultiString(lines.JoinLinesU());
}

template <class List> void C_MultiStringList::Take(const List& lines)
{
    // The pieces already lie in a separate list, so the text that was split may be an entry of
    // this one.
    mEntries.clear();
    for (const auto& line : lines)
        mEntries.push_back(C_MultiString(line.GetText())); // keeps empty lines UTF-16
}

void C_MultiStringList::SplitLines(const C_MultiString& text)
{
    C_StringListA narrow;
    C_StringList wide;
    if (text.GetKind() == C_MultiString::kNarrow) {
        narrow.SplitLinesA(text.GetA());
        Take(narrow);
    } else {
        // SplitLinesU would lose the empty lines inside the text.
        wide.SplitAllU(text.GetU(), u"\n");
        Take(wide);
    }
}

void C_MultiStringList::SplitLinesSkipEmpty(const C_MultiString& text)
{
    C_StringListA narrow;
    C_StringList wide;
    if (text.GetKind() == C_MultiString::kNarrow) {
        narrow.SplitA(text.GetA(), "\n");
        Take(narrow);
    } else {
        wide.SplitU(text.GetU(), u"\n");
        Take(wide);
    }
}

} // namespace client
