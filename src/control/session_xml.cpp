// Describes all open forms and dialogs as XML, for recorded steps and for servers.
#include "control/command_tables.h"
#include "control/controller.h"

#include "base/xml/xml_string.h"
#include "comm/protocol_version.h"
#include "forms/element_description.h"
#include "forms/form.h"
#include "gui/monitors.h"
#include "services/system_information.h"

#include <ctime>

namespace client {

namespace {

struct S_Word
{
    const char16_t* name;
    const char16_t* meaning;
};

constexpr S_Word kAttributes[] = {
    {u"F", u"Focus-Handle"},
    {u"G", u"Position and size on screen"},
    {u"D", u"Element-Create/Drops"},
    {u"H", u"Element-Handle"},
    {u"R", u"Reference-Handle"},
    {u"SO", u"Scroll Offsets: x;y[;...]"},
    {u"U", u"UID-Path"},
    {u"L", u"Form-Title"},
};

constexpr S_Word kElements[] = {
    {u"A", u"Alignment: Left;Top;Right;Bottom"},
    {u"C", u"Colors"},
    {u"CTP", u"Colum Type"},
    {u"Dx", u"Multiple Tags for elements's data"},
    {u"F", u"Font-Description"},
    {u"G", u"Position and size on screen"},
    {u"H", u"Element-Handle"},
    {u"I", u"Graphic"},
    {u"L", u"Label"},
    {u"N", u"WidgetName"},
    {u"P", u"Kelvanes pos and size"},
    {u"S", u"Styles"},
    {u"S2", u"Styles2"},
    {u"S3", u"Styles3"},
    {u"S0", u"Private styles for qTD"},
    {u"SSS", u"Signature of snapshot image"},
    {u"X", u"Element's type ID (FeCreateID)"},
};

void WriteLegend(C_XmlString& xml)
{
    C_StringList attributes;
    for (const S_Word& word : kAttributes) {
        attributes.Add(word.name);
        attributes.Add(word.meaning);
    }
    xml.WriteStartTag(u"Help");
    xml.WriteStartTagWithAttributes(u"FE-Element", attributes);
    for (const S_Word& word : kElements)
        xml.WriteElementU(word.name, word.meaning);
    xml.WriteEndTag(u"FE-Element", true);
    xml.WriteEndTag(u"Help", true);
}

C_StringU GetUtcText()
{
    const std::time_t now = std::time(nullptr);
    std::tm parts;
    char text[32];
    gmtime_r(&now, &parts);
    asctime_r(&parts, text);
    return C_StringA(std::string_view(text, std::strcspn(text, "\n"))).ToStringU();
}

C_StringU GetDisplays()
{
    constexpr int kColourDepth = 32;
    C_StringA text;
    for (int32_t i = 0; i < GetMonitorCount(); ++i) {
        const RECT monitor = GetMonitorRect(i);
        text.AppendFormat("%s%dx%d_%dx%d_%d", i == 0 ? "" : " ", int{monitor.left}, int{monitor.top},
                          int{monitor.right - monitor.left}, int{monitor.bottom - monitor.top}, kColourDepth);
    }
    return text.ToStringU();
}

void WriteDialogXml(C_Client__Controller& controller, const C_Client__SpecialDialog& dialog, C_XmlString& xml)
{
    C_StringList attributes;
    for (const char16_t* word : {u"T", u"Form", u"R", u"0", u"H", u"0"})
        attributes.Add(word);
    xml.WriteStartTagWithAttributes(u"FE", attributes);
    xml.WriteElementU(u"L", dialog.IsMessageBox() ? C_StringU(u"WinMessage")
                                                  : C_StringU(std::u16string_view(dialog.GetWindowText())));
    xml.WriteElementU(u"MSG", dialog.GetText());
    xml.WriteElementA(u"SSS", StorePicture(controller, dialog.m_hWnd));
    xml.WriteEndTag(u"FE", true);
}

} // namespace

C_StringU BuildSessionXml(C_DeskFrontController& controller, bool full, bool withInformation)
{
    constexpr int32_t kUsualLength = 102400;
    C_XmlString xml(kUsualLength, true);
    xml.WriteXmlDeclaration();
    C_StringList attributes;
    const auto add = [&attributes](const char16_t* name, const C_StringU& value) {
        attributes.Add(name);
        attributes.Add(value);
    };
    C_StringA protocol;
    protocol.Format("%d", controller.GetProtocolVersion());
    add(u"Version", controller.GetAttachedRecorder() ? u"20" : u"-1");
    add(u"PVersion", protocol.ToStringU());
    if (withInformation) {
        add(u"ExecutedAt", GetUtcText());
        add(u"ExecutedOn", GetLocalHostName().ToStringU());
    }
    add(u"Displays", GetDisplays());
    add(u"Server", controller.GetServerIdentity().versionText);
    add(u"Client", kClientVersionText);
    xml.WriteStartTagWithAttributes(u"QuarnTrialDepot", attributes);
    if (withInformation && full)
        WriteLegend(xml);
    for (const C_Client__SpecialDialog* dialog : controller.GetOpenDialogs().GetSpecialDialogs())
        WriteDialogXml(controller, *dialog, xml);
    for (C_Client__Form* form : controller.GetForms())
        WriteElementXml(*form, xml, full);
    xml.WriteEndTag(u"QuarnTrialDepot", true);
    return xml.GetString();
}

} // namespace client
