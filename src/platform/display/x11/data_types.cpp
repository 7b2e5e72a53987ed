/*
 * Translates between the type names in a DataOffer and the atoms that X programs use as targets.
 * Plain text has several targets, other types have the one of the same name. TargetsFor and
 * TypesOf map the names in either direction; ForTarget and FromTarget convert the data where a
 * target has another encoding.
 */
#include "platform/display/x11/data_types.h"

#include "platform/display/display.h"
#include "platform/system/code_pages.h"

#include <X11/Xatom.h>

#include <algorithm>

namespace platform::x11 {

namespace {

// In order of preference, which TypesOf relies on. STRING comes last, because it holds Latin-1 and
// loses other characters.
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

std::vector<OfferedType> TypesOf(Server& server, const std::vector<Atom>& targets)
{
    std::vector<OfferedType> types;
    for (const Atom target : targets) {
        std::string name = server.NameOf(target);
        if (std::ranges::find(kTextTargets, name) != std::end(kTextTargets))
            name = kPlainText;
        // Names without a slash, such as TIMESTAMP, are requests of the protocol and not data.
        // Several text targets make one type.
        if (name.find('/') == name.npos || std::ranges::find(types, name, &OfferedType::type) != types.end())
            continue;
        const std::vector<Atom> known = TargetsFor(server, name);
        // Finds the best target that the owner has: from STRING and UTF8_STRING it takes
        // UTF8_STRING, whatever their order. There is a match, as the name came from one of these
        // targets.
        types.push_back({name, *std::ranges::find_first_of(known, targets)});
    }
    return types;
}

std::string ForTarget(Atom target, std::string data)
{
    if (target != XA_STRING)
        return data;
    std::string narrow;
    // "é" (0xE9) becomes one byte, "€" (0x20AC) a question mark. A character that takes two UTF-16
    // units gives two of them.
    for (const char16_t character : WideFromUtf8(data))
        narrow += character < 0x100 ? static_cast<char>(character) : '?';
    return narrow;
}

std::string FromTarget(Atom target, std::string data)
{
    if (target != XA_STRING)
        return data;
    std::u16string wide;
    // Latin-1 codes equal those of Unicode. Without the cast, a signed char would turn 0xE9 into
    // 0xFFE9.
    for (const char character : data)
        wide += static_cast<unsigned char>(character);
    return Utf8FromWide(wide);
}

} // namespace platform::x11
