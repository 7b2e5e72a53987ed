/*
 * Draws a framed line of text into a surface in memory, then hands the pixels to the X server as
 * the background of a new window. The server repaints that background by itself, so a label keeps
 * neither its text nor its pixels, only the window's id. The Server must outlive the label, whose
 * destructor uses its display.
 */
#include "platform/display/x11/label.h"

#include "platform/draw/gdi.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <string>

namespace platform::x11 {

void SetBackground(Server& server, Window window, const PixelFormat& format, const uint32_t* pixels, int width,
                   int height, int stride)
{
    const auto w = static_cast<unsigned>(width);
    const auto h = static_cast<unsigned>(height);
    const Pixmap background = XCreatePixmap(server.display, window, w, h, static_cast<unsigned>(format.depth));
    const GC context = XCreateGC(server.display, background, 0, nullptr);
    XImage* const image = XCreateImage(server.display, format.visual, static_cast<unsigned>(format.depth), ZPixmap, 0,
                                       const_cast<char*>(reinterpret_cast<const char*>(pixels)), w, h, 32, stride);
    // The pixels have their lowest byte first, whatever the server's order is; Xlib converts them
    // if the two differ.
    image->byte_order = LSBFirst;
    XPutImage(server.display, background, context, image, 0, 0, 0, 0, w, h);
    // Frees only the description of the image. XDestroyImage would also free the pixels, which
    // belong to the caller.
    XFree(image);
    XSetWindowBackgroundPixmap(server.display, window, background);
    // A new background shows only where the window is painted again, so this repaints all of it.
    XClearWindow(server.display, window);
    XFreeGC(server.display, context);
    // The server keeps the pixmap as long as the window uses it, so our handle can go.
    XFreePixmap(server.display, background);
}

Label::Label(Server& server, std::u16string_view text, const LabelLook& look, POINT corner, int width)
    : mServer(server)
{
    constexpr ScreenLength kMargin{6};
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    const HFONT font = CreateFontIndirect(look.isCaption ? &metrics.lfCaptionFont : &metrics.lfStatusFont);
    // DrawText gets -1 as the length and so needs a terminating zero, which a view need not have.
    const std::u16string copy(text);
    if (width == 0)
        width = TextWidth(font, text) + 2 * kMargin + 2;
    // On a display 1920 wide, a label 200 wide at 1800 moves to 1720. One wider than the display
    // starts at 0.
    corner.x = std::max(0, std::min<int>(corner.x, DisplayWidth(server.display, server.screen) - width));
    const auto surface = std::make_shared<Surface>(width, kHeight);
    const HDC dc = CreateSurfaceDC(surface, {}, surface->Rect());
    RECT rect = surface->Rect();
    FillRect(dc, &rect, GetSysColorBrush(look.back));
    FrameRect(dc, &rect, GetSysColorBrush(COLOR_WINDOWFRAME));
    InflateRect(&rect, -kMargin, -1);
    const HGDIOBJ former = SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(look.text));
    DrawText(dc, copy.c_str(), -1, &rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    // A font must not be deleted while it is selected.
    SelectObject(dc, former);
    DeleteObject(font);
    ReleaseSurfaceDC(dc);

    XSetWindowAttributes attributes{};
    attributes.override_redirect = True;
    attributes.event_mask = ButtonPressMask;
    attributes.colormap = server.plain.colours;
    // The border pixel, 0 here, must be given, because a window whose depth differs from the
    // root's cannot inherit the border.
    mId = XCreateWindow(server.display, server.root, corner.x, corner.y, static_cast<unsigned>(width),
                        static_cast<unsigned>(kHeight), 0, server.plain.depth, InputOutput, server.plain.visual,
                        CWOverrideRedirect | CWEventMask | CWColormap | CWBorderPixel, &attributes);
    SetBackground(server, mId, server.plain, surface->Pixels(0), width, kHeight, surface->Stride());
    XMapRaised(server.display, mId);
}

Label::~Label()
{
    XDestroyWindow(mServer.display, mId);
}

} // namespace platform::x11
