// Whether the user can see and use an element.
#pragma once

#include "base/client.h"

#include "platform/system/types.h"

namespace client {

class C_Client__Element;

// No container around the element is hidden, and its page is the current one of its tabs.
bool IsInSight(const C_Client__Element& element);
// The same, but the server may still turn to its page.
bool MayComeInSight(const C_Client__Element& element);
// False for elements in a graph's node that is not selected.
bool IsNodeUsable(const C_Client__Element& element);
// Scrolls the panels around an element until it is seen, or a part of it, given from its corner. Of what is large, the
// beginning is seen.
void Reveal(const C_Client__Element& element);
void Reveal(const C_Client__Element& element, const RECT& part);
// The same for the element that gets the keyboard back from a bar. What the user clicks stays where it is.
void RevealAfterBar(HWND next);

} // namespace client
