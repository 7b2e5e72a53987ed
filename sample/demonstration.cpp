#include "sample/demonstration.h"

#include "sample/scale.h"

#include <cstdio>

namespace sample {

void RunDemonstration(const std::function<Commands()>& start,
                      const std::function<void(const S_Event& event, Commands& commands)>& answer)
{
    constexpr int32_t kResolution = 1000000; // the id of the question; the ids of applications begin with 1
    client::C_Buffer name;
    name.WriteStringA("SCREENDPIY");
    Server server(Commands().Ask(client::COM_OOB_SystemGetDouble, kResolution, name),
                  [&](const S_Event& event, Commands& commands) {
                      if (!event.IsAnswerTo(kResolution)) {
                          answer(event, commands);
                          return;
                      }
                      double dpi = 96;
                      event.GetAnswerRecord().ReadDouble(dpi);
                      SetClientDpi(static_cast<int32_t>(dpi));
                      commands = start();
                      // The client's default colours make all entries look disabled.
                      commands.Setting("CONTEXTMENU_COLORS", kMenuColours);
                  });
    std::printf("%d\n", server.GetPort());
    std::fflush(stdout);
    server.WaitForEnd();
}

} // namespace sample
