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
    command.controller.GetFormatCache().ReadFormats(command.reader);
}

void UpdateCountries(C_ServerCommand& command)
{
    command.controller.GetCountryCache().Read(command.reader);
}

void ModifyCountries(C_ServerCommand& command)
{
    if (command.controller.GetCountryCache().Modify(command.reader))
        command.controller.ApplyFormat2All();
}

void UpdateGraphics(C_ServerCommand& command)
{
    command.controller.GetGraphicTable().UpdateCache(command.reader);
}

void RemoveGraphics(C_ServerCommand& command)
{
    if (command.controller.GetGraphicTable().RemoveGraphics(command.reader))
        ControllerOf(command).RedrawAllForms();
}

void CheckGraphics(C_ServerCommand& command)
{
    C_Buffer answer;
    command.controller.GetGraphicTable().CheckPresence(answer, command.reader);
    command.Answer(answer);
}

void LoadGraphic(C_ServerCommand& command)
{
    C_StringA name;
    command.reader.ReadStringA(name);
    C_BitmapValue bitmap;
    command.controller.GetGraphicTable().LoadBitmapByName(bitmap, name);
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
    {COM_UpdateGrafikCache2, E::kOrder, UpdateGraphics},
    {COM_GC2_OOB_CheckPresence, E::kRequest, CheckGraphics},
    {COM_OOB_UpdateGrafikCache2, E::kRequest, AndAnswer<UpdateGraphics>},
    {COM_UpdateFontCache, E::kOrder, UpdateFonts},
    {COM_OOB_UpdateFontCache, E::kRequest, AndAnswer<UpdateFonts>},
    {COM_OOB_UpdateLaenderCache, E::kRequest, AndAnswer<UpdateCountries>},
    {COM_UpdateFormatCache, E::kOrder, UpdateFormats},
    {COM_OOB_UpdateFormatCache, E::kRequest, AndAnswer<UpdateFormats>},
    {COM_ChangeValiditySymbols, E::kOrder, RemoveGraphics},
    {COM_GC2_OOB_LoadFromQuarnID, E::kRequest, LoadGraphic},
    {COM_ModifyLaenderCache, E::kOrder, ModifyCountries},
};

} // namespace

std::span<const S_CommandEntry> GetCacheCommands()
{
    return kCacheCommands;
}

} // namespace client
