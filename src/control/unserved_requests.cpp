// Questions that this client cannot serve. The server waits for every answer, so it gets one that says no: 0, or nothing.

#include "control/command_tables.h"

namespace client {

namespace {

void SayNo(C_ServerCommand& command) { command.Answer(0); }
void SayNothing(C_ServerCommand& command) { command.Answer(C_Buffer()); }

constexpr S_CommandEntry Int(uint16_t first, uint16_t last = 0)
{
    return {first, last ? last : first, S_CommandEntry::kRequest, S_CommandEntry::kNone, SayNo};
}
constexpr S_CommandEntry Buffer(uint16_t first, uint16_t last = 0)
{
    return {first, last ? last : first, S_CommandEntry::kRequest, S_CommandEntry::kNone, SayNothing};
}

constexpr S_CommandEntry kCommands[] = {
    Buffer(COM_OOB_Print),
    Buffer(COM_OOB_PrintMemory),
    Buffer(COM_OOB_CreateAX_ActiveX, COM_OOB_CreateAX_OLE), // hosted components
    Buffer(COM_AX_OOB_Release, 125),
    Buffer(135),
    Buffer(163),
    Buffer(417, 418),
    Buffer(500),
    Buffer(COM_OOB_OpenURL), // addresses
    Buffer(COM_OOB_ReadURL_Text, COM_OOB_ReadURL_Blob),
    Buffer(COM_OOB_PostURL_Text, COM_OOB_PostURL_Blob),
    Buffer(562, 563),
    Buffer(664),
    Buffer(685),
    Buffer(COM_OOB_Call),
    Buffer(COM_OOB_File_GetDate, 188), // files
    Buffer(341, 343),
    Buffer(630),
    Buffer(670, 672),
    Int(COM_OOB_UpdateClipboard),
    Int(COM_OOB_AXServer_TriggerAX),
    Int(COM_OOB_QKC_FlushClipboard),
    Buffer(COM_OOB_QKC_ReadGraphic, 211),
    Int(COM_OOB_WinEditorFind),
    Int(COM_OOB_StartDebugger),
    Buffer(COM_OOB_Reg_CreateName, 321), // settings of this machine
    Buffer(COM_OOB_SQL_CloseCursor, 361),
    Int(COM_OOB_SendEmail),
    Int(402),
    Int(503),
    Int(460),
    Buffer(552),
};

} // namespace

std::span<const S_CommandEntry> GetUnservedRequests()
{
    return kCommands;
}

} // namespace client
