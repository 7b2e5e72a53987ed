/*
 * Loads pattern dictionaries and works out behind which letters a word may be divided. A
 * dictionary is parsed once into two sorted lists and then shared by all callers through a cache
 * under a lock. Dividing runs in two passes over the lower-case word: the first list splits it
 * into the parts of a compound, the second finds the places inside each part. The server's level
 * then cuts off places too near the word's ends.
 */
#include "rich_text/hyphenation.h"

#include "base/process/client_settings.h"
#include "base/text/character_maps.h"
#include "base/text/number_texts.h"

#include "platform/system/code_pages.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <memory>
#include <mutex>

namespace client {

const C_Hyphenator* C_Hyphenator::Find(const std::string& language)
{
    static std::mutex lock;
    static std::map<std::string, std::unique_ptr<const C_Hyphenator>> known; // stays until the process ends
    const std::scoped_lock guard(lock);
    // A new entry starts as null and stays so if the file can't be opened, so a missing dictionary
    // is looked for only once. Entries are not erased, which keeps the returned pointers valid.
    const auto [entry, isNew] = known.try_emplace(language);
    if (std::ifstream file; isNew && (file.open("/usr/share/hyphen/hyph_" + language + ".dic"), file))
        entry->second = std::make_unique<const C_Hyphenator>(file);
    return entry->second.get();
}

const C_Hyphenator* C_Hyphenator::FindForCountry(int32_t dialingCode)
{
    static constexpr struct
    {
        int32_t code;
        const char* language;
    } kLanguages[] = {{1, "en_US"},  {44, "en_US"},  {53, "en_US"},  {61, "en_US"}, {64, "en_US"},
                      {65, "en_US"}, {500, "en_US"}, {673, "en_US"}, {33, "fr"},    {41, "de_DE"},
                      {43, "de_DE"}, {49, "de_DE"},  {352, "de_DE"}};
    constexpr int32_t kHighestLevel = 4;
    const int32_t level = g_ClientSettings.rtfHyphenationLevel;
    // This check guards only the way by country; a hyphenator that comes from Find divides words
    // at such levels, too.
    if (level < 0 || level > kHighestLevel)
        return nullptr;
    const auto found = std::ranges::find_if(kLanguages, [=](const auto& entry) { return entry.code == dialingCode; });
    return found == std::end(kLanguages) ? nullptr : Find(found->language);
}

// --- Reading --------------------------------------------------------------------------------------------------------

C_Hyphenator::C_Hyphenator(std::istream& dictionary)
{
    std::string line;
    std::getline(dictionary, line);
    const bool isUtf8 = line.starts_with("UTF-8");
    while (std::getline(dictionary, line)) {
        // For a line of blanks, npos + 1 wraps to 0, so that the whole line is erased and then
        // skipped as empty.
        line.erase(std::min(line.find_last_not_of(" \t\r") + 1, line.size()));
        if (line.starts_with("LEFTHYPHENMIN"))
            mFewestBefore = ParseInt(std::string_view(line).substr(13));
        else if (line.starts_with("RIGHTHYPHENMIN"))
            mFewestBehind = ParseInt(std::string_view(line).substr(14));
        else if (line == "NEXTLEVEL") // the patterns before this line are about compounds
            mCompounds = std::exchange(mSyllables, {});
        else if (!line.empty() && line.find_first_of("#%/ ") == std::string::npos &&
                 !(line[0] >= 'A' && line[0] <= 'Z'))
            mSyllables.push_back(
                ReadPattern(isUtf8 ? platform::WideFromUtf8(line) : platform::WideFromAnsi(std::string_view(line))));
    }
    // Apply searches both lists by bisection, so they must be sorted by the same letters that it
    // compares.
    std::ranges::sort(mCompounds, {}, &S_Pattern::letters);
    std::ranges::sort(mSyllables, {}, &S_Pattern::letters);
}

C_Hyphenator::S_Pattern C_Hyphenator::ReadPattern(std::u16string_view line)
{
    // There is always one digit more than letters, and a place without a digit in the file gets 0:
    // "a1b" becomes the letters "ab" with the digits "010".
    S_Pattern pattern{{}, "0"};
    for (const char16_t character : line) {
        if (character >= u'0' && character <= u'9') {
            pattern.digits.back() = static_cast<char>(character);
        } else {
            pattern.letters += character;
            pattern.digits += '0';
        }
    }
    return pattern;
}

// --- Hyphens in a word ----------------------------------------------------------------------------------------------

std::string C_Hyphenator::Apply(const Patterns& patterns, std::u16string_view word)
{
    const std::u16string text = u"." + std::u16string(word) + u"."; // patterns may say where a word begins or ends
    std::string highest(text.size() + 1, '0');
    for (size_t end = 1; end <= text.size(); ++end) {
        // Of the parts that end here, only the longest counts with which a pattern begins. The dictionaries are made
        // for that.
        for (size_t begin = 0; begin < end; ++begin) {
            const auto part = std::u16string_view(text).substr(begin, end - begin);
            // A pattern equal to the part sorts before longer ones that begin with it, so the
            // first one found tells both whether the part is a whole pattern and whether it begins
            // one.
            const auto found = std::ranges::lower_bound(
                patterns, part, {}, [](const S_Pattern& pattern) { return std::u16string_view(pattern.letters); });
            if (found == patterns.end() || !found->letters.starts_with(part))
                continue;
            if (found->letters.size() == part.size())
                for (size_t place = 0; place <= part.size(); ++place)
                    highest[begin + place] = std::max(highest[begin + place], found->digits[place]);
            break;
        }
    }
    // Place 0 is before the leading dot and place 2 behind the first letter. With "a1b", the word
    // "ab" gives "10": a division behind the a.
    return highest.substr(2, word.size());
}

std::vector<int32_t> C_Hyphenator::Divide(std::u16string_view word) const
{
    constexpr size_t kLongest = 100; // longer ones are no words
    if (word.empty() || word.size() > kLongest)
        return {};
    std::u16string lower(word);
    std::ranges::transform(lower, lower.begin(), [](char16_t letter) { return ToLowerW(letter); });
    const auto Divides = [](char digit) { return (digit - '0') % 2 == 1; };

    std::string digits = Apply(mCompounds, lower);
    for (size_t begin = 0; begin < lower.size();) {
        size_t end = begin + 1;
        // Without patterns for compounds all digits are 0, and the whole word is one part.
        while (end < lower.size() && !Divides(digits[end - 1]))
            ++end;
        const std::string syllables = Apply(mSyllables, std::u16string_view(lower).substr(begin, end - begin));
        // No single letter is divided off beside the place where two words are joined.
        for (size_t letter = begin + 1; letter + 2 < end; ++letter)
            digits[letter] = syllables[letter - begin];
        begin = end;
    }
    // The server's level, from 0 to 4, says how short the pieces of a word may become.
    constexpr int32_t kLongestPiece = 5;
    const int32_t level = g_ClientSettings.rtfHyphenationLevel;
    // Level 0 asks for 5 letters on each side, level 4 for 1; the dictionary's own minimum holds
    // where it is higher. At level 2 and a minimum of 2, a word of 10 letters can be divided
    // behind its 3rd to 7th letter.
    const int32_t fewest = level < 0 ? 1 : std::max(kLongestPiece - level, 1);
    std::vector<int32_t> divisions;
    // Signed, so that the limit below turns negative for short words and the loop doesn't run.
    const auto length = static_cast<int32_t>(lower.size());
    for (int32_t letters = std::max(mFewestBefore, fewest); letters <= length - std::max(mFewestBehind, fewest);
         ++letters)
        if (Divides(digits[static_cast<size_t>(letters) - 1]))
            divisions.push_back(letters);
    return divisions;
}

} // namespace client
