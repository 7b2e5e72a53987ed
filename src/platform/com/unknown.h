// The interface of all shared objects, which counts their users and finds their other interfaces. Also the results of
// calls, and a pointer that counts as a user.
#pragma once

#include "platform/system/types.h"

#include <atomic>
#include <utility>

namespace platform {

// --- Results --------------------------------------------------------------------------------------------------------

enum : HRESULT {
    S_OK = 0,
    S_FALSE = 1,
    E_NOTIMPL = static_cast<HRESULT>(0x80004001),
    E_NOINTERFACE = static_cast<HRESULT>(0x80004002),
    E_POINTER = static_cast<HRESULT>(0x80004003),
    E_ABORT = static_cast<HRESULT>(0x80004004),
    E_FAIL = static_cast<HRESULT>(0x80004005),
    E_UNEXPECTED = static_cast<HRESULT>(0x8000FFFF),
    E_ACCESSDENIED = static_cast<HRESULT>(0x80070005),
    E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E),
    E_INVALIDARG = static_cast<HRESULT>(0x80070057),
    DISP_E_UNKNOWNINTERFACE = static_cast<HRESULT>(0x80020001),
    DISP_E_MEMBERNOTFOUND = static_cast<HRESULT>(0x80020003),
    DISP_E_PARAMNOTFOUND = static_cast<HRESULT>(0x80020004),
    DISP_E_TYPEMISMATCH = static_cast<HRESULT>(0x80020005),
    DISP_E_UNKNOWNNAME = static_cast<HRESULT>(0x80020006),
    DISP_E_NONAMEDARGS = static_cast<HRESULT>(0x80020007),
    DISP_E_BADVARTYPE = static_cast<HRESULT>(0x80020008),
    DISP_E_EXCEPTION = static_cast<HRESULT>(0x80020009),
    DISP_E_OVERFLOW = static_cast<HRESULT>(0x8002000A),
    DISP_E_BADINDEX = static_cast<HRESULT>(0x8002000B),
    DISP_E_BADPARAMCOUNT = static_cast<HRESULT>(0x8002000E),
    CONNECT_E_NOCONNECTION = static_cast<HRESULT>(0x80040200),
    CONNECT_E_CANNOTCONNECT = static_cast<HRESULT>(0x80040202),
    CLASS_E_NOAGGREGATION = static_cast<HRESULT>(0x80040110),
    REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040152),
    REGDB_E_KEYMISSING = REGDB_E_CLASSNOTREG,
    CO_E_CLASSSTRING = static_cast<HRESULT>(0x800401F3),
    MK_E_UNAVAILABLE = static_cast<HRESULT>(0x800401E3),
    TYPE_E_ELEMENTNOTFOUND = static_cast<HRESULT>(0x8002802B),
    TYPE_E_CANTLOADLIBRARY = static_cast<HRESULT>(0x80029C4A),
    TYPE_E_LIBNOTREGISTERED = static_cast<HRESULT>(0x8002801D),
    RPC_S_SERVER_UNAVAILABLE = static_cast<HRESULT>(0x800706BA),
};

constexpr bool SUCCEEDED(HRESULT result)
{
    return result >= 0;
}

constexpr bool FAILED(HRESULT result)
{
    return result < 0;
}

// --- Interfaces -----------------------------------------------------------------------------------------------------

inline constexpr GUID GUID_NULL{};
inline constexpr GUID IID_NULL{};

// The ids of the layer's own interfaces differ only in their first number.
constexpr GUID InterfaceId(uint32_t number)
{
    return {number, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
}

inline constexpr GUID IID_IUnknown = InterfaceId(0);

class IUnknown
{
public:
    static constexpr GUID IID = IID_IUnknown;

    // Adds a user to the object that it hands out. Returns E_NOINTERFACE, and null, for an interface that the object
    // lacks.
    virtual HRESULT QueryInterface(const GUID& iid, void** object) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0; // the last one deletes the object

protected:
    ~IUnknown() = default;
};

// A pointer that counts as a user of its object. Attach takes over the caller's user instead of adding one.
template <class T> class ComPtr
{
public:
    ComPtr() = default;
    ComPtr(std::nullptr_t) {}
    ComPtr(T* object)
        : mObject(object)
    {
        if (mObject)
            mObject->AddRef();
    }
    ComPtr(const ComPtr& other)
        : ComPtr(other.mObject)
    {
    }
    ComPtr(ComPtr&& other) noexcept
        : mObject(std::exchange(other.mObject, nullptr))
    {
    }
    ~ComPtr() { Reset(); }

    ComPtr& operator=(ComPtr other) noexcept
    {
        std::swap(mObject, other.mObject);
        return *this;
    }

    T* Get() const { return mObject; }
    T* operator->() const { return mObject; }
    T& operator*() const { return *mObject; }
    explicit operator bool() const { return mObject; }

    void Attach(T* object)
    {
        Reset();
        mObject = object;
    }
    T* Detach() { return std::exchange(mObject, nullptr); }
    void Reset()
    {
        if (T* object = std::exchange(mObject, nullptr))
            object->Release();
    }

    // For calls that hand out an object through a pointer.
    T** Receive()
    {
        Reset();
        return &mObject;
    }
    void** ReceiveVoid() { return reinterpret_cast<void**>(Receive()); }

    // Returns null when the object has no such interface.
    template <class Other> ComPtr<Other> As() const
    {
        ComPtr<Other> other;
        if (mObject)
            mObject->QueryInterface(Other::IID, other.ReceiveVoid());
        return other;
    }

private:
    T* mObject = nullptr;
};

// The usual way to write an object: class Sample : public ComObject<IDispatch>. It begins with one user.
template <class First, class... More> class ComObject : public First, public More...
{
public:
    HRESULT QueryInterface(const GUID& iid, void** object) override
    {
        if (!object)
            return E_POINTER;
        *object = nullptr;
        if (iid == IID_IUnknown)
            *object = static_cast<First*>(this);
        else if (!Offer<First>(iid, object))
            (void)(Offer<More>(iid, object) || ...);
        if (!*object)
            return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return ++mUsers; }
    ULONG Release() override
    {
        const ULONG left = --mUsers;
        if (left == 0)
            delete this;
        return left;
    }

protected:
    ComObject() = default;
    virtual ~ComObject() = default;

private:
    template <class Interface> bool Offer(const GUID& iid, void** object)
    {
        if (iid != Interface::IID)
            return false;
        *object = static_cast<Interface*>(this);
        return true;
    }

    std::atomic<ULONG> mUsers{1};
};

} // namespace platform
