/*
 * Hands one OrderDesk to RunDemonstration, for the first commands and for every later event.
 */
#include "sample/applications/order_desk/order_desk.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    OrderDesk desk;
    RunDemonstration([&desk] { return desk.Start(); },
                     [&desk](const S_Event& event, Commands& commands) { desk.Answer(event, commands); });
}
