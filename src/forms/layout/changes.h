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
// False when more may depend on the changes: then the whole form has to be laid out.
bool LayOutChanges(C_Client__Form& form);

} // namespace client
