// Internal: the text of a field with its selection, its lines and one step of undo. It has no window.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <string_view>
#include <vector>

namespace platform {

class EditText
{
public:
    const std::u16string& Text() const { return mText; }
    int Length() const { return static_cast<int>(mText.size()); }

    // Sets a new text, without selection and undo. With `lines` false, all of the text is one line.
    void Set(std::u16string text, bool lines);

    // The caret is at one end of the selection and the anchor at the other.
    int Anchor() const { return mAnchor; }
    int Caret() const { return mCaret; }
    int Start() const { return mAnchor < mCaret ? mAnchor : mCaret; }
    int End() const { return mAnchor < mCaret ? mCaret : mAnchor; }
    bool HasSelection() const { return mAnchor != mCaret; }
    std::u16string_view Selected() const { return std::u16string_view(mText).substr(Start(), End() - Start()); }
    void Select(int anchor, int caret); // values outside of the text are limited

    // Replaces the selection and puts the caret behind the new text. Successive typing, or successive deleting, is
    // undone as one change.
    void Replace(std::u16string_view text, bool undoable = true);
    bool CanUndo() const { return mbCanUndo; }
    void Undo(); // calling it again restores the change

    // --- Lines end with a line feed; a carriage return may stand before it ---

    int LineCount() const { return static_cast<int>(Starts().size()); }
    int LineStart(int line) const { return Starts()[static_cast<size_t>(line)]; }
    int LineEnd(int line) const; // before the characters that end the line
    int LineOf(int position) const;
    std::u16string_view Line(int line) const
    {
        return std::u16string_view(mText).substr(static_cast<size_t>(LineStart(line)),
                                                 static_cast<size_t>(LineEnd(line) - LineStart(line)));
    }

    // --- Neighbours ---

    int Before(int position) const; // a line end counts as one character
    int After(int position) const;
    int WordBefore(int position) const;
    int WordAfter(int position) const;
    void SelectWord(int position);

private:
    const std::vector<int>& Starts() const;

    std::u16string mText;
    bool mbLines = false;
    int mAnchor = 0;
    int mCaret = 0;

    // The last change: its place, the length of the new text, and the old text.
    int mUndoAt = 0;
    int mUndoInserted = 0;
    std::u16string mUndoRemoved;
    bool mbCanUndo = false;
    bool mbUndoGrows = false; // the next change may become part of this one

    mutable std::vector<int> mStarts; // the start of each line; empty: must be calculated again
};

} // namespace platform
