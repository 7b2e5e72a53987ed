// Forms are written for 96 dots an inch. A server that knows the client's screen has them sent larger.
#pragma once

#include "sample/record.h"

namespace sample {

void SetClientDpi(int32_t dpi); // for all forms from now on
int32_t Scaled(int32_t length);
int32_t Unscaled(int32_t dots);
// All places and sizes go through here; WriteInt32s is for other numbers.
void WriteLengths(C_Buffer& buffer, std::initializer_list<int32_t> lengths);

} // namespace sample
