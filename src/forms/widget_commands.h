// Commands that travel with an element's record wait here until the element is complete, then run in their order.
#pragma once

#include "forms/widget_command_interface.h"

#include <memory>
#include <vector>

namespace client {

class C_Client__WidgetCommand : public I_FLib__WidgetCommand
{
public:
    void ReadQueued(C_Buffer& reader);
    void ExecuteQueued();

    // One command with its arguments. Missing ones take their defaults, unknown codes do nothing.
    void Dispatch(int32_t code, C_Buffer& arguments);
    void DispatchFlag(int32_t code, bool flag);
    C_Buffer AnswerQuery(int32_t code, C_Buffer& request);

    bool IsCommandSwitchOn() const { return mbCommandSwitch; }

private:
    struct S_Entry
    {
        uint32_t code;
        C_Buffer arguments;
    };

    std::unique_ptr<std::vector<S_Entry>> mQueue;
    bool mbCommandSwitch = true;
};

} // namespace client
