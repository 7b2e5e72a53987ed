#pragma once

#include "sample/element.h"

namespace sample {

class PushButton : public ElementOf<PushButton>
{
public:
    static constexpr Look<PushButton> kTwoTones{0x1000};
    static constexpr Look<PushButton> kCutsCaption{0x100000};
    static constexpr Look<PushButton> kHidesFocusFrame{0x1000000};
    static constexpr Look<PushButton> kPictureLeft{0x4000}, kPictureRight{0x8000}, kPictureAbove{0x10000},
        kPictureBelow{0x20000};

    PushButton(int32_t id, std::string_view caption, int32_t pictureId = kNone)
        : ElementOf(id, client::COM_CreatePushButton)
        , mCaption(caption)
        , mPictureId(pictureId)
    {
        With(kColouredFrame | kLooksDifferent | kTwoTones).Colours(kNone, kButtonBack, kButtonLine);
    }

    // The font and colours of the button while the mouse is over it.
    PushButton& UnderMouse(uint16_t font, int32_t fore, int32_t back = kColourNotGiven, int32_t frame = kNone)
    {
        mUnderMouse = [=](C_Buffer& buffer) {
            buffer.WriteInt16(font);
            WriteInt32s(buffer, {fore, back, frame});
        };
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {0, 0, 0, 0, 0}); // margins, hotkey
        WriteText(buffer, mCaption);
        buffer.WriteInt32(mPictureId);
        if (mUnderMouse) {
            mUnderMouse(buffer);
        } else {
            buffer.WriteInt16(mFont);
            WriteInt32s(buffer, {mColours[0], kHotButtonBack, kHotButtonLine});
        }
    }

private:
    static constexpr Look<PushButton> kLooksDifferent{0x800000}; // another look while the mouse is over the button

    std::string mCaption;
    int32_t mPictureId;
    Fields mUnderMouse;
};

} // namespace sample
