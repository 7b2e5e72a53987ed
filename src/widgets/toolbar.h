// A row of small picture buttons for items of its own menu, in a flat look or in one of rounded bars.
#pragma once

#include "widgets/menu_band.h"
#include "widgets/rounded_bars.h"

#include "base/records/difference_arrays.h"

namespace client {

class C_Feme_ToolbarWidget : public C_MenuBand
{
public:
    C_Feme_ToolbarWidget(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    C_StringU GetWidgetLayoutInfo() const override;
    C_StringU FindContextMenuItem(std::span<const C_StringU> path) const override;

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    void OnNcPaint() override;

    int32_t GetButtonCount() const override { return static_cast<int32_t>(mItems.size()); }
    S_BandButton& GetButton(int32_t index) override { return mItems[static_cast<size_t>(index)]; }
    const C_Client__MenuItemV700* GetItem(int32_t index) const override;
    bool IsUsable(int32_t index) const override;
    bool OpensMenu(int32_t index) const override { return At(index).Is(C_TBButtonInfo::kDropDown); }
    int32_t GetPartner(int32_t index) const override;
    void AddMenuItems(int32_t index, std::vector<const C_Client__MenuItemV700*>& items) const override;
    void OnItemsChanged() override {}
    bool ShowsCaption(int32_t index) const override;

    void PlaceButtons(SIZE client) override;
    void PaintBand(HDC dc) override;
    void PaintMoreButton(HDC dc, const RECT& rect) override;

private:
    struct C_TBButtonInfo : S_BandButton
    {
        enum Kind { kButton, kDropDown, kSeparator };

        bool Is(Kind other) const { return kind == other; }

        int32_t command = -1; // the command of the menu item
        Kind kind = kButton;
        int32_t captionWidth = 0;
        RECT face{0, 0, 0, 0}; // the button's face in the rounded look
    };
    struct S_FlatColours
    {
        COLORREF hot;
        COLORREF pressed;
        COLORREF frame;
        COLORREF caption;
    };

    const C_TBButtonInfo& At(int32_t index) const { return mItems[static_cast<size_t>(index)]; }
    void ReadItems(C_Buffer& reader);
    bool IsRounded() const;
    // Both place the buttons in rows of that width, and answer how long the last row is.
    int32_t PlaceFlat(int32_t width);
    int32_t PlaceRounded(int32_t width);

    S_FlatColours GetFlatColours() const;
    COLORREF GetLineColour() const;
    C_TBSkinImages& GetSkin();
    void PaintFlatButton(HDC dc, int32_t index, const S_FlatColours& colours) const;
    void PaintRoundedButton(HDC dc, int32_t index);
    void PaintImage(HDC dc, int32_t index, int32_t x, int32_t y) const;

    C_IntDifferenceArray mItemValues; // the values of the items, as the server sent them
    std::vector<C_TBButtonInfo> mItems;
    std::vector<C_RoundedBars::S_Piece> mPieces; // the pieces of the rounded look
    std::unique_ptr<C_TBSkinImages> mSkin;
    COLORREF mSkinColour = 0xFFFFFF;
};

} // namespace client
