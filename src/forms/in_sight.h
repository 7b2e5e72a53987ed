// Whether the user can see and use an element.
#pragma once

namespace client {

class C_Client__Controller;
class C_Client__Element;
class C_Client__Form;

// No container around the element is hidden, and its page is the current one of its tabs.
bool IsInSight(const C_Client__Element& element);
// False for elements in a graph's node that is not selected.
bool IsNodeUsable(const C_Client__Element& element);
// Takes the focus out of a field that is hidden or disabled now. Meanwhile the container around the field has the
// focus, and Tab goes on from the field. The field gets the focus back as soon as it can be used again. `current` is
// the form in which the user is.
void MoveFocusWithField(const C_Client__Form* current);
// Scrolls the panels around an element until it is seen, or a part of it, given from its corner. Of what is large, the
// beginning is seen.
void Reveal(const C_Client__Element& element);
void Reveal(const C_Client__Element& element, const RECT& part);
// The same for an element to which the server leads the user: at the end of the exchange, when its place is known.
void RevealAfterLayout(const C_Client__Element& element);
void RevealWaiting(const C_Client__Controller& controller);

} // namespace client
