/*
 * Writes the records with which a server starts, closes and calls other processes through the
 * client, and reads the calls that come in. Requests carry the caller's request number, under
 * which the answer arrives as an event. The two functions that answer a call carry kNobodyAsked
 * instead, and differ only in their command code.
 */
#include "sample/processes.h"

#include "comm/commands.h"

namespace sample {

using namespace client;

namespace {

constexpr int32_t kResult = 1; // the first value of a process's answer to a call

void SendResult(Commands& commands, int32_t code, const std::string& text)
{
    C_Buffer result;
    // A result has the same form as the call in CallProcess, kResult and then the text, so
    // GetCallText can read both.
    result.WriteInt32(kResult);
    result.WriteStringA(text.c_str());
    C_Buffer fields;
    fields.WriteBlob(result);
    fields.WriteInt32(0); // no more data follows
    commands.Ask(code, kNobodyAsked, fields);
}

} // namespace

void StartProcess(Commands& commands, int32_t requestId, int32_t process, const std::string& startText,
                  std::span<const std::string> notes)
{
    C_Buffer fields;
    fields.WriteStringKindA(startText.c_str());
    fields.WriteBoolByte(false);
    fields.WriteBoolByte(false);
    fields.WriteInt32(process);
    // The count goes ahead of the notes; without notes it is 0 and the record ends here.
    fields.WriteInt32(static_cast<int32_t>(notes.size()));
    for (const std::string& note : notes)
        fields.WriteStringA(note.c_str());
    commands.Ask(COM_OOB_MPFProcess_Create, requestId, fields);
}

void CloseProcess(Commands& commands, int32_t requestId, int32_t process, int32_t seconds)
{
    C_Buffer fields;
    // The sign tells the two ways of closing apart: process 3 is sent as 3 with 10 seconds, but as
    // -3 with 0 seconds.
    fields.WriteInt32(seconds > 0 ? process : -process);
    fields.WriteInt32(seconds);
    fields.WriteBoolByte(false);
    commands.Ask(COM_OOB_MPFProcess_Close, requestId, fields);
}

void CallProcess(Commands& commands, int32_t requestId, int32_t process, const std::string& text)
{
    C_Buffer call;
    call.WriteInt32(kResult);
    call.WriteStringA(text.c_str());
    C_Buffer fields;
    fields.WriteInt32(process);
    fields.WriteBlob(call);
    commands.Ask(COM_OOB_MPFProcess_Call, requestId, fields);
}

bool IsCall(const S_Event& event)
{
    return event.code == COM_MPFProcess_Call;
}

std::string GetCallText(const S_Event& event)
{
    C_Buffer content = event.GetAnswerRecord();
    // Skips the number in front of the text, which must be read first because fields are read in
    // order.
    content.ReadInt32Or(0);
    C_StringA text;
    content.ReadStringA(text);
    return std::string(text.GetView());
}

void AnswerCall(Commands& commands, const std::string& text)
{
    SendResult(commands, COM_OOB_MPFProcess_CallResult, text);
}

void AnswerCallInWait(Commands& commands, const std::string& text)
{
    SendResult(commands, COM_OOB_MPFProcess_WaitJobResult, text);
}

void WaitForCalls(Commands& commands, int32_t requestId, int32_t milliseconds)
{
    C_Buffer fields;
    fields.WriteInt32(milliseconds);
    commands.Ask(COM_OOB_MPFProcess_GetWaitJob, requestId, fields);
}

} // namespace sample
