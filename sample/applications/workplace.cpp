/*
 * Hands the desk's Start and Answer to the demonstration, with one Workplace behind both.
 */
#include "sample/applications/workplace/workplace.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Workplace workplace;
    RunDemonstration([&workplace] { return workplace.Start(); },
                     [&workplace](const S_Event& event, Commands& commands) { workplace.Answer(event, commands); });
}
