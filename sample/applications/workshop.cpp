// A workshop: notes in plain text, and a script beside them.
#include "sample/applications/workshop/workshop.h"

#include "sample/server.h"

#include <iostream>

int main()
{
    sample::Workshop workshop;
    sample::Server server(workshop.Start(), [&workshop](const sample::S_Event& event, sample::Commands& commands) {
        workshop.Answer(event, commands);
    });
    std::cout << server.GetPort() << std::endl;
    server.WaitForEnd();
}
