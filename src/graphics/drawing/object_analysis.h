// Shows all drawing objects that live, for finding those that nobody deletes: in the log of drawing objects, and as
// pictures with a description each.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_QuarnHookItem;

void AnalyseGDIObjects();

C_StringU CreateAPIHookDumpFolder(); // the path; the folder is made with the first file
// A picture and what is known about the object. Nothing for a file that cannot be written.
void DumpHookedBitmap(HBITMAP bitmap, C_QuarnHookItem& item, const C_StringU& folder);

} // namespace client
