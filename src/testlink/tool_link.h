// The connection to the test tool that started this client: "-TrialDepot=" names the tool's socket.
#pragma once

#include "comm/recorder_action.h"

#include <functional>
#include <memory>

namespace client {

// A thread listens and posts what comes to the thread that made the link.
class C_ToolLink
{
public:
    using Handler = std::function<void(const S_RecorderAction& action)>;

    C_ToolLink();
    ~C_ToolLink();

    // With the tool's first word, which says what the run is for. False when there is no tool, or a silent one.
    bool Connect(const C_StringU& path, Handler handler);
    bool Send(const S_RecorderAction& action);

private:
    class C_Listener;
    std::unique_ptr<C_Listener> mListener;
};

} // namespace client
