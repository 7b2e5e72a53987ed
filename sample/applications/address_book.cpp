/*
 * Starts the address book and hands the events of the demonstration to the same book.
 */
#include "sample/applications/address_book/address_book.h"
#include "sample/demonstration.h"

using namespace sample;

int main()
{
    AddressBook book;
    RunDemonstration([&book] { return book.Start(); },
                     [&book](const S_Event& event, Commands& commands) { book.Answer(event, commands); });
}
