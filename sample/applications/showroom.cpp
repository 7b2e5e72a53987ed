// A server that sells cars.

#include "sample/applications/showroom/showroom.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Showroom showroom;
    // Both callbacks refer to the same showroom, so the choices made in one answer are there in
    // the next.
    RunDemonstration([&showroom] { return showroom.Start(); },
                     [&showroom](const S_Event& event, Commands& commands) { showroom.Answer(event, commands); });
}
