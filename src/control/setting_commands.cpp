// Settings that the server changes by key. Most of them are only stored for other code to read.

#include "control/command_tables.h"
#include "control/control_module.h"
#include "control/controller.h"

#include "base/process/client_settings.h"
#include "base/process/deployment.h"
#include "base/text/base64.h"
#include "base/text/number_texts.h"
#include "base/text/rounding.h"
#include "base/values/date.h"
#include "comm/commands.h"
#include "comm/web_chat.h"
#include "diagnostics/command_trace.h"
#include "diagnostics/crash_report.h"
#include "diagnostics/html_trace.h"
#include "diagnostics/process_end.h"
#include "embedding/com_element.h"
#include "forms/form.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/gdi/gdi_image.h"
#include "services/profiler_data.h"

#include <algorithm>
#include <atomic>

namespace client {

namespace {

// --- Values ---------------------------------------------------------------------------------------------------------

// Ignores blanks and plus signs; the first other character ends the number.
int32_t ReadLenientNumber(std::string_view text)
{
    uint32_t number = 0;
    bool isNegative = false;
    for (const char character : text) {
        if (character == ' ' || character == '\t' || character == '+')
            continue;
        if (character == '-') {
            if (number)
                return 0;
            isNegative = true;
            continue;
        }
        if (character < '0' || character > '9')
            break;
        number = number * 10 + static_cast<uint32_t>(character - '0');
    }
    return static_cast<int32_t>(isNegative ? 0 - number : number);
}

std::vector<int32_t> ReadNumbers(const C_StringA& text, const char* separators)
{
    C_StringListA parts;
    parts.SplitTokensA(text, separators);
    std::vector<int32_t> numbers;
    for (const C_StringA& part : parts)
        numbers.push_back(ParseInt(part.GetView()));
    return numbers;
}

// --- Keys that store a value ----------------------------------------------------------------------------------------

enum class SettingKind : uint8_t {
    StartsWithOne,
    NotZero,
    IsOne,
    Number,  // ignores blanks
    Decimal, // as the C library reads numbers
    Colour,  // three numbers: red, green, blue
};

struct S_NumberKey
{
    const char* key;
    SettingKind kind;
    S_ClientSettings::Number S_ClientSettings::*value;
    int32_t minimum = INT32_MIN;
    int32_t maximum = INT32_MAX;
    bool isRefusedOutside = false; // a value outside is refused; otherwise it becomes the nearest limit
};

using S = S_ClientSettings;
constexpr S_NumberKey kNumberKeys[] = {
    {"SMTP_PORT", SettingKind::Decimal, &S::smtpPort},
    {"SMTP_TIMEOUT", SettingKind::Decimal, &S::smtpTimeout, 1000},
    {"StandardPopup", SettingKind::StartsWithOne, &S::standardPopup},
    {"RTF_WRITE_LEGACY_GRAPHICS", SettingKind::StartsWithOne, &S::rtfWriteLegacyGraphics},
    {"RTF_TEXTBOXGRAPHICS_PROPORTIONAL", SettingKind::StartsWithOne, &S::rtfProportionalTextBoxGraphics},
    {"XTF_TEXTBOXGRAPHICS_PROPORTIONAL", SettingKind::StartsWithOne, &S::rtfProportionalTextBoxGraphics},
    {"RTF_TEXTBOXGRAPHICS_BORDER", SettingKind::StartsWithOne, &S::rtfTextBoxGraphicsBorder},
    {"XTF_TEXTBOXGRAPHICS_BORDER", SettingKind::StartsWithOne, &S::rtfTextBoxGraphicsBorder},
    {"RTF_SHOW_AUTO_HDRFTR", SettingKind::StartsWithOne, &S::rtfShowAutoHeaderFooter},
    {"RTF_SAVE_BMP_AS_PNG", SettingKind::StartsWithOne, &S::rtfSaveBitmapsAsPng},
    {"RTF_HYPHENATION_LEVEL", SettingKind::Number, &S::rtfHyphenationLevel},
    {"RTF_PROTECT_BG_COLOR", SettingKind::Number, &S::rtfProtectedBackColour},
    {"RTF_LINK_COLOR", SettingKind::Number, &S::rtfLinkColour},
    {"RTF_LINK_STYLE", SettingKind::Number, &S::rtfLinkStyle},
    {"RTF_INIT_WITH_PRINTER", SettingKind::StartsWithOne, &S::rtfInitWithPrinter},
    {"RTF_SHOW_TABLE_GRID", SettingKind::StartsWithOne, &S::rtfShowTableGrid},
    {"RTF_TABLE_AUTO_WIDTH", SettingKind::StartsWithOne, &S::rtfTableAutoWidth},
    {"RTF_OLD_TABLE_WIDTH_CALC", SettingKind::StartsWithOne, &S::rtfOldTableWidth},
    {"RTF_SHOW_PAGE_LAYOUT", SettingKind::StartsWithOne, &S::rtfShowPageLayout},
    {"RTF_SHOW_PARAGRAPH_MARKER", SettingKind::StartsWithOne, &S::rtfShowParagraphMarker},
    {"RTF_READONLY_CONTROLS", SettingKind::StartsWithOne, &S::rtfReadOnlyControls},
    {"RTF_PREVIEW_ZOOM", SettingKind::Number, &S::rtfPreviewZoom, 0, 200},
    {"RTF_TOOLBAR_STYLE_WIDTH", SettingKind::Number, &S::rtfStyleBoxWidth},
    {"RTF_TOOLBAR_TYPEFACE_WIDTH", SettingKind::Number, &S::rtfTypefaceBoxWidth},
    {"RTF_HIGH_RESOLUTION", SettingKind::StartsWithOne, &S::rtfHighResolution},
    {"RTF_TEXTBOX_IN_TABLE", SettingKind::StartsWithOne, &S::rtfTextBoxInTable},
    {"XTF_TEXTBOX_IN_TABLE", SettingKind::StartsWithOne, &S::rtfTextBoxInTable},
    {"RTF_SHOW_PICT_IN_PIXEL_SIZE", SettingKind::StartsWithOne, &S::rtfPicturesInPixelSize},
    {"RTF_INDENT_TABLES", SettingKind::Number, &S::rtfIndentTables, 0, 2, true},
    {"XTF_INDENT_TABLES", SettingKind::Number, &S::rtfIndentTables, 0, 2, true},
    {"RTF_ENABLE_GDIPLUS", SettingKind::Number, &S::rtfGdiPlus},
    {"RTF_TRANSPARENCY_RGB", SettingKind::Colour, &S::rtfTransparentColour},
    {"XTF_TRANSPARENCY_RGB", SettingKind::Colour, &S::rtfTransparentColour},
    {"RTF_TOOLBAR_TEXT_COLOR", SettingKind::Colour, &S::rtfToolbarTextColour},
    {"RTF_TOOLBAR_BG_COLOR", SettingKind::Colour, &S::rtfToolbarBackColour},
    {"RTF_TOOLBAR_BORDER_COLOR", SettingKind::Colour, &S::rtfToolbarBorderColour},
    {"RTF_PAGE_LAYOUT_BG_COLOR", SettingKind::Colour, &S::rtfPageBackColour},
    {"RTF_PAGE_LAYOUT_BORDER_COLOR", SettingKind::Colour, &S::rtfPageBorderColour},
    {"HTML_FORCE_WHITE_BG_COLOR", SettingKind::StartsWithOne, &S::htmlWhiteBackground},
    {"HTML_EMBED_PICTURES", SettingKind::StartsWithOne, &S::htmlEmbedsPictures},
    {"PDF_EMBED_FONTS", SettingKind::StartsWithOne, &S::pdfEmbedsFonts},
    {"PDF_EXACT_TEXT_PLACEMENT", SettingKind::StartsWithOne, &S::pdfExactTexts},
    {"PDF_WRITE_BOOKMARKS", SettingKind::StartsWithOne, &S::pdfWritesBookmarks},
    {"PDF_TAGGED", SettingKind::StartsWithOne, &S::pdfTagged},
    {"AXDllHost", SettingKind::Number, &S::hostsLibraries},
    {"AXVariant", SettingKind::Number, &S::hostsWithVariants},
    {"HIDE_LINES_IN_TREES", SettingKind::NotZero, &S::hidesTreeLines},
    {"PANELEFFECTDELAY", SettingKind::Decimal, &S::panelEffectDelay, 1},
    {"SYNTAXEDITOR_ENABLEFOLDING", SettingKind::IsOne, &S::editorFolding},
    {"DEFAULT_TREE_INDENT", SettingKind::Number, &S::treeIndent, 0, INT32_MAX, true},
    {"HTTP_CRYPTUIDLGSELECTCERTIFICATEFROMSTORE", SettingKind::NotZero, &S::asksForCertificate},
};

struct S_TextKey
{
    const char* key;
    SharedText S_ClientSettings::*value;
};
constexpr S_TextKey kTextKeys[] = {
    {"RTF_USERDEFINED_GRAPHIC_FILES", &S::rtfUserGraphicFiles},
    {"CONTEXTMENU_FONT", &S::contextMenuFont},
};

int32_t ReadValue(SettingKind kind, const C_StringA& text)
{
    switch (kind) {
    case SettingKind::StartsWithOne: return text.GetView().starts_with('1');
    case SettingKind::NotZero: return text != "0";
    case SettingKind::IsOne: return text == "1";
    case SettingKind::Number: return ReadLenientNumber(text.GetView());
    case SettingKind::Decimal: return ParseInt(text.GetView());
    case SettingKind::Colour: break;
    }
    C_StringListA parts;
    parts.SplitTokensA(text, ",");
    uint32_t colour = 0;
    for (int32_t i = 0; i < std::min(parts.GetCount(), 3); ++i)
        colour += static_cast<uint32_t>(ReadLenientNumber(parts[i].GetView())) << 8 * i;
    return static_cast<int32_t>(colour);
}

bool StoreNumber(const S_NumberKey& entry, const C_StringA& text)
{
    const int32_t value = ReadValue(entry.kind, text);
    const int32_t limited = std::clamp(value, entry.minimum, entry.maximum);
    if (entry.isRefusedOutside && value != limited)
        return false;
    g_ClientSettings.*entry.value = limited;
    return true;
}

// --- Keys that cause an action --------------------------------------------------------------------------------------

struct S_Setting
{
    C_DeskFrontController& controller;
    const C_StringA& value;
    const C_MultiString& text; // the value in its original encoding
};

int32_t SetDisabledStyle(const S_Setting& setting)
{
    if (setting.value == "0")
        return 1;
    std::vector<int32_t> numbers = ReadNumbers(setting.value, " ");
    numbers.resize(6);
    // Other connections may be drawing with the old values.
    const auto write = [](int32_t& value, int32_t number) { std::atomic_ref<int32_t>(value).store(number); };
    write(g_DisabledStyle.percentBelow, std::clamp(numbers[0], 0, 100));
    write(g_DisabledStyle.pivot, std::clamp(numbers[1], 0, 255));
    for (size_t i = 0; i < 3; ++i)
        write(g_DisabledStyle.shift[i], std::clamp(numbers[i + 2], -255, 255));
    write(g_DisabledStyle.percentAbove, std::clamp(numbers[5], 0, 100));
    return 1;
}

int32_t SetPdfFormat(const S_Setting& setting)
{
    const bool isA1b = setting.value.CompareNoCase("PDF/A-1B") == 0;
    const bool isA3a = setting.value.CompareNoCase("PDF/A-3A") == 0;
    if (!isA1b && !isA3a && setting.value.CompareNoCase("PDF") != 0)
        return 0;
    g_ClientSettings.pdfA1b = isA1b;
    g_ClientSettings.pdfA3a = isA3a;
    return 1;
}

int32_t SetMenuStyle(const S_Setting& setting)
{
    const bool isFlat = setting.value == "2019";
    if (!isFlat && setting.value.CompareNoCase("STANDARD") != 0)
        return 0;
    g_ClientSettings.contextMenuStyle = isFlat;
    return 1;
}

int32_t SetMenuColours(const S_Setting& setting)
{
    SetMenuPalette(S_MenuPalette::FromSetting(setting.value));
    return 1;
}

int32_t SetMenuSymbols(const S_Setting& setting)
{
    setting.controller.SetMenuCheckImages(setting.value);
    return 1;
}

int32_t SetSortSymbols(const S_Setting& setting)
{
    return setting.controller.SetTableSortSymbols(setting.value);
}

int32_t MoveInZOrder(const S_Setting& setting)
{
    constexpr int32_t kBottom = -1, kTop = 1;
    const std::vector<int32_t> numbers = ReadNumbers(setting.value, "#");
    const C_Client__Element* element = numbers.size() == 2 ? setting.controller.FindElement(numbers[0]) : nullptr;
    if (!element || !element->GetHwnd())
        return 0;
    HWND after = numbers[1] == kBottom ? HWND_BOTTOM : HWND_TOP;
    if (numbers[1] != kBottom && numbers[1] != kTop) {
        const C_Client__Element* other = setting.controller.FindElement(numbers[1]);
        if (!other || other->GetForm() != element->GetForm() || !other->GetHwnd())
            return 0;
        after = other->GetHwnd();
    }
    return SetWindowPos(element->GetHwnd(), after, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

// The host runs on the control's thread, so events of parallel processes can't be passed to it.
int32_t FireEvent(const S_Setting& setting)
{
    CQuarnDeskFrontApp* const application = CQuarnDeskFrontApp::Current();
    if (application && setting.controller.GetMPFId() == 0)
        application->FireOnEvent(setting.text.GetU());
    return 1;
}

void Repaint(C_DeskFrontController& controller)
{
    controller.NotifyAll(true);
    controller.FlushUpdates();
    controller.PumpFramePaint();
}

int32_t SetInsetsOfElement(const S_Setting& setting)
{
    const std::vector<int32_t> n = ReadNumbers(setting.value, "#");
    C_Client__Element* element = n.size() == 5 ? setting.controller.FindElement(n[0]) : nullptr;
    if (!element)
        return 0;
    element->SetInsets({n[1], n[2], n[3], n[4]});
    if (C_Client__Form* form = element->GetForm())
        form->InvalidateLayoutFrom(element);
    Repaint(setting.controller);
    return 1;
}

int32_t SetFormZoom(const S_Setting& setting)
{
    const bool isOn = setting.value.CompareNoCase("on") == 0;
    const bool isOff = setting.value.CompareNoCase("off") == 0;
    g_ClientSettings.scalesForms = isOn || (!isOff && ParseInt(setting.value.GetView()) > 100);
    return 1;
}

int32_t SetRounding(const S_Setting& setting)
{
    if (setting.controller.GetMPFId() != 0)
        return 0;
    SetRoundForDecimals(setting.value != "0");
    return 1;
}

int32_t SetNextBreakpoint(const S_Setting& setting)
{
    if (setting.controller.GetProtocolVersion() < since::kBreakpointIds)
        return 0;
    return g_ClientSettings.nextBreakpointId = ReadLenientNumber(setting.value.GetView());
}

int32_t SetModalFade(const S_Setting& setting)
{
    C_StringListA lines;
    lines.SplitA(setting.value, "\n");
    if (lines.GetCount() != 2)
        return 0;
    const COLORREF colour = ResolveColorWord(static_cast<COLORREF>(ParseInt(lines[0].GetView())), kNoColourWord, true);
    const uint32_t opacity = static_cast<uint32_t>(std::min(ParseInt(lines[1].GetView()) & 0xFF, 254));
    const uint32_t rgb = GetRValue(colour) << 16 | GetGValue(colour) << 8 | GetBValue(colour);
    g_ClientSettings.modalFadeColour = static_cast<int32_t>(opacity << 24 | rgb);
    return 1;
}

int32_t SetCertificateName(const S_Setting& setting)
{
    constexpr const char16_t* kUser = u"[CERT_SYSTEM_STORE_CURRENT_USER]";
    constexpr const char16_t* kMachine = u"[CERT_SYSTEM_STORE_LOCAL_MACHINE]";
    C_StringU name = setting.text.GetU();
    g_ClientSettings.certificateOfMachine = name.StartsWith(kMachine);
    for (const C_StringU store : {kUser, kMachine})
        if (name.StartsWith(store)) {
            name = name.Mid(store.GetLength());
            break;
        }
    g_ClientSettings.certificateName.Set(name);
    return 1;
}

// The value has the address, the session and, unless the deployment settings contain it, the pass phrase.
int32_t RegisterWithChat(const S_Setting& setting)
{
    C_StringListA lines;
    lines.SplitA(setting.value, "\n");
    if (lines.GetCount() < 2)
        return 0;
    const C_StringA passPhrase = lines.GetCount() > 2 ? lines[2] : GetDeploymentSetting(kChatPassPhrase);
    if (passPhrase.IsEmpty())
        return 0;
    const C_StringA name = setting.controller.GetSettings().userName.ToStringA();
    C_StringA user;
    Base64EncodeToStringA(name.GetByteLength(), name.GetDataBytes(), user);
    StartWebChat({lines[0], lines[1], passPhrase, user}, &setting.controller,
                 setting.controller.GetMainFrame()->GetWindow());
    return 1;
}

int32_t WriteUserTrace(const S_Setting& setting)
{
    WriteHtmlTraceRow(setting.controller.GetMPFId(), 0, kUserTraceRow, "%s", setting.value.GetText());
    return 1;
}

int32_t SetErrorMail(const S_Setting& setting)
{
    SetErrorMailRecipients(setting.value.GetView());
    return 1;
}

int32_t StartHtmlTrace(const S_Setting& setting)
{
    SetHtmlTraceBase(setting.text.GetU());
    return 1;
}

template <auto Store> int32_t StoreInController(const S_Setting& setting)
{
    (setting.controller.GetSettings().*Store) = setting.text.GetU();
    return 1;
}

int32_t StoreTooltipPrefix(const S_Setting& setting)
{
    setting.controller.GetTooltipSettings().prefix = setting.text.GetU();
    return 1;
}

template <auto Store> int32_t SwitchInController(const S_Setting& setting)
{
    (setting.controller.GetSettings().*Store) = setting.value == "1";
    return 1;
}

int32_t StoreDebuggerBlink(const S_Setting& setting)
{
    setting.controller.GetSettings().debuggerBlinkDelay = ParseInt(setting.value.GetView());
    return 1;
}

int32_t Accept(const S_Setting&)
{
    return 1;
}
int32_t Refuse(const S_Setting&)
{
    return 0;
}

struct S_ActionKey
{
    const char* key;
    int32_t (*act)(const S_Setting& setting);
};
using C = C_Client__Controller::S_Settings;
constexpr S_ActionKey kActionKeys[] = {
    {"GUBED_FPM", WriteUserTrace},
    {"DISABLED_STYLE", SetDisabledStyle},
    {"APP_USERNAME", StoreInController<&C::userName>},
    {"PDF_FORMAT", SetPdfFormat},
    {"AXLateBinding", Accept},
    {"TOOLTIPPREFIX", StoreTooltipPrefix},
    {"GRAPHIC_FOCUS_FRAME", SwitchInController<&C::graphicFocusFrame>},
    {"GRAPHIC_GRAYEDINDISABLEDPANLES", SwitchInController<&C::greysGraphicsInDisabledPanels>},
    {"GRAPHIC_GRAYEDINDISABLEDPANELS", SwitchInController<&C::greysGraphicsInDisabledPanels>},
    {"DEBUGGERBLINKDELAY", StoreDebuggerBlink},
    {"EMAIL4ERRORS", SetErrorMail},
    {"ERRORSUBJECT", StoreInController<&C::errorSubject>},
    {"Z-INDEX", MoveInZOrder},
    {"QDFC_FIREEVENT", FireEvent},
    {"CONTEXTMENU_STYLE", SetMenuStyle},
    {"CONTEXTMENU_COLORS", SetMenuColours},
    {"CONTEXTMENU_SYMBOLS", SetMenuSymbols},
    {"TABLE_SORT_SYMBOLS", SetSortSymbols},
    {"MPF_DEBUG", StartHtmlTrace},
    {"ORIENTATIONLOCK", Refuse},
    {"FORMZOOM", SetFormZoom},
    {"PRECISION", SetRounding},
    {"BREAKPOINT_NEXT_ID", SetNextBreakpoint},
    {"MODALFADECOLOR", SetModalFade},
    {"HTTP_CERTFINDCERTIFICATEINSTORE", SetCertificateName},
    {"WCS_REGISTER", RegisterWithChat},
    {"{6FA7CC54-74E6-4214-9777-C239D0A6DF6E}", SetInsetsOfElement},
};

// These keys end with the number of an object; the value is the number of its event.
struct S_ObjectKey
{
    std::string_view start;
    void (C_Fe_ActiveXElement::*refuse)(int32_t event);
};
constexpr S_ObjectKey kObjectKeys[] = {
    {"AXCancelOnBeforeSave:", &C_Fe_ActiveXElement::RefuseSaving},
    {"AXCancelOnBeforeClose:", &C_Fe_ActiveXElement::RefuseClosing},
};

template <class Entry, size_t n> const Entry* FindKey(const Entry (&entries)[n], const C_StringA& key)
{
    const auto found =
        std::ranges::find_if(entries, [&key](const Entry& entry) { return key.CompareNoCase(entry.key) == 0; });
    return found == std::end(entries) ? nullptr : &*found;
}

int32_t StoreSetting(C_DeskFrontController& controller, const C_StringA& key, const C_MultiString& text)
{
    const C_StringA value = text.GetA();
    if (const S_NumberKey* number = FindKey(kNumberKeys, key))
        return StoreNumber(*number, value);
    if (const S_TextKey* entry = FindKey(kTextKeys, key)) {
        (g_ClientSettings.*entry->value).Set(value);
        return 1;
    }
    if (const S_ActionKey* action = FindKey(kActionKeys, key))
        return action->act({controller, value, text});
    constexpr std::string_view kProfilerData = "PROFILEDATA:";
    if (key.StartsWith(C_StringA(kProfilerData)))
        return SaveProfilerData(C_StringA(key.GetView().substr(kProfilerData.size())).ToStringU(), text.GetU());
    for (const auto& [start, refuse] : kObjectKeys)
        if (key.StartsWith(C_StringA(start))) {
            C_Fe_ActiveXElement* object =
                controller.GetActivexController().FindObject(ParseInt(key.GetView().substr(start.size())));
            if (object)
                (object->*refuse)(ReadLenientNumber(value.GetView()));
            return object ? 1 : 0;
        }
    if (key.StartsWith("RUVARIZED_SYSTEMDATETIME")) {
        std::vector<int32_t> now = ReadNumbers(value, " ");
        now.resize(2);
        SetSubstituteNow(now[0], now[1]);
        return 0;
    }
    if (controller.GetMPFId() == 0 && SetStateColorKey(key, value)) {
        Repaint(controller);
        return 1;
    }
    return 0;
}

void OnSystemSetString(C_ServerCommand& command)
{
    C_StringA key;
    C_MultiString text;
    command.reader.ReadStringA(key);
    command.reader.ReadMultiString(text);
    TraceCommand("   '%s' = '%s'", key, text);
    if (IsFatalEndSetting(C_MultiString(key).GetU()))
        FatalErrorExit(kExitProvoked);
    command.Answer(StoreSetting(ControllerOf(command), key, text));
}

// Older servers use a command of its own to switch on each of these settings.
template <auto Switch> void OnSwitch(C_ServerCommand& command)
{
    g_ClientSettings.*Switch = 1;
    command.Answer(1);
}

using E = S_CommandEntry;
constexpr E kSettingCommands[] = {
    {COM_OOB_RTFWriteLegacyGraphics, E::kRequest, OnSwitch<&S::rtfWriteLegacyGraphics>},
    {COM_OOB_RTFShowAutoHdrFtr, E::kRequest, OnSwitch<&S::rtfShowAutoHeaderFooter>},
    {COM_OOB_RTFTextboxgraphicsProportional, E::kRequest, OnSwitch<&S::rtfProportionalTextBoxGraphics>},
    {COM_OOB_RTFTextboxgraphicsBorder, E::kRequest, OnSwitch<&S::rtfTextBoxGraphicsBorder>},
    {COM_OOB_SystemSetString, E::kRequest, OnSystemSetString},
};

} // namespace

std::optional<double> GetSettingValue(const C_StringA& key)
{
    const S_NumberKey* number = FindKey(kNumberKeys, key);
    if (!number)
        return {};
    const int32_t value = g_ClientSettings.*number->value;
    return number->kind == SettingKind::Colour ? static_cast<double>(static_cast<uint32_t>(value)) : value;
}

std::span<const S_CommandEntry> GetSettingCommands()
{
    return kSettingCommands;
}

} // namespace client
