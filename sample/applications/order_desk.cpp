// The demonstration's server: prints the port at which it waits, serves one client, and ends with it.

#include "sample/applications/order_desk/order_desk.h"
#include "sample/scale.h"
#include "sample/server.h"

#include <cstdio>

using namespace sample;

int main()
{
    constexpr int32_t kResolution = 1; // the number of the question
    client::C_Buffer name;
    name.WriteStringA("SCREENDPIY");
    OrderDesk desk;
    Server server(Commands().Ask(client::COM_OOB_SystemGetDouble, kResolution, name), [&desk](const S_Event& event,
                                                                                              Commands& commands) {
        if (event.code != client::COM_OOB_Returns_C_Buffer || event.GetNumber() != kResolution) {
            desk.Answer(event, commands);
            return;
        }
        double dpi = 96;
        const std::string bytes = event.GetText();
        client::C_Buffer::FromBytes(reinterpret_cast<const uint8_t*>(bytes.data()), static_cast<int32_t>(bytes.size()))
            .ReadDouble(dpi);
        SetClientDpi(static_cast<int32_t>(dpi));
        commands = desk.Start();
    });
    std::printf("%d\n", server.GetPort());
    std::fflush(stdout);
    server.WaitForEnd();
}
