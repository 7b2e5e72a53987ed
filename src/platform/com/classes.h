// The classes that can be created by id or by name. The program registers its own at start; others come in libraries
// that the registry names (libraries.h).
#pragma once

#include "platform/com/unknown.h"

#include <functional>
#include <string>

namespace platform {

struct ComClass
{
    GUID id;
    std::u16string progId; // "Module.Class.1"
    std::u16string name;   // shown to the user
    // Makes an object and returns one of its interfaces, as QueryInterface does.
    std::function<HRESULT(const GUID& iid, void** object)> create;
    const void* description = nullptr; // of its members
};

// A class that is registered again replaces the former one.
void RegisterComClass(ComClass entry);
bool UnregisterComClass(const GUID& id);
bool FindComClass(const GUID& id, ComClass* entry);

class IClassFactory : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(1);
    virtual HRESULT CreateInstance(IUnknown* outer, const GUID& iid, void** object) = 0;
    virtual HRESULT LockServer(BOOL lock) = 0;

protected:
    ~IClassFactory() = default;
};
inline constexpr GUID IID_IClassFactory = IClassFactory::IID;

inline constexpr DWORD CLSCTX_INPROC_SERVER = 1;
inline constexpr DWORD CLSCTX_LOCAL_SERVER = 4;
inline constexpr DWORD CLSCTX_ALL = 23;
HRESULT CoGetClassObject(const GUID& id, DWORD context, void* server, const GUID& iid, void** object);
HRESULT GetFactory(ComClass entry, const GUID& iid, void** object); // for a class that need not be registered
HRESULT CoCreateInstance(const GUID& id, IUnknown* outer, DWORD context, const GUID& iid, void** object);

// Texts of ids have braces. "Module.Class" finds "Module.Class.1".
HRESULT CLSIDFromString(const WCHAR* text, GUID* id); // also takes a ProgID
HRESULT CLSIDFromProgID(const WCHAR* progId, GUID* id);
void* CoTaskMemAlloc(size_t size);
void CoTaskMemFree(void* memory);

// Objects of this program that callers can find by their class until they are revoked.
HRESULT RegisterActiveObject(IUnknown* object, const GUID& id, DWORD flags, DWORD* cookie);
HRESULT RevokeActiveObject(DWORD cookie, void* reserved);
HRESULT GetActiveObject(const GUID& id, void* reserved, IUnknown** object);

// There are no apartments: the first call of a thread returns S_OK, the next ones S_FALSE.
HRESULT CoInitialize(void* reserved);
void CoUninitialize();

// These pass an object to another thread, which only adds a user. A packet can be taken once.
class IStream;
HRESULT CoMarshalInterThreadInterfaceInStream(const GUID& iid, IUnknown* object, IStream** packet);
HRESULT CoGetInterfaceAndReleaseStream(IStream* packet, const GUID& iid, void** object);

} // namespace platform
