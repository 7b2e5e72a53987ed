#include "base/string_list.h"

namespace client {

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
        return C_MultiString(lines.JoinLines());
    }
    C_StringList lines;
    for (const C_MultiString& entry : mEntries)
        lines.Add(entry.GetU());
    return C_MultiString(lines.JoinLines());
}

void C_MultiStringList::SplitLines(const C_MultiString& text)
{
    SplitInto(text, true);
}

void C_MultiStringList::SplitLinesSkipEmpty(const C_MultiString& text)
{
    SplitInto(text, false);
}

void C_MultiStringList::SplitInto(const C_MultiString& text, bool withEmpty)
{
    const C_MultiString keep = text;
    mEntries.clear();
    const auto take = [&](const auto& string, const auto* lineFeed) {
        T_StringList<std::decay_t<decltype(string)>> lines;
        if (withEmpty)
            lines.SplitAll(string, lineFeed);
        else
            lines.Split(string, lineFeed);
        for (const auto& line : lines)
            mEntries.push_back(
                C_MultiString(line.GetText())); // from a plain text, so that an empty line keeps its kind
    };
    if (keep.GetKind() == C_MultiString::kNarrow)
        take(keep.GetA(), "\n");
    else
        take(keep.GetU(), u"\n");
}

} // namespace client
