// What the fields with a list that drops down have in common: the list, its keys, and the choice that goes to the
// server.
#pragma once

#include "inputs/combo_edit.h"
#include "inputs/drop_field.h"

#include "graphics/drawing/snapshot.h"
#include "gui/drop_list.h"
#include "widgets/item_lists.h"

namespace client {

class C_Feme_BaseCombobox : public C_DropField, public I_Fe__ComboboxListener, public I_Gui_DropListOwner
{
public:
    using C_DropField::C_DropField;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    void WriteXmlContent(C_XmlString& xml) const override;
    C_StringU GetText() const override { return GetValueText(); }

    // --- I_Fe__ComboboxListener ---

    C_Client__Element& GetElement() override { return *this; }
    bool IsListOnly() const override;
    bool HandleKey(UINT key) override;
    bool HandleCharacter(UINT character) override;
    void OnTyped(const C_StringU& text) override;
    void OpenDropDown(bool pressed) override;
    void OnEditFocus(bool gained, HWND other) override { C_DropField::OnEditFocus(gained, other); }
    void OnEditContextMenu(CPoint point) override;
    HBRUSH PaintEditBackground(CDC& dc, UINT kind) override;

    void OnItemChosen(int32_t index) override { SelectItem(index); }
    void OnListClosed() override;

protected:
    // --- What the kinds add ---

    virtual bool ShowsArrow() const { return IsListOnly(); } // the mouse cursor is an arrow instead of the text cursor
    virtual C_StringU GetShownText() { return C_StringU(std::u16string_view(GetEditWindow().GetWindowText())); }
    virtual void ShowEditMenuAt(CPoint point) = 0;
    // Adds the client's own items behind the server's.
    virtual void AppendEditMenu(C_Gui__BmpMenuBase& /*menu*/) const {}
    virtual C_StringU GetValueText() const = 0;     // the text of the value, which tests read from the form
    virtual void ApplySelection(int32_t index) = 0; // shows an entry's value
    // The entry that is shown; -1: the value is no entry.
    virtual int32_t FindCurrentItem() const = 0;
    virtual bool IsValueChanged() = 0; // differs from what the server knows
    // Writes the value if the server does not know it yet, and returns whether it did.
    virtual bool WriteChangedValue(C_Buffer& buffer, bool keepTrailingBlanks) = 0;
    virtual void ShowActionValue(const C_StringU& text) = 0;

    // Reads the fields that stand first in the creation record.
    void ReadSizes(C_Buffer& reader);
    void ReadButtonImage(C_Buffer& reader) { GetButton().UpdateButtonImage(reader.ReadInt32Or(-1)); }
    // Returns the entry that must be shown after an update of the list: the server has chosen it now, or has changed
    // the chosen one. -1: the value stays as it is.
    int32_t TakeChoice(const C_Fe__Listbase& items, uint32_t groups, bool isItemNew);
    // Returns true if such an entry is shown now.
    bool ReadNumberList(C_Fe__NumListbase& items, C_Buffer& reader, uint32_t groups);
    int32_t GetVerticalPlacement() const;
    void SelectItem(int32_t index);

    static constexpr int kEditId = 102;
    C_StringU GetTextToFit() override { return GetShownText(); }
    void CloseDropDown() override { mList.Close(); }
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void ShowTracked() override;
    void SkipTracked() override { ShowEditMenuAt(GetRequestedPoint()); }

    int32_t mCurrentIndex = -1; // the entry that the value came from
    int32_t mFormatRef = 0;

private:
    void ShowTypedText();
    void HighlightCurrent();
    void ForgetChangedItem();

    C_Gui_DropList mList{*this};
    int32_t mVisibleRows = 7;
};

// One into which texts or numbers are typed; a date has parts instead, which stand where they are.
class C_LineCombobox : public C_Feme_BaseCombobox, public I_DragDropPart
{
public:
    using C_Feme_BaseCombobox::C_Feme_BaseCombobox;
    static const S_WidgetCommands kCommands;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void SetHorizontalAlignment(int32_t alignment);
    C_Fe_DelayedRenderDrag* GetDragPart() override { return &GetTextDrag(); }
    C_Fe_DelayedRenderDrop* GetDropPart() override { return &GetTextDrag(); }

protected:
    C_Gui_EditLineBase& GetEditWindow() override = 0;
    virtual C_TextDragDrop& GetTextDrag() = 0;
    bool CreateEdit() override;
    void ApplyStyles(uint32_t oldAttributes) override;
};

} // namespace client
