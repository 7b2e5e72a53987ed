// A list of texts, of which one or several can be chosen.
#pragma once

#include "forms/context_menu.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"
#include "gui/moved_rows.h"
#include "services/element_drag.h"
#include "widgets/item_lists.h"

#include "platform/framework/controls.h"

namespace client {

class C_Feme_Listbox : public T_WindowElement<CListBox>, public C_Client__ContextMenu, public C_Fe_DelayedRenderDrag
{
public:
    C_Feme_Listbox(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnCreated(bool uiChanged) override;
    bool UpdateFont() override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    void WriteXmlContent(C_XmlString& xml) const override;
    bool GetDragText(C_StringU& text) const override; // the chosen entries, each with a line feed

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    BOOL OnReflectedCommand(UINT code) override;
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override;
    void OnNcPaint() override;
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;

private:
    void Fill();
    S_ListRows GetRows() const;
    std::vector<int32_t> GetKnown();               // the entries that are chosen as the server knows it
    void Select(std::span<const int32_t> entries); // selects only these; -1 stands for none
    void OnSelectionChanged(bool evenIfSame = false);
    void ChooseOnly(int32_t index); // -1 chooses nothing
    std::vector<int32_t> GetSelected() const;
    int32_t EntryAt(const CPoint& point) const; // -1 beside the entries

    C_Fe__MultistringListbase mItems;
    bool mbMultiple = false;
    bool mbHasServerChosen = false; // in this exchange
    bool mbHasMoved = false;        // chosen entries have moved in this exchange, which the server must hear
    C_UnsentChoice mUnsentChoice{*this};
};

} // namespace client
