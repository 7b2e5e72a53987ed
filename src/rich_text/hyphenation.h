// Where words may be divided at the end of a line. The system's dictionaries know it; each is read when it is first
// needed.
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
    // Returns the one for a language such as "de_DE", or null when the system has none.
    static const C_Hyphenator* Find(const std::string& language);
    // Finds the language by a country's dialling code. Returns null, too, while the server wants words to stay whole.
    static const C_Hyphenator* FindForCountry(int32_t dialingCode);

    explicit C_Hyphenator(std::istream& dictionary);

    // Returns how many letters may stand before a hyphen, in ascending order.
    std::vector<int32_t> Divide(std::u16string_view word) const;

private:
    // Letters with a digit before, between and behind them. Of all patterns that fit, the highest digit at a place
    // counts. An odd digit allows a division there.
    struct S_Pattern
    {
        std::u16string letters;
        std::string digits;
    };
    using Patterns = std::vector<S_Pattern>; // sorted by their letters

    static S_Pattern ReadPattern(std::u16string_view line);
    // Returns the digit behind each letter.
    static std::string Apply(const Patterns& patterns, std::u16string_view word);

    Patterns mCompounds; // where the parts of compounds are joined
    Patterns mSyllables; // inside of these parts
    int32_t mFewestBefore = 2;
    int32_t mFewestBehind = 2;
};

} // namespace client
