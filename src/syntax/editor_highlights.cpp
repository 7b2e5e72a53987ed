// What an editor highlights while the caret is at a word: its partner brace, the same word elsewhere, and the keywords
// of its block. All of it is found before the window is painted.
#include "syntax/syntax_editor.h"

#include "base/process/registry_access.h"
#include "syntax/block_keywords.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

constexpr char16_t kBraceSetting[] = u"3\\BraceHighlightIsEnabled";
constexpr int kJavaScriptNumber = 7;

constexpr bool IsIdentifierCharacter(char c)
{
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

// Adds the places of a word to the list until this has `most` entries.
void FindWords(std::string_view text, intptr_t offset, std::string_view word, bool isWhole, size_t most,
               std::vector<S_EditorRange>& places)
{
    // For a hit at place 0 the search below passes 0 - 1, which wraps round to the largest size_t
    // and so counts as an edge, as does the end of the text.
    const auto IsEdge = [text](size_t place) {
        return place >= text.size() || C_SyntaxEditor::IsWordBreak(text[place], false);
    };
    const char* next = text.data();
    const char* const end = text.data() + text.size();
    // The limit counts what is already in the list. The word must not be empty, or the search
    // would not move on; FindOccurrences() asks for at least two bytes.
    while (places.size() < most) {
        const auto* found =
            static_cast<const char*>(memmem(next, static_cast<size_t>(end - next), word.data(), word.size()));
        if (!found)
            return;
        const auto place = static_cast<size_t>(found - text.data());
        if (!isWhole || (IsEdge(place - 1) && IsEdge(place + word.size()))) {
            const intptr_t begin = offset + static_cast<intptr_t>(place);
            places.push_back({begin, begin + static_cast<intptr_t>(word.size())});
        }
        // Hits do not overlap: aa is found in aaaa at 0 and 2, not at 1.
        next = found + word.size();
    }
}

} // namespace

bool C_SyntaxEditor::IsWordBreak(char character, bool onlyBlanks)
{
    // Takes in the blank and the control characters below it. Without the cast, bytes above 127
    // would be negative where char is signed, and would count as blanks.
    if (static_cast<unsigned char>(character) < 33)
        return true;
    // Characters such as = and - are not in the list, so a-b is one word while a.b is two.
    return !onlyBlanks && std::string_view("\"#'()*+,.:;[]{}~").find(character) != std::string_view::npos;
}

// --- Words ----------------------------------------------------------------------------------------------------------

S_EditorRange C_SyntaxEditor::GetLineOf(intptr_t position) const
{
    const auto line = static_cast<uintptr_t>(Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(position)));
    return {Call(SCI_POSITIONFROMLINE, line), Call(SCI_GETLINEENDPOSITION, line)};
}

// Grows the word from the position to both sides, within its line. In x foo(bar) with the position
// inside bar, the result is bar, or foo(bar) if only blanks break words. Between two breaks it is
// empty.
S_EditorRange C_SyntaxEditor::GetWordBefore(intptr_t position, bool onlyBlanks) const
{
    const S_EditorRange line = GetLineOf(position);
    const std::string_view text = GetBytes(line);
    const auto IsBreak = [&](intptr_t place) {
        return IsWordBreak(text[static_cast<size_t>(place - line.begin)], onlyBlanks);
    };
    // The position can lie behind the end of the line, between the two characters of a line break.
    const intptr_t middle = std::clamp(position, line.begin, line.end);
    S_EditorRange word{middle, middle};
    while (word.begin > line.begin && !IsBreak(word.begin - 1))
        --word.begin;
    while (word.end < line.end && !IsBreak(word.end))
        ++word.end;
    return word;
}

// Returns the letters, digits and underscores around a place.
S_EditorRange C_SyntaxEditor::GetIdentifierAt(intptr_t position) const
{
    const S_EditorRange line = GetLineOf(position);
    const std::string_view text = GetBytes(line);
    auto begin = static_cast<size_t>(std::clamp(position, line.begin, line.end) - line.begin);
    size_t end = begin;
    while (begin > 0 && IsIdentifierCharacter(text[begin - 1]))
        --begin;
    while (end < text.size() && IsIdentifierCharacter(text[end]))
        ++end;
    return {line.begin + static_cast<intptr_t>(begin), line.begin + static_cast<intptr_t>(end)};
}

// Returns the identifier at a place, or else the last one before it in the same line.
S_EditorRange C_SyntaxEditor::GetNearestIdentifier(intptr_t position) const
{
    const S_EditorRange line = GetLineOf(position);
    S_EditorRange identifier = GetIdentifierAt(position);
    // Steps back until an identifier touches the place: with the position two blanks after a name,
    // the result is that name. If the line has none up to there, the result is empty.
    while (identifier.IsEmpty() && position > line.begin)
        identifier = GetIdentifierAt(--position);
    return identifier;
}

// Shown lines and document lines differ when text is folded or wrapped, so both ends are
// translated. The extra line takes in one that is only partly seen at the bottom. Folded lines
// between the ends belong to the range too.
S_EditorRange C_SyntaxEditor::GetVisibleLines() const
{
    const intptr_t top = Call(SCI_GETFIRSTVISIBLELINE);
    const auto LineAt = [this](intptr_t shown) {
        return static_cast<uintptr_t>(Call(SCI_DOCLINEFROMVISIBLE, static_cast<uintptr_t>(shown)));
    };
    return {Call(SCI_POSITIONFROMLINE, LineAt(top)),
            Call(SCI_GETLINEENDPOSITION, LineAt(top + Call(SCI_LINESONSCREEN) + 1))};
}

// --- What stands out ------------------------------------------------------------------------------------------------

void C_SyntaxEditor::SetBraceHighlight(bool on)
{
    mHighlightsBraces = on;
    RegWriteDwordValue(kBraceSetting, kUserSettings, on);
    UpdateBraceHighlight();
}

void C_SyntaxEditor::ReadBraceSetting()
{
    mHighlightsBraces = RegReadDwordValue(kUserSettings, kBraceSetting) != 0;
}

void C_SyntaxEditor::UpdateBraceHighlight()
{
    if (!mIsScript)
        return;
    constexpr auto kNone = static_cast<uintptr_t>(-1);
    const auto caret = static_cast<uintptr_t>(Call(SCI_GETCURRENTPOS));
    // Scintilla looks at the character after the caret, and gives -1 both for a brace without a
    // partner and for a character that is no brace. The test below tells the two apart.
    const intptr_t partner = mHighlightsBraces ? Call(SCI_BRACEMATCH, caret) : -1;
    const auto character = static_cast<char>(Call(SCI_GETCHARAT, caret));
    const bool isAlone = mHighlightsBraces && partner < 0 && character &&
                         std::string_view("()<>[]{}").find(character) != std::string_view::npos;
    // A bad light at -1 takes away the earlier highlight of either kind, so switching the setting
    // off also clears the text.
    if (partner >= 0)
        Call(SCI_BRACEHIGHLIGHT, caret, partner);
    else
        Call(SCI_BRACEBADLIGHT, isAlone ? caret : kNone);
}

// Returns only occurrences that can be seen, and nothing if the word stands only once in the whole text.
std::vector<S_EditorRange> C_SyntaxEditor::FindOccurrences() const
{
    constexpr size_t kShortest = 2;
    const S_EditorRange selection = GetSelection();
    const S_EditorRange word = GetWordBefore(selection.begin, false);
    // Without a selection the whole word at the caret is sought; a selected text is also found
    // inside longer words.
    const bool isWhole = selection.IsEmpty();
    const std::string wanted(GetBytes(isWhole ? word : selection));
    if (word.IsEmpty() || wanted.size() < kShortest || wanted.find('\n') != std::string::npos)
        return {};
    const S_EditorRange visible = GetVisibleLines();
    std::vector<S_EditorRange> places;
    FindWords(GetBytes(visible), visible.begin, wanted, isWhole, SIZE_MAX, places);
    // None or several places settle the matter. Only a single visible one needs the search through
    // the rest of the text.
    if (places.size() != 1)
        return places;
    std::vector<S_EditorRange> others = places;
    const std::string_view text = GetBytes();
    // The list starts with the visible place, so a limit of 2 stops at the first other one. If
    // that is found below, the search above ends at once. The visible range begins and ends with
    // whole lines, so cutting the text there splits no word.
    FindWords(text.substr(static_cast<size_t>(visible.end)), visible.end, wanted, isWhole, 2, others);
    FindWords(text.substr(0, static_cast<size_t>(visible.begin)), 0, wanted, isWhole, 2, others);
    return others.size() > 1 ? places : std::vector<S_EditorRange>();
}

void C_SyntaxEditor::UpdateHighlights()
{
    if (!mIsScript && mLanguage != kJavaScriptNumber)
        return;
    // Starts out empty and is handed over in any case, so the component also learns when there is
    // nothing to highlight.
    S_Highlights highlights;
    highlights.occurrences = FindOccurrences();
    const S_EditorRange identifier = GetNearestIdentifier(Call(SCI_GETCURRENTPOS));
    if (mLanguage != kJavaScriptNumber && GetSelection().IsEmpty() && IsBlockKeyword(GetBytes(identifier))) {
        const auto IsCode = [this](size_t place) {
            constexpr intptr_t kOtherStyles[] = {1, 3, 4, 15, 16, 18, 19}; // comments, texts, and highlighted ones
            return std::ranges::find(kOtherStyles, Call(SCI_GETSTYLEAT, place)) == std::end(kOtherStyles);
        };
        const S_KeywordBlock block = FindKeywordBlock(GetBytes(), static_cast<size_t>(identifier.begin), IsCode);
        for (const S_KeywordBlock::S_Word& keyword : block.words)
            highlights.block.push_back({static_cast<intptr_t>(keyword.begin), static_cast<intptr_t>(keyword.end)});
        highlights.isBlockComplete = block.isComplete;
    }
    mComponent->SetHighlights(highlights);
}

} // namespace client
