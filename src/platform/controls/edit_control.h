// Inside of this folder: the text field as a window. `edit.cpp` has the messages and what the user does,
// `edit_view.cpp` where everything stands and how it looks.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/edit.h"
#include "platform/controls/edit_text.h"

#include <climits>

namespace platform {

class EditControl : public Control
{
public:
    explicit EditControl(HWND window);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnEditMessage(UINT message, WPARAM wParam, LPARAM lParam);

    // --- Changes by the user or in his name; all of them tell the parent ---

    void OnKeyDown(int key);
    void OnChar(char16_t character);
    void Insert(std::u16string_view text, bool undoable = true); // as far as the limits allow
    void Replace(std::u16string_view text, bool undoable = true);
    void DeleteTo(int position); // or the selection, when there is one
    void Undo();
    void Copy() const;
    void OfferSelection() const; // to the middle mouse button
    void Paste();
    void OnTextChanged();
    void SetText(std::u16string_view text);
    std::u16string Cased(std::u16string_view text) const;

    void MoveCaret(int position, bool extend);
    void MoveLines(int lines, bool extend);
    void Select(int anchor, int caret);

    void OnButtonDown(POINT point, bool extend);
    void OnDoubleClick(POINT point);
    bool IsThirdClick(POINT point) const;
    void StartDrag();
    void OnDrag(POINT point);
    void OnScroll(bool vertical, int code, int position);
    void OnFocus(bool has);
    void MakeCaret() const;

    // --- View ---

    bool IsMultiline() const { return Style() & ES_MULTILINE; }
    bool IsReadOnly() const { return Style() & ES_READONLY; }
    RECT TextRect() const;
    int VisibleLines() const;
    // A line falls into parts between its tabs. Within a part the letters may run to the left.
    struct Part
    {
        std::u16string text; // as it is shown
        int begin = 0;       // in the line
        int left = 0;
        int width = 0;
    };
    std::vector<Part> PartsOf(const FontMeasure& font, std::u16string_view line) const;
    int LineWidth(const FontMeasure& font, int line) const;
    int CaretInLine(const FontMeasure& font, int line, int position) const; // from the beginning of the line
    // What a selection covers of a line: from and to, several times when letters run in both directions.
    std::vector<std::pair<int, int>> MarkedParts(const FontMeasure& font, int line, int from, int to) const;
    int LineLeft(const FontMeasure& font, const RECT& rect, int line) const;
    POINT PointOf(int position) const;
    int PositionAt(POINT point) const;         // between two characters
    int CharacterAt(POINT point) const;        // the one under the mouse
    bool Fits(std::u16string_view text) const; // in the place of the selection, in a field that does not scroll

    void ScrollToCaret();
    void ScrollTo(int x, int line);
    void UpdateBars();
    void PlaceCaret() const;
    void Draw(HDC dc, const RECT& client) override;
    void DrawLine(HDC dc, const FontMeasure& font, const RECT& rect, int line, bool showSelection) const;

    EditText mText;
    int mLimit = INT_MAX;
    char16_t mPassword = 0;
    int mLeftMargin = 0;
    int mRightMargin = 0;
    RECT mGivenRect;
    bool mbModified = false;
    bool mbDragging = false;
    bool mbDragsWords = false;
    std::pair<int, int> mFirstWord; // from which it began
    DWORD mWordChosenAt = 0;        // by a double click
    POINT mWordPlace = {-1, -1};
    char16_t mHalf = 0; // the first half of a character that is being typed
    int mWantedX = -1;  // where the caret wants to be in lines of other lengths

    int mScrollX = 0; // pixels
    int mTopLine = 0;
};

} // namespace platform
