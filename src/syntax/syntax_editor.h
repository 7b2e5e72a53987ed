// The window in which scripts and long texts are written. It uses the editing component inside, and adds marks with
// numbers of the server, texts in place of identifiers, and searching that continues at the other end.
//
// Positions count bytes of the text in UTF-8; the server counts UTF-16 units, and lines from 1.
#pragma once

#include "syntax/completion_list.h"
#include "syntax/component/component.h"
#include "syntax/component/messages.h"

#include "base/records/buffer.h"
#include "base/records/containers.h"
#include "base/text/multi_string.h"
#include "graphics/drawing/snapshot.h"

#include "platform/framework/wnd.h"

#include <array>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

inline constexpr uintptr_t kProfilerMargin = 3; // the number of the margin with the measured times

class C_SyntaxEditor : public CWnd, public C_Gui__SnapshotEle
{
public:
    enum Marker : int {
        kBookmark = 1,
        kBreakpoint = 2, // the first of four kinds, up to kLastScriptMark
        kLastScriptMark = 5,
        kStatement = 6,
        kExecution = 7,
    };

    // Since this version of the protocol, script marks have numbers of their own, which they keep when lines move.
    static constexpr int32_t kFirstWithMarkIds = 806;

    // Sends the component a message. Its documentation explains numbers, arguments and answers.
    intptr_t Call(unsigned message, uintptr_t first = 0, intptr_t second = 0) const
    {
        return mComponent ? mComponent->Call(message, first, second) : 0;
    }
    intptr_t CallText(unsigned message, const std::string& text, uintptr_t first = 0) const
    {
        return Call(message, first, reinterpret_cast<intptr_t>(text.c_str()));
    }

    // --- Looks ---

    // Without keywords the text is plain.
    void SetupLanguage(const C_StringA& keywords, int32_t tabWidth, bool scrollsAcross, bool scrollsDown);
    void SetScrolling(bool scrollsAcross, bool scrollsDown);
    void SetLexerLanguage(int language, bool folds);
    void SetFontDescription(const C_StringA& description);
    void SetTextColour(COLORREF colour);
    void SetBackground(COLORREF colour);
    void ShowLineNumbers(bool show);
    void SetMaximumLength(int32_t characters);
    SIZE MeasureLines(int32_t room) const { return mComponent ? mComponent->MeasureLines(room) : SIZE{}; }

    // --- Text ---

    // Each of the `elements` is a text that begins with an identifier. It is shown in place of that identifier.
    void SetText(const C_MultiString& text, const std::vector<C_MultiString>& elements = {});
    C_StringU GetTextU() const; // identifiers come without their names, and lines end with \n
    bool IsModified() const { return mIsModified; }
    void SetModified(bool modified) { mIsModified = modified; }
    bool IsReadOnly() const { return Call(SCI_GETREADONLY) != 0; }
    void SetReadOnly(bool readOnly) { Call(SCI_SETREADONLY, readOnly); }

    int32_t CharIndexFromPosition(intptr_t position) const;
    intptr_t PositionFromCharIndex(int32_t index) const;
    S_EditorRange GetSelection() const;
    void SetSelection(S_EditorRange range); // the caret comes to stand at the end
    C_StringU GetSelectedTextU() const;
    // Returns the selected text, or the word at the caret.
    C_StringU GetSearchWord() const;
    void ReplaceSelectionU(const C_StringU& text); // does nothing inside of identifiers of the server
    POINT GetCaretPoint() const;

    void WriteState(C_Buffer& record) const;
    // Reads what WriteState has written. If the block holds something else, nothing changes.
    void ReadState(C_Buffer& record, const std::vector<C_MultiString>& elements = {});

    // --- Searching. At the end of the text it goes on at the beginning. ---

    struct S_Search
    {
        C_StringU text;
        bool matchesCase = false;
        bool isWholeWord = false;
    };
    bool FindNext(const S_Search& search);
    bool FindPrevious(const S_Search& search);
    int32_t ReplaceAll(const S_Search& search, const C_StringU& by, std::optional<S_EditorRange> range = {});
    bool IsSelected(const S_Search& search) const;
    const S_Search& GetLastSearch() const { return mLastSearch; }

    // --- Scripts ---

    void ToggleLineComment();
    void CompleteWord(); // completes it with the next word of the text that begins in the same way
    void GoToMatchingBrace();
    void OpenCompletionList();                                // offers the words of the language
    void OpenCompletionList(std::vector<S_Completion> words); // offers these words
    // What a profiler measured: first for the whole script, then for each line; less than 0: nothing.
    enum Profile { kHits, kLocalTime, kTotalTime };
    void SetProfile(Profile kind, const C_IntList& values);
    void SetBraceHighlight(bool on);
    bool HasBraceHighlight() const { return mHighlightsBraces; }

    // --- Marks. Values are lines from 1; with numbers of their own: the line in the upper half, the number below ---

    C_IntList GetMarkerLines(int marker) const;
    void SetMarkerLines(int marker, const C_IntList& values);
    void SetExecutionLine(int32_t line);
    void SetCurrentStatement(const C_IntList& characterIndexes);
    void ToggleBookmark();
    void ToggleBreakpoint();
    void GoToBookmark(bool backwards);

    void OnEditorCommand(UINT id); // the command is one of the edit menu

    static bool IsWordBreak(char character, bool onlyBlanks);

protected:
    virtual int32_t GetProtocolVersion() const { return kFirstWithMarkIds; }
    // Called after every change of the text, whether by the user or by the program.
    virtual void OnTextModified(const S_EditorNotice& /*notice*/) {}
    virtual void OnViewUpdate() {}    // called after changes, before they are painted
    virtual void OnMarkerChanged() {} // called when the user changes marks
    virtual void OnFindRequest() {}
    virtual void OnReplaceRequest() {}
    virtual void OnFindAgain(bool /*backwards*/) {}
    virtual void OnSearched(const S_Search& /*search*/) {}
    // Returns a picture of the server for a completion.
    virtual C_GDIImage* FindPicture(int32_t /*id*/) { return nullptr; }

    std::string_view GetBytes() const; // valid until the next change of the text
    std::string_view GetBytes(S_EditorRange range) const;
    S_EditorRange GetLineOf(intptr_t position) const;
    S_EditorRange GetVisibleLines() const;

    int OnCreate(CREATESTRUCT* create) override;
    void OnNcDestroy() override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void BeginSnapshotState() override; // pictures show neither caret nor selection
    void EndSnapshotState() override;

private:
    // A marked line, with all that helps to find it again in another text.
    struct S_SyntaxInsertInfo
    {
        int marker;
        int32_t line; // counted from 0
        int32_t id;
        std::string text;
        std::string word = {}; // for the current statement: its word
        intptr_t column = 0;
    };

    void OnNotice(const S_EditorNotice& notice);
    bool OnKey(UINT key);
    bool OnClipboardMessage(UINT message);
    void DefineMarkers();
    void ApplyAppearance();
    void UpdateView();
    void ReadBraceSetting();
    void UpdateBraceHighlight();
    void UpdateHighlights();
    std::vector<S_EditorRange> FindOccurrences() const;
    bool HasProfile(size_t index) const;
    void PaintProfile(HDC dc);
    void InsertCompletion(const C_StringU& word);
    void UpdateLineNumberWidth();
    void UpdateScrollWidth();

    S_EditorRange GetWordBefore(intptr_t position, bool onlyBlanks) const;
    S_EditorRange GetIdentifierAt(intptr_t position) const;
    S_EditorRange GetNearestIdentifier(intptr_t position) const;
    const std::string* GetDisplayFormAt(std::string_view text, size_t place) const;
    std::string ToExport(std::string text) const;         // display forms become identifiers again
    std::string ToDisplay(const std::string& text) const; // identifiers become their display forms
    // Returns an identifier with its name; empty if there is none.
    S_EditorRange GetIdentifierMarkAt(intptr_t position) const;
    std::string GetTextWithoutIdentifiers() const;
    size_t GetNextPlace(std::string_view text, size_t place, int32_t& units) const;
    std::string GetLineText(intptr_t line) const; // without blanks at its ends
    bool Find(const S_Search& search, bool backwards);
    std::optional<S_EditorRange> SearchIn(const S_Search& search, intptr_t from, intptr_t to) const;
    std::vector<S_SyntaxInsertInfo> RememberMarks() const;
    void RestoreMarks(const std::vector<S_SyntaxInsertInfo>& marks);
    int32_t FindMarkedLine(const S_SyntaxInsertInfo& mark) const;
    void MarkStatement(S_EditorRange word, int32_t line);
    bool HasMarkIds(int marker) const;
    void AddMark(int marker, int32_t line, int32_t id);

    std::shared_ptr<I_EditingComponent> mComponent;
    std::unordered_map<std::string, std::string> mDisplayForms; // by identifier: the identifier followed by its name
    struct S_ScriptMark
    {
        int marker;
        int32_t id; // the server's number for it
    };
    std::map<int32_t, S_ScriptMark> mScriptMarks; // by the handles that the component gives them
    S_Search mLastSearch;
    std::string mCompletionPrefix;
    std::vector<std::string> mCompletions;
    size_t mNextCompletion = 0;
    intptr_t mCompletionStart = -1;
    C_CompletionList mCompletionList{[this](const C_StringU& word) { InsertCompletion(word); },
                                     [this](int32_t id) { return FindPicture(id); }};
    std::array<std::vector<int32_t>, 3> mProfile;
    struct S_Shown
    {
        S_EditorRange selection{-1, -1};
        intptr_t top = -1;
        intptr_t lines = -1;
        bool operator==(const S_Shown&) const = default;
    };
    S_Shown mShown;           // the view to which the highlights belong
    intptr_t mCaretStyle = 0; // kept while a picture is taken
    C_StringA mFont;
    COLORREF mFore = 0;
    COLORREF mBack = 0xFFFFFF;
    int mLanguage = 1;
    bool mFolds = false;
    bool mIsScript = false;
    bool mIsModified = false;
    bool mShowsLineNumbers = false;
    bool mHighlightsBraces = false;
    bool mIsMarking = false;     // the program is setting marks, so the user is not
    bool mMayBeNarrower = false; // the text may need less width than the scroll bar offers
    bool mSwallowsSpace = false; // the key for this blank has already chosen a completion
    intptr_t mCompletedFrom = 0; // where the word begins for which the list is open
};

} // namespace client
