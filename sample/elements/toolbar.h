#pragma once

#include "sample/element.h"
#include "sample/lists.h"

namespace sample {

// Buttons for some of the items of Element::Menu, in any order.
class Toolbar : public ElementOf<Toolbar>
{
public:
    static constexpr bool kShowsMenu = true;
    static constexpr Look<Toolbar> kRounded{0x1000}, kPicturesOnly{0x4000};
    static constexpr int32_t kGap = 0x3FFFC000;
    // An arrow beside the previous button, which opens the submenu of this item.
    static constexpr int32_t Arrow(int32_t item)
    {
        return static_cast<int32_t>(0x80000000u | static_cast<uint32_t>(item));
    }

    Toolbar(int32_t id, std::vector<int32_t> items)
        : ElementOf(id, client::COM_CreateToolbarWidget)
        , mItems(std::move(items))
    {
        Colours(kNone, kNone, kQuietLine); // the lines between groups
    }
    Toolbar& Lit(int32_t colour) // the colour of the button under the mouse
    {
        mLit = colour;
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteNumbers(buffer, mItems);
        buffer.WriteInt32(mLit);
    }

    static S_Change Items(std::vector<int32_t> items)
    {
        constexpr uint32_t kGroup = 0x10000;
        return {kGroup, [items](C_Buffer& buffer) { WriteNumbers(buffer, items); }};
    }

private:
    std::vector<int32_t> mItems;
    int32_t mLit = kNone;
};

} // namespace sample
