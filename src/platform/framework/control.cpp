// Implements the interfaces through which hosts use a control.
#include "platform/framework/control.h"

#include "platform/com/storage.h"
#include "platform/com/type_info.h"
#include "platform/system/text.h"

#include <algorithm>
#include <map>

namespace platform {

// One inch is 2540 units or 96 pixels, and MulDiv rounds to the nearest whole number. 100 pixels
// become 2646 units and these become 100 pixels again, but 1000 units become 38 pixels and these
// 1005 units.
int HimetricToPixels(int length)
{
    return MulDiv(96, length, 2540);
}

int PixelsToHimetric(int length)
{
    return MulDiv(2540, length, 96);
}

namespace {

// Exchanges properties with a bag of the host.
class BagExchange final : public CPropExchange
{
public:
    BagExchange(IPropertyBag* bag, bool loading)
        : CPropExchange(loading)
        , mBag(bag)
    {
    }
    bool Exchange(const WCHAR* name, Variant& value) override
    {
        // False means that the host's bag failed to deliver or accept the property.
        return SUCCEEDED(IsLoading() ? mBag->Read(name, &value) : mBag->Write(name, &value));
    }

private:
    // Borrowed from the caller, so the exchange must not outlive the call that made it.
    IPropertyBag* const mBag;
};

// Exchanges all properties as one text, for streams, storages and memory: name and value of each, one after the other.
class TextExchange final : public CPropExchange
{
public:
    TextExchange()
        : CPropExchange(false)
    {
    }
    explicit TextExchange(std::u16string_view stored)
        : CPropExchange(true)
    {
        while (!stored.empty()) {
            // The name must be taken in a statement of its own, because both calls cut from the
            // front of the same text.
            const std::u16string name = TakeText(stored);
            mTexts[name] = TakeText(stored);
        }
    }

    bool Exchange(const WCHAR* name, Variant& value) override
    {
        if (!IsLoading()) {
            // Zeros separate the entries in the stored text, so neither a name nor a value may
            // contain one.
            mTexts[name] = value.Text();
            return true;
        }
        const auto text = mTexts.find(name);
        // The type has to be noted before the stored text replaces the value. It tells what the
        // text is converted into; VT_EMPTY accepts the text as it is.
        const VARTYPE wanted = value.vt;
        if (text == mTexts.end())
            return false;
        value = Variant(text->second);
        return wanted == VT_EMPTY || SUCCEEDED(VariantChangeType(&value, &value, 0, wanted));
    }

    std::u16string GetStored() const
    {
        std::u16string stored;
        // The map sorts by name, so the same properties give the same text in whatever order they
        // were exchanged.
        for (const auto& [name, text] : mTexts)
            stored.append(name).append(1, u'\0').append(text).append(1, u'\0');
        return stored;
    }

private:
    static std::u16string TakeText(std::u16string_view& stored)
    {
        const std::u16string text(stored.substr(0, stored.find(u'\0')));
        // The last text may lack its zero, so the step must not go past the end.
        stored.remove_prefix(std::min(text.size() + 1, stored.size()));
        return text;
    }

    std::map<std::u16string, std::u16string> mTexts;
};

constexpr WCHAR kContents[] = u"Contents"; // the name of the stream in a storage

// Finds nothing stored, so that every property gets its default.
class ResetExchange final : public CPropExchange
{
public:
    ResetExchange()
        : CPropExchange(true)
    {
    }
    bool Exchange(const WCHAR*, Variant&) override { return false; }
};

} // namespace

// All interfaces in one object, which belongs to the control and has the same count of users.
class COleControl::Interfaces final
    : public ControlPart<IDispatch, IOleObject, IOleInPlaceObject, IPersistPropertyBag, IPersistStreamInit,
                         IPersistStorage, IPersistMemory, IConnectionPointContainer, IConnectionPoint>
{
public:
    using ControlPart::ControlPart;

    // Returns the pointer without adding a reference; ExternalQueryInterface does that.
    // IConnectionPoint is not in the list, because hosts get it from FindConnectionPoint.
    void* Find(const GUID& iid)
    {
        // Each base has its own address within the object, so the casts decide which one the host
        // receives. IUnknown must give the same address on every request, since COM compares
        // objects by it.
        const std::pair<GUID, void*> interfaces[] = {
            {IID_IUnknown, static_cast<IDispatch*>(this)},
            {IDispatch::IID, static_cast<IDispatch*>(this)},
            {IOleObject::IID, static_cast<IOleObject*>(this)},
            {IOleInPlaceObject::IID, static_cast<IOleInPlaceObject*>(this)},
            {IPersistPropertyBag::IID, static_cast<IPersistPropertyBag*>(this)},
            {IPersistStreamInit::IID, static_cast<IPersistStreamInit*>(this)},
            {IPersistStorage::IID, static_cast<IPersistStorage*>(this)},
            {IPersistMemory::IID, static_cast<IPersistMemory*>(this)},
            {IConnectionPointContainer::IID, static_cast<IConnectionPointContainer*>(this)},
        };
        for (const auto& [id, object] : interfaces)
            if (id == iid)
                return object;
        return nullptr;
    }

    // --- IDispatch ---

    HRESULT GetTypeInfoCount(UINT* count) override
    {
        if (!count)
            return E_POINTER;
        *count = mControl.DescribeMembers() ? 1 : 0;
        return S_OK;
    }
    HRESULT GetTypeInfo(UINT index, LCID, ITypeInfo** info) override
    {
        if (!info)
            return E_POINTER;
        *info = nullptr;
        // There is one description at most, so 0 is the only valid index.
        if (index != 0)
            return DISP_E_BADINDEX;
        *info = mControl.DescribeMembers().Detach();
        return *info ? S_OK : E_NOTIMPL;
    }
    HRESULT GetIDsOfNames(const GUID&, WCHAR** names, UINT count, LCID, DISPID* ids) override
    {
        return mControl.mMembers.GetIDsOfNames(names, count, ids);
    }
    HRESULT Invoke(DISPID member, const GUID&, LCID, WORD flags, DISPPARAMS* parameters, VARIANT* result, EXCEPINFO*,
                   UINT* argumentError) override
    {
        // The call may make the host drop its last reference. This one keeps the control alive
        // until the call has returned.
        const ComPtr<IDispatch> alive(this);
        return mControl.mMembers.Invoke(member, flags, parameters, result, argumentError);
    }

    // --- IOleObject ---

    HRESULT SetClientSite(IOleClientSite* site) override
    {
        mControl.mSite = site;
        return S_OK;
    }
    // The copy adds a reference and Detach hands it to the caller, who must release it.
    HRESULT GetClientSite(IOleClientSite** site) override
    {
        if (!site)
            return E_POINTER;
        *site = ComPtr(mControl.mSite).Detach();
        return S_OK;
    }
    // Destroys only the window. The object lives on as long as it has users, and a later DoVerb
    // can create a window again.
    HRESULT Close(DWORD) override
    {
        const ComPtr<IDispatch> alive(this);
        mControl.DestroyWindow();
        return S_OK;
    }
    HRESULT DoVerb(LONG verb, IOleClientSite*, HWND parent, const RECT* rect) override
    {
        const ComPtr<IDispatch> alive(this);
        // The four verbs that show the control share the code below; they differ only in that
        // OLEIVERB_UIACTIVATE also takes the focus.
        switch (verb) {
        case OLEIVERB_HIDE: mControl.ShowWindow(SW_HIDE); return S_OK;
        case OLEIVERB_PRIMARY:
        case OLEIVERB_SHOW:
        case OLEIVERB_UIACTIVATE:
        case OLEIVERB_INPLACEACTIVATE: break;
        default: return E_NOTIMPL;
        }
        if (!mControl.m_hWnd) {
            // The window that the site names takes precedence over `parent`, which is used only
            // when the site gives none.
            const HWND around = mControl.GetSiteWindow();
            // Without a rectangle the control goes to the corner of its parent. No window exists
            // yet, so GetControlSize computes the size from the stored extent.
            const CRect place = rect ? CRect(*rect) : CRect({}, mControl.GetControlSize());
            if (!mControl.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS,
                                   place.left, place.top, place.Width(), place.Height(), around ? around : parent, 0))
                return E_FAIL;
        }
        // Shows the window without activating it, so the focus stays where it was.
        mControl.ShowWindow(SW_SHOWNA);
        if (verb == OLEIVERB_UIACTIVATE)
            mControl.SetFocus();
        return S_OK;
    }
    HRESULT GetUserClassID(GUID* id) override
    {
        if (!id)
            return E_POINTER;
        *id = mControl.mClassId;
        return S_OK;
    }
    HRESULT SetExtent(DWORD aspect, const SIZE* size) override
    {
        if (aspect != DVASPECT_CONTENT || !size)
            return E_INVALIDARG;
        // An override of OnSetExtent can refuse the size, which the host sees as E_FAIL.
        return mControl.OnSetExtent(size) ? S_OK : E_FAIL;
    }
    HRESULT GetExtent(DWORD aspect, SIZE* size) override
    {
        if (aspect != DVASPECT_CONTENT || !size)
            return E_INVALIDARG;
        *size = mControl.mExtent;
        return S_OK;
    }
    HRESULT GetMiscStatus(DWORD aspect, DWORD* status) override
    {
        if (!status)
            return E_POINTER;
        *status = aspect == DVASPECT_CONTENT ? mControl.GetMiscStatus() : 0;
        return S_OK;
    }

    // --- IOleInPlaceObject ---

    HRESULT GetWindow(HWND* window) override
    {
        if (!window)
            return E_POINTER;
        *window = mControl.m_hWnd;
        return *window ? S_OK : E_FAIL;
    }
    HRESULT InPlaceDeactivate() override { return Close(OLECLOSE_NOSAVE); }
    // The position is in pixels and the extent in units of 1/2540 inch. The clipping rectangle is
    // not used.
    HRESULT SetObjectRects(const RECT* position, const RECT*) override
    {
        if (!position)
            return E_POINTER;
        const ComPtr<IDispatch> alive(this);
        const CRect rect(*position);
        const SIZE size{PixelsToHimetric(rect.Width()), PixelsToHimetric(rect.Height())};
        // The comparison is made after rounding: a host that set an extent of 2645 and then passes
        // 100 pixels changes it to 2646. The new extent is stored before the window moves, so
        // handlers of the move already find it.
        if (size != mControl.mExtent)
            mControl.OnSetExtent(&size);
        mControl.MoveWindow(rect);
        return S_OK;
    }

    // --- Properties ---

    HRESULT IsDirty() override { return S_FALSE; }
    HRESULT InitNew() override
    {
        ResetExchange exchange; // sets every property to its default
        mControl.DoPropExchange(&exchange);
        return S_OK;
    }
    HRESULT Load(IPropertyBag* bag) override { return Exchange(bag, true); }
    HRESULT Save(IPropertyBag* bag, BOOL, BOOL) override { return Exchange(bag, false); }
    // The length comes first, because the host may have written something of its own behind the properties.
    HRESULT Load(IStream* stream) override
    {
        constexpr ULONG kLongest = 1 << 20;
        ULONG size = 0;
        ULONG read = 0;
        if (!stream)
            return E_POINTER;
        if (stream->Read(&size, sizeof size, &read) != S_OK || size > kLongest)
            return E_FAIL;
        std::u16string stored(size / sizeof(WCHAR), u'\0');
        if (stream->Read(stored.data(), size, &read) != S_OK)
            return E_FAIL;
        TextExchange exchange(stored);
        mControl.DoPropExchange(&exchange);
        return S_OK;
    }
    HRESULT Save(IStream* stream, BOOL) override
    {
        if (!stream)
            return E_POINTER;
        // The length counts bytes, not characters. A single property "_ExtentX" with the value 500
        // takes 8 + 1 + 3 + 1 = 13 characters, so the length is 26.
        const std::u16string stored = GetStored();
        const auto size = static_cast<ULONG>(stored.size() * sizeof(WCHAR));
        ULONG written = 0;
        if (FAILED(stream->Write(&size, sizeof size, &written)) || FAILED(stream->Write(stored.data(), size, &written)))
            return E_FAIL;
        return S_OK;
    }

    HRESULT InitNew(IStorage*) override { return InitNew(); }
    HRESULT Load(IStorage* storage) override
    {
        ComPtr<IStream> stream;
        const HRESULT result = storage ? storage->OpenStream(kContents, stream.Receive()) : E_POINTER;
        // From here on the storage's stream is read like any other, with the length in front.
        return FAILED(result) ? result : Load(stream.Get());
    }
    HRESULT Save(IStorage* storage, BOOL isSameAsLoaded) override
    {
        ComPtr<IStream> stream;
        const HRESULT result = storage ? storage->CreateStream(kContents, stream.Receive()) : E_POINTER;
        return FAILED(result) ? result : Save(stream.Get(), isSameAsLoaded);
    }
    HRESULT SaveCompleted(IStorage*) override { return S_OK; }
    HRESULT HandsOffStorage() override { return S_OK; } // nothing is held

    HRESULT Load(const void* memory, ULONG size) override
    {
        if (!memory)
            return E_POINTER;
        const auto* bytes = static_cast<const std::byte*>(memory);
        ComPtr<ByteStream> stream;
        // Attach takes over the reference with which the new object starts, so none is left over
        // when `stream` goes out of scope.
        stream.Attach(new ByteStream({bytes, bytes + size}));
        return Load(stream.Get());
    }
    HRESULT Save(void* memory, BOOL clearDirty, ULONG size) override
    {
        ComPtr<ByteStream> stream;
        stream.Attach(new ByteStream);
        if (!memory)
            return E_POINTER;
        if (const HRESULT result = Save(stream.Get(), clearDirty); FAILED(result))
            return result;
        // The properties are written to a stream of our own first, so the host's memory stays
        // untouched when it is too small. GetSizeMax tells the host how much is needed.
        if (stream->Bytes().size() > size)
            return E_INVALIDARG;
        std::ranges::copy(stream->Bytes(), static_cast<std::byte*>(memory));
        return S_OK;
    }
    HRESULT GetSizeMax(ULONG* size) override
    {
        if (!size)
            return E_POINTER;
        *size = static_cast<ULONG>(sizeof *size + GetStored().size() * sizeof(WCHAR));
        return S_OK;
    }

    // --- Events ---

    HRESULT FindConnectionPoint(const GUID& iid, IConnectionPoint** point) override
    {
        if (!point)
            return E_POINTER;
        *point = nullptr;
        // A host may ask for the control's own event interface or simply for IDispatch; both lead
        // to the same connection point.
        if (iid != mControl.mEventsId && iid != IID_IDispatch)
            return CONNECT_E_NOCONNECTION;
        *point = this;
        // The pointer handed out is a reference of its own, which the host releases.
        AddRef();
        return S_OK;
    }
    HRESULT GetConnectionInterface(GUID* iid) override
    {
        if (!iid)
            return E_POINTER;
        *iid = mControl.mEventsId;
        return S_OK;
    }
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override
    {
        if (!sink || !cookie)
            return E_POINTER;
        // FireEvent reaches listeners through Invoke, so a sink without IDispatch cannot be
        // accepted.
        ComPtr<IDispatch> listener = ComPtr(sink).As<IDispatch>();
        if (!listener)
            return E_NOINTERFACE;
        *cookie = ++mControl.mLastCookie;
        mControl.mSinks.emplace_back(*cookie, std::move(listener));
        return S_OK;
    }
    HRESULT Unadvise(DWORD cookie) override
    {
        // Cookies are counted up and not taken from the place in the list, so removing one
        // listener leaves the cookies of the others valid.
        const auto removed =
            std::erase_if(mControl.mSinks, [cookie](const auto& sink) { return sink.first == cookie; });
        return removed ? S_OK : CONNECT_E_NOCONNECTION;
    }

private:
    std::u16string GetStored() const
    {
        // A new exchange without stored text is in saving mode, so DoPropExchange fills it with
        // the current values.
        TextExchange exchange;
        mControl.DoPropExchange(&exchange);
        return exchange.GetStored();
    }
    HRESULT Exchange(IPropertyBag* bag, bool loading)
    {
        if (!bag)
            return E_POINTER;
        BagExchange exchange(bag, loading);
        mControl.DoPropExchange(&exchange);
        return S_OK;
    }
};

COleControl::COleControl(const GUID& classId, const GUID& eventsId)
    : mClassId(classId)
    , mEventsId(eventsId)
    , mInterfaces(std::make_unique<Interfaces>(*this))
{
}

// Stands here and not in the class, because deleting the Interfaces object needs its full
// definition.
COleControl::~COleControl() = default;

HRESULT COleControl::ExternalQueryInterface(const GUID& iid, void** object)
{
    if (!object)
        return E_POINTER;
    *object = mInterfaces->Find(iid);
    // A derived control can add interfaces through the hook but cannot replace those that Find
    // knows. The reference is added below for both, so the hook must not add one itself.
    if (!*object)
        *object = GetInterfaceHook(iid);
    if (!*object)
        return E_NOINTERFACE;
    ExternalAddRef();
    return S_OK;
}

ULONG COleControl::ExternalAddRef()
{
    return ++mUsers;
}

ULONG COleControl::ExternalRelease()
{
    const ULONG left = --mUsers;
    if (left == 0) {
        // Handlers that run while the window is destroyed may add and release a reference. Without this one, the
        // control would be deleted twice.
        mUsers = 1;
        // The window goes before the object, while overrides in derived classes can still handle
        // its last messages; inside the destructor they would no longer be called.
        DestroyWindow();
        delete this;
    }
    // The object may be gone by now, so only the local copy of the count can be used.
    return left;
}

ComPtr<ITypeInfo> COleControl::DescribeMembers() const
{
    // Without a description, GetTypeInfoCount reports 0 and GetTypeInfo returns E_NOTIMPL until a
    // derived control overrides this.
    return {};
}

HWND COleControl::GetSiteWindow() const
{
    HWND window = 0;
    // A site that does not offer IOleInPlaceSite leaves the result 0, and DoVerb then falls back
    // on the parent it was given.
    if (const auto place = mSite.As<IOleInPlaceSite>())
        place->GetWindow(&window);
    return window;
}

void COleControl::FireEvent(DISPID event, std::span<VARIANT> arguments)
{
    // A listener may release the control in its handler, and this reference keeps it until all
    // listeners were called.
    const ComPtr<IDispatch> alive(mInterfaces.get());
    // DISPPARAMS expects the last argument first, so the arguments 1, 2, 3 are passed as 3, 2, 1.
    // The copies are shallow and are not cleared, so whatever they refer to stays with the caller.
    std::vector<VARIANT> reversed(arguments.rbegin(), arguments.rend());
    // A handler may call Advise or Unadvise, which would invalidate a loop over mSinks itself.
    // With the copy, a listener removed during the event still gets this event, and a new one gets
    // the next.
    const auto sinks = mSinks;
    for (const auto& [cookie, sink] : sinks) {
        DISPPARAMS parameters{.rgvarg = reversed.data(), .cArgs = static_cast<UINT>(reversed.size())};
        sink->Invoke(event, IID_NULL, 0, DISPATCH_METHOD, &parameters, nullptr, nullptr, nullptr);
    }
}

// --- Size and picture -----------------------------------------------------------------------------------------------

CSize COleControl::GetControlSize() const
{
    // The window's real size counts once there is one; before that the extent is converted.
    return m_hWnd ? ClientRect().Size() : CSize(HimetricToPixels(mExtent.cx), HimetricToPixels(mExtent.cy));
}

BOOL COleControl::OnSetExtent(const SIZE* size)
{
    // Only stores the size. The window is moved by SetObjectRects, so an override that still wants
    // the extent kept must call this.
    mExtent = *size;
    return TRUE;
}

void COleControl::OnDraw(CDC* dc, const CRect& bounds, const CRect&)
{
    dc->FillRect(bounds, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
}

void COleControl::OnPaint()
{
    CPaintDC dc(this);
    // The second rectangle is the part that needs painting, and the first is the whole client
    // area.
    OnDraw(&dc, ClientRect(), dc.m_ps.rcPaint);
}

BOOL COleControl::OnEraseBkgnd(CDC*)
{
    // An override of OnDraw must therefore cover its whole bounds, or old pixels stay visible.
    return TRUE; // OnDraw fills everything
}

// --- Properties -----------------------------------------------------------------------------------------------------

void COleControl::DoPropExchange(CPropExchange* exchange)
{
    ExchangeStockProps(exchange);
}

BOOL COleControl::ExchangeVersion(CPropExchange* exchange, DWORD version)
{
    // The control's own version serves as both value and default. A control of version 3 accepts
    // properties of version 2 and gets FALSE for those of version 4; when saving, it writes 3.
    auto stored = static_cast<LONG>(version);
    PX_Long(exchange, u"_Version", stored, stored);
    exchange->mVersion = static_cast<DWORD>(stored);
    // Properties of a later version may mean something else.
    return exchange->mVersion <= version;
}

void COleControl::ExchangeStockProps(CPropExchange* exchange)
{
    // The exchange works on a copy, so OnSetExtent gets width and height together and only if one
    // of them changed. The current extent is the default, so InitNew leaves it as it is, and
    // saving never triggers the call.
    SIZE size = mExtent;
    PX_Long(exchange, u"_ExtentX", size.cx, size.cx);
    PX_Long(exchange, u"_ExtentY", size.cy, size.cy);
    if (size != mExtent)
        OnSetExtent(&size);
}

// --- Module ---------------------------------------------------------------------------------------------------------

COleObjectFactory::COleObjectFactory(const GUID& classId, Maker make, const WCHAR* progId, const WCHAR* name)
    : mClassId(classId)
    , mMake(make)
    , mProgId(progId)
    , mName(name)
{
}

BOOL COleObjectFactory::UpdateRegistry(BOOL enter)
{
    if (!enter)
        return UnregisterComClass(mClassId);
    // The function captures `make` by value, so it does not depend on the factory object when a
    // control is created later.
    RegisterComClass({mClassId, mProgId, mName, [make = mMake](const GUID& iid, void** object) {
                          COleControl* control = make();
                          const HRESULT result = control->ExternalQueryInterface(iid, object);
                          // Gives up the reference with which the control starts, leaving the one
                          // that the query added for the caller. If the query failed, this was the
                          // last one and the control deletes itself.
                          control->ExternalRelease();
                          return result;
                      }});
    return TRUE;
}

BOOL COleControlModule::InitInstance()
{
    // The classes are registered before the base class starts up, so controls can already be
    // created during that time. One failure ends the start.
    for (const auto& factory : mFactories)
        if (!factory->UpdateRegistry(TRUE))
            return FALSE;
    return CWinApp::InitInstance();
}

int COleControlModule::ExitInstance()
{
    // Classes are withdrawn before the base class shuts down, so no new control is created from
    // them during that time.
    for (const auto& factory : mFactories)
        factory->UpdateRegistry(FALSE);
    return CWinApp::ExitInstance();
}

} // namespace platform
