/*
 * Holds the colours for disabled, read-only and information states, one set for each colour class,
 * shared by all threads. Writers find the field by a text key or reset every keyed field, and both
 * do so under the lock while raising a change counter. Readers compare that counter with the one
 * of their thread's copy and take the lock only when it has moved, so that painting seldom waits.
 */
#include "forms/element_colours.h"

#include "platform/system/system_values.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>

namespace client {

namespace {

constexpr COLORREF kDisabledText = 0x808080;

std::mutex lock; // every connection reads the colours, the control's changes them
// Starts at 1 while each thread's `seen` starts at 0, so the first question in a thread always
// copies.
std::atomic<uint32_t> changes{1};
S_StateColours colours[4];

COLORREF DisabledBackground()
{
    // Asked once, at the first use; a later change of the system colours is not noticed.
    static const COLORREF colour = GetSysColor(COLOR_INACTIVEBORDER);
    return colour;
}

// The colour for "none" (-1) and for "not set", and the one that each server finds.
enum class Missing { NotSet, DisabledText, DisabledBackground };

// `colour` refers straight into the shared table, so it may be written only while the lock is
// held.
struct S_Key
{
    const char* name;
    COLORREF& colour;
    Missing missing;
};

const S_Key kKeys[] = {
    {"EDITORFGCOLOR_DISABLED", colours[kEditorColours].disabled.fore, Missing::DisabledText},
    {"EDITORBGCOLOR_DISABLED", colours[kEditorColours].disabled.back, Missing::DisabledBackground},
    {"EDITORBDCOLOR_DISABLED", colours[kEditorColours].disabled.frame, Missing::NotSet},
    {"EDITORFGCOLOR_READONLY", colours[kEditorColours].readOnly.fore, Missing::NotSet},
    {"EDITORBGCOLOR_READONLY", colours[kEditorColours].readOnly.back, Missing::NotSet},
    {"EDITORBDCOLOR_READONLY", colours[kEditorColours].readOnly.frame, Missing::NotSet},
    {"EDITORFGCOLOR_INFORMATION", colours[kEditorColours].information, Missing::NotSet},
    {"PUSHBUTTONFGCOLOR_DISABLED", colours[kPushButtonColours].disabled.fore, Missing::DisabledText},
    {"PUSHBUTTONBGCOLOR_DISABLED", colours[kPushButtonColours].disabled.back, Missing::NotSet},
    {"PUSHBUTTONBDCOLOR_DISABLED", colours[kPushButtonColours].disabled.frame, Missing::NotSet},
    {"RCBUTTONFGCOLOR_DISABLED", colours[kRadioButtonColours].disabled.fore, Missing::NotSet},
    {"RCBUTTONBGCOLOR_DISABLED", colours[kRadioButtonColours].disabled.back, Missing::NotSet},
    {"RCBUTTONBDCOLOR_DISABLED", colours[kRadioButtonColours].disabled.frame, Missing::NotSet},
    {"RCBUTTONFGCOLOR_READONLY", colours[kRadioButtonColours].readOnly.fore, Missing::NotSet},
    {"RCBUTTONBGCOLOR_READONLY", colours[kRadioButtonColours].readOnly.back, Missing::NotSet},
    {"RCBUTTONBDCOLOR_READONLY", colours[kRadioButtonColours].readOnly.frame, Missing::NotSet},
};

COLORREF ColourFor(Missing missing)
{
    switch (missing) {
    case Missing::NotSet: return kColourNotSet;
    case Missing::DisabledBackground: return DisabledBackground();
    default: return kDisabledText;
    }
}

} // namespace

const S_StateColours& StateColoursOf(ColourClass colourClass)
{
    // The returned reference points into the copy of the calling thread. A later call there may
    // change its contents, and it must not be handed to another thread.
    thread_local S_StateColours copies[std::size(colours)];
    thread_local uint32_t seen = 0;
    // Writers raise the counter before they write, but under the lock. A reader that sees the new
    // number early waits there and copies finished colours.
    if (seen != changes.load(std::memory_order_acquire)) {
        const std::scoped_lock guard(lock);
        std::ranges::copy(colours, copies);
        seen = changes;
    }
    return copies[colourClass];
}

bool SetStateColorKey(const C_StringA& key, const C_StringA& value)
{
    for (const S_Key& row : kKeys) {
        if (key.CompareNoCase(row.name) != 0)
            continue;
        unsigned int colour = 0;
        char end = 0;
        // Takes up to eight hex digits and a semicolon: "00FF8000;" gives 0xFF8000. "FF80" has no
        // end mark and "123456789;" has a ninth digit in its place, so both count as not set.
        if (std::sscanf(value.GetText(), "%8X%c", &colour, &end) != 2 || end != ';')
            colour = kColourNotSet;
        const std::scoped_lock guard(lock);
        ++changes;
        // For "FFFFFFFF;" the row decides: EDITORFGCOLOR_DISABLED becomes 0x808080,
        // RCBUTTONFGCOLOR_DISABLED stays not set.
        const bool isMissing = colour == kNoColourWord || colour == kColourNotSet;
        row.colour = isMissing ? ColourFor(row.missing) : colour;
        // True means that the key is known, even if its value could not be read.
        return true;
    }
    return false;
}

void SetDefaultStateColours()
{
    const std::scoped_lock guard(lock);
    ++changes;
    for (const S_Key& row : kKeys)
        row.colour = ColourFor(row.missing);
}

} // namespace client
