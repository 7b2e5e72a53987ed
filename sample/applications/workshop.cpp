// A workshop: notes in plain text, and a script beside them.

#include "sample/applications/workshop/workshop.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Workshop workshop;
    RunDemonstration([&workshop] { return workshop.Start(); },
                     [&workshop](const S_Event& event, Commands& commands) { workshop.Answer(event, commands); });
}
