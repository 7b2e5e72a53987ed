// Whether the user can see and use an element.
#pragma once

namespace client {

class C_Client__Element;

// No container around the element is hidden, and its page is the current one of its tabs.
bool IsInSight(const C_Client__Element& element);
// False for elements in a graph's node that is not selected.
bool IsNodeUsable(const C_Client__Element& element);

} // namespace client
