// Random texts of all kinds, and a form in which outcomes show those that come back.
#pragma once

#include "tests/random_rows.h"

#include "base/text/multi_string.h"

namespace client {

// Random fragments from a Dice are joined into narrow, wide or either kind of text for the tests,
// and outcomes are turned into readable strings. AnyText draws the kind first and then lets the
// narrow or the wide generator fill it. Shown goes the other way: the overload for C_MultiString
// puts the kind in front and passes the content to the overload for that kind, which tells null
// from empty.
inline C_StringA AnyTextA(Dice& dice, int most = 8)
{
    return C_StringA(std::string_view(
        Mix(dice, {"a",  "B",  "c D", "\xE4", "\xDF", "\xB5", "\xFF", "\x80", " ",    "  ", "\t",       "\r\n",
                   "\n", "\r", "^n",  "^",    "\\",   "&",    "<",    ">",    "\"",   "'",  ";",        "12",
                   "0",  ".",  ",",   "-",    "=",    "#",    "%",    "/",    "\x01", "ab", "\xC3\xA4", "\xEF\xBB\xBF"},
            most)));
}

inline C_StringU AnyTextU(Dice& dice, int most = 8)
{
    return C_StringU(std::u16string_view(Mix(dice, {u"a",      u"B",
                                                    u"c D",    u"\u00E4",
                                                    u"\u00DF", u"\u00B5",
                                                    u"\u00FF", u"\u20AC",
                                                    u" ",      u"  ",
                                                    u"\t",     u"\r\n",
                                                    u"\n",     u"\r",
                                                    u"^n",     u"^",
                                                    u"\\",     u"&",
                                                    u"<",      u">",
                                                    u"\"",     u"'",
                                                    u";",      u"12",
                                                    u"0",      u".",
                                                    u",",      u"-",
                                                    u"=",      u"#",
                                                    u"%",      u"/",
                                                    u"\x01",   u"ab",
                                                    u"\u03A9", u"\u0436",
                                                    u"\u0416", u"\xD83D\xDE00",
                                                    u"\xD83D", u"\uFFFF",
                                                    u"\uFEFF", u"\uFFFE",
                                                    u"^0416"},
                                             most)));
}

inline C_MultiString AnyText(Dice& dice, int most = 8)
{
    C_MultiString text;
    if (dice.OneIn(2))
        text.SetA(AnyTextA(dice, most));
    else
        text.SetU(AnyTextU(dice, most));
    return text;
}

inline std::string Shown(const C_StringA& text)
{
    // The leading :: is needed because the overloads of this namespace hide the global ones.
    return text.IsNull() ? "null" : ::Shown(text.GetView());
}
inline std::string Shown(const C_StringU& text)
{
    return text.IsNull() ? "null" : ::Shown(text.GetView());
}
inline std::string Shown(const C_MultiString& text)
{
    // Equal characters of different kinds stay distinct in an outcome, as "narrow " or "wide "
    // comes first.
    return text.GetKind() == C_MultiString::kNarrow ? "narrow " + Shown(text.GetA()) : "wide " + Shown(text.GetU());
}
using ::Shown;

} // namespace client
