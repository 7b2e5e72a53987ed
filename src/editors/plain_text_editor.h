// The element for editing plain text with many lines.
#pragma once

#include "editors/text_editor_element.h"

#include "services/element_drag.h"
#include "services/element_drop.h"

namespace client {

class C_Feme_AsciiEditor : public C_TextEditorElement, public C_Fe_DelayedRenderDrag, public C_Fe_DelayedRenderDrop
{
public:
    C_Feme_AsciiEditor(C_Buffer& reader, C_Client__Form* form);
    static const S_WidgetCommands kCommands;

    void CreateElementWindow() override;
    void CheckSpelling(bool on);
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool UsesGivenSize() const override { return true; }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

    // --- Dragged texts ---

    bool GetDragText(C_StringU& text) const override;
    DROPEFFECT OnSimpleDragOver(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT& point) override;
    DROPEFFECT OnLocalDragOver(const std::vector<UINT>&, DROPEFFECT, const POINT&) override { return DROPEFFECT_NONE; }
    bool OnSimpleDrop(const COleDataObject& data, DROPEFFECT effect, const POINT& point) override;

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnTextModified(const S_EditorNotice& notice) override;
    std::span<const MenuItem> GetMenuItems() const override;
    void UpdateMenu(CMenu& menu) const override;
    bool AsksServerForMenu() const override;
    bool ContinuesSearchOfOthers() const override { return false; }
    bool OffersSpelling() const override { return true; }
    void OnSpellCheckingChanged(bool on, bool byUser) override;
    BOOL OnExecuteCommand(UINT id) override;

private:
    void ApplyMaxLengthFormat(int32_t formatId);
    // A press on selected text may become a drag. If the mouse does not move, it was a click.
    bool HandleDragMouse(UINT message, WPARAM wParam, LPARAM lParam);

    bool mbServerChoseSpelling = false;
    int32_t mGivenWidth = 0; // the width with which the content was measured last
    SIZE mContentSize{};
};

} // namespace client
