/*
 * Feeds key symbols to the compose state of xkbcommon and turns finished sequences into UTF-16
 * text. Load must have succeeded first; until then Take returns false for every key. mKeys repeats
 * the symbols that the state has consumed but not yet turned into text, so that Finish can still
 * type them when the sequence breaks off.
 */
#include "platform/display/x11/composer.h"

#include "platform/system/code_pages.h"

#include <X11/keysym.h>
#include <clocale>
#include <utility>
#include <xkbcommon/xkbcommon-compose.h>

namespace platform::x11 {

namespace {

std::u16string TextOf(xkb_compose_state* state)
{
    char text[64] = {};
    xkb_compose_state_get_utf8(state, text, sizeof text);
    return WideFromUtf8(text);
}

} // namespace

// Gives an empty text for keys that type nothing, such as the arrows.
std::u16string TextOfSymbol(KeySym symbol)
{
    char text[16] = {};
    xkb_keysym_to_utf8(static_cast<xkb_keysym_t>(symbol), text, sizeof text);
    return WideFromUtf8(text);
}

Composer::~Composer()
{
    xkb_compose_state_unref(mState);
}

void Composer::Load()
{
    if (mState)
        return;
    constexpr auto kNoKeyboards =
        static_cast<xkb_context_flags>(XKB_CONTEXT_NO_DEFAULT_INCLUDES | XKB_CONTEXT_NO_ENVIRONMENT_NAMES);
    xkb_context* const context = xkb_context_new(kNoKeyboards);
    if (!context)
        return;
    xkb_context_set_log_level(context, XKB_LOG_LEVEL_CRITICAL);
    xkb_compose_table* table = nullptr;
    // The lists of old locales that are not in UTF-8 cannot be read.
    for (const char* const locale : {static_cast<const char*>(setlocale(LC_CTYPE, nullptr)), "en_US.UTF-8"})
        if (!table && locale)
            table = xkb_compose_table_new_from_locale(context, locale, XKB_COMPOSE_COMPILE_NO_FLAGS);
    // The state holds its own reference to the table, so both table and context can be released
    // below. The unref functions accept null.
    if (table)
        mState = xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS);
    xkb_compose_table_unref(table);
    xkb_context_unref(context);
}

bool Composer::Take(KeySym symbol, std::u16string& text)
{
    // Modifiers such as Shift are ignored by the state. They leave a sequence as it is, so a
    // capital can follow an accent.
    if (!mState || xkb_compose_state_feed(mState, static_cast<xkb_keysym_t>(symbol)) == XKB_COMPOSE_FEED_IGNORED)
        return false;
    switch (xkb_compose_state_get_status(mState)) {
    case XKB_COMPOSE_COMPOSING: mKeys.push_back(symbol); return true;
    case XKB_COMPOSE_COMPOSED:
        text += TextOf(mState);
        mKeys.clear();
        return true;
    case XKB_COMPOSE_CANCELLED:
        if (symbol == XK_BackSpace || symbol == XK_Escape) { // the user takes the accent back
            Finish();
            return true;
        }
        text += Finish();
        // Finish has reset the state, and the first key of a sequence cannot cancel one, so this
        // calls itself just once. After a dead acute, "x" adds the accent to the text and returns
        // false, and the caller types the x; a second accent would start a new sequence.
        return Take(symbol, text);
    default: return false;
    }
}

std::u16string Composer::Finish()
{
    std::u16string text;
    for (const KeySym symbol : std::exchange(mKeys, {})) {
        // An accent alone is what it types before a blank.
        xkb_compose_state_reset(mState);
        xkb_compose_state_feed(mState, static_cast<xkb_keysym_t>(symbol));
        xkb_compose_state_feed(mState, XKB_KEY_space);
        text += xkb_compose_state_get_status(mState) == XKB_COMPOSE_COMPOSED ? TextOf(mState) : TextOfSymbol(symbol);
    }
    if (mState)
        xkb_compose_state_reset(mState);
    return text;
}

} // namespace platform::x11
