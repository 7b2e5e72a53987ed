// Settings in the registry, addressed by the number of a root key and a path below it ("2\GCDelay", "Dir"). Errors are
// not reported: reading returns the default, and writing returns false.
#pragma once

#include "base/text/string_list.h"

#include "platform/system/registry.h"

namespace client {

// The roots that have a name; the others are only used by number.
inline constexpr int32_t kMachineSettings = 0;
inline constexpr int32_t kUserSettings = 1;
inline constexpr int32_t kMailSettings = 5;
inline constexpr int32_t kMakerSettings = 7;

// While the host has set this folder, the registry is not used. Only "Dir" below the machine's settings then has a
// value, which is this folder.
void SetInstallationDirectory(const C_StringU& folder);
C_StringU GetInstallationDirectory(); // from the host or from the registry; empty when neither has it

C_StringU RegReadStringValue(int32_t root, const C_StringU& subPath);
DWORD RegReadDwordValue(int32_t root, const C_StringU& subPath, DWORD missing = 0);

// Missing keys are created. Values below the key "10" are read-only.
bool RegWriteStringValue(const C_StringU& subPath, int32_t root, const char16_t* text);
bool RegWriteDwordValue(const C_StringU& subPath, int32_t root, DWORD value);

C_StringList RegEnumProductValueNames(const C_StringU& subPath); // subPath must end with a backslash
C_StringList RegEnumSubkeyNames(int32_t root, const C_StringU& subPath);

// These take the whole path of a key. The caller closes the returned key; 0 means that there is none.
HKEY OpenRegistryKeyPath(const C_StringU& path, DWORD access);
HKEY GetRootKeyFromName(const C_StringU& name);
void CreateProductRootKey(int32_t root);

struct S_RegistryPath
{
    C_StringU key; // empty for a value of the root key itself
    C_StringU valueName;
};
S_RegistryPath SplitRegistryPath(const C_StringU& subPath);
HKEY CreateRegistrySubkey(HKEY key, const C_StringU& subPath, C_StringU& valueName);

} // namespace client
