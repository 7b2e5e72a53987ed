// A control in the window of a host: its properties, members, events and end.
#include "platform/framework/control.h"
#include "platform/framework/control_host.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

// Takes a small control, Greeter, through its life in a ControlHost: made by a factory of the
// module, given a property, painted, resized, called, heard and ended in two different orders. The
// module must be initialised before the host can find the class by name. Greeter keeps sLast and
// sEnds as statics, so the test can still ask about the control when the object is gone.
const GUID kClass{0xC0471101};
const GUID kEvents{0xC0471102};

class Greeter : public COleControl
{
public:
    Greeter()
        : COleControl(kClass, kEvents)
    {
        sLast = this;
        AddMember({0x10001, u"Call", DISPATCH_METHOD, {VT_BSTR}, [this](std::span<VARIANT> arguments, VARIANT* result) {
                       const std::u16string name(BstrView(arguments[0].bstrVal));
                       Variant(mGreeting + name).MoveTo(result);
                       Variant text(name);
                       VARIANT reference;
                       reference.vt = VT_BSTR | VT_BYREF;
                       // The listener gets a reference to the string in "text", which lives until
                       // FireEvent has returned.
                       reference.pbstrVal = &text.bstrVal;
                       VARIANT values[] = {reference, Variant(static_cast<LONG>(name.size()))};
                       FireEvent(2, values);
                       return S_OK;
                   }});
    }
    // Null in sLast thus tells the test that the last reference was released.
    ~Greeter() override { sLast = nullptr; }

    void DoPropExchange(CPropExchange* exchange) override
    {
        // The version comes first, then the properties of the base class, then those of this one.
        EXPECT_TRUE(ExchangeVersion(exchange, 0x10000));
        COleControl::DoPropExchange(exchange);
        PX_String(exchange, u"GREETING", mGreeting, u"Hello ");
        PX_Long(exchange, u"COUNT", mCount, 7);
    }
    int OnCreate(CREATESTRUCT* create) override
    {
        mAround = GetSiteWindow();
        return COleControl::OnCreate(create);
    }
    void OnDestroy() override
    {
        sEnds++;
        const ComPtr<IOleClientSite> site(GetClientSite());
        COleControl::OnDestroy();
    }
    void OnDraw(CDC* dc, const CRect& bounds, const CRect&) override { dc->FillSolidRect(bounds, RGB(0, 0, 255)); }
    BOOL OnSetExtent(const SIZE* size) override
    {
        // The size arrives in hundredths of a millimetre, while the test compares pixels.
        mWidth = HimetricToPixels(size->cx);
        return COleControl::OnSetExtent(size);
    }

    using COleControl::FireEvent;

    static inline Greeter* sLast = nullptr;
    static inline int sEnds = 0;
    std::u16string mGreeting;
    // Starts at 0, so the 7 that the test finds can only come from the default in DoPropExchange.
    LONG mCount = 0;
    HWND mAround = 0;
    int mWidth = 0;
};

TEST(Control, IsShownInTheWindowOfItsHost)
{
    const TestStage stage;
    Greeter::sEnds = 0;
    COleControlModule module;
    module.AddFactory(std::make_unique<COleObjectFactory>(
        kClass, [] { return static_cast<COleControl*>(new Greeter); }, u"SAMPLE.Greeter.1", u"Greeter"));
    ControlHost host;
    const HWND window = CreateWindow(nullptr, u"Host", WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, 0, 0, 0, nullptr);
    EXPECT_EQ(host.Show(u"SAMPLE.Greeter.1", window, {0, 0, 100, 50}), CO_E_CLASSSTRING) << "the module sleeps";
    ASSERT_TRUE(module.InitInstance());

    std::u16string heard;
    // Set before there is a control, and in other letter case than GREETING; the answer below
    // shows that it arrives.
    host.SetProperty(u"greeting", u"Good morning ");
    host.OnEvent([&](DISPID event, std::span<VARIANT> arguments) {
        EXPECT_EQ(event, 2);
        Variant text;
        // Follows the reference in the first argument and copies the string itself.
        VariantCopyInd(&text, &arguments[0]);
        heard = text.Text();
        // Holds for each name the test uses while the host listens: "Anna" and "Bert" both have
        // four letters.
        EXPECT_EQ(arguments[1].lVal, 4);
    });
    ASSERT_EQ(host.Show(u"SAMPLE.Greeter.1", window, {10, 10, 110, 60}), S_OK);
    Greeter* control = Greeter::sLast;
    EXPECT_EQ(control->mAround, window);
    EXPECT_EQ(control->mCount, 7);
    EXPECT_EQ(control->mWidth, 100);
    // Lets the control paint before a pixel inside it is read.
    Screen().Run();
    EXPECT_EQ(Screen().Pixel({20, 20}), RGB(0, 0, 255));
    host.Move({0, 0, 200, 100});
    EXPECT_EQ(control->mWidth, 200);
    EXPECT_EQ(control->GetControlSize(), CSize(200, 100));

    Variant answer;
    EXPECT_EQ(host.Invoke(0x10001, u"Anna", &answer), S_OK);
    EXPECT_EQ(answer.Text(), u"Good morning Anna");
    EXPECT_EQ(heard, u"Anna");
    EXPECT_EQ(host.Invoke(99, u"", &answer), DISP_E_MEMBERNOTFOUND);

    // The host may destroy the window first. The control then still exists for those who hold references to it.
    DestroyWindow(window);
    EXPECT_EQ(Greeter::sEnds, 1);
    EXPECT_EQ(host.Window(), 0u);
    // Only the window is gone; the host still holds the control, so calls reach it.
    EXPECT_EQ(host.Invoke(0x10001, u"Bert", &answer), S_OK);
    host.Close();
    EXPECT_EQ(Greeter::sLast, nullptr);
    EXPECT_EQ(host.Invoke(0x10001, u"nobody", &answer), E_POINTER);

    // A script may hold the control longer than its host.
    const HWND next = CreateWindow(nullptr, u"Host", WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, 0, 0, 0, nullptr);
    ASSERT_EQ(host.Show(u"SAMPLE.Greeter.1", next, {10, 10, 110, 60}), S_OK);
    // This reference keeps the control alive through Close, which takes away only its window and
    // its listener.
    ComPtr<IOleObject> held(host.Object());
    host.Close();
    EXPECT_EQ(GetWindow(next, GW_CHILD), 0u);
    heard.clear();
    VARIANT values[] = {Variant(u"late"), Variant(LONG{4})};
    Greeter::sLast->FireEvent(2, values);
    EXPECT_EQ(heard, u"");
    // Releases the last reference, and only now does the destructor run.
    held = {};
    EXPECT_EQ(Greeter::sLast, nullptr);
    module.ExitInstance();
}

} // namespace
} // namespace platform
