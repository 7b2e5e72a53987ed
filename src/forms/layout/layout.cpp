/*
 * Takes in the server's rectangles within reach, and turns an element's finished borders into a
 * content size that can outlive a reset.
 */
#include "forms/layout/layout.h"

#include "base/records/buffer.h"

namespace client {

bool S_ServerRect::Read(C_Buffer& reader)
{
    bool read = false;
    for (int32_t& number : value) {
        read |= reader.ReadInt32(number);
        // Clamping would turn kNoValue, which is INT32_MIN, into -67108864, and the size would no
        // longer count as left alone.
        if (number != kNoValue)
            number = KeepInReach(number);
    }
    return read;
}

void S_ElementLayout::SetRect(const S_Rect4& rect)
{
    SetDone(kLeft, rect.left);
    SetDone(kTop, rect.top);
    SetDone(kRight, rect.right);
    SetDone(kBottom, rect.bottom);
}

void S_ElementLayout::Reset(bool keepSize)
{
    if (isFrozen)
        return;
    S_ElementLayout fresh;
    if (keepSize) {
        std::copy_n(contentSize, 2, fresh.contentSize);
        std::copy_n(isSizeKnown, 2, fresh.isSizeKnown);
    }
    *this = fresh;
}

void S_ElementLayout::ResolveSize()
{
    for (Axis axis : {kHorizontal, kVertical}) {
        if (isSizeKnown[axis] || !IsAxisDone(axis))
            continue;
        // Crossed borders, say left 30 and right 10, give 0 and not -20.
        contentSize[axis] = std::max(0, Size(axis));
        isSizeKnown[axis] = true;
    }
}

} // namespace client
