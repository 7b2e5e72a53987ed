#pragma once

#include "sample/element.h"

namespace sample {

// A page of a tab control. Elements in it are placed as in a panel that has the size of the tab control.
class TabPage : public ElementOf<TabPage>
{
public:
    static constexpr Look<TabPage> kClosable{0x20000}; // the user can ask to close the page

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
        // The place (kNone: after the last page), and the picture.
        WriteInt32s(buffer, {kNone, mPictureId});
        // Both colours of the tab while the page is the current one.
        WriteInt32s(buffer, {mColours[0], kFormBack});
        WriteEmptyStyleSheet(buffer);
    }

private:
    std::string mCaption;
    int32_t mPictureId;
};

} // namespace sample
