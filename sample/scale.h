// Forms are written for 96 dots an inch. A server that knows the client's screen has them sent larger.
#pragma once

#include <cstdint>

namespace sample {

void SetClientDpi(int32_t dpi); // for all forms from now on
int32_t Scaled(int32_t length);
int32_t Unscaled(int32_t dots);

} // namespace sample
