#include "comm/start_check.h"

#include "base/process/arguments.h"
#include "base/text/number_texts.h"
#include "diagnostics/secrets.h"
#include "resources/texts/connection.h"

#include <algorithm>

namespace client {

namespace {

constexpr std::u16string_view kConnection[] = {u"host",       u"port",      u"proxy",    u"backuphost",
                                               u"backupport", u"forcehttp", u"language", u"noproxy"};

std::u16string LowerCase(std::u16string_view text)
{
    std::u16string lower(text);
    for (char16_t& letter : lower)
        letter += letter >= u'A' && letter <= u'Z' ? u'a' - u'A' : 0;
    return lower;
}

// One letter too many, too few or another one, or two that changed places.
bool IsSlipOf(std::u16string_view typed, std::u16string_view meant)
{
    if (typed.size() > meant.size())
        std::swap(typed, meant);
    if (meant.size() - typed.size() > 1)
        return false;
    const auto [first, other] = std::ranges::mismatch(typed, meant);
    const std::u16string_view left(first, typed.end()), right(other, meant.end());
    if (left.size() < right.size())
        return left == right.substr(1);
    if (left.empty())
        return false;
    const bool areSwapped = left.size() > 1 && left[0] == right[1] && left[1] == right[0];
    return left.substr(1) == right.substr(1) || (areSwapped && left.substr(2) == right.substr(2));
}

bool IsPort(std::u16string_view text)
{
    const bool isNumber = !text.empty() && text.size() <= 5 &&
                          std::ranges::all_of(text, [](char16_t sign) { return sign >= u'0' && sign <= u'9'; });
    return isNumber && ParseInt(text) <= 0xFFFF; // 0, or none, is the usual one
}

// "https://server.example:4711/desk"; numbers with colons are no names.
std::u16string_view PortOf(std::u16string_view host)
{
    if (const size_t scheme = host.find(u"://"); scheme != host.npos)
        host.remove_prefix(scheme + 3);
    host = host.substr(0, host.find(u'/'));
    host.remove_prefix(host.rfind(u'@') + 1);
    const size_t colon = host.find(u':');
    return colon == host.npos || colon != host.rfind(u':') ? std::u16string_view() : host.substr(colon + 1);
}

C_StringU Say(const UiText& text, std::u16string_view first, std::u16string_view second = {})
{
    C_StringU said;
    said.Format(text.ForThread(), std::u16string(first).c_str(), std::u16string(second).c_str());
    return said;
}

} // namespace

S_StartMistake FindStartMistake(const C_StringU& startText)
{
    C_StringPairList list;
    ParseCommandLineArgs(startText, list);
    const auto valueOf = [&list](const char16_t* key) {
        const C_StringU value = list.GetValue(key);
        return std::u16string(value == C_StringPairList::kSwitchMarker ? std::u16string_view() : value.GetView());
    };
    const std::u16string host = valueOf(u"host");
    if (host.empty() && list.IndexOfKey(u"host", false) >= 0)
        return {texts::kNoHost.ForThread(), true};
    for (const char16_t* key : {u"port", u"backupport"}) {
        const std::u16string port = valueOf(key);
        if (!port.empty() && !IsPort(port))
            return {Say(texts::kNoPort, std::u16string(u"-") + key + u"=" + port), true};
    }
    const std::u16string_view portOfHost = PortOf(host);
    if (!portOfHost.empty() && !IsPort(portOfHost))
        return {Say(texts::kNoPort, WithoutLogins(C_StringU(u"-host=" + host)).GetView()), true};
    for (int32_t pair = 0; pair < list.GetPairCount(); ++pair) {
        const std::u16string key = LowerCase(list.GetKeyAt(pair).GetView());
        if (std::ranges::count(kConnection, key))
            continue;
        const auto meant = std::ranges::find_if(kConnection, [&](auto known) { return IsSlipOf(key, known); });
        if (meant != std::end(kConnection))
            return {Say(texts::kMistypedArgument, key, *meant), host.empty()};
    }
    return {};
}

} // namespace client
