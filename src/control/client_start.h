// Where the server is: named by the start text, or a runtime on this machine that the client starts and that connects
// back.
#pragma once

#include "comm/event_socket.h"
#include "comm/start_parameters.h"

#include "platform/system/types.h"

namespace client {

// The folder of the runtime, with a backslash at its end: a full path, or a path below the root of some drive. Empty:
// nowhere.
C_StringU FindRuntimeOnDrives(const C_StringU& folder);

class I_DeskFrontApp : protected I_EventSocketListener
{
public:
    I_DeskFrontApp() = default;
    I_DeskFrontApp(const I_DeskFrontApp&) = delete;
    I_DeskFrontApp& operator=(const I_DeskFrontApp&) = delete;
    ~I_DeskFrontApp() override { ForgetChild(); }

    // False when there is nothing to start or nobody answered. A debugger takes the runtime's place when the start text
    // asks for it, unless the caller insists.
    bool StartClient(bool forceRuntime = false);
    S_StartParameters& GetStartParameters() { return mStart; }
    bool HasChildEnded() const; // false also when this client started none

protected:
    // With the connection of a runtime that connected back, or by the start parameters.
    virtual bool Connect(C_EventSocket* accepted) = 0;

    C_StringU ChooseRuntimeExecutable(const C_StringU& folder);
    C_StringU ChooseDebuggerExecutable(const C_StringU& folder);
    bool ListenAndStartChild(std::vector<C_StringU> candidates);
    bool StartChildProcess(const C_StringU& executable, const C_StringU& arguments);

private:
    bool StartInstalled(const C_StringU& folder);
    void ForgetChild();

    bool ContinueWaiting(long eventKind, uint32_t elapsedMilliseconds) override;
    void OnListenPort(uint16_t port) override;
    void OnAccept(C_EventSocket& listening) override;

    S_StartParameters mStart;
    std::vector<C_StringU> mCandidates; // still to be tried, the next one first
    C_StringU mChildArguments;
    HANDLE mChild = 0;
    int64_t mChildStart = -1; // on the listener's clock
    bool mbConnected = false;
};

} // namespace client
