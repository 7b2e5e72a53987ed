#include "comm/start_parameters.h"

#include "base/text/character_maps.h"
#include "base/text/number_texts.h"
#include "base/values/country_codes.h"
#include "comm/debug_logs.h"
#include "diagnostics/secrets.h"

#include "platform/system/resources.h"
#include "platform/system/text.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kSocketPort = 3541;
constexpr int32_t kRpcDistance = 1000;

struct S_ServerAddress
{
    C_StringU login; // "user:password@"
    C_StringU host;
    C_StringU path;
    int32_t port = 0;
};

// Examples: "host:4000/app", "user:password@host", "[::1]:4000"
S_ServerAddress SplitServerAddress(const C_StringU& text)
{
    S_ServerAddress address;
    const int32_t slash = text.FindChar(u'/');
    address.host = slash < 0 ? text : text.Left(slash);
    address.path = slash < 0 ? C_StringU() : text.Mid(slash);
    const auto login = static_cast<int32_t>(address.host.GetView().rfind(u'@') + 1); // 0 without one
    address.login = address.host.Left(login);
    address.host = address.host.Mid(login);
    const auto numbersEnd = static_cast<size_t>(address.host.FindChar(u']') + 1); // 0 without one
    const auto colon = static_cast<int32_t>(address.host.GetView().find(u':', numbersEnd));
    if (numbersEnd == 0 && colon != static_cast<int32_t>(address.host.GetView().rfind(u':'))) {
        address.host = C_StringU(u"[").Concat(address.host).Concat(u"]"); // a plain address such as "::1" has no port
    } else if (colon >= 0) {
        address.port = ParseInt(address.host.GetView().substr(static_cast<size_t>(colon) + 1));
        address.host = address.host.Left(colon);
    }
    return address;
}

// "https://user:password@host/app"
C_StringU GetLogin(std::u16string_view address)
{
    const size_t scheme = address.find(u"://");
    address.remove_prefix(scheme == address.npos ? 0 : scheme + 3);
    const size_t end = address.rfind(u'@');
    return end == address.npos ? C_StringU() : C_StringU(address.substr(0, end));
}

bool RemoveScheme(C_StringU& text, const char16_t* scheme)
{
    const C_StringU prefix(scheme);
    if (!text.StartsWith(prefix))
        return false;
    text = text.Mid(prefix.GetLength());
    return true;
}

int32_t DefaultPort(const S_StartParameters& record)
{
    if (!record.forceHttp)
        return kSocketPort;
    return record.secure ? 443 : 80;
}

int32_t ReadPort(const C_StringPairList& list, const char16_t* key, int32_t inAddress, const S_StartParameters& record)
{
    const int32_t port = inAddress ? inAddress : ParseInt(list.GetValue(key).GetView());
    return port ? port : DefaultPort(record);
}

// Returns -1 for none. Without a number, the port follows from that of the server.
int32_t ReadRpcPort(const C_StringU& value, int32_t serverPort)
{
    if (value.IsEmpty())
        return -1;
    const int32_t port =
        value == C_StringPairList::kSwitchMarker ? serverPort + kRpcDistance : ParseInt(value.GetView());
    return port ? port : -1;
}

void ReadSwitches(const C_StringPairList& list, S_StartParameters& record)
{
    const struct
    {
        const char16_t* key;
        bool S_StartParameters::*field;
    } switches[] = {
        {u"forcehttp", &S_StartParameters::forceHttp},
        {u"startupuispy", &S_StartParameters::startupUiSpy},
        {u"startuptdcspy", &S_StartParameters::startupTdcSpy},
        {u"noproxy", &S_StartParameters::noProxy},
        {u"norestart", &S_StartParameters::noRestart},
        {u"nosharedmem", &S_StartParameters::noSharedMem},
        {u"IdentifyAsHTML", &S_StartParameters::identifyAsHtml},
        {u"IdentifyAsHTML5", &S_StartParameters::identifyAsHtml5},
        {u"IdentifyAsJAVA", &S_StartParameters::identifyAsJava},
        {u"IdentifyAsIOS", &S_StartParameters::identifyAsIos},
    };
    for (const auto& known : switches)
        if (list.IsSwitchOn(known.key))
            record.*known.field = true;
    if (list.IsSwitchOn(u"secure"))
        record.forceHttp = record.secure = true;
    const C_StringU optimize = list.GetValue(u"optimizeformposition");
    if (optimize == u"1" || optimize == u"0")
        record.optimizeFormPosition = optimize == u"1" ? S_StartParameters::kOn : S_StartParameters::kOff;
}

void ReadHosts(const C_StringPairList& list, S_StartParameters& record)
{
    C_StringU host = list.GetValue(u"host");
    if (RemoveScheme(host, u"http://"))
        record.forceHttp = true;
    else if (RemoveScheme(host, u"https://"))
        record.forceHttp = record.secure = true;
    const S_ServerAddress address = SplitServerAddress(host);
    record.login = address.login;
    record.host = address.host;
    record.path = address.path;
    record.forceHttp |= !record.path.IsEmpty();

    record.port = 0;
    record.rpcPort = -1;
    if (!record.host.IsEmpty()) {
        record.port = ReadPort(list, u"port", address.port, record);
        record.rpcPort = ReadRpcPort(list.GetValue(u"rpcport"), record.port);
    }

    C_StringU backup = list.GetValue(u"backuphost");
    RemoveScheme(backup, u"http://");
    const S_ServerAddress other = SplitServerAddress(backup);
    record.backupHost = other.host;
    record.backupPath = other.path;
    record.backupPort = other.host.IsEmpty() ? 0 : ReadPort(list, u"backupport", other.port, record);
}

void ReadHeartbeat(const C_StringPairList& list, S_StartParameters& record)
{
    for (const char16_t* key : {u"HBDelay", u"Heartbeat"}) {
        const C_StringU value = list.GetValue(key);
        if (!value.IsEmpty())
            record.heartbeatDelay = std::clamp(ParseInt(value.GetView()), 10, 600000);
    }
}

uint32_t ParseRseVersion(const C_StringU& text)
{
    if (text.IsEmpty())
        return 0;
    int major = 254, minor = 254, patch = 254, build = 254;
    if (text.FindChar(u'\u00DF') >= 0)
        Scan(text.GetText(), u"%i.%i.%i\u00DF%i", &major, &minor, &patch, &build);
    else
        Scan(text.GetText(), u"%i.%i.%i", &major, &minor, &patch);
    for (const int part : {major, minor, patch})
        if (part >= 256 || part < 0)
            return 0;
    const bool isWild = minor == 254 && patch == 254 && text.FindChar(u'.') < 0;
    const uint32_t marker = build == 255 || text.GetView().ends_with(u'w') || isWild ? 255 : 0;
    return static_cast<uint32_t>(major) << 24 | static_cast<uint32_t>(minor) << 16 | static_cast<uint32_t>(patch) << 8 |
           marker;
}

void ReadProfile(const C_StringPairList& list, S_StartParameters& record)
{
    const C_StringU value = list.GetValue(u"Profile");
    const bool client = value.CompareNoCase(u"CLIENT") == 0;
    record.profile = list.IsSwitchOn(u"Profile") || client || value.CompareNoCase(u"SERVER") == 0;
    record.profileClient = client;
}

} // namespace

S_StartParameters ParseStartParameters(const C_StringU& text, TextSource source)
{
    S_StartParameters record;
    if (text.IsEmpty())
        return record;
    C_StringPairList& list = record.arguments;
    ParseCommandLineArgs(text, list);
    record.tokenText = list.JoinLinesU();
    record.commandLine = list.ToCommandLine();
    for (const char16_t* address : {u"host", u"backuphost", u"proxy"})
        KeepOutOfLogs(GetLogin(list.GetValue(address).GetView()));

    ReadSwitches(list, record);
    ReadHosts(list, record);
    record.proxy = list.GetValue(u"proxy");
    record.debug = !list.GetValue(u"debug").IsEmpty();
    record.preferX64 = !list.GetValue(u"preferX64").IsEmpty();
    record.forceAppHost = list.GetValue(u"ForceAppHost");
    ReadHeartbeat(list, record);
    record.application = list.FirstValueOf({u"apx", u"kif"});
    record.ver = list.GetValue(u"ver");
    record.start = list.GetValue(u"start");
    record.rseVersion = ParseRseVersion(list.GetValue(u"rseversion"));
    ReadProfile(list, record);
    OpenDebugLogs(list, source == TextSource::Host);
    const C_StringU language = list.GetValue(u"language");
    if (!language.IsEmpty())
        SetThreadUILanguage(record, static_cast<int16_t>(ParseInt(language.GetView())));
    return record;
}

bool SetThreadUILanguage(S_StartParameters& record, int16_t code)
{
    const bool changes = record.language != code;
    record.language = code;
    // The thread's language is set even when the record has that code already: a new thread starts with the system's
    // language.
    const auto country = static_cast<uint16_t>(code);
    platform::SetThreadUILanguage(IsGermanSpeakingCountry(country)    ? LANG_GERMAN
                                  : IsSpanishSpeakingCountry(country) ? LANG_SPANISH
                                  : code == 33                        ? LANG_FRENCH
                                  : code == 39                        ? LANG_ITALIAN
                                                                      : LANG_ENGLISH);
    return changes;
}

C_StringU FormatRSEVersionParameter(const S_StartParameters& record)
{
    const uint32_t version = record.rseVersion;
    const auto part = [&](int shift) { return static_cast<int>(version >> shift & 0xFF); };
    C_StringU text;
    if (part(0))
        text.Format(u" -RSEVersion=%d.%d.%d\u00DF%d", part(24), part(16), part(8), part(0));
    else if (version)
        text.Format(u" -RSEVersion=%d.%d.%d", part(24), part(16), part(8));
    return text;
}

} // namespace client
