// The server changes random settings of the client. What the client keeps of them, and how its form looks then, must be
// the same as in an earlier run.

#include "tests/control/random_server.h"

#include "base/process/client_settings.h"
#include "graphics/gdi/gdi_image.h"

using namespace client;

namespace random_settings_test {

using S = S_ClientSettings;
// Sets random keys of the client to fitting and unfitting values, and compares what it keeps of
// them with stored outcomes. A seed sends twelve settings from kSettings, sometimes one of the
// older switches, and then asks for one value back. After that the story gets the settings held by
// the controller, the global ones through ShowSettings, and a digest of the screen. The global
// settings outlive a client; RandomServer restores them when it is made and destroyed, so one seed
// doesn't see those of another, and they must be read while the server still exists.
constexpr S::Number S::*kNumbers[] = {
    &S::smtpPort,
    &S::smtpTimeout,
    &S::standardPopup,
    &S::contextMenuStyle,
    &S::panelEffectDelay,
    &S::scalesForms,
    &S::modalFadeColour,
    &S::hidesTreeLines,
    &S::treeIndent,
    &S::rtfProportionalTextBoxGraphics,
    &S::rtfTextBoxGraphicsBorder,
    &S::rtfShowAutoHeaderFooter,
    &S::rtfSaveBitmapsAsPng,
    &S::rtfHyphenationLevel,
    &S::rtfProtectedBackColour,
    &S::rtfLinkColour,
    &S::rtfLinkStyle,
    &S::rtfShowTableGrid,
    &S::rtfTableAutoWidth,
    &S::rtfShowPageLayout,
    &S::rtfShowParagraphMarker,
    &S::rtfPreviewZoom,
    &S::rtfStyleBoxWidth,
    &S::rtfTypefaceBoxWidth,
    &S::rtfPicturesInPixelSize,
    &S::rtfIndentTables,
    &S::rtfTransparentColour,
    &S::rtfToolbarTextColour,
    &S::rtfToolbarBackColour,
    &S::rtfToolbarBorderColour,
    &S::rtfPageBackColour,
    &S::rtfPageBorderColour,
    &S::htmlWhiteBackground,
    &S::htmlEmbedsPictures,
    &S::editorFolding,
    &S::nextBreakpointId,
    &S::rtfWriteLegacyGraphics,
    &S::rtfInitWithPrinter,
    &S::rtfOldTableWidth,
    &S::rtfReadOnlyControls,
    &S::rtfHighResolution,
    &S::rtfTextBoxInTable,
    &S::rtfGdiPlus,
    &S::pdfWritesBookmarks,
    &S::pdfTagged,
    &S::pdfA1b,
    &S::pdfA3a,
    &S::pdfEmbedsFonts,
    &S::pdfExactTexts,
    &S::hostsLibraries,
    &S::hostsWithVariants,
    &S::asksForCertificate,
    &S::certificateOfMachine,
};

// Reads the globals and not the client, so it shows what the commands have left there, whether or
// not an element of the form uses it.
std::string ShowSettings()
{
    std::string text = "settings";
    // The numbers are written without names, in the order of kNumbers. An entry put into the
    // middle of that table moves all later numbers in every stored story.
    for (const auto number : kNumbers)
        text += ' ' + std::to_string(g_ClientSettings.*number);
    for (const int32_t number : {g_DisabledStyle.percentBelow, g_DisabledStyle.pivot, g_DisabledStyle.shift[0],
                                 g_DisabledStyle.shift[1], g_DisabledStyle.shift[2], g_DisabledStyle.percentAbove})
        text += ' ' + std::to_string(number);
    // The name of the certificate is converted so that all three texts have one type and fit into
    // one list. The quotes show an empty text as '' where it would otherwise vanish between the
    // spaces.
    for (const C_StringA& word : {g_ClientSettings.contextMenuFont.Get(), g_ClientSettings.rtfUserGraphicFiles.Get(),
                                  g_ClientSettings.certificateName.Get().ToStringA()})
        text += " '" + std::string(word.GetView()) + '\'';
    return text;
}

// Each key with values that mean something to it. All get other values, too.
constexpr struct
{
    const char* key;
    // Used by the rows that give only a key, such as StandardPopup: two plain switch values, a
    // larger number, a number after a letter, and a word.
    const char* values = "0|1|10|x1|true";
} kSettings[] = {
    {"SMTP_PORT", "25|587| 26|x"},
    {"SMTP_TIMEOUT", "999|1000|1001|5000"},
    {"StandardPopup"},
    {"RTF_WRITE_LEGACY_GRAPHICS"},
    {"RTF_TEXTBOXGRAPHICS_PROPORTIONAL"},
    {"XTF_TEXTBOXGRAPHICS_PROPORTIONAL"},
    {"RTF_TEXTBOXGRAPHICS_BORDER"},
    {"XTF_TEXTBOXGRAPHICS_BORDER"},
    {"RTF_SHOW_AUTO_HDRFTR"},
    {"RTF_SAVE_BMP_AS_PNG"},
    {"RTF_HYPHENATION_LEVEL", "0|1|2|-1|+ 2| 1 2"},
    {"RTF_PROTECT_BG_COLOR", "255|1 000|12a4|1-2"},
    {"RTF_LINK_COLOR", "255|-7"},
    {"RTF_LINK_STYLE", "3|-1"},
    {"RTF_INIT_WITH_PRINTER"},
    {"RTF_SHOW_TABLE_GRID"},
    {"RTF_TABLE_AUTO_WIDTH"},
    {"RTF_OLD_TABLE_WIDTH_CALC"},
    {"RTF_SHOW_PAGE_LAYOUT"},
    {"RTF_SHOW_PARAGRAPH_MARKER"},
    {"RTF_READONLY_CONTROLS"},
    {"RTF_PREVIEW_ZOOM", "-1|0|50|200|201"},
    {"RTF_TOOLBAR_STYLE_WIDTH", "80|-3"},
    {"RTF_TOOLBAR_TYPEFACE_WIDTH", "80|-3"},
    {"RTF_HIGH_RESOLUTION"},
    {"RTF_TEXTBOX_IN_TABLE"},
    {"XTF_TEXTBOX_IN_TABLE"},
    {"RTF_SHOW_PICT_IN_PIXEL_SIZE"},
    {"RTF_INDENT_TABLES", "-1|0|1|2|3"},
    {"XTF_INDENT_TABLES", "-1|0|1|2|3"},
    {"RTF_ENABLE_GDIPLUS", "0|1|2"},
    {"RTF_TRANSPARENCY_RGB", "1,2,3|255,0|7|1,2,3,4"},
    {"XTF_TRANSPARENCY_RGB", "1,2,3|255,0|7|1,2,3,4"},
    {"RTF_TOOLBAR_TEXT_COLOR", "1,2,3|0,0,255"},
    {"RTF_TOOLBAR_BG_COLOR", "1,2,3|0,0,255"},
    {"RTF_TOOLBAR_BORDER_COLOR", "1,2,3|0,0,255"},
    {"RTF_PAGE_LAYOUT_BG_COLOR", "1,2,3|0,0,255"},
    {"RTF_PAGE_LAYOUT_BORDER_COLOR", "1,2,3|0,0,255"},
    {"HTML_FORCE_WHITE_BG_COLOR"},
    {"HTML_EMBED_PICTURES"},
    {"PDF_EMBED_FONTS"},
    {"PDF_EXACT_TEXT_PLACEMENT"},
    {"PDF_WRITE_BOOKMARKS"},
    {"PDF_TAGGED"},
    {"AXDllHost", "0|1|2"},
    {"AXVariant", "0|1|2"},
    {"HIDE_LINES_IN_TREES"},
    {"PANELEFFECTDELAY", "0|1|2|333"},
    {"SYNTAXEDITOR_ENABLEFOLDING"},
    {"DEFAULT_TREE_INDENT", "-1|0|1|40"},
    {"HTTP_CRYPTUIDLGSELECTCERTIFICATEFROMSTORE"},
    {"RTF_USERDEFINED_GRAPHIC_FILES", "C:\\a.png|"},
    {"CONTEXTMENU_FONT", "Arial 9|"},
    {"GUBED_FPM"},
    {"DISABLED_STYLE", "0|10 100 5 6 7 90|-1 -1 -256 256 300 101|101 256 1"},
    {"APP_USERNAME", "Anna|"},
    {"PDF_FORMAT", "PDF|pdf/a-1b|PDF/A-3A|TIFF"},
    {"AXLateBinding"},
    {"TOOLTIPPREFIX", "<b>|"},
    {"GRAPHIC_FOCUS_FRAME"},
    {"GRAPHIC_GRAYEDINDISABLEDPANLES"},
    {"GRAPHIC_GRAYEDINDISABLEDPANELS"},
    {"DEBUGGERBLINKDELAY", "0|500"},
    {"ERRORSUBJECT", "Error|"},
    {"Z-INDEX", "111#1|112#-1|113#111|113|113#9999|9999#1|134#136"},
    {"CONTEXTMENU_STYLE", "2019|standard|2020"},
    {"CONTEXTMENU_COLORS", "102030;405060;708090|;;;;A0B0C0|FF;FF00;FF0000;1;2;3;4|x"},
    {"CONTEXTMENU_SYMBOLS", "1;2|1001"},
    {"TABLE_SORT_SYMBOLS", "1;2;3;4|1;2;3|1001;1001;0;0"},
    {"ORIENTATIONLOCK"},
    {"FORMZOOM", "on|OFF|100|101|x"},
    {"PRECISION"},
    {"BREAKPOINT_NEXT_ID", "0|7|1 2"},
    {"MODALFADECOLOR", "255\n100|255\n255|1\n2\n3|7|-1\n254"},
    {"HTTP_CERTFINDCERTIFICATEINSTORE", "Anna|[CERT_SYSTEM_STORE_CURRENT_USER]Card|"
                                        "[CERT_SYSTEM_STORE_LOCAL_MACHINE]Card"},
    {"{6FA7CC54-74E6-4214-9777-C239D0A6DF6E}", "111#1#2#3#4|9999#1#2#3#4|134#5#5#5#5|111#1|100#9#9#9#9"},
    {"AXCancelOnBeforeSave:7"},
    {"AXCancelOnBeforeClose:7"},
    {"RUVARIZED_SYSTEMDATETIME", "132382981 7|1 2 3|"},
    {"EDITORFGCOLOR_DISABLED", "00FF0000;|0000FF00|x"},
    {"EDITORBGCOLOR_DISABLED", "00FF00FF;|"},
    {"PUSHBUTTONBGCOLOR_DISABLED", "0000FFFF;|FF000000;"},
    {"NO_SUCH_KEY"},
};

constexpr S_RandomCommand kSettingCommands[] = {
    {COM_OOB_SystemSetString,
     [](Chance& chance, C_Buffer& fields) {
         // Key and values come from the same row, so a value is usually one that was listed for
         // its key.
         const auto& [key, values] = chance.One(kSettings);
         fields.WriteStringA(key);
         // About one time in eight the values of the row give way to a list for all keys, with
         // blanks before a number, a negative one, a line break, and 99999999999, which is too
         // large for 32 bits. WriteAnyText then draws which of two kinds of string carries the
         // value, so the same value can arrive in both.
         WriteAnyText(chance, fields, chance.Word(chance.OneIn(8) ? "|0|1|  1|-5|99999999999|on|\n" : values));
     }},
};
// These commands have no fields: the code alone says what to switch, so their functions leave the
// buffer empty.
constexpr S_RandomCommand kOldSwitches[] = {
    {COM_OOB_RTFWriteLegacyGraphics, [](Chance&, C_Buffer&) {}},
    {COM_OOB_RTFShowAutoHdrFtr, [](Chance&, C_Buffer&) {}},
    {COM_OOB_RTFTextboxgraphicsProportional, [](Chance&, C_Buffer&) {}},
    {COM_OOB_RTFTextboxgraphicsBorder, [](Chance&, C_Buffer&) {}},
};

// All of these keys are also in kSettings, so the answer can show a value that was set before.
// With twelve settings from a much longer table the key asked for is often not among them, and the
// answer then tells what the client has without a change.
constexpr char kReadable[] =
    "RTF_SHOW_TABLE_GRID|RTF_PREVIEW_ZOOM|RTF_TOOLBAR_BG_COLOR|RTF_PAGE_LAYOUT_BG_COLOR|PDF_TAGGED|PDF_FORMAT|"
    "BREAKPOINT_NEXT_ID|SMTP_PORT|HTML_EMBED_PICTURES";

TEST(RandomCommands, ChangeSettings)
{
    // Seeds that can be divided by 5 get an older server without a form. Seed 5 takes entry 1 of
    // the older protocols, 260, and seed 35 takes entry 7 % 7 = 0, which is 200.
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        const TestStage stage(true);
        RandomServer server(seed);
        // A key can be drawn more than once; the story then shows what is left after the later
        // value, as the settings are read only after the loop.
        for (int i = 0; i < 12; ++i)
            server.SayOneOf(kSettingCommands);
        // The draw is made in every seed, also when no switch follows.
        if (server.GetChance().OneIn(4))
            server.SayOneOf(kOldSwitches);
        C_Buffer key;
        key.WriteStringA(server.GetChance().Word(kReadable).c_str());
        // Sent as a question. Say runs the client and writes down what it sends, so the answer
        // stands in the story before the settings below.
        server.Say(COM_OOB_SystemGetDouble, key);
        const auto& settings = server.GetRun().Controller().GetSettings();
        // These values belong to the controller of this client and not to the globals, so
        // ShowSettings doesn't cover them. The two values for graphics are written without a space
        // between them: 1 and 0 appear as 10.
        std::ostringstream own;
        own << settings.userName.ToStringA().GetText() << ' ' << settings.errorSubject.ToStringA().GetText() << ' '
            << settings.graphicFocusFrame << settings.greysGraphicsInDisabledPanels << ' '
            << settings.debuggerBlinkDelay << ' '
            << server.GetRun().Controller().GetTooltipSettings().prefix.ToStringA().GetText();
        server.Tell(own.str());
        server.Tell(ShowSettings());
        // Comes last, so one digest covers the joint effect of all settings on the form.
        server.TellScreen();
        ExpectOutcome("control/outcomes.txt", "settings " + std::to_string(seed), server.GetStory());
    }
}

} // namespace random_settings_test
