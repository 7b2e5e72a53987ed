// Pages with the properties of objects, which a host shows in its own window.
#include "platform/com/stream.h"
#include "platform/framework/property_page.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

class SamplePage : public COlePropertyPage
{
public:
    using COlePropertyPage::COlePropertyPage;
    using COlePropertyPage::Objects;
    using COlePropertyPage::Window;
};

TEST(PropertyPages, AreShownInTheWindowOfTheirHost)
{
    const TestStage stage(true);
    const HWND host = CreateWindow(nullptr, u"Host", WS_POPUP | WS_VISIBLE, 0, 0, 300, 200, 0, 0, 0, nullptr);
    const DialogTemplate dialog{.title = {u"General", u"General", u"General", u"General", u"General"},
                                .style = WS_CHILD,
                                .width = 80,
                                .height = 40};
    ComPtr<SamplePage> page;
    page.Attach(new SamplePage(dialog));
    EXPECT_EQ(page->Show(SW_SHOW), E_FAIL) << "there is no window yet";
    EXPECT_EQ(page->Activate(host, nullptr, FALSE), E_POINTER);

    const RECT first{10, 20, 110, 70}, second{0, 0, 50, 60};
    ASSERT_EQ(page->Activate(host, &first, FALSE), S_OK);
    const HWND window = page->Window();
    RECT rect;
    GetWindowRect(window, &rect);
    EXPECT_EQ(rect, first);
    EXPECT_EQ(GetParent(window), host);
    EXPECT_EQ(page->Activate(host, &second, FALSE), S_OK);
    EXPECT_EQ(page->Window(), window) << "it is the same window in another place";
    EXPECT_EQ(page->Show(SW_SHOW), S_OK);
    EXPECT_TRUE(IsWindowVisible(window));
    EXPECT_EQ(page->Show(SW_HIDE), S_OK);
    EXPECT_FALSE(IsWindowVisible(window));
    EXPECT_EQ(page->Move(nullptr), E_POINTER);
    EXPECT_EQ(page->Move(&first), S_OK);
    GetWindowRect(window, &rect);
    EXPECT_EQ(rect, first);

    PROPPAGEINFO info;
    EXPECT_EQ(page->GetPageInfo(nullptr), E_POINTER);
    ASSERT_EQ(page->GetPageInfo(&info), S_OK);
    EXPECT_EQ(info.title, u"General");
    EXPECT_EQ(info.size, (SIZE{160, 80})) << "the size is in pixels, not in dialog units";

    ComPtr<IUnknown> object;
    object.Attach(new ByteStream);
    IUnknown* objects[] = {object.Get(), object.Get()};
    EXPECT_EQ(page->SetObjects(1, nullptr), E_POINTER);
    EXPECT_EQ(page->SetObjects(2, objects), S_OK);
    EXPECT_EQ(page->Objects().size(), 2u);
    EXPECT_EQ(page->SetObjects(0, nullptr), S_OK);
    EXPECT_TRUE(page->Objects().empty());
    EXPECT_EQ(page->Deactivate(), S_OK);
    EXPECT_FALSE(IsWindow(window));
}

} // namespace
} // namespace platform
