#pragma once

#include "sample/element.h"

namespace sample {

// A frame with a caption around the panel in which it stands.
class GroupBox : public ElementOf<GroupBox>
{
public:
    GroupBox(int32_t id, std::string_view caption)
        : ElementOf(id, client::COM_CreateGroupBox)
        , mCaption(caption)
    {
        Framed().Colours(kNone, kNone, kQuietLine);
    }

    void WriteOwnFields(C_Buffer& buffer) const { WriteText(buffer, mCaption); }

private:
    std::string mCaption;
};

} // namespace sample
