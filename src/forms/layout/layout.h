// Numbers of the form geometry: the state of one element's layout, and how a container's content follows its size.
//
// Edges are counted left, top, right, bottom everywhere, so that one rule serves all four: an edge's axis is its lowest
// bit, and the edge on the other side is two further.
#pragma once

#include "base/records/rect4.h"

#include <algorithm>

namespace client {

class C_Buffer;

enum Edge : int32_t { kLeft = 0, kTop = 1, kRight = 2, kBottom = 3 };
enum Axis : int32_t { kHorizontal = 0, kVertical = 1 };

constexpr Axis AxisOf(Edge edge)
{
    return static_cast<Axis>(edge & 1);
}
constexpr Edge Opposite(Edge edge)
{
    return static_cast<Edge>(edge ^ 2);
}
constexpr bool IsNear(Edge edge)
{
    return edge < kRight;
}
constexpr Edge NearEdge(Axis axis)
{
    return static_cast<Edge>(axis);
}
constexpr Edge FarEdge(Axis axis)
{
    return static_cast<Edge>(axis + 2);
}

inline constexpr int32_t kNoValue = INT32_MIN; // a size or position that is left as it is

// No border stands further away, so that sums of a few places and sizes never overflow.
constexpr int32_t KeepInReach(int64_t value)
{
    constexpr int64_t kFarthest = 1 << 26;
    return static_cast<int32_t>(std::clamp(value, -kFarthest, kFarthest));
}

// x, y, width, height; by edges: near edges hold a position, far edges a size.
struct S_ServerRect
{
    int32_t value[4] = {};

    int32_t operator[](Edge edge) const { return value[edge]; }
    int32_t& operator[](Edge edge) { return value[edge]; }
    int32_t Size(Axis axis) const { return value[axis + 2]; }
    friend bool operator==(const S_ServerRect&, const S_ServerRect&) = default;

    bool Read(C_Buffer& reader);
};

struct S_ElementLayout
{
    enum BorderState : uint8_t { kOpen = 0, kDone = 1, kBeingComputed = 2, kCircular = 3, kFixed = 4 };

    int32_t border[4] = {}; // in the container's client coordinates
    int32_t contentOffset[2] = {};
    int32_t contentSize[2] = {};
    BorderState state[4] = {};
    bool floats[4] = {}; // the border depends on the container's size
    bool isSizeKnown[2] = {};
    bool isFrozen = false; // the layout keeps its numbers

    int32_t Size(Axis axis) const { return border[axis + 2] - border[axis]; }
    bool IsDone(Edge edge) const { return state[edge] == kDone; }
    bool IsAxisDone(Axis axis) const { return state[axis] == kDone && state[axis + 2] == kDone; }
    bool AllEdgesDone() const { return IsAxisDone(kHorizontal) && IsAxisDone(kVertical); }
    void SetDone(Edge edge, int32_t value)
    {
        border[edge] = value;
        state[edge] = kDone;
    }
    void SetRect(const S_Rect4& rect);
    S_Rect4 GetRect() const { return {border[kLeft], border[kTop], border[kRight], border[kBottom]}; }

    void Reset(bool keepSize);
    int32_t GetKnownContentSize(Axis axis) const { return isSizeKnown[axis] ? contentSize[axis] : kNoValue; }
    // Open sizes are taken from the borders.
    void ResolveSize();
};

// How a container has grown beyond the size for which its content was designed.
struct S_PanelLayoutData
{
    int32_t resizes = 0; // since these numbers were made; above 0 they are stale
    int32_t delta[2] = {};
    double factor[2] = {1.0, 1.0};
    bool haveScrollSizesChanged = false;
    bool isForMeasuring = false; // made for measuring only; the container's own pass makes it anew
};

} // namespace client
