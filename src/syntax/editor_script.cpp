// What helps the user to write scripts: comments, completion, partner braces.
#include "syntax/syntax_editor.h"

#include <algorithm>

namespace client {

namespace {

// Only ASCII letters change. The bytes of longer UTF-8 characters lie outside A to Z and pass
// unchanged, so words that differ only in the case of an accented letter stay different.
constexpr char LowerLetter(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}

// Ignores the case of ASCII letters. A text shorter than the prefix fails, because the two lengths
// then differ.
bool BeginsWith(std::string_view text, std::string_view prefix)
{
    return std::ranges::equal(text.substr(0, prefix.size()), prefix, {}, LowerLetter, LowerLetter);
}

} // namespace

void C_SyntaxEditor::ToggleLineComment()
{
    if (IsReadOnly())
        return;
    const S_EditorRange selection = GetSelection();
    const intptr_t first = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(selection.begin));
    const intptr_t last = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(selection.end));
    // The first line decides for all. So comments inside a block are still there when the block is switched on again.
    const bool isComment = GetLineText(first).starts_with('#');
    // The lines begin at or before the end of the selection, so the caret shifts by each change in
    // length.
    intptr_t caret = selection.end;
    Call(SCI_BEGINUNDOACTION);
    for (intptr_t line = first; line <= last; ++line) {
        // Asked anew for each line, since the replacements before it have moved the positions.
        const intptr_t begin = Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(line));
        const intptr_t end = Call(SCI_GETLINEENDPOSITION, static_cast<uintptr_t>(line));
        // A copy, because GetBytes gives a view into the component's own memory, which the
        // replacement changes.
        const std::string text(GetBytes().substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)));
        std::string changed;
        if (isComment) {
            const size_t sign = text.find_first_not_of(" \t");
            if (sign == std::string::npos || text[sign] != '#')
                continue;
            // The blanks before the sign go too: "  # go" becomes "go".
            changed = text.substr(sign + 1);
            if (changed.starts_with(' '))
                changed.erase(0, 1);
            // Empty lines are skipped when comments are switched on, so the blank lets this line
            // get its sign back.
            if (changed.empty())
                changed = " ";
        } else {
            if (text.empty())
                continue;
            changed = "# " + text;
        }
        caret += static_cast<intptr_t>(changed.size()) - static_cast<intptr_t>(text.size());
        Call(SCI_SETTARGETRANGE, static_cast<uintptr_t>(begin), end);
        CallText(SCI_REPLACETARGET, changed, changed.size());
    }
    Call(SCI_ENDUNDOACTION);
    // With the caret at the start of "# go", taking away two bytes would put it on the line above,
    // hence the lower bound.
    Call(SCI_GOTOPOS,
         static_cast<uintptr_t>(std::max(caret, Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(last)))));
}

void C_SyntaxEditor::CompleteWord()
{
    if (!GetSelection().IsEmpty() || IsReadOnly())
        return;
    const S_EditorRange identifier = GetNearestIdentifier(Call(SCI_GETCURRENTPOS));
    const std::string word(GetBytes(identifier));
    // The user can't change identifiers of the server.
    if (word.empty() || !GetIdentifierMarkAt(identifier.begin).IsEmpty())
        return;

    // The list is kept while the word starts at the same place and still begins with the letters
    // first typed. A completion that the last call put in fulfils this, so calling again walks
    // through the list: with pr, print and proc in the text, "pr" becomes print, proc, pr and then
    // print again.
    if (mCompletions.empty() || mCompletionStart != identifier.begin || !BeginsWith(word, mCompletionPrefix)) {
        mCompletionPrefix = word;
        mCompletions.clear();
        const std::string text = GetTextWithoutIdentifiers();
        constexpr std::string_view kSeparators = " \t\n\r,+-*/(){}[];:.|<>";
        for (size_t place = 0; place < text.size();) {
            const size_t next = std::min(text.find_first_of(kSeparators, place), text.size());
            // Two separators in a row give an empty token, which drops out because the word is not
            // empty here.
            if (const auto token = std::string_view(text).substr(place, next - place); BeginsWith(token, word))
                mCompletions.emplace_back(token);
            place = next + 1;
        }
        const auto IsLess = [](const std::string& one, const std::string& other) {
            return std::ranges::lexicographical_compare(one, other, {}, LowerLetter, LowerLetter);
        };
        // The sort is stable, so std::unique keeps the spelling that comes first in the text when
        // words differ only in case.
        std::ranges::stable_sort(mCompletions, IsLess);
        const auto isSame = [](const std::string& one, const std::string& other) {
            return std::ranges::equal(one, other, {}, LowerLetter, LowerLetter);
        };
        mCompletions.erase(std::unique(mCompletions.begin(), mCompletions.end(), isSame), mCompletions.end());
        mNextCompletion = 1; // the first completion is the word itself
    }
    if (mNextCompletion >= mCompletions.size())
        mNextCompletion = 0;
    if (mCompletions.empty())
        return;
    mCompletionStart = identifier.begin;
    SetSelection(identifier);
    CallText(SCI_REPLACESEL, mCompletions[mNextCompletion++]);
}

void C_SyntaxEditor::GoToMatchingBrace()
{
    constexpr std::string_view kOpening = "(<[{";
    constexpr std::string_view kClosing = ")>]}";
    if (!GetSelection().IsEmpty())
        return;
    const std::string_view text = GetBytes();
    const auto caret = static_cast<size_t>(Call(SCI_GETCURRENTPOS));
    const char after = caret < text.size() ? text[caret] : '\0';
    const char before = caret > 0 ? text[caret - 1] : '\0';
    const auto IsOneOf = [](std::string_view set, char c) { return c && set.find(c) != std::string_view::npos; };
    size_t place = caret;
    // An opening brace behind the caret wins, then either kind in front of it, then a closing one
    // behind it.
    if (!IsOneOf(kOpening, after)) {
        if (IsOneOf(kOpening, before) || IsOneOf(kClosing, before))
            --place;
        else if (!IsOneOf(kClosing, after))
            return;
    }
    const char brace = text[place];
    const bool isOpening = IsOneOf(kOpening, brace);
    // Both strings must list the pairs in the same order.
    const char partner = isOpening ? kClosing[kOpening.find(brace)] : kOpening[kClosing.find(brace)];
    int level = 1;
    // Only braces of the same kind count. In "(a(b)c)" the level goes 1, 2, 1, 0 and the partner
    // is at place 6. Backwards, the comparison comes before the decrement, so place 0 is examined
    // too.
    while (isOpening ? ++place < text.size() : place-- > 0) {
        level += (text[place] == brace) - (text[place] == partner);
        if (level == 0) {
            // The caret lands outside the pair, at 7 in that example, and from there the next call
            // leads back to 0.
            Call(SCI_GOTOPOS, place + (isOpening ? 1 : 0));
            return;
        }
    }
}

} // namespace client
