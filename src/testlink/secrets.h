// Keeps passwords out of recordings, and exported recordings out of the sight of others. The keys are settings of the
// user, which the test tool shares: "Quarn.TrialDepot\ValueKey" and "Quarn.TrialDepot\ExportKey". Without the first a
// recorded password is empty; without the second nothing is exported.
#pragma once

#include "base/text/strings.h"

namespace client {

C_StringU EncryptRecordedValue(const C_StringU& value); // as Base64
C_StringU DecryptValue(const C_StringU& value);

bool HasExportKey();
// One packed file with one enciphered text.
bool WriteExportFile(const C_StringU& fileName, const C_StringU& text);

} // namespace client
