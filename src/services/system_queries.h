// Answers queries about the machine by class: the computer, its operating system, its keyboards. Classes and properties
// have the names that servers use.
#pragma once

#include "base/text/string_list.h"

#include <optional>
#include <vector>

namespace client {

// Answers a request like "WMI:Win32_OperatingSystem,Win32_Keyboard" with an XML text that lists the objects of each
// class, with all properties or only those named. "Quarn_Registry" adds the program's settings.
C_StringU QuerySystemInfoXml(const C_StringU& request, const C_StringU& properties = {});

using SystemObjectFacts = std::vector<std::pair<std::u16string, std::u16string>>;

// The objects of a class with their properties; nothing for an unknown class.
std::optional<std::vector<SystemObjectFacts>> QuerySystemClass(const C_StringU& name);

C_StringU GetOSCaption(); // "Debian GNU/Linux 12 (bookworm)"
C_StringA GetOSArchitectureText();

} // namespace client
