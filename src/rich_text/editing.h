// Changes a document, with undo, and tells a listener which paragraphs were replaced.
#pragma once

#include "rich_text/document.h"

#include <functional>

namespace client {

// Returns the text between two places: whole paragraphs except at the ends.
TextStory CopyText(const C_TextDocument& document, TextPlace from, TextPlace to);

class C_DocumentEditor
{
public:
    // The first paragraph, how many were removed, and how many came.
    using Listener = std::function<void(size_t, size_t, size_t)>;

    explicit C_DocumentEditor(C_TextDocument& document)
        : mDocument(document)
    {
    }
    void SetListener(Listener listener) { mListener = std::move(listener); }
    // Tells where the caret is. Undoing a single change puts it there again.
    void SetCaretSource(std::function<TextPlace()> caret) { mCaret = std::move(caret); }

    // --- Changes. Places outside the document are moved to its ends. ---

    // \n begins a new paragraph, or a new line in a field of the application. Returns the place behind the text.
    TextPlace InsertText(TextPlace place, std::u16string_view text, const CharacterFormatPtr& format);
    // Inserts paragraphs of another document. The end of the last one is left out, so that a single line goes into a
    // line.
    TextPlace InsertStory(TextPlace place, const TextStory& story);
    // Cells that are erased become empty but stay, unless their whole row goes.
    void Erase(TextPlace from, TextPlace to);

    void ChangeCharacters(TextPlace from, TextPlace to, const std::function<void(S_CharacterFormat&)>& change);
    // Changes all paragraphs that the range touches.
    void ChangeParagraphs(TextPlace from, TextPlace to, const std::function<void(S_ParagraphFormat&)>& change);
    // Puts other paragraphs in the place of `count` ones.
    void Replace(size_t first, size_t count, TextStory others);
    void SetSection(size_t paragraph, const S_SectionFormat& format); // of the section in which the paragraph is
    void SetStyle(int32_t number, std::optional<S_TextStyle> style);  // nothing: the style goes

    // --- Undo ---

    // All changes between these two calls are undone together; pairs may be nested. Undoing puts the caret at `caret`.
    void BeginStep(TextPlace caret);
    void EndStep();
    void EndedAt(TextPlace caret); // redoing the open or last step puts the caret there
    // The next step is undone together with the last one, as for letters typed one after the other.
    void JoinNextStep() { mJoinsNext = true; }
    bool CanUndo() const { return !mDone.empty(); }
    bool CanRedo() const { return !mUndone.empty(); }
    TextPlace Undo();
    TextPlace Redo();
    void ForgetSteps();

private:
    struct S_Change
    {
        size_t first = 0;
        size_t count = 0; // of the paragraphs that stand there now
        TextStory others;
        SectionFormatPtr lastSection; // the one that the document had before
    };
    struct S_Step
    {
        std::vector<S_Change> changes;
        TextPlace before = 0;
        TextPlace after = 0;
        std::map<int32_t, std::optional<S_TextStyle>> styles; // what the changed ones were before; nothing: not there
    };

    void ReplaceWhole(const TextStory& whole); // changes only where the text differs from this one
    void Put(size_t first, size_t count, TextStory others, S_Step* step);
    std::optional<S_TextStyle> PutStyle(int32_t number, std::optional<S_TextStyle> style); // returns the former one
    S_Step Revert(S_Step step);

    C_TextDocument& mDocument;
    Listener mListener;
    std::function<TextPlace()> mCaret;
    std::vector<S_Step> mDone;
    std::vector<S_Step> mUndone;
    int mDepth = 0;
    bool mJoinsNext = false;
    S_Step mOpen;
};

// Holds a step open, so that all changes until it ends are undone together.
class C_EditStep
{
public:
    C_EditStep(C_DocumentEditor& editor, TextPlace caret)
        : mEditor(editor)
    {
        editor.BeginStep(caret);
    }
    ~C_EditStep() { mEditor.EndStep(); }
    C_EditStep(const C_EditStep&) = delete;
    C_EditStep& operator=(const C_EditStep&) = delete;

private:
    C_DocumentEditor& mEditor;
};

} // namespace client
