/*
 * Describes the names, date patterns and separators of one country in the form that the client
 * reads. DescribeCountry looks the country up in a constant table, splits its word lists into the
 * fields of an entry and adds what these languages have in common. English takes another path, as
 * the client's own code fills most of its entry. Both paths end in ListOf, which turns the entry
 * into a buffer.
 */
#include "sample/languages.h"

#include "base/values/country_entry.h"

#include <algorithm>
#include <sstream>

namespace sample {

namespace {

// One row of kCountries. Each list of words is a single string that Fill cuts at the spaces, so no
// word may contain a space, and the order of the words decides which field each one reaches.
struct S_Country
{
    int16_t code;
    const char* months; // from January
    const char* shortMonths;
    const char* weekdays; // from Sunday
    const char* shortWeekdays;
    const char* calendarWords; // for "Week" and "Today"
    const char* shortDate;
    const char* longDate;
    char thousands; // the separator of thousands; all these languages have a decimal comma
};
constexpr S_Country kCountries[] = {
    {kGerman, "Januar Februar März April Mai Juni Juli August September Oktober November Dezember",
     "Jan Feb Mär Apr Mai Jun Jul Aug Sep Okt Nov Dez", "Sonntag Montag Dienstag Mittwoch Donnerstag Freitag Samstag",
     "So Mo Di Mi Do Fr Sa", "Woche Heute", "dd.MM.yyyy", "dddd, d. MMMM yyyy", '.'},
    {kFrench, "janvier février mars avril mai juin juillet août septembre octobre novembre décembre",
     "janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.",
     "dimanche lundi mardi mercredi jeudi vendredi samedi", "dim. lun. mar. mer. jeu. ven. sam.", "Semaine Aujourd’hui",
     "dd/MM/yyyy", "dddd d MMMM yyyy", ' '},
    {kSpanish, "enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre",
     "ene feb mar abr may jun jul ago sep oct nov dic", "domingo lunes martes miércoles jueves viernes sábado",
     "dom lun mar mié jue vie sáb", "Semana Hoy", "dd/MM/yyyy", "dddd, d MMMM yyyy", '.'},
    {kItalian, "gennaio febbraio marzo aprile maggio giugno luglio agosto settembre ottobre novembre dicembre",
     "gen feb mar apr mag giu lug ago set ott nov dic", "domenica lunedì martedì mercoledì giovedì venerdì sabato",
     "dom lun mar mer gio ven sab", "Settimana Oggi", "dd/MM/yyyy", "dddd d MMMM yyyy", '.'},
};

// If there are fewer words than names, the names left over keep their value; surplus words are
// ignored.
template <size_t N> void Fill(std::array<client::C_MultiString, N>& names, const char* words)
{
    std::istringstream reader(words);
    std::string word;
    for (client::C_MultiString& name : names)
        if (reader >> word)
            name = client::C_MultiString(Text(word));
}

// The client has everything but the patterns of dates built in.
struct English : client::C_LaenderCache_Eintrag
{
    English()
    {
        InitBuiltinEntry();
        SetLibId(kEnglish);
        shortDatePattern = "dd/MM/yyyy";
        longDatePattern = "dddd d MMMM yyyy";
    }
};

C_Buffer ListOf(client::C_LaenderCache_Eintrag&& entry)
{
    C_Buffer countries;
    // The count goes first, then the only entry.
    countries.WriteInt32(1);
    entry.WriteNested(countries);
    return countries;
}

} // namespace

std::optional<C_Buffer> DescribeCountry(int16_t country)
{
    if (country == kEnglish)
        return ListOf(English());
    // English is not in this table, so it has to be handled before the search, or it would count
    // as unknown.
    const auto* const known = std::ranges::find(kCountries, country, &S_Country::code);
    if (known == std::end(kCountries))
        return {};
    client::C_LaenderCache_Eintrag entry(country);
    Fill(entry.longMonths, known->months);
    Fill(entry.shortMonths, known->shortMonths);
    Fill(entry.longWeekdays, known->weekdays);
    Fill(entry.shortWeekdays, known->shortWeekdays);
    Fill(entry.textsA, known->calendarWords);
    entry.shortDatePattern = client::C_MultiString(Text(known->shortDate));
    entry.longDatePattern = client::C_MultiString(Text(known->longDate));
    entry.decimalSeparator = entry.currencyDecimalSeparator = ',';
    entry.groupSeparator = entry.currencyGroupSeparator = static_cast<uint8_t>(known->thousands);
    // The countries of the table all pay in euros. One with another currency would need columns of
    // its own for these fields.
    entry.currencySign = entry.currencyCode = "EUR";
    entry.currencyDecimals = 2;
    return ListOf(std::move(entry));
}

} // namespace sample
