// The main window of the client's own program. The control fills it, and the server is told when the user closes it.
#pragma once

#include "base/client.h"

#include "platform/framework/control_host.h"
#include "platform/framework/frame.h"

namespace client {

// Deletes itself when the window is destroyed, and ends the program's message loop.
class C_ProgramWindow : public CFrameWnd
{
public:
    bool Open(const std::u16string& startParameters);

protected:
    void OnSize(UINT type, int width, int height) override;
    void OnExitSizeMove() override;
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
    void OnSysCommand(UINT id, LPARAM lParam) override;
    void OnClose() override;
    void OnDestroy() override;

private:
    void FollowForm(const SIZE& size);

    ControlHost mControl;
    int32_t mFormId = -1; // the form to whose size the window was fitted
};

} // namespace client
