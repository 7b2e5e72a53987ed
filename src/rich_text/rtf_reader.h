// Documents from RTF, as any program writes it. What nobody here knows is passed over, text never.
#pragma once

#include "rich_text/document.h"

#include <string>
#include <string_view>

namespace client {

bool IsRtf(std::string_view text); // begins with "{\rtf"

// False for what is no RTF or nested too deeply; the document then holds what was read up to there, and `message` says
// why.
bool ReadRtf(std::string_view text, C_TextDocument& document, std::string* message = nullptr);

// What word processors show for a field of which nothing was computed yet.
std::u16string TextOfEmptyField(const S_TextField& field);

// Plain text becomes a paragraph for each of its lines.
void ReadPlainText(std::u16string_view text, C_TextDocument& document);

} // namespace client
