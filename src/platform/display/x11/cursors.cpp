/*
 * Turns the program's cursor handles into cursors of the X server and remembers them by handle.
 * Find calls Make for a handle it has not met. Make looks for a system cursor in kShapes, first by
 * its name in the theme and then in the server's font; any other cursor is built from its pixels.
 */
#include "platform/display/x11/cursors.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/pixels.h"

#include <X11/Xcursor/Xcursor.h>
#include <X11/cursorfont.h>

#include <algorithm>

namespace platform::x11 {

namespace {

struct Shape
{
    UINT id;
    const char* name; // in cursor themes
    unsigned shape;   // in the server's cursor font, for desktops without themes
};
// Several entries may share a shape of the font, which has fewer pictures than themes do:
// IDC_APPSTARTING falls back to the plain watch.
constexpr Shape kShapes[] = {
    {IDC_ARROW, "left_ptr", XC_left_ptr},
    {IDC_IBEAM, "xterm", XC_xterm},
    {IDC_WAIT, "watch", XC_watch},
    {IDC_CROSS, "crosshair", XC_crosshair},
    {IDC_UPARROW, "center_ptr", XC_center_ptr},
    {IDC_SIZENWSE, "nwse-resize", XC_bottom_right_corner},
    {IDC_SIZENESW, "nesw-resize", XC_bottom_left_corner},
    {IDC_SIZEWE, "sb_h_double_arrow", XC_sb_h_double_arrow},
    {IDC_SIZENS, "sb_v_double_arrow", XC_sb_v_double_arrow},
    {IDC_SIZEALL, "fleur", XC_fleur},
    {IDC_NO, "not-allowed", XC_X_cursor},
    {IDC_HAND, "hand2", XC_hand2},
    {IDC_APPSTARTING, "left_ptr_watch", XC_watch},
    {IDC_HELP, "question_arrow", XC_question_arrow},
};

} // namespace

Cursors::Cursors(Server& server)
    : mServer(server)
{
}

Cursor Cursors::Find(HCURSOR cursor)
{
    const auto known = mKnown.find(cursor);
    // A result of None is remembered as well, so a handle that failed once is not tried again.
    return known != mKnown.end() ? known->second : mKnown[cursor] = Make(cursor);
}

Cursor Cursors::Make(HCURSOR cursor) const
{
    CursorImage image;
    // A null handle skips the lookup and goes on with the image as it was constructed.
    if (cursor && !GetCursorImage(cursor, &image))
        return None; // the cursor of the root window is used
    for (const Shape& shape : kShapes) {
        if (shape.id != image.systemId)
            continue;
        const Cursor themed = XcursorLibraryLoadCursor(mServer.display, shape.name);
        return themed ? themed : XCreateFontCursor(mServer.display, shape.shape);
    }
    // An image without a size still gets one pixel, since a cursor cannot be empty.
    XcursorImage* const picture = XcursorImageCreate(std::max(image.width, 1), std::max(image.height, 1));
    // The hot spot has to lie within the picture: with a width of 32 it is kept between 0 and 31.
    picture->xhot = static_cast<XcursorDim>(std::clamp(image.hotSpot.x, 0, std::max(image.width - 1, 0)));
    picture->yhot = static_cast<XcursorDim>(std::clamp(image.hotSpot.y, 0, std::max(image.height - 1, 0)));
    // If there are no pixels to copy, this one stays transparent and the pointer is invisible.
    picture->pixels[0] = 0;
    // Xcursor expects colours already multiplied by alpha. With an alpha of 0x80, a red of 0xFF
    // becomes about 0x80.
    std::transform(image.pixels.begin(), image.pixels.end(), picture->pixels, [](uint32_t pixel) {
        const uint32_t alpha = pixel >> 24;
        return alpha << 24 | Scale255(pixel >> 16 & 255, alpha) << 16 | Scale255(pixel >> 8 & 255, alpha) << 8 |
               Scale255(pixel & 255, alpha);
    });
    const Cursor made = XcursorImageLoadCursor(mServer.display, picture);
    XcursorImageDestroy(picture);
    return made;
}

} // namespace platform::x11
