/*
 * Sorts addresses by how they begin and cuts parts out of them, as plain text except in ServerOf,
 * which leaves the parsing to WebKit. TakeUser changes the text it is given, while WithoutUser
 * works on a copy and drops what was cut out. A part that is missing comes back as an empty text.
 */
#include "embedding/web/page_helper/addresses.h"

#include <algorithm>
#include <cstring>
#include <strings.h>
#include <webkit2/webkit2.h>

namespace pages {

bool StartsWith(const std::string& text, const char* start)
{
    return strncasecmp(text.c_str(), start, strlen(start)) == 0;
}

static bool StartsWithOneOf(const std::string& address, std::initializer_list<const char*> services)
{
    return std::ranges::any_of(services, [&](const char* service) { return StartsWith(address, service); });
}

bool IsOnWeb(const std::string& address)
{
    return StartsWithOneOf(address, {"http:", "https:"});
}

bool IsOnlyForPages(const std::string& address)
{
    return StartsWithOneOf(address, {"about:", "blob:", "data:", "file:", "javascript:"});
}

std::string TakeUser(std::string& address)
{
    const size_t start = address.find("://");
    if (start == address.npos)
        return {};
    const size_t end = address.find_first_of("/?#", start + 3);
    const size_t at = address.rfind('@', end);
    if (at == address.npos || at <= start)
        return {};
    const std::string user = address.substr(start + 3, at - (start + 3));
    address.erase(start + 3, user.size() + 1);
    return user;
}

std::string WithoutUser(const char* address)
{
    std::string text = address ? address : "";
    TakeUser(text);
    return text;
}

std::string ServerOf(const std::string& address)
{
    if (!IsOnWeb(address))
        return {};
    WebKitSecurityOrigin* const origin = webkit_security_origin_new_for_uri(address.c_str());
    char* const text = webkit_security_origin_to_string(origin);
    const std::string server = text ? text : "";
    g_free(text);
    webkit_security_origin_unref(origin);
    return server;
}

} // namespace pages
