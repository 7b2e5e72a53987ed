#pragma once

#include "sample/events.h"

namespace sample {

// The number says how the document travels; RichText::Read makes it of the text.
void ReadDocument(client::C_Buffer& reader, S_Event& event);
// Whole, with the zero that ends it.
void WriteDocument(client::C_Buffer& buffer, const std::string& document);

} // namespace sample
