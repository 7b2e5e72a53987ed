// A field for a date or a time whose parts are changed one by one: class "SysDateTimePick32".
#pragma once

#include "platform/window/messages.h"

#include <string_view>

namespace platform {

inline constexpr DWORD DTS_UPDOWN = 1; // two arrows on the right, which are a child window

inline constexpr DWORD GDT_VALID = 0;
inline constexpr DWORD GDT_NONE = 1;

// Both messages return or take GDT_VALID or GDT_NONE. GDT_NONE keeps the stored date.
inline constexpr UINT DTM_GETSYSTEMTIME = 0x290; // SYSTEMTIME*
inline constexpr UINT DTM_SETSYSTEMTIME = 0x291; // GDT_ value, const SYSTEMTIME*
// The format consists of repeated letters d, M, y, h, H, m and s, quoted text, and repeated X for text from the parent.
// XXX and XXXX are the name of the month. Null: the default format.
inline constexpr UINT DTM_SETFORMAT = 0x292;

// Stores a function in the std::function<void()>* of lParam. When the focus returns to the field, that function
// restores the selected part and the typed digits, if the field shows the same text as before.
inline constexpr UINT DTM_FINDWAYBACK = 0x293;

// Reads a text as if the user had typed it at the current part.
inline constexpr UINT DTM_ENTERTEXT = 0x294; // const WCHAR*
// Takes back the last key of the date that the user is typing. Returns FALSE if he has typed nothing.
inline constexpr UINT DTM_TAKEKEYBACK = 0x295;

// Two digits stand for a year between 1970 and 2069.
inline int FullYear(int lastDigits)
{
    return lastDigits + (lastDigits < 70 ? 2000 : 1900);
}

// Sent to the parent as WM_NOTIFY. A change is reported with each typed key that leaves a date.
inline constexpr UINT DTN_DATETIMECHANGE = static_cast<UINT>(-759);
inline constexpr UINT DTN_FINDMONTH = static_cast<UINT>(-744);
inline constexpr UINT DTN_FORMAT = static_cast<UINT>(-743);
inline constexpr UINT DTN_FORMATQUERY = static_cast<UINT>(-742);

struct NMDATETIMECHANGE
{
    NMHDR nmhdr;
    DWORD dwFlags = 0;
    SYSTEMTIME st;
};

struct NMDATETIMEWORD
{
    NMHDR nmhdr;
    std::u16string_view word; // that the user has typed
    int month = 0;            // set by the parent if the word names one
};

struct NMDATETIMEFORMAT
{
    NMHDR nmhdr;
    const WCHAR* pszFormat = nullptr; // the repeated X
    SYSTEMTIME st;
    const WCHAR* pszDisplay = nullptr; // the parent's text; it must be valid until the next question
    WCHAR szDisplay[64] = {};          // a buffer that the parent may use for it
};

struct NMDATETIMEFORMATQUERY
{
    NMHDR nmhdr;
    const WCHAR* pszFormat = nullptr;
    SIZE szMax; // set by the parent: the size of the widest text
};

} // namespace platform
