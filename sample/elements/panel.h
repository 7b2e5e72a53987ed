#pragma once

#include "sample/element.h"
#include "sample/scale.h"

namespace sample {

// A container: other elements stand in it with Element::In.
class Panel : public ElementOf<Panel>
{
public:
    // Scroll bars for content that is larger than the panel. With Own, they also appear when the panel is smaller than
    // the size that DesignedFor gives.
    enum class Bars : int32_t { WhenNeeded = -1, Own = 1, None = 2, UnderMouse = 3, Unseen = 5 };

    // The edges that the user can drag.
    static constexpr Look<Panel> kDragTop{.style = 0x40}, kDragLeft{.style = 0x80}, kDragRight{.style = 0x100},
        kDragBottom{.style = 0x200};
    static constexpr Look<Panel> kRedWhileDragged{.style = 0x2000};
    static constexpr Look<Panel> kHidesWhenLeft{.style =
                                                    0x20}; // the server is asked to hide it after a click elsewhere

    static constexpr Report<Panel> kClicks{0x20000}; // also clicks on the elements in the panel

    static constexpr S_EventFields kEvents[] = {
        {client::COM_Msk_UpdatePosSize, "x:i y:i width:i height:i", Happening::Place}};

    explicit Panel(int32_t id, Bars bars = Bars::WhenNeeded)
        : ElementOf(id, client::COM_CreatePanel)
        , mBars(bars)
    {
    }

    // The size for which the content was made: anchored elements move and grow with the difference to the real size. It
    // is also for the panels of a splitter. A panel with Own names its bars again: its content keeps that size.
    static S_Change DesignedFor(int32_t width, int32_t height, Bars bars = Bars::WhenNeeded)
    {
        constexpr uint32_t kPanelGroup = 0x1;
        constexpr int32_t kContentFollows = 0;
        return {kPanelGroup, [=](C_Buffer& buffer) {
                    WriteLengths(buffer, {width, height});
                    WriteInt32s(buffer, {bars == Bars::WhenNeeded ? kContentFollows : static_cast<int32_t>(bars), 0});
                }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer, kNone, kNone, static_cast<int32_t>(mBars));
    }

private:
    Bars mBars;
};

} // namespace sample
