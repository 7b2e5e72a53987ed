#pragma once

#include "sample/element.h"

namespace sample {

// A page of a tab control. What is in it stands where it would in a panel of the control's size.
class TabPage : public ElementOf<TabPage>
{
public:
    static constexpr Look<TabPage> kClosable{0x20000}; // the user may ask for that

    TabPage(int32_t id, std::string_view caption, int32_t pictureId = kNone)
        : ElementOf(id, client::COM_CreateRegisterSeite)
        , mCaption(caption)
        , mPictureId(pictureId)
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        constexpr int32_t kAsTheControl = -2;
        WriteContainerFields(buffer, kAsTheControl, kAsTheControl, 0);
        WriteText(buffer, mCaption);
        WriteInt32s(buffer, {kNone, mPictureId});                                     // behind those that are there
        WriteInt32s(buffer, {kNone, mColours[1] == kNone ? kFormBack : mColours[1]}); // while it is the current one
        WriteEmptyStyleSheet(buffer);
    }

private:
    std::string mCaption;
    int32_t mPictureId;
};

} // namespace sample
