// Shows an animation's frames.
#include "graphics/decoders/animation.h"

namespace client {

C_Image::~C_Image() = default;

} // namespace client
