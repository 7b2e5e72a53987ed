// Settings in the registry, by the number of a root key and a path below it ("2\GCDelay", "Dir"). Nothing here reports
// an error: what cannot be read has its default, what cannot be written answers false.
#pragma once

#include "base/text/string_list.h"

#include "platform/system/registry.h"

namespace client {

// Roots that callers name.
inline constexpr int32_t kMachineSettings = 0;
inline constexpr int32_t kUserSettings = 1;
inline constexpr int32_t kMailSettings = 5;
inline constexpr int32_t kMakerSettings = 7;

// While a host has set this folder, the registry is left alone: only "Dir" below the machine's settings has a value,
// and it is the folder.
void SetInstallationDirectory(const C_StringU& folder);
C_StringU GetInstallationDirectory(); // wherever it is set; empty when nobody did

// The view is 2 for the 32-bit branch, 3 for the 64-bit one, anything else for the usual one.
C_StringU RegReadStringValue(int32_t root, const C_StringU& subPath, int32_t view = 1);
DWORD RegReadDwordValue(int32_t root, const C_StringU& subPath, DWORD missing = 0);

// Missing keys are made. Values below the key "10" are only read.
bool RegWriteStringValue(const C_StringU& subPath, int32_t root, const char16_t* text);
bool RegWriteDwordValue(const C_StringU& subPath, int32_t root, DWORD value);

C_StringList RegEnumProductValueNames(const C_StringU& subPath); // a path that ends with a backslash
C_StringList RegEnumSubkeyNames(int32_t root, const C_StringU& subPath);

// For whole paths. The caller closes the key; 0 is none.
HKEY OpenRegistryKeyPath(const C_StringU& path, DWORD access, DWORD view, bool ignoreInstallationDirectory);
HKEY GetRootKeyFromName(const C_StringU& name);
void CreateProductRootKey(int32_t root);

struct S_RegistryPath
{
    C_StringU key; // may be empty: the root's own key
    C_StringU valueName;
};
S_RegistryPath SplitRegistryPath(const C_StringU& subPath);
HKEY CreateRegistrySubkey(HKEY key, const C_StringU& subPath, C_StringU& valueName);

} // namespace client
