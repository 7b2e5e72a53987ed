/*
 * Answers registry calls from a stored tree of keys. PathOf turns a handle, either a fixed root or
 * an entry of the handle table, into a path, and the calls that read or change keys look that path
 * up anew through a RegistryStore::Access. Calls that change the tree save it before they report
 * success. The handle table and the read-only list share gKeysLock, which may be taken while an
 * Access exists, but no Access is made while the lock is held; keep this order. RegistryText and
 * RegistryNumber read one value without a handle and fall back to a given default.
 */
#include "platform/system/registry.h"

#include "platform/system/errors.h"
#include "platform/system/handles.h"
#include "platform/system/registry_store.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

constexpr RegistryRoot kRoots[] = {
    {HKEY_CLASSES_ROOT, u"HKEY_CLASSES_ROOT"},
    {HKEY_CURRENT_USER, u"HKEY_CURRENT_USER"},
    {HKEY_LOCAL_MACHINE, u"HKEY_LOCAL_MACHINE"},
    {HKEY_USERS, u"HKEY_USERS"},
    {HKEY_PERFORMANCE_DATA, u"HKEY_PERFORMANCE_DATA"},
    {HKEY_CURRENT_CONFIG, u"HKEY_CURRENT_CONFIG"},
    {HKEY_DYN_DATA, u"HKEY_DYN_DATA"},
};

// An open key is stored as its path, which stays right when the file is read again, and finds nothing once the key is
// deleted.
std::mutex gKeysLock;
// Callers must hold gKeysLock for as long as they use the table or a pointer that Find returned
// from it.
HandleTable<RegistryPath>& OpenKeys()
{
    // Never deleted, so that the destructors of other static objects can still use handles while
    // the process ends.
    static auto* keys = new HandleTable<RegistryPath>;
    return *keys;
}

std::vector<RegistryPath> gReadOnly; // guarded by gKeysLock

void AppendParts(RegistryPath& path, std::u16string_view text)
{
    for (size_t start = 0; start < text.size();) {
        // After the last backslash find returns npos, which min turns into the end of the text.
        // Empty parts are skipped: "\Software\\App\" gives Software and App.
        const size_t end = std::min(text.find(u'\\', start), text.size());
        if (end > start)
            path.emplace_back(text.substr(start, end - start));
        start = end + 1;
    }
}

bool IsRoot(HKEY key)
{
    return std::ranges::find(kRoots, key, &RegistryRoot::key) != std::end(kRoots);
}

// The path of a key, or of one below it. It is empty for an invalid handle, and when it would be deeper than
// kDeepestKey.
RegistryPath PathOf(HKEY key, const WCHAR* below = nullptr, DWORD access = 0)
{
    RegistryPath path;
    if (const auto* root = std::ranges::find(kRoots, key, &RegistryRoot::key); root != std::end(kRoots)) {
        path.emplace_back(root->name);
    } else {
        std::lock_guard lock(gKeysLock);
        if (const RegistryPath* open = OpenKeys().Find(key))
            path = *open;
    }
    if (path.empty())
        return path;
    if (below)
        AppendParts(path, below);
    if (path.size() > kDeepestKey)
        return {};
    const bool software = path.size() >= 2 && path[0] == u"HKEY_LOCAL_MACHINE" && EqualNoCase(path[1], u"SOFTWARE");
    // The 32-bit view lies in a key of its own: SOFTWARE\App becomes SOFTWARE\Wow6432Node\App.
    // Handles store the changed path, so the test for an existing Wow6432Node keeps it from being
    // inserted again when a key below is opened with the same flag.
    if (software && (access & KEY_WOW64_32KEY) && (path.size() == 2 || !EqualNoCase(path[2], u"Wow6432Node")))
        path.insert(path.begin() + 2, u"Wow6432Node");
    return path;
}

bool IsReadOnly(const RegistryPath& path)
{
    std::lock_guard lock(gKeysLock);
    // A listed key also closes everything below it: Software closes Software\App, but not Soft.
    // The comparison of sizes must come first, or std::equal would read past the end of a shorter
    // path.
    return std::ranges::any_of(gReadOnly, [&path](const RegistryPath& closed) {
        return closed.size() <= path.size() &&
               std::equal(closed.begin(), closed.end(), path.begin(),
                          [](const auto& a, const auto& b) { return EqualNoCase(a, b); });
    });
}

HKEY OpenKey(RegistryPath path)
{
    std::lock_guard lock(gKeysLock);
    return OpenKeys().Add(std::move(path));
}

// Copies a name with its terminator; the size counts characters, on the way out without the terminator.
LONG CopyKeyName(const std::u16string& name, WCHAR* buffer, DWORD* size)
{
    if (!buffer || !size)
        return ERROR_INVALID_PARAMETER;
    // A name of 3 characters needs a size of 4. When it does not fit, buffer and size stay
    // unchanged.
    if (name.size() + 1 > *size)
        return ERROR_MORE_DATA;
    std::copy_n(name.c_str(), name.size() + 1, buffer);
    *size = static_cast<DWORD>(name.size());
    return ERROR_SUCCESS;
}

LONG AnswerData(const RegistryValue& value, DWORD* type, BYTE* data, DWORD* size)
{
    if (type)
        *type = value.type;
    if (!size)
        return data ? ERROR_INVALID_PARAMETER : ERROR_SUCCESS;
    // The room is read before the size is overwritten with the needed number of bytes. A caller
    // can thus ask with null data first, or learn the size from ERROR_MORE_DATA, and then call
    // again.
    const DWORD room = *size;
    *size = static_cast<DWORD>(value.data.size());
    if (!data)
        return ERROR_SUCCESS;
    if (room < value.data.size())
        return ERROR_MORE_DATA;
    std::ranges::copy(value.data, data);
    return ERROR_SUCCESS;
}

} // namespace

std::span<const RegistryRoot> RegistryRoots()
{
    return kRoots;
}

LONG RegOpenKeyEx(HKEY key, const WCHAR* below, DWORD, DWORD access, HKEY* result)
{
    if (!result)
        return ERROR_INVALID_PARAMETER;
    *result = 0;
    RegistryPath path = PathOf(key, below, access);
    if (path.empty())
        return ERROR_INVALID_HANDLE;
    RegistryStore::Access store(RegistryStore::Get(), false);
    // A root can be opened even when the store holds nothing for it yet; a key below it must
    // exist.
    if (path.size() > 1 && !store.Find(path))
        return ERROR_FILE_NOT_FOUND;
    *result = OpenKey(std::move(path));
    return ERROR_SUCCESS;
}

LONG RegCreateKeyEx(HKEY key, const WCHAR* below, DWORD, WCHAR*, DWORD, DWORD access, void*, HKEY* result,
                    DWORD* disposition)
{
    if (result)
        *result = 0;
    RegistryPath path = PathOf(key, below, access);
    if (path.empty())
        return ERROR_INVALID_HANDLE;
    const auto isControl = [](WCHAR character) { return character < 32; };
    // Names with characters below 32, such as a tab or a line break, are refused before the store
    // is opened.
    if (std::ranges::any_of(path, [&](const std::u16string& name) { return std::ranges::any_of(name, isControl); }))
        return ERROR_INVALID_PARAMETER;
    RegistryStore::Access store(RegistryStore::Get(), true);
    bool created = false;
    if (!store.Find(path)) {
        // Only the creation of a key is refused. One that exists opens even when it is read-only,
        // and then nothing is saved.
        if (IsReadOnly(path))
            return ERROR_ACCESS_DENIED;
        store.Make(path, created);
        if (!store.Save())
            return ERROR_ACCESS_DENIED;
    }
    if (disposition)
        *disposition = created ? REG_CREATED_NEW_KEY : REG_OPENED_EXISTING_KEY;
    if (result)
        *result = OpenKey(std::move(path));
    return ERROR_SUCCESS;
}

LONG RegCloseKey(HKEY key)
{
    // Roots are not in the handle table, so closing one succeeds and changes nothing.
    if (IsRoot(key))
        return ERROR_SUCCESS;
    std::lock_guard lock(gKeysLock);
    // Each stored path has at least its root, so an empty path from Remove can only mean an
    // unknown handle.
    return OpenKeys().Remove(key).empty() ? ERROR_INVALID_HANDLE : ERROR_SUCCESS;
}

LONG RegDeleteKey(HKEY key, const WCHAR* below)
{
    RegistryPath path = PathOf(key, below);
    // A path with one part is a root, which cannot be deleted.
    if (path.size() < 2)
        return path.empty() ? ERROR_INVALID_HANDLE : ERROR_ACCESS_DENIED;
    RegistryStore::Access store(RegistryStore::Get(), true);
    const RegistryKey* found = store.Find(path);
    if (!found)
        return ERROR_FILE_NOT_FOUND;
    // A key with keys below it is refused, while its values are deleted with it. IsReadOnly needs
    // the full path, so this comes before pop_back.
    if (!found->keys.empty() || IsReadOnly(path))
        return ERROR_ACCESS_DENIED;
    path.pop_back();
    // The shortened path leads to the parent. The child is recognised by its address, and found
    // must not be used after this line.
    std::erase_if(store.Find(path)->keys, [found](const auto& child) { return child.get() == found; });
    return store.Save() ? ERROR_SUCCESS : ERROR_ACCESS_DENIED;
}

LONG RegQueryValueEx(HKEY key, const WCHAR* name, DWORD*, DWORD* type, BYTE* data, DWORD* size)
{
    const RegistryPath path = PathOf(key);
    if (path.empty())
        return ERROR_INVALID_HANDLE;
    RegistryStore::Access store(RegistryStore::Get(), false);
    RegistryKey* found = store.Find(path);
    // A null name means the value with the empty name.
    const RegistryValue* value = found ? found->FindValue(name ? name : u"") : nullptr;
    return value ? AnswerData(*value, type, data, size) : ERROR_FILE_NOT_FOUND;
}

LONG RegSetValueEx(HKEY key, const WCHAR* name, DWORD, DWORD type, const BYTE* data, DWORD size)
{
    const RegistryPath path = PathOf(key);
    if (path.empty())
        return ERROR_INVALID_HANDLE;
    if (!data && size > 0)
        return ERROR_INVALID_PARAMETER;
    if (IsReadOnly(path))
        return ERROR_ACCESS_DENIED;
    RegistryStore::Access store(RegistryStore::Get(), true);
    bool created = false;
    // A root may be missing from the store until something is written to it, so it is made here.
    // Any other key must exist: a handle whose key was deleted does not bring it back.
    RegistryKey* found = path.size() == 1 ? store.Make(path, created) : store.Find(path);
    if (!found)
        return ERROR_FILE_NOT_FOUND;
    RegistryValue* value = found->FindValue(name ? name : u"");
    if (!value) {
        found->values.push_back({name ? name : u"", 0, {}});
        // The pointer is taken after push_back, which may move the values. The type 0 is replaced
        // just below.
        value = &found->values.back();
    }
    value->type = type;
    value->data.assign(data, data + size);
    return store.Save() ? ERROR_SUCCESS : ERROR_ACCESS_DENIED;
}

LONG RegDeleteValue(HKEY key, const WCHAR* name)
{
    const RegistryPath path = PathOf(key);
    if (path.empty())
        return ERROR_INVALID_HANDLE;
    if (IsReadOnly(path))
        return ERROR_ACCESS_DENIED;
    RegistryStore::Access store(RegistryStore::Get(), true);
    RegistryKey* found = store.Find(path);
    const RegistryValue* value = found ? found->FindValue(name ? name : u"") : nullptr;
    if (!value)
        return ERROR_FILE_NOT_FOUND;
    // FindValue returns a pointer into this vector, so the difference to its start is the index to
    // erase.
    found->values.erase(found->values.begin() + (value - found->values.data()));
    return store.Save() ? ERROR_SUCCESS : ERROR_ACCESS_DENIED;
}

LONG RegEnumKeyEx(HKEY key, DWORD index, WCHAR* name, DWORD* nameSize, DWORD*, WCHAR* keyClass, DWORD* classSize,
                  FILETIME* written)
{
    const RegistryPath path = PathOf(key);
    if (path.empty())
        return ERROR_INVALID_HANDLE;
    RegistryStore::Access store(RegistryStore::Get(), false);
    const RegistryKey* found = store.Find(path);
    // A key that was deleted meanwhile also ends the enumeration. Deleting a child moves the later
    // ones down by one index.
    if (!found || index >= found->keys.size())
        return ERROR_NO_MORE_ITEMS;
    // The store's class and time are not reported: the class comes back empty and the time as
    // zero.
    if (keyClass && classSize && *classSize > 0)
        *keyClass = 0;
    if (classSize)
        *classSize = 0;
    if (written)
        *written = {};
    return CopyKeyName(found->keys[index]->name, name, nameSize);
}

LONG RegEnumKey(HKEY key, DWORD index, WCHAR* name, DWORD nameSize)
{
    // The size is a copy, so the length that RegEnumKeyEx writes back does not reach the caller.
    return RegEnumKeyEx(key, index, name, &nameSize);
}

LONG RegEnumValue(HKEY key, DWORD index, WCHAR* name, DWORD* nameSize, DWORD*, DWORD* type, BYTE* data, DWORD* size)
{
    const RegistryPath path = PathOf(key);
    if (path.empty())
        return ERROR_INVALID_HANDLE;
    RegistryStore::Access store(RegistryStore::Get(), false);
    const RegistryKey* found = store.Find(path);
    if (!found || index >= found->values.size())
        return ERROR_NO_MORE_ITEMS;
    const RegistryValue& value = found->values[index];
    // The name comes first; if it does not fit, type and data are left alone. On success nameSize
    // holds the length, so a caller must set it to the room of its buffer again before the next
    // call.
    if (const LONG error = CopyKeyName(value.name, name, nameSize); error != ERROR_SUCCESS)
        return error;
    return AnswerData(value, type, data, size);
}

namespace {

bool ReadSetting(HKEY root, std::u16string_view below, std::u16string_view name, RegistryValue& value)
{
    const RegistryPath path = PathOf(root, std::u16string(below).c_str());
    RegistryStore::Access store(RegistryStore::Get(), false);
    RegistryKey* key = path.empty() ? nullptr : store.Find(path);
    const RegistryValue* found = key ? key->FindValue(name) : nullptr;
    // The value is copied while the Access exists, so callers can use it after this function has
    // returned.
    if (found)
        value = *found;
    return found != nullptr;
}

} // namespace

std::u16string RegistryText(HKEY root, std::u16string_view path, std::u16string_view name, std::u16string_view missing)
{
    RegistryValue value;
    if (!ReadSetting(root, path, name, value) || (value.type != REG_SZ && value.type != REG_EXPAND_SZ))
        return std::u16string(missing);
    // Data counts bytes and text counts characters of two bytes: 5 bytes give 2 characters and the
    // odd byte is dropped.
    std::u16string text(value.data.size() / 2, 0);
    std::copy_n(value.data.begin(), text.size() * 2,
                reinterpret_cast<BYTE*>(text.data())); // an empty value has no bytes
    // This cuts the stored terminator and all that follows it. Without one, find returns npos and
    // the whole text stays. Names in a REG_EXPAND_SZ text are not filled in here.
    return text.substr(0, text.find(u'\0'));
}

DWORD RegistryNumber(HKEY root, std::u16string_view path, std::u16string_view name, DWORD missing)
{
    RegistryValue value;
    // A value of another type or length counts as missing, so the copy below always has its 4
    // bytes.
    if (!ReadSetting(root, path, name, value) || value.type != REG_DWORD || value.data.size() != 4)
        return missing;
    DWORD number;
    memcpy(&number, value.data.data(), 4);
    return number;
}

void SetRegistryFile(std::string_view path)
{
    RegistryStore::Get().SetFile(path);
}

void SetRegistryReadOnly(HKEY root, std::u16string_view below, bool readOnly)
{
    // PathOf may take gKeysLock itself, and a std::mutex cannot be locked twice by one thread, so
    // the path is built before the lock.
    const RegistryPath path = PathOf(root, std::u16string(below).c_str());
    std::lock_guard lock(gKeysLock);
    // Removing the path first serves both cases: it lifts the protection, and it prevents a second
    // entry when the key is closed again.
    std::erase(gReadOnly, path);
    if (readOnly)
        gReadOnly.push_back(path);
}

} // namespace platform
