// A message between a test tool and the client that it started: a name, a value and three lists of texts, in a record
// buffer that follows its length.
//
// The tool sends "QTD2IEP_ACTION" with "RECORD", "STANDALONERECORD", "LIGHTSTANDALONERECORD" or "PLAY",
// "QTD2IEP_MODIFYCOMMANDLINE", and "QTD2IEP_REPLAY" or "QTD2IEP_LIGHTREPLAY" with the lists of steps. The client sends
// "IEP2QTD_ACTION" with "IEP2QTD_EndRecordingSession" and the recorded steps, with "IEP2QTD_EndReplaySession" or
// "IEP2QTD_ReplayStepFailed", the session's result and its error lines, and with "IEP2QTD_ConnectFailed".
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
    bool Read(C_Buffer& buffer); // false when the buffer holds no action
};

bool SendRecorderAction(platform::LocalSocket& socket, const S_RecorderAction& action);
// Waits for an action; nothing when the connection ends.
std::optional<S_RecorderAction> ReceiveRecorderAction(platform::LocalSocket& socket);

} // namespace client
