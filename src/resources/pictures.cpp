#include "resources/pictures.h"

#include "resources/picture_file.h"

#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "platform/window/messages.h"
#include "platform/window/queue.h"

namespace client {

static UINT NumberAtWidth(UINT picture, int32_t width)
{
    return picture | static_cast<UINT>(width) << 16; // the numbers in the tables fit into 16 bits
}

void RegisterPictures()
{
    for (const S_PictureFile& file : std::span(kPictureFiles, kPictureCount))
        RegisterResource(file.kind, NumberAtWidth(file.id, file.width),
                         std::as_bytes(std::span(kPictureBytes + file.start, file.size)));
}

UINT FindPictureAtWidth(UINT picture, int32_t width)
{
    const UINT number = NumberAtWidth(picture, width);
    const bool isMissing =
        FindResource(ResourceKind::Png, number).empty() && FindResource(ResourceKind::Bitmap, number).empty();
    return isMissing || width <= 0 ? 0 : number;
}

void ShowWindowIcon(HWND window, PictureId icon)
{
    SendMessage(window, WM_SETICON, ICON_SMALL,
                LoadImage(0, icon, IMAGE_ICON, GetSystemMetrics(SM_CXSMICON), GetSystemMetrics(SM_CYSMICON), 0));
    // Decoding and sending the large icon takes longer than showing a form, so it is delayed until the form is visible.
    constexpr UINT_PTR kTimer = 0x1C00000; // the timer's id is this plus the number of the icon
    constexpr UINT kPause = 300;
    SetTimer(window, kTimer + icon, kPause, [](HWND window, UINT, UINT_PTR timer, DWORD) {
        KillTimer(window, timer);
        SendMessage(window, WM_SETICON, ICON_BIG,
                    LoadImage(0, static_cast<UINT>(timer - kTimer), IMAGE_ICON, 256, 256, 0));
    });
}

} // namespace client
