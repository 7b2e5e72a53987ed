// The edit line for numbers. After every key it shows the number in the format's notation.
#pragma once

#include "gui/edit_line.h"
#include "gui/edit_menu.h"
#include "gui/number_text.h"

#include <optional>

namespace client {

class C_NumEditline : public C_Gui_EditLineBase
{
public:
    double GetValue() const { return mText.GetValue(); }
    void SetValue(double value);
    const C_Format& GetFormat() const { return mText.GetFormat(); }
    void SetFormat(const C_Format& format);
    void SetEmptyText(const C_StringU& text); // shown without a value
    // Shows a text instead of all numbers until it is switched off.
    void SetOverrideText(bool on, const C_StringU& text);
    void RenderValue(double value, int zeros = 0);
    bool IsNumberFormat() const { return GetFormat().GetKind() == C_Format::kNumber; }

    // Places the caret behind so many digits of the integer part, or of the decimals.
    void SetCaretByDigits(int digits, bool afterDecimal);
    bool SelectAllText() { return SelectAll(); } // the number without its suffix

    // A text without digits changes nothing.
    void InsertText(std::u16string_view text) override;
    // With Ctrl held the text goes in where it was dropped, else it becomes the value.
    void DropText(const C_StringU& text, const POINT& point);

    void Cut() override;
    void Clear() override { Delete(); }
    void Delete(); // the selection, or the character behind the caret

    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;

protected:
    C_Gui_WayBack::Way FindWayBack() override;
    bool SelectAll() override;
    int GetSelectableLength() const override { return mText.GetNumberLength(); }
    void PlaceCaretBehindText() override { PlaceCaret(mText.GetNumberLength()); }
    void AfterClick() override; // the suffix cannot be selected
    int OnCreate(CREATESTRUCT* create) override;
    void OnKillFocus(CWnd* next) override;

private:
    template <class Change> void Edit(Change change);
    void Show();

    C_Gui_NumberText mText;
    std::optional<C_StringU> mOverrideText;
};

// The number line with a menu of editing commands. A disabled line still answers what a menu may offer; only a
// read-only one refuses changes.
class C_Gui_NumEditline : public C_NumEditline
{
public:
    bool CanCut() const override { return !(GetStyle() & ES_READONLY) && !GetSelection().IsEmpty(); }
    bool CanCopy() const override { return !GetSelection().IsEmpty(); }
    bool CanPaste() const override { return !(GetStyle() & ES_READONLY) && IsClipboardFormatAvailable(CF_UNICODETEXT); }
    bool CanDelete() const override { return CanCut(); }

    void OnContextMenu(CWnd*, CPoint point) override { ShowEditMenu(*this, point); }
};

} // namespace client
