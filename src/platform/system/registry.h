// The registry: a tree of keys with typed values, kept in one file for the user, or in memory for tests. The operations
// answer error numbers (0 is success) and leave the last error alone.
#pragma once

#include "platform/system/errors.h"
#include "platform/system/types.h"

#include <span>
#include <string>
#include <string_view>

namespace platform {

inline constexpr HKEY HKEY_CLASSES_ROOT = 0x80000000;
inline constexpr HKEY HKEY_CURRENT_USER = 0x80000001;
inline constexpr HKEY HKEY_LOCAL_MACHINE = 0x80000002;
inline constexpr HKEY HKEY_USERS = 0x80000003;
inline constexpr HKEY HKEY_PERFORMANCE_DATA = 0x80000004;
inline constexpr HKEY HKEY_CURRENT_CONFIG = 0x80000005;
inline constexpr HKEY HKEY_DYN_DATA = 0x80000006;

struct RegistryRoot
{
    HKEY key;
    std::u16string_view name;
};
std::span<const RegistryRoot> RegistryRoots();

inline constexpr DWORD REG_SZ = 1;
inline constexpr DWORD REG_EXPAND_SZ = 2;
inline constexpr DWORD REG_BINARY = 3;
inline constexpr DWORD REG_DWORD = 4;
inline constexpr DWORD REG_QWORD = 11;

inline constexpr DWORD KEY_QUERY_VALUE = 1;
inline constexpr DWORD KEY_SET_VALUE = 2;
inline constexpr DWORD KEY_ENUMERATE_SUB_KEYS = 8;
inline constexpr DWORD KEY_READ = 0x20019;
inline constexpr DWORD KEY_WRITE = 0x20006;
inline constexpr DWORD KEY_ALL_ACCESS = 0xF003F;
inline constexpr DWORD KEY_WOW64_64KEY = 0x100;
// With this flag a key below the machine's SOFTWARE is looked for in the branch "Wow6432Node" there. All other keys are
// the same with and without it.
inline constexpr DWORD KEY_WOW64_32KEY = 0x200;

inline constexpr DWORD REG_CREATED_NEW_KEY = 1;
inline constexpr DWORD REG_OPENED_EXISTING_KEY = 2;

LONG RegOpenKeyEx(HKEY key, const WCHAR* path, DWORD options, DWORD access, HKEY* result);
// Creates all missing levels of the path.
LONG RegCreateKeyEx(HKEY key, const WCHAR* path, DWORD reserved, WCHAR* keyClass, DWORD options, DWORD access,
                    void* security, HKEY* result, DWORD* disposition);
LONG RegCloseKey(HKEY key);
LONG RegDeleteKey(HKEY key, const WCHAR* path); // refuses a key with subkeys

// Null or empty names mean the key's default value. With a null buffer only type and size (in bytes) are answered.
LONG RegQueryValueEx(HKEY key, const WCHAR* name, DWORD* reserved, DWORD* type, BYTE* data, DWORD* size);
LONG RegSetValueEx(HKEY key, const WCHAR* name, DWORD reserved, DWORD type, const BYTE* data, DWORD size);
LONG RegDeleteValue(HKEY key, const WCHAR* name);

// Entries come in the order in which they were made. A name that does not fit gives 234, the end 259. Name sizes count
// characters, with terminator on the way in and without on the way out.
LONG RegEnumKeyEx(HKEY key, DWORD index, WCHAR* name, DWORD* nameSize, DWORD* reserved = nullptr,
                  WCHAR* keyClass = nullptr, DWORD* classSize = nullptr, FILETIME* written = nullptr);
LONG RegEnumKey(HKEY key, DWORD index, WCHAR* name, DWORD nameSize);
LONG RegEnumValue(HKEY key, DWORD index, WCHAR* name, DWORD* nameSize, DWORD* reserved, DWORD* type, BYTE* data,
                  DWORD* size);

// These read one value; `missing` is the answer when there is none.
std::u16string RegistryText(HKEY root, std::u16string_view path, std::u16string_view name,
                            std::u16string_view missing = {});
DWORD RegistryNumber(HKEY root, std::u16string_view path, std::u16string_view name, DWORD missing = 0);

// Sets the file of the registry; with an empty path it is kept in memory only. What was read before is dropped. The
// default is the file "registry" in SettingsFolder().
void SetRegistryFile(std::string_view path);
// Writing to the key or below it then returns 5 (access denied).
void SetRegistryReadOnly(HKEY root, std::u16string_view path, bool readOnly);

} // namespace platform
