// What is known about the machine in classes of things: the computer, its operating system, its keyboards. The names
// of classes and properties are those for which servers ask.
#pragma once

#include "base/text/string_list.h"

#include <optional>
#include <vector>

namespace client {

// "WMI:Win32_OperatingSystem,Win32_Keyboard" as one XML text, with each thing's properties, or only those in the list.
// "Quarn_Registry" adds the maker's settings.
C_StringU QuerySystemInfoXml(const C_StringU& request, const C_StringU& properties = {});

using SystemObjectFacts = std::vector<std::pair<std::u16string, std::u16string>>;

// Nothing for an unknown class.
std::optional<std::vector<SystemObjectFacts>> QuerySystemClass(const C_StringU& name);

C_StringU GetOSCaption(); // "Debian GNU/Linux 12 (bookworm)"
C_StringA GetOSArchitectureText();

} // namespace client
