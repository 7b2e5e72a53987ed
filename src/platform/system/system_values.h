// The settings of the system: colours, sizes, fonts, monitors. They begin with the same values on every machine; the
// display and tests can change them.
#pragma once

#include "platform/system/types.h"

#include <functional>
#include <vector>

namespace platform {

// --- Colours --------------------------------------------------------------------------------------------------------

inline constexpr int COLOR_SCROLLBAR = 0;
inline constexpr int COLOR_DESKTOP = 1;
inline constexpr int COLOR_ACTIVECAPTION = 2;
inline constexpr int COLOR_INACTIVECAPTION = 3;
inline constexpr int COLOR_MENU = 4;
inline constexpr int COLOR_WINDOW = 5;
inline constexpr int COLOR_WINDOWFRAME = 6;
inline constexpr int COLOR_MENUTEXT = 7;
inline constexpr int COLOR_WINDOWTEXT = 8;
inline constexpr int COLOR_CAPTIONTEXT = 9;
inline constexpr int COLOR_ACTIVEBORDER = 10;
inline constexpr int COLOR_INACTIVEBORDER = 11;
inline constexpr int COLOR_APPWORKSPACE = 12;
inline constexpr int COLOR_HIGHLIGHT = 13;
inline constexpr int COLOR_HIGHLIGHTTEXT = 14;
inline constexpr int COLOR_BTNFACE = 15;
inline constexpr int COLOR_3DFACE = COLOR_BTNFACE;
inline constexpr int COLOR_BTNSHADOW = 16;
inline constexpr int COLOR_GRAYTEXT = 17;
inline constexpr int COLOR_BTNTEXT = 18;
inline constexpr int COLOR_INACTIVECAPTIONTEXT = 19;
inline constexpr int COLOR_BTNHIGHLIGHT = 20;
inline constexpr int COLOR_3DDKSHADOW = 21;
inline constexpr int COLOR_3DLIGHT = 22;
inline constexpr int COLOR_INFOTEXT = 23;
inline constexpr int COLOR_INFOBK = 24;

inline constexpr DWORD kAccentRgb = 0x2B76C4; // 0xRRGGBB; for the focus and for selected things

COLORREF GetSysColor(int index); // 0 for an unknown index

// --- Sizes ----------------------------------------------------------------------------------------------------------

// Only the numbers 0 and 1 are fixed, because callers use them as such. All other metrics are asked for by name.
enum SystemMetric : int {
    SM_CXSCREEN = 0,
    SM_CYSCREEN = 1,
    SM_ARRANGE,
    SM_CLEANBOOT,
    SM_CMONITORS,
    SM_CMOUSEBUTTONS,
    SM_CXBORDER,
    SM_CXCURSOR,
    SM_CXDLGFRAME,
    SM_CXDOUBLECLK,
    SM_CXDRAG,
    SM_CXEDGE,
    SM_CXFIXEDFRAME = SM_CXDLGFRAME,
    SM_CXFOCUSBORDER = SM_CXEDGE + 1,
    SM_CXFRAME,
    SM_CXFULLSCREEN,
    SM_CXHSCROLL,
    SM_CXHTHUMB,
    SM_CXICON,
    SM_CXICONSPACING,
    SM_CXMAXIMIZED,
    SM_CXMAXTRACK,
    SM_CXMENUCHECK,
    SM_CXMENUSIZE,
    SM_CXMIN,
    SM_CXMINIMIZED,
    SM_CXMINSPACING,
    SM_CXMINTRACK,
    SM_CXPADDEDBORDER,
    SM_CXSIZEFRAME = SM_CXFRAME,
    SM_CXSMICON = SM_CXPADDEDBORDER + 1,
    SM_CXSMSIZE,
    SM_CXVIRTUALSCREEN,
    SM_CXVSCROLL,
    SM_CYBORDER,
    SM_CYCAPTION,
    SM_CYCURSOR,
    SM_CYDLGFRAME,
    SM_CYDOUBLECLK,
    SM_CYDRAG,
    SM_CYEDGE,
    SM_CYFIXEDFRAME = SM_CYDLGFRAME,
    SM_CYFOCUSBORDER = SM_CYEDGE + 1,
    SM_CYFRAME,
    SM_CYFULLSCREEN,
    SM_CYHSCROLL,
    SM_CYICON,
    SM_CYICONSPACING,
    SM_CYKANJIWINDOW,
    SM_CYMAXIMIZED,
    SM_CYMAXTRACK,
    SM_CYMENU,
    SM_CYMENUCHECK,
    SM_CYMENUSIZE,
    SM_CYMIN,
    SM_CYMINIMIZED,
    SM_CYMINSPACING,
    SM_CYMINTRACK,
    SM_CYSIZE,
    SM_CYSIZEFRAME = SM_CYFRAME,
    SM_CYSMCAPTION = SM_CYSIZE + 1,
    SM_CYSMICON,
    SM_CYSMSIZE,
    SM_CYVIRTUALSCREEN,
    SM_CYVSCROLL,
    SM_CYVTHUMB,
    SM_DBCSENABLED,
    SM_DEBUG,
    SM_DIGITIZER,
    SM_IMMENABLED,
    SM_MAXIMUMTOUCHES,
    SM_MEDIACENTER,
    SM_MENUDROPALIGNMENT,
    SM_MIDEASTENABLED,
    SM_MOUSEPRESENT,
    SM_MOUSEHORIZONTALWHEELPRESENT,
    SM_MOUSEWHEELPRESENT,
    SM_NETWORK,
    SM_PENWINDOWS,
    SM_REMOTECONTROL,
    SM_REMOTESESSION,
    SM_SAMEDISPLAYFORMAT,
    SM_SECURE,
    SM_SERVERR2,
    SM_SHOWSOUNDS,
    SM_SHUTTINGDOWN,
    SM_SLOWMACHINE,
    SM_STARTER,
    SM_SWAPBUTTON,
    SM_TABLETPC,
    SM_XVIRTUALSCREEN,
    SM_YVIRTUALSCREEN,
    SM_COUNT
};

// 0 for an unknown number. Screen sizes follow the monitors.
int GetSystemMetrics(int metric);
void SetSystemMetric(int metric, int value);
UINT GetDoubleClickTime(); // milliseconds

// --- Parameters -----------------------------------------------------------------------------------------------------

inline constexpr UINT SPI_GETNONCLIENTMETRICS = 0x29;
inline constexpr UINT SPI_GETWORKAREA = 0x30;
inline constexpr UINT SPI_GETWHEELSCROLLLINES = 0x68;

struct NONCLIENTMETRICS
{
    UINT cbSize = 504;
    INT iBorderWidth = 0;
    INT iScrollWidth = 0;
    INT iScrollHeight = 0;
    INT iCaptionWidth = 0;
    INT iCaptionHeight = 0;
    LOGFONT lfCaptionFont;
    INT iSmCaptionWidth = 0;
    INT iSmCaptionHeight = 0;
    LOGFONT lfSmCaptionFont;
    INT iMenuWidth = 0;
    INT iMenuHeight = 0;
    LOGFONT lfMenuFont;
    LOGFONT lfStatusFont;
    LOGFONT lfMessageFont;
    INT iPaddedBorderWidth = 0;
};
static_assert(sizeof(NONCLIENTMETRICS) == 504);

// Fills in a NONCLIENTMETRICS, a RECT (work area of the first monitor), or a UINT or BOOL. False for other actions.
BOOL SystemParametersInfo(UINT action, UINT parameter, void* value, UINT flags);

bool IsThemeActive();

// --- Monitors -------------------------------------------------------------------------------------------------------

inline constexpr DWORD MONITOR_DEFAULTTONULL = 0;
inline constexpr DWORD MONITOR_DEFAULTTOPRIMARY = 1;
inline constexpr DWORD MONITOR_DEFAULTTONEAREST = 2;
inline constexpr DWORD MONITORINFOF_PRIMARY = 1;

struct MONITORINFO
{
    DWORD cbSize = sizeof(MONITORINFO);
    RECT rcMonitor;
    RECT rcWork;
    DWORD dwFlags = 0;
};

struct Monitor
{
    RECT area;
    RECT work;
};

// The first one is the primary. A display back end reports the real ones here; tests set their own.
void SetMonitors(std::vector<Monitor> monitors);
std::vector<Monitor> Monitors();

HMONITOR MonitorFromPoint(POINT point, DWORD flags);
HMONITOR MonitorFromRect(const RECT* rectangle, DWORD flags);
BOOL GetMonitorInfo(HMONITOR monitor, MONITORINFO* information);

// Restores the values that every test starts with.
void ResetSystemValues();

} // namespace platform
