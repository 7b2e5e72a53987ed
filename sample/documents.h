#pragma once

#include "sample/record.h"

namespace sample {

// What changed travels as blocks of the document that both had before; 0, 1 or 2 says how much that is.
int32_t ReadDocument(C_Buffer& reader, std::string& document);
// Whole, with the zero that ends it.
void WriteDocument(client::C_Buffer& buffer, const std::string& document);

} // namespace sample
