#include "embedding/web/addresses.h"

#include "platform/system/code_pages.h"
#include "platform/system/letters.h"
#include "platform/system/text.h"

#include <algorithm>
#include <array>

namespace client {

namespace {

constexpr std::u16string_view kMark = u"://";

struct S_Service
{
    std::u16string_view name;
    int32_t port;
};
constexpr std::array kServices = {S_Service{u"http", 80}, S_Service{u"https", 443}, S_Service{u"ftp", 21},
                                  S_Service{u"ftps", 990}, S_Service{u"file", 0}};

std::u16string WriteOut(const C_StringU& text)
{
    constexpr std::string_view kPlain = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-._~";
    constexpr char16_t kDigits[] = u"0123456789ABCDEF";
    std::u16string result;
    for (const char byte : Utf8FromWide(text.GetView())) {
        const auto value = static_cast<unsigned char>(byte);
        if (kPlain.find(byte) != kPlain.npos)
            result += static_cast<char16_t>(value);
        else
            result += {u'%', kDigits[value >> 4], kDigits[value & 15]};
    }
    return result;
}

} // namespace

std::optional<S_WebAddress> SplitWebAddress(const C_StringU& text)
{
    const std::u16string_view whole = text.GetView();
    const size_t mark = whole.find(kMark);
    if (mark == whole.npos)
        return {};
    const auto service = std::ranges::find_if(
        kServices, [&](const S_Service& known) { return EqualNoCase(known.name, whole.substr(0, mark)); });
    if (service == kServices.end())
        return {};
    std::u16string_view rest = whole.substr(mark + kMark.size());
    S_WebAddress address{std::u16string(service->name), {}, {}, service->port, u"/"};
    if (const size_t path = rest.find_first_of(u"/?#"); path != rest.npos) {
        address.path = rest.substr(path);
        rest = rest.substr(0, path);
    }
    if (const size_t user = rest.rfind(u'@'); user != rest.npos) {
        address.user = rest.substr(0, user);
        rest = rest.substr(user + 1);
    }
    if (const size_t port = rest.rfind(u':'); port != rest.npos && rest.find(u']', port) == rest.npos) {
        address.port = 0;
        for (const char16_t digit : rest.substr(port + 1)) {
            if (digit < u'0' || digit > u'9' || address.port > 0xFFFF)
                return {};
            address.port = address.port * 10 + (digit - u'0');
        }
        rest = rest.substr(0, port);
    }
    address.server = rest;
    return address;
}

bool IsSamePage(const C_StringU& first, const C_StringU& second)
{
    const std::optional<S_WebAddress> one = SplitWebAddress(first);
    const std::optional<S_WebAddress> other = SplitWebAddress(second);
    return one && other && one->service == other->service && one->port == other->port &&
           EqualNoCase(one->server, other->server) && EqualNoCase(one->path, other->path);
}

bool IsWebAddress(const C_StringU& text)
{
    return std::ranges::any_of(kServices, [&](const S_Service& service) {
        return text.StartsWith(C_StringU(service.name).Concat(C_StringU(kMark)));
    });
}

bool IsForUsersPrograms(const C_StringU& address)
{
    static constexpr const char16_t* kKinds[] = {u"http://", u"https://", u"mailto:", u"ftp://",
                                                 u"ftps://", u"tel:",     u"sip:",    u"callto:"};
    return std::ranges::any_of(kKinds, [&](const char16_t* kind) { return address.StartsWith(kind); });
}

C_StringU AddUser(const C_StringU& address, const C_StringU& user, const C_StringU& password)
{
    const std::u16string_view text = address.GetView();
    const size_t mark = text.find(kMark);
    if (mark == text.npos || address.StartsWith(u"file:"))
        return address;
    std::u16string whole(text);
    whole.insert(mark + kMark.size(), WriteOut(user) + u':' + WriteOut(password) + u'@');
    return C_StringU(whole);
}

} // namespace client
