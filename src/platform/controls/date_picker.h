// A field for a date or a time of day whose parts are changed one by one: class "SysDateTimePick32".
#pragma once

#include "platform/window/messages.h"

namespace platform {

inline constexpr DWORD DTS_UPDOWN = 1;       // two arrows on the right, a child window
inline constexpr DWORD DTS_ADVANCES = 0x100; // a part that is complete leads to the next one

inline constexpr DWORD GDT_VALID = 0;
inline constexpr DWORD GDT_NONE = 1;

// Get and set answer or say whether there is a date. "None" leaves the stored date alone.
inline constexpr UINT DTM_GETSYSTEMTIME = 0x290; // SYSTEMTIME*
inline constexpr UINT DTM_SETSYSTEMTIME = 0x291; // GDT_ value, const SYSTEMTIME*
// Fields d, M, y, h, H, m, s in runs, quoted text, and runs of X for what the parent writes. Null: the usual date.
inline constexpr UINT DTM_SETFORMAT = 0x292;

// A std::function<void()>*, which gets the way back for somebody who is typing: he goes on where he is now, also after
// the field has shown another date, or the final form of this one.
inline constexpr UINT DTM_FINDWAYBACK = 0x293;

// Two digits stand for a year from 1970 to 2069.
inline int FullYear(int lastDigits)
{
    return lastDigits + (lastDigits < 70 ? 2000 : 1900);
}

// Sent to the parent as WM_NOTIFY. A change is told when a part is complete.
inline constexpr UINT DTN_DATETIMECHANGE = static_cast<UINT>(-759);
inline constexpr UINT DTN_FORMAT = static_cast<UINT>(-743);
inline constexpr UINT DTN_FORMATQUERY = static_cast<UINT>(-742);

struct NMDATETIMECHANGE
{
    NMHDR nmhdr;
    DWORD dwFlags = 0;
    SYSTEMTIME st;
};

struct NMDATETIMEFORMAT
{
    NMHDR nmhdr;
    const WCHAR* pszFormat = nullptr; // the run of X
    SYSTEMTIME st;
    const WCHAR* pszDisplay = nullptr; // the answer; valid until the next question
    WCHAR szDisplay[64] = {};          // a place for it
};

struct NMDATETIMEFORMATQUERY
{
    NMHDR nmhdr;
    const WCHAR* pszFormat = nullptr;
    SIZE szMax; // the answer: the widest text
};

} // namespace platform
