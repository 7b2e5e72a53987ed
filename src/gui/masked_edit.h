// The edit line of texts: free text, text that follows an input mask, or a password.
//
// With a mask the control decides itself what every key does; the window only shows the result. Without one it is a
// plain edit control. A value is the shown text: literals at their places, blanks where nothing was entered, nothing at
// all when nothing was entered anywhere.
#pragma once

#include "gui/edit_line.h"
#include "gui/edit_menu.h"
#include "gui/mask_text.h"

namespace client {

class C_MaskEdit : public C_Gui_EditLineBase
{
public:
    static constexpr int kBehindValue = -1;

    // A format as C_Format reads it; "*" makes a password field. The value is lost when the format changes.
    bool SetFormat(const C_StringU& format);
    const C_StringU& GetFormatText() const { return mFormatText; }
    const C_Gui_MaskText& GetMaskText() const { return mText; }

    // False when the control shows this value already; then the caret stays where it is.
    bool SetValueText(const C_StringU& value, int caret = kBehindValue);
    // The value, without blanks at its end unless these are kept. The window then shows it in the same way.
    C_StringU BuildDisplayText(bool keepTrailingBlanks);
    void ShowTypedText(const C_StringU& text) { ApplyValueText(text, kBehindValue); } // keeps blanks at the end
    void MoveCaretToEnd();

    // Characters that do not fit the mask are left out.
    void ReplaceSelection(const C_StringU& text);
    void InsertText(std::u16string_view text) override;
    // With Ctrl held the text goes in where it was dropped, else it becomes the value.
    void DropText(const C_StringU& text, const POINT& point);
    bool OnDropData(const COleDataObject& data);

    void Cut() override;
    void Clear() override; // the selection, or everything when nothing is selected

    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;

protected:
    virtual bool KeepsTrailingBlanks() const { return false; } // at the end of the value
    C_Gui_WayBack::Way FindWayBack() override;
    void PlaceCaretBehindText() override;
    void AfterClick() override { SnapCaret(); }

private:
    // Moves the caret to the next input position in this direction, or to `position` itself. Returns its place; -1:
    // there is none.
    enum class Direction { Back = -1, Stay = 0, Forward = 1 };
    int MoveCaret(int position, Direction direction);
    void DeleteCharacterAt(int caret, Direction direction);
    void SnapCaret();

    char16_t Cased(char16_t character) const;
    void TypeText(std::u16string_view text); // replaces the selection
    void TypeCharacter(char16_t character);  // into the mask
    int TypeUnit(char16_t unit);             // returns its place; -1: it does not fit
    bool HandleMaskKey(UINT key);            // false: the window's own procedure handles it
    void DeleteSelected();
    void UpdateWindowText(); // the window gets the text
    void ApplyValueText(const C_StringU& value, int caret);

    C_StringU mFormatText;
    C_Gui_MaskText mText;     // empty without a mask
    bool mbTypedOver = false; // the last key was handled already, so its character is ignored
    bool mbInserts = true;
    char16_t mHalf = 0; // first UTF-16 unit of a character that has two
};

class C_Gui_MaskEditline : public WithEditMenu<C_MaskEdit>
{
};

} // namespace client
