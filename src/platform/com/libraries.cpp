// Loading components, and the keys under which they are found.
#include "platform/com/libraries.h"

#include "platform/system/errors.h"
#include "platform/system/formatting.h"
#include "platform/system/machine.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/text.h"

#include <dlfcn.h>
#include <unistd.h>

namespace platform {

namespace {

// Nothing checks that the entry point has the signature of `Function`, so the caller must name the
// right one. Null stays null.
template <class Function> Function FindExport(const WCHAR* path, const char* name)
{
    return reinterpret_cast<Function>(FindLibraryEntry(path, name));
}

// Writes the unnamed value of a key, and creates the key when it is not there. An existing text is
// replaced.
HRESULT SetText(const std::u16string& path, std::u16string_view text)
{
    HKEY key;
    if (RegCreateKeyEx(HKEY_CLASSES_ROOT, path.c_str(), 0, nullptr, 0, KEY_WRITE, nullptr, &key, nullptr) != 0)
        return E_ACCESSDENIED;
    // A view need not end with a zero, but the registry is given one, so the text is copied first.
    const std::u16string value(text);
    // The size is in bytes and includes the final zero: "ab" takes (2 + 1) * 2 = 6.
    const LONG result = RegSetValueEx(key, nullptr, 0, REG_SZ, reinterpret_cast<const BYTE*>(value.c_str()),
                                      static_cast<DWORD>((value.size() + 1) * sizeof(WCHAR)));
    RegCloseKey(key);
    return result == 0 ? S_OK : E_ACCESSDENIED;
}

// Stops at the first failure. Keys written before it stay.
HRESULT SetTexts(std::initializer_list<std::pair<std::u16string, std::u16string>> keys)
{
    for (const auto& [path, text] : keys)
        if (const HRESULT result = SetText(path, text); FAILED(result))
            return result;
    return S_OK;
}

// Deletes a key with all that is below it. Returns true when the key does not exist any more.
bool DeleteKey(const std::u16string& path)
{
    HKEY key;
    // A key that is not there counts as deleted, so unregistering twice does not fail for that
    // reason.
    if (const LONG result = RegOpenKeyEx(HKEY_CLASSES_ROOT, path.c_str(), 0, KEY_WRITE | KEY_READ, &key); result != 0)
        return result == ERROR_FILE_NOT_FOUND;
    WCHAR name[256];
    // The index stays 0 because each deletion moves the next subkey to the front. A subkey that
    // cannot be deleted has to end the loop, or it would be found again forever.
    while (RegEnumKey(key, 0, name, std::size(name)) == 0 && DeleteKey(path + u'\\' + name)) {
    }
    RegCloseKey(key);
    return RegDeleteKey(HKEY_CLASSES_ROOT, path.c_str()) == 0;
}

} // namespace

// RTLD_NOW makes a library with unresolved functions fail here and not in the middle of a later
// call. RTLD_LOCAL keeps its symbols from being used by other libraries. There is no dlclose, so
// the entry point stays valid after the return.
void* FindLibraryEntry(const WCHAR* path, const char* name)
{
    const std::string file = MapPath(path);
    // A bare name is refused, because it would be looked for in the system's folders.
    void* library = file.find('/') != file.npos ? dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE) : nullptr;
    if (!library) {
        // Tells a file that exists but was not loaded from one that is missing.
        SetLastError(access(file.c_str(), F_OK) == 0 ? ERROR_BAD_EXE_FORMAT : ERROR_MOD_NOT_FOUND);
        return nullptr;
    }
    void* const entry = dlsym(library, name);
    if (!entry)
        SetLastError(ERROR_PROC_NOT_FOUND);
    return entry;
}

HRESULT GetClassObjectFromLibrary(const WCHAR* path, const GUID& classId, const GUID& iid, void** object)
{
    if (!object)
        return E_POINTER;
    *object = nullptr;
    const auto entry = FindExport<DllGetClassObjectFunction>(path, "DllGetClassObject");
    return entry ? entry(classId, iid, object) : static_cast<HRESULT>(GetLastError());
}

// The library is told its own path, which it needs as the text of InprocServer32. A missing
// library and a missing entry point both give E_FAIL.
HRESULT RegisterLibrary(const WCHAR* path)
{
    const auto entry = FindExport<DllRegisterServerFunction>(path, "DllRegisterServer");
    return entry ? entry(path) : E_FAIL;
}

// The links go both ways: from the class to its program name, and from the program name back to
// the class. UnregisterClassOfLibrary builds the same two top keys, so a change to them has to be
// made in both.
HRESULT RegisterClassOfLibrary(const GUID& classId, const WCHAR* progId, const WCHAR* name, const WCHAR* path)
{
    const std::u16string id = GuidText(classId);
    const std::u16string key = u"CLSID\\" + id;
    return SetTexts({{key, name},
                     {key + u"\\InprocServer32", path},
                     {key + u"\\ProgID", progId},
                     {progId, name},
                     {std::u16string(progId) + u"\\CLSID", id}});
}

// The version is what follows the last backslash of the type library's key. The status is stored
// as a decimal number under the aspect it is for, where 1 is DVASPECT_CONTENT: 0x180 becomes
// "384". These keys lie below the class, so they go when it is unregistered.
HRESULT RegisterControlOfLibrary(const GUID& classId, const TLIBATTR& types, DWORD status)
{
    const std::u16string key = u"CLSID\\" + GuidText(classId);
    const std::u16string library = TypeLibraryKey(types.guid, types.wMajorVerNum, types.wMinorVerNum);
    return SetTexts({{key + u"\\TypeLib", GuidText(types.guid)},
                     {key + u"\\Version", library.substr(library.rfind(u'\\') + 1)},
                     {key + u"\\MiscStatus\\1", Format(u"%u", status)}});
}

HRESULT UnregisterClassOfLibrary(const GUID& classId, const WCHAR* progId)
{
    // The first result is kept and not returned at once, so that the program name is deleted even
    // when the class could not be.
    const bool isClassGone = DeleteKey(u"CLSID\\" + GuidText(classId));
    return DeleteKey(progId) && isClassGone ? S_OK : E_ACCESSDENIED;
}

HRESULT UnregisterTypesOfLibrary(const TLIBATTR& attributes)
{
    const std::u16string key = TypeLibraryKey(attributes.guid, attributes.wMajorVerNum, attributes.wMinorVerNum);
    // DeleteKey reports success for a missing key, so the text written by RegisterTypesOfLibrary
    // is looked at first to tell the two cases apart.
    if (RegistryText(HKEY_CLASSES_ROOT, key, {}).empty())
        return TYPE_E_LIBNOTREGISTERED;
    return DeleteKey(key) ? S_OK : E_ACCESSDENIED;
}

HRESULT RegisterTypesOfLibrary(const TLIBATTR& attributes, const WCHAR* path)
{
    return SetText(TypeLibraryKey(attributes.guid, attributes.wMajorVerNum, attributes.wMinorVerNum), path);
}

} // namespace platform
