// What forms need of the parallel processes of the server. The main frame of a connection with such processes
// implements it.
#pragma once

#include "comm/main_frame.h"

#include "base/text/strings.h"

namespace client {

class I_ProcessFrames
{
public:
    virtual ~I_ProcessFrames() = default;

    // Shows the window of a process in the panel. False: there is no such process.
    virtual bool ShowMPFProcess(int32_t mpfId, HWND panel, int32_t elementId, COLORREF background) = 0;
    // Takes the window of a process out of that element's panel, or out of any panel for 0. False: it is not there.
    virtual bool DetachMPFProcess(int32_t mpfId, int32_t elementId) = 0;
    // Tells the form where the element is in the process with that name. An empty name means the control's own process.
    virtual void FindMPFElement(const C_StringA& processName, int32_t elementId, int32_t formId) = 0;
};

// Null for a frame without processes.
inline I_ProcessFrames* GetProcessFrames(I_MainFrame* frame)
{
    return dynamic_cast<I_ProcessFrames*>(frame);
}

} // namespace client
