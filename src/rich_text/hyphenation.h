// Where words may be divided at the end of a line. The system's dictionaries know it; each is read with the first word.
#pragma once

#include <cstdint>
#include <istream>
#include <string>
#include <string_view>
#include <vector>

namespace client {

class C_Hyphenator
{
public:
    // For a language as dictionaries name it: "de_DE". Null when there is none for it.
    static const C_Hyphenator* Find(const std::string& language);
    // By the dialling code of a country. Null as well while the server wants words to stay whole.
    static const C_Hyphenator* FindForCountry(int32_t dialingCode);

    explicit C_Hyphenator(std::istream& dictionary);

    // How many letters may stand before the hyphen, in ascending order.
    std::vector<int32_t> Divide(std::u16string_view word) const;

private:
    // Letters, with a digit before, between and behind them. The highest digit at a place counts: odd ones divide.
    struct S_Pattern
    {
        std::u16string letters;
        std::string digits;
    };
    using Patterns = std::vector<S_Pattern>; // by their letters

    static S_Pattern ReadPattern(std::u16string_view line);
    static std::string Apply(const Patterns& patterns, std::u16string_view word); // the digit behind each letter

    Patterns mCompounds; // where words are joined
    Patterns mSyllables; // within what they are made of
    int32_t mFewestBefore = 2;
    int32_t mFewestBehind = 2;
};

} // namespace client
