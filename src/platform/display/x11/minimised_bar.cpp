#include "platform/display/x11/minimised_bar.h"

#include "platform/draw/gdi.h"
#include "platform/draw/scaled.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"
#include "platform/system/system_values.h"

#include <set>
#include <string>

namespace platform::x11 {

namespace {

constexpr ScreenLength kWidth{160};
constexpr ScreenLength kHeight{26};

std::set<int>& Slots()
{
    static std::set<int> slots;
    return slots;
}

int TakeSlot()
{
    int slot = 0;
    while (!Slots().insert(slot).second)
        ++slot;
    return slot;
}

void Draw(const std::shared_ptr<Surface>& surface, std::u16string_view title)
{
    const HDC dc = CreateSurfaceDC(surface, {}, surface->Rect());
    RECT rect = surface->Rect();
    FillRect(dc, &rect, GetSysColorBrush(COLOR_INACTIVECAPTION));
    FrameRect(dc, &rect, GetSysColorBrush(COLOR_WINDOWFRAME));
    InflateRect(&rect, -Scaled(6), -1);
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    const HFONT font = CreateFontIndirect(&metrics.lfCaptionFont);
    const HGDIOBJ former = SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_INACTIVECAPTIONTEXT));
    DrawText(dc, std::u16string(title).c_str(), -1, &rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    SelectObject(dc, former);
    DeleteObject(font);
    ReleaseSurfaceDC(dc);
}

} // namespace

MinimisedBar::MinimisedBar(Server& server, std::u16string_view title)
    : mServer(server)
    , mSlot(TakeSlot())
{
    const auto width = static_cast<unsigned>(kWidth), height = static_cast<unsigned>(kHeight);
    const RECT work = Monitors().front().work;
    const int columns = std::max((work.right - work.left) / kWidth, 1);
    XSetWindowAttributes attributes{};
    attributes.override_redirect = True;
    attributes.event_mask = ButtonPressMask;
    attributes.colormap = server.plain.colours;
    mId =
        XCreateWindow(server.display, server.root, work.left + mSlot % columns * kWidth,
                      work.bottom - (mSlot / columns + 1) * kHeight, width, height, 0, server.plain.depth, InputOutput,
                      server.plain.visual, CWOverrideRedirect | CWEventMask | CWColormap | CWBorderPixel, &attributes);

    // As the window's background, the picture is redrawn by the server.
    const auto surface = std::make_shared<Surface>(kWidth, kHeight);
    Draw(surface, title);
    const Pixmap background =
        XCreatePixmap(server.display, mId, width, height, static_cast<unsigned>(server.plain.depth));
    const GC context = XCreateGC(server.display, background, 0, nullptr);
    XImage* const image =
        XCreateImage(server.display, server.plain.visual, static_cast<unsigned>(server.plain.depth), ZPixmap, 0,
                     reinterpret_cast<char*>(surface->Pixels(0)), width, height, 32, surface->Stride());
    image->byte_order = LSBFirst;
    XPutImage(server.display, background, context, image, 0, 0, 0, 0, width, height);
    XFree(image);
    XSetWindowBackgroundPixmap(server.display, mId, background);
    XFreeGC(server.display, context);
    XFreePixmap(server.display, background);
    XMapRaised(server.display, mId);
}

MinimisedBar::~MinimisedBar()
{
    XDestroyWindow(mServer.display, mId);
    Slots().erase(mSlot);
}

} // namespace platform::x11
