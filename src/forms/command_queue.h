// Commands that come with an element's record wait here until the element is complete, then run in their order. Each
// kind of element lists the commands that it knows (element_commands.h).
#pragma once

#include <memory>

namespace client {

class C_Buffer;
class C_Client__Element;

class C_Client__WidgetCommand
{
public:
    C_Client__WidgetCommand();
    ~C_Client__WidgetCommand();

    void ReadQueued(C_Buffer& reader);
    void ExecuteQueued(C_Client__Element& element);

private:
    struct S_Queue;

    std::unique_ptr<S_Queue> mQueue; // most elements have none
};

} // namespace client
