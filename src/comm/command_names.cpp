/*
 * Turns command numbers into texts by means of two constant tables, one generated from the command
 * list and one that names the script call behind a command. GetCommandScriptName tries the script
 * table first and falls back on GetComCommandName, which makes up a text from the number when the
 * code is unknown. FindComCommandName stops at the generated table.
 */
#include "comm/commands.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

// The text points to a string literal, so it stays valid for the whole run and a lookup can hand
// it out without copying.
struct Name
{
    int32_t code;
    const char* text;
};

// Sorted by code, since Find searches by halves.
constexpr Name kCommandNames[] = {
#define COMMAND(code, name) {code, #name},
#include "comm/command_list.inc"
#undef COMMAND
};

// Codes may share a text, as 681 and 682 do, but a code should stand here once: the check below
// lets equal neighbours pass, and the search finds only the first. Code 0 has an empty text of its
// own, so it does not fall back on the command's name.
constexpr Name kScriptNames[] = {
    {0, ""},
    {24, "WinToTop ()"},
    {25, "WinMessage ()"},
    {27, "Beep ()"},
    {28, "Print ()"},
    {117, "AXCreateElement"},
    {118, "AXCreateOLEControl"},
    {119, "AXCreateControl"},
    {120, "AXRelease"},
    {121, "AXGetProperty"},
    {122, "AXSetProperty"},
    {123, "AXCall"},
    {124, "AXSaveData"},
    {125, "AXDestroyObject"},
    {126, "AXShowWindowNotify"},
    {127, "AXShowObjectRequest"},
    {128, "AXSaveObjectRequest"},
    {129, "AXViewChangeNotify"},
    {130, "AXOLECloseNotify"},
    {131, "AXOLEFinalRelease"},
    {135, "AXFinalDestroyObject"},
    {136, "CheckGraphicPresence [internal]"},
    {139, "WinClose ()"},
    {175, "StartTimer ()"},
    {177, "WinOpenURL ()"},
    {180, "Call ()"},
    {181, "FileGetDate ()"},
    {182, "FileDelete ()"},
    {183, "FileCopy ()"},
    {184, "DirRead ()"},
    {185, "FileOpen ()"},
    {186, "FileRead ()"},
    {187, "FileWrite ()"},
    {188, "FileClose ()"},
    {195, "WinUpdate ()"},
    {200, "UpdateGraphicCache [internal]"},
    {204, "ClipboardFinish ()"},
    {205, "ClipboardGetBmp ()"},
    {206, "ClipboardGetEmf ()"},
    {207, "ClipboardGetString ()"},
    {208, "ClipboardGetString ()"},
    {209, "ClipboardGetRTF ()"},
    {210, "ClipboardGetObjLabels ()"},
    {211, "ClipboardGetObj ()"},
    {245, "UpdateFontCache [internal]"},
    {246, "WinWidgetGet (..., \"FONTHEIGHT\",...)"},
    {297, "WinGetColor ()"},
    {298, "WinPopup ()"},
    {299, "WinWidgetGet (..., \"SNAPSHOT\",...)"},
    {300, "WinWidgetGet (..., \"BMP_SNAPSHOT\",...)"},
    {303, "WidgetGet ()"},
    {307, "UpdateFormatCache [internal]"},
    {309, "WinGetSize ()"},
    {310, "WinSetSize ()"},
    {311, "WinGetPos ()"},
    {312, "WinSetPos ()"},
    {313, "RegistryCreateName ()"},
    {314, "RegistryCreateSubKey ()"},
    {315, "RegistryDeleteName ()"},
    {316, "RegistryDeleteSukey ()"},
    {317, "RegistryGetNames ()"},
    {318, "RegistryGetSubkeys ()"},
    {319, "RegistryGetType ()"},
    {320, "RegistryGetValue ()"},
    {321, "RegistrySetValue ()"},
    {332, "String := ReadURL ()"},
    {333, "Binary := ReadURL ()"},
    {337, "SystemGet (Numeric)"},
    {341, "DirCreate ()"},
    {342, "DirRename ()"},
    {343, "DirDelete ()"},
    {344, "PostURL (String)"},
    {345, "PostURL (Binary)"},
    {364, "LoadQuarnID [internal]"},
    {365, "SendEmail ()"},
    {371, "TooltipPopup ()"},
    {374, "SystemGet (String)"},
    {386, "SystemGet (String)"},
    {391, "SystemSet (String)"},
    {394, "TextWidthGet ()"},
    {452, "WinMessage ()"},
    {503, "DataShotDF [internal]"},
    {511, "InterpreterStarted [internal]"},
    {562, "PutURL (String)"},
    {563, "PutURL (Binary)"},
    {603, "SystemGet (Binary)"},
    {630, "FileGetInfo ()"},
    {631, "OnSimpleDrop"},
    {660, "WinGetPos/WinGetSize [cached]"},
    {664, "String := ReadURL (..., 'HEAD')"},
    {670, "FileCopy (reattaching, check)"},
    {671, "FileCopy (reattaching, truncate)"},
    {672, "FileOpen"},
    {680, "WinReoRecalc ()"},
    {681, "RestApiService Request"},
    {682, "RestApiService Request"},
    {683, "RestApiSystem Request"},
    {684, "RestApiSystem Request"},
    {685, "Execute HTTP Request"},
};

// An entry out of order stops the build; otherwise the search would silently miss codes. This also
// binds the included command list to ascending order.
static_assert(std::ranges::is_sorted(kCommandNames, {}, &Name::code));
static_assert(std::ranges::is_sorted(kScriptNames, {}, &Name::code));

const char* Find(std::span<const Name> names, int32_t code)
{
    // The search gives the first entry whose code is not smaller, so a hit must still be compared.
    // In the script table 26 leads to the entry for 27 and 700 to the end; both give null.
    const auto found = std::ranges::lower_bound(names, code, {}, &Name::code);
    return found != names.end() && found->code == code ? found->text : nullptr;
}

} // namespace

const char* FindComCommandName(int32_t code)
{
    return Find(kCommandNames, code);
}

C_StringA GetComCommandName(int32_t code)
{
    // This code is tested before the table, so its text is empty whether or not the command list
    // has it. The script table has no entry for it, so GetCommandScriptName gives an empty text
    // too.
    constexpr int32_t kNameless = 259;
    if (code == kNameless)
        return C_StringA();
    if (const char* name = Find(kCommandNames, code))
        return C_StringA::Constant(name);
    C_StringA text;
    // The cast wraps codes above 32767: 40000 becomes "COM_-25536" and 65535 becomes "COM_-1".
    text.Format("COM_%d", static_cast<int>(static_cast<int16_t>(code)));
    return text;
}

C_StringA GetCommandScriptName(int32_t code)
{
    const char* name = Find(kScriptNames, code);
    return name ? C_StringA::Constant(name) : GetComCommandName(code);
}

} // namespace client
