// How the four edges of an element follow its container, another element or its own content.
#pragma once

#include "forms/layout/layout.h"

#include <memory>

namespace client {

enum EdgeMode : uint8_t {
    kModeTopLeft = 0,     // keeps the position that the server gave
    kModeBottomRight = 1, // moves with the container's far border
    kModeProportional = 2,
    kModeFix = 3, // far edges: near edge and size
    kModeContent = 4,
    kModeTargetTopLeft = 5,
    kModeTargetBottomRight = 6,
    kModeTargetTopLeftFIX = 7,
    kModeTargetBottomRightFIX = 8,
    kModeProportionalFIX = 9,
    kModePercental = 10, // of the container's size, in 1/100000
    kModePercentalFIX = 11,
    kModeContextRelated = 255,
};

// For traces, 28 characters wide.
const char* GetEdgeModeName(int32_t mode);

class C_Client__MskAlignment
{
public:
    EdgeMode GetMode(Edge edge) const { return static_cast<EdgeMode>(mModes >> 8 * (kBottom - edge) & 0xFF); }
    bool HasContentEdge(Axis axis) const
    {
        return GetMode(NearEdge(axis)) == kModeContent || GetMode(FarEdge(axis)) == kModeContent;
    }
    bool HasContentEdge() const { return HasContentEdge(kHorizontal) || HasContentEdge(kVertical); }
    int32_t GetTargetId(Edge edge) const { return mTargets[edge]; } // 0 for none
    // Where a limit is enforced, this edge stays and the other moves.
    bool IsFix(Edge edge) const { return mFix[edge]; }
    // In pixels, or in 1/10000 of the container where the element says so; -1: none.
    int32_t GetMinimum(Axis axis) const { return mMinimum[axis]; }
    int32_t GetMaximum(Axis axis) const { return mMaximum[axis]; }

    // Reads what a creation or an update record says. Without modes, `anchoring` becomes null. True: something was
    // read.
    static bool Read(C_Buffer& reader, int32_t protocol, bool isCreation,
                     std::unique_ptr<C_Client__MskAlignment>& anchoring);

private:
    void SetModes(uint32_t modes);
    void ReadParts(C_Buffer& reader, uint32_t mask);
    void DropUselessLimits();

    uint32_t mModes = 0;
    int32_t mTargets[4] = {};
    bool mFix[4] = {};
    int16_t mMinimum[2] = {-1, -1};
    int16_t mMaximum[2] = {-1, -1};
};

// What an element without an anchoring has from old servers: two bits for each edge.
constexpr EdgeMode LegacyMode(uint8_t legacyAlignment, Edge edge)
{
    return static_cast<EdgeMode>(legacyAlignment >> 2 * (kBottom - edge) & 3);
}

} // namespace client
