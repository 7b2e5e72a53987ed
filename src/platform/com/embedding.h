// The interfaces between an object and the host that shows it.
#pragma once

#include "platform/com/dispatch.h"
#include "platform/com/stream.h"
#include "platform/system/types.h"

namespace platform {

// --- Interfaces of the host -----------------------------------------------------------------------------------------

class IOleClientSite : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x118);
    virtual HRESULT ShowObject() = 0;
    virtual HRESULT OnShowWindow(BOOL show) = 0;

protected:
    ~IOleClientSite() = default;
};

class IOleInPlaceSite : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x119);
    virtual HRESULT GetWindow(HWND* window) = 0; // the window in which the object puts its own
    virtual HRESULT OnPosRectChange(const RECT* rect) = 0;

protected:
    ~IOleInPlaceSite() = default;
};

class IPropertyBag : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x200);
    // The type of `value` is the one that the caller wants; an empty value takes the property as it is. Returns
    // E_INVALIDARG for an unknown name.
    virtual HRESULT Read(const WCHAR* name, VARIANT* value) = 0;
    virtual HRESULT Write(const WCHAR* name, const VARIANT* value) = 0;

protected:
    ~IPropertyBag() = default;
};

// --- Interfaces of the object ---------------------------------------------------------------------------------------

inline constexpr DWORD DVASPECT_CONTENT = 1;
inline constexpr LONG OLEIVERB_PRIMARY = 0;
inline constexpr LONG OLEIVERB_SHOW = -1;
inline constexpr LONG OLEIVERB_HIDE = -3;
inline constexpr LONG OLEIVERB_UIACTIVATE = -4;
inline constexpr LONG OLEIVERB_INPLACEACTIVATE = -5;
inline constexpr DWORD OLECLOSE_NOSAVE = 1;

// What a host has to respect when it shows an object.
inline constexpr DWORD OLEMISC_RECOMPOSEONRESIZE = 0x1; // draws itself anew in another size
inline constexpr DWORD OLEMISC_CANTLINKINSIDE = 0x10;
inline constexpr DWORD OLEMISC_INSIDEOUT = 0x80;
inline constexpr DWORD OLEMISC_ACTIVATEWHENVISIBLE = 0x100;
inline constexpr DWORD OLEMISC_SETCLIENTSITEFIRST = 0x20000; // wants its site before its properties

class IOleObject : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x112);
    virtual HRESULT SetClientSite(IOleClientSite* site) = 0;
    virtual HRESULT GetClientSite(IOleClientSite** site) = 0;
    virtual HRESULT Close(DWORD save) = 0;
    virtual HRESULT DoVerb(LONG verb, IOleClientSite* site, HWND parent, const RECT* rect) = 0;
    virtual HRESULT GetUserClassID(GUID* id) = 0;
    virtual HRESULT SetExtent(DWORD aspect, const SIZE* size) = 0; // in 1/100 mm
    virtual HRESULT GetExtent(DWORD aspect, SIZE* size) = 0;
    virtual HRESULT GetMiscStatus(DWORD aspect, DWORD* status) = 0; // OLEMISC_

protected:
    ~IOleObject() = default;
};

class IOleInPlaceObject : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x113);
    virtual HRESULT GetWindow(HWND* window) = 0;
    virtual HRESULT InPlaceDeactivate() = 0; // destroys the window, but not the object
    virtual HRESULT SetObjectRects(const RECT* position, const RECT* clip) = 0;

protected:
    ~IOleInPlaceObject() = default;
};

class IPersistPropertyBag : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x201);
    virtual HRESULT InitNew() = 0;
    virtual HRESULT Load(IPropertyBag* bag) = 0;
    virtual HRESULT Save(IPropertyBag* bag, BOOL clearDirty, BOOL all) = 0;

protected:
    ~IPersistPropertyBag() = default;
};

class IPersistStreamInit : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x202);
    virtual HRESULT IsDirty() = 0;
    virtual HRESULT InitNew() = 0;
    virtual HRESULT Load(IStream* stream) = 0;
    virtual HRESULT Save(IStream* stream, BOOL clearDirty) = 0;

protected:
    ~IPersistStreamInit() = default;
};

// --- Events ---------------------------------------------------------------------------------------------------------

class IConnectionPoint : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x203);
    virtual HRESULT GetConnectionInterface(GUID* iid) = 0;
    virtual HRESULT Advise(IUnknown* sink, DWORD* cookie) = 0;
    virtual HRESULT Unadvise(DWORD cookie) = 0;

protected:
    ~IConnectionPoint() = default;
};

class IConnectionPointContainer : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x204);
    virtual HRESULT FindConnectionPoint(const GUID& iid, IConnectionPoint** point) = 0;

protected:
    ~IConnectionPointContainer() = default;
};

// --- Safety ---------------------------------------------------------------------------------------------------------

class IObjectSafety : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x205);
    virtual HRESULT GetInterfaceSafetyOptions(const GUID& iid, DWORD* supported, DWORD* enabled) = 0;
    virtual HRESULT SetInterfaceSafetyOptions(const GUID& iid, DWORD mask, DWORD enabled) = 0;

protected:
    ~IObjectSafety() = default;
};

} // namespace platform
