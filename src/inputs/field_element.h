// What fields do alike, whether the edit line is the element itself or a part of it.
#pragma once

#include "forms/unsent_choice.h"
#include "forms/windows/form_base.h"

#include "base/values/country_entry.h"
#include "gui/masked_edit.h"
#include "platform/exchange/marked_text.h"

namespace client {

// Sends what the focus leaves behind. `write` writes the value when the server does not know it yet, and answers
// whether it did. Under a question of the server a field keeps what it has, unless somebody wants it to be told now.
template <class Write> bool SendFieldValue(C_Client__Element& field, C_Client__Element* cause, bool commit, Write write)
{
    const CWnd* formWindow = field.GetForm()->GetFormWindow();
    if (field.IsInsideReadOnly() || (!commit && formWindow && !formWindow->IsWindowEnabled()))
        return false;
    C_Buffer* buffer = field.GetController()->GetConnection().GetComBuffer(true, -1);
    if (!buffer)
        return false;
    const bool changed = write(*buffer);
    return commit || field.SendOutTrigger(buffer, cause, false, changed);
}

// Reads what the server says of a value that it knows as `known`. While somebody types, that may only repeat what it
// was told before: then the group goes, and what is typed stays.
template <class Value>
void ReadFieldValue(const C_UnsentChoice& choice, bool isEdited, Value& known, uint32_t& groups, uint32_t group,
                    auto read)
{
    const Value former = known;
    choice.Read(known, groups, group, read);
    if (isEdited && groups != kAllGroups && (known == former || (known != known && former != former))) // no numbers
        groups &= ~group;
}

// Whether somebody can type or choose there now. What has dropped down from a field closes with that.
inline bool IsOpenToInput(const C_Client__Element& field)
{
    return field.IsInsideEnabled() && !field.IsInsideReadOnly() && field.IsVisibleChain();
}

constexpr int32_t kFieldFrame = 4;         // both edges together
constexpr uint32_t kFieldHoverFrame = 0x1; // of the style word: the frame lights up under the mouse

// A field is as high as a line of its font; one that keeps its size keeps that. True: the height is another one now.
bool FollowFont(C_Client__Element& field, int32_t frame, int32_t& contentHeight);

// The form moves the focus.
void PassTabOn(const C_Client__Element& field);

// A text that does not fit is shown without the mask.
bool FitsMask(const C_StringU& text, const C_StringU& mask);

// What the server calls by this number; empty without one.
C_StringU FindMask(const C_Client__Element& field, int32_t formatRef);

// A format may come after the field. It holds as soon as the text fits.
void TakeLateFormat(C_MaskEdit& edit, const C_StringU& format);

// For tests that do it again: a text that was entered, as the buffer has it now. No log shows a password.
void RecordEnteredText(C_Client__Element& field, C_Buffer& buffer, const C_StringU& text, bool isPassword);

// C_Client__Element::SaveRestoreValue of masked texts.
bool SaveRestoreText(C_MaskEdit& edit, const C_StringU& known, bool restore, S_UnsentValue& value);

// In the corner of the edit part that has the keyboard.
void PaintFocusCorner(HDC dc, HWND edit, const C_Client__Element& field);

// Ctrl with the letter; 0 stands for the menu's "Delete", which has no key of its own.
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
        auto* form = dynamic_cast<C_Fe_FormBase*>(GetFieldElement().GetForm());
        return form && !IsPastingMarkedText() && form->HandleShortcut(EditingKey(letter), GetFieldElement());
    }
    // Whether the form's shortcut for the key is on; nothing without one.
    std::optional<bool> GetShortcutState(char letter) const
    {
        C_Client__Element& element = const_cast<T_ShortcutFirst*>(this)->GetFieldElement();
        const auto* form = dynamic_cast<const C_Fe_FormBase*>(element.GetForm());
        bool enabled = false;
        return form && form->FindShortcut(EditingKey(letter), element, &enabled) ? std::optional(enabled)
                                                                                 : std::nullopt;
    }
};

} // namespace client
