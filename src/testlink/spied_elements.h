// The elements that the spy shows. An element may be used only on the thread of its connection, and the spy's window
// runs on another thread. The two threads send each other functions to run, and never wait for each other.
#pragma once

#include "forms/element.h"
#include "forms/layout/geometry.h"

#include <functional>
#include <vector>

namespace client {

struct alignas(uint64_t) S_ElementAddress // aligned so that threads can exchange it atomically
{
    DWORD thread = 0;
    int32_t id = -1;
    bool operator==(const S_ElementAddress&) const = default;
};
S_ElementAddress AddressOf(const C_Client__Element& element);

// Runs `visit` on the thread of the element, unless the element no longer exists.
void VisitElement(const S_ElementAddress& address, std::function<void(C_Client__Element& element)> visit);

// The sides of an element's frame that are drawn.
struct S_Sides
{
    bool left = true;
    bool top = true;
    bool right = true;
    bool bottom = true;
    static S_Sides Only(Edge edge) { return {edge == kLeft, edge == kTop, edge == kRight, edge == kBottom}; }
};

inline constexpr COLORREF kFlashGreen = RGB(0, 255, 0);
inline constexpr COLORREF kFlashRed = RGB(255, 0, 0);
inline constexpr COLORREF kFlashBlue = RGB(0, 0, 255);

// --- On the thread of the elements ----------------------------------------------------------------------------------

void DrawElementFrame(const C_Client__Element& element, COLORREF colour, S_Sides sides = {});
// Flashes the frame in green and red, each for `interval` milliseconds, and leaves it in the last colour.
void FlashElementFrame(const C_Client__Element& element, COLORREF lastColour, S_Sides sides, DWORD interval);
C_StringA DescribeForSpy(const C_Client__Element& element);
// Removes the indentation of the first line from all lines.
C_StringA DescribeForClipboard(const C_Client__Element& element);
C_Client__Element* FindNeighbour(const C_Client__Element& element, int32_t distance);
std::vector<int32_t> FindReferenceLines(); // searches all forms

struct S_GeometryStep
{
    S_CalcPathEntry border;
    C_StringA elementName;
};
// Records the order in which the borders of its form are computed.
std::vector<S_GeometryStep> RecordGeometry(const C_Client__Element& element);

} // namespace client
