/*
 * Gathers facts about the machine and its user and turns each into text. The functions share no
 * state, need no order of calls and ask the system anew each time. GetCurrentUserName,
 * GetLocalIPAddresses and GetTimeZoneText answer with an empty or fixed text when a fact cannot be
 * had, so callers get no error to test. The operating system's caption comes from the class
 * queries, the other version facts from one system structure.
 */
#include "services/system_information.h"

#include "services/system_queries.h"

#include "base/xml/xml_string.h"

#include "platform/system/clock.h"
#include "platform/system/formatting.h"
#include "platform/system/machine.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cstdlib>
#include <fstream>
#include <ifaddrs.h>
#include <iterator>
#include <net/if.h>
#include <sstream>
#include <string>
#include <unistd.h>
#include <vector>

namespace client {

C_StringU GetOperatingSystemXml()
{
    OSVERSIONINFOEX version;
    GetVersionEx(&version);
    const auto number = [](DWORD value) {
        C_StringU text;
        text.Format(u"%i", value);
        return text;
    };
    const C_StringU attributes[][2] = {
        {u"MajorVersion", number(version.dwMajorVersion)},
        {u"MinorVersion", number(version.dwMinorVersion)},
        {u"CSDVersion", version.szCSDVersion},
        {u"SuiteMask", number(version.wSuiteMask)},
        {u"ProductType", number(version.wProductType)},
        {u"ServicePackMajor", number(version.wServicePackMajor)},
        {u"ServicePackMinor", number(version.wServicePackMinor)},
        {u"BuildNumber", number(version.dwBuildNumber)},
        {u"WMICaption", GetOSCaption()},
    };
    // The tag writer takes names and values alternately from one list, so the name must go in
    // directly before its value.
    C_StringList list;
    for (const auto& [name, value] : attributes) {
        list.Add(name);
        list.Add(value);
    }
    C_XmlString xml;
    xml.WriteXmlDeclaration();
    xml.WriteStartTagWithAttributes(u"OperatingSystem", list);
    xml.WriteEndTag(u"OperatingSystem");
    return xml.GetString();
}

C_StringU GetCurrentUserName()
{
    WCHAR name[256] = {};
    DWORD size = 256;
    return GetUserName(name, &size) ? C_StringU(name) : C_StringU();
}

C_StringU GetAccountName()
{
    return C_StringU(std::u16string_view(AccountName()));
}

// The domain is taken from /etc/hosts only, since a name server may take long to answer.
C_StringA GetLocalHostName()
{
    // The array starts as zeros and gethostname is told of one byte less, so the text ends with a
    // zero even when a long name is cut off.
    char name[256] = "";
    gethostname(name, sizeof name - 1);
    C_StringA text(name);
    std::ifstream hosts("/etc/hosts");
    // A host name that already has a dot is kept, and then no line is read.
    for (std::string line; text.FindChar('.') < 0 && std::getline(hosts, line);) {
        std::istringstream words(line.substr(0, line.find('#')));
        // The first word is the address.
        const std::vector<std::string> names{std::istream_iterator<std::string>(words), {}};
        // A line needs an address and at least two names, the first of which is taken as the full
        // one: with the host name "box", an address followed by "box.lan box" gives "box.lan". The
        // comparison uses the name from gethostname, so it still works after an earlier line has
        // changed the text.
        if (names.size() > 2 && std::ranges::find(names, name) != names.end())
            text = C_StringA(names[1]);
    }
    text.MakeLower();
    return text;
}

C_StringA GetLocalIPAddresses()
{
    C_StringA text;
    ifaddrs* first = nullptr;
    // A failure gives an empty text, unlike a list without a usable address, which gives the
    // loopback address at the end.
    if (getifaddrs(&first) != 0)
        return text;
    for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {
        // An interface may have no address, so the pointer is tested before the family is read.
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || entry->ifa_flags & IFF_LOOPBACK)
            continue;
        char address[INET_ADDRSTRLEN];
        const auto* const socket = reinterpret_cast<const sockaddr_in*>(entry->ifa_addr);
        if (inet_ntop(AF_INET, &socket->sin_addr, address, sizeof address))
            text.AppendFormat(text.IsEmpty() ? "%s" : ";%s", address);
    }
    freeifaddrs(first);
    return text.IsEmpty() ? C_StringA("127.0.0.1") : text;
}

C_StringList FindInstalledBrowsers()
{
    constexpr const char* kBrowsers[][2] = {
        {"Mozilla Firefox", "firefox"}, {"Mozilla Firefox ESR", "firefox-esr"}, {"Google Chrome", "google-chrome"},
        {"Chromium", "chromium"},       {"Microsoft Edge", "microsoft-edge"},   {"GNOME Web", "epiphany-browser"},
    };
    C_StringListA folders;
    const char* const path = getenv("PATH");
    folders.SplitA(path ? path : "", ":");
    C_StringList found;
    for (const auto& [name, program] : kBrowsers) {
        // Folders are tried in the order of PATH and the first hit ends the search, so a program
        // found in two folders is listed once.
        for (const C_StringA& folder : folders) {
            const C_StringA file = folder.ConcatText("/").ConcatText(program);
            if (access(file.GetText(), X_OK) != 0)
                continue;
            found.Add(C_StringA(name).ToStringU());
            found.Add(file.ToStringU());
            break;
        }
    }
    return found;
}

C_StringU GetTimeZoneText()
{
    TIME_ZONE_INFORMATION zone;
    const DWORD kind = GetTimeZoneInformation(&zone);
    if (kind == TIME_ZONE_ID_UNKNOWN)
        return u"unknown timezone"; // servers expect this text for zones without daylight saving
    const bool isDaylight = kind == TIME_ZONE_ID_DAYLIGHT;
    // Bias is what must be added to local time to get UTC, so it is positive in the west and the
    // text turns the sign round. A bias of -60 with a daylight bias of -60 makes -120, shown as
    // "UTC +120 minutes".
    const LONG west = zone.Bias + (isDaylight ? zone.DaylightBias : zone.StandardBias);
    C_StringU text;
    text.Format(u"%s    (UTC %s%d minutes)", isDaylight ? zone.DaylightName : zone.StandardName, west > 0 ? u"-" : u"+",
                std::abs(west));
    return text;
}

C_StringU FormatUtcTimeText()
{
    return C_StringU(std::u16string_view(FormatTime(u"%a %b %d %H:%M:%S %Y", UtcCalendar(UnixTime()))));
}

// The digits follow the order of the bytes in memory.
C_StringA MakeGuidText()
{
    C_StringA text;
    GUID id;
    CoCreateGuid(&id);
    // Each of the 16 bytes gives two digits. On a little-endian machine a first field of
    // 0x01020304 begins the text with 04030201.
    for (const std::byte byte : std::as_bytes(std::span(&id, 1)))
        text.AppendFormat("%02X", std::to_integer<int>(byte));
    return text;
}

} // namespace client
