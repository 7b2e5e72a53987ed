// What a test tool and the client that it started say to each other: a name, a value and three lists of texts, in a
// record buffer behind its length.
//
// The tool says "QTD2IEP_ACTION" with "RECORD", "STANDALONERECORD", "LIGHTSTANDALONERECORD" or "PLAY",
// "QTD2IEP_MODIFYCOMMANDLINE", and "QTD2IEP_REPLAY" or "QTD2IEP_LIGHTREPLAY" with the lists of steps. The client says
// "IEP2QTD_ACTION" with "IEP2QTD_EndRecordingSession" and the recorded steps, with "IEP2QTD_EndReplaySession" or
// "IEP2QTD_ReplayStepFailed", the session's result and the lines of what went wrong, and with "IEP2QTD_ConnectFailed".
#pragma once

#include "base/text/string_list.h"

#include "platform/net/local_socket.h"

#include <array>
#include <optional>

namespace client {

class C_Buffer;

struct S_RecorderAction
{
    C_StringU name;
    C_StringU value;
    std::array<C_StringList, 3> lists;

    void Write(C_Buffer& buffer) const;
    bool Read(C_Buffer& buffer); // false for anything that is no action
};

bool SendRecorderAction(platform::LocalSocket& socket, const S_RecorderAction& action);
// Waits for one; none at the end of the connection.
std::optional<S_RecorderAction> ReceiveRecorderAction(platform::LocalSocket& socket);

} // namespace client
