// What the edges of an element do when its container, its content or a neighbour changes.
//
//     .Anchored({.right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})
//     .Anchored({.left = {Anchor::FarEdgeOf, 201}, .right = Anchor::KeepsSize, .minimumWidth = 80})
#pragma once

#include "sample/scale.h"

namespace sample {

enum class Anchor : uint8_t {
    Stays,
    MovesAlong, // with the far border of the container
    Proportional,
    KeepsSize, // KeepsSize is for right and bottom edges only
    FitsContent,
    NearEdgeOf, // the left or top edge of another element; the place of this one counts from there
    FarEdgeOf,
    FixNearEdgeOf, // where a limit on the size is enforced, the edges with Fix stay and the others move
    FixFarEdgeOf,
    FixProportional,
    PartOfContainer, // the element's place is in 1/100000
    FixPartOfContainer,
};

struct S_Edge
{
    constexpr S_Edge(Anchor what = Anchor::Stays, int32_t otherElement = 0)
        : mode(what)
        , target(otherElement)
    {
    }
    constexpr bool IsPart() const { return mode == Anchor::PartOfContainer || mode == Anchor::FixPartOfContainer; }

    Anchor mode;
    int32_t target;
};

struct S_Anchoring
{
    S_Edge left, top, right, bottom;
    int16_t minimumWidth = -1, maximumWidth = -1, minimumHeight = -1, maximumHeight = -1;

    constexpr int32_t GetModes() const
    {
        const auto word = [](Anchor anchor) { return static_cast<uint32_t>(anchor); };
        return static_cast<int32_t>(word(left.mode) << 24 | word(top.mode) << 16 | word(right.mode) << 8 |
                                    word(bottom.mode));
    }
    void Write(client::C_Buffer& buffer, bool hasRelativeLimits) const
    {
        buffer.WriteInt32(GetModes());
        if (GetModes() == 0)
            return;
        for (const S_Edge& edge : {left, right, top, bottom})
            buffer.WriteInt32(edge.target);
        for (const int16_t limit : {minimumWidth, maximumWidth, minimumHeight, maximumHeight})
            buffer.WriteInt16(limit < 0 || hasRelativeLimits ? limit : Scaled(limit));
    }
};

} // namespace sample
