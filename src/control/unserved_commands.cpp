// What this client cannot serve. Questions get an answer that says no, 0 or nothing, since the server waits for one. The
// fields of orders are read, so that the commands behind them are found.

#include "control/command_tables.h"

namespace client {

namespace {

void SayNo(C_ServerCommand& command) { command.Answer(0); }
void SayNothing(C_ServerCommand& command) { command.Answer(C_Buffer()); }

void SkipBlock(C_ServerCommand& command)
{
    C_Buffer block;
    command.reader.ReadSubBuffer(block);
}

void SkipNumber(C_ServerCommand& command) { command.reader.ReadInt32Or(0); }
void SkipNothing(C_ServerCommand&) {}

void SkipValues(C_ServerCommand& command)
{
    command.reader.ReadList(10, [&] {
        command.reader.ReadInt32Or(0);
        command.reader.ReadInt32Or(0);
        C_StringU text;
        command.reader.ReadStringU(text);
    });
}

void SkipTexts(C_ServerCommand& command)
{
    command.reader.ReadList(1, [&] {
        C_StringA text;
        command.reader.ReadStringA(text);
    });
}

constexpr S_CommandEntry Order(uint16_t code, void (*skip)(C_ServerCommand&))
{
    return {code, code, S_CommandEntry::kOrder, S_CommandEntry::kNone, skip};
}

constexpr S_CommandEntry Int(uint16_t first, uint16_t last = 0)
{
    return {first, last ? last : first, S_CommandEntry::kRequest, S_CommandEntry::kNone, SayNo};
}
constexpr S_CommandEntry Buffer(uint16_t first, uint16_t last = 0)
{
    return {first, last ? last : first, S_CommandEntry::kRequest, S_CommandEntry::kNone, SayNothing};
}

constexpr S_CommandEntry kCommands[] = {
    Order(COM_AXServer_RequestValue, SkipValues),
    Order(COM_CreateDockableFrame, SkipBlock),
    Order(COM_CreateMPFSubFormDialog, SkipBlock),
    Order(COM_SetSplitPosAbsolute, SkipBlock),
    Order(COM_SetSplitterTreeLayout, SkipTexts),
    Order(COM_UpdateDefaultComboboxIcon, SkipNumber),
    Order(COM_InputIdle, SkipNothing),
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

std::span<const S_CommandEntry> GetUnservedCommands()
{
    return kCommands;
}

} // namespace client
