// Tables that the program registers once at start and later reads by number: pictures, menus, dialogs. The layer keeps
// only references, so the tables must outlive it; they are usually static data.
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

// The language in which the calling thread reads resources. Threads begin with the process's language.
LANGID SetThreadUILanguage(LANGID language);
LANGID GetThreadUILanguage();
void SetProcessUILanguage(LANGID language);
// The language of a locale's name ("de_DE.UTF-8"), or without a name that of the desktop. LANG_NEUTRAL when the client
// does not speak it.
LANGID GetLocaleLanguage(std::string_view locale = {});

enum class ResourceKind { Icon, Cursor, Bitmap, Png, Menu, Dialog, Accelerator, Data };

// The bytes of a file, or a record that one module can read (menu/ and dialog/ say which).
struct Resource
{
    std::span<const std::byte> bytes;
    const void* record = nullptr;
};
void RegisterResource(ResourceKind kind, UINT id, const Resource& resource, LANGID language = LANG_NEUTRAL);
// Answers null when there is none. Looks for the thread's language, the same with another country, the neutral entry,
// English, then any.
const Resource* FindResource(ResourceKind kind, UINT id);

// For tests: forgets all tables.
void ClearResources();

} // namespace platform
