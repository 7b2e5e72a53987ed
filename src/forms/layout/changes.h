// What has changed in a form since it was laid out. An element on which no other depends is laid out alone, while all
// others stay where they are. So a changed label costs the same in a form of ten elements and of ten thousand.
#pragma once

namespace client {

class C_Client__Element;
class C_Client__Form;

// To be called before an element is deleted, too.
void NoteLayoutChange(const C_Client__Form& form, const C_Client__Element& element);
// Anything may have changed, or everything is being laid out.
void BeginWholeLayout(const C_Client__Form& form);
void EndWholeLayout(const C_Client__Form& form);
void ForgetLayoutChanges(const C_Client__Form& form);
// True when a container has got another size from its content, once. Its neighbours and what it holds may follow that.
bool TakeNewContentSize();
void NoteNewContentSize();
// False when more may depend on the changes: then the whole form has to be laid out.
bool LayOutChanges(C_Client__Form& form);

// To be called when the content of an element has changed: it may be as large as its content. The form itself does so
// after each update of the server.
void FollowContent(C_Client__Element& element);
// The same for changes of which the server does not hear, so that no answer of his leads to a new layout.
void FollowContentNow(C_Client__Element& element);

} // namespace client
