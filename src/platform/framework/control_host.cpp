// The host's side of a control: a site, a bag of properties, a listener.
#include "platform/framework/control_host.h"

#include "platform/com/classes.h"
#include "platform/framework/control.h"
#include "platform/system/letters.h"

namespace platform {

class ControlHost::Site final : public ComObject<IOleClientSite, IOleInPlaceSite>
{
public:
    Site(HWND window, std::function<void(SIZE size)> sizeHandler)
        : mWindow(window)
        , mSizeHandler(std::move(sizeHandler))
    {
    }
    HRESULT ShowObject() override { return S_OK; }
    HRESULT OnShowWindow(BOOL) override { return S_OK; }
    HRESULT GetWindow(HWND* window) override
    {
        if (!window)
            return E_POINTER;
        *window = mWindow;
        return S_OK;
    }
    HRESULT OnPosRectChange(const RECT* rect) override
    {
        if (!mSizeHandler || !rect)
            return E_NOTIMPL;
        mSizeHandler({rect->right - rect->left, rect->bottom - rect->top});
        return S_OK;
    }

private:
    const HWND mWindow;
    const std::function<void(SIZE size)> mSizeHandler;
};

class ControlHost::Sink final : public ComObject<IDispatch>
{
public:
    explicit Sink(EventHandler handler)
        : mHandler(std::move(handler))
    {
    }
    HRESULT Invoke(DISPID event, const GUID&, LCID, WORD, DISPPARAMS* parameters, VARIANT*, EXCEPINFO*, UINT*) override
    {
        std::vector<VARIANT> arguments(parameters->rgvarg, parameters->rgvarg + parameters->cArgs);
        std::reverse(arguments.begin(), arguments.end());
        mHandler(event, arguments);
        return S_OK;
    }

private:
    const EventHandler mHandler;
};

namespace {

class Bag final : public ComObject<IPropertyBag>
{
public:
    explicit Bag(const std::map<std::u16string, std::u16string>& texts)
        : mTexts(texts)
    {
    }
    HRESULT Read(const WCHAR* name, VARIANT* value) override
    {
        const auto text = mTexts.find(ToUpper(std::u16string(name)));
        if (text == mTexts.end())
            return E_INVALIDARG;
        const VARTYPE wanted = value->vt;
        Variant(text->second).MoveTo(value);
        return wanted == VT_EMPTY ? S_OK : VariantChangeType(value, value, 0, wanted);
    }
    HRESULT Write(const WCHAR*, const VARIANT*) override { return E_NOTIMPL; }

private:
    const std::map<std::u16string, std::u16string> mTexts;
};

} // namespace

void ControlHost::SetProperty(const std::u16string& name, const std::u16string& text)
{
    mProperties[ToUpper(name)] = text;
}

HRESULT ControlHost::Show(const WCHAR* className, HWND parent, const RECT& rect)
{
    GUID id;
    if (const HRESULT result = CLSIDFromString(className, &id); FAILED(result))
        return result;
    ComPtr<IOleObject> object;
    if (const HRESULT result = CoCreateInstance(id, nullptr, CLSCTX_ALL, IOleObject::IID, object.ReceiveVoid());
        FAILED(result))
        return result;
    return Show(object, parent, rect);
}

HRESULT ControlHost::Show(const ComPtr<IOleObject>& object, HWND parent, const RECT& rect)
{
    Close();
    mObject = object;

    // The control gets its site first, because it may need it while it reads the properties.
    ComPtr<Site> site;
    site.Attach(new Site(parent, mSizeHandler));
    object->SetClientSite(site.Get());
    if (const auto properties = object.As<IPersistPropertyBag>()) {
        ComPtr<Bag> bag;
        bag.Attach(new Bag(mProperties));
        properties->Load(bag.Get());
    }
    const auto points = object.As<IConnectionPointContainer>();
    if (mHandler && points && SUCCEEDED(points->FindConnectionPoint(IID_IDispatch, mEvents.Receive()))) {
        ComPtr<Sink> sink;
        sink.Attach(new Sink(mHandler));
        mEvents->Advise(sink.Get(), &mCookie);
    }
    const CRect place(rect);
    const SIZE extent{PixelsToHimetric(place.Width()), PixelsToHimetric(place.Height())};
    object->SetExtent(DVASPECT_CONTENT, &extent);
    return object->DoVerb(OLEIVERB_INPLACEACTIVATE, site.Get(), parent, &rect);
}

void ControlHost::Move(const RECT& rect)
{
    if (const auto place = mObject.As<IOleInPlaceObject>())
        place->SetObjectRects(&rect, &rect);
}

HWND ControlHost::Window() const
{
    HWND window = 0;
    if (const auto place = mObject.As<IOleInPlaceObject>())
        place->GetWindow(&window);
    return window;
}

void ControlHost::Close()
{
    // Closing a control runs handlers, which may call Close again.
    const ComPtr<IOleObject> object = std::move(mObject);
    const ComPtr<IConnectionPoint> events = std::move(mEvents);
    if (events)
        events->Unadvise(mCookie);
    if (!object)
        return;
    object->Close(OLECLOSE_NOSAVE);
    object->SetClientSite(nullptr);
}

HRESULT ControlHost::Invoke(DISPID member, std::span<const Variant> arguments, VARIANT* result)
{
    return InvokeMember(mObject.As<IDispatch>().Get(), member, DISPATCH_METHOD, arguments, result);
}

int ControlHost::Run()
{
    MSG message;
    while (GetMessage(&message, 0, 0, 0)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    return static_cast<int>(message.wParam);
}

} // namespace platform
