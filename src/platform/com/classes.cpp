// The table of classes, and the calls that look into it.
#include "platform/com/classes.h"

#include "platform/com/libraries.h"
#include "platform/com/stream.h"
#include "platform/system/letters.h"
#include "platform/system/machine.h"
#include "platform/system/registry.h"

#include <algorithm>
#include <cstdlib>
#include <mutex>
#include <vector>

namespace platform {

namespace {

// Also guards gRunning and gLastCookie. It can't be locked twice by one thread, so nothing called
// under it may come back here.
std::mutex gClassesLock;
std::vector<ComClass> gClasses;
thread_local int gInitialized = 0;

// Copies the entry while the lock is held, because another thread may replace or remove it right
// afterwards. A null found only asks whether there is one. The condition runs under the lock.
template <class Condition> bool FindClass(ComClass* found, Condition condition)
{
    const std::lock_guard lock(gClassesLock);
    const auto entry = std::find_if(gClasses.begin(), gClasses.end(), condition);
    if (entry == gClasses.end())
        return false;
    if (found)
        *found = *entry;
    return true;
}

// Keeps its own copy of the entry, so it goes on working after the class is unregistered.
class Factory final : public ComObject<IClassFactory>
{
public:
    explicit Factory(ComClass entry)
        : mEntry(std::move(entry))
    {
    }
    HRESULT CreateInstance(IUnknown* outer, const GUID& iid, void** object) override
    {
        if (!object)
            return E_POINTER;
        *object = nullptr;
        return outer ? CLASS_E_NOAGGREGATION : mEntry.create(iid, object);
    }
    HRESULT LockServer(BOOL) override { return S_OK; }

private:
    const ComClass mEntry;
};

// Passes an object to another thread.
class Packet final : public ComObject<IStream>
{
public:
    explicit Packet(IUnknown* object)
        : mObject(object)
    {
    }
    // A packet is a stream only by type, to fit the signatures of the two calls that use it; it
    // has no bytes to read.
    HRESULT Read(void*, ULONG, ULONG*) override { return E_NOTIMPL; }
    HRESULT Write(const void*, ULONG, ULONG*) override { return E_NOTIMPL; }
    HRESULT Seek(LONGLONG, DWORD, ULONGLONG*) override { return E_NOTIMPL; }

    // This reference keeps the object alive while the packet is under way.
    const ComPtr<IUnknown> mObject;
};

struct Running
{
    DWORD cookie;
    GUID id;
    ComPtr<IUnknown> object;
};
std::vector<Running> gRunning;
DWORD gLastCookie = 0;

} // namespace

void RegisterComClass(ComClass entry)
{
    // Removing and adding under one lock means that no other thread finds the class missing or
    // twice.
    const std::lock_guard lock(gClassesLock);
    std::erase_if(gClasses, [&](const ComClass& known) { return known.id == entry.id; });
    gClasses.push_back(std::move(entry));
}

bool UnregisterComClass(const GUID& id)
{
    const std::lock_guard lock(gClassesLock);
    return std::erase_if(gClasses, [&](const ComClass& known) { return known.id == id; }) > 0;
}

bool FindComClass(const GUID& id, ComClass* entry)
{
    return FindClass(entry, [&](const ComClass& known) { return known.id == id; });
}

HRESULT GetFactory(ComClass entry, const GUID& iid, void** object)
{
    ComPtr<IClassFactory> factory;
    // Attach takes over the reference that the new object starts with. QueryInterface adds the
    // caller's, and if it fails, the factory is freed on return.
    factory.Attach(new Factory(std::move(entry)));
    return factory->QueryInterface(iid, object);
}

// Classes registered by the program win over a library that the registry names for the same id.
HRESULT CoGetClassObject(const GUID& id, DWORD, void*, const GUID& iid, void** object)
{
    if (!object)
        return E_POINTER;
    *object = nullptr;
    ComClass entry;
    if (FindComClass(id, &entry))
        return GetFactory(std::move(entry), iid, object);
    const std::u16string library = RegistryText(HKEY_CLASSES_ROOT, u"CLSID\\" + GuidText(id) + u"\\InprocServer32", {});
    if (library.empty())
        return REGDB_E_CLASSNOTREG;
    const HRESULT result = GetClassObjectFromLibrary(library.c_str(), id, iid, object);
    // Success without an object becomes an error, because CoCreateInstance checks only the result
    // before it uses the factory.
    return *object || FAILED(result) ? result : REGDB_E_CLASSNOTREG;
}

HRESULT CoCreateInstance(const GUID& id, IUnknown* outer, DWORD context, const GUID& iid, void** object)
{
    if (!object)
        return E_POINTER;
    *object = nullptr;
    ComPtr<IClassFactory> factory;
    const HRESULT result = CoGetClassObject(id, context, nullptr, IClassFactory::IID, factory.ReceiveVoid());
    return FAILED(result) ? result : factory->CreateInstance(outer, iid, object);
}

HRESULT CLSIDFromString(const WCHAR* text, GUID* id)
{
    if (!text || !id)
        return E_INVALIDARG;
    // A text that is no id is looked up as a name.
    return GuidFromText(text, *id) ? S_OK : CLSIDFromProgID(text, id);
}

HRESULT CLSIDFromProgID(const WCHAR* progId, GUID* id)
{
    if (!progId || !id)
        return E_INVALIDARG;
    *id = GUID_NULL;
    const std::u16string_view wanted(progId);
    ComClass entry;
    // A name matches in full or without its last part. "Module.Class.1" has its last dot at 12 and
    // its first at 6, so "Module.Class" finds it. With a single dot both are the same and nothing
    // is cut, so "Module" does not find "Module.Class".
    const bool found = !wanted.empty() && FindClass(&entry, [&](const ComClass& known) {
        const std::u16string_view name(known.progId);
        const size_t version = name.rfind(u'.');
        return CompareNoCase(name, wanted) == 0 || (version != name.npos && name.find(u'.') != version &&
                                                    CompareNoCase(name.substr(0, version), wanted) == 0);
    });
    if (found) {
        *id = entry.id;
        return S_OK;
    }
    const std::u16string key(wanted);
    std::u16string text = RegistryText(HKEY_CLASSES_ROOT, key + u"\\CLSID", {});
    // The name without a version may only point to the current version's name, whose id is then
    // read.
    if (text.empty())
        text = RegistryText(HKEY_CLASSES_ROOT, RegistryText(HKEY_CLASSES_ROOT, key + u"\\CurVer", {}) + u"\\CLSID", {});
    return GuidFromText(text, *id) ? S_OK : CO_E_CLASSSTRING;
}

HRESULT RegisterActiveObject(IUnknown* object, const GUID& id, DWORD, DWORD* cookie)
{
    if (!object || !cookie)
        return E_INVALIDARG;
    const std::lock_guard lock(gClassesLock);
    *cookie = ++gLastCookie;
    // The list holds a reference until the cookie is revoked. One class may be listed several
    // times; GetActiveObject returns the earliest.
    gRunning.push_back({*cookie, id, object});
    return S_OK;
}

HRESULT RevokeActiveObject(DWORD cookie, void*)
{
    // Declared before the lock and so destroyed after it. Releasing the last reference runs the
    // object's destructor, which could call in here and wait for the lock forever.
    ComPtr<IUnknown> object; // released without the lock
    const std::lock_guard lock(gClassesLock);
    const auto entry = std::ranges::find(gRunning, cookie, &Running::cookie);
    if (entry == gRunning.end())
        return E_INVALIDARG;
    object = std::move(entry->object);
    gRunning.erase(entry);
    return S_OK;
}

HRESULT GetActiveObject(const GUID& id, void*, IUnknown** object)
{
    if (!object)
        return E_INVALIDARG;
    *object = nullptr;
    // The caller's reference is added under the lock, so that a revocation on another thread can't
    // free the object in between.
    const std::lock_guard lock(gClassesLock);
    const auto entry = std::ranges::find(gRunning, id, &Running::id);
    if (entry == gRunning.end())
        return MK_E_UNAVAILABLE;
    *object = ComPtr<IUnknown>(entry->object).Detach();
    return S_OK;
}

void* CoTaskMemAlloc(size_t size)
{
    // malloc may return null for 0 bytes, which would look like a lack of memory.
    return std::malloc(size ? size : 1);
}

void CoTaskMemFree(void* memory)
{
    std::free(memory);
}

HRESULT CoInitialize(void*)
{
    return gInitialized++ ? S_FALSE : S_OK;
}

void CoUninitialize()
{
    if (gInitialized > 0)
        --gInitialized;
}

// The interface id is not needed here, as the receiver asks for the one it wants.
HRESULT CoMarshalInterThreadInterfaceInStream(const GUID&, IUnknown* object, IStream** packet)
{
    if (!object || !packet)
        return E_POINTER;
    *packet = new Packet(object);
    return S_OK;
}

HRESULT CoGetInterfaceAndReleaseStream(IStream* packet, const GUID& iid, void** object)
{
    if (!packet || !object)
        return E_POINTER;
    *object = nullptr;
    // Tells packets from other streams, which are refused.
    const auto* known = dynamic_cast<Packet*>(packet);
    const HRESULT result = known ? known->mObject->QueryInterface(iid, object) : E_INVALIDARG;
    // Comes after the query, since the packet may hold the last reference to the object. It also
    // happens on failure, so the caller must not use or release the packet again.
    packet->Release();
    return result;
}

} // namespace platform
