// Texts for the user, in the five languages that the client speaks.
#pragma once

#include "platform/system/types.h"

#include <cstdint>
#include <string_view>

namespace platform {

class UiText
{
public:
    constexpr UiText() = default;
    // For texts that are the same in all languages, such as names, or that come from outside the client.
    constexpr UiText(const WCHAR* text)
        : mTexts{text, text, text, text, text}
    {
    }
    // This does not compile when a language is missing, or when a translation lacks a place that Format fills in.
    consteval UiText(const WCHAR* english, const WCHAR* german, const WCHAR* french, const WCHAR* italian,
                     const WCHAR* spanish)
        : mTexts{english, german, french, italian, spanish}
    {
        for (const WCHAR* text : mTexts)
            if (!*text || PlacesIn(text) != PlacesIn(english))
                throw "a language is missing, or its %s and %d are not those of the English text";
    }

    // In the language of the calling thread; English where the client does not speak it.
    const WCHAR* ForThread() const;
    constexpr bool IsEmpty() const { return !*mTexts[0]; }

private:
    // A number that is the same for texts with the same places: %s and %d in the same order, %1 and %2 in any.
    static constexpr uint64_t PlacesIn(std::u16string_view text)
    {
        uint64_t places = 0;
        for (size_t mark = text.find(u'%'); mark < text.size(); mark = text.find(u'%', mark + 1)) {
            const size_t end = text.find_first_not_of(u"0123456789.", mark + 1);
            const char16_t kind = end < text.size() ? text[end] | 0x20 : u' ';
            if (kind >= u'a' && kind <= u'z')
                places = places * 128 + kind;
            else if (end > mark + 1)
                places += text[mark + 1];
        }
        return places;
    }

    const WCHAR* mTexts[5] = {u"", u"", u"", u"", u""};
};

} // namespace platform
