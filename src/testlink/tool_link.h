// The connection to the test tool that started this client. The option "-TrialDepot=" names the socket of the tool.
#pragma once

#include "comm/recorder_action.h"

#include <functional>
#include <memory>

namespace client {

// A thread receives the tool's messages and posts them to the thread that created the link.
class C_ToolLink
{
public:
    using Handler = std::function<void(const S_RecorderAction& action)>;

    C_ToolLink();
    ~C_ToolLink();

    // Connects and passes on the first message, which tells the purpose of the run. Returns false if no tool listens or
    // it sends nothing for as long as the patience lasts, in ms. Afterwards the tool may be silent for any time.
    bool Connect(const C_StringU& path, Handler handler, int patience = 10000);
    bool Send(const S_RecorderAction& action);

private:
    class C_Listener;
    std::unique_ptr<C_Listener> mListener;
};

} // namespace client
