// The main window of the program: the control fills it, and the server hears when somebody closes it.
#pragma once

#include "base/client.h"

#include "platform/framework/control_host.h"
#include "platform/framework/frame.h"

namespace client {

// Deletes itself with its window, and ends the loop of the program.
class C_ProgramWindow : public CFrameWnd
{
public:
    bool Open(const std::u16string& startParameters);

protected:
    void OnSize(UINT type, int width, int height) override;
    void OnExitSizeMove() override;
    void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
    void OnSetFocus(CWnd* former) override;
    void OnSysCommand(UINT id, LPARAM lParam) override;
    void OnClose() override;
    void OnDestroy() override;

private:
    void FollowForm(const SIZE& size);

    ControlHost mControl;
    HWND mFocus = 0;      // when another window became active
    int32_t mFormId = -1; // that the window was made for
};

} // namespace client
