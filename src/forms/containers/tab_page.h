// One page of a tab control, with what its tab shows.
#pragma once

#include "forms/context_menu.h"
#include "forms/panel.h"

#include "base/records/archived_values.h"
#include "graphics/decoders/animation.h"
#include "gui/tab_strip.h"

namespace client {

class C_Feme_Register;

class C_Feme_Registerseite : public C_Feme_Panel, public C_Client__ContextMenu, public C_Gui_TabPage
{
public:
    C_Feme_Registerseite(C_Buffer& reader, C_Client__Form* form);
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    C_StringU GetCaption() const override { return mCaption; }
    HWND SetFocus(bool quiet) override;
    bool UpdateFont() override;
    void QueueRedraw() override;
    C_StringU FindContextMenuItem(std::span<const C_StringU> path) const override;
    void WriteXmlContent(C_XmlString& xml) const override;

    // --- Among the other pages ---

    C_Feme_Register* GetTabControl() const;
    int32_t GetTabIndex() const { return mTabIndex; }
    void SetTabIndex(int32_t index) { mTabIndex = index; }
    bool ComesBack() const { return mbComesBack; } // is shown again, but its tab has no place yet
    void SetComesBack(bool comesBack) { mbComesBack = comesBack; }
    void ShowOrHide() { ApplyWindowStyles(); } // after another page became the current one
    void ShowMenuAt(const POINT& onScreen);
    SIZE GetDesignSize() const override;

    // --- Its tab ---

    HWND GetPageWindow() const override { return m_hWnd; }
    HFONT GetTabFont(bool selected) const override;
    S_Rect4 GetTabMargins(bool selected) const override;
    C_GDIImage* GetTabImage(bool selected, Part part) const override;
    void DrawTabIcon(HDC dc, int32_t x, int32_t y, bool selected) override;
    COLORREF GetTextColour(bool selected) const override;
    COLORREF GetTabColour(bool selected) const override;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    bool ShowsWindow() const override; // only of the current page
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void ReadPageAttributes(C_Buffer& reader, uint32_t groups);
    void SetGraphic(int32_t id);

    C_FLib__StyleSheet mStyleSheet;   // pictures, margins and fonts of the tab, for strips made of pictures
    S_AnimationHolder mAnimations[2]; // of an icon that moves: on a usual tab and on the selected one
    int32_t mTabIndex = -1;           // -1: no tab, or no number from the server
    COLORREF mSelectedTextColour = kNoColourWord;
    COLORREF mSelectedTabColour = kNoColourWord;
    bool mbComesBack = false;
    bool mbWasVisible; // when styles were applied last
};

} // namespace client
