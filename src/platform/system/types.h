// The types that all operations of the platform layer use: fixed widths, 16-bit characters, handles as numbers.
#pragma once

#include <cstddef>
#include <cstdint>

namespace platform {

using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using UINT = uint32_t;
using LONG = int32_t;
using ULONG = uint32_t;
using INT = int32_t;
using SHORT = int16_t;
using USHORT = uint16_t;
using BOOL = int32_t;
using LONGLONG = int64_t;
using ULONGLONG = uint64_t;
using CHAR = char;
using WCHAR = char16_t;
using HRESULT = int32_t;
using COLORREF = uint32_t; // 0x00BBGGRR

// Messages carry numbers and pointers in these.
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;
using LONG_PTR = intptr_t;
using ULONG_PTR = uintptr_t;
using UINT_PTR = uintptr_t;

// Handles are table indexes with a generation, never pointers: they fit an int32, are positive and serve as keys.
// 0 is no handle. Only HANDLE has a second failure value.
using HANDLE = uint32_t;
using HWND = uint32_t;
using HDC = uint32_t;
using HGDIOBJ = uint32_t;
using HPEN = uint32_t;
using HBRUSH = uint32_t;
using HFONT = uint32_t;
using HBITMAP = uint32_t;
using HRGN = uint32_t;
using HICON = uint32_t;
using HCURSOR = uint32_t;
using HMENU = uint32_t;
using HHOOK = uint32_t;
using HMONITOR = uint32_t;
using HKEY = uint32_t;
using HENHMETAFILE = uint32_t;
using HIMAGELIST = uint32_t;
using HGLOBAL = uint32_t;
using HMODULE = uint32_t;
using HINSTANCE = uint32_t;

inline constexpr HANDLE INVALID_HANDLE_VALUE = 0xFFFFFFFFu;
inline constexpr BOOL TRUE = 1;
inline constexpr BOOL FALSE = 0;
inline constexpr DWORD INFINITE = 0xFFFFFFFFu;

struct POINT
{
    LONG x = 0;
    LONG y = 0;
    friend bool operator==(const POINT&, const POINT&) = default;
};

struct SIZE
{
    LONG cx = 0;
    LONG cy = 0;
    friend bool operator==(const SIZE&, const SIZE&) = default;
};

// The right and the bottom edge lie outside.
struct RECT
{
    LONG left = 0;
    LONG top = 0;
    LONG right = 0;
    LONG bottom = 0;
    friend bool operator==(const RECT&, const RECT&) = default;
};

// 100 ns steps since 1601, as files and system dates count.
struct FILETIME
{
    DWORD dwLowDateTime = 0;
    DWORD dwHighDateTime = 0;
    friend bool operator==(const FILETIME&, const FILETIME&) = default;
};

struct SYSTEMTIME
{
    WORD wYear = 0;
    WORD wMonth = 0;
    WORD wDayOfWeek = 0; // 0 is Sunday
    WORD wDay = 0;
    WORD wHour = 0;
    WORD wMinute = 0;
    WORD wSecond = 0;
    WORD wMilliseconds = 0;
    friend bool operator==(const SYSTEMTIME&, const SYSTEMTIME&) = default;
};

struct GUID
{
    uint32_t Data1 = 0;
    uint16_t Data2 = 0;
    uint16_t Data3 = 0;
    uint8_t Data4[8] = {};
    friend bool operator==(const GUID&, const GUID&) = default;
};

// Records contain these 92 bytes as they are. A negative height is the character height, a positive one the cell
// height.
struct LOGFONT
{
    LONG lfHeight = 0;
    LONG lfWidth = 0;
    LONG lfEscapement = 0;
    LONG lfOrientation = 0;
    LONG lfWeight = 0;
    BYTE lfItalic = 0;
    BYTE lfUnderline = 0;
    BYTE lfStrikeOut = 0;
    BYTE lfCharSet = 0;
    BYTE lfOutPrecision = 0;
    BYTE lfClipPrecision = 0;
    BYTE lfQuality = 0;
    BYTE lfPitchAndFamily = 0;
    WCHAR lfFaceName[32] = {};
};
static_assert(sizeof(LOGFONT) == 92);

// These take signed and unsigned numbers of any size, of which only the halves that are used count.
constexpr WORD LOWORD(auto value)
{
    return static_cast<WORD>(value);
}

constexpr WORD HIWORD(auto value)
{
    return static_cast<WORD>(value >> 16);
}

constexpr DWORD MAKELONG(auto low, auto high)
{
    return LOWORD(low) | static_cast<DWORD>(LOWORD(high)) << 16;
}

constexpr LPARAM MAKELPARAM(auto low, auto high)
{
    return MAKELONG(low, high);
}

constexpr WPARAM MAKEWPARAM(auto low, auto high)
{
    return MAKELONG(low, high);
}

// The signed coordinates of a message's point.
constexpr int GET_X_LPARAM(LPARAM value)
{
    return static_cast<int16_t>(LOWORD(value));
}

constexpr int GET_Y_LPARAM(LPARAM value)
{
    return static_cast<int16_t>(HIWORD(value));
}

constexpr COLORREF RGB(unsigned red, unsigned green, unsigned blue)
{
    return (red & 0xFF) | ((green & 0xFF) << 8) | ((blue & 0xFF) << 16);
}

constexpr BYTE GetRValue(COLORREF colour)
{
    return static_cast<BYTE>(colour);
}

constexpr BYTE GetGValue(COLORREF colour)
{
    return static_cast<BYTE>(colour >> 8);
}

constexpr BYTE GetBValue(COLORREF colour)
{
    return static_cast<BYTE>(colour >> 16);
}

} // namespace platform
