// Forms are written for 96 dots per inch. They are scaled when the server knows the resolution of the client's screen.
#pragma once

#include "sample/record.h"

namespace sample {

void SetClientDpi(int32_t dpi); // for all forms that are written afterwards
int32_t Scaled(int32_t length);
int32_t Unscaled(int32_t dots);
// Writes scaled places and sizes. WriteInt32s writes other numbers.
void WriteLengths(C_Buffer& buffer, std::initializer_list<int32_t> lengths);

} // namespace sample
