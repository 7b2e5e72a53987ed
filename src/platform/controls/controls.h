// The built-in controls: window classes with their own messages, which are in the other headers of this folder. Each
// control draws itself at the origin of the context that it gets in the wParam of WM_PAINT, and changes nothing else by
// that. It reads its style bits each time it needs them, so they can be changed at any time.
#pragma once

#include "platform/window/window.h"

namespace platform {

// Must be called before the first control is created. Further calls cost nothing.
void RegisterControls();

// Names of the window classes; case is ignored.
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
