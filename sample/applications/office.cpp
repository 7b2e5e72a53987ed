/*
 * Runs the office demonstration: both functions given to RunDemonstration work on the same Office
 * object.
 */
#include "sample/applications/office/office.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Office office;
    RunDemonstration([&office] { return office.Start(); },
                     [&office](const S_Event& event, Commands& commands) { office.Answer(event, commands); });
}
