/*
 * Keeps a text as one UTF-16 string and works on it by index. Replace swaps the selection for new
 * text and records what reverses the change; Undo applies that record and turns it round. Set,
 * Replace and Undo alter the string, and each empties the cached line starts, which the line
 * queries rebuild when they next need them. The functions for neighbours and words calculate
 * positions, and SelectWord also applies them to the selection.
 */
#include "platform/controls/edit_text.h"

#include "platform/draw/characters.h"
#include "platform/system/letters.h"

#include <algorithm>

namespace platform {

namespace {

// Break is kept apart from Blank so that skipping blanks stops at the end of a line.
enum class CharacterKind { Blank, Word, Other, Break };

CharacterKind CharacterKindOf(char16_t character)
{
    if (character == u'\r' || character == u'\n')
        return CharacterKind::Break;
    // Line ends are below the space as well, so they must be tested before this.
    if (character <= u' ' || character == u'\u00A0')
        return CharacterKind::Blank;
    return IsLetterOrDigit(character) || character == u'_' ? CharacterKind::Word : CharacterKind::Other;
}

} // namespace

void EditText::Set(std::u16string text, bool lines)
{
    mbLines = lines;
    mText = std::move(text);
    mAnchor = mCaret = 0;
    mbCanUndo = false;
    mStarts.clear();
}

void EditText::Select(int anchor, int caret)
{
    mAnchor = std::clamp(anchor, 0, Length());
    mCaret = std::clamp(caret, 0, Length());
}

void EditText::Replace(std::u16string_view text, bool undoable)
{
    const int at = Start();
    // A copy, because Selected returns a view into the text that is replaced below.
    const std::u16string removed(Selected());
    if (removed.empty() && text.empty())
        return;
    const bool canGrow = mbCanUndo && mbUndoGrows;
    // Typing continues the last change only directly behind it: with two characters inserted at 5,
    // the next one must come at 7. The old text in the record stays as it was.
    const bool isTyping = canGrow && removed.empty() && mUndoInserted > 0 && at == mUndoAt + mUndoInserted;
    const bool isDeleting = canGrow && text.empty() && mUndoInserted == 0;
    if (!undoable) {
        // The change shifts the text, so the recorded place and length may no longer fit it.
        mbCanUndo = false;
    } else if (isTyping) {
        mUndoInserted += static_cast<int>(text.size());
    } else if (isDeleting && at + static_cast<int>(removed.size()) == mUndoAt) { // deleting backwards
        // With "e" removed at 4, removing "d" at 3 gives 3 + 1 == 4, and the record becomes "de"
        // at 3.
        mUndoAt = at;
        mUndoRemoved.insert(0, removed);
    } else if (isDeleting && at == mUndoAt) { // deleting forwards
        // The place stays the same, as the text behind the gap moves up to it.
        mUndoRemoved += removed;
    } else {
        mUndoAt = at;
        mUndoInserted = static_cast<int>(text.size());
        mUndoRemoved = removed;
        mbCanUndo = true;
    }
    mbUndoGrows = true;
    mText.replace(static_cast<size_t>(at), removed.size(), text);
    mAnchor = mCaret = at + static_cast<int>(text.size());
    mStarts.clear();
}

void EditText::Undo()
{
    if (!mbCanUndo)
        return;
    // Old and new text change roles, so the next call goes the other way. When "xy" had replaced
    // "b" at 1, the record is afterwards one inserted character and the old text "xy".
    std::u16string inserted = mText.substr(static_cast<size_t>(mUndoAt), static_cast<size_t>(mUndoInserted));
    mText.replace(static_cast<size_t>(mUndoAt), inserted.size(), mUndoRemoved);
    mUndoInserted = static_cast<int>(mUndoRemoved.size());
    mUndoRemoved = std::move(inserted);
    mAnchor = mUndoAt;
    mCaret = mUndoAt + mUndoInserted;
    // A change after this starts a record of its own instead of growing the reversed one.
    mbUndoGrows = false;
    mStarts.clear();
}

// --- Lines ----------------------------------------------------------------------------------------------------------

const std::vector<int>& EditText::Starts() const
{
    // Even an empty text has one line, so the list is never empty once calculated. "a\r\nb" gives
    // 0 and 3; a line feed at the very end gives an empty last line.
    if (mStarts.empty()) {
        mStarts.push_back(0);
        for (size_t end = mbLines ? mText.find(u'\n') : std::u16string::npos; end != std::u16string::npos;
             end = mText.find(u'\n', end + 1))
            mStarts.push_back(static_cast<int>(end) + 1);
    }
    return mStarts;
}

int EditText::LineEnd(int line) const
{
    if (line + 1 >= LineCount())
        return Length();
    const int feed = LineStart(line + 1) - 1;
    // The first test keeps an empty line from looking at the character before its own start.
    return feed > LineStart(line) && mText[static_cast<size_t>(feed) - 1] == u'\r' ? feed - 1 : feed;
}

int EditText::LineOf(int position) const
{
    const std::vector<int>& starts = Starts();
    return static_cast<int>(std::upper_bound(starts.begin() + 1, starts.end(), position) - starts.begin()) - 1;
}

// --- Characters and words beside a position -------------------------------------------------------------------------

int EditText::Before(int position) const
{
    if (position <= 0)
        return 0;
    const auto end = static_cast<size_t>(position);
    if (position > 1 && mText[end - 1] == u'\n' && mText[end - 2] == u'\r')
        return position - 2;
    return static_cast<int>(PreviousCharacter(mText, end));
}

int EditText::After(int position) const
{
    if (position >= Length())
        return Length();
    const auto begin = static_cast<size_t>(position);
    if (mText[begin] == u'\r' && begin + 1 < mText.size() && mText[begin + 1] == u'\n')
        return position + 2;
    return static_cast<int>(NextCharacter(mText, begin));
}

// Before and After treat combining marks as part of their letter, so each step uses them.
int EditText::WordBefore(int position) const
{
    // Must be called with a position above 0, which the conditions around it ensure.
    const auto kindBefore = [&] { return CharacterKindOf(mText[static_cast<size_t>(Before(position))]); };
    while (position > 0 && kindBefore() == CharacterKind::Blank)
        position = Before(position);
    if (position == 0)
        return 0;
    const CharacterKind kind = kindBefore();
    while (position > 0 && kindBefore() == kind)
        position = Before(position);
    return position;
}

int EditText::WordAfter(int position) const
{
    if (position >= Length())
        return Length();
    // From a blank, the first loop already skips the blanks and the second finds none. In "ab
    // cd", 0 leads over 2 to 4, the start of the next word.
    const CharacterKind kind = CharacterKindOf(mText[static_cast<size_t>(position)]);
    while (position < Length() && CharacterKindOf(mText[static_cast<size_t>(position)]) == kind)
        position = After(position);
    while (position < Length() && CharacterKindOf(mText[static_cast<size_t>(position)]) == CharacterKind::Blank)
        position = After(position);
    return position;
}

void EditText::SelectWord(int position)
{
    if (mText.empty())
        return;
    // A position at the end counts as the last character. Going one step on and one back moves an
    // index inside a CR LF pair to the start of that pair.
    int start = Before(After(std::clamp(position, 0, Length() - 1)));
    int end = start;
    const CharacterKind kind = CharacterKindOf(mText[static_cast<size_t>(start)]);
    while (start > 0 && CharacterKindOf(mText[static_cast<size_t>(Before(start))]) == kind)
        start = Before(start);
    while (end < Length() && CharacterKindOf(mText[static_cast<size_t>(end)]) == kind)
        end = After(end);
    Select(start, end);
}

} // namespace platform
