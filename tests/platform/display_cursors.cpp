// The pointer on a real X server.

#include "display_form.h"

#include "platform/draw/gdi.h"

#include <X11/extensions/Xfixes.h>

namespace platform::x11_test {

// What other programs see of the pointer: the place in its picture that points, and the colour there.
static std::string PointerOn(const std::string& server)
{
    // A connection of its own, so the answer comes from the server and not from what the program
    // believes.
    Display* const display = XOpenDisplay(server.c_str());
    XFixesCursorImage* const image = XFixesGetCursorImage(display);
    std::string pointer = std::to_string(image->width) + "x" + std::to_string(image->height) + " at " +
                          std::to_string(image->xhot) + "," + std::to_string(image->yhot);
    char colour[20];
    // The pixels lie row by row from the top. XFixes stores each in an unsigned long, which is
    // wider than 32 bits on many machines, hence the cast.
    snprintf(colour, sizeof colour, " %08x",
             static_cast<unsigned>(image->pixels[image->yhot * image->width + image->xhot]));
    XFree(image);
    XCloseDisplay(display);
    return pointer + colour;
}

TEST_F(X11, PointsWithTheHotSpotOfACursor)
{
    std::vector<uint32_t> pixels(12 * 6, 0xFF0000FF);
    // Row 2, column 9 is the hot spot. One odd pixel in the blue shows whether the place and the
    // picture fit together.
    pixels[2 * 12 + 9] = 0x80FF0000; // half of the red shines through
    ICONINFO info;
    info.fIcon = FALSE;
    info.xHotspot = 9;
    info.yHotspot = 2;
    info.hbmColor = CreateBitmap(12, 6, 1, 32, pixels.data());
    info.hbmMask = CreateBitmap(12, 6, 1, 1, nullptr);
    WNDCLASS map;
    map.lpfnWndProc = DefWindowProc;
    map.hCursor = CreateIconIndirect(&info);
    map.lpszClassName = u"x11 map";
    RegisterClass(&map);
    const HWND form = MakeForm(u"Map", {100, 80, 500, 380});
    CreateWindow(u"x11 map", u"", WS_CHILD | WS_VISIBLE, 0, 0, 200, 200, form, 1, 0, nullptr);
    Settle();
    // This point lies within the child window, whose class has the cursor.
    Run("xdotool mousemove 200 180");
    std::string pointer;
    // The server changes the pointer a little later, so the size of the picture tells when ours
    // has come.
    Until([&] { return (pointer = PointerOn(mServer.Name())).starts_with("12x6"); });
    // X wants colours multiplied by their opacity: red 0xFF at 0x80 of 0xFF becomes 0x80.
    EXPECT_EQ(pointer, "12x6 at 9,2 80800000");
    // The window and its class go before the cursor that they use.
    DestroyWindow(form);
    UnregisterClass(u"x11 map", 0);
    DestroyCursor(map.hCursor);
    DeleteObject(info.hbmColor);
    DeleteObject(info.hbmMask);
}

} // namespace platform::x11_test
