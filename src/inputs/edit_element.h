// What all fields for one value are: an edit line and an element in one object. The kinds add their value: how it is
// read, shown, compared and sent.
//
// The server hears of a changed value when the focus leaves the field. Until then the field knows both: what it shows
// and what the server knows.
#pragma once

#include "inputs/field_element.h"
#include "inputs/text_drag.h"

#include "forms/context_menu.h"
#include "forms/unsent_choice.h"

#include "gui/currency_edit.h"
#include "gui/masked_edit.h"
#include "gui/number_edit.h"
#include "widgets/hover_element.h"

namespace client {

enum EditAttribute : uint32_t {
    kEditCentred = 0x40,
    kEditRight = 0x80,
    kEditServerMenu = 0x4000, // the context menu comes from the server
    kEditReturnIsTab = 0x8000,
    kEditVerticallyCentred = 0x20000,
    kEditAtBottom = 0x40000,
    kEditEscapeReverts = 0x80000,
    kEditKeepsBlanks = 0x200000,
};

enum EditStyle : uint32_t {
    kEditKeepsSelection = 0x800, // nothing is selected by itself when the focus comes
};

template <class EditLine>
class T_EditElement : public T_HoverElement<T_ShortcutFirst<EditLine>>,
                      public C_Client__ContextMenu,
                      public C_TextDragDrop
{
public:
    T_EditElement(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    bool UpdateFont() override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    void WriteXmlContent(C_XmlString& xml) const override;
    static const S_WidgetCommands kCommands;
    void SetHorizontalAlignment(int32_t alignment);

    // --- What the edit line asks ---

    bool IsSelectAllOnFocus() const override { return !this->HasStyle(kEditKeepsSelection); }
    std::optional<RECT> GetNonClientInsets() const override;

    void OnChar(UINT character, UINT repeat, UINT flags) override;

    void OnContextMenu(CWnd* window, CPoint point) override;

    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    // Writes the value into the buffer when the server does not know it yet.
    virtual bool WriteChangedValue(C_Buffer& buffer, bool keepTrailingBlanks) = 0;
    // Goes back to the value that the user last completed or the server sent.
    virtual void TakeBack() = 0;
    // True while the value is sent although the user is still typing it.
    bool IsStillTyped() const { return this->GetController()->GetConnection().GetRules().mbInPassing; }
    virtual void ShowActionValue(const C_StringU& text) = 0; // the value as a recorded action holds it

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ReadPlaceholder(C_Buffer& reader);

    C_UnsentChoice mUnsentChoice{*this};

    bool HasHoverLook() const override { return this->HasStyle(kFieldHoverFrame); }
    void ApplyStyles(uint32_t oldAttributes) override;
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnTextDropped(const C_StringU& text, const POINT& point) override;
    void OnPaint() override;
    void OnNcPaint() override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    void ShowTracked() override;
    void SkipTracked() override { EditLine::OnContextMenu(this, GetRequestedPoint()); }

private:
    void SetAlignmentStyle(DWORD style);
    C_Client__Element& GetFieldElement() override { return *this; }
    void PaintPlaceholder(HDC dc) const;
    bool HasFocusMark() const { return platform::GetFocus() == this->m_hWnd && !t_SnapshotRendering; }
    void PaintFocusMark(HDC dc, int32_t place) const;

    C_StringU mPlaceholder; // the hint shown in an empty field
    int32_t mContentHeight = 0;
};

extern template class T_EditElement<C_Gui_CurrencyEditline>;
extern template class T_EditElement<C_Gui_MaskEditline>;
extern template class T_EditElement<C_Gui_NumEditline>;

} // namespace client
