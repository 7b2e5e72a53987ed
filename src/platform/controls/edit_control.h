// Internal: the text field. `edit.cpp` has the messages and the input, `edit_view.cpp` the positions and the drawing.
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

    // --- Changes by the user, or by messages that act like the user; all of them notify the parent ---

    void OnKeyDown(int key);
    void OnChar(char16_t character);
    void Insert(std::u16string_view text, bool undoable = true); // cuts the text at the limits
    void Replace(std::u16string_view text, bool undoable = true);
    void DeleteTo(int position); // or deletes the selection, when there is one
    void Undo();
    void Copy() const;
    void OfferSelection() const; // offers it to the middle mouse button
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
    bool TakesCharacter(char16_t typed) const { return !(Style() & ES_NUMBER) || (typed >= u'0' && typed <= u'9'); }
    RECT TextRect() const;
    int VisibleLines() const;
    // A line is divided into parts at its tabs. Within a part, letters may run from right to left.
    struct Part
    {
        std::u16string text; // as it is shown
        int begin = 0;       // index in the line
        int left = 0;
        int width = 0;
    };
    std::vector<Part> PartsOf(const FontMeasure& font, std::u16string_view line) const;
    int LineWidth(const FontMeasure& font, int line) const;
    int CaretInLine(const FontMeasure& font, int line, int position) const; // distance from the beginning of the line
    // The horizontal ranges of a line that the selection covers. There are several when letters run in both directions.
    std::vector<std::pair<int, int>> MarkedParts(const FontMeasure& font, int line, int from, int to) const;
    int LineLeft(const FontMeasure& font, const RECT& rect, int line) const;
    POINT PointOf(int position) const;
    int PositionAt(POINT point) const;  // the nearest position between two characters
    int CharacterAt(POINT point) const; // the character under the mouse
    // Whether the text fits in place of the selection, in a field that does not scroll.
    bool Fits(std::u16string_view text) const;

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
    bool mbDragging = false;
    bool mbDragsWords = false;
    std::pair<int, int> mFirstWord; // the word at which dragging began
    DWORD mWordChosenAt = 0;        // time of the last double click
    POINT mWordPlace = {-1, -1};
    char16_t mHalf = 0; // first half of a surrogate pair that is being typed
    int mWantedX = -1;  // horizontal position that the caret keeps when it moves through shorter lines

    int mScrollX = 0; // in pixels
    int mTopLine = 0;
};

} // namespace platform
