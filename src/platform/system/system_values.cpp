/*
 * Answers questions about system colours, metrics and monitors from one table in memory, which
 * starts with fixed defaults. GetSystemMetrics looks at the stored metrics first and calculates
 * the others from the monitor list. SetSystemMetric and SetMonitors change the table, and
 * ResetSystemValues brings the defaults back. Monitor handles are positions in the list, the first
 * being the primary monitor, so their meaning depends on the list at the time of the call. The
 * shared table is reached through Get, under gValuesLock.
 */
#include "platform/system/system_values.h"

#include "platform/system/biased_lock.h"
#include "platform/system/errors.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>
#include <mutex>

namespace platform {

namespace {

struct IndexedColour
{
    int index;
    DWORD rgb; // 0xRRGGBB
};

// Colours that are missing here stay 0, which is black.
constexpr IndexedColour kSystemColours[] = {
    {COLOR_SCROLLBAR, 0xC8C8C8},     {COLOR_DESKTOP, 0x000000},
    {COLOR_ACTIVECAPTION, 0x3F76AE}, {COLOR_INACTIVECAPTION, 0xBFCDDB},
    {COLOR_MENU, 0xF0F0F0},          {COLOR_WINDOW, 0xFFFFFF},
    {COLOR_WINDOWFRAME, 0x86909A},   {COLOR_MENUTEXT, 0x000000},
    {COLOR_WINDOWTEXT, 0x000000},    {COLOR_CAPTIONTEXT, 0x000000},
    {COLOR_ACTIVEBORDER, 0xB4B4B4},  {COLOR_INACTIVEBORDER, 0xE1E8EF},
    {COLOR_APPWORKSPACE, 0xABABAB},  {COLOR_HIGHLIGHT, kAccentRgb},
    {COLOR_HIGHLIGHTTEXT, 0xFFFFFF}, {COLOR_BTNFACE, 0xF0F0F0},
    {COLOR_BTNSHADOW, 0xA4ABB2},     {COLOR_GRAYTEXT, 0x6D6D6D},
    {COLOR_BTNTEXT, 0x000000},       {COLOR_INACTIVECAPTIONTEXT, 0x000000},
    {COLOR_BTNHIGHLIGHT, 0xF7F8F8},  {COLOR_3DDKSHADOW, 0xF9FAFA},
    {COLOR_3DLIGHT, 0xC2C8CD},       {COLOR_INFOTEXT, 0x000000},
    {COLOR_INFOBK, 0xFFFDF0},
};

struct IndexedMetric
{
    int metric;
    int value;
};

// Metrics that depend on the monitors are calculated by ScreenMetric. Metrics that are missing in both places are 0.
constexpr IndexedMetric kMetrics[] = {
    {SM_CXBORDER, 1},
    {SM_CYBORDER, 1},
    {SM_CXEDGE, 2},
    {SM_CYEDGE, 2},
    {SM_CXDLGFRAME, 3},
    {SM_CYDLGFRAME, 3},
    {SM_CXFRAME, 8},
    {SM_CYFRAME, 8},
    {SM_CXFOCUSBORDER, 1},
    {SM_CYFOCUSBORDER, 1},
    {SM_CXVSCROLL, 17},
    {SM_CYHSCROLL, 17},
    {SM_CYVSCROLL, 17},
    {SM_CXHSCROLL, 17},
    {SM_CXHTHUMB, 17},
    {SM_CYVTHUMB, 17},
    {SM_CYCAPTION, 23},
    {SM_CYSMCAPTION, 23},
    {SM_CYSIZE, 22},
    {SM_CXSMSIZE, 22},
    {SM_CYSMSIZE, 22},
    {SM_CYMENU, 20},
    {SM_CXMENUSIZE, 19},
    {SM_CYMENUSIZE, 19},
    {SM_CXMENUCHECK, 15},
    {SM_CYMENUCHECK, 15},
    {SM_CXICON, 32},
    {SM_CYICON, 32},
    {SM_CXSMICON, 16},
    {SM_CYSMICON, 16},
    {SM_CXCURSOR, 32},
    {SM_CYCURSOR, 32},
    {SM_CXICONSPACING, 75},
    {SM_CYICONSPACING, 75},
    {SM_CXMIN, 136},
    {SM_CYMIN, 39},
    {SM_CXMINTRACK, 136},
    {SM_CYMINTRACK, 39},
    {SM_CXMINIMIZED, 160},
    {SM_CYMINIMIZED, 31},
    {SM_CXMINSPACING, 160},
    {SM_CYMINSPACING, 31},
    {SM_CXDOUBLECLK, 4},
    {SM_CYDOUBLECLK, 4},
    {SM_CXDRAG, 4},
    {SM_CYDRAG, 4},
    {SM_CMOUSEBUTTONS, 3},
    {SM_MOUSEPRESENT, 1},
    {SM_MOUSEWHEELPRESENT, 1},
    {SM_MOUSEHORIZONTALWHEELPRESENT, 1},
    {SM_NETWORK, 3},
    {SM_SAMEDISPLAYFORMAT, 1},
    {SM_REMOTESESSION, 0},
};

struct Values
{
    // An index in kSystemColours must be below 32, as the constructor doesn't check it.
    std::array<COLORREF, 32> colours{};
    std::map<int, int> metrics;
    // This list must never be empty, because the functions below take its first element without
    // asking. By default the work area leaves 40 pixels free at the bottom.
    std::vector<Monitor> monitors{{{0, 0, 1920, 1080}, {0, 0, 1920, 1040}}};

    Values()
    {
        // COLORREF has red in its lowest byte, so the table's 0xRRGGBB is turned round: 0x3F76AE
        // becomes 0xAE763F.
        for (const auto& [index, rgb] : kSystemColours)
            colours[static_cast<size_t>(index)] = RGB(rgb >> 16, rgb >> 8, rgb);
        for (const auto& [metric, value] : kMetrics)
            metrics[metric] = value;
    }
};

// Guards the object behind Get. Functions that build on others here, such as FrameMetrics and
// MonitorFromRect, don't hold it while they call them.
LastingLock gValuesLock;

// Call it with gValuesLock held. The object is never destroyed, so it can still be used while the
// process ends.
Values& Get()
{
    static auto* values = new Values;
    return *values;
}

// The right and bottom edges lie just outside the area, so 0 to 1920 is 1920 wide.
constexpr int AreaWidth(const RECT& area)
{
    return area.right - area.left;
}

constexpr int AreaHeight(const RECT& area)
{
    return area.bottom - area.top;
}

// The smallest rectangle around all monitors. With one from 0 to 1920 and another to its left from
// -1280 to 0, it begins at -1280 and is 3200 wide.
RECT VirtualScreen(const std::vector<Monitor>& monitors)
{
    RECT all = monitors.front().area;
    for (const auto& [area, work] : monitors)
        all = {std::min(all.left, area.left), std::min(all.top, area.top), std::max(all.right, area.right),
               std::max(all.bottom, area.bottom)};
    return all;
}

// False for metrics that have nothing to do with monitors.
bool ScreenMetric(const std::vector<Monitor>& monitors, int metric, int& value)
{
    const auto& [area, work] = monitors.front();
    const RECT all = VirtualScreen(monitors);
    // With the default monitor, SM_CYFULLSCREEN is 1040 - 23 = 1017 and SM_CXMAXIMIZED is 1920 +
    // 16 = 1936. These additions are fixed and don't follow values given to SetSystemMetric.
    const IndexedMetric metrics[] = {
        {SM_CXSCREEN, AreaWidth(area)},
        {SM_CYSCREEN, AreaHeight(area)},
        {SM_CXFULLSCREEN, AreaWidth(work)},
        {SM_CYFULLSCREEN, AreaHeight(work) - 23},
        {SM_CXMAXIMIZED, AreaWidth(work) + 16},
        {SM_CYMAXIMIZED, AreaHeight(work) + 16},
        {SM_CXMAXTRACK, AreaWidth(all) + 20},
        {SM_CYMAXTRACK, AreaHeight(all) + 20},
        {SM_CXVIRTUALSCREEN, AreaWidth(all)},
        {SM_CYVIRTUALSCREEN, AreaHeight(all)},
        {SM_XVIRTUALSCREEN, all.left},
        {SM_YVIRTUALSCREEN, all.top},
        {SM_CMONITORS, static_cast<int>(monitors.size())},
    };
    const auto* found = std::ranges::find(metrics, metric, &IndexedMetric::metric);
    if (found == std::end(metrics))
        return false;
    value = found->value;
    return true;
}

NONCLIENTMETRICS FrameMetrics()
{
    LOGFONT font;
    // Multiplying before dividing keeps the steps between whole multiples: icons of 32 give -12,
    // of 40 give -15 and of 48 give -18. A negative height is that of the characters without the
    // space above them.
    font.lfHeight = -12 * GetSystemMetrics(SM_CYICON) / 32; // grows with the resolution, as icons do
    font.lfWeight = 400;
    std::u16string_view(u"Tahoma").copy(font.lfFaceName, 31);

    NONCLIENTMETRICS metrics;
    metrics.iBorderWidth = GetSystemMetrics(SM_CXBORDER);
    metrics.iScrollWidth = GetSystemMetrics(SM_CXVSCROLL);
    metrics.iScrollHeight = GetSystemMetrics(SM_CYHSCROLL);
    metrics.iCaptionWidth = metrics.iCaptionHeight = GetSystemMetrics(SM_CYSIZE);
    metrics.iSmCaptionWidth = metrics.iSmCaptionHeight = GetSystemMetrics(SM_CYSMSIZE);
    metrics.iMenuWidth = GetSystemMetrics(SM_CXMENUSIZE);
    metrics.iMenuHeight = GetSystemMetrics(SM_CYMENUSIZE);
    metrics.iPaddedBorderWidth = 4;
    metrics.lfCaptionFont = metrics.lfSmCaptionFont = metrics.lfMenuFont = metrics.lfStatusFont =
        metrics.lfMessageFont = font;
    return metrics;
}

// Monitors are numbered from here; 0 is none.
constexpr HMONITOR kFirstMonitor = 0x10001;

// The square of the gap between two rectangles, 0 if they overlap; squares are enough to compare.
// The 1 is added because right and bottom edges are exclusive: a pixel at x = 1930 is 1930 - 1920
// + 1 = 11 away from a monitor whose last column is 1919.
int64_t DistanceTo(const RECT& area, const RECT& other)
{
    const int64_t dx = std::max({area.left - other.right + 1, other.left - area.right + 1, 0});
    const int64_t dy = std::max({area.top - other.bottom + 1, other.top - area.bottom + 1, 0});
    return dx * dx + dy * dy;
}

int64_t SharedArea(const RECT& first, const RECT& second)
{
    const int64_t width = std::min(first.right, second.right) - std::max(first.left, second.left);
    const int64_t height = std::min(first.bottom, second.bottom) - std::max(first.top, second.top);
    // Both sides are checked, because two negative ones, as for rectangles that lie apart
    // diagonally, would have a positive product.
    return width > 0 && height > 0 ? width * height : 0;
}

} // namespace

COLORREF GetSysColor(int index)
{
    std::lock_guard lock(gValuesLock);
    const auto& colours = Get().colours;
    return index >= 0 && static_cast<size_t>(index) < colours.size() ? colours[static_cast<size_t>(index)] : 0;
}

int GetSystemMetrics(int metric)
{
    std::lock_guard lock(gValuesLock);
    const Values& values = Get();
    // ScreenMetric leaves this alone when it doesn't know the metric either, so the answer is then
    // 0.
    int value = 0;
    // A stored value wins, so SetSystemMetric can also replace metrics that are otherwise
    // calculated from the monitors.
    if (const auto found = values.metrics.find(metric); found != values.metrics.end())
        value = found->second;
    else
        ScreenMetric(values.monitors, metric, value);
    return value;
}

void SetSystemMetric(int metric, int value)
{
    std::lock_guard lock(gValuesLock);
    Get().metrics[metric] = value;
}

UINT GetDoubleClickTime()
{
    return 500;
}

// The value must point to a NONCLIENTMETRICS, a RECT or a UINT, depending on the action, and is
// overwritten as a whole. Other actions fail, and the two unnamed parameters have no effect.
BOOL SystemParametersInfo(UINT action, UINT, void* value, UINT)
{
    if (!value)
        return Fail(ERROR_INVALID_PARAMETER);
    switch (action) {
    case SPI_GETNONCLIENTMETRICS: *static_cast<NONCLIENTMETRICS*>(value) = FrameMetrics(); return TRUE;
    case SPI_GETWORKAREA: *static_cast<RECT*>(value) = Monitors().front().work; return TRUE;
    case SPI_GETWHEELSCROLLLINES: *static_cast<UINT*>(value) = 3; return TRUE;
    }
    return Fail(ERROR_INVALID_PARAMETER);
}

bool IsThemeActive()
{
    return true;
}

void SetMonitors(std::vector<Monitor> monitors)
{
    std::lock_guard lock(gValuesLock);
    // An empty list is ignored and the monitors stay as they were.
    if (!monitors.empty())
        Get().monitors = std::move(monitors);
}

// Gives a copy, so that callers can go through the list without the lock.
std::vector<Monitor> Monitors()
{
    std::lock_guard lock(gValuesLock);
    return Get().monitors;
}

HMONITOR MonitorFromRect(const RECT* rectangle, DWORD flags)
{
    if (!rectangle)
        return static_cast<HMONITOR>(Fail(ERROR_INVALID_PARAMETER));
    const std::vector<Monitor> monitors = Monitors();
    // The monitor that shows most of the rectangle, otherwise the nearest one.
    const auto most = std::ranges::max_element(
        monitors, {}, [rectangle](const Monitor& monitor) { return SharedArea(monitor.area, *rectangle); });
    // If two monitors show equally much, the earlier one in the list wins. The second monitor, for
    // example, has the handle 0x10002.
    if (SharedArea(most->area, *rectangle) > 0)
        return kFirstMonitor + static_cast<HMONITOR>(most - monitors.begin());
    // The flags matter only when no monitor shows any part of the rectangle. An empty rectangle
    // also gets here, since its area is 0.
    if (flags == MONITOR_DEFAULTTONULL)
        return 0;
    if (flags == MONITOR_DEFAULTTOPRIMARY)
        return kFirstMonitor;
    const auto nearest = std::ranges::min_element(
        monitors, {}, [rectangle](const Monitor& monitor) { return DistanceTo(monitor.area, *rectangle); });
    return kFirstMonitor + static_cast<HMONITOR>(nearest - monitors.begin());
}

HMONITOR MonitorFromPoint(POINT point, DWORD flags)
{
    // A point has no area, so it is looked up as a rectangle of one pixel.
    const RECT pixel{point.x, point.y, point.x + 1, point.y + 1};
    return MonitorFromRect(&pixel, flags);
}

BOOL GetMonitorInfo(HMONITOR monitor, MONITORINFO* information)
{
    const std::vector<Monitor> monitors = Monitors();
    const size_t index = monitor - kFirstMonitor;
    // This covers 0 and other numbers below the first handle, as well as handles whose place is
    // gone since the list became shorter.
    if (monitor < kFirstMonitor || index >= monitors.size())
        return Fail(ERROR_INVALID_HANDLE);
    if (!information)
        return Fail(ERROR_INVALID_PARAMETER);
    *information = {sizeof(MONITORINFO), monitors[index].area, monitors[index].work,
                    index == 0 ? MONITORINFOF_PRIMARY : 0};
    return TRUE;
}

void ResetSystemValues()
{
    std::lock_guard lock(gValuesLock);
    // Drops the changes to metrics and monitors together, so no mixture of both can be seen under
    // the lock.
    Get() = Values();
}

} // namespace platform
