// An invisible line that stands where the outermost of some elements ends, so that others can follow it.
#pragma once

#include "forms/element.h"

namespace client {

class C_Feme_ReferenceLine : public C_Client__Element
{
public:
    C_Feme_ReferenceLine(C_Buffer& reader, C_Client__Form* form)
        : C_Client__Element(reader, form, false)
    {
    }
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    const C_IntDifferenceArray* GetDifferenceArray() const override { return &mLinkedIds; }

private:
    C_IntDifferenceArray mLinkedIds;
};

} // namespace client
