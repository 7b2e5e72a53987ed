// Inside of this folder: the text of a field with its selection, its lines and one step of undo. It knows no window.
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

    // A new text: nothing selected, nothing to undo. Without lines all of it is one.
    void Set(std::u16string text, bool lines);

    // The caret stands at the end of the selection, which may lie before its anchor.
    int Anchor() const { return mAnchor; }
    int Caret() const { return mCaret; }
    int Start() const { return mAnchor < mCaret ? mAnchor : mCaret; }
    int End() const { return mAnchor < mCaret ? mCaret : mAnchor; }
    bool HasSelection() const { return mAnchor != mCaret; }
    std::u16string_view Selected() const { return std::u16string_view(mText).substr(Start(), End() - Start()); }
    void Select(int anchor, int caret); // clamped

    // Puts the text in the place of the selection, behind which the caret then stands. What is typed or deleted in one
    // go is undone in one go.
    void Replace(std::u16string_view text, bool undoable = true);
    bool CanUndo() const { return mbCanUndo; }
    void Undo(); // doing it again brings the text back
    void ForgetUndo() { mbCanUndo = false; }

    // --- Lines, which end with a line feed; a carriage return may stand before it ---

    int LineCount() const { return static_cast<int>(Starts().size()); }
    int LineStart(int line) const { return Starts()[static_cast<size_t>(line)]; }
    int LineEnd(int line) const; // before the characters that end it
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

    // The last change: where, how much came, what went.
    int mUndoAt = 0;
    int mUndoCame = 0;
    std::u16string mUndoWent;
    bool mbCanUndo = false;
    bool mbUndoGrows = false; // the next change can join it

    mutable std::vector<int> mStarts; // empty: to be found again
};

} // namespace platform
