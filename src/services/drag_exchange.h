// What client and server ask each other during a drag. Each record of the client answers the server's last request; the
// server then makes its next request or returns the data.
#pragma once

#include "services/clipboard_data.h"

namespace client {

class C_Client__Communicator;
class C_Client__Element;

// The server's answer: data, or the effect that a drop would have.
class C_ServerClipboardData : public C_QuarnKelvaneClipboardData
{
public:
    int32_t dropEffect = 0;
    int32_t feedbackImage = -1; // id of the graphic beside the mouse
};

// The drag's way to the server, implemented by the controller.
class I_DragExchange
{
public:
    virtual ~I_DragExchange() = default;
    static I_DragExchange& Of(const C_Client__Element& element);

    virtual C_Client__Communicator& GetCommunicator() = 0; // keeps the state of the drag
    // Sends the record and waits for the answer. In between the server may ask for the dropped data.
    virtual C_ServerClipboardData RequestServerClipboardData(const C_Buffer& record) = 0;
    // Ends the drag, so that the server goes on with its work.
    virtual void FinishDragExchange() = 0;
};

// Writes the id of the process that drags, or on which something is dropped. Only servers from protocol version 104 on
// read it.
void WriteDragProcess(C_Buffer& record, const C_Client__Element& element, int32_t process);

} // namespace client
