/*
 * Reads menu palettes from a setting, and keeps the one palette of the context menus. A palette
 * starts with the defaults of its struct, and the given colours then overwrite them in order. The
 * shared palette is copied in and out under a mutex, so a reader gets a complete one, and a later
 * change does not reach the copy it holds.
 */
#include "gui/menu_palette.h"

#include "base/text/string_list.h"
#include "graphics/drawing/colour_words.h"

#include <array>
#include <charconv>
#include <mutex>

namespace client {

namespace {

constexpr COLORREF kNotGiven = 0xFFFFFFFF;

std::mutex lock;
S_MenuPalette contextMenuPalette;

} // namespace

S_MenuPalette S_MenuPalette::FromSetting(const C_StringA& text)
{
    std::array<COLORREF, 7> colours;
    colours.fill(kNotGiven);
    C_StringListA parts;
    parts.SplitTokensA(text, ";");
    for (size_t i = 0; i < colours.size() && static_cast<int32_t>(i) < parts.GetCount(); ++i) {
        const auto digits = parts[static_cast<int32_t>(i)].GetView();
        // from_chars leaves the colour as it was when a part does not begin with a digit or does
        // not fit into 32 bits, so such a part counts as not given.
        std::from_chars(digits.data(), digits.data() + digits.size(), colours[i], 16);
    }
    const auto take = [](COLORREF given, std::initializer_list<COLORREF*> entries) {
        const bool isGiven = given != kNotGiven && given != kColourNotSet;
        for (COLORREF* entry : entries)
            *entry = isGiven ? given : *entry;
        return isGiven;
    };

    S_MenuPalette palette;
    take(colours[0], {&palette.text});
    take(colours[1], {&palette.disabledText});
    take(colours[2], {&palette.background});
    take(colours[3], {&palette.imageColumn, &palette.checkFill, &palette.checkFrame});
    // The selection also colours the box of check marks, replacing what index 3 may just have set.
    if (take(colours[4], {&palette.selectedFill})) {
        palette.checkFill = ThemeShadeSoft(colours[4]);
        palette.checkFrame = ThemeShadeDeep(colours[4]);
    }
    take(colours[5], {&palette.selectedFrame});
    // Follows the final background, so the struct's default separator does not survive here; index
    // 6 has to come after it.
    palette.separator = ThemeShadeDark(palette.background);
    take(colours[6], {&palette.separator});
    return palette;
}

S_MenuPalette GetMenuPalette()
{
    const std::scoped_lock guard(lock);
    return contextMenuPalette;
}

void SetMenuPalette(const S_MenuPalette& palette)
{
    const std::scoped_lock guard(lock);
    contextMenuPalette = palette;
}

void SetClientMenuPalette()
{
    constexpr COLORREF kWhite = 0xFFFFFF;
    constexpr COLORREF kLightBlue = 0xF0D6B1;
    S_MenuPalette palette;
    palette.imageColumn = palette.checkFill = palette.checkFrame = palette.background = kWhite;
    palette.text = 0x5E5E5E;
    palette.selectedFill = palette.selectedFrame = kLightBlue;
    palette.separator = 0xE4E4E4;
    SetMenuPalette(palette);
}

} // namespace client
