// Texts going in and out of an editor, searching, and what scripts are helped with while they are written.
#include "syntax/syntax_editor.h"

#include "platform/system/code_pages.h"

#include <algorithm>

namespace client {

namespace {

constexpr size_t kIdentifierLength = 34; // a paragraph sign and 32 digits
constexpr std::string_view kDegree = "\xC2\xB0";
enum : intptr_t { kIdentifier = 9, kHiddenIdentifier = 10, kName = 11, kNameInComment = 19 }; // styles

std::string ToUtf8(const C_StringU& text)
{
    return Utf8FromWide(text.GetView());
}

void ReplaceEvery(std::string& text, std::string_view wanted, std::string_view by)
{
    if (wanted.empty())
        return;
    for (size_t place = text.find(wanted); place != std::string::npos; place = text.find(wanted, place + by.size()))
        text.replace(place, wanted.size(), by);
}

constexpr bool IsIdentifierCharacter(char c)
{
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

constexpr char Lower(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}

bool BeginsWith(std::string_view text, std::string_view prefix)
{
    return text.size() >= prefix.size() && std::ranges::equal(text.substr(0, prefix.size()), prefix, {}, Lower, Lower);
}

std::string Trim(std::string text)
{
    const size_t end = text.find_last_not_of(" \t\r\n") + 1;
    text.resize(end);
    return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}

} // namespace

// --- In and out -----------------------------------------------------------------------------------------------------

std::string_view C_SyntaxEditor::GetBytes() const
{
    const auto* text = reinterpret_cast<const char*>(Call(SCI_GETCHARACTERPOINTER));
    return text ? std::string_view(text, static_cast<size_t>(Call(SCI_GETLENGTH))) : std::string_view();
}

std::string C_SyntaxEditor::ToExport(std::string text) const
{
    for (const std::string& form : mDisplayForms)
        ReplaceEvery(text, form, std::string_view(form).substr(0, kIdentifierLength));
    return text;
}

void C_SyntaxEditor::SetText(const C_MultiString& text, const std::vector<C_MultiString>& elements)
{
    std::string bytes = ToUtf8(text.GetU());
    mDisplayForms.clear();
    for (const C_MultiString& element : elements) {
        std::string form = ToUtf8(element.GetU());
        if (!mIsScript || form.size() <= kIdentifierLength)
            continue;
        const std::string identifier = form.substr(0, kIdentifierLength);
        form.insert(kIdentifierLength, kDegree);
        form += kDegree;
        for (const std::string_view lineEnd : {"^n", "\r\n", "\n"})
            ReplaceEvery(form, lineEnd, " ");
        ReplaceEvery(bytes, identifier, form);
        mDisplayForms.push_back(std::move(form));
    }

    const bool isReadOnly = IsReadOnly();
    const intptr_t topLine = Call(SCI_GETFIRSTVISIBLELINE);
    const std::vector<S_RememberedLine> marks = RememberMarks();
    SetReadOnly(false);
    mMarkedWord.clear();
    CallText(SCI_SETTEXT, bytes);
    SetReadOnly(isReadOnly);
    RestoreMarks(marks);
    Call(SCI_SETFIRSTVISIBLELINE, static_cast<uintptr_t>(topLine));
    UpdateLineNumberWidth();
    mIsModified = false;
}

C_StringU C_SyntaxEditor::GetTextU() const
{
    std::string text = ToExport(std::string(GetBytes()));
    ReplaceEvery(text, "\r\n", "\n");
    return C_StringU(WideFromUtf8(text));
}

int32_t C_SyntaxEditor::CharIndexFromPosition(intptr_t position) const
{
    const std::string_view text = GetBytes();
    const std::string_view before = text.substr(0, static_cast<size_t>(std::max<intptr_t>(position, 0)));
    if (!mDisplayForms.empty())
        return static_cast<int32_t>(WideFromUtf8(ToExport(std::string(before))).size());
    int32_t units = 0;
    for (const char byte : before) {
        const auto value = static_cast<unsigned char>(byte);
        units += (value < 0x80 || value >= 0xC0) + (value >= 0xF0);
    }
    return units;
}

intptr_t C_SyntaxEditor::PositionFromCharIndex(int32_t index) const
{
    if (index <= 0)
        return 0;
    const std::string_view text = GetBytes();
    size_t place = 0;
    for (int32_t units = 0; place < text.size() && units < index;) {
        // What an identifier is called is no part of the text.
        const auto form = std::ranges::find_if(
            mDisplayForms, [&](const std::string& entry) { return text.compare(place, entry.size(), entry) == 0; });
        if (form != mDisplayForms.end()) {
            constexpr auto kUnits = static_cast<int32_t>(kIdentifierLength) - 1; // the sign is one
            units += kUnits;
            place += form->size();
            continue;
        }
        const auto lead = static_cast<unsigned char>(text[place]);
        place += lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
        units += lead >= 0xF0 ? 2 : 1;
    }
    return static_cast<intptr_t>(std::min(place, text.size()));
}

// --- Selection ------------------------------------------------------------------------------------------------------

S_EditorRange C_SyntaxEditor::GetSelection() const
{
    return {Call(SCI_GETSELECTIONSTART), Call(SCI_GETSELECTIONEND)};
}

void C_SyntaxEditor::SetSelection(S_EditorRange range)
{
    Call(SCI_SETSEL, static_cast<uintptr_t>(range.begin), range.end);
}

C_StringU C_SyntaxEditor::GetSelectedTextU() const
{
    const S_EditorRange range = GetSelection();
    return C_StringU(WideFromUtf8(ToExport(std::string(
        GetBytes().substr(static_cast<size_t>(range.begin), static_cast<size_t>(range.end - range.begin))))));
}

S_EditorRange C_SyntaxEditor::FindWord(intptr_t position) const
{
    const std::string_view text = GetBytes();
    const auto IsBreak = [&text](intptr_t place) {
        const auto byte = static_cast<unsigned char>(text[static_cast<size_t>(place)]);
        return byte < 33 ||
               std::string_view("\"#'()*+,.:;[]{}~").find(static_cast<char>(byte)) != std::string_view::npos;
    };
    const auto length = static_cast<intptr_t>(text.size());
    S_EditorRange word{std::clamp<intptr_t>(position, 0, length), std::clamp<intptr_t>(position, 0, length)};
    while (word.begin > 0 && !IsBreak(word.begin - 1))
        --word.begin;
    while (word.end < length && !IsBreak(word.end))
        ++word.end;
    return word;
}

C_StringU C_SyntaxEditor::GetSearchWord() const
{
    if (!GetSelection().IsEmpty())
        return GetSelectedTextU();
    const S_EditorRange word = FindWord(Call(SCI_GETCURRENTPOS));
    return C_StringU(
        WideFromUtf8(GetBytes().substr(static_cast<size_t>(word.begin), static_cast<size_t>(word.end - word.begin))));
}

void C_SyntaxEditor::ReplaceSelectionU(const C_StringU& text)
{
    CallText(SCI_REPLACESEL, ToUtf8(text));
}

POINT C_SyntaxEditor::GetCaretPoint() const
{
    const intptr_t caret = Call(SCI_GETSELECTIONEND);
    return {static_cast<LONG>(Call(SCI_POINTXFROMPOSITION, 0, caret)),
            static_cast<LONG>(Call(SCI_POINTYFROMPOSITION, 0, caret))};
}

// --- State ----------------------------------------------------------------------------------------------------------

static constexpr int32_t kStateMark = 0x37320137;

void C_SyntaxEditor::WriteState(C_Buffer& record) const
{
    record.WriteInt32(kStateMark);
    record.WriteInt32(1); // version
    record.WriteStringAutoU(GetTextU(), true);
    for (int count = 0; count < 5; ++count) // steps to undo, and where among them the user stands: none go along
        record.WriteInt32(0);
}

void C_SyntaxEditor::ReadState(C_Buffer& record, const std::vector<C_MultiString>& elements)
{
    C_Buffer state;
    if (record.ReadSubBuffer(state) && state.ReadInt32Or(0) == kStateMark) {
        C_MultiString text;
        state.ReadInt32Or(0);
        if (state.ReadMultiString(text)) {
            SetText(text, elements);
            Call(SCI_EMPTYUNDOBUFFER);
        }
    }
    C_MultiString newer;
    if (record.ReadBoolOr(false) && record.ReadMultiString(newer))
        SetText(newer, elements);
}

// --- Searching ------------------------------------------------------------------------------------------------------

std::optional<S_EditorRange> C_SyntaxEditor::SearchIn(const std::string& text, intptr_t from, intptr_t to) const
{
    Call(SCI_SETTARGETRANGE, static_cast<uintptr_t>(from), to);
    if (text.empty() || CallText(SCI_SEARCHINTARGET, text, text.size()) < 0)
        return std::nullopt;
    return S_EditorRange{Call(SCI_GETTARGETSTART), Call(SCI_GETTARGETEND)};
}

bool C_SyntaxEditor::Find(const S_Search& search, bool backwards)
{
    mLastSearch = search;
    OnSearched(search);
    const std::string text = ToUtf8(search.text);
    const intptr_t length = Call(SCI_GETLENGTH);
    const S_EditorRange selection = GetSelection();
    const bool isAtHit = IsSelected(search);
    Call(SCI_SETSEARCHFLAGS,
         (search.matchesCase ? SCFIND_MATCHCASE : 0u) | (search.isWholeWord ? SCFIND_WHOLEWORD : 0u));
    std::optional<S_EditorRange> found;
    if (backwards) {
        found = SearchIn(text, isAtHit ? selection.begin : selection.end, 0);
        if (!found)
            found = SearchIn(text, length, 0);
    } else {
        found = SearchIn(text, isAtHit ? selection.end : selection.begin, length);
        if (!found)
            found = SearchIn(text, 0, length);
    }
    if (!found)
        return false;
    Call(SCI_ENSUREVISIBLEENFORCEPOLICY,
         static_cast<uintptr_t>(Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(found->begin))));
    SetSelection(*found);
    Call(SCI_SCROLLCARET);
    return true;
}

bool C_SyntaxEditor::FindNext(const S_Search& search)
{
    return Find(search, false);
}

bool C_SyntaxEditor::FindPrevious(const S_Search& search)
{
    return Find(search, true);
}

bool C_SyntaxEditor::IsSelected(const S_Search& search) const
{
    const C_StringU selected = GetSelectedTextU();
    if (selected.IsEmpty())
        return false;
    return search.matchesCase ? selected.GetView() == search.text.GetView() : selected.CompareNoCase(search.text) == 0;
}

int32_t C_SyntaxEditor::ReplaceAll(const S_Search& search, const C_StringU& by, std::optional<S_EditorRange> range)
{
    const std::string wanted = ToUtf8(search.text);
    const std::string replacement = ToUtf8(by);
    const bool keepsSelection = range && *range == GetSelection();
    S_EditorRange rest = range.value_or(S_EditorRange{0, Call(SCI_GETLENGTH)});
    const intptr_t begin = rest.begin;
    Call(SCI_SETSEARCHFLAGS,
         (search.matchesCase ? SCFIND_MATCHCASE : 0u) | (search.isWholeWord ? SCFIND_WHOLEWORD : 0u));
    int32_t count = 0;
    Call(SCI_BEGINUNDOACTION);
    while (const auto found = SearchIn(wanted, rest.begin, rest.end)) {
        CallText(SCI_REPLACETARGET, replacement, replacement.size());
        const auto length = static_cast<intptr_t>(replacement.size());
        rest.begin = found->begin + length;
        rest.end += length - (found->end - found->begin);
        ++count;
    }
    Call(SCI_ENDUNDOACTION);
    if (keepsSelection)
        SetSelection({begin, rest.end});
    return count;
}

// --- Scripts --------------------------------------------------------------------------------------------------------

std::string C_SyntaxEditor::GetLineText(intptr_t line) const
{
    const intptr_t begin = Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(line));
    const intptr_t end = Call(SCI_GETLINEENDPOSITION, static_cast<uintptr_t>(line));
    const auto* text = reinterpret_cast<const char*>(Call(SCI_GETCHARACTERPOINTER));
    return text && begin >= 0 && end > begin ? Trim(ToExport({text + begin, text + end})) : std::string();
}

void C_SyntaxEditor::ToggleLineComment()
{
    if (IsReadOnly())
        return;
    const S_EditorRange selection = GetSelection();
    const intptr_t first = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(selection.begin));
    const intptr_t last = Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(selection.end));
    const bool isComment = GetLineText(first).starts_with('#');
    intptr_t caret = selection.end;
    Call(SCI_BEGINUNDOACTION);
    for (intptr_t line = first; line <= last; ++line) {
        const intptr_t begin = Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(line));
        const intptr_t end = Call(SCI_GETLINEENDPOSITION, static_cast<uintptr_t>(line));
        const std::string text(GetBytes().substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)));
        std::string changed;
        if (isComment) {
            const size_t sign = text.find_first_not_of(" \t");
            if (sign == std::string::npos || text[sign] != '#')
                continue;
            changed = text.substr(sign + 1);
            if (changed.starts_with(' '))
                changed.erase(0, 1);
            if (changed.empty())
                changed = " ";
            caret -= 2;
        } else {
            if (text.empty())
                continue;
            changed = "# " + text;
            caret += 2;
        }
        Call(SCI_SETTARGETRANGE, static_cast<uintptr_t>(begin), end);
        CallText(SCI_REPLACETARGET, changed, changed.size());
    }
    Call(SCI_ENDUNDOACTION);
    Call(SCI_GOTOPOS,
         static_cast<uintptr_t>(std::max(caret, Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(first)))));
}

void C_SyntaxEditor::CompleteWord()
{
    if (!GetSelection().IsEmpty() || IsReadOnly())
        return;
    const std::string_view text = GetBytes();
    auto end = static_cast<size_t>(Call(SCI_GETCURRENTPOS));
    while (end > 0 && (end == text.size() || !IsIdentifierCharacter(text[end])) &&
           !IsIdentifierCharacter(text[end - 1]))
        --end;
    size_t begin = end;
    while (begin > 0 && IsIdentifierCharacter(text[begin - 1]))
        --begin;
    while (end < text.size() && IsIdentifierCharacter(text[end]))
        ++end;
    const std::string word(text.substr(begin, end - begin));
    if (word.empty())
        return;

    const auto start = static_cast<intptr_t>(begin);
    if (mCompletions.empty() || mCompletionStart != start || !BeginsWith(word, mCompletionPrefix)) {
        mCompletionPrefix = word;
        mCompletions.clear();
        constexpr std::string_view kSeparators = " \t\n\r,+-*/(){}[];:.|<>";
        for (size_t place = 0; place < text.size();) {
            const size_t next = std::min(text.find_first_of(kSeparators, place), text.size());
            if (const std::string_view token = text.substr(place, next - place); BeginsWith(token, word))
                mCompletions.emplace_back(token);
            place = next + 1;
        }
        const auto IsLess = [](const std::string& one, const std::string& other) {
            return std::ranges::lexicographical_compare(one, other, {}, Lower, Lower);
        };
        std::ranges::stable_sort(mCompletions, IsLess);
        const auto same = std::ranges::unique(mCompletions, [](const std::string& one, const std::string& other) {
            return std::ranges::equal(one, other, {}, Lower, Lower);
        });
        mCompletions.erase(same.begin(), same.end());
        mNextCompletion = 1; // the first one is the word itself
    }
    if (mNextCompletion >= mCompletions.size())
        mNextCompletion = 0;
    if (mCompletions.empty())
        return;
    mCompletionStart = start;
    SetSelection({start, static_cast<intptr_t>(end)});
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
    if (!IsOneOf(kOpening, after)) {
        if (IsOneOf(kOpening, before) || IsOneOf(kClosing, before))
            --place;
        else if (!IsOneOf(kClosing, after))
            return;
    }
    const char brace = text[place];
    const bool isOpening = IsOneOf(kOpening, brace);
    const char partner = isOpening ? kClosing[kOpening.find(brace)] : kOpening[kClosing.find(brace)];
    int level = 1;
    while (isOpening ? ++place < text.size() : place-- > 0) {
        level += text[place] == brace ? 1 : text[place] == partner ? -1 : 0;
        if (level == 0) {
            Call(SCI_GOTOPOS, place + (isOpening ? 1 : 0));
            return;
        }
    }
}

} // namespace client
