#include "base/text/server_texts.h"

#include "base/text/base64.h"
#include "base/text/character_maps.h"

#include "platform/system/text.h"

#include <cstdlib>
#include <vector>

namespace client {

bool ParseSideKeyPrefix(C_MultiString& text, RegistryView* view)
{
    static constexpr struct
    {
        std::string_view prefix;
        bool isClient;
        RegistryView view;
    } kPrefixes[] = {
        {"[CLIENT]", true, RegistryView::Default},       {"[CLIENT:32KEY]", true, RegistryView::Bits32},
        {"[CLIENT:64KEY]", true, RegistryView::Bits64},  {"[SERVER]", false, RegistryView::Default},
        {"[SERVER:32KEY]", false, RegistryView::Bits32}, {"[SERVER:64KEY]", false, RegistryView::Bits64},
    };
    if (view)
        *view = RegistryView::Default;
    for (const auto& known : kPrefixes) {
        if (!text.StartsWith(C_StringA::Constant(known.prefix)))
            continue;
        const auto length = static_cast<int32_t>(known.prefix.size());
        if (text.GetKind() == C_MultiString::kNarrow)
            text.SetA(text.GetA().Mid(length));
        else
            text.SetU(text.GetU().Mid(length));
        if (view)
            *view = known.view;
        return known.isClient;
    }
    return false;
}

COLORREF ParseHashColor(const char* text)
{
    const std::string_view all = text ? text : "";
    if (!all.starts_with('#') || (all.size() != 7 && all.size() != 9))
        return kNoColour;
    const auto value = static_cast<uint32_t>(std::strtoul(text + 1, nullptr, 16));
    return RGB(value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF);
}

void MakeTestText(int32_t length, bool random, C_StringA& target)
{
    constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    constexpr std::string_view kBegin = "[Begin]";
    constexpr std::string_view kEnd = "[End]";
    const size_t size = static_cast<size_t>(std::clamp(length, 0, kLongestTestText));
    C_StringA text;
    if (random) {
        std::vector<uint16_t> values(size / 2 + 1);
        for (uint16_t& value : values)
            value = static_cast<uint16_t>(std::rand());
        Base64Encode(static_cast<int32_t>(values.size() * 2), values.data(), text);
        text.SetLength(static_cast<int32_t>(size), ' ');
    } else {
        char* characters = text.GetFillBuffer(static_cast<int32_t>(size));
        for (size_t i = 0; i < size; ++i)
            characters[i] = kAlphabet[i % kAlphabet.size()];
    }
    if (size > kBegin.size() + kEnd.size()) {
        char* characters = text.GetBytesForWrite();
        kBegin.copy(characters, kBegin.size());
        kEnd.copy(characters + size - kEnd.size(), kEnd.size());
    }
    target = text;
}

} // namespace client
