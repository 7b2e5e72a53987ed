// What every top-level window of a form has beside the form itself: an icon in the tray.
#pragma once

#include "base/client.h"
#include "base/text/strings.h"

#include "platform/dialog/tray_icon.h"
#include "platform/framework/frame.h"

namespace client {

class C_DeskfrontFrameWnd : public CFrameWnd
{
public:
    void ShowTrayIcon(const C_StringU& tip);
    void ShowTrayBalloon(C_StringU title, C_StringU text);
    void RemoveTrayIcon();

protected:
    static constexpr UINT kTrayMessage = WM_USER + 67;

    virtual int32_t GetTrayIconId() const = 0;

    void OnTrayBalloonGone();
    void OnDestroy() override;

private:
    NOTIFYICONDATA MakeTrayIcon(UINT flags) const;

    bool mbTrayIconShown = false; // on its own account, not only for a balloon
};

} // namespace client
