#include "resources/pictures.h"

#include "resources/picture_file.h"

#include "platform/draw/bitmap.h"
#include "platform/window/messages.h"
#include "platform/window/queue.h"

namespace client {

void RegisterPictures()
{
    for (const S_PictureFile& file : std::span(kPictureFiles, kPictureCount))
        RegisterResource(file.kind, file.id, {std::as_bytes(std::span(kPictureBytes + file.start, file.size))});
}

void ShowProgramIcon(HWND window)
{
    SendMessage(window, WM_SETICON, ICON_SMALL, LoadImage(0, kProgramIcon, IMAGE_ICON, 16, 16, 0));
    SendMessage(window, WM_SETICON, ICON_BIG, LoadImage(0, kProgramIcon, IMAGE_ICON, 256, 256, 0));
}

} // namespace client
