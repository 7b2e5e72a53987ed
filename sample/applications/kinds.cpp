/*
 * Runs the form of Kinds as a demonstration, passing each event to its Answer.
 */
#include "sample/applications/kinds/kinds.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Kinds kinds;
    RunDemonstration([&kinds] { return kinds.Start(); },
                     [&kinds](const S_Event& event, Commands& commands) { kinds.Answer(event, commands); });
}
