// What the widgets of one user-interface thread share, and what they ask its connection for. The thread's controller
// derives from C_Gui__ThreadIcons; the widgets know nothing else of it.
#pragma once

#include "graphics/gdi/gdi_image.h"

#include "platform/system/types.h"

#include <array>
#include <unordered_map>

namespace client {

class C_Fe__GrafikCache;
class C_ImageValueRepresentation;

// --- Sizes of the widget set. They follow the screen's resolution unless the server switched scaling off ---

int32_t ScaleWidgetSize(int32_t pixels);
inline int32_t GetMenuIconSize()
{
    return ScaleWidgetSize(16);
}
inline int32_t GetListItemHeight()
{
    return ScaleWidgetSize(20);
}
int32_t GetTreeBoxSize(); // odd, so that the cross has a middle

enum class TreeBox { Collapsed, Expanded, CollapsedDisabled, ExpandedDisabled };

// Small pictures that widgets share, by their numbers among the resources.
enum class WidgetPicture : uint16_t {
    DropDownArrow = 804,
    AllTabs = 805,
    TabsLeft = 806,
    TabsRight = 807,
    NoTabsLeft = 808,
    NoTabsRight = 809,
    TabClose = 811,
    TabCloseHot = 812,
    DropDownArrowDisabled = 813,
    SortedUp = 824, // the server may replace these four
    SortedDown = 825,
    SortedUpSecond = 826,
    SortedDownSecond = 827,
    Radio = 829,
    RadioChosen = 830,
    RadioDisabled = 831,
    RadioChosenDisabled = 832,
    Box = 833,
    BoxChecked = 834,
    BoxDisabled = 835,
    BoxCheckedDisabled = 836,
    BoxNeither = 837,
};

class C_Gui__ThreadIcons
{
public:
    C_Gui__ThreadIcons();
    virtual ~C_Gui__ThreadIcons();
    C_Gui__ThreadIcons(const C_Gui__ThreadIcons&) = delete;
    C_Gui__ThreadIcons& operator=(const C_Gui__ThreadIcons&) = delete;

    static C_Gui__ThreadIcons* GetCurrent(); // null on a thread without a connection

    virtual C_Fe__GrafikCache& GetGraphicTable() = 0;
    virtual HFONT GetFontById(uint16_t id) = 0; // the default font for an unknown id
    virtual uint16_t GetLanguage() = 0;         // telephone code of a country

    // The server's graphic, else the picture among the resources (0: none), else null.
    std::unique_ptr<C_GDIImage> MakeImage(int32_t graphicId, UINT resourceId);
    C_GDIImage& GetTreeBox(TreeBox box);
    // Loaded at the first call. Indicators come at the size for this screen. Null: there is no such picture.
    C_GDIImage* GetPicture(WidgetPicture picture);
    // `text` has four graphic ids: both upwards, then both downwards. False: another number of ids, which changes
    // nothing.
    bool SetTableSortSymbols(const C_StringA& text);

    // The check mark of menu items.
    C_GDIImage* GetCheckMark(bool onFilledBox, bool disabled);
    // The server's own check marks for the menus with much room: two graphic ids, for usable and for disabled items.
    void SetMenuCheckImages(const C_StringA& text);
    C_GDIImage* GetSpaciousCheckMark(bool disabled);

private:
    std::array<std::unique_ptr<C_GDIImage>, 4> mTreeBoxes;
    std::array<std::unique_ptr<C_GDIImage>, 4> mCheckMarks;
    std::array<std::unique_ptr<C_GDIImage>, 2> mSpaciousCheckMarks; // null: the usual ones
    int32_t mTreeBoxSize = 0;                                       // for which the boxes were drawn
    std::unordered_map<WidgetPicture, std::unique_ptr<C_GDIImage>> mPictures;
    int32_t mPictureScale = 0; // for which they were loaded
};

// The server's graphic, as it is and greyed. Null on a thread without a connection and for an unknown id.
C_ImageValueRepresentation* GetThreadImageRepresentation(int32_t graphicId);
C_ImageValueRepresentation* GetThreadDisabledImageRepresentation(int32_t graphicId);

// Null when there is no such picture.
GpBitmapOwner LoadPngResource(UINT id);

} // namespace client
