// Components that come as shared libraries. A library offers its classes through entry points with fixed names. The
// registry says which library has which class, under HKEY_CLASSES_ROOT.
//
// The library uses the windows and objects of the program that loads it, so it is linked without the platform layer.
#pragma once

#include "platform/com/classes.h"
#include "platform/com/type_info.h"

namespace platform {

// The entry points. Only the first one must be there.
using DllGetClassObjectFunction = HRESULT (*)(const GUID& classId, const GUID& iid, void** object);
using DllGetTypeLibraryFunction = HRESULT (*)(ITypeLib** library);
using DllRegisterServerFunction = HRESULT (*)(const WCHAR* path);

// Returns the factory of a class that need not be registered, or an error number of the system when the library or its
// entry point is missing. Libraries stay loaded, because their objects may outlive every user.
HRESULT GetClassObjectFromLibrary(const WCHAR* path, const GUID& classId, const GUID& iid, void** object);

// Finds any entry point of a library. Returns null, with the last error set, when there is none.
void* FindLibraryEntry(const WCHAR* path, const char* name);

// Lets the library register its classes.
HRESULT RegisterLibrary(const WCHAR* path);

// --- For writing a component ----------------------------------------------------------------------------------------

HRESULT RegisterClassOfLibrary(const GUID& classId, const WCHAR* progId, const WCHAR* name, const WCHAR* path);
// Registers what hosts may read before they create a control: its types, and its OLEMISC_ status.
HRESULT RegisterControlOfLibrary(const GUID& classId, const TLIBATTR& types, DWORD status);
HRESULT RegisterTypesOfLibrary(const TLIBATTR& attributes, const WCHAR* path);
HRESULT UnregisterClassOfLibrary(const GUID& classId, const WCHAR* progId);
HRESULT UnregisterTypesOfLibrary(const TLIBATTR& attributes); // TYPE_E_LIBNOTREGISTERED when they are not there

} // namespace platform
