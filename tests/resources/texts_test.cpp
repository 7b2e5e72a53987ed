// Everybody reads the client's texts in a language of their own.
#include "resources/texts.h"

#include "platform/system/resources.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

TEST(Texts, PeopleReadTheirOwnLanguage)
{
    RegisterTexts();
    const struct
    {
        LANGID language;
        const char16_t *yes, *cancel;
    } cases[] = {{LANG_GERMAN, u"&Ja", u"Abbrechen"},
                 {LANG_ENGLISH, u"&Yes", u"Cancel"},
                 {LANG_FRENCH, u"&Oui", u"Annuler"},
                 {LANG_ITALIAN, u"&Sì", u"Annulla"},
                 {LANG_SPANISH, u"&Sí", u"Cancelar"},
                 {0x0407, u"&Ja", u"Abbrechen"}, // with a country
                 {0x13, u"&Yes", u"Cancel"}};    // a language without texts
    for (const auto& c : cases) {
        SetThreadUILanguage(c.language);
        EXPECT_EQ(LoadString(kYesButton), c.yes);
        EXPECT_EQ(LoadString(kCancelButton), c.cancel);
        EXPECT_EQ(LoadString(kBytesSent), u"%i Bytes sent");
    }
}

} // namespace
