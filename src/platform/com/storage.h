// The interfaces through which hosts store the data of their objects, in named streams or in memory.
#pragma once

#include "platform/com/stream.h"

namespace platform {

class IStorage : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0xB);
    virtual HRESULT CreateStream(const WCHAR* name, IStream** stream) = 0; // replaces an older one
    virtual HRESULT OpenStream(const WCHAR* name, IStream** stream) = 0;   // from its beginning

protected:
    ~IStorage() = default;
};

class IPersistStorage : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x10A);
    virtual HRESULT IsDirty() = 0;
    virtual HRESULT InitNew(IStorage* storage) = 0;
    virtual HRESULT Load(IStorage* storage) = 0;
    virtual HRESULT Save(IStorage* storage, BOOL isSameAsLoaded) = 0;
    virtual HRESULT SaveCompleted(IStorage* storage) = 0;
    virtual HRESULT HandsOffStorage() = 0;

protected:
    ~IPersistStorage() = default;
};

class IPersistMemory : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x206);
    virtual HRESULT IsDirty() = 0;
    virtual HRESULT InitNew() = 0;
    virtual HRESULT Load(const void* memory, ULONG size) = 0;
    virtual HRESULT Save(void* memory, BOOL clearDirty, ULONG size) = 0;
    virtual HRESULT GetSizeMax(ULONG* size) = 0;

protected:
    ~IPersistMemory() = default;
};

} // namespace platform
