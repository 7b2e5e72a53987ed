// Pictures that the program registers once at start and later reads by number, and the language of its texts. The layer
// keeps only references to the pictures, so they must outlive it; they are usually static data.
#pragma once

#include "platform/system/types.h"

#include <cstddef>
#include <span>
#include <string>
#include <string_view>

namespace platform {

// The low 10 bits name the language, the rest the country.
using LANGID = WORD;
inline constexpr LANGID LANG_NEUTRAL = 0;
inline constexpr LANGID LANG_GERMAN = 0x07;
inline constexpr LANGID LANG_ENGLISH = 0x09;
inline constexpr LANGID LANG_FRENCH = 0x0C;
inline constexpr LANGID LANG_ITALIAN = 0x10;
inline constexpr LANGID LANG_SPANISH = 0x0A;

// The language in which the calling thread shows texts. Threads begin with the process's language.
LANGID SetThreadUILanguage(LANGID language);
LANGID GetThreadUILanguage();
void SetProcessUILanguage(LANGID language);
// The language of a locale's name ("de_DE.UTF-8"), or without a name that of the desktop. LANG_NEUTRAL when the client
// does not speak it.
LANGID GetLocaleLanguage(std::string_view locale = {});

enum class ResourceKind { Icon, Cursor, Bitmap, Png };

void RegisterResource(ResourceKind kind, UINT id, std::span<const std::byte> file);
std::span<const std::byte> FindResource(ResourceKind kind, UINT id); // empty when there is none

// For tests: forgets all pictures.
void ClearResources();

} // namespace platform
