// Components that stand on a form.

#include "tests/client_run.h"

#include "sample/applications/boiler/boiler.h"
#include "sample/elements/component.h"

#include "platform/com/libraries.h"

#include <gtest/gtest.h>

using namespace client;

namespace components_test {

// The component lives in a child window of the element's window, so its size has to follow when
// the server moves the element, and focus given to the element has to go on to it.
TEST(Components, FillTheirElementAndGetItsKeys)
{
    constexpr char kGauge[] = "{6A1D5E10-3C7F-4B52-9E21-0C5A7B114201}";
    const TestStage stage;
    sample::Component gauge(200, kGauge, 400);
    gauge.At(10, 10, 120, 100);
    gauge.Library(sample::Boiler::FindComponent("gauge"));
    const sample::Server server(sample::Commands().Show(sample::Form(100, "Boiler").Size(400, 300).Add(gauge)));
    ClientRun run(server);
    const HWND element = run.WindowOf(200), component = GetWindow(element, GW_CHILD);
    ASSERT_TRUE(component);
    // The element grows from 120 by 100 to 200 by 150 at the same place.
    run.Take(sample::Update(100).Place(200, 10, 10, 200, 150));
    Screen().Run();
    RECT outer, inner;
    GetClientRect(element, &outer);
    GetWindowRect(component, &inner);
    // A client rectangle starts at 0, so its right and bottom are the width and height. The window
    // rectangle is in screen coordinates and needs the differences.
    EXPECT_EQ(inner.right - inner.left, outer.right);
    EXPECT_EQ(inner.bottom - inner.top, outer.bottom);
    platform::SetFocus(element);
    EXPECT_EQ(GetFocus(), component);
    CWnd part;
    part.CreateEx(0, nullptr, u"", WS_CHILD | WS_VISIBLE, 0, 0, 50, 50, component, 1);
    part.SetFocus();
    Screen().Click(part.m_hWnd);
    EXPECT_EQ(GetFocus(), part.m_hWnd) << "the keyboard stays where the component wants it";
}

// With the library registered, the name alone is enough to find the class. Unlike the test above,
// this form names neither a class id nor a library file.
TEST(Components, AreFoundByTheirNames)
{
    const TestStage stage;
    const std::string path = sample::Boiler::FindComponent("gauge");
    EXPECT_EQ(RegisterLibrary(std::u16string(path.begin(), path.end()).c_str()), S_OK);
    const sample::Server server(
        sample::Commands().Show(sample::Form(100, "Boiler")
                                    .Size(400, 300)
                                    .Add(sample::Component(200, "sample.gauge", 400).At(10, 10, 120, 100))));
    ClientRun run(server);
    EXPECT_TRUE(GetWindow(run.WindowOf(200), GW_CHILD));
}

} // namespace components_test
