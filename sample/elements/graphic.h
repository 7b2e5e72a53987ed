#pragma once

#include "sample/element.h"
#include "sample/scale.h"

#include <array>

namespace sample {

// A picture of Commands::Image.
class Graphic : public ElementOf<Graphic>
{
public:
    static constexpr Look<Graphic> kStretched{0x101000}, kKeepsAspect{0x103000}, kTiled{0x4000}; // 0x100000: smooth
    static constexpr Look<Graphic> kZoomButtons{0x20000};
    static constexpr Report<Graphic> kClicks{0x4}, kDoubleClicks{0x8};
    static constexpr Report<Graphic> kMouseOver{0x8000}; // the events have the place in the picture

    static constexpr S_EventFields kEvents[] = {{client::COM_SelectTrigger, "i x:i y:i", Happening::Click},
                                                {558, "x:i y:i"},
                                                {client::COM_Msk_UpdatePosSize, "x:i y:i ii", Happening::Place}};

    Graphic(int32_t id, int32_t pictureId)
        : ElementOf(id, client::COM_CreateGrafik)
        , mPictureId(pictureId)
    {
    }

    // The user can move the picture with the mouse. The limits are left, right, top and bottom; it moves in steps.
    Graphic& Movable(std::array<int32_t, 4> limits, int32_t stepX = 1, int32_t stepY = 1)
    {
        constexpr Look<Graphic> kMovable{0x80000};
        mMoves = {limits[0], limits[1], limits[2], limits[3], stepX, stepY};
        return With(kMovable);
    }

    static S_Change Picture(int32_t pictureId) { return MakeChange(0x10000, pictureId); }
    static S_Change PictureUnderMouse(int32_t pictureId) { return MakeChange(0x80000, pictureId); }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteContainerFields(buffer);
        WriteInt32s(buffer, {mPictureId, kNone});
        for (const int32_t length : mMoves)
            WriteLengths(buffer, {length});
        buffer.WriteInt32(kNone);
    }

private:
    static S_Change MakeChange(uint32_t group, int32_t pictureId)
    {
        return {group, [pictureId](C_Buffer& buffer) { buffer.WriteInt32(pictureId); }};
    }

    int32_t mPictureId;
    std::vector<int32_t> mMoves;
};

} // namespace sample
