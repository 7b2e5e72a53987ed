// What of a form can be seen and used.
#pragma once

namespace client {

class C_Client__Element;

// No container around the element is hidden, and its page is the current one of its tabs.
bool IsInSight(const C_Client__Element& element);
// It does not lie in a node of a graph that nobody has selected.
bool IsAwake(const C_Client__Element& element);

} // namespace client
