/*
 * Finds misspelt words in a text and lets the user decide about one of them in a popup menu.
 * FindMisspeltWords walks through the text once, jumps over addresses, and collects the words that
 * the dictionary rejects. AskForSpelling fills a plain menu, converts it to a bitmap menu, waits
 * for the choice and turns the command number into an answer. A suggestion or language is found
 * again by its distance from the first number of its block.
 */
#include "syntax/spell_menu.h"

#include "gui/bitmap_menu.h"
#include "resources/texts/dictionaries.h"
#include "syntax/dictionaries.h"

#include "platform/framework/menu.h"
#include "platform/menu/menu.h"
#include "platform/system/letters.h"

#include <algorithm>

namespace client {

namespace {

// The end of AskForSpelling relies on the order of these blocks. Suggestions have 0x3F40 - 0x3F00
// = 64 places; 160 languages reach up to 0x3FDF and so stay below kSpellingOff.
enum Command : UINT {
    kFirstSuggestion = 0x3F00,
    kFirstLanguage = 0x3F40,
    kSpellingOff = 0x3FFE,
    kAddWord = 0x3FFF,
};
constexpr size_t kMostSuggestions = kFirstLanguage - kFirstSuggestion;
constexpr size_t kMostLanguages = 160;

// Returns the place behind a web or mail address that begins here, or else the same place.
size_t SkipAddress(std::u16string_view text, size_t place)
{
    constexpr std::u16string_view kBlanks = u" \t\r\n\v\u00A0";
    // An address can only begin at the start of the text or behind a blank.
    if (place > 0 && kBlanks.find(text[place - 1]) == kBlanks.npos)
        return place;
    const size_t end = std::min(text.find_first_of(kBlanks, place), text.size());
    const std::u16string_view word = text.substr(place, end - place);
    constexpr std::u16string_view kSigns[] = {u"@", u"://", u"www."};
    return std::ranges::any_of(kSigns, [word](auto sign) { return word.find(sign) != word.npos; }) ? end : place;
}

} // namespace

S_SpellAnswer AskForSpelling(CWnd& owner, POINT point, const std::u16string& word, bool mayReplace)
{
    std::vector<std::u16string> suggestions = SuggestWords(word);
    suggestions.resize(std::min(suggestions.size(), kMostSuggestions));
    CMenu menu;
    menu.CreatePopupMenu();
    for (UINT index = 0; index < suggestions.size(); ++index)
        menu.AppendMenu(mayReplace ? MF_ENABLED : MF_GRAYED, kFirstSuggestion + index, suggestions[index].c_str());
    menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_ENABLED, kAddWord, texts::kAddToDictionary.ForThread());
    std::vector<C_StringU> languages = ListDictionaryNames();
    languages.resize(std::min(languages.size(), kMostLanguages));
    if (languages.size() > 1) {
        CMenu choice;
        choice.CreatePopupMenu();
        for (UINT index = 0; index < languages.size(); ++index) {
            const bool isCurrent = languages[index].CompareNoCase(GetDefaultDictionary()) == 0;
            choice.AppendMenu(isCurrent ? MF_CHECKED : MF_ENABLED, kFirstLanguage + index, languages[index].GetText());
        }
        // Detach hands the submenu over to the parent menu; otherwise the destructor of `choice`
        // would destroy it at the end of this block.
        menu.AppendMenu(MF_POPUP, choice.Detach(), texts::kChangeLanguage.ForThread());
    }
    menu.AppendMenu(MF_ENABLED, kSpellingOff, platform::MenuCaption(texts::kSpellingOff, u"F7").c_str());

    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu shown(items);
    shown.CreatePopupMenu();
    ConvertToBitmapMenu(nullptr, nullptr, menu, shown);
    const auto chosen = static_cast<UINT>(shown.Track(TPM_RIGHTBUTTON | TPM_RETURNCMD, point, &owner));
    // The two single commands are tested first, since their numbers also exceed kFirstLanguage and
    // would give an index behind the languages. A menu closed without a choice yields 0 and falls
    // through to Nothing.
    if (chosen == kSpellingOff)
        return {S_SpellAnswer::SwitchOff, {}};
    if (chosen == kAddWord) {
        AddUserWord(word);
        return {S_SpellAnswer::CheckAgain, {}};
    }
    if (chosen >= kFirstLanguage) {
        SetDefaultDictionary(languages[chosen - kFirstLanguage]);
        return {S_SpellAnswer::CheckAgain, {}};
    }
    if (chosen >= kFirstSuggestion)
        return {S_SpellAnswer::Replace, suggestions[chosen - kFirstSuggestion]};
    return {};
}

std::vector<std::pair<int32_t, int32_t>> FindMisspeltWords(std::u16string_view text)
{
    std::vector<std::pair<int32_t, int32_t>> found;
    const auto IsPart = [&](size_t place) {
        const char16_t character = text[place];
        if (IsLetter(character))
            return true;
        const bool isApostrophe = character == u'\'' || character == u'\u2019';
        // An apostrophe counts only between two letters: "don't" is one word, but quotation marks
        // around a word stay outside.
        return isApostrophe && place > 0 && place + 1 < text.size() && IsLetter(text[place - 1]) &&
               IsLetter(text[place + 1]);
    };
    const auto IsCorrect = [&text](size_t begin, size_t end) {
        const bool isAbbreviation = end < text.size() && text[end] == u'.'; // perhaps; dictionaries list them with it
        return IsWordCorrect(text.substr(begin, end - begin)) ||
               (isAbbreviation && IsWordCorrect(text.substr(begin, end + 1 - begin)));
    };
    for (size_t place = 0; place < text.size(); ++place) {
        place = SkipAddress(text, place);
        const size_t begin = place;
        while (place < text.size() && IsPart(place))
            ++place;
        // Single letters are not reported. If "Teh" is rejected in "Teh cat", the pair is 0 and 3,
        // the end lying behind the word.
        if (place - begin > 1 && !IsCorrect(begin, place))
            found.emplace_back(static_cast<int32_t>(begin), static_cast<int32_t>(place));
    }
    return found;
}

} // namespace client
