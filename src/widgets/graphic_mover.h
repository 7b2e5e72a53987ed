// How a picture is moved with the mouse: within limits and on a grid of the server. What lies under the picture shows
// through where it is transparent.
#pragma once

#include "forms/element.h"

#include "graphics/drawing/snapshot.h"

#include <array>
#include <limits>
#include <optional>

namespace client {

struct S_GrafikMover
{
    static constexpr int32_t kNone = std::numeric_limits<int32_t>::min();

    void ReadLimits(C_Buffer& reader);
    // Where the near edge of a picture of that length can stand, as close as possible to where the user wants it.
    int32_t Fit(Axis axis, int32_t wanted, int32_t length, int32_t current) const;
    bool ReportsSteps() const { return !reportsEndOnly && grid[kHorizontal] > 0 && grid[kVertical] > 0; }
    bool IsMoving() const { return grip.has_value(); }

    // Draws what lies under the window, as it looked after the last command of the server.
    void DrawBeneath(HWND window, HDC dc, int32_t commandCount);
    // Takes a picture of all that surrounds the window, before it moves.
    void TakeParent(HWND window);

    bool isMovable = false;
    bool reportsEndOnly = false;
    // Limits for the near edges, in the coordinates of the panel's content.
    std::array<int32_t, 2> minimum{kNone, kNone};
    std::array<int32_t, 2> maximum{std::numeric_limits<int32_t>::max(), std::numeric_limits<int32_t>::max()};
    std::array<int32_t, 2> grid{1, 1};

    // During a move
    std::optional<POINT> grip; // the point of the picture at which the user holds it
    POINT start{0, 0};
    std::optional<POINT> reported;
    HWND above = 0; // the next window above it before the move

private:
    void Take(HWND window, const RECT& area);

    std::unique_ptr<C_Gui__Snapshot> mBeneath;
    RECT mArea{0, 0, 0, 0}; // the part of the parent's client area that mBeneath shows
    int32_t mCommandCount = -1;
};

} // namespace client
