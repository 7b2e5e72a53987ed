// A field for a date or a time whose parts are changed one by one: class "SysDateTimePick32".
#pragma once

#include "platform/window/messages.h"

#include <string>

namespace platform {

inline constexpr DWORD DTS_UPDOWN = 1; // two arrows on the right, which are a child window

inline constexpr DWORD GDT_VALID = 0;
inline constexpr DWORD GDT_NONE = 1;

// Both messages return or take GDT_VALID or GDT_NONE. An empty date begins with today.
inline constexpr UINT DTM_GETSYSTEMTIME = 0x290; // SYSTEMTIME*; with TRUE as wParam without what the user is typing
// GDT_ value, const SYSTEMTIME*. GDT_NONE without a date means that the user has deleted what he saw: parts that are
// not shown stay.
inline constexpr UINT DTM_SETSYSTEMTIME = 0x291;
inline constexpr UINT DTM_SETFORMAT = 0x292; // const WCHAR*, as SplitDateFormat takes it; null: the default format

// Stores a function in the std::function<void()>* of lParam. It restores the selected part and what the user is typing
// now, also when another date stands behind that by then.
inline constexpr UINT DTM_FINDWAYBACK = 0x293;

// Takes a text that is a whole date. Any other text changes nothing.
inline constexpr UINT DTM_ENTERTEXT = 0x294; // const WCHAR*
// Takes back the last key of the date that the user is typing, or with TRUE as wParam all of them. Returns FALSE if he
// has typed nothing.
inline constexpr UINT DTM_TAKEKEYBACK = 0x295;

// Sent to the parent as WM_NOTIFY. A change is reported with each typed key that leaves a date; it has only a header.
inline constexpr UINT DTN_DATETIMECHANGE = static_cast<UINT>(-759);
inline constexpr UINT DTN_FORMAT = static_cast<UINT>(-743);

struct NMDATETIMEFORMAT
{
    NMHDR nmhdr;
    const WCHAR* pszFormat = nullptr; // the letters of a name, such as "MMM"
    SYSTEMTIME st;
    std::u16string text; // set by the parent
};

} // namespace platform
