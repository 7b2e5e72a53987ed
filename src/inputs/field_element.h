// What fields do alike, whether the edit line is the element itself or a part of it.
#pragma once

#include "forms/unsent_choice.h"
#include "forms/windows/form_base.h"

#include "base/values/country_entry.h"
#include "gui/masked_edit.h"
#include "gui/number_text.h"
#include "platform/exchange/marked_text.h"

namespace client {

// Sends the value that the user has entered. `write` writes it if the server does not know it yet, and returns whether
// it did. While a question of the server disables the form, leaving the field sends nothing.
template <class Write>
bool SendFieldValue(C_Client__Element& field, C_Client__Element* cause, ValueTime time, Write write)
{
    const CWnd* formWindow = field.GetForm()->GetFormWindow();
    if (field.IsInsideReadOnly() || (time == ValueTime::WhenLeft && formWindow && !formWindow->IsWindowEnabled()))
        return false;
    C_Buffer* buffer = field.GetController()->GetConnection().GetComBuffer();
    if (!buffer)
        return false;
    const bool changed = write(*buffer);
    return time != ValueTime::WhenLeft || field.SendOutTrigger(buffer, cause, false, changed);
}

// Carries out an update of the server. What the user has typed is newer than the value in it as long as the server has
// not heard of it, so it stays.
template <class Field> uint32_t UpdateBehindTyping(Field& field, C_Buffer& reader)
{
    const uint32_t groups = field.C_Client__Element::ApplyServerUpdate(reader);
    if (!(groups & kOwnGroups))
        return groups;
    S_UnsentValue typed;
    const bool isTyped = field.SaveRestoreValue(false, typed);
    field.ReadGroups(reader, groups);
    if (isTyped)
        field.SaveRestoreValue(true, typed);
    return groups;
}

// Whether the user can type or choose in the field now. An open list or calendar closes when that ends.
inline bool IsOpenToInput(const C_Client__Element& field)
{
    return field.IsInsideEnabled() && !field.IsInsideReadOnly() && field.IsVisibleChain();
}

constexpr int32_t kFieldFrame = 4;         // the frame's thickness at both edges together
constexpr uint32_t kFieldHoverFrame = 0x1; // of the style word: the frame lights up under the mouse

// Measures a field that is one line of its font high. A field with a fixed height takes that height. True: it has
// changed.
bool FollowFont(C_Client__Element& field, int32_t frame, int32_t& contentHeight);

// Passes the Tab key to the form, which moves the focus.
void PassTabOn(const C_Client__Element& field);

// A text that does not fit is shown without the mask.
bool FitsMask(const C_StringU& text, const C_StringU& mask);

// The input mask with this number in the format cache; empty when there is none.
C_StringU FindMask(const C_Client__Element& field, int32_t formatRef);

// The server may send a format after the field that uses it. The edit line takes it as soon as the text fits.
void TakeLateFormat(C_MaskEdit& edit, const C_StringU& format);

// Records an entered text for the replay of tests. Passwords are kept out of all logs.
void RecordEnteredText(C_Client__Element& field, C_Buffer& buffer, const C_StringU& text, bool isPassword);

// Does the work of C_Client__Element::SaveRestoreValue for masked texts.
bool SaveRestoreText(C_MaskEdit& edit, const C_StringU& known, bool restore, S_UnsentValue& value);

// The same for numbers.
template <class EditLine> bool SaveRestoreNumber(EditLine& edit, double known, bool restore, S_UnsentValue& value)
{
    if (restore) {
        if (edit.HasOverrideText())
            return false;
        edit.SetValue(value.number);
        edit.GoOnTyping();
        return true;
    }
    value.number = edit.GetValue();
    if (EqualDoubleOrBothNaN(value.number, known) && !edit.IsTyped())
        return false;
    edit.NoteTyping();
    edit.SetValue(known);
    return true;
}

// Marks the corner of the edit part while that has the focus.
void PaintFocusCorner(HDC dc, HWND edit, const C_Client__Element& field);

// The shortcut key of an editing command: Ctrl with the letter. 0 stands for the menu's "Delete", which has no letter.
S_ShortcutKey EditingKey(char letter);

// A shortcut of the form comes before the editing command of the same key.
template <class EditLine> class T_ShortcutFirst : public EditLine
{
public:
    void Cut() override
    {
        if (!RunShortcut('X'))
            EditLine::Cut();
    }
    void Copy() override
    {
        if (!RunShortcut('C'))
            EditLine::Copy();
    }
    void Paste() override
    {
        if (!RunShortcut('V'))
            EditLine::Paste();
    }
    void Clear() override
    {
        if (!RunShortcut(0))
            EditLine::Clear();
    }
    bool CanCut() const override { return GetShortcutState('X').value_or(EditLine::CanCut()); }
    bool CanCopy() const override { return GetShortcutState('C').value_or(EditLine::CanCopy()); }
    bool CanPaste() const override { return GetShortcutState('V').value_or(EditLine::CanPaste()); }
    bool CanDelete() const override { return GetShortcutState(0).value_or(EditLine::CanDelete()); }

protected:
    virtual C_Client__Element& GetFieldElement() = 0;

private:
    bool RunShortcut(char letter)
    {
        auto* form = static_cast<C_Fe_FormBase*>(GetFieldElement().GetForm());
        return form && !IsPastingMarkedText() && form->HandleShortcut(EditingKey(letter), GetFieldElement());
    }
    // Whether the form's shortcut for the key is enabled; empty when the form has none.
    std::optional<bool> GetShortcutState(char letter) const
    {
        C_Client__Element& element = const_cast<T_ShortcutFirst*>(this)->GetFieldElement();
        const auto* form = static_cast<const C_Fe_FormBase*>(element.GetForm());
        bool enabled = false;
        return form && form->FindShortcut(EditingKey(letter), element, &enabled) ? std::optional(enabled)
                                                                                 : std::nullopt;
    }
};

} // namespace client
