#pragma once

#include "sample/element.h"
#include "sample/lists.h"

namespace sample {

// An invisible line that follows the edges of the given elements. Other elements can be anchored to it.
class ReferenceLine : public ElementOf<ReferenceLine>
{
public:
    static constexpr Look<ReferenceLine> kUpright{0x1000};
    static constexpr Look<ReferenceLine> kAtFarBorders{0x2000}, kAtTheLast{0x4000};

    ReferenceLine(int32_t id, std::vector<int32_t> elements)
        : ElementOf(id, client::COM_CreateReferenceLine)
        , mElements(std::move(elements))
    {
    }

    void WriteOwnFields(C_Buffer& buffer) const { WriteNumbers(buffer, mElements); }

    static S_Change Elements(std::vector<int32_t> elements)
    {
        constexpr uint32_t kGroup = 0x10000;
        return {kGroup, [elements](C_Buffer& buffer) { WriteNumbers(buffer, elements); }};
    }

private:
    std::vector<int32_t> mElements;
};

} // namespace sample
