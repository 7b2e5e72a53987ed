// A band of large and small picture buttons in labelled groups, made from its own menu: an item with others below it is
// a group, and those are its buttons.
#pragma once

#include "widgets/menu_band.h"

#include "gui/ribbon_renderer.h"

namespace client {

class C_Feme_RibbonWidget : public C_MenuBand
{
public:
    C_Feme_RibbonWidget(C_Buffer& reader, C_Client__Form* form)
        : C_MenuBand(reader, form)
    {
    }

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    C_StringU GetWidgetLayoutInfo() const override;
    void WriteXmlContent(C_XmlString& xml) const override;
    C_StringU FindContextMenuItem(std::span<const C_StringU> path) const override;

protected:
    void ApplyStyles(uint32_t oldAttributes) override;

    int32_t GetButtonCount() const override { return static_cast<int32_t>(mButtons.size()); }
    S_BandButton& GetButton(int32_t index) override { return mButtons[static_cast<size_t>(index)]; }
    const C_Client__MenuItemV700* GetItem(int32_t index) const override { return mItems[static_cast<size_t>(index)]; }
    bool IsUsable(int32_t index) const override;
    bool OpensMenu(int32_t index) const override { return At(index).opensMenu; }
    void AddMenuItems(int32_t index, std::vector<const C_Client__MenuItemV700*>& items) const override;
    void OnItemsChanged() override { RebuildButtons(); }
    bool ShowsCaption(int32_t index) const override { return At(index).kind != C_RBButtonInfo::kPictureOnly; }

    void PlaceButtons(SIZE client) override;
    void PaintBand(HDC dc) override;
    void PaintMoreButton(HDC dc, const RECT& rect) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    int OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message) override;
    void OnMenuWanted(int32_t index) override;
    void OnTimer(UINT_PTR id) override;

private:
    const C_RBButtonInfo& At(int32_t index) const { return mButtons[static_cast<size_t>(index)]; }
    void ReadColours(C_Buffer& reader);
    void RebuildButtons();
    void AddButton(const C_Client__MenuItemV700& item, const C_StringU& groupCaption);
    C_RibbonRenderer MakeRenderer() const;
    C_GDIImage* FindImage(int32_t index) const;

    COLORREF mCheckedColour = 0;
    COLORREF mHighlightColour = 0;
    COLORREF mLabelColour = 0;
    COLORREF mSeparatorColour = 0;
    std::vector<C_RBButtonInfo> mButtons;
    std::vector<const C_Client__MenuItemV700*> mItems; // the items of the buttons; null for the lines between groups
    SIZE mSize{0, 0};                                  // the size of the whole band
    // The mouse is over the arrow of this button, and only the arrow is lit.
    int32_t mOverArrowOf = kNoButton;
    int32_t mLateButton = kNoButton; // the button whose menu opens in a moment
    // The click that is handled now also brings the window to the front.
    bool mbComesToFront = false;
};

} // namespace client
