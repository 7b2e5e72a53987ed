// Pictures of one's own, for buttons, graphics, tabs and menus: PNG, JPEG, GIF, BMP, TIFF.
//
//     commands.PictureFile(kLogo, "pictures/logo.png");
//     form.Add(Graphic(kCorner, kLogo).At(10, 10, 64, 64).With(Graphic::kKeepsAspect))
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace sample {

class Commands;

// Nothing is answered. A picture keeps its number: another one needs a number of its own.
class PictureService
{
public:
    Commands& PictureFile(int32_t pictureId,
                          const std::string& file);                 // beside the server; throws when it cannot be read
    Commands& Picture(int32_t pictureId, std::string_view content); // such as a FileButton or ReadFile brings it
};

} // namespace sample
