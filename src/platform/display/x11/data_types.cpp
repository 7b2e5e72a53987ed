#include "platform/display/x11/data_types.h"

#include "platform/display/display.h"
#include "platform/system/code_pages.h"

#include <X11/Xatom.h>

#include <algorithm>

namespace platform::x11 {

namespace {

constexpr const char* kTextTargets[] = {"UTF8_STRING", kPlainText, "text/plain", "STRING"};

} // namespace

std::vector<Atom> TargetsFor(Server& server, const std::string& type)
{
    if (type != kPlainText)
        return {server.Name(type.c_str())};
    std::vector<Atom> targets;
    for (const char* name : kTextTargets)
        targets.push_back(server.Name(name));
    return targets;
}

std::vector<std::string> TypesOf(Server& server, const std::vector<Atom>& targets)
{
    std::vector<std::string> types;
    for (const Atom target : targets) {
        std::string name = server.NameOf(target);
        const auto isText = [&](const char* text) { return name == text; };
        if (std::any_of(std::begin(kTextTargets), std::end(kTextTargets), isText))
            name = kPlainText;
        if (name.find('/') != name.npos && std::find(types.begin(), types.end(), name) == types.end())
            types.push_back(std::move(name));
    }
    return types;
}

std::string ForTarget(Atom target, std::string data)
{
    if (target != XA_STRING)
        return data;
    std::string narrow;
    for (const char16_t character : WideFromUtf8(data))
        narrow += character < 0x100 ? static_cast<char>(character) : '?';
    return narrow;
}

std::string FromTarget(Atom target, std::string data)
{
    if (target != XA_STRING)
        return data;
    std::u16string wide;
    for (const char character : data)
        wide += static_cast<unsigned char>(character);
    return Utf8FromWide(wide);
}

} // namespace platform::x11
