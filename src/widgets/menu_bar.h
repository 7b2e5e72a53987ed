// A menu bar that stands among the elements of a form. The server may complete its menus right before they open.
#pragma once

#include "forms/window_element.h"

#include "gui/menu_bar.h"
#include "gui/tooltip.h"

namespace client {

class C_Feme_MenubarWidget : public T_WindowElement<C_Gui__MenuBar>,
                             public I_Gui_StandaloneMenuListener,
                             public I_Gui_TipParts
{
public:
    C_Feme_MenubarWidget(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_MenubarWidget() override;

    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;

    void EnterKeyboardMode() override; // also before a letter opens a menu
    void QueueRedraw() override;
    // The form's focus element stays the same while the keyboard is here.
    void OnFocusChange(C_Client__Element*) override {}
    C_StringU FindContextMenuItem(std::span<const C_StringU> path) const override;
    void WriteXmlContent(C_XmlString& xml) const override { WriteMenuXml(xml); }

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnMenuChanged() override;
    void OnMenuFlagChanged() override;
    void OnMenuUnchanged() override { OpenCompleted(); }

    void OnMenuCommand(int32_t command) override;
    bool RequestWholeMenu() override;
    void ShowMenuTip(const C_StringU& text) override;

    void OnNcPaint() override { PaintFrame(kGenericColours); }
    void OnKillFocus(CWnd* next) override;

private:
    void TakeMenu();
    void RegisterWithForm(bool registers);

    std::array<COLORREF, 7> mColours; // as S_MenuBarColours::Change takes them
};

} // namespace client
