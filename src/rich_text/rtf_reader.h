// Reads documents from RTF, as any program writes it. Unknown words are skipped, but no text is.
#pragma once

#include "rich_text/document.h"

#include <string>
#include <string_view>

namespace client {

bool IsRtf(std::string_view text); // true if it begins with "{\rtf"

// Returns false for what is no RTF or nested too deeply. The document then holds what was read up to there, and
// `message` says why.
bool ReadRtf(std::string_view text, C_TextDocument& document, std::string* message = nullptr);

// Returns what word processors show for a field that was never computed.
std::u16string TextOfEmptyField(const S_TextField& field);

// Makes a paragraph of each line of plain text.
void ReadPlainText(std::u16string_view text, C_TextDocument& document);

} // namespace client
