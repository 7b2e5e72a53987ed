/*
 * Makes 5000 invented people, tells whether a person fits a search, and writes people as a table
 * of text. Nothing is kept between calls, and the same input gives the same result. In a search
 * the wanted words and the person's own data both pass through Simplified, so capitals and marks
 * make no difference on either side.
 */
#include "sample/applications/address_book/people.h"

#include "platform/system/code_pages.h"
#include "platform/system/letters.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <sstream>

namespace sample {

namespace {

constexpr const char* kLastNames[] = {"Müller",   "Weber",   "Schmidt",      "Fischer", "Wagner", "Becker",
                                      "Hoffmann", "García",  "Øster",        "Łukasz",  "王",     "الخطيب",
                                      "Ivanova",  "O'Neill", "van der Berg", "Szőke"};
constexpr const char* kFirstNames[] = {"Anna", "Jonas", "Clara", "Emil",  "Lena", "Paul", "Mia",    "José",
                                       "Åse",  "Zofia", "小明",  "فاطمة", "Olga", "Sean", "Pieter", "Ágnes"};
constexpr const char* kCities[] = {"Freiburg", "Berlin",  "Hamburg", "Zürich", "Kraków",
                                   "北京",     "القاهرة", "Dublin",  "Malmö"};

// Small letters without their marks, so that "mul" finds "Müller".
std::u16string Simplified(const std::string& text)
{
    // The place of a letter in the first text is its place in the second: "ü" is looked up above
    // and read as "u" below. A new pair must go to the same place in both, since the assertion
    // notices only a difference in length.
    constexpr std::u16string_view kMarked = u"áàâäãåąćçčďđéèêëęěíìîïłľńñňóòôöõøőřśšťúùûüůűýÿźżž";
    constexpr std::u16string_view kPlain = u"aaaaaaacccddeeeeeeiiiillnnnooooooorsstuuuuuuyyzzz";
    static_assert(kMarked.size() == kPlain.size());
    // This comes before the lookup because kMarked holds small letters only.
    std::u16string letters = client::ToLower(client::WideFromUtf8(text));
    for (char16_t& letter : letters)
        if (const size_t place = kMarked.find(letter); place != kMarked.npos)
            letter = kPlain[place];
    return letters;
}

// Values that contain a separator, a quote or a line end stand in quotes.
std::string Quoted(const std::string& value)
{
    // A quote inside the value is doubled, so a"b becomes "a""b". Plain values pass unchanged.
    if (value.find_first_of(";\"\r\n") == value.npos)
        return value;
    std::string quoted = "\"";
    for (const char letter : value)
        quoted += letter == '"' ? std::string("\"\"") : std::string(1, letter);
    return quoted + '"';
}

std::string WriteDay(const client::C_Date& date)
{
    char text[32] = "";
    if (!date.IsEmpty())
        std::snprintf(text, sizeof text, "%04d-%02d-%02d", date.GetYear(), date.GetMonth(), date.GetDay());
    return text;
}

} // namespace

bool S_Person::Matches(const std::string& words) const
{
    // The spaces between the fields keep a word from matching across two of them. "mul frei" finds
    // a Müller in Freiburg, in either order of the words, and a search without words matches
    // everybody.
    const std::u16string all = Simplified(last + ' ' + first + ' ' + city + ' ' + phone);
    std::istringstream wanted(words);
    const auto isThere = [&all](const std::string& word) { return all.find(Simplified(word)) != all.npos; };
    return std::all_of(std::istream_iterator<std::string>(wanted), {}, isThere);
}

std::vector<S_Person> MakePeople()
{
    // Last names repeat every 16 people while the first names shift by one each round: person 0 is
    // Anna Müller, person 16 is Jonas Müller. All 256 pairs occur before person 256 is Anna Müller
    // again. The remainders must stay within the lengths of the name and city tables.
    std::vector<S_Person> people(5000);
    for (size_t i = 0; i < people.size(); ++i) {
        const std::string number = std::to_string(i);
        const auto day = static_cast<int32_t>(i);
        people[i] = {.last = kLastNames[i % 16],
                     .first = kFirstNames[(i / 16 + i) % 16],
                     .phone = "+49 761 " + std::to_string(100000 + i * 37 % 899999),
                     .mail = "person" + number + "@example.org",
                     .street = "Lindenstraße " + std::to_string(i % 200 + 1),
                     .postcode = std::to_string(79000 + i % 999),
                     .city = kCities[i % 9],
                     .country = "Germany",
                     .birthday = client::C_DateTime(client::C_Date(1940 + day % 70, 1 + day * 7 % 365)),
                     .pictureId = 1 + day % 3};
    }
    return people;
}

std::string WriteCsv(const std::vector<const S_Person*>& people)
{
    constexpr std::pair<const char*, std::string S_Person::*> kColumns[] = {
        {"Last name", &S_Person::last}, {"First name", &S_Person::first}, {"Phone", &S_Person::phone},
        {"E-mail", &S_Person::mail},    {"Street", &S_Person::street},    {"Postcode", &S_Person::postcode},
        {"City", &S_Person::city},      {"Country", &S_Person::country},  {"Kind", &S_Person::kind},
        {"Notes", &S_Person::notes},
    };
    // This mark at the start tells spreadsheet programs that the text is UTF-8.
    constexpr char kIsUtf8[] = "\xEF\xBB\xBF";
    std::string csv = kIsUtf8;
    for (const auto& [caption, value] : kColumns)
        csv += std::string(caption) + ';';
    // The birthday is no string, so it stands outside kColumns and ends both the heading and each
    // row.
    csv += "Date of birth\r\n";
    for (const S_Person* person : people) {
        for (const auto& [caption, value] : kColumns)
            csv += Quoted(person->*value) + ';';
        csv += WriteDay(person->birthday) + "\r\n";
    }
    return csv;
}

} // namespace sample
