// What forms need of the parallel processes of the server. The main frame of a connection that has some is one of
// these.
#pragma once

#include "comm/main_frame.h"

#include "base/text/strings.h"

namespace client {

class I_ProcessFrames
{
public:
    virtual ~I_ProcessFrames() = default;

    // The panel shows the window of a process from now on. False: there is no such process.
    virtual bool ShowMPFProcess(int32_t mpfId, HWND panel, int32_t elementId, COLORREF background) = 0;
    // Out of the panel of that element, or of any for 0. False: it is not there.
    virtual bool DetachMPFProcess(int32_t mpfId, int32_t elementId) = 0;
    // The form hears where the element is in the process of that name; an empty one is the control's own.
    virtual void FindMPFElement(const C_StringA& processName, int32_t elementId, int32_t formId) = 0;
};

// Null for a frame without processes.
inline I_ProcessFrames* GetProcessFrames(I_MainFrame* frame)
{
    return dynamic_cast<I_ProcessFrames*>(frame);
}

} // namespace client
