// The elements that the spy shows. Each is touched on the thread of its connection only, the spy's window stands on
// another one: the two sides send each other errands and never wait.
#pragma once

#include "forms/element.h"
#include "forms/layout/geometry.h"

#include <functional>
#include <vector>

namespace client {

struct alignas(uint64_t) S_ElementAddress // threads exchange it in one piece
{
    DWORD thread = 0;
    int32_t id = -1;
    bool operator==(const S_ElementAddress&) const = default;
};
S_ElementAddress AddressOf(const C_Client__Element& element);

// Has something done with the element; nothing when it is gone.
void VisitElement(const S_ElementAddress& address, std::function<void(C_Client__Element& element)> errand);

// Of an element's frame, those that are drawn.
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
// Green and red in turns, so many milliseconds each, and the last colour stays.
void FlashElementFrame(const C_Client__Element& element, COLORREF lastColour, S_Sides sides, DWORD interval);
C_StringA DescribeForSpy(const C_Client__Element& element);
C_StringA DescribeForClipboard(const C_Client__Element& element); // without the indentation that the first line has
C_Client__Element* FindNeighbour(const C_Client__Element& element, int32_t distance);
std::vector<int32_t> FindReferenceLines(); // in all forms

struct S_GeometryStep
{
    S_CalcPathEntry border;
    C_StringA elementName;
};
std::vector<S_GeometryStep> RecordGeometry(const C_Client__Element& element); // how the borders of its form are found

} // namespace client
