// What all fields for one line of text have in common.
#pragma once

#include "sample/element.h"

namespace sample {

inline constexpr int32_t kAnyText = -1; // in place of a format

template <class Kind> class FieldOf : public ElementOf<Kind>
{
public:
    static constexpr Look<Kind> kCentred{0x40}, kRight{0x80};
    static constexpr Look<Kind> kVerticallyCentred{0x20000}, kAtBottom{0x40000};
    static constexpr Look<Kind> kServerMenu{0x4000}; // a right click asks the server for a menu
    static constexpr Look<Kind> kEnterIsTab{0x8000};
    static constexpr Look<Kind> kEscapeReverts{0x80000};
    static constexpr Look<Kind> kHoverFrame{.style = 0x1}; // the frame lights up under the mouse

protected:
    using ElementOf<Kind>::ElementOf;
    static constexpr int32_t kMargin = 2; // between the frame and the text
};

} // namespace sample
