/*
 * Turns a root number and a path below it into an opened key, and reads, writes or lists what is
 * there. The table gives the path of each root; OpenBelow joins it with the key part from
 * SplitRegistryPath and lets OpenRegistryKeyPath open the result. Both write functions pass
 * through WriteValue, which can create a missing product key. While a folder from
 * SetInstallationDirectory is stored, OpenBelow and CreateRegistrySubkey return 0, so numbers read
 * as their default and writes fail.
 */
#include "base/process/registry_access.h"

#include <mutex>
#include <vector>

namespace client {

namespace {

// Adjacent literals are joined, so MACHINE PRODUCT is one path. Each root in use ends with a
// backslash, because OpenBelow appends the key without a separator.
#define MAKER u"SOFTWARE\\Quarn.\\"
#define PRODUCT MAKER u"Quarn.Mendro\\"
#define MACHINE u"HKEY_LOCAL_MACHINE\\"
#define USER u"HKEY_CURRENT_USER\\"

// An empty path means that the number is not in use.
constexpr const char16_t* kRegistryRootTable[16] = {
    MACHINE PRODUCT,
    USER PRODUCT,
    u"",
    u"",
    MACHINE,
    MACHINE PRODUCT u"2\\", // the server's mail settings
    u"HKEY_CLASSES_ROOT\\",
    MACHINE MAKER,
    MACHINE u"SOFTWARE\\Wow6432Node\\Quarn.\\Quarn.Mendro\\",
    u"",
    USER MAKER,
    u"",
    u"",
    u"",
    u"",
    USER,
};

#undef MAKER
#undef PRODUCT
#undef MACHINE
#undef USER

std::mutex folderLock;
C_StringU installationFolder;

// Returns a copy, so that the lock is not held during registry calls.
C_StringU FolderOfHost()
{
    std::lock_guard lock(folderLock);
    return installationFolder;
}

// Owns a key, with 0 for none. Close empties the member first, so the destructor does not close
// the key again. Closing none counts as success, which WriteValue needs when the value has no
// subkey.
class OpenKey
{
public:
    explicit OpenKey(HKEY key)
        : mKey(key)
    {
    }
    ~OpenKey() { Close(); }
    OpenKey(const OpenKey&) = delete;
    OpenKey& operator=(const OpenKey&) = delete;

    explicit operator bool() const { return mKey != 0; }
    HKEY Get() const { return mKey; }
    bool Close() { return mKey == 0 || RegCloseKey(std::exchange(mKey, 0)) == 0; }

private:
    HKEY mKey;
};

const char16_t* RootPath(int32_t root)
{
    return root >= 0 && root < 16 && *kRegistryRootTable[root] ? kRegistryRootTable[root] : nullptr;
}

// Opens the key that holds the value. Returns 0 for an unknown root, and while the registry is not used.
HKEY OpenBelow(int32_t root, const C_StringU& key, DWORD access)
{
    const char16_t* path = RootPath(root);
    return path && FolderOfHost().IsEmpty() ? OpenRegistryKeyPath(C_StringU(path).Concat(key), access) : 0;
}

bool WriteValue(const C_StringU& subPath, int32_t root, DWORD type, const void* data, int32_t size)
{
    // The added backslash makes the whole first part count: "10\x" has the key "10" and is
    // refused, while "100\x" passes.
    if (SplitRegistryPath(subPath).key.ConcatChar(u'\\').StartsWith(u"10\\"))
        return false;
    HKEY rootHandle = OpenBelow(root, C_StringU(), KEY_WRITE);
    if (!rootHandle) {
        CreateProductRootKey(root);
        rootHandle = OpenBelow(root, C_StringU(), KEY_WRITE);
    }
    if (!rootHandle)
        return false;
    OpenKey rootKey(rootHandle);
    C_StringU valueName;
    OpenKey subkey(CreateRegistrySubkey(rootKey.Get(), subPath, valueName));
    // CreateRegistrySubkey also returns 0 when the path names no key. The value then belongs to
    // the root key itself, which is no error.
    if (!subkey && !SplitRegistryPath(subPath).key.IsEmpty())
        return false;
    const HKEY target = subkey ? subkey.Get() : rootKey.Get();
    const bool isSet = RegSetValueEx(target, valueName.GetText(), 0, type, static_cast<const BYTE*>(data),
                                     static_cast<DWORD>(size)) == 0;
    const bool isSubkeyClosed = subkey.Close();
    return rootKey.Close() && isSubkeyClosed && isSet;
}

// Takes over the key and closes it; 0 gives an empty list. Each call of next overwrites the size
// with the length of the name, so it is set back to 260 before the following one.
template <class Next> C_StringList CollectNames(HKEY key, Next next)
{
    C_StringList names;
    const OpenKey open(key);
    WCHAR name[260];
    for (DWORD index = 0, size = 260; open && next(open.Get(), index, name, &size) == 0; ++index, size = 260)
        names.Add(C_StringU(name));
    return names;
}

} // namespace

void SetInstallationDirectory(const C_StringU& folder)
{
    C_StringU plain = folder;
    plain.RemoveTrailingBackslashes();
    std::lock_guard lock(folderLock);
    installationFolder = plain;
}

C_StringU GetInstallationDirectory()
{
    return RegReadStringValue(kMachineSettings, u"Dir");
}

C_StringU RegReadStringValue(int32_t root, const C_StringU& subPath)
{
    const C_StringU folder = FolderOfHost();
    if (!folder.IsEmpty())
        return root == kMachineSettings && subPath.CompareNoCase(u"Dir") == 0 ? folder : C_StringU();
    const S_RegistryPath path = SplitRegistryPath(subPath);
    const OpenKey key(OpenBelow(root, path.key, KEY_READ));
    DWORD type = 0, size = 0;
    if (!key || RegQueryValueEx(key.Get(), path.valueName.GetText(), nullptr, &type, nullptr, &size) != 0 || size == 0)
        return C_StringU();
    // The stored text may lack its final zero. The size is in bytes: 10 bytes give 7 units, and
    // text[5] becomes zero after the second query.
    std::vector<char16_t> text(size / 2 + 2);
    if (RegQueryValueEx(key.Get(), path.valueName.GetText(), nullptr, &type, reinterpret_cast<BYTE*>(text.data()),
                        &size) != 0 ||
        (type != REG_SZ && type != REG_EXPAND_SZ))
        return C_StringU();
    text[size / 2] = 0;
    return *text.data() ? C_StringU(text.data()) : C_StringU();
}

DWORD RegReadDwordValue(int32_t root, const C_StringU& subPath, DWORD missing)
{
    const S_RegistryPath path = SplitRegistryPath(subPath);
    const OpenKey key(OpenBelow(root, path.key, KEY_READ));
    DWORD value = 0, type = 0, size = sizeof value;
    const bool isNumber = key &&
                          RegQueryValueEx(key.Get(), path.valueName.GetText(), nullptr, &type,
                                          reinterpret_cast<BYTE*>(&value), &size) == 0 &&
                          type == REG_DWORD && size == sizeof value;
    return isNumber ? value : missing;
}

bool RegWriteStringValue(const C_StringU& subPath, int32_t root, const char16_t* text)
{
    const C_StringU value(text);
    // The size is in bytes and includes the final zero: "Dir" takes 8.
    return WriteValue(subPath, root, REG_SZ, value.GetText(), (value.GetLength() + 1) * 2);
}

bool RegWriteDwordValue(const C_StringU& subPath, int32_t root, DWORD value)
{
    return WriteValue(subPath, root, REG_DWORD, &value, sizeof value);
}

C_StringList RegEnumProductValueNames(const C_StringU& subPath)
{
    return CollectNames(OpenBelow(kMachineSettings, SplitRegistryPath(subPath).key, KEY_READ),
                        [](HKEY key, DWORD index, WCHAR* name, DWORD* size) {
                            return RegEnumValue(key, index, name, size, nullptr, nullptr, nullptr, nullptr);
                        });
}

// Without a backslash at the end, the last part is taken for a value name and dropped: "2\A\"
// lists the subkeys of "2\A", but "2\A" lists those of "2".
C_StringList RegEnumSubkeyNames(int32_t root, const C_StringU& subPath)
{
    return CollectNames(
        OpenBelow(root, SplitRegistryPath(subPath).key, KEY_READ),
        [](HKEY key, DWORD index, WCHAR* name, DWORD* size) { return RegEnumKeyEx(key, index, name, size); });
}

HKEY OpenRegistryKeyPath(const C_StringU& path, DWORD access)
{
    for (const char16_t* name : {u"HKEY_LOCAL_MACHINE", u"HKEY_CURRENT_USER", u"HKEY_CLASSES_ROOT"}) {
        const C_StringU prefix = C_StringU(name).ConcatChar(u'\\');
        HKEY key = 0;
        if (path.StartsWith(prefix) &&
            RegOpenKeyEx(GetRootKeyFromName(name), path.GetText() + prefix.GetLength(), 0, access, &key) == 0)
            return key;
    }
    return 0;
}

HKEY GetRootKeyFromName(const C_StringU& name)
{
    for (const RegistryRoot& root : RegistryRoots())
        if (name.CompareNoCase(C_StringU(root.name)) == 0)
            return root.key;
    return 0;
}

void CreateProductRootKey(int32_t root)
{
    if (root != kMachineSettings && root != kUserSettings && root != kMakerSettings)
        return;
    const C_StringU path(kRegistryRootTable[root]);
    // The first backslash separates the name of the root from the rest. The rest ends with a
    // backslash, so CreateRegistrySubkey takes all of it as the key.
    const int32_t nameEnd = path.FindChar(u'\\');
    C_StringU valueName;
    if (const HKEY key = CreateRegistrySubkey(GetRootKeyFromName(path.Left(nameEnd)), path.Mid(nameEnd + 1), valueName))
        RegCloseKey(key);
}

// Leading backslashes are dropped; the min covers a text of nothing else, for which the search
// returns npos. "2\GCDelay" gives the key "2" and the value "GCDelay", "Dir" gives an empty key,
// and "2\" an empty value name.
S_RegistryPath SplitRegistryPath(const C_StringU& subPath)
{
    auto path = subPath.GetView();
    path.remove_prefix(std::min(path.find_first_not_of(u'\\'), path.size()));
    const size_t last = path.rfind(u'\\');
    if (last == path.npos)
        return {C_StringU(), C_StringU(path)};
    return {C_StringU(path.substr(0, last)), C_StringU(path.substr(last + 1))};
}

HKEY CreateRegistrySubkey(HKEY key, const C_StringU& subPath, C_StringU& valueName)
{
    if (!FolderOfHost().IsEmpty())
        return 0;
    const S_RegistryPath path = SplitRegistryPath(subPath);
    // Set before the checks below, because WriteValue uses the name even when there is no key to
    // create and 0 is returned.
    valueName = path.valueName;
    HKEY subkey = 0;
    if (path.key.IsEmpty() ||
        RegCreateKeyEx(key, path.key.GetText(), 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &subkey, nullptr) != 0)
        return 0;
    return subkey;
}

} // namespace client
