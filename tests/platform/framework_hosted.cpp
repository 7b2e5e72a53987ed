// A host calls a control in a random order, also with arguments that it must refuse: it shows, moves and stores the
// control, and listens to its events. What the calls return, and the control's state, are the same as in an earlier
// run.
#include "chance.h"

#include "platform/com/storage.h"
#include "platform/com/type_info.h"
#include "platform/framework/control.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <map>
#include <sstream>

namespace platform {
namespace {

// Refuses to be very wide, and tells its listeners when the host calls it.
class HostedControl : public COleControl
{
public:
    explicit HostedControl(bool isDescribed)
        : COleControl(GUID{0xC0471201}, GUID{0xC0471202})
        , mbIsDescribed(isDescribed)
    {
        AddMember({3, u"Call", DISPATCH_METHOD, {VT_I4}, [this](std::span<VARIANT> arguments, VARIANT*) {
                       VARIANT values[2] = {arguments[0], arguments[0]};
                       values[1].lVal = 7;
                       FireEvent(5, values);
                       return S_OK;
                   }});
    }
    void DoPropExchange(CPropExchange* exchange) override
    {
        const BOOL isKnown = ExchangeVersion(exchange, 0x10002);
        COleControl::DoPropExchange(exchange);
        mbIsKnown = PX_String(exchange, u"NAME", mName, u"nobody") && isKnown;
        PX_Long(exchange, u"COUNT", mCount, 7);
    }
    BOOL OnSetExtent(const SIZE* size) override { return size->cx < 5000 && COleControl::OnSetExtent(size); }
    DWORD GetMiscStatus() const override { return OLEMISC_INSIDEOUT; }
    ComPtr<ITypeInfo> DescribeMembers() const override
    {
        ComPtr<ITypeInfo> info;
        if (mbIsDescribed)
            MakeTypeLibrary({}, {{.id = GUID{1}, .texts = {u"Sample"}}})->GetTypeInfo(0, info.Receive());
        return info;
    }

    std::u16string mName = u"Anna";
    LONG mCount = 1;
    bool mbIsKnown = false;

private:
    const bool mbIsDescribed;
};

// Everything that a host offers: a window, properties, named streams, and an ear for events.
class SampleHost : public ComObject<IOleClientSite, IOleInPlaceSite, IPropertyBag, IStorage, IDispatch>
{
public:
    HRESULT ShowObject() override { return S_OK; }
    HRESULT OnShowWindow(BOOL) override { return S_OK; }
    HRESULT GetWindow(HWND* window) override
    {
        *window = mWindow;
        return S_OK;
    }
    HRESULT OnPosRectChange(const RECT*) override { return S_OK; }
    HRESULT Read(const WCHAR* name, VARIANT* value) override
    {
        return mProperties.contains(name) ? VariantCopy(value, &mProperties[name]) : E_INVALIDARG;
    }
    HRESULT Write(const WCHAR* name, const VARIANT* value) override { return VariantCopy(&mProperties[name], value); }
    HRESULT CreateStream(const WCHAR* name, IStream** stream) override
    {
        mStreams[name].Attach(new ByteStream);
        return OpenStream(name, stream);
    }
    HRESULT OpenStream(const WCHAR* name, IStream** stream) override
    {
        if (!mStreams.contains(name))
            return E_FAIL;
        mStreams[name]->Seek(0, STREAM_SEEK_SET, nullptr);
        *stream = ComPtr<IStream>(mStreams[name].Get()).Detach();
        return S_OK;
    }
    HRESULT Invoke(DISPID event, const GUID&, LCID, WORD, DISPPARAMS* parameters, VARIANT*, EXCEPINFO*, UINT*) override
    {
        mHeard << " event " << event;
        for (UINT i = 0; i < parameters->cArgs; ++i)
            mHeard << ' ' << parameters->rgvarg[i].lVal;
        return S_OK;
    }

    HWND mWindow = 0;
    std::map<std::u16string, Variant> mProperties;
    std::map<std::u16string, ComPtr<ByteStream>> mStreams;
    std::ostringstream mHeard;
};

class Hosting
{
public:
    explicit Hosting(uint32_t seed)
        : mDice(seed)
        , mControl(new HostedControl(seed % 2))
    {
        mHost.Attach(new SampleHost);
        mWindow = CreateWindow(nullptr, u"Host", WS_POPUP | WS_VISIBLE, 0, 0, 200, 150, 0, 0, 0, nullptr);
        if (seed % 3)
            mHost->mWindow = mWindow;
        mControl->ExternalQueryInterface(IOleObject::IID, mObject.ReceiveVoid());
        mControl->ExternalRelease();
    }
    ~Hosting()
    {
        mObject->SetClientSite(nullptr);
        DestroyWindow(mWindow);
    }
    Hosting(const Hosting&) = delete;
    Hosting& operator=(const Hosting&) = delete;

    std::string Run()
    {
        static constexpr void (Hosting::*kCalls[])() = {
            &Hosting::Site, &Hosting::Show,  &Hosting::Show,   &Hosting::Place,  &Hosting::Resize, &Hosting::Describe,
            &Hosting::Bag,  &Hosting::Store, &Hosting::Memory, &Hosting::Listen, &Hosting::Call,   &Hosting::Close};
        for (int i = 0; i < 60; ++i) {
            (this->*mDice.Pick(kCalls))();
            const CSize size = mControl->GetControlSize();
            mStory << " | " << Utf8FromWide(mControl->mName) << ' ' << mControl->mCount << mControl->mbIsKnown << ' '
                   << size.cx << ' ' << size.cy << std::exchange(mHost->mHeard, {}).str();
            if (mControl->m_hWnd)
                mStory << " in " << Utf8FromWide(WindowText(GetParent(mControl->m_hWnd)))
                       << IsWindowVisible(mControl->m_hWnd) << (GetFocus() == mControl->m_hWnd);
            mStory << '\n';
        }
        return mStory.str();
    }

private:
    template <class Interface> ComPtr<Interface> As() { return mObject.As<Interface>(); }
    // Now and then the host forgets an argument.
    template <class Value> Value* Or0(Value* value) { return mDice.OneIn(8) ? nullptr : value; }
    void Tell(const char* what, int64_t result) { mStory << ' ' << what << ' ' << result; }

    void Site()
    {
        Tell("site", mObject->SetClientSite(mDice.OneIn(4) ? nullptr : mHost.Get()));
        ComPtr<IOleClientSite> site;
        Tell("=", mObject->GetClientSite(Or0(site.Receive())));
        Tell("=", site.Get() == mHost.Get());
    }
    void Show()
    {
        const RECT rect{10, 20, 90, 60};
        const LONG verb = mDice.Between(-6, 1);
        Tell("verb", verb);
        Tell("=", mObject->DoVerb(verb, mHost.Get(), mWindow, Or0(&rect)));
    }
    void Place()
    {
        const RECT rect{5, 5, mDice.Between(20, 230), 45};
        HWND window = 0;
        Tell("place", As<IOleInPlaceObject>()->SetObjectRects(Or0(&rect), nullptr));
        Tell("window", As<IOleInPlaceObject>()->GetWindow(Or0(&window)));
        Tell("=", window == mControl->m_hWnd);
    }
    void Resize()
    {
        SIZE size{mDice.Between(100, 6000), 900};
        const auto aspect = static_cast<DWORD>(mDice.OneIn(6) ? 2 : DVASPECT_CONTENT);
        Tell("resize", mObject->SetExtent(aspect, Or0(&size)));
        Tell("to", mObject->GetExtent(aspect, Or0(&size)));
        Tell("=", size.cx);
    }
    void Describe()
    {
        GUID id{};
        DWORD status = 99;
        UINT count = 99;
        ComPtr<ITypeInfo> info;
        const auto dispatch = As<IDispatch>();
        Tell("class", mObject->GetUserClassID(Or0(&id)));
        Tell("=", id.Data1);
        Tell("status", mObject->GetMiscStatus(static_cast<DWORD>(mDice.UpTo(3)), Or0(&status)));
        Tell("=", status);
        Tell("types", dispatch->GetTypeInfoCount(Or0(&count)));
        Tell("=", count);
        Tell("type", dispatch->GetTypeInfo(mDice.OneIn(4), 0, Or0(info.Receive())));
        Tell("=", info.Get() != nullptr);
    }
    void Bag()
    {
        mHost->mProperties[u"COUNT"] = mDice.Pick({u"12", u"-3", u"many"});
        const auto properties = As<IPersistPropertyBag>();
        IPropertyBag* const bag = Or0(static_cast<IPropertyBag*>(mHost.Get()));
        const int what = mDice.UpTo(5);
        if (what == 0)
            Tell("begin", properties->InitNew());
        else
            Tell(what > 2 ? "load" : "save", what > 2 ? properties->Load(bag) : properties->Save(bag, TRUE, TRUE));
    }
    void Store()
    {
        const auto stored = As<IPersistStorage>();
        IStorage* const storage = Or0(static_cast<IStorage*>(mHost.Get()));
        mDice.OneIn(2) ? Tell("restore", stored->Load(storage)) : Tell("store", stored->Save(storage, TRUE));
        Tell("changed", stored->IsDirty());
    }
    void Memory()
    {
        std::vector<char> memory(1000);
        const auto stored = As<IPersistMemory>();
        ULONG size = 0;
        Tell("size", stored->GetSizeMax(Or0(&size)));
        Tell("=", size);
        size = std::max<ULONG>(size, 1) - static_cast<ULONG>(mDice.UpTo(2)); // sometimes too small
        Tell("keep", stored->Save(Or0(memory.data()), TRUE, size));
        mControl->mCount = mDice.UpTo(50);
        Tell("take", stored->Load(Or0(memory.data()), size));
    }
    void Listen()
    {
        const auto container = As<IConnectionPointContainer>();
        ComPtr<IConnectionPoint> point;
        const GUID ids[] = {GUID{0xC0471202}, IDispatch::IID, GUID{9}};
        Tell("listen", container->FindConnectionPoint(mDice.Pick(ids), Or0(point.Receive())));
        if (!point)
            return;
        GUID events{};
        DWORD cookie = 0;
        Tell("events", point->GetConnectionInterface(Or0(&events)));
        Tell("=", events.Data1);
        IUnknown* const ear = Or0(static_cast<IUnknown*>(static_cast<IDispatch*>(mHost.Get())));
        Tell("from", mDice.OneIn(2) ? point->Unadvise(static_cast<DWORD>(mDice.UpTo(4))) : point->Advise(ear, &cookie));
        Tell("=", cookie);
    }
    void Call()
    {
        const Variant value(mDice.UpTo(9));
        Tell("call", InvokeMember(As<IDispatch>().Get(), mDice.Between(2, 3), DISPATCH_METHOD, {&value, 1}, nullptr));
    }
    void Close()
    {
        if (mDice.OneIn(2))
            Tell("close", mObject->Close(OLECLOSE_NOSAVE));
        else
            Tell("deactivate", As<IOleInPlaceObject>()->InPlaceDeactivate());
    }

    const TestStage mStage{true};
    Chance mDice;
    HWND mWindow = 0;
    ComPtr<SampleHost> mHost;
    HostedControl* const mControl;
    ComPtr<IOleObject> mObject;
    std::ostringstream mStory;
};

TEST(RandomHosts, HearTheSameFromTheirControls)
{
    for (uint32_t seed = 0; seed < 24; ++seed)
        ExpectOutcome("platform/framework_outcomes.txt", "hosting " + std::to_string(seed), Hosting(seed).Run());
}

} // namespace
} // namespace platform
