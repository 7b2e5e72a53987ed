// Lists all existing drawing objects, to find those that are never deleted. Writes them to the log of drawing objects,
// and each as a picture with a description.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_QuarnHookItem;

void AnalyseGDIObjects();

C_StringU CreateAPIHookDumpFolder(); // returns the path; the folder itself is created with the first file
// Writes a picture and what is known about the object. A file that can't be written is skipped.
void DumpHookedBitmap(HBITMAP bitmap, C_QuarnHookItem& item, const C_StringU& folder);

} // namespace client
