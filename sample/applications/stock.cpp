// Articles from a database on the client's machine.

#include "sample/applications/stock/stock.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    Stock stock;
    RunDemonstration([&stock] { return stock.Start(); },
                     [&stock](const S_Event& event, Commands& commands) { stock.Answer(event, commands); });
}
