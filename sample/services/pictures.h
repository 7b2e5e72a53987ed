// Sends pictures for buttons, graphics, tabs and menus: PNG, JPEG, GIF, BMP or TIFF.
//
//     commands.PictureFile(kLogo, "pictures/logo.png");
//     form.Add(Graphic(kCorner, kLogo).At(10, 10, 64, 64).With(Graphic::kKeepsAspect))
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace sample {

class Commands;

// There is no answer. A picture can't be replaced: another one needs a new number.
class PictureService
{
public:
    Commands& PictureFile(int32_t pictureId,
                          // A file on the server's machine; throws when it can't be read.
                          const std::string& file);
    // The content of a picture file, for example from a FileButton or ReadFile.
    Commands& Picture(int32_t pictureId, std::string_view content);
};

} // namespace sample
