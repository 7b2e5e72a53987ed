// Describes the proxy settings of the client's web requests, in terms that the administrators of servers know.

#include "comm/web_requests.h"

#include <cstdlib>
#include <initializer_list>

namespace client {

namespace {

enum ProxyType { kDirect = 1, kProxy = 2 };

struct S_ProxyConfig
{
    ProxyType type = kDirect;
    C_StringU server;
    C_StringU bypass;
};

// The value of the first variable that is set, without its user name and password.
C_StringU GetVariable(std::initializer_list<const char*> names)
{
    for (const char* name : names) {
        const char* const value = std::getenv(name);
        if (!value || !*value)
            continue;
        const std::string_view text(value);
        const size_t login = text.rfind('@');
        return C_StringA(login == text.npos ? text : text.substr(login + 1)).ToStringU();
    }
    return {};
}

S_ProxyConfig GetSystemConfig()
{
    S_ProxyConfig config;
    const C_StringU plain = GetVariable({"http_proxy", "all_proxy", "ALL_PROXY"});
    const C_StringU secure = GetVariable({"https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"});
    if (!plain.IsEmpty())
        config.server = C_StringU(u"http=").Concat(plain);
    if (!secure.IsEmpty())
        config.server += C_StringU(plain.IsEmpty() ? u"https=" : u"; https=").Concat(secure);
    config.bypass = GetVariable({"no_proxy", "NO_PROXY"});
    config.type = config.server.IsEmpty() ? kDirect : kProxy;
    return config;
}

S_ProxyConfig GetSessionConfig()
{
    const C_StringU proxy = GetWebSettings().proxy;
    if (IsSystemProxy(proxy))
        return GetSystemConfig();
    S_ProxyConfig config;
    if (IsNoProxy(proxy))
        return config;
    config.type = kProxy;
    config.server = C_StringU(u"http=http://").Concat(proxy).Concat(u"; https=https://").Concat(proxy);
    return config;
}

C_StringU DescribeProxyConfig(const S_ProxyConfig& config, C_StringU text)
{
    text.AppendFormat(u"INTERNET_PER_CONN_FLAGS: %d ( ", static_cast<int>(config.type));
    text += config.type == kProxy ? u"PROXY_TYPE_PROXY )\n" : u"PROXY_TYPE_DIRECT )\n";
    text += C_StringU(u"INTERNET_PER_CONN_PROXY_SERVER: ").Concat(config.server);
    text += C_StringU(u"\nINTERNET_PER_CONN_PROXY_BYPASS: ").Concat(config.bypass);
    // These lines are always empty, because the client never looks for proxies automatically.
    text += u"\nINTERNET_PER_CONN_AUTODISCOVERY_FLAGS: 0 \n"
            u"INTERNET_PER_CONN_AUTOCONFIG_URL: \n"
            u"INTERNET_PER_CONN_AUTOCONFIG_SECONDARY_URL: \n"
            u"INTERNET_PER_CONN_AUTOCONFIG_LAST_DETECT_URL: \n"
            u"INTERNET_PER_CONN_AUTOCONFIG_LAST_DETECT_TIME: \n"
            u"INTERNET_PER_CONN_AUTOCONFIG_RELOAD_DELAY_MINS: \n\n";
    return text;
}

C_StringU DescribeSession(bool isThere, const char16_t* methods)
{
    C_StringU text;
    if (!isThere) {
        text.Format(
            u"Currently there is no active HINTERNET connection for Kelvane %s Methods to get proxy information "
            u"from.\n\n",
            methods);
        return text;
    }
    text.Format(u"Proxy information for Kelvanes %s Methods:\n\n"
                u"Reading proxy configuration for active HINTERNET connection:",
                methods);
    if (IsSystemProxy(GetWebSettings().proxy))
        text += u" (is an PRECONFIG connection)";
    return DescribeProxyConfig(GetSessionConfig(), text);
}

} // namespace

bool IsSystemProxy(const C_StringU& proxy)
{
    return proxy.IsEmpty() || proxy.CompareNoCase(u"PRECONFIG") == 0 || proxy.CompareNoCase(u"[PRECONFIG]") == 0;
}

bool IsNoProxy(const C_StringU& proxy)
{
    return proxy.CompareNoCase(u"DIRECT") == 0 || proxy.CompareNoCase(u"[DIRECT]") == 0;
}

C_StringU DescribeProxySettings(const C_StringU& value)
{
    const C_StringU ofSystem = DescribeProxyConfig(
        GetSystemConfig(), u"Systems preconfigurated proxy settings:\n\nReading proxy configuration for PRECONFIG:");
    if (!value.IsEmpty() && IsSystemProxy(value))
        return ofSystem;
    const S_HttpState& state = GetHttpState();
    return C_StringU(u"The lines are named after INTERNET_PER_CONN_OPTION; the system's values come from the variables "
                     u"of https://curl.se/libcurl/c/libcurl-env.html\n\n")
        .Concat(DescribeSession(state.hasUrlSession, u"URL"))
        .Concat(DescribeSession(state.hasRequestSession, u"HTTP"))
        .Concat(ofSystem);
}

} // namespace client
