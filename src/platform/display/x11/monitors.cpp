/*
 * Works out the monitors with their work areas, the resolution in dots per inch, and the event
 * that announces changes. ReadMonitors takes the areas from the RandR extension, or the whole root
 * window as one monitor when that yields none, and cuts each down to the desktop's work area. The
 * extension is looked up by a plain query first, and its own functions are called only when it is
 * there.
 */
#include "platform/display/x11/monitors.h"

#include "platform/draw/region.h"

#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace platform::x11 {

namespace {

// The number of the extension's first event, or -1. Its own library is not asked, because it loses memory when the
// server does not have the extension.
int FindFirstEvent(Server& server)
{
    int event = -1;
    int unused = 0;
    return XQueryExtension(server.display, "RANDR", &unused, &event, &unused) ? event : -1;
}

bool HasMonitors(Server& server)
{
    int major = 0;
    int minor = 0;
    // XRRGetMonitors needs version 1.5 of the extension, so an older server is treated as if it
    // had no monitor list.
    return FindFirstEvent(server) != -1 && XRRQueryVersion(server.display, &major, &minor) && (major > 1 || minor >= 5);
}

std::vector<RECT> ReadAreas(Server& server)
{
    std::vector<RECT> areas;
    int count = 0;
    XRRMonitorInfo* const monitors =
        HasMonitors(server) ? XRRGetMonitors(server.display, server.root, True, &count) : nullptr;
    for (int i = 0; i < count; ++i) {
        const XRRMonitorInfo& monitor = monitors[i];
        const RECT area = {monitor.x, monitor.y, monitor.x + monitor.width, monitor.y + monitor.height};
        // Puts the primary monitor in front, since callers rely on it being first.
        areas.insert(monitor.primary ? areas.begin() : areas.end(), area);
    }
    if (monitors)
        XRRFreeMonitors(monitors);
    if (areas.empty()) {
        XWindowAttributes root;
        XGetWindowAttributes(server.display, server.root, &root);
        areas.push_back({0, 0, root.width, root.height});
    }
    return areas;
}

// Returns one rectangle for all monitors, for the current virtual desktop.
RECT ReadWorkArea(Server& server)
{
    const std::vector<unsigned long> desktop = server.ReadNumbers(server.root, "_NET_CURRENT_DESKTOP");
    const std::vector<unsigned long> areas = server.ReadNumbers(server.root, "_NET_WORKAREA");
    // The property holds four numbers for each desktop: left, top, width and height. Desktop 2
    // therefore starts at index 8.
    const size_t first = desktop.empty() ? 0 : desktop[0] * 4;
    // The empty rectangle makes ReadMonitors use the full area of each monitor.
    if (areas.size() < first + 4)
        return {};
    const auto number = [&](size_t index) { return static_cast<LONG>(areas[first + index]); };
    return {number(0), number(1), number(0) + number(2), number(1) + number(3)};
}

} // namespace

std::vector<Monitor> ReadMonitors(Server& server)
{
    const RECT work = ReadWorkArea(server);
    std::vector<Monitor> monitors;
    for (const RECT& area : ReadAreas(server)) {
        const RECT free = Intersection(area, work);
        // A monitor that the work area does not touch counts as entirely free.
        monitors.push_back({area, IsRectEmpty(free) ? area : free});
    }
    return monitors;
}

SIZE ReadResolution(Server& server)
{
    constexpr double kMillimetres = 25.4;
    constexpr double kStep = 12; // measured sizes are inexact, and odd factors blur pictures
    const char* const setting = XGetDefault(server.display, "Xft", "dpi");
    const double wanted = setting ? std::atof(setting) : 0;
    const auto dots = [&](int pixels, int millimetres) {
        const double measured = millimetres > 0 ? pixels * kMillimetres / millimetres : 0;
        // The desktop's setting is taken as it is, and only a measured value is rounded. 1920
        // pixels on 344 mm measure about 141.8, which becomes 144.
        const double chosen = wanted > 0 ? wanted : std::round(measured / kStep) * kStep;
        // A server that reports no size in millimetres gives 0 here, which ends up as 96.
        return static_cast<LONG>(std::lround(std::clamp(chosen, 96.0, 480.0)));
    };
    return {dots(DisplayWidth(server.display, server.screen), DisplayWidthMM(server.display, server.screen)),
            dots(DisplayHeight(server.display, server.screen), DisplayHeightMM(server.display, server.screen))};
}

int WatchMonitors(Server& server)
{
    const int event = FindFirstEvent(server);
    if (event == -1)
        return -1;
    XRRSelectInput(server.display, server.root, RRScreenChangeNotifyMask);
    // Extensions get their event numbers at run time, so the caller must compare with this sum and
    // not with the constant.
    return event + RRScreenChangeNotify;
}

} // namespace platform::x11
