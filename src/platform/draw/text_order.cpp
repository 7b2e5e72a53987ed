#include "platform/draw/text_order.h"

#include "platform/system/code_pages.h"

#include <pango/pango.h>

#include <algorithm>
#include <memory>
#include <string>

namespace platform {

std::vector<TextStretch> StretchesFromLeft(std::u16string_view line)
{
    constexpr char16_t kFirstFromRight = 0x590; // first unit of Hebrew, Arabic and others
    if (std::ranges::none_of(line, [](char16_t unit) { return unit >= kFirstFromRight; }))
        return {{0, line.size(), false}};
    // Each character has a level. Odd levels run to the left, and a part with a higher level lies within the lower ones
    // around it.
    const std::string utf8 = Utf8FromWide(line);
    PangoDirection base = PANGO_DIRECTION_NEUTRAL;
    const std::unique_ptr<guint8, decltype(&g_free)> levels(
        pango_log2vis_get_embedding_levels(utf8.data(), static_cast<int>(utf8.size()), &base), g_free);
    struct Part
    {
        TextStretch stretch;
        int level;
    };
    std::vector<Part> parts;
    int highest = 0;
    size_t character = 0;
    for (size_t i = 0; i < line.size(); ++i) {
        const bool isSecondHalf = i > 0 && (line[i] & 0xFC00) == 0xDC00 && (line[i - 1] & 0xFC00) == 0xD800;
        const int level = isSecondHalf ? parts.back().level : levels.get()[character++];
        if (parts.empty() || parts.back().level != level)
            parts.push_back({{i, i, level % 2 != 0}, level});
        parts.back().stretch.end = i + 1;
        highest = std::max(highest, level);
    }
    for (int level = highest; level > 0; --level) {
        const auto isWithin = [level](const Part& part) { return part.level >= level; };
        for (auto begin = parts.begin(); (begin = std::find_if(begin, parts.end(), isWithin)) != parts.end();) {
            const auto end = std::find_if_not(begin, parts.end(), isWithin);
            std::reverse(begin, end);
            begin = end;
        }
    }
    std::vector<TextStretch> stretches;
    for (const Part& part : parts)
        stretches.push_back(part.stretch);
    return stretches;
}

} // namespace platform
