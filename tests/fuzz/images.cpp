// links: graphics
// Any bytes, read as a picture, an animation and a system image.
#include "graphics/decoders/animation.h"
#include "graphics/decoders/system_images.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    using namespace client;
    gMaxPixels = 100'000;
    C_MemoryBitmapSource source(data, size);
    C_RawImage image;
    if (image.LoadAnyFormat(source)) {
        image.Optimize();
        std::vector<uint8_t> png;
        image.WritePng(png);
    }
    source.Seek(0);
    LoadForDisplay(source, image);
    source.Seek(0);
    S_AnimationFrames animation;
    for (int32_t i = animation.ParseGif(source, 0); i-- > 0;)
        animation.Decode(i % 3);
    return 0;
}
