// Connects to the server that the start text names, or starts a runtime on this machine, which connects back.
#pragma once

#include "comm/event_socket.h"
#include "comm/start_parameters.h"

#include "platform/system/types.h"

namespace client {

// Finds the folder of the runtime and returns it with a backslash at its end. `folder` is a full path, or a path below
// the root of some drive. Empty when it is not found.
C_StringU FindRuntimeOnDrives(const C_StringU& folder);

class I_DeskFrontApp : protected I_EventSocketListener
{
public:
    I_DeskFrontApp() = default;
    I_DeskFrontApp(const I_DeskFrontApp&) = delete;
    I_DeskFrontApp& operator=(const I_DeskFrontApp&) = delete;
    ~I_DeskFrontApp() override { ForgetChild(); }

    // False when there is nothing to start or nothing connected. If the start text asks for it, a debugger is started
    // instead of the runtime, except with `forceRuntime`.
    bool StartClient(bool forceRuntime = false);
    S_StartParameters& GetStartParameters() { return mStart; }
    bool HasChildEnded() const; // also false when this client has started no runtime

protected:
    // Connects with the given connection of a runtime, or else by the start parameters.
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
    std::vector<C_StringU> mCandidates; // programs that are still to be tried, in this order
    C_StringU mChildArguments;
    HANDLE mChild = 0;
    int64_t mChildStart = -1; // in ms of the wait for the connection; -1: not started
    bool mbConnected = false;
};

} // namespace client
