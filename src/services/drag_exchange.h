// What client and server ask each other while something is dragged. Each record of the client answers the last question
// of the server, who then asks again or hands over what was wanted.
#pragma once

#include "services/clipboard_data.h"

namespace client {

class C_Client__Communicator;
class C_Client__Element;

// The server's answer: data, or what a drop would do.
class C_ServerClipboardData : public C_QuarnKelvaneClipboardData
{
public:
    int32_t dropEffect = 0;
    int32_t feedbackImage = -1; // beside the mouse
};

// The controller implements it.
class I_DragExchange
{
public:
    virtual ~I_DragExchange() = default;
    static I_DragExchange& Of(const C_Client__Element& element);

    virtual C_Client__Communicator& GetCommunicator() = 0; // knows how far the drag is
    // The server may ask for the dropped data meanwhile.
    virtual C_ServerClipboardData RequestServerClipboardData(const C_Buffer& record) = 0;
    // The drag is over, and the server goes on with its work.
    virtual void FinishDragExchange() = 0;
};

// Servers from 104 on want to know which processes drag and take.
void WriteDragProcess(C_Buffer& record, const C_Client__Element& element, int32_t process);

} // namespace client
