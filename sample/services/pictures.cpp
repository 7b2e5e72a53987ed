#include "sample/commands.h"

#include "base/packing/digests.h"

#include <cerrno>
#include <fstream>
#include <system_error>

namespace sample {

Commands& PictureService::PictureFile(int32_t pictureId, const std::string& file)
{
    std::ifstream stream(file, std::ios::binary);
    if (!stream)
        throw std::system_error(errno, std::generic_category(), file);
    return Picture(pictureId, std::string(std::istreambuf_iterator<char>(stream), {}));
}

// The client keeps pictures by their names, also after it has ended. So the same name must always mean the same
// picture.
Commands& PictureService::Picture(int32_t pictureId, std::string_view content)
{
    const auto size = static_cast<int32_t>(content.size());
    const client::C_StringA name = client::ComputeRipemd160Hex(size, content.data());
    return static_cast<Commands&>(*this).Image(pictureId, name.GetView(),
                                               {reinterpret_cast<const uint8_t*>(content.data()), content.size()});
}

} // namespace sample
