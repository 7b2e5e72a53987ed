/*
 * Looks up fixed message texts by number and language. The first lookup turns the table into a
 * nested map, from id to language to narrow text, which then serves later calls unchanged. The
 * language is read afresh at each lookup, so a change of g_TextLanguage takes effect at once.
 */
#include "base/text/builtin_texts.h"

#include "base/text/string_u.h"

#include <map>

namespace client {

int16_t g_TextLanguage = 49;

namespace {

constexpr int16_t kGerman = 49;
constexpr int16_t kEnglish = 1;

struct S_BuiltinText
{
    int32_t id;
    int16_t language;
    const char16_t* text;
};

// Both versions of an id need the same placeholders in the same order, such as %s, %s, %s, %d in
// 10401, because a caller can't tell which one it gets.
constexpr S_BuiltinText kTexts[] = {
    {10400, kGerman, u"ODBC: ungültiger Handle %d"},
    {10400, kEnglish, u"ODBC: Invalid handle %d"},
    {10401, kGerman, u"ODBC Status %s in %s:\n%s\nNative Error Code: %d"},
    {10401, kEnglish, u"ODBC Status %s at %s:\n%s\nNative Error Code: %d"},
    {10402, kGerman, u"ODBC-Fehler"},
    {10402, kEnglish, u"ODBC-Error"},
    {10403, kGerman, u"ODBC32.dll kann nicht geladen werden!"},
    {10403, kEnglish, u"ODBC32.dll can not be loaded!"},
    {10404, kGerman, u"Handle ist kein Connect Handle"},
    {10404, kEnglish, u"Handle is not a connect handle"},
    {10405, kGerman, u"Handle ist kein SQL-Statementhandle"},
    {10405, kEnglish, u"Handle is not a SQL-statement handle"},
    {10406, kGerman, u"Spalte ist nicht vorhanden"},
    {10406, kEnglish, u"Column doesn't exist"},
    {10407, kGerman, u"SQL_Rollback nicht möglich da Autocommit an ist."},
    {10407, kEnglish, u"SQL_Rollback is not possible because you use autocommit."},
    {10408, kGerman, u"Handle ist keine Connection"},
    {10408, kEnglish, u"Handle is not a connection"},
    {10409, kGerman, u"ODBC: Spalte nicht vorhanden."},
    {10409, kEnglish, u"ODBC: Column not found."},
    {10410, kGerman, u"ODBC: Der Treiber oder die Datenquelle unterstützt keine Transaktionen."},
    {10410, kEnglish, u"ODBC: There is no transaction support in the driver or data source."},
    {10411, kGerman, u"Handle kann nicht zum Schreiben verwendet werden"},
    {10411, kEnglish, u"Handle is not updateable"},
    {10412, kGerman, u"Eine Zeichenkette ist für das Datenbankstatement zu lang"},
    {10412, kEnglish, u"Character literal is too long"},
};

using Languages = std::map<int16_t, C_StringA>;

std::map<int32_t, Languages> BuildBuiltinTexts()
{
    std::map<int32_t, Languages> texts;
    // If an id and language occurred twice, try_emplace would keep the first text.
    for (const S_BuiltinText& entry : kTexts)
        texts[entry.id].try_emplace(entry.language, C_StringU(entry.text).ToStringA());
    return texts;
}

// Goes one step only, and gives back the language itself when the list has no neighbour for it: 41
// gives 49, 39 stays 39.
int16_t RelatedLanguage(int16_t language)
{
    static constexpr int16_t kRelated[][2] = {{1, 44},   {44, 1},   {31, 32}, {32, 31},
                                              {33, 352}, {352, 33}, {41, 49}, {43, 49}};
    for (const auto& [from, to] : kRelated)
        if (from == language)
            return to;
    return language;
}

} // namespace

C_StringA GetBuiltinText(int32_t id)
{
    static const std::map<int32_t, Languages> texts = BuildBuiltinTexts();
    const auto group = texts.find(id);
    if (group == texts.end())
        return {};
    const Languages& languages = group->second;
    // With a single language there is no choice, so its text is returned whatever g_TextLanguage
    // says.
    if (languages.size() == 1)
        return languages.begin()->second;
    // The first language present wins. 43 has no texts, so its neighbour 49 gives the German one.
    // 39 has neither texts nor a neighbour, 44 is missing too, and 1 gives the English one.
    for (const int16_t language :
         {g_TextLanguage, RelatedLanguage(g_TextLanguage), int16_t{44}, int16_t{1}, int16_t{49}})
        if (const auto text = languages.find(language); text != languages.end())
            return text->second;
    return {};
}

} // namespace client
