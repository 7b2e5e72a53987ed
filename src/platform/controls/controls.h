// The built-in controls: window classes with messages of their own. The other headers of this folder hold the messages.
//
// Every control draws itself into a context that comes in the wParam of WM_PAINT, at its origin, and changes nothing by
// it. It reads its style bits each time it acts, so they can be changed on a living window.
#pragma once

#include "platform/window/window.h"

namespace platform {

// Whoever creates a control calls this before; calling it again costs nothing.
void RegisterControls();

// Names of the classes. Letter case does not matter.
inline constexpr const WCHAR* WC_BUTTON = u"Button";
inline constexpr const WCHAR* WC_STATIC = u"Static";
inline constexpr const WCHAR* WC_EDIT = u"Edit";
inline constexpr const WCHAR* WC_LISTBOX = u"ListBox";
inline constexpr const WCHAR* WC_COMBOBOX = u"ComboBox";
inline constexpr const WCHAR* WC_SCROLLBAR = u"ScrollBar";
inline constexpr const WCHAR* UPDOWN_CLASS = u"msctls_updown32";
inline constexpr const WCHAR* WC_TABCONTROL = u"SysTabControl32";
inline constexpr const WCHAR* TOOLBARCLASSNAME = u"ToolbarWindow32";
inline constexpr const WCHAR* DATETIMEPICK_CLASS = u"SysDateTimePick32";

} // namespace platform
