#include "control/control_module.h"

#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "comm/commands.h"
#include "forms/windows/inner_form.h"
#include "graphics/drawing/fonts.h"
#include "odbc/sql_requests.h"
#include "resources/pictures.h"
#include "resources/texts/connection.h"
#include "resources/texts/tools.h"
#include "services/local_log.h"

#include "platform/com/storage.h"
#include "platform/controls/controls.h"
#include "platform/controls/static.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/message_box.h"
#include "platform/framework/property_page.h"
#include "platform/system/errors.h"
#include "platform/system/system_values.h"

#include <cwchar>

namespace client {

namespace {

constexpr GUID kControlMembers{0x5B2D7A11, 0x91C4, 0x4E3B, {0xA6, 0x0F, 0x3C, 0x71, 0xD8, 0x2E, 0x94, 0x5D}};
constexpr GUID kControlEvents{0x5B2D7A12, 0x91C4, 0x4E3B, {0xA6, 0x0F, 0x3C, 0x71, 0xD8, 0x2E, 0x94, 0x5D}};
constexpr DWORD kPropertyVersion = 0x10000;

CQuarnDeskFrontApp* gApplication = nullptr;

constexpr int kAboutIcon = 100;
constexpr DialogItem kAboutItems[] = {
    {kAboutIcon, WC_STATIC, SS_ICON, 10, 8, 22, 20, {}},
    {-1, WC_STATIC, 0, 40, 13, 150, 10, {u"QuarnDeskFront Control, Version 1.0"}},
    {IDOK, WC_BUTTON, WS_TABSTOP | 1, 75, 38, 50, 14, {u"OK"}},
};
const DialogTemplate kAbout{.title = {u"QuarnDeskFront"}, .width = 200, .height = 60, .items = kAboutItems};

LRESULT RunAboutBox(HWND dialog, UINT message, WPARAM wParam, LPARAM)
{
    if (message == WM_COMMAND)
        return EndDialog(dialog, static_cast<LONG_PTR>(wParam));
    if (message != WM_INITDIALOG)
        return FALSE;
    SendDlgItemMessage(
        dialog, kAboutIcon, STM_SETICON,
        LoadImage(0, kProgramIcon, IMAGE_ICON, GetSystemMetrics(SM_CXICON), GetSystemMetrics(SM_CYICON), 0), 0);
    return TRUE;
}

// The page is empty, but hosts expect one.
const DialogTemplate kGeneralPage{.title = texts::kGeneral, .style = WS_CHILD | DS_CONTROL, .width = 250, .height = 62};

class PropertyPageFactory final : public COleObjectFactory
{
public:
    PropertyPageFactory()
        : COleObjectFactory(kPropertyPageClass, nullptr, kPropertyPageProgId, u"QuarnDeskFront Property Page")
    {
    }
    BOOL UpdateRegistry(BOOL enter) override
    {
        if (!enter)
            return UnregisterComClass(kPropertyPageClass);
        RegisterComClass({kPropertyPageClass, kPropertyPageProgId, u"QuarnDeskFront Property Page",
                          [](const GUID& iid, void** object) {
                              ComPtr<COlePropertyPage> page;
                              page.Attach(new COlePropertyPage(kGeneralPage));
                              return page->QueryInterface(iid, object);
                          }});
        return TRUE;
    }
};

} // namespace

ComPtr<ITypeLib> DescribeControl()
{
    return MakeTypeLibrary(
        kControlTypes,
        {{.id = kControlMembers,
          .members = {{DISPID_ABOUTBOX, u"AboutBox"},
                      {kCallMember, u"Call", u"Pass simple expression to Quarn.Mendro.", {u"InvokeBuffer_"}},
                      {kGetEventDataMember, u"GetEventData", u"Read data for Quarn.Mendro event."}},
          .texts = {u"_DQuarnDeskFront", u"Dispatch-Schnittstelle für QuarnDeskFront Control"}},
         {.id = kControlEvents,
          .members = {{kOnEvent, u"OnEvent", u"Signals Quarn.Mendro event to control.", {u"bstr_"}}},
          .texts = {u"_DQuarnDeskFrontEvents", u"Ereignisschnittstelle für QuarnDeskFront Control"}},
         {.id = kControlClass, .texts = {u"QuarnDeskFront", u"QuarnDeskFront Control"}}},
        {u"QuarnDeskFrontLib", u"QuarnDeskFront-ActiveX-Control", u"QuarnDeskFront.hlp"});
}

// Tells hosts that the control can be used by untrusted callers and with untrusted data.
class CQuarnDeskFrontCtrl::Safety : public ControlPart<IObjectSafety>
{
public:
    using ControlPart::ControlPart;

    HRESULT GetInterfaceSafetyOptions(const GUID& iid, DWORD* supported, DWORD* enabled) override
    {
        if (!supported || !enabled)
            return E_POINTER;
        *supported = kForCallers | kForData;
        *enabled = OptionOf(iid);
        return *enabled ? S_OK : E_NOINTERFACE;
    }

    HRESULT SetInterfaceSafetyOptions(const GUID& iid, DWORD mask, DWORD enabled) override
    {
        if (!mask && !enabled)
            return S_OK;
        const DWORD option = OptionOf(iid);
        return option && mask == option && enabled == option ? S_OK : E_FAIL;
    }

private:
    static constexpr DWORD kForCallers = 1;
    static constexpr DWORD kForData = 2;

    DWORD OptionOf(const GUID& iid)
    {
        void* object = nullptr;
        if (FAILED(mControl.ExternalQueryInterface(iid, &object)))
            return 0;
        mControl.ExternalRelease();
        if (iid == IID_IDispatch)
            return kForCallers;
        constexpr GUID kStores[] = {IPersistPropertyBag::IID, IPersistStreamInit::IID, IPersistStorage::IID,
                                    IPersistMemory::IID};
        return std::ranges::count(kStores, iid) ? kForData : 0;
    }
};

class CQuarnDeskFrontCtrl::Pages : public ControlPart<ISpecifyPropertyPages>
{
public:
    using ControlPart::ControlPart;

    HRESULT GetPages(std::vector<GUID>* pages) override
    {
        if (!pages)
            return E_POINTER;
        *pages = {kPropertyPageClass};
        return S_OK;
    }
};

// --- Application ----------------------------------------------------------------------------------------------------

CQuarnDeskFrontApp::CQuarnDeskFrontApp()
{
    gApplication = this;
    AddFactory(std::make_unique<COleObjectFactory>(
        kControlClass, [] { return static_cast<COleControl*>(new CQuarnDeskFrontCtrl); }, kControlProgId,
        u"QuarnDeskFront Control"));
    AddFactory(std::make_unique<PropertyPageFactory>());
}

CQuarnDeskFrontApp::~CQuarnDeskFrontApp()
{
    CloseDatabases();
    gApplication = nullptr;
}

CQuarnDeskFrontApp* CQuarnDeskFrontApp::Current()
{
    return gApplication;
}

bool CQuarnDeskFrontApp::IsGuest()
{
    return gApplication && !gApplication->m_pMainWnd;
}

BOOL CQuarnDeskFrontApp::InitInstance()
{
    if (!COleControlModule::InitInstance())
        return FALSE;
    RegisterAll();
    SetMessageHandler(MessageBoxOrLog);
    return TRUE;
}

BOOL CQuarnDeskFrontApp::PreTranslateMessage(MSG* message)
{
    return mFrame ? mFrame->FilterMessage(*message) : COleControlModule::PreTranslateMessage(message);
}

void CQuarnDeskFrontApp::DismissFrame(std::unique_ptr<C_OCXMainFrame> frame)
{
    constexpr UINT kPeriod = 100;
    mFrame = nullptr;
    if (!frame->IsAtWork())
        return;
    frame->Leave();
    mLeftFrames.push_back(std::move(frame));
    SetTimer(0, 0, kPeriod, DeleteLeftFrames);
}

void CQuarnDeskFrontApp::DeleteLeftFrames(HWND, UINT, UINT_PTR timer, DWORD)
{
    if (gApplication)
        std::erase_if(gApplication->mLeftFrames, [](const auto& frame) { return !frame->IsAtWork(); });
    if (!gApplication || gApplication->mLeftFrames.empty())
        KillTimer(0, timer);
}

void CQuarnDeskFrontApp::FireOnEvent(const C_StringU& text)
{
    mEventData = text;
    if (!mControl)
        return;
    Variant copy(text.GetText());
    VARIANT argument;
    argument.vt = VT_BSTR | VT_BYREF;
    argument.pbstrVal = &copy.bstrVal;
    mControl->FireEvent(kOnEvent, {&argument, 1});
}

// --- Control --------------------------------------------------------------------------------------------------------

CQuarnDeskFrontCtrl::CQuarnDeskFrontCtrl()
    : COleControl(kControlClass, kControlEvents)
    , mSafety(std::make_unique<Safety>(*this))
    , mPages(std::make_unique<Pages>(*this))
{
    AddMember({DISPID_ABOUTBOX, u"AboutBox", DISPATCH_METHOD, {}, [this](std::span<VARIANT>, VARIANT*) {
                   AboutBox();
                   return S_OK;
               }});
    AddMember({kCallMember, u"Call", DISPATCH_METHOD, {VT_BSTR}, [this](std::span<VARIANT> arguments, VARIANT* result) {
                   const bool sent = Call(C_StringU(BstrView(arguments[0].bstrVal)));
                   if (result)
                       Variant(sent ? u"1" : u"0").MoveTo(result);
                   return S_OK;
               }});
    AddMember({kGetEventDataMember, u"GetEventData", DISPATCH_METHOD, {}, [](std::span<VARIANT>, VARIANT* result) {
                   if (result && gApplication)
                       Variant(gApplication->GetEventData().GetText()).MoveTo(result);
                   return S_OK;
               }});
    if (!gApplication)
        return;
    gApplication->SetControl(this);
    if (!gApplication->GetFrame()) {
        mFrame = std::make_unique<C_OCXMainFrame>();
        gApplication->SetFrame(mFrame.get());
    }
}

CQuarnDeskFrontCtrl::~CQuarnDeskFrontCtrl()
{
    if (!gApplication)
        return;
    gApplication->ForgetControl(this);
    if (mFrame)
        gApplication->SetFrame(nullptr);
}

void* CQuarnDeskFrontCtrl::GetInterfaceHook(const GUID& iid)
{
    if (iid == IObjectSafety::IID)
        return static_cast<IObjectSafety*>(mSafety.get());
    return iid == ISpecifyPropertyPages::IID ? static_cast<ISpecifyPropertyPages*>(mPages.get()) : nullptr;
}

int CQuarnDeskFrontCtrl::OnCreate(CREATESTRUCT* create)
{
    if (COleControl::OnCreate(create) == -1)
        return -1;
    if (!mFrame)
        return 0;
    // The host's message loop does not know the client's relays and shortcuts, so a hook passes the messages to them.
    mHook = SetWindowsHookEx(WH_GETMESSAGE, OnMessageTaken, 0, GetCurrentThreadId());
    if (mFrame->CreateFrame(m_hWnd))
        mFrame->PostMessage(kStartClientMessage);
    return 0;
}

LRESULT CQuarnDeskFrontCtrl::OnMessageTaken(int code, WPARAM removed, LPARAM parameter)
{
    auto* message = reinterpret_cast<MSG*>(parameter);
    if (code >= 0 && removed == PM_REMOVE && gApplication && gApplication->PreTranslateMessage(message)) {
        message->message = WM_NULL;
        message->wParam = 0;
        message->lParam = 0;
    }
    return CallNextHookEx(0, code, removed, parameter);
}

void CQuarnDeskFrontCtrl::OnDestroy()
{
    if (mFrame) {
        UnhookWindowsHookEx(std::exchange(mHook, HHOOK{0}));
        // The next control of this process can have a connection again.
        if (gApplication)
            gApplication->DismissFrame(std::move(mFrame));
        mFrame.reset();
    }
    COleControl::OnDestroy();
}

void CQuarnDeskFrontCtrl::OnDraw(CDC* dc, const CRect& bounds, const CRect&)
{
    // A control with a connection will soon be covered by a form.
    dc->FillSolidRect(bounds, mFrame ? GetSysColor(COLOR_BTNFACE) : mBackground);
    const C_DeskFrontController* controller = mFrame ? mFrame->GetController() : nullptr;
    if (!controller || !controller->IsWaiting() || controller->GetForms().GetCount() > 0)
        return;
    constexpr int kMargin = 20;
    const S_StartParameters& start = mFrame->GetStartParameters();
    C_StringU text;
    text.Format(texts::kConnecting.ForThread(), start.host.GetText(), start.port);
    RECT place{bounds.left + kMargin, bounds.top + kMargin, bounds.right, bounds.bottom};
    dc->SetBkMode(TRANSPARENT);
    dc->SelectObject(GetDefaultFont());
    dc->DrawText(text.GetView(), &place, DT_LEFT);
}

namespace {

// The form may be in another control of this process.
void FillWithForm(HWND control, int width, int height)
{
    if (const HWND form = C_Fe_OCXForm::GetCurrentWindow(); IsChild(control, form))
        MoveWindow(form, 0, 0, width, height, TRUE);
}

} // namespace

ComPtr<ITypeInfo> CQuarnDeskFrontCtrl::DescribeMembers() const
{
    ComPtr<ITypeInfo> members;
    DescribeControl()->GetTypeInfoOfGuid(kControlMembers, members.Receive());
    return members;
}

BOOL CQuarnDeskFrontCtrl::OnSetExtent(const SIZE* size)
{
    FillWithForm(m_hWnd, HimetricToPixels(size->cx), HimetricToPixels(size->cy));
    return COleControl::OnSetExtent(size);
}

void CQuarnDeskFrontCtrl::OnSize(UINT type, int cx, int cy)
{
    COleControl::OnSize(type, cx, cy);
    FillWithForm(m_hWnd, cx, cy);
}

// The host knows only the control, and the form knows which of its elements gets the keyboard.
void CQuarnDeskFrontCtrl::OnSetFocus(CWnd* former)
{
    COleControl::OnSetFocus(former);
    if (const HWND form = C_Fe_OCXForm::GetCurrentWindow(); platform::IsChild(m_hWnd, form))
        platform::SetFocus(form);
}

LRESULT CQuarnDeskFrontCtrl::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == C_Fe_OCXForm::kTitleMessage) {
        if (gApplication && gApplication->m_pMainWnd)
            gApplication->m_pMainWnd->SetWindowText(reinterpret_cast<const WCHAR*>(lParam));
        return 0;
    }
    if (message != C_Fe_OCXForm::kSizeMessage)
        return COleControl::WindowProc(message, wParam, lParam);
    const ComPtr<IOleClientSite> site(GetClientSite());
    const RECT wish{0, 0, static_cast<LONG>(wParam), static_cast<LONG>(lParam)};
    // Other hosts don't expect an empty size.
    const bool isForHost = !IsRectEmpty(&wish) || !CQuarnDeskFrontApp::IsGuest();
    if (const auto place = site.As<IOleInPlaceSite>(); place && isForHost)
        place->OnPosRectChange(&wish);
    return 0;
}

void CQuarnDeskFrontCtrl::SetBackground(const std::u16string& text)
{
    if (!text.starts_with(u'#'))
        return;
    uint32_t rgb = 0;
    for (const char16_t digit : std::u16string_view(text).substr(1)) {
        const char16_t lower = digit | 0x20;
        const bool isLetter = lower >= u'a' && lower <= u'f';
        if (!isLetter && (digit < u'0' || digit > u'9'))
            break;
        rgb = rgb << 4 | static_cast<uint32_t>(isLetter ? lower - u'a' + 10 : digit - u'0');
    }
    mBackground = RGB(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF);
}

void CQuarnDeskFrontCtrl::DoPropExchange(CPropExchange* exchange)
{
    ExchangeVersion(exchange, kPropertyVersion);
    COleControl::DoPropExchange(exchange);

    C_StringU colour;
    colour.Format(u"#%02X%02X%02X", GetRValue(mBackground), GetGValue(mBackground), GetBValue(mBackground));
    std::u16string text(colour.GetView());
    PX_String(exchange, u"BGCOLOR", text, text);
    SetBackground(text);
    if (!mFrame)
        return;
    text = mFrame->GetStartText().GetView();
    PX_String(exchange, u"CMDLN", text);
    mFrame->SetStartText(C_StringU(text));
    text = GetInstallationDirectory().GetView();
    PX_String(exchange, u"QUARNDIR", text);
    C_StringU folder(text);
    folder.RemoveTrailingBackslashes();
    SetInstallationDirectory(folder);
}

void CQuarnDeskFrontCtrl::AboutBox()
{
    DialogStart start;
    start.owner = m_hWnd;
    start.procedure = RunAboutBox;
    RunDialog(kAbout, start);
}

bool CQuarnDeskFrontCtrl::Call(const C_StringU& expression)
{
    C_DeskFrontController* controller = mFrame ? mFrame->GetController() : nullptr;
    C_Buffer* buffer = controller && controller->IsConnected() ? controller->GetComBufferWhenFree() : nullptr;
    if (!buffer)
        return false;
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(COM_AXServer_Call);
    buffer->WriteStringA(expression.ToStringA());
    return true;
}

} // namespace client
