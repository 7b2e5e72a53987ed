// Articles from a database on the client's machine.
#include "sample/applications/stock/stock.h"

#include "sample/server.h"

#include <iostream>

int main()
{
    sample::Stock stock;
    sample::Server server(stock.Start(), [&stock](const sample::S_Event& event, sample::Commands& commands) {
        stock.Answer(event, commands);
    });
    std::cout << server.GetStartText() << std::endl;
    server.WaitForEnd();
}
