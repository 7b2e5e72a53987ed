/*
 * Turns "^n" in texts into line breaks, and keeps one flag for the whole process that decides
 * whether DrawText treats "&" as a prefix.
 */
#include "table/display_texts.h"

#include "platform/draw/text.h"

#include <atomic>

namespace client {

namespace {

std::atomic<bool> g_EscapesAmpersands{false};

} // namespace

C_StringU MakeDisplayText(const C_StringU& text)
{
    const std::u16string_view source = text.GetView();
    if (source.find(u"^n") == source.npos && source.find(u"^N") == source.npos)
        return text;
    std::u16string result;
    result.reserve(source.size());
    for (size_t i = 0; i < source.size(); ++i) {
        const bool isPair = source[i] == u'^' && i + 1 < source.size();
        if (isPair && (source[i + 1] == u'n' || source[i + 1] == u'N')) {
            result += u'\n';
            ++i;
        } else {
            result += source[i];
            // The character after a caret is copied along with it, so "^^n" stays "^^n": its
            // second caret cannot begin a new pair.
            if (isPair)
                result += source[++i];
        }
    }
    return C_StringU(result);
}

void SetAmpersandEscaping(bool on)
{
    g_EscapesAmpersands = on;
}

UINT GetTextDrawingFlags()
{
    return g_EscapesAmpersands ? 0 : DT_NOPREFIX;
}

} // namespace client
