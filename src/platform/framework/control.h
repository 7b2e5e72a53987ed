// A control: an object that other programs create by its class, give properties, show in a window of theirs and call
// through the numbers of its members. Its module and its factories.
//
// A control counts its users and deletes itself with the last one. Its window is created when the host shows it, and
// may be destroyed and created again.
#pragma once

#include "platform/com/classes.h"
#include "platform/com/embedding.h"
#include "platform/framework/property_exchange.h"
#include "platform/framework/thread.h"
#include "platform/framework/wnd.h"

#include <memory>
#include <span>
#include <vector>

namespace platform {

class COleControl : public CWnd
{
public:
    COleControl(const GUID& classId, const GUID& eventsId);

    // --- For its users ---

    HRESULT ExternalQueryInterface(const GUID& iid, void** object);
    ULONG ExternalAddRef();
    ULONG ExternalRelease();

    IOleClientSite* GetClientSite() const { return mSite.Get(); }
    HWND GetSiteWindow() const; // of the host, 0 without one
    const GUID& GetClassID() const { return mClassId; }

    // Calls all listeners. They may unregister meanwhile.
    void FireEvent(DISPID event, std::span<VARIANT> arguments);

    // Pixels are converted at 96 dots per inch.
    CSize GetControlSize() const;
    void InvalidateControl(const RECT* rect = nullptr) { InvalidateRect(rect); }

    // --- For the control itself ---

    virtual void OnDraw(CDC* dc, const CRect& bounds, const CRect& invalid);
    virtual void DoPropExchange(CPropExchange* exchange);
    virtual BOOL OnSetExtent(const SIZE* size);        // in 1/100 mm; false refuses it
    virtual DWORD GetMiscStatus() const { return 0; }  // OLEMISC_
    virtual ComPtr<ITypeInfo> DescribeMembers() const; // null: the members are not described

protected:
    ~COleControl() override;

    // Members that can be called by number or name; the constructor adds them.
    void AddMember(DispatchMember member) { mMembers.Add(std::move(member)); }
    // Returns an interface of a derived class, as a pointer to exactly that interface, or null for an unknown one. Its
    // AddRef and Release must call the External ones.
    virtual void* GetInterfaceHook(const GUID& /*iid*/) { return nullptr; }

    // False when the properties were stored by a later version.
    BOOL ExchangeVersion(CPropExchange* exchange, DWORD version);
    void ExchangeStockProps(CPropExchange* exchange);

    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC* dc) override;

private:
    class Interfaces;
    friend class Interfaces;

    const GUID mClassId;
    const GUID mEventsId;
    std::unique_ptr<Interfaces> mInterfaces;
    std::atomic<ULONG> mUsers{1};
    ComPtr<IOleClientSite> mSite;
    DispatchTable mMembers;
    std::vector<std::pair<DWORD, ComPtr<IDispatch>>> mSinks;
    DWORD mLastCookie = 0;
    SIZE mExtent{2646, 1323}; // 1/100 mm: 100 x 50 pixels
};

// Interfaces that are parts of a control and live as long as it does.
template <class... Parts> class ControlPart : public Parts...
{
public:
    explicit ControlPart(COleControl& control)
        : mControl(control)
    {
    }

    HRESULT QueryInterface(const GUID& iid, void** object) override
    {
        return mControl.ExternalQueryInterface(iid, object);
    }
    ULONG AddRef() override { return mControl.ExternalAddRef(); }
    ULONG Release() override { return mControl.ExternalRelease(); }

protected:
    COleControl& mControl;
};

// Objects state their extents in 1/100 mm.
int HimetricToPixels(int length);
int PixelsToHimetric(int length);

class COleObjectFactory
{
public:
    using Maker = COleControl* (*)();
    COleObjectFactory(const GUID& classId, Maker make, const WCHAR* progId, const WCHAR* name);
    virtual ~COleObjectFactory() = default;

    // Enters the class into the table of classes, or takes it out.
    virtual BOOL UpdateRegistry(BOOL enter);
    const GUID& GetClassID() const { return mClassId; }

private:
    const GUID mClassId;
    const Maker mMake;
    const std::u16string mProgId;
    const std::u16string mName;
};

// The application object of a module that offers controls. Its classes can be created between InitInstance and
// ExitInstance.
class COleControlModule : public CWinApp
{
public:
    void AddFactory(std::unique_ptr<COleObjectFactory> factory) { mFactories.push_back(std::move(factory)); }
    BOOL InitInstance() override;
    int ExitInstance() override;

private:
    std::vector<std::unique_ptr<COleObjectFactory>> mFactories;
};

} // namespace platform
