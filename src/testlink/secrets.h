// Encrypts exported recordings. The key is a setting of the user that the test tool also reads,
// "Quarn.TrialDepot\ExportKey". Without it nothing is exported.
#pragma once

#include "base/text/strings.h"

namespace client {

bool HasExportKey();
// Writes a zip file that contains the encrypted text.
bool WriteExportFile(const C_StringU& fileName, const C_StringU& text);

} // namespace client
