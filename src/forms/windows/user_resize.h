// What the server is told when the user moves or sizes an element: values that lead to the new place by the element's
// own anchoring.
#pragma once

#include "forms/element.h"

namespace client {

inline constexpr UINT kUserResized = WM_USER + 79; // to a panel; lParam: a heap rectangle that the receiver frees

// Returns what the server would have to send for this place: each edge in the unit of its own mode.
S_Rect4 GetGeometryValues(const C_Client__Element& element, const S_Rect4& rect);

} // namespace client
