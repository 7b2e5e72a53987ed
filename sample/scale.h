// Forms are written for 96 dots per inch. A server that makes its first forms when a client has connected scales them
// to the client's screen.
#pragma once

#include "sample/record.h"

namespace sample {

// For all forms that this thread writes afterwards, and those of threads without a client of their own.
void SetClientDpi(int32_t dpi);
int32_t Scaled(int32_t length);
int32_t Unscaled(int32_t dots);
// Writes scaled places and sizes. WriteInt32s writes other numbers.
void WriteLengths(C_Buffer& buffer, std::initializer_list<int32_t> lengths);

} // namespace sample
