// A server that shows the branches of a company.

#include "sample/applications/branches/branches.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Branches branches;
    RunDemonstration([&branches] { return branches.Start(); },
                     [&branches](const S_Event& event, Commands& commands) { branches.Answer(event, commands); });
}
