// How texts get into and out of an editor, and searching in them.
#include "syntax/syntax_editor.h"

#include "platform/system/code_pages.h"

#include <algorithm>

namespace client {

namespace {

constexpr size_t kIdentifierLength = 34; // a paragraph sign and 32 digits
constexpr std::string_view kSign = "\xC2\xA7";
// Encloses the name in a display form, which is the identifier, this sign, the name and this sign
// again. With the name "Tom" that makes 34 + 2 + 3 + 2 = 41 bytes.
constexpr std::string_view kDegree = "\xC2\xB0";

std::string ToUtf8(const C_StringU& text)
{
    return Utf8FromWide(text.GetView());
}

// The search goes on behind each place found, so text that was put in is not searched again. The
// wanted text must not be empty, or the loop would stay at one place forever.
void ReplaceEvery(std::string& text, std::string_view wanted, std::string_view by)
{
    std::string changed;
    size_t written = 0;
    for (size_t place; (place = text.find(wanted, written)) != std::string::npos; written = place + wanted.size())
        changed.append(text, written, place - written).append(by);
    if (written > 0)
        text = changed.append(text, written);
}

std::string TrimEnds(std::string text)
{
    // For a text of blanks alone the search gives npos, and adding 1 makes that 0, so the result
    // is empty.
    const size_t end = text.find_last_not_of(" \t\r\n") + 1;
    text.resize(end);
    return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}

} // namespace

// --- Reading and replacing the text ---------------------------------------------------------------------------------

std::string_view C_SyntaxEditor::GetBytes() const
{
    // The view points into the component's memory and holds only until the text changes. Whoever
    // edits while using it must take a copy first.
    const auto* text = reinterpret_cast<const char*>(Call(SCI_GETCHARACTERPOINTER));
    return text ? std::string_view(text, static_cast<size_t>(Call(SCI_GETLENGTH))) : std::string_view();
}

// A range whose end is before its beginning counts as empty. If the component gives no pointer for
// the range, the bytes are cut from the whole text instead.
std::string_view C_SyntaxEditor::GetBytes(S_EditorRange range) const
{
    const auto length = static_cast<size_t>(std::max<intptr_t>(range.end - range.begin, 0));
    const auto* text = reinterpret_cast<const char*>(
        Call(SCI_GETRANGEPOINTER, static_cast<uintptr_t>(range.begin), static_cast<intptr_t>(length)));
    return text ? std::string_view(text, length) : GetBytes().substr(static_cast<size_t>(range.begin), length);
}

// Returns the display form that stands at a place, or null.
const std::string* C_SyntaxEditor::GetDisplayFormAt(std::string_view text, size_t place) const
{
    if (mDisplayForms.empty() || !text.substr(place).starts_with(kSign))
        return nullptr;
    // The identifier alone is not enough: the whole form with its name must follow. A form that is
    // cut off or altered gives null and is then handled as ordinary text.
    const auto found = mDisplayForms.find(std::string(text.substr(place, kIdentifierLength)));
    return found != mDisplayForms.end() && text.substr(place).starts_with(found->second) ? &found->second : nullptr;
}

// Reverses ToDisplay: each display form shrinks to its identifier and the rest of the text stays
// as it is.
std::string C_SyntaxEditor::ToExport(std::string text) const
{
    if (mDisplayForms.empty())
        return text;
    std::string exported;
    size_t written = 0;
    for (size_t place = text.find(kSign); place != std::string::npos; place = text.find(kSign, place + 1)) {
        const std::string* form = GetDisplayFormAt(text, place);
        if (!form)
            continue;
        // Keeps the 34 bytes of the identifier and jumps over the name. For a form of 41 bytes at
        // place 10, bytes up to 44 are copied and copying goes on at 51.
        exported.append(text, written, place + kIdentifierLength - written);
        written = place + form->size();
        // The loop adds 1 before it searches again, so the next search starts exactly at
        // `written`.
        place = written - 1;
    }
    return exported.append(text, written);
}

// Returns the range of the identifier that covers a position, with its name if that is displayed,
// or an empty range. The first byte of the mark belongs to it, the place right behind it does not:
// a form of 41 bytes at 105 covers 105 to 145.
S_EditorRange C_SyntaxEditor::GetIdentifierMarkAt(intptr_t position) const
{
    if (!mIsScript)
        return {};
    const S_EditorRange line = GetLineOf(position);
    const std::string_view text = GetBytes(line);
    const auto place = static_cast<size_t>(position - line.begin);
    // Finds the last sign that starts at or before the place. Only the line of the position is
    // searched, so a mark must not run over a line end.
    const size_t mark = text.rfind(kSign, place);
    if (mark == std::string_view::npos)
        return {};
    constexpr std::string_view kDigits = "0123456789ABCDEFabcdef";
    const std::string_view digits = text.substr(mark + kSign.size()).substr(0, kIdentifierLength - kSign.size());
    const std::string* form = GetDisplayFormAt(text, mark);
    // Without a known name only the identifier itself is the mark.
    const size_t length = form ? form->size() : kIdentifierLength;
    // Rejects a mark that ends before the place, and a sign that is not followed by 32 hexadecimal
    // digits, such as one the user typed in a sentence.
    if (mark + length <= place || digits.size() + kSign.size() < kIdentifierLength ||
        digits.find_first_not_of(kDigits) != std::string_view::npos)
        return {};
    return {line.begin + static_cast<intptr_t>(mark), line.begin + static_cast<intptr_t>(mark + length)};
}

// Returns the text with blanks in place of identifiers and their names.
std::string C_SyntaxEditor::GetTextWithoutIdentifiers() const
{
    std::string text(GetBytes());
    for (size_t place = text.find(kSign); mIsScript && place != std::string::npos;
         place = text.find(kSign, place + 1)) {
        // The mark is looked up in the editor but blanked in the copy. That works because blanks
        // replace bytes one for one, so places in both stay equal.
        if (const S_EditorRange mark = GetIdentifierMarkAt(static_cast<intptr_t>(place)); !mark.IsEmpty())
            std::fill(text.begin() + mark.begin, text.begin() + mark.end, ' ');
    }
    return text;
}

// Expects text in its exported form. A name that already stood behind its identifier would appear
// twice. Identifiers without a known name stay bare.
std::string C_SyntaxEditor::ToDisplay(const std::string& text) const
{
    if (mDisplayForms.empty())
        return text;
    std::string shown;
    size_t written = 0;
    for (size_t place = text.find(kSign); place != std::string::npos; place = text.find(kSign, place + 1)) {
        const auto found = mDisplayForms.find(text.substr(place, kIdentifierLength));
        if (found == mDisplayForms.end())
            continue;
        shown.append(text, written, place - written).append(found->second);
        written = place + kIdentifierLength;
        place = written - 1;
    }
    return shown.append(text, written);
}

void C_SyntaxEditor::SetText(const C_MultiString& text, const std::vector<C_MultiString>& elements)
{
    if (text.GetU() != GetTextU())
        mCompletions.clear(); // they are words of the former text
    // Places are counted without the names of identifiers, which may change.
    const std::string now = ToUtf8(text.GetU());
    // All that depends on the former names is worked out before mDisplayForms is cleared: the
    // caret's index, the number of units behind it and the two exported halves.
    const auto place = static_cast<size_t>(Call(SCI_GETCURRENTPOS));
    const int32_t before = CharIndexFromPosition(static_cast<intptr_t>(place));
    const int32_t behind = CharIndexFromPosition(Call(SCI_GETLENGTH)) - before;
    const bool keepsBefore = now.starts_with(ToExport(std::string(GetBytes().substr(0, place))));
    const bool keepsBehind = now.ends_with(ToExport(std::string(GetBytes().substr(place))));
    mDisplayForms.clear();
    for (const C_MultiString& element : elements) {
        std::string form = ToUtf8(element.GetU());
        // Only scripts show names, and an element too short to hold an identifier can't have one.
        if (!mIsScript || form.size() < kIdentifierLength)
            continue;
        // The first 34 bytes of an element are the identifier and serve as the key. What follows
        // is the name.
        std::string identifier = form.substr(0, kIdentifierLength);
        form.insert(kIdentifierLength, kDegree);
        form += kDegree;
        // A form has to stay on one line, because GetIdentifierMarkAt looks no further. "\r\n"
        // comes before "\n" so that the pair becomes one blank and not a carriage return with a
        // blank.
        for (const std::string_view lineEnd : {"^n", "\r\n", "\n"})
            ReplaceEvery(form, lineEnd, " ");
        mDisplayForms.emplace(std::move(identifier), std::move(form));
    }

    // The component refuses changes while it is read-only, even those made by the program, so the
    // state is lifted for the replacement and then put back.
    const bool isReadOnly = IsReadOnly();
    const intptr_t topLine = Call(SCI_GETFIRSTVISIBLELINE);
    // Taken before the replacement, which deletes the lines that carry the marks.
    const std::vector<S_SyntaxInsertInfo> marks = RememberMarks();
    SetReadOnly(false);
    CallText(SCI_SETTEXT, ToDisplay(now));
    Call(SCI_EMPTYUNDOBUFFER); // the former text may belong to another record or have former names
    SetReadOnly(isReadOnly);
    RestoreMarks(marks);
    Invalidate(); // this also paints the margin, where marks may be gone
    // The user goes on between the same letters. If neither those in front of him nor those behind him are there any
    // more, it may be another record's text, and only who is writing stays at his place.
    int32_t caret = keepsBefore || platform::GetFocus() == m_hWnd ? before : 0;
    // Counts from the end when only the text behind the caret is unchanged. With the caret at 3 in
    // "abcdef" and the new text "Xabcdef", 3 units are behind it, so it goes to 7 - 3 = 4.
    if (keepsBehind && !keepsBefore)
        caret = CharIndexFromPosition(Call(SCI_GETLENGTH)) - behind;
    Call(SCI_GOTOPOS, static_cast<uintptr_t>(PositionFromCharIndex(caret)));
    // Comes after SCI_GOTOPOS, which scrolls to the caret and would otherwise undo this.
    Call(SCI_SETFIRSTVISIBLELINE, static_cast<uintptr_t>(topLine));
    UpdateLineNumberWidth();
    // A caller that wants the text to count as modified must set this after SetText, as ReadState
    // does.
    mIsModified = false;
}

C_StringU C_SyntaxEditor::GetTextU() const
{
    // Gives the text as it is outside the editor: without displayed names and with "\n" as the
    // line end.
    std::string text = ToExport(std::string(GetBytes()));
    ReplaceEvery(text, "\r\n", "\n");
    return C_StringU(WideFromUtf8(text));
}

// Returns the next character's place and counts the units in between. The name of an identifier is no part of the text.
size_t C_SyntaxEditor::GetNextPlace(std::string_view text, size_t place, int32_t& units) const
{
    if (const std::string* form = GetDisplayFormAt(text, place)) {
        units += static_cast<int32_t>(kIdentifierLength) - 1; // the sign has two bytes but is one unit
        return place + form->size();
    }
    const auto lead = static_cast<unsigned char>(text[place]);
    // A character of four bytes takes two units in UTF-16, a shorter one takes one.
    units += lead >= 0xF0 ? 2 : 1;
    // A stray continuation byte counts as a character of one byte, so the place always advances.
    // At a character that is cut off the result may lie behind the end of the text.
    return place + (lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4);
}

// Converts a byte position to an index in UTF-16 units of the exported text. Positions outside the
// text are moved to its nearest end.
int32_t C_SyntaxEditor::CharIndexFromPosition(intptr_t position) const
{
    const std::string_view text = GetBytes();
    const size_t end = std::min(static_cast<size_t>(std::max<intptr_t>(position, 0)), text.size());
    int32_t units = 0;
    if (!mDisplayForms.empty()) {
        // A position inside a display form counts as behind the whole form, because the loop takes
        // it in one step. For a form at the start, position 5 gives index 33.
        for (size_t place = 0; place < end;)
            place = GetNextPlace(text, place, units);
        return units;
    }
    // Without names, counting lead bytes is enough. Continuation bytes, 0x80 to 0xBF, add nothing,
    // and a lead byte from 0xF0 on adds two.
    for (const char byte : text.substr(0, end)) {
        const auto value = static_cast<unsigned char>(byte);
        units += (value < 0x80 || value >= 0xC0) + (value >= 0xF0);
    }
    return units;
}

// Reverses CharIndexFromPosition. An index within an identifier leads behind its name, zero or
// less to the start, and one that is too large to the end.
intptr_t C_SyntaxEditor::PositionFromCharIndex(int32_t index) const
{
    const std::string_view text = GetBytes();
    size_t place = 0;
    for (int32_t units = 0; place < text.size() && units < index;)
        place = GetNextPlace(text, place, units);
    return static_cast<intptr_t>(std::min(place, text.size()));
}

// The line comes without displayed names and without blanks at either end, so ToggleLineComment
// also sees a sign that is indented. A line that is empty or doesn't exist gives an empty string.
std::string C_SyntaxEditor::GetLineText(intptr_t line) const
{
    const intptr_t begin = Call(SCI_POSITIONFROMLINE, static_cast<uintptr_t>(line));
    const intptr_t end = Call(SCI_GETLINEENDPOSITION, static_cast<uintptr_t>(line));
    const auto* text = reinterpret_cast<const char*>(Call(SCI_GETCHARACTERPOINTER));
    return text && begin >= 0 && end > begin ? TrimEnds(ToExport({text + begin, text + end})) : std::string();
}

// --- Selection ------------------------------------------------------------------------------------------------------

S_EditorRange C_SyntaxEditor::GetSelection() const
{
    // The beginning is never behind the end, whichever way the user selected.
    return {Call(SCI_GETSELECTIONSTART), Call(SCI_GETSELECTIONEND)};
}

// The caret goes to the end of the range and the view scrolls to it.
void C_SyntaxEditor::SetSelection(S_EditorRange range)
{
    Call(SCI_SETSEL, static_cast<uintptr_t>(range.begin), range.end);
}

C_StringU C_SyntaxEditor::GetSelectedTextU() const
{
    const S_EditorRange range = GetSelection();
    // Names are dropped only where the whole display form is selected. Line ends stay as they are,
    // unlike in GetTextU.
    return C_StringU(WideFromUtf8(ToExport(std::string(
        GetBytes().substr(static_cast<size_t>(range.begin), static_cast<size_t>(range.end - range.begin))))));
}

C_StringU C_SyntaxEditor::GetSearchWord() const
{
    if (!GetSelection().IsEmpty())
        return GetSelectedTextU();
    return C_StringU(WideFromUtf8(GetBytes(GetWordBefore(Call(SCI_GETCURRENTPOS), false))));
}

void C_SyntaxEditor::ReplaceSelectionU(const C_StringU& text)
{
    if (IsReadOnly()) // the component would forget the selection but leave it painted
        return;
    const S_EditorRange selection = GetSelection();
    for (const intptr_t edge : {selection.begin, selection.end}) {
        // An edge inside a mark would leave half an identifier behind, so nothing is replaced. An
        // edge at either end of the mark is allowed, which lets a whole identifier be replaced.
        if (const S_EditorRange mark = GetIdentifierMarkAt(edge); !mark.IsEmpty() && mark.begin < edge)
            return;
    }
    CallText(SCI_REPLACESEL, ToDisplay(ToUtf8(text)));
}

POINT C_SyntaxEditor::GetCaretPoint() const
{
    const intptr_t caret = Call(SCI_GETSELECTIONEND);
    return {static_cast<LONG>(Call(SCI_POINTXFROMPOSITION, 0, caret)),
            static_cast<LONG>(Call(SCI_POINTYFROMPOSITION, 0, caret))};
}

// --- State ----------------------------------------------------------------------------------------------------------

static constexpr int32_t kStateMark = 0x37320137;

// ReadState and ReadHistory take these values back in the same order, so a change here needs the
// same change there.
void C_SyntaxEditor::WriteState(C_Buffer& record) const
{
    record.WriteInt32(kStateMark);
    record.WriteInt32(1); // the version of this format
    record.WriteStringAutoU(GetTextU(), true);
    const S_UndoHistory history = mComponent ? mComponent->GetUndoHistory() : S_UndoHistory();
    record.WriteInt32(static_cast<int32_t>(history.steps.size()));
    record.WriteInt32(history.current);
    record.WriteInt32(0); // how many groups of steps are still open
    record.WriteInt32(history.savePoint);
    for (const S_UndoHistory::S_Step& step : history.steps) {
        record.WriteInt32(step.kind);
        record.WriteInt32(static_cast<int32_t>(step.position));
        record.WriteBoolByte(step.mayCoalesce);
        record.WriteInt32(static_cast<int32_t>(step.text.size()));
        if (!step.text.empty())
            record.WriteBytes(step.text.data(), static_cast<int32_t>(step.text.size()));
    }
}

// Reads as many steps as the record holds, since the number that it states may be wrong.
static S_UndoHistory ReadHistory(C_Buffer& state)
{
    S_UndoHistory history;
    const int32_t count = state.ReadInt32Or(0);
    history.current = state.ReadInt32Or(0);
    state.ReadInt32Or(0);
    history.savePoint = state.ReadInt32Or(0);
    // A count of zero or less gives an empty history.
    for (int32_t index = 0; index < count; ++index) {
        S_UndoHistory::S_Step step;
        int32_t position = 0;
        if (!state.ReadInt32(step.kind) || !state.ReadInt32(position))
            break;
        step.position = position;
        step.mayCoalesce = state.ReadBoolOr(false);
        const int32_t length = state.ReadInt32Or(0);
        // Checked before the text is resized, so a wrong length can't demand a huge block of
        // memory.
        if (length < 0 || length > state.GetBytesLeft())
            break;
        step.text.resize(static_cast<size_t>(length));
        if (length > 0 && !state.ReadBytes(step.text.data(), length))
            break;
        // A step is added only once it has been read completely.
        history.steps.push_back(std::move(step));
    }
    return history;
}

// The record holds the editor's state first, then a flag and, if that is set, the text as a value.
// The second text wins if the two differ.
void C_SyntaxEditor::ReadState(C_Buffer& record, const std::vector<C_MultiString>& elements)
{
    C_Buffer state;
    if (record.ReadSubBuffer(state) && state.ReadInt32Or(0) == kStateMark) {
        C_MultiString text;
        state.ReadInt32Or(0);
        if (state.ReadMultiString(text)) {
            SetText(text, elements);
            // Must come after SetText, which empties the undo buffer.
            if (mComponent)
                mComponent->SetUndoHistory(ReadHistory(state));
            mIsModified = true; // the server has only passed the text on and must still get it as a value
        }
    }
    C_MultiString newer;
    if (!record.ReadBoolOr(false) || !record.ReadMultiString(newer))
        return;
    // An equal text is not set again, since that would throw away the undo steps just restored.
    if (newer.GetU().GetView() != GetTextU().GetView())
        SetText(newer, elements);
    mIsModified = false;
}

// --- Searching ------------------------------------------------------------------------------------------------------

// Searches backwards if `to` is before `from`. Text that is hidden behind a name is not found.
std::optional<S_EditorRange> C_SyntaxEditor::SearchIn(const S_Search& search, intptr_t from, intptr_t to) const
{
    const std::string text = ToUtf8(search.text);
    Call(SCI_SETSEARCHFLAGS,
         (search.matchesCase ? SCFIND_MATCHCASE : 0u) | (search.isWholeWord ? SCFIND_WHOLEWORD : 0u));
    // An empty search text skips the loop and finds nothing.
    while (!text.empty()) {
        Call(SCI_SETTARGETRANGE, static_cast<uintptr_t>(from), to);
        if (CallText(SCI_SEARCHINTARGET, text, text.size()) < 0)
            break;
        const S_EditorRange found{Call(SCI_GETTARGETSTART), Call(SCI_GETTARGETEND)};
        constexpr auto kHidden = static_cast<intptr_t>(kIdentifierLength);
        const S_EditorRange mark = GetIdentifierMarkAt(found.begin);
        // Accepts the hit if there is no mark, if the mark shows no name, or if the hit starts in
        // the visible part behind the identifier.
        if (mark.end - mark.begin <= kHidden || found.begin >= mark.begin + kHidden)
            return found;
        // Goes on past the hidden bytes. For a mark at 100, a hit at 110 is dropped and the search
        // continues at 134, or backwards at 100.
        from = from <= to ? mark.begin + kHidden : mark.begin;
    }
    return std::nullopt;
}

bool C_SyntaxEditor::Find(const S_Search& search, bool backwards)
{
    mLastSearch = search;
    OnSearched(search);
    const intptr_t length = Call(SCI_GETLENGTH);
    const S_EditorRange selection = GetSelection();
    // Decides where to start forwards. A selected hit is passed over, but with "ab" selected and
    // "abc" searched the search starts at the selection, so the same word can grow as the user
    // types.
    const bool isAtHit = IsSelected(search);
    std::optional<S_EditorRange> found;
    if (backwards) {
        found = SearchIn(search, selection.begin, 0);
        if (!found)
            found = SearchIn(search, length, 0);
    } else {
        found = SearchIn(search, isAtHit ? selection.end : selection.begin, length);
        // Starts again over the whole text, so a single hit is found anew even if it is already
        // selected.
        if (!found)
            found = SearchIn(search, 0, length);
    }
    if (!found)
        return false;
    constexpr intptr_t kRoom = 50; // kept free beside the text that was found, when the view scrolls sideways
    Call(SCI_SETXCARETPOLICY, CARET_SLOP | CARET_STRICT | CARET_JUMPS, kRoom);
    // Unfolds the line before the selection goes there, so that the view can scroll to it.
    Call(SCI_ENSUREVISIBLEENFORCEPOLICY,
         static_cast<uintptr_t>(Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(found->begin))));
    SetSelection(*found);
    Call(SCI_SCROLLCARET);
    // Returns to a milder rule, so that ordinary caret movement doesn't scroll so strictly.
    Call(SCI_SETXCARETPOLICY, CARET_SLOP, kRoom);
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

// True if the selection is what a search finds, which may be written with other letters: "ss" also finds a sharp s.
bool C_SyntaxEditor::IsSelected(const S_Search& search) const
{
    const S_EditorRange selection = GetSelection();
    // The first hit inside the selection must fill it. With "abab" selected, a search for "ab"
    // finds only the first half, so this is false. An empty selection is false too.
    return SearchIn(search, selection.begin, selection.end) == selection;
}

int32_t C_SyntaxEditor::ReplaceAll(const S_Search& search, const C_StringU& by, std::optional<S_EditorRange> range)
{
    mLastSearch = search;
    OnSearched(search);
    const std::string replacement = ToUtf8(by);
    // Compared before anything is replaced, because the replacements move the selection.
    const bool keepsSelection = range && *range == GetSelection();
    S_EditorRange rest = range.value_or(S_EditorRange{0, Call(SCI_GETLENGTH)});
    const intptr_t begin = rest.begin;
    int32_t count = 0;
    Call(SCI_BEGINUNDOACTION);
    while (rest.begin < rest.end) {
        const auto found = SearchIn(search, rest.begin, rest.end);
        if (!found)
            break;
        if (const S_EditorRange mark = GetIdentifierMarkAt(found->begin); !mark.IsEmpty()) {
            rest.begin = mark.end; // the user can't change identifiers of the server
            continue;
        }
        // SearchIn has left the target on the hit, so the replacement goes exactly there.
        CallText(SCI_REPLACETARGET, replacement, replacement.size());
        const auto length = static_cast<intptr_t>(replacement.size());
        // Goes on behind the new text, so replacing "a" by "aa" comes to an end. The end moves
        // along: in 10 to 30, a hit at 12 to 15 replaced by 5 bytes leaves 17 to 32.
        rest.begin = found->begin + length;
        rest.end += length - (found->end - found->begin);
        ++count;
    }
    Call(SCI_ENDUNDOACTION);
    if (keepsSelection)
        SetSelection({begin, rest.end});
    return count;
}

} // namespace client
