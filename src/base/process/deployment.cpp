/*
 * Looks a setting up in three places, from the most specific to the most general, and returns the
 * first text that is not empty. An empty value therefore counts as not set and lets the next place
 * answer.
 */
#include "base/process/deployment.h"

#include "platform/system/process.h"
#include "platform/system/registry.h"

namespace client {

namespace {

constexpr char16_t kKeyPath[] = u"Software\\Quarn\\Deployment";

C_StringU ReadRegistryText(HKEY root, const C_StringU& name)
{
    HKEY key = 0;
    C_StringU text;
    if (RegOpenKeyEx(root, kKeyPath, 0, KEY_READ, &key) != ERROR_SUCCESS)
        return text;
    DWORD size = 0;
    if (RegQueryValueEx(key, name.GetText(), nullptr, nullptr, nullptr, &size) == ERROR_SUCCESS && size > 0) {
        // The size is in bytes. The extra unit keeps a zero at the end even when the stored text
        // has none: 6 bytes give 4 units.
        std::u16string value(size / 2 + 1, u'\0');
        RegQueryValueEx(key, name.GetText(), nullptr, nullptr, reinterpret_cast<BYTE*>(value.data()), &size);
        text.AssignText(value.c_str());
    }
    RegCloseKey(key);
    return text;
}

} // namespace

C_StringA GetDeploymentSetting(const char* name)
{
    const C_StringU wide = C_StringA(name).ToStringU();
    const std::u16string variable = EnvironmentVariable(C_StringU(u"DESKFRONT_").Concat(wide).GetView());
    if (!variable.empty())
        return C_StringU(std::u16string_view(variable)).ToStringA();
    for (const HKEY root : {HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE})
        if (const C_StringU text = ReadRegistryText(root, wide); !text.IsEmpty())
            return text.ToStringA();
    return {};
}

} // namespace client
