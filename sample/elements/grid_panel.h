#pragma once

#include "sample/element.h"
#include "sample/scale.h"

namespace sample {

// A panel that places its elements one after the other, like the words of a text. Only their sizes matter, not their
// places.
class GridPanel : public ElementOf<GridPanel>
{
public:
    static constexpr Look<GridPanel> kInColumns{0x1000}; // otherwise in rows
    static constexpr Look<GridPanel> kRowsCentre{0x2000}, kRowsBottom{0x4000}, kColumnsCentre{0x40},
        kColumnsRight{0x80};
    static constexpr Report<GridPanel> kScrolling{0x100000};

    static constexpr S_EventFields kEvents[] = {{client::COM_ScrollTrigger, "iiB"}};

    GridPanel(int32_t id, int32_t spacing, int32_t inset = 0)
        : ElementOf(id, client::COM_CreateGridPanel)
        , mSpacing(spacing)
        , mInset(inset)
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer);
        WriteLengths(buffer, {mInset, mInset, mInset, mInset, mSpacing, mSpacing});
    }

private:
    int32_t mSpacing;
    int32_t mInset;
};

} // namespace sample
