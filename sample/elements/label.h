#pragma once

#include "sample/element.h"

namespace sample {

class Label : public ElementOf<Label>
{
public:
    static constexpr Look<Label> kCentred{0x40}, kRight{0x80};
    static constexpr Look<Label> kServerMenu{0x2000};         // a right click asks the server for a menu
    static constexpr Look<Label> kVerticallyCentred{0x20000}; // labels with one line have it by default
    static constexpr Look<Label> kWraps{0x8000};              // long texts are wrapped into several lines
    static constexpr Look<Label> kPlainCursor{0x200000};
    static constexpr Report<Label> kClicks{0x4}, kDoubleClicks{0x8}, kMouseOver{0x8000};

    Label(int32_t id, std::string_view caption)
        : ElementOf(id, client::COM_CreateLabel)
        , mCaption(caption)
    {
        With(kVerticallyCentred);
    }
    Label& With(Look<Label> look)
    {
        if (look.attributes & kWraps.attributes) // wrapped texts begin at the top, unless another option says otherwise
            Without(kVerticallyCentred);
        return ElementOf::With(look);
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {0, 0, 0, 0}); // margins
        WriteText(buffer, mCaption);
    }

private:
    std::string mCaption;
};

} // namespace sample
