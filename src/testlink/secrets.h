// Encrypts recorded passwords and exported recordings. The keys are settings of the user that the test tool also reads:
// "Quarn.TrialDepot\ValueKey" and "Quarn.TrialDepot\ExportKey". Without the first one a recorded password is empty, and
// without the second one nothing is exported.
#pragma once

#include "base/text/strings.h"

namespace client {

C_StringU EncryptRecordedValue(const C_StringU& value); // returns Base64
C_StringU DecryptValue(const C_StringU& value);

bool HasExportKey();
// Writes a zip file that contains the encrypted text.
bool WriteExportFile(const C_StringU& fileName, const C_StringU& text);

} // namespace client
