// Commands for data that the server sends once and then refers to by number: fonts, formats, countries and graphics.

#include "control/command_tables.h"
#include "control/controller.h"

#include "comm/commands.h"

namespace client {

namespace {

void UpdateFonts(C_ServerCommand& command)
{
    command.controller.GetFontCache().Read(command.reader);
}

void UpdateFormats(C_ServerCommand& command)
{
    ControllerOf(command).GetFormatCache().ReadFormats(command.reader);
}

void UpdateCountries(C_ServerCommand& command)
{
    ControllerOf(command).GetCountryCache().Read(command.reader);
}

void ModifyCountries(C_ServerCommand& command)
{
    if (ControllerOf(command).GetCountryCache().Modify(command.reader))
        command.controller.ApplyFormat2All();
}

void UpdateGraphics(C_ServerCommand& command)
{
    ControllerOf(command).GetGraphicTable().UpdateCache(command.reader);
}

void RemoveGraphics(C_ServerCommand& command)
{
    ControllerOf(command).GetGraphicTable().RemoveGraphics(command.reader);
}

void CheckGraphics(C_ServerCommand& command)
{
    C_Buffer answer;
    ControllerOf(command).GetGraphicTable().CheckPresence(answer, command.reader);
    command.Answer(answer);
}

void LoadGraphic(C_ServerCommand& command)
{
    C_StringA name;
    command.reader.ReadStringA(name);
    C_BitmapValue bitmap;
    ControllerOf(command).GetGraphicTable().LoadBitmapByName(bitmap, name);
    C_Buffer answer;
    bitmap.WriteNested(answer);
    command.Answer(answer);
}

template <void (*Update)(C_ServerCommand&)> void AndAnswer(C_ServerCommand& command)
{
    Update(command);
    command.Answer(1);
}

using E = S_CommandEntry;
constexpr E kCacheCommands[] = {
    {COM_UpdateGrafikCache2, COM_UpdateGrafikCache2, E::kOrder, E::kNone, UpdateGraphics},
    {COM_GC2_OOB_CheckPresence, COM_GC2_OOB_CheckPresence, E::kRequest, E::kNone, CheckGraphics},
    {COM_OOB_UpdateGrafikCache2, COM_OOB_UpdateGrafikCache2, E::kRequest, E::kNone, AndAnswer<UpdateGraphics>},
    {COM_UpdateFontCache, COM_UpdateFontCache, E::kOrder, E::kNone, UpdateFonts},
    {COM_OOB_UpdateFontCache, COM_OOB_UpdateFontCache, E::kRequest, E::kNone, AndAnswer<UpdateFonts>},
    {COM_OOB_UpdateLaenderCache, COM_OOB_UpdateLaenderCache, E::kRequest, E::kNone, AndAnswer<UpdateCountries>},
    {COM_UpdateFormatCache, COM_UpdateFormatCache, E::kOrder, E::kNone, UpdateFormats},
    {COM_OOB_UpdateFormatCache, COM_OOB_UpdateFormatCache, E::kRequest, E::kNone, AndAnswer<UpdateFormats>},
    {COM_ChangeValiditySymbols, COM_ChangeValiditySymbols, E::kOrder, E::kNone, RemoveGraphics},
    {COM_GC2_OOB_LoadFromQuarnID, COM_GC2_OOB_LoadFromQuarnID, E::kRequest, E::kNone, LoadGraphic},
    {COM_ModifyLaenderCache, COM_ModifyLaenderCache, E::kOrder, E::kNone, ModifyCountries},
};

} // namespace

std::span<const S_CommandEntry> GetCacheCommands()
{
    return kCacheCommands;
}

} // namespace client
