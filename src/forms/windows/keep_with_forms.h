// Dialogs for which all forms wait.
#pragma once

#include "base/client.h"

#include "platform/system/types.h"

namespace client {

class C_Client__Controller;

// The desktop shows the dialog with the form in which the user was last: above it and on the same workspace.
void KeepWithForms(const C_Client__Controller& controller, HWND dialog);

} // namespace client
