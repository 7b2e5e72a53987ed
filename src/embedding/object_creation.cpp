#include "embedding/object_creation.h"

#include "services/system_information.h"

#include "platform/com/classes.h"
#include "platform/com/libraries.h"
#include "platform/system/machine.h"

namespace client {

namespace {

bool IsThisComputer(const C_StringU& server)
{
    C_StringListA names;
    names.SplitA(GetLocalIPAddresses(), ";");
    for (const char* name : {"localhost", "127.0.0.1"})
        names.Add(name);
    names.Add(GetLocalHostName());
    names.Add(C_StringA(GetLocalHostName().GetView().substr(0, GetLocalHostName().GetView().find('.'))));
    const C_StringA wanted = server.ToStringA();
    return std::ranges::any_of(names, [&](const C_StringA& name) { return name.CompareNoCase(wanted) == 0; });
}

// The system's own interfaces, except IDispatch, have no members that can be called by number. A call would run into
// some other function.
bool MayHaveMembers(const GUID& interfaceId)
{
    return interfaceId != GUID_NULL && interfaceId != InterfaceId(interfaceId.Data1);
}

void Create(const S_ObjectWish& wish, S_NewObject& made)
{
    ComPtr<IUnknown> object;
    if (wish.library.IsEmpty()) {
        made.result = CoCreateInstance(wish.classId, nullptr, CLSCTX_ALL, IID_IUnknown, object.ReceiveVoid());
    } else {
        made.result = CreateFromDll(wish.classId, wish.library, IID_IUnknown, object.ReceiveVoid());
        if (object)
            made.typeInfo = LoadTypeInfoFromDll(wish.library, wish.interfaceId);
    }
    if (!object) {
        made.errorCode = kNotCreated;
        return;
    }
    if (MayHaveMembers(wish.interfaceId))
        made.result = object->QueryInterface(wish.interfaceId, made.object.ReceiveVoid());
    if (!made.object)
        made.result = object->QueryInterface(IID_IDispatch, made.object.ReceiveVoid());
    if (!made.object)
        made.errorCode = kLacksInterface;
}

} // namespace

HRESULT CreateFromDll(const GUID& classId, const C_StringU& library, const GUID& interfaceId, void** object)
{
    ComPtr<IClassFactory> factory;
    const HRESULT result =
        GetClassObjectFromLibrary(library.GetText(), classId, IID_IClassFactory, factory.ReceiveVoid());
    return factory ? factory->CreateInstance(nullptr, interfaceId, object) : result;
}

ComPtr<ITypeInfo> LoadTypeInfoFromDll(const C_StringU& library, const GUID& interfaceId)
{
    ComPtr<ITypeLib> types;
    ComPtr<ITypeInfo> info;
    TYPEATTR attributes;
    if (FAILED(LoadTypeLibEx(library.GetText(), types.Receive())) ||
        FAILED(types->GetTypeInfoOfGuid(interfaceId, info.Receive())) || FAILED(info->GetTypeAttr(&attributes)) ||
        !(attributes.wTypeFlags & TYPEFLAG_FDUAL))
        return nullptr;
    return info;
}

S_NewObject CreateObjectInstance(const S_ObjectWish& wish)
{
    S_NewObject made;
    if (wish.classId == GUID_NULL)
        return made;
    if (!wish.server.IsEmpty() && !IsThisComputer(wish.server)) {
        // Objects are created only on this machine.
        made.errorCode = kNotCreated;
        made.result = RPC_S_SERVER_UNAVAILABLE;
        return made;
    }
    C_StringU name;
    name.Format(u"creation of %s", GuidText(wish.classId).c_str());
    const C_AXCallGuard guard(name);
    const HRESULT outcome = GuardedCall([&] {
        Create(wish, made);
        return S_OK;
    });
    if (FAILED(outcome)) {
        made.object = nullptr;
        made.errorCode = kCreationThrew;
        made.result = outcome;
    }
    return made;
}

S_NewRecord CreateRecordFromGuids(const GUID& library, int32_t major, int32_t minor, int32_t locale, const GUID& type)
{
    S_NewRecord made;
    if (library == GUID_NULL || type == GUID_NULL || major == 0)
        return made;
    const HRESULT outcome = GuardedCall([&] {
        made.result = GetRecordInfoFromGuids(library, static_cast<ULONG>(major), static_cast<ULONG>(minor),
                                             static_cast<LCID>(locale), type, made.type.Receive());
        if (made.type) {
            made.record = made.type->RecordCreate();
        } else {
            made.errorCode = kUnknownRecordType;
            if (SUCCEEDED(made.result))
                made.result = E_FAIL;
        }
        return S_OK;
    });
    if (FAILED(outcome))
        made.errorCode = kCreationThrew;
    return made;
}

GUID FindClassId(const C_StringA& progIdOrClassId)
{
    GUID id;
    const C_StringU text = progIdOrClassId.ToStringU();
    return !text.IsEmpty() && SUCCEEDED(CLSIDFromString(text.GetText(), &id)) ? id : GUID_NULL;
}

} // namespace client
