/*
 * Picks a text by the language bits alone, so 0x0807 (Swiss German) is masked to 0x07 and gets the
 * German one.
 */
#include "platform/system/ui_text.h"

#include "platform/system/resources.h"

namespace platform {

const WCHAR* UiText::ForThread() const
{
    constexpr LANGID kMainLanguage = 0x3FF; // the rest is the country
    switch (GetThreadUILanguage() & kMainLanguage) {
    // The indexes follow the constructor's parameter order.
    case LANG_GERMAN: return mTexts[1];
    case LANG_FRENCH: return mTexts[2];
    case LANG_ITALIAN: return mTexts[3];
    case LANG_SPANISH: return mTexts[4];
    default: return mTexts[0];
    }
}

} // namespace platform
