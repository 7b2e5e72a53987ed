// Makes forms, and changes them, as the server's records say.
#pragma once

namespace client {

class C_Buffer;
class C_Client__Controller;
class C_Client__Form;

// These return null for a record without content.
C_Client__Form* CreateDialog(C_Client__Controller& controller, C_Buffer& reader);
C_Client__Form* CreateDockableFrame(C_Client__Controller& controller, C_Buffer& reader);
// Reads the part of the record that all kinds of forms have.
void ReadDialogContent(C_Client__Controller& controller, C_Buffer& reader, C_Client__Form* form);
void UpdateDialog(C_Client__Controller& controller, C_Buffer& reader);

} // namespace client
