// A letter with fields that the server fills in.

#include "sample/applications/letter/letter.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Letter letter;
    RunDemonstration([&letter] { return letter.Start(); },
                     [&letter](const S_Event& event, Commands& commands) { letter.Answer(event, commands); });
}
