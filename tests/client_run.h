// The client in a window of the test program, connected to a sample server.
#pragma once

#include "base/process/input_state.h"
#include "control/main_frame.h"
#include "forms/element.h"
#include "forms/windows/form_reader.h"

#include "sample/elements/choices.h"
#include "sample/elements/currency_edit.h"
#include "sample/elements/graphic.h"
#include "sample/elements/group_box.h"
#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/number_edit.h"
#include "sample/elements/panel.h"
#include "sample/elements/push_button.h"
#include "sample/server.h"

#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/testing/screen.h"

namespace client {

class ClientRun
{
public:
    explicit ClientRun(const sample::Server& server, int width = 400, int height = 300);
    explicit ClientRun(const C_StringU& startText, int width = 400, int height = 300);
    ~ClientRun();

    bool HasStarted() const { return mbStarted; }
    C_DeskFrontController& Controller() { return *mFrame.GetController(); }
    C_OCXMainFrame& Frame() { return mFrame; }
    HWND Host() const { return mHost.m_hWnd; }
    // The element with this id, which must be there, and its window.
    template <class Element = C_Client__Element> Element& Find(int32_t id)
    {
        return dynamic_cast<Element&>(*Controller().FindElement(id));
    }
    HWND WindowOf(int32_t id) { return Find(id).GetHwnd(); }
    // Applies an update, as if the server had sent it at the end of an exchange.
    void Take(const sample::Update& update);

private:
    bool HasSomethingUnderWay() const;

    struct HostWindow : CFrameWnd
    {
        void PostNcDestroy() override {}
        void OnActivate(UINT state, CWnd* other, BOOL minimized) override;
        void OnSize(UINT type, int width, int height) override;
    };
    CWinApp mApplication; // its message filter gives forms keys and mouse messages before their windows get them
    HostWindow mHost;
    C_OCXMainFrame mFrame;
    bool mbStarted = false;
    const std::shared_ptr<const sample::Server::IsUnderWay> mIsUnderWay; // for the server, while this client runs
};

} // namespace client
