// What of a form can be seen.
#pragma once

namespace client {

class C_Client__Element;

// No container around the element is hidden, and its page is the current one of its tabs.
bool IsInSight(const C_Client__Element& element);

} // namespace client
