// Random questions and orders of the server, with all fields that they can have. What the client answers, shows and
// stores must be the same as in an earlier run.

#include "tests/control/random_server.h"

#include "platform/system/paths.h"

#include <filesystem>
#include <fstream>

using namespace client;

namespace random_commands_test {

// --- Values of the client and its machine ----------------------------------------------------------------------------

constexpr S_RandomCommand kValueQuestions[] = {
    {COM_OOB_SystemGetString,
     [](Chance& chance, C_Buffer& fields) {
         const std::string id = std::to_string(AnyElement(chance));
         const std::string keys =
             "ARCHITECTURE|PROCESSORARCHITECTURE|orientationlock|AXSUPPORT|FORMELEMENT_LASTRECT:" + id +
             "|SPLITTER_TREE_LAYOUT:" + id +
             "|NONRANDOMTEXT:11|NONRANDOMTEXT:12|NONRANDOMTEXT:13|NONRANDOMTEXT:-1|"
             "%SHOP%|%%|%SHOP|no such key|"
             "SPLITTER_TREE_LAYOUT:100|FORMELEMENT_LASTRECT:100|RTF_LOAD_FILE:R:\\a.txt|"
             "RTF_LOAD_FILE:R:\\b.rtf|RTF_LOAD_FILE:R:\\none";
         fields.WriteStringA(chance.Word(keys).c_str());
     }},
    {COM_OOB_SystemGetStringU,
     [](Chance& chance, C_Buffer& fields) {
         const std::string keys = "{56CC9936-CF3D-4c38-8BC6-C231E6ED7EE3}Text|{B8586085-7F99-4b5e-9DBC-4C385C3B8A18}|"
                                  "_privateSQLGetInfo:7|DEFAULTPRINTER|TDC:x|no such key|FORMELEMENT_LAYOUT:110|"
                                  "FORMELEMENT_LAYOUT:" +
                                  std::to_string(AnyElement(chance));
         const std::string key = chance.Word(keys);
         WriteAnyText(chance, fields, key.starts_with("{B858") ? "DEFAULTPRINTER" : key);
     }},
    {COM_OOB_SystemGetDouble,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteStringA(
             chance
                 .Word("SCREENWIDTH|screenheight|SCREENDPIX|SCREENDPIY|PROCESSMEMORYFREE|LASTACTIVEFORM|IDLETIME|"
                       "HEARTBEAT|TERMINALSERVER|PRINTERDPI:|PRINTERDPI:none|SYSTEMMETRICS:SM_CYCAPTION|"
                       "SYSTEMMETRICS:SM_CXVSCROLL|SYSTEMMETRICS:none|RTF_SHOW_TABLE_GRID|no such key")
                 .c_str());
     }},
    {COM_OOB_SystemGetMemory,
     [](Chance& chance, C_Buffer& fields) {
         C_Buffer arguments;
         const std::string key = chance.Word("CLIENTTIME:|CLIENTTIME:utc|CLIENTTIME:LOCALTIME|CLIENTTIME:x|"
                                             "ENABLEFORMELEMENTCACHE|TRAYTOOLTIPPOPUP|no such key");
         if (key.starts_with("ENABLE")) {
             for (int i = chance.UpTo(4); i > 0; --i)
                 arguments.WriteInt32(AnyElement(chance));
             arguments.WriteInt32(-1);
         } else if (key.starts_with("TRAY")) {
             arguments.WriteInt32(chance.OneIn(2) ? 100 : 9);
             WriteAnyText(chance, arguments, "News");
             WriteAnyText(chance, arguments, "A text");
         }
         fields.WriteStringA(key.c_str());
         fields.WriteBlob(arguments);
     }},
};

TEST(RandomCommands, AskForValues)
{
    const std::string folder = testing::TempDir() + "random-values-" + std::to_string(getpid());
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/a.txt") << "One\r\ntwo";
    std::ofstream(folder + "/b.rtf") << "{\\rtf1 \\b Fat\\b0  text\\par}";
    setenv("SHOP", "Tea & more", 1);
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        const TestStage stage(true);
        platform::SetDrive('R', folder);
        RandomServer server(seed);
        for (int i = 0; i < 15; ++i) {
            server.SayOneOf(kValueQuestions);
            Screen().Wait(static_cast<DWORD>(server.GetChance().One({0, 0, 0, 30, 200})));
        }
        server.TellScreen();
        ExpectOutcome("control/outcomes.txt", "values " + std::to_string(seed), server.GetStory());
    }
    std::filesystem::remove_all(folder);
}

// --- Elements and windows --------------------------------------------------------------------------------------------

C_Buffer AnyFields(Chance& chance)
{
    C_Buffer fields;
    for (int i = chance.UpTo(4); i > 0; --i)
        fields.WriteInt32(chance.OneIn(2) ? chance.UpTo(5) : AnyNumber(chance));
    return fields;
}

constexpr S_RandomCommand kElementCommands[] = {
    {COM_OOB_GetAbsolutSize, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyElement(chance)); }},
    {COM_OOB_GetAbsolutPos, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyElement(chance)); }},
    {COM_OOB_GetPosSizeV14, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyElement(chance)); }},
    {COM_OOB_FormBmpSnapshot, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyElement(chance)); }},
    {COM_OOB_WidgetGet,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(AnyElement(chance));
         fields.WriteInt32(chance.OneIn(10) ? 139 : chance.UpTo(220));
         fields.WriteBlob(AnyFields(chance));
     }},
    {COM_OOB_FlyWindow,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(AnyElement(chance));
         for (int i = 0; i < 2; ++i)
             fields.WriteInt32(chance.One({INT32_MIN, 0, 20, 300, -30}));
         fields.WriteInt32(chance.One({0, -1, 1, 30}));
     }},
    {COM_OOB_ShowTooltip,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(AnyElement(chance));
         WriteAnyText(chance, fields, chance.Word("|A tip|Two\nlines"));
     }},
    {COM_UpdateTooltipDelay,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(AnyNumber(chance));
         fields.WriteInt32(AnyNumber(chance));
     },
     false},
    {COM_Msk_OOB_FWinToTop, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyElement(chance)); }},
    {COM_SetFocus, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyElement(chance)); }, false},
    {COM_WinUpdate,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(chance.One({100, 7}));
     },
     false},
    {COM_WinGeoRecalc,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(chance.One({100, 7}));
     },
     false},
    {COM_SetSplitPosAbsolute,
     [](Chance& chance, C_Buffer& fields) {
         C_Buffer pairs;
         pairs.WriteInt32(149);
         pairs.WriteInt32(chance.One({0, 50, 200, 9999, -1}));
         fields.WriteBlob(pairs);
     },
     false},
    {COM_OOB_GetSystemColor, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(chance.UpTo(32)); }},
    {COM_OOB_FontCache_GetPixelHeight, [](Chance& chance, C_Buffer& fields) { fields.WriteInt16(chance.UpTo(3)); }},
    {COM_OOB_GetTextWidth,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt16(chance.UpTo(3));
         const int count = chance.UpTo(4);
         fields.WriteInt32(count);
         for (int i = 0; i < count; ++i)
             WriteAnyText(chance, fields, chance.Word("|a|Several words|Zwei\nZeilen"));
     }},
    {COM_OOB_StartTimer,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(chance.One({1, 2, 7, -1}));
         fields.WriteInt32(chance.One({0, 50, 300, -1}));
         WriteAnyText(chance, fields, "Clock");
         fields.WriteBoolByte(chance.OneIn(2));
     }},
    {COM_UpdateTimerDelay,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(chance.One({0, 500}));
     },
     false},
    {COM_UpdateCurrencyMode, [](Chance& chance, C_Buffer& fields) { fields.WriteBoolByte(chance.OneIn(2)); }, false},
    {COM_UpdateDefaultFormIcon, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(AnyNumber(chance)); }, false},
    {COM_UpdateDlgSprache,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt16(chance.One({49, 1, 44, 33, 39, 34, 41, 0, -1}));
         fields.WriteInt16(chance.One({-1, 1, 2}));
         fields.WriteInt16(chance.One({49, 1}));
     },
     false},
    {COM_OOB_Beep,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(AnyNumber(chance));
         fields.WriteInt32(chance.UpTo(50));
     }},
    {COM_OOB_CollectCommTimes, [](Chance& chance, C_Buffer& fields) { fields.WriteBoolByte(chance.OneIn(4)); }},
    {COM_OOB_DebuggerBreak, [](Chance&, C_Buffer&) {}},
    {COM_OOB_DebuggerRun, [](Chance&, C_Buffer&) {}},
    {COM_OOB_RestartServer,
     [](Chance&, C_Buffer& fields) {
         fields.WriteStringU(u"");
         fields.WriteBlobA("state");
     }},
    {COM_OOB_WinEditorFind,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(AnyElement(chance));
         WriteAnyText(chance, fields, "text");
         fields.WriteInt32(chance.UpTo(4));
         WriteAnyText(chance, fields, "");
         fields.WriteInt32(chance.One({-1, 0, 5}));
     }},
};

TEST(RandomCommands, AskForElements)
{
    for (uint32_t seed = 1; seed <= 100; ++seed) {
        const TestStage stage(true);
        platform::Answers().LetBoxesAppear();
        RandomServer server(seed);
        for (int i = 0; i < 15; ++i)
            server.SayOneOf(kElementCommands);
        server.TellScreen();
        ExpectOutcome("control/outcomes.txt", "elements " + std::to_string(seed), server.GetStory());
    }
}

// --- Clipboard and registry ------------------------------------------------------------------------------------------

void WriteKeyPath(Chance& chance, C_Buffer& fields)
{
    WriteAnyText(chance, fields,
                 chance.Word("HKEY_CURRENT_USER\\Software\\T|HKEY_CURRENT_USER\\Software\\T\\Inner|HKEY_CURRENT_USER|"
                             "[CLIENT:64KEY]HKEY_CURRENT_USER\\Software\\T|HKEY_NONE\\a|"
                             "[CLIENT:32KEY]HKEY_LOCAL_MACHINE\\Software\\T|"));
}
void WriteKeyAndName(Chance& chance, C_Buffer& fields)
{
    WriteKeyPath(chance, fields);
    WriteAnyText(chance, fields, chance.Word("Name|Other||Inner"));
}

constexpr S_RandomCommand kStoreCommands[] = {
    {COM_OOB_UpdateClipboard,
     [](Chance& chance, C_Buffer& fields) {
         const int kind = chance.One({0, 1, 2, 4});
         fields.WriteInt8(kind);
         if (kind == 1)
             fields.WriteStringA(chance.Word("|narrow|two\nlines").c_str());
         else if (kind == 2)
             fields.WriteStringU(sample::Text(chance.Word("|weit \u20AC|two\r\nlines")));
         else
             fields.WriteInt32(chance.One({1001, 7, -1}));
     }},
    {COM_OOB_QKC_ReadGraphic, [](Chance&, C_Buffer& fields) { fields.WriteInt8(0); }},
    {COM_OOB_QKC_XCV_ReadStringA, [](Chance&, C_Buffer& fields) { fields.WriteInt8(0); }},
    {COM_OOB_QKC_XCV_ReadStringU, [](Chance&, C_Buffer& fields) { fields.WriteInt8(0); }},
    {COM_OOB_QKC_ReadRTF, [](Chance&, C_Buffer& fields) { fields.WriteInt8(0); }},
    {COM_OOB_QKC_ReadEMF, [](Chance&, C_Buffer& fields) { fields.WriteInt8(0); }},
    {COM_OOB_QKC_ReadBlobDesc, [](Chance&, C_Buffer& fields) { fields.WriteInt8(0); }},
    {COM_OOB_QKC_ReadBlobData,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt8(0);
         fields.WriteInt32(chance.UpTo(3) - 1);
     }},
    {COM_OOB_Reg_CreateName, WriteKeyAndName},
    {COM_OOB_Reg_CreateSubkey, WriteKeyAndName},
    {COM_OOB_Reg_DeleteName, WriteKeyAndName},
    {COM_OOB_Reg_DeleteSukey, WriteKeyAndName},
    {COM_OOB_Reg_GetNames, WriteKeyPath},
    {COM_OOB_Reg_GetSubkeys, WriteKeyPath},
    {COM_OOB_Reg_GetType, WriteKeyAndName},
    {COM_OOB_Reg_GetValue, WriteKeyAndName},
    {COM_OOB_Reg_SetValue,
     [](Chance& chance, C_Buffer& fields) {
         WriteKeyAndName(chance, fields);
         const int kind = chance.UpTo(6);
         fields.WriteInt32(kind);
         if (kind == 1)
             fields.WriteBlobA("bytes");
         if (kind == 2 || kind == 4)
             fields.WriteDouble(chance.One({0.0, -1.0, 1.5, 5e9, 1e300}));
         if (kind == 3 || kind == 4)
             WriteAnyText(chance, fields, chance.Word("|text|%HOME%\\x"));
     }},
};

TEST(RandomCommands, UseClipboardAndRegistry)
{
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        const TestStage stage(true);
        RandomServer server(seed);
        server.Say(COM_OOB_Reg_CreateSubkey, Record(u"HKEY_CURRENT_USER\\Software", u"T"));
        server.Say(COM_OOB_Reg_CreateName, Record(u"HKEY_CURRENT_USER\\Software\\T", u"Name"));
        for (int i = 0; i < 20; ++i)
            server.SayOneOf(kStoreCommands);
        ExpectOutcome("control/outcomes.txt", "stores " + std::to_string(seed), server.GetStory());
    }
}

// --- Questions to the user -------------------------------------------------------------------------------------------

constexpr S_RandomCommand kUserQuestions[] = {
    {COM_OOB_CreateWindowsMessageBox3,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt16(chance.One({49, 1, 33}));
         fields.WriteInt16(-1);
         WriteAnyText(chance, fields,
                      chance.Word("Save?|Several\nlines|A very long text that needs more than one "
                                  "line, since it has so many words that a line ends somewhere|"));
         WriteAnyText(chance, fields, chance.Word("Shop|"));
         const int buttons = chance.UpTo(7), picture = chance.UpTo(5);
         fields.WriteInt32(buttons | picture << 4 | chance.UpTo(4) << 8);
         fields.WriteBlob({});
         fields.WriteInt32(chance.UpTo(9));
     }},
    {COM_OOB_CreateWindowsMessageBox,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt16(49);
         fields.WriteInt16(chance.One({-1, 1}));
         WriteAnyText(chance, fields, "Go on?");
         WriteAnyText(chance, fields, "Shop");
         const int buttons = chance.UpTo(7);
         fields.WriteInt32(buttons | chance.UpTo(5) << 4);
     }},
    {COM_OOB_CreateErrorDlg,
     [](Chance& chance, C_Buffer& fields) {
         WriteAnyText(chance, fields, "Shop");
         WriteAnyText(chance, fields, chance.Word("An error\nin line 7|"));
         fields.WriteStringA("tag");
         fields.WriteBoolByte(chance.OneIn(2));
         fields.WriteStringA("word");
         fields.WriteStringA(chance.Word("|anna@example.org").c_str());
         fields.WriteInt32(chance.One({0, 2, 600}));
         fields.WriteBlobA("data");
         fields.WriteStringA(" server ");
     }},
};

TEST(RandomCommands, AskTheUser)
{
    constexpr int kKeys[] = {VK_RETURN, VK_ESCAPE, VK_TAB, VK_RIGHT, VK_LEFT, VK_SPACE, 'J', 'N', 'Y', 'A', VK_DOWN};
    for (uint32_t seed = 1; seed <= 80; ++seed) {
        const TestStage stage(true);
        RandomServer server(seed);
        // When the user has described an error and gives up, the client asks whether he really wants to.
        platform::SetMessageBoxHook([&server](const platform::MessageBoxQuestion& question) {
            server.Tell("  asks " + platform::Utf8FromWide(question.text));
            return server.GetChance().OneIn(2) ? IDYES : IDNO;
        });
        for (int question = 0; question < 2; ++question) {
            server.SayOneOf(kUserQuestions);
            Screen().Wait(1000);
            server.TellScreen();
            for (int i = 0; i < 4; ++i) {
                const int key = server.GetChance().One(kKeys);
                Screen().Key(key).Wait(700);
                server.Tell("key " + std::to_string(key));
                server.Hear();
            }
            Screen().Key(VK_ESCAPE).Key(VK_RETURN);
            server.Hear();
            server.TellScreen();
        }
        ExpectOutcome("control/outcomes.txt", "questions " + std::to_string(seed), server.GetStory());
    }
}

} // namespace random_commands_test
