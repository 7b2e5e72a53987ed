// What client and server ask each other during a drag. Each record of the client answers the server's last request; the
// server then makes its next request or returns the data.
#pragma once

#include "services/clipboard_data.h"

namespace client {

class C_Client__Communicator;
class C_Client__Controller;
class C_Client__Element;

// The server's answer: data, or the effect that a drop would have.
class C_ServerClipboardData : public C_QuarnKelvaneClipboardData
{
public:
    int32_t dropEffect = 0;
    int32_t feedbackImage = -1; // id of the graphic beside the mouse
};

// The drag of one connection in which its server takes part: its source, its target and its progress.
class C_DragDropController
{
public:
    C_DragDropController(C_Client__Communicator& communicator, C_Client__Controller& controller)
        : mCommunicator(communicator)
        , mController(controller)
    {
    }

    int32_t GetDragElement() const { return mDragElement; }
    int32_t GetDropElement() const { return mDropElement; } // -1 for none
    void SetDragElement(int32_t id) { mDragElement = id; }
    void SetDropElement(int32_t id) { mDropElement = id; }
    bool IsDragDropPending() const { return mDragElement != -1 || mDropElement != -1; }

    enum DragDropState : int32_t {
        kNoDrag = 1,
        kDragRequested = 20,
        kWaitingForData = 30,
        kDropping = 35,
        kDragLeft = 40,
        kDropFinished = 50,
        kDragAborted = 60,
    };
    DragDropState mDragDropState = kNoDrag;

    // The answer id of the server's request that the next step of the drag answers; -1 when no request is open.
    int32_t mDragAnswerId = -1;
    int32_t mDefaultDropImage = -1; // the graphic shown beside the mouse pointer, by id
    bool mbDropTaken = false;       // the server accepted the last drop

    // Sends the record and waits for the answer. In between the server may ask for the dropped data.
    C_ServerClipboardData RequestServerClipboardData(const C_Buffer& record);
    bool IsRequesting() const { return mDepth > 0; }
    // Ends the drag, so that the server goes on with its work.
    void FinishDragExchange();
    void CompleteDragExchange(int32_t code); // called by way of the frame's message queue
    // Carries out one request of the server. False: nothing more comes before the next step of the drag. Data that the
    // server hands over go into `answer`, unless it is null.
    bool HandleClipboardDragRequest(uint16_t code, C_Buffer& reader, int32_t answerId, C_ServerClipboardData* answer);

private:
    void ReadAnswerRecords(C_ServerClipboardData& answer);
    void SendDragDropAnswer(int32_t code);
    bool HandleDropRequest(uint16_t code, C_Buffer& reader);
    void BeginServerDrag(C_Buffer& reader);

    C_Client__Communicator& mCommunicator;
    C_Client__Controller& mController;
    int32_t mDragElement = -1;
    int32_t mDropElement = -1;
    int32_t mDepth = 0;             // nested requests for data
    bool mbServerBeganDrag = false; // the command loop waits for its end
};

// Writes the id of the process that drags, or on which something is dropped. Only servers from protocol version 104 on
// read it.
void WriteDragProcess(C_Buffer& record, const C_Client__Element& element, int32_t process);

} // namespace client
