// What the user hears.

#include "display_form.h"

#include "platform/dialog/message_box.h"

#include <X11/XKBlib.h>

namespace platform::x11_test {

TEST_F(X11, Beeps)
{
    // A second connection listens like another program would.
    Display* const display = XOpenDisplay(mServer.Name().c_str());
    int first = 0;
    ASSERT_TRUE(XkbQueryExtension(display, nullptr, &first, nullptr, nullptr, nullptr));
    XkbSelectEvents(display, XkbUseCoreKbd, XkbBellNotifyMask, XkbBellNotifyMask);
    // The server must know of the wish for bell events before Beep rings, or the event would be
    // lost.
    XSync(display, False);
    Beep(1000, 200);
    XkbEvent event{};
    EXPECT_TRUE(Until([&] { return XPending(display) > 0; }));
    // Pitch and duration arrive in hertz and milliseconds, the units of Beep.
    XNextEvent(display, &event.core);
    EXPECT_EQ(event.bell.pitch, 1000);
    EXPECT_EQ(event.bell.duration, 200);
    XCloseDisplay(display);
}

} // namespace platform::x11_test
