#pragma once

#include "sample/record.h"

namespace sample {

// The client sends only what changed, with references to blocks of the document that both sides had before. Returns 0
// when nothing has changed, 1 for a whole document, and 2 for changes.
int32_t ReadDocument(C_Buffer& reader, std::string& document);
// Writes the whole document, with the zero at its end.
void WriteDocument(client::C_Buffer& buffer, const std::string& document);

} // namespace sample
