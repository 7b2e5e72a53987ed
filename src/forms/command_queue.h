// Commands that come with an element's record wait here until the element is complete, then run in their order. Each
// kind of element lists the commands that it knows (element_commands.h).
#pragma once

#include <cstdint>
#include <memory>

namespace client {

class C_Buffer;
struct S_WidgetCall;

// Only C_Client__Element derives from this.
class C_Client__WidgetCommand
{
public:
    void ReadQueued(C_Buffer& reader);
    void ExecuteQueued();

    // Runs one command. Missing arguments take their defaults; a command that the kind does not know does nothing.
    void Dispatch(int32_t code, C_Buffer& arguments);
    void DispatchSwitch(int32_t code, bool isOn);
    C_Buffer AnswerQuery(int32_t code, C_Buffer& request);

protected:
    C_Client__WidgetCommand();
    ~C_Client__WidgetCommand();

private:
    struct S_Queue;
    void Run(uint8_t form, int32_t code, const S_WidgetCall& call);

    std::unique_ptr<S_Queue> mQueue;
};

} // namespace client
