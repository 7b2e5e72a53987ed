/*
 * Shows balloons through a notification service on a private X server and compares what the
 * service received. Balloons arrive some time after Show returns, so each test polls for up to
 * about five seconds.
 */
#include "display_of_test.h"
#include "notification_service.h"

#include "platform/display/x11/balloons.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace platform::x11 {

TEST(Balloons, ShowSignsAsTheyAreWhereNobodyReadsTags)
{
    const DisplayOfTest server;
    NotificationService service(server);
    // This service does not read tags, so the "<" must arrive as it is and not as an entity.
    service.TakePlainTexts();
    Balloons balloons;
    balloons.Show(1, 1, {u"Orders", u"3 < 4", 0, 1000, {}});
    for (int i = 0; i < 5000 && service.Shown().empty(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(service.Shown(), "Orders: 3 < 4");
}

TEST(Balloons, ANewOneTakesThePlaceOfTheFormerOneOfItsIcon)
{
    const DisplayOfTest server;
    const NotificationService service(server);
    Balloons balloons;
    constexpr HWND kWindow = 1;
    constexpr UINT kMail = 1, kOrders = 2;
    balloons.Show(kWindow, kMail, {u"Mail", u"one letter", 0, 1000, {}});
    balloons.Show(kWindow, kMail, {u"Mail", u"two letters", 0, 1000, {}});
    balloons.Show(kWindow, kOrders, {u"Orders", u"none", 0, 1000, {}});
    // The last balloon ends the wait. By then the second letter must have replaced the first, as
    // both have the same window and icon number.
    for (int i = 0; i < 5000 && !service.Shown().ends_with("none"); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(service.Shown(), "Mail: two letters\nOrders: none");
}

} // namespace platform::x11
