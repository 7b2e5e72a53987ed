// A letter with fields that the server fills in.
#include "sample/applications/letter/letter.h"

#include "sample/server.h"

#include <iostream>

int main()
{
    sample::Letter letter;
    sample::Server server(letter.Start(), [&letter](const sample::S_Event& event, sample::Commands& commands) {
        letter.Answer(event, commands);
    });
    std::cout << server.GetPort() << std::endl;
    server.WaitForEnd();
}
