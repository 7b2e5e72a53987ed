/*
 * Carries on the client's side of the dialogue with the server during a drag or drop. The id of
 * the server's open request is kept in mDragAnswerId, and whatever answers that request uses the
 * id up. RequestServerClipboardData sends a record under this id, then reads packages until
 * HandleClipboardDragRequest reports the end of the step. Handling one of them can lead to a
 * further RequestServerClipboardData; mDepth counts this nesting, and the outermost call alone
 * ends the drag. The table at the end serves requests that arrive through the ordinary command
 * loop.
 */
#include "services/drag_exchange.h"

#include "services/data_conversions.h"
#include "services/drag_blocks.h"
#include "services/element_drag.h"
#include "services/element_drop.h"
#include "services/services.h"

#include "comm/commands.h"
#include "comm/communicator.h"

namespace client {

// --- Exchanges ------------------------------------------------------------------------------------------------------

void C_DragDropController::SendDragDropAnswer(int32_t code)
{
    // The id is cleared before the answer goes out, so a second call for the same request sends
    // nothing. The state below changes even when no answer was due.
    if (const int32_t answerId = std::exchange(mDragAnswerId, -1); answerId != -1) {
        C_Buffer answer;
        answer.WriteInt16(code);
        mCommunicator.SendOOBReturnBuffer(answer, answerId);
    }
    if (code == COM_DAD_F2S_AbortAcknowledged)
        mDragDropState = kDragAborted;
}

C_ServerClipboardData C_DragDropController::RequestServerClipboardData(const C_Buffer& record)
{
    C_ServerClipboardData answer;
    // A nested call must not end the wait that its caller began.
    const bool wasWaiting = mCommunicator.IsWaiting();
    ++mDepth;
    mCommunicator.BeginWait();
    mCommunicator.SendOOBReturnBuffer(record, std::exchange(mDragAnswerId, -1));
    ReadAnswerRecords(answer);
    if (!wasWaiting)
        mCommunicator.EndWait();
    // Nested calls leave the final state to the outermost one. That one also returns here while
    // the drag is still going on, for example after the server has merely handed over a string for
    // the target.
    if (--mDepth > 0 || (mDragDropState != kDropFinished && mDragDropState != kDragAborted))
        return answer;

    // The server needs nothing more. A drag that began in this client lasts until the user releases the button.
    const bool isAborted = std::exchange(mDragDropState, kNoDrag) == kDragAborted;
    // After an abort the answer id is already used up, so BeginDrag finds no open request to
    // finish once its drag ends. That is why the answer loop is run from here in that case.
    if (GetDragElement() == -1)
        FinishDragExchange();
    else if (isAborted && !mbServerBeganDrag)
        mCommunicator.RunAnswerLoop();
    SetDropElement(-1);
    return answer;
}

// Handles packages until one of them completes the step. When the connection is lost or the main
// frame is closing, `answer` keeps its defaults or what was read so far.
void C_DragDropController::ReadAnswerRecords(C_ServerClipboardData& answer)
{
    C_Buffer package;
    uint16_t code;
    while (mCommunicator.IsConnected() && mCommunicator.GetFeState() == C_Client__ComController::kConnected &&
           !mCommunicator.GetMainFrame()->IsClosing()) {
        // The broken state keeps later requests from entering this loop again.
        if (mCommunicator.ReceivePackage(package, nullptr) == 0)
            return mCommunicator.SetFeState(C_Client__ComController::kBroken);
        if (!package.ReadUInt16(code))
            return;
        // The request is counted before it is handled; BeginServerDrag takes the count back for
        // one that gets no answer. A package without an answer id passes -1, the value for "no
        // open request".
        ++mCommunicator.GetRules().mOpenQuestions;
        if (!HandleClipboardDragRequest(code, package, package.ReadInt32Or(-1), &answer))
            return;
    }
}

// Continues the command loop that was left for the drag. The message is posted, so that the drop is finished first.
void C_DragDropController::FinishDragExchange()
{
    if (mbServerBeganDrag)
        return; // the loop was not left and continues by itself
    // The code is chosen now and travels in the message, because the callers clear the element ids
    // right after this call and IsDragDropPending would then be false.
    PostMessage(mCommunicator.GetMainFrame()->GetWindow(), kDragFinishedMessage,
                IsDragDropPending() && mDragAnswerId != -1 ? COM_DAD_Finished : COM_DAD_F2S_AbortAcknowledged, 0);
}

void C_DragDropController::CompleteDragExchange(int32_t code)
{
    mCommunicator.GetMainFrame()->StopHeartbeatTimer();
    mCommunicator.BeginWait(mCommunicator.GetRules().MustSendOOBAnswer());
    SendDragDropAnswer(code);
    // An abort code makes SendDragDropAnswer leave kDragAborted behind. The state is reset before
    // the loop reads new requests, since COM_OOB_DAD_StartDropPossible is accepted only in
    // kNoDrag.
    mDragDropState = kNoDrag;
    mCommunicator.RunAnswerLoop();
}

// --- Requests -------------------------------------------------------------------------------------------------------

// Sends dropped data that the server asks for.
bool C_DragDropController::HandleDropRequest(uint16_t code, C_Buffer& reader)
{
    // The data come from the element on which they were dropped. The record is sent by a further
    // RequestServerClipboardData, which also deals with whatever the server asks next, so the
    // current step is over on return and the result is false on every path.
    auto* const drop = C_Fe_DelayedRenderDrop::Of(mController.FindElement(GetDropElement()));
    if (!drop) {
        SendDragDropAnswer(COM_DAD_F2S_AbortAcknowledged);
        return false;
    }
    // Outside a drop there are no data; an empty object then takes their place, so that the server
    // still gets a record of the kind it asked for.
    const COleDataObject nothing(std::make_shared<COleDataSource>());
    const COleDataObject& data = drop->GetDroppedData() ? *drop->GetDroppedData() : nothing;
    C_Buffer record;
    switch (code) {
    case COM_OOB_DAD_S2F_RequestStringA: {
        C_StringA text;
        BuildDropFileListA(data, text);
        record.WriteInt16(COM_DAD_F2S_ReturningStringA);
        record.WriteStringA(text);
        break;
    }
    case COM_OOB_DAD_S2F_RequestStringU: {
        C_StringU text;
        BuildDropFileListU(data, text);
        record.WriteInt16(COM_DAD_F2S_ReturningStringU);
        record.WriteStringU(text);
        break;
    }
    case COM_OOB_DAD_S2F_RequestRTF: {
        C_StringA text;
        GetDataObjectRtf(data, text);
        record.WriteInt16(COM_DAD_F2S_ReturningRTF);
        record.WriteStringA(text);
        break;
    }
    case COM_OOB_DAD_S2F_RequestGraphic: {
        C_BitmapValue bitmap;
        GetDataObjectBitmap(data, bitmap);
        record.WriteInt16(COM_DAD_F2S_ReturningGraphicBMV);
        bitmap.WriteNested(record);
        break;
    }
    // These two are left to the drop part, and `record` is not sent. A blob request without an
    // index means blob 0.
    case COM_OOB_DAD_S2F_RequestEMF: drop->RenderEmfToServer(); return false;
    case COM_OOB_DAD_S2F_RequestBlob: drop->RenderBlobToServer(reader.ReadInt32Or(0)); return false;
    default: return false;
    }
    RequestServerClipboardData(record);
    return false;
}

// The result steers two callers: on false ReadAnswerRecords stops reading, and OnDragRequest
// postpones the answer. Cases that can arrive either way return !isNested: the command loop is
// done with the request, while a nested reader has reached the end of its step.
bool C_DragDropController::HandleClipboardDragRequest(uint16_t code, C_Buffer& reader, int32_t answerId,
                                                      C_ServerClipboardData* answer)
{
    const bool isNested = mDepth > 0;
    mDragAnswerId = answerId;
    switch (code) {
    case COM_OOB_DAD_BeginDragAbort:
        SendDragDropAnswer(COM_DAD_F2S_AbortAcknowledged);
        // In a nested call kDragAborted has to stay, because the outermost
        // RequestServerClipboardData still tests for it.
        if (!isNested)
            mDragDropState = kNoDrag;
        return !isNested;

    case COM_OOB_DAD_S2F_BeginDrag: BeginServerDrag(reader); return !isNested;

    case COM_OOB_DAD_StartDropPossible:
        // The request stays open here. Its id waits in mDragAnswerId until the next record of the
        // drop answers it.
        if (mDragDropState == kNoDrag && C_Fe_DelayedRenderDrop::Of(mController.FindElement(GetDropElement()))) {
            mDragDropState = kWaitingForData;
            return false;
        }
        SendDragDropAnswer(COM_DAD_Finished); // the pointer has left the element meanwhile
        mDragDropState = kNoDrag;
        return true;

    case COM_OOB_DAD_S2F_DropPossible:
        if (answer) {
            reader.ReadInt32(answer->dropEffect);
            // For older servers the field is not read, and feedbackImage keeps its -1.
            if (mCommunicator.GetProtocolVersion() >= since::kDragPictures)
                reader.ReadInt32(answer->feedbackImage);
        }
        return false;

    case COM_OOB_DAD_S2F_RenderStringA:
    case COM_OOB_DAD_S2F_RenderStringU:
    case COM_OOB_DAD_S2F_RenderRTF:
    case COM_OOB_DAD_S2F_RenderGraphic:
    case COM_OOB_DAD_S2F_RenderEMF:
    case COM_OOB_DAD_S2F_RenderBlob:
        if (answer)
            answer->ReadNested(reader);
        return false;

    // No answer is sent here. The id stays open, so that FinishDragExchange finds it and posts
    // COM_DAD_Finished instead of the abort code.
    case COM_OOB_DAD_OnDropFinish: {
        C_StringA result;
        reader.ReadBlobA(result);
        SetCutDragResult(result.GetBytes());
        mDragDropState = kDropFinished;
        mbDropTaken = true;
        return false;
    }

    case COM_OOB_DAD_S2F_ReturnOOBID:
    case COM_OOB_DAD_S2F_DragLeave: return false;
    case COM_OOB_DAD_OnDropAbort: SendDragDropAnswer(COM_DAD_F2S_AbortAcknowledged); return false;

    case COM_OOB_DAD_S2F_RequestStringA:
    case COM_OOB_DAD_S2F_RequestStringU:
    case COM_OOB_DAD_S2F_RequestRTF:
    case COM_OOB_DAD_S2F_RequestGraphic:
    case COM_OOB_DAD_S2F_RequestEMF:
    case COM_OOB_DAD_S2F_RequestBlob: return HandleDropRequest(code, reader);

    default: break;
    }
    // All other requests, for graphics or timers for example, are answered as usual.
    const S_CommandEntry& entry = FindCommandOrSubstitute(code);
    if (entry.kind != S_CommandEntry::kRequest)
        return true;
    // The command answers under its own copy of the id. Without this reset the next record of the
    // drag would answer the same request again.
    mDragAnswerId = -1;
    C_ServerCommand command(mController, reader, code, answerId);
    RunQuestion(entry, command);
    return !command.IsLater();
}

// Starts the drag whose data the server has described now. The user still holds the button.
void C_DragDropController::BeginServerDrag(C_Buffer& reader)
{
    auto* const drag = C_Fe_DelayedRenderDrag::Of(mController.FindElement(GetDragElement()));
    if (drag) {
        // Tells afterwards whether the server asked anything during the drag. If the id was 7 and
        // still is, nothing was asked and 7 is answered now. If it is 9, a later request replaced
        // it and is dropped. If it is -1, all is answered.
        const int32_t question = mDragAnswerId;
        mCommunicator.EndWait(true); // a drag is no wait for the user
        // While this is set, FinishDragExchange posts nothing and an abort starts no answer loop,
        // because the loop that called this function goes on after it.
        mbServerBeganDrag = true;
        drag->OnServerBeginDrag(reader);
        mbServerBeganDrag = false;
        mCommunicator.BeginWait(true);
        if (mDragAnswerId == question) {
            SendDragDropAnswer(COM_DAD_Finished); // the drag needed nothing from the server
        } else if (std::exchange(mDragAnswerId, -1) != -1) {
            --mCommunicator.GetRules().mOpenQuestions; // the last request only ended the drag and gets no answer
        }
    } else {
        SendDragDropAnswer(COM_DAD_F2S_AbortAcknowledged);
    }
    mDragDropState = kNoDrag;
    SetDragElement(-1);
    SetDropElement(-1);
}

// --- Command table --------------------------------------------------------------------------------------------------

namespace {

void OnDragRequest(C_ServerCommand& command)
{
    if (!command.controller.GetDragDropController().HandleClipboardDragRequest(command.code, command.reader,
                                                                               command.answerId, nullptr))
        command.AnswerLater();
}

// These requests have a meaning only during a drag.
void AnswerNothing(C_ServerCommand& command)
{
    command.Answer(C_Buffer());
}

using E = S_CommandEntry;
// Valid for the ordinary command loop only. ReadAnswerRecords calls HandleClipboardDragRequest
// directly, and that is how the data requests get to HandleDropRequest.
constexpr E kDragCommands[] = {
    {COM_OOB_DAD_BeginDragAbort, E::kRequest, OnDragRequest},
    {COM_OOB_DAD_S2F_BeginDrag, E::kRequest, OnDragRequest},
    {COM_OOB_DAD_StartDropPossible, E::kRequest, OnDragRequest},
    {COM_OOB_DAD_S2F_RequestStringA, E::kRequest, AnswerNothing},
    {COM_OOB_DAD_S2F_RequestStringU, E::kRequest, AnswerNothing},
    {COM_OOB_DAD_S2F_RequestRTF, E::kRequest, AnswerNothing},
    {COM_OOB_DAD_S2F_RequestGraphic, E::kRequest, AnswerNothing},
    {COM_OOB_DAD_S2F_RequestEMF, E::kRequest, AnswerNothing},
    {COM_OOB_DAD_S2F_RequestBlob, E::kRequest, AnswerNothing},
};

} // namespace

std::span<const S_CommandEntry> GetDragCommands()
{
    return kDragCommands;
}

} // namespace client
