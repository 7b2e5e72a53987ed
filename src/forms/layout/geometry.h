// Computes where the borders of elements stand. An edge that depends on another edge has that one computed first; a
// circle of edges is found and cut. Each edge is computed once in a pass, and its state says how far it is.
#pragma once

#include "forms/layout/layout.h"

#include "base/records/containers.h"

#include <vector>

namespace client {

class C_Client__Element;
class C_Client__PanelBase;

// Passed down from a border to those that it depends on.
struct S_CalcArg
{
    bool restoresOnCircle = false;
    bool circleSeen = false;
};

int32_t CalcBorder(C_Client__Element& element, Edge edge, S_CalcArg* arg = nullptr);
// 0 while a border of the axis is open.
int32_t CalcSize(C_Client__Element& element, Axis axis);

// Keeps the size between minimum and maximum; true when a border moved.
bool ApplyLimits(C_Client__Element& element, Axis axis, S_CalcArg* arg);
// Limits a size that comes from the content. The other size matters for very large ones; 0 when it is not known.
bool ClampContentSize(const C_Client__Element& element, Axis axis, int32_t& size, int32_t otherSize = 0);
void ClampContentSize(const C_Client__Element& element, int32_t& width, int32_t& height);
void ResolveFromContent(C_Client__Element& element);
// A content edge depends on the container's size if the opposite edge does.
void PropagateFloats(C_Client__Element& element);

// Computes all borders of one child that can be computed now.
void CalcElementGeometry(C_Client__PanelBase& container, C_Client__Element& element, bool horizontal, bool vertical,
                         const S_ServerRect* explicitRect);
// For a child whose container got another size: the steps after the simple anchors.
void CalcAnchors(C_Client__PanelBase& container, C_Client__Element& element, bool horizontal, bool vertical,
                 const S_ServerRect* explicitRect);
void CalcContentSize(C_Client__PanelBase& container, C_Client__Element& element);
// Moves the element's window to where it was computed. `scroll` says how far its container is scrolled. Returns the
// window's place.
S_Rect4 ShowAtItsPlace(C_Client__Element& element, const POINT& scroll);
bool AlignReferenceLine(C_Client__PanelBase& container, C_Client__Element& line);
// Makes an extent as large as the windows of these elements reach, the frames of group boxes left out. The origin is
// that of their container, with what it is scrolled by.
void ExtendTo(const T_PtrArray<C_Client__Element>& elements, const POINT& origin, bool includeHidden, SIZE& extent);
bool NeedsScrollBars(const C_Client__PanelBase& container, const SIZE& extent);

// Notes which borders were computed in which order, for tools that look at a form from outside. Null ends it.
struct S_CalcPathEntry
{
    int32_t elementId;
    int32_t pass;        // elements computed so far
    int32_t calculation; // within the pass, for limits
    Edge edge;
};
void SetCalcPath(std::vector<S_CalcPathEntry>* path);

// For developers: traces how long the layout of a container took.
void TraceLayoutTime(const C_Client__PanelBase& container, int32_t microseconds);

} // namespace client
