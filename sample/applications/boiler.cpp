// A server for a room with a boiler.
#include "sample/applications/boiler/boiler.h"
#include "sample/demonstration.h"

int main()
{
    sample::Boiler boiler;
    sample::RunDemonstration(
        [&boiler] { return boiler.Start(); },
        [&boiler](const sample::S_Event& event, sample::Commands& commands) { boiler.Answer(event, commands); });
}
